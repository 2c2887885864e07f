/*
 * Turns the mechanical state of a fixture with one axis and two auxiliary values into the
 * position, velocity and floor of a particle source. Control commands reach the mechanics through
 * SetCommandValue; MechanicalChanged then keeps the new state in state_, and UpdateSource derives
 * the emitter from it and from the properties. The source exists between Attach and Detach, while
 * state_ lives on without it. The rest copies and stores the fixture, where older streams and the
 * tree can express water alone.
 */
#include "Model/Base/Fixtures/EffectFixture.h"

#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types::Degree;

constexpr float Gravity = 9.80665f;

EffectFixture::EffectFixture(Project* project, Effects type)
    : Fixture(Kinds::Effect, project, ClassCode)
    , EffectType(type) {}

// --- the jet ---

void EffectFixture::ConfigureMechanics() {
    RealTime::MechanicalParameters parameters;
    RealTime::MechanicalParameters::Axis& axis = parameters.axes.emplace_back();
    axis.pan.travelTime = axis.tilt.travelTime = 0.1f;
    // A full turn as a share of the pan range: 1 for 360 degrees, about 0.67 for 540. A range of 0
    // would divide by zero.
    axis.pan.modulus = PanRange == 0 ? 1 : 360 / PanRange;
    // UpdateSource needs both, or the jet stays shut.
    parameters.auxiliaries = 2;
    GetMechanical().Configure(parameters);
}

void EffectFixture::ResetMechanics() {
    // Before the base resets, so that it works on the axis and auxiliaries set up here. The state
    // is read afterwards as the one that MechanicalChanged compares with.
    ConfigureMechanics();
    Fixture::ResetMechanics();
    GetMechanical().GetState(false, state_);
}

void EffectFixture::MechanicalChanged(RealTime::Mechanical& mechanical) {
    RealTime::MechanicalState state;
    mechanical.GetState(false, state);
    // Just the parts that shape the jet count; for other changes neither the source nor the
    // listeners are bothered.
    if (state.auxiliaries == state_.auxiliaries && state.axes == state_.axes) return;
    state_ = std::move(state);
    UpdateSource();
    NotifyPropertyChanged(JetChanged, {});
}

void EffectFixture::UpdateSource() {
    if (!source_) return;
    auto axis = state_.axes.empty() ? RealTime::MechanicalState::Axis{} : state_.axes[0];
    // The first value opens the jet, the second one chokes it.
    const std::vector<float>& values = state_.auxiliaries;
    // Opened to 0.8 and choked by 0.25, water flows at 0.6. Flames and gas know on or off, so the
    // same values give 1, and exactly 0.5 still gives 0.
    float flow = values.size() >= 2 ? (1 - values[1]) * values[0] : 0;
    if (EffectType != Effects::Water) flow = flow > 0.5f ? 1 : 0;

    Matrix4f placement = Transformation * MotionTransformation;
    Vector3f position = placement.GetTranslation();
    // Values from -1 to 1 cover the range around its middle: a tilt of 1 with 110 degrees leans
    // the jet by 55. The tilt stands before the pan, and swapping them would aim elsewhere.
    Matrix4f aim = Matrix4f::RotationX(axis.tilt * 0.5f * TiltRange * Degree) *
                   Matrix4f::RotationY(axis.pan * -0.5f * PanRange * Degree);
    Vector3f direction = Vector3f::RotateBy(aim.GetAxis(1), placement);
    // The speed at which something thrown straight up rises to that height: about 9.9 metres a
    // second for 5 metres. The maximum keeps a negative height from giving NaN. Flow scales the
    // speed, so half of it reaches a quarter of the height.
    float speed = std::sqrt(2 * Gravity * std::max<float>(VerticalHeight, 0));
    source_->SetEmitter({.position = position,
                         .velocity = direction * (speed * flow),
                         .diameter = Diameter,
                         .reach = VerticalHeight,
                         .floorHeight = position.y - FloorOffset});
}

// --- control ---

/// The control pane and linked consoles call it differently.
static bool IsFlow(FixtureControl control) {
    return control == FixtureControl::Effect || control == FixtureControl::MotionRotation;
}

std::optional<float> EffectFixture::GetControlValue(Control control, uint32_t) const {
    // Read from 0 to 1, but set from -1 to 1, like those of lamps.
    if (control == Control::Pan && !state_.axes.empty()) return state_.axes[0].pan * 0.5f + 0.5f;
    if (control == Control::Tilt && !state_.axes.empty()) return state_.axes[0].tilt * 0.5f + 0.5f;
    // The opening alone is reported, without the choke that UpdateSource takes off.
    if (IsFlow(control) && !state_.auxiliaries.empty()) return state_.auxiliaries[0];
    return std::nullopt;
}

