/*
 * Asks how to patch, what to do when a universe overflows, and whether to go on while fixtures
 * lack an address. The two dialogs write their results through references to locals of the static
 * Run methods, which read them once ShowModal has returned. PatchRequest sees to it that there is
 * a universe and then runs the operation with a prompt handler. LightWithoutAddressRequest goes
 * through PatchRequest repeatedly, until nothing new is left out or the user decides.
 */
#include "UI/Dialogs/PatchDialogs.h"

#include "Core/Translation.h"
#include "Core/Types/StringFormat.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Dialogs/SingleStep.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Support/Cells/PatchUIProperty.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using Model::Base::DmxUniverse;
using Model::Base::Project;
using Model::Operations::PatchOperation;
using Types::Property;
using Types::String;
using Overflow = PatchOverflowDialog::Overflow;

constexpr Phrases GetPhrase{u"Patch"};
constexpr Phrases GetCommon{u"Common"};

namespace {

// Edits the project's patch settings in place. The cells report to this object as their handler,
// which then refreshes the number of channels required and the state of the Patch button.
class ParameterDialog final : public ModalDialog, Types::PropertyHandler {
  public:
    ParameterDialog(const PatchOperation& operation, bool& confirmed)
        : operation_(operation)
        , project_(operation.GetProject())
        , confirmed_(confirmed) {
        channelsRequired_.SetReadOnly(true);
    }

  private:
    void OnBuild() override {
        PropertyList* list = PropertyList::Create(*this);
        list->AddHeading(GetCommon(u"Alternatives"));
        list->AddProperty(startAddress_);
        list->AddProperty(fixturesPerChannel_);
        list->AddProperty(channelOffset_);
        list->AddHeading(GetCommon(u"Results"));
        list->AddProperty(channelsRequired_);
        // Makes room for an address with three digits after the name of each universe. This comes
        // before the preferred size is asked for, so that the size can take it into account.
        for (const DmxUniverse* universe : project_.DmxUniverses) list->ReserveValue(universe->Name + u".512");
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        AddButtons(
            {{GetPhrase(u"Patch"), Confirm}, {GetCommon(u"Reset"), FirstOwn + 1}, {GetCommon(u"Cancel"), Cancel}});
        // Brings the button and the result into line with the project before anything is changed.
        // It must follow AddButtons, since EnableButton finds only buttons that exist.
        OnPropertyChanged(nullptr);
        list->SetFocus();
    }

    // Which property changed doesn't matter, as both results are worked out anew. That also allows
    // the call with null from OnBuild.
    void OnPropertyChanged(Property*) override {
        EnableButton(Confirm, bool(project_.PatchStartAddress.Universe));
        channelsRequired_.SetValue(int32_t(operation_.GetChannelsRequired()));
    }

    // Assigns and returns the same value: without a universe to start in, the caller's flag stays
    // false and the dialog stays open.
    bool OnConfirm() override { return confirmed_ = bool(project_.PatchStartAddress.Universe); }

    /// Reset.
    void OnOwnCommand(uint16_t) override {
        project_.PatchFixtureOverlap.Assign(1);
        project_.PatchChannelGap.Assign(0);
    }

    const PatchOperation& operation_;
    Project& project_;
    bool& confirmed_;
    // The initialisers of these cells use operation_ and project_, so they must stay declared
    // after them: members are initialised in the order of their declaration.
    Support::UniversePatchUIProperty startAddress_{GetPhrase(u"StartAddress"), project_.PatchStartAddress, this};
    Support::Int32UIProperty fixturesPerChannel_{GetPhrase(u"FixtureOverlap"), project_.PatchFixtureOverlap, 0, 0,
                                                 this};
    Support::Int32UIProperty channelOffset_{GetPhrase(u"ChannelOffset"), project_.PatchChannelGap, 0, 510, this};
    Types::IntProperty channelsRequired_{GetPhrase(u"ChannelsRequired"), int32_t(operation_.GetChannelsRequired()), 0,
                                         0};
};

// Offers the ways to go on when the current universe is full. The caller sets the answer to Abort
// beforehand and Cancel writes nothing, so leaving the dialog without another choice aborts.
class OverflowDialog final : public ModalDialog {
  public:
    OverflowDialog(const DmxUniverse& current, const DmxUniverse* next, Overflow& answer)
        : current_(current)
        , next_(next)
        , answer_(answer) {}

  private:
    // Counted from FirstOwn, so that ModalDialog passes them on to OnOwnCommand.
    static constexpr uint16_t UntilComplete = FirstOwn + 1, Stop = FirstOwn + 2;

    void OnBuild() override {
        String message =
            next_ ? Core::Types::FillIn(GetPhrase(u"OverflowWithContinue"), {current_.Name.Get(), next_->Name.Get()})
                  : GetPhrase(u"OverflowWithoutContinue").Arg(current_.Name.Get());
        Static* label = Static::Create(*this, message);
        label->SetWrapped(); // over about three lines
        Windows::Vector2i line = label->GetPreferredSize();
        // Takes the preferred size as that of the text in one line, and gives it half the width
        // and three times the height. A text of 600 by 15 gets 300 by 45: two lines would hold it
        // exactly, and the third is for what is lost where lines break between words.
        layout_.AddWindow(*label, {line.x / 2, line.y * 3}, {1, 1});
        AddButtons({{GetCommon(u"Continue"), Confirm},
                    {GetPhrase(u"ContinueUntilComplete"), UntilComplete},
                    {GetCommon(u"Stop"), Stop},
                    {GetCommon(u"Abort"), Cancel}});
        // Only this button needs a next universe; the other three can be used without one.
        EnableButton(Confirm, next_ != nullptr);
    }

