/*
 * Checks how a body's triangles are gathered into blocks of one surface, what Finish derives from
 * them, how copies are made, and how models go to streams and trees and come back. The models are
 * built from right triangles whose x tells them apart, so an expected order can be read from the
 * positions. The read helpers demand that a null model and a failed context come together, so a
 * test that looks only at the model covers both. Bytes are read with the version they were written
 * for, which the helpers take as an argument.
 */
#include "Model/Base/Geometry/BodyModel.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Random.h"
#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Polygon = BodyModel::VNTEPolygon;

namespace {

/// A right angle at (x, 0, 0) that faces +z.
Polygon MakeTriangle(float x = 0, uint8_t edges = 7) {
    // Bit 0 of the edges is the side from corner 0 to 1, bit 1 that from 1 to 2, bit 2 that from 2
    // to 0. So 5 draws the first and the last side, and 7 draws all three.
    return {{{{x, 0, 0}, {x + 1, 0, 0}, {x, 1, 0}}, {{0, 0, 1}, {0, 0, 1}, {0, 0, 1}}}, edges};
}

Ref<ImageStoredImage> MakeTexture() {
    // The picture gets a new identifier on each call, so textures of two calls are different
    // surfaces. The handle belongs to no store.
    return ImageStoredImage::Create(Image::CreateWithNewId(1, 1, false), nullptr);
}

ValBuffer<uint8_t> WriteStream(const BodyModel& model, uint32_t version) {
    ProjectSerializationContext context(version);
    ValBuffer<uint8_t> stream;
    IO::MemoryStreamWriter writer(&stream);
    model.WriteStream(context, writer);
    EXPECT_FALSE(context.HasFailed());
    return stream;
}

Ref<BodyModel> ReadStream(std::span<const uint8_t> stream, uint32_t version) {
    ProjectDeserializationContext context;
    context.version = version;
    IO::MemoryStreamReader reader(std::as_bytes(stream));
    Ref<BodyModel> model = BodyModel::ReadStream(context, reader, nullptr);
    // Null and failure must agree in both directions. The random damage below relies on this line,
    // as it expects nothing else of the result.
    EXPECT_EQ(context.HasFailed(), !model);
    return model;
}

Ref<BodyModel> ReadTree(const IO::BlockTree& node) {
    ProjectDeserializationContext context;
    Ref<BodyModel> model = BodyModel::ReadTree(context, node, nullptr);
    EXPECT_EQ(context.HasFailed(), !model);
    return model;
}

/// Two blocks, a texture and a line.
Ref<BodyModel> MakeRichModel() {
    Ref<BodyModel> model = new BodyModel;
    // Only this triangle has a texture, so the next one opens block 1 and the third joins it: one
    // triangle in block 0, two in block 1.
    model->AddPolygon(MakeTriangle(0, 5), MakeTexture());
    model->AddPolygon(MakeTriangle(3));
    model->AddPolygon(MakeTriangle(5));
    model->PolygonBlocks[1].Color = Color(1, 2, 3, 4);
    model->PolygonBlocks[1].Roughness = 0.25f;
    model->PolygonBlocks[1].Metallic = 0.5f;
    // Corner 4 is the second corner of the first triangle in block 1. Once that block is
    // extracted, it is corner 1.
    model->TextureCoordinates[4] = {0.5f, 0.25f};
    // The line reaches z = 9 while the triangles lie at z = 0, so bounds with and without lines
    // differ.
    model->Lines.Append({{0, 0, 0}, {0, 0, 9}, Color(9, 8, 7)});
    // Three triangles have nine corners. A list that is too short would be dropped by Finish.
    for (int i = 0; i < 9; ++i) model->Tangents.Append({1, 0, 0, 1});
    model->Finish();
    return model;
}

} // namespace

TEST(BodyModelTest, HashesAreThoseOfOtherVersions) {
    BodyModel model;
    // The expected values are literals, so a change in how the hash is computed fails here even if
    // writing and reading still agree with each other.
    EXPECT_EQ(model.ComputeHash(), 0xDDE5BD23);
    model.AddPolygon(MakeTriangle());
    EXPECT_EQ(model.ComputeHash(), 0x4ECB6E6A);
    // Roughness must not alter the hash, whereas the tangents added below must.
    model.PolygonBlocks[0].Roughness = 0;
    EXPECT_EQ(model.ComputeHash(), 0x4ECB6E6A);
    for (int i = 0; i < 3; ++i) model.Tangents.Append({1, 0, 0, 1});
    EXPECT_EQ(model.ComputeHash(), 0xF64873F9);
}

