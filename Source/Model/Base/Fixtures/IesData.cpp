/*
 * Holds a grid of measured intensities and answers for directions between them by interpolating
 * along both angles. The constructor replaces numbers that aren't finite with 0 before it takes
 * the hash and the largest sample, so both describe the values that Sample and GetSpreadAngle
 * later read. Nothing changes after that.
 */
#include "Model/Base/Fixtures/IesData.h"

#include "Core/Types/Hash.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Hash;
using Core::Types::Collections::ValBuffer;

namespace {

/// The neighbours of an angle in a list, and how far it is on the way from one to the other.
struct Bracket {
    size_t low, high;
    double part;
};

// Among the angles 0, 10 and 20, 12.5 gives low 1, high 2 and part 0.25. An exact hit gives the
// same index twice, so the last angle needs no neighbour. Angles beyond the ends find nothing, and
// they don't wrap around.
std::optional<Bracket> FindBracket(const ValBuffer<float>& angles, double angle) {
    for (size_t i = 0; i < angles.GetCount(); ++i) {
        if (angles[i] == angle) return Bracket{i, i, 0};
        if (i + 1 < angles.GetCount() && angles[i] < angle && angle < angles[i + 1]) {
            return Bracket{i, i + 1, (angle - angles[i]) / (double(angles[i + 1]) - angles[i])};
        }
    }
    return std::nullopt;
}

/// A single number of a damaged measurement that isn't one would darken the whole picture.
IesMeasurement KeepNumbers(IesMeasurement measurement) {
    for (auto* values : {&measurement.horizontalAngles, &measurement.verticalAngles, &measurement.samples}) {
        for (float& value : *values) {
            if (!std::isfinite(value)) value = 0;
        }
    }
    return measurement;
}

} // namespace

IesData::IesData(IesMeasurement measurement)
    : measurement_(KeepNumbers(std::move(measurement)))
    , hash_(Hash::Seed) {
    Hash::Value(hash_, measurement_.photometricType);
    for (auto* values : {&measurement_.horizontalAngles, &measurement_.verticalAngles, &measurement_.samples}) {
        Hash::AddBytes(hash_, values->GetData(), int64_t(values->AsSpan().size_bytes()));
    }
    for (float sample : measurement_.samples) maxSample_ = std::max(maxSample_, sample);
}

double IesData::GetSample(size_t horizontal, size_t vertical) const {
    // One row of vertical angles per horizontal one: with 19 vertical angles, horizontal 2 and
    // vertical 3 give index 41.
    size_t index = horizontal * measurement_.verticalAngles.GetCount() + vertical;
    return index < measurement_.samples.GetCount() ? measurement_.samples[index] : 0;
}

float IesData::Sample(double horizontal, double vertical) const {
    auto h = FindBracket(measurement_.horizontalAngles, horizontal);
    auto v = FindBracket(measurement_.verticalAngles, vertical);
    if (!h || !v) return 0;
    // Interpolates within one plane first; the result for both planes is then weighted by the
    // horizontal part.
    auto along = [&](size_t plane) {
        return GetSample(plane, v->low) * (1 - v->part) + GetSample(plane, v->high) * v->part;
    };
    return float(along(h->low) * (1 - h->part) + along(h->high) * h->part);
}

float IesData::GetSpreadAngle(float fraction) const {
    const ValBuffer<float>& angles = measurement_.verticalAngles;
    float sum = 0;
    uint32_t planes = 0;
    for (size_t h = 0; h < measurement_.horizontalAngles.GetCount(); ++h) {
        double peak = 0;
        for (size_t v = 0; v < angles.GetCount(); ++v) peak = std::max(peak, GetSample(h, v));
        for (size_t v = 0; v < angles.GetCount(); ++v) {
            if (float(peak) * fraction <= float(GetSample(h, v))) continue;
            // The edge lies midway between the last angle that is bright enough and this one, and
            // their plain sum is twice that, the full angle. With angles 0, 10, 20, samples 100,
            // 80, 40 and a fraction of 0.5, it is 30.
            sum += angles[v ? v - 1 : 0] + angles[v];
            ++planes;
            break;
        }
    }
    // Planes that never fall below the fraction, such as wholly dark ones, are left out of the
    // average.
    if (planes) return sum / float(planes);
    return angles.IsEmpty() ? 0 : angles.Last();
}

void IesMeasurement::StreamFields(StreamArchive& archive) {
    archive(photometricType);
    archive(verticalAngles);
    archive(horizontalAngles);
    archive(samples);
}

void IesMeasurement::TreeFields(TreeArchive& archive) {
    // Joined with &= so that each part is still tried after one was missing.
    bool complete = archive(u"PhotometricType"_s, photometricType);
    complete &= archive(u"VerticalAngles"_s, verticalAngles);
    complete &= archive(u"HorizontalAngles"_s, horizontalAngles);
    complete &= archive(u"Samples"_s, samples);
    if (!complete) archive.SetFailed();
}

} // namespace Model::Base
