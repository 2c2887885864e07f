#pragma once

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/UniversePatchProperty.h"
#include "UI/Support/Cells/UIProperty.h"

namespace UI::Support {

/// A DMX address, typed as people write it: "Stage.17", "2/17" or 529. No text for none.
class UniversePatchUIProperty final : public UIProperty {
  public:
    UniversePatchUIProperty(const String& name, Model::Base::UniversePatchProperty& bound,
                            PropertyHandler* handler = nullptr);
    void ApplyFrom(const UIProperty& other, bool undoable = true) override;
    bool EqualTo(const UIProperty& other) const override;
    int Compare(const Property& other) const override;

  private:
    Editors GetBoundEditor() const override { return Editors::Address; }
    String GetBoundText() const override { return bound_.GetPatchText(); }
    bool TakeText(const String& text) override;

    Model::Base::UniversePatchProperty& bound_;
};

/// The number of a universe, chosen from as many as the project has.
class PatchBaseUIProperty final : public ValueUIProperty<int32_t> {
  public:
    PatchBaseUIProperty(const String& name, Model::Base::DmxUniverse& universe, PropertyHandler* handler = nullptr);
    std::vector<Choice> GetChoices() const override;
    int32_t GetChoice() const override { return IsBound() ? bound_ : 0; }
    void Choose(int32_t value) override { Enter(value); }

  private:
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override;

    Model::Base::DmxUniverse& universe_;
};

} // namespace UI::Support
