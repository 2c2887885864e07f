#pragma once

#include "Model/Base/Surfaces/MaterialProperty.h"

#include <functional>

namespace Model::Base {
class Project;
}

namespace UI::Support {

/// Gives that part of all selected objects this material as the function changes it. Others that have it keep theirs.
void ChangeSelected(Model::Base::Project& project, const Model::Base::MaterialProperty& material, uint32_t role,
                    const std::function<void(Model::Base::Material&)>& change);
/// The same with a material that gets a picture: whatever is flat shows it whole, and screens shine.
void ShowOnSelected(Model::Base::Project& project, const Model::Base::MaterialProperty& material, uint32_t role,
                    const std::function<void(Model::Base::Material&)>& setPicture);

} // namespace UI::Support
