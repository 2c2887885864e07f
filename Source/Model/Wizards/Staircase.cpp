/*
 * Builds stairs as one body, step by step between borders. getBorder gives both ends of a border
 * on the floor, and only there do straight and winding stairs differ in their course. The loop
 * hands the back border of each step on as the front of the next, and adds heights when it makes
 * the faces.
 */
#include "Model/Wizards/Staircase.h"

namespace Model::Wizards {

using Core::Types::Degree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

void Staircase::Fields(FieldList& list) {
    list(Height);
    list(StartWidth);
    list(EndWidth);
    list(Length);
    list(Rotation);
    list(CenterRadius);
    list(Sections);
    list.Flag32(Sides, 220000009);
    list(*Common.Get());
}

void Staircase::Build(BodyModelBuilder& builder, const WizardPart&) const {
    // With 0 sections or fewer the loop doesn't run, and nothing reads the border computed before
    // it.
    const int32_t count = std::min(Sections.Get(), int32_t(Base::BodyModelBuilder::MaximumSections));
    const float steps = float(count);

    /// The border between two steps, on the floor.
    struct Border {
        Vector3f inner, outer;
    };
    auto getBorder = [&](int32_t index) {
        // Each edge takes half of the growth in width. For winding stairs with a CenterRadius of
        // 0.5 and widths from 2 to 3, the last border runs from radius 0 to 3.
        const float part = float(index) / steps, widening = (EndWidth - StartWidth) / 2 * part;
        if (Rotation == 0) {
            float x = StartWidth / 2 + widening, z = Length / 2 - Length * part;
            return Border{{-x, 0, z}, {x, 0, z}};
        }
        const float angle = Rotation * part * Degree;
        const Vector3f direction{std::cos(angle), 0, std::sin(angle)};
        return Border{direction * (CenterRadius - widening), direction * (CenterRadius + StartWidth + widening)};
    };

    /// Level, facing up (1) or down (-1).
    auto addStep = [&](const Vector3f(&corners)[4], float height, float direction) {
        Vector3f raised[4];
        Vector2f coordinates[4];
        for (int i = 0; i < 4; ++i) {
            raised[i] = corners[i] + Vector3f{0, height, 0};
            // z changes its sign between the two directions, so that the texture isn't mirrored
            // when seen from below.
            coordinates[i] = {corners[i].x, -direction * corners[i].z};
        }
        builder.AddQuad(raised, coordinates);
    };

    // With growing angles the corners come in the order of a mirror image.
    builder.SetFlip(Rotation > 0);
    float innerLength = 0, outerLength = 0; // texture runs along the sides
    Border front = getBorder(0);
    for (int32_t index = 0; index < count; ++index) {
        const Border back = getBorder(index + 1);
        const float bottom = Height * float(index) / steps, top = Height * float(index + 1) / steps;
        const float half = (front.outer - front.inner).GetLength() / 2;
        addStep({front.inner, back.inner, back.outer, front.outer}, top, 1);
        if (Sides) {
            addStep({front.outer, back.outer, back.inner, front.inner}, 0, -1);
            // The riser covers the height of this step alone, as the block before it hides what
            // lies below.
            builder.AddWall(front.inner, front.outer, bottom, top, -half, half);
            const float innerEnd = innerLength + (back.inner - front.inner).GetLength();
            const float outerEnd = outerLength + (back.outer - front.outer).GetLength();
            // The inner wall faces away from the outer one, so it runs from back to front and
            // takes its lengths in falling order.
            builder.AddWall(back.inner, front.inner, 0, top, innerEnd, innerLength);
            builder.AddWall(front.outer, back.outer, 0, top, outerLength, outerEnd);
            innerLength = innerEnd;
            outerLength = outerEnd;
            // The other steps stand against the next block; the last one alone shows its back.
            if (index + 1 == count) builder.AddWall(back.outer, back.inner, 0, top, -half, half);
        }
        front = back;
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
