/*
 * Turns typed values into a move, a turn or copies of the selection, in three modal dialogs built
 * on one list of values. A dialog's OnBuild makes the list through AddList, which calls back into
 * its FillList; the properties in the rows then hold what is typed until a confirming button reads
 * them. Moving and duplicating share OffsetRows, which ties the typed values to the ones kept in
 * the project. Moving and the insertion point both end in the function Transform, while
 * duplicating is left to Selection. Where values are remembered, the write lock is taken first, so
 * that they and the edit happen under the same lock.
 */
#include "UI/Dialogs/TransformDialogs.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Dialogs/ModalDialog.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::WindowHandle;
using Core::Windows::Controls::PropertyList;
using Model::Base::DocumentProperty;
using Model::Base::Project;
using Model::Base::SimulatorView;
using Model::Operations::TransformOperation;
using Types::Degree;
using Types::Expression;
using Types::ExpressionProperty;
using Types::Property;
using Types::String;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

namespace {

constexpr Phrases GetCommon{u"Common"};

Vector3f GetVector(const DocumentProperty<float> (&values)[3]) {
    return {values[0], values[1], values[2]};
}
Vector3f GetVector(const ExpressionProperty (&rows)[3]) {
    return {rows[0].GetValue(), rows[1].GetValue(), rows[2].GetValue()};
}

/// That a view looks along: the only one about which it turns objects.
std::optional<size_t> GetTurningAxis(const SimulatorView& view) {
    // The result is an index into x, y and z, so it serves both for the angle arrays and for the
    // parts of a vector. A view that passes none of the three tests has no axis, and then no angle
    // can be typed.
    if (view.IsSectionView()) return 0;
    if (view.IsTopView()) return 1;
    if (view.IsFrontView()) return 2;
    return std::nullopt;
}

/// Three offsets, and the angle that the view allows. The project remembers them when they are applied.
class OffsetRows {
  public:
    // The order of the rows matters: offsets x, y and z come first, and the angle, if there is
    // one, is the fourth. GetOffset and GetAngles count on these positions. The arrays are kept by
    // reference and have to outlive this object.
    OffsetRows(const char16_t* section, DocumentProperty<float> (&offsets)[3], DocumentProperty<float> (&angles)[3],
               const SimulatorView& view, Types::PropertyHandler* handler)
        : axis_(GetTurningAxis(view)) {
        auto add = [&](const char16_t* phrase, DocumentProperty<float>& remembered, int32_t unit) {
            const String name = Translate(String::FromLiteral(section), String::FromLiteral(phrase));
            rows_.push_back({remembered, std::make_unique<ExpressionProperty>(name, unit, remembered, 0, 0, handler)});
        };
        const char16_t* const offsetNames[] = {u"OffsetX", u"OffsetY", u"OffsetZ"};
        const char16_t* const angleNames[] = {u"AngleX", u"AngleY", u"AngleZ"};
        for (size_t i = 0; i < 3; ++i) add(offsetNames[i], offsets[i], Expression::SignedLength);
        // In a top view the axis is 1, so the fourth row is AngleY and is tied to angles[1]. The
        // other two remembered angles are neither shown nor overwritten.
        if (axis_) add(angleNames[*axis_], angles[*axis_], Expression::Angle);
    }

    // The properties stay owned by rows_, so what was typed survives when the list is cleared and
    // filled again.
    void AddTo(PropertyList& list) {
        for (const Row& row : rows_) list.AddProperty(*row.typed);
    }
    // Writes to the project, so the callers take the write lock before it.
    void Remember() {
        for (const Row& row : rows_) row.remembered.Set(row.typed->GetValue());
    }
    Vector3f GetOffset() const {
        return {rows_[0].typed->GetValue(), rows_[1].typed->GetValue(), rows_[2].typed->GetValue()};
    }
    /// In degrees.
    Vector3f GetAngles() const {
        // The fourth row exists only with an axis, which is why the axis is tested before the
        // index is used.
        const float angle = axis_ ? rows_[3].typed->GetValue() : 0.0f;
        // An empty optional equals no number, so without an axis the three parts are zero. With
        // axis 1 and 30 typed the result is {0, 30, 0}.
        return {axis_ == 0 ? angle : 0, axis_ == 1 ? angle : 0, axis_ == 2 ? angle : 0};
    }
    // Without an axis the angles are zero anyway, and the offsets alone decide.
    bool IsEmpty() const { return GetOffset() == Vector3f() && GetAngles() == Vector3f(); }

