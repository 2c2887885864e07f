#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Visitor.h"
#include "UI/Support/Navigator/SnapOrchestrator.h"

namespace Model::Base {
class Annotation;
class LightingFixture;
class SimulatorView;
class Snapper;
class Truss;
} // namespace Model::Base

namespace UI::Support {

/// Tells a SnapOrchestrator of all that a view shows: project.VisitObjects(collector), with the project locked.
class SnapCollector final : public Model::Base::Visitor {
  public:
    using Object = Model::Base::Object;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// The others stand still.
    enum class Moving : uint8_t { Nothing, Selected, Marked };

    SnapCollector(const Model::Base::SimulatorView& view, Moving moving, SnapOrchestrator& snaps);

    void Visit(Object* object) override;

  private:
    bool IsMoving(const Object& object) const;
    bool IsSceneryMoving();
    void AddOutline(const Object& object);
    void AddAnnotation(const Model::Base::Annotation& annotation);
    void AddLamp(const Model::Base::LightingFixture& lamp);
    void AddTruss(const Model::Base::Truss& truss);
    void AddSnapper(const Model::Base::Snapper& snapper);
    void AddConnection(const Object& object, const SnapOrchestrator::Connection& connection);

    const Model::Base::SimulatorView& view_;
    const Moving moving_;
    SnapOrchestrator& snaps_;
    Model::Base::ExtentView inView_, inScene_; // as the camera sees things, and where they are shown
    std::optional<bool> isSceneryMoving_;      ///< found out when somebody asks
};

/// Where a point would snap that somebody places or drags. It also keeps to level and upright lines through the guides.
std::optional<Snap> FindPointSnap(const Model::Base::SimulatorView& view, SnapOrchestrator snaps,
                                  const Core::Types::Composite::Vector3f& point,
                                  std::span<const Core::Types::Composite::Vector3f> guides = {});

} // namespace UI::Support
