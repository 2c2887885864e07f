/*
 * Builds the global resources from a full resource table, from one without pictures and from one
 * that also lacks a shader. The first two must succeed and the last must fail.
 */
#include "UI/Gx/Drawing/GlobalResources.h"

#include "Application/Resources/EmbeddedResources.h"

#include <gtest/gtest.h>

namespace UI::Gx {
namespace {

TEST(GlobalResourcesTest, NeedsEveryProgramButNotEveryPicture) {
    std::unique_ptr<Renderer> renderer = Renderer::Create();
    ASSERT_TRUE(renderer);
    Core::Resources::SetTable(EmbeddedResources);
    EXPECT_TRUE(GlobalResources::Create(*renderer));

    std::vector<Core::Resources::Entry> table;
    for (const Core::Resources::Entry* entry = EmbeddedResources; entry->name; ++entry) {
        if (!std::string_view(entry->name).starts_with("Images/")) table.push_back(*entry);
    }
    // An entry without a name ends the table, as the loop above relies on.
    table.push_back({});
    Core::Resources::SetTable(table.data());
    std::unique_ptr<GlobalResources> resources = GlobalResources::Create(*renderer);
    ASSERT_TRUE(resources);
    EXPECT_FALSE(resources->dot);
    EXPECT_TRUE(resources->quadXZ);

    // The end entry's null name must not reach string_view. Erasing keeps the vector's storage, so
    // the pointer given to SetTable stays valid.
    std::erase_if(table, [](const Core::Resources::Entry& entry) {
        return entry.name && std::string_view(entry.name).starts_with("Gx/Shaders/PartialScreenspaceVS");
    });
    EXPECT_FALSE(GlobalResources::Create(*renderer));
    Core::Resources::SetTable(nullptr);
}

} // namespace
} // namespace UI::Gx
