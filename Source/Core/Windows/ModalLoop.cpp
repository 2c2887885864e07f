/*
 * Each waiting dialog runs a Qt event loop of its own, and the loops form a chain from innermost
 * outward through outer_. The static functions walk or read that chain, so loops must go in the
 * reverse order of their making.
 */
#include "Core/Windows/ModalLoop.h"

#include "Core/Windows/DragAndDrop.h"
#include "Core/Windows/Toolkit.h"

#include <QApplication>
#include <QEventLoop>

namespace Core::Windows {

static ModalLoop* innermost = nullptr;

ModalScope::ModalScope(WindowHandle owner)
    : focus_(WindowHandle::GetFocus())
    , call_(owner) {
    ++depth;
    DragAndDrop::Cancel();
}

ModalScope::~ModalScope() {
    --depth;
    ++ended;
    // The next FocusIn clears this again.
    if (!QApplication::activeWindow()) Native::pendingFocus = focus_;
    Toolkit::ShowWaitCursor();
}

ModalLoop::ModalLoop(WindowHandle dialog, WindowHandle owner)
    : scope_(owner)
    , dialog_(dialog)
    , loop_(std::make_unique<QEventLoop>())
    , outer_(std::exchange(innermost, this)) {}

ModalLoop::~ModalLoop() {
    innermost = outer_;
    // Calls that IsBlocked held back are still queued, and need a new event to be served.
    Native::WakePosted();
}

void ModalLoop::Run() {
    loop_->exec();
}

void ModalLoop::End(WindowHandle dialog) {
    // An outer loop told to quit returns only after the loops inside it have.
    for (ModalLoop* loop = innermost; loop; loop = loop->outer_) {
        if (loop->dialog_ == dialog) loop->loop_->quit();
    }
}

void ModalLoop::EndDestroyed() {
    for (ModalLoop* loop = innermost; loop; loop = loop->outer_) {
        if (!loop->dialog_) loop->loop_->quit();
    }
}

bool ModalLoop::IsBlocked(WindowHandle window) {
    return innermost && innermost->dialog_ && window && !innermost->dialog_.Contains(window);
}

WindowHandle ModalLoop::GetDialog() {
    return innermost ? innermost->dialog_ : WindowHandle();
}

} // namespace Core::Windows
