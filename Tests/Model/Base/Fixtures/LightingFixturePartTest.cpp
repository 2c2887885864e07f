/*
 * Tests the shapes of fixture parts and accessories and how a part is stored. Build makes a fresh
 * housing of a given kind and returns its bounds, which the tests compare with the sizes asked
 * for. Other tests check that equal housings share one model and that a part survives records,
 * trees and cloning. The last one measures how accessories extend from the aperture.
 */
#include "Model/Base/Fixtures/LightingFixturePart.h"

#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/GeometryCheck.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Vector3f;

class LightingFixturePartTest : public testing::Test {
  protected:
    // Every call replaces the body member, so a test that needs two housings at once must move the
    // first one out beforehand. The place at y = 1 shows whether the geometry is really offset and
    // not just built around the origin.
    BoundingBox Build(uint32_t kind, float width, float height, float length, float aperture, int32_t connector = 0) {
        body = std::make_unique<LightingFixtureBody>(project.get());
        body->Kind = kind;
        body->Width = width;
        body->Height = height;
        body->Length = length;
        body->ApertureWidth = aperture;
        body->Build({0, 1, 0}, connector);
        return body->GetBounds({});
    }

    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<LightingFixtureBody> body;
};

TEST_F(LightingFixturePartTest, HousingsHaveTheirSizes) {
    // A housing stands along y, so its size is width, length, height. Kinds differ in where the
    // part's place lies along the length of 0.6: for kind 0 in the middle, for kind 21 a quarter
    // from the top (0.15 and -0.45), for kind 101 a third (0.2 and -0.4).
    struct Case {
        uint32_t kind;
        Vector3f size;
        float top, aperture; // from the part's place
    };
    // 0.3 wide, 0.2 high, 0.6 long, with an aperture of 0.1.
    constexpr Case cases[] = {
        {0, {0.3f, 0.6f, 0.2f}, 0.3f, -0.3f},    {1, {0.3f, 0.6f, 0.2f}, 0.3f, -0.3f},
        {2, {0.3f, 0.6f, 0.2f}, 0.3f, -0.3f},    {20, {0.3f, 0.6f, 0.3f}, 0.3f, -0.3f},
        {21, {0.3f, 0.6f, 0.2f}, 0.15f, -0.45f}, {100, {0.3f, 0.6f, 0.2f}, 0.3f, -0.3f},
        {101, {0.3f, 0.6f, 0.2f}, 0.2f, -0.4f},  {102, {0.3f, 0.6f, 0.2f}, 0.2f, -0.4f},
        {200, {0.3f, 0.6f, 0.21f}, 0, 0},        {220, {0.7f, 0.6f, 0.2f}, 0, 0},
        {250, {0.3f, 0.6f, 0.2f}, 0, 0},         {251, {0.3f, 0.6f, 0.2f}, 0, 0},
        {252, {0.3f, 0.6f, 0.2f}, 0, 0},         {322, {0.3f, 0.6f, 0.2f}, 0.3f, -0.3f},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.kind);
        BoundingBox bounds = Build(c.kind, 0.3f, 0.2f, 0.6f, 0.1f);
        Vector3f size = bounds.GetSize();
        EXPECT_NEAR(size.x, c.size.x, 1e-5);
        EXPECT_NEAR(size.y, c.size.y, 1e-5);
        // Ten sides reach a little less far across.
        EXPECT_NEAR(size.z, c.size.z, 0.06f * c.size.z);
        // The part stands at y = 1, so for kind 21 the top lies at 1.15 and the aperture at 0.55.
        EXPECT_NEAR(bounds.maximum.y, 1 + c.top, 1e-5);
        EXPECT_NEAR(body->GetAperturePoint().y, 1 + c.aperture, 1e-5);
    }
    EXPECT_NEAR(Build(1, 0.2f, 0.3f, 0.6f, 0.1f).GetSize().z, 0.3f, 0.02f) << "higher than wide";
    EXPECT_NEAR(Build(200, 0.3f, 0.2f, 0.1f, 0, 4).GetSize().x, 0.31f, 1e-5) << "with its connector";
    // A width of 0 and a height that is not a number must still give finite bounds.
    EXPECT_TRUE(Build(1, 0, NAN, 0.6f, 0.1f).GetSize().IsFinite());
}

TEST_F(LightingFixturePartTest, EqualHousingsShareAModel) {
    Build(100, 0.3f, 0.3f, 0.5f, 0.2f);
    // Keeps the first housing alive while the second is built, so that the comparison is between
    // two living models.
    auto first = std::move(body);
    Build(100, 0.3f, 0.3f, 0.5f, 0.2f);
    EXPECT_EQ(first->GetModel(), body->GetModel());
    // A difference of 0.01 in the aperture is enough to need a model of its own.
    Build(100, 0.3f, 0.3f, 0.5f, 0.21f);
    EXPECT_NE(first->GetModel(), body->GetModel());
}

