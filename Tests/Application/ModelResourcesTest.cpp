/*
 * Loads the models built into the program and checks samples of them, then assembles a whole
 * figure. The resource table has to be set before loading. The loaded set registers itself as the
 * current one, and the test holds on to it until the end, while the actor is built.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Core/Resources.h"
#include "Interoperability/ModelResourceLoader.h"
#include "Model/Base/Project/Project.h"
#include "Model/Wizards/Actor.h"

#include <gtest/gtest.h>

namespace Interoperability {

using Core::Types::Composite::BoundingBox;
using LaserPoint = Communication::Base::LaserImage::Point;
using Model::Base::ModelResources;
using Model::Wizards::Actor;

TEST(ModelResourcesTest, AreBuiltIn) {
    Core::Resources::SetTable(EmbeddedResources);
    std::unique_ptr<ModelResources> resources = ModelResourceLoader::Load();
    ASSERT_TRUE(resources);
    EXPECT_EQ(ModelResources::GetCurrent(), resources.get());
    EXPECT_EQ(resources->videoTestCard->GetWidth(), 1920u);
    // Lasers show what lies between 0 and 1.
    for (auto axis : {&LaserPoint::x, &LaserPoint::y}) {
        // The projection compares points by one coordinate, but minmax returns whole points, so
        // the coordinate is read from them again.
        const auto [least, greatest] = std::ranges::minmax(resources->laserTestCard->GetPoints(), {}, axis);
        EXPECT_EQ(least.*axis, 0);
        EXPECT_EQ(greatest.*axis, 1);
    }
    EXPECT_EQ(resources->pump->Name.Get(), u"Centrifugal Pump");
    ASSERT_TRUE(resources->sphere && resources->simpleSphere);

    // A whole actor is as high as it says, and none of its parts is missing.
    auto project = Model::Base::Project::Create();
    std::unique_ptr<Actor> actor = Actor::Create(project.get());
    actor->LegsPose.Load(0);
    actor->Moustache.Load(true);
    actor->Beard.Load(true);
    for (int32_t shoes : {Actor::PlainShoes, Actor::HighHeels}) {
        actor->ShoeType.Load(shoes);
        // Building again on the same actor also covers the change from one pair of shoes to the
        // other.
        actor->BuildBody();
        for (const auto* part : actor->GetParts()) {
            EXPECT_GT(part->Body->GetModel()->GetPolygonCount(), 0u);
        }
        const BoundingBox extent = actor->GetExtent({});
        EXPECT_NEAR(extent.minimum.y, 0, 0.01f);
        // Heels add 4 cm. With 2 cm of tolerance the two ranges meet only at 1.78, so shoes
        // without effect would fail.
        EXPECT_NEAR(extent.maximum.y, shoes == Actor::HighHeels ? 1.80f : 1.76f, 0.02f);
    }
}

} // namespace Interoperability
