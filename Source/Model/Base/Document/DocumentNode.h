#pragma once

#include "Core/Types/Collections.h"
#include "Core/Types/Uuid.h"

#include <functional>
#include <memory>
#include <vector>

namespace Model::Base {

class Document;
class DocumentNode;
class DocumentStructuralPropertyBase;
class DocumentTrigger;

/// What every notification carries along.
struct Change {
    bool undoable = false;  ///< made by a setter that was asked to record an undo step
    bool restoring = false; ///< made by undo or redo
    bool fireTriggers = true;
};

// Property identifiers are the class number shifted left by 16 plus the property's number; from 0xF001 on they are
// changes that a class announces by itself. These belong to all nodes:
namespace NodeChange {
constexpr uint32_t StructureChanged = 1; ///< the node was attached or is about to be detached
constexpr uint32_t StructureComplete = 2;
constexpr uint32_t UndoStateChanged = 0x101; ///< raised on the document
} // namespace NodeChange

/// A reference to a node, told by it of its changes.
class DocumentNodeHandler {
  public:
    using ReferrerCallback = std::function<void(const DocumentNode* referrer, uint32_t property)>;

    virtual void NodeChanged(DocumentNode* node, uint32_t property, Change change) = 0;
    virtual void ForEachReferrer(const ReferrerCallback& callback) = 0;
    virtual void Retarget(DocumentNode* node, DocumentNode* newNode, bool undoable) = 0;
    virtual void TargetDetached(DocumentNode* node, bool restoring) = 0;
    virtual void TargetDestroyed(DocumentNode* node) = 0;

  protected:
    ~DocumentNodeHandler() = default;
};

/// An object of another layer that follows a node. The key says which kind it is, so that its layer finds it again.
class DocumentNodeExtension {
  public:
    explicit DocumentNodeExtension(uint32_t key)
        : key_(key) {}

    uint32_t GetKey() const { return key_; }
    DocumentNode* GetNode() const { return node_; }

    /// The node lets go; the extension may delete itself.
    virtual void NodeDropped(DocumentNode* node) = 0;
    virtual void PropertyChanged(DocumentNode* node, uint32_t property, bool restoring) = 0;
    virtual void ChildChanged(DocumentNode* child, uint32_t property, bool restoring) = 0;

  protected:
    ~DocumentNodeExtension() = default;

  private:
    friend class DocumentNode;
    uint32_t key_;
    DocumentNode* node_ = nullptr;
};

/// Says whether a node still lives. Undo steps hold it beside their pointers.
class NodeLife final : public Core::ReferenceCounted {
  public:
    explicit NodeLife(DocumentNode* node)
        : node_(node) {}
    DocumentNode* GetNode() const { return node_; }

  private:
    friend class DocumentNode;
    DocumentNode* node_;
};

/// A node of the document's tree. Its properties are members; every change of them passes through
/// NotifyPropertyChanged to the node's extensions, to the nodes that refer to it, up to the root, and to triggers.
/// Classes override the notifications to react and call the base. Constructors never notify.
class DocumentNode : public Core::Destructable {
  public:
    using Uuid = Core::Types::Uuid;

    /// The document may be null: such a node has no lock and no undo.
    DocumentNode(Document* document, uint32_t classCode);
    DocumentNode(const DocumentNode&) = delete;
    ~DocumentNode() override;

    Document* GetDocument() const { return document_; }
    uint32_t GetClassCode() const { return classCode_; }
    /// Whether the property is one that this node's class adds to those of its base.
    bool IsOwnProperty(uint32_t property) const {
        constexpr uint32_t FirstAnnouncement = 0xF001;
        return property > classCode_ && property < classCode_ + FirstAnnouncement;
    }
    const Uuid& GetIdentifier() const { return identifier_; }
    void SetIdentifier(const Uuid& identifier) { identifier_ = identifier; }
    DocumentNode* GetParent() const { return parent_; }
    bool IsAttached() const { return attached_; }

    /// Silent only gives a node that moves within the tree its new parent.
    virtual void Attach(DocumentNode* parent, bool restoring, bool silent);
    virtual void Detach(bool restoring);
    virtual void NotifyPropertyChanged(uint32_t property, Change change);
    virtual void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change);
    /// A node that this one refers to has changed.
    virtual void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change);

    /// An extension that is there already becomes the last.
    void AddExtension(DocumentNodeExtension* extension);
    void RemoveExtension(DocumentNodeExtension* extension);
    DocumentNodeExtension* FindExtension(uint32_t key) const;
    void DropExtensions();

    /// The outermost ancestor for which the predicate holds.
    DocumentNode* FindAncestor(const std::function<bool(const DocumentNode*)>& predicate) const;
    void ForEachReferrer(const DocumentNodeHandler::ReferrerCallback& callback) const;
    /// Whoever refers to this node refers to the new one afterwards, in one undo step.
    void ReplaceReferences(DocumentNode* newNode);
    /// Searches what this node owns, depth first.
    DocumentNode* FindOwned(const Uuid& identifier) const;

    const Core::Types::Ref<NodeLife>& GetLife();

  private:
    friend class DocumentStructuralPropertyBase;
    friend class DocumentNodeReferenceBase;
    friend class DocumentTrigger;

    // Most nodes are never watched, so this exists only for those that are. The drawing thread makes it too, while
    // it merely reads the document.
    struct Observers {
        Core::Types::Collections::PtrLinkedArrayList<DocumentNodeHandler> handlers;
        std::vector<DocumentNodeExtension*> extensions;
        std::vector<DocumentTrigger*> triggers;
    };
    Observers& GetObservers();
    void FireTriggers(uint32_t classCode, uint32_t property, bool byProperty, Change change);

    Document* document_;
    uint32_t classCode_;
    bool attached_ = false;
    Uuid identifier_;
    DocumentNode* parent_ = nullptr;
    DocumentStructuralPropertyBase* firstProperty_ = nullptr;
    DocumentStructuralPropertyBase* lastProperty_ = nullptr;
    std::atomic<Observers*> observers_ = nullptr;
    Core::Types::Ref<NodeLife> life_;
};

/// The node as one of this class; null when it is of another one, or there is none. Only for classes that have a code
/// of their own: labels, handles and the bodies of lamps share that of their base.
template<class T>
T* As(DocumentNode* node) {
    return node && node->GetClassCode() == T::ClassCode ? static_cast<T*>(node) : nullptr;
}
template<class T>
const T* As(const DocumentNode* node) {
    return As<T>(const_cast<DocumentNode*>(node));
}

} // namespace Model::Base
