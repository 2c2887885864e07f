#pragma once

#include "Model/Base/Document/DocumentLock.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Document/DocumentUndo.h"
#include "Model/Base/Document/TriggerDispatcher.h"

namespace Model::Base {

/// The root of a document: its lock, its undo history and the triggers that wait for the end of a write.
/// Readers take a ReadTransactionLock, everything that changes the document a WriteTransactionLock; setters take
/// their own, which joins the one around it. See DocumentLock for the rules.
class Document : public DocumentNode {
  public:
    static constexpr uint32_t ClassCode = 0x60000;
    /// The tag of undo's and redo's transactions, which triggers are handed.
    static constexpr uint8_t RestoringTag = 1;

    enum class BeginMode { NewGroup = 1, ContinueGroup = 2 };
    enum class EndMode { KeepGroupOpen = 0, Commit = 1, RollBack = 2 };

    Document();
    ~Document() override;

    void BeginRead() { lock_.BeginRead(); }
    void EndRead() { lock_.EndRead(); }
    /// Mode and tag count for the outermost transaction only.
    void BeginWrite(BeginMode mode, uint8_t tag = 0);
    /// Gives up when it would have to wait.
    bool TryBeginWrite(BeginMode mode, uint8_t tag = 0);
    void EndWrite(EndMode mode);
    bool IsWriter() const { return lock_.IsWriter(); }

    DocumentUndo& GetUndo() { return undo_; }
    TriggerDispatcher::Queue& GetTriggerQueue() { return triggerQueue_; }

    /// One edit that undo reverts as a whole, for as long as the object lives. Does nothing without a document.
    class WriteTransactionLock {
      public:
        explicit WriteTransactionLock(Document* document);
        WriteTransactionLock(const WriteTransactionLock&) = delete;
        ~WriteTransactionLock() {
            if (document_) document_->EndWrite(endMode_);
        }

      private:
        Document* document_;
        EndMode endMode_ = EndMode::Commit;
    };

    class ReadTransactionLock {
      public:
        explicit ReadTransactionLock(Document* document)
            : document_(document) {
            if (document_) document_->BeginRead();
        }
        ReadTransactionLock(const ReadTransactionLock&) = delete;
        ~ReadTransactionLock() {
            if (document_) document_->EndRead();
        }

      private:
        Document* document_;
    };

    /// What edits change one of at a time, such as scenes; null for none. Undo asks for the one that an edit was made
    /// on.
    virtual DocumentNode* GetStage() const { return nullptr; }
    virtual void SetStage(DocumentNode* stage) {}

  protected:
    virtual void WriteBegan() {}
    /// Still inside the transaction.
    virtual void WriteEnded(bool committed, uint8_t tag) {}

  private:
    void Begun(DocumentLock::Entry entry, BeginMode mode, uint8_t tag);

    DocumentLock lock_;
    DocumentUndo undo_;
    uint8_t tag_ = 0;
    TriggerDispatcher::Queue triggerQueue_;
};

} // namespace Model::Base
