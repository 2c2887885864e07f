#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Composite.h"

namespace UI::Gx {

/// The sheets and rays of light that a laser draws into the air, in the frame of its lens: it shines along Z, X is to
/// its right and Y up.
struct LaserRays {
    struct Vertex {
        Core::Types::Composite::Vector3f position;
        Core::Types::Composite::Vector4f color;
    };
    std::vector<Vertex> lines;     // two for each ray
    std::vector<Vertex> triangles; // two triangles for each sheet
};

struct LaserLens {
    float size = 0, tangent = 0, range = 0; // metres; of half the cone's angle
    float scaleX = 1, scaleY = 1;           // of the figure
};

/// With a time in milliseconds, points that the laser passed long ago fade.
LaserRays BuildLaserRays(const Communication::Base::LaserImage& image, const LaserLens& lens,
                         const uint32_t* flickerTime);

} // namespace UI::Gx
