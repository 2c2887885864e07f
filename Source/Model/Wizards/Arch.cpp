/*
 * Builds half an arch from flat outer faces and a curve cut into sections. The faces that don't
 * depend on the curve come first. Then a loop walks from the foot of the opening towards its
 * middle and adds a strip of the inner surface for each section, with the front and back faces
 * between curve and outer edge. Neighbouring sections share a station, so they meet without gaps.
 */
#include "Model/Wizards/Arch.h"

namespace Model::Wizards {

using Core::Types::Degree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

void Arch::Build(BodyModelBuilder& builder, const WizardPart&) const {
    const float width = OpeningWidth, height = OpeningHeight, top = height + ExtraHeight;
    const float outside = -(width + ExtraWidth), depth = Depth, z = depth / 2;

    builder.AddQuad({{outside, top, z}, {outside, top, -z}, {0, top, -z}, {0, top, z}},
                    {{outside, -z}, {outside, z}, {0, z}, {0, -z}});
    builder.AddQuad({{outside, 0, -z}, {outside, 0, z}, {-width, 0, z}, {-width, 0, -z}},
                    {{outside, -z}, {outside, z}, {-width, z}, {-width, -z}});
    builder.AddWall({outside, 0, -z}, {outside, 0, z}, 0, top, 0, depth);
    builder.AddWall({0, 0, z}, {0, 0, -z}, height, top, 0, depth);
    builder.AddWall({outside, 0, z}, {0, 0, z}, height, top, 0, -outside);
    builder.AddWall({0, 0, -z}, {outside, 0, -z}, height, top, 0, -outside);

    // The curve is part of an ellipse, stretched to end in the middle of the opening at its full height.
    constexpr float degreesPerSection = 9, negligible = 1e-4f;
    // The half makes the later cut to an integer round: 90 degrees give 10.5 and so 10 sections;
    // 4.5 degrees are the least that give one.
    const float sections = ArchAngle / degreesPerSection + 0.5f;
    // Negated so that NaN ends here, too.
    if (!(sections >= 1)) return builder.RefineEdges(0.1f, false);
    const auto count = int32_t(std::min(sections, float(BodyModelBuilder::MaximumSections)));
    const float sweep = ArchAngle * Degree;
    const float sine = std::sin(sweep), rise = 1 - std::cos(sweep);
    // A sweep of 60 degrees has a rise of 0.5 and a sine of about 0.866, so x is stretched by 2
    // and y by about 1.155. Where a divisor is close to zero, a factor of 1 avoids the division.
    const float stretchX = std::abs(rise) < negligible ? 1 : 1 / rise;
    const float stretchY = std::abs(sine) < negligible ? 1 : 1 / sine;
    struct Station {
        float x, y;
        Vector3f normal;
    };
    // With a sweep of 90 degrees, the normal turns from (1, 0, 0) at the foot, into the opening,
    // to (0, -1, 0) at the top.
    auto getStation = [&](int32_t index) {
        const float angle = sweep * float(index) / float(count), cosine = std::cos(angle);
        return Station{(1 - cosine) * width * stretchX - width,
                       height * std::sin(angle) * stretchY,
                       {cosine, -std::sin(angle), 0}};
    };
    float length = 0; // of the texture, along the curve
    Station from = getStation(0);
    for (int32_t index = 1; index <= count; ++index) {
        const Station to = getStation(index);
        const float end = length + std::hypot(to.x - from.x, to.y - from.y);
        builder.AddSmoothQuad({{to.x, to.y, z}, {to.x, to.y, -z}, {from.x, from.y, -z}, {from.x, from.y, z}},
                              {to.normal, to.normal, from.normal, from.normal},
                              {{0, end}, {depth, end}, {depth, length}, {0, length}});
        auto addFace = [&](const Station& first, const Station& second, float side, float direction) {
            auto getCoordinates = [&](float x, float y) { return Vector2f{direction * (x - outside), y}; };
            builder.AddQuad({{first.x, first.y, side},
                             {outside, first.y, side},
                             {outside, second.y, side},
                             {second.x, second.y, side}},
                            {getCoordinates(first.x, first.y), getCoordinates(outside, first.y),
                             getCoordinates(outside, second.y), getCoordinates(second.x, second.y)});
        };
        // Swapping the stations reverses the winding, so that the back faces away from the front.
        addFace(to, from, -z, -1);
        addFace(from, to, z, 1);
        length = end;
        from = to;
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
