/*
 * Ties list cells to single document properties. Typed text goes through TakeText, which parses
 * and clamps it and sets the property; a change of the property, from here or elsewhere, comes
 * back through the trigger and ends in NotifyChanged on the main thread. The derived cells hold a
 * plain reference to the property, so they ask IsBound before touching it, as the node may be
 * gone.
 */
#include "UI/Support/UIProperty.h"

#include "Core/Windows/Toolkit.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::Types::Expression;
using Core::Types::Property;
using Core::Types::String;
using Model::Base::DocumentNodePropertiesTrigger;

// The trigger is given a pointer to bound_, the identifier, so bound_ has to be declared before
// trigger_.
UIProperty::UIProperty(const String& name, const Model::Base::DocumentPropertyBase& bound, PropertyHandler* handler)
    : Property(name, handler)
    , owner_(bound.GetOwner()->GetLife())
    , bound_(bound.GetIdentifier())
    , trigger_(new DocumentNodePropertiesTrigger(this, {&bound_, 1})) {
    trigger_->Register(bound.GetOwner());
}

UIProperty::~UIProperty() {
    // The trigger and the conditions hold plain pointers to this cell, and shared conditions can
    // outlive it.
    trigger_->UnregisterAll();
    for (const auto& condition : conditions_) condition->RemoveHandler(this);
}

void UIProperty::AddReadOnlyCondition(PropertyReadOnlyCondition* condition) {
    conditions_.emplace_back(condition);
    condition->AddHandler(this);
    ReadOnlyConditionChanged();
}

void UIProperty::ReadOnlyConditionChanged() {
    // Asks all conditions again, since one that no longer holds says nothing about the others.
    SetReadOnly(std::ranges::any_of(conditions_, [](const auto& condition) { return condition->IsReadOnly(); }));
}

void UIProperty::TriggerFired(Model::Base::DocumentTrigger*, uint8_t) {
    if (Core::Windows::Toolkit::IsMainThread()) return NotifyChanged();
    // The cell may be destroyed before the posted call runs. Its self_ goes with it, so lock then
    // yields null and the call does nothing.
    Core::Windows::Toolkit::Post([self = std::weak_ptr(self_)] {
        if (std::shared_ptr<UIProperty*> cell = self.lock()) (*cell)->NotifyChanged();
    });
}

/// By what `get` makes of both, when both are of the kind.
template<class Kind, class Get>
static int CompareBy(const Kind& a, const Property& b, Get get) {
    auto* other = dynamic_cast<const Kind*>(&b);
    if (!other) return 0;
    auto x = get(a), y = get(*other);
    return x < y ? -1 : y < x;
}

int StringUIProperty::Compare(const Property& other) const {
    return GetText().CompareNatural(other.GetText());
}

bool StringUIProperty::TakeText(const String& text) {
    // Without a node the text is still accepted, but goes nowhere.
    if (IsBound()) bound_.Set(text);
    return true;
}

Int32UIProperty::Int32UIProperty(const String& name, Model::Base::DocumentProperty<int32_t>& bound, int32_t minimum,
                                 int32_t maximum, PropertyHandler* handler, bool blankZero)
    : UIProperty(name, bound, handler)
    , bound_(bound)
    , minimum_(minimum)
    , maximum_(maximum)
    , blankZero_(blankZero) {}

String Int32UIProperty::GetBoundText() const {
    return blankZero_ && !bound_ ? String::Empty() : String::FromInteger(bound_);
}

bool Int32UIProperty::TakeText(const String& text) {
    int32_t value = Core::Types::IntProperty::Parse(text);
    // With bounds 0 and 100, 250 becomes 100 and -5 becomes 0.
    if (minimum_ != maximum_) value = std::max(std::min(value, maximum_), minimum_);
    if (IsBound()) bound_.Set(value);
    return true;
}

int Int32UIProperty::Compare(const Property& other) const {
    // A cell without its node sorts as 0.
    return CompareBy(*this, other, [](const Int32UIProperty& cell) { return cell.IsBound() ? cell.bound_.Get() : 0; });
}

ExpressionUIProperty::ExpressionUIProperty(const String& name, Model::Base::DocumentProperty<float>& bound,
                                           int32_t unitKind, float minimum, float maximum, PropertyHandler* handler)
    : UIProperty(name, bound, handler)
    , bound_(bound)
    , unitKind_(unitKind)
    , minimum_(minimum)
    , maximum_(maximum) {}

String ExpressionUIProperty::GetBoundText() const {
    return Expression::FormatValue(bound_, unitKind_);
}

bool ExpressionUIProperty::TakeText(const String& text) {
    int32_t status = Expression::Valid;
    float value = Expression::Evaluate(text, unitKind_, status);
    // Returning false leaves the property as it was. NaN has to be caught here, because clamping
    // doesn't reliably remove it.
    if (status != Expression::Valid || !std::isfinite(value)) return false;
    if (minimum_ != maximum_) value = std::max(std::min(value, maximum_), minimum_);
    if (IsBound()) bound_.Set(value);
    return true;
}

int ExpressionUIProperty::Compare(const Property& other) const {
    auto* cell = dynamic_cast<const ExpressionUIProperty*>(&other);
    if (!cell || !IsBound() || !cell->IsBound()) return 0;
    float a = bound_, b = cell->bound_;
    float shown = unitKind_ == Expression::Angle                                             ? 0.05f
                  : unitKind_ == Expression::Length || unitKind_ == Expression::SignedLength ? 0.0005f
                                                                                             : 0;
    // Angles of 30 and 30.04 count as equal, while 30 and 30.1 give -1. With a threshold of 0 the
    // first test never holds, so other kinds compare exactly.
    return std::abs(a - b) < shown ? 0 : a < b ? -1 : a > b;
}

void CheckBoxUIProperty::Choose(int32_t value) {
    if (IsBound()) bound_.Set(value != 0);
}

int CheckBoxUIProperty::Compare(const Property& other) const {
    // Choices are 0 or 1, so off sorts before on, and a cell without its node sorts with those
    // that are off.
    return GetChoice() - other.GetChoice();
}

} // namespace UI::Support
