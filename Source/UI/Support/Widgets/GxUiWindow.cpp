/*
 * Keeps windows in a tree of plain pointers: a window without a parent is listed in the space, any
 * other in its parent. The constructors enter it there and the destructor takes it out. Bounds
 * count from the parent, so a place in the host is the sum along the chain of parents. DrawTree
 * goes down the same tree and hands transform, clip and layer on by value, so what a window
 * changes reaches its children but not its siblings.
 */
#include "UI/Support/Widgets/GxUiWindow.h"

#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using Core::Types::Composite::Matrix4f;

GxUiWindow::GxUiWindow(GxUiSpace& space, uint32_t flags)
    : space_(space)
    , flags_(flags) {
    space_.windows_.push_back(this);
}

GxUiWindow::GxUiWindow(GxUiWindow& parent, uint32_t flags)
    : space_(parent.space_)
    , parent_(&parent)
    , flags_(flags) {
    parent.children_.push_back(this);
}

GxUiWindow::~GxUiWindow() {
    space_.Forget(this);
    std::erase(parent_ ? parent_->children_ : space_.windows_, this);
    // Children that somebody still holds stand nowhere, and those whom they served are mostly gone.
    for (GxUiWindow* child : children_) {
        // The child becomes a hidden window of the space, because its own destructor looks in
        // windows_ once parent_ is null. With parent_ left as it was, that destructor would reach
        // into this window after its end.
        space_.Forget(child);
        child->parent_ = nullptr;
        child->isVisible_ = false;
        space_.windows_.push_back(child);
    }
}

void GxUiWindow::SetLayout(Ref<GxUiLayout> layout) {
    layout_ = std::move(layout);
}

Core::Types::Composite::Vector2i GxUiWindow::GetAbsolutePosition() const {
    Vector2i position;
    for (const GxUiWindow* window = this; window; window = window->parent_) {
        position = position + Vector2i{window->bounds_.left, window->bounds_.top};
    }
    return position;
}

Core::Types::Composite::Vector2i GxUiWindow::GetMousePoint() const {
    return space_.GetMousePoint() - GetAbsolutePosition();
}

bool GxUiWindow::IsCursorInside() const {
    Vector2i point = GetMousePoint();
    return bounds_.Contains(point + Vector2i{bounds_.left, bounds_.top});
}

bool GxUiWindow::HasFocus() const {
    return space_.GetFocus() == this;
}

Core::Types::Composite::Vector2i GxUiWindow::GetPreferredSize() const {
    return layout_ ? layout_->GetPreferredSize() : Vector2i();
}

void GxUiWindow::SetBounds(const Rect& bounds) {
    bounds_ = bounds;
    // The layout works in coordinates of this window, so its area starts at 0, 0 wherever the
    // window stands. Invalid bounds are handed on as an empty Rect.
    if (layout_) layout_->Arrange(bounds.valid ? Rect::FromSize(0, 0, bounds.GetWidth(), bounds.GetHeight()) : Rect());
}

void GxUiWindow::SetCursorPosition(Vector2i position) {
    position = position + GetAbsolutePosition();
    Core::Windows::Window::SetCursorPosition(space_.GetHost().ClientToScreen(position));
    space_.SetMousePoint(position);
}

int32_t GxUiWindow::ToPixels(uint32_t size) const {
    return space_.ToPixels(size);
}

void GxUiWindow::DrawTree(Buffer& buffer, DrawState state) {
    if (!bounds_.valid || !isVisible_) return;
    state.transform = Matrix4f::Translation(float(bounds_.left), float(bounds_.top), 0) * state.transform;
    if (flags_ & ClipToBounds) {
        Gx::Scissor outer = state.clip;
        auto position = state.transform.GetTranslation();
        int32_t left = int32_t(position.x), top = int32_t(position.y);
        int32_t right = left + GetWidth(), bottom = top + GetHeight();
        if (outer.enabled) {
            left = std::max(left, outer.x);
            top = std::max(top, outer.y);
            right = std::min(right, outer.x + outer.width);
            bottom = std::min(bottom, outer.y + outer.height);
        }
        // Nothing of the window is left within the outer clip, so its children are skipped too. A
        // window from 50 to 150 in an outer clip from 80 to 280 keeps 80 to 150, a width of 70.
        if (right <= left || bottom <= top) return;
        state.clip = {.enabled = true, .x = left, .y = top, .width = right - left, .height = bottom - top};
    }
    OnDraw(buffer, state);
    // Raised once for all children, so siblings share a layer.
    ++state.layer;
    for (GxUiWindow* child : children_) child->DrawTree(buffer, state);
}

} // namespace UI::Support