  private:
    // Joins a typed value to the place in the project where it is remembered. The property lives
    // on the heap, so its address stays the same when the vector grows and moves its rows.
    struct Row {
        DocumentProperty<float>& remembered;
        std::unique_ptr<ExpressionProperty> typed;
    };
    const std::optional<size_t> axis_;
    std::vector<Row> rows_;
};

// Placement, matrix and view go to the gesture and to the operation alike, so both work from the
// same change. The lambda refers to the parameters and to the local view, and so must not be kept
// beyond this call.
void Transform(const SelectionView& selection, Model::Base::Placement placement, const Matrix4f& change) {
    const Model::Base::ExtentView view = selection.GetShownView();
    Model::Operations::HangingGesture::Run(selection.project, placement, change, view, [&] {
        TransformOperation::Run(selection.project, placement, change, Model::Base::TransformMode::AboutOrigin,
                                Model::Base::StateFilter::Selected, true, view);
    });
}

/// A list of values above the buttons.
class ValuesDialog : public ModalDialog, protected Types::PropertyHandler {
  protected:
    PropertyList* AddList() {
        PropertyList* list = PropertyList::Create(*this);
        // The rows have to be in the list before its preferred size is asked for.
        FillList(*list);
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        return list;
    }
    // Called by AddList, and by TransformValues again later, so an override that may run twice has
    // to clear the list itself.
    virtual void FillList(PropertyList& list) = 0;
    void OnPropertyChanged(Property*) override {}
};

// Has two ways to move. Relative shifts by offsets and may turn about the pivot; Absolute brings
// the centre of the selection to a typed position and never turns. The kind decides which rows are
// listed and how OnConfirm builds its matrix.
class TransformValues final : public ValuesDialog {
  public:
    TransformValues(const SelectionView& selection, const Vector3f& pivot)
        : selection_(selection)
        , project_(selection.project)
        , pivot_(pivot) {
        kind_.AddAlternative(GetCommon(u"Relative"), int32_t(Project::TransformKinds::Relative));
        kind_.AddAlternative(GetCommon(u"Absolute"), int32_t(Project::TransformKinds::Absolute));
    }

    static constexpr Phrases GetPhrase{u"Transform"};

  private:
    bool IsRelative() const { return kind_.GetValue() == int32_t(Project::TransformKinds::Relative); }

    void OnBuild() override {
        list_ = AddList();
        AddButtons({{GetPhrase(u"Transform"), Confirm}, {GetCommon(u"Cancel"), Cancel}});
        // Comes after AddButtons, because it switches the Confirm button.
        Update();
        list_->SetFocus();
    }

    void FillList(PropertyList& list) override {
        list.Clear();
        list.AddHeading(GetCommon(u"Alternatives"));
        list.AddProperty(kind_);
        // The position rows belong to the other kind, so the list is complete here.
        if (IsRelative()) return rows_.AddTo(list);
        // The positions start from the present centre at each filling, so those typed before a
        // switch to Relative and back are replaced. Without a centre they keep their values, which
        // are zero at first.
        if (std::optional<Vector3f> centre = selection_.GetSelectionCentre()) {
            const float values[] = {centre->x, centre->y, centre->z};
            for (size_t i = 0; i < 3; ++i) positions_[i].SetValue(values[i], true);
        }
        for (ExpressionProperty& position : positions_) list.AddProperty(position);
    }

    // A relative move by nothing cannot be confirmed. An absolute one always can, even to where
    // the selection already is.
    void Update() { EnableButton(Confirm, !IsRelative() || !rows_.IsEmpty()); }

    void OnPropertyChanged(Property* property) override {
        // Only another kind needs other rows. A change in a number merely decides anew whether
        // Confirm is enabled.
        if (property != &kind_) return Update();
        // The list is still at work with the row.
        PostCallback([this] {
            FillList(*list_);
            list_->SetFocus();
            Update();
        });
    }

