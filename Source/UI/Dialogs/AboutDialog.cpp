/*
 * Shows an HTML page from the program's resources in a modal dialog, beside a picture. Run fills
 * in the product's name and version and the graphics device's description and version, then hands
 * the page to the dialog, which keeps it as a member and shows it in a browser control when it is
 * built.
 */
#include "UI/Dialogs/AboutDialog.h"

#include "Core/Constants.h"
#include "Core/Resources.h"
#include "Core/Translation.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "UI/Dialogs/EmbeddedPicture.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Gx/Gpu/Device.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Orientation;
using Core::Windows::Controls::WebBrowser;
using Types::String;

namespace {

class Dialog final : public ModalDialog {
  public:
    explicit Dialog(const String& page)
        : page_(page) {}

  private:
    void OnBuild() override {
        BoxLayout* content = layout_.AddBoxLayout(Orientation::Horizontal);
        content->SetSpacing(20);
        BoxLayout* left = content->AddBoxLayout(Orientation::Vertical);
        // Without weight the picture's column doesn't grow, and the browser, weighted {1, 1},
        // takes the room.
        left->SetWeights({0, 0});
        AddEmbeddedPicture(*this, *left, "Images/Lumivex.png", 0.5f);
        left->AddSpace({}, {1, 1});
        WebBrowser* browser = WebBrowser::Create(*this);
        browser->ShowHtml(page_);
        content->AddWindow(*browser, {}, {1, 1});
        AddButtons({{Translate(u"Common"_s, u"Close"_s), Confirm}});
        browser->SetFocus();
    }
    bool HasCancel() const override { return false; }

    const String page_;
};

} // namespace

void AboutDialog::Run(Windows::WindowHandle owner, const Gx::Gpu::Device& device) {
    String page;
    // Without the resource the page stays empty and the dialog still opens.
    if (const Resources::Entry* entry = Resources::Find("Texts/About.html")) {
        page = String::FromUtf8({reinterpret_cast<const char*>(entry->data), size_t(entry->size)});
        // Arg changes the page in place, so the order of these calls matters.
        page.Arg(String::FromLiteral(Constants::ProductName)).Arg(String::FromLiteral(Constants::VersionText));
        page.Arg(device.GetDescription()).Arg(device.GetVersion());
    }
    ModalDialog::ShowModal(std::make_unique<Dialog>(page), owner, Translate(u"About"_s, u"About"_s),
                           ModalDialog::CentreOnParent, 800, 500);
}

} // namespace UI::Dialogs
