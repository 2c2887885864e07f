/*
 * Checks what the light buffer hands to the GPU by reading its buffers back. Records and apertures
 * are set by slot, then Update packs the lit records one after another and lists them by screen
 * tile, so the reads must come after it. Both tests need a renderer and keep its device scope open
 * for the GL calls.
 */
#include "UI/Gx/Lights/LightBuffer.h"
#include "UI/Gx/Gpu/OpenGl.h"

#include <gtest/gtest.h>

namespace UI::Gx {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;

template<class T>
std::vector<T> Read(const Buffer& buffer, size_t count, size_t first = 0) {
    // Count and first are in elements of T, not bytes, so the same offset names another place once
    // the type changes.
    std::vector<T> values(count);
    glGetNamedBufferSubData(buffer.GetName(), first * sizeof(T), count * sizeof(T), values.data());
    return values;
}

TEST(LightBufferTest, PacksBeamsThatCanBeSeen) {
    std::unique_ptr<Renderer> renderer = Renderer::Create();
    ASSERT_TRUE(renderer);
    Device::Scope scope(renderer->GetDevice());
    Ref<LightBuffer> buffer = LightBuffer::Create(*renderer, {.capacity = 4, .aperturesPerLight = 7});
    ASSERT_TRUE(buffer);

    // Depth runs from 0 at a distance of 0.1 to 1 at about 100: a point 0.1 ahead gets 0.1001 -
    // 0.1001 = 0.
    const Matrix4f projection = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1.001f, -1, 0, 0, -0.1001f, 0}};
    LightBeamRecord record;
    record.clipMatrix = projection; // lights exactly what the view shows
    record.imageTextureMatrix = Matrix4f::Translation(1, 2, 3);
    record.color = {1, 2, 3};
    record.intensity = 2;
    record.coneAngle = 2;
    record.lit = true;
    buffer->SetRecord(0, record);
    buffer->SetRecord(1, LightBeamRecord());
    // Slot 0 went in without this. Both get packed, yet the tile lists further down hold just the
    // shadowed one.
    record.shadowed = true;
    buffer->SetRecord(3, record);
    const std::vector<LightBeamAperture> apertures(9, {{0.25f, 0.5f}, {0.75f, 1}});
    buffer->SetApertures(3, apertures);
    buffer->SetApertureColors(3, std::vector<LightBeamApertureRecord>(9, {1, 2, 3, 4}));
    buffer->Update({}, projection);

    // From slot to packed index: slot 1 is unlit and slot 2 was not set, so both map to 0xFFFFFFFF
    // and slot 3 moves up to index 1.
    EXPECT_EQ(Read<uint32_t>(*buffer->reverseIndexMapping, 4), (std::vector<uint32_t>{0, 0xFFFFFFFF, 0xFFFFFFFF, 1}));
    BeamLightSource light = Read<BeamLightSource>(*buffer->lights, 2)[1];
    EXPECT_EQ(light.Color.z, 6);
    EXPECT_NEAR(light.CosHalfFieldAngle, 0.5403, 1e-4); // cos 1
    EXPECT_EQ(light.ImageTextureMatrixTranspose[3], 1);
    // Apertures stay at their slot's place, 3 * 7 = 21, although the light itself was packed to
    // index 1.
    EXPECT_EQ(light.ApertureDataStart, 21u);
    EXPECT_EQ(light.ApertureCount, 7u); // no more than there is room for
    EXPECT_EQ(Read<float>(*buffer->apertureData, 4, 21 * 4), (std::vector{0.25f, 0.5f, 0.75f, 1.f}));
    // The last aperture with room is 21 + 6 = 27, at four floats each.
    EXPECT_EQ(Read<float>(*buffer->apertureColorData, 4, 27 * 4), (std::vector{1.f, 2.f, 3.f, 4.f}));

    // Only the second light throws light, and it reaches every tile.
    EXPECT_EQ(buffer->CountAssignments(), 128u);
    EXPECT_EQ(Read<uint32_t>(*buffer->clusterLightIndexList, 128), std::vector(128, 1u));
    // Half a turn puts the lit volume behind the camera, so no tile may list it.
    buffer->Update(Matrix4f::RotationY(3.14159265f), projection);
    EXPECT_EQ(buffer->CountAssignments(), 0u);
}

TEST(LightBufferTest, PacksLitSpheres) {
    std::unique_ptr<Renderer> renderer = Renderer::Create();
    ASSERT_TRUE(renderer);
    Device::Scope scope(renderer->GetDevice());
    Ref<LightBuffer> buffer =
        LightBuffer::Create(*renderer, {.kind = LightBufferDescription::Kind::Spheres, .capacity = 2});
    ASSERT_TRUE(buffer);
    // Spheres were given no apertures per light, and an empty list has to be accepted for them
    // too.
    buffer->SetApertures(0, {});
    buffer->SetRecord(1, LightSphereRecord{.lit = true,
                                           .color = {1, 2, 3},
                                           .position = {4, 5, 6},
                                           .radius = 7,
                                           .range = 9,
                                           .fadeStart = 8,
                                           .slot = 1});
    buffer->Update({}, {});
    EXPECT_EQ(Read<float>(*buffer->lights, 16), (std::vector<float>{1, 2, 3, 1, 4, 5, 6, 7, 4, 5, 6, 7, 7, 9, 8, 1}));
    // The 17th word is a whole number, so it can't be compared among the 16 floats above.
    EXPECT_EQ(Read<uint32_t>(*buffer->lights, 1, 16)[0], 1u);
}

} // namespace
} // namespace UI::Gx
