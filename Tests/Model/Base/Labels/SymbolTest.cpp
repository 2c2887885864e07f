/*
 * Checks the symbols placed in a project: the texts that tell their position and unit, their
 * extent in each plot view, and what is left of them after writing and reading. The fixture's
 * symbol starts without a drawing, and the tests that need one give it a line from (0, 0) to (1,
 * 2). Values are mostly put in with Load before the symbol is asked for its results.
 */
#include "Model/Base/Labels/Symbol.h"

#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;
using Styles = Symbol::CoordinateStyles;

class SymbolTest : public testing::Test {
  protected:
    static std::unique_ptr<PlotSymbol> MakeDrawing(Project* project) {
        auto drawing = std::make_unique<PlotSymbol>(project, 7);
        PlotSymbol::Shape line{PlotSymbol::Shape::Types::Polyline, {}};
        line.Vectors.Append({0, 0});
        line.Vectors.Append({1, 2});
        drawing->SetShapes({line});
        return drawing;
    }

    std::unique_ptr<Project> project = Project::Create();
    Symbol symbol{project.get()};
};

TEST_F(SymbolTest, TellsWhereItStands) {
    symbol.Transformation.Load(Matrix4f::Translation(1.5f, 0, -2));
    symbol.CoordinatePrecision.Load(Object::LengthRounding::None);
    symbol.CoordinateUnit.Load(Object::LengthUnit::Metres);
    // The stage styles put the direction into words and drop the sign: z = -2 is 2 m upstage.
    // Stage left and house right are the same side, so x = 1.5 is SL in one style and HR in the
    // other.
    const std::pair<Styles, const char16_t*> cases[] = {{Styles::XYZ, u"X 1.5m Y 0m Z-2m"},
                                                        {Styles::XZ, u"X 1.5m Z-2m"},
                                                        {Styles::Stage, u"SL 1.5m US 2m"},
                                                        {Styles::House, u"HR 1.5m US 2m"}};
    for (const auto& [style, text] : cases) {
        symbol.CoordinateStyle.Load(style);
        EXPECT_TRUE(symbol.GetCoordinateText() == text) << symbol.GetCoordinateText().ToNative();
    }
}

TEST_F(SymbolTest, LabelsTellTheUnitWhateverTheDrawingIsFor) {
    symbol.Unit.Load(u"U"_s);
    symbol.Annotation.Load(u"T"_s);
    symbol.PlotSymbol.Set(MakeDrawing(project.get()), false);
    // This setting belongs to the drawing and must not change the label, which joins the symbol's
    // own unit and annotation.
    symbol.PlotSymbol->FixtureShowInstrumentNumber.Load(true);
    // The coordinate is null, not just empty, until it is switched on.
    EXPECT_TRUE(symbol.UnitAnnotation->GetLabelLines().coordinate.IsNull());
    symbol.ShowCoordinate.Load(true);
    EXPECT_TRUE(symbol.UnitAnnotation->GetLabelLines().text == u"U, T");
    EXPECT_FALSE(symbol.UnitAnnotation->GetLabelLines().coordinate.IsEmpty());
}

TEST_F(SymbolTest, StandsUprightInEveryPlot) {
    // Without a drawing there is nothing to enclose, so the box is invalid and not a point at the
    // position.
    EXPECT_FALSE(symbol.GetExtent({}).valid);
    symbol.PlotSymbol.Set(MakeDrawing(project.get()), false);
    symbol.PlotSymbolScale.Load(2);
    // The rotation must have no effect. At scale 2 the far corner (1, 2) lies 2 across and 4 up on
    // the page, counted from x = 10: up is -z in the top view, which gives (12, 0, -4), and +y in
    // the other two.
    symbol.Transformation.Load(Matrix4f::RotationY(1) * Matrix4f::Translation(10, 0, 0));
    // The drawing goes from (0, 0) to (1, 2), upwards on the page. The section is seen from the left, with +z on the
    // right.
    const std::pair<PlotView, Vector3f> cases[] = {
        {PlotView::Top, {12, 0, -4}}, {PlotView::Front, {12, 4, 0}}, {PlotView::Section, {10, 4, 2}}};
    for (const auto& [view, corner] : cases) {
        BoundingBox extent = symbol.GetExtent({.view = view});
        BoundingBox expected;
        expected.Include({10, 0, 0});
        expected.Include(corner);
        EXPECT_LT((extent.minimum - expected.minimum).GetLength(), 1e-5f) << int(view);
        EXPECT_LT((extent.maximum - expected.maximum).GetLength(), 1e-5f) << int(view);
    }
}

TEST_F(SymbolTest, EveryVersionReadsWhatIsWrittenForIt) {
    symbol.Annotation.Load(u"Trap"_s);
    symbol.ShowCoordinate.Load(true);
    symbol.AuxiliaryValue2.Load(5);
    symbol.CoordinateStyle.Load(Styles::House);
    // A symbol without a drawing has to come back without one too. The drawing set in the second
    // round stays for the checks after the loop.
    for (bool isDrawn : {false, true}) {
        if (isDrawn) symbol.PlotSymbol.Set(MakeDrawing(project.get()), false);
        auto read = PassThrough(symbol, SoftwareVersion::Current);
        ASSERT_TRUE(read);
        EXPECT_EQ(bool(read->PlotSymbol), isDrawn);
        EXPECT_TRUE(read->Annotation.Get() == u"Trap");
        EXPECT_EQ(read->AuxiliaryValue2, 5);
        EXPECT_EQ(read->CoordinateStyle.Get(), Styles::House);
        EXPECT_EQ(read->GetObjectType(), ObjectType::Symbol);
    }
    ExpectStable(symbol, {240000005, 240000009, 2019000007, 2019000016, 2019001001, 2020000015, 2022000010});
    auto tree = PassThroughTree(symbol);
    ASSERT_TRUE(tree);
    EXPECT_EQ(tree->PlotSymbol->type, 7u);
    EXPECT_TRUE(tree->Annotation.Get() == u"Trap");
}

} // namespace
} // namespace Model::Base
