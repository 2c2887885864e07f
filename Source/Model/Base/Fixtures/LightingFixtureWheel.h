#pragma once

#include "Model/Base/Fixtures/FrameList.h"

namespace Model::Base {

/// A wheel of colours, gobos or effects. Times in seconds.
class LightingFixtureWheel final : public Stored<LightingFixtureWheel, ProjectItem> {
  public:
    static constexpr uint32_t ClassCode = 0x120000;
    static constexpr uint32_t FrameListProperty = 0x120006;
    static constexpr auto TreeName = u"FixtureWheel";

    explicit LightingFixtureWheel(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<uint32_t> Type{this, 0x120001, 0};
    // Of a revolution.
    DocumentProperty<float> MinTime{this, 0x120002, 0.2f};
    DocumentProperty<float> MaxTime{this, 0x120003, 360.0f};
    // Of a frame that rotates in its place.
    DocumentProperty<float> MinFrameTime{this, 0x120004, 120.0f};
    DocumentProperty<float> MaxFrameTime{this, 0x120005, 1800.0f};
    DocumentNodeProperty<Base::FrameList> FrameList{this, FrameListProperty};

    std::unique_ptr<LightingFixtureWheel> Clone(Project* target) const;
    /// One long picture that scrolls past the beam.
    bool AllFramesGoboType1() const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

} // namespace Model::Base
