/*
 * Shows the catalogues of camera positions in one table and the positions of the selected
 * catalogue in a second one. The selection in the first decides what ShowPositions puts into the
 * second, and the selection there decides which actions are enabled. Adding, storing and deleting
 * change the document under a write lock, and the second table is then built anew from the
 * document. GetCamera gives the camera that positions are stored from and recalled to.
 */
#include "UI/Windows/CameraCatalogsToolPane.h"

#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Support/Cells/PropertyTableState.h"
#include "UI/Windows/ProjectWindows.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Types::String;

static constexpr PostedTrigger::Property PositionLists[] = {{0, CameraPositionCatalog::PositionsProperty}};

/// As far as DMX levels go.
static constexpr int32_t HighestNumber = 255;

// Takes its own write lock, so that "store again" can call it directly. AddPosition calls it with
// a lock already held, so the two locks nest.
static void Store(CameraPosition& position, const Camera& camera) {
    Document::WriteTransactionLock lock(position.GetDocument());
    position.Transformation.Set(camera.Transformation);
    position.FocalDistance.Set(camera.focalDistance);
    position.VerticalFieldOfView.Set(camera.VerticalFieldOfView);
}

CameraCatalogsToolPane* CameraCatalogsToolPane::Open(ProjectWindows& windows, Project& project) {
    // The constructor is private, which rules out std::make_unique.
    std::unique_ptr<CameraCatalogsToolPane> pane(new CameraCatalogsToolPane(windows, project));
    return ToolPaneWindow::Open(std::move(pane), windows.GetOwner(), Translate(u"CameraCatalogsToolPane"_s, u"Title"_s),
                                680, 320);
}

CameraCatalogsToolPane::CameraCatalogsToolPane(ProjectWindows& windows, Project& project)
    : ItemsToolPane(project, u"CameraCatalogsToolPane"_s, project.CameraPositionCatalogs)
    , windows_(windows) {
    // DeletePositions only changes the catalogue and leaves it to this callback to bring the table
    // up to date.
    Follow(PositionLists, [this] { ShowPositions(); });
}

bool CameraCatalogsToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    BuildTable(adding, {});
    BoxLayout& column = AddColumn();
    auto* label = Core::Windows::Controls::Static::Create(*this, Translate(name_, u"Positions"_s));
    column.AddWindow(*label, label->GetPreferredSize());
    positions_ = PropertyTable::Create(*this, this);
    const String name = Translate(u"Common"_s, u"Name"_s), number = Translate(name_, u"Number"_s);
    const PropertyTableColumn columns[] = {
        {name, 150}, {number, 60}, {Translate(u"Object"_s, u"VerticalFieldOfView"_s), 90}};
    positions_->SetColumns(columns, false);
    column.AddWindow(*positions_, {200, 100}, {1, 1});
    UserAction* const addingPositions[] = {&addPosition_};
    UserAction* const more[] = {&goThere_, &storeAgain_};
    positionButtons_ = ListEditButtons::CreateWithActions(*this, {}, addingPositions, &deletePositions_,
                                                          Translate(u"Common"_s, u"More"_s), more);
    column.AddWindow(*positionButtons_, positionButtons_->GetPreferredSize());
    const String titles[] = {name, number};
    // Stands last because a change of selection in the catalogue table leads to ShowPositions,
    // which needs positions_ to exist.
    FillTable(titles, {150, 60});
    return true;
}

// The cells must come in the order of the titles given to FillTable: name, then number. The cast
// holds because the pane was constructed with the project's CameraPositionCatalogs as its items.
std::unique_ptr<ItemRow> CameraCatalogsToolPane::MakeRow(DocumentNode& item) {
    auto& catalog = static_cast<CameraPositionCatalog&>(item);
    auto row = std::make_unique<ItemRow>(catalog);
    row->AddCell<Support::StringUIProperty>(catalog.Name);
    row->AddCell<Support::Int32UIProperty>(catalog.Number, 0, HighestNumber);
    return row;
}

void CameraCatalogsToolPane::AddItem() {
    // Held from the search for a free number until the insertion, so that both see the same list.
    // Name and number are loaded before Insert, so the catalogue enters the project complete.
    Document::WriteTransactionLock lock(&project_);
    auto catalog = std::make_unique<CameraPositionCatalog>(&project_);
    catalog->Name.Load(GetNewName());
    catalog->Number.Load(GetFreeNumber(project_.CameraPositionCatalogs));
    project_.CameraPositionCatalogs.Insert(std::move(catalog));
}

// --- positions ---

Camera& CameraCatalogsToolPane::GetCamera() const {
    return *windows_.GetView()->Camera.Get();
}

// With none or several catalogues selected there is no answer to whose positions are meant.
// ShowPositions then leaves its table empty, and adding a position is disabled.
CameraPositionCatalog* CameraCatalogsToolPane::GetCatalog() const {
    const std::vector<ItemRow*> rows = GetSelectedRows();
    return rows.size() == 1 ? static_cast<CameraPositionCatalog*>(&rows[0]->item) : nullptr;
}

