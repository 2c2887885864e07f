/*
 * Ties cells to properties of document nodes: typed text is parsed, limited and stored, and a
 * trigger on the node reports changes back. TakeText hands the value to Enter, which opens the
 * transaction, calls SetValue and then lets the followers take it over. The limits sit in
 * SetValue, which ApplyFrom uses too, so each numeric follower applies its own.
 */
#include "UI/Support/Cells/UIProperty.h"

#include "Core/Windows/Toolkit.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::Types::Expression;
using Core::Types::String;
using Model::Base::DocumentNodePropertiesTrigger;

// Holds the node's life and not the node, so that IsBound can tell when it is gone. The trigger is
// built from bound_, which must stay declared before it.
UIProperty::UIProperty(const String& name, const Model::Base::DocumentPropertyBase& bound, PropertyHandler* handler)
    : Property(name, handler)
    , owner_(bound.GetOwner()->GetLife())
    , bound_(bound.GetIdentifier())
    , trigger_(new DocumentNodePropertiesTrigger(this, {&bound_, 1})) {
    trigger_->Register(bound.GetOwner());
}

UIProperty::~UIProperty() {
    // Without this, a change to the node could still call a cell that has ended.
    trigger_->UnregisterAll();
}

void UIProperty::ApplyToFollowers(bool undoable) {
    // Opens no transaction; the caller must hold one.
    if (followers_) followers_([&](UIProperty& follower) { follower.ApplyFrom(*this, undoable); });
}

void UIProperty::EnterAgain() {
    if (!followers_ || !IsBound()) return;
    Model::Base::Document::WriteTransactionLock lock(GetDocument());
    followers_([&](UIProperty& follower) {
        // Followers that already read the same are left alone.
        if (!(follower.GetText() == GetText())) follower.ApplyFrom(*this);
    });
}

void UIProperty::TriggerFired(Model::Base::DocumentTrigger*, uint8_t) {
    if (Core::Windows::Toolkit::IsMainThread()) return NotifyChanged();
    // The cell may end before the posted call runs. The weak pointer then finds nothing, where a
    // plain one would be stale.
    Core::Windows::Toolkit::Post([self = std::weak_ptr(self_)] {
        if (std::shared_ptr<UIProperty*> cell = self.lock()) (*cell)->NotifyChanged();
    });
}

bool StringUIProperty::TakeText(const String& text) {
    Enter(text);
    return true;
}

Int32UIProperty::Int32UIProperty(const String& name, DocumentProperty& bound, int32_t minimum, int32_t maximum,
                                 PropertyHandler* handler, bool blankZero)
    : ValueUIProperty(name, bound, handler)
    , minimum_(minimum)
    , maximum_(maximum)
    , blankZero_(blankZero) {}

String Int32UIProperty::GetBoundText() const {
    return blankZero_ && !bound_ ? String::Empty() : String::FromInteger(bound_);
}

bool Int32UIProperty::TakeText(const String& text) {
    // Empty text gets through only where zero is shown as blank.
    if (text.IsEmpty() && !blankZero_) return false;
    Enter(Core::Types::IntProperty::Parse(text));
    return true;
}

void Int32UIProperty::SetValue(const int32_t& value, bool undoable) {
    // With limits 1 and 512, 600 becomes 512 and 0 becomes 1.
    bound_.Set(minimum_ == maximum_ ? value : std::max(std::min(value, maximum_), minimum_), undoable);
}

ExpressionUIProperty::ExpressionUIProperty(const String& name, DocumentProperty& bound, int32_t unitKind, float minimum,
                                           float maximum, PropertyHandler* handler)
    : ValueUIProperty(name, bound, handler)
    , unitKind_(unitKind)
    , minimum_(minimum)
    , maximum_(maximum) {}

String ExpressionUIProperty::GetBoundText() const {
    return Expression::FormatValue(bound_, unitKind_);
}

bool ExpressionUIProperty::TakeText(const String& text) {
    int32_t status = Expression::Valid;
    float value = Expression::Evaluate(text, unitKind_, status);
    // NaN would pass the limits in SetValue unchanged, since no comparison with it is true.
    if (status != Expression::Valid || !std::isfinite(value)) return false;
    Enter(value);
    return true;
}

void ExpressionUIProperty::SetValue(const float& value, bool undoable) {
    bound_.Set(minimum_ == maximum_ ? value : std::max(std::min(value, maximum_), minimum_), undoable);
}

int ExpressionUIProperty::CompareValues(const float& a, const float& b) const {
    // Lengths 1.0002 and 1.0004 count as equal, 1.000 and 1.001 do not. For other kinds of unit
    // the tolerance is 0, which no difference is below, so the plain values decide.
    float shown = unitKind_ == Expression::Angle                                             ? 0.05f
                  : unitKind_ == Expression::Length || unitKind_ == Expression::SignedLength ? 0.0005f
                                                                                             : 0;
    return std::abs(a - b) < shown ? 0 : a < b ? -1 : a > b;
}

} // namespace UI::Support
