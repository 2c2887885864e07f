#pragma once

#include "Model/Base/Document/Document.h"

namespace Model::Base {

/// What all properties share: whose they are, and which. Members of their node, so they are never copied or moved.
class DocumentPropertyBase {
  public:
    DocumentPropertyBase(DocumentNode* owner, uint32_t identifier)
        : owner_(owner)
        , identifier_(identifier) {}
    DocumentPropertyBase(const DocumentPropertyBase&) = delete;
    DocumentPropertyBase& operator=(const DocumentPropertyBase&) = delete;

    DocumentNode* GetOwner() const { return owner_; }
    uint32_t GetIdentifier() const { return identifier_; }

  protected:
    /// The recorder, or null when the change is not to be undone.
    DocumentUndo* GetRecorder(bool undoable) const {
        Document* document = owner_->GetDocument();
        return undoable && document && document->GetUndo().IsRecording() ? &document->GetUndo() : nullptr;
    }

    static constexpr Change Restored{.restoring = true};

  private:
    DocumentNode* owner_;
    uint32_t identifier_;
};

/// A value that tells its node of every change and can be undone.
template<class T>
class DocumentProperty : public DocumentPropertyBase {
  public:
    DocumentProperty(DocumentNode* owner, uint32_t identifier, T value = T())
        : DocumentPropertyBase(owner, identifier)
        , value_(std::move(value)) {}

    const T& Get() const { return value_; }
    operator const T&() const { return value_; }

    /// An equal value notifies and is recorded like any other.
    void Set(T value, bool undoable = true) {
        Document::WriteTransactionLock lock(GetOwner()->GetDocument());
        std::swap(value_, value);
        if (DocumentUndo* recorder = GetRecorder(undoable)) {
            recorder->AddStep(std::make_unique<UndoStep>(this, std::move(value)));
        }
        GetOwner()->NotifyPropertyChanged(GetIdentifier(), {.undoable = undoable});
    }

    /// Changes without an undo step and tells the node only if there was a change.
    void Assign(const T& value, Change change = {}) {
        if (value_ == value) return;
        Document::WriteTransactionLock lock(GetOwner()->GetDocument());
        value_ = value;
        GetOwner()->NotifyPropertyChanged(GetIdentifier(), change);
    }

    /// For a node that is being read or copied, which nobody watches yet: stores the value and tells nobody.
    void Load(T value) { value_ = std::move(value); }
    T& GetForLoading() { return value_; }

  private:
    class UndoStep final : public DocumentUndo::Step {
      public:
        UndoStep(DocumentProperty* property, T value)
            : owner_(property->GetOwner()->GetLife())
            , property_(property)
            , value_(std::move(value)) {}

        void Undo() override {
            if (!owner_->GetNode()) return;
            std::swap(property_->value_, value_);
            property_->GetOwner()->NotifyPropertyChanged(property_->GetIdentifier(), Restored);
        }

      private:
        Core::Types::Ref<NodeLife> owner_;
        DocumentProperty* property_;
        T value_;
    };

    T value_;
};

extern template class DocumentProperty<bool>;
extern template class DocumentProperty<float>;
extern template class DocumentProperty<int32_t>;
extern template class DocumentProperty<uint32_t>;
extern template class DocumentProperty<uint16_t>;
extern template class DocumentProperty<Core::Types::String>;

} // namespace Model::Base
