/*
 * Checks snappers of three kinds as they come from a record: their extents, the versions that can
 * hold them, and how their handles follow them. Every snapper under test is read through the
 * fixture from the same record, with only the kind changed.
 */
#include "Model/Base/Labels/Snapper.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class SnapperTest : public testing::Test {
  protected:
    std::unique_ptr<Snapper> Read(uint32_t type) {
        // The snapper is at x = 1 and its first handle at x = 2. The second handle is too far out
        // and is read at the origin.
        Record record(Record::Object(Matrix4f::Translation(1, 0, 0)), type, Matrix4f::Translation(2, 0, 0),
                      Matrix4f::Translation(200000, 0, 0), "wall");
        return ReadRecord<Snapper>(project.get(), 2022000001, record);
    }
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(SnapperTest, EachKindHasItsExtent) {
    struct Case {
        uint32_t type;
        Vector3f minimum, maximum, placeMinimum, placeMaximum;
    };
    constexpr float h = 0.043f;
    // h is half the mark around the position at x = 1, and kind 1 reaches further, to 0.5 in x and
    // 0.2 in y. Kind 2 spans its handles, from 0 to 2, and only there do the handles have an
    // extent. With plotAdjustments the marks drop out.
    for (const Case& sample : {Case{0, {1 - h, -h, -h}, {1 + h, h, h}, {1, 0, 0}, {1, 0, 0}},
                               {1, {0.5f, -h, -h}, {1 + h, 0.2f, h}, {1, 0, 0}, {1, 0, 0}},
                               {2, {0, 0, 0}, {2, 0, 0}, {0, 0, 0}, {2, 0, 0}}}) {
        auto snapper = Read(sample.type);
        ASSERT_TRUE(snapper);
        BoundingBox mark = snapper->GetExtent({}), place = snapper->GetExtent({.plotAdjustments = true});
        EXPECT_EQ(mark.minimum, sample.minimum) << sample.type;
        EXPECT_EQ(mark.maximum, sample.maximum) << sample.type;
        EXPECT_EQ(place.minimum, sample.placeMinimum) << sample.type;
        EXPECT_EQ(place.maximum, sample.placeMaximum) << sample.type;
        EXPECT_EQ(snapper->FirstHandle->GetExtent({}).valid, sample.type == 2);
    }
}

TEST_F(SnapperTest, VersionsDifferInWhatTheyHold) {
    auto point = Read(0), line = Read(2);
    ExpectStable(*point, {2020000011, 2020000012, 2022000001, 2022000002});
    ExpectStable(*line, {2022000002, 2022000019});
    // The match text can be held from 2020000012 on; one version earlier it is lost, but the point
    // is still written.
    EXPECT_TRUE(PassThrough(*point, 2020000011)->Match.Get().IsEmpty());
    EXPECT_TRUE(PassThrough(*point, 2020000012)->Match.Get() == u"wall");
    EXPECT_TRUE(WriteRecord(*point, 2020000009).bytes.empty());
    EXPECT_TRUE(WriteRecord(*line, 2022000000).bytes.empty());
}

TEST_F(SnapperTest, HandlesGoAlong) {
    project->Layers.Add(std::make_unique<Layer>(project.get()));
    project->Objects.Add(Read(2));
    auto* line = static_cast<Snapper*>(project->Objects[0]);
    line->Layer.Set(project->Layers[0]);
    EXPECT_EQ(line->SecondHandle->Layer.Get(), project->Layers[0]);
    auto copy = line->Clone(project.get());
    EXPECT_EQ(copy->GetExtent({}).GetSize(), Vector3f(2, 0, 0));
    Snapper other(project.get());
    other.CopyProperties(*line, Object::CopyState);
    // Copying properties takes over the match text but not the kind, so the target stays a point.
    EXPECT_EQ(other.type, Snapper::Types::Point);
    EXPECT_TRUE(other.Match.Get() == u"wall");
}

} // namespace
} // namespace Model::Base
