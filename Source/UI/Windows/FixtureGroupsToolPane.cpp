/*
 * Lists the project's fixture groups with name, number and count of entries, and moves fixtures
 * between groups and the selection. The selection is read through GetSelectedFixtures, to fill a
 * new group and to add to or remove from the groups selected in the table. SelectFixtures goes the
 * other way and replaces the selection with the groups' fixtures. These changes are made under a
 * write lock, and a change of entries comes back through Follow to renew the counts.
 */
#include "UI/Windows/FixtureGroupsToolPane.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/SelectSameKey.h"
#include "Model/Operations/Selection.h"
#include "UI/Support/Cells/LabelProperty.h"

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;
using Types::String;

namespace {

constexpr PostedTrigger::Property Entries[] = {{0, FixtureGroup::EntriesProperty}};

/// In the order of selection.
std::vector<Fixture*> GetSelectedFixtures(Project& project) {
    std::vector<Fixture*> fixtures;
    for (Object* object : Model::Operations::GetSelectionObjectsOperation::Run(project)) {
        // The selection may hold objects of other types, and only the type check makes the cast
        // valid.
        if (object->GetObjectType() == ObjectType::Fixture) fixtures.push_back(static_cast<Fixture*>(object));
    }
    return fixtures;
}

// The count isn't bound to a property as name and number are, so Update has to be called whenever
// the entries change. The label belongs to cells_, and count_ only points to it, which holds as
// long as the row keeps its cells.
class GroupRow final : public ItemRow {
  public:
    explicit GroupRow(FixtureGroup& group)
        : ItemRow(group) {
        AddCell<Support::StringUIProperty>(group.Name);
        AddCell<Support::Int32UIProperty>(group.Number, 0, 0);
        auto count = std::make_unique<Support::LabelProperty>(String(), this);
        count_ = count.get();
        cells_.push_back(std::move(count));
        Update();
    }
    void Update() {
        // A row can outlast its group, and then the last count stays.
        if (!HasItem()) return;
        count_->SetText(String::FromInteger(int32_t(static_cast<FixtureGroup&>(item).Entries.GetCount())));
    }

  private:
    Support::LabelProperty* count_;
};

} // namespace

FixtureGroupsToolPane* FixtureGroupsToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<FixtureGroupsToolPane> pane(new FixtureGroupsToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, Translate(u"FixtureGroupsToolPane"_s, u"Title"_s), 400, 320);
}

FixtureGroupsToolPane::FixtureGroupsToolPane(Project& project)
    : ItemsToolPane(project, u"FixtureGroupsToolPane"_s, project.FixtureGroups) {}

bool FixtureGroupsToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    UserAction* const more[] = {&select_, nullptr, &addFixtures_, &removeFixtures_};
    BuildTable(adding, more);
    const String titles[] = {Translate(u"Common"_s, u"Name"_s), Translate(name_, u"Number"_s),
                             Translate(u"Selection"_s, u"Fixtures"_s)};
    FillTable(titles, {170, 70, 70});
    Follow(Entries, [this] {
        // Renews the counts of all groups, without asking which one has changed. The cast relies
        // on MakeRow making nothing but GroupRows.
        for (const auto& row : table_->GetRows()) static_cast<GroupRow&>(*row).Update();
    });
    return true;
}

std::unique_ptr<ItemRow> FixtureGroupsToolPane::MakeRow(DocumentNode& item) {
    return std::make_unique<GroupRow>(static_cast<FixtureGroup&>(item));
}

void FixtureGroupsToolPane::AddItem() {
    Document::WriteTransactionLock lock(&project_);
    auto group = std::make_unique<FixtureGroup>(&project_);
    // Needed because Insert takes over the pointer. The fixtures are added once the group stands
    // in the project, in the order in which they were selected, and within the same transaction.
    FixtureGroup& added = *group;
    group->Name.Load(GetNewName());
    group->Number.Load(GetFreeNumber(project_.FixtureGroups));
    project_.FixtureGroups.Insert(std::move(group));
    for (Fixture* fixture : GetSelectedFixtures(project_)) added.Add(*fixture);
}

std::vector<FixtureGroup*> FixtureGroupsToolPane::GetSelectedGroups() const {
    std::vector<FixtureGroup*> groups;
    for (ItemRow* row : GetSelectedRows()) groups.push_back(static_cast<FixtureGroup*>(&row->item));
    return groups;
}

void FixtureGroupsToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    for (UserAction* action : {&select_, &addFixtures_, &removeFixtures_}) {
        // All three actions work on the selected groups, so one is enough and several are fine.
        action->SetEnabled(table->CountSelected() > 0);
    }
}

void FixtureGroupsToolPane::SelectFixtures() {
    Document::WriteTransactionLock lock(&project_);
    // Cleared once before the loop, so the groups add up: with fixtures 1 and 2 in one group and 2
    // and 3 in another, 1, 2 and 3 end up selected.
    Selection::Clear(project_);
    for (const FixtureGroup* group : GetSelectedGroups()) {
        for (const FixtureGroup::FixtureEntry* entry : group->Entries) {
            // An entry may have no fixture, and is passed over then.
            if (entry->Fixture) Selection::SelectSubtree(entry->Fixture.Get(), true);
        }
    }
    // Done once after the loop, when the selection is complete.
    Model::Operations::SynchronizeGroups(Model::Operations::GetGroups(project_));
}

bool FixtureGroupsToolPane::HandleUserAction(UserAction* action) {
    if (action != &select_ && action != &addFixtures_ && action != &removeFixtures_) {
        return ItemsToolPane::HandleUserAction(action);
    }
    if (action == &select_) {
        SelectFixtures();
        GetOwner().SetFocus(); // the next key is about them
        return true;
    }
    // One transaction covers every pair of group and fixture: two groups and three selected
    // fixtures make six calls. Without selected fixtures nothing changes.
    Document::WriteTransactionLock lock(&project_);
    for (FixtureGroup* group : GetSelectedGroups()) {
        for (Fixture* fixture : GetSelectedFixtures(project_)) {
            action == &addFixtures_ ? group->Add(*fixture) : group->Remove(*fixture);
        }
    }
    return true;
}

} // namespace UI::Windows
