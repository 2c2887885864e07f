/*
 * Two controls that stand over a view, a single button and a row of pictures, with the interfaces
 * by which they report to their owner. Each keeps its handler and its tint by reference and passes
 * itself to the callbacks, so one handler can serve several buttons and tell them apart by
 * address. Handler and tint must therefore outlive the button.
 */
#pragma once

#include "Core/Types/Property.h"
#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Support/Widgets/HiddenCursorDrag.h"

#include <optional>

namespace UI::Support {

class NavigatorButton;

// The bodies are empty so that a handler overrides just what its buttons can cause. The destructor
// is protected and not virtual, so nobody deletes a handler through this interface.
class NavigatorButtonHandler {
  public:
    virtual void ButtonClicked(NavigatorButton& button) {}
    // While it is dragged, the cursor is hidden and meets no edge of the screen.
    virtual void ButtonDragStarted(NavigatorButton& button, uint32_t modifiers) {}
    virtual void ButtonDragged(NavigatorButton& button, Core::Types::Composite::Vector2i delta) {}
    virtual void ButtonDragEnded(NavigatorButton& button) {}
    /// Out of the strip, to be dropped somewhere.
    virtual void ButtonDraggedOut(NavigatorButton& button) {}

  protected:
    ~NavigatorButtonHandler() = default;
};

/// A round button over the picture.
class NavigatorButton final : public GxUiWindow {
  public:
    using Image = Core::Imaging::Image;
    enum class Behavior : uint8_t { Click, HiddenCursorDrag, DragOut };
    // At 96 dots per inch this is 28 pixels, at 144 it is 42.
    static constexpr uint32_t Size = 28; ///< in 1/96 inch

    /// The tint may change while the button is shown.
    NavigatorButton(GxUiWindow& parent, Behavior behavior, const Core::Types::ColorProperty& tint, Ref<Image> image,
                    const String& hint, NavigatorButtonHandler& handler);

    // Swaps the picture only; plate_ is const and stays for the button's life.
    void SetImage(Ref<Image> image) { image_ = std::move(image); }

    String GetHint() const override { return hint_; }
    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    void Move(Vector2i position);

    const String hint_;
    NavigatorButtonHandler& handler_;
    const Behavior behavior_;
    const Core::Types::ColorProperty& tint_;
    const Ref<Image> plate_;
    Ref<Image> image_;
    bool isPressed_ = false, isDraggedOut_ = false;
    Vector2i last_, press_;
    std::optional<HiddenCursorDrag> hiddenCursor_;
};

class NavigatorOptionsButton;

class NavigatorOptionsButtonHandler {
  public:
    virtual void OptionChosen(NavigatorOptionsButton& button, int32_t option) = 0;

  protected:
    ~NavigatorOptionsButtonHandler() = default;
};

/// A row of pictures, one of which is chosen.
class NavigatorOptionsButton final : public GxUiWindow {
  public:
    using Image = Core::Imaging::Image;
    static constexpr uint32_t CellSize = 24; ///< in 1/96 inch

    /// At least two pictures.
    NavigatorOptionsButton(GxUiWindow& parent, std::vector<Ref<Image>> images, const Core::Types::ColorProperty& tint,
                           const String& hint, NavigatorOptionsButtonHandler& handler);

    int32_t GetSelected() const { return selected_; }
    // Stores the index without telling the handler, so an owner can set a first choice without a
    // callback. It must be an index into images_.
    void SetSelected(int32_t option) { selected_ = option; }

    String GetHint() const override { return hint_; }
    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    int32_t FindCell(Vector2i position) const;

    const String hint_;
    NavigatorOptionsButtonHandler& handler_;
    const Core::Types::ColorProperty& tint_;
    const Ref<Image> leftPlate_, rightPlate_;
    const std::vector<Ref<Image>> images_;
    // -1 is no index of a picture, so nothing counts as pressed at first, while the first picture
    // starts as the chosen one.
    int32_t pressed_ = -1, selected_ = 0;
};

} // namespace UI::Support