bool EffectFixture::SetControl(Control control, uint32_t, float value, bool, DmxUniverseFeedbackBuffer* feedback) {
    using Type = Command::Type;
    // False tells the caller that this fixture has no such control.
    if (control != Control::Pan && control != Control::Tilt && !IsFlow(control)) return false;
    Command command{.first = 1, .last = 1};
    if (IsFlow(control)) {
        command.type = Type::Auxiliary;
    } else {
        command.type = control == Control::Pan ? Type::Pan : Type::Tilt;
        command.code = RealTime::Motion::Positioned;
        // From -1..1 to the 0..1 that commands take: -0.5 becomes 0.25. Flow arrives in that range
        // already.
        value = value * 0.5f + 0.5f;
    }
    SetCommandValue(command, value, feedback);
    return true;
}

// --- changes ---

void EffectFixture::Attach(DocumentNode* parent, bool restoring, bool silent) {
    // The base goes first: it resets the mechanics of a new fixture and so fills state_, which
    // UpdateSource reads below.
    Fixture::Attach(parent, restoring, silent);
    if (source_ || !IsAttached()) return;
    source_ = std::make_unique<RealTime::ParticleSource>(EffectType);
    UpdateSource();
}

void EffectFixture::Detach(bool restoring) {
    Fixture::Detach(restoring);
    source_ = nullptr;
}

void EffectFixture::NotifyPropertyChanged(uint32_t property, Change change) {
    // The source is brought up to date before the base passes the change on, so listeners that
    // read GetSource find the new emitter.
    if (IsAttached()) {
        if (property == PanRange.GetIdentifier()) ConfigureMechanics();
        if (IsOwnProperty(property) || property == Transformation.GetIdentifier() ||
            property == MotionTransformation.GetIdentifier()) {
            UpdateSource();
        }
    }
    Fixture::NotifyPropertyChanged(property, change);
    // This calls the method again, but with a property that is neither of these two, so it ends
    // there.
    if (IsAttached() && (property == VerticalHeight.GetIdentifier() || property == FloorOffset.GetIdentifier())) {
        NotifyPropertyChanged(AppearanceChanged, change);
    }
}

void ProjectVisitor::VisitEffectFixture(EffectFixture* fixture) {
    VisitFixture(fixture);
}

bool EffectFixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitEffectFixture(this);
    return true;
}

BoundingBox EffectFixture::GetExtent(const ExtentView& view) const {
    if (view.space == ModelSpace::Plot && PlotSymbol) return Fixture::GetExtent(view);
    // Without a symbol the fixture counts as a point at its origin; the jet itself adds nothing to
    // the extent.
    BoundingBox extent;
    extent.Include(GetViewTransformation(view).GetTranslation());
    return extent;
}

// --- copies and storage ---

std::unique_ptr<Object> EffectFixture::Clone(Project* target) const {
    auto copy = std::make_unique<EffectFixture>(target, EffectType);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    // A new property of this class has to be added here too, or copies will have its default.
    for (auto value : {&EffectFixture::VerticalHeight, &EffectFixture::Diameter, &EffectFixture::FloorOffset,
                       &EffectFixture::PanRange, &EffectFixture::TiltRange}) {
        (copy.get()->*value).Load((this->*value).Get());
    }
    return copy;
}

constexpr uint32_t FirstWithTypes = 2021000020;

bool EffectFixture::CanWriteStream(const ProjectSerializationContext& context) const {
    // Older streams have no field for the kind and are read as water, so a flame or gas jet is
    // left out of them.
    return EffectType == Effects::Water || context.targetVersion >= FirstWithTypes;
}

void EffectFixture::WriteRecordStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (CanWriteStream(context)) Fixture::WriteRecordStream(context, writer);
}

bool EffectFixture::WriteRecordTree(ProjectSerializationContext& context, BlockTree& parent) const {
    // As anything else it would come back as water.
    return EffectType == Effects::Water && Fixture::WriteRecordTree(context, parent);
}

// One function reads and writes, so the order of the calls is the format. Older streams lack some
// fields: the kind then becomes water, and FloorOffset is passed over.
void EffectFixture::StreamFields(StreamArchive& archive) {
    if (archive.Since(FirstWithTypes)) {
        archive.Enum(EffectType, Effects::Water, Effects::Water);
    } else if (archive.IsReading()) {
        EffectType = Effects::Water;
    }
    FixtureFields(archive);
    archive(VerticalHeight);
    archive(Diameter);
    archive.Since(230000018, FloorOffset);
    archive(PanRange);
    archive(TiltRange);
}

// The tree holds neither the kind nor FloorOffset. On reading, the fixture gets its own copy of
// the pump's symbol, if the resources have one.
void EffectFixture::TreeFields(TreeArchive& archive) {
    FixtureFields(archive);
    archive(u"VerticalHeight"_s, VerticalHeight);
    archive(u"Diameter"_s, Diameter);
    archive(u"PanRange"_s, PanRange);
    archive(u"TiltRange"_s, TiltRange);
    const ModelResources* resources = ModelResources::GetCurrent();
    if (archive.IsReading() && resources && resources->pump)
        PlotSymbol.Set(resources->pump->Clone(GetProject()), false);
}

void EffectFixture::FinishReading() {
    // The pan modulus comes from PanRange, so the mechanics are set up again once that is loaded.
    ResetMechanics();
    RefreshControllers();
}

} // namespace Model::Base
