/*
 * Edits a project's mapping regions in a table that works on copies. Opening it makes one row for
 * each region, and adding, deleting and typing touch the rows alone. Confirming compares the rows
 * with the project: changed values are written, rows without a region become new ones, and regions
 * without a row are removed. The column list drives the titles, the starting values and this
 * comparison, so its order matters to all of them.
 */
#include "UI/Dialogs/MappingRegionsDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/Cells/PropertyTableState.h"

#include <optional>

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using Core::Windows::UserAction;
using Model::Base::Document;
using Model::Base::DocumentProperty;
using Model::Base::MappingRegion;
using Model::Base::Project;
using Support::PropertyTableState;
using Types::IntProperty;
using Types::String;

namespace {

constexpr char16_t Section[] = u"MappingRegionsDialog";

// One table column and, except for the name, the member of the region behind it. The member
// pointer lets the loops below read and write the values without naming them.
struct Column {
    const char16_t* section;
    const char16_t* phrase;
    uint32_t width;
    // Pixels; the name has none.
    DocumentProperty<int32_t> MappingRegion::*value = nullptr;
    int32_t initial = 0, minimum = 0;
};
// The name has to stay first: column n of the table is entry n here, but entry n - 1 in a row's
// values. ResolutionWidth, for example, is column 1 and values[0].
constexpr Column Columns[] = {
    {u"Common", u"Name", 100},
    {Section, u"ResolutionWidth", 110, &MappingRegion::ResolutionWidth, 1920, 1},
    {Section, u"ResolutionHeight", 110, &MappingRegion::ResolutionHeight, 1080, 1},
    {Section, u"XOffset", 60, &MappingRegion::XOffset, 0, 0},
    {Section, u"YOffset", 60, &MappingRegion::YOffset, 0, 0},
    {u"Common", u"Width", 60, &MappingRegion::Width, 1920, 1},
    {u"Common", u"Height", 60, &MappingRegion::Height, 1080, 1},
};
// Upper limit for all the number columns, offsets as well as sizes.
constexpr int32_t Maximum = 10000;
constexpr size_t ValueCount = std::size(Columns) - 1;

String GetTitle(const Column& column) {
    return Translate(String::FromLiteral(column.section), String::FromLiteral(column.phrase));
}

// Holds editable copies of one region's values. Nothing in it writes back to the region; that is
// left to the dialog's confirmation.
class RegionRow final : public PropertyTableRow {
  public:
    /// Null for a region that is still to be made.
    explicit RegionRow(MappingRegion* existing)
        : region(existing)
        , identifier_(existing ? existing->GetIdentifier() : Types::Uuid::Create())
        , name(GetTitle(Columns[0]),
               existing ? existing->Name.Get() : Translate(String::FromLiteral(Section), u"NewRegionName"_s), this) {
        // An existing region gives its current values, a new one the initial values of the
        // columns, such as 1920 by 1080 at offset 0, 0.
        for (size_t i = 0; i < ValueCount; ++i) {
            const Column& column = Columns[i + 1];
            int32_t value = existing ? (existing->*column.value).Get() : column.initial;
            values[i] = std::make_unique<IntProperty>(GetTitle(column), value, column.minimum, Maximum, this);
        }
    }

    Types::Uuid GetIdentifier() const override { return identifier_; }
    // Column 0 is the name, which is not in the array; the others are shifted by one. The cast is
    // needed because the method is const but hands out a property that can be edited.
    Property* GetProperty(uint32_t column) const override {
        return column ? static_cast<Property*>(values[column - 1].get()) : const_cast<Types::StringProperty*>(&name);
    }
    bool CanEditSeveral(uint32_t column) const override { return column > 0; }

    // Tells the confirmation what to do with the row: null means that a region has to be made.
    MappingRegion* const region;

  private:
    const Types::Uuid identifier_;

  public:
    Types::StringProperty name;
    std::unique_ptr<IntProperty> values[ValueCount];
};

class Dialog final : public ModalDialog, PropertyTableHandler {
  public:
    explicit Dialog(Project& project)
        : project_(project) {}

  private:
    static constexpr auto StateName = u"MappingRegionsDialogTableState";

