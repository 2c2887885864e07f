#pragma once

#include "Model/Base/Project/ProjectEncoding.h"

namespace Model::Base {

/// A project on disk. While one is saved, and after a crash in the middle of it, a copy stands beside it.
class ProjectFile {
  public:
    using String = Core::Types::String;

    static std::unique_ptr<Project> Load(ProjectDeserializationContext& context, const String& path,
                                         LoadResult& result);
    /// Offers the copy when the project itself can't be read; one that can be takes the place of a damaged project.
    static std::unique_ptr<Project> Open(ProjectDeserializationContext& context, const String& path,
                                         const std::function<bool()>& useRecoveryCopy, LoadResult& result);
    /// The project that comes with the program, if there is one.
    static std::unique_ptr<Project> OpenCompanion();

    /// True once the project is safe on disk. Otherwise what was there before still is, and the reason is the system's.
    static bool Save(Project& project, const String& path, uint32_t targetVersion = SoftwareVersion::Current,
                     String* reason = nullptr);

    static String GetRecoveryPath(const String& path);
};

} // namespace Model::Base
