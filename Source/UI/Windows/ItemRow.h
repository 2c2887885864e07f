#pragma once

#include "Core/Windows/Controls/PropertyTable.h"
#include "Model/Base/ProjectItem.h"
#include "UI/Support/Cells/UIProperty.h"

namespace UI::Windows {

/// An item of the project in the table of its kind. The first cell is its name.
class ItemRow : public Core::Windows::Controls::PropertyTableRow {
  public:
    explicit ItemRow(Model::Base::ProjectItem& theItem)
        : item(theItem)
        , life_(theItem.GetLife()) {}

    /// False once it is freed: undo took it back, and an edit came before the table heard of that.
    bool HasItem() const { return life_->GetNode(); }
    /// As it is now: materials get another one with each edit.
    Core::Types::Uuid GetIdentifier() const override { return HasItem() ? item.GetIdentifier() : Core::Types::Uuid(); }
    Property* GetProperty(uint32_t column) const override {
        return column < cells_.size() ? cells_[column].get() : nullptr;
    }

    /// Whatever the cell takes between the property and its handler follows.
    template<class Cell, class Bound, class... Arguments>
    void AddCell(Bound& property, Arguments... arguments) {
        cells_.push_back(std::make_unique<Cell>(Core::Types::String(), property, arguments..., this));
    }
    /// The next name typed belongs to the adding of the item.
    void NameWithoutUndo() { static_cast<Support::StringUIProperty&>(*cells_[0]).SkipUndoOnce(); }

    Model::Base::ProjectItem& item;

  protected:
    std::vector<std::unique_ptr<Property>> cells_;

  private:
    const Core::Types::Ref<Model::Base::NodeLife> life_; // the item may go first
};

} // namespace UI::Windows
