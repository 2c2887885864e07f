/*
 * Carries changes through the tree and ties a node's observers to its life. A change goes to the
 * node's extensions, then to the handlers that refer to it, then to its ancestors through
 * NotifyChildChanged, and last to triggers. Attach and Detach send their structural changes along
 * the same path. Observers are made on first use, so every walk must cope with there being none.
 */
#include "Model/Base/Document/DocumentNode.h"

#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentStructure.h"
#include "Model/Base/Document/TriggerDispatcher.h"

#include <algorithm>

namespace Model::Base {

// Callbacks add and remove entries, so every walk below goes by index and reads the size again.

DocumentNode::DocumentNode(Document* document, uint32_t classCode)
    : document_(document)
    , classCode_(classCode)
    , identifier_(Uuid::Create()) {}

DocumentNode::~DocumentNode() {
    // NodeLife is reference counted and can outlive the node. Cleared first, it already gives null
    // to the callbacks that follow.
    if (life_) life_->node_ = nullptr;
    Observers* observers = observers_;
    if (!observers) return;
    for (uint32_t i = 0; i < observers->handlers.GetCapacity(); ++i) {
        if (auto* handler = observers->handlers.GetItem(i)) handler->TargetDestroyed(this);
    }
    DropExtensions();
    TriggerDispatcher::Forget(this, observers->triggers);
    delete observers;
}

DocumentNode::Observers& DocumentNode::GetObservers() {
    Observers* observers = observers_.load(std::memory_order_acquire);
    if (observers) return *observers;
    auto made = std::make_unique<Observers>();
    // Two threads may both get here. The one that loses finds the winner's pointer in observers,
    // and its own object is freed with made.
    if (observers_.compare_exchange_strong(observers, made.get(), std::memory_order_acq_rel))
        observers = made.release();
    return *observers;
}

const Core::Types::Ref<NodeLife>& DocumentNode::GetLife() {
    if (!life_) life_ = new NodeLife(this);
    return life_;
}

void DocumentNode::Attach(DocumentNode* parent, bool restoring, bool silent) {
    // Set before the first notification, because NotifyPropertyChanged reaches handlers and
    // ancestors only from an attached node. StructureChanged goes out before the properties attach
    // and StructureComplete after them; a node without properties sends only the first.
    if (!silent) attached_ = true;
    parent_ = parent;
    if (silent) return;
    NotifyPropertyChanged(NodeChange::StructureChanged, {.restoring = restoring});
    if (!firstProperty_) return;
    for (auto* property = firstProperty_; property; property = property->GetNext()) property->Attach(restoring);
    NotifyPropertyChanged(NodeChange::StructureComplete, {.restoring = restoring});
}

void DocumentNode::Detach(bool restoring) {
    // Sent while parent_ and attached_ still hold, or neither the handlers nor the ancestors would
    // hear of it. For the same reason both are cleared only after the properties have detached.
    NotifyPropertyChanged(NodeChange::StructureChanged, {.restoring = restoring});
    if (Observers* observers = observers_) {
        for (uint32_t i = 0; i < observers->handlers.GetCapacity(); ++i) {
            if (auto* handler = observers->handlers.GetItem(i)) handler->TargetDetached(this, restoring);
        }
    }
    DropExtensions();
    for (auto* property = firstProperty_; property; property = property->GetNext()) property->Detach(restoring);
    parent_ = nullptr;
    attached_ = false;
}

void DocumentNode::NotifyPropertyChanged(uint32_t property, Change change) {
    Observers* observers = observers_.load(std::memory_order_acquire);
    // The node's own extensions are not told of StructureChanged: on Detach they get NodeDropped
    // instead. Extensions of its ancestors do receive it, through NotifyChildChanged.
    if (observers && attached_ && property != NodeChange::StructureChanged) {
        for (size_t i = 0; i < observers->extensions.size(); ++i) {
            observers->extensions[i]->PropertyChanged(this, property, change.restoring);
        }
    }
    // An extension may have detached the node.
    if (observers && attached_) {
        for (uint32_t i = 0; i < observers->handlers.GetCapacity(); ++i) {
            if (auto* handler = observers->handlers.GetItem(i)) handler->NodeChanged(this, property, change);
        }
    }
    // The call returns only after the whole way up, so triggers are served from the root
    // downwards. For a node C in B in A, the extensions of B and then A are told, followed by the
    // triggers of A, B and finally C.
    if (attached_ && parent_) parent_->NotifyChildChanged(this, property, change);
    FireTriggers(classCode_, property, true, change);
}

void DocumentNode::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    if (Observers* observers = observers_.load(std::memory_order_acquire); observers && attached_) {
        for (size_t i = 0; i < observers->extensions.size(); ++i) {
            observers->extensions[i]->ChildChanged(child, property, change.restoring);
        }
    }
    // The child is passed on unchanged, so each ancestor sees the node where the change began and
    // not the one just below itself.
    if (attached_ && parent_) parent_->NotifyChildChanged(child, property, change);
    FireTriggers(child->GetClassCode(), property, false, change);
}

