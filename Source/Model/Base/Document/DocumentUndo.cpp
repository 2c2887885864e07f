/*
 * Steps gather in open_, a commit moves them to undo_ as one group, and Undo and Redo carry whole
 * groups between undo_ and redo_. A transaction calls OpenGroup, adds its steps, and ends with
 * CommitGroup, RollBackGroup or LeaveGroup; as a guest it leaves the group of its host open. Each
 * step draws a new state number and a group keeps its latest, which is how a return to the saved
 * document is recognised.
 */
#include "Model/Base/Document/DocumentUndo.h"

#include "Model/Base/Document/Document.h"

namespace Model::Base {

void DocumentUndo::AddStep(std::unique_ptr<Step> step) {
    // Large edits have thousands of steps, and with every large block the allocator tidies up all memory.
    std::vector<std::unique_ptr<Step>>& steps = open_.steps;
    // Capacity grows 4, 32, 256, 2048, so even large edits reallocate a few times.
    if (steps.size() == steps.capacity()) steps.reserve(std::max<size_t>(steps.size() * 8, 4));
    steps.push_back(std::move(step));
    open_.state = ++lastState_;
    // Outside a group a single step becomes an edit at once.
    if (!isOpen_) Commit();
}

void DocumentUndo::NameEdit(const String& name) {
    // While an open group has no step yet the name is dropped, so that it can't land on the edit
    // before it.
    Group* edit = !open_.steps.empty() ? &open_ : isOpen_ || undo_.empty() ? nullptr : &undo_.back();
    if (edit) edit->name = name;
}

void DocumentUndo::RecordBefore(const String& name, const std::function<void()>& change) {
    // The running steps are set aside so that AddStep fills an empty group. This needs isOpen_ to
    // be set, or the first step would be committed on its own.
    Group running = std::exchange(open_, {});
    change();
    Group before = std::exchange(open_, std::move(running));
    if (before.steps.empty()) return;
    before.name = name;
    KeepStage(before);
    undo_.push_back(std::move(before));
    redo_.clear();
    NotifyState(false);
}

DocumentUndo::String DocumentUndo::GetUndoName() const {
    if (!open_.steps.empty()) return open_.name;
    return undo_.empty() ? String::Empty() : undo_.back().name;
}

void DocumentUndo::OpenGroup(bool continueLast) {
    if (isOpen_) {
        // With continueLast the caller takes the open group over and may close it; without, it
        // becomes a guest whose steps begin at guestStart_.
        isGuest_ = !continueLast;
        guestStart_ = open_.steps.size();
        return;
    }
    isOpen_ = true;
    if (continueLast && !undo_.empty()) {
        open_ = std::move(undo_.back());
        undo_.pop_back();
    }
    reopenedSteps_ = open_.steps.size();
}

void DocumentUndo::CommitGroup() {
    if (isGuest_) {
        isGuest_ = false;
        return;
    }
    isOpen_ = false;
    Commit();
}

void DocumentUndo::Commit() {
    // A group that was taken up again and got nothing new goes back as it was, and what can be
    // redone stays valid.
    bool changed = open_.steps.size() > reopenedSteps_;
    reopenedSteps_ = 0;
    if (open_.steps.empty()) return void(open_.name = String::Empty());
    if (changed) KeepStage(open_);
    undo_.push_back(std::exchange(open_, {}));
    if (!changed) return;
    redo_.clear();
    NotifyState(false);
}

void DocumentUndo::RollBackGroup() {
    // A host starts at 0, so steps from before the group was reopened are undone as well.
    size_t first = isGuest_ ? guestStart_ : 0;
    Apply(open_, first);
    open_.steps.resize(first);
    if (isGuest_) {
        isGuest_ = false;
        return;
    }
    isOpen_ = false;
    if (reopenedSteps_) {
        // What was undone builds on the group that is gone now.
        redo_.clear();
        reopenedSteps_ = 0;
        NotifyState(false);
    }
}

uint64_t DocumentUndo::GetState() const {
    // Undo brings old numbers back: with edits 3 and 7, saved at 7, undoing gives 3 and redoing
    // gives 7, which counts as unchanged again.
    if (!open_.steps.empty()) return open_.state;
    return undo_.empty() ? 0 : undo_.back().state;
}

void DocumentUndo::SetSaved() {
    savedState_ = GetState();
    isMarked_ = false;
}

void DocumentUndo::MarkChanged() {
    if (std::exchange(isMarked_, true)) return;
    Document::WriteTransactionLock lock(document_);
    NotifyState(false);
}

void DocumentUndo::Apply(Group& group, size_t first) {
    applying_ = true;
    // Backwards, since a later step may rest on what an earlier one did.
    for (size_t i = group.steps.size(); i > first; --i) group.steps[i - 1]->Undo();
    applying_ = false;
}

void DocumentUndo::KeepStage(Group& group) {
    DocumentNode* stage = document_->GetStage();
    group.stage = stage ? stage->GetLife() : nullptr;
}

void DocumentUndo::ApplyOnStage(Group& group, const std::function<void()>& apply) {
    DocumentNode* shown = document_->GetStage();
    DocumentNode* stage = group.stage ? group.stage->GetNode() : nullptr;
    const bool isElsewhere = shown && stage && shown != stage && stage->IsAttached();
    if (isElsewhere) document_->SetStage(stage);
    apply();
    // Must come before the stage is switched back, so that the group remembers the stage its
    // change left behind.
    KeepStage(group);
    // Unless the edit itself was a change of stage.
    if (isElsewhere && document_->GetStage() == stage) document_->SetStage(shown);
}

void DocumentUndo::Undo() {
    if (!GetUndoCount()) return;
    document_->BeginWrite(Document::BeginMode::NewGroup, Document::RestoringTag);
    // A drag that is still open counts as the last edit.
    Commit();
    if (!undo_.empty()) {
        Group group = std::move(undo_.back());
        undo_.pop_back();
        ApplyOnStage(group, [&] { Apply(group, 0); });
        redo_.push_back(std::move(group));
        NotifyState(true);
    }
    document_->EndWrite(Document::EndMode::Commit);
}

void DocumentUndo::Redo() {
    if (redo_.empty()) return;
    document_->BeginWrite(Document::BeginMode::NewGroup, Document::RestoringTag);
    Commit();
    // Asked again, because committing an open drag with new steps clears redo_.
    if (!redo_.empty()) {
        Group group = std::move(redo_.back());
        redo_.pop_back();
        ApplyOnStage(group, [&] {
            applying_ = true;
            for (auto& step : group.steps) step->Redo();
            applying_ = false;
        });
        undo_.push_back(std::move(group));
        NotifyState(true);
    }
    document_->EndWrite(Document::EndMode::Commit);
}

void DocumentUndo::Clear() {
    // The newest first, as they would be undone: later steps name what earlier ones own.
    auto clear = [](std::vector<Group>& groups) {
        while (!groups.empty()) groups.pop_back();
    };
    open_.steps.clear();
    clear(undo_);
    clear(redo_);
}

void DocumentUndo::NotifyState(bool restoring) {
    document_->NotifyPropertyChanged(NodeChange::UndoStateChanged, {.restoring = restoring});
}

} // namespace Model::Base
