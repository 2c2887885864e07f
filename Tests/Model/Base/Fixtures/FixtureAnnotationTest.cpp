/*
 * Checks which text lines a fixture's annotation and plot block yield, where they sit and how a
 * plot style hides them. The metrics count characters instead of measuring a font, so expected
 * sizes can be worked out by hand.
 */
#include "Model/Base/Fixtures/FixtureAnnotation.h"

#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotStyle.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using namespace Core;

/// Every character is as wide as high.
class SquareMetrics final : public TextMetrics {
  public:
    float MeasureWidth(const Types::String& text) const override { return float(text.GetLength()); }
};

TEST(FixtureAnnotationTest, StacksWhatTheStyleShows) {
    std::unique_ptr<Project> project = Project::Create();
    LightingShape fixture(project.get());
    SquareMetrics metrics;
    auto getLines = [&](const FixtureAnnotation& label, const Plots::PlotStyle* style = nullptr) {
        return label.GetLines(PlotView::Top, style, &metrics);
    };
    EXPECT_TRUE(getLines(*fixture.Annotation.Get()).empty());
    EXPECT_TRUE(getLines(*fixture.PlotBlock.Get()).empty()) << "channel 0 is none";

    fixture.Unit.Load(u"12"_s);
    auto unit = getLines(*fixture.Annotation.Get());
    ASSERT_EQ(unit.size(), 1u);
    EXPECT_EQ(unit[0].center.y, 0);
    // Two characters plus 0.23, times 0.086, make about 0.192.
    EXPECT_FLOAT_EQ(unit[0].size.x, 0.086f * (2 + 0.23f));

    fixture.Circuit.Load(u"B7"_s);
    fixture.Channel.Load(101);
    auto block = getLines(*fixture.PlotBlock.Get());
    ASSERT_EQ(block.size(), 2u);
    EXPECT_EQ(block[0].text, u"B7"_s);
    EXPECT_FLOAT_EQ(block[0].center.y - block[0].size.y / 2, 0.09f) << "begins at the anchor";
    // The gap between the facing edges of both lines, 0.45 * 0.086 or about 0.039.
    EXPECT_FLOAT_EQ(block[1].center.y - block[1].size.y / 2 - block[0].center.y - block[0].size.y / 2, 0.45f * 0.086f);
    // The channel's box is square, whatever the length of its number.
    EXPECT_EQ(block[1].size.x, block[1].size.y);

    Plots::PlotStyle style(project.get());
    style.LightingFixtureUnit.Load(false);
    style.LightingFixtureCircuit.Load(false);
    EXPECT_TRUE(getLines(*fixture.Annotation.Get(), &style).empty());
    // With the circuit hidden too, the channel is the one line left.
    EXPECT_EQ(getLines(*fixture.PlotBlock.Get(), &style).size(), 1u);
}

} // namespace
} // namespace Model::Base
