#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// Several lines of text with a scroll bar.
class TextWindow final : public SubClassWindow {
  public:
    enum Flags : uint32_t { ClientEdge = 1, ReadOnly = 2 };

    /// The function, if any, is called after the user has changed the text.
    static TextWindow* Create(WindowHandle parent, uint32_t flags, std::function<void()> changed = {});
};

} // namespace Core::Windows::Controls
