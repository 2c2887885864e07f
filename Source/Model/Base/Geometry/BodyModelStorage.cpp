/*
 * Reads and writes body models in two forms, a tree of named nodes and a flat stream. Both readers
 * collect polygon blocks, corner lists and one texture identifier for each block, and hand them to
 * FinishReading, which checks that the lists go together, takes the hash and only then fills in
 * what is missing. The tree reader turns three older triangle layouts into blocks before it reads
 * the newest one. The stream has no names, so its reader and writer must keep the same order and
 * the same version checks.
 */
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Geometry/BodyModel.h"
#include "Model/Base/Geometry/EdgeRefiner.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Polygon3f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

/// Lists left out of files since then are filled in.
constexpr uint32_t CompleteListsVersion = 2020000013;

// The triangles of older block trees, which nothing writes any more.
struct PlainRecord {
    Vector3f vertices[3];
    uint32_t unused;
    uint8_t edges;
    uint8_t padding[3];
};
// Three corners of 12 bytes, 4 unused bytes, 1 of edges and 3 of padding make 44. The bytes of the
// file are taken as they are, so a change of layout would misread or refuse existing files.
static_assert(sizeof(PlainRecord) == 44);
struct VNCRecord {
    Polygon3f polygon;
    uint32_t unused;
};
static_assert(sizeof(VNCRecord) == 76);
struct VNTMCRecord {
    Polygon3f polygon;
    Vector2f textureCoordinates[3];
    uint32_t unused;
    std::array<uint8_t, 16> texture;
    uint32_t unusedToo;
    uint8_t edges;
    uint8_t padding[3];
};
static_assert(sizeof(VNTMCRecord) == 124);

/// Data that isn't as long as the count says counts as none, and as a failure unless the records are optional.
template<class Record>
ValBuffer<Record> ReadRecords(const IO::BlockTree& node, const String& countKey, const String& dataKey,
                              IO::StreamingContext& context, bool optional = false) {
    ValBuffer<Record> records;
    uint32_t count = 0;
    const IO::BlockTree* data = node.FindChild(dataKey);
    if (!node.GetUInt32(&context, countKey, count) || count == 0 || !data) return records;
    // Worked out in 64 bits, since 97,612,894 records of 44 bytes would wrap to 40 bytes in 32
    // bits.
    if (data->GetSize() == uint64_t(count) * sizeof(Record)) {
        records.ReadFrom(&context, data);
    } else if (!optional) {
        context.SetFailed();
    }
    return records;
}

// A list is its length in bytes and then its elements, so 36 bytes give three Vector3f and 40 are
// refused. After an earlier failure nothing is read and the list stays as it was.
template<class T>
void ReadList(IO::StreamingContext& context, IO::StreamReader& reader, ValBuffer<T>& list) {
    if (context.HasFailed()) return;
    uint32_t length = reader.ReadUInt32();
    ValBuffer<uint8_t> bytes;
    if (length % sizeof(T) != 0 || !reader.ReadBlock(bytes, length)) return context.SetFailed();
    list.Resize(uint32_t(length / sizeof(T)));
    if (length) std::memcpy(static_cast<void*>(list.GetData()), bytes.GetData(), length);
}

template<class T>
void WriteList(IO::StreamWriter& writer, const ValBuffer<T>& list) {
    uint32_t length = uint32_t(list.AsSpan().size_bytes());
    writer.WriteValue(length);
    writer.Write(list.GetData(), length);
}

/// Whether the lists go together; those that may be missing are as long as the positions or empty.
bool IsConsistent(const BodyModel& model) {
    uint32_t corners = model.Positions.GetCount();
    // The counts come from the file: in 32 bits, two blocks of 2147483648 triangles would add up
    // to 0 and pass for an empty model.
    uint64_t polygons = 0;
    for (const BodyModel::PolygonBlock& block : model.PolygonBlocks) polygons += block.PolygonCount;
    auto fits = [&](const auto& list) { return list.IsEmpty() || list.GetCount() == corners; };
    return polygons * 3 == corners && model.Normals.GetCount() == corners && fits(model.TextureCoordinates) &&
           fits(model.EdgeFlags);
}

} // namespace

