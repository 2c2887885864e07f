/*
 * Tests the lock of a document on two levels. The first tests drive a bare DocumentLock by hand
 * and bring in a second thread, as the answer depends on which thread asks. The last one lets many
 * threads share a Document while a trigger handler reads and writes at the end of their writes,
 * then checks that nothing was lost and the lock is free.
 */
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentProperty.h"

#include <gtest/gtest.h>

#include <thread>

namespace Model::Base {
namespace {

using namespace std::chrono_literals;

TEST(DocumentLockTest, ReadersNestWhileAWriterWaits) {
    DocumentLock lock;
    lock.BeginRead();
    std::atomic<bool> wrote = false;
    std::thread writer([&] {
        lock.BeginWrite();
        wrote = true;
        EXPECT_TRUE(lock.EndWrite());
        lock.BeginCompletion();
        lock.EndCompletion();
    });
    // Gives the writer time to get stuck in BeginWrite. The nested read must be granted all the
    // same: if it queued behind the writer, which waits for the first read to end, neither could
    // go on.
    std::this_thread::sleep_for(20ms);
    lock.BeginRead();
    lock.EndRead();
    EXPECT_FALSE(wrote);
    lock.EndRead();
    writer.join();
    EXPECT_TRUE(wrote);
}

TEST(DocumentLockTest, TryingToWriteGivesUpWhileSomebodyReads) {
    DocumentLock lock;
    lock.BeginRead();
    std::thread([&] { EXPECT_EQ(lock.BeginWrite(false), DocumentLock::Entry::Refused); }).join();
    lock.EndRead();
    // With the reader gone, one thread asks twice: its first entry is the outermost, the second
    // nests in it.
    std::thread([&] {
        EXPECT_EQ(lock.BeginWrite(false), DocumentLock::Entry::Outermost);
        EXPECT_EQ(lock.BeginWrite(false), DocumentLock::Entry::Nested);
    }).join();
}

/// Reads and writes again from within the end of a write, as windows do.
class ReactingHandler final : public DocumentTriggerHandler {
  public:
    explicit ReactingHandler(std::function<void()> react)
        : react_(std::move(react)) {}
    void TriggerFired(DocumentTrigger*, uint8_t) override { react_(); }

  private:
    std::function<void()> react_;
};

TEST(DocumentLockTest, ManyThreadsNeverSeeAHalfWrittenDocument) {
    Document document;
    document.Attach(nullptr, false, false);
    DocumentProperty<int32_t> first(&document, 0x60001), second(&document, 0x60002), reactions(&document, 0x60003);
    // Not atomic: the thread sanitizer sees any overlap.
    int64_t guarded = 0;

    ReactingHandler handler([&] {
        Document::ReadTransactionLock read(&document);
        if (reactions < 50) {
            document.BeginWrite(Document::BeginMode::NewGroup);
            reactions.Set(reactions + 1, false);
            document.EndWrite(Document::EndMode::Commit);
        }
        ++guarded;
    });
    // The handler's own write touches 0x60003, which is not watched, so it can't fire this trigger
    // again.
    const uint32_t watched[] = {0x60001};
    Core::Types::Ref<DocumentTrigger> trigger = new DocumentNodePropertiesTrigger(&handler, watched);
    trigger->Register(&document);

    constexpr int Threads = 40; // more than the lock has room for
    constexpr int Rounds = 200;
    std::vector<std::thread> threads;
    for (int t = 0; t < Threads; ++t) {
        threads.emplace_back([&, t] {
            for (int round = 0; round < Rounds; ++round) {
                // Each thread writes in 50 of its 200 rounds, so 40 threads raise first 2000
                // times, which is Threads * Rounds / 4.
                if ((t + round) % 4 == 0) {
                    Document::WriteTransactionLock write(&document);
                    first.Set(first + 1, false);
                    // first is already ahead of second here, so ending this read, which happens
                    // before the write ends, must not let other threads in.
                    Document::ReadTransactionLock read(&document);
                    second.Set(second + 1, false);
                    ++guarded;
                } else {
                    Document::ReadTransactionLock read(&document);
                    EXPECT_EQ(first.Get(), second.Get());
                    Document::ReadTransactionLock nested(&document);
                    // volatile keeps the compiler from dropping the read, which the sanitizer has
                    // to see.
                    volatile int64_t seen = guarded;
                    (void)seen;
                }
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    trigger->UnregisterAll();
    EXPECT_EQ(first, Threads * Rounds / 4);
    EXPECT_EQ(reactions, 50);
    EXPECT_TRUE(document.TryBeginWrite(Document::BeginMode::NewGroup)) << "somebody left the lock taken";
    document.EndWrite(Document::EndMode::Commit);
}

} // namespace
} // namespace Model::Base
