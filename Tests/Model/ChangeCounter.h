#pragma once

#include "Model/Base/Document/DocumentNode.h"

namespace Model {

/// Counts how often a node announces one kind of change.
class ChangeCounter final : public Base::DocumentNodeExtension {
  public:
    ChangeCounter(Base::DocumentNode& node, uint32_t property)
        : DocumentNodeExtension(1)
        , property_(property) {
        node.AddExtension(this);
    }
    ~ChangeCounter() {
        if (GetNode()) GetNode()->RemoveExtension(this);
    }

    /// Since the last call.
    int Take() { return std::exchange(count_, 0); }

    void NodeDropped(Base::DocumentNode*) override {}
    void PropertyChanged(Base::DocumentNode*, uint32_t property, bool) override { count_ += property == property_; }
    void ChildChanged(Base::DocumentNode*, uint32_t, bool) override {}

  private:
    uint32_t property_;
    int count_ = 0;
};

} // namespace Model
