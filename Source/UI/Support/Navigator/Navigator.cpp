/*
 * Turns mouse and key events over the view into calls on the handler, with one mode at a time
 * deciding what a move or release means. Press looks for a grip on the selection first and opens a
 * SelectionDrag if there is one; otherwise it begins aiming or a click. The strips' buttons come
 * in through BeginCameraDrag, DragCamera and EndMode and share the same mode, so they can't run
 * alongside a drag begun in the view. EndMode closes whatever was begun and must be reached from
 * each way out. Handles and anchor are worked out anew from selection, view and size whenever they
 * are needed.
 */
#include "UI/Support/Navigator/Navigator.h"

#include "UI/Gx/Drawing/EmbeddedImage.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <cmath>

// What the mouse does; NavigatorView.cpp has what is seen.

namespace UI::Support {

using Core::Types::Degree;
using Core::Windows::Window;
using PickMode = Model::Base::Selection::PickMode;

// Shift is tested first and so wins over Control when both are down.
static PickMode GetPickMode(uint32_t modifiers) {
    return modifiers & Window::Shift     ? PickMode::Add
           : modifiers & Window::Control ? PickMode::Toggle
                                         : PickMode::Replace;
}

Navigator::Navigator(GxUiSpace& space, NavigatorHandler& handler, const Configuration& configuration)
    : GxUiWindow(space)
    , handler_(handler)
    , configuration_(configuration)
    , keyPicture_(Gx::LoadEmbeddedImage("Images/Key.png"))
    , magnetBendPicture_(Gx::LoadEmbeddedImage("Images/SnapMagnetBend.png"))
    , magnetEdgesPicture_(Gx::LoadEmbeddedImage("Images/SnapMagnetEdges.png"))
    , flashPicture_(Gx::LoadEmbeddedImage("Images/SnapFlash.png")) {
    // What acts on the selection takes the first colour, what acts on the view the second.
    const auto &atSelection = configuration.NavigatorColor, &ofView = configuration.DrawingInformationColor;
    optionsStrip_ = new NavigatorOptionsStrip(*this, atSelection);
    selectionStrip_ = new NavigatorButtonStrip(*this, true, atSelection);
    viewStrip_ = new NavigatorButtonStrip(*this, false, ofView);
    cube_ = new ViewCube(*this, ofView);
}

Navigator::~Navigator() = default;

// --- modes ---

void Navigator::BeginMode(Mode mode) {
    mode_ = mode;
    handler_.Refresh();
}

// The handler must have agreed to aim already, through BeginAim or BeginAimAt; EndMode answers
// with EndAim and gives the arrow back.
void Navigator::BeginAiming(Vector2i position) {
    GetSpace().GetHost().SetCursor(Core::Windows::CursorShape::Cross);
    BeginMode(Mode::Aiming);
    handler_.AimAt(position.x, position.y);
}

void Navigator::EndMode() {
    // The mode is Idle before anything is called, so a call that leads back here while a drag is
    // ending returns at once, and a second EndMode does no harm.
    switch (std::exchange(mode_, Mode::Idle)) {
    case Mode::Idle:
        return;
    case Mode::Navigating:
        handler_.EndNavigation(atSelection_);
        break;
    case Mode::Zooming:
        handler_.EndZoom(atSelection_);
        break;
    case Mode::ChangingSelection:
        // Empty after Escape, where OnKey has cancelled the drag and End must not follow.
        if (drag_) drag_->End();
        drag_.reset();
        snap_.reset();
        break;
    case Mode::Aiming:
        handler_.EndAim();
        GetSpace().GetHost().SetCursor(Core::Windows::CursorShape::Arrow);
        break;
    case Mode::Clicking:
    case Mode::DoubleClicking:
        break;
    }
    hiddenCursor_.reset();
    // Cleared last, because the end calls above must get the same value as their begin calls.
    atSelection_ = false;
    handler_.Refresh();
}

void Navigator::BeginCameraDrag(bool zooms, bool atSelection, uint32_t modifiers) {
    // Leaves a running mode alone, so that its end call still matches its begin call.
    if (mode_ != Mode::Idle) return;
    modifiers_ = modifiers;
    atSelection_ = atSelection;
    if (zooms) {
        handler_.BeginZoom(atSelection);
    } else {
        handler_.BeginNavigation(atSelection);
    }
    BeginMode(zooms ? Mode::Zooming : Mode::Navigating);
}

void Navigator::DragCamera(Vector2i delta) {
    if (mode_ == Mode::Navigating) {
        // The type is taken from the latest modifiers at each step, so a drag can change from
        // orbiting to looking around without a new press.
        handler_.Navigate(GetType(modifiers_), delta.x, delta.y, atSelection_);
    } else if (mode_ == Mode::Zooming) {
        // Screen y grows downwards, so it is negated: five pixels up are a delta of -5 and an
        // amount of 5, or -5 when inverted.
        int32_t amount = configuration_.InvertZoom.GetValue() ? delta.y : -delta.y;
        handler_.Zoom(GetType(modifiers_), amount, atSelection_);
    }
}

void Navigator::BeginSelectionDrag() {
    handler_.BeginSelectionDrag(*this);
}

/// Around the selection there is only one way to go.
NavigationType Navigator::GetType(uint32_t modifiers) const {
    if (atSelection_) return NavigationType::Orbit;
    bool shift = modifiers & Window::Shift, control = modifiers & Window::Control;
    // Shift alone reverses the configured default; together with Control it leaves the default as
    // it is.
    bool fliesFreely = (configuration_.FreeFlightNavigation.GetValue() != 0) != (shift && !control);
    return control && !shift ? NavigationType::LookAround
           : fliesFreely     ? NavigationType::FreeFlight
                             : NavigationType::Orbit;
}

// --- events ---

bool Navigator::OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) {
    // Kept for Move, which gets no modifiers of its own but hands them to the drag.
    modifiers_ = modifiers;
    if (kind == MouseEvent::LeftDown && modifiers & Window::Alt) kind = MouseEvent::MiddleDown;
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
        if (mode_ == Mode::Idle) Press(position, kind == MouseEvent::LeftDoubleClick, modifiers);
        break;
    case MouseEvent::MiddleDown:
        if (mode_ != Mode::Idle) break;
        press_ = previous_ = current_ = position;
        // So that a drag has no edge of the screen.
        hiddenCursor_.emplace(GetSpace().GetHost());
        BeginCameraDrag(false, false, modifiers);
        break;
    case MouseEvent::RightDown:
        // BeginAim stands last because it already starts something in the handler: it must not be
        // called while another mode runs or without the capability.
        if (mode_ != Mode::Idle || !(capabilities_ & CanAim) || !handler_.BeginAim()) break;
        press_ = previous_ = current_ = position;
        BeginAiming(position);
        break;
    case MouseEvent::LeftUp:
    case MouseEvent::MiddleUp:
    case MouseEvent::RightUp:
        Release(position, modifiers);
        break;
    case MouseEvent::Move:
        Move(position);
        break;
    case MouseEvent::Wheel:
        TurnWheel(position, wheel.y, modifiers);
        break;
    }
    return true;
}

