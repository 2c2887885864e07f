#pragma once

#include "Core/Imaging/ScaledImageSet.h"
#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// A push button with a picture above its text, if any.
class ImageButton final : public SubClassWindow {
  public:
    /// The picture is that many times larger than it is to appear at 96 DPI.
    static ImageButton* Create(WindowHandle parent, const String& text, Types::Ref<Imaging::Image> image,
                               uint32_t imageScale, uint16_t identifier);

    /// In 1/96 inch.
    Vector2i GetPreferredSize() const;

  private:
    class Widget;
    ImageButton() = default;
};

} // namespace Core::Windows::Controls
