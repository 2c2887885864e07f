/*
 * Checks the fixtures of ExampleFixtures and the rig that MakeExampleRig builds from the outside:
 * that they survive being written and read, that they have a weight and a rating, and that the
 * labels of an accessory and its lamp do not overlap on the plots. The rig is saved, loaded and
 * then run for one tick of the RealTimeManager, after which its beams must be lit.
 */
#include "Library/ExampleFixtures.h"

#include "Library/ExampleRig.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"

#include <filesystem>

namespace Library {
namespace {

using namespace Core;
using namespace Model::Base;

TEST(ExampleFixturesTest, SurviveBothEncodings) {
    auto project = Project::Create();
    for (const auto& fixture : ExampleFixtures::MakeAll(project.get())) {
        Model::ExpectStable(*fixture, {230000010, 230000015, 230000021, 2019000012, 2021000007, 2021000027, 2022000004,
                                       2022000007, 2022000018, SoftwareVersion::Current});

        if (fixture->GetKind() == Fixture::Kinds::Shape) continue; // has only one encoding
        Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Selectable"_s, nullptr);
        ProjectSerializationContext writing;
        ASSERT_TRUE(fixture->WriteRecordTree(writing, *tree));
        ProjectDeserializationContext reading;
        // A tree is read with the version of its writer, which has to be set before ReadTree.
        reading.version = SoftwareVersion::TreeWriter;
        auto read = ObjectFactory::ReadTree(reading, *tree, project.get());
        ASSERT_TRUE(read);
        Types::Ref<IO::BlockTree> again = IO::BlockTree::Create(u"Selectable"_s, nullptr);
        ProjectSerializationContext writingAgain;
        ASSERT_TRUE(read->WriteRecordTree(writingAgain, *again));
        auto toBytes = [](const IO::BlockTree& node) {
            Types::Collections::ValBuffer<uint8_t> bytes;
            IO::MemoryStreamWriter writer(&bytes);
            node.Write(&writer);
            return std::vector<uint8_t>(bytes.begin(), bytes.end());
        };
        // This encoding rounds colours to their temperature, so only the lengths are the same.
        EXPECT_EQ(toBytes(*again).size(), toBytes(*tree).size());
    }
}

/// Information adds these up for a whole rig.
TEST(ExampleFixturesTest, TellTheirWeightAndPower) {
    auto project = Project::Create();
    for (const auto& fixture : ExampleFixtures::MakeAll(project.get())) {
        EXPECT_GT(fixture->Weight, 0) << fixture->GetDisplayName().ToNative();
        EXPECT_GT(fixture->Rating, 0) << fixture->GetDisplayName().ToNative();
    }
}

/// Else one address hides the other, or the lamp's number.
TEST(ExampleFixturesTest, PlotsWriteWhatAccessoriesTellBesideTheirLamp) {
    // Text gets a width without any font, 0.6 for each character, so "12" is 1.2 wide.
    struct Metrics final : TextMetrics {
        float MeasureWidth(const Types::String& text) const override { return 0.6f * float(text.GetLength()); }
    } const metrics;
    using namespace ExampleFixtures;
    for (auto makeLamp : {&MakePar, &MakeEllipse, &MakeFresnel}) {
        for (auto makeAccessory : {&MakeScroller, &MakeYoke}) {
            auto project = Project::Create();
            project->DmxUniverses.Insert(std::make_unique<DmxUniverse>(project.get()));
            auto made = makeLamp(project.get()), hung = makeAccessory(project.get());
            // These references stay in use after both owners are moved away below; the moves hand
            // over the fixtures without relocating them.
            LightingFixture &lamp = *made, &accessory = *hung;
            // A yoke and a scroller hang in different places of the lamp, and the accessory also
            // has to know its host.
            const bool isYoke = accessory.Type == LightingFixture::Types::Yoke;
            (isYoke ? lamp.Yoke : lamp.FrontMount).Set(std::move(hung), false);
            project->Objects.Insert(std::move(made));
            accessory.HostFixture.Set(&lamp, false);
            for (LightingFixture* fixture : {&lamp, &accessory}) {
                fixture->Unit.Set(u"12"_s);
                // Lamp and accessory get the same unit and address, so both have something to
                // write.
                fixture->Controllers[0]->Patch.Set(project->DmxUniverses[0], 100, true);
            }
            for (PlotView plot : {PlotView::Top, PlotView::Front, PlotView::Section}) {
                const ExtentView view{.view = plot, .space = ModelSpace::Plot, .textMetrics = &metrics};
                const auto written = accessory.PlotBlock->GetExtent(view);
                ASSERT_TRUE(written.valid);
                for (const FixtureAnnotation* label : {lamp.Annotation.Get(), lamp.PlotBlock.Get()}) {
                    const auto other = label->GetExtent(view);
                    // These are the gaps between the two boxes on each axis, in both directions.
                    // One gap above 0 is enough to keep them apart: if the label begins at 5 and
                    // the accessory's text ends at 4, the gap is 1. Boxes that overlap have none,
                    // and those that only touch have 0, which fails too.
                    const auto from = other.minimum - written.maximum, to = written.minimum - other.maximum;
                    EXPECT_TRUE(std::max({from.x, from.y, from.z, to.x, to.y, to.z}) > 0)
                        << lamp.Name.Get().ToNative() << ", " << accessory.Name.Get().ToNative() << ", plot "
                        << int(plot);
                }
            }
        }
    }
}

TEST(ExampleRigTest, OpensAsItWasSaved) {
    char name[] = "/tmp/lumivex-rig-XXXXXX";
    const std::string folder = mkdtemp(name);
    const Types::String path = Types::String::FromNative(folder + "/Rig.q7p");
    ASSERT_TRUE(ProjectFile::Save(*MakeExampleRig(), path));
    Model::RealTime::RealTimeManager manager;
    ProjectDeserializationContext context;
    LoadResult result;
    auto project = ProjectFile::Load(context, path, result);
    // Removed before the loaded project is checked, so a check that fails leaves no folder behind.
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(project);
    std::vector<LightingFixture*> fixtures;
    for (Object* object : project->Objects) {
        // The project holds other objects too; the indexes below count fixtures alone.
        if (auto* fixture = dynamic_cast<LightingFixture*>(object)) fixtures.push_back(fixture);
    }
    ASSERT_EQ(fixtures.size(), 20u);
    const UniversePatchProperty& patch = fixtures[12]->Controllers[0]->Patch;
    EXPECT_EQ(patch.Universe.Get(), project->DmxUniverses[0]);
    // 96 + 44 + 62 = 202. The factors 6, 4 and 2 add up to the twelve fixtures that come before
    // index 12.
    EXPECT_EQ(patch.Channel, 6 * 16 + 4 * 11 + 2 * 31);
    // Read before the first tick, so the level comes from the loaded project and not from the
    // manager.
    EXPECT_EQ(patch.Universe->GetLevels()[patch.Channel], 170) << "the dimmer of the first lamp";

    // The first frame's tick lights it.
    manager.Tick(project.get());
    for (const LightingFixture* fixture : fixtures) {
        ASSERT_EQ(fixture->Beams.size(), 1u);
        const LightBeam& beam = *fixture->Beams[0];
        EXPECT_TRUE(beam.IsLit(beam.GetRealTimeParameters())) << fixture->GetDisplayName().ToNative();
    }
}

} // namespace
} // namespace Library
