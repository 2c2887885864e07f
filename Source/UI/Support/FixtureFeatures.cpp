/*
 * Works out from a fixture's settings and the commands of its modes which controls apply to it,
 * and keeps the result for fixtures with an equal identity. The constructor gathers the commands
 * into one flat list, and the kind of fixture decides which helpers search it. LayerScan tells
 * which cells a sort of command reaches, and ScanColors and ScanShutters sort these answers into
 * the layers of a light source. The cache compares identities alone, so whatever a summary depends
 * on has to be in GetIdentity or follow from the library entry and modes named there.
 */
#include "UI/Support/FixtureFeatures.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

namespace UI::Support {

using namespace Model::Base;
using Command = Model::RealTime::MechanicalCommand;
using Type = Command::Type;
namespace ColorMode = Model::RealTime::ColorMode;

namespace {

/// Of the patched controllers, or of all when none is patched.
template<class F>
void ForEachMode(const Fixture& fixture, F&& call) {
    // One live controller is enough to leave out those that aren't. The mode handed on can be
    // null, so each callback has to test it.
    bool isPatched = std::ranges::any_of(fixture.Controllers, [](FixtureController* next) { return next->IsLive(); });
    for (FixtureController* controller : fixture.Controllers) {
        if (!isPatched || controller->IsLive()) call(std::as_const(*controller).GetActiveMode());
    }
}

// Flattens the modes into copies, in the order of controllers and parameters. Which controller a
// command came from is lost, so later searches speak for the fixture as a whole.
std::vector<Command> GetCommands(const Fixture& fixture) {
    std::vector<Command> commands;
    ForEachMode(fixture, [&](const FixtureControllerMode* mode) {
        if (!mode) return;
        for (const FixtureControllerParameter& parameter : mode->parameters) {
            commands.insert(commands.end(), parameter.commands.begin(), parameter.commands.end());
        }
    });
    return commands;
}

bool Has(const std::vector<Command>& commands, Type type) {
    return std::ranges::any_of(commands, [&](const Command& command) { return command.type == type; });
}

// Both ends count. The test relies on the order in which the types are declared, so a type
// inserted within a range joins it.
bool IsBetween(const Command& command, Type first, Type last) {
    return command.type >= first && command.type <= last;
}

// An olderCode of 0 means that there is none, and so never matches by itself.
bool HasCode(const Command& command, uint32_t code, uint32_t olderCode = 0) {
    return command.code == code || (olderCode && command.code == olderCode);
}

/// The commands that colour one layer of some cells.
class LayerScan {
  public:
    using Elements = FixtureFeatures::Elements;

    // Keeps references to both lists, so they have to outlive the scan.
    LayerScan(const std::vector<Command>& commands, const Elements& elements, uint8_t layer)
        : commands_(commands)
        , elements_(elements)
        , layer_(layer) {}

    /// The elements that a command of this layer drives. Those that hold say nothing about what the fixture can do.
    template<class F>
    Elements Find(F&& matches, bool withHolding = false) const {
        // The caller's test comes last, so it sees only commands of this layer that also drive the
        // element, and can safely note their values.
        return FindInAll([&](const Command& command) {
            return command.layer == layer_ && (withHolding || !command.hold) && matches(command);
        });
    }
    // Looks at both layers and at holding commands too. The result keeps the order of elements_,
    // with each element once however many commands drive it.
    template<class F>
    Elements FindInAll(F&& matches) const {
        Elements found;
        for (uint16_t element : elements_) {
            // Each command is looked at, since some tests also note what they see.
            auto drives = [&](const Command& command) {
                return command.first <= element && element <= command.last && matches(command);
            };
            if (std::ranges::count_if(commands_, drives)) found.push_back(element);
        }
        return found;
    }

