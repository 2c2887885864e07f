/*
 * Holds fixed geometry with one unit and one material, and converts what files contain into that
 * form. DrawingUnit is the stored size and the body's scale is derived from it, both on a change
 * and in FinishReading. StreamFields and TreeFields load the model, and once the base class has
 * read the object, Convert looks at its polygon blocks: a single block may get a material made
 * from its own look, while several become a group with one static for each. Changes of unit,
 * material or model are passed on as AppearanceChanged.
 */
#include "Model/Base/Scenery/Static.h"

#include "Core/Log.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Group.h"

namespace Model::Base {

using namespace Core;
using Types::Ref;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

namespace {

/// Stands over the middle of the geometry: the origin of a drawing may lie anywhere.
class StaticAnnotation final : public Annotation {
  public:
    using Annotation::Annotation;

    Matrix4f GetRotation(PlotView view) const override {
        // The cast holds because only the constructor of Static makes these annotations, with
        // itself as the owner.
        const auto& owner = static_cast<const Static&>(*GetOwner());
        const BodyModel* model = owner.Body->GetModel();
        if (!model) return Annotation::GetRotation(view);
        // The centre is in drawing units: 2000 along X with a scale of 0.001 is 2 m. It is then
        // turned with the object to give the offset in the scene.
        Vector3f centre = Vector3f::RotateBy(model->BoundsCenter * owner.Body->Scale, owner.Transformation);
        return Annotation::GetRotation(view) * Matrix4f::Translation(centre);
    }
};

} // namespace

// UnitAnnotation is set here and not in the header, as its class is known only to this file.
Static::Static(Project* project)
    : StoredObject(ObjectType::Static, project, ClassCode)
    , UnitAnnotation(this, 0x80008, std::make_unique<StaticAnnotation>(this)) {}

BoundingBox Static::GetExtent(const ExtentView& view) const {
    return Body->GetBounds(GetViewTransformation(view));
}

std::vector<ObjectBody> Static::GetBodies() {
    return {{.object = this, .body = Body.Get(), .material = &Material, .canMapMaterial = true}};
}

// --- changes ---

void Static::NotifyPropertyChanged(uint32_t property, Change change) {
    bool resized = property == DrawingUnit.GetIdentifier();
    if (resized) {
        // The bounds must be taken before the scale changes, since RefitPicture needs both the old
        // and the new ones. A detached static skips this and only updates its scale.
        const BoundingBox before = IsAttached() ? Body->GetBounds({}) : BoundingBox();
        // Not undoable by itself: the scale is derived, and undoing DrawingUnit passes through
        // here again.
        Body->Scale.Set(DrawingUnit, false);
        if (IsAttached() && !change.restoring) Material.RefitPicture(before, Body->GetBounds({}), change.undoable);
    }
    StoredObject::NotifyPropertyChanged(property, change);
    if (!IsAttached()) return;
    if (resized || property == Material.Material.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
    if (resized && AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, change);
}

void Static::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    StoredObject::NotifyChildChanged(child, property, change);
    if (!IsAttached()) return;
    // A new scale is left out, because NotifyPropertyChanged already reports a change of
    // DrawingUnit.
    if (property == Base::Material::AppearanceChanged || property == Body->StoredModel.GetIdentifier()) {
        NotifyPropertyChanged(AppearanceChanged, change);
    }
}

// --- visitors ---

void ProjectVisitor::VisitStatic(Static* object) {
    VisitObject(object);
}

bool Static::AcceptChildren(ProjectVisitor& visitor) {
    // The filter applies to this static's material only; the base class visits its children in
    // either case.
    if (visitor.Passes(*this)) Material.Accept(visitor);
    return StoredObject::AcceptChildren(visitor);
}

void Static::Dump(const String& source, uint32_t indent) const {
    Object::Dump(source, indent);
    auto log = [&](const char16_t* name, const String& value) {
        Log(LogLevel::Detail, source, String::FromView(std::u16string(indent + 2, u' ')) + name + u" = " + value);
    };
    log(u"Drawing Unit", u"{0}"_s.Arg(DrawingUnit, 3));
    log(u"Drawing Name", DrawingName);
    log(u"Drawing Block Name", DrawingBlock);
    const BodyModel* model = Body->GetModel();
    log(u"# Polygons", u"{0}"_s.Arg(model ? model->GetPolygonCount() : 0u));
}

// --- material mapping ---

void Static::TransformMaterialMapping(const Matrix4f& matrix, bool undoable) {
    // The mapping is read and written back in scene space with the same Transformation, so the
    // matrix acts along the axes of the scene, however the static is turned.
    SetMaterialMappingTransformation(Material.GetMappingInScene(Transformation) * matrix, undoable);
}

void Static::SetMaterialMappingTransformation(const Matrix4f& matrix, bool undoable) {
    Material.SetMappingInScene(Transformation, matrix, undoable);
}

void Static::ResetMaterialMappingTransformation(bool undoable) {
    const Base::Material* material = Material.Material.Get();
    if (!material) return;
    // One tile gets the material's real size and starts at the least corner of the untransformed
    // body. A material of 2 by 3 m on a body whose minimum is (-5, 0, -1) is scaled by (2, 3, 1)
    // and moved there. Without a material there is no size to use, so the mapping stays.
    Matrix4f tile = Matrix4f::Scaling(material->Width, material->Height, 1);
    Material.MappingTransformation.Set(tile * Matrix4f::Translation(Body->GetBounds({}).minimum), undoable);
}

BoundingBox Static::GetMaterialMappingExtent(const MappingRegion* region) const {
    return Material.GetMappingExtent(Transformation, region);
}

// --- copies ---

std::unique_ptr<Object> Static::Clone(Project* target) const {
    auto copy = std::make_unique<Static>(target);
    // CopyTypeData makes CopyProperties clone the body too, so no separate step is needed.
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    return copy;
}

void Static::CopyProperties(const Object& source, uint32_t flags) {
    StoredObject::CopyProperties(source, flags);
    // The source may be another kind of object, of which only the common properties are taken. The
    // cast below is valid for a static alone.
    if (source.GetObjectType() != ObjectType::Static) return;
    const auto& other = static_cast<const Static&>(source);
    // The body comes before DrawingUnit, whose change sets the scale of whichever body is in
    // place. SplitIntoGroup leaves this flag out to keep the body it has just extracted.
    if (flags & CopyTypeData) Body.Set(other.Body->Clone(GetProject()), false);
    if (!(flags & CopyState)) return;
    DrawingUnit.Set(other.DrawingUnit, false);
    DrawingName.Set(other.DrawingName, false);
    DrawingBlock.Set(other.DrawingBlock, false);
    DrawingBlockRotation.Set(other.DrawingBlockRotation, false);
    Material.CopyFrom(other.Material);
}

// --- storage ---

namespace {

/// A static without a model is stored with an empty one, as readers refuse it without any.
const StoredBodyModel& GetModelToWrite(const Body& body) {
    // Lives as long as the program, because the function returns a reference to it.
    static const Ref<StoredBodyModel> nothing = StoredBodyModel::Create(new BodyModel, nullptr);
    return body.StoredModel.Get() ? *body.StoredModel.Get() : *nothing;
}

/// The oldest files have a node for each triangle. Null when there is none, or a damaged one.
Ref<const BodyModel> ReadPolygonNodes(TreeArchive& archive) {
    BodyModelBuilder builder;
    bool found = false;
    for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
        if (!(node->GetName() == u"Polygon")) continue;
        Vector3f corners[3];
        uint8_t edges = 0;
        // One triangle without its corners or edges discards them all, so that a damaged file
        // doesn't yield a model with holes.
        if (!node->GetData(&archive.GetReadingContext(), u"V"_s, corners, sizeof corners) ||
            !node->GetData(&archive.GetReadingContext(), u"E"_s, &edges, sizeof edges)) {
            return nullptr;
        }
        builder.AddTriangle(corners, {}, edges);
        found = true;
    }
    // Null tells a file without triangles from one with an empty model.
    return found ? builder.Finish() : nullptr;
}

} // namespace

