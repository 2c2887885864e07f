#pragma once

#include "Model/Base/Project/Project.h"

namespace UI::Dialogs {

/// What a dialog remembers in the project is undone together with the edit that it is for.
class SingleStep {
  public:
    explicit SingleStep(Model::Base::Project& project)
        : project_(project) {
        project.BeginWrite(Model::Base::Document::BeginMode::NewGroup);
        project.EndWrite(Model::Base::Document::EndMode::KeepGroupOpen);
    }
    SingleStep(const SingleStep&) = delete;
    ~SingleStep() {
        project_.BeginWrite(Model::Base::Document::BeginMode::ContinueGroup);
        project_.EndWrite(endMode_);
    }

    /// Nothing of it will stay. Not after the edit has rolled itself back, which ends the step.
    void Cancel() { endMode_ = Model::Base::Document::EndMode::RollBack; }

  private:
    Model::Base::Project& project_;
    Model::Base::Document::EndMode endMode_ = Model::Base::Document::EndMode::Commit;
};

} // namespace UI::Dialogs