Ref<BodyModel> BodyModel::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node,
                                   const Ref<ImageStore>& images) {
    Ref<BodyModel> model = new BodyModel;

    for (const PlainRecord& record : ReadRecords<PlainRecord>(node, u"PolygonCount"_s, u"Polygons"_s, context)) {
        VNTEPolygon polygon({}, record.edges);
        std::ranges::copy(record.vertices, polygon.Polygon.vertices);
        // These records have no normals, so the corners must be in place before this.
        polygon.Polygon.ComputeNormal();
        model->AddPolygon(polygon);
    }
    auto vncRecords = ReadRecords<VNCRecord>(node, u"VNCPolygonCount"_s, u"VNCPolygons"_s, context);
    // These records say nothing about edges, so all three bits are set and Refine then decides. It
    // sets the flags of every triangle added so far, so the VNTMC records, which have edges of
    // their own, must come later.
    for (const VNCRecord& record : vncRecords) model->AddPolygon({record.polygon, 7});
    if (!vncRecords.IsEmpty()) EdgeRefiner::Refine(*model, 2.5f, false);
    for (const VNTMCRecord& record :
         ReadRecords<VNTMCRecord>(node, u"VNTMCPolygonCount"_s, u"VNTMCPolygons"_s, context)) {
        VNTEPolygon polygon(record.polygon, record.edges);
        std::ranges::copy(record.textureCoordinates, polygon.TextureCoordinates);
        model->AddPolygon(polygon, images ? images->Find(Uuid::FromBytes(record.texture)) : nullptr);
    }
    // Runs parallel to PolygonBlocks: entry i belongs to block i and is a default Uuid without a
    // texture. The blocks made from older records have to be covered before the PB nodes append
    // theirs.
    std::vector<Uuid> textures;
    for (const PolygonBlock& block : model->PolygonBlocks) {
        textures.push_back(block.Texture ? block.Texture->GetIdentifier() : Uuid());
    }

    // The newest records come without blocks of their own: the nodes describe these.
    for (const VNTEPolygon& polygon :
         ReadRecords<VNTEPolygon>(node, u"VNTEPolygonCount"_s, u"VNTEPolygons"_s, context, true)) {
        model->AppendCorners(polygon);
    }
    // All blocks together must count the triangles that were read: blocks of 2 and 3 need 15
    // corners. If the optional records above had the wrong size, their corners are missing and
    // FinishReading refuses blocks that count them.
    for (const IO::BlockTree* child : node.GetChildren()) {
        if (!(child->GetName() == u"PB")) continue;
        PolygonBlock block;
        Uuid texture;
        if (const IO::BlockTree* textureNode = child->FindChild(u"T"_s)) {
            block.Texture = ImageStoredImage::ReadTree(context, *textureNode, images);
            // Taken from the file and not from the picture, so that the hash doesn't depend on
            // whether the picture could be loaded.
            textureNode->GetUuid(&context, u"I"_s, texture);
        }
        // A node without colour or count is left before anything is appended, so blocks and
        // identifiers stay parallel.
        if (!child->GetColour(&context, u"C"_s, block.Color)) continue;
        if (!child->GetUInt32(&context, u"P"_s, block.PolygonCount)) continue;
        model->PolygonBlocks.Append(block);
        textures.push_back(texture);
    }
    model->Lines = ReadRecords<Line>(node, u"LineCount"_s, u"Lines"_s, context);
    return FinishReading(context, *model, textures, false) ? model : nullptr;
}

bool BodyModel::WriteTree(ProjectSerializationContext& context, IO::BlockTree* parent, const String& name) const {
    IO::BlockTree* node = IO::BlockTree::Create(name, parent);
    for (const PolygonBlock& block : PolygonBlocks) {
        IO::BlockTree* child = IO::BlockTree::Create(u"PB"_s, node);
        child->PutColour(&context, u"C"_s, block.Color);
        if (block.Texture && !block.Texture->WriteTree(context, child, u"T"_s)) context.SetFailed();
        child->PutUInt32(&context, u"P"_s, block.PolygonCount);
    }

    ValBuffer<VNTEPolygon> polygons;
    polygons.Resize(GetPolygonCount());
    for (uint32_t i = 0; i < polygons.GetCount(); ++i) polygons[i] = GetPolygon(i);
    node->PutUInt32(&context, u"VNTEPolygonCount"_s, polygons.GetCount());
    node->PutStreamable(&context, u"VNTEPolygons"_s, &polygons);
    node->PutUInt32(&context, u"LineCount"_s, Lines.GetCount());
    if (!Lines.IsEmpty()) node->PutStreamable(&context, u"Lines"_s, &Lines);

    if (context.HasFailed()) delete node;
    return !context.HasFailed();
}