bool Navigator::OnKey(uint32_t key, bool down, uint32_t modifiers) {
    modifiers_ = modifiers;
    if (key == Core::Windows::Key::Escape && down && drag_) {
        drag_->Cancel();
        // Emptied before EndMode, which would otherwise call End on a drag that was just
        // cancelled. EndMode still clears the snap and refreshes.
        drag_.reset();
        EndMode();
        return true;
    }
    if (key != Core::Windows::Key::ShiftOrControl) return false;
    if (mode_ != Mode::Navigating && mode_ != Mode::Zooming && mode_ != Mode::ChangingSelection) return false;
    // The drag is told right away and doesn't wait for the next move; camera modes read modifiers_
    // at their next step.
    if (drag_) drag_->SetModifiers(modifiers);
    handler_.Refresh();
    return true;
}

void Navigator::Press(Vector2i position, bool isDouble, uint32_t modifiers) {
    press_ = previous_ = current_ = position;
    std::optional<SelectionDrag::Grip> grip;
    // Double clicks and clicks with Shift or Control are meant for selecting, so they pass through
    // the handles to what lies beneath.
    if (!isDouble && !(modifiers & (Window::Shift | Window::Control))) grip = FindGrip(position);
    if (!grip) {
        // Asked after the grips, so that handles of the selection win over aiming. If the handler
        // declines, the press becomes an ordinary click.
        if (capabilities_ & CanAimByClick && handler_.BeginAimAt(position.x, position.y)) return BeginAiming(position);
        return BeginMode(isDouble ? Mode::DoubleClicking : Mode::Clicking);
    }
    drag_.emplace(GetSpace().GetHost(), handler_, configuration_, selection_, *grip, position, modifiers);
    BeginMode(Mode::ChangingSelection);
}

