/*
 * Ties a fixture's controllers, which turn DMX levels into commands, to the mechanical state that
 * those commands move. Looks of controllers without an address are compared, copied and kept as
 * the levels their active mode would need for the current state. Control values go to a live
 * console if one drives the fixture, or else straight to the mechanics. Attach resets a new
 * fixture and decides with its layer whether the mechanics run. The rest places the plot symbol,
 * passes changes on to plots and universes, and copies type and state separately.
 */
#include "Model/Base/Fixtures/Fixture.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Plots/PlotStyle.h"
#include "Platform/Clock.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types::Pi;

void ProjectVisitor::VisitFixture(Fixture* fixture) {
    VisitObject(fixture);
}

Fixture::Fixture(Kinds kind, Project* project, uint32_t classCode)
    : Object(ObjectType::Fixture, project, classCode)
    , kind_(kind)
    , mechanical_(this, project) {}

// --- texts ---

Types::String Fixture::GetDisplayName() const {
    return Make.Get() + u" " + Name.Get();
}

bool Fixture::IsPatched() const {
    // One controller with a universe is enough, even if others have none.
    return Controllers.AnyOf([](const FixtureController* controller) { return bool(controller->Patch.Universe); });
}

bool Fixture::HasCommand(Command::Type type) const {
    return Controllers.AnyOf([=](const FixtureController* each) { return each->SupportsCommand({.type = type}); });
}

bool Fixture::IsLitWithoutAddress() const {
    auto hasNoAddress = [](auto* controller) { return controller->GetActiveMode() && !controller->Patch.Universe; };
    return Controllers.AnyOf(hasNoAddress) && IsLit();
}

bool Fixture::IsLeftOutOfLooks() const {
    // Motion and effect fixtures give no light to judge by, so they count once they have left
    // their rest position.
    return IsLitWithoutAddress() || ((kind_ == Kinds::Motion || kind_ == Kinds::Effect) && ForgetsLook());
}

float Fixture::GetBrightness() const {
    RealTime::MechanicalState state;
    mechanical_.GetState(IsInverted(Control::Red), state);
    float brightness = 0;
    for (size_t i = 0; i < state.cells.size(); ++i) {
        // Cells are numbered from 1 here, but the vector starts at 0.
        if (ShinesByItself(uint16_t(i + 1))) continue;
        const Types::AcesCgColor& color = state.cells[i].color;
        // The strongest channel, not a luminance: a cell of 0.2, 0.9 and 0.1 counts as 0.9.
        // Without cells the result is 0.
        brightness = std::max({brightness, color.red, color.green, color.blue});
    }
    return brightness;
}

Types::String Fixture::GetPatchText(bool withUnpatched) const {
    // When nothing is patched, the first controller speaks for the rest. Once one is patched,
    // withUnpatched lists them all, separated by commas.
    if (!IsPatched() && withUnpatched && !Controllers.IsEmpty()) return Controllers[0]->Patch.GetPatchText();
    String text = String::Empty();
    for (const FixtureController* controller : Controllers) {
        if (!controller->Patch.Universe && !withUnpatched) continue;
        if (!text.IsEmpty()) text = text + u", ";
        text = text + controller->Patch.GetPatchText();
    }
    return text;
}

PlotTexts Fixture::GetLabelInfo(PlotView) const {
    PlotTexts texts;
    texts.unit = Unit;
    texts.circuit = Circuit;
    texts.patch = GetPatchText(false);
    // 0 stands for no channel and leaves the text empty.
    if (Channel != 0) texts.channel = String::FromInteger(Channel.Get());
    return texts;
}

// --- looks ---

bool Fixture::ForgetsLook() const {
    // A second set of mechanics with the same parameters, placed at rest, serves as the yardstick.
    // Both are compared as the levels that a mode finds for them, so a difference too small to
    // change a level doesn't count.
    RealTime::Mechanical rest(nullptr, nullptr);
    rest.Configure(mechanical_.GetParameters());
    PlaceAtRest(rest);
    return Controllers.AnyOf([&](const FixtureController* controller) {
        const FixtureControllerMode* mode = controller->GetActiveMode();
        return mode && !controller->Patch.Universe && mode->FindLevels(mechanical_) != mode->FindLevels(rest);
    });
}

