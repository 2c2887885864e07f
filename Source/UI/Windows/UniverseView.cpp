/*
 * Lays a universe's channels out as cells, paints their levels, and lets the user type a level or
 * drag devices from and onto channels. Rebuild turns the patch into items placed in pixels of the
 * whole content; painting, FindCell and BeginEdit read those items and account for the scroll
 * position themselves. Changes to the document only set flags, which a timer turns into a new
 * layout or a repaint. Since Rebuild replaces the items, it closes the edit box first. The
 * settings window at the end passes the user's choice of options to the view, which then lays
 * itself out again.
 */
#include "UI/Windows/UniverseView.h"

#include "Core/Translation.h"
#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Gdi.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"
#include "Model/Operations/PatchOperation.h"
#include "Model/Operations/Selection.h"
#include "UI/Dialogs/SingleStep.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Support/SelectablesDragAndDrop.h"

namespace UI::Windows {

using Core::operator""_s;
using namespace Core::Windows;
using Core::Types::Color;
using namespace Model::Base;
using Communication::Base::ChannelCount;

// New levels need only a repaint, a new patch a whole new layout, so each set of properties has
// its own trigger.
static constexpr uint32_t LevelProperties[] = {DmxUniverse::LocalLevelsChanged, DmxUniverse::RemoteLevelsChanged};
static constexpr uint32_t PatchProperties[] = {DmxUniverse::PatchChanged, NodeChange::StructureChanged};

// Painting follows the levels at most 25 times a second, however often they arrive.
static constexpr uint32_t RefreshTimer = 101, RefreshPeriod = 40; // ms

// The two patched colors take turns in channel mode, where nothing else separates neighboring
// devices. Under titles only the first is used.
static constexpr Color Background(32, 32, 32), Free(48, 48, 48), Patched(64, 76, 92), PatchedOdd(60, 92, 84);
static constexpr Color Target(150, 110, 30);
static constexpr Color LevelColor(255, 190, 60), TextColor(230, 230, 230), LabelColor(160, 160, 160);

UniverseView::UniverseView(ScrollWindow& parent, Project& project)
    : parent_(parent)
    , project_(project)
    , levelsTrigger_(new DocumentNodePropertiesTrigger(this, LevelProperties))
    , patchTrigger_(new DocumentNodePropertiesTrigger(this, PatchProperties)) {}

UniverseView* UniverseView::Create(ScrollWindow& parent, Project& project) {
    std::unique_ptr<UniverseView> view(new UniverseView(parent, project));
    return Window::Create(std::move(view), parent, String(), Child | Borderless);
}

bool UniverseView::OnCreate(Event&) {
    parent_.SetContent(this);
    StartTimer(RefreshTimer, RefreshPeriod);
    return true;
}

void UniverseView::OnDestroy(Event& event) {
    parent_.SetContent(nullptr);
    // Both triggers hold this view as their handler, so they must let go of the universe before
    // the view is gone.
    levelsTrigger_->UnregisterAll();
    patchTrigger_->UnregisterAll();
    event.handled = false;
}

void UniverseView::SetUniverse(DmxUniverse* universe) {
    // Choosing the shown universe again leaves the layout and an open edit box alone.
    if (universe == GetUniverse()) return;
    levelsTrigger_->UnregisterAll();
    patchTrigger_->UnregisterAll();
    universe_ = universe ? universe->GetLife() : nullptr;
    if (universe) {
        // Registered before the rebuild, so that a change made meanwhile sets a flag and the next
        // timer tick catches up with it.
        levelsTrigger_->Register(universe);
        patchTrigger_->Register(universe);
    }
    Rebuild();
}

// The view keeps the universe's life rather than a pointer to it, and asks anew each time. The
// result is null once the node is gone or no longer attached, so callers check it and don't store
// it.
DmxUniverse* UniverseView::GetUniverse() const {
    auto* universe = universe_ ? static_cast<DmxUniverse*>(universe_->GetNode()) : nullptr;
    return universe && universe->IsAttached() ? universe : nullptr;
}

void UniverseView::SetOptions(Options options) {
    options_ = options;
    Rebuild();
}

// Only sets a flag, so whoever changes the universe never waits for layout or painting.
void UniverseView::TriggerFired(DocumentTrigger* trigger, uint8_t) {
    (trigger == levelsTrigger_ ? levelsChanged_ : patchChanged_) = true;
}

void UniverseView::OnTimer(Event&, uint32_t) {
    // The flag is cleared before the work, not after it: a change that comes during the rebuild
    // sets it again and is handled at the next tick. Many changes between two ticks cost one
    // rebuild.
    if (patchChanged_.exchange(false)) Rebuild();
    if (levelsChanged_.exchange(false)) Invalidate();
}

// --- what stands where ---

void UniverseView::Rebuild() {
    // The edit box lies over a cell that is about to be replaced.
    EndEdit();
    items_.clear();
    int32_t height = 0;
    if (DmxUniverse* universe = GetUniverse()) {
        std::vector<PatchedDevice> devices;
        {
            // Held for the search alone; the layout below works on the list that it returned.
            Document::ReadTransactionLock lock(&project_);
            devices = PatchedDevice::Find(project_, *universe);
        }
        bool isByFixture = options_.mode == Modes::Fixtures;
        auto scale = [this](int32_t length) { return int32_t(float(length) * GetDpiScale() + 0.5f); };
        // Room for two lines of text, the channel above and its level below, and for the level
        // bar.
        const int32_t gap = scale(2), cellHeight = 2 * GetFont().GetHeight() + scale(5);
        const int32_t narrowest = scale(isByFixture ? 96 : 40) + gap, width = GetClientSize().x - gap;
        // As many columns as fit, widened to share what is left. At a scale of 1 and a client
        // width of 500, width is 498 and narrowest 42, which gives 11 columns of 45 pixels, gap
        // included. A window narrower than one cell still gets one column, which is then cut off.
        const int32_t columns = std::max(width / narrowest, 1), cellWidth = std::max(width / columns, narrowest);
        int32_t column = 0;
        height = gap;
        // Here height is the top of the current row and moves on only when the row is full, so a
        // row begun has to be closed with endRow.
        auto addCell = [&](int32_t channel, const String& text, bool isPatched, bool isOdd) {
            Rect bounds = Rect::FromSize(gap + column * cellWidth, height, cellWidth - gap, cellHeight);
            items_.push_back({bounds, channel, text, isPatched, isOdd});
            if (++column < columns) return;
            column = 0;
            height += cellHeight + gap;
        };
        auto endRow = [&] {
            // A row that was just filled has already set column to 0, so no empty row is added
            // after it.
            if (std::exchange(column, 0)) height += cellHeight + gap;
        };
        if (isByFixture) {
            for (const PatchedDevice& device : devices) {
                int32_t titleHeight = GetFont().GetHeight() + scale(4);
                // Channel -1 keeps a title from being painted, clicked or dropped on as a cell.
                items_.push_back({Rect::FromSize(gap, height, GetClientSize().x, titleHeight), -1, device.title});
                height += titleHeight;
                int32_t channel = device.firstChannel;
                for (const String& name : device.channelNames) {
                    // A device reaching beyond the universe is cut off here, since painting uses
                    // the channel as an index into the levels.
                    if (channel >= int32_t(ChannelCount)) break;
                    addCell(channel, String::FromInteger(channel + 1) + u" " + name, true, false);
                    ++channel;
                }
                endRow();
            }
        } else {
            int8_t patched[ChannelCount] = {}; // 1 and 2 for devices in turn
            int8_t turn = 1;
            for (const PatchedDevice& device : devices) {
                // Keeps the writes within the array if the device reaches past the last channel.
                // Where devices overlap, the later one gives the color.
                size_t end = std::min(device.firstChannel + device.channelNames.size(), ChannelCount);
                for (size_t i = device.firstChannel; i < end; ++i) patched[i] = turn;
                // Turns 1 into 2 and 2 into 1.
                turn = int8_t(3 - turn);
            }
            for (int32_t i = 0; i < int32_t(ChannelCount); ++i) {
                addCell(i, String::FromInteger(i + 1), patched[i], patched[i] == 2);
            }
            endRow();
        }
    }
    // Without a universe the height is still 0, so nothing remains to scroll.
    parent_.SetScrollRange(height, parent_.GetClientSize().y, false);
    Invalidate();
}

// The view is only as large as the visible area and shifts what it paints instead of being moved.
// A new width can change the number of columns, hence the rebuild.
void UniverseView::Resized(const Rect& bounds) {
    Move(0, 0, bounds.GetWidth(), bounds.GetHeight());
    Rebuild();
}

void UniverseView::ScrollPositionChanged(int32_t position) {
    if (std::exchange(scrolled_, position) == position) return;
    // The edit box is a window of its own and would stay put while its cell scrolls away.
    EndEdit();
    Invalidate();
}

// Percent is rounded to a whole number, so different levels can read the same: 127 and 128 both
// give 50, and level 1 gives 0. OnEditCommitted takes care not to write such rounded values back.
UniverseView::String UniverseView::GetLevelText(uint8_t level) const {
    return String::FromInteger(options_.showsDmx ? level : (level * 100 + 127) / 255);
}

void UniverseView::OnPaint(Event&, Gdi& context) {
    const Rect client = GetClientBounds();
    context.FillRect(client, Background);
    const DmxUniverse* universe = GetUniverse();
    if (!universe) return;
    const DmxUniverse::Levels levels = universe->GetLevels();
    for (const Item& item : items_) {
        Rect bounds = item.bounds;
        bounds.top -= scrolled_;
        bounds.bottom -= scrolled_;
        // Items outside the visible part are skipped, as the list holds the whole content.
        if (bounds.bottom < client.top || bounds.top > client.bottom) continue;
        if (item.channel < 0) {
            context.SetTextColor(TextColor);
            context.DrawText(item.text, bounds, Gdi::Left, Gdi::SingleLine);
            continue;
        }
        uint8_t level = levels[size_t(item.channel)];
        // The mark of a drop target goes before the patch colors. It can't match a title, as those
        // were dealt with above.
        context.FillRect(bounds, item.channel == markedChannel_ ? Target
                                 : !item.isPatched              ? Free
                                 : item.isOdd                   ? PatchedOdd
                                                                : Patched);
        int32_t bar = int32_t(2 * GetDpiScale());
        if (level) {
            // The bar's length follows the raw level, not the percentage: a cell 51 pixels wide at
            // level 128 gets 25.
            context.FillRect(
                Rect(bounds.left, bounds.bottom - bar, bounds.left + bounds.GetWidth() * level / 255, bounds.bottom),
                LevelColor);
        }
        int32_t middle = (bounds.top + bounds.bottom - bar) / 2;
        context.SetTextColor(LabelColor);
        context.DrawText(item.text, Rect(bounds.left + bar, bounds.top, bounds.right, middle), Gdi::Left,
                         Gdi::SingleLine);
        context.SetTextColor(level ? LevelColor : TextColor);
        context.DrawText(GetLevelText(level), Rect(bounds.left, middle, bounds.right - bar, bounds.bottom - bar),
                         Gdi::Right, Gdi::SingleLine);
    }
}

// Takes a position in the window and adds the scroll position, as items are placed in the whole
// content. Gaps and titles give null. The result points into items_ and holds only until the next
// Rebuild.
const UniverseView::Item* UniverseView::FindCell(Vector2i position) const {
    auto found = std::ranges::find_if(items_, [&](const Item& item) {
        return item.channel >= 0 && item.bounds.Contains({position.x, position.y + scrolled_});
    });
    return found == items_.end() ? nullptr : &*found;
}

// --- typing levels ---

void UniverseView::OnMouse(Event& event, MouseEvent kind, const Vector2i& position, const Vector2f& wheel, uint32_t) {
    if (kind == MouseEvent::Wheel) {
        parent_.ScrollBy(int32_t(-wheel.y * 30 * GetDpiScale()));
    } else if (kind == MouseEvent::LeftDown) {
        SetFocus(); // ends what was typed before
        const Item* cell = GetUniverse() ? FindCell(position) : nullptr;
        if (!cell) return;
        // Editing starts with the press itself; if the press turns into a drag, DragDevice closes
        // the box again.
        BeginEdit(*cell);
        press_ = position;
    } else if (kind == MouseEvent::Move && press_) {
        // A slight movement keeps the press, so that an unsteady click still edits.
        if (!IsBeyondDragThreshold(position - *press_)) return;
        // Forgotten before the drag starts, so one press starts no more than one drag.
        press_.reset();
        // The channel that was pressed, not the one the pointer has reached by now.
        DragDevice(editedChannel_);
    } else {
        press_.reset();
        event.handled = false;
    }
}

// Needs a cell with a channel and a universe that is still there, both of which OnMouse has
// checked.
void UniverseView::BeginEdit(const Item& cell) {
    editedChannel_ = uint16_t(cell.channel);
    EditBox* box = EditBox::CreateInteger(*this, this, 0);
    editor_ = *box;
    int32_t height = GetFont().GetHeight() + 2;
    box->Move(cell.bounds.left, cell.bounds.bottom - height - scrolled_, cell.bounds.GetWidth(), height);
    // Remembers the text as offered, by which OnEditCommitted tells typing from mere looking.
    box->SetText(offeredText_ = GetLevelText(GetUniverse()->GetLevels()[editedChannel_]));
    box->SetFocus();
}

void UniverseView::EndEdit() {
    // Asked first, because the box can't tell once it is destroyed.
    const bool hadFocus = editor_.HasFocus();
    // The member is emptied before the box is destroyed, so a call that comes back here meanwhile
    // finds no box to destroy twice.
    std::exchange(editor_, {}).Destroy();
    // Otherwise the next key would reach what stands beside the view, such as the table of universes.
    if (hadFocus) SetFocus();
}

bool UniverseView::OnEditCommitted(EditBox* box, bool byReturn) {
    DmxUniverse* universe = GetUniverse();
    const String text = box->GetText();
    // What was merely looked at stays as it is, also where a show plays on; in percent it would be rounded.
    const bool isMeant = byReturn || !(text == offeredText_);
    // A text equal to the level as shown now isn't written either, even after Return. At level 127
    // the box says 50, and writing 50 percent would make it 128.
    if (universe && isMeant && !text.IsEmpty() && !(text == GetLevelText(universe->GetLevels()[editedChannel_]))) {
        int32_t full = options_.showsDmx ? 255 : 100;
        int32_t value = std::clamp(box->GetInteger(), 0, full);
        // Adding half of full rounds to the nearest level: 50 percent gives (12750 + 50) / 100 =
        // 128, and 100 gives 255. With full at 255 the value stays as it is.
        const auto level = uint8_t((value * 255 + full / 2) / full);
        Document::WriteTransactionLock lock(&project_);
        universe->SetLevelsWithUndo(editedChannel_, {&level, 1});
        project_.GetUndo().NameEdit(Core::Translate(u"LightControl"_s, u"Level"_s));
    }
    EndEdit();
    return true;
}

// --- dragging devices ---

/// With all that is selected, if the device is.
void UniverseView::DragDevice(int32_t channel) {
    const DmxUniverse* universe = GetUniverse();
    if (!universe) return;
    {
        // A write lock, since the selection may change below.
        Document::WriteTransactionLock lock(&project_);
        const std::vector<PatchedDevice> devices = PatchedDevice::Find(project_, *universe);
        auto device = std::ranges::find_if(devices, [=](const PatchedDevice& each) {
            const int32_t offset = channel - each.firstChannel;
            // The channel must lie within the device's own channels, and the entry must have an
            // object to select. On a free channel no drag starts and the edit box stays open.
            return each.object && offset >= 0 && offset < int32_t(each.channelNames.size());
        });
        if (device == devices.end()) return;
        if (!device->object->Selected) {
            Selection::Clear(project_);
            Selection::SelectSubtree(device->object, true);
        }
    }
    EndEdit();
    // Started after the block above, so that the document isn't locked while the user drags.
    StartDrag(std::make_unique<Support::SelectablesDragAndDrop>(project_));
}

void UniverseView::MarkChannel(int32_t channel) {
    // Repaints only when the mark moves to another channel, as a drag asks again and again over
    // the same cell.
    if (std::exchange(markedChannel_, channel) != channel) Invalidate();
}

DropEffect UniverseView::QueryDrop(DragAndDrop* drag, Vector2i position, uint32_t) {
    const auto* selection = Support::SelectablesDragAndDrop::From(drag);
    // Refuses what comes from another project, and a selection with nothing to patch.
    if (!selection || &selection->GetProject() != &project_ || !GetUniverse() ||
        Model::Operations::GetSelectionUniversePatchablesOperation::Run(project_).empty()) {
        return DropEffect::Refused;
    }
    const Item* cell = FindCell(position);
    MarkChannel(cell ? cell->channel : -1);
    // Between cells and on titles nothing can be dropped, but the drag may go on to a cell.
    return cell ? DropEffect::AcceptedAHere : DropEffect::NotAsked;
}

void UniverseView::Drop(DragAndDrop*, Vector2i position, uint32_t) {
    const Item* cell = FindCell(position);
    if (!cell) return;
    const Dialogs::SingleStep step(project_);
    PromptHandlers::PatchPromptHandler prompt(*this);
    // What is patched comes from the project's selection at this moment, not from the drag;
    // QueryDrop has made sure that the drag belongs to this project.
    Model::Operations::PatchOperation(project_,
                                      Model::Operations::GetSelectionUniversePatchablesOperation::Run(project_))
        .Run(prompt, GetUniverse(), uint16_t(cell->channel));
}

// --- the options ---

UniverseViewSettingsWindow* UniverseViewSettingsWindow::Create(WindowHandle parent, UniverseView& view) {
    std::unique_ptr<UniverseViewSettingsWindow> window(new UniverseViewSettingsWindow(view));
    return Window::Create(std::move(window), parent, String(), Child | Borderless);
}

bool UniverseViewSettingsWindow::OnCreate(Event&) {
    // The order of the phrases matters: the first box's index is cast to Modes, and index 1 of the
    // second means levels up to 255.
    mode_ = AddBox({u"ChannelMode", u"FixtureMode"});
    levels_ = AddBox({u"PercentageLevels", u"DMXLevels"});
    Apply(view_.GetOptions());
    return true;
}

Controls::ComboBox* UniverseViewSettingsWindow::AddBox(std::initializer_list<const char16_t*> phrases) {
    constexpr int32_t Width = 90;
    ComboBox* box = ComboBox::Create(*this, this, false);
    for (const char16_t* phrase : phrases) {
        box->AddItem(std::make_unique<Controls::ComboBoxItem>(
            Core::Translate(String::FromLiteral(u"DMXUniverseView"), String::FromLiteral(phrase))));
    }
    layout_.AddWindow(*box, {Width, box->GetPreferredSize().y}, {1, 0});
    return box;
}

void UniverseViewSettingsWindow::Apply(UniverseView::Options options) {
    // Needs the boxes, so it can be called only after OnCreate.
    mode_->SetSelectedIndex(int32_t(options.mode));
    levels_->SetSelectedIndex(options.showsDmx);
    view_.SetOptions(options);
}

void UniverseViewSettingsWindow::SelectionChanged(ComboBox*) {
    // Either box may have changed, so the options are read from both.
    view_.SetOptions({UniverseView::Modes(mode_->GetSelectedIndex()), levels_->GetSelectedIndex() == 1});
}

void UniverseViewSettingsWindow::OnSize(Event&, uint16_t width, uint16_t height) {
    layout_.Arrange(*this, 0, 0, width, height);
}

} // namespace UI::Windows
