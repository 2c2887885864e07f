/*
 * Works out which commands the current selection offers. A visitor goes through the project and
 * lets each object that passes add offers and blocks to one mask; a command is enabled if
 * something offered it and nothing blocked it, whatever the order. Annotations and handles mostly
 * collect in a scratch mask first, so that only a few of their commands count. Some types copy
 * back a mask saved before their turn, to have no say in Transform and Turn. Grouping comes last,
 * from the number of top-level objects counted on the way.
 */
#include "Model/Operations/GetSelectionOperationMaskOperation.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/TrussLocator.h"
#include "Model/Wizards/Polygon.h"

namespace Model::Operations {

using namespace Base;
using enum SelectionCommand;
using Mask = SelectionOperationMask;

// Replaces offers and blocks of the listed commands, so it can also take back what was just added;
// all other bits stay.
void Mask::CopyFrom(const Mask& other, Commands commands) {
    const uint64_t bits = GetBits(commands);
    available_ = (available_ & ~bits) | (other.available_ & bits);
    blocked_ = (blocked_ & ~bits) | (other.blocked_ & bits);
}

// Only adds: a block that is already here stays, even if the other mask has none.
void Mask::MergeFrom(const Mask& other, Commands commands) {
    const uint64_t bits = GetBits(commands);
    available_ |= other.available_ & bits;
    blocked_ |= other.blocked_ & bits;
}

namespace {

// A null material has no picture; else an image, a texture generator or a video stream with a name
// is enough.
bool HasPicture(const Material* material) {
    return material &&
           (material->Image.Get() || material->TextureGenerator || !material->VideoStream.Get().name.IsEmpty());
}

class Collector final : public Visitor {
  public:
    Collector(Project& project, Placement placement)
        : project_(project)
        , placement_(placement) {}

    // Groups also count for what is selected of them.
    bool Filter(Object* object) override { return Passes(*object) || object->GetObjectType() == ObjectType::Group; }
    void Visit(Object* object) override;

    Mask mask;
    uint32_t topLevelCount = 0;

  private:
    // Asked again for groups and members, because Filter also lets through groups that aren't
    // selected.
    bool Passes(const Object& object) const { return PassesFilter(StateFilter::Selected, object); }
    bool IsPlot() const { return placement_ != Placement::Scene; }
    // An object without a layer counts as unlocked.
    static bool IsLocked(const Object* object) { return object->Layer && object->Layer->Locked; }
    void AddCommon(Object* object, Mask& to);
    void CompareOrientation(const Object* object, Mask& to);
    void AddGroup(const Base::Group& group);
    void AddHandle(Object* object);
    void AddMeasureHandle(const Measure& measure);
    void AddFixture(Base::Fixture& fixture, const Mask& before);
    void AddLamp(LightingFixture& lamp, const Mask& before);
    void AddCarrier(const Object& carrier);

    const TrussLocator& GetTrusses();

