/*
 * Checks how a shader's name and defines become the name of an embedded resource, and that this
 * name leads to the text of exactly that variant.
 */
#include "UI/Gx/Drawing/ShaderPack.h"

#include "Application/Resources/EmbeddedResources.h"

#include <gtest/gtest.h>

namespace UI::Gx {

TEST(ShaderPack, NamesVariantsByTheirDefines) {
    const char* defines[] = {"A", "B"};
    const char* swapped[] = {"B", "A"};
    EXPECT_EQ(GetShaderResourceName("FxaaFS", nullptr, 0), "Gx/Shaders/FxaaFS_FSMain_ps_5_0.cso");
    // A list of defines adds a suffix even when its count is 0; a null list adds none. The order
    // of the defines counts, too.
    EXPECT_EQ(GetShaderResourceName("FxaaVS", defines, 0), "Gx/Shaders/FxaaVS_VSMain_vs_5_0_0x5e81c8ed.cso");
    EXPECT_NE(GetShaderResourceName("FxaaFS", defines, 2), GetShaderResourceName("FxaaFS", swapped, 2));
}

TEST(ShaderPack, FindsTheVariantThatIsAskedFor) {
    Core::Resources::SetTable(EmbeddedResources);
    const char* defines[] = {"USE_REFLECTION_PLANE_FILTER", "DONT_USE_TANGENT_SPACE", "USE_TEX_COORD_0"};
    std::optional<std::string> text = LoadShaderText(GetShaderResourceName("DeferredGBufferFS", defines, 3));
    ASSERT_TRUE(text);
    EXPECT_TRUE(text->starts_with("#version 450 core\n"));
    for (const char* define : defines) EXPECT_NE(text->find(std::string("#define ") + define), std::string::npos);
    // Without its defines this shader is not in the table, and no other variant stands in for it.
    EXPECT_FALSE(LoadShaderText(GetShaderResourceName("DeferredGBufferFS", nullptr, 0)));
    Core::Resources::SetTable(nullptr);
}

} // namespace UI::Gx
