#pragma once

#include "Model/Base/ProjectItem.h"

namespace Model::Base {

/// The states that the user interface gives to placed objects. They are never stored, and changing them is no edit by
/// itself; with one, undo brings back what was selected.
class Selectable : public ProjectItem {
  public:
    using ProjectItem::ProjectItem;
    static constexpr uint32_t SelectedProperty = 0x2F0001;

    DocumentProperty<bool> Selected{this, SelectedProperty, false};
    DocumentProperty<bool> Highlighted{this, 0x2F0002, false};
    DocumentProperty<bool> Marked{this, 0x2F0003, false};
    /// Rises with every selection, so that commands can follow the order in which the user selected.
    uint32_t selectionNumber = 0;
};

} // namespace Model::Base
