#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

/// Makes windows possible for as long as it lives. The program's entry holds it, on the thread that is then the main
/// one.
class Toolkit {
  public:
    /// Check IsReady before anything else: without a display there are no windows.
    Toolkit(int& argumentCount, char** arguments);
    Toolkit(const Toolkit&) = delete;
    ~Toolkit();
    bool IsReady() const { return application_ != nullptr; }

    /// Serves windows until Quit; returns the code given there.
    int Run();
    /// From any thread. Open dialogs end as cancelled first.
    static void Quit(int code = 0);
    /// From any thread: runs the call later on the main one, also while a dialog is open.
    static void Post(std::function<void()> call);
    static bool IsMainThread();
    /// Until the program is ready for the user again, in whatever window. The toolkit calls it before everything that
    /// may take long: menu commands, buttons, drops, and what follows a dialog.
    static void ShowWaitCursor();

  private:
    std::unique_ptr<Destructable> application_;
};

} // namespace Core::Windows
