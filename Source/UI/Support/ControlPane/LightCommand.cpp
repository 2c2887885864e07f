/*
 * Turns one of the four commands into control values for the fixtures of a window. A short-lived
 * operation fixes the target level, 0 for Off and 1 otherwise, then walks the light sources and
 * drives each through the first colour model it has in a fixed order of preference. On and Off
 * touch nothing more than blinder, light and shutters, while both home commands go on to motion,
 * picture, wheels and beam. The writes share a single UserChange, which supplies the fixtures and
 * the feedback object.
 */
#include "UI/Support/ControlPane/LightCommand.h"

#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "UI/Support/ControlPane/WheelWell.h"

namespace UI::Support::ControlPane {

namespace {

using Control = FixtureWindow::Control;
using Elements = FixtureWindow::Elements;
using MechanicalCommand = Model::RealTime::MechanicalCommand;

constexpr float WhiteX = 0.3127f, WhiteY = 0.329f; // of daylight
// Least divisor in SetWhitePoint, so that an emitter whose two ends coincide causes no division by
// zero.
constexpr float NarrowestRange = 0.001f;           // of chromaticities

class Operation {
  public:
    Operation(FixtureWindow& window, LightCommand command)
        : features_(window.GetFeatures())
        , command_(command)
        , light_(command == LightCommand::Off ? 0 : 1)
        , change_(window, UserChange::Shown::Later) {}

    void Run() {
        // Runs against the light: 1 for Off, 0 for the other commands.
        if (features_.blinder) Set(Control::Blinder, 1 - light_);
        for (const FixtureFeatures::LightSource& source : features_.lightSources) {
            SetLight(source);
            // Off leaves the shutters alone, as the level already makes it dark. For the others a
            // closed shutter would hide the light.
            if (command_ != LightCommand::Off) OpenShutter(source.layers[0]);
        }
        // On and Off end here, so position, picture and beam stay as the user left them.
        if (!IsHome()) return;
        if (features_.motionX) Set(Control::MotionX, 0);
        if (features_.motionY) Set(Control::MotionY, 0);
        if (features_.motionZ) Set(Control::MotionZ, 0);
        if (features_.rotation) Set(Control::MotionRotation, 0);
        for (const FixtureFeatures::LightSource& source : features_.lightSources) ResetPicture(source);
        ResetWheels();
        ResetBeam();
        if (command_ == LightCommand::HomeAll) {
            Set(Control::Pan, 0, features_.pan);
            Set(Control::Tilt, 0, features_.tilt);
            Set(Control::Pitch, 0, features_.pitch);
        }
    }

  private:
    // Elements count from 1, and the default is the first one alone.
    void Set(Control control, float value, const Elements& elements = {1}) { change_.Set(control, value, elements); }

    /// Of a layer: what mixes its colours, and what dims them all.
    struct Mix {
        // Only a reference, so a Mix must not outlive the list it was made from.
        const Elements& elements;
        std::vector<Control> colors;
        bool hasLevel, hasIntensity;
        std::optional<uint8_t> layer = {}; ///< none for the fixture's own choice
    };
    // Drives the outermost dimmer there is: the cell level, else the intensity, else the colours
    // themselves. With both dimmers present, Off sets just the level to 0 and the rest keeps its
    // values. On with intensity 0 and red 0.4 sets level and intensity to 1 and leaves red at 0.4.
    void SetMix(const Mix& mix) {
        if (mix.hasLevel) Set(Control::CellLevel, light_, mix.elements);
        for (auto* fixture : change_.fixtures) {
            auto set = [&](const std::vector<Control>& controls) {
                for (Control control : controls) Set(*fixture, mix, control, light_);
            };
            // What lies behind the first that can dim it stays as the user chose it.
            if (mix.hasIntensity && (!mix.hasLevel || ShallReset(*fixture, mix, {Control::Intensity})))
                set({Control::Intensity});
            // Without a dimmer the colours carry the level, so On and Off overwrite each of them
            // and a chosen colour isn't kept.
            if ((!mix.hasLevel && !mix.hasIntensity) || ShallReset(*fixture, mix, mix.colors)) set(mix.colors);
        }
    }
    void Set(Model::Base::Fixture& fixture, const Mix& mix, Control control, float value) {
        // The lists count elements from 1, the fixture's controls from 0.
        for (uint16_t element : mix.elements) {
            if (mix.layer) {
                fixture.ExecuteControl(control, *mix.layer, element - 1u, value, false, &change_.feedback);
            } else {
                fixture.SetControl(control, element - 1u, value, false, &change_.feedback);
            }
        }
    }
    bool IsHome() const { return command_ == LightCommand::Home || command_ == LightCommand::HomeAll; }
    /// A new lamp has no colour yet, and light that is switched on has to be seen.
    bool ShallReset(const Model::Base::Fixture& fixture, const Mix& mix, const std::vector<Control>& controls) const {
        // A control without a value counts as 0. One lit element is enough to keep the whole
        // fixture: with red at 0.2 on element 2 of 3, On resets none of the three.
        auto isSet = [&](uint16_t element) {
            return std::ranges::any_of(controls, [&](Control control) {
                return fixture.GetLayerControlValue(control, mix.layer.value_or(0), element - 1u).value_or(0) > 0;
            });
        };
        return IsHome() || (command_ == LightCommand::On && std::ranges::none_of(mix.elements, isSet));
    }

