/*
 * Describes a lens in words, works out the light of its narrowest and widest beam, and loads and
 * saves it. ComputePhotometry prefers measured data: from both ends of the zoom, else from one end
 * scaled to the other, else a profile made from the aperture type. MeasureBeam and ShapeBeam fill
 * the same structure, so the result has one form either way.
 */
#include "Model/Base/Fixtures/LightingFixtureOptics.h"

#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/LightBeamRealTimeParameters.h"
#include "Model/Base/Fixtures/PhotometricDataImageCache.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Expression;
using Core::Types::Ref;
using Core::Types::String;
using Types::Degree;

std::unique_ptr<LightingFixtureOptics> LightingFixtureOptics::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixtureOptics>(target);
    copy->Name = Name;
    // This depends on the other lenses in the list, so a light source that clones its lenses
    // computes it anew in FinishReading.
    copy->DistinctName = DistinctName;
    copy->Rating = Rating;
    copy->XShiftRange = XShiftRange;
    copy->YShiftRange = YShiftRange;
    copy->EffectScale = EffectScale;
    copy->MinField = MinField;
    copy->MaxField = MaxField;
    copy->LibraryIdentifier = LibraryIdentifier;
    return copy;
}

// --- texts ---

namespace {

String FormatThrowRatio(const LightingFixtureOptics::Field& field) {
    // Distance divided by the width of the picture. A field of about 53.13 degrees has a half
    // angle whose tangent is 0.5, which gives a ratio of 1.
    return Expression::FormatValue(1 / (2 * std::tan(field.GetMeanAngle() * Degree * 0.5f)), Expression::Ratio);
}

String FormatAngles(const LightingFixtureOptics::Field& field) {
    String horizontal = Expression::FormatValue(field.HorizontalAngle, Expression::Angle);
    if (field.HorizontalAngle == field.VerticalAngle) return horizontal;
    return horizontal + u" x " + Expression::FormatValue(field.VerticalAngle, Expression::Angle);
}

} // namespace

String LightingFixtureOptics::GetFieldText(bool asThrowRatio) const {
    auto format = asThrowRatio ? FormatThrowRatio : FormatAngles;
    String narrow = format(MinField), wide = format(MaxField);
    // Compares the texts, not the values, so two ends that differ by less than the format shows
    // appear as one.
    return narrow == wide ? narrow : narrow + u" - " + wide;
}

String LightingFixtureOptics::GetDisplayText(const TextOptions& options) const {
    String text = String::Empty();
    auto append = [&](const String& part) { text = text.IsEmpty() ? part : text + u", " + part; };
    if (!Name.IsEmpty()) append(Name);
    // A name alone is enough only if no other lens shares it. Without a distinct name the field is
    // added even if the options don't ask for angles.
    if (Name.IsEmpty() || !DistinctName || options.withAngles) append(GetFieldText(options.asThrowRatio));
    if (options.withFlux) {
        append(Expression::FormatValue(std::max(MinField.Lumen, MaxField.Lumen), Expression::LuminousFlux));
    }
    if (!options.iesLabel.IsEmpty() && (MinField.IesData || MaxField.IesData)) append(options.iesLabel);
    return text;
}

// --- photometry ---

