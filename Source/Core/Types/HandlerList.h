#pragma once

#include <cstddef>
#include <vector>

namespace Core::Types {

/// The listeners of one source, none of them owned. A listener may add or remove any, itself included, and even delete
/// the list, while it is being called; those that stay hear of it once. The source's lock, if any, guards the list.
template<class Handler>
class HandlerList {
  public:
    HandlerList() = default;
    HandlerList(const HandlerList&) = delete;
    ~HandlerList() {
        for (Walk* walk = walks_; walk; walk = walk->outer) walk->listIsGone = true;
    }

    void Add(Handler* handler) { handlers_.push_back(handler); }
    void Remove(Handler* handler) {
        for (std::size_t i = 0; i < handlers_.size(); ++i) {
            if (handlers_[i] != handler) continue;
            handlers_.erase(handlers_.begin() + std::ptrdiff_t(i));
            for (Walk* walk = walks_; walk; walk = walk->outer) {
                if (i < walk->next) --walk->next;
            }
            return;
        }
    }
    template<class F>
    void ForEach(F&& call) const {
        Walk walk{0, walks_};
        walks_ = &walk;
        while (walk.next < handlers_.size()) {
            call(handlers_[walk.next++]);
            if (walk.listIsGone) return;
        }
        walks_ = walk.outer;
    }
    /// Tells each for the last time.
    template<class F>
    void Drain(F&& call) {
        while (!handlers_.empty()) {
            Handler* handler = handlers_.back();
            handlers_.pop_back();
            call(handler);
        }
    }

  private:
    struct Walk {
        std::size_t next;
        Walk* outer;
        bool listIsGone = false;
    };

    std::vector<Handler*> handlers_;
    mutable Walk* walks_ = nullptr;
};

} // namespace Core::Types
