#include "UI/Dialogs/TransformDialogs.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/Cells/UIProperty.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::WindowHandle;
using Core::Windows::Controls::PropertyList;
using Model::Base::DocumentProperty;
using Model::Base::Project;
using Model::Base::SimulatorView;
using Model::Operations::TransformOperation;
using Support::ExpressionUIProperty;
using Types::Degree;
using Types::Expression;
using Types::Property;
using Types::String;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

namespace {

String GetCommon(const char16_t* phrase) {
    return Translate(u"Common"_s, String::FromLiteral(phrase));
}

Vector3f GetVector(const DocumentProperty<float> (&values)[3]) {
    return {values[0], values[1], values[2]};
}

/// That a view looks along: the only one about which it turns objects.
std::optional<size_t> GetTurningAxis(const SimulatorView& view) {
    if (view.IsSectionView()) return 0;
    if (view.IsTopView()) return 1;
    if (view.IsFrontView()) return 2;
    return std::nullopt;
}

/// Three offsets, and the angle that the view allows.
class OffsetRows {
  public:
    OffsetRows(const char16_t* section, DocumentProperty<float> (&offsets)[3], DocumentProperty<float> (&angles)[3],
               const SimulatorView& view, Types::PropertyHandler* handler)
        : offsets_(offsets)
        , angles_(angles)
        , axis_(GetTurningAxis(view)) {
        auto add = [&](const char16_t* phrase, DocumentProperty<float>& value, int32_t unit) {
            String name = Translate(String::FromLiteral(section), String::FromLiteral(phrase));
            rows_.push_back(std::make_unique<ExpressionUIProperty>(name, value, unit, 0, 0, handler));
        };
        const char16_t* const offsetNames[] = {u"OffsetX", u"OffsetY", u"OffsetZ"};
        const char16_t* const angleNames[] = {u"AngleX", u"AngleY", u"AngleZ"};
        for (size_t i = 0; i < 3; ++i) add(offsetNames[i], offsets[i], Expression::SignedLength);
        if (axis_) add(angleNames[*axis_], angles[*axis_], Expression::Angle);
    }

    void AddTo(PropertyList& list) {
        for (auto& row : rows_) list.AddProperty(*row);
    }
    Vector3f GetOffset() const { return GetVector(offsets_); }
    /// In degrees.
    Vector3f GetAngles() const {
        const float angle = axis_ ? angles_[*axis_] : 0.0f;
        return {axis_ == 0 ? angle : 0, axis_ == 1 ? angle : 0, axis_ == 2 ? angle : 0};
    }
    bool IsEmpty() const { return GetOffset() == Vector3f() && GetAngles() == Vector3f(); }

  private:
    const DocumentProperty<float> (&offsets_)[3];
    const DocumentProperty<float> (&angles_)[3];
    const std::optional<size_t> axis_;
    std::vector<std::unique_ptr<ExpressionUIProperty>> rows_;
};

/// A list of values above the buttons.
class ValuesDialog : public ModalDialog, protected Types::PropertyHandler {
  protected:
    PropertyList* AddList() {
        PropertyList* list = PropertyList::Create(*this);
        FillList(*list);
        layout_.AddWindow(*list, list->GetPreferredSize(), {1, 1});
        return list;
    }
    virtual void FillList(PropertyList& list) = 0;
    void OnPropertyChanged(Property*) override {}
};

class TransformValues final : public ValuesDialog {
  public:
    TransformValues(const SelectionView& selection, const Vector3f& pivot)
        : selection_(selection)
        , project_(selection.project)
        , pivot_(pivot) {
        kind_.AddAlternative(GetCommon(u"Relative"), Project::TransformKinds::Relative);
        kind_.AddAlternative(GetCommon(u"Absolute"), Project::TransformKinds::Absolute);
    }

    static String GetPhrase(const char16_t* phrase) { return Translate(u"Transform"_s, String::FromLiteral(phrase)); }

  private:
    bool IsRelative() const { return project_.TransformKind == Project::TransformKinds::Relative; }

    void OnBuild() override {
        list_ = AddList();
        AddButtons({{GetPhrase(u"Transform"), Confirm}, {GetCommon(u"Cancel"), Cancel}});
        Update();
        list_->SetFocus();
    }

    void FillList(PropertyList& list) override {
        list.Clear();
        list.AddHeading(GetCommon(u"Alternatives"));
        list.AddProperty(kind_);
        if (IsRelative()) return rows_.AddTo(list);
        if (std::optional<Vector3f> centre = selection_.GetSelectionCentre()) {
            const float values[] = {centre->x, centre->y, centre->z};
            for (size_t i = 0; i < 3; ++i) positions_[i].SetValue(values[i], true);
        }
        for (Types::ExpressionProperty& position : positions_) list.AddProperty(position);
    }

    void Update() { EnableButton(Confirm, !IsRelative() || !rows_.IsEmpty()); }

