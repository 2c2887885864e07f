/*
 * Builds a hanging cloth, centred on the origin, as a row of upright segments along a sine wave,
 * each made of two triangles.
 */
#include "Model/Wizards/Curtain.h"

namespace Model::Wizards {

using Core::Types::Pi;
using Core::Types::Composite::Vector3f;

void Curtain::Build(BodyModelBuilder& builder, const WizardPart&) const {
    constexpr float maximumSegments = 10000;
    const float width = Width, height = std::abs(Height), waveLength = WaveLength;
    // Ten segments for each WaveLength, which spans half a period of the sine: a width of 3 and a
    // WaveLength of 0.5 give 60.
    const float segments = width * 10 / waveLength;
    if (!(width > 0 && segments >= 1)) return;
    const auto count = int32_t(std::min(segments, maximumSegments));

    struct Station {
        Vector3f point, normal;
        float u; // runs along the cloth
    };
    auto getPoint = [&](int32_t index) {
        float x = float(index) * width / float(count) - width / 2;
        return Vector3f{x, -height / 2, 0.2f * waveLength * std::sin(Pi * x / waveLength)};
    };
    auto getStation = [&](int32_t index, const Station* previous) {
        // The direction comes from both neighbours; at the ends one of them lies outside the
        // cloth, where the formula still gives a point.
        Vector3f point = getPoint(index), along = getPoint(index + 1) - getPoint(index - 1);
        float u = previous ? previous->u + (point - previous->point).GetLength() : 0;
        return Station{point, Vector3f{-along.z, 0, along.x}.Normalized(), u};
    };
    const Vector3f up{0, height, 0};
    Station from = getStation(0, nullptr);
    for (int32_t index = 1; index <= count; ++index) {
        const Station to = getStation(index, &from);
        const Vector3f normals[][3] = {{from.normal, to.normal, to.normal}, {to.normal, from.normal, from.normal}};
        // The cloth's vertical borders lie in the last segment's first triangle and the first
        // segment's second one; just these get 3 instead of 1.
        builder.AddTriangle({from.point, to.point, to.point + up}, {{from.u, 0}, {to.u, 0}, {to.u, height}},
                            index == count ? 3 : 1, normals[0]);
        builder.AddTriangle({to.point + up, from.point + up, from.point},
                            {{to.u, height}, {from.u, height}, {from.u, 0}}, index == 1 ? 3 : 1, normals[1]);
        from = to;
    }
    builder.RefineEdges(0.1f, true);
}

} // namespace Model::Wizards
