/*
 * Drives effect fixtures through their controls and checks the particles they give off, then
 * checks how they are stored. Each test adds fixtures to one project, sets the flow with Open and
 * counts particles with CountParticles, which runs the shared real-time manager. Open has to come
 * first, because counting only lets time pass and reads the cloud.
 */
#include "Model/Base/Fixtures/EffectFixture.h"

#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Effects = EffectFixture::Effects;

using namespace Core;

class EffectFixtureTest : public testing::Test {
  protected:
    EffectFixture* Add(Effects type) {
        project->Objects.Insert(std::make_unique<EffectFixture>(project.get(), type));
        // The project owns the fixture and the caller borrows it. The last object is taken to be
        // the one just inserted.
        return static_cast<EffectFixture*>(project->Objects[project->Objects.GetCount() - 1]);
    }
    size_t CountParticles(const EffectFixture& fixture) {
        // Seven updates, at 1000, 1050 and so on to 1300, give the source time to emit.
        for (uint32_t now = 1000; now <= 1300; now += 50) {
            manager.SetFixedTime(now);
            manager.Update();
        }
        RealTime::ParticleSource::Cloud cloud;
        fixture.GetSource()->CopyTo(cloud);
        return cloud.particles.size();
    }
    void Open(EffectFixture& fixture, float flow) {
        fixture.SetControl(FixtureControl::MotionRotation, 0, flow, false, nullptr);
        // The control only sets a target. The mechanics are advanced to it, then the fixture is
        // handed the result by direct call.
        fixture.GetMechanical().Advance(0, -1);
        fixture.MechanicalChanged(fixture.GetMechanical());
    }

    RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(EffectFixtureTest, FlamesAreOpenOrClosedWaterFlows) {
    // The flow travels as MotionRotation. Water at 0 and gas at 0.5 must give no particles, while
    // fire at 0.6 must.
    for (auto [type, flow, isOpen] : {std::tuple(Effects::Water, 0.3f, true), std::tuple(Effects::Water, 0.0f, false),
                                      std::tuple(Effects::Fire, 0.6f, true), std::tuple(Effects::Gas, 0.5f, false)}) {
        EffectFixture* fixture = Add(type);
        fixture->FloorOffset.Set(10);
        Open(*fixture, flow);
        EXPECT_EQ(CountParticles(*fixture) > 0, isOpen) << int(type) << " " << flow;
    }
}

TEST_F(EffectFixtureTest, JetsPanClockwiseFromAbove) {
    EffectFixture* jet = Add(Effects::Water);
    jet->FloorOffset.Set(10);
    // Tilted to the front, then a quarter turn.
    jet->SetControl(FixtureControl::Tilt, 0, 1, false, nullptr);
    jet->SetControl(FixtureControl::Pan, 0, 0.5f, false, nullptr);
    Open(*jet, 1);
    ASSERT_GT(CountParticles(*jet), 0u);
    RealTime::ParticleSource::Cloud cloud;
    jet->GetSource()->CopyTo(cloud);
    // The cloud must lie mostly along negative x: with z at 0.5, x has to be below -1. A turn the
    // other way or no turn fails.
    EXPECT_LT(cloud.center.x, -2 * std::abs(cloud.center.z));
}

TEST_F(EffectFixtureTest, OldVersionsKnowOnlyWater) {
    for (auto [type, isKnown] : {std::pair(Effects::Water, true), std::pair(Effects::Gas, false)}) {
        EffectFixture* fixture = Add(type);
        fixture->TiltRange.Set(45);
        // An empty record means that the version can't store the type. One version later both
        // types are written.
        EXPECT_EQ(!WriteRecord<Object>(*fixture, 2021000019).bytes.empty(), isKnown);
        auto read = ReadObject(project.get(), 2021000020, WriteRecord<Object>(*fixture, 2021000020));
        ASSERT_TRUE(read);
        EXPECT_EQ(static_cast<EffectFixture&>(*read).EffectType, type);
        EXPECT_EQ(static_cast<EffectFixture&>(*read).TiltRange, 45);
    }
}

TEST_F(EffectFixtureTest, OldWaterJetsArePumpsInPlots) {
    ModelResources resources;
    resources.pump = std::make_unique<PlotSymbol>(project.get());
    resources.pump->Name.Load(u"Pump"_s);
    EffectFixture* fixture = Add(Effects::Water);
    Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Selectable"_s, nullptr);
    ProjectSerializationContext writing;
    ASSERT_TRUE(fixture->WriteRecordTree(writing, *tree));
    ProjectDeserializationContext reading;
    reading.version = SoftwareVersion::TreeWriter;
    std::unique_ptr<Object> read = ObjectFactory::ReadTree(reading, *tree, project.get());
    ASSERT_TRUE(read);
    // The test never gives the fixture a symbol, so one found here was assigned while reading.
    const PlotSymbol* symbol = static_cast<Fixture&>(*read).PlotSymbol.Get();
    ASSERT_TRUE(symbol);
    EXPECT_EQ(symbol->Name.Get(), u"Pump");
}

} // namespace
} // namespace Model::Base
