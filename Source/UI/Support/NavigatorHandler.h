#pragma once

#include "Model/Base/Selection.h"

namespace UI::Support {

enum class NavigationType : int32_t { FreeFlight, Orbit, LookAround };

/// The side along which a rubber band is longer. What it selects is numbered in this direction.
enum class DominantAxis : int32_t { None, Horizontal, Vertical };

/// The view's part of what the navigator makes of mouse and keys. Positions and steps are pixels of the view. The last
/// argument of most says whether the buttons at the selection ask.
class NavigatorHandler {
  public:
    virtual void BeginNavigation(bool atSelection) = 0;
    virtual void Navigate(NavigationType type, int32_t dx, int32_t dy, bool atSelection) = 0;
    virtual void EndNavigation(bool atSelection) = 0;

    virtual void BeginZoom(bool atSelection) = 0;
    virtual void ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount, bool atSelection) = 0;
    virtual void Zoom(NavigationType type, int32_t amount, bool atSelection) = 0;
    virtual void EndZoom(bool atSelection) = 0;

    /// A single point when both corners are equal.
    virtual void SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1,
                                   Model::Base::Selection::PickMode mode, DominantAxis axis) = 0;

    /// False when there is nothing of the selection to take hold of under the point.
    virtual bool BeginMove(int32_t x, int32_t y) = 0;
    /// From one point to another, both within the plane in which the selection moves.
    virtual void MoveOnPlane(Core::Types::Composite::Vector2i from, Core::Types::Composite::Vector2i to) = 0;
    virtual void EndMove() = 0;

    /// Draws the view anew.
    virtual void Refresh() = 0;

  protected:
    ~NavigatorHandler() = default;
};

} // namespace UI::Support
