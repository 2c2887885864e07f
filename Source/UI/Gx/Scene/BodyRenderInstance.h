#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Surfaces/ObjectBody.h"
#include "UI/Gx/Scene/BodyMesh.h"
#include "UI/Gx/Scene/LayerFilter.h"
#include "UI/Gx/Scene/MaterialLibrary.h"

namespace UI::Gx {

class BodyRenderer;
struct RenderingContext;

struct BoundingSphere {
    Core::Types::Composite::Vector3f center;
    float radius = 0;

    BoundingSphere Transformed(const Core::Types::Composite::Matrix4f& matrix) const;
};

/// A body in the scene. It watches its object, and BodyRenderer::Update brings it up to date with that; the members
/// are as of then.
class BodyRenderInstance final : public Model::Base::DocumentNodeExtension {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    static constexpr uint32_t ExtensionKey = 4;

    using Source = Model::Base::ObjectBody;

    BodyRenderInstance(BodyRenderer& renderer, Source source);
    ~BodyRenderInstance();

    const Source& GetSource() const { return source_; }
    Model::Base::Object& GetObject() const { return *source_.object; }

    BodyMesh* GetMesh() const { return mesh_.Get(); } ///< null when there is nothing to draw
    const MaterialRecord* GetMaterial() const { return material_.Get(); }
    /// Of a surface whose pixels show its material's picture; null for others.
    struct Pixels {
        Core::Types::Ref<Texture> mask, strips;
        Core::Types::Ref<MaterialRecord> surface; ///< between them
    };
    const Pixels* GetPixels() const { return pixels_.surface ? &pixels_ : nullptr; }
    /// One sees through it, at least in places.
    bool IsTransparent() const {
        return pixels_.surface ? bool(pixels_.strips) : material_ && material_->traits.isTransparent;
    }
    bool IsHidden() const { return isHidden_; } ///< by itself or with a group
    bool CastsShadow() const { return castsShadow_; }
    /// As a live view shows it.
    const Matrix4f& GetWorldMatrix() const { return worldMatrix_; }
    const BoundingSphere& GetWorldBounds() const { return worldBounds_; }

    /// Where the context's view and pass show the body.
    Matrix4f GetMatrix(const RenderingContext& context) const;
    /// The bounds under such a matrix.
    BoundingSphere GetBounds(const Matrix4f& matrix) const;

    /// The next update forgets an instance without a node.
    void NodeDropped(Model::Base::DocumentNode* node) override {}
    void PropertyChanged(Model::Base::DocumentNode* node, uint32_t property, bool restoring) override;
    void ChildChanged(Model::Base::DocumentNode* child, uint32_t property, bool restoring) override;

  private:
    friend class BodyRenderer;
    void Update(const LayerFilter& litLayers);
    void UpdateLook();
    /// From the body to its object.
    Matrix4f GetPose(bool isLive) const;

    BodyRenderer& renderer_;
    Source source_;
    uint32_t poseIdentifiers_[2] = {};        // asked for when the poses may be gone
    bool isPlaced_ = false, hasLook_ = false; // up to date
    bool isHidden_ = false, castsShadow_ = false;
    Core::Types::Ref<BodyMesh> mesh_;
    Core::Types::Ref<MaterialRecord> material_;
    Pixels pixels_;
    Matrix4f worldMatrix_;
    BoundingSphere worldBounds_;
};

} // namespace UI::Gx
