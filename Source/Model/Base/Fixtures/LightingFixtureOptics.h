#pragma once

#include "Model/Base/Fixtures/IesData.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

struct BeamPhotometry;

/// A lens that a light source can have. Those that don't zoom have two equal ends.
class LightingFixtureOptics final : public Stored<LightingFixtureOptics, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x350000;
    static constexpr auto TreeName = u"Optics";

    explicit LightingFixtureOptics(Project* project)
        : Stored(project, ClassCode) {}

    /// One end of the zoom.
    struct Field {
        float HorizontalAngle = 0, VerticalAngle = 0; ///< full angles in degrees
        float Lumen = 0;
        Core::Types::Ref<const Base::IesData> IesData = {};

        float GetMeanAngle() const { return (HorizontalAngle + VerticalAngle) * 0.5f; }
        friend bool operator==(const Field&, const Field&) = default;
    };

    String Name = String::Empty();
    /// No other lens of the light source has this name. The light source sees to it.
    bool DistinctName = false;
    float Rating = 0; ///< watts, of lamps that go with the lens
    // How far the lens can be shifted; not at all at 0.
    float XShiftRange = 0, YShiftRange = 0;
    float EffectScale = 1;
    Field MinField, MaxField; ///< narrow and wide
    Uuid LibraryIdentifier = {};

    std::unique_ptr<LightingFixtureOptics> Clone(Project* target) const;

    struct TextOptions {
        bool withAngles = false; ///< even when the name says enough
        bool asThrowRatio = false;
        bool withFlux = false;
        String iesLabel = String::Empty(); ///< shown where the lens was measured
    };
    String GetDisplayText(const TextOptions& options) const;
    /// The angles or throw ratios alone.
    String GetFieldText(bool asThrowRatio) const;

    /// What a beam through the lens looks like at both ends of the zoom. Takes the pictures from the project, so only
    /// the thread that writes the document may ask.
    void ComputePhotometry(uint32_t apertureType, BeamPhotometry& narrow, BeamPhotometry& wide) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

} // namespace Model::Base
