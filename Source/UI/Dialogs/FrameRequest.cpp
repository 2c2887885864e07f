/*
 * Turns a colour or a picture that the user picks into a new filter or gobo. Both methods ask
 * first and make the object only after an answer, so cancelling leaves nothing behind. The caller
 * owns the result and has to insert it into the project himself.
 */
#include "UI/Dialogs/FrameRequest.h"

#include "Core/Imaging/Resize.h"
#include "Core/Translation.h"
#include "Core/Windows/ChooseColor.h"
#include "Model/Base/Fixtures/Filter.h"
#include "Model/Base/Fixtures/Gobo.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/PictureRequest.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Model::Base;

std::unique_ptr<Filter> FrameRequest::AskFilter(WindowHandle owner, Project& project) {
    Types::Color color = Types::Color::White();
    if (!Core::Windows::ChooseColor::Show(owner, color)) return nullptr;
    auto filter = std::make_unique<Filter>(&project);
    // The name shows red, green and blue as they were picked, before the conversion from sRGB
    // below.
    filter->Name.Load(u"{0}, {1}, {2}"_s.Arg(int32_t(color.red)).Arg(int32_t(color.green)).Arg(int32_t(color.blue)));
    filter->Color.Load(FilterColor::FromSrgb(color));
    return filter;
}

std::unique_ptr<Gobo> FrameRequest::AskGobo(WindowHandle owner, Project& project) {
    auto picture = PictureRequest::Run(owner, Translate(u"SimulatorView"_s, u"AddGobo"_s));
    if (!picture) return nullptr;
    auto gobo = std::make_unique<Gobo>(&project);
    gobo->Name.Load(picture->name);
    // Lamps stretch it over the whole beam, and take no notice of transparency.
    gobo->Image.Load(ImageStoredImage::Create(Imaging::FitIntoSquare(*picture->image, 1024), project.GetImageStore()));
    return gobo;
}

} // namespace UI::Dialogs
