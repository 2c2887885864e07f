/*
 * Computes a tangent for each corner of a triangle list by running the MikkTSpace library over the
 * caller's buffers. The library asks for its input and delivers results through callbacks, which
 * get at the buffers by way of the context's user data.
 */
#include "External/MikkTSpaceHelper.h"

#include <mikktspace.h>

#include <cstdlib>

namespace External {

using namespace Core::Types::Composite;

namespace {

// Borrows the buffers' memory for the length of one call, so none of them may be resized
// meanwhile.
struct Triangles {
    const Vector3f* positions;
    const Vector3f* normals;
    const Vector2f* textureCoordinates;
    Vector4f* tangents;
    int corners;
};

const Triangles& GetTriangles(const SMikkTSpaceContext* context) {
    return *static_cast<const Triangles*>(context->m_pUserData);
}

// The library counts the bytes of its tables in an int, and the largest takes 132 for a triangle.
constexpr uint32_t MostTriangles = 16'000'000;

void CopyVector(const Vector3f& from, float* to) {
    std::memcpy(to, &from, sizeof from);
}

} // namespace

bool MikkTSpaceHelper::GenerateTangents(const ValBuffer<Vector3f>& positions, const ValBuffer<Vector3f>& normals,
                                        const ValBuffer<Vector2f>& textureCoordinates, ValBuffer<Vector4f>& tangents) {
    uint32_t count = positions.GetCount();
    // Returns before tangents is touched, so it keeps its old content.
    if (normals.GetCount() != count || textureCoordinates.GetCount() != count) return false;
    // At the limit the largest table takes 132 * 16,000,000 = 2,112,000,000 bytes, just under an
    // int's 2,147,483,647.
    if (count / 3 > MostTriangles) return false;
    tangents.Clear();
    tangents.Resize(count);

    SMikkTSpaceInterface interface {};
    interface.m_alloc = [](int bytes) { return std::malloc(size_t(bytes)); };
    interface.m_free = [](void* block) { std::free(block); };
    // Rounds down: of 7 corners the last belongs to no face and is never visited.
    interface.m_getNumFaces = [](auto* context) { return GetTriangles(context).corners / 3; };
    interface.m_getNumVerticesOfFace = [](auto*, int) { return 3; };
    interface.m_getPosition = [](auto* context, float* out, int face, int corner) {
        CopyVector(GetTriangles(context).positions[face * 3 + corner], out);
    };
    interface.m_getNormal = [](auto* context, float* out, int face, int corner) {
        CopyVector(GetTriangles(context).normals[face * 3 + corner], out);
    };
    interface.m_getTexCoord = [](auto* context, float* out, int face, int corner) {
        auto [u, v] = GetTriangles(context).textureCoordinates[face * 3 + corner];
        out[0] = u;
        out[1] = v;
    };
    // Results go to the place their corner was read from: face 2, corner 1 is entry 7.
    interface.m_setTSpaceBasic = [](auto* context, const float* tangent, float sign, int face, int corner) {
        GetTriangles(context).tangents[face * 3 + corner] = {tangent[0], tangent[1], tangent[2], sign};
    };
    Triangles triangles{positions.GetData(), normals.GetData(), textureCoordinates.GetData(), tangents.GetData(),
                        int(count)};
    SMikkTSpaceContext context{&interface, &triangles};
    // Fewer than three corners make no triangle, which counts as success without asking the
    // library.
    return count < 3 || genTangSpaceDefault(&context);
}

} // namespace External
