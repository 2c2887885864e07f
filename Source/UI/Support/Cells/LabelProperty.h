/*
 * Keeps a text of its own and gives notice when that is replaced.
 */
#pragma once

#include "Core/Types/Property.h"

namespace UI::Support {

/// A text that a table only shows.
class LabelProperty final : public Core::Types::Property {
  public:
    explicit LabelProperty(const Core::Types::String& text, Core::Types::PropertyHandler* handler = nullptr)
        : Property({}, handler)
        , text_(text) {}

    // Stores before it notifies, so that whoever then calls GetText reads the new text.
    void SetText(const Core::Types::String& text) {
        text_ = text;
        NotifyChanged();
    }
    Core::Types::String GetText() const override { return text_; }

  private:
    Core::Types::String text_;
};

} // namespace UI::Support
