/*
 * Checks that plots and their items survive reading, writing, copying and editing. Binary records
 * are spelled out field by field with Head(), OldHead() and OldItem(), so a test fixes the layout
 * itself and not just a round trip, while MakePlot() supplies a live plot for round trips, clones
 * and change counting. Items refer to filter sets and plot styles of the project, which SetUp()
 * therefore creates first. Other tests cover the block tree encoding, the splitting of old title
 * blocks and hit testing.
 */
#include "Model/Plots/Plot.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/ChangeCounter.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"
#include "Model/Record.h"

namespace Model::Plots {
namespace {

using namespace Core;
using Base::SoftwareVersion::Current;
using Types::Color;
using Types::Ref;
using Types::Uuid;
using Types::Composite::Matrix4f;
using Types::Composite::Vector2f;

class PlotTest : public testing::Test {
  protected:
    // The tests take both by index 0, as targets for references from views and layer keys.
    void SetUp() override {
        project->FilterSets.Add(std::make_unique<Base::FilterSet>(project.get()));
        project->PlotStyles.Add(std::make_unique<PlotStyle>(project.get()));
    }

    /// Everything that comes before the items.
    static Record Head(uint32_t itemCount) {
        // The 2 and the 1 are the lengths of the page settings behind them: bytes 7 and 8 for
        // Windows, byte 9 for the Mac. The last two of the six floats are the bottom right margin,
        // and the item count has to match the items that a test appends.
        return Record("Plan", 2u, uint8_t(7), uint8_t(8), 1u, uint8_t(9), 0.4f, 0.3f, 1.f, 2.f, 3.f, 4.f, itemCount);
    }
    // Both page settings have length 0 here. Records of this age also start with the name, where
    // new ones put an identifier before it.
    static Record OldHead(uint32_t itemCount) {
        return Record("Plan", 0u, 0u, 0.4f, 0.3f, 0.f, 0.f, 0.f, 0.f, itemCount);
    }
    // Old items say just whether they have a border, not how wide it is. They have two colours and
    // no corner radius, where new ones have three colours and a radius.
    static Record OldItem(uint32_t kind, bool hasBorder) {
        return Record(kind, 0.1f, 0.2f, 0.3f, 0.4f, 5u, hasBorder, Color(1, 2, 3, 4), Color(5, 6, 7, 8));
    }

    /// One of every kind but frames.
    std::unique_ptr<Plot> MakePlot() {
        // The order is part of the contract: view 0, text 1, image 2, layer key 3, symbol key 4.
        // Tests fetch items by these indices. The plot is not yet in the project, and the caller
        // owns it.
        auto plot = std::make_unique<Plot>(project.get());
        plot->Name.Load(u"Plan"_s);
        plot->pageSettings.macData.Append(9);
        Add<PlotView>(*plot).PlotStyle.Set(project->PlotStyles[0], false);
        Add<PlotText>(*plot).Text.Load(u"Words"_s);
        Add<PlotImage>(*plot).Image.Load(
            Base::ImageStoredImage::Create(Imaging::Image::CreateWithNewId(2, 3, true), project->GetImageStore()));
        Add<PlotLayerKey>(*plot).LayerSet.Set(project->FilterSets[0], false);
        Add<PlotSymbolKey>(*plot).Configurations.Add(
            std::make_unique<PlotSymbolKey::SymbolConfiguration>(project.get()));
        return plot;
    }
    template<class T>
    static T& Add(Plot& plot) {
        std::unique_ptr<T> item = T::Create(&plot, {1, 2}, {3, 4});
        // Taken before the move, since the pointer is empty afterwards. The reference stays good
        // as long as the plot keeps the item.
        T& added = *item;
        plot.Items.Add(std::move(item));
        return added;
    }
    template<class T>
    static T& Item(const Plot& plot, size_t index) {
        // A wrong kind is reported here first, and the cast of the reference then throws, so a
        // test can't go on with the wrong item.
        EXPECT_EQ(plot.Items[index]->GetKind(), T::Kind);
        return dynamic_cast<T&>(*plot.Items[index]);
    }

