#pragma once

#include <mutex>

namespace Core {

/// A lock that its owner may take again.
using CriticalSection = std::recursive_mutex;
using CriticalSectionGuard = std::lock_guard<CriticalSection>;

} // namespace Core
