/*
 * Fills, compares, copies and completes triangle models whose corners lie in parallel lists, three
 * entries a triangle. Finish hashes the filled model, merges blocks of equal surface, then derives
 * the bounds and the list of drawn edges; the edges come last because they hold corner numbers,
 * which merging changes. A block stores a count but no start, so blocks and triangles must be
 * reordered together. GetSurface is the key by which blocks are compared, sorted and merged.
 */
#include "Model/Base/Geometry/BodyModel.h"

#include "Core/Types/Hash.h"

#include <tuple>

namespace Model::Base {

using Core::Types::Hash;
using Core::Types::Uuid;

namespace {

template<class T>
void AddList(uint32_t& hash, const Core::Types::Collections::ValBuffer<T>& list) {
    Hash::AddBytes(hash, list.GetData(), int64_t(list.AsSpan().size_bytes()));
}

template<class T>
bool HasSameBytes(const Core::Types::Collections::ValBuffer<T>& a, const Core::Types::Collections::ValBuffer<T>& b) {
    // memcmp must not get a null pointer even for 0 bytes, hence the test for empty lists.
    // Comparing bytes makes a NaN equal to itself and 0 different from -0.
    return a.GetCount() == b.GetCount() &&
           (a.IsEmpty() || std::memcmp(a.GetData(), b.GetData(), a.AsSpan().size_bytes()) == 0);
}

Uuid GetTextureIdentifier(const BodyModel::PolygonBlock& block) {
    return block.Texture ? block.Texture->GetIdentifier() : Uuid();
}

/// Blocks without texture come first.
auto GetSurface(const BodyModel::PolygonBlock& block) {
    const Core::Types::Color& colour = block.Color;
    // Packs the colour into one number that can be ordered: blue 1, green 2, red 3, alpha 4 give
    // 0x01020304. The cast keeps a blue of 128 or more out of int's sign bit.
    uint32_t number = uint32_t(colour.blue) << 24 | colour.green << 16 | colour.red << 8 | colour.alpha;
    return std::tuple(bool(block.Texture), GetTextureIdentifier(block), number, block.Roughness, block.Metallic);
}

} // namespace

bool BodyModel::PolygonBlock::HasSameSurface(const PolygonBlock& other) const {
    return GetSurface(*this) == GetSurface(other);
}

uint64_t BodyModel::GetSize() const {
    auto sum = [](const auto&... lists) { return ((lists.GetCapacity() * sizeof(*lists.GetData())) + ...); };
    return sizeof *this + sum(PolygonBlocks, Positions, Normals, Tangents, TextureCoordinates, EdgeFlags, EdgeList,
                              Lines, AssemblyPoints, AssemblyLines);
}

BodyModel::VNTEPolygon BodyModel::GetPolygon(uint32_t index) const {
    VNTEPolygon polygon;
    for (uint32_t k = 0; k < 3; ++k) {
        // Triangle 2 has corners 6, 7 and 8. The index isn't checked, so it must be below
        // GetPolygonCount.
        uint32_t corner = 3 * index + k;
        polygon.Polygon.vertices[k] = Positions[corner];
        polygon.Polygon.normals[k] = Normals[corner];
        if (!TextureCoordinates.IsEmpty()) polygon.TextureCoordinates[k] = TextureCoordinates[corner];
        if (!EdgeFlags.IsEmpty()) polygon.Edges |= uint8_t(EdgeFlags[corner] << k);
    }
    return polygon;
}

void BodyModel::AddPolygon(const VNTEPolygon& polygon, const Ref<ImageStoredImage>& texture) {
    // Comparing presence first means neither texture is read through null. Colour isn't compared,
    // so the triangle takes on that of the block it joins.
    bool joins = !PolygonBlocks.IsEmpty() && bool(PolygonBlocks.Last().Texture) == bool(texture) &&
                 (!texture || texture->GetIdentifier() == PolygonBlocks.Last().Texture->GetIdentifier());
    if (!joins) PolygonBlocks.Append({.Texture = texture});
    ++PolygonBlocks.Last().PolygonCount;
    AppendCorners(polygon);
}

void BodyModel::AddPolygon(const VNTEPolygon& polygon, const Vector4f (&tangents)[3]) {
    AddPolygon(polygon);
    Tangents.AppendRange(tangents);
}

void BodyModel::AppendCorners(const VNTEPolygon& polygon) {
    Positions.AppendRange(polygon.Polygon.vertices);
    Normals.AppendRange(polygon.Polygon.normals);
    TextureCoordinates.AppendRange(polygon.TextureCoordinates);
    for (int k = 0; k < 3; ++k) EdgeFlags.Append(polygon.Edges >> k & 1);
}

void BodyModel::AppendPolygons(const BodyModel& source, uint32_t first, uint32_t count) {
    auto append = [&](auto& to, const auto& from) {
        // The range counts triangles: first 4, count 2 copies 6 entries from entry 12. A list that
        // is empty in the source adds nothing; the blocks are left to the caller.
        if (!from.IsEmpty()) to.AppendRange(from.GetData() + size_t(first) * 3, size_t(count) * 3);
    };
    append(Positions, source.Positions);
    append(Normals, source.Normals);
    append(Tangents, source.Tangents);
    append(TextureCoordinates, source.TextureCoordinates);
    append(EdgeFlags, source.EdgeFlags);
}

uint32_t BodyModel::ComputeHash() const {
    std::vector<Uuid> textures;
    for (const PolygonBlock& block : PolygonBlocks) textures.push_back(GetTextureIdentifier(block));
    return ComputeHash(textures);
}

uint32_t BodyModel::ComputeHash(std::span<const Uuid> textures) const {
    uint32_t hash = 0xDDE5BD23;
    for (uint32_t i = 0; i < PolygonBlocks.GetCount(); ++i) {
        const PolygonBlock& block = PolygonBlocks[i];
        // Written out channel by channel, so the hash doesn't depend on how Color lies in memory.
        const uint8_t colour[] = {block.Color.alpha, block.Color.red, block.Color.green, block.Color.blue};
        Hash::AddBytes(hash, colour, sizeof colour);
        Hash::Uuid(hash, textures[i]);
        Hash::Value(hash, block.PolygonCount);
    }
    AddList(hash, Positions);
    AddList(hash, Normals);
    AddList(hash, Tangents);
    AddList(hash, TextureCoordinates);
    AddList(hash, EdgeFlags);
    AddList(hash, Lines);
    return hash;
}

// Goes further than equal hashes: roughness, metallic, centre point and assembly lists are
// compared here but don't enter ComputeHash. Blocks are compared in order, so the same surfaces in
// another sequence count as different.
bool BodyModel::HasSameContent(const BodyModel& other) const {
    auto isSameBlock = [](const PolygonBlock& a, const PolygonBlock& b) {
        return a.PolygonCount == b.PolygonCount && a.HasSameSurface(b);
    };
    return std::ranges::equal(PolygonBlocks, other.PolygonBlocks, isSameBlock) &&
           HasSameBytes(Positions, other.Positions) && HasSameBytes(Normals, other.Normals) &&
           HasSameBytes(Tangents, other.Tangents) && HasSameBytes(TextureCoordinates, other.TextureCoordinates) &&
           HasSameBytes(EdgeFlags, other.EdgeFlags) && HasSameBytes(Lines, other.Lines) &&
           CenterPoint == other.CenterPoint && HasSameBytes(AssemblyPoints, other.AssemblyPoints) &&
           HasSameBytes(AssemblyLines, other.AssemblyLines);
}

void BodyModel::Finish() {
    // Parts with and without tangents may have come together.
    if (Tangents.GetCount() != Positions.GetCount()) Tangents.Release();
    // Taken before the merge, so Hash keeps describing the model as it was filled; a merge that
    // moves triangles replaces ContentHash alone.
    Hash = ContentHash = ComputeHash();
    MergePolygonBlocks();
    ComputeBounds();
    BuildEdgeList();
}

void BodyModel::MergePolygonBlocks() {
    struct Run {
        const PolygonBlock* block;
        uint32_t first;
    };
    std::vector<Run> runs;
    uint32_t first = 0;
    for (const PolygonBlock& block : PolygonBlocks) {
        runs.push_back({&block, first});
        first += block.PolygonCount;
    }
    std::ranges::stable_sort(runs, {}, [](const Run& run) { return GetSurface(*run.block); });
    auto isSame = [](const Run& a, const Run& b) { return a.block->HasSameSurface(*b.block); };
    // After sorting, equal surfaces are neighbours. If there are none, the model keeps its blocks
    // in their old order, not the sorted one.
    if (std::ranges::adjacent_find(runs, isSame) == runs.end()) return;

    BodyModel merged;
    for (const Run& run : runs) {
        if (merged.PolygonBlocks.IsEmpty() || !merged.PolygonBlocks.Last().HasSameSurface(*run.block)) {
            merged.PolygonBlocks.Append(*run.block);
        } else {
            // With surfaces A, B, A of 4, 2 and 3 triangles and A sorting first, A ends with 7:
            // triangles 0 to 3, then 6 to 8.
            merged.PolygonBlocks.Last().PolygonCount += run.block->PolygonCount;
        }
        merged.AppendPolygons(*this, run.first, run.block->PolygonCount);
    }
    // The runs point into the old blocks, so these may be replaced only now. Lines, centre and
    // assembly data stay untouched.
    std::swap(PolygonBlocks, merged.PolygonBlocks);
    std::swap(Positions, merged.Positions);
    std::swap(Normals, merged.Normals);
    std::swap(Tangents, merged.Tangents);
    std::swap(TextureCoordinates, merged.TextureCoordinates);
    std::swap(EdgeFlags, merged.EdgeFlags);
    ContentHash = ComputeHash();
}

void BodyModel::ComputeBounds() {
    Core::Types::Composite::BoundingBox box;
    auto include = [&](const Vector3f& point) {
        if (point.IsFinite()) box.Include(point);
    };
    for (const Vector3f& position : Positions) include(position);
    for (const Line& line : Lines) {
        include(line.Start);
        include(line.End);
    }
    BoundsCenter = box.valid ? box.GetCentre() : Vector3f();
    // Half the diagonal: a box of 3 by 4 by 12 gives 13 / 2 = 6.5.
    BoundsRadius = box.valid ? box.GetSize().GetLength() / 2 : 0;
}

void BodyModel::BuildEdgeList() {
    if (EdgeFlags.GetCount() != Positions.GetCount()) return;
    EdgeList.Clear();
    for (uint32_t corner = 0; corner < EdgeFlags.GetCount(); ++corner) {
        if (!EdgeFlags[corner]) continue;
        EdgeList.Append(corner);
        // The last corner's edge leads back to the first: corner 5 pairs with 3, corner 4 with 5.
        EdgeList.Append(corner % 3 == 2 ? corner - 2 : corner + 1);
    }
}

Core::Types::Ref<BodyModel> BodyModel::Clone(const Ref<ImageStore>& store) const {
    Ref<BodyModel> copy = new BodyModel(*this);
    for (PolygonBlock& block : copy->PolygonBlocks) block.Texture = ImageStoredImage::TransferTo(block.Texture, store);
    return copy;
}

Core::Types::Ref<BodyModel> BodyModel::CopyPolygons(const Ref<ImageStore>& store) const {
    Ref<BodyModel> copy = Clone(store);
    copy->Lines.Release();
    copy->AssemblyPoints.Release();
    copy->AssemblyLines.Release();
    copy->CenterPoint = Vector3f();
    // Lines are part of the hash and of the bounds, so both are made anew. The edge list stays
    // valid since no corner moved.
    copy->Hash = copy->ContentHash = copy->ComputeHash();
    copy->ComputeBounds();
    return copy;
}

Core::Types::Ref<BodyModel> BodyModel::ExtractPolygonBlock(uint32_t index) const {
    uint32_t first = 0;
    for (uint32_t i = 0; i < index; ++i) first += PolygonBlocks[i].PolygonCount;
    Ref<BodyModel> block = new BodyModel;
    // Only the count is set, which leaves colour, texture, roughness and metallic at their
    // defaults. The index must be that of an existing block.
    block->PolygonBlocks.Append({.PolygonCount = PolygonBlocks[index].PolygonCount});
    block->AppendPolygons(*this, first, PolygonBlocks[index].PolygonCount);
    block->Finish();
    return block;
}

} // namespace Model::Base