    bool OnConfirm() override {
        Matrix4f change;
        if (IsRelative()) {
            // GetAngles gives degrees, which the factor converts for the rotation matrices.
            const Vector3f turn = rows_.GetAngles() * Degree;
            // The pivot is taken away on one side of the rotations and added on the other. Without
            // an angle only the offset remains: offset 2 and pivot 5 give -3 and then +5, which is
            // 2. At most one angle differs from zero, so the order of the three rotations makes no
            // difference.
            change = Matrix4f::Translation(rows_.GetOffset() - pivot_) * Matrix4f::RotationZ(-turn.z) *
                     Matrix4f::RotationY(-turn.y) * Matrix4f::RotationX(turn.x) * Matrix4f::Translation(pivot_);
        } else {
            const std::optional<Vector3f> centre = selection_.GetSelectionCentre();
            // Without a centre there is nothing to measure the move from. This leaves before the
            // lock, so the kind is not remembered either.
            if (!centre) return true;
            // A centre at (1, 0, 2) and a typed position of (4, 0, 2) give a shift of (3, 0, 0).
            change = Matrix4f::Translation(GetVector(positions_) - *centre);
        }
        Model::Base::Document::WriteTransactionLock lock(&project_);
        project_.TransformKind.Set(Project::TransformKinds(kind_.GetValue()));
        // An absolute move leaves the remembered offsets and angle as they were.
        if (IsRelative()) rows_.Remember();
        Transform(selection_, selection_.GetPlacement(), change);
        return true;
    }

    // The selection is only referred to and has to outlive the dialog. Members are initialised in
    // the order of declaration, so these two must stay above kind_ and rows_, whose initialisers
    // read them.
    const SelectionView& selection_;
    Project& project_;
    const Vector3f pivot_;
    Types::AlternativesProperty kind_{GetPhrase(u"Kind"), int32_t(project_.TransformKind.Get()), this};
    OffsetRows rows_{u"Transform", project_.TransformOffset, project_.TransformAngle, selection_.view, this};
    ExpressionProperty positions_[3] = {
        {GetPhrase(u"PositionX"), Expression::SignedLength, 0, 0, 0, this},
        {GetPhrase(u"PositionY"), Expression::SignedLength, 0, 0, 0, this},
        {GetPhrase(u"PositionZ"), Expression::SignedLength, 0, 0, 0, this},
    };
    PropertyList* list_ = nullptr;
};

class DuplicateValues final : public ValuesDialog {
  public:
    DuplicateValues(const SelectionView& selection, const Vector3f& pivot)
        : selection_(selection)
        , project_(selection.project)
        , pivot_(pivot)
        , rows_(u"Duplicate", project_.CloneOffset, project_.CloneAngle, selection.view, this) {}

  private:
    void OnBuild() override {
        PropertyList* list = AddList();
        AddButtons({{GetCommon(u"Duplicate"), Confirm}, {GetCommon(u"Cancel"), Cancel}});
        // Sets the first state of Confirm. The handler does not look at its argument, so null will
        // do.
        OnPropertyChanged(nullptr);
        list->SetFocus();
    }

    void FillList(PropertyList& list) override {
        list.AddHeading(GetCommon(u"Alternatives"));
        rows_.AddTo(list);
        list.AddProperty(count_);
    }

    /// A copy in the place of the original would not be found again.
    void OnPropertyChanged(Property*) override { EnableButton(Confirm, !rows_.IsEmpty()); }

    bool OnConfirm() override {
        Model::Base::Document::WriteTransactionLock lock(&project_);
        rows_.Remember();
        project_.CloneCount.Set(count_.GetValue());
        // Offsets, angles in degrees and pivot are handed on as they are; no matrix is made here.
        Model::Base::Selection::DuplicateSelected(project_, rows_.GetOffset(), rows_.GetAngles(), pivot_,
                                                  uint32_t(count_.GetValue()), selection_.GetShownView());
        return true;
    }