TEST(BodyModelTest, MergesBlocksOfOneSurface) {
    Ref<ImageStoredImage> texture = MakeTexture();
    BodyModel model;
    model.AddPolygon(MakeTriangle(0));
    model.AddPolygon(MakeTriangle(1), texture);
    // A second handle of the same picture. The picture decides, not the handle, so this triangle
    // joins the block before it and four triangles give three blocks.
    model.AddPolygon(MakeTriangle(2), ImageStoredImage::Create(texture->GetImage(), nullptr));
    model.AddPolygon(MakeTriangle(3, 0));
    ASSERT_EQ(model.PolygonBlocks.GetCount(), 3u);
    // Blocks 0 and 2 both have no texture and become one, for which triangle 3 moves up behind
    // triangle 0. The order by x turns from 0, 1, 2, 3 into 0, 3, 1, 2.
    model.Finish();
    ASSERT_EQ(model.PolygonBlocks.GetCount(), 2u);
    EXPECT_FALSE(model.PolygonBlocks[0].Texture);
    EXPECT_EQ(model.PolygonBlocks[1].PolygonCount, 2u);
    const float order[] = {0, 3, 1, 2};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(model.Positions[3 * i].x, order[i]);
    // Corner 3 now begins the triangle that was made without edges, so the flags have to move
    // along with the positions.
    EXPECT_FALSE(model.EdgeFlags[3]);
    // The two hashes part when Finish moves triangles. ContentHash is the one that fits the new
    // order.
    EXPECT_NE(model.Hash, model.ContentHash);
    EXPECT_EQ(model.ContentHash, model.ComputeHash());
}

TEST(BodyModelTest, KeepsTheOrderOfDifferentBlocks) {
    BodyModel model;
    model.AddPolygon(MakeTriangle(0));
    // An empty block with its own colour, which has to stay in second place through Finish.
    model.PolygonBlocks.Append({.Color = Color(0, 0, 0), .PolygonCount = 0});
    model.AddPolygon(MakeTriangle(1));
    model.Finish();
    EXPECT_EQ(model.PolygonBlocks[1].Color, Color(0, 0, 0));
    EXPECT_EQ(model.Hash, model.ContentHash);
}

TEST(BodyModelTest, FinishComputesBoundsAndEdges) {
    BodyModel model;
    model.Lines.Append({{1, 0, 0}, {1, 4, 3}, Color()});
    model.Finish();
    // The line is 5 long, from (1, 0, 0) to (1, 4, 3), so its middle is the centre and half its
    // length the radius.
    EXPECT_EQ(model.BoundsCenter, BodyModel::Vector3f(1, 2, 1.5f));
    EXPECT_EQ(model.BoundsRadius, 2.5f);
    model.AddPolygon(MakeTriangle(0, 5));
    model.Tangents.Append({1, 0, 0, 1}); // one for three corners
    model.Finish();
    // Edges 5 are the sides 0 to 1 and 2 to 0, stored as pairs of corner numbers.
    const uint32_t edges[] = {0, 1, 2, 0};
    EXPECT_TRUE(std::ranges::equal(model.EdgeList, edges));
    EXPECT_TRUE(model.Tangents.IsEmpty());
}

TEST(BodyModelTest, CopiesKeepTheSurface) {
    Ref<BodyModel> model = MakeRichModel();
    model->CenterPoint = {1, 2, 3};
    Ref<ImageStore> store = new ImageStore;
    Ref<BodyModel> clone = model->Clone(store);
    EXPECT_TRUE(clone->HasSameContent(*model));
    // Clone enters the textures into the store it is given, so the clone's picture can be found
    // there.
    EXPECT_TRUE(store->Find(model->PolygonBlocks[0].Texture->GetIdentifier()));

    Ref<BodyModel> polygons = model->CopyPolygons(store);
    EXPECT_TRUE(polygons->Lines.IsEmpty());
    EXPECT_EQ(polygons->PolygonBlocks[1].Roughness, 0.25f);
    EXPECT_LT(polygons->BoundsRadius, model->BoundsRadius);

    Ref<BodyModel> block = model->ExtractPolygonBlock(1);
    EXPECT_EQ(block->GetPolygonCount(), 2u);
    EXPECT_EQ(block->Positions[0].x, 3);
    EXPECT_EQ(block->TextureCoordinates[1].x, 0.5f);
    // Extraction takes the triangles and their texture coordinates but not the colour of the
    // block, which was (1, 2, 3, 4).
    EXPECT_EQ(block->PolygonBlocks[0].Color, BodyModel::DefaultColor);
    // Two triangles with three edges each, and two corner numbers per edge.
    EXPECT_EQ(block->EdgeList.GetCount(), 12u);
}

