/*
 * Lets the user set how channels, circuits or units are numbered in sequence. The three Run
 * functions at the end differ only in the Kind they pass, which picks texts, limits and the
 * project's fields for one common dialog. The list's properties are built on the project's own, so
 * OnConfirm copies no values and merely reports the confirmation through a reference to the
 * caller.
 */
#include "UI/Dialogs/SequentialDialogs.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/Cells/UIProperty.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Controls::PropertyList;
using Model::Base::DocumentProperty;
using Model::Base::Project;
using Support::Int32UIProperty;
using Support::StringUIProperty;
using Types::String;

namespace {

struct Kind {
    const char16_t* section;
    const char16_t* confirm;
    // Pointers to members, so that one dialog can work on different fields of whichever project it
    // is given.
    Project::Sequence Project::*sequence;
    int32_t maximumStart, maximumGap;
    // Null for plain numbers.
    DocumentProperty<String> Project::*prefix = nullptr;
    // Must be set whenever prefix is, since the code tests prefix alone before it uses both.
    DocumentProperty<String> Project::*postfix = nullptr;
};

class SequentialDialog final : public ModalDialog {
  public:
    SequentialDialog(const Kind& kind, Project& project, bool& confirmed)
        : kind_(kind)
        , project_(project)
        , confirmed_(confirmed) {}

    static bool Run(Windows::WindowHandle owner, Project& project, const Kind& kind) {
        // Lives here because ShowModal takes over the dialog, which could not be asked afterwards.
        // It stays false unless OnConfirm runs.
        bool confirmed = false;
        String title = Translate(String::FromLiteral(kind.section), u"Title"_s);
        ShowModal(std::make_unique<SequentialDialog>(kind, project, confirmed), owner, title, CentreOnCursor, 180,
                  kind.prefix ? 220 : 200);
        return confirmed;
    }

  private:
    void OnBuild() override {
        constexpr Phrases name{u"Common"};
        PropertyList* list = PropertyList::Create(*this);
        list->AddHeading(name(u"Alternatives"));
        if (kind_.prefix) {
            list->AddProperty(std::make_unique<StringUIProperty>(name(u"Prefix"), project_.*kind_.prefix));
            list->AddProperty(std::make_unique<StringUIProperty>(name(u"Postfix"), project_.*kind_.postfix));
        }
        Project::Sequence& sequence = project_.*kind_.sequence;
        // The limits depend on the kind: a channel starts at 0 to 65535 with a gap of 0 to 510,
        // circuits and units go up to 1000000 in both. The overlap has the same range for each
        // kind.
        list->AddProperty(std::make_unique<Int32UIProperty>(name(u"Start"), sequence.Start, 0, kind_.maximumStart));
        list->AddProperty(std::make_unique<Int32UIProperty>(name(u"Overlap"), sequence.Overlap, 0, 1000000));
        list->AddProperty(std::make_unique<Int32UIProperty>(name(u"Gap"), sequence.Gap, 0, kind_.maximumGap));
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        // Reset has a number of its own and arrives in OnOwnCommand, which can ignore the number
        // as long as this is the only such button.
        AddButtons({{Translate(String::FromLiteral(kind_.section), String::FromLiteral(kind_.confirm)), Confirm},
                    {name(u"Reset"), FirstOwn + 1},
                    {name(u"Cancel"), Cancel}});
        list->SetFocus();
    }

    // The assignment's value is also the result, so one expression records the confirmation and
    // lets the dialog close.
    bool OnConfirm() override { return confirmed_ = true; }

    /// Reset.
    void OnOwnCommand(uint16_t) override {
        // One lock around all the changes keeps them in a single transaction.
        Model::Base::Document::WriteTransactionLock lock(&project_);
        if (kind_.prefix) {
            (project_.*kind_.prefix).Set(String::Empty());
            (project_.*kind_.postfix).Set(String::Empty());
        }
        Project::Sequence& sequence = project_.*kind_.sequence;
        // Back to start 1, overlap 1 and gap 0, which lie within the limits of every kind.
        sequence.Start.Set(1);
        sequence.Overlap.Set(1);
        sequence.Gap.Set(0);
    }

    // Refers to the temporary that the Run functions below build in their call. It lives until
    // that full expression ends, which is after the modal dialog has closed.
    const Kind& kind_;
    Project& project_;
    bool& confirmed_;
};

} // namespace

bool SequentialChannelDialog::Run(Windows::WindowHandle owner, Project& project) {
    // Without prefix and postfix both pointers stay null, so those two rows are left out and the
    // window is 200 high instead of 220.
    return SequentialDialog::Run(owner, project,
                                 {u"SequentialChannel", u"Channel", &Project::SequentialChannel, 65535, 510});
}

bool SequentialCircuitDialog::Run(Windows::WindowHandle owner, Project& project) {
    return SequentialDialog::Run(owner, project,
                                 {u"SequentialCircuit", u"Circuit", &Project::SequentialCircuit, 1000000, 1000000,
                                  &Project::SequentialCircuitPrefix, &Project::SequentialCircuitPostfix});
}

bool SequentialUnitDialog::Run(Windows::WindowHandle owner, Project& project) {
    return SequentialDialog::Run(owner, project,
                                 {u"SequentialUnit", u"Unit", &Project::SequentialUnit, 1000000, 1000000,
                                  &Project::SequentialUnitPrefix, &Project::SequentialUnitPostfix});
}

} // namespace UI::Dialogs
