/*
 * Moves whatever follows this fixture, by a matrix computed from one of three sources: a linear
 * way, a turntable or live tracking data. Console values reach the mechanics and come back through
 * MechanicalChanged into state_; live data come from broker_, which only raises isMoved_ until
 * ApplyLiveData picks it up. Both paths, and changed properties, meet in UpdateTracking, which
 * stores the matrix in tracking_ and notifies followers only if it differs. Attach must have bound
 * the broker before live data can arrive.
 */
#include "Model/Base/Fixtures/MotionFixture.h"

#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types::Degree;

namespace {

// What CopyProperties copies. A new property has to be added here as well as to both storage
// methods, or clones lose it.
constexpr std::tuple Values(&MotionFixture::MotionConstruct, &MotionFixture::XRange, &MotionFixture::YRange,
                            &MotionFixture::ZRange, &MotionFixture::XOrigin, &MotionFixture::YOrigin,
                            &MotionFixture::ZOrigin, &MotionFixture::AlphaRange, &MotionFixture::AlphaOrigin);

} // namespace

MotionFixture::MotionFixture(Project* project, Types type)
    : Fixture(Kinds::Motion, project, ClassCode)
    , Type(type)
    , broker_([this] {
        // Only notes that something moved and asks the project for a later pass; the matrix is
        // computed in ApplyLiveData. Several notices before that pass lead to one update.
        isMoved_ = true;
        if (GetProject()) GetProject()->SetLiveDataPending();
    }) {}

MotionFixture::~MotionFixture() = default;

// --- movement ---

void MotionFixture::ConfigureMechanics() {
    RealTime::MechanicalParameters parameters;
    // The layout is the same for the three types: one axis, whose pan drives the turntable, and
    // three auxiliaries for X, Y and Z.
    parameters.axes.emplace_back();
    parameters.auxiliaries = 3;
    if (Type == Types::Rotary) {
        parameters.axes[0].pan.travelTime = 0.1f;
        // A full turn as a share of the way: with a range of 720 degrees it is 0.5. A range of 0
        // would divide by zero and takes 1 instead.
        parameters.axes[0].pan.modulus = AlphaRange == 0 ? 1 : 360 / AlphaRange;
    }
    GetMechanical().Configure(parameters);
}

void MotionFixture::ResetMechanics() {
    ConfigureMechanics();
    Fixture::ResetMechanics();
}

/// What comes onto it stays where it stands, as with a console at zero. The middle of a turntable's way is a half turn.
void MotionFixture::PlaceAtRest(RealTime::Mechanical& mechanical) const {
    Fixture::PlaceAtRest(mechanical);
    if (Type != Types::Rotary) return;
    // Value 0 is the start of the way, where ComputeTracking turns by AlphaOrigin alone.
    mechanical.Apply({.type = Command::Type::Pan, .code = RealTime::Motion::Positioned, .first = 1, .last = 1}, 0);
}

void MotionFixture::MechanicalChanged(RealTime::Mechanical& mechanical) {
    RealTime::MechanicalState state;
    mechanical.GetState(false, state);
    // Compares just the part of the state that this type uses. A tracked fixture therefore doesn't
    // react to its mechanics.
    bool isMoved = (Type == Types::Linear && state.auxiliaries != state_.auxiliaries) ||
                   (Type == Types::Rotary && state.axes != state_.axes);
    if (!isMoved) return;
    // Has to be stored first, because ComputeTracking reads state_.
    state_ = std::move(state);
    UpdateTracking();
}

void MotionFixture::ApplyLiveData() {
    // The flag is taken down before the update, so a movement that arrives meanwhile raises it
    // again and isn't lost.
    if (isMoved_.exchange(false) && Type == Types::Tracked) UpdateTracking();
}