TEST(BodyModelTest, StreamsKeepEverythingTheirVersionHas) {
    Ref<BodyModel> model = MakeRichModel();
    for (uint32_t version : {2020000012u, 2020000013u, 2021000009u, 2021000010u, 2022000019u}) {
        SCOPED_TRACE(version);
        ValBuffer<uint8_t> stream = WriteStream(*model, version);
        Ref<BodyModel> read = ReadStream(stream.AsSpan(), version);
        ASSERT_TRUE(read);
        // Streams hold tangents from 2021000010 on. In older ones they are lost, and that alone
        // makes the content differ.
        bool hasTangents = version >= 2021000010;
        EXPECT_EQ(read->Tangents.GetCount(), hasTangents ? 9u : 0);
        EXPECT_EQ(read->HasSameContent(*model), hasTangents);
        EXPECT_EQ(read->Positions, model->Positions);
        EXPECT_EQ(read->PolygonBlocks[1].Roughness, 0.25f);
        EXPECT_EQ(read->PolygonBlocks[1].Color, Color(1, 2, 3, 4));
        // Writing what was read must give the same bytes, which also covers fields that have no
        // check of their own here.
        EXPECT_EQ(WriteStream(*read, version), stream);
    }
}

TEST(BodyModelTest, ListsMissingInStreamsAreFilled) {
    BodyModel model;
    model.AddPolygon(MakeTriangle());
    model.TextureCoordinates.Release();
    model.EdgeFlags.Release();
    for (uint32_t version : {2020000012u, 2020000013u}) {
        Ref<BodyModel> read = ReadStream(WriteStream(model, version).AsSpan(), version);
        ASSERT_TRUE(read);
        // Both versions give one hash although only the later one ends with filled lists, so it
        // has to be taken before the lists are filled.
        EXPECT_EQ(read->Hash, 0x8A51CD1B); // of what was read
        EXPECT_EQ(read->GetPolygon(0).Edges, version == 2020000013 ? 7 : 0);
        EXPECT_EQ(read->TextureCoordinates.GetCount(), version == 2020000013 ? 3u : 0);
    }
}

TEST(BodyModelTest, DamagedStreamsFail) {
    constexpr uint32_t version = 2022000019;
    const ValBuffer<uint8_t> stream = WriteStream(*MakeRichModel(), version);
    // Starts with an empty stream. Every cut, wherever it falls, must yield null.
    for (uint32_t length = 0; length < stream.GetCount(); length += 3) {
        EXPECT_FALSE(ReadStream(stream.AsSpan().first(length), version)) << length;
    }
    Types::Random random(11);
    for (int i = 0; i < 3000; ++i) {
        ValBuffer<uint8_t> damaged = stream;
        // Both writes may hit the same place or put back the old value, and a changed coordinate
        // is still a coordinate. The stream may therefore stay readable, and no result is
        // expected.
        for (int j = 0; j < 2; ++j) damaged[random.Next() % damaged.GetCount()] = uint8_t(random.Next());
        ReadStream(damaged.AsSpan(), version);
    }

    // Counts whose sum is right only in 32 bits.
    BodyModel model;
    model.AddPolygon(MakeTriangle());
    // The sum is 0x100000001, which 32 bits cut to 1, just the number of triangles present. The
    // reader has to add in a wider type to notice.
    model.PolygonBlocks[0].PolygonCount = 0x80000000;
    model.PolygonBlocks.Append({.PolygonCount = 0x80000001});
    EXPECT_FALSE(ReadStream(WriteStream(model, version).AsSpan(), version));
}

