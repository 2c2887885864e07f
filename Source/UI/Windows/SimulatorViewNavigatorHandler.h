#pragma once

#include "Model/Base/ViewPlacement.h"
#include "UI/Support/NavigatorHandler.h"

namespace Model::Base {
class Camera;
}

namespace UI::Support {
class Configuration;
}

namespace UI::Windows {

class SimulatorViewWindow;

/// Moves the camera of a 3-D view and selects in it.
class SimulatorViewNavigatorHandler final : public Support::NavigatorHandler {
  public:
    using NavigationType = Support::NavigationType;
    using Vector2i = Core::Types::Composite::Vector2i;
    using PickMode = Model::Base::Selection::PickMode;

    SimulatorViewNavigatorHandler(SimulatorViewWindow& window, const Support::Configuration& configuration)
        : window_(window)
        , configuration_(configuration) {}

    void BeginNavigation(bool atSelection) override;
    void Navigate(NavigationType type, int32_t dx, int32_t dy, bool atSelection) override;
    void EndNavigation(bool atSelection) override {}
    void BeginZoom(bool atSelection) override {}
    void ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount, bool atSelection) override;
    void Zoom(NavigationType type, int32_t amount, bool atSelection) override;
    void EndZoom(bool atSelection) override {}
    void SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, PickMode mode,
                           Support::DominantAxis axis) override;
    bool BeginMove(int32_t x, int32_t y) override;
    void MoveOnPlane(Vector2i from, Vector2i to) override;
    void EndMove() override;
    void Refresh() override;

  private:
    Model::Base::Camera& GetCamera() const;
    float GetPixelSize() const;
    bool CanMoveSelection() const;

    SimulatorViewWindow& window_;
    const Support::Configuration& configuration_;
    /// Where the drag has taken the camera. The camera itself may have snapped to an axis nearby.
    Model::Base::ViewPlacement placement_;
    Core::Types::Composite::Plane movePlane_;
    bool hasMoved_ = false;
};

} // namespace UI::Windows
