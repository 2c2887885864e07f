/*
 * Builds a flat slab from a free outline, in three parts: top, bottom and side. Create supplies a
 * starting square, Build places the two faces half the thickness away from y = 0, and BuildSide
 * joins them with a band of triangles along the same points. A point's y in the outline becomes z
 * in the model.
 */
#include "Model/Wizards/Polygon.h"

namespace Model::Wizards {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

std::unique_ptr<Polygon> Polygon::Create(Base::Project* project) {
    auto polygon = std::make_unique<Polygon>(project);
    for (Vector2f point : {Vector2f{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) polygon->Outline.GetForLoading().Append(point);
    return polygon;
}

bool Polygon::CanWriteStream(const Base::ProjectSerializationContext& context) const {
    return context.targetVersion >= 2021000011;
}

void Polygon::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    const float thickness = std::abs(Thickness);
    // Without thickness the top alone remains, as a single sheet at y = 0; the bottom would
    // coincide with it.
    if (&part != Top.Get() && thickness == 0) return;
    if (&part == Side.Get()) return BuildSide(builder);
    const bool isTop = &part == Top.Get();
    BodyModelBuilder::TransformationScope scope(builder,
                                                Matrix4f::Translation(0, (isTop ? thickness : -thickness) / 2, 0));
    builder.AddPolygon(Outline.Get().GetData(), uint32_t(Outline.Get().GetCount()), isTop);
}

void Polygon::BuildSide(BodyModelBuilder& builder) const {
    const std::span<const Vector2f> points = Outline.Get().AsSpan();
    auto getNext = [&](size_t index) { return points[index + 1 == points.size() ? 0 : index + 1]; };
    // Twice the signed area, of which only the sign is used. The square from Create gives 8, so it
    // isn't flipped.
    double area = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        area += double(points[i].x) * double(getNext(i).y) - double(getNext(i).x) * double(points[i].y);
    }
    // Outlines may be drawn in either direction.
    builder.SetFlip(area < 0);
    const float height = std::abs(Thickness);
    const Vector3f up{0, height, 0};
    float u = 0; // texture runs along the outline
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3f from{points[i].x, -height / 2, points[i].y}, to{getNext(i).x, -height / 2, getNext(i).y};
        // u falls by the length of each side: going round the square from Create it takes 0, -2,
        // -4, -6 and -8.
        const float end = u - (to - from).GetLength();
        // The other parts draw the outline itself.
        builder.AddTriangle({from + up, to + up, to}, {{u, height}, {end, height}, {end, 0}}, 0);
        builder.AddTriangle({to, from, from + up}, {{end, 0}, {u, 0}, {u, height}}, 2);
        u = end;
    }
}

} // namespace Model::Wizards
