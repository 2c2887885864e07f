#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

// Each selects the fixtures that share something with those selected already. Groups follow their members.

class SelectByFixtureTypeOperation {
  public:
    static void Run(Base::Project& project);
};

class SelectByFixtureLocationOperation {
  public:
    /// By the location that is written on them, else by the truss they hang on.
    static void Run(Base::Project& project);
};

class SelectByFixtureGroupOperation {
  public:
    static void Run(Base::Project& project);
};

class SelectByTrussOperation {
  public:
    /// What hangs on the selected trusses.
    static void Run(Base::Project& project);
};

} // namespace Model::Operations
