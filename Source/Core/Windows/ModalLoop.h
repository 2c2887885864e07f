#pragma once

#include "Core/Windows/Native.h"

class QEventLoop;

namespace Core::Windows {

/// Stands around everything that waits for the user: dialogs, menus, file requests. The 3-D views draw on meanwhile,
/// and the owner stays.
class ModalScope {
  public:
    explicit ModalScope(WindowHandle owner);
    ModalScope(const ModalScope&) = delete;
    ~ModalScope();

    static inline int32_t depth = 0;
    static inline int32_t ended = 0;

  private:
    const WindowHandle focus_; ///< The next dialog may open before the desktop gives it back.
    Native::Call call_;
    Concurrency::ViewGate::Released released_;
};

/// Serves events until a dialog ends or vanishes. Meanwhile only the dialog, what stands in it and what it owns get
/// input and posted calls.
class ModalLoop {
  public:
    ModalLoop(WindowHandle dialog, WindowHandle owner);
    ModalLoop(const ModalLoop&) = delete;
    ~ModalLoop();
    void Run();

    static void End(WindowHandle dialog);
    static void EndDestroyed();
    static bool IsBlocked(WindowHandle window);
    /// Where Return and Escape become commands; null without a dialog.
    static WindowHandle GetDialog();

  private:
    ModalScope scope_;
    WindowHandle dialog_;
    std::unique_ptr<QEventLoop> loop_;
    ModalLoop* outer_;
};

} // namespace Core::Windows
