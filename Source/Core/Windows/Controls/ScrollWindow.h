#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

class QScrollBar;

namespace Core::Windows::Controls {

/// A window with one scroll bar, which tells its content the position.
class ScrollWindow final : public Window {
  public:
    class Content {
      public:
        virtual void Resized(const Rect& clientBounds) = 0;
        virtual void ScrollPositionChanged(int32_t position) = 0;

      protected:
        ~Content() = default;
    };

    static ScrollWindow* Create(WindowHandle parent, Orientation orientation);

    void SetContent(Content* content) { content_ = content; }
    /// The position runs from 0 to maximum - page + 1.
    void SetScrollRange(int32_t maximum, int32_t page, bool reset);
    void ScrollBy(int32_t delta);
    int32_t GetPosition() const;

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;

  private:
    explicit ScrollWindow(Orientation orientation)
        : orientation_(orientation) {}

    Orientation orientation_;
    Content* content_ = nullptr;
    QScrollBar* bar_ = nullptr;
};

} // namespace Core::Windows::Controls