void Fixture::TakeLook(const Fixture& other) {
    for (FixtureController* controller : Controllers) {
        FixtureControllerMode* mode = controller->GetActiveMode();
        // Patched controllers are left out, since their levels come from their universe.
        if (mode && !controller->Patch.Universe) mode->ApplyLevels(*this, mode->FindLevels(other.mechanical_));
    }
    // Between fixtures of the same type the levels carry the whole look. For another type the
    // levels found may miss the light, so its brightness may be set on top, after them.
    if (library.identifier == other.library.identifier) return;
    mechanical_.Arrive();
    // Of light that is made in another way only its brightness can be kept.
    if (HasColoredEmitters() != other.HasColoredEmitters() || IsLit() != other.IsLit()) {
        SetBrightness(other.GetBrightness());
    }
}

void Fixture::SetBrightness(float brightness) {
    using Type = Command::Type;
    auto set = [&](Command command) {
        const Type type = command.type;
        if (command.hold) return;
        if ((type >= Type::Red && type <= Type::Auxiliary5) ||
            (type >= Type::ControlRed && type <= Type::ControlBlue)) {
            // Where the controls are inverted, a brightness of 0.3 is applied as 0.7. The white
            // and lightness commands below take it as it is.
            mechanical_.Apply(command, IsInverted(Control::Red) ? 1 - brightness : brightness);
        } else if (type == Type::White || type == Type::Lightness || type == Type::Luminance) {
            mechanical_.Apply(command, brightness);
        } else if (type == Type::Intensity || type == Type::CellLevel || type == Type::MasterIntensity) {
            // Intensities are opened fully, as the colours carry the brightness already and would
            // otherwise be dimmed twice.
            mechanical_.Apply(command, 1);
        } else if (type == Type::Blinder) {
            mechanical_.Apply(command, 0);
        } else if (type == Type::Shutter) {
            // A closed shutter would hide the light whatever the colours are.
            command.code = RealTime::Shutter::Open;
            mechanical_.Apply(command, 0);
        }
    };
    for (const FixtureController* controller : Controllers) {
        const FixtureControllerMode* mode = controller->GetActiveMode();
        if (!mode || controller->Patch.Universe) continue;
        for (const FixtureControllerParameter& parameter : mode->parameters)
            std::ranges::for_each(parameter.commands, set);
    }
    // Skips the travel, so the new brightness is there at once.
    mechanical_.Arrive();
}

std::function<void()> Fixture::KeepLook() {
    // As levels it takes little, for undo keeps thousands.
    std::vector<std::vector<uint8_t>> levels;
    for (const FixtureController* controller : Controllers) {
        const FixtureControllerMode* mode = controller->Patch.Universe ? nullptr : controller->GetActiveMode();
        // Controllers that are patched or have no mode get an empty entry, which keeps the indices
        // of both lists in step.
        levels.push_back(mode ? mode->FindLevels(mechanical_) : std::vector<uint8_t>());
    }
    // The function keeps a plain pointer to the fixture and must not be called after the fixture
    // is gone.
    return [this, levels] {
        // Starts from rest, because the levels set just what the unpatched modes drive; the
        // remainder would keep whatever it has now.
        PlaceAtRest(mechanical_);
        for (uint32_t i = 0; i < Controllers.GetCount(); ++i) {
            Controllers[i]->ResetParameters();
            FixtureControllerMode* mode = Controllers[i]->GetActiveMode();
            // Controllers may have been added since, and those have no entry in levels.
            if (mode && !Controllers[i]->Patch.Universe && i < levels.size()) mode->ApplyLevels(*this, levels[i]);
        }
        mechanical_.Arrive();
    };
}

// --- plots ---

Matrix4f Fixture::GetPlotSymbolRotation(PlotView view) const {
    const Matrix4f& placement = Transformation;
    switch (view) {
    case PlotView::Top:
        return Matrix4f::RotationY(-placement.GetAngleY());
    case PlotView::Front:
        return Matrix4f::RotationZ(Pi - placement.GetAngleZ());
    case PlotView::Section:
        return Matrix4f::RotationX(Pi - placement.GetAngleX());
    default:
        return {};
    }
}

Vector3f Fixture::GetLabelOffset(PlotView) const {
    return PlotSymbol ? PlotSymbol->GetAnnotationAnchor() : Vector3f{0, 0.09f, 0};
}

