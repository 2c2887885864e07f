#pragma once

#include "Core/Types/ValBuffer.h"

#include <span>
#include <vector>

namespace Model::Base {

class DocumentNode;
class DocumentTrigger;

class DocumentTriggerHandler {
  public:
    /// The flag is 1 when undo or redo made the change. May read and change the document.
    virtual void TriggerFired(DocumentTrigger* trigger, uint8_t flag) = 0;

  protected:
    ~DocumentTriggerHandler() = default;
};

/// Tells an object outside the model that something it named has changed: once, when the outermost write transaction
/// ends, or at once outside of one and for nodes that come and go. The handler's owner holds the trigger and
/// unregisters it from every node before letting go.
class DocumentTrigger : public Core::ReferenceCounted {
  public:
    explicit DocumentTrigger(DocumentTriggerHandler* handler)
        : handler_(handler) {}

    void Register(DocumentNode* node);
    /// Waits for a handler that runs on another thread; afterwards it will not be called for this node.
    void Unregister(DocumentNode* node);
    void UnregisterAll();

    virtual bool MatchesClassAndProperty(uint32_t classCode, uint32_t property) const { return false; }
    virtual bool MatchesProperty(uint32_t property) const { return false; }

  private:
    friend class TriggerDispatcher;
    DocumentTriggerHandler* handler_;
    std::vector<DocumentNode*> nodes_;
    std::vector<uint32_t> runningThreads_;
};

/// Changes of the registered node's own properties. The identifiers stay the creator's.
class DocumentNodePropertiesTrigger final : public DocumentTrigger {
  public:
    DocumentNodePropertiesTrigger(DocumentTriggerHandler* handler, std::span<const uint32_t> properties)
        : DocumentTrigger(handler)
        , properties_(properties) {}
    bool MatchesProperty(uint32_t property) const override;

  private:
    std::span<const uint32_t> properties_;
};

/// Changes of the registered node, of all below it and of the nodes it refers to. A class code of 0 means any.
class DocumentPropertiesTrigger final : public DocumentTrigger {
  public:
    struct Property {
        uint32_t classCode;
        uint32_t property;
    };
    DocumentPropertiesTrigger(DocumentTriggerHandler* handler, std::span<const Property> properties)
        : DocumentTrigger(handler)
        , properties_(properties) {}
    bool MatchesClassAndProperty(uint32_t classCode, uint32_t property) const override;

  private:
    std::span<const Property> properties_;
};

} // namespace Model::Base
