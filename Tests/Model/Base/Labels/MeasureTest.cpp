/*
 * Checks the measuring labels of a project: the texts and extents they give, the records they are
 * stored in, and how their handles are deleted. The fixture builds a measure from a list of
 * points, and its label texts are compared as one string. The older records are put together field
 * by field, so that reading is checked apart from writing. The deletion test puts its measure into
 * the project, because selection and undo work from there.
 */
#include "Model/Base/Labels/Measure.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Selection.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;
using Kinds = Measure::Types;

class MeasureTest : public testing::Test {
  protected:
    /// With its handles at these places and a label for each segment.
    std::unique_ptr<Measure> Make(Kinds type, std::initializer_list<Vector3f> places) {
        auto measure = std::make_unique<Measure>(project.get(), type);
        size_t i = 0;
        for (const Vector3f& place : places) {
            // A new measure has handles already, so the places fill those first. Each handle added
            // past them brings one label, which keeps the labels one fewer than the handles: three
            // places of a distance give two.
            if (i == measure->Handles.GetCount()) {
                measure->Handles.Add(std::make_unique<MeasureHandle>(measure.get()));
                measure->UnitAnnotations.Add(std::make_unique<MeasureAnnotation>(measure.get()));
            }
            measure->Handles[i++]->Transformation.Load(Matrix4f::Translation(place));
        }
        return measure;
    }
    // Ends every text with a bar, so that an empty label still shows in the result.
    static std::string GetTexts(const Measure& measure) {
        std::string texts;
        for (const MeasureAnnotation* label : measure.UnitAnnotations) texts += label->GetText().ToNative() + "|";
        return texts;
    }