    Project& project_;
    const Placement placement_;
    std::optional<TrussLocator> trusses_; ///< made when somebody asks
    // Of the first object compared, without its place; empty until then.
    std::optional<Object::Matrix4f> orientation_;
};

// The first call sets the reference and offers the command, later ones can only block it. One
// object alone therefore counts as common.
void Collector::CompareOrientation(const Object* object, Mask& to) {
    Object::Matrix4f orientation = object->Transformation;
    // Without the translation, objects that are turned and scaled alike match wherever they stand.
    orientation.SetTranslation({});
    if (!orientation_) {
        orientation_ = orientation;
        to.Offer({CommonTransformation});
    } else if (!(orientation == *orientation_)) {
        to.Block({CommonTransformation});
    }
}

// Adds what doesn't depend on the type's own data. Even with a scratch mask, it changes the shared
// topLevelCount and orientation_.
void Collector::AddCommon(Object* object, Mask& to) {
    using enum ObjectType;
    const ObjectType type = object->GetObjectType();
    if (depth_ == 0) {
        ++topLevelCount;
        to.Offer({MoveIntoGroup});
    }
    to.Offer({Properties, DropLayer, AttachToMotionFixture, Unit, Duplicate, Replace, Delete});
    if (object->Layer) to.Offer({SelectAllByLayer});
    // Properties, Unit and Duplicate aren't in this list, so a locked layer leaves them as they
    // are. Commands that are offered elsewhere need their own test of the lock.
    if (IsLocked(object)) {
        to.Block({SelectionCommand::Group, MoveIntoGroup, BreakOutOfGroup, BreakGroup, DropLayer, AttachToMotionFixture,
                  Transform, Turn, ClearPlotAdjustments, Replace, Delete});
    }
    // In the scene, labels and handles get neither here; AddHandle offers both itself.
    if (IsPlot() || !object->IsLabelOrHandle()) to.Offer({Transform, Turn});
    if (IsPlot()) {
        // The block outweighs the offer above: one selected camera turns off both commands for the
        // whole selection on a plot.
        if (!GetSelectionOperationMaskOperation::IsAdjustableOnPlots(type)) to.Block({Transform, Turn});
        // A default matrix means that the plot shows the object unadjusted, so there is nothing to
        // clear.
        if (!(object->FindPlacement(placement_)->Get() == Object::Matrix4f())) to.Offer({ClearPlotAdjustments});
    }
    const bool isOriented = type == ObjectType::Fixture || type == ObjectType::Static || type == Truss ||
                            type == ObjectType::Wizard || type == ObjectType::Measure || type == ObjectType::Snapper;
    if (isOriented) CompareOrientation(object, to);
}

// Only direct members are counted, not what nested groups hold. Of three members in an unselected
// group at the top level, one selected offers BreakOutOfGroup and blocks BreakGroup and Duplicate;
// all three offer BreakGroup and block just Duplicate. If the group itself is selected with all
// three, nothing is blocked here.
void Collector::AddGroup(const Base::Group& group) {
    const uint32_t count = group.Members.GetCount();
    const uint32_t selected = group.Members.CountIf([this](const Object* member) { return Passes(*member); });
    const bool isInProject = depth_ == 0, isSelected = Passes(group);
    if (isInProject && isSelected) ++topLevelCount;
    if (isInProject && isSelected && selected == count) mask.Offer({MoveIntoGroup});
    if (selected > 0 && selected < count) {
        mask.Offer({BreakOutOfGroup});
        // A member of a nested group can't be taken out this way, and the block holds for the
        // whole selection.
        if (!isInProject) mask.Block({BreakOutOfGroup});
    }
    // Filter passes every group, so those with nothing selected must leave here without a trace.
    if (!isSelected && !selected) return;
    mask.Offer({BreakGroup});
    if (!isSelected) mask.Block({Duplicate});
    if (!isSelected && selected == count) return;
    if (!isSelected || selected < count) {
        mask.Block({BreakGroup, Duplicate});
        // Reached only by a selected group whose single member isn't selected; an unselected group
        // with one member has returned by now.
        if (count == 1) mask.Block({Delete});
        if (!isSelected) return;
    }
    CompareOrientation(&group, mask);
}

/// Of handles, only some commands count.
void Collector::AddHandle(Object* object) {
    // The scratch mask keeps offers such as Duplicate and Replace out of the result. A locked
    // layer's block on Transform and Turn still gets through the merge.
    Mask scratch;
    AddCommon(object, scratch);
    if (!IsPlot()) scratch.Offer({Transform, Turn});
    mask.MergeFrom(scratch, {Transform, Turn});
    mask.Offer({Properties});
}

void Collector::AddMeasureHandle(const Measure& measure) {
    if (measure.type != Measure::Types::Distance && measure.type != Measure::Types::Cable) return;
    mask.Offer({Split, Delete});
    // Every selected handle comes here and counts anew. With two of three selected, Split is
    // blocked because more than one is, and Delete because a single handle would remain. With all
    // three selected, the second test doesn't apply.
    uint32_t selected = measure.Handles.CountIf([this](const MeasureHandle* each) { return Passes(*each); });
    if (selected > 1) mask.Block({Split});
    if (selected + 1 == measure.Handles.GetCount()) mask.Block({Delete});
    // Tested again, since AddHandle doesn't merge the block on Delete that AddCommon sets for
    // locked layers.
    if (IsLocked(&measure)) mask.Block({Split, Delete});
}

void Collector::AddFixture(Base::Fixture& fixture, const Mask& before) {
    mask.Offer({SelectAllByFixtureType, DropPlotSymbol, MoveFixtureOnPlot, Channel, Circuit});
    if (IsLocked(&fixture)) mask.Block({DropPlotSymbol});
    fixture.ForEachReferrer([this](const DocumentNode* referrer, uint32_t) {
        if (referrer->GetClassCode() == FixtureGroup::FixtureEntry::ClassCode) mask.Offer({SelectAllByFixtureGroup});
    });
    // A fixture without controllers offers neither command; Unpatch needs at least one controller
    // with a universe.
    for (const FixtureController* controller : fixture.Controllers) {
        mask.Offer({Patch});
        if (controller->Patch.Universe) mask.Offer({Unpatch});
    }
    const bool hangs =
        fixture.GetKind() == Base::Fixture::Kinds::Lighting || fixture.GetKind() == Base::Fixture::Kinds::Shape;
    if (hangs) {
        mask.Offer({SelectOnlyAnnotations});
        // Once one fixture has offered the command, the others skip the search. A location text
        // also settles it before the trusses are looked up.
        if (!mask.IsAvailable(SelectAllByFixtureLocation) &&
            (!fixture.Location.Get().IsEmpty() || GetTrusses().FindTruss(fixture))) {
            mask.Offer({SelectAllByFixtureLocation});
        }
        if (IsLocked(&fixture)) mask.Block({ReplaceWithFixture});
    }
    if (fixture.GetKind() == Base::Fixture::Kinds::Lighting) AddLamp(static_cast<LightingFixture&>(fixture), before);
}

void Collector::AddLamp(LightingFixture& lamp, const Mask& before) {
    using Types = LightingFixture::Types;
    const LightingFixture* host = lamp.HostFixture.Get();
    // A lamp with a host has no say in these: whatever AddCommon offered or blocked for it is
    // taken back. If only such lamps are selected, both stay off.
    if (host) mask.CopyFrom(before, {Transform, Turn});
    // With a host, the host's layer decides, not the lamp's own.
    if (lamp.Type == Types::Conventional && IsLocked(host ? host : &lamp)) mask.Block({FocusStandard});
    const auto& frames = lamp.SlotFrames->Frames;
    if (lamp.HasFilterSlot) mask.Offer({DropFilter});
    if (lamp.HasGoboSlot) mask.Offer({DropGobo});
    if (frames.AnyOf([](const FrameList::Frame* frame) { return bool(frame->Filter); })) mask.Offer({RemoveFilters});
    if (frames.AnyOf([](const FrameList::Frame* frame) { return bool(frame->Gobo); })) mask.Offer({RemoveGobos});

    if (!lamp.Wheels.IsEmpty()) mask.Offer({DropFrameList});
    if (IsLocked(&lamp)) mask.Block({DropFrameList});

    const LightingFixture* mount = lamp.FrontMount.Get();
    // A front mount whose pan and tilt ranges are both 0 doesn't count as moving.
    const bool isMoved = lamp.Yoke || (mount && (mount->PanRange != 0 || mount->TiltRange != 0));
    if (lamp.Type == Types::Mirror || lamp.Type == Types::MovingHead || lamp.Type == Types::Yoke) {
        mask.Offer({FocusMoving});
    } else if (lamp.Type == Types::Conventional && isMoved) {
        // Movement goes before the host: a conventional lamp that has a host but can't move gets
        // neither focus command.
        mask.Offer({FocusMoving});
    } else if (lamp.Type == Types::Conventional && !host) {
        mask.Offer({FocusStandard});
    }
}

// Finds what the object carries by asking who refers to it. Delete is blocked as soon as one
// carried object isn't selected; if all are, it stays possible.
void Collector::AddCarrier(const Object& carrier) {
    carrier.ForEachReferrer([&](const DocumentNode* referrer, uint32_t property) {
        // Other references to the carrier don't count, and the cast below relies on this test.
        if (property != carrier.MotionFixture.GetIdentifier()) return;
        mask.Offer({SelectAllMotionControlled});
        if (!Passes(*static_cast<const Object*>(referrer))) mask.Block({Delete});
    });
}

// Made at the first call and kept for the rest of the visit, so a selection that never asks
// doesn't pay for it.
const TrussLocator& Collector::GetTrusses() {
    if (!trusses_) trusses_.emplace(project_);
    return *trusses_;
}

void Collector::Visit(Object* object) {
    const bool isLocked = IsLocked(object);
    // Must be taken before AddCommon, or copying it back would undo nothing.
    const Mask before = mask;
    switch (object->GetObjectType()) {
    case ObjectType::Group:
        return AddGroup(*static_cast<Base::Group*>(object));
    case ObjectType::Annotation: {
        Mask scratch;
        AddCommon(object, scratch);
        if (Object* anchor = static_cast<Annotation*>(object)->AnnotatedObject.Get(); anchor && IsPlot()) {
            // AddCommon compares with a default matrix. An annotation that is placed unlike its
            // object can be cleared, too, even if its own matrix is the default.
            const bool isAlike = object->FindPlacement(placement_)->Get() == anchor->FindPlacement(placement_)->Get();
            if (!isAlike) scratch.Offer({ClearPlotAdjustments});
        }
        mask.MergeFrom(scratch, {Transform, Turn, ClearPlotAdjustments});
        mask.Offer({Properties});
        return;
    }
    case ObjectType::SnapperHandle:
        // On plots it stays where it is, whatever else is adjusted.
        if (IsPlot()) return mask.Offer({Properties});
        return AddHandle(object);
    case ObjectType::MeasureHandle:
        AddHandle(object);
        return AddMeasureHandle(*static_cast<MeasureHandle*>(object)->GetMeasure());
    default:
        AddCommon(object, mask);
    }
    if (ReplaceWithFixtureOperation::IsReplaceable(*object)) mask.Offer({ReplaceWithFixture});

    if (object->GetTrackingMatrix()) AddCarrier(*object);
    switch (object->GetObjectType()) {
    case ObjectType::Fixture:
        AddFixture(*static_cast<Base::Fixture*>(object), before);
        break;
    case ObjectType::Camera:
        // A camera that a group holds all the same can be taken out of it.
        mask.Block({SelectionCommand::Group, MoveIntoGroup, Duplicate, Replace});
        if (static_cast<Camera*>(object)->IsViewCamera()) mask.Block({Delete});
        // Offered without a look at the patch, unlike for fixtures.
        mask.Offer({Patch, Unpatch});
        break;
    case ObjectType::Measure: {
        auto* measure = static_cast<Measure*>(object);
        // Other measures leave Transform and Turn to the rest of the selection. On a plot this
        // also takes back the block from AddCommon, so a lamp selected along with a distance can
        // still be moved.
        if (measure->type != Measure::Types::Angle) mask.CopyFrom(before, {Transform, Turn});
        if (measure->type == Measure::Types::Cable && !measure->CableType.Get().IsEmpty()) {
            mask.Offer({SelectAllByCableType});
        }
        mask.Offer({SelectOnlyAnnotations});
        break;
    }
    case ObjectType::Static: {
        auto* drawing = static_cast<Static*>(object);
        const BodyModel* model = drawing->Body->GetModel();
        mask.Offer({SelectOnlyAnnotations, DropMaterial, ReplaceWithTruss});
        // The lock in AddCommon covers Replace but neither of these two.
        if (isLocked) mask.Block({ReplaceWithTruss, ReplaceWithFixture});
        if (!drawing->DrawingBlock.Get().IsEmpty()) mask.Offer({SelectAllByDrawingBlockName});
        if (HasPicture(drawing->Material.Material.Get())) mask.Offer({MapMaterial});
        if (model && model->GetPolygonCount()) mask.Offer({HideDistractingEdges});
        if (model && !model->Lines.IsEmpty()) mask.Offer({ConvertLinesToPipes});
        break;
    }
    case ObjectType::Symbol:
        mask.Offer({SelectOnlyAnnotations});
        break;
    case ObjectType::Truss:
        mask.Offer(
            {SelectAllConnectedTruss, SelectAllFixturesOnTruss, SelectOnlyAnnotations, DropMaterial, ReplaceWithTruss});
        if (isLocked) mask.Block({ReplaceWithTruss});
        break;
    case ObjectType::Wizard:
        mask.Offer({SelectOnlyAnnotations});
        if (static_cast<Wizards::Wizard*>(object)->GetKind() == Wizards::Polygon::Kind) mask.Offer({EditPolygon});
        // One suitable part is enough for the wizard, but for MapMaterial the same part must take
        // mapping and have a picture.
        for (const Wizards::WizardPart* part : static_cast<Wizards::Wizard*>(object)->GetParts()) {
            if (part->TakesMaterial()) mask.Offer({DropMaterial});
            if (part->TakesMapping() && HasPicture(part->Material.Material.Get())) mask.Offer({MapMaterial});
        }
        break;
    case ObjectType::Smoke:
        mask.Offer({Patch, Unpatch});
        if (static_cast<Smoke*>(object)->AutoSize) {
            // Blocks for the whole selection; Delete and Replace stay as AddCommon left them.
            mask.Block({SelectionCommand::Group, MoveIntoGroup, AttachToMotionFixture, Transform, Turn, Duplicate});
        }
        break;
    case ObjectType::Snapper:
        if (static_cast<Snapper*>(object)->type == Snapper::Types::Line) mask.CopyFrom(before, {Transform, Turn});
        break;
    default:
        break;
    }
}

} // namespace

bool GetSelectionOperationMaskOperation::IsAdjustableOnPlots(ObjectType type) {
    using enum ObjectType;
    return type != Camera && type != FocusPlane && type != ObjectType::Measure && type != MeasureHandle &&
           type != ReflectionPlane && type != ObjectType::Smoke;
}

Mask GetSelectionOperationMaskOperation::Run(Project& project, Placement placement) {
    Document::ReadTransactionLock lock(&project);
    Collector collector(project, placement);
    project.VisitObjects(collector);
    // One group alone counts once, however many members it has, so it doesn't offer this. Blocks
    // from the visit, such as that of a locked layer, still win.
    if (collector.topLevelCount > 1) collector.mask.Offer({SelectionCommand::Group});
    return collector.mask;
}

} // namespace Model::Operations
