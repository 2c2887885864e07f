/*
 * Checks that pictures are shared by identifier, live in a store as long as a handle uses them,
 * and are written in full once per context. The store doesn't keep pictures by itself: the handles
 * do, and during reading the context does too, so that later references can be resolved. Handles
 * may outlive their store or move to another one. Decoding may be put off to worker threads, in
 * which case the results count only after FinishLaterWork.
 */
#include "Model/Base/Geometry/ImageStore.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Model::Base;
using Core::Concurrency::WorkerThread;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;

TEST(ImageStoreTest, KeepsAPictureWhileItIsUsed) {
    Ref<ImageStore> store = new ImageStore;
    Ref<Image> image = Image::CreateWithNewId(1, 1, false);
    Ref<ImageStoredImage> first = store->Add(image);
    // Has the identifier of the first picture but another size. The store goes by the identifier
    // and returns the picture it already has.
    Ref<ImageStoredImage> second = store->Add(Image::Create(image->GetIdentifier(), 2, 2, false));
    EXPECT_EQ(second->GetImage(), image);
    first = nullptr;
    EXPECT_TRUE(store->Find(image->GetIdentifier()));
    second = nullptr;
    // The variable image still holds the picture, but that doesn't count: only handles keep an
    // entry in the store.
    EXPECT_FALSE(store->Find(image->GetIdentifier()));
}

TEST(ImageStoreTest, HandlesOutliveTheProject) {
    Ref<ImageStore> store = new ImageStore, other = new ImageStore;
    Ref<ImageStoredImage> handle = store->Add(Image::CreateWithNewId(1, 1, false));
    // The handle now has no living store, yet it must remain usable as the source of a transfer.
    store = nullptr;
    Ref<ImageStoredImage> moved = ImageStoredImage::TransferTo(handle, other);
    EXPECT_NE(moved, handle);
    // A handle that is already in the target store is returned as it is, without a second one for
    // the same picture.
    EXPECT_EQ(ImageStoredImage::TransferTo(moved, other), moved);
    handle = nullptr;
    EXPECT_TRUE(other->Find(moved->GetIdentifier()));
}

TEST(ImageStoreTest, WritesAPictureOnce) {
    Ref<ImageStore> store = new ImageStore;
    Ref<ImageStoredImage> shared = store->Add(Image::CreateWithNewId(30, 30, false));
    Ref<ImageStoredImage> own = ImageStoredImage::Create(Image::CreateWithNewId(3, 3, false), nullptr);

    ProjectSerializationContext writing;
    ValBuffer<uint8_t> stream;
    IO::MemoryStreamWriter writer(&stream);
    Ref<IO::BlockTree> root = IO::BlockTree::Create(u"Root"_s, nullptr);
    shared->WriteStream(writing, writer);
    uint32_t first = stream.GetCount();
    shared->WriteStream(writing, writer);
    // A repeated picture takes one byte, 1, and its identifier of 16 bytes. This needs the same
    // context for both writes, as the context knows what has been written.
    EXPECT_EQ(stream.GetCount() - first, 1u + 16);
    EXPECT_EQ(stream[first], 1);
    // A handle without a store has to follow the same rule, so it is written twice as well.
    own->WriteStream(writing, writer);
    own->WriteStream(writing, writer);
    // The tree gets a fresh context. With the one used above the picture would count as written,
    // and the tree would never contain it in full.
    ProjectSerializationContext treeWriting;
    EXPECT_TRUE(shared->WriteTree(treeWriting, root.Get(), u"A"_s));
    EXPECT_TRUE(shared->WriteTree(treeWriting, root.Get(), u"B"_s));
    EXPECT_EQ(root->FindChild(u"B"_s)->GetChildren().GetCount(), 1);

    ProjectDeserializationContext reading;
    IO::MemoryStreamReader reader(std::as_bytes(stream.AsSpan()));
    Ref<ImageStore> target = new ImageStore;
    // The first user may be gone when the second one comes.
    ImageStoredImage::ReadStream(reading, reader, target);
    Ref<ImageStoredImage> again = ImageStoredImage::ReadStream(reading, reader, target);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->GetImage()->GetWidth(), 30u);
    for (int i = 0; i < 2; ++i) {
        Ref<ImageStoredImage> read = ImageStoredImage::ReadStream(reading, reader, target);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->GetIdentifier(), own->GetIdentifier());
    }
    // Four reads must use up exactly what four writes produced. One byte too many or too few would
    // shift the start of the next picture.
    EXPECT_EQ(reader.GetRemaining(), 0u);
    for (auto name : {u"A"_s, u"B"_s}) {
        Ref<ImageStoredImage> read = ImageStoredImage::ReadTree(reading, *root->FindChild(name), target);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->GetIdentifier(), shared->GetIdentifier());
    }
    // Without a store the node yields no handle, but this doesn't mark the whole reading as
    // failed.
    EXPECT_FALSE(ImageStoredImage::ReadTree(reading, *root->FindChild(u"B"_s), nullptr));
    EXPECT_FALSE(reading.HasFailed());
}