    void OnPropertyChanged(Property* property) override {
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
            const Vector3f turn = rows_.GetAngles() * Degree;
            change = Matrix4f::Translation(rows_.GetOffset() - pivot_) * Matrix4f::RotationZ(-turn.z) *
                     Matrix4f::RotationY(-turn.y) * Matrix4f::RotationX(turn.x) * Matrix4f::Translation(pivot_);
        } else {
            const std::optional<Vector3f> centre = selection_.GetSelectionCentre();
            if (!centre) return true;
            const Vector3f target{positions_[0].GetValue(), positions_[1].GetValue(), positions_[2].GetValue()};
            change = Matrix4f::Translation(target - *centre);
        }
        TransformOperation::Run(project_, selection_.GetPlacement(), change);
        return true;
    }

    const SelectionView& selection_;
    Project& project_;
    const Vector3f pivot_;
    Support::AlternativesUIProperty<Project::TransformKinds> kind_{GetPhrase(u"Kind"), project_.TransformKind, this};
    OffsetRows rows_{u"Transform", project_.TransformOffset, project_.TransformAngle, selection_.view, this};
    Types::ExpressionProperty positions_[3] = {
        {GetPhrase(u"PositionX"), Expression::SignedLength, 0, 0, 0, this},
        {GetPhrase(u"PositionY"), Expression::SignedLength, 0, 0, 0, this},
        {GetPhrase(u"PositionZ"), Expression::SignedLength, 0, 0, 0, this},
    };
    PropertyList* list_ = nullptr;
};

class DuplicateValues final : public ValuesDialog {
  public:
    DuplicateValues(const SelectionView& selection, const Vector3f& pivot)
        : project_(selection.project)
        , pivot_(pivot)
        , rows_(u"Duplicate", project_.CloneOffset, project_.CloneAngle, selection.view, this) {}

  private:
    void OnBuild() override {
        PropertyList* list = AddList();
        AddButtons({{GetCommon(u"Duplicate"), Confirm}, {GetCommon(u"Cancel"), Cancel}});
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
        const auto count = uint32_t(std::clamp<int32_t>(project_.CloneCount, 1, MaximumCount));
        Model::Base::Selection::DuplicateSelected(project_, rows_.GetOffset(), rows_.GetAngles(), pivot_, count);
        return true;
    }

    static constexpr int32_t MaximumCount = 10000;
    Project& project_;
    const Vector3f pivot_;
    OffsetRows rows_;
    Support::Int32UIProperty count_{Translate(u"Duplicate"_s, u"Count"_s), project_.CloneCount, 1, MaximumCount, this};
};

class InsertionPointValues final : public ValuesDialog {
  public:
    explicit InsertionPointValues(const SelectionView& selection)
        : project_(selection.project)
        , editableAxis_(GetTurningAxis(selection.view)) {}

    static String GetPhrase(const char16_t* phrase) {
        return Translate(u"InsertionPoint"_s, String::FromLiteral(phrase));
    }

  private:
    static constexpr uint16_t ApplyAndRemember = FirstOwn + 1;

    void OnBuild() override {
        PropertyList* list = AddList();
        AddButtons({{GetPhrase(u"ApplyOnce"), Confirm},
                    {GetPhrase(u"ApplyRemember"), ApplyAndRemember},
                    {GetCommon(u"Cancel"), Cancel}});
        list->SetFocus();
    }

    void FillList(PropertyList& list) override {
        list.AddHeading(GetCommon(u"Alternatives"));
        const char16_t* const names[] = {u"OffsetX", u"OffsetY", u"OffsetZ"};
        for (size_t i = 0; i < 3; ++i) {
            list.AddProperty(std::make_unique<ExpressionUIProperty>(
                                 GetPhrase(names[i]), project_.InsertionPointOffset[i], Expression::SignedLength, 0, 0),
                             editableAxis_ && i != *editableAxis_);
        }
    }

    void Apply() {
        const Vector3f change = GetVector(project_.InsertionPointOffset) - opening_;
        TransformOperation::Run(project_, Model::Base::Placement::Scene, Matrix4f::Translation(change));
    }
    void Restore() {
        const float values[] = {opening_.x, opening_.y, opening_.z};
        for (size_t i = 0; i < 3; ++i) project_.InsertionPointOffset[i].Set(values[i]);
    }

    bool OnConfirm() override {
        Model::Base::Document::WriteTransactionLock lock(&project_);
        Apply();
        Restore();
        return true;
    }
    void OnOwnCommand(uint16_t) override {
        Apply();
        EndModal();
    }
    void OnCancel() override {
        if (GetVector(project_.InsertionPointOffset) == opening_) return;
        Model::Base::Document::WriteTransactionLock lock(&project_);
        Restore();
    }

    Project& project_;
    const std::optional<size_t> editableAxis_;
    const Vector3f opening_ = GetVector(project_.InsertionPointOffset);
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
