#pragma once

#include "Core/Imaging/Image.h"
#include "Model/Base/Surfaces/Body.h"
#include "Model/Base/Surfaces/MaterialProperty.h"

namespace Model::Base {

class LightSphere;
class Object;

/// The pixels of a surface that shines by itself, one in each cell of a grid from its lower left corner.
struct PixelGrid {
    Core::Types::Composite::Vector2f cell = {}; ///< metres; 0 without any pixels
    float luminance = 0;                        ///< of a lit pixel that shows white, in cd/m2
    Core::Types::Composite::Vector2f size = {}; ///< metres, of the whole surface
    float meanLuminance = 0;                    ///< of the whole surface when it shows white
    /// White where a cell shines.
    Core::Types::Ref<Core::Imaging::Image> mask = {};
    /// Black where one sees through the surface; null for one without holes.
    Core::Types::Ref<Core::Imaging::Image> strips = {};
};

/// A body of an object and how it is to be drawn: see Object::GetBodies. All that it points to belongs to the object.
struct ObjectBody {
    Object* object;
    const Body* body;
    const MaterialProperty* material = nullptr;
    // The look of a body that has no material.
    const Core::Types::Color* color = &BodyModel::DefaultColor;
    float roughness = 0.8f, metallic = 0;

    // From the body to the object, in this order; null for a body that stands where its object does.
    const DocumentProperty<Core::Types::Composite::Matrix4f>* mount = nullptr; ///< at rest
    const DocumentProperty<Core::Types::Composite::Matrix4f>* pose = nullptr;  ///< in the live model space only
    float plotLift = 0; ///< metres by which it stands above all else on plots from the top

    /// Those that show the material's picture.
    const PixelGrid* pixels = nullptr;
    const LightSphere* glow = nullptr; ///< the light that its surface sends out; null for none
    bool canMapMaterial = false;       ///< the user may place the material's picture
    bool hasOutline = false;           ///< plots draw its silhouette in place of its edges
};

} // namespace Model::Base
