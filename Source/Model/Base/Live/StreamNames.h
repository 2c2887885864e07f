#pragma once

#include "Core/Types/String.h"

namespace Model::Base {

class DocumentNode;
class Project;

/// What the project's own streams are called. Whoever shows one finds it by its name when the project is opened again,
/// so no two are called the same.
class StreamNames {
  public:
    using String = Core::Types::String;

    /// By another player or camera than this one.
    static bool IsTaken(const Project& project, const String& name, const DocumentNode* besides = nullptr);
    /// With a number behind it when it is taken.
    static String MakeFree(const Project& project, const String& name);
    /// Before what shows streams of one project comes into another: those that are called like others there, but show
    /// something else, get new names.
    static void KeepApart(Project& arriving, const Project& project);
    /// Whatever shows the stream goes on doing so.
    static void Follow(Project& project, const String& from, const String& to, bool undoable);
};

} // namespace Model::Base
