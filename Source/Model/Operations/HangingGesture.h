#pragma once

#include "Model/Base/Object.h"

#include <array>
#include <optional>
#include <vector>

namespace Model::Base {
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// A drag that may take selected lamps from one truss to another. Plots show lamps beside their place as they do the
/// truss on which they hang, and motion fixtures carry them with it, so those that change it are arranged anew. On
/// plots that goes for a truss, too, that is joined to another one. Made before the drag, on a locked project.
class HangingGesture final {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Where the user sees a lamp hang is decided by the view.
    HangingGesture(Base::Project& project, const Base::ExtentView& view);

    /// After the last step, within the same edit. What has snapped to a truss, at this point of the view, belongs to it
    /// wherever it is drawn. What hangs on none stays as it is: it may hang below one, or wait for one to follow.
    void End(const std::optional<Vector3f>& joint);

    /// On all plots.
    static void ArrangeWith(Base::Truss& truss, Base::Object& lamp);

  private:
    struct Piece {
        Base::Object* object;            ///< a lamp or a truss, or a group that is moved with it
        Base::Object* lamp;              ///< or the truss
        std::array<bool, 3> isWithTruss; ///< on each plot: where it hangs, or at its own place if it doesn't
    };

    Base::Project& project_;
    const Base::ExtentView view_;
    std::vector<Piece> pieces_;
    bool isTrussMoving_ = false;
};

} // namespace Model::Operations
