/*
 * Builds a triangular slab from the lengths of its sides. Build first makes sure that they can
 * form a triangle, then finds the apex by the law of cosines at the corner between left side and
 * base, and adds two faces and three walls.
 */
#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A triangular slab that lies about its origin, its base towards +z. Sides that don't meet are shortened until they
/// do.
class Triangle final : public WizardOf<Triangle> {
  public:
    static constexpr uint32_t ClassCode = 0x2D0000;
    static constexpr uint32_t Kind = 14;
    static constexpr auto TreeName = u"Triangle";
    using WizardOf::WizardOf;

    Part Common = AddCommonPart(0x2D0001);
    Parameter<float> LeftSide{this, 0x2D0002, u"LeftSide", 2.0f};
    Parameter<float> RightSide{this, 0x2D0003, u"RightSide", 2.0f};
    Parameter<float> BottomSide{this, 0x2D0004, u"BottomSide", 2.0f};
    Parameter<float> Extrusion{this, 0x2D0005, u"Extrusion", 1.0f};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart&) const override {
        float left = std::abs(LeftSide), right = std::abs(RightSide), base = std::abs(BottomSide);
        // At most one side is too long, and it is cut to the sum of the others: a base of 5 with
        // sides of 2 becomes 4.
        if (base > left + right) {
            base = left + right;
        } else if (left > base + right) {
            left = base + right;
        } else {
            right = std::min(right, base + left);
        }
        // Rounding may take the cosine of a flat triangle beyond 1.
        const float sides = 2 * left * base;
        // The default sides give (4 + 4 - 4) / 8 = 0.5, which puts the apex at x = 0. A left side
        // or base of 0 gives 1 without a division.
        const float cosine =
            sides > 0 ? std::clamp((base * base + left * left - right * right) / sides, -1.0f, 1.0f) : 1;
        // z is half the distance from base to apex, so the origin lies midway between them.
        const float z = left * std::sqrt(1 - cosine * cosine) / 2, height = std::abs(Extrusion);
        const Vector3f a{-base / 2, -height / 2, z}, b{base / 2, -height / 2, z};
        const Vector3f apex{left * cosine - base / 2, -height / 2, -z}, up{0, height, 0};
        const Vector2f apexCoordinates{left * cosine - base, 2 * z};
        builder.AddTriangle({b + up, apex + up, a + up}, {{0, 0}, apexCoordinates, {-base, 0}}, 7);
        // The lower face has the texture of the upper one mirrored in x; both measure from corner
        // b.
        builder.AddTriangle({a, apex, b}, {{base, 0}, {base - left * cosine, 2 * z}, {0, 0}}, 7);
        builder.AddWall(a, b, 0, height, 0, base);
        builder.AddWall(apex, a, 0, height, 0, left);
        builder.AddWall(b, apex, 0, height, 0, right);
    }
};

} // namespace Model::Wizards
