#include "UI/Windows/UniversesToolPane.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Model/Base/DmxUniverse.h"
#include "Model/Base/Project.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Support/PropertyTableState.h"
#include "UI/Windows/ProjectWindows.h"
#include "UI/Windows/UniverseRow.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Communication::Base::CommunicationManager;
using Communication::Base::Provider;
using Support::PropertyTableState;
using Types::Uuid;

static constexpr uint32_t UniverseList = 0x6001E;
static constexpr uint16_t EditCommand = 101;
static constexpr uint32_t ViewOptionsVersion = 1;

// Providers bring many universes at once.
static constexpr uint32_t RefreshTimer = 101, RefreshDelay = 250; // ms

static Provider* FindMANet() {
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    return manager ? manager->FindProvider(u"MA-Net2"_s) : nullptr;
}

UniversesToolPane* UniversesToolPane::Open(ProjectWindows& windows, Project& project) {
    std::unique_ptr<UniversesToolPane> pane(new UniversesToolPane(windows, project));
    return ToolPaneWindow::Open(std::move(pane), windows.GetOwner(), Translate(u"UniversesToolPane"_s, u"Title"_s), 960,
                                420);
}

UniversesToolPane::UniversesToolPane(ProjectWindows& windows, Project& project)
    : ToolPaneWindow(project, u"FloatingUniversesToolPane"_s, {}, Orientation::Horizontal)
    , windows_(windows)
    , trigger_(new DocumentNodePropertiesTrigger(this, {&UniverseList, 1})) {
    trigger_->Register(&project);
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) manager->AddHandler(this);
}

void UniversesToolPane::OnDestroy(Event& event) {
    trigger_->UnregisterAll();
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) manager->RemoveHandler(this);
    ToolPaneWindow::OnDestroy(event);
}

// --- what it is made of ---

bool UniversesToolPane::OnCreate(Event&) {
    for (auto build : {&UniversesToolPane::BuildTable, &UniversesToolPane::BuildPreview}) {
        BoxLayout* column = layout_.AddBoxLayout(Orientation::Vertical);
        column->SetWeights({1, 0});
        (this->*build)(*column);
    }
    PropertyTableState state{.widths = {70, 80, 80, 120, 80}, .sortKeys = {1}};
    if (!state.Load(project_.GetUISettings(), stateName_ + u"TableState") && !project_.DmxUniverses.IsEmpty()) {
        state.selection = {project_.DmxUniverses[0]->GetIdentifier()};
    }
    state.CreateColumns(*table_, UniverseRow::GetTitles());
    Rebuild(state.selection);
    table_->SetFocus();
    return true;
}

void UniversesToolPane::BuildTable(BoxLayout& column) {
    Static* label = Static::Create(*this, Translate(u"UniversesToolPane"_s, u"Title"_s));
    column.AddWindow(*label, label->GetPreferredSize());
    table_ = PropertyTable::Create(*this, this);
    column.AddWindow(*table_, {200, 100}, {1, 1});
    UserAction* const adding[] = {&add_, &addMultiple_};
    UserAction* const more[] = {&resetExternalUniverse_, &resetLevels_, nullptr, &configureMANet_};
    buttons_ = ListEditButtons::CreateWithActions(*this, Translate(u"Common"_s, u"AddWithOptions"_s), adding, &delete_,
                                                  Translate(u"Common"_s, u"More"_s), more);
    column.AddWindow(*buttons_, buttons_->GetPreferredSize());
}

void UniversesToolPane::BuildPreview(BoxLayout& column) {
    Static* label = Static::Create(*this, Translate(u"Common"_s, u"Preview"_s));
    column.AddWindow(*label, label->GetPreferredSize());
    ScrollWindow* scroll = ScrollWindow::Create(*this, Orientation::Vertical);
    view_ = UniverseView::Create(*scroll, project_);
    column.AddWindow(*scroll, {200, 100}, {1, 1});
    BoxLayout* row = column.AddBoxLayout(Orientation::Horizontal);
    row->SetWeights({1, 0});
    PushButton* edit = PushButton::Create(*this, Translate(u"Common"_s, u"Edit"_s), EditCommand);
    editButton_ = *edit;
    row->AddWindow(*edit, edit->GetPreferredSize());
    row->AddSpace({}, {1, 0});
    auto* settings = UniverseViewSettingsWindow::Create(*this, *view_);
    row->AddWindow(*settings, settings->GetPreferredSize());
    settings->Apply(LoadViewOptions());
}

UniverseView::Options UniversesToolPane::LoadViewOptions() const {
    UniverseView::Options options;
    const UISettings::Blob* blob = project_.GetUISettings().GetBlob(stateName_ + u"UniverseViewOptions");
    if (!blob) return options;
    IO::MemoryStreamReader reader(blob->GetData(), blob->GetCount());
    if (reader.ReadUInt32() != ViewOptionsVersion) return options;
    if (reader.ReadUInt32() == uint32_t(UniverseView::Modes::Fixtures)) options.mode = UniverseView::Modes::Fixtures;
    options.showsDmx = reader.ReadValue<bool>();
    return options;
}