    void SetLight(const FixtureFeatures::LightSource& source) {
        // The names run against the indices: layer 1 is tried before layer 0 for emitters. The
        // other models are looked up in layer 0 only, and just one branch below runs.
        const FixtureFeatures::Layer &first = source.layers[1], &second = source.layers[0];
        std::vector<Control> emitters;
        for (int32_t i = 0; i < FixtureFeatures::Emitter::MaxColors; ++i) {
            // Bit i stands for the control i places after White, so the order of the enum has to
            // match that of the bits. A mask of binary 101 gives White and the control two after
            // it.
            if (source.emitter.present >> i & 1) emitters.push_back(Control(int32_t(Control::White) + i));
        }
        if (!second.dimmers.empty()) {
            Set(Control::White, light_, second.dimmers);
        } else if (!first.emitters.empty()) {
            SetMix({first.emitters, emitters, first.emitterHasLevel, first.emitterHasIntensity, uint8_t(1)});
        } else if (!second.emitters.empty()) {
            SetMix({second.emitters, emitters, second.emitterHasLevel, second.emitterHasIntensity, uint8_t(0)});
        } else if (!second.directs.empty()) {
            SetMix({second.directs, emitters, second.emitterHasLevel, second.emitterHasIntensity});
        } else if (!second.cmy.empty()) {
            SetMix({second.cmy,
                    {Control::ControlRed, Control::ControlGreen, Control::ControlBlue},
                    second.cmyHasLevel,
                    second.cmyHasIntensity});
        } else if (!second.hsi.empty()) {
            // Without saturation the hue has no effect, so this alone makes white. On and Off keep
            // the colour and change only the lightness.
            if (IsHome()) Set(Control::Saturation, 0, second.hsi);
            Set(Control::Lightness, light_, second.hsi);
        } else if (!second.xyy.empty()) {
            const std::vector<Control> chromaticity = {Control::ChromaticityX, Control::ChromaticityY};
            for (auto* fixture : change_.fixtures) {
                // Decided for each fixture: those that already have a chromaticity keep it when
                // switched on. ShallReset doesn't read the two flags of the Mix.
                if (ShallReset(*fixture, {second.xyy, chromaticity, false, false}, chromaticity))
                    SetWhitePoint(*fixture, source.emitter, second.xyy);
            }
            Set(Control::Luminance, light_, second.xyy);
        } else if (!second.temperatures.empty()) {
            // Only the level changes; even the home commands leave the colour temperature as it
            // is.
            Set(Control::Intensity, light_, second.temperatures);
        }
    }

    void SetWhitePoint(Model::Base::Fixture& fixture, const FixtureFeatures::Emitter& emitter,
                       const Elements& elements) {
        // Controls take a share of the emitter's range, not the chromaticity itself. In a range
        // from 0.2127 to 0.4127 the x of 0.3127 becomes 0.5; a white outside the range ends at the
        // nearer end.
        auto place = [](float value, float from, float to) {
            return std::clamp((value - from) / std::max(to - from, NarrowestRange), 0.0f, 1.0f);
        };
        const Mix mix{elements, {}, false, false};
        Set(fixture, mix, Control::ChromaticityX, place(WhiteX, emitter.minX, emitter.maxX));
        Set(fixture, mix, Control::ChromaticityY, place(WhiteY, emitter.minY, emitter.maxY));
    }

