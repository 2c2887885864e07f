/*
 * Edits an unsigned count as text and keeps it between 1 and a highest value.
 */
#pragma once

#include "UI/Support/Cells/UIProperty.h"

#include <algorithm>

namespace UI::Support {

/// A whole number from 1 on.
class CountCell final : public ValueUIProperty<uint32_t> {
  public:
    CountCell(const String& name, DocumentProperty& bound, int32_t highest, PropertyHandler* handler = nullptr)
        : ValueUIProperty(name, bound, handler)
        , highest_(highest) {}

  private:
    Editors GetBoundEditor() const override { return Editors::Integer; }
    String GetBoundText() const override { return String::FromInteger(int32_t(bound_.Get())); }
    bool TakeText(const String& text) override {
        // Clamped while still signed: a parsed -5 becomes 1 instead of wrapping round to a huge
        // count. std::clamp needs highest_ to be at least 1.
        Enter(uint32_t(std::clamp(Core::Types::IntProperty::Parse(text), 1, highest_)));
        return true;
    }

    const int32_t highest_;
};

} // namespace UI::Support
