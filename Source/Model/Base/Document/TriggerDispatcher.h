#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentTrigger.h"

#include <deque>
#include <vector>

namespace Model::Base {

/// Registers, queues and fires triggers. One lock serves them all and is never held while a handler runs.
class TriggerDispatcher {
  public:
    using Queue = std::deque<Core::Types::Ref<DocumentTrigger>>;
    using Triggers = std::vector<DocumentTrigger*>;

    /// Fires or queues what matches. `byProperty` includes triggers for the node's own properties.
    static void Changed(const Triggers& triggers, Queue* queue, uint32_t classCode, uint32_t property, bool byProperty,
                        uint8_t flag);
    static void FireQueue(Queue& queue, uint8_t flag);
    /// A node ends: its triggers forget it.
    static void Forget(DocumentNode* node, Triggers& triggers);
};

} // namespace Model::Base
