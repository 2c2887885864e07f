#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

// Each selects everything that shares something with what is selected already. Groups follow their members.

class SelectByLayerOperation {
  public:
    static void Run(Base::Project& project);
};

class SelectByDrawingBlockNameOperation {
  public:
    static void Run(Base::Project& project);
};

class SelectMotionControlledOperation {
  public:
    /// What the selected motion fixtures carry.
    static void Run(Base::Project& project);
};

class SelectByCableTypeOperation {
  public:
    static void Run(Base::Project& project);
};

class SelectAdjacentTrussOperation {
  public:
    /// Trusses that are joined to the selected ones, directly or through others.
    static void Run(Base::Project& project);
};

class SelectOnlyAnnotationsOperation {
  public:
    /// Leaves the labels of what was selected.
    static void Run(Base::Project& project);
};

} // namespace Model::Operations
