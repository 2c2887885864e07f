/*
 * Asks for a number of universes and the number that names the first, and adds them to a project.
 * AddTo proposes one universe under the next number the operation gives, and runs the operation
 * only if Run returns true. The dialog works on references to the caller's request and to a flag
 * in Run, and writes both only in OnConfirm, so cancelling leaves the request as it was.
 */
#include "UI/Dialogs/AddUniversesDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "UI/Dialogs/ModalDialog.h"

#include <limits>

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Controls::EditBox;
using Core::Windows::Controls::Static;
using Types::String;

namespace {

constexpr int32_t MaximumCount = 8192;

class Dialog final : public ModalDialog, Core::Windows::Controls::EditBoxHandler {
  public:
    Dialog(AddUniversesDialog::Request& request, bool& confirmed)
        : request_(request)
        , confirmed_(confirmed) {}

  private:
    void OnBuild() override {
        Core::Windows::TableLayout* table = layout_.AddTableLayout(2, 2);
        auto add = [&](uint32_t row, const char16_t* phrase, int32_t value) {
            using Core::Windows::LayoutWindowItem;
            Static* label = Static::Create(*this, Translate(u"AddUniversesDialog"_s, String::FromLiteral(phrase)));
            table->AddWindow(*label, label->GetPreferredSize(), {}, 0, row, LayoutWindowItem::CentreVertically);
            EditBox* box = EditBox::CreateInteger(*this, this, EditBox::ClientEdge);
            box->SetInteger(value);
            table->AddWindow(*box, {80, box->GetPreferredSize().y}, {1, 0}, 1, row);
            return box;
        };
        count_ = add(0, u"NumberOfUniverses", request_.count);
        firstName_ = add(1, u"FirstUniverseName", request_.firstName);
        AddButtons({{Translate(u"Common"_s, u"Add"_s), Confirm}, {Translate(u"Common"_s, u"Cancel"_s), Cancel}});
        count_->SetFocus();
    }

    /// Corrects what is out of range, so that the user sees what will be added.
    bool OnEditCommitted(EditBox* box, bool) override {
        // The first name stays low enough that counting on from it can't overflow: it is at most
        // 2147475455, and with 8192 universes the last is then 2147483646.
        int32_t maximum = box == count_ ? MaximumCount : std::numeric_limits<int32_t>::max() - MaximumCount;
        int32_t value = box->GetInteger(), corrected = std::clamp(value, 1, maximum);
        // An empty box is filled even if its value reads as in range, so that the number used is
        // also visible.
        if (corrected != value || box->GetText().IsEmpty()) box->SetInteger(corrected);
        return true;
    }

    bool OnConfirm() override {
        // Corrects both boxes once more, so that the request is in range even if the last edit was
        // not yet committed.
        for (EditBox* box : {count_, firstName_}) OnEditCommitted(box, true);
        request_ = {count_->GetInteger(), firstName_->GetInteger()};
        return confirmed_ = true;
    }

    AddUniversesDialog::Request& request_;
    bool& confirmed_;
    EditBox* count_ = nullptr;
    EditBox* firstName_ = nullptr;
};

} // namespace

bool AddUniversesDialog::Run(Core::Windows::WindowHandle owner, Request& request) {
    bool confirmed = false;
    ModalDialog::ShowModal(std::make_unique<Dialog>(request, confirmed), owner,
                           Translate(u"AddUniversesDialog"_s, u"Title"_s), ModalDialog::CentreOnCursor, 40, 40);
    // Relies on ShowModal returning only once the dialog is closed.
    return confirmed;
}

void AddUniversesDialog::AddTo(Model::Base::Project& project, Core::Windows::WindowHandle owner) {
    using Model::Operations::AddUniversesOperation;
    Request request{.count = 1, .firstName = AddUniversesOperation::GetNextNumber(project)};
    if (Run(owner, request)) AddUniversesOperation::Run(project, request.count, request.firstName);
}

} // namespace UI::Dialogs
