#pragma once

#include "Core/Types/Composite.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

class Camera;

/// Where a camera stood, to come back to. The project keeps those that views store by their place in the list, and
/// catalogues that a console recalls by number.
class CameraPosition final : public Stored<CameraPosition, ProjectItem> {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x450000;

    explicit CameraPosition(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x450001, String::Empty()};
    DocumentProperty<int32_t> Number{this, 0x450002, 0};
    DocumentProperty<Matrix4f> Transformation{this, 0x450003, Matrix4f::Translation(0, 0, 20)};
    DocumentProperty<float> FocalDistance{this, 0x450004, 20.0f};
    /// 0 keeps what the camera has.
    DocumentProperty<float> VerticalFieldOfView{this, 0x450005, 0.0f};

    /// Without an undo step.
    void Recall(Camera& camera) const;

    void StreamFields(StreamArchive& archive);
};

class CameraPositionCatalog final : public Stored<CameraPositionCatalog, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x550000;
    static constexpr uint32_t PositionsProperty = 0x550003;

    explicit CameraPositionCatalog(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x550001, String::Empty()};
    DocumentProperty<int32_t> Number{this, 0x550002, 0};
    DocumentNodeList<CameraPosition> Positions{this, PositionsProperty};

    /// The first position of this number in the first catalogue of that number, or null.
    static const CameraPosition* FindPosition(const Project& project, int32_t catalog, int32_t position);

    void StreamFields(StreamArchive& archive);
};

} // namespace Model::Base
