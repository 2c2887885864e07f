/*
 * Offers two dialogs on properties of a project: its texts with the logo, and its rendering
 * settings. The cells are made from the document's properties themselves and work on them
 * directly, so Close merely ends the dialog. Both dialogs keep a reference to what they edit,
 * which must stay alive until ShowModal returns.
 */
#include "UI/Dialogs/ProjectSettingsDialogs.h"

#include "Core/Translation.h"
#include "Core/Types/Expression.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Dialogs/PictureRequest.h"
#include "UI/Support/Cells/UIProperty.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Controls::PropertyList;
using Model::Base::DocumentProperty;
using Model::Base::ImageStoredImage;
using Model::Base::Project;
using Model::Base::RenderingSettings;
using Support::ExpressionUIProperty;
using Types::Expression;
using Types::String;

namespace {

constexpr Phrases GetCommonText{u"Common"};

// The texts have a cell each. The logo has none, and is set and removed by two buttons, whose
// state shows whether there is one.
class InformationDialog final : public ModalDialog {
  public:
    explicit InformationDialog(Project& project)
        : project_(project) {}

    static constexpr Phrases GetText{u"ProjectInformationDialog"};

  private:
    // Starts at FirstOwn to stay clear of Confirm and Cancel, so that both commands reach
    // OnOwnCommand.
    enum Own : uint16_t { ChooseLogo = FirstOwn, RemoveLogo };

    void OnBuild() override {
        PropertyList* list = PropertyList::Create(*this);
        // Takes the property by reference, since the cell has to work on the project's own text
        // and not on a copy.
        auto add = [&](const String& name, DocumentProperty<String>& text) {
            list->AddProperty(std::make_unique<Support::StringUIProperty>(name, text));
        };
        list->AddHeading(GetText(u"Project"));
        add(GetCommonText(u"Name"), project_.ProjectName);
        add(GetText(u"ProjectLocation"), project_.ProjectLocation);
        add(GetText(u"ProjectDate"), project_.ProjectDate);
        add(GetText(u"ClientName"), project_.ClientName);
        list->AddHeading(GetText(u"Drawing"));
        add(GetText(u"DrawingAuthor"), project_.DrawingAuthor);
        add(GetText(u"DrawingVersion"), project_.DrawingVersion);
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        AddButtons({{GetText(u"ChooseLogo"), ChooseLogo},
                    {GetText(u"RemoveLogo"), RemoveLogo},
                    {GetCommonText(u"Close"), Confirm}});
        // Without a logo there is nothing to remove. This has to follow AddButtons, because
        // EnableButton searches the buttons made there.
        EnableButton(RemoveLogo, bool(project_.DrawingLogo.Get()));
        list->SetFocus();
    }

    // Whatever isn't RemoveLogo counts as ChooseLogo, so another button of the dialog's own would
    // need a branch here.
    void OnOwnCommand(uint16_t command) override {
        if (command == RemoveLogo) {
            project_.DrawingLogo.Set(nullptr);
        } else {
            LoadLogo();
        }
        // Reads the property again instead of relying on the command: if the user cancels the
        // picture request, the former logo is still there, or still none.
        EnableButton(RemoveLogo, bool(project_.DrawingLogo.Get()));
    }

    void LoadLogo() {
        // Without a picture the logo stays as it is. PictureRequest has already reported a file
        // that can't be read.
        if (auto logo = PictureRequest::Run(*this, GetText(u"Title"))) {
            // The property takes an image made with the project's image store, not the loaded one
            // itself.
            project_.DrawingLogo.Set(ImageStoredImage::Create(logo->image, project_.GetImageStore()));
        }
    }

    Project& project_;
};

// Works on the settings object that Run takes from the project, with a cell for each value.
class RenderingDialog final : public ModalDialog {
  public:
    explicit RenderingDialog(RenderingSettings& settings)
        : settings_(settings) {}

    static constexpr Phrases GetText{u"RenderingSettings"};

  private:
    void OnBuild() override {
        PropertyList* list = PropertyList::Create(*this);
        list->AddHeading(GetText(u"Quality"));
        list->AddProperty(MakeQuality());
        list->AddProperty(std::make_unique<Support::CheckBoxUIProperty>(GetText(u"QualityInformation"),
                                                                        settings_.QualityInformation));
        // A plain number from 0 to 10, written to TimeFactor.
        list->AddProperty(std::make_unique<ExpressionUIProperty>(GetText(u"SmokeSpeed"), settings_.TimeFactor,
                                                                 Expression::Number, 0.0f, 10.0f));
        list->AddHeading(GetText(u"HeatMap"));
        // Both bounds are illuminances from 0 to 1,000,000. Each is entered by itself, without
        // regard to the other.
        auto addBound = [&](const char16_t* name, DocumentProperty<float>& bound) {
            list->AddProperty(std::make_unique<ExpressionUIProperty>(GetText(name), bound, Expression::Illuminance,
                                                                     0.0f, 1000000.0f));
        };
        addBound(u"HeatMapFrom", settings_.HeatMapBoundA);
        addBound(u"HeatMapTo", settings_.HeatMapBoundB);
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        AddButtons({{GetCommonText(u"Close"), Confirm}});
        list->SetFocus();
    }

    // Pairs the qualities with their phrases. Whether AutomaticSimple is among them is decided
    // when the dialog is built: a project that has it needs an entry for its present value. After
    // a change to another quality the entry remains until the dialog closes, and is missing the
    // next time.
    std::unique_ptr<Types::Property> MakeQuality() {
        using enum RenderingSettings::Qualities;
        auto quality = std::make_unique<Support::AlternativesUIProperty<RenderingSettings::Qualities>>(
            GetText(u"Quality"), settings_.Quality);
        quality->AddAlternative(GetText(u"QualityAutomaticQuality"), AutomaticQuality);
        quality->AddAlternative(GetText(u"QualityAutomaticBalanced"), AutomaticBalanced);
        quality->AddAlternative(GetText(u"QualityAutomaticPerformance"), AutomaticPerformance);
        // Only for projects that have it.
        if (settings_.Quality == AutomaticSimple) quality->AddAlternative(u"Automatic, simple"_s, AutomaticSimple);
        quality->AddAlternative(GetCommonText(u"Ultra"), Ultra);
        quality->AddAlternative(GetCommonText(u"High"), High);
        quality->AddAlternative(GetCommonText(u"Medium"), Medium);
        quality->AddAlternative(GetCommonText(u"Low"), Low);
        quality->AddAlternative(GetCommonText(u"Minimal"), Minimal);
        return quality;
    }

    RenderingSettings& settings_;
};

} // namespace

void ProjectInformationDialog::Run(Windows::WindowHandle owner, Project& project) {
    Windows::Window::ShowModal(std::make_unique<InformationDialog>(project), owner,
                               InformationDialog::GetText(u"Title"), Windows::Window::CentreOnParent, 420, 260);
}

void RenderingSettingsDialog::Run(Windows::WindowHandle owner, Project& project) {
    // The settings are dereferenced without a check, so the project must have some.
    Windows::Window::ShowModal(std::make_unique<RenderingDialog>(*project.RenderingSettings.Get()), owner,
                               RenderingDialog::GetText(u"Title"), Windows::Window::CentreOnParent, 420, 240);
}

} // namespace UI::Dialogs