/// What moves a follower from where it stands in the scene.
Matrix4f MotionFixture::ComputeTracking() const {
    const Matrix4f& placement = Transformation;
    const Vector3f position = placement.GetTranslation();
    switch (Type) {
    case Types::Linear: {
        // A component that the state doesn't have yet counts as 0, which means no movement.
        auto get = [this](size_t i) { return i < state_.auxiliaries.size() ? state_.auxiliaries[i] : 0; };
        // The ways run along the fixture's own axes, not those of the scene: at 0.5 with an XRange
        // of 4, followers move by 2 along its X axis.
        return Matrix4f::Translation(placement.GetAxis(0) * (get(0) * XRange) +
                                     placement.GetAxis(1) * (get(1) * YRange) +
                                     placement.GetAxis(2) * (get(2) * ZRange));
    }
    case Types::Rotary: {
        float turn = state_.axes.empty() ? -1 : state_.axes[0].pan; // at rest until the first frame
        // Maps a pan from -1 to 1 onto 0 to AlphaRange. A pan of 0 with a range of 360 and an
        // origin of 30 gives 210 degrees.
        float degrees = (turn * 0.5f + 0.5f) * AlphaRange + AlphaOrigin;
        // The factors apply from left to right: to the origin, turn, and back. Followers thus
        // circle the fixture's own vertical axis and not the origin of the scene.
        return Matrix4f::Translation(-position) * Matrix4f::RotationAxis(placement.GetAxis(1), degrees * Degree) *
               Matrix4f::Translation(position);
    }
    case Types::Tracked: {
        std::optional<MotionConstructBroker::Tracking> tracking = broker_.GetTracking();
        // Without data, or with values that aren't finite, followers get the default matrix, so a
        // broken measurement doesn't spread into the scene.
        if (!tracking || !tracking->transformation.IsFinite()) return {};
        // Takes the fixture's position away, applies the measured movement and subtracts the
        // configured origin. A relative measurement then gets the position added again; an
        // absolute one already says where things are.
        Matrix4f moved = Matrix4f::Translation(-position) * tracking->transformation *
                         Matrix4f::Translation(-XOrigin, -YOrigin, -ZOrigin);
        return tracking->absolute ? moved : moved * Matrix4f::Translation(position);
    }
    }
    return {};
}

void MotionFixture::UpdateTracking() {
    Matrix4f tracking = ComputeTracking();
    // Stops here without a lock or a notification if nothing changed, since updates are requested
    // more often than the matrix changes.
    if (tracking == tracking_) return;
    // Held to the end of the method, so it covers both the new matrix and the notification about
    // it.
    Document::WriteTransactionLock lock(GetDocument());
    tracking_ = tracking;
    NotifyPropertyChanged(TrackingChanged, {});
}

// --- control ---

namespace {

/// The component that a control drives, and its way.
struct Drive {
    MotionFixture::Types type;
    RealTime::MechanicalCommand command;
    float range;
};

// Components count from 1, as in the commands; GetControlValue subtracts 1 to get an index. The
// fixture's type isn't compared here, only returned for the caller to check.
std::optional<Drive> FindDrive(const MotionFixture& fixture, FixtureControl control) {
    using Command = RealTime::MechanicalCommand;
    auto linear = [](uint16_t component, float range) {
        return Drive{MotionFixture::Types::Linear,
                     {.type = Command::Type::Auxiliary, .first = component, .last = component},
                     range};
    };
    switch (control) {
    case FixtureControl::MotionX:
        return linear(1, fixture.XRange);
    case FixtureControl::MotionY:
        return linear(2, fixture.YRange);
    case FixtureControl::MotionZ:
        return linear(3, fixture.ZRange);
    case FixtureControl::MotionRotation:
        return Drive{MotionFixture::Types::Rotary,
                     {.type = Command::Type::Pan, .code = RealTime::Motion::Positioned, .first = 1, .last = 1},
                     fixture.AlphaRange};
    default:
        return std::nullopt;
    }
}

} // namespace

std::optional<float> MotionFixture::GetControlValue(Control control, uint32_t) const {
    std::optional<Drive> drive = FindDrive(*this, control);
    float value;
    // The order matters: the drive is used only after it has been found, and value is set only if
    // GetValue succeeds.
    if (!drive || drive->type != Type ||
        !GetMechanical().GetValue(drive->command.type, 0, drive->command.first - 1u, value)) {
        return std::nullopt;
    }
    // The mechanics work in shares of the way and the caller in units of the range: 0.25 of a
    // range of 8 is 2.
    return value * drive->range;
}

bool MotionFixture::SetControl(Control control, uint32_t, float value, bool, DmxUniverseFeedbackBuffer* feedback) {
    std::optional<Drive> drive = FindDrive(*this, control);
    if (!drive) return false;
    // The inverse of GetControlValue. A value of 5 on a range of 4 gives 1.25 and is limited to 1;
    // a range of 0 or a value that isn't finite ends up at 0. With a negative range, a negative
    // value gives a positive share.
    float part = drive->range == 0 ? 0 : value / drive->range;
    SetCommandValue(drive->command, std::isfinite(part) ? std::clamp(part, 0.0f, 1.0f) : 0, feedback);
    return true;
}

// --- changes ---

void MotionFixture::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Fixture::Attach(parent, restoring, silent);
    // A silent attachment neither registers for live data nor binds the broker.
    if (silent || !IsAttached() || !GetProject()) return;
    GetProject()->AddLiveDataReceiver(this);
    broker_.Bind(MotionConstruct);
}

