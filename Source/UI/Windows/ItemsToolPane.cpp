/*
 * Keeps a table in step with one list of the project and lets the user add, name and delete its
 * items. Changes to the list reach TriggerFired, which posts a full rebuild that carries the
 * selection over by identifier. Items that the pane adds itself get their rows from AddRows, and
 * isAdding_ holds the rebuild back meanwhile. A derived pane calls BuildTable before FillTable,
 * since the latter works on the table and buttons that the former creates.
 */
#include "UI/Windows/ItemsToolPane.h"

#include "Core/Windows/Controls/Static.h"
#include "UI/Support/Cells/PropertyTableState.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Support::PropertyTableState;
using Types::Uuid;

ItemsToolPane::ItemsToolPane(Project& project, const String& name, const DocumentNodeListBase& items, Remove remove)
    : ToolPaneWindow(project, u"Floating"_s + name, {}, Orientation::Horizontal)
    , name_(name)
    , items_(items)
    , remove_(std::move(remove))
    , list_(items.GetIdentifier())
    , trigger_(new DocumentNodePropertiesTrigger(this, {&list_, 1})) {
    trigger_->Register(&project);
}

void ItemsToolPane::OnDestroy(Event& event) {
    // Goes before the base tears the pane down, since the function it holds may work on the table
    // and other children.
    follower_ = nullptr;
    trigger_->UnregisterAll();
    ToolPaneWindow::OnDestroy(event);
}

void ItemsToolPane::Follow(std::span<const PostedTrigger::Property> properties, std::function<void()> react) {
    follower_ = std::make_unique<PostedTrigger>(*this, project_, properties, std::move(react));
}

// --- what it is made of ---

BoxLayout& ItemsToolPane::AddColumn() {
    BoxLayout* column = layout_.AddBoxLayout(Orientation::Vertical);
    column->SetWeights({1, 0});
    return *column;
}

void ItemsToolPane::BuildTable(std::span<UserAction* const> adding, std::span<UserAction* const> more) {
    BoxLayout& column = AddColumn();
    Static* label = Static::Create(*this, Translate(name_, u"Title"_s));
    column.AddWindow(*label, label->GetPreferredSize());
    table_ = PropertyTable::Create(*this, this);
    column.AddWindow(*table_, {200, 100}, {1, 1});
    // A single action's button says itself what it does.
    auto getTitle = [](std::span<UserAction* const> actions, const String& phrase) {
        return actions.size() > 1 ? Translate(u"Common"_s, phrase) : String();
    };
    buttons_ = ListEditButtons::CreateWithActions(*this, getTitle(adding, u"AddWithOptions"_s), adding, &delete_,
                                                  getTitle(more, u"More"_s), more);
    column.AddWindow(*buttons_, buttons_->GetPreferredSize());
}

void ItemsToolPane::FillTable(std::span<const String> titles, std::vector<uint32_t> widths) {
    PropertyTableState state{.widths = std::move(widths), .sortKeys = {1}};
    // Without a stored state the first item starts out selected, unless the list is empty.
    if (!state.Load(project_.GetUISettings(), stateName_ + u"TableState") && items_.GetCount()) {
        state.selection = {items_.GetNode(0)->GetIdentifier()};
    }
    state.CreateColumns(*table_, titles);
    Rebuild(state.selection);
    table_->SetFocus();
}

void ItemsToolPane::FillSlotTable() {
    const String titles[] = {Translate(u"Common"_s, u"Name"_s), Translate(u"Common"_s, u"DMXControlSlot"_s)};
    FillTable(titles, {150, 90});
}

String ItemsToolPane::GetNewName() const {
    // With three items in the list the phrase gets 4, with none it gets 1.
    return Translate(name_, u"NewName"_s).Arg(int32_t(items_.GetCount()) + 1);
}

void ItemsToolPane::StoreState() {
    ToolPaneWindow::StoreState();
    PropertyTableState::FromTable(*table_).Save(project_.GetUISettings(), stateName_ + u"TableState");
}

// --- rows ---

void ItemsToolPane::Rebuild(std::span<const Uuid> selection) {
    // Replaces the rows, so pointers to earlier ones must not be kept across this call.
    // SelectionChanged is called by hand at the end, so that the buttons and whatever a derived
    // pane shows fit the new rows.
    table_->RemoveAllRows();
    for (uint32_t i = 0; i < items_.GetCount(); ++i) table_->AddRow(MakeRow(*items_.GetNode(i)));
    table_->SelectByIdentifiers(selection);
    SelectionChanged(table_);
}

std::vector<ItemRow*> ItemsToolPane::GetSelectedRows() const {
    std::vector<ItemRow*> rows;
    for (const auto& row : table_->GetRows()) {
        // The cast holds because Rebuild and AddRows fill the table with what MakeRow returns.
        auto* shown = static_cast<ItemRow*>(row.get());
        if (shown->IsSelected() && shown->HasItem()) rows.push_back(shown);
    }
    return rows;
}

void ItemsToolPane::SelectionChanged(PropertyTable*) {
    delete_.SetEnabled(table_->CountSelected() > 0);
}

void ItemsToolPane::ContextMenu(PropertyTable* table, Vector2i) {
    if (table->CountSelected()) buttons_->ShowSecondaryMenu(*this);
}

void ItemsToolPane::TriggerFired(DocumentTrigger*, uint8_t) {
    // AddRows appends the new rows itself. A rebuild on top would throw away the row whose name is
    // being typed.
    if (isAdding_) return;
    // The selection is read when the callback runs, so a choice made in between is kept.
    PostCallback([this] { Rebuild(PropertyTableState::FromTable(*table_).selection); });
}

// --- commands ---

bool ItemsToolPane::HandleUserAction(UserAction* action) {
    if (action == &add_) {
        // Null when the user backed out of adding, and then there is nothing to name.
        if (ItemRow* row = AddRows([this] { AddItem(); })) NameNew(*row);
    } else if (action == &delete_) {
        Delete();
    } else {
        return false;
    }
    return true;
}

void ItemsToolPane::NameNew(ItemRow& row) {
    // Must come before the edit starts, as it marks the name cell for the next text typed.
    row.NameWithoutUndo();
    table_->BeginEdit(row, 0);
}

ItemRow* ItemsToolPane::AddRows(const std::function<void()>& add) {
    // Counts on new items being put at the end of the list: when it grows from 3 to 5, those at 3
    // and 4 get rows, and the one at 4 is selected.
    uint32_t before = items_.GetCount();
    isAdding_ = true;
    add();
    isAdding_ = false;
    PropertyTableRow* last = nullptr;
    for (uint32_t i = before; i < items_.GetCount(); ++i) last = table_->AddRow(MakeRow(*items_.GetNode(i)));
    if (!last) return nullptr;
    // Now, since sorting would end the typing of a name.
    if (table_->GetSortColumn() != PropertyTable::NoColumn) table_->SortByColumn(uint32_t(table_->GetSortColumn()));
    table_->SelectOnly(*last);
    table_->SetFocus();
    return static_cast<ItemRow*>(last);
}

void ItemsToolPane::Delete() {
    {
        // One lock around the loop makes a single transaction of all removals. The rows themselves
        // stay until the posted rebuild, so the pointers collected for the loop remain good.
        Document::WriteTransactionLock lock(&project_);
        for (ItemRow* row : GetSelectedRows()) remove_(row->item);
    }
    table_->SetFocus();
}

} // namespace UI::Windows
