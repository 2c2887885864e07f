#pragma once

#include "UI/Support/Cells/PatchUIProperty.h"
#include "UI/Windows/ItemRow.h"

namespace UI::Windows {

/// The outside universe from which one of the project's takes its levels: chosen by hand, or found by its number.
class ExternalUniverseUIProperty final : public Support::ValueUIProperty<bool> {
  public:
    ExternalUniverseUIProperty(const String& name, Model::Base::DmxUniverse& universe, PropertyHandler* handler);

    std::vector<Choice> GetChoices() const override;
    int32_t GetChoice() const override;
    void Choose(int32_t value) override;
    int Compare(const Property& other) const override { return GetText().CompareNatural(other.GetText()); }

  private:
    /// Others count through what was offered last.
    enum Values : int32_t { Automatic, None, FirstOffered };
    struct Offer {
        Core::Types::Uuid identifier;
        String name;
    };

    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override;

    Model::Base::DmxUniverse& universe_;
    mutable std::vector<Offer> offered_;
};

/// A universe in the table of them all.
class UniverseRow final : public ItemRow {
  public:
    using DmxUniverse = Model::Base::DmxUniverse;

    explicit UniverseRow(DmxUniverse& universe);

    static std::vector<Core::Types::String> GetTitles();

    /// For when outside universes came or went.
    void RefreshExternalUniverse();
};

} // namespace UI::Windows
