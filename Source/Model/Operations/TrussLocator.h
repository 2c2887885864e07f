#pragma once

#include "Model/Base/Object.h"

#include <functional>
#include <optional>
#include <vector>

namespace Model::Base {
class Project;
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// Tells on which truss an object hangs, and where one can. Looks at the trusses as they are when it is made, where the
/// view shows them or, without one, where they stand.
class TrussLocator {
  public:
    /// In metres, from the middle of a tube down to the lamp that hangs on it.
    static constexpr float ClampHeight = 0.05f;
    /// In metres. Lamps that stand on no truss stand below it.
    static constexpr float HighestStage = 2.1f;

    explicit TrussLocator(Base::Project& project, const Base::ExtentView& view = {});

    /// The nearest one within reach, or null.
    Base::Truss* FindTruss(const Base::Object& object) const;
    /// Row by row of trusses, and from left to right in each, but as they were round a circle. Those that hang on none
    /// come last, as they were.
    void SortLamps(std::vector<Base::Object*>& lamps) const;
    /// To which the selection has snapped at the point, or that of the selection which has.
    Base::Truss* FindTrussAt(const Core::Types::Composite::Vector3f& point, bool selected) const;
    /// Where the truss has its lowest tube there, or the highest. The point if none lies further out.
    Core::Types::Composite::Vector3f FindOutermost(const Base::Truss& truss,
                                                   const Core::Types::Composite::Vector3f& point, bool isHighest) const;
    /// The middle of its lowest tube, or else the nearest place along it that is free, then along others as low, then
    /// on trusses that continue it. The middle again when none is.
    std::optional<Core::Types::Composite::Vector3f>
    FindHook(const Base::Truss& truss,
             const std::function<bool(const Core::Types::Composite::Vector3f&)>& isFree) const;

  private:
    /// Something to hang on.
    struct Line {
        Core::Types::Composite::Vector3f start, end;
        Base::Truss* truss;

        Core::Types::Composite::Vector3f GetMiddle() const { return (start + end) * 0.5f; }
    };

    const Base::ExtentView view_;
    std::vector<Line> lines_;
    std::vector<Line> ends_; ///< points between the tubes, where trusses are joined
};

} // namespace Model::Operations
