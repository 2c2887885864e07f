#pragma once

#include "Model/Base/Body.h"
#include "Model/Base/MaterialProperty.h"

namespace Model::Base {

class Object;

/// A body of an object and how it is to be drawn: see Object::GetBodies. All that it points to belongs to the object.
struct ObjectBody {
    Object* object;
    const Body* body;
    const MaterialProperty* material = nullptr;
    // The look of a body that has no material.
    const Core::Types::Color* color = &BodyModel::DefaultColor;
    float roughness = 0.8f, metallic = 0;

    bool canMapMaterial = false; ///< the user may place the material's picture
    bool hasOutline = false;     ///< plots draw its silhouette in place of its edges
};

} // namespace Model::Base
