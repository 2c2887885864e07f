/*
 * Checks the label that belongs to an object: it takes over layer and transformation from its
 * owner, also across undo and removal, and has an offset of its own in plots only. Matrices apply
 * from left to right, so the label's plot transformation comes first and the owner's follows.
 * Sizes are measured with made-up metrics, which makes the expected extents simple numbers that
 * don't depend on a font.
 */
#include "Model/Base/Labels/Annotation.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Plots/PlotStyle.h"

#include <gtest/gtest.h>

#include <numbers>

namespace Model::Base {
namespace {

using namespace Core;
using Types::String;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector2f;
using Types::Composite::Vector3f;

// Takes every character to be half as wide as the text is high, so "12" is 1 wide and "1234" is 2.
class HalfWidthMetrics final : public TextMetrics {
  public:
    float MeasureWidth(const String& text) const override { return 0.5f * float(text.GetLength()); }
};

void ExpectNear(const Matrix4f& actual, const Matrix4f& expected, const char* what) {
    // Turning and multiplying leave small rounding errors, so the elements are compared with a
    // tolerance.
    for (size_t i = 0; i < 16; ++i) EXPECT_NEAR(actual[i], expected[i], 1e-5f) << what << " element " << i;
}

// The project owns the group, and the group owns its label. Both plain pointers are taken before
// the group is moved into the project and stay valid because the object itself doesn't move.
class AnnotationTest : public testing::Test {
  protected:
    void SetUp() override {
        auto group = std::make_unique<Group>(project.get());
        owner = group.get();
        label = group->GetLabel();
        project->Objects.Insert(std::move(group));
    }