void Static::StreamFields(StreamArchive& archive) {
    archive(DrawingUnit);
    archive.Since(230000007, DrawingName);
    archive(DrawingBlock);
    archive(DrawingBlockRotation);
    if (archive.IsReading()) {
        Body->StoredModel.Load(
            StoredBodyModel::ReadFromStream(archive.GetReadingContext(), archive.GetReader(), Body->GetStore()));
        // Writing always supplies a model, if only an empty one, so a missing one means damage.
        // Convert also uses the model without checking for null.
        if (!Body->GetModel()) archive.SetFailed();
    } else {
        GetModelToWrite(*Body.Get()).WriteToStream(archive.GetWritingContext(), archive.GetWriter());
    }
    archive(Material);
    archive.Since(2020000016, *UnitAnnotation.Get());
}

void Static::TreeFields(TreeArchive& archive) {
    archive(u"DrawingUnit"_s, DrawingUnit);
    archive(u"DrawingBlock"_s, DrawingBlock);
    archive(u"DrawingBlockRotation"_s, DrawingBlockRotation);
    archive(u"Material"_s, Material);
    const String modelKey = u"Body"_s, hashKey = u"BodyModelHash"_s;
    if (!archive.IsReading()) {
        GetModelToWrite(*Body.Get())
            .WriteToTree(archive.GetWritingContext(), &archive.GetWritableNode(), modelKey, hashKey);
        // The rest is for reading only: older layouts are understood but never written.
        return;
    }
    // Only files from before this version have a transparency here. It waits in transparency_
    // until SetBlockMaterial puts it into a material.
    if (!archive.Since(200000000)) archive(u"Transparency"_s, transparency_);
    Ref<StoredBodyModel> model = StoredBodyModel::ReadFromTree(archive.GetReadingContext(), archive.GetNode(),
                                                               Body->GetStore(), modelKey, hashKey);
    // Tried last, when neither a model nor its hash led to one.
    if (!model) model = StoredBodyModel::Create(ReadPolygonNodes(archive), Body->GetStore());
    Body->StoredModel.Load(model);
    if (!model) archive.SetFailed();
}

