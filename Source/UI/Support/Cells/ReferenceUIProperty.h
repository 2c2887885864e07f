/*
 * Lets a cell choose one item of a document list, or none, for a reference property.
 * GetItemChoices, FindItemChoice and Choose all count places in the list from 0, with -1 for none,
 * so a number holds only while the list stays the same. What is chosen goes on to the follower
 * cells in the same transaction.
 */
#pragma once

#include "Model/Base/Document/DocumentStructure.h"
#include "UI/Support/Cells/UIProperty.h"

namespace UI::Support {

/// The names of a list's items, after one for none of them, which is -1.
template<class List>
std::vector<Core::Types::Property::Choice> GetItemChoices(const List& items, const Core::Types::String& none) {
    std::vector<Core::Types::Property::Choice> choices = {{none, -1}};
    // The entry for none is already in, so the first item gets 1 - 1 = 0, its place in the list.
    for (const auto* item : items) choices.push_back({item->Name, int32_t(choices.size()) - 1});
    return choices;
}

/// The number of the first item for which the function is true, or -1.
template<class List, class F>
int32_t FindItemChoice(const List& items, F&& isChosen) {
    int32_t number = 0;
    for (const auto* item : items) {
        if (isChosen(*item)) return number;
        ++number;
    }
    return -1;
}

/// One of the project's items that have names, or none.
template<class T>
class ReferenceUIProperty final : public UIProperty {
  public:
    using Reference = Model::Base::DocumentNodeReferenceProperty<T>;
    using List = Model::Base::DocumentNodeList<T>;

    // Keeps a reference to the list, which must therefore outlive the cell; the text for none is
    // copied.
    ReferenceUIProperty(const String& name, Reference& bound, const List& items, const String& none,
                        PropertyHandler* handler = nullptr)
        : UIProperty(name, bound, handler)
        , bound_(bound)
        , items_(items)
        , none_(none) {}

    // Takes no lock of its own: Choose and EnterAgain already hold the transaction when they get
    // here through the followers.
    void ApplyFrom(const UIProperty& other, bool undoable = true) override {
        auto* source = dynamic_cast<const ReferenceUIProperty*>(&other);
        if (source && source->IsBound() && IsBound()) bound_.Set(source->bound_.Get(), undoable);
    }
    bool EqualTo(const UIProperty& other) const override {
        auto* cell = dynamic_cast<const ReferenceUIProperty*>(&other);
        return cell && cell->IsBound() && IsBound() && bound_.Get() == cell->bound_.Get();
    }
    std::vector<Choice> GetChoices() const override { return GetItemChoices(items_, none_); }
    int32_t GetChoice() const override {
        // Goes by address, so items of the same name stay apart. IsBound comes first because the
        // property may be gone with its node.
        return FindItemChoice(items_, [this](const T& item) { return IsBound() && &item == bound_.Get(); });
    }
    void Choose(int32_t value) override {
        if (!IsBound()) return;
        Model::Base::Document::WriteTransactionLock lock(GetDocument());
        bound_.Set(value < 0 ? nullptr : items_[uint32_t(value)]);
        ApplyToFollowers();
    }

  private:
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override { return bound_ ? bound_->Name.Get() : none_; }

    Reference& bound_;
    const List& items_;
    const String none_;
};

} // namespace UI::Support
