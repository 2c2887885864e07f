#pragma once

#include "Model/Base/Object.h"

#include <array>
#include <vector>

namespace Model::Base {
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// A drag that may take selected lamps from one truss to another. Plots show lamps beside their place as they do the
/// truss on which they hang, and motion fixtures carry them with it, so those that change it are arranged anew. Made
/// before the drag, on a locked project.
class HangingGesture final {
  public:
    /// Where the user sees a lamp hang is decided by the view.
    HangingGesture(Base::Project& project, const Base::ExtentView& view);

    /// After the last step, within the same edit. Lamps that have snapped to a truss hang on it wherever it is drawn,
    /// and go along with it.
    void End(bool hasSnapped);

    /// On all plots.
    static void ArrangeWith(Base::Truss& truss, Base::Object& lamp);

  private:
    struct Piece {
        Base::Object* object; ///< a lamp, or a group that is moved with it
        Base::Object* lamp;
        std::array<bool, 3> isWithTruss; ///< on each plot: where it hangs, or at its own place if it doesn't
    };

    Base::Project& project_;
    const Base::ExtentView view_;
    std::vector<Piece> pieces_;
};

} // namespace Model::Operations
