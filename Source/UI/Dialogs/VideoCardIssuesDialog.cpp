/*
 * Shows a notice with a picture on the left, a heading, the cause and some advice on the right,
 * and a single button to go on. Run passes the details to a local dialog, which puts its texts
 * together in OnBuild and reports nothing back.
 */
#include "UI/Dialogs/VideoCardIssuesDialog.h"

#include "Core/Constants.h"
#include "Core/Translation.h"
#include "Core/Windows/Controls/Static.h"
#include "UI/Dialogs/EmbeddedPicture.h"
#include "UI/Dialogs/ModalDialog.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Orientation;
using Core::Windows::Vector2i;
using Core::Windows::Controls::Static;
using Types::String;

namespace {

class Dialog final : public ModalDialog {
  public:
    Dialog(const String& details, bool whileRendering)
        : details_(details)
        , whileRendering_(whileRendering) {}

  private:
    static constexpr Phrases GetPhrase{u"VideoCardIssuesDialog"};

    void OnBuild() override {
        BoxLayout* content = layout_.AddBoxLayout(Orientation::Horizontal);
        content->SetSpacing(12);
        BoxLayout* left = content->AddBoxLayout(Orientation::Vertical);
        left->SetWeights({0, 0});
        AddEmbeddedPicture(*this, *left, "Images/CrashReporter.png", 1);
        left->AddSpace({}, {1, 1});
        BoxLayout* texts = content->AddBoxLayout(Orientation::Vertical);

        Static* heading = Static::Create(*this, GetPhrase(u"Heading"));
        heading->SetTextColor(Types::Color(0, 51, 153));
        heading->SetFontScale(1.33f);
        texts->AddWindow(*heading, heading->GetPreferredSize());
        // Empty details appear as a dash, so that the sentence has no gap.
        const String cause = GetPhrase(u"Details").Arg(details_.IsEmpty() ? u"-"_s : details_);
        // During rendering the finished sentence about the cause becomes the argument of a second
        // phrase.
        Static* details = Static::Create(*this, whileRendering_ ? GetPhrase(u"WhileRendering").Arg(cause) : cause);
        texts->AddWindow(*details, details->GetPreferredSize());
        Static* advice = Static::Create(*this, GetPhrase(u"Advice"));
        advice->SetWrapped(); // over two lines
        // The width is cut to a little over half and the height doubled: 400 by 16 becomes 220 by
        // 32. Two lines of 220 hold 440, which leaves some room for a break between words.
        Vector2i line = advice->GetPreferredSize();
        texts->AddWindow(*advice, {line.x * 55 / 100, line.y * 2});
        AddButtons({{Translate(u"Common"_s, u"Continue"_s), Confirm}});
    }
    // The only button confirms, so there is nothing to cancel.
    bool HasCancel() const override { return false; }

    const String details_;
    const bool whileRendering_;
};

} // namespace

void VideoCardIssuesDialog::Run(Windows::WindowHandle owner, const String& details, bool whileRendering) {
    ModalDialog::ShowModal(std::make_unique<Dialog>(details, whileRendering), owner,
                           String::FromLiteral(Constants::ProductName),
                           ModalDialog::TopMost | ModalDialog::CentreOnParent | ModalDialog::DirectPainting, 0, 0);
}

} // namespace UI::Dialogs