Matrix4f Fixture::GetPlotSymbolMatrix(PlotView view, const Plots::PlotStyle* style, bool isAdjusted) const {
    constexpr float QuarterTurn = Pi / 2;
    // Relies on the enumeration listing the views with a symbol up to Section; later ones get the
    // identity.
    if (view > PlotView::Section) return {};
    const float scale = PlotSymbolScale * (style ? style->SymbolScale.Get() : 1.0f);
    const Matrix4f plane = view == PlotView::Top       ? Matrix4f::RotationX(-QuarterTurn)
                           : view == PlotView::Section ? Matrix4f::RotationY(-QuarterTurn)
                                                       : Matrix4f();
    // The order matters: scale and mirror the drawing, lay it into the plane of the view, turn it,
    // shift it by the plot's arrangement, and move it to the fixture last. Moved earlier, the
    // position would be scaled and turned too. A symbol scale of 1.5 in a style of 2 gives 3.
    return Matrix4f::Scaling(scale, -scale, scale) * plane * GetPlotSymbolRotation(view) *
           (isAdjusted ? GetArrangement(view) : Matrix4f()) *
           Matrix4f::Translation(Transformation.Get().GetTranslation());
}

BoundingBox Fixture::GetExtent(const ExtentView& view) const {
    // Outside plots a plain fixture has an empty extent; kinds with a body of their own override
    // this.
    if (view.space != ModelSpace::Plot || !IsPlotSymbolUsed(view.view)) return {};
    return PlotSymbol->GetTransformedBounds(GetLabelInfo(view.view).verticalPosition,
                                            GetPlotSymbolMatrix(view.view, view.style, view.plotAdjustments) *
                                                view.matrix);
}

// --- control ---

uint32_t Fixture::GetCellChannelMask(uint16_t cell) const {
    constexpr uint32_t White = 1, Rgb = 2 | 4 | 8;
    uint32_t mask = 0;
    bool hasTemperature = false, hasColor = false;
    auto count = [&](const Command& command) {
        if (cell < command.first || cell > command.last) return;
        using Type = Command::Type;
        const Type type = command.type;
        if (type == Type::White) mask |= White;
        // White is bit 0 and Red starts at bit 1, so a type two places after Red sets 2 << 2 = 8.
        // This and the range check depend on the order of Command::Type.
        if (type >= Type::Red && type <= Type::Auxiliary5) mask |= 2u << (uint32_t(type) - uint32_t(Type::Red));
        hasTemperature |= type == Type::ColorTemperature;
        hasColor |= (type >= Type::ControlRed && type <= Type::ControlBlue) || type == Type::Hue ||
                    (type >= Type::Saturation && type <= Type::ChromaticityY);
    };
    for (const FixtureController* controller : Controllers) {
        // Goes through all modes, not just the active one, so switching modes doesn't change the
        // mask.
        for (const FixtureControllerMode& mode : controller->modes) {
            for (const FixtureControllerParameter& parameter : mode.parameters) {
                std::ranges::for_each(parameter.commands, count);
            }
        }
    }
    if (mask) return mask;
    // Without emitters of its own, a cell that mixes colours counts as red, green and blue (14),
    // one with a colour temperature as white (1), and one with both as 15.
    return (hasColor ? Rgb : 0) | (hasTemperature ? White : 0);
}

void Fixture::SetCommandValue(const Command& command, float value, DmxUniverseFeedbackBuffer* feedback,
                              const std::function<void()>& applied) {
    if (feedback) {
        bool isLive = false, isSupported = false;
        for (const FixtureController* controller : Controllers) {
            const bool live = controller->IsLive(), supported = controller->SupportsCommand(command);
            if (live && supported) {
                // The first live controller that knows the command takes it. The mechanics stay as
                // they are and applied isn't called, for the console answers with the levels it
                // settles on.
                controller->WriteCommandValue(command, value, feedback);
                return;
            }
            isLive |= live;
            isSupported |= supported;
        }
        // The console drives the fixture, but not this.
        if (isLive && isSupported) return;
    }
    mechanical_.Apply(command, value);
    if (applied) applied();
}

RealTime::CommandResult Fixture::ExecuteCommand(RealTime::MechanicalCommandScope& scope, const Command& command,
                                                uint16_t level) {
    const float from = command.valueFrom, to = command.valueTo;
    const float range = float(command.dmxTo) - float(command.dmxFrom);
    // Maps the level linearly: with levels 10 to 20 for values 0 to 1, level 15 gives 0.5. A range
    // of a single level gives valueFrom. Nothing is clamped, so a level outside the range goes
    // beyond the values.
    float value = from + (to - from) * (range != 0 ? (float(level) - float(command.dmxFrom)) / range : 0);
    // Speeds of wheels grow faster at first.
    if ((from == 0 && to == 1) || (from == 1 && to == 0)) {
        if (command.type == Command::Type::SlotSpeed) {
            // Both curves keep 0 and 1 in place. In between, 0.5 becomes about 0.93 here and about
            // 0.98 for the rotation below.
            value = 1 - std::pow(1 - value, 6.3f - 5.1000004f * value);
        } else if (command.type == Command::Type::WheelRotationSpeed) {
            value = 1 - std::pow(1 - value, 10.0f - 7.91f * value);
        }
    }
    return scope.Apply(mechanical_, command, value);
}

