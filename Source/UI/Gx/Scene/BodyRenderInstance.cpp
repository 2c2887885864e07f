/*
 * Keeps what is needed to draw one body of an object: its mesh, its materials and its place in the
 * world. As an extension of the object it hears of changes, and PropertyChanged merely marks the
 * place or the look as outdated. Update then renews what is marked, so it has to run before the
 * results are used for drawing. GetMatrix picks the stored world matrix or works out a design
 * placement, depending on the pass and the view.
 */
#include "UI/Gx/Scene/BodyRenderInstance.h"

#include "Model/Base/Surfaces/Body.h"
#include "Model/Base/Surfaces/MaterialProperty.h"
#include "UI/Gx/Scene/BodyRenderer.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::ModelSpace;
using Model::Base::Object;
using Model::Base::PlotView;

// The largest of the three scales keeps the sphere around everything: radius 2 scaled by (1, 2, 3)
// becomes 6.
BoundingSphere BoundingSphere::Transformed(const Core::Types::Composite::Matrix4f& matrix) const {
    Vector3f scale = matrix.GetScale();
    return {Vector3f::TransformBy(center, matrix), radius * std::max({scale.x, scale.y, scale.z})};
}

BodyRenderInstance::BodyRenderInstance(BodyRenderer& renderer, Source source)
    : DocumentNodeExtension(ExtensionKey)
    , renderer_(renderer)
    , source_(std::move(source)) {
    // Remembered so that PropertyChanged can tell movements of these parts from changes of the
    // look.
    if (source_.mount) poseIdentifiers_[0] = source_.mount->GetIdentifier();
    if (source_.pose) poseIdentifiers_[1] = source_.pose->GetIdentifier();
    source_.object->AddExtension(this);
}

BodyRenderInstance::~BodyRenderInstance() {
    // The node is null when the extension is no longer attached, and then there is nothing to
    // remove.
    if (GetNode()) GetNode()->RemoveExtension(this);
}

void BodyRenderInstance::PropertyChanged(Model::Base::DocumentNode* node, uint32_t property, bool restoring) {
    isPlaced_ = false;
    // Neither being moved nor being selected changes how a body looks by itself.
    const Object& object = *source_.object;
    // The upper 16 bits name the class of a property: 0x00050002 belongs to class 5. All
    // properties of the classes that hold Transformation and Selected thus leave the look alone.
    uint32_t classNumber = property >> 16;
    if (classNumber != object.Transformation.GetIdentifier() >> 16 &&
        classNumber != object.Selected.GetIdentifier() >> 16 && property != poseIdentifiers_[0] &&
        property != poseIdentifiers_[1]) {
        hasLook_ = false;
    }
}

// Applied from left to right: the body is scaled, then mounted, then posed. Outside live views it
// keeps the pose it was mounted in.
Core::Types::Composite::Matrix4f BodyRenderInstance::GetPose(bool isLive) const {
    float scale = source_.body->Scale;
    Matrix4f matrix = Matrix4f::Scaling(scale, scale, scale);
    if (source_.mount) matrix = matrix * *source_.mount;
    if (source_.pose && isLive) matrix = matrix * *source_.pose;
    return matrix;
}

void BodyRenderInstance::ChildChanged(Model::Base::DocumentNode* child, uint32_t property, bool restoring) {
    PropertyChanged(child, property, restoring);
}

void BodyRenderInstance::Update(const LayerFilter& litLayers) {
    const Object& object = *source_.object;
    // Worked out at every update, since the layer filter can differ without any property having
    // changed.
    isHidden_ = object.IsHidden();
    castsShadow_ = !isHidden_ && object.AffectsLight && litLayers.Passes(object);

    // Live materials are fetched each time, as their look may change without notice.
    if (!hasLook_ || (material_ && material_->traits.isLive)) UpdateLook();
    if (isPlaced_) return;
    isPlaced_ = true;
    worldMatrix_ = GetPose(true) * object.Transformation * object.MotionTransformation;
    worldBounds_ = GetBounds(worldMatrix_);
}

void BodyRenderInstance::UpdateLook() {
    hasLook_ = true;
    const Model::Base::Material* material = source_.material ? source_.material->Material.Get() : nullptr;
    // Tangents serve normal textures, so the mesh is asked for them just when the material has
    // one.
    mesh_ = renderer_.GetMesh(*source_.body, material && material->NormalTexture.Get());
    MaterialLibrary& materials = renderer_.materials_;
    material_ = material ? materials.Get(*source_.material)
                         : materials.Get(*source_.color, source_.roughness, source_.metallic);
    // Cleared first, so that a body that lost its material or mask doesn't keep old pixels.
    pixels_ = {};
    if (!material || !source_.pixels || !source_.pixels->mask) return;
    auto getTexture = [&](const auto& mask) {
        return mask ? materials.GetTextures().Get(*mask, TextureCache::Content::Numbers) : nullptr;
    };
    pixels_ = {.mask = getTexture(source_.pixels->mask),
               .strips = getTexture(source_.pixels->strips),
               .surface = materials.Get(*source_.color, source_.roughness, source_.metallic)};
}

Core::Types::Composite::Matrix4f BodyRenderInstance::GetMatrix(const RenderingContext& context) const {
    bool isLive = context.view.modelSpace == ModelSpace::Live;
    bool isDesign = false;
    switch (context.pass) {
    case PassType::PlotOrigins:
    case PassType::Design:
    case PassType::DesignTransparent:
        isDesign = true;
        break;
    // Picking must meet bodies where the view shows them: in live views at their world place, in
    // others at the design placement.
    case PassType::Selection:
    case PassType::RectangleSelection:
    case PassType::Depth:
        isDesign = !isLive;
        break;
    default:
        break;
    }
    const Object& object = *source_.object;
    // Lit bodies stay where their light is; only their outlines go ahead.
    if (context.pass == PassType::SelectionOutline) return worldMatrix_ * context.GetShift(object);
    if (!isDesign) return worldMatrix_;

    // The last argument is false for PlotOrigins alone, which leaves out the adjustments made to
    // the plot.
    Matrix4f matrix = object.GetPlotTransformation(context.view.projection, context.view.modelSpace,
                                                   context.pass != PassType::PlotOrigins);
    const bool isMeasured = context.pass == PassType::Depth;
    // The lift raises bodies in plots from above. It is left out of the Depth pass, where it would
    // falsify the height of the point found.
    if (context.view.modelSpace == ModelSpace::Plot && context.view.projection == PlotView::Top && !isMeasured) {
        matrix = matrix * Matrix4f::Translation(0, source_.plotLift, 0);
    }
    return GetPose(isLive) * matrix * context.GetShift(object);
}

// The matrix must be the one the body is drawn with, or the frustum test would judge another
// place.
BoundingSphere BodyRenderInstance::GetBounds(const Matrix4f& matrix) const {
    const Model::Base::BodyModel* model = source_.body->GetModel();
    return model ? BoundingSphere{model->BoundsCenter, model->BoundsRadius}.Transformed(matrix) : BoundingSphere();
}

} // namespace UI::Gx
