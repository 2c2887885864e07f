/*
 * Declares the pane in which fixture groups are listed, filled from the selection and turned back
 * into a selection. Open is the way to get one, as the constructor is private; the overrides add
 * the fixture actions to what ItemsToolPane does for its table.
 */
#pragma once

#include "UI/Windows/ItemsToolPane.h"

namespace Model::Base {
class FixtureGroup;
}

namespace UI::Windows {

/// The table of the project's fixture groups. A new one begins with the selected fixtures.
class FixtureGroupsToolPane final : public ItemsToolPane {
  public:
    static FixtureGroupsToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    explicit FixtureGroupsToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;
    std::vector<Model::Base::FixtureGroup*> GetSelectedGroups() const;
    void SelectFixtures();

    // SelectionChanged enables and disables these three together, as each needs at least one
    // selected group.
    UserAction select_ = MakeAction(u"FixtureGroupsToolPane", u"Select", false);
    UserAction addFixtures_ = MakeAction(u"FixtureGroupsToolPane", u"AddFixtures", false);
    UserAction removeFixtures_ = MakeAction(u"FixtureGroupsToolPane", u"RemoveFixtures", false);
};

} // namespace UI::Windows
