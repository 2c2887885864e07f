/*
 * Lists the program's settings and writes each edit straight into the configuration, so Close has
 * nothing left to hand over. Setting and ChoiceSetting wrap the configuration's own properties
 * under a translated name and pass values through by reference, which is why the configuration
 * must outlive the dialog. OnBuild makes these wrappers and gives them to the property list.
 */
#include "UI/Dialogs/OptionsDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/Configuration.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Controls::PropertyList;
using Support::Configuration;
using Types::Property;
using Types::String;

namespace {

// The names of settings serve as keys here, so renaming a setting also changes which phrase is
// looked up.
String GetPhrase(const String& phrase) {
    return Translate(u"OptionsWindow"_s, phrase);
}

/// A setting under the name that users know it by.
class Setting : public Property {
  public:
    explicit Setting(Property& setting)
        : Property(GetPhrase(setting.GetName()))
        , setting_(setting) {}

    String GetText() const override { return setting_.GetText(); }
    String GetDisplayText() const override { return setting_.GetDisplayText(); }
    Editors GetEditor() const override { return setting_.GetEditor(); }
    int32_t GetUnitKind() const override { return setting_.GetUnitKind(); }
    Types::Color GetColor() const override { return setting_.GetColor(); }
    void SetColor(Types::Color color) override { setting_.SetColor(color); }

  protected:
    // Whether the text is accepted is up to the wrapped setting, whose answer is passed on.
    bool TakeText(const String& text) override { return setting_.EnterText(text); }

  private:
    Property& setting_;
};

/// A number that stands for something.
class ChoiceSetting final : public Property {
  public:
    /// Without labels it is a switch.
    ChoiceSetting(Types::IntProperty& setting, std::initializer_list<const char16_t*> labels)
        : Property(GetPhrase(setting.GetName()))
        , setting_(setting) {
        for (const char16_t* label : labels) {
            // The number of a label is its place, taken before it is added: for Measurements,
            // OfTheLocale is 0, Metric 1 and Imperial 2. The labels must therefore stand in the
            // order of the values that the setting stores.
            choices_.push_back({GetPhrase(String::FromLiteral(label)), int32_t(choices_.size())});
        }
    }

    // The value is used as the index, so with three labels it must lie between 0 and 2. A switch
    // has no labels and returns before that.
    String GetText() const override { return choices_.empty() ? String() : choices_[size_t(GetChoice())].label; }
    Editors GetEditor() const override { return choices_.empty() ? Editors::Switch : Editors::Choice; }
    std::vector<Choice> GetChoices() const override { return choices_; }
    int32_t GetChoice() const override { return setting_.GetValue(); }
    void Choose(int32_t value) override { setting_.SetValue(value); }

  private:
    Types::IntProperty& setting_;
    std::vector<Choice> choices_;
};

class Dialog final : public ModalDialog {
  public:
    explicit Dialog(Configuration& configuration)
        : configuration_(configuration) {}

  private:
    void OnBuild() override {
        Configuration& c = configuration_;
        PropertyList* list = PropertyList::Create(*this);
        auto addSwitch = [&](Types::IntProperty& setting) {
            list->AddProperty(std::make_unique<ChoiceSetting>(setting, std::initializer_list<const char16_t*>()));
        };
        auto addAll = [&](std::initializer_list<Property*> settings) {
            for (Property* setting : settings) list->AddProperty(std::make_unique<Setting>(*setting));
        };
        list->AddHeading(GetPhrase(u"General"_s));
        list->AddProperty(std::make_unique<ChoiceSetting>(
            c.Measurements, std::initializer_list<const char16_t*>{u"OfTheLocale", u"Metric", u"Imperial"}));
        addAll({&c.SoftwareRenderingPatience});
        list->AddHeading(GetPhrase(u"Navigation"_s));
        // The braced list needs one pointer type, so a setting of another type can't join this
        // loop.
        for (auto* setting : {&c.InvertZoom, &c.ZoomToCursor, &c.FreeFlightNavigation, &c.SlidingEdges}) {
            addSwitch(*setting);
        }
        addAll({&c.RotationSnapAngle, &c.RotationAnchorAngle, &c.RotationAnchorLength});
        list->AddHeading(GetPhrase(u"Colors"_s));
        addAll({&c.SelectionColor, &c.HighlightColor, &c.LabelColor, &c.NavigatorColor, &c.DrawingInformationColor});
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        // Close carries the Confirm command, and the inherited OnConfirm agrees, so it ends the
        // dialog.
        AddButtons({{Translate(u"Common"_s, u"Close"_s), Confirm}});
        list->SetFocus();
    }

    Configuration& configuration_;
};

} // namespace

void OptionsDialog::Run(Windows::WindowHandle owner, Configuration& configuration) {
    Windows::Window::ShowModal(std::make_unique<Dialog>(configuration), owner, GetPhrase(u"Title"_s),
                               Windows::Window::CentreOnParent, 420, 420);
}

} // namespace UI::Dialogs
