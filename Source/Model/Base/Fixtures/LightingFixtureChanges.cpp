/*
 * Carries the effects of a changed property, a changed child or a move in or out of the project
 * over to mechanics, beams, accessory shape and plot symbol. NotifyPropertyChanged and
 * NotifyChildChanged are the entry points: they pick the follow-up work by property identifier,
 * pass the event to Fixture, then raise the derived appearance events. A lamp and the accessories
 * that hang on it share one placement and the host's mechanics, so requests from an accessory are
 * redirected to its host. Most follow-up work is done only while the lamp is attached; the copying
 * of placements is not bound to that.
 */
#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Project/Layer.h"

// What follows when a lamp, or something in it, is changed.

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

namespace {

/// Of the properties from the first to the last.
bool IsBetween(uint32_t property, const DocumentPropertyBase& first, const DocumentPropertyBase& last) {
    // Both ends count. The test relies on identifiers that rise in step with the properties, so a
    // property put between the two ends joins the range without any change here.
    return property >= first.GetIdentifier() && property <= last.GetIdentifier();
}

/// Whether another thing stands in the beam, or the same one looks different.
bool IsFrameChange(const DocumentNode& child, uint32_t property) {
    // For filters and gobos the identifiers below the named property do not touch the beam, so
    // they cause no rebuild. IsOwnProperty comes first because the comparison means something only
    // among the node's own properties.
    if (const auto* filter = As<Filter>(&child)) {
        return filter->IsOwnProperty(property) && property >= filter->Color.GetIdentifier();
    }
    if (const auto* gobo = As<Gobo>(&child)) {
        return gobo->IsOwnProperty(property) && property >= gobo->Type.GetIdentifier() &&
               property != gobo->Tags.GetIdentifier();
    }
    return property == FrameList::FramesProperty || property == FrameList::Frame::FilterProperty ||
           property == FrameList::Frame::GoboProperty || property == LightingFixtureWheel::FrameListProperty;
}

/// What an accessory has in common with its host.
constexpr DocumentProperty<Matrix4f> Object::*Placements[] = {
    &Object::Transformation, &Object::MotionTransformation, &Object::PlotTopTransformation,
    &Object::PlotFrontTransformation, &Object::PlotSectionTransformation};

// The value first comes down from the host, if there is one, and then goes on to the front mount
// and the yoke. That order matters: a lamp that was moved by itself must hold the host's matrix
// again before its own accessories copy it. Properties that are not placements pass through
// without effect.
void KeepTogether(LightingFixture& lamp, uint32_t property, Change change) {
    for (auto placement : Placements) {
        if (property != (lamp.*placement).GetIdentifier()) continue;
        // Whoever moves an accessory by itself leaves it where it hangs.
        if (lamp.HostFixture) (lamp.*placement).Load(lamp.HostFixture.Get()->*placement);
        // Either may be null. They get the same change as the lamp, so that its undo and restore
        // flags hold for them too.
        for (LightingFixture* accessory : {lamp.FrontMount.Get(), lamp.Yoke.Get()})
            if (accessory) (accessory->*placement).Assign(lamp.*placement, change);
    }
}

} // namespace

// Host and accessories are moved by one mechanical object, that of the host. An accessory without
// a host falls back to its own.
void LightingFixture::RequestMechanicsUpdate() {
    (IsAccessory() && HostFixture ? HostFixture.Get() : this)->GetMechanical().RequestUpdate();
}

// The flag is cleared on the same lamp that gets the request, and before it, so that the update
// finds the mechanics marked as stale.
void LightingFixture::InvalidateMechanics() {
    (IsAccessory() && HostFixture ? HostFixture.Get() : this)->MechanicsValid = false;
    RequestMechanicsUpdate();
}

void LightingFixture::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Fixture::Attach(parent, restoring, silent);
    // They forget their host when it leaves the project.
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()}) {
        // A host that is already set stays as it is; only an empty one is filled with this lamp.
        if (accessory && !accessory->HostFixture) accessory->HostFixture.Set(this, false);
    }
    // This runs even if the base class left the lamp unattached. The video binding and the media
    // below need an attached lamp.
    InvalidateMechanics();
    if (!IsAttached()) return;
    broker_.SetBinding(VideoStream);
    UpdateMediaActivation(true);
}

// Undoes Attach in reverse: media stop while the lamp is still in the project, and the binding is
// emptied once the base class has let go.
void LightingFixture::Detach(bool restoring) {
    UpdateMediaActivation(false);
    Fixture::Detach(restoring);
    broker_.SetBinding({});
}

void LightingFixture::RefreshControllers() {
    Fixture::RefreshControllers();
    RequestMechanicsUpdate();
}

