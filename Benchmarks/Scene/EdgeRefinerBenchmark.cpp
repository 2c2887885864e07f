/*
 * Times EdgeRefiner::Refine on a ring of triangles against a plain sort of the same ring's edges,
 * which serves as the yardstick. GetRing builds the model on first use, before the timed loops
 * start, and both functions work from it.
 */
#include "Benchmarks/Measure.h"
#include "Model/Base/Geometry/EdgeRefiner.h"

#include <algorithm>
#include <vector>

using Model::Base::BodyModel;
using Model::Base::EdgeRefiner;
using Vector3f = Core::Types::Composite::Vector3f;

namespace {

/// A closed ring of 69,696 triangles.
const BodyModel& GetRing() {
    static const BodyModel ring = [] {
        constexpr uint32_t around = 264, section = 132;
        // Wrapping the indices makes the last points equal the first ones bit for bit: i = 264 is
        // computed as i = 0, so rounding opens no gap at the seam.
        auto getPoint = [](uint32_t i, uint32_t j) {
            float a = float(i % around) * 6.2831853f / around, b = float(j % section) * 6.2831853f / section;
            float radius = 2 + std::cos(b);
            return Vector3f{radius * std::cos(a), std::sin(b), radius * std::sin(a)};
        };
        BodyModel model;
        for (uint32_t i = 0; i < around; ++i) {
            for (uint32_t j = 0; j < section; ++j) {
                Vector3f p = getPoint(i, j), q = getPoint(i + 1, j + 1);
                model.AddPolygon({{{p, getPoint(i + 1, j), q}, {}}, 7});
                model.AddPolygon({{{q, getPoint(i, j + 1), p}, {}}, 7});
            }
        }
        return model;
    }();
    return ring;
}

void Refine(benchmark::State& state) {
    // A copy, so that the ring SortEdges reads stays as built.
    BodyModel ring = GetRing();
    for (auto _ : state) EdgeRefiner::Refine(ring, 20, false);
}

void SortEdges(benchmark::State& state) {
    struct Edge {
        Vector3f from, to;
    };
    auto isBefore = [](const Vector3f& a, const Vector3f& b) {
        return a.x != b.x ? a.x < b.x : a.y != b.y ? a.y < b.y : a.z < b.z;
    };
    const BodyModel& ring = GetRing();
    for (auto _ : state) {
        std::vector<Edge> edges;
        for (uint32_t i = 0; i < ring.Positions.GetCount(); ++i) {
            // Corners stand in threes, so the third joins back to the first: for i = 5 the other
            // end is 3.
            Edge edge{ring.Positions[i], ring.Positions[i % 3 == 2 ? i - 2 : i + 1]};
            // Puts the lesser end first, so that two triangles sharing an edge give equal entries,
            // which the sort brings together.
            if (isBefore(edge.to, edge.from)) std::swap(edge.from, edge.to);
            edges.push_back(edge);
        }
        std::ranges::sort(edges, [&](const Edge& a, const Edge& b) {
            return a.from == b.from ? isBefore(a.to, b.to) : isBefore(a.from, b.from);
        });
        benchmark::DoNotOptimize(edges.data());
    }
}

const Measure refine = Measure::AtMost("EdgeRefiner::Refine", 3, Refine, SortEdges);

} // namespace