void MotionFixture::Detach(bool restoring) {
    Fixture::Detach(restoring);
    if (GetProject()) GetProject()->RemoveLiveDataReceiver(this);
    // An empty binding releases the construct that Attach or a property change has bound.
    broker_.Bind({});
    // Live data are void once the binding is gone. The other types keep their matrix, which comes
    // from state_.
    if (Type == Types::Tracked) tracking_ = {};
}

void MotionFixture::NotifyPropertyChanged(uint32_t property, Change change) {
    // The ranges and origins, which shape the movement; the construct is handled by itself.
    bool isWay = IsOwnProperty(property) && property != MotionConstruct.GetIdentifier();
    if (IsAttached()) {
        if (property == MotionConstruct.GetIdentifier()) {
            // Binding comes first, so that the update already asks the new construct.
            broker_.Bind(MotionConstruct);
            UpdateTracking();
        }
        // The pan's modulus depends on this range, so the mechanics have to be configured again.
        if (property == AlphaRange.GetIdentifier()) ConfigureMechanics();
        if (isWay || property == Transformation.GetIdentifier()) UpdateTracking();
    }
    Fixture::NotifyPropertyChanged(property, change);
    if (IsAttached() && isWay) NotifyPropertyChanged(AppearanceChanged, change);
}

void ProjectVisitor::VisitMotionFixture(MotionFixture* fixture) {
    VisitFixture(fixture);
}

bool MotionFixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitMotionFixture(this);
    return true;
}

// Without a plot symbol, the box follows the type: the whole way from 0 to the three ranges, a
// flat square of 2 by 2 for the turntable, or a cube of side 1 for a tracked one.
BoundingBox MotionFixture::GetExtent(const ExtentView& view) const {
    if (view.space == ModelSpace::Plot && PlotSymbol) return Fixture::GetExtent(view);
    BoundingBox extent;
    switch (Type) {
    case Types::Linear:
        extent.Include({0, 0, 0});
        extent.Include({XRange, YRange, ZRange});
        break;
    case Types::Rotary:
        extent.Include({-1, 0, -1});
        extent.Include({1, 0, 1});
        break;
    case Types::Tracked:
        extent.Include({-0.5f, -0.5f, -0.5f});
        extent.Include({0.5f, 0.5f, 0.5f});
        break;
    }
    return extent.Transformed(GetViewTransformation(view));
}

// --- copies and storage ---

std::unique_ptr<Object> MotionFixture::Clone(Project* target) const {
    auto copy = std::make_unique<MotionFixture>(target, Type);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    return copy;
}

void MotionFixture::CopyProperties(const Object& source, uint32_t flags) {
    Fixture::CopyProperties(source, flags);
    // The comparison of class codes is what makes the cast below valid; a source of another class
    // passes on only the base values.
    if (source.GetClassCode() != ClassCode || !(flags & CopyState)) return;
    const auto& fixture = static_cast<const MotionFixture&>(source);
    // Sets each member listed in Values from the same member of the source.
    std::apply([&](auto... values) { ((this->*values).Set((fixture.*values).Get(), false), ...); }, Values);
}

void MotionFixture::StreamFields(StreamArchive& archive) {
    archive.Enum(Type, Types::Tracked, Types::Linear);
    FixtureFields(archive);
    WithValue(MotionConstruct, archive.IsReading(), [&](MotionConstructBinding& binding) { archive(binding.name); });
    // The stream has no names, so this order is part of the format and must not change.
    for (auto* value : {&XRange, &YRange, &ZRange, &XOrigin, &YOrigin, &ZOrigin, &AlphaRange, &AlphaOrigin}) {
        archive(*value);
    }
    if (archive.IsReading()) archive.GetReadingContext().AddMotionFixtureRef(GetIdentifier(), this);
}

void MotionFixture::TreeFields(TreeArchive& archive) {
    FixtureFields(archive);
    archive(u"Type"_s, Type);
    // A number beyond the last known type is read as a linear way, so that the switches on Type
    // find a case for it.
    if (archive.IsReading() && Type > Types::Tracked) Type = Types::Linear;
    WithValue(MotionConstruct, archive.IsReading(),
              [&](MotionConstructBinding& binding) { archive(u"MotionConstruct"_s, binding.name); });
    archive(u"XRange"_s, XRange);
    archive(u"YRange"_s, YRange);
    archive(u"ZRange"_s, ZRange);
    archive(u"XOrigin"_s, XOrigin);
    archive(u"YOrigin"_s, YOrigin);
    archive(u"ZOrigin"_s, ZOrigin);
    archive(u"AlphaRange"_s, AlphaRange);
    archive(u"AlphaOrigin"_s, AlphaOrigin);
    if (archive.IsReading()) archive.GetReadingContext().AddMotionFixtureRef(GetIdentifier(), this);
}

} // namespace Model::Base
