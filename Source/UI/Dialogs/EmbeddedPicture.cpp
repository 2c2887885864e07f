/*
 * Looks up a picture by name, wraps it in an image box and tells the layout how much room it takes
 * at the given scale.
 */
#include "UI/Dialogs/EmbeddedPicture.h"

#include "Core/Windows/Controls/ImageBox.h"
#include "UI/Gx/Drawing/EmbeddedImage.h"

namespace UI::Dialogs {

using Core::Windows::Controls::ImageBox;

void AddEmbeddedPicture(Core::Windows::WindowHandle dialog, Core::Windows::BoxLayout& layout, const char* name,
                        float scale) {
    Core::Types::Ref<Core::Imaging::Image> image = Gx::LoadEmbeddedImage(name);
    if (!image) return;
    // Fractions of a pixel are cut off: 101 pixels at a scale of 0.5 reserve 50.
    int32_t width = int32_t(float(image->GetWidth()) * scale), height = int32_t(float(image->GetHeight()) * scale);
    if (ImageBox* box = ImageBox::Create(dialog, image)) {
        box->stretch = false;
        box->scale = scale;
        layout.AddWindow(*box, {width, height});
    }
}

} // namespace UI::Dialogs
