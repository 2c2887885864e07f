#pragma once

#include "Core/Types/Collections.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Model::Base {

// The three properties that hold nodes: a reference, an owned child, a list of owned children. All work is done on
// DocumentNode in the bases; the templates only cast, so a list of a class that is merely declared can stand in a
// header. Destructors are silent: what ends with its node tells nobody, all telling was done when the node was
// detached.

class DocumentStructuralPropertyBase : public DocumentPropertyBase {
  public:
    DocumentStructuralPropertyBase(DocumentNode* owner, uint32_t identifier);
    virtual ~DocumentStructuralPropertyBase() = default;

    DocumentStructuralPropertyBase* GetNext() const { return next_; }
    bool IsAttached() const { return attached_; }

    virtual void Attach(bool restoring) { attached_ = true; }
    virtual void Detach(bool restoring) { attached_ = false; }
    /// Looks through what the property owns.
    virtual DocumentNode* FindByIdentifier(const Core::Types::Uuid& identifier) const { return nullptr; }

  protected:
    static DocumentNode* FindIn(DocumentNode* node, const Core::Types::Uuid& identifier);

  private:
    DocumentStructuralPropertyBase* next_ = nullptr;
    bool attached_ = false;
};

class DocumentNodeReferenceBase : public DocumentStructuralPropertyBase, public DocumentNodeHandler {
  public:
    using DocumentStructuralPropertyBase::DocumentStructuralPropertyBase;
    ~DocumentNodeReferenceBase() override { Unlink(); }

    DocumentNode* GetNode() const { return target_; }
    void SetNode(DocumentNode* target, bool undoable);

    void NodeChanged(DocumentNode* node, uint32_t property, Change change) override;
    void ForEachReferrer(const ReferrerCallback& callback) override;
    void Retarget(DocumentNode* node, DocumentNode* newNode, bool undoable) override;
    void TargetDetached(DocumentNode* node, bool restoring) override;
    void TargetDestroyed(DocumentNode* node) override;

  private:
    class UndoStep;
    void SetNode(DocumentNode* target, Change change);
    void Link(DocumentNode* target);
    void Unlink();

    DocumentNode* target_ = nullptr;
    uint32_t slot_ = 0; ///< among the target's handlers, which may be tens of thousands
};

/// A node that lives elsewhere. Forgets it when it goes; undo brings both back.
template<class T>
class DocumentNodeReferenceProperty final : public DocumentNodeReferenceBase {
  public:
    using DocumentNodeReferenceBase::DocumentNodeReferenceBase;
    T* Get() const { return static_cast<T*>(GetNode()); }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return GetNode() != nullptr; }
    void Set(T* target, bool undoable = true) { SetNode(target, undoable); }
};

class DocumentNodePropertyBase : public DocumentStructuralPropertyBase {
  public:
    using DocumentStructuralPropertyBase::DocumentStructuralPropertyBase;
    ~DocumentNodePropertyBase() override { delete child_; }

    DocumentNode* GetNode() const { return child_; }
    /// Takes the child over. A replaced child is kept by the undo step, or deleted when there is none.
    void SetNode(DocumentNode* child, bool undoable);

    void Attach(bool restoring) override;
    void Detach(bool restoring) override;
    DocumentNode* FindByIdentifier(const Core::Types::Uuid& identifier) const override {
        return FindIn(child_, identifier);
    }

  protected:
    DocumentNode* child_ = nullptr;

  private:
    class UndoStep;
};

/// An owned child, or none.
template<class T>
class DocumentNodeProperty final : public DocumentNodePropertyBase {
  public:
    using DocumentNodePropertyBase::DocumentNodePropertyBase;
    DocumentNodeProperty(DocumentNode* owner, uint32_t identifier, std::unique_ptr<T> child)
        : DocumentNodePropertyBase(owner, identifier) {
        child_ = child.release();
    }
    T* Get() const { return static_cast<T*>(GetNode()); }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return GetNode() != nullptr; }
    void Set(std::unique_ptr<T> child, bool undoable = true) { SetNode(child.release(), undoable); }
    void Clear(bool undoable = true) { SetNode(nullptr, undoable); }
};

class DocumentNodeListBase : public DocumentStructuralPropertyBase {
  public:
    using DocumentStructuralPropertyBase::DocumentStructuralPropertyBase;
    ~DocumentNodeListBase() override;

