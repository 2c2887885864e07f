/*
 * Derives the sides of the picture from its diagonal and aspect ratio, and builds the screen from
 * boxes: one for the picture, five for the frame around and behind it. The same picture size
 * places the material and identifies the shape, so these three always agree.
 */
#include "Model/Wizards/FlatScreen.h"

namespace Model::Wizards {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

void FlatScreen::Fields(FieldList& list) {
    list(Thickness);
    list(AspectRatio);
    list(DisplaySize);
    list(BorderWidth);
    // Keeps the place of this value in the record, so that the weight and the material after it
    // are found.
    if (list.GetStream()) list.GetStream()->Constant(0xFF646464); // a colour that the frame had
    list.StreamOnly(230000003, Weight);
    list(*Display.Get());
}

// Width and height are fixed shares of the diagonal. At 4:3 the default of 0.4826 gives about
// 0.386 by 0.290. Unknown ratios count as 4:3.
Vector2f FlatScreen::GetPictureSize() const {
    switch (AspectRatio) {
    case Aspect16x10:
        return {0.848f * DisplaySize, 0.53f * DisplaySize};
    case Aspect16x9:
        return {0.872f * DisplaySize, 0.49f * DisplaySize};
    default:
        return {0.8f * DisplaySize, 0.6f * DisplaySize};
    }
}

Matrix4f FlatScreen::GetDefaultMaterialMapping(const Base::Material& material) const {
    const Vector2f size = GetPictureSize();
    return WizardOf::GetDefaultMaterialMapping(material) * Matrix4f::Translation(-size.x / 2, -size.y / 2, 0);
}

// Ratio and diagonal shape the screen only through the picture size, so that is what enters the
// key.
void FlatScreen::AddShape(Base::GeometryKey& key) const {
    const Vector2f size = GetPictureSize();
    key.Add(size.x).Add(size.y).Add(Thickness.Get()).Add(BorderWidth.Get());
}

void FlatScreen::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    constexpr float glass = 0.005f;
    const auto [width, height] = GetPictureSize();
    // Half the thickness goes to the bars and half to the back plate. With 0.04 the bars reach
    // from z = -0.01 to 0.01 and the plate from -0.03 to -0.01.
    const float border = BorderWidth, thickness = Thickness / 2;
    auto addBox = [&](const Vector3f& centre, const Vector3f& size) {
        BodyModelBuilder::TransformationScope scope(builder, Matrix4f::Translation(centre));
        builder.AddBox(size);
    };
    if (&part == Display.Get()) {
        addBox({}, {width, height, glass});
    } else {
        const float x = (width + border) / 2, y = (height + border) / 2;
        for (float side : {-1.0f, 1.0f}) {
            addBox({side * x, 0, 0}, {border, height, thickness});
            // The upper and lower bars also fill the corners, as the side bars are only as high as
            // the picture.
            addBox({0, side * y, 0}, {width + 2 * border, border, thickness});
        }
        addBox({0, 0, -thickness}, {width + border, height + border, thickness});
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
