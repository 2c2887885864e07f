#pragma once

namespace Model::Base {

class Object;
class Project;

/// Marks tell the objects that a drag brought in from all others, until they are placed.
class Marking {
  public:
    /// Marks the object and all beneath it, but cameras, haze, planes and report items only when asked for every kind.
    static void MarkSubtree(Object* object, bool everyKind);
    static void ClearAll(Project& project);
    /// Marked objects become the selection, and no marks are left.
    static void BecomeSelection(Project& project);
};

} // namespace Model::Base
