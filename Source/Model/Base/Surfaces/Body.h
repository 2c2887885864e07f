#pragma once

#include "Model/Base/Geometry/BodyModelStore.h"
#include "Model/Base/Geometry/GeometryCollector.h"
#include "Model/Base/ProjectItem.h"

namespace Model::Base {

/// The shape of an object: a model that it may share with others, and its scale. The object stores the model itself.
class Body : public ProjectItem {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using BoundingBox = Core::Types::Composite::BoundingBox;

    static constexpr uint32_t ClassCode = 0x400000;
    static constexpr uint32_t StoredModelProperty = 0x400001;

    explicit Body(Project* project, uint32_t classCode = ClassCode)
        : ProjectItem(project, classCode) {}

    DocumentProperty<Core::Types::Ref<StoredBodyModel>> StoredModel{this, StoredModelProperty};
    DocumentProperty<float> Scale{this, 0x400002, 1.0f};

    /// Where the owner's project keeps its models; null without a project.
    Core::Types::Ref<BodyModelStore> GetStore() const;
    /// Null when there is none.
    const BodyModel* GetModel() const;

    std::unique_ptr<Body> Clone(Project* target) const;
    /// One block's triangles, with the default surface.
    std::unique_ptr<Body> ExtractPolygonBlockBody(Project* target, uint32_t index) const;

    /// Scaled, then placed by the matrix. Any thread that reads the document may ask.
    BoundingBox GetBounds(const Matrix4f& transformation) const;
    void CollectGeometry(const Matrix4f& transformation, GeometryCollector& collector) const;

    void NotifyPropertyChanged(uint32_t property, Change change) override;

  private:
    Matrix4f GetPlacement(const Matrix4f& transformation) const;

    // Objects are asked for their bounds all the time, mostly after they moved: boxes are kept for the last rotations,
    // the most recent first, without the translation.
    struct CachedBounds {
        Matrix4f rotation;
        BoundingBox box;
    };
    static constexpr size_t MaximumCachedBounds = 10;
    mutable std::mutex boundsLock_;
    mutable std::vector<CachedBounds> bounds_;
};

/// Gives the body the model for the key, built only when its project has none. Leaves undo alone.
template<class Build>
void ShareGeometry(Body& body, const GeometryKey& key, Build&& build) {
    auto model = ShareGeometry(body.GetStore(), key, std::forward<Build>(build));
    if (model->GetModel().Get() != body.GetModel()) body.StoredModel.Set(model, false);
}

} // namespace Model::Base