void UniversesToolPane::StoreState() {
    ToolPaneWindow::StoreState();
    UISettings& settings = project_.GetUISettings();
    PropertyTableState::FromTable(*table_).Save(settings, stateName_ + u"TableState");
    UISettings::Blob blob;
    IO::MemoryStreamWriter writer(&blob);
    writer.WriteValue(ViewOptionsVersion);
    writer.WriteValue(view_->GetOptions().mode);
    writer.WriteValue(view_->GetOptions().showsDmx);
    settings.SetBlob(stateName_ + u"UniverseViewOptions", blob.AsSpan());
}

// --- rows ---

void UniversesToolPane::Rebuild(std::span<const Uuid> selection) {
    table_->RemoveAllRows();
    for (DmxUniverse* universe : project_.DmxUniverses) table_->AddRow(std::make_unique<UniverseRow>(*universe));
    table_->SelectByIdentifiers(selection);
    SelectionChanged(table_);
}

std::vector<UniverseRow*> UniversesToolPane::GetSelectedRows() const {
    std::vector<UniverseRow*> rows;
    for (const auto& row : table_->GetRows()) {
        if (row->IsSelected()) rows.push_back(static_cast<UniverseRow*>(row.get()));
    }
    return rows;
}

void UniversesToolPane::SelectionChanged(PropertyTable*) {
    std::vector<UniverseRow*> rows = GetSelectedRows();
    for (UserAction* action : {&delete_, &resetExternalUniverse_, &resetLevels_}) action->SetEnabled(!rows.empty());
    configureMANet_.SetEnabled(FindMANet());
    editButton_.SetEnabled(!rows.empty());
    view_->SetUniverse(rows.size() == 1 ? &rows[0]->universe : nullptr);
}

void UniversesToolPane::ContextMenu(PropertyTable* table, Vector2i) {
    if (table->CountSelected()) buttons_->ShowSecondaryMenu(*this);
}

void UniversesToolPane::TriggerFired(DocumentTrigger*, uint8_t) {
    if (!isAdding_) PostCallback([this] { Rebuild({}); });
}

void UniversesToolPane::UniversesChanged() {
    if (!std::exchange(isRefreshPending_, true)) StartTimer(RefreshTimer, RefreshDelay);
}

void UniversesToolPane::OnTimer(Event&, uint32_t timer) {
    StopTimer(timer);
    isRefreshPending_ = false;
    for (const auto& row : table_->GetRows()) static_cast<UniverseRow&>(*row).RefreshExternalUniverse();
}

// --- commands ---

void UniversesToolPane::OnCommand(Event& event, WindowHandle, uint16_t, uint16_t command) {
    event.handled = command == EditCommand;
    std::vector<UniverseRow*> rows = GetSelectedRows();
    if (event.handled && !rows.empty()) windows_.ShowUniverse(rows[0]->universe, view_->GetOptions());
}

bool UniversesToolPane::HandleUserAction(UserAction* action) {
    if (action == &add_) {
        UniverseRow& row = Add(1, int32_t(project_.DmxUniverses.GetCount()) + 1);
        row.NameWithoutUndo();
        table_->BeginEdit(row, 0);
    } else if (action == &addMultiple_) {
        AddMultiple();
    } else if (action == &delete_) {
        Delete();
    } else if (action == &resetExternalUniverse_) {
        ResetExternalUniverses();
    } else if (action == &resetLevels_) {
        ResetLevels();
    } else if (action == &configureMANet_) {
        if (Provider* provider = FindMANet()) provider->Configure(windows_.GetOwner());
    } else {
        return false;
    }
    return true;
}

UniverseRow& UniversesToolPane::Add(int32_t count, int32_t firstName) {
    uint32_t before = project_.DmxUniverses.GetCount();
    isAdding_ = true;
    Model::Operations::AddUniversesOperation::Run(project_, count, firstName);
    isAdding_ = false;
    PropertyTableRow* last = nullptr;
    for (uint32_t i = before; i < project_.DmxUniverses.GetCount(); ++i) {
        last = table_->AddRow(std::make_unique<UniverseRow>(*project_.DmxUniverses[i]));
    }
    // Now, since sorting would end the typing of a name.
    if (table_->GetSortColumn() != PropertyTable::NoColumn) table_->SortByColumn(uint32_t(table_->GetSortColumn()));
    table_->SelectOnly(*last);
    table_->SetFocus();
    return static_cast<UniverseRow&>(*last);
}

void UniversesToolPane::AddMultiple() {
    Dialogs::AddUniversesDialog::Request request;
    request.firstName = int32_t(project_.DmxUniverses.GetCount()) + 1;
    if (Dialogs::AddUniversesDialog::Run(*this, request)) Add(request.count, request.firstName);
}

void UniversesToolPane::Delete() {
    {
        Document::WriteTransactionLock lock(&project_);
        for (UniverseRow* row : GetSelectedRows()) project_.DmxUniverses.Remove(&row->universe);
    }
    table_->SetFocus();
}

void UniversesToolPane::ResetExternalUniverses() {
    Document::WriteTransactionLock lock(&project_);
    for (UniverseRow* row : GetSelectedRows()) {
        row->universe.SetExternalUniverse({}, {});
        row->universe.BlockAutoConnection.Set(false);
    }
}

void UniversesToolPane::ResetLevels() {
    for (UniverseRow* row : GetSelectedRows()) {
        row->universe.SetLevels({}, DmxUniverse::ChannelMask().set());
    }
}

} // namespace UI::Windows
