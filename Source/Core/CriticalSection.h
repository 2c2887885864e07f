#pragma once

#include <cstdint>
#include <mutex>

namespace Core {

/// A lock that its owner may take again.
using CriticalSection = std::recursive_mutex;
using CriticalSectionGuard = std::lock_guard<CriticalSection>;

/// How often this thread has entered a document. Locks that come before documents in the program's order check it:
/// whoever waits for them now waits for a thread that may be waiting for the document.
inline thread_local int32_t HeldDocumentLocks = 0;

} // namespace Core
