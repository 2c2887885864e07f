/*
 * Offers the cue recorders that the CommunicationManager lists and passes the user's choice back
 * to it. ShowMenu builds a menu of record and clear commands, then clears, records at once or, for
 * a recorder with options, goes on to Run. Run opens a modal dialog that shows one property per
 * option and, on confirmation, sends their texts under the options' names. Properties and options
 * are matched by index alone, so their order must stay the same.
 */
#include "UI/Dialogs/RecordCueDialog.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/Menu.h"
#include "UI/Dialogs/ModalDialog.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using Communication::Base::CommunicationManager;
using Communication::Base::CueRecorder;
using Core::Windows::UserAction;
using Core::Windows::WindowHandle;
using Types::AlternativesProperty;
using Types::Property;
using Types::String;

namespace {

class Dialog final : public ModalDialog, PropertyListHandler {
  public:
    explicit Dialog(const CueRecorder::Entry& recorder)
        : recorder_(recorder) {}

  private:
    void OnBuild() override {
        PropertyList* list = PropertyList::Create(*this, this);
        list->AddHeading(Translate(u"RecordCueDialog"_s, u"Options"_s));
        // An option without alternatives takes free text, the others a choice. Alternatives are
        // numbered from 0 in their order, so three of them get 0, 1 and 2, and the initial 0
        // stands for the first.
        for (const CueRecorder::RecordingOption& option : recorder_.options) {
            std::unique_ptr<Property> property;
            if (option.alternatives.empty()) {
                property = std::make_unique<Types::StringProperty>(option.name, String::Empty());
            } else {
                auto choice = std::make_unique<AlternativesProperty>(option.name, 0);
                int32_t number = 0;
                for (const String& alternative : option.alternatives) choice->AddAlternative(alternative, number++);
                property = std::move(choice);
            }
            // The plain pointer must be taken before the move, which leaves property null. One
            // entry per option keeps properties_[i] paired with options[i].
            properties_.push_back(property.get());
            list->AddProperty(std::move(property));
        }
        layout_.AddWindow(*list, {}, {1, 3});
        description_ = TextWindow::Create(*this, TextWindow::ClientEdge | TextWindow::ReadOnly);
        if (!recorder_.options.empty()) description_->SetText(recorder_.options[0].description);
        layout_.AddWindow(*description_, {}, {1, 1});
        AddButtons({{Translate(u"Common"_s, u"Record"_s), Confirm}, {Translate(u"Common"_s, u"Cancel"_s), Cancel}});
        list->SetFocus();
    }

    void SelectionChanged(PropertyList*, Property* property) override {
        // The list exists before the description window, so a selection reported during OnBuild
        // would find a null pointer here.
        if (!description_) return;
        // The position found is also the option's index: the third property gives 2 and so
        // options[2]. A property that is not in the vector, or null, empties the description.
        auto found = std::ranges::find(properties_, property);
        description_->SetText(
            found == properties_.end() ? String() : recorder_.options[size_t(found - properties_.begin())].description);
    }

    bool OnConfirm() override {
        std::vector<CueRecorder::RecordingValue> values;
        for (size_t i = 0; i < properties_.size(); ++i) {
            values.push_back({recorder_.options[i].name, properties_[i]->GetText()});
        }
        // Without a manager nothing is sent, yet the dialog still closes.
        if (CommunicationManager* manager = CommunicationManager::GetCurrent()) {
            manager->CallCueRecorder(recorder_.identifier, values);
        }
        return true;
    }

    // Only a reference, so the entry must live until the dialog is closed. ShowMenu's entry stays
    // in its local vector while Run is busy.
    const CueRecorder::Entry& recorder_;
    std::vector<Property*> properties_; // the list's, in the order of the options
    TextWindow* description_ = nullptr;
};

} // namespace

void RecordCueDialog::Run(WindowHandle owner, const CueRecorder::Entry& recorder) {
    ModalDialog::ShowModal(std::make_unique<Dialog>(recorder), owner,
                           Translate(u"RecordCueDialog"_s, u"Title"_s).Arg(recorder.name), ModalDialog::CentreOnCursor,
                           290, 280);
}

void RecordCueDialog::ShowMenu(WindowHandle owner) {
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    std::vector<CueRecorder::Entry> recorders;
    if (manager) recorders = manager->ListCueRecorders();

    // Owns the action that the menu knows by plain pointer. The recorder points into the vector
    // above, which must not change once items exist.
    struct Item {
        std::unique_ptr<UserAction> action;
        const CueRecorder::Entry* recorder;
        bool clears;
    };
    std::vector<Item> items;
    auto add = [&](const char16_t* phrase, const String& name, const CueRecorder::Entry* recorder, bool clears,
                   bool enabled) {
        String text = Translate(u"SimulatorView"_s, String::FromLiteral(phrase)).Arg(name);
        items.push_back({std::make_unique<UserAction>(text, enabled), recorder, clears});
    };
    for (const CueRecorder::Entry& recorder : recorders) {
        // The two dots mark a record command that opens the dialog first. Clearing asks for
        // nothing, so its item uses the plain name.
        String name = recorder.options.empty() ? recorder.name : recorder.name + u"..";
        if (recorder.canRecord) add(u"RecordIn", name, &recorder, false, true);
        if (recorder.canClear) add(u"ClearIn", recorder.name, &recorder, true, recorder.clearEnabled);
    }
    // Keeps the menu from being empty. The null recorder makes the loop below skip this item.
    if (items.empty()) add(u"NoCueRecorder", String(), nullptr, false, false);

    Windows::Menu menu;
    for (const Item& item : items) menu.AddAction(item.action.get());
    const UserAction* chosen = menu.Show(owner);
    for (const Item& item : items) {
        if (item.action.get() != chosen || !item.recorder) continue;
        // The manager cannot be null here, as an item with a recorder comes from its list.
        // Clearing is tested first, otherwise clearing a recorder with options would open the
        // dialog.
        if (item.clears) return manager->ClearCueRecorder(item.recorder->identifier);
        if (item.recorder->options.empty()) return manager->CallCueRecorder(item.recorder->identifier, {});
        return Run(owner, *item.recorder);
    }
}

} // namespace UI::Dialogs
