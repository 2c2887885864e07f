/*
 * Checks filters, gobos and the frame lists that hold them: their colours and facets, their stored
 * forms, and how edits spread between copies. Copies that share an identifier within a project
 * change together, and undo takes the change back in all of them. The stored forms are tested with
 * records written out field by field for given versions, and with a pass through the tree
 * encoding. The helpers make loose filters and gobos, while AddList hands a list to the project
 * and returns a borrowed pointer.
 */
#include "Model/Base/Fixtures/FrameList.h"

#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

#include <numbers>

namespace Model::Base {
namespace {

using namespace Core;
using Types::Color;
using Types::String;
using Types::Uuid;

constexpr Uuid Identifier = Uuid::Literal("11111111-2222-3333-4444-555555555555");
constexpr Uuid LibraryIdentifier = Uuid::Literal("AAAAAAAA-2222-3333-4444-555555555555");

class FrameListTest : public testing::Test {
  protected:
    std::unique_ptr<Filter> MakeFilter(const char16_t* code, Color color = Color(255, 0, 0)) {
        auto filter = std::make_unique<Filter>(project.get());
        filter->Code.Load(String::FromLiteral(code));
        filter->Color.Load(FilterColor::FromSrgb(color));
        return filter;
    }
    std::unique_ptr<Gobo> MakeGobo(const char16_t* name) {
        auto gobo = std::make_unique<Gobo>(project.get());
        gobo->Name.Load(String::FromLiteral(name));
        return gobo;
    }
    FrameList* AddList(std::unique_ptr<FrameList> list) {
        project->FrameLists.Add(std::move(list));
        return project->FrameLists[project->FrameLists.GetCount() - 1];
    }

    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(FrameListTest, OldFiltersStoreTheirColourInEightBits) {
    Record record(Identifier, LibraryIdentifier, 3u, 1u, 2u, "Maker", "R26", "Red", "7", "Gel", Color(255, 0, 0), 0.5f,
                  0.25f);
    std::unique_ptr<Filter> filter = ReadRecord<Filter>(project.get(), 230000005, record);
    ASSERT_TRUE(filter);
    EXPECT_EQ(filter->GetIdentifier(), Identifier);
    EXPECT_EQ(filter->library.identifier, LibraryIdentifier);
    EXPECT_EQ(filter->PartNo, u"7"_s);
    FilterColor color = filter->Color;
    // Pure sRGB red has the chromaticity 0.64, 0.33 and the luminance 0.2126, seen under the D65
    // white of 6504 kelvin.
    EXPECT_NEAR(color.color.x, 0.64f, 1e-3);
    EXPECT_NEAR(color.color.y, 0.33f, 1e-3);
    EXPECT_NEAR(color.color.Y, 0.2126f, 1e-4);
    EXPECT_EQ(color.temperature, 6504);
    EXPECT_EQ(filter->VerticalFrost, 0.25f);
    // The colour is converted on reading and back on writing, and must still give the same
    // eight-bit values.
    EXPECT_EQ(WriteRecord(*filter, 230000005).bytes, record.bytes);
    ExpectStable(*filter, {230000006});

    std::unique_ptr<Filter> fromTree = PassThroughTree(*filter);
    EXPECT_EQ(fromTree->Color.Get(), color);
    EXPECT_EQ(fromTree->Name, u"Red"_s);
}

TEST_F(FrameListTest, AClearFilterLetsLightThroughAndColoursAddUp) {
    FrameList list(project.get());
    // A list without frames leaves the light unchanged.
    for (float value : {list.GetFilterTransmission(3200).x, list.GetFilterTransmission(3200).z}) EXPECT_EQ(value, 1);
    list.Add(std::make_unique<Filter>(project.get()));
    // A new filter has the default colour, which has to be clear to within 0.06.
    auto clear = list.GetFilterTransmission(6504);
    for (float value : {clear.x, clear.y, clear.z}) EXPECT_NEAR(value, 1, 0.06);

    list.Add(MakeFilter(u"Red"));
    auto once = list.GetFilterTransmission(3200);
    // Red has to pass more than five times as much of the first component as of the last, and no
    // component may turn negative.
    EXPECT_GT(once.x, 5 * once.z);
    EXPECT_GE(once.z, 0);
}

TEST_F(FrameListTest, PrismsHaveTheirTypesFacets) {
    using Types = Gobo::Types;
    EXPECT_FALSE(Gobo::GetFacets(Types::ScrollingPicture));
    EXPECT_EQ(Gobo::GetFacets(Types(5))->list, (std::vector<GoboFacet>{{0.35f, 0}}));
    constexpr float Pi = std::numbers::pi_v<float>;
    // Two facets lie opposite each other: the second number is an angle in radians, here 0 and
    // half a turn.
    EXPECT_EQ(Gobo::GetFacets(Types(12))->list, (std::vector<GoboFacet>{{0.35f, 0}, {0.35f, Pi}}));
    // Five facets in a row: the angle stays the same while the first number grows by 0.5.
    EXPECT_EQ(Gobo::GetFacets(Types(20))->list,
              (std::vector<GoboFacet>{{0, Pi}, {0.5f, Pi}, {1, Pi}, {1.5f, Pi}, {2, Pi}}));
    EXPECT_EQ(Gobo::GetFacets(Types(16))->list.size(), 6u);
    EXPECT_EQ(Gobo::GetFacets(Types(18))->list[1], (GoboFacet{0.55f, Pi / 4}));
    Gobo gobo(project.get());
    // A gobo without facets still has an extent of 1.
    EXPECT_EQ(gobo.GetFrameDescription().GetFacetExtent(), 1);
    gobo.Facets.Load(Gobo::GetFacets(Types(23)));
    EXPECT_FLOAT_EQ(gobo.GetFrameDescription().GetFacetExtent(), 4.5f);
}

TEST_F(FrameListTest, GobosKeepFacetsAndPicture) {
    Record head(Identifier, LibraryIdentifier, 3u, 1u, 1u, "", "", "Prism", "", "", 12u);
    Record none(head, 0u, false, 0.5f, "sky");
    std::unique_ptr<Gobo> gobo = ReadRecord<Gobo>(project.get(), 2022000006, none);
    ASSERT_TRUE(gobo);
    // Type 12 has two facets of its own, but this version stores facets itself, so an empty list
    // must stay empty.
    EXPECT_FALSE(gobo->Facets.Get()) << "stored without any";
    EXPECT_EQ(gobo->Tags, u"sky"_s);

    // The earlier version stores neither facets nor factor. The facets then come from type 12, and
    // the factor gets a default.
    gobo = ReadRecord<Gobo>(project.get(), 2022000004, Record(head, false, "sky"));
    ASSERT_TRUE(gobo);
    EXPECT_EQ(gobo->Facets.Get()->list.size(), 2u);
    EXPECT_EQ(gobo->Factor, 0.765625f);

    // The number before the facets is their size in bytes: three floats of four bytes make 12 for
    // one facet.
    Record facets(head, 12u, 0.25f, 1.0f, 0.5f, false, 0.5f, "");
    gobo = ReadRecord<Gobo>(project.get(), 2022000006, facets);
    ASSERT_TRUE(gobo);
    EXPECT_EQ(gobo->Facets.Get()->list, (std::vector<GoboFacet>{{0.25f, 1, 0.5f}}));
    gobo->Image.Load(ImageStoredImage::Create(Imaging::Image::CreateWithNewId(4, 4, false), project->GetImageStore()));
    ExpectStable(*gobo, {2022000005, 2022000006});
    EXPECT_EQ(PassThroughTree(*gobo)->Image.Get()->GetIdentifier(), gobo->Image.Get()->GetIdentifier());
    // 13 bytes are no whole number of facets, so the record is refused.
    EXPECT_FALSE(ReadRecord<Gobo>(project.get(), 2022000006, Record(head, 13u, 0.25f, 1.0f, 0.5f, false, false, 0.5f)));
}

TEST_F(FrameListTest, AnEditOfOneGoboReachesItsCopies) {
    project->Gobos.Add(MakeGobo(u"Leaves"));
    Gobo* listed = project->Gobos[0];
    auto list = std::make_unique<FrameList>(project.get());
    list->Add(listed->Clone(project.get()));
    // This gobo has the same name but an identifier of its own, so it must not follow the edits.
    list->Add(MakeGobo(u"Leaves"));
    FrameList* frames = AddList(std::move(list));
    Gobo *copy = frames->Frames[0]->Gobo.Get(), *other = frames->Frames[1]->Gobo.Get();

    const Uuid before = copy->GetIdentifier();
    copy->Name.Set(u"Twigs"_s);
    EXPECT_EQ(listed->Name, u"Twigs"_s);
    // An edited gobo gets a new identifier, and its copies get the same one, so they stay linked
    // for later edits.
    EXPECT_EQ(listed->GetIdentifier(), copy->GetIdentifier());
    EXPECT_EQ(other->Name, u"Leaves"_s);
    Uuid edited = copy->GetIdentifier();
    copy->Tags.Set(u"dense"_s);
    // Tags belong to the single copy: changing them neither spreads nor gives a new identifier.
    EXPECT_NE(listed->Tags, copy->Tags);
    EXPECT_EQ(copy->GetIdentifier(), edited);

    // The first undo takes back the tags, the second the name together with the identifier.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(listed->Name, u"Leaves"_s);
    EXPECT_EQ(listed->GetIdentifier(), before) << "it is the old gobo again";
}

TEST_F(FrameListTest, CopiesOfAListGainAndLoseTheSameFrames) {
    auto list = std::make_unique<FrameList>(project.get());
    for (const char16_t* code : {u"1", u"2", u"3"}) list->Add(MakeFilter(code));
    FrameList* first = AddList(std::move(list));
    FrameList* second = AddList(first->Clone(project.get()));
    auto local = first->Clone(project.get());
    // A local list keeps its frames when the others change.
    local->isLocal = true;
    auto getCodes = [](const FrameList& frames) { return frames.GetFramesText(true, true); };

    first->Frames.Remove(first->Frames[1]);
    EXPECT_EQ(getCodes(*second), u"1, 3"_s);
    EXPECT_EQ(getCodes(*local), u"1, 2, 3"_s);
    auto open = std::make_unique<FrameList::Frame>(project.get());
    open->Gobo.Set(MakeGobo(u"Stars"), false);
    first->Frames.InsertAt(std::move(open), 1);
    EXPECT_EQ(getCodes(*second), u"1, Stars, 3"_s);
    // Changes also spread from the second list to the first, and a replaced filter counts like an
    // added or removed frame.
    second->Frames[2]->Filter.Set(MakeFilter(u"4"));
    EXPECT_EQ(getCodes(*first), u"1, Stars, 4"_s);
    EXPECT_EQ(first->GetIdentifier(), second->GetIdentifier());
    second->Name.Set(u"Sunset"_s);
    EXPECT_EQ(first->Name, u"Sunset"_s);

    while (project->GetUndo().GetUndoCount()) project->GetUndo().Undo();
    // Undoing everything has to restore both lists, not only the one that was edited.
    EXPECT_EQ(getCodes(*first), u"1, 2, 3"_s);
    EXPECT_EQ(getCodes(*second), u"1, 2, 3"_s);
}

TEST_F(FrameListTest, KeepsItsFramesInBothEncodings) {
    FrameList list(project.get());
    list.Name.Load(u"Scroller"_s);
    list.Add(MakeFilter(u"R26"));
    list.AddOpenFrame();
    list.Add(MakeGobo(u"Leaves"));
    ExpectStable(list, {230000006, 2022000006});
    // The frame count is 2, followed by one byte for each frame. The 7 is the original frame
    // count, kept apart from the frames that are present.
    Record empty(Identifier, LibraryIdentifier, 7u, "Maker", "Scroller", 2u, uint8_t(2), uint8_t(9));
    std::unique_ptr<FrameList> read = ReadRecord<FrameList>(project.get(), 2022000006, empty);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Frames.GetCount(), 2u);
    EXPECT_EQ(read->originalFrameCount, 7u);
    // A huge count with a single byte behind it has to fail.
    EXPECT_FALSE(ReadRecord<FrameList>(project.get(), 2022000006,
                                       Record(Identifier, LibraryIdentifier, 7u, "", "", 0xFFFFFFFFu, uint8_t(0))));