std::optional<float> Fixture::GetComponentValue(Control control, uint8_t layer, uint32_t index) const {
    // Fixtures that have these keep them themselves.
    const bool isKept = (control >= Control::SegmentX && control <= Control::ShiftY) || control == Control::Filament;
    const ControlCommand* command = FindControlCommand(control);
    float value;
    // Nothing is returned for controls without a command or for an index that the mechanics don't
    // have, so value is read just when it was filled.
    if (isKept || !command || !mechanical_.GetValue(command->type, layer, index, value)) return std::nullopt;
    return IsInverted(control) ? 1 - value : value;
}

std::optional<float> Fixture::GetControlValue(Control control, uint32_t index) const {
    return GetComponentValue(control, 0, index);
}

std::optional<float> Fixture::GetLayerControlValue(Control control, uint8_t layer, uint32_t index) const {
    const bool hasLayers =
        control >= Control::Intensity && control <= Control::ControlBlue && control != Control::ColorTemperature;
    // Controls without layers go through GetControlValue, so fixtures that override it answer for
    // these as well.
    return hasLayers ? GetComponentValue(control, layer, index) : GetControlValue(control, index);
}

void Fixture::RefreshControllers() {
    for (FixtureController* controller : Controllers) controller->ResetParameters();
}

void Fixture::UpdateMechanicsActivation() {
    // A fixture without a layer counts as simulated.
    if (Layer && !Layer->FixtureSimulation) {
        mechanical_.Deactivate();
        // It stands still from now on, as its levels say. Nobody else shows that of a project that was just opened.
        mechanical_.Arrive();
        MechanicalChanged(mechanical_);
        UpdateSlotFrames();
    } else if (!mechanical_.IsActive()) {
        mechanical_.Activate();
        RefreshControllers();
    }
}

// --- patch ---

bool Fixture::IsInLayerSet(const FilterSet& set) const {
    auto passes = [&](const FixtureController* controller) {
        // An unpatched controller passes, as does a fixture without controllers. Of several, one
        // that passes is enough, but the base's own test has to agree too.
        return !controller->Patch.Universe || set.Contains(*controller->Patch.Universe.Get());
    };
    return (Controllers.IsEmpty() || Controllers.AnyOf(passes)) && Object::IsInLayerSet(set);
}

void Fixture::Unpatch(bool undoable) {
    for (FixtureController* controller : Controllers) { // a show that drives it is over
        // Keeps the start channel, so just the universe is lost.
        if (controller->Patch.Universe) controller->Patch.Set(nullptr, controller->Patch.Channel, undoable);
    }
}

void Fixture::SetChannelAndPatch(uint16_t channel, DmxUniverse* universe, uint16_t start, bool undoable) {
    // One transaction around both makes them a single edit to undo. Further controllers keep their
    // patch.
    Document::WriteTransactionLock lock(GetDocument());
    Channel.Set(channel, undoable);
    if (!Controllers.IsEmpty()) Controllers[0]->Patch.Set(universe, start, undoable);
}

// --- changes ---

void Fixture::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Object::Attach(parent, restoring, silent);
    // Comes before isNew_ is cleared, so a silent attach leaves the reset to the next one that
    // isn't.
    if (silent) return;
    // Just the first time: a fixture that undo brings back keeps the state it had.
    if (std::exchange(isNew_, false)) {
        ResetMechanics();
        RefreshControllers(); // also on layers without simulation, or the next edit would keep no look
    }
    UpdateMechanicsActivation();
    if (GetProject()) GetProject()->lastFixtureChange = Platform::GetMilliseconds();
}

void Fixture::Detach(bool restoring) {
    mechanical_.Deactivate();
    Object::Detach(restoring);
    if (GetProject()) GetProject()->lastFixtureChange = Platform::GetMilliseconds();
}

