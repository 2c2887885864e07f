/*
 * Answers for an object's shape: which model it has, what box it fills, and which lines and
 * triangles it is made of. Models are handed over to the store of the project that a copy is made
 * for. Bounds and geometry both go through GetPlacement, which scales first and then places. Boxes
 * are kept under a lock, and a change of the model drops them.
 */
#include "Model/Base/Surfaces/Body.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

Ref<BodyModelStore> StoreOf(const Project* project) {
    return project ? project->GetBodyModelStore() : nullptr;
}

} // namespace

Ref<BodyModelStore> Body::GetStore() const {
    return StoreOf(GetProject());
}

const BodyModel* Body::GetModel() const {
    const Ref<StoredBodyModel>& stored = StoredModel;
    return stored ? stored->GetModel().Get() : nullptr;
}

std::unique_ptr<Body> Body::Clone(Project* target) const {
    auto copy = std::make_unique<Body>(target);
    copy->StoredModel.Load(StoredBodyModel::TransferTo(StoredModel, StoreOf(target)));
    copy->Scale.Load(Scale);
    return copy;
}

std::unique_ptr<Body> Body::ExtractPolygonBlockBody(Project* target, uint32_t index) const {
    auto body = std::make_unique<Body>(target);
    const BodyModel* model = GetModel();
    // An index past the last block gives a body with a scale but no model.
    if (model && index < model->PolygonBlocks.GetCount()) {
        body->StoredModel.Load(StoredBodyModel::Create(model->ExtractPolygonBlock(index), StoreOf(target)));
    }
    body->Scale.Load(Scale);
    return body;
}

void Body::NotifyPropertyChanged(uint32_t property, Change change) {
    // The scale is part of the matrix that boxes are found by, so a new scale just misses the old
    // entries. A new model would match them and get the wrong box.
    if (property == StoredModel.GetIdentifier()) {
        std::lock_guard lock(boundsLock_);
        bounds_.clear();
    }
    ProjectItem::NotifyPropertyChanged(property, change);
}

Matrix4f Body::GetPlacement(const Matrix4f& transformation) const {
    return Matrix4f::Scaling(Scale, Scale, Scale) * transformation;
}

BoundingBox Body::GetBounds(const Matrix4f& transformation) const {
    const BodyModel* model = GetModel();
    if (!model) return {};
    Matrix4f rotation = GetPlacement(transformation);
    Vector3f translation = rotation.GetTranslation();
    // Without the translation, an object that moved but didn't turn finds its box again. A kept
    // box from 0 to 1 with a translation of 5 comes back as 5 to 6.
    rotation.SetTranslation({});

    std::lock_guard lock(boundsLock_);
    auto at = std::ranges::find(bounds_, rotation, &CachedBounds::rotation);
    if (at == bounds_.end()) {
        BoundingBox box;
        for (const Vector3f& position : model->Positions) box.Include(Vector3f::TransformBy(position, rotation));
        for (const Line& line : model->Lines) {
            box.Include(Vector3f::TransformBy(line.Start, rotation));
            box.Include(Vector3f::TransformBy(line.End, rotation));
        }
        if (bounds_.size() == MaximumCachedBounds) bounds_.pop_back();
        at = bounds_.insert(bounds_.end(), {rotation, box});
    }
    // Brings the entry found or added to the front and moves those before it one back, so the last
    // is the one unused for longest.
    std::rotate(bounds_.begin(), at, at + 1);
    BoundingBox box = bounds_.front().box;
    if (box.valid) {
        box.minimum += translation;
        box.maximum += translation;
    }
    return box;
}

void Body::CollectGeometry(const Matrix4f& transformation, GeometryCollector& collector) const {
    const BodyModel* model = GetModel();
    if (!model) return;
    Matrix4f placement = GetPlacement(transformation);
    for (const Line& line : model->Lines) {
        collector.AddLine(Vector3f::TransformBy(line.Start, placement), Vector3f::TransformBy(line.End, placement));
    }
    for (uint32_t i = 0; i < model->GetPolygonCount(); ++i) {
        BodyModel::VNTEPolygon polygon = model->GetPolygon(i);
        polygon.Polygon.Transform(placement, true);
        collector.AddTriangle(polygon.Polygon, polygon.Edges);
    }
}

} // namespace Model::Base
