/*
 * Lists the project's universes in a table and previews the selected one, with commands to add
 * universes, reset them or open one in its own window. The base class runs the table and calls
 * back for rows, selection and actions. SelectionChanged passes the selection on to the preview
 * and the buttons. News of outside universes is gathered by a timer before the rows are refreshed,
 * and the preview's options are kept in the project's UI settings.
 */
#include "UI/Windows/UniversesToolPane.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Windows/ProjectWindows.h"
#include "UI/Windows/UniverseRow.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Communication::Base::CommunicationManager;
using Communication::Base::Provider;
using Model::Operations::AddUniversesOperation;

static constexpr uint16_t EditCommand = 101;
// Stands first in the stored options. Raise it when what StoreState writes changes, and older data
// is ignored instead of misread.
static constexpr uint32_t ViewOptionsVersion = 1;

// Providers bring many universes at once.
static constexpr uint32_t RefreshTimer = 101, RefreshDelay = 250; // ms

// The cast holds because MakeRow makes rows from the project's universes only.
static DmxUniverse& GetUniverse(const ItemRow& row) {
    return static_cast<DmxUniverse&>(row.item);
}

// Null if there is no communication manager or it lacks this provider, so callers check each time.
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
    : ItemsToolPane(project, u"UniversesToolPane"_s, project.DmxUniverses)
    , windows_(windows) {
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) manager->AddHandler(this);
}

void UniversesToolPane::OnDestroy(Event& event) {
    // Undoes what the constructor did; otherwise the manager would go on calling a pane that is
    // gone.
    if (CommunicationManager* manager = CommunicationManager::GetCurrent()) manager->RemoveHandler(this);
    ItemsToolPane::OnDestroy(event);
}

// --- what it is made of ---

bool UniversesToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_, &addMultiple_};
    UserAction* const more[] = {&resetExternalUniverse_, &resetLevels_, nullptr, &configureMANet_};
    BuildTable(adding, more);
    // Built before the table is filled, because SelectionChanged uses the view and the edit
    // button.
    BuildPreview(AddColumn());
    FillTable(UniverseRow::GetTitles(), {70, 80, 80, 140, 80});
    return true;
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
    // Reads the stored options and hands them to both the boxes and the view.
    settings->Apply(LoadViewOptions());
}

// Reads in the order in which StoreState writes. Missing data or another version gives the
// defaults, channels in percent.
UniverseView::Options UniversesToolPane::LoadViewOptions() const {
    UniverseView::Options options;
    const UISettings::Blob* blob = project_.GetUISettings().GetBlob(stateName_ + u"UniverseViewOptions");
    if (!blob) return options;
    IO::MemoryStreamReader reader(blob->GetData(), blob->GetCount());
    if (reader.ReadUInt32() != ViewOptionsVersion) return options;
    // Compared instead of cast, so an unknown number falls back to channels.
    if (reader.ReadUInt32() == uint32_t(UniverseView::Modes::Fixtures)) options.mode = UniverseView::Modes::Fixtures;
    options.showsDmx = reader.ReadValue<bool>();
    return options;
}

void UniversesToolPane::StoreState() {
    ItemsToolPane::StoreState();
    UISettings::Blob blob;
    IO::MemoryStreamWriter writer(&blob);
    writer.WriteValue(ViewOptionsVersion);
    // Takes four bytes, as Modes is based on uint32_t, and is read back as such.
    writer.WriteValue(view_->GetOptions().mode);
    writer.WriteValue(view_->GetOptions().showsDmx);
    project_.GetUISettings().SetBlob(stateName_ + u"UniverseViewOptions", blob.AsSpan());
}

// --- rows ---

std::unique_ptr<ItemRow> UniversesToolPane::MakeRow(DocumentNode& item) {
    return std::make_unique<UniverseRow>(static_cast<DmxUniverse&>(item));
}

void UniversesToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    std::vector<ItemRow*> rows = GetSelectedRows();
    for (UserAction* action : {&resetExternalUniverse_, &resetLevels_}) action->SetEnabled(!rows.empty());
    // Depends on the provider and not on the rows, but is looked at only when the selection
    // changes.
    configureMANet_.SetEnabled(FindMANet());
    editButton_.SetEnabled(!rows.empty());
    // The preview needs exactly one universe; with none or several selected it is empty.
    view_->SetUniverse(rows.size() == 1 ? &GetUniverse(*rows[0]) : nullptr);
}

void UniversesToolPane::UniversesChanged() {
    // Only the first change starts the timer, and later ones don't put it off. However many keep
    // coming, the rows are refreshed about 250 ms after the first.
    if (!std::exchange(isRefreshPending_, true)) StartTimer(RefreshTimer, RefreshDelay);
}

void UniversesToolPane::OnTimer(Event&, uint32_t timer) {
    StopTimer(timer);
    // Cleared before the rows are read, so that a change from now on starts the timer anew.
    isRefreshPending_ = false;
    for (const auto& row : table_->GetRows()) static_cast<UniverseRow&>(*row).RefreshExternalUniverse();
}

// --- commands ---

void UniversesToolPane::OnCommand(Event& event, WindowHandle, uint16_t, uint16_t command) {
    event.handled = command == EditCommand;
    std::vector<ItemRow*> rows = GetSelectedRows();
    // With several rows selected, the first one is opened, with the options the preview has now.
    if (event.handled && !rows.empty()) windows_.ShowUniverse(GetUniverse(*rows[0]), view_->GetOptions());
}

bool UniversesToolPane::HandleUserAction(UserAction* action) {
    if (action == &addMultiple_) {
        AddMultiple();
    } else if (action == &resetExternalUniverse_) {
        ResetExternalUniverses();
    } else if (action == &resetLevels_) {
        ResetLevels();
    } else if (action == &configureMANet_) {
        // Looked up again, as the provider may have gone since the action was enabled.
        if (Provider* provider = FindMANet()) provider->Configure(windows_.GetOwner());
    } else {
        return ItemsToolPane::HandleUserAction(action);
    }
    return true;
}

void UniversesToolPane::AddItem() {
    AddUniversesOperation::Run(project_, 1, AddUniversesOperation::GetNextNumber(project_));
}

void UniversesToolPane::AddMultiple() {
    AddRows([&] { Dialogs::AddUniversesDialog::AddTo(project_, *this); });
}

void UniversesToolPane::ResetExternalUniverses() {
    // One lock for all rows, so nobody sees the selection half reset.
    Document::WriteTransactionLock lock(&project_);
    for (ItemRow* row : GetSelectedRows()) {
        GetUniverse(*row).SetExternalUniverse({}, {});
        GetUniverse(*row).BlockAutoConnection.Set(false);
    }
}

void UniversesToolPane::ResetLevels() {
    constexpr uint8_t Dark[Communication::Base::ChannelCount] = {};
    Document::WriteTransactionLock lock(&project_);
    // Writes zero to every channel of each selected universe, starting at the first.
    for (ItemRow* row : GetSelectedRows()) GetUniverse(*row).SetLevelsWithUndo(0, Dark);
    // Named once after the loop, and still under the lock, so the name covers the universes
    // together.
    project_.GetUndo().NameEdit(Translate(u"UniversesToolPane"_s, u"ResetLevels"_s));
}

} // namespace UI::Windows