TEST(BodyModelTest, TreesKeepTriangles) {
    Ref<BodyModel> model = MakeRichModel();
    ProjectSerializationContext writing;
    Ref<IO::BlockTree> root = IO::BlockTree::Create(u"Root"_s, nullptr);
    ASSERT_TRUE(model->WriteTree(writing, root.Get(), u"Body"_s));
    // Three triangles of 100 bytes each.
    EXPECT_EQ(root->FindChild(u"Body"_s)->FindChild(u"VNTEPolygons"_s)->GetSize(), 300u);
    Ref<BodyModel> read = ReadTree(*root->FindChild(u"Body"_s));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Positions, model->Positions);
    EXPECT_EQ(read->TextureCoordinates, model->TextureCoordinates);
    EXPECT_EQ(read->EdgeFlags, model->EdgeFlags);
    EXPECT_EQ(read->PolygonBlocks[0].Texture->GetIdentifier(), model->PolygonBlocks[0].Texture->GetIdentifier());
    EXPECT_EQ(read->PolygonBlocks[1].Color, Color(1, 2, 3, 4));
    // The model had 0.25. Trees don't carry the roughness, so reading gives 0.8, while the colour
    // survives.
    EXPECT_EQ(read->PolygonBlocks[1].Roughness, 0.8f);
    EXPECT_EQ(read->Lines[0].End.z, 9);
}

TEST(BodyModelTest, ReadsTheTrianglesOfOldTrees) {
    const struct {
        const char16_t *count, *data;
        uint32_t size, edgeByte; // 0 for records without one
        uint8_t edges;
    } kinds[] = {
        {u"PolygonCount", u"Polygons", 44, 40, 5},
        {u"VNCPolygonCount", u"VNCPolygons", 76, 0, 7}, // open edges, found by the refiner
        {u"VNTMCPolygonCount", u"VNTMCPolygons", 124, 120, 5},
    };
    for (const auto& kind : kinds) {
        SCOPED_TRACE(kind.size);
        const Polygon triangle = MakeTriangle();
        std::vector<uint8_t> record(kind.size);
        // Records of 44 bytes begin with three positions (36 bytes), the larger ones with three
        // normals as well (72 bytes). What isn't copied stays 0.
        std::memcpy(record.data(), &triangle, std::min(kind.size, kind.size == 44 ? 36u : 72u));
        if (kind.edgeByte) record[kind.edgeByte] = 5;

        IO::StreamingContext writing;
        Ref<IO::BlockTree> node = IO::BlockTree::Create(u"Body"_s, nullptr);
        node->PutUInt32(&writing, Types::String::FromWide(kind.count), 1);
        node->PutData(&writing, Types::String::FromWide(kind.data), record.data(), kind.size);
        Ref<BodyModel> model = ReadTree(*node);
        ASSERT_TRUE(model);
        EXPECT_EQ(model->PolygonBlocks.GetCount(), 1u);
        // The smallest record has no normals, so there the value must come from the triangle's own
        // plane.
        EXPECT_EQ(model->Normals[0], BodyModel::Vector3f(0, 0, 1));
        EXPECT_EQ(model->GetPolygon(0).Edges, kind.edges);

        // With triangles of the newest kind each keeps its own colour.
        IO::BlockTree* block = IO::BlockTree::Create(u"PB"_s, node.Get());
        block->PutColour(&writing, u"C"_s, Color(1, 2, 3));
        block->PutUInt32(&writing, u"P"_s, 1);
        const Polygon newest = MakeTriangle(7);
        node->PutUInt32(&writing, u"VNTEPolygonCount"_s, 1);
        node->PutData(&writing, u"VNTEPolygons"_s, &newest, sizeof newest);
        model = ReadTree(*node);
        ASSERT_TRUE(model);
        EXPECT_EQ(model->PolygonBlocks[1].Color, Color(1, 2, 3));
        // The old triangle comes first and takes corners 0 to 2, so the newest one starts at
        // corner 3.
        EXPECT_EQ(model->Positions[3].x, 7);

        node = IO::BlockTree::Create(u"Body"_s, nullptr);
        // The count promises two records but the data holds one, which has to fail rather than
        // read past the end.
        node->PutUInt32(&writing, Types::String::FromWide(kind.count), 2);
        node->PutData(&writing, Types::String::FromWide(kind.data), record.data(), kind.size);
        EXPECT_FALSE(ReadTree(*node));
    }
}
