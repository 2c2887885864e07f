#pragma once

#include "Core/Windows/Window.h"
#include "UI/Support/HiddenCursorDrag.h"
#include "UI/Support/NavigatorHandler.h"

#include <optional>

namespace UI::Support {

class Configuration;

/// Turns what the mouse does in a 3-D view into movements of its camera and into selections. One press opens a mode,
/// which its release ends; whatever else is pressed meanwhile doesn't count.
class Navigator {
  public:
    using MouseEvent = Core::Windows::MouseEvent;
    using Vector2i = Core::Types::Composite::Vector2i;

    Navigator(Core::Windows::Window& host, NavigatorHandler& handler, const Configuration& configuration)
        : host_(host)
        , handler_(handler)
        , configuration_(configuration) {}

    void OnMouse(MouseEvent kind, Vector2i position, float wheel, uint32_t modifiers);
    /// Shift and Control change what a drag does while it lasts. True when the key is used up.
    bool OnKey(uint32_t key, uint32_t modifiers);

    struct RubberBand {
        Vector2i from, to;
    };
    /// While one is drawn.
    std::optional<RubberBand> GetRubberBand() const;

  private:
    enum class Mode { Idle, Navigating, Clicking, DoubleClicking, Moving };

    void RecordPress(Vector2i position) { press_ = previous_ = current_ = position; }
    void Update(Vector2i position) {
        previous_ = current_;
        current_ = position;
    }
    void BeginMode(Mode mode);
    void EndMode();
    void Release(Vector2i position, uint32_t modifiers);
    void Move(Vector2i position, uint32_t modifiers);
    void MoveSelection(uint32_t modifiers);
    void TurnWheel(Vector2i position, float wheel, uint32_t modifiers);
    bool HasDragged(Vector2i to) const;
    void UpdateNavigationType(uint32_t modifiers);

    Core::Windows::Window& host_;
    NavigatorHandler& handler_;
    const Configuration& configuration_;
    Mode mode_ = Mode::Idle;
    std::optional<HiddenCursorDrag> hiddenCursor_;
    NavigationType type_ = NavigationType::Orbit;
    // Of the last event, of the one before, and of the press that opened the mode.
    Vector2i current_, previous_, press_;
    Vector2i movedTo_; ///< how far the selection has followed
};

} // namespace UI::Support