Ref<BodyModel> BodyModel::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                     const Ref<ImageStore>& images) {
    Ref<BodyModel> model = new BodyModel;
    std::vector<Uuid> textures;
    uint32_t count = reader.ReadUInt32();
    // Each turn adds one identifier, so their number serves as the counter. A count that is too
    // large ends with the first reader error, as no memory is reserved for it up front.
    while (textures.size() < count && !context.HasFailed() && !reader.HasError()) {
        PolygonBlock block;
        block.Color = reader.ReadColour();
        Uuid& texture = textures.emplace_back();
        if (reader.ReadValue<bool>()) block.Texture = ImageStoredImage::ReadStream(context, reader, images, &texture);
        float smoothness = reader.ReadValue<float>();
        float metallic = reader.ReadValue<float>();
        // The file has smoothness, the opposite of roughness: 0.25 becomes 0.75. Values that
        // aren't finite leave the block its defaults.
        if (std::isfinite(smoothness)) block.Roughness = 1 - smoothness;
        if (std::isfinite(metallic)) block.Metallic = metallic;
        block.PolygonCount = reader.ReadUInt32();
        model->PolygonBlocks.Append(block);
    }
    ReadList(context, reader, model->Positions);
    ReadList(context, reader, model->Normals);
    if (context.version >= TangentsVersion) ReadList(context, reader, model->Tangents);
    ReadList(context, reader, model->TextureCoordinates);
    ValBuffer<uint8_t> edges;
    ReadList(context, reader, edges);
    for (uint8_t edge : edges) model->EdgeFlags.Append(edge != 0);
    ReadList(context, reader, model->Lines);
    // The loop over the blocks stops at a reader error without telling the context, and
    // FinishReading asks only the context.
    if (reader.HasError()) context.SetFailed();
    return FinishReading(context, *model, textures, context.version >= CompleteListsVersion) ? model : nullptr;
}

/// The hash is that of what was read, as later references in the file name the model by it.
bool BodyModel::FinishReading(IO::StreamingContext& context, BodyModel& model, std::span<const Uuid> textures,
                              bool complete) {
    // The check comes first because the steps below rely on it: Refine, for one, takes three
    // positions for each triangle.
    if (!IsConsistent(model)) context.SetFailed();
    if (context.HasFailed()) return false;
    // The order matters: a file with 36 corners and no texture coordinates is hashed without them,
    // and only then may the model get 36. A hash taken afterwards would not match the references
    // in the file.
    uint32_t hash = model.ComputeHash(textures);
    if (complete && model.TextureCoordinates.IsEmpty()) model.TextureCoordinates.Resize(model.Positions.GetCount());
    if (complete && model.EdgeFlags.IsEmpty()) EdgeRefiner::Refine(model, 20, false);
    model.Finish();
    model.Hash = hash;
    return true;
}

void BodyModel::WriteStream(ProjectSerializationContext& context, IO::StreamWriter& writer) const {
    writer.WriteValue(PolygonBlocks.GetCount());
    for (const PolygonBlock& block : PolygonBlocks) {
        writer.WriteColour(block.Color);
        writer.WriteValue(uint8_t(bool(block.Texture)));
        if (block.Texture) block.Texture->WriteStream(context, writer);
        writer.WriteValue(1 - block.Roughness);
        writer.WriteValue(block.Metallic);
        writer.WriteValue(block.PolygonCount);
    }
    WriteList(writer, Positions);
    WriteList(writer, Normals);
    // ReadStream expects this list from the same version on; if the two checks differed, the lists
    // behind it would be read from the wrong place. For older targets HashForStream leaves the
    // tangents out too.
    if (context.targetVersion >= TangentsVersion) WriteList(writer, Tangents);
    WriteList(writer, TextureCoordinates);
    WriteList(writer, EdgeFlags);
    WriteList(writer, Lines);
}

} // namespace Model::Base