    // Refuses without a next universe, which keeps the dialog open and the answer as it was.
    bool OnConfirm() override {
        if (next_) answer_ = Overflow::Continue;
        return next_ != nullptr;
    }
    void OnOwnCommand(uint16_t command) override {
        // ModalDialog ends the dialog by itself only for Confirm and Cancel, so these two commands
        // must end it here.
        answer_ = command == Stop ? Overflow::Stop : Overflow::ContinueUntilComplete;
        EndModal();
    }

    const DmxUniverse& current_;
    const DmxUniverse* next_;
    Overflow& answer_;
};

} // namespace

bool PatchDialog::Run(Windows::WindowHandle owner, const PatchOperation& operation) {
    bool confirmed = false;
    Windows::Window::ShowModal(std::make_unique<ParameterDialog>(operation, confirmed), owner, GetPhrase(u"Title"),
                               Windows::Window::CentreOnParent, 220, 220);
    return confirmed;
}

Overflow PatchOverflowDialog::Run(Windows::WindowHandle owner, const DmxUniverse& current, const DmxUniverse* next) {
    Overflow answer = Overflow::Abort;
    Windows::Window::ShowModal(std::make_unique<OverflowDialog>(current, next, answer), owner, GetPhrase(u"Title"),
                               Windows::Window::CentreOnCursor, 220, 100);
    return answer;
}

void PatchRequest::Run(Windows::WindowHandle owner, Project& project,
                       std::vector<Model::Base::UniversePatchable*> devices) {
    if (project.DmxUniverses.IsEmpty()) AddUniversesDialog::AddTo(project, owner);
    // Still empty when the user has added none, and then there is nothing to patch into.
    if (project.DmxUniverses.IsEmpty()) return;
    SingleStep step(project);
    PromptHandlers::PatchPromptHandler prompt(owner);
    PatchOperation operation(project, std::move(devices));
    // Kept for after the run: the step is cancelled only if the start had been proposed with true
    // as the result and the run then fails. A failed run without that keeps the step.
    const bool hasAddedUniverses = operation.ProposeStart();
    if (!operation.Run(prompt) && hasAddedUniverses) step.Cancel();
}

bool LightWithoutAddressRequest::Run(Windows::WindowHandle owner, Project& project, Purpose purpose,
                                     std::set<Types::Uuid>* leftOut) {
    using Windows::Dialogs::MessageBox;
    const bool isSaving = purpose == Purpose::Save;
    for (;;) {
        std::vector<Model::Base::Fixture*> lamps;
        {
            // The lock covers the search alone. It must be gone before the message box and the
            // patching below, which wait for the user and may change the project.
            Model::Base::Document::ReadTransactionLock lock(&project);
            using Model::Base::Fixture;
            lamps =
                PatchOperation::FindFixtures(project, isSaving ? &Fixture::ForgetsLook : &Fixture::IsLeftOutOfLooks);
        }
        // Identifiers rather than pointers, since the caller keeps leftOut beyond this call.
        std::set<Types::Uuid> left;
        for (const Model::Base::Fixture* lamp : lamps) left.insert(lamp->GetIdentifier());
        // Who has an address by now is asked about when he loses it again.
        if (leftOut) std::erase_if(*leftOut, [&](const Types::Uuid& lamp) { return !left.contains(lamp); });
        // After the erasing above, leftOut holds nothing that isn't in left, so equal sizes mean
        // equal sets. If A and B were accepted and B has an address by now, leftOut shrinks to A;
        // if C lacks one as well, 2 against 1 asks again. Without leftOut only an empty set
        // passes.
        if (left.size() == (leftOut ? leftOut->size() : 0)) return true;
        // Counts every lamp concerned, also those that were accepted earlier.
        const String text = GetPhrase(isSaving ? u"NotSaved" : u"NotRecorded").Arg(int32_t(lamps.size()));
        const int32_t answer = MessageBox::Show(
            owner, GetPhrase(u"LitWithoutAddress"), text, MessageBox::Icon::Warning,
            {GetPhrase(u"Patch"), GetPhrase(isSaving ? u"SaveWithout" : u"RecordWithout"), GetCommon(u"Cancel")});
        // The answer is the place of the button: 0 patches and looks again, 1 goes on without the
        // lamps, and anything else cancels. Only going on is remembered in leftOut.
        if (answer != 0) {
            if (answer == 1 && leftOut) *leftOut = left;
            return answer == 1;
        }
        std::vector<PatchOperation::UniversePatchable*> devices;
        for (const Model::Base::Fixture* lamp : lamps) {
            for (Model::Base::FixtureController* controller : lamp->Controllers) {
                // Controllers that already have a universe keep their address.
                if (!controller->Patch.Universe) devices.push_back(controller);
            }
        }
        PatchRequest::Run(owner, project, std::move(devices));
    }
}

} // namespace UI::Dialogs
