/*
 * Does for further parametric objects what the tests of the simpler ones do: builds them at
 * default and at awkward sizes and compares volume, extent and edges with values worked out by
 * hand. Bodies split into several parts are merged before they are tested for being closed, since
 * a part may be open where the next one begins. Separate tests cover the pixel grid of panels and
 * the mask images drawn for it. At the end, records of neighbouring versions show which fields
 * each version holds.
 */
#include "Model/Base/GeometryCheck.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/KindsFixture.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/PanelMasks.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/Triangle.h"

namespace Model::Wizards {
namespace {

using namespace Core;
using Base::BodyModel;
using Types::Color;
using Types::Ref;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector2f;
using Types::Composite::Vector3f;
namespace GeometryCheck = Base::GeometryCheck;

class MoreKindsTest : public KindsFixture {
  protected:
    /// All parts as one body.
    static Ref<const BodyModel> Merge(const Wizard& wizard) {
        Base::BodyModelBuilder builder;
        for (const WizardPart* part : wizard.GetParts()) builder.AddModel(*part->Body->GetModel());
        return builder.Finish(true);
    }
    // Parts need only be sound one by one; open edges and volume are judged on the merged body.
    // The volume is signed, so a body turned inside out fails as well. The tolerance is a
    // thousandth of the volume, so an expected zero would allow no error at all.
    static void ExpectSolid(const Wizard& wizard, double volume) {
        SCOPED_TRACE(volume);
        for (const WizardPart* part : wizard.GetParts()) GeometryCheck::ExpectSound(*part->Body->GetModel());
        Ref<const BodyModel> whole = Merge(wizard);
        EXPECT_EQ(GeometryCheck::CountOpenEdges(*whole), 0u);
        EXPECT_NEAR(GeometryCheck::GetVolume(*whole), volume, volume * 1e-3);
    }
    // Asks the object for its extent and so covers all its parts, not the vertices of a single
    // model.
    static void ExpectExtent(const Wizard& wizard, Vector3f low, Vector3f high) {
        BoundingBox box = wizard.GetExtent({});
        EXPECT_LT((box.minimum - low).GetLength() + (box.maximum - high).GetLength(), 1e-4f);
    }
};

// --- geometry ---

TEST_F(MoreKindsTest, TrianglesCloseTheirSides) {
    auto& triangle = Add<Triangle>();
    // Three sides of 2 m enclose the square root of 3, with a thickness of 1.
    ExpectSolid(triangle, 1.73205);
    triangle.LeftSide.Set(3);
    triangle.RightSide.Set(5);
    triangle.BottomSide.Set(4);
    // Sides of 3, 4 and 5 form a right triangle of area 6.
    ExpectSolid(triangle, 6);
    ExpectExtent(triangle, {-2, -0.5f, -1.5f}, {2, 0.5f, 1.5f});
    triangle.BottomSide.Set(50);
    // No triangle has sides 3, 5 and 50. The bottom is drawn as 3 + 5 = 8 and the body becomes
    // flat, while the field keeps the number that was set.
    ExpectExtent(triangle, {-4, -0.5f, 0}, {4, 0.5f, 0});
    EXPECT_EQ(triangle.BottomSide, 50);
}

TEST_F(MoreKindsTest, PolygonsAreSolidInBothDirections) {
    // The corner at 2, 1 is a notch, so a plain fan of triangles could run outside. The area is 8,
    // which at a thickness of 0.5 makes a volume of 4.
    std::vector<Vector2f> outline{{0, 0}, {4, 0}, {4, 3}, {2, 1}, {0, 3}};
    for (int direction = 0; direction < 2; ++direction) {
        auto& polygon = Add<Polygon>();
        Polygon::Points points;
        points.AppendRange(outline);
        polygon.Outline.Set(points);
        ExpectSolid(polygon, 4);
        ExpectExtent(polygon, {0, -0.25f, 0}, {4, 0.25f, 3});
        EXPECT_EQ(GetModel(polygon.Side).EdgeList.GetCount(), 2 * 5u) << "the uprights";
        polygon.Thickness.Set(0);
        // Five corners make three triangles, and without thickness one face is enough.
        EXPECT_EQ(GetModel(polygon.Top).GetPolygonCount(), 3u);
        EXPECT_EQ(GetModel(polygon.Side).GetPolygonCount(), 0u);
        // The second round gets the same corners in the opposite direction and must give the same
        // solid, not one turned inside out.
        std::ranges::reverse(outline);
    }
}

TEST_F(MoreKindsTest, ArchesSpanTheirOpening) {
    auto& arch = Add<Arch>();
    // A volume of 0 stands for no comparison; at 180 degrees only soundness and extent are
    // checked.
    for (auto [angle, volume] : {std::pair(90.0f, 7.51742), {180.0f, 0.0}}) {
        arch.ArchAngle.Set(angle);
        const BodyModel& model = GetModel(arch.Common);
        GeometryCheck::ExpectSound(model);
        ExpectExtent(arch, {-3.5f, 0, -0.5f}, {0, 5.5f, 0.5f});
        if (volume > 0) {
            EXPECT_NEAR(GeometryCheck::GetVolume(model), volume, 1e-3);
        }
    }
    arch.ArchAngle.Set(4);
    EXPECT_EQ(GetModel(arch.Common).GetPolygonCount(), 12u);
}

TEST_F(MoreKindsTest, CylinderHullsTurnBothWays) {
    auto& hull = Add<CylinderHull>();
    // Ten sections of 9 degrees between the radii 1.75 and 2.25 at height 2: 10 x sin 9° x (5.0625
    // - 3.0625) = 3.12869.
    ExpectSolid(hull, 3.12869);
    ExpectExtent(hull, {0, 0, 0}, {2.25f, 2, 2.25f});
    hull.Rotation.Set(-90);
    // The same positive volume for the other direction shows that the faces still point outwards.
    ExpectSolid(hull, 3.12869);
    ExpectExtent(hull, {0, 0, -2.25f}, {2.25f, 2, 0});
    hull.EndHeight.Set(0.5f);
    hull.EndThickness.Set(0.1f);
    GeometryCheck::ExpectSound(GetModel(hull.Common));
    hull.Sections.Set(-1);
    // A negative number of sections leaves an empty body.
    EXPECT_EQ(GetModel(hull.Common).GetPolygonCount(), 0u);
}

TEST_F(MoreKindsTest, SphereHullsAreShells) {
    auto& hull = Add<SphereHull>();
    ExpectSolid(hull, 0.00778);
    hull.Rotation.Set(-90);
    ExpectSolid(hull, 0.00778);
    // At -90 degrees this hull lies at positive z, whereas the cylinder's hull lies at negative z
    // for the same angle.
    ExpectExtent(hull, {0, 0, 0}, {1, 1, 1});
    hull.HeightRotationOffset.Set(30);
    hull.HeightRotation.Set(60);
    // Leaving out the first 30 degrees takes away about 1 - cos 30° = 0.13 of the shell, which
    // fits angles counted from the pole.
    ExpectSolid(hull, 0.00675);
    hull.Rotation.Set(360);
    // The sections grow from 6 to 24 degrees, and sin 24° / sin 6° = 3.89 times 0.00675 is about
    // 0.02626.
    ExpectSolid(hull, 0.026255); // 15 sections of 24 degrees in place of 6
    hull.HeightRotationOffset.Set(0);
    hull.HeightRotation.Set(1000);
    // 16 sections of 22.5 degrees put vertices on the axes, which 15 of 24 would partly miss. Only
    // then does the extent reach -1 and 1 everywhere. The height rotation of 1000 has to be
    // limited to get there.
    hull.RotationSections.Set(16);
    hull.HeightRotationSections.Set(16);
    ExpectExtent(hull, {-1, -1, -1}, {1, 1, 1});
}

TEST_F(MoreKindsTest, SpeakersAreClosedByTheirFront) {
    auto& speaker = Add<Speaker>();
    ExpectSolid(speaker, 0.304304);
    EXPECT_EQ(GetModel(speaker.Front).GetPolygonCount(), 2u);
    // The cabinet is sound by itself, but only together with the front is it closed.
    GeometryCheck::ExpectSound(GetModel(speaker.Cabinet));
}

TEST_F(MoreKindsTest, ProsceniumsHaveAFloorAndASheetOfWall) {
    auto& stage = Add<Proscenium>();
    ExpectExtent(stage, {-10, 0, -22}, {10, 8, 4});
    const BodyModel &floor = GetModel(stage.Floor), &walls = GetModel(stage.Walls);
    double area = 0;
    for (uint32_t i = 0; i < floor.Positions.GetCount(); i += 3) {
        const Vector3f* corner = &floor.Positions[i];
        // Half the y of the cross product is the area seen from above, and it is positive only for
        // triangles that face up. The floor covers 488 of the 20 x 26 = 520 that the whole extent
        // spans.
        area += Cross(corner[1] - corner[0], corner[2] - corner[0]).y / 2;
    }
    EXPECT_NEAR(area, 488, 1e-3);
    EXPECT_EQ(floor.EdgeList.GetCount(), 2 * 10u);
    GeometryCheck::ExpectSound(walls);
    // Seen from a point in the opening, the reveals face it; the sheet faces the stage.
    const Vector3f eye{0, 3, -1};
    for (uint32_t i = 0; i < walls.Positions.GetCount(); ++i) {
        const Vector3f& normal = walls.Normals[i];
        // These normals belong to the sheet, which faces away from the eye and would fail the
        // check below.
        if (normal.z < -0.5f) continue;
        EXPECT_GT(Dot(normal, eye - walls.Positions[i]), 0);
    }
}

TEST_F(MoreKindsTest, FlatScreensKeepTheRatioOfTheirPicture) {
    auto& screen = Add<FlatScreen>();
    ExpectExtent(screen, {-0.22304f, -0.17478f, -0.03f}, {0.22304f, 0.17478f, 0.01f});
    for (const WizardPart* part : screen.GetParts()) GeometryCheck::ExpectClosed(*part->Body->GetModel());
    screen.AspectRatio.Set(FlatScreen::Aspect16x9);
    screen.DisplaySize.Set(1);
    // The factors are rounded: 0.872 / 0.49 is 1.7796 and not quite 16 / 9. The comparison is
    // exact, so finer factors would break it.
    EXPECT_EQ(screen.GetPictureSize(), Vector2f(0.872f, 0.49f));
    // A picture as large as the screen starts in its lower left corner.
    Base::Material material(project.get());
    material.Width.Load(0.872f);
    material.Height.Load(0.49f);
    // The mapping takes the unit square to the picture, whose middle is the origin. Its corners
    // therefore lie at half the size, 0.436 and 0.245.
    const Matrix4f mapping = screen.GetDefaultMaterialMapping(material);
    EXPECT_LT((Vector3f::TransformBy({0, 0, 0}, mapping) - Vector3f(-0.436f, -0.245f, 0)).GetLength(), 1e-5f);
    EXPECT_LT((Vector3f::TransformBy({1, 1, 0}, mapping) - Vector3f(0.436f, 0.245f, 0)).GetLength(), 1e-5f);
}

TEST_F(MoreKindsTest, PanelsHaveFramesAndRibs) {
    auto& panel = Add<Panel>();
    ExpectExtent(panel, {-0.2f, -0.2f, -0.04f}, {0.2f, 0.2f, 0.042f});
    auto expectCabinet = [&](double volume) {
        GeometryCheck::ExpectSound(GetModel(panel.Cabinet));
        EXPECT_NEAR(GeometryCheck::GetVolume(GetModel(panel.Cabinet)), volume, 1e-6);
    };
    expectCabinet(0.4 * 0.4 * 0.08);
    panel.FrameWidth.Set(0.02f);
    // A frame width alone leaves two uprights of full height and nothing between them.
    expectCabinet(2 * 0.02 * 0.4 * 0.08);
    panel.FrameHeight.Set(0.02f);
    panel.RibWidth.Set(0.04f);
    panel.RibHeight.Set(0.01f);
    // No overlap counts twice: the rails span 0.4 - 2 x 0.02 = 0.36 between the uprights, the
    // upright rib is 0.36 high, and the level rib loses the 0.04 of that rib and spans 0.32.
    expectCabinet((2 * 0.02 * 0.4 + 2 * 0.02 * 0.36 + 0.04 * 0.36 + 0.01 * 0.32) * 0.08);
}

// --- panels' pixels ---

TEST_F(MoreKindsTest, PanelsCountTheirPixels) {
    auto& panel = Add<Panel>();
    EXPECT_EQ(panel.GetGrid().columns, 36);
    // 0.10125 is 0.45 x 0.225, the lit share of a cell. The light comes from this part alone, so
    // it must be brighter by that factor.
    EXPECT_NEAR(panel.GetPixels().luminance, 5000 / 0.10125, 1);
    EXPECT_FALSE(panel.GetPixels().strips);
    auto& same = Add<Panel>();
    EXPECT_EQ(same.GetPixels().mask, panel.GetPixels().mask);
    same.Intensity.Set(0.5f);
    EXPECT_NEAR(same.GetPixels().luminance, 2500 / 0.10125, 1);
    panel.Width.Set(0.08f);
    panel.PixelPitch.Set(0.004f);
    // Cutting the float quotient of 0.08 and 0.004 would lose a column, so the count has to allow
    // for rounding.
    EXPECT_EQ(panel.GetGrid().columns, 20) << "the quotient is 19.999998";
    panel.PixelStripGapWidth.Set(0.001f);
    EXPECT_TRUE(panel.GetPixels().strips);
    EXPECT_NEAR(panel.GetPixels().cell.x, 0.004f, 1e-6f);
    panel.PixelPitch.Set(0);
    // A pitch of zero gives an empty grid and an empty cell instead of a division by zero.
    EXPECT_EQ(panel.GetGrid().rows, 0);
    EXPECT_EQ(panel.GetPixels().cell, Vector2f());
}

TEST(PanelMasksTest, LightTheMiddleAndDarkenTheGaps) {
    PanelMasks masks;
    auto describe = [](const Core::Imaging::Image& image) {
        std::vector<int> columns, rows;
        for (int i = 0; i < PanelMasks::Resolution; ++i) {
            if (image.GetRow(64)[i] == Color::White()) columns.push_back(i);
            if (image.GetRow(uint32_t(i))[64] == Color::White()) rows.push_back(i);
        }
        // Last minus first plus one equals the number of columns only if the lit stretch has no
        // holes, as in 93 - 34 + 1 = 60. At least one white pixel is needed in both directions, as
        // front and back need a filled vector.
        return std::array{columns.front(), columns.back(), int(columns.size()), rows.front(), rows.back()};
    };
    Ref<Core::Imaging::Image> pixel = masks.Get(PanelMasks::Kinds::Pixel, 0.45f, 0.225f);
    EXPECT_EQ(describe(*pixel), (std::array{34, 93, 60, 49, 78}));
    // The identifier is fixed for a kind and its sizes, so a change in how it is derived shows
    // here.
    EXPECT_EQ(pixel->GetIdentifier().ToString(), u"ef0ca13f-7b05-5063-9202-d1534d16afe7");
    // Equal arguments give the same image object, not an equal copy.
    EXPECT_EQ(masks.Get(PanelMasks::Kinds::Pixel, 0.45f, 0.225f), pixel);
    // Sizes above 1 light the whole image and nothing beyond it.
    EXPECT_EQ(describe(*masks.Get(PanelMasks::Kinds::Pixel, 3, 3)), (std::array{0, 127, 128, 0, 127}));
    EXPECT_EQ(describe(*masks.Get(PanelMasks::Kinds::StripGaps, 0.1f, 0)), (std::array{7, 121, 115, 0, 127}));
    EXPECT_FALSE(masks.Get(PanelMasks::Kinds::Pixel, NAN, 1));
}

// --- storage ---

TEST_F(MoreKindsTest, ReadsRecords) {
    const uint32_t red = 0xFF0000FF, other = 0xFF030201;
    const bool noMaterial = false;

    auto speaker = ReadRecord<Speaker>(project.get(), 240000017, Record(Head(), 1.f, 2.f, 3.f, 4.f, red, other));
    EXPECT_EQ(Vector3f(speaker->FrontWidth, speaker->BackWidth, speaker->Height), Vector3f(1, 2, 3));
    EXPECT_EQ(GetColor(speaker->Cabinet), Color(255, 0, 0));
    EXPECT_EQ(GetColor(speaker->Front), Color(1, 2, 3));

    Record screenHead(Head(), 1.f, 2, 3.f, 4.f, 0xFF646464);
    auto screen = ReadRecord<FlatScreen>(project.get(), 230000002, Record(screenHead, noMaterial));
    EXPECT_EQ(screen->AspectRatio, 2);
    EXPECT_EQ(Vector3f(screen->Thickness, screen->DisplaySize, screen->BorderWidth), Vector3f(1, 3, 4));
    // Without a stored weight the screen has 3; the next version reads it from behind the colour.
    EXPECT_EQ(screen->Weight, 3);
    screen = ReadRecord<FlatScreen>(project.get(), 230000003, Record(screenHead, 5.f, noMaterial));
    EXPECT_EQ(screen->Weight, 5);

    const Record newHead(Record::Object(), true, Matrix4f(), Matrix4f(), Matrix4f());
    // 16 is the length of the outline in bytes: two points of two floats each. The thickness
    // follows right after it.
    Record outline(newHead, uint32_t(16), 1.f, 2.f, 3.f, 4.f, 5.f, noMaterial, noMaterial, noMaterial);
    auto polygon = ReadRecord<Polygon>(project.get(), 2021000011, outline);
    ASSERT_EQ(polygon->Outline.Get().GetCount(), 2u);
    EXPECT_EQ(polygon->Outline.Get()[1], Vector2f(3, 4));
    EXPECT_EQ(polygon->Thickness, 5);
    // 7 bytes are no whole number of points, so nothing is read.
    EXPECT_FALSE(ReadRecord<Polygon>(project.get(), 2021000011, Record(newHead, uint32_t(7), 1.f, 2.f, 3.f)));
    // One version earlier a polygon can't be written, and the record stays empty.
    EXPECT_TRUE(WriteRecord(*polygon, 2021000010).bytes.empty());

    const Record library(Types::Uuid(), 1, 2, 3);
    const Record names("", "");
    // This version has neither the editable flag nor frames and ribs, so the frame width stays 0
    // and the last of ten numbers is the rating.
    auto panel = ReadRecord<Panel>(
        project.get(), 220000001,
        Record(Head(), library, names, 1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f, 8.f, 9.f, 10.f, noMaterial));
    EXPECT_EQ(Vector3f(panel->Width, panel->Height, panel->Depth), Vector3f(1, 2, 3));
    EXPECT_EQ(Vector3f(panel->PixelPitch, panel->PixelWidth, panel->PixelHeight), Vector3f(4, 5, 6));
    EXPECT_EQ(panel->Rating, 10);
    EXPECT_EQ(panel->FrameWidth, 0);
    EXPECT_EQ(panel->library.revision, 1u);
    // The six new numbers stand among the old ones and not behind them: the frame width now comes
    // second, where the height used to be.
    panel = ReadRecord<Panel>(project.get(), 220000002,
                              Record(Head(), true, library, names, 1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f, 8.f, 9.f, 10.f,
                                     11.f, 12.f, 13.f, 14.f, 15.f, 16.f, noMaterial));
    EXPECT_TRUE(panel->editable);
    EXPECT_EQ(Vector3f(panel->FrameWidth, panel->RibHeight, panel->PixelStripGapHeight), Vector3f(2, 6, 12));
    EXPECT_EQ(Vector3f(panel->Luminance, panel->Weight, panel->Rating), Vector3f(13, 15, 16));
    auto copy = panel->Clone(project.get());
    EXPECT_TRUE(static_cast<Panel&>(*copy).editable);
    EXPECT_EQ(static_cast<Panel&>(*copy).Rating, 16);
}

} // namespace
} // namespace Model::Wizards