    std::unique_ptr<Project> project = Project::Create();
    Group* owner;
    Annotation* label;
};

TEST_F(AnnotationTest, FollowsItsOwner) {
    project->Layers.Insert(std::make_unique<Layer>(project.get()));
    owner->Layer.Set(project->Layers[0]);
    owner->Transformation.Set(Matrix4f::Translation(1, 2, 3));
    EXPECT_EQ(label->Layer.Get(), project->Layers[0]);
    EXPECT_EQ(label->Transformation.Get(), Matrix4f::Translation(1, 2, 3));
    // Takes back only the last step, the transformation. The label must follow an undo just as it
    // follows a direct change.
    project->GetUndo().Undo();
    EXPECT_EQ(label->Transformation.Get(), Matrix4f());

    project->Objects.Remove(owner);
    // Removing the owner cuts the link, but the group and its label stay alive for the undo, which
    // is why the label can still be asked.
    EXPECT_FALSE(label->AnnotatedObject);
    project->GetUndo().Undo();
    EXPECT_EQ(label->AnnotatedObject.Get(), owner);
    // The restored link must also work for new changes, not merely name the owner again.
    owner->Transformation.Set(Matrix4f::Translation(4, 0, 0));
    EXPECT_EQ(label->Transformation.Get(), owner->Transformation.Get());
}

TEST_F(AnnotationTest, TurnsEvenlyWithItsOwner) {
    // 24 steps of 15 degrees make a full turn. Angles beyond 90 and 180 degrees are included, as a
    // rotation drawn from a matrix easily flips or jumps there.
    for (int step = 0; step < 24; ++step) {
        float angle = float(step) * std::numbers::pi_v<float> / 12;
        // Every plot looks along one axis, and only a turn about that axis shows in it: y from the
        // top, z from the front, x in the section.
        for (auto [view, turn] : {std::pair{PlotView::Top, &Matrix4f::RotationY},
                                  {PlotView::Front, &Matrix4f::RotationZ},
                                  {PlotView::Section, &Matrix4f::RotationX}}) {
            owner->Transformation.Set(turn(angle));
            ExpectNear(label->GetRotation(view), turn(angle), "turned label");
        }
    }
    // The owner is still turned by 345 degrees from the last step, so the identity here isn't just
    // its starting state.
    ExpectNear(label->GetRotation(PlotView::Free), {}, "in no plot view");
}

TEST_F(AnnotationTest, PlotEditsMoveWhatThePlotShows) {
    Matrix4f turn = Matrix4f::RotationY(0.5f);
    owner->Transformation.Set(turn * Matrix4f::Translation(5, 0, 2));
    label->PlotTopTransformation.Set(Matrix4f::Translation(1, 0, 0));
    Matrix4f shown = Matrix4f::Translation(1, 0, 0) * turn * Matrix4f::Translation(5, 0, 2);
    Matrix4f edit = Matrix4f::RotationY(1) * Matrix4f::Translation(0, 0, 3);
    label->Transform(Placement::PlotTop, edit, TransformMode::AboutOrigin, true);
    // The edit applies to what is seen, after the owner's transformation, but is stored before it.
    // The label therefore has to convert it so that the whole product comes out as shown * edit.
    ExpectNear(label->PlotTopTransformation.Get() * turn * Matrix4f::Translation(5, 0, 2), shown * edit, "edited");

    owner->PlotTopTransformation.Set(Matrix4f::RotationY(1) * Matrix4f::Translation(7, 0, 0));
    label->ResetPlotTransformation(Placement::PlotTop, true);
    // The reset takes over the owner's plot shift of 7 but not its plot turn of 1. With the
    // owner's own shift of (5, 0, 2) added, the label stands at (12, 0, 2).
    ExpectNear(label->PlotTopTransformation.Get() * turn, turn * Matrix4f::Translation(7, 0, 0),
               "upright where the owner is");
    label->Transform(Placement::Scene, edit, TransformMode::AboutOrigin, true);
    // In the scene the label has no offset of its own, so the edit leaves no trace.
    EXPECT_EQ(label->Transformation.Get(), owner->Transformation.Get());
}

// A text of 1 at size 0.1 in margins of 0.23 and 0.11 on both sides: 0.146 by 0.122.
TEST_F(AnnotationTest, HasAnExtentOnPlotsOnly) {
    HalfWidthMetrics metrics;
    Plots::PlotStyle style(project.get());
    style.TextSize.Set(0.1f);
    owner->Unit.Set(u"12"_s);
    owner->Transformation.Set(Matrix4f::Translation(1, 2, 3));
    ExtentView view{PlotView::Top, {}, ModelSpace::Plot, true, &style, &metrics};
    // Half of each size, with 0 along the direction of view. In the section the text runs along z,
    // so the width is found there.
    for (auto [plot, half] : {std::pair{PlotView::Top, Vector3f{0.073f, 0, 0.061f}},
                              {PlotView::Front, Vector3f{0.073f, 0.061f, 0}},
                              {PlotView::Section, Vector3f{0, 0.061f, 0.073f}}}) {
        view.view = plot;
        BoundingBox extent = label->GetExtent(view);
        ASSERT_TRUE(extent.valid);
        EXPECT_EQ(Vector3f::Compare(extent.minimum, Vector3f{1, 2, 3} - half, 1e-5f), 0) << int(plot);
        EXPECT_EQ(Vector3f::Compare(extent.maximum, Vector3f{1, 2, 3} + half, 1e-5f), 0) << int(plot);
    }

    // Asks anew with the current view. Below, one condition at a time is broken and then restored,
    // as otherwise a later false would prove nothing.
    auto isShown = [&] { return label->GetExtent(view).valid; };
    view.space = ModelSpace::Live;
    EXPECT_FALSE(isShown());
    view.space = ModelSpace::Plot;
    style.ObjectAnnotations.Set(false);
    EXPECT_FALSE(isShown());
    // Without a style there is nothing that could switch labels off, so the label shows again
    // although the style used before still says no.
    view.style = nullptr;
    EXPECT_TRUE(isShown());
    label->Visible.Set(false);
    EXPECT_FALSE(isShown());
    label->Visible.Set(true);
    // An empty text leaves nothing to frame, even with the label visible.
    owner->Unit.Set(String::Empty());
    EXPECT_FALSE(isShown());
}

TEST_F(AnnotationTest, MeasuresFrames) {
    HalfWidthMetrics metrics;
    // An empty tag still gets a frame, 0.8 times as wide as high. The height is the text size plus
    // 0.11 above and below.
    EXPECT_EQ(label->MeasureTagText(String::Empty(), &metrics, 1), (Vector2f{0.8f * 1.22f, 1.22f}));
    // The text is 2 wide, and 0.6 of the height is added for the ends: 2.732.
    EXPECT_FLOAT_EQ(label->MeasureTagText(u"1234"_s, &metrics, 1).x, 0.6f * 1.22f + 2);
    // The diameter is the larger of text width and height plus 0.23 on both sides, times the size.
    // For "1" the height of 1 decides, giving 1.46, and for "1234" the width of 2 does, giving
    // 2.46.
    EXPECT_FLOAT_EQ(label->MeasureCircleText(u"1"_s, &metrics, 2).x, 2 * 1.46f);
    EXPECT_FLOAT_EQ(label->MeasureCircleText(u"1234"_s, &metrics, 2).y, 2 * 2.46f);
}

} // namespace
} // namespace Model::Base
