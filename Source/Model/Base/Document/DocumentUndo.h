#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNode.h"

#include <memory>
#include <vector>

namespace Model::Base {

class Document;

/// Records what changed, in groups that are undone and redone as a whole. One outermost write transaction makes one
/// group; a drag keeps its group open over many. Only the writing thread gets here.
class DocumentUndo {
  public:
    using String = Core::Types::String;

    class Step : public Core::Destructable {
      public:
        virtual void Undo() = 0;
        virtual void Redo() { Undo(); }
    };

    explicit DocumentUndo(Document* document)
        : document_(document) {}

    uint32_t GetUndoCount() const { return uint32_t(undo_.size()) + !open_.steps.empty(); }
    uint32_t GetRedoCount() const { return uint32_t(redo_.size()); }
    void Undo();
    void Redo();
    /// What the last and the next edit do, for the user; empty for most.
    String GetUndoName() const;
    String GetRedoName() const { return redo_.empty() ? String::Empty() : redo_.back().name; }
    /// Equal numbers mean the same document, as far as edits can be undone.
    uint64_t GetState() const;

    /// Whether the user has changed anything since SetSaved.
    bool IsChanged() const { return isMarked_ || GetState() != savedState_; }
    void SetSaved();
    /// For what the user sets that is stored, but makes no step: it counts as a change until the next SetSaved.
    void MarkChanged();

    /// False while steps are applied: what handlers change then belongs to the steps themselves.
    bool IsRecording() const { return !applying_; }
    void AddStep(std::unique_ptr<Step> step);
    /// The running edit, once it has a step, or else the last one.
    void NameEdit(const String& name);
    /// Only inside write transactions. What the call changes becomes an edit of its own, before the running one.
    void RecordBefore(const String& name, const std::function<void()>& change);
    bool IsGroupOpen() const { return isOpen_; }
    /// Whether the running transaction joins an edit that a drag keeps open.
    bool IsGuest() const { return isGuest_; }

    /// A new group, or more of the last one. While a drag's group is open a new group becomes part of it.
    void OpenGroup(bool continueLast);
    void CommitGroup();
    void RollBackGroup();
    /// The group stays open for a later transaction.
    void LeaveGroup() { isGuest_ = false; }

    /// Forgets everything, and deletes the nodes that only steps still own.
    void Clear();

  private:
    struct Group {
        std::vector<std::unique_ptr<Step>> steps;
        uint64_t state = 0;               // of the document after it
        Core::Types::Ref<NodeLife> stage; // on which it was made, undone or redone last
        String name = String::Empty();
    };

    void Commit();
    void Apply(Group& group, size_t first);
    /// Puts the document's stage back meanwhile: consoles may have changed it since.
    void ApplyOnStage(Group& group, const std::function<void()>& apply);
    void KeepStage(Group& group);
    void NotifyState(bool restoring);

    Document* document_;
    std::vector<Group> undo_;
    std::vector<Group> redo_;
    Group open_;
    uint64_t lastState_ = 0;
    uint64_t savedState_ = 0;
    bool isMarked_ = false;
    bool isOpen_ = false;
    // Steps that the open group had when it was taken up again.
    size_t reopenedSteps_ = 0;
    // The running transaction is a guest in another's group: it neither closes it nor undoes more than its own steps.
    bool isGuest_ = false;
    size_t guestStart_ = 0;
    bool applying_ = false;
};

} // namespace Model::Base