    static constexpr int32_t MaximumCount = 10000;
    const SelectionView& selection_;
    Project& project_;
    const Vector3f pivot_;
    OffsetRows rows_;
    // A remembered count outside the range is brought into it before it is shown: 0 becomes 1, and
    // 20000 becomes 10000. The property has the same bounds, so the later cast to unsigned meets
    // no negative number.
    Types::IntProperty count_{Translate(u"Duplicate"_s, u"Count"_s),
                              std::clamp<int32_t>(project_.CloneCount, 1, MaximumCount), 1, MaximumCount, this};
};

// Offers the project's offset for editing and moves the selection by the difference. One button
// only moves; the other also stores the new offset.
class InsertionPointValues final : public ValuesDialog {
  public:
    explicit InsertionPointValues(const SelectionView& selection)
        : selection_(selection)
        , project_(selection.project)
        , editableAxis_(GetTurningAxis(selection.view)) {}

    static constexpr Phrases GetPhrase{u"InsertionPoint"};

  private:
    static constexpr uint16_t ApplyAndRemember = FirstOwn + 1;

    void OnBuild() override {
        PropertyList* list = AddList();
        AddButtons({{GetPhrase(u"ApplyOnce"), Confirm},
                    {GetPhrase(u"ApplyRemember"), ApplyAndRemember, true},
                    {GetCommon(u"Cancel"), Cancel}});
        list->SetFocus();
    }

    void FillList(PropertyList& list) override {
        list.AddHeading(GetCommon(u"Alternatives"));
        // In a top view the flag is set for rows 0 and 2 and clear for row 1. Without an axis it
        // is clear for the three rows.
        for (size_t i = 0; i < 3; ++i) list.AddProperty(offsets_[i], editableAxis_ && i != *editableAxis_);
    }

    void Apply() {
        // With a stored offset of 1 and 1.5 typed, the selection moves by 0.5. Values left as they
        // were give no shift.
        const Vector3f change = GetVector(offsets_) - GetVector(project_.InsertionPointOffset);
        Transform(selection_, Model::Base::Placement::Scene, Matrix4f::Translation(change));
    }

    // The stored offset stays, so the next opening starts from the old values again.
    bool OnConfirm() override {
        Apply();
        return true;
    }
    void OnOwnCommand(uint16_t) override {
        Model::Base::Document::WriteTransactionLock lock(&project_);
        // Has to come before the loop, since Apply measures against the stored offset. Once the
        // new one is stored, the difference would be zero.
        Apply();
        for (size_t i = 0; i < 3; ++i) project_.InsertionPointOffset[i].Set(offsets_[i].GetValue());
        // OnConfirm answers with a result, but an own command has none to give and ends the dialog
        // itself.
        EndModal();
    }

    const SelectionView& selection_;
    Project& project_;
    const std::optional<size_t> editableAxis_;
    // These have no handler, unlike the rows of the other two dialogs, because no button here
    // depends on what is typed.
    ExpressionProperty offsets_[3] = {
        {GetPhrase(u"OffsetX"), Expression::SignedLength, project_.InsertionPointOffset[0], 0, 0},
        {GetPhrase(u"OffsetY"), Expression::SignedLength, project_.InsertionPointOffset[1], 0, 0},
        {GetPhrase(u"OffsetZ"), Expression::SignedLength, project_.InsertionPointOffset[2], 0, 0},
    };
};

} // namespace

void TransformDialog::Run(WindowHandle owner, const SelectionView& selection, const Vector3f& pivot) {
    ModalDialog::ShowModal(std::make_unique<TransformValues>(selection, pivot), owner,
                           TransformValues::GetPhrase(u"Title"), ModalDialog::CentreOnCursor, 280, 260);
}

void DuplicateDialog::Run(WindowHandle owner, const SelectionView& selection, const Vector3f& pivot) {
    ModalDialog::ShowModal(std::make_unique<DuplicateValues>(selection, pivot), owner,
                           Translate(u"Duplicate"_s, u"Title"_s), ModalDialog::CentreOnCursor, 280, 260);
}

void InsertionPointDialog::Run(WindowHandle owner, const SelectionView& selection) {
    ModalDialog::ShowModal(std::make_unique<InsertionPointValues>(selection), owner,
                           InsertionPointValues::GetPhrase(u"Title"), ModalDialog::CentreOnCursor, 270, 200);
}

} // namespace UI::Dialogs