    void OpenShutter(const FixtureFeatures::Layer& layer) {
        if (layer.shutters.empty()) return;
        // Both ends are included and count from 1, unlike the indices given to SetControl.
        auto open = [&](uint16_t first, uint16_t last) {
            MechanicalCommand command{.type = MechanicalCommand::Type::Shutter,
                                      .code = Model::RealTime::Shutter::Open,
                                      .first = first,
                                      .last = last};
            for (auto* fixture : change_.fixtures) fixture->SetCommandValue(command, 0, &change_.feedback);
        };
        // Needs the list in ascending order. Shutters 1, 2, 3 take one command per fixture, while
        // 1 and 3 take two, so that 2 isn't touched.
        if (layer.areShuttersContiguous) return open(layer.shutters.front(), layer.shutters.back());
        for (uint16_t element : layer.shutters) open(element, element);
    }

    void ResetPicture(const FixtureFeatures::LightSource& source) {
        if (source.zoom) Set(Control::Zoom, 0.5f);
        auto setBoth = [&](bool exists, Control x, Control y, float value) {
            if (!exists) return;
            Set(x, value);
            Set(y, value);
        };
        setBoth(source.scale, Control::ScaleX, Control::ScaleY, 1);
        setBoth(source.keystone, Control::KeystoneX, Control::KeystoneY, 0);
        setBoth(source.shift, Control::ShiftX, Control::ShiftY, 0);
    }

    /// To the first open frame.
    void ResetWheels() {
        for (uint32_t i = 0; i < features_.wheels.size(); ++i) {
            // The frames of the first fixture decide for all fixtures of the window.
            const Model::Base::FrameList* frames =
                change_.fixtures.empty() ? nullptr : WheelWell::FindFrames(*change_.fixtures[0], i);
            std::optional<uint32_t> open;
            // Stops at the first frame with neither filter nor gobo: gobo, filter, empty, empty
            // gives slot 2. Without frames or without an empty one, slot 0 is used.
            for (uint32_t frame = 0; frames && frame < frames->Frames.GetCount(); ++frame) {
                if (frames->Frames[frame]->Filter || frames->Frames[frame]->Gobo) continue;
                open = frame;
                break;
            }
            const Elements wheel = {uint16_t(i + 1)};
            Set(Control::WheelSlot, float(open.value_or(0)), wheel);
            // Only where nothing else clears the beam: a console that chooses the animation can't move it back.
            if (features_.wheels[i].scrolls && !open) Set(Control::WheelSpin, 0, wheel);
        }
    }

    void ResetBeam() {
        // Each with the value at which it leaves the beam unshaped. Only the focus rests at 1
        // instead of 0.
        const std::tuple<bool, Control, float> values[] = {
            {features_.cyanFlag, Control::Cyan, 0},
            {features_.magentaFlag, Control::Magenta, 0},
            {features_.yellowFlag, Control::Yellow, 0},
            {features_.warmFlag, Control::Warm, 0},
            {features_.coldFlag, Control::Cold, 0},
            {features_.iris, Control::Iris, 0},
            {features_.focus, Control::Focus, 1},
            {features_.frost, Control::Frost, 0},
            {features_.framingShutterRotation, Control::BladesRotation, 0}};
        for (auto [exists, control, value] : values) {
            if (exists) Set(control, value);
        }
        if (!features_.framingShutters) return;
        // The same test as FramingShuttersWell::HasEnds, and the two have to agree: such blades
        // take two end positions in place of insertion and angle.
        bool hasEnds = features_.identity.framingShutters == 3;
        const Elements blades = {1, 2, 3, 4};
        Set(hasEnds ? Control::BladeEndA : Control::BladeInsertion, 0, blades);
        Set(hasEnds ? Control::BladeEndB : Control::BladeAngle, 0, blades);
    }

    const FixtureFeatures& features_;
    const LightCommand command_;
    const float light_;
    // Lives as long as the operation, so that everything Run sets belongs to one change.
    UserChange change_;
};

} // namespace

void ApplyLightCommand(FixtureWindow& window, LightCommand command) {
    Operation(window, command).Run();
}

} // namespace UI::Support::ControlPane