void Navigator::Release(Vector2i position, uint32_t modifiers) {
    previous_ = std::exchange(current_, position);
    // A click on the selection may mean something that stands within its box.
    bool isClick = mode_ == Mode::Clicking || mode_ == Mode::DoubleClicking ||
                   (drag_ && drag_->GetGrip().kind == SelectionDrag::Kind::Move && !drag_->HasMoved());
    if (isClick) SelectWhatWasPointedAt(modifiers);
    EndMode();
}

void Navigator::SelectWhatWasPointedAt(uint32_t modifiers) {
    // Within the threshold the rectangle shrinks to the single point previous_, the last position
    // before the release; from four pixels on it spans from the press.
    Vector2i from = HasDragged(previous_) ? press_ : previous_;
    int32_t width = std::abs(previous_.x - press_.x), height = std::abs(previous_.y - press_.y);
    // Tells which way the mouse mainly went: 8 wide and 20 high is Vertical, and so is a tie such
    // as 5 and 5.
    DominantAxis axis = width == 0 && height == 0 ? DominantAxis::None
                        : width > height          ? DominantAxis::Horizontal
                                                  : DominantAxis::Vertical;
    // A double click that was drawn out to a rectangle selects like a plain drag, with the mode
    // the modifiers ask for.
    const bool isDoubleClick = mode_ == Mode::DoubleClicking && !HasDragged(previous_);
    PickMode mode = isDoubleClick ? PickMode::Deeper : GetPickMode(modifiers);
    handler_.SelectInRectangle(from.x, from.y, previous_.x, previous_.y, mode, axis);
}

void Navigator::Move(Vector2i position) {
    if (mode_ == Mode::Idle) return;
    previous_ = std::exchange(current_, position);
    switch (mode_) {
    case Mode::ChangingSelection:
        // Press fills drag_ before it enters this mode, so it can be used here without a test.
        drag_->Move(previous_, current_, {GetWidth(), GetHeight()}, modifiers_);
        break;
    case Mode::Aiming:
        handler_.AimAt(position.x, position.y);
        break;
    case Mode::Clicking:
    case Mode::DoubleClicking:
        handler_.Refresh();
        break;
    default:
        DragCamera(current_ - previous_);
    }
}

void Navigator::TurnWheel(Vector2i position, float wheel, uint32_t modifiers) {
    // Turning the wheel during a zoom drag is allowed, but the drag has already called BeginZoom
    // and will call EndZoom, so both are left out here for that case.
    if (mode_ != Mode::Idle && mode_ != Mode::Zooming) return;
    int32_t amount = int32_t(wheel * (configuration_.InvertZoom.GetValue() ? -40 : 40));
    if (mode_ == Mode::Idle) handler_.BeginZoom(false);
    handler_.ZoomAt(GetType(modifiers), position.x, position.y, amount, false);
    if (mode_ == Mode::Idle) handler_.EndZoom(false);
}

bool Navigator::HasDragged(Vector2i to) const {
    // Either axis is enough: (3, 3) still counts as a click, (4, 0) as a drag.
    return std::abs(press_.x - to.x) >= 4 || std::abs(press_.y - to.y) >= 4;
}

// --- the selection ---

void Navigator::SetView(const SimulatorView& view) {
    // Only the address is kept, so the view must outlive its use here.
    view_ = &view;
}

void Navigator::SetSelection(const BoundingBox& bounds, std::optional<Vector3f> anchor) {
    // Assigns the whole struct, so what isn't named here, such as the anchor's angle, goes back to
    // its default.
    selection_ = {.bounds = bounds, .anchor = anchor.value_or(bounds.GetCentre())};
}

void Navigator::SetCapabilities(uint32_t capabilities) {
    capabilities_ = capabilities;
    selectionStrip_->Update(capabilities);
    optionsStrip_->Update(capabilities);
    viewStrip_->Update(capabilities);
    SetBounds(GetBounds());
}

