/*
 * Checks that equal bodies share one model, and that they still do after being written and read
 * again. Handles come from a store, either by a geometry key or by the content of a finished
 * model, and a model stays findable as long as a handle to it lives. The helpers send handles
 * through a stream or a block tree into a fresh store, twice over, so that repeated bodies are
 * covered as well.
 */
#include "Model/Base/Geometry/BodyModelStore.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Vector3f = Core::Types::Composite::Vector3f;

namespace {

Ref<BodyModelStore> MakeStore() {
    return new BodyModelStore(new ImageStore);
}

// The key has to take in whatever tells two boxes apart, and in a fixed order, since the tests
// build it again to find the body.
GeometryKey GetBoxKey(const Vector3f& size) {
    return GeometryKey(0x5E81C8ED).Add(0x220000u).Add(size.x).Add(size.y).Add(size.z);
}

Ref<StoredBodyModel> ShareBox(const Ref<BodyModelStore>& store, const Vector3f& size) {
    return ShareGeometry(store, GetBoxKey(size), [&](BodyModelBuilder& builder) { builder.AddBox(size); });
}

// Edge flags of 7 mark all three edges. Tangents are appended one for each corner, and leaving out
// the texture coordinates drops the edge flags too. Finish comes last, so it works on the arrays
// as they will stay.
Ref<BodyModel> MakeTriangle(bool hasTangents, bool hasCoordinates, Ref<ImageStoredImage> texture) {
    Ref<BodyModel> model = new BodyModel;
    model->AddPolygon({{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 0, 1}, {0, 0, 1}, {0, 0, 1}}}, 7}, texture);
    for (int i = 0; i < 3 && hasTangents; ++i) model->Tangents.Append({1, 0, 0, 1});
    if (!hasCoordinates) {
        model->TextureCoordinates.Release();
        model->EdgeFlags.Release();
    }
    model->Finish();
    return model;
}

/// Two bodies on each of the handles, written and read again.
std::vector<Ref<StoredBodyModel>> ThroughStream(const std::vector<Ref<StoredBodyModel>>& handles, uint32_t version) {
    // One context serves all the writing and another all the reading, so what the first body
    // brought along is known when its repetition comes.
    ProjectSerializationContext writing(version);
    ValBuffer<uint8_t> stream;
    IO::MemoryStreamWriter writer(&stream);
    for (int i = 0; i < 2; ++i) {
        for (const auto& handle : handles) handle->WriteToStream(writing, writer);
    }
    ProjectDeserializationContext reading;
    // The reader is told the version here, and it has to be the one used for writing.
    reading.version = version;
    IO::MemoryStreamReader reader(std::as_bytes(stream.AsSpan()));
    Ref<BodyModelStore> store = MakeStore();
    std::vector<Ref<StoredBodyModel>> result;
    // Stops on a failure as well as at the end, so a stream that cannot be read does not keep the
    // loop going.
    while (reader.GetRemaining() && !reading.HasFailed()) {
        result.push_back(StoredBodyModel::ReadFromStream(reading, reader, store));
    }
    EXPECT_FALSE(reading.HasFailed());
    return result;
}

std::vector<Ref<StoredBodyModel>> ThroughTree(const std::vector<Ref<StoredBodyModel>>& handles) {
    ProjectSerializationContext writing;
    Ref<IO::BlockTree> root = IO::BlockTree::Create(u"Root"_s, nullptr);
    for (int i = 0; i < 2; ++i) {
        for (const auto& handle : handles) {
            // Each body gets a node of its own under the root. Reading follows the order of the
            // nodes, so the results line up with those of the stream.
            handle->WriteToTree(writing, IO::BlockTree::Create(u"Object"_s, root.Get()), u"Body"_s, u"BodyHash"_s);
        }
    }
    ProjectDeserializationContext reading;
    Ref<BodyModelStore> store = MakeStore();
    std::vector<Ref<StoredBodyModel>> result;
    for (const IO::BlockTree* node : root->GetChildren()) {
        result.push_back(StoredBodyModel::ReadFromTree(reading, *node, store, u"Body"_s, u"BodyHash"_s));
    }
    EXPECT_FALSE(reading.HasFailed());
    return result;
}

} // namespace

