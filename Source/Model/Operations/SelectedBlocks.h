#pragma once

#include "Model/Operations/GetExtentOperation.h"

#include <vector>

namespace Model::Operations {

/// What is moved in one piece: an object of the project itself, or what is selected in one of its groups.
struct SelectedBlock {
    Base::Object* root;
    Core::Types::Composite::BoundingBox extent; ///< of what is selected

    /// Moves what is selected, in the given placement and as the view that it was measured for shows it.
    void Move(const Core::Types::Composite::Vector3f& offset, Base::Placement placement,
              const Base::ExtentView& view) const;
};

/// In the order of the scene, without those that have no extent.
std::vector<SelectedBlock> GetSelectedBlocks(Base::Project& project, const Base::ExtentView& view, bool includeHidden);

} // namespace Model::Operations