  private:
    const std::vector<Command>& commands_;
    const Elements& elements_;
    uint8_t layer_;
};

bool Contains(const FixtureFeatures::Elements& elements, uint16_t element) {
    return std::ranges::find(elements, element) != elements.end();
}
bool ContainsAll(const FixtureFeatures::Elements& elements, const FixtureFeatures::Elements& wanted) {
    return std::ranges::all_of(wanted, [&](uint16_t element) { return Contains(elements, element); });
}

void ScanColors(FixtureFeatures::Layer& layer, const LayerScan& scan) {
    using Elements = FixtureFeatures::Elements;
    // A level counts from whichever layer it comes, unlike the intensities below, which have to
    // belong to this layer.
    Elements levels = scan.FindInAll([](const Command& command) { return command.type == Type::CellLevel; });
    Elements intensities = scan.Find([](const Command& command) { return command.type == Type::Intensity; });
    // Holding commands count here, in contrast to the other searches of this layer: a colour that
    // is merely held still keeps its cell from passing as plain white.
    Elements colored =
        scan.Find([](const Command& command) { return IsBetween(command, Type::Red, Type::Auxiliary5); }, true);
    Elements mixed = scan.Find([](const Command& command) {
        return IsBetween(command, Type::Red, Type::Blue) && HasCode(command, ColorMode::Emitters);
    });
    Elements emitters = scan.Find([](const Command& command) {
        return (command.type == Type::White || IsBetween(command, Type::Red, Type::Auxiliary5)) &&
               HasCode(command, ColorMode::Emitters);
    });
    Elements white = scan.Find(
        [](const Command& command) { return command.type == Type::White && HasCode(command, ColorMode::Emitters); });
    // White is a dimmer only where the cell has neither an intensity nor a colour in this layer.
    for (uint16_t element : white) {
        if (!Contains(intensities, element) && !Contains(colored, element)) layer.dimmers.push_back(element);
    }
    // One red, green or blue emitter command puts the cell among the mixed emitters. Cells with
    // other emitters only are driven directly.
    for (uint16_t element : emitters) (Contains(mixed, element) ? layer.emitters : layer.directs).push_back(element);
    // True also when there are no emitters at all, so the flag means something only together with
    // a list that isn't empty. The same goes for the flags of cmy.
    layer.emitterHasLevel = ContainsAll(levels, emitters);
    layer.emitterHasIntensity = ContainsAll(intensities, emitters);

    layer.cmy = scan.Find([](const Command& command) {
        return IsBetween(command, Type::ControlRed, Type::ControlBlue) &&
               HasCode(command, ColorMode::Rgb, ColorMode::Rgb2);
    });
    layer.cmyHasLevel = ContainsAll(levels, layer.cmy);
    layer.cmyHasIntensity = ContainsAll(intensities, layer.cmy);
    layer.hsi = scan.Find([](const Command& command) {
        return IsBetween(command, Type::Hue, Type::Saturation) && HasCode(command, ColorMode::Hsl, ColorMode::Hsl2);
    });
    layer.xyy = scan.Find([](const Command& command) {
        return IsBetween(command, Type::ChromaticityX, Type::Luminance) && HasCode(command, ColorMode::Chromaticity);
    });
    Elements temperatures = scan.Find([&](const Command& command) {
        // The sum is finite only if both ends are, so one test rejects an infinite or undefined
        // end.
        if (command.type != Type::ColorTemperature ||
            !HasCode(command, ColorMode::Temperature, ColorMode::Temperature2) ||
            !std::isfinite(command.valueFrom + command.valueTo)) {
            return false;
        }
        auto [low, high] = std::minmax(command.valueFrom, command.valueTo);
        layer.minimumTemperature = std::min(layer.minimumTemperature, low);
        layer.maximumTemperature = std::max(layer.maximumTemperature, high);
        return true;
    });
    // A colour temperature is kept only for cells that have an intensity in this layer as well.
    for (uint16_t element : temperatures) {
        if (Contains(intensities, element)) layer.temperatures.push_back(element);
    }
}

void ScanShutters(FixtureFeatures::Layer& layer, const LayerScan& scan) {
    layer.shutters = scan.Find([](const Command& command) { return command.type == Type::Shutter; });
    // Sorting puts the lowest and highest cell at the ends. Cells 3, 4, 5 span 5 - 3 + 1 = 3 and
    // are contiguous; 1, 2, 4 span 4 but are only 3. This needs distinct cells: 1, 1, 3 would pass
    // as well.
    std::ranges::sort(layer.shutters);
    layer.areShuttersContiguous =
        layer.shutters.empty() || size_t(layer.shutters.back() - layer.shutters.front() + 1) == layer.shutters.size();
}

} // namespace

// Also called for each comparison in the cache, so it reads only settings and mode identifiers and
// leaves the commands alone.
FixtureFeatures::Identity FixtureFeatures::GetIdentity(const Fixture& fixture) {
    Identity identity;
    identity.libraryIdentifier = fixture.library.identifier;
    identity.libraryRevision = fixture.library.revision;
    identity.librarySchemeRevision = fixture.library.schemeRevision;
    if (fixture.GetKind() == Fixture::Kinds::Lighting) {
        auto& lamp = static_cast<const LightingFixture&>(fixture);
        identity.hasBarndoors = lamp.ExternalAccessory == LightingFixture::BarnDoors;
        identity.hasIrisAccessory = lamp.InternalAccessory == LightingFixture::IrisAccessory;
        // The slot has to exist, have frames and hold a gobo; an empty slot makes no difference to
        // the identity.
        identity.hasSlotGobo = lamp.HasGoboSlot && lamp.SlotFrames && lamp.SlotFrames->HasGobo();
        identity.isManuallyFocusable = lamp.IsManuallyFocusable;
        identity.framingShutters = lamp.FramingShutters;
    }
    ForEachMode(fixture, [&](const FixtureControllerMode* mode) {
        // A controller without a mode still takes a place in the list. The order counts, so the
        // same modes on swapped controllers give another identity.
        identity.modes.push_back(mode ? mode->libraryIdentifier : Uuid());
    });
    return identity;
}

// The identity is set before the body runs, which reads its accessories for the iris, the focus
// and the framing shutters.
FixtureFeatures::FixtureFeatures(const Fixture& fixture)
    : identity(GetIdentity(fixture)) {
    std::vector<Command> commands = GetCommands(fixture);
    if (fixture.GetKind() == Fixture::Kinds::Lighting) {
        auto& lamp = static_cast<const LightingFixture&>(fixture);
        blinder = Has(commands, Type::Blinder);
        AddLightSources(lamp, commands);
        for (LightingFixtureWheel* wheel : lamp.Wheels) {
            // Added even when the wheel has no frames, so that indices here match those of the
            // fixture's wheels.
            Wheel& added = wheels.emplace_back();
            if (!wheel->FrameList) continue;
            for (FrameList::Frame* frame : wheel->FrameList->Frames) {
                if (frame->Gobo) {
                    (frame->Gobo->Type == Gobo::Types::ScrollingPicture ? added.scrolls : added.hasGobos) = true;
                }
            }
            // A wheel that holds both sorts counts as one with gobos. This has to wait until all
            // its frames have been seen.
            added.scrolls &= !added.hasGobos;
        }
        cyanFlag = Has(commands, Type::Cyan);
        magentaFlag = Has(commands, Type::Magenta);
        yellowFlag = Has(commands, Type::Yellow);
        warmFlag = Has(commands, Type::Warm);
        coldFlag = Has(commands, Type::Cold);
        FindFramingShutters(lamp, commands);
        isIrisControlled = Has(commands, Type::Iris);
        // Offered if a command drives it or an accessory is fitted by hand; isIrisControlled tells
        // the two apart. Focus works likewise.
        iris = isIrisControlled || identity.hasIrisAccessory;
        isFocusControlled = Has(commands, Type::Focus);
        focus = isFocusControlled || identity.isManuallyFocusable;
        frost = Has(commands, Type::Frost);
    }
    if (fixture.GetKind() == Fixture::Kinds::Motion) {
        auto hasWay = [&](uint16_t number) {
            return std::ranges::any_of(commands, [&](const Command& command) {
                // Only the first element of the command is compared, so a command over 1 to 3
                // counts as way 1 alone.
                return command.type == Type::Auxiliary && command.first == number;
            });
        };
        motionX = hasWay(1);
        motionY = hasWay(2);
        motionZ = hasWay(3);
        rotation = Has(commands, Type::Pan);
        // Motion fixtures end here and get no axes: their pan is already told by rotation.
        return;
    }
    if (fixture.GetKind() == Fixture::Kinds::Effect) {
        pump = static_cast<const EffectFixture&>(fixture).EffectType == EffectFixture::Effects::Water;
        valve = !pump;
    }
    if (fixture.GetKind() == Fixture::Kinds::Shape) {
        // A shape has no light sources of its own to list, so it gets a single one with cell 1,
        // and no axes.
        AddLightSource(fixture, commands, {1});
    } else {
        FindAxes(fixture, commands);
    }
}

// The reference returned points into lightSources and holds only until the next source is added.
FixtureFeatures::LightSource& FixtureFeatures::AddLightSource(const Fixture& fixture, const Commands& commands,
                                                              const Elements& cells) {
    const Model::RealTime::MechanicalParameters parameters = fixture.GetMechanical().GetParameters();
    LightSource& added = lightSources.emplace_back();
    const size_t index = lightSources.size() - 1;
    // Emitters belong to light sources by position. A source beyond the end of the list keeps the
    // default emitter.
    if (index < parameters.emitters.size()) added.emitter = parameters.emitters[index];
    // Needs the emitter, so it comes after the assignment above.
    added.colorimetry = std::make_unique<Model::RealTime::MechanicalColorimetry>(added.emitter);
    for (uint8_t layer : {0, 1}) {
        const LayerScan scan(commands, cells, layer);
        ScanColors(added.layers[layer], scan);
    }
    return added;
}

void FixtureFeatures::AddLightSources(const LightingFixture& fixture, const Commands& commands) {
    for (LightingFixtureLightSource* source : fixture.LightSources) {
        Elements cells;
        for (const auto& aperture : source->Apertures) {
            // Apertures can share a cell. Each is listed once, which the contiguity test of the
            // shutters relies on.
            if (!Contains(cells, uint16_t(aperture.Cell))) cells.push_back(uint16_t(aperture.Cell));
        }
        LightSource& added = AddLightSource(fixture, commands, cells);
        for (uint8_t layer : {0, 1}) ScanShutters(added.layers[layer], LayerScan(commands, cells, layer));
        added.minimumStrobeFrequency = fixture.MinStrobeFrequency;
        added.maximumStrobeFrequency = fixture.MaxStrobeFrequency;

        for (LightingFixtureOptics* optics : source->Optics) {
            const auto &narrow = optics->MinField, &wide = optics->MaxField;
            // A beam is fixed when both angles are the same at either end. One variable set of
            // optics is enough for zoom.
            bool isFixed = narrow.HorizontalAngle == wide.HorizontalAngle && narrow.VerticalAngle == wide.VerticalAngle;
            added.zoom |= !isFixed;
            // Turning the filament shows only in an oval beam: a fixed PAR of 10 by 20 degrees
            // qualifies, one of 10 by 10 doesn't.
            added.filamentAngle |= source->ApertureType == ApertureTypes::Par && isFixed &&
                                   narrow.Lumen == wide.Lumen && narrow.HorizontalAngle != narrow.VerticalAngle;
            added.shift |= optics->XShiftRange > 0 || optics->YShiftRange > 0;
        }
        // The command is sought in the whole fixture, so one zoom command counts for each of its
        // light sources that can zoom.
        added.isZoomControlled = added.zoom && Has(commands, Type::Zoom);
        using enum LightingFixtureLightSource::Kinds;
        added.segment = source->Kind == VideoSurface;
        added.scale = source->Kind == VideoProjector || source->Kind == Laser;
        added.keystone = source->Kind == VideoProjector;
        // Shift ranges count for video projectors only, whatever the optics of other sources say.
        added.shift &= added.keystone;
    }
}

void FixtureFeatures::FindFramingShutters(const LightingFixture& fixture, const Commands& commands) {
    auto rotate = [&](float minimum, float maximum) {
        framingShutterRotation = true;
        minimumFramingRotation = minimum;
        maximumFramingRotation = maximum;
    };
    // Barn doors come first and end the search, so they are never marked as controlled, even if
    // there are blade commands.
    if (identity.hasBarndoors) {
        framingShutters = true;
        // Before rectangles the doors stand straight.
        bool isUpright = fixture.LightSources.GetCount() &&
                         GetApertureFamily(fixture.LightSources[0]->ApertureType) == ApertureFamily::Rectangle;
        if (!isUpright) rotate(-90, 90);
        return;
    }
    // Blades with separate ends can be set askew, so they have angles even without a command for
    // the angle.
    bool hasEnds = Has(commands, Type::BladeEndA) || Has(commands, Type::BladeEndB);
    if (hasEnds || Has(commands, Type::BladeInsertion)) {
        framingShutters = areFramingShuttersControlled = true;
        framingShutterAngles = hasEnds || Has(commands, Type::BladeAngle);
        // Starting from 0 keeps the straight position within the range. Commands over -45 to 45
        // and 60 to 0 together give -45 to 60.
        float minimum = 0, maximum = 0;
        for (const Command& command : commands) {
            if (command.type != Type::BladesRotation) continue;
            auto [low, high] = std::minmax(command.valueFrom, command.valueTo);
            minimum = std::min(minimum, low);
            maximum = std::max(maximum, high);
        }
        if (Has(commands, Type::BladesRotation)) rotate(minimum, maximum);
    } else if (fixture.FramingShutters == 1 || fixture.FramingShutters == 4) {
        framingShutters = framingShutterAngles = true;
        rotate(-90, 90);
    }
}

void FixtureFeatures::FindAxes(const Fixture& fixture, const Commands& commands) {
    size_t axisCount = fixture.GetMechanical().GetParameters().axes.size();
    std::pair<Type, Elements*> axes[] = {{Type::Pan, &pan}, {Type::Tilt, &tilt}, {Type::Pitch, &pitch}};
    for (auto [type, elements] : axes) {
        // The number of axes limits the search: with 3 axes, a command over 2 to 5 gives elements
        // 2 and 3. Only the first layer counts, and the lists come out in ascending order.
        for (uint16_t element = 1; element <= axisCount; ++element) {
            if (std::ranges::any_of(commands, [&](const Command& command) {
                    return command.type == type && command.layer == 0 && command.first <= element &&
                           element <= command.last;
                })) {
                elements->push_back(element);
            }
        }
    }
}

// The first summary with an equal identity is shared. A changed mode or accessory no longer
// matches and gets a summary of its own, while the former one stays. Summaries are held by
// pointer, so references handed out survive the growth of the list.
const FixtureFeatures& FixtureFeaturesCache::Get(const Fixture& fixture) {
    for (const auto& summary : summaries_) {
        if (summary->Matches(fixture)) return *summary;
    }
    return *summaries_.emplace_back(std::make_unique<FixtureFeatures>(fixture));
}

} // namespace UI::Support
