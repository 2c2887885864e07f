#pragma once

#include "Core/Windows/Controls/PropertyTable.h"
#include "Model/Base/Project/UISettings.h"

namespace UI::Support {

/// How the user has arranged a table, as the project keeps it under a name of its own.
struct PropertyTableState {
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    using String = Core::Types::String;
    using UISettings = Model::Base::UISettings;

    std::vector<uint32_t> widths{};             ///< of each column, in 1/96 inch
    std::vector<int32_t> sortKeys{};            ///< columns, counted from 1; the first one counts
    std::vector<Core::Types::Uuid> selection{}; ///< of the objects that the selected rows show

    static PropertyTableState FromTable(const PropertyTable& table);
    /// False, with nothing changed, when there is none for as many columns as this one has.
    bool Load(const UISettings& settings, const String& name);
    void Save(UISettings& settings, const String& name) const;

    /// Makes the columns. The rows, and with them the selection, are up to the owner.
    void CreateColumns(PropertyTable& table, std::span<const String> titles) const;
};

} // namespace UI::Support