CameraPosition* CameraCatalogsToolPane::GetPosition() const {
    if (positions_->CountSelected() != 1) return nullptr;
    const auto& row = static_cast<ItemRow&>(*positions_->GetSelectedRow());
    // A row can outlast its item, so the item is only touched after HasItem.
    return row.HasItem() ? static_cast<CameraPosition*>(&row.item) : nullptr;
}

// Replaces all rows, so the selection is carried over by identifiers and not by rows. After a
// change of catalogue the old identifiers match none of the new rows. The actions are updated in
// the end even without a catalogue, as the emptied table has to disable them.
void CameraCatalogsToolPane::ShowPositions() {
    const std::vector<Uuid> selection = Support::PropertyTableState::FromTable(*positions_).selection;
    positions_->RemoveAllRows();
    if (const CameraPositionCatalog* catalog = GetCatalog()) {
        for (CameraPosition* position : catalog->Positions) {
            auto row = std::make_unique<ItemRow>(*position);
            row->AddCell<Support::StringUIProperty>(position->Name);
            row->AddCell<Support::Int32UIProperty>(position->Number, 0, HighestNumber);
            row->AddCell<Support::ExpressionUIProperty>(position->VerticalFieldOfView, Types::Expression::Angle, 0.0f,
                                                        120.0f);
            positions_->AddRow(std::move(row));
        }
        positions_->SelectByIdentifiers(selection);
    }
    UpdatePositionActions();
}

void CameraCatalogsToolPane::SelectionChanged(PropertyTable* table) {
    // A selection among the positions changes only what can be done with them. One among the
    // catalogues also needs the base class and a new list of positions.
    if (table == positions_) return UpdatePositionActions();
    ItemsToolPane::SelectionChanged(table);
    ShowPositions();
}

// Deleting works on any number of positions, but going to one or storing it again needs exactly
// one. With three selected, only adding and deleting are enabled.
void CameraCatalogsToolPane::UpdatePositionActions() {
    addPosition_.SetEnabled(GetCatalog());
    deletePositions_.SetEnabled(positions_->CountSelected());
    goThere_.SetEnabled(GetPosition());
    storeAgain_.SetEnabled(GetPosition());
}

void CameraCatalogsToolPane::DeleteSelected(PropertyTable* table) {
    if (table != positions_) return ItemsToolPane::DeleteSelected(table);
    // Takes the same way as the button, so both end in DeletePositions.
    HandleUserAction(&deletePositions_);
}

void CameraCatalogsToolPane::ContextMenu(PropertyTable* table, Core::Windows::Vector2i position) {
    if (table != positions_) return ItemsToolPane::ContextMenu(table, position);
    if (table->CountSelected()) positionButtons_->ShowSecondaryMenu(*this);
}

// Actions are told apart by their address. Those not declared in this class, such as add_, go to
// the base class.
bool CameraCatalogsToolPane::HandleUserAction(UserAction* action) {
    if (action == &addPosition_) {
        AddPosition();
    } else if (action == &deletePositions_) {
        DeletePositions();
    } else if (action == &storeAgain_) {
        Store(*GetPosition(), GetCamera());
    } else if (action == &goThere_) {
        GetPosition()->Recall(GetCamera());
    } else {
        return ItemsToolPane::HandleUserAction(action);
    }
    return true;
}

void CameraCatalogsToolPane::AddPosition() {
    CameraPositionCatalog& catalog = *GetCatalog();
    auto position = std::make_unique<CameraPosition>(&project_);
    // Noted now, as the pointer is moved away below and the new row is selected by this
    // identifier.
    const Uuid identifier = position->GetIdentifier();
    {
        // The block ends the transaction before the table is rebuilt and the focus moves.
        Document::WriteTransactionLock lock(&project_);
        // The number must be set before the name, which takes it as its argument: with 4 as the
        // free number, the name is made with 4.
        position->Number.Load(GetFreeNumber(catalog.Positions));
        position->Name.Load(Translate(name_, u"NewPosition"_s).Arg(position->Number.Get()));
        // Insert takes over the pointer but the object stays where it is, so this reference still
        // reaches it for Store.
        CameraPosition& added = *position;
        catalog.Positions.Insert(std::move(position));
        Store(added, GetCamera());
    }
    // Called here and not left to the callback from Follow, since the row must exist before the
    // next line can select it.
    ShowPositions();
    positions_->SelectByIdentifiers({&identifier, 1});
    positions_->SetFocus();
    UpdatePositionActions();
}

void CameraCatalogsToolPane::DeletePositions() {
    positions_->SetFocus(); // before its button is disabled, and the focus goes to the table of catalogs
    CameraPositionCatalog& catalog = *GetCatalog();
    // One transaction for all selected positions. The rows must stay as they are while the loop
    // runs over them, so ShowPositions must not be called from within it.
    Document::WriteTransactionLock lock(&project_);
    for (const auto& row : positions_->GetRows()) {
        if (row->IsSelected())
            catalog.Positions.Remove(static_cast<CameraPosition*>(&static_cast<ItemRow&>(*row).item));
    }
}

} // namespace UI::Windows
