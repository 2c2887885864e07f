/*
 * Ties the lock, the undo history and the triggers together for each write. Begun opens or
 * continues an undo group once the lock reports the outermost entry; EndWrite closes that group,
 * calls WriteEnded and then fires the queued triggers. Nested writes only change the lock's depth.
 */
#include "Model/Base/Document/Document.h"

namespace Model::Base {

Document::Document()
    : DocumentNode(this, ClassCode)
    , undo_(this) {}

Document::~Document() = default;

void Document::BeginWrite(BeginMode mode, uint8_t tag) {
    Begun(lock_.BeginWrite(), mode, tag);
}

bool Document::TryBeginWrite(BeginMode mode, uint8_t tag) {
    DocumentLock::Entry entry = lock_.BeginWrite(false);
    if (entry == DocumentLock::Entry::Refused) return false;
    Begun(entry, mode, tag);
    return true;
}

void Document::Begun(DocumentLock::Entry entry, BeginMode mode, uint8_t tag) {
    if (entry != DocumentLock::Entry::Outermost) return;
    undo_.OpenGroup(mode == BeginMode::ContinueGroup);
    tag_ = tag;
    WriteBegan();
}

void Document::EndWrite(EndMode mode) {
    if (!lock_.EndWrite()) return;
    switch (mode) {
    case EndMode::KeepGroupOpen:
        undo_.LeaveGroup();
        break;
    case EndMode::Commit:
        undo_.CommitGroup();
        break;
    case EndMode::RollBack:
        undo_.RollBackGroup();
        break;
    }
    // A trigger that writes during completion passes through Begun again and overwrites tag_,
    // hence the copy.
    uint8_t tag = tag_;
    WriteEnded(mode == EndMode::Commit, tag);
    lock_.BeginCompletion();
    // With KeepGroupOpen the triggers stay queued until a later write commits or rolls back.
    if (mode != EndMode::KeepGroupOpen) TriggerDispatcher::FireQueue(triggerQueue_, tag);
    lock_.EndCompletion();
}

Document::WriteTransactionLock::WriteTransactionLock(Document* document)
    : document_(document) {
    if (!document_) return;
    bool joins = document_->IsWriter() && document_->GetUndo().IsGroupOpen();
    if (joins) endMode_ = EndMode::KeepGroupOpen;
    document_->BeginWrite(joins ? BeginMode::ContinueGroup : BeginMode::NewGroup);
}

} // namespace Model::Base
