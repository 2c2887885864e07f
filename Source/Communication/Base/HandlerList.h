#pragma once

#include <cstddef>
#include <vector>

namespace Communication::Base {

/// The listeners of one source, none of them owned. A listener may add or remove some, itself included, while it is
/// being called; the source's lock guards the list.
template<class Handler>
class HandlerList {
  public:
    void Add(Handler* handler) { handlers_.push_back(handler); }
    void Remove(Handler* handler) {
        for (std::size_t i = 0; i < handlers_.size(); ++i) {
            if (handlers_[i] == handler) {
                handlers_.erase(handlers_.begin() + i);
                return;
            }
        }
    }
    template<class F>
    void ForEach(F&& call) const {
        for (std::size_t i = 0; i < handlers_.size(); ++i) call(handlers_[i]);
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
    std::vector<Handler*> handlers_;
};

} // namespace Communication::Base