namespace {

// In degrees. Half of it stays below 90, where the tangent has no bound.
constexpr float WidestAngle = 179;

/// How the edges of a measured beam are found: at these fractions of its peak.
struct MeasuredEdges {
    float edgeFraction, outerFraction;
    BeamFade fade;
};

MeasuredEdges GetMeasuredEdges(uint32_t apertureType) {
    static constexpr MeasuredEdges wash{0.03f, 0.0125f, BeamFade::Wide}, moving{0.025f, 0.01f, BeamFade::Wide},
        asymmetric{0.01f, 0.01f, BeamFade::None}, other{0.03f, 0.015f, BeamFade::None};
    // Indexed by the aperture type, so the order of the rows matters. Type 2, for example, takes
    // wash: its edge lies at 3 % of the peak and its outer limit at 1.25 %. Types past the last
    // row get other.
    static constexpr MeasuredEdges edges[] = {{0.1f, 0.1f, BeamFade::Narrow},
                                              other,
                                              wash,
                                              wash,
                                              {0.06f, 0.02f, BeamFade::Wide},
                                              asymmetric,
                                              asymmetric,
                                              moving,
                                              moving,
                                              moving,
                                              wash,
                                              {0.01f, 0.005f, BeamFade::Wide},
                                              moving};
    return apertureType < std::size(edges) ? edges[apertureType] : other;
}

BeamPhotometry MeasureBeam(PhotometricDataImageCache& images, const IesData& data, const MeasuredEdges& edges,
                           float angle, float lumen) {
    angle = std::min(angle, WidestAngle);
    BeamPhotometry beam{.EdgeAngle = angle,
                        .Lumen = lumen,
                        .EdgeFraction = edges.edgeFraction,
                        .EdgeImage = images.GetIesImage(data, angle, angle, edges.fade)};
    // The outer cone may be at most twice as wide as the edge. With an edge of 40 degrees the
    // limit is 80: a spread of 60 is used as it is, a spread of 100 is cut to 80.
    const float spread = data.GetSpreadAngle(edges.outerFraction), limit = std::min(2 * angle, WidestAngle);
    if (spread > limit) {
        beam.OuterAngle = limit;
        // At a cut the light hasn't yet fallen to the usual fraction, so the real one is looked up
        // at half the full angle. If the sample at 40 degrees is 50 and the peak 1000, the
        // fraction is 0.05. Data without any light would divide by zero and gives 0.
        beam.OuterFraction = data.GetMaxSample() > 0 ? data.Sample(0, limit / 2) / data.GetMaxSample() : 0;
    } else {
        beam.OuterAngle = spread;
        beam.OuterFraction = edges.outerFraction;
    }
    beam.OuterImage = images.GetIesImage(data, angle, beam.OuterAngle, BeamFade::Outer);
    return beam;
}

BeamPhotometry ShapeBeam(PhotometricDataImageCache& images, uint32_t apertureType, float fieldAngle, float aspectRatio,
                         float lumen) {
    // The limit is applied before the edges are asked for, so that they belong to the angle that
    // is really used.
    const float angle = std::min(fieldAngle * BeamProfile::GetAngleFactor(apertureType), WidestAngle);
    const BeamProfile::Edges edges = BeamProfile::GetEdges(apertureType, angle);
    return {.EdgeAngle = angle,
            .Lumen = lumen,
            .EdgeFraction = edges.edgeFraction,
            .EdgeImage = images.GetProfileImage(apertureType, aspectRatio, false),
            .OuterAngle = edges.outerAngle,
            .OuterFraction = edges.outerFraction,
            .OuterImage = images.GetProfileImage(apertureType, aspectRatio, true)};
}

} // namespace

void LightingFixtureOptics::ComputePhotometry(uint32_t apertureType, BeamPhotometry& narrow,
                                              BeamPhotometry& wide) const {
    // Without a project there is no shared cache, and a temporary one serves this call alone.
    const Ref<PhotometricDataImageCache> images =
        GetProject() ? GetProject()->GetPhotometricDataImageCache() : new PhotometricDataImageCache;
    const float narrowAngle = MinField.GetMeanAngle(), wideAngle = MaxField.GetMeanAngle();
    const MeasuredEdges edges = GetMeasuredEdges(apertureType);
    auto getSpread = [](const Base::IesData& data, float fraction) {
        return std::min(data.GetSpreadAngle(fraction), WidestAngle);
    };

    if (MinField.IesData && MaxField.IesData) {
        auto measure = [&](const Field& field) {
            return MeasureBeam(*images, *field.IesData, edges,
                               std::max(field.GetMeanAngle(), getSpread(*field.IesData, edges.edgeFraction)),
                               field.Lumen);
        };
        narrow = measure(MinField);
        wide = measure(MaxField);
        return;
    }
    if (MinField.IesData || MaxField.IesData) {
        // Measured at one end of the zoom, or somewhere in between: the other beams are as much wider than their
        // field angles.
        const Base::IesData& data = MinField.IesData ? *MinField.IesData : *MaxField.IesData;
        // The field angle is taken to lie at a tenth of the peak. If the data spreads 30 degrees
        // at the edge and 20 at a tenth, the factor is 1.5, and a zoom from 10 to 40 degrees gets
        // edges of 15 and 60.
        const float edge = getSpread(data, edges.edgeFraction), field = getSpread(data, 0.1f);
        if (narrowAngle == wideAngle) {
            narrow = wide = MeasureBeam(*images, data, edges, std::max(narrowAngle, edge), MinField.Lumen);
        } else if (edge > 0 && field > 0) {
            narrow = MeasureBeam(*images, data, edges, narrowAngle * edge / field, MinField.Lumen);
            wide = MeasureBeam(*images, data, edges, wideAngle * edge / field, MaxField.Lumen);
        }
        return;
    }

    const auto& [horizontal, vertical, lumen, none] = MinField;
    // Only a fixed lens can be oblong here, as both ends must be equal. A field of 40 x 20 degrees
    // becomes a beam of 40 with an aspect ratio of 2, and 20 x 40 one of 40 with 0.5. In other
    // cases the mean angle is used with a ratio of 1.
    if (BeamProfile::IsStretched(apertureType) && horizontal != vertical && vertical > 0 && MinField == MaxField) {
        narrow = wide =
            ShapeBeam(*images, apertureType, std::max(horizontal, vertical), horizontal / vertical, MinField.Lumen);
        return;
    }
    narrow = ShapeBeam(*images, apertureType, narrowAngle, 1, MinField.Lumen);
    wide = ShapeBeam(*images, apertureType, wideAngle, 1, MaxField.Lumen);
}