TEST(ImageStoreTest, DecodesWhileTheReadingGoesOn) {
    Ref<Image> image = Image::CreateWithNewId(30, 20, false);
    ValBuffer<uint8_t> good, bad;
    IO::MemoryStreamWriter writer(&good);
    ASSERT_TRUE(image->WriteStream(writer));
    bad = good;
    // Flipping all bits is sure to change the byte, whatever it was.
    bad[bad.GetCount() / 2] ^= 0xFF; // within the pixels

    // The pool has to run before work is handed to it, and is stopped only after FinishLaterWork
    // has collected everything.
    WorkerThread::StartPool(2);
    ProjectDeserializationContext reading;
    reading.BeginLaterWork();
    std::vector<Ref<Image>> images;
    for (const auto* bytes : {&good, &bad, &good}) {
        // The reader is gone after each round while decoding may still be under way. The buffers
        // good and bad live on until the end of the test.
        IO::MemoryStreamReader reader(std::as_bytes(bytes->AsSpan()));
        images.push_back(Image::ReadStream(reading, reader));
        // The damaged picture gives an object here too, since its pixels aren't judged until
        // later.
        ASSERT_TRUE(images.back());
    }
    reading.FinishLaterWork();
    // Sizes may be looked at only from here on, when the work put off has ended.
    EXPECT_EQ(images[0]->GetWidth(), 30u);
    EXPECT_EQ(images[2]->GetHeight(), 20u);
    // A damaged one shows nothing, but its file isn't lost.
    EXPECT_EQ(images[1]->GetWidth(), 1u);
    EXPECT_FALSE(images[1]->GetSourceBytes().empty());
    EXPECT_FALSE(reading.HasFailed());
    WorkerThread::StopPool();
}

TEST(ImageStoreTest, TakesInTheNodeOfOldFiles) {
    Ref<Image> image = Image::CreateWithNewId(2, 2, false);
    ProjectSerializationContext writing;
    Ref<IO::BlockTree> node = IO::BlockTree::Create(u"ImageStore"_s, nullptr);
    image->WriteTree(writing, node.Get(), u"Image"_s);

    Ref<ImageStore> store = new ImageStore;
    Ref<ImageStoredImage> used;
    {
        ProjectDeserializationContext reading;
        ASSERT_TRUE(store->ReadTree(reading, *node));
        // The picture's own node isn't a store node and has to be refused.
        EXPECT_FALSE(store->ReadTree(reading, *node->FindChild(u"Image"_s)));
        // The handle must be taken before the context goes out of scope. After that nothing but
        // this handle keeps the picture in the store.
        used = store->Find(image->GetIdentifier());
    }
    EXPECT_TRUE(used);
    EXPECT_TRUE(store->Find(image->GetIdentifier()));
}
