#pragma once

#include "Model/Base/Surfaces/MaterialProperty.h"

#include <functional>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace UI::Support {

/// Changes the look of that part of all selected objects, where the function returns true. Others of the same material
/// keep theirs.
void ChangeSelected(Model::Base::Project& project, uint32_t role,
                    const std::function<bool(Model::Base::Material&)>& change);
/// Whether it shows pictures on one side alone, as screens and panels do. That leads along its Z axis.
bool HasFront(const Model::Base::Object& object);
/// Gives all of them this material with a picture, and screens shine. It lies where the one before was laid; elsewhere
/// whatever is flat shows it whole.
void ShowOnSelected(Model::Base::Project& project, const Model::Base::MaterialProperty& material, uint32_t role,
                    const std::function<void(Model::Base::Material&)>& setPicture);

} // namespace UI::Support
