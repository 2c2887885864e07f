/*
 * Reads regions of a picture, given in pixels, from records and checks the fractions that
 * GetNormalizedRect makes of them, including its refusal of regions that don't fit.
 */
#include "Model/Base/Surfaces/MappingRegion.h"

#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

TEST(MappingRegionTest, GivesFractionsOfThePicture) {
    auto project = Project::Create();
    // In the second case left is 960 / 1920 = 0.5 and bottom is (270 + 270) / 1080 = 0.5. The
    // third reaches 960 + 961 = 1921, one pixel too far. In the last, x plus width exceeds 32
    // bits, so a wrapped sum must not pass for a small one. Invalid rectangles have zeros for left
    // and bottom.
    struct {
        int32_t width, height, x, y, regionWidth, regionHeight;
        bool isValid;
        float left, bottom;
    } cases[] = {{1920, 1080, 0, 0, 1920, 1080, true, 0, 1},
                 {1920, 1080, 960, 270, 960, 270, true, 0.5f, 0.5f},
                 {1920, 1080, 960, 0, 961, 1080, false, 0, 0},
                 {0, 1080, 0, 0, 1, 1, false, 0, 0},
                 {1920, 1080, 0, 0, 10, 0, false, 0, 0},
                 {1920, 1080, -1, 0, 10, 10, false, 0, 0},
                 {INT32_MAX, INT32_MAX, INT32_MAX, 1, INT32_MAX, 1, false, 0, 0}};
    for (auto& each : cases) {
        Record record(Record::Item(Core::Types::Uuid::Create()), "Wall", each.width, each.height, each.x, each.y,
                      each.regionWidth, each.regionHeight);
        auto region = ReadRecord<MappingRegion>(project.get(), 2020000014, record);
        ASSERT_TRUE(region);
        MappingRegion::NormalizedRect rect = region->GetNormalizedRect();
        EXPECT_EQ(rect.valid, each.isValid);
        EXPECT_EQ(rect.left, each.left);
        EXPECT_EQ(rect.bottom, each.bottom);
    }
}

} // namespace
} // namespace Model::Base