TEST(BodyModelStoreTest, BuildsEqualBodiesOnce) {
    Ref<BodyModelStore> store = MakeStore();
    Ref<StoredBodyModel> first = ShareBox(store, {1, 2, 3}), second = ShareBox(store, {1, 2, 3});
    EXPECT_EQ(first->GetModel(), second->GetModel());
    // One handle is enough to keep the model. When the last one goes, the store no longer finds
    // it, so the store itself does not keep models alive.
    first = nullptr;
    EXPECT_TRUE(store->Find(GetBoxKey({1, 2, 3})));
    second = nullptr;
    EXPECT_FALSE(store->Find(GetBoxKey({1, 2, 3})));
}

TEST(BodyModelStoreTest, BodiesWhoseHashesCollideKeepTheirShapes) {
    const Vector3f sizes[] = {{1, 7.5f, 1.4f}, {4.5f, 3, 9.5f}};
    // The test rests on these two sizes having the same hash; should the hashing change, another
    // pair is needed.
    ASSERT_EQ(GetBoxKey(sizes[0]).GetHash(), GetBoxKey(sizes[1]).GetHash());
    Ref<BodyModelStore> store = MakeStore();
    std::vector<Ref<StoredBodyModel>> handles = {ShareBox(store, sizes[0]), ShareBox(store, sizes[1])};
    for (const auto& bodies : {handles, ThroughStream(handles, 2022000019), ThroughTree(handles)}) {
        for (size_t i = 0; i < bodies.size(); ++i) {
            ASSERT_TRUE(bodies[i]);
            // Both passes list the handles in order, so i % 2 gives the size. A box's radius is
            // half its diagonal: about 3.85 for the first and 5.47 for the second, so a mix-up
            // would show.
            EXPECT_FLOAT_EQ(bodies[i]->GetModel()->BoundsRadius, sizes[i % 2].GetLength() / 2);
        }
    }
}

TEST(BodyModelStoreTest, SharesImportedModelsByContent) {
    Ref<BodyModelStore> store = MakeStore();
    Ref<StoredBodyModel> first = store->Add(MakeTriangle(false, true, nullptr));
    EXPECT_EQ(store->Add(MakeTriangle(false, true, nullptr))->GetModel(), first->GetModel());
    // The hash knows nothing of roughness.
    Ref<BodyModel> smooth = MakeTriangle(false, true, nullptr);
    // Changed after Finish, so the content hash stays as it was. The store has to compare the
    // models themselves to keep the two apart.
    smooth->PolygonBlocks[0].Roughness = 0.1f;
    ASSERT_EQ(smooth->ContentHash, first->GetModel()->ContentHash);
    EXPECT_NE(store->Add(smooth)->GetModel(), first->GetModel());
}

TEST(BodyModelStoreTest, HandlesOutliveTheProject) {
    Ref<BodyModelStore> store = MakeStore(), other = MakeStore();
    Ref<StoredBodyModel> handle = ShareBox(store, {1, 1, 1});
    // The handle stays usable without its store and can still be moved to another one.
    store = nullptr;
    Ref<StoredBodyModel> moved = StoredBodyModel::TransferTo(handle, other);
    // A handle that already belongs to the target store comes back unchanged.
    EXPECT_EQ(StoredBodyModel::TransferTo(moved, other), moved);
    handle = nullptr;
    EXPECT_EQ(other->Find(GetBoxKey({1, 1, 1}))->GetModel(), moved->GetModel());
    EXPECT_TRUE(StoredBodyModel::TransferTo(moved, nullptr));
}