    read = PassThroughTree(list);
    ASSERT_TRUE(read);
    ASSERT_EQ(read->Frames.GetCount(), 3u);
    EXPECT_TRUE(read->Frames[0]->Filter && !read->Frames[1]->Filter && read->Frames[2]->Gobo);
    // The list was built here without an original count, and after the tree it equals the number
    // of frames.
    EXPECT_EQ(read->originalFrameCount, 3u);
}

TEST_F(FrameListTest, WheelsHoldAList) {
    LightingFixtureWheel wheel(project.get());
    // A wheel without a list doesn't count as one with only scrolling pictures.
    EXPECT_FALSE(wheel.AllFramesGoboType1());
    wheel.Type.Load(2);
    ExpectStable(wheel, {2022000006});
    auto list = std::make_unique<FrameList>(project.get());
    list->Add(MakeGobo(u"Clouds"));
    list->Frames[0]->Gobo->Type.Load(Gobo::Types::ScrollingPicture);
    wheel.FrameList.Set(std::move(list), false);
    ExpectStable(wheel, {2022000006});
    // The clone and the tree must both carry the list along, or the check on its frames would
    // fail.
    for (const auto& copy : {wheel.Clone(project.get()), PassThroughTree(wheel)}) {
        EXPECT_TRUE(copy->AllFramesGoboType1());
        EXPECT_EQ(copy->Type, 2u);
    }
    wheel.FrameList->AddOpenFrame();
    // One open frame among the scrolling pictures is enough to turn the answer.
    EXPECT_FALSE(wheel.AllFramesGoboType1());
}

} // namespace
} // namespace Model::Base