void Fixture::NotifyPropertyChanged(uint32_t property, Change change) {
    // Universes show channel numbers of what is patched to them, so they hear of a new one before
    // the fixture's own listeners do.
    if (IsAttached() && property == Channel.GetIdentifier()) {
        for (FixtureController* controller : Controllers) {
            if (!controller->Patch.Universe) continue;
            controller->Patch.Universe->NotifyPropertyChanged(DmxUniverse::PatchChanged, change);
        }
    }
    Object::NotifyPropertyChanged(property, change);
    if (!IsAttached()) return;
    if (property == Layer.GetIdentifier()) UpdateMechanicsActivation();
    if (property == Channel.GetIdentifier() || property == Circuit.GetIdentifier() ||
        property == PlotSymbol.GetIdentifier() || property == PlotSymbolScale.GetIdentifier()) {
        // Calls this method again, but PlotAppearanceChanged is none of the four properties above,
        // so it stops there.
        NotifyPropertyChanged(PlotAppearanceChanged, change);
    }
}

void Fixture::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    Object::NotifyChildChanged(child, property, change);
    if (!IsAttached()) return;
    // Class and property are checked together, for the property codes of another class of child
    // could mean something else.
    const bool isPatch = child->GetClassCode() == FixtureController::ClassCode &&
                         (property == FixtureController::PatchProperty ||
                          property == FixtureController::ActiveModeProperty || property == PlotAppearanceChanged);
    if (isPatch || property == Base::PlotSymbol::DrawingChanged) NotifyPropertyChanged(PlotAppearanceChanged, change);
}

void Fixture::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    Object::ReferencedNodeChanged(referenced, property, change);
    // A fixture may refer to other nodes as well; what follows reads the layer.
    if (!IsAttached() || referenced != Layer.GetNode()) return;
    if (property == Layer->FixtureInformation.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
    if (property == Layer->FixtureSimulation.GetIdentifier()) UpdateMechanicsActivation();
}

bool Fixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitFixture(this);
    return true;
}

bool Fixture::AcceptChildren(ProjectVisitor& visitor) {
    const bool passes = Object::AcceptChildren(visitor);
    // The symbol is visited in project scope alone, after the base has let the visitor through to
    // the children.
    if (passes && visitor.GetScope() == ProjectVisitor::Scope::Project && PlotSymbol) {
        visitor.VisitPlotSymbol(PlotSymbol.Get());
    }
    return passes;
}

// --- copies ---

void Fixture::CopyProperties(const Object& source, uint32_t flags) {
    Object::CopyProperties(source, flags);
    if (source.GetObjectType() != ObjectType::Fixture) return;
    const auto& fixture = static_cast<const Fixture&>(source);
    Document::WriteTransactionLock lock(GetDocument());
    // The type goes first: it sets the library identifier and replaces the controllers, both of
    // which CopyStateFrom compares with the source.
    if (flags & CopyTypeData) CopyTypeFrom(fixture);
    // Within a project a number stands for one fixture.
    if (flags & CopyState) CopyStateFrom(fixture, GetProject() != fixture.GetProject() || (flags & CopyIdentifier));
}

namespace {
std::unique_ptr<PlotSymbol> CloneSymbol(const Fixture& source, Project* project) {
    return source.PlotSymbol ? source.PlotSymbol->Clone(project) : nullptr;
}
} // namespace

void Fixture::CopyTypeFrom(const Fixture& source) {
    library = source.library;
    Make.Set(source.Make, false);
    Name.Set(source.Name, false);
    Rating.Set(source.Rating, false);
    Weight.Set(source.Weight, false);
    Revision.Set(int32_t(library.revision), false);
    // Each fixture owns its symbol, hence a clone and not a shared one.
    PlotSymbol.Set(CloneSymbol(source, GetProject()), false);
    // The old controllers go before the clones arrive; CopyStateFrom pairs them by index.
    Controllers.Clear();
    for (const FixtureController* controller : source.Controllers) Controllers.Add(controller->Clone(*this));
}

void Fixture::CopyStateFrom(const Fixture& source, bool withNumbers) {
    const bool sameType = library.identifier == source.library.identifier;
    Purpose.Set(source.Purpose, false);
    // The symbol belongs to the type, so a fixture of another type keeps its own.
    if (sameType) PlotSymbol.Set(CloneSymbol(source, GetProject()), false);
    PlotSymbolScale.Set(source.PlotSymbolScale, false);
    if (withNumbers) {
        Channel.Set(source.Channel, false);
        Circuit.Set(source.Circuit, false);
        ConsoleIdentifier.Set(source.ConsoleIdentifier, false);
        ExternalIdentifier.Set(source.ExternalIdentifier, false);
    }
    // Pairs as many as both have: with three in the source and two here, the third is passed over.
    const uint32_t count = std::min(Controllers.GetCount(), source.Controllers.GetCount());
    for (uint32_t i = 0; i < count; ++i) {
        Controllers[i]->CopyStateFrom(*source.Controllers[i], sameType, withNumbers);
    }
}

} // namespace Model::Base