TEST(BodyModelStoreTest, EveryBodyFindsItsModelAfterLoading) {
    Ref<ImageStoredImage> texture = ImageStoredImage::Create(Image::CreateWithNewId(1, 1, false), nullptr);
    Ref<BodyModelStore> store = MakeStore();
    for (uint32_t version : {2020000012u, 2020000013u, 2021000010u}) {
        for (int kind = 0; kind < 8; ++kind) {
            SCOPED_TRACE(std::to_string(version) + " " + std::to_string(kind));
            // The bits of kind choose the parts: 1 for tangents, 2 for texture coordinates, 4 for
            // a texture. Kind 5, for example, has tangents and a texture but no coordinates.
            auto model = MakeTriangle(kind & 1, kind & 2, kind & 4 ? texture : nullptr);
            const std::vector<Ref<StoredBodyModel>> handles = {store->Add(model)};
            for (const auto& read : {ThroughStream(handles, version), ThroughTree(handles)}) {
                ASSERT_EQ(read.size(), 2u);
                ASSERT_TRUE(read[0] && read[1]);
                // The second body has to get the very model of the first, not an equal copy.
                EXPECT_EQ(read[0]->GetModel(), read[1]->GetModel());
                EXPECT_EQ(bool(read[1]->GetModel()->PolygonBlocks[0].Texture), bool(kind & 4));
            }
        }
    }
}

TEST(BodyModelStoreTest, ATextureThatIsLostTakesNoModelWithIt) {
    Ref<ImageStoredImage> texture = ImageStoredImage::Create(Image::CreateWithNewId(1, 1, false), nullptr);
    Ref<StoredBodyModel> handle = MakeStore()->Add(MakeTriangle(false, true, texture));
    ProjectSerializationContext writing;
    ValBuffer<uint8_t> stream;
    IO::MemoryStreamWriter writer(&stream);
    for (int i = 0; i < 2; ++i) handle->WriteToStream(writing, writer);
    // Breaking the signature of the first image in the stream makes it unreadable, while the
    // length of the data stays the same. The bodies around it can then still be read.
    const uint8_t png[] = {'P', 'N', 'G'};
    *std::ranges::search(stream, png).begin() = 'X';

    ProjectDeserializationContext reading;
    reading.version = writing.targetVersion;
    IO::MemoryStreamReader reader(std::as_bytes(stream.AsSpan()));
    // The second body is read too, since it must find the model although the texture was lost with
    // the first.
    for (int i = 0; i < 2; ++i) {
        Ref<StoredBodyModel> read = StoredBodyModel::ReadFromStream(reading, reader, nullptr);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->GetModel()->GetPolygonCount(), 1u);
        EXPECT_FALSE(read->GetModel()->PolygonBlocks[0].Texture);
    }
}

TEST(BodyModelStoreTest, TakesInTheNodeOfOldFiles) {
    ProjectSerializationContext writing;
    Ref<IO::BlockTree> node = IO::BlockTree::Create(u"BodyModelStore"_s, nullptr);
    Ref<IO::BlockTree> body = IO::BlockTree::Create(u"Object"_s, nullptr);
    IO::BlockTree* entry = IO::BlockTree::Create(u"BodyModelReference"_s, node.Get());
    // The entry and the body are tied by this number alone. It need not be the model's real hash,
    // as long as both carry the same one.
    entry->PutUInt32(&writing, u"BodyModelHash"_s, 1234);
    MakeTriangle(false, true, nullptr)->WriteTree(writing, entry, u"BodyModel"_s);
    body->PutUInt32(&writing, u"Hash"_s, 1234);

    ProjectDeserializationContext reading;
    Ref<BodyModelStore> store = MakeStore();
    // A node of another name is refused.
    EXPECT_FALSE(store->ReadTree(reading, *body));
    ASSERT_TRUE(store->ReadTree(reading, *node));
    // The body holds no model under the first name, just the number under the second, so the
    // store's node has to be read before it.
    EXPECT_TRUE(StoredBodyModel::ReadFromTree(reading, *body, store, u"Body"_s, u"Hash"_s));
}
