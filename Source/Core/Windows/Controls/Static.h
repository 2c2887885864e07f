#pragma once

#include "Core/Types/Color.h"
#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// A label. Mouse events over it go to its parent.
class Static final : public SubClassWindow {
  public:
    /// In a window with direct painting the background is always white.
    static Static* Create(WindowHandle parent, const String& text, bool whiteBackground = false);

    /// In 1/96 inch.
    Vector2i GetPreferredSize() const;
    /// For texts that get more than one line.
    void SetWrapped();
    void SetTextColor(Types::Color color);
    /// A multiple of the usual font size.
    void SetFontScale(float scale);

  private:
    float scale_ = 1;
};

} // namespace Core::Windows::Controls
