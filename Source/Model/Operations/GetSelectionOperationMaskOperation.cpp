#include "Model/Operations/GetSelectionOperationMaskOperation.h"

#include "Model/Base/Group.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Measure.h"
#include "Model/Base/Project.h"
#include "Model/Base/Smoke.h"
#include "Model/Base/Snapper.h"
#include "Model/Base/Static.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {

using namespace Base;
using enum SelectionCommand;
using Mask = SelectionOperationMask;

void Mask::CopyFrom(const Mask& other, Commands commands) {
    const uint64_t bits = GetBits(commands);
    available_ = (available_ & ~bits) | (other.available_ & bits);
    blocked_ = (blocked_ & ~bits) | (other.blocked_ & bits);
}

void Mask::MergeFrom(const Mask& other, Commands commands) {
    const uint64_t bits = GetBits(commands);
    available_ |= other.available_ & bits;
    blocked_ |= other.blocked_ & bits;
}

namespace {

bool HasPicture(const Material* material) {
    return material &&
           (material->Image.Get() || material->TextureGenerator || !material->VideoStream.Get().name.IsEmpty());
}

class Collector final : public Visitor {
  public:
    explicit Collector(Placement placement)
        : placement_(placement) {}

    // Groups also count for what is selected of them.
    bool Filter(Object* object) override { return object->Selected || object->GetObjectType() == ObjectType::Group; }
    void Visit(Object* object) override;

    Mask mask;
    uint32_t topLevelCount = 0;

  private:
    bool IsPlot() const { return placement_ != Placement::Scene; }
    static bool IsLocked(const Object* object) { return object->Layer && object->Layer->Locked; }
    void AddCommon(Object* object, Mask& to);
    void CompareOrientation(const Object* object, Mask& to);
    void AddGroup(const Base::Group& group);
    void AddHandle(Object* object);
    void AddMeasureHandle(const Measure& measure);

    const Placement placement_;
    std::optional<Object::Matrix4f> orientation_;
};

void Collector::CompareOrientation(const Object* object, Mask& to) {
    Object::Matrix4f orientation = object->Transformation;
    orientation.SetTranslation({});
    if (!orientation_) {
        orientation_ = orientation;
        to.Offer({CommonTransformation});
    } else if (!(orientation == *orientation_)) {
        to.Block({CommonTransformation});
    }
}

void Collector::AddCommon(Object* object, Mask& to) {
    using enum ObjectType;
    const ObjectType type = object->GetObjectType();
    if (depth_ == 0) {
        ++topLevelCount;
        to.Offer({MoveIntoGroup});
    }
    to.Offer({Properties, DropLayer, AttachToMotionFixture, Unit, Duplicate, Replace, Delete});
    if (object->Layer) to.Offer({SelectAllByLayer});
    if (IsLocked(object)) {
        to.Block({SelectionCommand::Group, MoveIntoGroup, BreakOutOfGroup, BreakGroup, DropLayer, AttachToMotionFixture,
                  Transform, Turn, ClearPlotAdjustments, Replace, Delete});
    }
    if (IsPlot() || !object->IsLabelOrHandle()) to.Offer({Transform, Turn});
    const bool isOnPlots = type != Camera && type != FocusPlane && type != ObjectType::Measure &&
                           type != MeasureHandle && type != ReflectionPlane && type != ObjectType::Smoke;
    if (IsPlot()) {
        if (!isOnPlots) to.Block({Transform, Turn, ClearPlotAdjustments});
        if (!(object->FindPlacement(placement_)->Get() == Object::Matrix4f())) to.Offer({ClearPlotAdjustments});
    }
    const bool isOriented = type == Fixture || type == ObjectType::Static || type == Truss ||
                            type == ObjectType::Wizard || type == ObjectType::Measure || type == ObjectType::Snapper;
    if (isOriented) CompareOrientation(object, to);
}

void Collector::AddGroup(const Base::Group& group) {
    const uint32_t selected = group.CountSelectedMembers(), count = group.Members.GetCount();
    const bool isInProject = depth_ == 0;
    if (isInProject && group.Selected) ++topLevelCount;
    if (isInProject && group.Selected && selected == count) mask.Offer({MoveIntoGroup});
    if (selected > 0 && selected < count) {
        mask.Offer({BreakOutOfGroup});
        if (!isInProject) mask.Block({BreakOutOfGroup});
    }
    if (!group.Selected && !selected) return;
    mask.Offer({BreakGroup});
    if (!group.Selected && selected == count) return;
    if (!group.Selected || selected < count) {
        mask.Block({BreakGroup, Duplicate});
        if (!isInProject || count == 1) mask.Block({Delete});
        if (!group.Selected) return;
    }
    CompareOrientation(&group, mask);
}

/// Of handles, only some commands count.
void Collector::AddHandle(Object* object) {
    Mask scratch;
    AddCommon(object, scratch);
    if (!IsPlot()) scratch.Offer({Transform, Turn});
    mask.MergeFrom(scratch, {Transform, Turn});
    mask.Offer({Properties});
}

void Collector::AddMeasureHandle(const Measure& measure) {
    if (measure.type != Measure::Types::Distance && measure.type != Measure::Types::Cable) return;
    mask.Offer({Split, Delete});
    uint32_t selected = measure.Handles.CountIf([](const MeasureHandle* each) { return each->Selected.Get(); });
    if (selected > 1) mask.Block({Split});
    if (selected + 1 == measure.Handles.GetCount()) mask.Block({Delete});
}

void Collector::Visit(Object* object) {
    const bool isLocked = IsLocked(object);
    const Mask before = mask;
    switch (object->GetObjectType()) {
    case ObjectType::Group:
        return AddGroup(*static_cast<Base::Group*>(object));
    case ObjectType::Annotation: {
        Mask scratch;
        AddCommon(object, scratch);
        mask.MergeFrom(scratch, {Transform, Turn, ClearPlotAdjustments});
        mask.Offer({Properties});
        return;
    }
    case ObjectType::SnapperHandle:
        return AddHandle(object);
    case ObjectType::MeasureHandle:
        AddHandle(object);
        return AddMeasureHandle(*static_cast<MeasureHandle*>(object)->GetMeasure());
    default:
        AddCommon(object, mask);
    }

    switch (object->GetObjectType()) {
    case ObjectType::Camera:
        mask.Block({SelectionCommand::Group, BreakOutOfGroup, BreakGroup, Duplicate, Replace, Delete});
        mask.Offer({Patch, Unpatch});
        break;
    case ObjectType::Measure: {
        auto* measure = static_cast<Measure*>(object);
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
        for (const Wizards::WizardPart* part : static_cast<Wizards::Wizard*>(object)->GetParts()) {
            if (part->TakesMaterial()) mask.Offer({DropMaterial});
            if (part->TakesMapping() && HasPicture(part->Material.Material.Get())) mask.Offer({MapMaterial});
        }
        break;
    case ObjectType::Smoke:
        mask.Offer({Patch, Unpatch});
        if (static_cast<Smoke*>(object)->AutoSize) {
            mask.Block({AttachToMotionFixture, Transform, Turn, Duplicate});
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

Mask GetSelectionOperationMaskOperation::Run(Project& project, Placement placement) {
    Document::ReadTransactionLock lock(&project);
    Collector collector(placement);
    project.VisitObjects(collector);
    if (collector.topLevelCount > 1) collector.mask.Offer({SelectionCommand::Group});
    return collector.mask;
}

} // namespace Model::Operations
