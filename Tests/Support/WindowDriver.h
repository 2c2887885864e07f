#pragma once

#include "Core/Windows/Toolkit.h"
#include "Core/Windows/Window.h"

#include <optional>
#include <set>

/// Uses windows as a person does: points at what stands there and clicks, types, drags. With QT_QPA_PLATFORM=offscreen
/// there are two screens side by side, of 96 and of 144 DPI. With xcb there is one on an X server of its own, and mouse
/// and keys are the server's.
class WindowDriver {
  public:
    using Vector2i = Core::Windows::Vector2i;
    using WindowHandle = Core::Windows::WindowHandle;

    /// Starts the toolkit with the first call.
    static WindowDriver& Get();
    ~WindowDriver();
    Core::Windows::Toolkit& GetToolkit() { return *toolkit_; }
    bool HasServer() const { return server_ != 0; }
    /// Where each screen begins.
    std::vector<int32_t> GetScreens() const;

    /// The middle of the button, check box, label, tab, list entry, menu or menu item with this text, on the screen.
    std::optional<Vector2i> Find(const std::string& text);
    bool Click(const std::string& text);
    void Click(Vector2i position, int button = 1);
    void Click(WindowHandle window, Vector2i position = {5, 5}, int button = 1);
    /// Before what was posted is served, as when a busy program gets several clicks at once. Not on a server.
    void ClickAtOnce(Vector2i position);
    void DoubleClick(WindowHandle window, Vector2i position = {5, 5});
    /// Opens each menu on the way and chooses the last item.
    bool Menu(std::initializer_list<std::string> path);
    void Drag(Vector2i from, Vector2i to, int steps = 10);

    void MoveTo(Vector2i position);
    /// As a mouse moves: from wherever the cursor is. Takes a server.
    void MoveBy(Vector2i distance);
    void PressButton(int button = 1);
    void ReleaseButton(int button = 1);
    void TurnWheel(int notches);

    void Type(const std::string& text);
    /// A key by its X name, such as "Return", "F5" or "a", with the Window::Modifiers held.
    void Press(const std::string& key, uint32_t modifiers = 0);
    void HoldKey(const std::string& key, bool down);

    /// Serves events until nothing is left to do.
    void Settle();
    /// Serves events until the condition holds; false after ten seconds.
    bool WaitFor(const std::function<bool()>& condition);
    /// Runs the steps as soon as a dialog or menu has opened that the next call waits in.
    void Then(std::function<void()> steps);
    /// A picture of the window, or of the server's screen, in the folder that LUMIVEX_SCREENSHOTS names, if any.
    void Screenshot(WindowHandle window, const std::string& name);
    /// The colours that a window or control shows, as 0xRRGGBB.
    std::set<uint32_t> GetColors(WindowHandle window);
    uint32_t GetPixel(WindowHandle window, Vector2i position);
    bool ShowsWaitCursor() const;
    /// By the close box.
    void Close(WindowHandle window);

  private:
    WindowDriver();
    void StartServer();

    int argumentCount_ = 1;
    int server_ = 0;
    void* display_ = nullptr;
    uint32_t heldModifiers_ = 0;
    std::unique_ptr<Core::Windows::Toolkit> toolkit_;
};
