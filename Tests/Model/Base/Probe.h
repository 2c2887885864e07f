#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"

#include <vector>

namespace Model::Base {

/// An object for tests: a cube of 2 m about its place that remembers the changes it announced.
class Probe : public Object {
  public:
    explicit Probe(Project* project, ObjectType type = ObjectType::Static, uint32_t classCode = 0x80000)
        : Object(type, project, classCode) {}

    /// Adds one to the project's objects.
    static Probe* AddTo(Project& project, Core::Types::Composite::Vector3f position = {}) {
        auto probe = std::make_unique<Probe>(&project);
        probe->Transformation.Load(Matrix4f::Translation(position));
        Probe* added = probe.get();
        project.Objects.Insert(std::move(probe));
        return added;
    }

    std::vector<uint32_t> changes;
    /// Makes it a motion fixture, together with that class's code.
    std::optional<Matrix4f> tracking;

    void NotifyPropertyChanged(uint32_t property, Change change) override {
        changes.push_back(property);
        Object::NotifyPropertyChanged(property, change);
    }
    std::unique_ptr<Object> Clone(Project* target) const override {
        auto copy = std::make_unique<Probe>(target, GetObjectType(), GetClassCode());
        copy->CopyProperties(*this, CopyTypeData | CopyState);
        copy->tracking = tracking;
        return copy;
    }
    BoundingBox GetExtent(const ExtentView& view) const override {
        return BoundingBox{{-1, -1, -1}, {1, 1, 1}, true}.Transformed(Transformation.Get() * view.matrix);
    }
    const Matrix4f* GetTrackingMatrix() const override { return tracking ? &*tracking : nullptr; }
};

} // namespace Model::Base