    uint32_t GetCount() const { return children_.GetCount(); }
    bool IsEmpty() const { return GetCount() == 0; }
    DocumentNode* GetNode(size_t index) const { return children_[index]; }
    static constexpr uint32_t NotFound = Core::Types::Collections::GapArray<DocumentNode*>::None;
    uint32_t FindNode(const DocumentNode* node) const { return children_.Find(const_cast<DocumentNode*>(node)); }
    /// Among the children themselves; FindByIdentifier also looks below them. Nil finds none.
    DocumentNode* FindChild(const Core::Types::Uuid& identifier) const;

    /// Detaches and deletes all children; can't be undone.
    void Clear();

    void Attach(bool restoring) override;
    void Detach(bool restoring) override;
    DocumentNode* FindByIdentifier(const Core::Types::Uuid& identifier) const override;

    /// Takes the node over, without an undo step; for code that knows the list only by its table. Whoever adds many
    /// announces them once.
    void AddNode(DocumentNode* node, bool announce = true);
    void Announce() { GetOwner()->NotifyPropertyChanged(GetIdentifier(), {}); }

  protected:
    /// At the end when there is no such index.
    void InsertNode(DocumentNode* node, bool move, uint32_t index = NotFound);
    bool RemoveNode(DocumentNode* node, bool move);
    void DeleteNode(DocumentNode* node);

  private:
    class UndoStep;
    void Enter(DocumentNode* node, uint32_t index, Change change, bool silent);
    void Leave(uint32_t index, Change change, bool silent);

    Core::Types::Collections::GapArray<DocumentNode*> children_;
};

/// Owned children in order.
template<class T>
class DocumentNodeList final : public DocumentNodeListBase {
  public:
    using DocumentNodeListBase::DocumentNodeListBase;
    using Item = T;

    T* Get(size_t index) const { return static_cast<T*>(GetNode(index)); }
    T* operator[](size_t index) const { return Get(index); }
    uint32_t Find(const T* item) const { return FindNode(item); }
    T* FindItem(const Core::Types::Uuid& identifier) const { return static_cast<T*>(FindChild(identifier)); }

    /// Appends without an undo step.
    void Add(std::unique_ptr<T> item) { AddNode(item.release()); }
    void Insert(std::unique_ptr<T> item) { InsertNode(item.release(), false); }
    void InsertAt(std::unique_ptr<T> item, uint32_t index) { InsertNode(item.release(), false, index); }
    /// The undo step keeps the item; without a recorder it is deleted.
    bool Remove(T* item) { return RemoveNode(item, false); }
    /// Detaches and deletes the item; can't be undone.
    void Delete(T* item) { DeleteNode(item); }
    /// Takes an item of another list over, without its being detached in between.
    void MoveHere(T* item, DocumentNodeList& from) {
        Document::WriteTransactionLock lock(GetOwner()->GetDocument());
        if (from.RemoveNode(item, true)) InsertNode(item, true);
    }

    template<class F>
    bool AnyOf(F&& predicate) const {
        return CountIf(predicate) != 0;
    }
    template<class F>
    uint32_t CountIf(F&& predicate) const {
        uint32_t count = 0;
        for (T* item : *this) count += bool(predicate(item));
        return count;
    }

    /// For visits that may remove the item they are at. Ends when the list is put into another order meanwhile.
    template<class F>
    void Walk(F&& visit) const {
        for (size_t i = 0; i < GetCount();) {
            T* current = Get(i);
            T* next = i + 1 < GetCount() ? Get(i + 1) : nullptr;
            visit(current);
            if (i < GetCount() && Get(i) == current) {
                ++i;
            } else if (i >= GetCount() || Get(i) != next) {
                return;
            }
        }
    }

    class Iterator {
      public:
        using value_type = T*;
        using difference_type = std::ptrdiff_t;
        Iterator() = default;
        Iterator(const DocumentNodeList& list, size_t index)
            : list_(&list)
            , index_(index) {}
        T* operator*() const { return list_->Get(index_); }
        Iterator& operator++() {
            ++index_;
            return *this;
        }
        Iterator operator++(int) { return Iterator(*list_, index_++); }
        bool operator==(const Iterator&) const = default;

      private:
        const DocumentNodeList* list_ = nullptr;
        size_t index_ = 0;
    };
    Iterator begin() const { return Iterator(*this, 0); }
    Iterator end() const { return Iterator(*this, GetCount()); }
};

} // namespace Model::Base