void DocumentNode::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    FireTriggers(referenced->GetClassCode(), property, false, change);
}

void DocumentNode::FireTriggers(uint32_t classCode, uint32_t property, bool byProperty, Change change) {
    Observers* observers = observers_.load(std::memory_order_acquire);
    if (!observers || !change.fireTriggers) return;
    bool structure = property == NodeChange::StructureChanged;
    if (!attached_ && !structure) return;
    // Changes by the writing thread wait in the document's queue, which Document::EndWrite fires
    // after the write. StructureChanged is passed on without the queue even during a write, and
    // also for a node that is not attached.
    bool queued = !structure && document_ && document_->IsWriter();
    TriggerDispatcher::Changed(observers->triggers, queued ? &document_->GetTriggerQueue() : nullptr, classCode,
                               property, byProperty, change.restoring);
}

void DocumentNode::AddExtension(DocumentNodeExtension* extension) {
    auto& extensions = GetObservers().extensions;
    std::erase(extensions, extension);
    extensions.push_back(extension);
    extension->node_ = this;
}

void DocumentNode::RemoveExtension(DocumentNodeExtension* extension) {
    std::erase(GetObservers().extensions, extension);
    extension->node_ = nullptr;
}

DocumentNodeExtension* DocumentNode::FindExtension(uint32_t key) const {
    const Observers* observers = observers_.load(std::memory_order_acquire);
    if (!observers) return nullptr;
    auto at = std::ranges::find(observers->extensions, key, &DocumentNodeExtension::GetKey);
    return at == observers->extensions.end() ? nullptr : *at;
}

void DocumentNode::DropExtensions() {
    Observers* observers = observers_;
    if (!observers) return;
    // The extension leaves the list and loses its node before NodeDropped, since it may delete
    // itself there. Starting from the front each time also copes with a callback that removes
    // other extensions.
    while (!observers->extensions.empty()) {
        DocumentNodeExtension* extension = observers->extensions.front();
        observers->extensions.erase(observers->extensions.begin());
        extension->node_ = nullptr;
        extension->NodeDropped(this);
    }
}

DocumentNode* DocumentNode::FindAncestor(const std::function<bool(const DocumentNode*)>& predicate) const {
    DocumentNode* found = nullptr;
    for (DocumentNode* node = parent_; node; node = node->parent_) {
        // No stop at the first match, as a later one lies further out. If the parent and the root
        // both match, the root is returned. The node itself is not tested.
        if (predicate(node)) found = node;
    }
    return found;
}

void DocumentNode::ForEachReferrer(const DocumentNodeHandler::ReferrerCallback& callback) const {
    const Observers* observers = observers_;
    if (!observers) return;
    using Handlers = Core::Types::Collections::PtrLinkedArrayList<DocumentNodeHandler>;
    for (uint32_t i = observers->handlers.GetFirstUsed(); i != Handlers::None; i = observers->handlers.GetNextUsed(i)) {
        observers->handlers.GetItem(i)->ForEachReferrer(callback);
    }
}

void DocumentNode::ReplaceReferences(DocumentNode* newNode) {
    // Holds all the retargeting in one undo group; inside a write whose group is open it joins
    // that group.
    Document::WriteTransactionLock lock(document_);
    Observers* observers = observers_;
    if (!observers) return;
    for (uint32_t i = 0; i < observers->handlers.GetCapacity(); ++i) {
        if (auto* handler = observers->handlers.GetItem(i)) handler->Retarget(this, newNode, true);
    }
}

DocumentNode* DocumentNode::FindOwned(const Uuid& identifier) const {
    for (auto* property = firstProperty_; property; property = property->GetNext()) {
        // The first match in property order wins, which matters because copies of one item share
        // an identifier. The node's own identifier is not compared.
        if (DocumentNode* found = property->FindByIdentifier(identifier)) return found;
    }
    return nullptr;
}

} // namespace Model::Base
