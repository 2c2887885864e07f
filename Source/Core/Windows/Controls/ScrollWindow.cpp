/*
 * Puts one QScrollBar at the right or bottom edge of a window and reports its position and the
 * window's size to a Content object. Until SetContent is called, both go nowhere.
 */
#include "Core/Windows/Controls/ScrollWindow.h"

#include "Core/Windows/Native.h"

#include <QScrollBar>

namespace Core::Windows::Controls {

ScrollWindow* ScrollWindow::Create(WindowHandle parent, Orientation orientation) {
    return Window::Create(std::unique_ptr<ScrollWindow>(new ScrollWindow(orientation)), parent, String(),
                          Child | Borderless);
}

bool ScrollWindow::OnCreate(Event& event) {
    bool isVertical = orientation_ == Orientation::Vertical;
    bar_ = new QScrollBar(isVertical ? Qt::Vertical : Qt::Horizontal);
    bar_->setMaximum(0);
    QObject::connect(bar_, &QScrollBar::valueChanged, [this](int position) {
        if (content_) content_->ScrollPositionChanged(position);
    });
    Native::SetEdge(*this, isVertical ? Native::Edge::Right : Native::Edge::BottomScroll, bar_);
    return true;
}

void ScrollWindow::SetScrollRange(int32_t maximum, int32_t page, bool reset) {
    {
        // Changing the range can move the position, and so can the reset. With signals blocked the
        // content hears of it once, below, even if the position stayed the same.
        QSignalBlocker once(bar_);
        // Maximum 99 with page 20 gives positions 0 to 80; a page larger than the content gives
        // only 0.
        bar_->setRange(0, std::max(maximum - page + 1, 0));
        bar_->setPageStep(page);
        if (reset) bar_->setValue(0);
    }
    if (content_) content_->ScrollPositionChanged(GetPosition());
}

void ScrollWindow::ScrollBy(int32_t delta) {
    bar_->setValue(GetPosition() + delta);
}

int32_t ScrollWindow::GetPosition() const {
    return bar_->value();
}

void ScrollWindow::OnSize(Event& event, uint16_t width, uint16_t height) {
    if (content_) content_->Resized(GetClientBounds());
}

} // namespace Core::Windows::Controls
