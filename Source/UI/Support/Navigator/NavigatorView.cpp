/*
 * Places the navigator's strips and cube and draws its handles, hints, snapping marks and rubber
 * band. SetBounds fixes what stands in the view's corner. BeginFrame has to come before OnDraw in
 * each frame, because it stores the matrix and the left edge that drawing uses and moves the
 * strips to the selection. Drawing only reads the current mode, drag and snap and passes the
 * shapes to a NavigatorPainter made for that one call.
 */
#include "Core/Translation.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/Navigator/Navigator.h"
#include "UI/Support/Navigator/NavigatorPainter.h"
#include "UI/Support/Widgets/GxUiSpace.h"

// What is seen of the navigator: where its strips stand, and what it draws.

namespace UI::Support {

using Core::operator""_s;
using Core::Types::String;
using Core::Windows::Window;

// --- places ---

/// The view's own buttons stand in its lower right corner, the cube on them.
void Navigator::SetBounds(const Rect& bounds) {
    GxUiWindow::SetBounds(bounds);
    if (!bounds.valid) return;
    const Vector2i strip = viewStrip_->GetPreferredSize(), cube = cube_->GetPreferredSize();
    const int32_t width = GetWidth(), height = GetHeight();
    viewStrip_->SetBounds(Rect::FromSize(width - strip.x, height - strip.y, strip.x, strip.y));
    constexpr int32_t Gap = 16;
    // The gap is on the right only. In a view of 800 by 600 with a strip of 140 by 44 and a cube
    // of 100 by 100, the strip starts at (660, 556) and the cube at (684, 456).
    cube_->SetBounds(Rect::FromSize(width - cube.x - Gap, height - strip.y - cube.y, cube.x, cube.y));
}

void Navigator::BeginFrame(const Matrix4f& viewProjection, const Rect& controlPane) {
    viewProjection_ = viewProjection;
    left_ = controlPane.valid ? controlPane.right : 0;
    cube_->SetOrientation(view_->Camera->GetViewMatrix());
    viewStrip_->SetVisible(view_->ViewNavigator);
    viewStrip_->SetNavigationType(configuration_.FreeFlightNavigation.GetValue() ? NavigationType::FreeFlight
                                                                                 : NavigationType::Orbit);
    cube_->SetVisible(view_->ViewNavigator);
    std::optional<SelectionHandles> handles = GetHandles();
    PlaceStrips(handles ? &*handles : nullptr, controlPane);
}

/// Above and below the selection, within the view and beside its other controls.
void Navigator::PlaceStrips(const SelectionHandles* handles, const Rect& controlPane) {
    // Both strips vanish during a drag and can come back at the new place when it has ended.
    const bool isShown = handles && handles->GetTop() && !drag_;
    optionsStrip_->SetVisible(isShown);
    selectionStrip_->SetVisible(isShown);
    if (!isShown) return;
    constexpr float Gap = 8;
    auto [top, bottom] = std::pair(*handles->GetTop(), *handles->GetBottom());
    // A valid frame takes the place of the points found above, so the strips line up with its
    // right side, 8 pixels off.
    if (const Rect& frame = handles->GetFrame(); frame.valid) {
        top = {float(frame.right), float(frame.top) - Gap};
        bottom = {float(frame.right), float(frame.bottom) + Gap};
    }
    // With its right end at x.
    auto place = [](GxUiWindow& strip, float x, int32_t y) {
        strip.SetBounds(Rect::FromSize(int32_t(x) - strip.GetWidth() + 1, y, strip.GetWidth(), strip.GetHeight()));
    };
    auto clampTo = [](float value, int32_t low, int32_t high) {
        // The lower limit wins when the two cross. For x it is the strip's width, so a strip wider
        // than the view keeps its left end at 1 and runs out on the right.
        return std::max(std::min(value, float(high)), float(low));
    };
    const int32_t width = GetWidth(), height = GetHeight();
    const int32_t optionsHeight = optionsStrip_->GetHeight(), stripHeight = selectionStrip_->GetHeight();
    place(*optionsStrip_, clampTo(top.x, optionsStrip_->GetWidth(), width - 1),
          int32_t(clampTo(top.y - float(optionsHeight) + 1, 0, height - optionsHeight)));

    const int32_t y = int32_t(clampTo(bottom.y, 0, height - stripHeight)), below = y + stripHeight;
    float x = clampTo(bottom.x, selectionStrip_->GetWidth(), width - 1);
    // Only a strip that reaches below the pane's top is pushed aside. With the pane's right at 200
    // and a strip of 100, x becomes at least 300 and the strip starts at 201.
    if (controlPane.valid && below > controlPane.top) {
        x = std::max(x, float(controlPane.right + selectionStrip_->GetWidth()));
    }
    // This limit comes after the pane's, so the cube and the view's buttons stay free even where
    // there isn't room for both.
    for (const GxUiWindow* other : std::initializer_list<const GxUiWindow*>{cube_.Get(), viewStrip_.Get()}) {
        if (other->IsVisible() && below > other->GetBounds().top) x = std::min(x, float(other->GetBounds().left - 1));
    }
    place(*selectionStrip_, x, y);
}

// --- drawing ---

void Navigator::OnDraw(Buffer& buffer, DrawState state) {
    if (!view_) return;
    NavigatorPainter painter(buffer, state, GetSpace().GetFont(), configuration_, view_->GetModelSpace());
    DrawHints(painter);
    if (std::optional<SelectionHandles> handles = GetHandles()) DrawHandles(painter, *handles);
    if (snap_ && drag_ && drag_->IsSnapped()) {
        // Guides go before the magnet, which is left out when the point has no pixel in the view.
        if (!snap_->guides.empty()) {
            painter.DrawGuides(snap_->guides, viewProjection_);
        } else if (auto place = view_->GetPixel(snap_->point, uint32_t(GetWidth()), uint32_t(GetHeight()))) {
            painter.DrawMagnet(*place, magnetBendPicture_.Get(), magnetEdgesPicture_.Get(), flashPicture_.Get());
        }
    }
    // Until HasDragged accepts the distance, this may still be a click, so no band is shown.
    if ((mode_ == Mode::Clicking || mode_ == Mode::DoubleClicking) && HasDragged(current_))
        painter.DrawRubberBand(press_, current_);
}

static String GetTypeName(NavigationType type) {
    // Indexed by the type's value, so the order must follow NavigationType: FreeFlight 0, Orbit 1,
    // LookAround 2.
    constexpr const char16_t* Phrases[] = {u"FreeFlightNavigation", u"OrbitNavigation", u"LookAroundNavigation"};
    return Core::Translate(u"Navigator"_s, String::FromLiteral(Phrases[int32_t(type)]));
}

/// What Shift and Control would change.
void Navigator::DrawHints(NavigatorPainter& painter) const {
    String shift, control;
    switch (mode_) {
    case Mode::Navigating:
    case Mode::Zooming:
        if (atSelection_) return;
        shift = GetTypeName(GetType(Window::Shift));
        if (mode_ == Mode::Navigating) control = GetTypeName(GetType(Window::Control));
        break;
    case Mode::ChangingSelection: {
        const auto kind = drag_->GetGrip().kind;
        const bool turns = kind == SelectionDrag::Kind::Rotate || kind == SelectionDrag::Kind::RotateEach;
        shift = Core::Translate(u"Navigator"_s, turns ? u"Snapping"_s : u"Orthogonal"_s);
        if (!turns && kind != SelectionDrag::Kind::Scale && drag_->GetGrip().maySnap) {
            control = Core::Translate(u"Navigator"_s, u"NoSnapping"_s);
        }
        break;
    }
    default:
        return;
    }
    Vector2f position{float(left_ + ToPixels(12)), float(ToPixels(12))};
    auto draw = [&](std::u16string_view key, const String& text, uint32_t modifier) {
        if (text.IsEmpty()) return;
        // Each hint moves the next one down by what DrawHint returns, which is 0 without a font.
        position.y += painter.DrawHint(position, key, text, modifiers_ & modifier, keyPicture_.Get());
    };
    draw(u"Shift", shift, Window::Shift);
    draw(u"Ctrl", control, Window::Control);
}

void Navigator::DrawHandles(NavigatorPainter& painter, const SelectionHandles& handles) const {
    const bool canMove = capabilities_ & CanMove;
    if (!handles.IsFlat()) {
        painter.DrawBox(handles, viewProjection_, canMove, drag_ ? drag_->GetGrip().face : std::nullopt);
        return;
    }
    painter.DrawFrame(handles, canMove, capabilities_ & CanScale);
    const bool hidesAnchor = drag_ && (drag_->GetGrip().kind == SelectionDrag::Kind::Move ||
                                       drag_->GetGrip().kind == SelectionDrag::Kind::Scale);
    if (!hidesAnchor) {
        // The place it would snap to is drawn first and highlighted, so the anchor itself comes
        // after it.
        if (drag_ && drag_->GetSnappedAnchor()) {
            if (auto snapped = GetAnchor(handles, *drag_->GetSnappedAnchor())) painter.DrawAnchor(*snapped, true);
        }
        if (auto anchor = GetAnchor(handles, selection_.anchor)) painter.DrawAnchor(*anchor, false);
    }
    if (!drag_ || !drag_->HasMoved()) return;
    const Rect& frame = handles.GetFrame();
    // DrawStatus pushes the text back into the view when the frame's lower left corner lies near
    // or beyond its border.
    painter.DrawStatus(statusText_, GetSpace().GetFont(true), {float(frame.left + 5), float(frame.bottom + 4)},
                       {GetWidth(), GetHeight()});
}

} // namespace UI::Support
