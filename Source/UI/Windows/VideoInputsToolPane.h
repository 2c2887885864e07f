#pragma once

#include "UI/Windows/ItemsToolPane.h"

namespace UI::Windows {

/// The table of the cameras whose pictures the project can show.
class VideoInputsToolPane final : public ItemsToolPane {
  public:
    static VideoInputsToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;

  private:
    explicit VideoInputsToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    /// The first camera that the project doesn't show yet.
    void AddItem() override;
    void NameNew(ItemRow& row) override { table_->BeginEdit(row, 0); }
};

} // namespace UI::Windows
