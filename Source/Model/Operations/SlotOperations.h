#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {
class Filter;
class FrameList;
class Gobo;
class PlotSymbol;
class Project;
} // namespace Model::Base

namespace Model::Operations {

// What lighting fixtures that pass the filter hold in their slots, and how plots show them. Each fixture gets a copy.

class AddFilterOperation {
  public:
    static void Run(Base::Project& project, Base::StateFilter which, const Base::Filter& filter);
};

class AddGoboOperation {
  public:
    static void Run(Base::Project& project, Base::StateFilter which, const Base::Gobo& gobo);
};

class ReplaceFrameListOperation {
  public:
    /// Where a wheel has the list with that identifier.
    static void Run(Base::Project& project, Base::StateFilter which, const Core::Types::Uuid& replaced,
                    const Base::FrameList& frames);
};

class RemoveSlotFramesOperation {
  public:
    /// Whole frames, with whatever else is in them.
    static void RemoveFilters(Base::Project& project);
    static void RemoveGobos(Base::Project& project);
};

class SetPlotSymbolOperation {
  public:
    /// Of fixtures of any kind, and of placed symbols.
    static void Run(Base::Project& project, Base::StateFilter which, const Base::PlotSymbol& symbol);
};

} // namespace Model::Operations
