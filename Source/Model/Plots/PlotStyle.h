#pragma once

#include "Model/Base/Stored.h"

namespace Model::Plots {

/// What a plan drawing shows of the objects and how large its texts are. Plots and views share styles by reference.
class PlotStyle final : public Base::Stored<PlotStyle, Base::ProjectItem> {
  public:
    using String = Core::Types::String;
    template<class T>
    using DocumentProperty = Base::DocumentProperty<T>;

    static constexpr uint32_t ClassCode = 0x430000;
    static constexpr auto TreeName = u"PlotStyle";
    /// Raised by the style itself whenever anything but its name has changed.
    static constexpr uint32_t ContentChanged = 0x43F001;

    explicit PlotStyle(Base::Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x430001};
    DocumentProperty<float> TextSize{this, 0x430002, 0.086f};
    DocumentProperty<float> MeasurementTextSize{this, 0x430003, 0.086f};
    DocumentProperty<float> MeasurementSize{this, 0x430004, 0.1f};
    DocumentProperty<float> SymbolScale{this, 0x430005, 1.0f};
    // Of the texts in and around symbols.
    DocumentProperty<float> RegularTextSize{this, 0x430006, 0.086f};
    DocumentProperty<float> SmallTextSize{this, 0x430007, 0.056f};

    DocumentProperty<bool> ObjectAnnotations{this, 0x430010, true};
    DocumentProperty<bool> MeasurementAnnotations{this, 0x430011, true};
    DocumentProperty<bool> SymbolAnnotations{this, 0x430012, true};
    DocumentProperty<bool> TrussAnnotations{this, 0x430013, true};

    DocumentProperty<bool> LightingFixtureFocus{this, 0x430020, true};
    DocumentProperty<bool> LightingFixtureFilters{this, 0x430021, true};
    DocumentProperty<bool> LightingFixtureGobos{this, 0x430022, true};
    DocumentProperty<bool> LightingFixtureOptics{this, 0x430023, true};
    DocumentProperty<bool> LightingFixtureUnit{this, 0x430024, true};
    DocumentProperty<bool> LightingFixturePowerLocation{this, 0x430025, true};
    DocumentProperty<bool> LightingFixtureWattage{this, 0x430026, true};
    DocumentProperty<bool> LightingFixtureChannel{this, 0x430027, true};
    DocumentProperty<bool> LightingFixturePatch{this, 0x430028, true};
    DocumentProperty<bool> LightingFixtureCircuit{this, 0x430029, true};

    /// What old plots say themselves about fixtures. Slot frames are filters and gobos.
    struct FixtureSwitches {
        bool focus, slotFrames, optics, unit, wattage, channel, patch, circuit;
    };
    /// The project's first style with these switches, or a new one.
    static PlotStyle* FindOrCreate(Base::Project& project, const FixtureSwitches& switches);

    void NotifyPropertyChanged(uint32_t property, Base::Change change) override;

    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

  private:
    /// Older versions have one switch for filters and gobos.
    template<class F>
    void WithSlotFrames(bool reading, F&& transfer);
};

} // namespace Model::Plots