    // Measures take a plain pointer to it, so it must outlive them; a test's locals are gone
    // before the fixture's members.
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(MeasureTest, LabelsSayWhatWasMeasured) {
    auto distance = Make(Kinds::Distance, {{0, 0, 0}, {3, 0, 0}, {3, 4, 0}});
    EXPECT_EQ(GetTexts(*distance), "3m|4m|");
    // Cumulative labels count from the first handle: 3 m, then 3 + 4 = 7 m. The braces in the unit
    // must come out as they are and not be filled in.
    distance->Cumulative.Load(true);
    distance->Unit.Load(u"{1}"_s);
    EXPECT_EQ(GetTexts(*distance), "{1} 3m|{1} 7m|");
    distance->UnitAnnotations.Add(std::make_unique<MeasureAnnotation>(distance.get()));
    EXPECT_EQ(GetTexts(*distance), "{1} 3m|{1} 7m||") << "no such segment";

    // The vertex is the measure's own position, here the origin, so arms along x and z make 90°.
    // Moving the measure leaves the handles in place: at (2, 0, 0) the vertex meets the first one,
    // and an arm of no length has to give 0°.
    auto angle = Make(Kinds::Angle, {{2, 0, 0}, {0, 0, 3}});
    EXPECT_EQ(GetTexts(*angle), "90°|");
    angle->Transformation.Load(Matrix4f::Translation(2, 0, 0));
    EXPECT_EQ(GetTexts(*angle), "0°|") << "a handle on the vertex";

    auto cable = Make(Kinds::Cable, {{0, 0, 0}, {7.2f, 0, 0}});
    // 7.2 m and 0.5 m extra make 7.7 m, which the label rounds to 8 m. A rounding of 0, set
    // further down, leaves the 7.7.
    cable->CableExtra.Load(0.5f);
    cable->CableType.Load(u"DMX"_s);
    EXPECT_EQ(GetTexts(*cable), "DMX, 8m|");
    cable->Unit.Load(u"A1"_s);
    EXPECT_EQ(GetTexts(*cable), "A1, DMX, 8m|");
    cable->ShowCableType.Load(false);
    EXPECT_EQ(GetTexts(*cable), "A1, 8m|");
    cable->CableRounding.Load(0);
    EXPECT_FLOAT_EQ(cable->GetCableLength(), 7.7f);

    auto feet = Make(Kinds::Cable, {{0, 0, 0}, {10 * 0.3048f, 0, 0}});
    // Ten feet in steps of one foot are whole steps already, so the length must stay as it is; a
    // float error in the division must not add a step.
    feet->CableRounding.Load(0.3048f);
    EXPECT_FLOAT_EQ(feet->GetCableLength(), 3.048f);
}

TEST_F(MeasureTest, ExtentsHoldTheMarks) {
    struct Case {
        Kinds type;
        Vector3f minimum, maximum; ///< of the first handle with its mark of 0.1 m
    };
    project->PlotStyles.Add(std::make_unique<Plots::PlotStyle>(project.get()));
    ExtentView marks{.style = project->PlotStyles[0]}, places = marks;
    places.plotAdjustments = true;
    // The handle is at (2, 0, 0) in each sample. With the other handle at (5, 0, 0) its mark
    // reaches along x to 2.1 and 0.05 to either side. In an angle the mark turns towards the other
    // arm, up to 0.1 in z. A line has no mark, so its box is a point.
    for (const Case& sample : {Case{Kinds::Distance, {2, -0.05f, -0.05f}, {2.1f, 0.05f, 0.05f}},
                               {Kinds::Angle, {1.9f, -0.05f, 0}, {2, 0.05f, 0.1f}},
                               {Kinds::Ruler, {2, -0.05f, -0.05f}, {2.1f, 0.05f, 0.05f}},
                               {Kinds::Line, {2, 0, 0}, {2, 0, 0}}}) {
        auto measure =
            Make(sample.type, {{2, 0, 0}, sample.type == Kinds::Angle ? Vector3f{0, 0, 3} : Vector3f{5, 0, 0}});
        BoundingBox extent = measure->Handles[0]->GetExtent(marks);
        EXPECT_EQ(Vector3f::Compare(extent.minimum, sample.minimum, 1e-5f), 0) << int(sample.type);
        EXPECT_EQ(Vector3f::Compare(extent.maximum, sample.maximum, 1e-5f), 0) << int(sample.type);
        EXPECT_EQ(measure->Handles[0]->GetExtent(places).maximum, Vector3f(2, 0, 0)) << int(sample.type);
    }
    EXPECT_EQ(Make(Kinds::Angle, {{2, 0, 0}, {0, 0, 3}})->GetExtent(marks).minimum, Vector3f()) << "its vertex";
}

TEST_F(MeasureTest, LabelsSitOnTheirSegments) {
    auto measure = Make(Kinds::Distance, {{0, 0, 0}, {2, 0, 0}, {6, 0, 0}});
    // The label belongs to the segment from x = 2 to x = 6, so its centre stays at 4 wherever the
    // measure itself is.
    measure->Transformation.Load(Matrix4f::Translation(9, 9, 9));
    BoundingBox extent = measure->UnitAnnotations[1]->GetExtent({.view = PlotView::Top, .space = ModelSpace::Plot});
    ASSERT_TRUE(extent.valid);
    EXPECT_NEAR(extent.GetCentre().x, 4, 1e-4);
    EXPECT_NEAR(extent.GetSize().GetLength(), 0.086, 1e-4) << "one line of text";
}

TEST_F(MeasureTest, EachVersionHasItsRecord) {
    const Matrix4f identity, start = Matrix4f::Translation(1, 0, 0), far = Matrix4f::Translation(200000, 0, 0);
    const Record oldLabel(true, identity, identity, identity), label(true, 0u, identity, identity, identity);
    auto ruler =
        ReadRecord<Measure>(project.get(), 2021000013, Record(50, Record::Object(), start, far, 2u, 12u, oldLabel));
    ASSERT_TRUE(ruler);
    EXPECT_EQ(ruler->type, Kinds::Ruler);
    EXPECT_EQ(ruler->Handles[0]->GetPosition(), Vector3f(1, 0, 0));
    // The second handle was stored 200000 away, which is too far to keep, so it lands on the
    // origin.
    EXPECT_EQ(ruler->Handles[1]->GetPosition(), Vector3f()) << "out of this world";
    EXPECT_EQ(ruler->Precision.Get(), Object::LengthRounding::Coarse);
    EXPECT_EQ(ruler->LineStyle.Get(), Measure::LineStyles::LongDashes);
    EXPECT_EQ(ruler->SegmentLength, 1);

    // The 3 counts the transformations after it, one for each handle. The 2 near the end counts
    // the segment labels; the two labels added below follow those and are not in UnitAnnotations.
    Record record(60, Record::Object(), 3u, start, identity, start, 0u, 3u, 10u, true, 2.f, 3u, "DMX", 0.5f, 5.f, "In",
                  "Out", false, 2u, label, label);
    record.Add(label).Add(label);
    auto cable = ReadRecord<Measure>(project.get(), 2022000014, record);
    ASSERT_TRUE(cable);
    EXPECT_EQ(cable->Handles.GetCount(), 3u);
    EXPECT_EQ(cable->UnitAnnotations.GetCount(), 2u);
    EXPECT_EQ(cable->LengthUnit.Get(), Object::LengthUnit::Feet);
    EXPECT_EQ(cable->Alignment.Get(), Measure::Alignments::Right);
    EXPECT_EQ(cable->CableRounding, 5);
    EXPECT_TRUE(cable->EndAnnotation->GetText() == u"Out");
    EXPECT_FALSE(cable->ShowCableType);
    ExpectStable(*cable, {2022000013, 2022000014, 2022000019});
    auto copy = cable->Clone(project.get());
    EXPECT_EQ(static_cast<Measure&>(*copy).Handles[2]->GetPosition(), Vector3f(1, 0, 0));
    EXPECT_EQ(GetTexts(static_cast<Measure&>(*copy)), GetTexts(*cable));

    auto distance = Make(Kinds::Distance, {{1, 0, 0}, {2, 0, 0}});
    ExpectStable(*distance, {230000013, 2020000003, 2021000013, 2021000014, 2021000016, 2022000002, 2022000010,
                             2022000012, 2022000014});
    auto tree = PassThroughTree(*distance);
    ASSERT_TRUE(tree);
    EXPECT_EQ(GetTexts(*tree), "1m|");

    struct Case {
        std::unique_ptr<Measure> measure;
        uint32_t since;
    };
    // Pairs each measure with the first version that can hold it; for the version before, nothing
    // may be written. A distance with two handles passes at 230000013 above, so it is the third
    // handle that needs 2022000014.
    Case cases[] = {{Make(Kinds::Distance, {{}, {}, {}}), 2022000014},
                    {Make(Kinds::Line, {}), 2021000013},
                    {Make(Kinds::Ruler, {}), 2021000014},
                    {Make(Kinds::Cable, {}), 2022000012}};
    for (const Case& each : cases) {
        EXPECT_TRUE(WriteRecord(*each.measure, each.since - 1).bytes.empty()) << each.since;
        EXPECT_FALSE(WriteRecord(*each.measure, each.since).bytes.empty()) << each.since;
    }
}

TEST_F(MeasureTest, SelectedHandlesCanBeDeleted) {
    project->Layers.Add(std::make_unique<Layer>(project.get()));
    project->Objects.Add(Make(Kinds::Distance, {{0, 0, 0}, {1, 0, 0}, {3, 0, 0}, {7, 0, 0}}));
    auto& measure = static_cast<Measure&>(*project->Objects[0]);
    measure.Layer.Set(project->Layers[0]);
    EXPECT_EQ(measure.Handles[3]->Layer.Get(), project->Layers[0]);

    auto deleteHandles = [&](std::initializer_list<int> selected) {
        // Without this, handles still selected from a refused deletion would go along with the
        // next one.
        Selection::Clear(*project);
        for (int i : selected) measure.Handles[i]->SetSelected(true);
        Selection::DeleteSelected(*project);
    };
    deleteHandles({0, 1, 2});
    EXPECT_EQ(GetTexts(measure), "1m|2m|4m|") << "one would be left";
    // Handles 1 and 3 stay, at x = 1 and x = 7, and the one label left says 7 - 1 = 6 m. A single
    // undo step brings back both handles with their labels.
    deleteHandles({0, 2});
    EXPECT_EQ(GetTexts(measure), "6m|");
    project->GetUndo().Undo();
    EXPECT_EQ(GetTexts(measure), "1m|2m|4m|");
}

} // namespace
} // namespace Model::Base
