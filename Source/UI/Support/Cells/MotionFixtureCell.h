#pragma once

#include "UI/Support/Cells/SelectionCell.h"

namespace Model::Base {
class MotionFixture;
class Object;
class Project;
} // namespace Model::Base

namespace UI::Support {

/// Which of the project's motion fixtures carries the selected objects.
class MotionFixtureCell final : public SelectionCell {
  public:
    /// Null when the project has none.
    static std::unique_ptr<UIProperty> Make(Model::Base::Object& object);

    std::vector<Choice> GetChoices() const override;
    int32_t GetChoice() const override;
    void Choose(int32_t value) override;

  private:
    MotionFixtureCell(Model::Base::Object& object, std::vector<Model::Base::MotionFixture*> fixtures);
    String GetBoundText() const override;

    Model::Base::Object& object_;
    const std::vector<Model::Base::MotionFixture*> fixtures_; ///< of the project
};

} // namespace UI::Support
