#pragma once

#include "UI/Support/Cells/UIProperty.h"

namespace UI::Support {

/// A choice that goes to all selected objects by itself.
class SelectionCell : public UIProperty {
  public:
    using UIProperty::UIProperty;

    void ApplyFrom(const UIProperty&, bool) final {}
    bool EqualTo(const UIProperty& other) const final { return GetText() == other.GetText(); }

  private:
    Editors GetBoundEditor() const final { return Editors::Choice; }
};

} // namespace UI::Support
