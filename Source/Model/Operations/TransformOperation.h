#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Visitor.h"

#include <span>

namespace Model::Operations {

/// Moves and turns objects. Groups keep their shape: their members follow the group's centre.
class TransformOperation {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// What passes the filter, which is that of the selection or of the marks. The matrix is for where the view shows
    /// it, which may be elsewhere than it stands.
    static void Run(Base::Project& project, Base::Placement placement, const Matrix4f& matrix,
                    Base::TransformMode mode = Base::TransformMode::AboutOrigin,
                    Base::StateFilter filter = Base::StateFilter::Selected, bool undoable = true,
                    const Base::ExtentView& view = {});
    /// Of these objects alone, with all beneath them, in one piece.
    static void RunOnObjects(std::span<Base::Object* const> objects, Base::Placement placement, const Matrix4f& matrix,
                             Base::StateFilter filter, bool undoable = true, const Base::ExtentView& view = {});
    static void RunOnObject(Base::Object* object, Base::Placement placement, const Matrix4f& matrix,
                            Base::StateFilter filter, bool undoable = true, const Base::ExtentView& view = {}) {
        RunOnObjects({&object, 1}, placement, matrix, filter, undoable, view);
    }
    /// The labels of the object and of what hangs on it, which go along with it on plots.
    static void ForEachLabel(const Base::Object& object, const std::function<void(Base::Object&)>& visit);
    /// Where a plot shows the object beside its place, with its labels.
    static void Arrange(Base::Object& object, Base::Placement plot, const Matrix4f& arrangement, bool undoable = true);
    /// Arranges what the plot shows elsewhere than it stands so that it is seen there.
    static void ShowOnPlot(Base::Object& object, Base::Placement plot, const Matrix4f& shown, bool undoable = true);
    /// What motion fixtures add to the object's place in live views, but for those that are moved and take it along. If
    /// only what lies in some objects is moved, these are the whole.
    static Matrix4f GetMotion(const Base::Object& object, Base::StateFilter moved,
                              std::span<Base::Object* const> whole = {});
};

} // namespace Model::Operations
