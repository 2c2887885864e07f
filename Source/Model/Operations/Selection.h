#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {

class Group;

/// The objects that the user works on, and the commands on them. A command is one edit for undo. Selecting is none, but
/// undo and redo of a command give back what was selected before and after it. "Beneath" an object lie its members,
/// labels and other parts.
class Selection {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// What a view needs to know to offer its commands.
    struct Counts {
        uint32_t selected = 0;
        uint32_t selectedAtTop = 0; ///< of those that lie in no other object
        uint32_t selectedFocusPlanes = 0;
        uint32_t focusPlanes = 0;
    };
    static Counts Count(Project& project);

    /// The object and all beneath it.
    static void SelectSubtree(Object* object, bool selected);
    /// All at once, so they get their numbers and addresses as they hang, not as they were inserted.
    static void SelectLamps(std::vector<Object*> lamps);
    static void Clear(Project& project);
    /// Whether it hangs on a lamp that passes, as scrollers and yokes do.
    static bool HangsOnPassing(StateFilter filter, const Object& object);

    enum class PickMode { Replace, Deeper, Add, Toggle };
    struct Hit {
        Object* object;
        float key; ///< the front most has the smallest
    };
    struct Pick {
        std::vector<Hit> hits;
        PickMode mode = PickMode::Replace;
        /// A click, not a rectangle.
        bool isPoint = true;
        /// Takes the outermost group in place of what was hit.
        bool promote = false;
        // A rectangle's objects are selected from left to right, or from top to bottom, as the view shows them.
        ExtentView view;
        bool leftToRight = false;
        /// For edits that leave the scene as it is.
        bool isPlotOnly = false;
        /// From where Deeper goes down. The first click of a double-click takes the outermost group, so this is the
        /// level from before it.
        const Object* level = nullptr;
    };
    /// The outermost selected object around this one or, with none, the group in which others are.
    static const Object* FindLevel(const Object* object);
    /// Whether the selection changed.
    static bool SelectPicked(Project& project, Pick pick);

    // Commands.

    static void GroupSelected(Project& project);
    /// Leaves out the group itself and what it lies in.
    static void MoveSelectedIntoGroup(Project& project, Group* group);
    static void UngroupSelected(Project& project);
    /// Takes selected members out of groups of which only a part is selected.
    static void ReleaseSelectedFromGroups(Project& project);
    static void DeleteSelected(Project& project);
    /// Copy number k is turned by k times the angles (degrees) about the pivot, then shifted by k times the offset, in
    /// the picture of the view.
    static void DuplicateSelected(Project& project, const Vector3f& offset, const Vector3f& angles,
                                  const Vector3f& pivot, uint32_t count, const ExtentView& view = {});
    /// In the order of selection, as the project's SequentialUnit says.
    static void AssignSequentialUnits(Project& project);
    /// Fixtures', as the project's SequentialCircuit and SequentialChannel say.
    static void AssignSequentialCircuits(Project& project);
    static void AssignSequentialChannels(Project& project);
};

} // namespace Model::Base
