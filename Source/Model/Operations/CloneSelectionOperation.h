#pragma once

#include "Model/Base/Object.h"

#include <span>

namespace Model::Operations {

/// Copies objects and all beneath them, within their project or into another one, together with what they refer to.
/// Copies that rode on a copied motion fixture ride on its copy.
class CloneSelectionOperation {
  public:
    /// Which of the source's layers the target gets, where it lacks them.
    enum class Layers { All, OfSelection, None };
    /// What the copies become.
    enum class States { Unchanged, Selected, Marked };

    /// The source is null within a project. Objects that can't be copied are left out. Fixtures from another project go
    /// on with their light and listen where they did, unless others do: returns how many have another address now.
    static uint32_t Run(std::span<Base::Object* const> objects, Base::Project* source, Base::Project& target,
                        Layers layers, States states, const Core::Types::Composite::Matrix4f& placement);
};

} // namespace Model::Operations
