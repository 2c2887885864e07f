/*
 * Asks for a direction and a point, then mirrors the selected objects at a plane through that
 * point. The directions are those of the view, so the camera supplies the axes on confirmation.
 * Update runs after each change and decides which coordinate can be edited and whether the dialog
 * can be confirmed. The last choices are kept in the project and offered again next time.
 */
#include "UI/Dialogs/MirrorDialog.h"

#include "Core/Translation.h"
#include "Core/Types/Expression.h"
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/Selection.h"
#include "UI/Dialogs/ModalDialog.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using Core::Windows::BoxLayout;
using Core::Windows::LayoutWindowItem;
using Core::Windows::TableLayout;
using Types::Expression;
using Types::String;
using Types::Composite::Vector3f;

namespace {

constexpr Phrases GetPhrase{u"Mirror"};

class Dialog final : public ModalDialog, ComboBoxHandler, EditBoxHandler {
  public:
    Dialog(const SelectionView& selection, const Vector3f& point)
        : selection_(selection)
        , point_(point) {}

  private:
    static constexpr uint16_t Duplicate = FirstOwn + 1;
    // Positions in the combo box, so the items must be added in this order.
    static constexpr int32_t Horizontal = 0, Vertical = 1;

    void OnBuild() override {
        layout_.SetSpacing(0);
        TableLayout* table = layout_.AddTableLayout(2, 3);
        auto addLabel = [&](uint32_t row, const String& text) {
            Static* label = Static::Create(*this, text);
            table->AddWindow(*label, label->GetPreferredSize(), {}, 0, row, LayoutWindowItem::CentreVertically);
        };
        auto addText = [&](BoxLayout& row, const String& text) {
            Static* label = Static::Create(*this, text);
            row.AddWindow(*label, label->GetPreferredSize(), {}, LayoutWindowItem::CentreVertically);
        };

        addLabel(0, GetPhrase(u"Direction"));
        BoxLayout& direction = *table->AddBoxLayout(0);
        direction_ = ComboBox::Create(*this, this, false);
        direction_->AddItem(std::make_unique<ComboBoxItem>(Translate(u"Common"_s, u"Horizontal"_s)));
        direction_->AddItem(std::make_unique<ComboBoxItem>(Translate(u"Common"_s, u"Vertical"_s)));
        direction_->SetSelectedIndex(selection_.project.MirrorHorizontal ? Horizontal : Vertical);
        direction.AddWindow(*direction_, {100, direction_->GetPreferredSize().y});
        addText(direction, GetPhrase(u"DirectionInstruction").Arg(selection_.view.GetName()));

        addLabel(1, GetPhrase(u"RelativeTo").Arg(u"X"_s));
        BoxLayout& place = *table->AddBoxLayout(1);
        const float values[] = {point_.x, point_.y, point_.z};
        for (size_t axis = 0; axis < 3; ++axis) {
            if (axis) addText(place, axis == 1 ? u"Y:"_s : u"Z:"_s);
            boxes_[axis] = EditBox::CreateNumeric(*this, this, Expression::SignedLength, EditBox::ClientEdge);
            boxes_[axis]->SetNumber(values[axis]);
            place.AddWindow(*boxes_[axis], {80, boxes_[axis]->GetPreferredSize().y});
        }

        duplicate_ = CheckBox::Create(*this, GetPhrase(u"Duplicate"), Duplicate);
        // Asks the same mask that tells which commands suit the current selection, so the box is
        // offered only where duplicating is possible.
        const bool canDuplicate = Model::Operations::GetSelectionOperationMaskOperation::Run(selection_.project)
                                      .IsEnabled(Model::Operations::SelectionCommand::Duplicate);
        duplicate_->SetEnabled(canDuplicate);
        // Unchecked whenever it is disabled, whatever the project remembers; OnConfirm looks at
        // the check mark alone before it duplicates.
        duplicate_->SetChecked(canDuplicate && selection_.project.MirrorDuplicate);
        table->AddWindow(*duplicate_, duplicate_->GetPreferredSize(), {}, 1, 2);
        AddButtons({{GetPhrase(u"Mirror"), Confirm}, {Translate(u"Common"_s, u"Cancel"_s), Cancel}});
        // Comes last because it uses the combo box, the three edit boxes and the confirming
        // button.
        Update();
        direction_->SetFocus();
    }

