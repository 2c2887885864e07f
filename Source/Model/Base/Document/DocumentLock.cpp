/*
 * Guards the lock's state with one mutex, one condition variable and a table of reading threads.
 * BeginRead and BeginWrite wait until the state admits the thread, while nested entries only raise
 * a depth. An outermost write ends in three steps: EndWrite returns true with the write still
 * held, BeginCompletion moves the thread from writer_ to completing_, and EndCompletion lets the
 * others in.
 */
#include "Model/Base/Document/DocumentLock.h"

#include "Core/CriticalSection.h"
#include "Core/Log.h"

#include <cassert>

namespace Model::Base {

using namespace Core;

uint32_t DocumentLock::GetThreadNumber() {
    static std::atomic<uint32_t> last = 0;
    thread_local uint32_t number = ++last;
    return number;
}

DocumentLock::Reader* DocumentLock::FindReader(uint32_t thread) {
    for (uint32_t i = 0; i < readerCount_; ++i) {
        if (readers_[i].thread == thread) return &readers_[i];
    }
    return nullptr;
}

void DocumentLock::Wait(std::unique_lock<std::mutex>& lock) {
    ++waiting_;
    changed_.wait(lock);
    --waiting_;
}

void DocumentLock::WakeAll() {
    // Readers and writers wait on the same condition variable for different conditions, so all
    // must wake and test their own again.
    if (waiting_) changed_.notify_all();
}

void DocumentLock::BeginRead() {
    uint32_t thread = GetThreadNumber();
    std::unique_lock lock(mutex_);
    if (Reader* reader = FindReader(thread)) {
        ++reader->depth;
        return;
    }
    while (!IsExclusiveFor(thread) && (writer_ || completing_ || pendingWriters_ || readerCount_ == readers_.size())) {
        Wait(lock);
    }
    readers_[readerCount_++] = {thread, 1};
    ++HeldDocumentLocks;
}

void DocumentLock::EndRead() {
    std::lock_guard lock(mutex_);
    Reader* reader = FindReader(GetThreadNumber());
    if (!reader) {
        Log(LogLevel::Error, u"Model::Base::DocumentLock::EndRead"_s, u"No read to end"_s);
        return;
    }
    if (--reader->depth) return;
    *reader = readers_[--readerCount_];
    --HeldDocumentLocks;
    WakeAll();
}

DocumentLock::Entry DocumentLock::BeginWrite(bool mayWait) {
    if (IsWriter()) {
        ++writeDepth_;
        return Entry::Nested;
    }
    uint32_t thread = GetThreadNumber();
    std::unique_lock lock(mutex_);
    // A completing thread already keeps everybody else out, so it enters at once. It still gets
    // Outermost, which gives a trigger's write its own undo group.
    if (completing_ != thread) {
        if (!mayWait && (writer_ || completing_ || readerCount_ || pendingWriters_)) return Entry::Refused;
        if (FindReader(thread)) {
            // It waits for itself from here on. Say so, or the freeze has no cause.
            Log(LogLevel::Error, u"Model::Base::DocumentLock::BeginWrite"_s, u"A reading thread begins to write"_s);
            assert(false);
        }
        ++pendingWriters_;
        while (writer_ || completing_ || readerCount_) Wait(lock);
        --pendingWriters_;
    }
    writer_ = thread;
    writeDepth_ = 1;
    ++HeldDocumentLocks;
    return Entry::Outermost;
}

bool DocumentLock::EndWrite() {
    if (!IsWriter()) {
        Log(LogLevel::Error, u"Model::Base::DocumentLock::EndWrite"_s, u"No write to end"_s);
        return false;
    }
    if (writeDepth_ == 1) return true;
    --writeDepth_;
    return false;
}

void DocumentLock::BeginCompletion() {
    std::lock_guard lock(mutex_);
    completing_ = writer_;
    ++completionDepth_;
    writer_ = 0;
    writeDepth_ = 0;
}

void DocumentLock::EndCompletion() {
    std::lock_guard lock(mutex_);
    --HeldDocumentLocks;
    // A trigger's write completes inside the outer completion: the depth goes from 1 to 2 and back
    // to 1, and completing_ stays set until the outer one reaches 0.
    if (--completionDepth_) return;
    completing_ = 0;
    WakeAll();
}

} // namespace Model::Base