    std::unique_ptr<Plot> ReadTree(const IO::BlockTree& node, uint32_t version = Base::SoftwareVersion::TreeWriter) {
        Base::ProjectDeserializationContext context;
        // The version decides how the tree is understood, so it has to be set before reading.
        context.version = version;
        return Plot::ReadTree(context, node, project.get());
    }

    std::unique_ptr<Base::Project> project = Base::Project::Create();
};

TEST_F(PlotTest, ReadsNewRecords) {
    const Uuid identifier = Uuid::Create();
    const Uuid layers = project->FilterSets[0]->GetIdentifier(), style = project->PlotStyles[0]->GetIdentifier();
    // Shared by all kinds: position, size, ZOrder 5, border 2, corner radius 3, then the
    // foreground, background and text colours.
    auto common = [](uint32_t kind) {
        return Record(kind, 0.1f, 0.2f, 0.3f, 0.4f, 5u, 2.f, 3.f, Color(1, 2, 3, 4), Color(5, 6, 7, 8),
                      Color(9, 10, 11, 12));
    };
    Base::Camera camera(project.get());
    camera.VerticalFieldOfView.Load(33);
    // Each common() block starts with the item's kind and is followed by the fields of that kind
    // alone, none for the frame (6). The reader has no lengths to skip by, so one field too many
    // or too few would shift all that follows. Layer sets and styles are written as identifiers
    // and found again in the project.
    auto plot =
        ReadRecord<Plot>(project.get(), Current,
                         Record(identifier, Head(6), common(6), common(2), false, false, 7.f, common(3), "#Words", 1.f,
                                2.f, 3.f, 4.f, 5.f, common(4), "Layers", 6.f, layers, true, "Text", 7.f, 8.f, common(5),
                                layers, 0u, "Symbols", 9.f, "Text", 10.f, 11.f, common(0), "View", 12.f, 2u, true, 13.f,
                                14.f, true, 15.f, layers, style, WriteRecord(camera, Current)));
    ASSERT_TRUE(plot);
    EXPECT_EQ(plot->GetIdentifier(), identifier);
    EXPECT_EQ(plot->pageSettings.windowsData.GetCount(), 2u);
    EXPECT_EQ(plot->pageSettings.macData[0], 9);
    EXPECT_EQ(plot->BottomRightMarginSize.Get(), Vector2f(3, 4));
    ASSERT_EQ(plot->Items.GetCount(), 6u);
    const PlotFrame& frame = Item<PlotFrame>(*plot, 0);
    EXPECT_EQ(frame.Size.Get(), Vector2f(0.3f, 0.4f));
    EXPECT_EQ(frame.ZOrder, 5u);
    EXPECT_EQ(frame.Border, 2);
    EXPECT_EQ(frame.CornerRadius, 3);
    EXPECT_EQ(frame.ForegroundColor.Get(), Color(1, 2, 3, 4));
    EXPECT_EQ(frame.BackgroundColor.Get(), Color(5, 6, 7, 8));
    EXPECT_EQ(frame.TextColor.Get(), Color(9, 10, 11, 12));
    EXPECT_FALSE(Item<PlotImage>(*plot, 1).Image.Get());
    EXPECT_EQ(Item<PlotImage>(*plot, 1).Margin, 7);
    const PlotText& text = Item<PlotText>(*plot, 2);
    EXPECT_TRUE(text.Text.Get() == u"#Words");
    EXPECT_EQ(text.HeadingSize, 2);
    EXPECT_EQ(text.Margin, 5);
    const PlotLayerKey& layerKey = Item<PlotLayerKey>(*plot, 3);
    EXPECT_EQ(layerKey.LayerSet.Get(), project->FilterSets[0]);
    EXPECT_TRUE(layerKey.ShowSolidColor);
    EXPECT_EQ(layerKey.Spacing, 8);
    EXPECT_EQ(Item<PlotSymbolKey>(*plot, 4).Spacing, 11);
    const PlotView& view = Item<PlotView>(*plot, 5);
    EXPECT_EQ(view.Type, 2u);
    EXPECT_EQ(view.GridHeight, 14);
    EXPECT_EQ(view.ScaleSize, 15);
    EXPECT_EQ(view.PlotStyle.Get(), project->PlotStyles[0]);
    EXPECT_EQ(view.Camera->VerticalFieldOfView, 33);
}

TEST_F(PlotTest, ReadsOldRecords) {
    // This version knows a border as yes or no and has a title apart from the text. The reader has
    // to translate both into today's fields.
    auto plot = ReadRecord<Plot>(project.get(), 240000006,
                                 Record(OldHead(4), OldItem(2, true), false, true, OldItem(2, false), false, true,
                                        OldItem(3, true), "Title", 10.f, "{1} words", 20.f, OldItem(4, true), "Layers",
                                        10.f, Uuid(), false, "", 8.f));
    ASSERT_TRUE(plot);
    const PlotImage& image = Item<PlotImage>(*plot, 0);
    // A border that is merely there becomes width 1, and the image gets a margin of 0.5. The
    // second image has no border and so a margin of 0.
    EXPECT_EQ(image.Border, 1);
    EXPECT_EQ(image.Margin, 0.5f);
    EXPECT_EQ(image.CornerRadius, 0);
    EXPECT_EQ(image.TextColor.Get(), Color(1, 2, 3, 4)) << "that of the border";
    EXPECT_EQ(Item<PlotImage>(*plot, 1).Margin, 0);
    const PlotText& text = Item<PlotText>(*plot, 2);
    // The title turns into a heading line, marked by "#", in front of the words.
    EXPECT_TRUE(text.Text.Get() == u"#Title\n{1} words");
    // Old sizes grow by a factor of 1.3: the title from 10 to 13, the words from 20 to 26, and the
    // layer key's text below from 8 to 10.4.
    EXPECT_FLOAT_EQ(text.HeadingSize, 13);
    EXPECT_FLOAT_EQ(text.TextSize, 26);
    EXPECT_EQ(text.LineSpacing, 1);
    EXPECT_EQ(text.Margin, 10);
    const PlotLayerKey& key = Item<PlotLayerKey>(*plot, 3);
    EXPECT_FLOAT_EQ(key.TitleSize, 13);
    EXPECT_FLOAT_EQ(key.TextSize, 10.4f);
    EXPECT_EQ(key.Spacing, 4);
}

TEST_F(PlotTest, EveryVersionReadsWhatIsWrittenForIt) {
    std::unique_ptr<Plot> plot = MakePlot();
    // MakePlot() leaves frames out, so this makes six items with every kind among them.
    Add<PlotFrame>(*plot);
    // The list holds both 2021000003 and 2021000004, the two sides of the version in which frames
    // appear.
    ExpectStable(*plot, {220000001, 230000017, 240000007, 240000013, 2021000001, 2021000003, 2021000004, 2021000005,
                         2021000028, 2022000003, Current});
    EXPECT_EQ(PassThrough(*plot, 2021000003)->Items.GetCount(), 5u) << "without the frame";
    EXPECT_EQ(PassThrough(*plot, 2021000004)->Items.GetCount(), 6u);
}

TEST_F(PlotTest, RefusesDamagedRecords) {
    Base::Smoke smoke(project.get());
    // A view complete up to its camera. It lets the last case fail because of what stands in the
    // camera's place and not because the data ends early.
    Record view(OldHead(1), OldItem(0, true), "", 1.f, 0u, false, 1.f, 1.f, false, 1.f, Uuid(), Uuid());
    for (const Record& record : {
             Record(OldHead(1), OldItem(7, true)),                 // no such kind
             Record(OldHead(0xFFFFFFFF), OldItem(2, true), false), // more items than data
             Record(view, WriteRecord(smoke, 240000006)),          // a view whose camera is something else
         }) {
        // Damage anywhere refuses the whole plot. No part of it is handed out.
        EXPECT_FALSE(ReadRecord<Plot>(project.get(), 240000006, record));
    }
}

TEST_F(PlotTest, BlockTreeKeepsWhatItKnows) {
    // The values set below differ from the defaults, so the checks can tell what was kept from
    // what the reader filled in.
    std::unique_ptr<Plot> plot = MakePlot();
    plot->BottomRightMarginSize.Load({5, 6});
    auto& text = Item<PlotText>(*plot, 1);
    text.Border.Load(3);
    text.TextSize.Load(13);
    text.ForegroundColor.Load(Color(1, 2, 3, 4));
    Item<PlotView>(*plot, 0).Camera->VerticalFieldOfView.Load(33);
    auto& row = *Item<PlotSymbolKey>(*plot, 4).Configurations[0];
    row.PlotSymbol->type = 12;
    row.Count.Load(5);

    std::unique_ptr<Plot> read = PassThroughTree(*plot);
    ASSERT_TRUE(read);
    // The Windows settings are not in the tree, while the single Mac byte is.
    EXPECT_TRUE(read->pageSettings.windowsData.IsEmpty());
    EXPECT_EQ(read->pageSettings.macData.GetCount(), 1u);
    EXPECT_EQ(read->BottomRightMarginSize.Get(), Vector2f(5, 6));
    ASSERT_EQ(read->Items.GetCount(), 5u);
    // Each kind is looked for by its name, so the order stays.
    EXPECT_EQ(Item<PlotView>(*read, 0).PlotStyle.Get(), project->PlotStyles[0]);
    EXPECT_EQ(Item<PlotView>(*read, 0).Camera->VerticalFieldOfView, 33);
    const PlotText& readText = Item<PlotText>(*read, 1);
    EXPECT_TRUE(readText.Text.Get() == u"Words");
    // Width 3 comes back as 1, because the encoding keeps just whether there is a border.
    EXPECT_EQ(readText.Border, 1);
    EXPECT_FLOAT_EQ(readText.TextSize, 13);
    EXPECT_FLOAT_EQ(readText.Margin, 5);
    // The foreground colour set above comes back as the text colour too, since old items used one
    // colour for both.
    EXPECT_EQ(readText.TextColor.Get(), Color(1, 2, 3, 4));
    EXPECT_TRUE(Item<PlotImage>(*read, 2).Image.Get());
    EXPECT_EQ(Item<PlotLayerKey>(*read, 3).LayerSet.Get(), project->FilterSets[0]);
    const auto& readRow = *Item<PlotSymbolKey>(*read, 4).Configurations[0];
    EXPECT_EQ(readRow.PlotSymbol->type, 12u);
    // The row's symbol survives, but its label option and its count of 5 do not: they read as
    // Names and 0.
    EXPECT_EQ(readRow.DisplayOption.Get(), PlotSymbolKey::DisplayOptions::Names);
    EXPECT_EQ(readRow.Count, 0u);

    // The encoding has no frames, and nothing may get lost in silence.
    Add<PlotFrame>(*plot);
    Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Project"_s, nullptr);
    Base::ProjectSerializationContext context;
    EXPECT_FALSE(plot->WriteTree(context, *tree));
}

TEST_F(PlotTest, BlockTreeItemsHaveTheirOwnDefaults) {
    Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Plot"_s, nullptr);
    // The nodes carry a name and nothing else, so each value checked below comes from the reader.
    // Five nodes give four items, because the unknown name is skipped.
    for (const char16_t* name : {u"PlotLayerKey", u"PlotText", u"Unknown", u"PlotView", u"PlotView"}) {
        IO::BlockTree::Create(Types::String::FromLiteral(name), tree.Get());
    }
    auto plot = ReadTree(*tree, 199999999);
    ASSERT_TRUE(plot);
    ASSERT_EQ(plot->Items.GetCount(), 4u);
    const PlotLayerKey& key = Item<PlotLayerKey>(*plot, 0);
    EXPECT_EQ(key.Border, 1);
    // 14.3 is 11 times 1.3 and 10.4 is 8 times 1.3, the factor by which sizes in old binary
    // records grow as well. The defaults differ by kind: a text's heading gets 18.2.
    EXPECT_FLOAT_EQ(key.TitleSize, 14.3f);
    EXPECT_FLOAT_EQ(key.TextSize, 10.4f);
    EXPECT_EQ(key.Spacing, 4);
    EXPECT_FLOAT_EQ(Item<PlotText>(*plot, 1).HeadingSize, 18.2f);
    const PlotView& view = Item<PlotView>(*plot, 2);
    EXPECT_FLOAT_EQ(view.ScaleSize, 10.4f);
    EXPECT_EQ(view.PlotStyle.Get(), project->PlotStyles[0]) << "which shows everything, as old views do";

    // The last child is the second view, which is item 3 in the plot because the unknown node
    // before it gives no item.
    tree->GetChildren().GetLast()->PutInt32(nullptr, u"ShowSymbolPatch"_s, 0);
    plot = ReadTree(*tree, 199999999);
    // No style in the project hides the patch, so reading adds one. Reading a tree can therefore
    // change the project, but just where no existing style fits.
    ASSERT_EQ(project->PlotStyles.GetCount(), 2u);
    EXPECT_EQ(Item<PlotView>(*plot, 3).PlotStyle.Get(), project->PlotStyles[1]);
    EXPECT_FALSE(project->PlotStyles[1]->LightingFixturePatch);
}

TEST_F(PlotTest, OldTitleBlocksBecomeTexts) {
    // Kind 1 is the old title block. Its record ends with two strings, the first of which ends up
    // in the last text and the second in text 6.
    auto header = [&](float height) {
        return ReadRecord<Plot>(project.get(), 240000006,
                                Record(OldHead(1), 1u, 0.01f, 0.02f, 0.2f, height, 5u, false, Color(1, 2, 3, 4),
                                       Color(5, 6, 7, 8), "Page {0}", "About"));
    };
    auto plot = header(0.04f);
    ASSERT_TRUE(plot);
    // One item becomes nine, so items behind a title block would move to higher indices.
    ASSERT_EQ(plot->Items.GetCount(), 9u);
    EXPECT_TRUE(Item<PlotText>(*plot, 0).Text.Get() == u"#ProjectName\r\n$(ProjectName)");
    EXPECT_TRUE(Item<PlotText>(*plot, 6).Text.Get() == u"About");
    EXPECT_EQ(Item<PlotText>(*plot, 6).Margin, 4);
    const PlotText& last = Item<PlotText>(*plot, 8);
    EXPECT_TRUE(last.Text.Get() == u"#HeaderDocumentName\r\nPage {0}");
    // The last cell starts at 76% of the width and takes the other 24%: 0.01 + 0.2 * 0.76 = 0.162,
    // and 0.2 * 0.24 = 0.048. Downwards it is the last quarter: 0.02 + 0.04 * 0.75 = 0.05, with a
    // height of 0.01.
    EXPECT_FLOAT_EQ(last.Position.Get().x, 0.162f);
    EXPECT_FLOAT_EQ(last.Position.Get().y, 0.05f);
    EXPECT_FLOAT_EQ(last.Size.Get().x, 0.048f);
    EXPECT_FLOAT_EQ(last.Size.Get().y, 0.01f);
    // The text size follows from the height of the cell, and the heading has a third of it: 18.82
    // / 3 = 6.27.
    EXPECT_NEAR(last.TextSize, 18.82f, 0.005f);
    EXPECT_NEAR(last.HeadingSize, 6.27f, 0.005f);
    EXPECT_EQ(last.Margin, 1.5f);
    EXPECT_EQ(last.ZOrder, 5u);
    EXPECT_EQ(last.TextColor.Get(), Color(1, 2, 3, 4));
    EXPECT_EQ(last.BackgroundColor.Get(), Color(5, 6, 7, 8));
    // A block a tenth as high leaves no room for text between the margins, so the size stops at 1.
    // The temporary plot lives until the check is over.
    EXPECT_EQ(Item<PlotText>(*header(0.004f), 8).TextSize, 1) << "never less";

    Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Plot"_s, nullptr);
    auto* node = IO::BlockTree::Create(u"PlotHeader"_s, tree.Get());
    // Either name fills text 6. Once the node has both, as in the second read, "Description" wins.
    node->PutString(nullptr, u"LargeDescription"_s, u"Old"_s);
    EXPECT_TRUE(Item<PlotText>(*ReadTree(*tree), 6).Text.Get() == u"Old");
    node->PutString(nullptr, u"Description"_s, u"New"_s);
    EXPECT_TRUE(Item<PlotText>(*ReadTree(*tree), 6).Text.Get() == u"New");
}

TEST_F(PlotTest, CopiesFindTheirPlaceInAnotherProject) {
    std::unique_ptr<Plot> plot = MakePlot();
    auto& view = Item<PlotView>(*plot, 0);
    view.LayerSet.Set(project->FilterSets[0], false);
    view.Camera->VerticalFieldOfView.Load(33);
    view.Border.Load(2);
    // The text now has the highest ZOrder in the plot. A copy of the view into that plot goes one
    // above it, to 10, whatever the view's own place was.
    plot->Items[1]->ZOrder.Load(9);
    auto copy = view.Clone(plot.get());
    EXPECT_EQ(copy->ZOrder, 10u);
    EXPECT_EQ(dynamic_cast<PlotView&>(*copy).PlotStyle.Get(), project->PlotStyles[0]);
    // Without a plot to go to there is no copy.
    EXPECT_FALSE(view.Clone(nullptr));

    auto other = Base::Project::Create();
    other->FilterSets.Add(std::make_unique<Base::FilterSet>(other.get()));
    // References are matched by identifier across projects. This set can stand in for the first
    // project's set, while the plot style gets no counterpart and so becomes empty in the copy.
    other->FilterSets[0]->SetIdentifier(project->FilterSets[0]->GetIdentifier());
    // Declared after the project it belongs to, so that it is destroyed before it.
    Plot target(other.get());
    for (const PlotItem* item : plot->Items) target.Items.Add(item->Clone(&target));
    const auto& copiedView = Item<PlotView>(target, 0);
    EXPECT_EQ(copiedView.LayerSet.Get(), other->FilterSets[0]);
    EXPECT_FALSE(copiedView.PlotStyle) << "the other project has no such style";
    EXPECT_EQ(copiedView.Camera->VerticalFieldOfView, 33);
    EXPECT_EQ(copiedView.Border, 2);
    EXPECT_TRUE(Item<PlotText>(target, 1).Text.Get() == u"Words");
    const Uuid image = Item<PlotImage>(*plot, 2).Image.Get()->GetIdentifier();
    // The image's data has to travel along: the other project's store now finds it under the same
    // identifier.
    EXPECT_TRUE(other->GetImageStore()->Find(image));
    EXPECT_EQ(Item<PlotLayerKey>(target, 3).LayerSet.Get(), other->FilterSets[0]);
    EXPECT_EQ(Item<PlotSymbolKey>(target, 4).Configurations.GetCount(), 1u);
}

TEST_F(PlotTest, ItemsAnnounceWhatShows) {
    // The plot goes into the project first, so that the view can hear of changes to the project's
    // styles and the removal below is a real edit.
    project->Plots.Add(MakePlot());
    const Plot& plot = *project->Plots[0];
    auto& view = Item<PlotView>(plot, 0);
    auto& text = Item<PlotText>(plot, 1);
    // Two counters, because a change to one item must not be announced by another. Take() also
    // starts the count anew, so the numbers below do not add up.
    ChangeCounter viewChanges(view, PlotItem::ContentChanged), textChanges(text, PlotItem::ContentChanged);
    text.Margin.Set(3);
    text.Position.Set({1, 1});
    EXPECT_EQ(textChanges.Take(), 2);
    // Selection is a state of the editor and not content, so it does not count.
    text.Selected.Set(true);
    EXPECT_EQ(textChanges.Take(), 0);
    EXPECT_EQ(viewChanges.Take(), 0);

    // One change from each place a view draws from: its own field, the camera it owns and the
    // style it refers to.
    view.Grid.Set(true);
    view.Camera->Transformation.Set(Matrix4f::Translation(1, 2, 3));
    project->PlotStyles[0]->SymbolScale.Set(2);
    EXPECT_EQ(viewChanges.Take(), 3);
    // Neither the style's name nor the camera's bloom alters what a plot shows.
    project->PlotStyles[0]->Name.Set(u"Other"_s);
    view.Camera->BloomAmount.Set(0.5f);
    EXPECT_EQ(viewChanges.Take(), 0);

    project->Plots[0]->Items.Remove(&text);
    // The text was selected above. Leaving the plot clears that, and the removal counts as a
    // single change of content.
    EXPECT_FALSE(text.Selected);
    EXPECT_EQ(textChanges.Take(), 1);
}

TEST_F(PlotTest, ItemsAreHitWithTheirBorder) {
    std::unique_ptr<Plot> plot = MakePlot();
    auto& image = Item<PlotImage>(*plot, 2);
    // The frame belongs to the plot but is never added to it. Hit testing does not need that.
    std::unique_ptr<PlotFrame> frame = PlotFrame::Create(plot.get(), {1, 1}, {2, 2});
    for (PlotItem* item : {static_cast<PlotItem*>(&image), static_cast<PlotItem*>(frame.get())}) {
        item->Position.Load({1, 1});
        item->Size.Load({2, 2});
        // A border is given in points of 0.3528 mm, so this is about 283.5 points, or 0.1 m. It
        // lies astride the item's edge, 0.05 on either side: the item from 1 to 3 is hit from 0.95
        // to 3.05, and a frame's opening runs from 1.05 to 2.95.
        item->Border.Load(100 / 0.35277777f); // 0.1 m
        bool isFrame = item == frame.get();
        // The rectangle lies wholly within the opening, so it hits the image and misses the frame.
        EXPECT_EQ(item->HitTest({1.5f, 1.5f}, {2.5f, 2.5f}, false), !isFrame) << "a frame's opening is empty";
        EXPECT_TRUE(item->HitTest({0, 0}, {0.96f, 0.96f}, false));
        // Reaching x = 2.97 passes the opening's edge at 2.95 and so touches the frame's border as
        // well.
        EXPECT_TRUE(item->HitTest({1.5f, 1.5f}, {2.97f, 2}, false));
        EXPECT_FALSE(item->HitTest({0, 0}, {0.94f, 9}, false));
        // With true, the rectangle has to enclose the item with its border. Ending at 3.2 does so,
        // but 3.05 merely meets the outer edge and is refused.
        EXPECT_TRUE(item->HitTest({0.9f, 0.9f}, {3.2f, 3.2f}, true));
        EXPECT_FALSE(item->HitTest({0.9f, 0.9f}, {3.05f, 3.2f}, true));
        using Types::Composite::Matrix4f;
        item->Transform(Matrix4f::Scaling(2, 2, 2) * Matrix4f::Translation(1, 0, 0), false);
        // Scaling comes first and the shift second: (1, 1) becomes (2, 2) and then (3, 2). The
        // size doubles and ignores the shift.
        EXPECT_EQ(item->Position.Get(), Vector2f(3, 2));
        EXPECT_EQ(item->Size.Get(), Vector2f(4, 4));
    }
}

} // namespace
} // namespace Model::Plots
