/*
 * Draws and runs two kinds of round-ended buttons for the navigator and reports to their handlers
 * what was done with them. NavigatorButton has one picture and, depending on its behavior, reports
 * a click, a drag with hidden cursor or being dragged out. NavigatorOptionsButton is a row of
 * cells of which one is selected. Both remember a press until the release and paint through
 * DrawButton, which stacks plate, glow and picture.
 */
#include "UI/Support/Navigator/NavigatorButton.h"

#include "UI/Gx/Drawing/EmbeddedImage.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using Blending = Gx::PrimitiveBuffer::Blending;
using Core::Types::Colour::Multiply;
using Core::Types::Colour::Scale;

/// A dark plate that lights up, and the picture on it.
static void DrawButton(Gx::PrimitiveBuffer& buffer, GxUiWindow::DrawState state, const GxUiSpace::Theme& theme,
                       GxUiWindow::Color tint, const Core::Imaging::Image* plate, const Core::Imaging::Image* image,
                       float x, float size, bool isLit, float brightness) {
    // The state is a copy, so neither the layers nor the colours set here carry over to the
    // caller's next cell.
    state.picture = plate;
    state.color = GxUiWindow::Color::Black();
    state.blending = Blending::Over;
    buffer.AddRectangle(state, x, 0, size, size);
    ++state.layer;
    state.color = Multiply(theme.hover, tint);
    // A hover alpha of 100 becomes 140 when lit and 40 when not. The theme's value must not exceed
    // 182, or the lit result no longer fits into eight bits.
    state.color.alpha = uint8_t(float(theme.hover.alpha) * (isLit ? 1.4f : 0.4f));
    state.blending = Blending::AddByAlpha;
    buffer.AddRectangle(state, x, 0, size, size);
    if (!image) return;
    ++state.layer;
    state.picture = image;
    state.color = Scale(Multiply(theme.foreground, tint), brightness);
    state.blending = Blending::Over;
    buffer.AddRectangle(state, x, 0, size, size);
}

NavigatorButton::NavigatorButton(GxUiWindow& parent, Behavior behavior, const Core::Types::ColorProperty& tint,
                                 Ref<Image> image, const String& hint, NavigatorButtonHandler& handler)
    : GxUiWindow(parent, 0)
    , hint_(hint)
    , handler_(handler)
    , behavior_(behavior)
    , tint_(tint)
    , plate_(Gx::LoadEmbeddedImage("Images/RoundPlate.png"))
    , image_(std::move(image)) {}

Core::Types::Composite::Vector2i NavigatorButton::GetPreferredSize() const {
    return {ToPixels(Size), ToPixels(Size)};
}

bool NavigatorButton::OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t modifiers) {
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
        isPressed_ = true;
        isDraggedOut_ = false;
        // Two points are needed: last_ follows the mouse and yields the steps, press_ stays and
        // yields the distance for dragging out.
        last_ = press_ = position;
        if (behavior_ == Behavior::HiddenCursorDrag) {
            hiddenCursor_.emplace(GetSpace().GetHost());
            handler_.ButtonDragStarted(*this, modifiers);
        }
        return true;
    case MouseEvent::LeftUp:
        // A release without a press of its own is swallowed, so no handler gets an end without a
        // start.
        if (!std::exchange(isPressed_, false)) return true;
        if (behavior_ == Behavior::HiddenCursorDrag) {
            handler_.ButtonDragEnded(*this);
            hiddenCursor_.reset();
        } else if (behavior_ == Behavior::Click && IsCursorInside()) {
            handler_.ButtonClicked(*this);
        }
        return true;
    case MouseEvent::Move:
        if (isPressed_) Move(position);
        return true;
    default:
        return false;
    }
}

