#pragma once

#include "Model/Base/Stored.h"

namespace Model::Base {

/// A named rectangle in a picture of a given resolution, such as the part of a media frame that belongs to one screen.
class MappingRegion final : public Stored<MappingRegion, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x4E0000;

    explicit MappingRegion(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x4E0001, String::Empty()};
    // Pixels of the picture.
    DocumentProperty<int32_t> ResolutionWidth{this, 0x4E0002, 1920};
    DocumentProperty<int32_t> ResolutionHeight{this, 0x4E0003, 1080};
    DocumentProperty<int32_t> XOffset{this, 0x4E0004, 0};
    DocumentProperty<int32_t> YOffset{this, 0x4E0005, 0};
    DocumentProperty<int32_t> Width{this, 0x4E0006, 1920};
    DocumentProperty<int32_t> Height{this, 0x4E0007, 1080};

    /// As fractions of the picture. All 0 when the rectangle is empty or leaves the picture.
    struct NormalizedRect {
        float left = 0, top = 0, right = 0, bottom = 0;
        bool valid = false;
    };
    NormalizedRect GetNormalizedRect() const;

    void StreamFields(StreamArchive& archive);
};

} // namespace Model::Base
