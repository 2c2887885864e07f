#pragma once

#include "Core/CriticalSection.h"

#include <functional>
#include <memory>
#include <optional>

namespace Core::Concurrency {

/// Runs a call on a thread of its own that nobody joins, for what may take as long as a disk or a device likes. What it
/// needs it must own. The program's end waits for such calls for a moment only.
void RunInBackground(const char* name, std::function<void()> call);

/// The result of such a call, once it is there.
template<class T>
class Pending {
  public:
    Pending() = default;
    Pending(const char* name, std::function<T()> call)
        : state_(std::make_shared<State>()) {
        RunInBackground(name, [state = state_, call = std::move(call)] {
            T result = call();
            CriticalSectionGuard guard(state->lock);
            state->result = std::move(result);
        });
    }

    /// Hands the result over, one time.
    std::optional<T> Take() {
        if (!state_) return std::nullopt;
        std::optional<T> result;
        {
            CriticalSectionGuard guard(state_->lock);
            result = std::move(state_->result);
        }
        if (result) state_ = nullptr;
        return result;
    }

  private:
    struct State {
        CriticalSection lock;
        std::optional<T> result;
    };
    std::shared_ptr<State> state_;
};

} // namespace Core::Concurrency
