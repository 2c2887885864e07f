#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// Objects on one layer share their colours on screen and paper, and are locked, hidden and reported together.
class Layer final : public Stored<Layer, ProjectItem> {
  public:
    using Color = Core::Types::Color;
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x130000, LockedProperty = 0x130008;
    static constexpr auto TreeName = u"Layer";

    explicit Layer(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x130001, String::Empty()};
    DocumentProperty<Color> ScreenColor{this, 0x130002, Color(255, 255, 255, 0)};
    DocumentProperty<float> PaperWeight{this, 0x130003, 0.75f};
    DocumentProperty<Color> PaperColor{this, 0x130004, Color(0, 0, 0, 0)};
    DocumentProperty<Color> PaperSolidColor{this, 0x130005, Color(255, 255, 255, 0)};
    DocumentProperty<Color> PaperTextColor{this, 0x130006, Color(0, 0, 0, 0)};
    /// Files may have other numbers, which count as normal.
    static constexpr int32_t BehindPriority = 10, NormalPriority = 100, InFrontPriority = 1000;
    DocumentProperty<int32_t> PaperPriority{this, 0x130007, NormalPriority};
    DocumentProperty<bool> Locked{this, LockedProperty, false};
    DocumentProperty<bool> Unselectable{this, 0x130009, false};
    DocumentProperty<bool> IncludeInReports{this, 0x13000A, true};
    DocumentProperty<bool> FixtureInformation{this, 0x13000B, true};
    DocumentProperty<bool> FixtureSimulation{this, 0x13000C, true};

    /// The layer's place in the project's list, kept by the project.
    uint32_t listIndex = 0;

    std::unique_ptr<Layer> Clone(Project* target, bool keepIdentifier) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

    class NameComparer;
};

/// Lists show layers in the plain order of their names, choices in natural order ("Layer 2" before "Layer 10").
class Layer::NameComparer final : public Core::Types::Collections::ListObjectComparer, public Core::Comparer<Layer> {
  public:
    int32_t Compare(const Core::Destructable* a, const Core::Destructable* b) const override;
    int Compare(const Layer* a, const Layer* b) const override;
};

} // namespace Model::Base
