#pragma once

#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

/// Why a project did not load.
enum class LoadResult : uint32_t {
    Loaded = 0,
    NoFile = 1,
    NotReadable = 2,
    Truncated = 3, ///< the file is not as long as it says
    AccessDenied = 4,
    Damaged = 5,
    NoProject = 7,
    TooNew = 8,
    TooLarge = 10 ///< for this machine's memory
};

/// The two encodings of a project. The block tree is what programs before SoftwareVersion::FirstBinary read; it leaves
/// much out, so it is for exchange and never for keeping.
class ProjectEncoding {
  public:
    // Null with a result other than Loaded.
    static std::unique_ptr<Project> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                               LoadResult& result);
    /// `library` projects get views where they have none; others a haze volume.
    static std::unique_ptr<Project> ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& tree,
                                             bool library, LoadResult& result);

    // False, and nothing to be kept, when something could not be written.
    static bool WriteStream(Project& project, ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    static Core::Types::Ref<Core::IO::BlockTree> WriteTree(Project& project, ProjectSerializationContext& context);
};

} // namespace Model::Base