/// The scale belongs to the drawing unit, where it is one for all directions.
void Static::FinishReading() {
    constexpr float tolerance = 0.0001f;
    const Matrix4f& placement = Transformation;
    Vector3f scale = placement.GetScale();
    auto [least, greatest] = std::minmax({scale.x, scale.y, scale.z});
    // The scales may differ by 0.01% of the greatest and still count as one. A zero or negative
    // scale, or an uneven one such as (1, 1, 2), can't be expressed by a single unit and stays in
    // the transformation.
    if (placement.HasScale() && least > 0 && greatest - least <= tolerance * greatest) {
        // A scale of 0.001 with a unit of 1 gives a unit of 0.001 and a transformation without
        // scale, so the size in the scene is unchanged.
        DrawingUnit.Load(greatest * DrawingUnit);
        Transformation.Load(placement.Normalize());
    }
    // Needed even if nothing was moved, as the body's scale is not among the stored fields.
    Body->Scale.Load(DrawingUnit);
}

std::unique_ptr<Object> Static::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                           Project* project) {
    return Convert(context, StoredObject::ReadStream(context, reader, project));
}

std::unique_ptr<Object> Static::ReadTree(ProjectDeserializationContext& context, const BlockTree& node,
                                         Project* project) {
    return Convert(context, StoredObject::ReadTree(context, node, project));
}

std::unique_ptr<Object> Static::Convert(ProjectDeserializationContext& context, std::unique_ptr<Static> object) {
    // The steps below create materials in the project, so without one the object stays as it was
    // read.
    if (!object || !object->GetProject()) return object;
    const auto& blocks = object->Body->GetModel()->PolygonBlocks;
    // The original static ends with this call, and the group takes its place.
    if (blocks.GetCount() > 1) return object->SplitIntoGroup(context);
    if (blocks.GetCount() == 1) object->SetBlockMaterial(context, blocks[0]);
    return object;
}

/// Makes a material of a surface's own look, unless there is one.
void Static::SetBlockMaterial(ProjectDeserializationContext& context, const BodyModel::PolygonBlock& block) {
    Project& project = *GetProject();
    // Files with lists of materials give none to what looks like any body, or what the user took off would be back.
    const bool isPlain = context.version >= SoftwareVersion::FirstBinary && block.HasSameSurface({});
    // Isn't reached with a plain look in files from before the lists, so there even a default
    // surface gets a material.
    if (!Material.Material && !isPlain) {
        Material.Material.Set(
            context.ConvertTexturedMaterial(project, block.Texture, block.Color, block.Roughness, block.Metallic),
            false);
    }
    // Comes second, so that the transparent material is made from the one that was found or
    // created above.
    if (transparency_ > 0) {
        const Base::Material* opaque = Material.Material.Get();
        Material.Material.Set(
            context.ConvertColourMaterial(project, opaque, opaque->BaseColor.Get().ToRgba(), transparency_), false);
    }
}

std::unique_ptr<Object> Static::SplitIntoGroup(ProjectDeserializationContext& context) {
    // Scenes and the user know the whole by the static's identifier and unit.
    auto group = std::make_unique<Group>(GetProject());
    // The group takes over the identifier, so the parts keep their own new ones.
    group->SetIdentifier(GetIdentifier());
    std::swap(group->GetCustomProperties(), GetCustomProperties());
    group->Unit.Load(Unit);
    group->IncludeInScenes.Load(IncludeInScenes);
    group->Layer.SetNode(Layer.GetNode(), false);
    group->UnitAnnotation->CopyProperties(*UnitAnnotation.Get(), CopyState);

    // The model stays valid throughout the loop, because Convert still owns this static.
    const BodyModel& model = *Body->GetModel();
    for (uint32_t i = 0; i < model.PolygonBlocks.GetCount(); ++i) {
        auto part = std::make_unique<Static>(GetProject());
        part->Body.Set(Body->ExtractPolygonBlockBody(GetProject(), i), false);
        // Each part gets the unit, placement data and material of the whole. SetBlockMaterial then
        // makes one from the block's look only where that material is missing.
        part->CopyProperties(*this, CopyState);
        part->pendingMotionFixture = pendingMotionFixture;
        // CopyProperties doesn't carry this, and SetBlockMaterial reads it in the next step.
        part->transparency_ = transparency_;
        part->SetBlockMaterial(context, model.PolygonBlocks[i]);
        // Lines belong to no block, so the first part takes them all and they are drawn once. Of
        // three blocks, the second and third become statics without lines. The model has to be
        // finished again after the lines are added.
        if (i == 0 && !model.Lines.IsEmpty()) {
            Ref<BodyModel> withLines = model.ExtractPolygonBlock(i);
            withLines->Lines = model.Lines;
            withLines->Finish();
            part->Body->StoredModel.Load(StoredBodyModel::Create(withLines, Body->GetStore()));
        }
        group->Members.Add(std::move(part));
    }
    // Has to wait until all parts are in, since the centre depends on every member.
    group->CenterOnMembers();
    return group;
}

} // namespace Model::Base