TEST_F(LightingFixturePartTest, KeepsAxesAndHousing) {
    LightingFixturePart part(project.get());
    part.HostPartIndex = 2;
    part.HostAxis = LightingFixturePart::Axes::Tilt;
    part.HostAxisIndex = 1;
    part.HostAxisOrigin = {0, -0.445f, 0};
    part.HostAxisDirection = {1, 0, 0};
    part.HostAxisRange = 270;
    part.Body->Kind = 100;
    part.Body->Color = {1, 2, 3, 4};
    // Spells out the stored layout field by field, so a change of order or type shows up as
    // different bytes. The numbers behind the colour are not set by the test and come from the
    // defaults of a new part, so changing those breaks this test too.
    Record record(2, 2, 1, part.HostAxisOrigin, part.HostAxisDirection, 270.0f, 0.0f, 100, part.Body->Color, 0.3f, 0.3f,
                  0.5f, 0.25f, false);
    EXPECT_EQ(WriteRecord(part, 2022000018).bytes, record.bytes);
    for (const auto& copy : {PassThrough(part, 2022000018), PassThroughTree(part), part.Clone(project.get())}) {
        ASSERT_TRUE(copy);
        // Writing each copy again and comparing bytes covers all stored fields without naming
        // them.
        EXPECT_EQ(WriteRecord(*copy, 2022000018).bytes, record.bytes);
    }
    // The model is created in the project's own store, and the flag marks the geometry as custom.
    // Both are needed for the second half of the test, which checks that the flag survives a tree.
    part.Body->StoredModel.Load(StoredBodyModel::Create(new BodyModel, project->GetBodyModelStore()));
    part.Body->hasCustomGeometry = true;
    ExpectStable(part, {2022000018});
    EXPECT_TRUE(PassThroughTree(part)->Body->hasCustomGeometry);
}

TEST_F(LightingFixturePartTest, AccessoriesHangBelowTheAperture) {
    using Kinds = LightingFixtureAccessoryBody::Kinds;
    LightingFixtureAccessoryBody accessory(project.get());
    accessory.Position = {0, -1, 0};
    accessory.Width = accessory.Height = 0.2f;
    // The geometry depends on the kind, so it has to be built again after each change before the
    // bounds mean anything.
    auto build = [&](Kinds kind) {
        accessory.Kind = kind;
        accessory.BuildGeometry();
        return accessory.GetBounds({});
    };
    EXPECT_FALSE(build(Kinds::None).valid);
    BoundingBox hat = build(Kinds::TopHat);
    // The hat is 1.2 times as wide as the aperture, 0.2 * 1.2 = 0.24, and just as long. Its upper
    // edge stays at the accessory's place, y = -1.
    EXPECT_NEAR(hat.GetSize().x, 0.24f, 1e-5);
    EXPECT_NEAR(hat.GetSize().y, 0.24f, 1e-5);
    EXPECT_NEAR(hat.maximum.y, -1, 1e-5);
    BoundingBox half = build(Kinds::HalfTopHat);
    EXPECT_NEAR(half.maximum.z, 0, 1e-5);
    // Half a hat keeps the side towards negative z. Its full radius would be 0.12, and the bound
    // leaves room for flat sides.
    EXPECT_LT(half.minimum.z, -0.11f);

    // At 4/7 the leaves hang straight down. They are 0.8 times the aperture long, 0.2 * 0.8 =
    // 0.16, which puts their lower edge at -1.16.
    std::ranges::fill(accessory.LeafValues, 4 / 7.0f);
    BoundingBox straight = build(Kinds::BarnDoors);
    EXPECT_NEAR(straight.minimum.y, -1.16f, 1e-5);
    std::ranges::fill(accessory.LeafValues, 0.0f);
    BoundingBox open = build(Kinds::BarnDoors);
    // At 0 the leaves lean outwards by 40 degrees. Half the aperture plus the sideways part of a
    // leaf gives 0.1 + 0.16 * 0.643, about 0.203, on all four sides.
    const float reach = 0.1f + 0.16f * std::sin(40 * 3.14159265f / 180);
    for (float side : {-open.minimum.x, open.maximum.x, -open.minimum.z, open.maximum.z})
        EXPECT_NEAR(side, reach, 1e-4);
    // Closing one leaf must pull in one side alone, which shows which index belongs to which side.
    accessory.LeafValues[0] = 1;
    EXPECT_GT(build(Kinds::BarnDoors).minimum.z, -reach + 0.05f) << "the first leaf stands at the back";
    EXPECT_NEAR(build(Kinds::Hood).GetSize().x, 0.2f * 2.67f, 1e-5);
}

} // namespace
} // namespace Model::Base
