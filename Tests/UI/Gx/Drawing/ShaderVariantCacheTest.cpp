/*
 * Asks a shader cache for variants, some of them twice, and counts log lines to see how often it
 * really tried. Equal defines must give the same shader and different ones another.
 */
#include "UI/Gx/Drawing/ShaderVariantCache.h"

#include "Core/Log.h"
#include "UI/Gx/Shaders/ShaderRunner.h"

namespace UI::Gx {

using ShaderVariantCacheTest = ShaderRunner;

TEST_F(ShaderVariantCacheTest, MakesEveryVariantOnce) {
    struct CountingSink final : Core::LogSink {
        void Log(Core::LogLevel, const Core::Types::String&, const Core::Types::String&) override { ++lines; }
        int lines = 0;
    } sink;
    Core::Logger::SetSink(&sink);
    Core::Logger::SetEnabled(true);

    Device::Scope scope(renderer->GetDevice());
    ShaderVariantCache cache(*renderer);
    const char* defines[] = {"DONT_USE_TANGENT_SPACE", "USE_TEX_COORD_0"};
    // The second define contains the whole of the other list's, so a comparison by parts of names
    // would mix them up.
    const char* others[] = {"DONT_USE_TANGENT_SPACE", "DONT_USE_TEX_COORD_0"};
    auto get = [&](const char* const* names) {
        return cache.GetVariant(
            {.kind = ShaderKind::Vertex, .name = "DeferredGBufferVS", .defines = names, .defineCount = 2});
    };
    EXPECT_TRUE(get(defines));
    EXPECT_EQ(get(defines), get(defines));
    EXPECT_NE(get(defines), get(others));
    EXPECT_EQ(sink.lines, 0);

    // The failure is remembered as well: two requests log one line.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(cache.GetVariant({.kind = ShaderKind::Fragment, .name = "MissingFS"}));
    EXPECT_EQ(sink.lines, 1);
    Core::Logger::SetEnabled(false);
    // The sink is a local variable, so the logger must let go of it before the test ends.
    Core::Logger::SetSink(nullptr);
}

} // namespace UI::Gx
