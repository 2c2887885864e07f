#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

class EdgeRefineOperation {
  public:
    /// Selected models no longer show edges between faces that lie in one plane.
    static void Run(Base::Project& project);
};

class ConvertLinesToPipesOperation {
  public:
    /// The lines of selected drawings become tubes, which are seen in lit views.
    static void Run(Base::Project& project);
};

class SplitOperation {
  public:
    /// Gives each distance and cable one more handle, next to the one of it that is selected.
    static void Run(Base::Project& project);
};

} // namespace Model::Operations
