#pragma once

#include "Model/Base/Stored.h"

namespace Model::Base {

/// How the project is drawn. The quality suits a machine, so a project brings it along only to the one it was saved on.
class RenderingSettings final : public Stored<RenderingSettings, ProjectItem> {
  public:
    static constexpr uint32_t ClassCode = 0x3E0000;

    enum class Qualities : uint32_t {
        AutomaticQuality = 1,
        AutomaticBalanced = 2,
        AutomaticPerformance = 3,
        AutomaticSimple = 4,
        Offline = 10, ///< old projects have it; saved as AutomaticBalanced
        Ultra = 11,
        High = 12,
        Medium = 13,
        Low = 14,
        Minimal = 15
    };

    explicit RenderingSettings(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<Qualities> Quality{this, 0x3E0001, Qualities::AutomaticBalanced};
    DocumentProperty<bool> QualityInformation{this, 0x3E0002, false};
    /// How fast smoke drifts.
    DocumentProperty<float> TimeFactor{this, 0x3E0003, 0.25f};
    // The range of the heat map, in either order.
    DocumentProperty<float> HeatMapBoundA{this, 0x3E0004, 10.0f};
    DocumentProperty<float> HeatMapBoundB{this, 0x3E0005, 3000.0f};

    void StreamFields(StreamArchive& archive);
};

} // namespace Model::Base