    void OnBuild() override {
        // The widths from the column list are filled in before Load, and the columns are created
        // after it, so that stored settings can take effect.
        PropertyTableState state{.sortKeys = {1}};
        std::vector<String> titles;
        for (const Column& column : Columns) {
            state.widths.push_back(column.width);
            titles.push_back(GetTitle(column));
        }
        state.Load(project_.GetUISettings(), String::FromLiteral(StateName));
        table_ = PropertyTable::Create(*this, this);
        state.CreateColumns(*table_, titles);
        for (MappingRegion* region : project_.MappingRegions) table_->AddRow(std::make_unique<RegionRow>(region));
        // Needs the rows to be there already, so it follows the loop that adds them.
        table_->SelectByIdentifiers(state.selection);
        layout_.AddWindow(*table_, {600, 200}, {1, 1});

        ListEditButtons* buttons = ListEditButtons::Create(*this, &add_, &delete_);
        layout_.AddWindow(*buttons, buttons->GetPreferredSize(), {1, 0});
        AddButtons({{Translate(u"Common"_s, u"Ok"_s), Confirm}, {Translate(u"Common"_s, u"Cancel"_s), Cancel}});
        // Brings the Delete button into line with the selection just restored.
        SelectionChanged(table_);
        table_->SetFocus();
    }

    bool HandleUserAction(UserAction* action) override {
        if (action == &add_) {
            auto* row = table_->AddRow(std::make_unique<RegionRow>(nullptr));
            // Puts the new row where the sorting wants it before editing begins. Without a sort
            // column it stays where it was added.
            if (table_->GetSortColumn() != PropertyTable::NoColumn) {
                table_->SortByColumn(uint32_t(table_->GetSortColumn()));
            }
            table_->SelectOnly(*row);
            table_->SetFocus();
            table_->BeginEdit(*row, 0);
        } else if (action == &delete_) {
            table_->RemoveSelectedRows();
            table_->SetFocus();
        } else {
            return false;
        }
        return true;
    }

    void SelectionChanged(PropertyTable* table) override { delete_.SetEnabled(table->CountSelected() > 0); }

    // Takes the same path as the Delete button, so both leave the focus on the table.
    void DeleteSelected(PropertyTable*) override { HandleUserAction(&delete_); }

    void ApplyToSelection(PropertyTable* table, PropertyTableRow* source, uint32_t column) override {
        // Names are not spread over several rows, in keeping with CanEditSeveral.
        if (column == 0) return;
        int32_t value = static_cast<RegionRow*>(source)->values[column - 1]->GetValue();
        for (const auto& row : table->GetRows()) {
            if (row->IsSelected()) static_cast<RegionRow&>(*row).values[column - 1]->SetValue(value);
        }
    }

    bool OnConfirm() override {
        // Only a change makes a step for undo.
        std::optional<Document::WriteTransactionLock> lock;
        auto begin = [&] {
            if (!lock) lock.emplace(&project_);
        };
        // Starts with all regions of the project. Each row that still has its region strikes it
        // off, so what remains at the end are those whose rows were deleted.
        std::vector<MappingRegion*> removed(project_.MappingRegions.begin(), project_.MappingRegions.end());
        for (uint32_t i = 0; auto* row = static_cast<RegionRow*>(table_->FindRow(i)); ++i) {
            if (MappingRegion* region = row->region) {
                std::erase(removed, region);
                // Compare gives zero for equal names, so the block runs for a changed one.
                if (row->name.GetValue().Compare(region->Name)) {
                    begin();
                    region->Name.Set(row->name.GetValue());
                }
                for (size_t k = 0; k < ValueCount; ++k) {
                    auto& value = region->*Columns[k + 1].value;
                    // Unchanged values are skipped before begin, or merely confirming would open a
                    // transaction.
                    if (row->values[k]->GetValue() == value) continue;
                    begin();
                    value.Set(row->values[k]->GetValue());
                }
                continue;
            }
            begin();
            auto region = std::make_unique<MappingRegion>(&project_);
            // The region takes over the identifier its row already had, so a selection remembered
            // by identifier still fits it.
            region->SetIdentifier(row->GetIdentifier());
            region->Name.Load(row->name.GetValue());
            for (size_t k = 0; k < ValueCount; ++k) {
                (region.get()->*Columns[k + 1].value).Load(row->values[k]->GetValue());
            }
            project_.MappingRegions.Insert(std::move(region));
        }
        // Iterates over the separate list, because removing regions while walking the project's
        // own collection would disturb the walk.
        for (MappingRegion* region : removed) {
            begin();
            project_.MappingRegions.Remove(region);
        }
        return true;
    }

    /// However the dialog ends.
    void OnDestroy(Event& event) override {
        PropertyTableState::FromTable(*table_).Save(project_.GetUISettings(), String::FromLiteral(StateName));
        event.handled = false;
    }

    Project& project_;
    UserAction add_{Translate(u"Common"_s, u"Add"_s), true};
    UserAction delete_{Translate(u"Common"_s, u"Delete"_s), false};
    PropertyTable* table_ = nullptr;
};

} // namespace

void MappingRegionsDialog::Run(Windows::WindowHandle owner, Project& project) {
    ModalDialog::ShowModal(std::make_unique<Dialog>(project), owner,
                           Translate(String::FromLiteral(Section), u"Title"_s), ModalDialog::CentreOnCursor, 40, 40);
}

} // namespace UI::Dialogs