// --- storage ---

namespace {

constexpr uint32_t TwoAngles = 230000021;

void StreamField(StreamArchive& archive, LightingFixtureOptics::Field& field) {
    // Beams are made of these, so they must be numbers.
    if (archive.Since(TwoAngles)) {
        archive.Finite(field.HorizontalAngle, -360, 360, 0);
        archive.Finite(field.VerticalAngle, -360, 360, 0);
    } else {
        // Older streams have room for one angle, so writing one loses the difference between the
        // two, and reading one sets both alike.
        float angle = field.GetMeanAngle();
        archive.Finite(angle, -360, 360, 0);
        if (archive.IsReading()) field.HorizontalAngle = field.VerticalAngle = angle;
    }
    archive.Finite(field.Lumen, 0, 1e9f, 0);
    // The flag goes ahead of the measurement, so that a reader knows whether one follows.
    bool isMeasured = bool(field.IesData);
    archive(isMeasured);
    if (!isMeasured) return;
    IesMeasurement measurement = field.IesData ? field.IesData->GetMeasurement() : IesMeasurement();
    archive(measurement);
    if (archive.IsReading()) field.IesData = new IesData(std::move(measurement));
}

void TreeField(TreeArchive& archive, const char16_t* prefix, LightingFixtureOptics::Field& field) {
    const String key = String::FromLiteral(prefix);
    float angle = field.GetMeanAngle();
    // The single angle comes first and sets both; the separate angles below then replace it where
    // a node has them. Only the mean angle is written.
    if (archive(key + u"Angle", angle) && archive.IsReading()) field.HorizontalAngle = field.VerticalAngle = angle;
    if (archive.IsReading()) {
        archive(key + u"HorizontalAngle", field.HorizontalAngle);
        archive(key + u"VerticalAngle", field.VerticalAngle);
    }
    archive(key + u"Lumen", field.Lumen);
    // When writing, no data means no key. When reading, only the lookup below can tell whether
    // there is one.
    if (!archive.IsReading() && !field.IesData) return;
    IesMeasurement measurement = field.IesData ? field.IesData->GetMeasurement() : IesMeasurement();
    if (archive(key + u"IesData", measurement) && archive.IsReading()) {
        field.IesData = new IesData(std::move(measurement));
    }
}

} // namespace

// The order of the calls is the format. New fields need a version check, as the shift ranges and
// the effect scale have, or older streams would be read out of step.
void LightingFixtureOptics::StreamFields(StreamArchive& archive) {
    archive(LibraryIdentifier);
    archive(Name);
    archive(Rating);
    if (archive.Since(2022000007)) {
        archive.Finite(XShiftRange, -1e6f, 1e6f, 0);
        archive.Finite(YShiftRange, -1e6f, 1e6f, 0);
    }
    if (archive.Since(2021000007)) archive.Finite(EffectScale, -1e6f, 1e6f, 1);
    StreamField(archive, MinField);
    StreamField(archive, MaxField);
}

void LightingFixtureOptics::TreeFields(TreeArchive& archive) {
    archive(u"LibraryIdentifier"_s, LibraryIdentifier);
    archive(u"Name"_s, Name);
    archive(u"Rating"_s, Rating);
    // The prefix keeps the two ends apart within one node, as in MinFieldLumen and MaxFieldLumen.
    TreeField(archive, u"MinField", MinField);
    TreeField(archive, u"MaxField", MaxField);
}

} // namespace Model::Base
