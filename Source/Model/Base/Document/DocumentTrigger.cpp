#include "Model/Base/Document/DocumentTrigger.h"

#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentLock.h"
#include "Model/Base/Document/TriggerDispatcher.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>

namespace Model::Base {

using Core::Types::Ref;

namespace {

struct Dispatch {
    std::mutex mutex;
    std::condition_variable handlerEnded;
};

// Never destroyed: threads may still end while the program exits.
Dispatch& GetDispatch() {
    static Dispatch& dispatch = *new Dispatch;
    return dispatch;
}

template<class T>
void EraseFirst(std::vector<T>& values, const T& value) {
    auto at = std::ranges::find(values, value);
    if (at != values.end()) values.erase(at);
}

} // namespace

bool DocumentNodePropertiesTrigger::MatchesProperty(uint32_t property) const {
    return std::ranges::find(properties_, property) != properties_.end();
}

bool DocumentPropertiesTrigger::MatchesClassAndProperty(uint32_t classCode, uint32_t property) const {
    return std::ranges::any_of(properties_, [=](const Property& wanted) {
        return wanted.property == property && (wanted.classCode == 0 || wanted.classCode == classCode);
    });
}

void DocumentTrigger::Register(DocumentNode* node) {
    std::lock_guard lock(GetDispatch().mutex);
    node->GetObservers().triggers.push_back(this);
    nodes_.push_back(node);
}

void DocumentTrigger::Unregister(DocumentNode* node) {
    Dispatch& dispatch = GetDispatch();
    std::unique_lock lock(dispatch.mutex);
    if (std::ranges::find(nodes_, node) == nodes_.end()) return;
    EraseFirst(nodes_, node);
    EraseFirst(node->GetObservers().triggers, this);
    if (Document* document = node->GetDocument()) {
        std::erase_if(document->GetTriggerQueue(),
                      [this](const Ref<DocumentTrigger>& queued) { return queued == this; });
    }
    uint32_t thread = DocumentLock::GetThreadNumber();
    dispatch.handlerEnded.wait(lock, [&] {
        return std::ranges::all_of(runningThreads_, [=](uint32_t running) { return running == thread; });
    });
}

void DocumentTrigger::UnregisterAll() {
    while (true) {
        DocumentNode* node;
        {
            std::lock_guard lock(GetDispatch().mutex);
            if (nodes_.empty()) return;
            node = nodes_.back();
        }
        Unregister(node);
    }
}

void TriggerDispatcher::Changed(const Triggers& triggers, Queue* queue, uint32_t classCode, uint32_t property,
                                bool byProperty, uint8_t flag) {
    Queue now;
    {
        std::lock_guard lock(GetDispatch().mutex);
        for (DocumentTrigger* trigger : triggers) {
            if (!(byProperty && trigger->MatchesProperty(property)) &&
                !trigger->MatchesClassAndProperty(classCode, property)) {
                continue;
            }
            Queue& target = queue ? *queue : now;
            if (std::ranges::find(target, trigger, &Ref<DocumentTrigger>::Get) == target.end()) {
                target.emplace_back(trigger);
            }
        }
    }
    FireQueue(now, flag);
}

void TriggerDispatcher::FireQueue(Queue& queue, uint8_t flag) {
    Dispatch& dispatch = GetDispatch();
    std::unique_lock lock(dispatch.mutex);
    while (!queue.empty()) {
        // Off the queue first: a handler that changes the document may queue its own trigger again, and its
        // transaction fires the rest.
        Ref<DocumentTrigger> trigger = std::move(queue.front());
        queue.pop_front();
        trigger->runningThreads_.push_back(DocumentLock::GetThreadNumber());
        lock.unlock();
        trigger->handler_->TriggerFired(trigger.Get(), flag);
        lock.lock();
        EraseFirst(trigger->runningThreads_, DocumentLock::GetThreadNumber());
        dispatch.handlerEnded.notify_all();
    }
}

void TriggerDispatcher::Forget(DocumentNode* node, Triggers& triggers) {
    std::lock_guard lock(GetDispatch().mutex);
    for (DocumentTrigger* trigger : triggers) EraseFirst(trigger->nodes_, node);
    triggers.clear();
}

} // namespace Model::Base
