#include "Model/Base/Document/DocumentStructure.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

Ref<NodeLife> LifeOf(DocumentNode* node) {
    return node ? node->GetLife() : Ref<NodeLife>();
}

} // namespace

DocumentStructuralPropertyBase::DocumentStructuralPropertyBase(DocumentNode* owner, uint32_t identifier)
    : DocumentPropertyBase(owner, identifier) {
    (owner->lastProperty_ ? owner->lastProperty_->next_ : owner->firstProperty_) = this;
    owner->lastProperty_ = this;
}

DocumentNode* DocumentStructuralPropertyBase::FindIn(DocumentNode* node, const Uuid& identifier) {
    if (!node) return nullptr;
    return node->GetIdentifier() == identifier ? node : node->FindOwned(identifier);
}

// --- references ---

class DocumentNodeReferenceBase::UndoStep final : public DocumentUndo::Step {
  public:
    UndoStep(DocumentNodeReferenceBase* property, DocumentNode* oldTarget, DocumentNode* newTarget)
        : owner_(property->GetOwner()->GetLife())
        , property_(property)
        , stored_(LifeOf(oldTarget))
        , other_(LifeOf(newTarget)) {}

    void Undo() override {
        if (!owner_->GetNode()) return;
        property_->Unlink();
        property_->Link(stored_ ? stored_->GetNode() : nullptr);
        std::swap(stored_, other_);
        property_->GetOwner()->NotifyPropertyChanged(property_->GetIdentifier(), Restored);
    }

  private:
    Ref<NodeLife> owner_;
    DocumentNodeReferenceBase* property_;
    // Both ends are kept: a step applied before this one may have cleared the reference already.
    Ref<NodeLife> stored_;
    Ref<NodeLife> other_;
};

void DocumentNodeReferenceBase::Link(DocumentNode* target) {
    target_ = target;
    if (target_) slot_ = target_->GetObservers().handlers.Add(this);
}

void DocumentNodeReferenceBase::Unlink() {
    if (target_) target_->GetObservers().handlers.RemoveAt(slot_);
    target_ = nullptr;
}

void DocumentNodeReferenceBase::SetNode(DocumentNode* target, bool undoable) {
    SetNode(target, Change{.undoable = undoable});
}

void DocumentNodeReferenceBase::SetNode(DocumentNode* target, Change change) {
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    DocumentUndo* recorder = GetRecorder(change.undoable);
    if (recorder) recorder->AddStep(std::make_unique<UndoStep>(this, target_, target));
    Unlink();
    Link(target);
    change.undoable = recorder != nullptr;
    GetOwner()->NotifyPropertyChanged(GetIdentifier(), change);
}

void DocumentNodeReferenceBase::NodeChanged(DocumentNode* node, uint32_t property, Change change) {
    GetOwner()->ReferencedNodeChanged(node, property, change);
}

void DocumentNodeReferenceBase::ForEachReferrer(const ReferrerCallback& callback) {
    if (IsAttached()) callback(GetOwner(), GetIdentifier());
}

void DocumentNodeReferenceBase::Retarget(DocumentNode*, DocumentNode* newNode, bool undoable) {
    if (IsAttached()) SetNode(newNode, undoable);
}

void DocumentNodeReferenceBase::TargetDetached(DocumentNode*, bool restoring) {
    if (IsAttached()) SetNode(nullptr, {.undoable = !restoring, .restoring = restoring});
}

void DocumentNodeReferenceBase::TargetDestroyed(DocumentNode*) {
    // The owner may be ending too; only one that is part of the document can still listen.
    if (GetOwner()->IsAttached()) {
        SetNode(nullptr, false);
    } else {
        Unlink();
    }
}

// --- owned child ---

class DocumentNodePropertyBase::UndoStep final : public DocumentUndo::Step {
  public:
    UndoStep(DocumentNodePropertyBase* property, DocumentNode* stored)
        : owner_(property->GetOwner()->GetLife())
        , property_(property)
        , stored_(stored) {}
    ~UndoStep() override { delete stored_; }

    void Undo() override {
        if (!owner_->GetNode()) return;
        bool attached = property_->IsAttached();
        if (attached && property_->child_) property_->child_->Detach(true);
        std::swap(property_->child_, stored_);
        if (attached && property_->child_) property_->child_->Attach(property_->GetOwner(), true, false);
        property_->GetOwner()->NotifyPropertyChanged(property_->GetIdentifier(), Restored);
    }

  private:
    Ref<NodeLife> owner_;
    DocumentNodePropertyBase* property_;
    DocumentNode* stored_;
};

void DocumentNodePropertyBase::SetNode(DocumentNode* child, bool undoable) {
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    DocumentUndo* recorder = GetRecorder(undoable);
    if (child != child_) {
        DocumentNode* old = child_;
        if (old && IsAttached()) old->Detach(!recorder);
        child_ = child;
        if (recorder) {
            recorder->AddStep(std::make_unique<UndoStep>(this, old));
        } else {
            delete old;
        }
        if (child_ && IsAttached()) child_->Attach(GetOwner(), undoable, false);
    }
    GetOwner()->NotifyPropertyChanged(GetIdentifier(), {.undoable = recorder != nullptr});
}

void DocumentNodePropertyBase::Attach(bool restoring) {
    if (IsAttached()) return;
    DocumentStructuralPropertyBase::Attach(restoring);
    if (child_) child_->Attach(GetOwner(), restoring, false);
}

