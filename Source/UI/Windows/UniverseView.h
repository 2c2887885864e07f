#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "UI/Windows/UniverseChannels.h"

#include <optional>

namespace UI::Windows {

/// The channels of a universe with their levels, which a click lets the user type. Selected devices are patched where
/// they are dropped, and can be dragged away from their channels.
class UniverseView final : public Core::Windows::Window,
                           Core::Windows::Controls::ScrollWindow::Content,
                           Core::Windows::Controls::EditBoxHandler,
                           Model::Base::DocumentTriggerHandler {
  public:
    using DmxUniverse = Model::Base::DmxUniverse;
    using Project = Model::Base::Project;
    using Rect = Core::Windows::Rect;
    using ScrollWindow = Core::Windows::Controls::ScrollWindow;
    using String = Core::Types::String;

    enum class Modes : uint32_t { Channels, Fixtures };
    struct Options {
        Modes mode = Modes::Channels;
        bool showsDmx = false; ///< levels up to 255 instead of percent
    };

    static UniverseView* Create(ScrollWindow& parent, Project& project);

    /// Null shows nothing.
    void SetUniverse(DmxUniverse* universe);
    void SetOptions(Options options);
    const Options& GetOptions() const { return options_; }

    bool OnCreate(Event& event) override;
    void OnTimer(Event& event, uint32_t timer) override;
    void OnMouse(Event& event, Core::Windows::MouseEvent kind, const Core::Windows::Vector2i& position,
                 const Core::Windows::Vector2f& wheel, uint32_t modifiers) override;
    void OnPaint(Event& event, Core::Windows::Gdi& context) override;
    void OnDestroy(Event& event) override;
    Core::Windows::DropEffect QueryDrop(Core::Windows::DragAndDrop* drag, Core::Windows::Vector2i position,
                                        uint32_t modifiers) override;
    void Drop(Core::Windows::DragAndDrop* drag, Core::Windows::Vector2i position, uint32_t modifiers) override;
    void DragLeave() override { MarkChannel(-1); }

  private:
    using EditBox = Core::Windows::Controls::EditBox;

    UniverseView(ScrollWindow& parent, Project& project);

    /// What stands in the window, in pixels of the whole content. The channel is -1 for a title.
    struct Item {
        Rect bounds;
        int32_t channel;
        String text;
        bool isPatched = false;
        bool isOdd = false; ///< of two devices side by side
    };
    void Rebuild();
    DmxUniverse* GetUniverse() const;
    /// By a position in the window; null beside all channels.
    const Item* FindCell(Core::Windows::Vector2i position) const;
    void BeginEdit(const Item& cell);
    void DragDevice(int32_t channel);
    void MarkChannel(int32_t channel);
    String GetLevelText(uint8_t level) const;
    void EndEdit();

    void Resized(const Rect& clientBounds) override;
    void ScrollPositionChanged(int32_t position) override;
    void OnEditCancel(EditBox*) override { EndEdit(); }
    bool OnEditCommitted(EditBox* box, bool byReturn) override;
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;

    ScrollWindow& parent_;
    Project& project_;
    Options options_;
    Core::Types::Ref<Model::Base::NodeLife> universe_;
    Core::Types::Ref<Model::Base::DocumentTrigger> levelsTrigger_, patchTrigger_;
    // Set where levels arrive, and looked at by the timer.
    std::atomic<bool> levelsChanged_ = false, patchChanged_ = false;
    std::vector<Item> items_;
    int32_t scrolled_ = 0;
    Core::Windows::WindowHandle editor_;
    uint16_t editedChannel_ = 0;
    String offeredText_;                           ///< to whoever types the channel's level
    std::optional<Core::Windows::Vector2i> press_; ///< on the edited channel, until it becomes a drag
    int32_t markedChannel_ = -1;                   ///< on which something would be dropped
};

/// Two boxes that choose a view's options.
class UniverseViewSettingsWindow final : public Core::Windows::Window, Core::Windows::Controls::ComboBoxHandler {
  public:
    static UniverseViewSettingsWindow* Create(Core::Windows::WindowHandle parent, UniverseView& view);
    /// Sets the view as well.
    void Apply(UniverseView::Options options);
    Core::Windows::Vector2i GetPreferredSize() const { return layout_.Measure({}); }

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;

  private:
    using ComboBox = Core::Windows::Controls::ComboBox;

    explicit UniverseViewSettingsWindow(UniverseView& view)
        : view_(view) {}
    ComboBox* AddBox(std::initializer_list<const char16_t*> phrases);
    void SelectionChanged(ComboBox*) override;

    UniverseView& view_;
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Horizontal, 0};
    ComboBox* mode_ = nullptr;
    ComboBox* levels_ = nullptr;
};

} // namespace UI::Windows
