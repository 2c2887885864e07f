#pragma once

#include "Model/Base/Object.h"

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Model::Base {
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// A drag that may take selected lamps from one truss to another. Plots show lamps beside their place as they do the
/// truss on which they hang, and motion fixtures carry them with it, so those that change it are arranged anew. On
/// plots that goes for a truss, too, that is joined to another one, with all that is dragged along. Made before the
/// drag, on a locked project.
class HangingGesture final {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Where the user sees a lamp hang is decided by the view.
    HangingGesture(Base::Project& project, const Base::ExtentView& view);

    /// After the last step, within the same edit. What has snapped to a truss, at this point of the view, belongs to it
    /// wherever it is drawn. What hangs on none stays as it is: it may hang below one, or wait for one to follow.
    void End(const std::optional<Vector3f>& joint);

    /// The whole of a gesture that doesn't snap, such as a move by a typed distance: runs what moves the selection by
    /// this matrix. Turns and what is arranged on a plot alone leave lamps where they are drawn.
    static void Run(Base::Project& project, Base::Placement placement, const Base::Object::Matrix4f& matrix,
                    const Base::ExtentView& view, const std::function<void()>& move);

    /// On all plots.
    static void ArrangeWith(Base::Truss& truss, Base::Object& lamp);

  private:
    struct Piece {
        Base::Object* object;            ///< a lamp, or a group that is moved with it
        Base::Object* lamp;              ///< or a truss
        std::array<bool, 3> isWithTruss; ///< on each plot: where it hangs, or at its own place if it doesn't
        bool isHanging;                  ///< on any truss
        std::optional<float> floor = {}; ///< on which a lamp stands as it was inserted
    };

    /// What was moved with the piece, as the truss is.
    void Arrange(const Piece& piece, std::span<Base::Object* const> moved, Base::Truss& truss, bool hasSnapped) const;

    Base::Project& project_;
    const Base::ExtentView view_;
    bool isTrussMoving_ = false;
    std::vector<Piece> pieces_;          ///< the trusses, or else the lamps
    std::vector<Base::Object*> dragged_; ///< all that a truss takes along
};

} // namespace Model::Operations