void NavigatorButton::Move(Vector2i position) {
    if (behavior_ == Behavior::HiddenCursorDrag) handler_.ButtonDragged(*this, position - last_);
    last_ = position;
    if (behavior_ != Behavior::DragOut || isDraggedOut_) return;
    // Measured from the press and not from the last event, so that a slow drag in tiny steps gets
    // there too.
    if (!GetSpace().GetHost().IsBeyondDragThreshold(position - press_)) return;
    // Set, like the grab given up, before the handler is told: it finds the mouse free, and a
    // further Move returns above without reporting the same drag twice.
    isDraggedOut_ = true;
    GetSpace().LoseGrab();
    handler_.ButtonDraggedOut(*this);
}

void NavigatorButton::OnDraw(Buffer& buffer, DrawState state) {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    bool isHot = IsCursorInside();
    // Hovering lights the plate, while pressing takes that light away and brightens the picture
    // instead, as long as the cursor stays inside.
    DrawButton(buffer, state, theme, tint_.GetValue(), plate_.Get(), image_.Get(), 0, float(GetWidth()),
               isHot && !isPressed_, isPressed_ && isHot ? theme.hot : theme.normal);
}

// --- options ---

NavigatorOptionsButton::NavigatorOptionsButton(GxUiWindow& parent, std::vector<Ref<Image>> images,
                                               const Core::Types::ColorProperty& tint, const String& hint,
                                               NavigatorOptionsButtonHandler& handler)
    : GxUiWindow(parent, 0)
    , hint_(hint)
    , handler_(handler)
    , tint_(tint)
    , leftPlate_(Gx::LoadEmbeddedImage("Images/SemiRoundLeftPlate.png"))
    , rightPlate_(Gx::LoadEmbeddedImage("Images/SemiRoundRightPlate.png"))
    , images_(std::move(images)) {}

Core::Types::Composite::Vector2i NavigatorOptionsButton::GetPreferredSize() const {
    return {int32_t(images_.size()) * ToPixels(CellSize), ToPixels(CellSize)};
}

int32_t NavigatorOptionsButton::FindCell(Vector2i position) const {
    // Keeps positions beyond the ends in the outer cells: with three cells of 30 pixels, x = 95
    // gives 3 and becomes 2. There must be at least one image, as the upper limit may not lie
    // below the lower.
    return std::clamp(position.x / ToPixels(CellSize), 0, int32_t(images_.size()) - 1);
}

bool NavigatorOptionsButton::OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t) {
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
        pressed_ = FindCell(position);
        return true;
    case MouseEvent::LeftUp:
        // The exchange forgets the press even when the cursor has left. What is chosen is the cell
        // that was pressed, wherever inside the row the button is let go.
        if (int32_t option = std::exchange(pressed_, -1); option >= 0 && IsCursorInside()) {
            // Stored first, so that the handler already finds the new choice.
            selected_ = option;
            handler_.OptionChosen(*this, option);
        }
        return true;
    default:
        return kind == MouseEvent::Move;
    }
}

void NavigatorOptionsButton::OnDraw(Buffer& buffer, DrawState state) {
    const GxUiSpace::Theme& theme = GetSpace().theme;
    // Outside, -1 matches no cell, just as pressed_ does when nothing is held.
    const int32_t count = int32_t(images_.size()), hot = IsCursorInside() ? FindCell(GetMousePoint()) : -1;
    // Cells are drawn as wide as the widget is high, whereas FindCell divides by CellSize; the two
    // agree when the widget has its preferred height.
    const float size = float(GetHeight());
    for (int32_t cell = 0; cell < count; ++cell) {
        // The rounded ends go to the outer cells, those between have no plate picture, and a lone
        // cell takes the left one.
        const Image* plate = cell == 0 ? leftPlate_.Get() : cell == count - 1 ? rightPlate_.Get() : nullptr;
        const bool isBright = cell == selected_ || (cell == pressed_ && cell == hot);
        DrawButton(buffer, state, theme, tint_.GetValue(), plate, images_[size_t(cell)].Get(), float(cell) * size, size,
                   (cell == hot || cell == selected_) && cell != pressed_, isBright ? theme.hot : theme.normal);
    }
}

} // namespace UI::Support
