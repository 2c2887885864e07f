/*
 * Checks the direction and handedness of generated tangents on two triangles that share no corner,
 * so neither influences the other.
 */
#include "External/MikkTSpaceHelper.h"

#include <gtest/gtest.h>

using External::MikkTSpaceHelper;
using namespace Core::Types::Composite;
using Core::Types::Collections::ValBuffer;

TEST(MikkTSpaceHelperTest, TangentsFollowTheTexture) {
    // The texture's u runs along y on the first triangle and, mirrored, along -x on the second.
    const Vector3f corners[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {9, 0, 0}, {10, 0, 0}, {9, 1, 0}};
    const Vector2f coordinates[] = {{0, 1}, {0, 0}, {1, 1}, {1, 0}, {0, 0}, {1, 1}};
    ValBuffer<Vector3f> positions, normals;
    ValBuffer<Vector2f> textureCoordinates;
    ValBuffer<Vector4f> tangents;
    positions.AppendRange(corners);
    textureCoordinates.AppendRange(coordinates);
    // Without a normal for each position the call must fail.
    EXPECT_FALSE(MikkTSpaceHelper::GenerateTangents(positions, normals, textureCoordinates, tangents));
    for (int i = 0; i < 6; ++i) normals.Append({0, 0, 1});
    ASSERT_TRUE(MikkTSpaceHelper::GenerateTangents(positions, normals, textureCoordinates, tangents));
    for (int i = 0; i < 6; ++i) {
        // On the second triangle normal × tangent is (0, -1, 0) while v grows along +y, hence the
        // -1 in w.
        EXPECT_EQ(tangents[i], (i < 3 ? Vector4f{0, 1, 0, 1} : Vector4f{-1, 0, 0, -1})) << i;
    }
}