    void SelectionChanged(ComboBox*) override { Update(); }
    void OnEditChanged(EditBox*) override { Update(); }

    /// Only the coordinate that moves the plane can be changed.
    void Update() {
        const Model::Base::SimulatorView& view = selection_.view;
        const bool isHorizontal = direction_->GetSelectedIndex() == Horizontal;
        bool isValid = true;
        for (size_t axis = 0; axis < 3; ++axis) {
            // Which coordinate runs sideways and which upwards on the screen. A section view has Z
            // across and Y upwards, a top view X across and Z upwards, and other views X and Y.
            const size_t across = view.IsSectionView() ? 2 : 0, upwards = view.IsTopView() ? 2 : 1;
            // Mirroring horizontally in a top view therefore opens X, and vertically Z. In a view
            // that isn't along an axis all three stay locked, and the point is used as it was
            // given.
            boxes_[axis]->SetEnabled(view.IsAxisAligned() && axis == (isHorizontal ? across : upwards));
            // Locked boxes count as well, since OnConfirm reads all three.
            isValid &= boxes_[axis]->IsValid();
        }
        EnableButton(Confirm, isValid);
    }

    // Evaluates the text as an expression for a length. It relies on Update, which allows the
    // confirmation only while each box is valid, and so doesn't look at the status.
    float GetCoordinate(size_t axis) const {
        int32_t status = Expression::Valid;
        return Expression::Evaluate(boxes_[axis]->GetText(), Expression::SignedLength, status);
    }

    bool OnConfirm() override {
        const Model::Base::Camera& camera = *selection_.view.Camera.Get();
        // From the camera's position towards its target, with length 1.
        const Vector3f direction =
            (camera.GetTargetPoint() - camera.Transformation.Get().GetTranslation()).Normalized();
        const Vector3f up = camera.GetUpVector();
        const Vector3f point{GetCoordinate(0), GetCoordinate(1), GetCoordinate(2)};
        const bool isHorizontal = direction_->GetSelectedIndex() == Horizontal;

        Model::Base::Project& project = selection_.project;
        // Covers the duplication, the mirroring and the remembered choices together.
        Model::Base::Document::WriteTransactionLock lock(&project);
        // Has to run before the mirroring, which then works on the selection that the duplication
        // leaves.
        if (duplicate_->IsChecked()) Model::Base::Selection::DuplicateSelected(project, {}, {}, point, 1);
        // Horizontally the axis is the one pointing sideways in the view: looking along (0, 0, -1)
        // with (0, 1, 0) upwards, the cross product is (1, 0, 0). Vertically it is the camera's
        // upward axis itself.
        Model::Operations::MirrorOperation::Run(project, point, isHorizontal ? Cross(direction, up) : up, -direction,
                                                selection_.GetShownView());
        project.MirrorHorizontal.Set(isHorizontal, false);
        // A disabled box is unchecked for want of a choice, so storing it would wipe out what the
        // user chose earlier.
        if (duplicate_->IsEnabled()) project.MirrorDuplicate.Set(duplicate_->IsChecked(), false);
        return true;
    }

    // Held by reference, so the selection has to outlive the dialog; the point is a copy.
    const SelectionView& selection_;
    const Vector3f point_;
    ComboBox* direction_ = nullptr;
    EditBox* boxes_[3] = {};
    CheckBox* duplicate_ = nullptr;
};

} // namespace

void MirrorDialog::Run(Core::Windows::WindowHandle owner, const SelectionView& selection, const Vector3f& point) {
    ModalDialog::ShowModal(std::make_unique<Dialog>(selection, point), owner, GetPhrase(u"Title"),
                           ModalDialog::CentreOnCursor, 40, 40);
}

} // namespace UI::Dialogs
