#pragma once

#include "Model/Base/Labels/Handle.h"
#include "Model/Base/StoredObject.h"

namespace Model::Base {

class Snapper;

/// An end of a line snapper.
class SnapperHandle final : public Handle {
  public:
    explicit SnapperHandle(Snapper* snapper);

    bool Accept(ProjectVisitor& visitor) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
};

/// Something in the scene that objects snap to while they are moved: a point, a point with a direction, or the line
/// between two handles.
class Snapper final : public StoredObject<Snapper> {
  public:
    static constexpr uint32_t ClassCode = 0x4D0000;
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitSnapper;
    enum class Types : uint32_t { Point, Directional, Line };

    explicit Snapper(Project* project)
        : StoredObject(ObjectType::Snapper, project, ClassCode) {}

    // Only lines use them.
    DocumentNodeProperty<SnapperHandle> FirstHandle{this, 0x4D0001, std::make_unique<SnapperHandle>(this)};
    DocumentNodeProperty<SnapperHandle> SecondHandle{this, 0x4D0002, std::make_unique<SnapperHandle>(this)};
    /// What snaps only to its own kind has the same text.
    DocumentProperty<String> Match{this, 0x4D0003, String::Empty()};
    Types type = Types::Point;

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    void ForEachPart(const std::function<void(Object*)>& visit) const override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;

    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    void StreamFields(StreamArchive& archive);
    void FinishReading() { PassLayerOn(); }

  private:
    void PassLayerOn();
};

} // namespace Model::Base
