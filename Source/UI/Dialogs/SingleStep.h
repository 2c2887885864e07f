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
        project_.EndWrite(Model::Base::Document::EndMode::Commit);
    }

  private:
    Model::Base::Project& project_;
};

} // namespace UI::Dialogs
