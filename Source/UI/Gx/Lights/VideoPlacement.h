#pragma once

#include "Core/Types/Composite.h"

#include <span>

namespace UI::Gx {

/// A corner of a projected picture, in clip space; the place in the picture comes with the weight that keeps its
/// straight lines straight.
struct VideoCorner {
    Core::Types::Composite::Vector2f position;
    Core::Types::Composite::Vector3f place; // x and y times the weight, then the weight
};
struct VideoCorners {
    VideoCorner corners[4]; // lower left, upper left, lower right, upper right: a strip
};

/// A projector's picture, scaled and keystoned; see LightBeamRealTimeParameters::EffectValues for the values. The
/// aspect is the picture's width through its height.
VideoCorners PlaceProjectedVideo(std::span<const float> effectValues, float aspect);
/// A video surface shows the picture through its crop rectangle.
VideoCorners PlaceSurfaceVideo(std::span<const float> effectValues);

} // namespace UI::Gx