// Placements are aligned first, before anything reads them. The branches exclude each other, so a
// property has the effects of the first one that matches. The events raised at the end come back
// into this method with other identifiers, and Fixture has heard of the original change by then.
void LightingFixture::NotifyPropertyChanged(uint32_t property, Change change) {
    KeepTogether(*this, property, change);
    if (IsAttached()) {
        if (property == Transformation.GetIdentifier() || property == MotionTransformation.GetIdentifier()) {
            RequestMechanicsUpdate();
            // Without simulation nobody else takes its light along.
            if (Layer && !Layer->FixtureSimulation) MechanicalChanged(GetMechanical());
        } else if (property == HostFixture.GetIdentifier()) {
            // Does nothing when the host was just taken away, since PlaceOnHost returns without
            // one.
            PlaceOnHost();
        } else if (property == FrontMount.GetIdentifier() || property == ThrowsLightOverride.GetIdentifier()) {
            UpdateBeamThrow();
            UpdateAccessoryBody();
            InvalidateMechanics();
        } else if (property == Yoke.GetIdentifier()) {
            // The poses that came from the yoke would otherwise stay in the parts after it has
            // gone.
            if (!Yoke) StandAlone();
            InvalidateMechanics();
        } else if (IsBetween(property, InvertPan, SimulateFocus)) {
            InvalidateMechanics();
        } else if (property == VideoStream.GetIdentifier()) {
            broker_.SetBinding(VideoStream);
        } else if (property == UsePhotometry.GetIdentifier()) {
            for (const auto& beam : Beams)
                beam->ChangeState([&](LightBeam::State& state) { state.UsePhotometry = UsePhotometry; });
            RequestMechanicsUpdate();
        } else if (property == InternalAccessory.GetIdentifier()) {
            // Undo brings the iris back as it stood.
            if (InternalAccessory != IrisAccessory && !change.restoring) {
                // Each call swaps the lamp's iris with the one kept in the closure. With an iris
                // of 0.4, the first call leaves 0 in the lamp and 0.4 in the closure, and the
                // second puts 0.4 back, so one function serves undo and redo.
                auto exchange = [this, iris = 0.0f]() mutable {
                    std::swap(Controls.Iris, iris);
                    GetMechanical().Apply({.type = RealTime::MechanicalCommand::Type::Iris}, Controls.Iris);
                };
                // Has to run before the closure is moved into the step, so that the step starts
                // out holding the old iris.
                exchange();
                ExchangeStep::Record(*this, change.undoable, std::move(exchange));
            }
            RequestMechanicsUpdate(); // an iris may be inverted
        } else if (property == ExternalAccessory.GetIdentifier()) {
            // Comes before the leaves are reset, because the reset sends blade commands through
            // SetControl.
            RebuildMechanicalParameters();
            // Undo brings the doors back as they stood.
            if (ExternalAccessory != BarnDoors && FramingShutters == 0 && !change.restoring) {
                // The same exchange as for the iris: SetLeaves returns what it replaced, and that
                // is set at the next call. Lamps with framing shutters are left out because
                // shutters and doors share the same stored depths and angle.
                auto exchange = [this, leaves = Leaves()]() mutable { leaves = SetLeaves(leaves); };
                exchange();
                ExchangeStep::Record(*this, change.undoable, std::move(exchange));
            }
            UpdateAccessoryBody();
            RequestMechanicsUpdate(); // doors cut the beam in another way than shutters
        }
    }
    Fixture::NotifyPropertyChanged(property, change);
    if (!IsAttached()) return;
    if (property == ExternalAccessory.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
    if (IsBetween(property, InternalAccessory, PlotSymbolShowWattage))
        NotifyPropertyChanged(PlotAppearanceChanged, change);
}

void LightingFixture::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    if (IsAttached()) {
        if (property == LightingFixtureLightSource::ActiveOpticsProperty) {
            // New optics bring new limits and another light distribution, so parameters and
            // photometry are renewed before the update is asked for. Changed frames also make the
            // mechanics invalid, which new optics do not.
            RebuildMechanicalParameters();
            beamDriver_.PhotometryChanged();
            RequestMechanicsUpdate();
        } else if (IsFrameChange(*child, property)) {
            RebuildMechanicalParameters();
            UpdateSlotFrames();
            InvalidateMechanics();
        }
    }
    Fixture::NotifyChildChanged(child, property, change);
    if (IsAttached() && (property == LightingFixtureLightSource::ActiveOpticsProperty ||
                         property == FrameList::FramesProperty || property == Gobo::NameProperty))
        NotifyPropertyChanged(PlotAppearanceChanged, change);
}