void DocumentNodePropertyBase::Detach(bool restoring) {
    if (!IsAttached()) return;
    DocumentStructuralPropertyBase::Detach(restoring);
    if (child_) child_->Detach(restoring);
}

// --- lists ---

/// One insertion or removal. While the item is out of the list the step owns it, unless it moved to another list.
class DocumentNodeListBase::UndoStep final : public DocumentUndo::Step {
  public:
    UndoStep(DocumentNodeListBase* list, DocumentNode* item, uint32_t index, bool insertion, bool move)
        : owner_(list->GetOwner()->GetLife())
        , list_(list)
        , item_(item->GetLife())
        , anchor_(index ? list->children_[index - 1] : nullptr)
        , insertion_(insertion)
        , move_(move)
        , inList_(insertion) {}
    ~UndoStep() override {
        if (!inList_ && !move_) delete item_->GetNode();
    }

    void Undo() override { insertion_ ? TakeOut() : PutBack(); }
    void Redo() override { insertion_ ? PutBack() : TakeOut(); }

  private:
    void PutBack() {
        if (!owner_->GetNode() || !item_->GetNode() || inList_) return;
        uint32_t anchor = anchor_ ? list_->FindNode(anchor_) : NotFound;
        inList_ = true;
        list_->Enter(item_->GetNode(), anchor == NotFound ? 0 : anchor + 1, Restored, move_);
    }

    void TakeOut() {
        if (!owner_->GetNode() || !item_->GetNode()) return;
        uint32_t index = list_->FindNode(item_->GetNode());
        if (index == NotFound) return;
        inList_ = false;
        list_->Leave(index, Restored, move_);
    }

    Ref<NodeLife> owner_;
    DocumentNodeListBase* list_;
    Ref<NodeLife> item_;
    // Only compared, never followed.
    const DocumentNode* anchor_;
    bool insertion_;
    bool move_;
    bool inList_;
};

DocumentNodeListBase::~DocumentNodeListBase() {
    for (size_t i = 0; i < GetCount(); ++i) delete GetNode(i);
}

DocumentNode* DocumentNodeListBase::FindChild(const Uuid& identifier) const {
    if (!identifier.IsValid()) return nullptr;
    for (size_t i = 0; i < GetCount(); ++i) {
        if (GetNode(i)->GetIdentifier() == identifier) return GetNode(i);
    }
    return nullptr;
}

void DocumentNodeListBase::Enter(DocumentNode* node, uint32_t index, Change change, bool silent) {
    children_.Insert(index, node);
    if (IsAttached()) node->Attach(GetOwner(), change.restoring, silent);
    GetOwner()->NotifyPropertyChanged(GetIdentifier(), change);
}

void DocumentNodeListBase::Leave(uint32_t index, Change change, bool silent) {
    DocumentNode* node = children_.Take(index);
    if (IsAttached() && !silent) node->Detach(change.restoring);
    GetOwner()->NotifyPropertyChanged(GetIdentifier(), change);
}

void DocumentNodeListBase::AddNode(DocumentNode* node, bool announce) {
    if (!node) return;
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    children_.Insert(GetCount(), node);
    if (IsAttached()) node->Attach(GetOwner(), false, false);
    if (announce) Announce();
}

void DocumentNodeListBase::InsertNode(DocumentNode* node, bool move, uint32_t index) {
    if (!node) return;
    index = std::min(index, GetCount());
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    DocumentUndo* recorder = GetRecorder(true);
    if (recorder) recorder->AddStep(std::make_unique<UndoStep>(this, node, index, true, move));
    Enter(node, index, {.undoable = recorder != nullptr}, move);
}

bool DocumentNodeListBase::RemoveNode(DocumentNode* node, bool move) {
    uint32_t index = FindNode(node);
    if (index == NotFound) return false;
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    DocumentUndo* recorder = GetRecorder(true);
    if (recorder) recorder->AddStep(std::make_unique<UndoStep>(this, node, index, false, move));
    Leave(index, {.undoable = recorder != nullptr}, move);
    if (!recorder && !move) delete node;
    return true;
}

void DocumentNodeListBase::DeleteNode(DocumentNode* node) {
    uint32_t index = FindNode(node);
    if (index == NotFound) return;
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    Leave(index, Restored, false);
    delete node;
}

void DocumentNodeListBase::Clear() {
    Document::WriteTransactionLock lock(GetOwner()->GetDocument());
    for (size_t i = 0; IsAttached() && i < GetCount(); ++i) GetNode(i)->Detach(true);
    const auto children = std::exchange(children_, {});
    for (size_t i = 0; i < children.GetCount(); ++i) delete children[i];
    GetOwner()->NotifyPropertyChanged(GetIdentifier(), {});
}

void DocumentNodeListBase::Attach(bool restoring) {
    if (IsAttached()) return;
    DocumentStructuralPropertyBase::Attach(restoring);
    for (size_t i = 0; i < GetCount(); ++i) GetNode(i)->Attach(GetOwner(), restoring, false);
}

void DocumentNodeListBase::Detach(bool restoring) {
    if (!IsAttached()) return;
    DocumentStructuralPropertyBase::Detach(restoring);
    for (size_t i = 0; i < GetCount(); ++i) GetNode(i)->Detach(restoring);
}

DocumentNode* DocumentNodeListBase::FindByIdentifier(const Uuid& identifier) const {
    for (size_t i = 0; i < GetCount(); ++i) {
        if (DocumentNode* found = FindIn(GetNode(i), identifier)) return found;
    }
    return nullptr;
}

} // namespace Model::Base