void Navigator::UpdateSelectionBounds(const BoundingBox& bounds,
                                      const std::function<std::optional<Vector3f>()>& findAnchor) {
    if (drag_) return; // which moves the box itself
    if (!selection_.bounds.valid) return SetSelection(bounds, findAnchor());
    constexpr float Tolerance = 1e-3f;
    // Takes the box by value and stretches the copy to the anchor; if its size stays the same, the
    // anchor lay inside.
    auto holdsAnchor = [&](BoundingBox box) {
        const Vector3f size = box.GetSize();
        box.Include(selection_.anchor);
        return box.GetSize() == size;
    };
    const Vector3f growth = bounds.GetSize() - selection_.bounds.GetSize();
    // The anchor goes along with what was only moved, and doesn't stay behind when more happened at once.
    if (growth.GetLength() < Tolerance) {
        // With the same size the box was just shifted. If its centre goes from 1 to 6 along x, an
        // anchor at 2 goes to 7.
        selection_.anchor += bounds.GetCentre() - selection_.bounds.GetCentre();
    } else if (holdsAnchor(selection_.bounds) && !holdsAnchor(bounds)) {
        selection_.anchor = findAnchor().value_or(bounds.GetCentre());
    }
    // Comes last, as the steps above compare with the old box.
    selection_.bounds = bounds;
}

std::optional<SelectionHandles> Navigator::GetHandles() const {
    if (!selection_.bounds.valid || !view_ || !view_->SelectionNavigator) return std::nullopt;
    return SelectionHandles(*view_, {GetWidth(), GetHeight()}, selection_.bounds);
}

std::optional<RotationAnchor> Navigator::GetAnchor(const SelectionHandles& handles, const Vector3f& point) const {
    // The complement makes this true as soon as one of the two is lacking: with CanMove alone, 0x2
    // remains and there is no anchor.
    if (!handles.IsFlat() || (~capabilities_ & (CanMove | CanRotate))) return std::nullopt;
    auto centre = view_->GetPixel(point, uint32_t(GetWidth()), uint32_t(GetHeight()));
    if (!centre) return std::nullopt;
    const Rect& frame = handles.GetFrame();
    const float diagonal = std::hypot(float(frame.GetWidth()), float(frame.GetHeight()));
    return RotationAnchor{.centre = *centre,
                          .radius = std::max(configuration_.RotationAnchorLength.GetValue(),
                                             std::min(0.75f * diagonal, float(std::min(GetWidth(), GetHeight())) / 2)),
                          .start = selection_.anchorAngle,
                          .width = configuration_.RotationAnchorAngle.GetValue() * Degree,
                          .hasOuterRing = (capabilities_ & CanRotateEach) != 0};
}

/// What a press at the position takes hold of: first what lies above.
std::optional<SelectionDrag::Grip> Navigator::FindGrip(Vector2i position) const {
    using Kind = SelectionDrag::Kind;
    std::optional<SelectionHandles> handles = GetHandles();
    if (!handles) return std::nullopt;
    SelectionDrag::Grip grip{.maySnap = (capabilities_ & CanSnap) != 0};
    // The anchor is tested before corners and faces because it lies over them and would otherwise
    // be out of reach.
    if (auto anchor = GetAnchor(*handles, selection_.anchor)) {
        if (auto part = anchor->Find({float(position.x), float(position.y)})) {
            grip.kind = *part == RotationAnchor::Part::Middle      ? Kind::MoveAnchor
                        : *part == RotationAnchor::Part::InnerRing ? Kind::Rotate
                                                                   : Kind::RotateEach;
            grip.centre = anchor->centre;
            return grip;
        }
    }
    if (capabilities_ & CanScale) {
        if (auto corner = handles->FindCorner(position)) {
            // The frame stands off from the box by a margin on both sides, which has to come off
            // again to get the extent being scaled. With a margin of 5, say, a frame 111 wide
            // would give 100.
            constexpr int32_t Margins = 2 * SelectionHandles::FrameMargin + 1;
            const Rect& frame = handles->GetFrame();
            grip.kind = Kind::Scale;
            grip.corner = *corner;
            grip.extent = {float(frame.GetWidth() - Margins), float(frame.GetHeight() - Margins)};
            return grip;
        }
    }
    if (!(capabilities_ & CanMove)) return std::nullopt;
    // Seen flat, the whole frame is the grip and needs no face; otherwise the face that was hit
    // also supplies the plane to move in.
    if (handles->IsFlat()) return handles->GetFrame().Contains(position) ? std::optional(grip) : std::nullopt;
    grip.face = handles->FindFace(position);
    if (!grip.face) return std::nullopt;
    grip.plane = handles->GetPlane(*grip.face);
    return grip;
}

} // namespace UI::Support