// Sets the four depths and the rotation and returns the former ones. They are copied out first
// because SetControl writes into the same Controls. The calls are direct, so no feedback goes to a
// console.
LightingFixture::Leaves LightingFixture::SetLeaves(const Leaves& leaves) {
    Leaves before;
    std::ranges::copy(Controls.FramingShutterDepths, before.insertions);
    before.rotation = Controls.FramingShuttersAngle;
    for (uint32_t k = 0; k < 4; ++k) SetControl(Control::BladeInsertion, k, leaves.insertions[k], true, nullptr);
    SetControl(Control::BladesRotation, 0, leaves.rotation, true, nullptr);
    return before;
}

// A front mount sits at the aperture of the part that carries it and takes over that part's pose.
// A yoke is placed only if it has two parts with the second hanging on the first. Whatever the
// type, the placements of the host are taken over at the end.
void LightingFixture::PlaceOnHost() {
    const LightingFixture* host = HostFixture.Get();
    if (!host) return;
    if (Type == Types::FrontMount) {
        if (const LightingFixturePart* carrier = host->FindFrontMountCarrier()) {
            for (LightingFixturePart* part : Parts) {
                part->MountTransformation.Assign(Matrix4f::Translation(carrier->Body->GetAperturePoint()));
                part->HostTransformation.Load(carrier->PoseTransformation);
            }
        }
    } else if (Type == Types::Yoke && Parts.GetCount() == 2 && Parts[1]->HostPartIndex == 0) {
        const LightingFixtureBody &base = *Parts[0]->Body.Get(), &arm = *Parts[1]->Body.Get();
        // The lamp's parts are lifted by the base and the arm, less half the thickness of the arm.
        // With lengths of 0.2 and 0.4 and an arm height of 0.1 this gives 0.55 metres.
        const float height = base.Length + arm.Length - arm.Height * 0.5f;
        for (LightingFixturePart* part : Parts) part->MountTransformation.Assign(Matrix4f::Translation(0, height, 0));
    }
    for (auto placement : Placements) (this->*placement).Assign(host->*placement);
}

// Clears the poses in the lamp's parts, in the lamp itself and in the parts of its front mount,
// which had followed along.
void LightingFixture::StandAlone() {
    for (LightingFixturePart* part : Parts) part->HostTransformation.Assign({});
    PoseTransformation.Assign({});
    if (!FrontMount) return;
    for (LightingFixturePart* part : FrontMount->Parts) part->HostTransformation.Assign({});
}

// Annotation and plot block are selected along with the lamp, but deselecting is not passed on to
// them here.
void LightingFixture::SetSelected(bool selected, bool withLabel) {
    if (selected) {
        Annotation->SetSelected(true);
        PlotBlock->SetSelected(true);
    }
    Fixture::SetSelected(selected, withLabel);
}

// Needs a conventional lamp with exactly one part, whose housing gives the accessory its colour,
// place and size. The housing must be built by then, as its aperture point is read.
void LightingFixture::UpdateAccessoryBody() {
    if (Type != Types::Conventional || Parts.GetCount() != 1) return;
    using Kinds = LightingFixtureAccessoryBody::Kinds;
    constexpr Kinds KindsOfAccessories[] = {Kinds::TopHat,    Kinds::HalfTopHat, Kinds::ShortTopHat,
                                            Kinds::BarnDoors, Kinds::None,       Kinds::Hood};
    // The numbers start at 200 and the table follows their order: 203 gives index 3, the barn
    // doors. A number below 200 wraps to a huge index, as 0 does to 4294967096, and ends as None
    // like any other outside the table.
    const auto index = uint32_t(ExternalAccessory) - 200;
    LightingFixtureAccessoryBody& accessory = *AccessoryBody.Get();
    const Kinds kind = index < std::size(KindsOfAccessories) ? KindsOfAccessories[index] : Kinds::None;
    // Read before the kind is replaced. Going from a shape to None still has to rebuild once to
    // remove the old geometry, while None to None can stop early.
    const bool hadShape = accessory.Kind != Kinds::None;
    accessory.Kind = kind;
    if (kind == Kinds::None && !hadShape) return;
    const LightingFixtureBody& housing = *Parts[0]->Body.Get();
    accessory.Color = housing.Color;
    accessory.Position = housing.GetAperturePoint();
    accessory.Width = accessory.Height = housing.ApertureWidth;
    std::ranges::copy(Controls.FramingShutterDepths, accessory.LeafValues);
    accessory.Rotation = Controls.FramingShuttersAngle;
    accessory.BuildGeometry();
}

} // namespace Model::Base
