/*
 * Offers the items of a list as numbered choices for a reference, with one more entry for none.
 * The numbers are positions in the list at the time of the call, so GetChoices, GetChoice and
 * Choose agree only while the list stays unchanged. ApplyFrom and EqualTo go by the reference
 * itself instead. The bound property and the list are held by reference and must outlive this
 * object.
 */
#pragma once

#include "Model/Base/DocumentStructure.h"
#include "UI/Support/UIProperty.h"

namespace UI::Support {

/// One of the project's items that have names, or none.
template<class T>
class ReferenceUIProperty final : public UIProperty {
  public:
    using Reference = Model::Base::DocumentNodeReferenceProperty<T>;
    using List = Model::Base::DocumentNodeList<T>;

    ReferenceUIProperty(const String& name, Reference& bound, const List& items, const String& none,
                        PropertyHandler* handler = nullptr)
        : UIProperty(name, bound, handler)
        , bound_(bound)
        , items_(items)
        , none_(none) {}

    void ApplyFrom(const UIProperty& other, bool undoable = true) override {
        // Null for a property of another kind or for another T, and then nothing is copied.
        auto* source = dynamic_cast<const ReferenceUIProperty*>(&other);
        if (source && source->IsBound() && IsBound()) bound_.Set(source->bound_.Get(), undoable);
    }
    bool EqualTo(const UIProperty& other) const override {
        auto* cell = dynamic_cast<const ReferenceUIProperty*>(&other);
        return cell && cell->IsBound() && IsBound() && bound_.Get() == cell->bound_.Get();
    }
    std::vector<Choice> GetChoices() const override {
        std::vector<Choice> choices = {{none_, None}};
        // The none entry is already there, so size less one is the item's position: the first item
        // sees size 1 and gets 0.
        for (const T* item : items_) choices.push_back({item->Name, int32_t(choices.size()) - 1});
        return choices;
    }
    int32_t GetChoice() const override {
        int32_t number = 0;
        for (const T* item : items_) {
            if (IsBound() && item == bound_.Get()) return number;
            ++number;
        }
        // Also the answer when the reference points to an item outside the list.
        return None;
    }
    void Choose(int32_t value) override {
        if (!IsBound()) return;
        // Held to the end of the method, so that ApplyToGroup falls under the same lock as the
        // change itself.
        Model::Base::Document::WriteTransactionLock lock(GetDocument());
        bound_.Set(value == None ? nullptr : items_[uint32_t(value)]);
        ApplyToGroup();
    }

  private:
    static constexpr int32_t None = -1;

    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override { return bound_ ? bound_->Name.Get() : none_; }

    Reference& bound_;
    const List& items_;
    const String none_;
};

} // namespace UI::Support
