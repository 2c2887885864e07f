#pragma once

#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

#include <span>

namespace Model::Base {

/// How one of the project's lists is stored.
struct ProjectList {
    using StreamReader = std::unique_ptr<DocumentNode> (*)(ProjectDeserializationContext&, Core::IO::StreamReader&,
                                                           Project*);
    using StreamWriter = void (*)(const DocumentNode&, ProjectSerializationContext&, Core::IO::StreamWriter&);
    using TreeReader = std::unique_ptr<DocumentNode> (*)(ProjectDeserializationContext&, const Core::IO::BlockTree&,
                                                         Project*);
    using TreeWriter = bool (*)(const DocumentNode&, ProjectSerializationContext&, Core::IO::BlockTree&);

    DocumentNodeListBase& (*get)(Project&);
    uint32_t since = 0; ///< the first version with the list
    StreamReader readStream = nullptr;
    StreamWriter writeStream = nullptr;
    // Null for classes that the block tree doesn't know.
    TreeReader readTree = nullptr;
    TreeWriter writeTree = nullptr;
    /// The first tree version whose nodes count.
    uint32_t treeSince = 0;
    /// Older readers expect the list to be there, but empty.
    uint32_t writtenSince = 0;
    /// Whether the target version can hold the item; null when it always can.
    bool (*canWrite)(const DocumentNode&, const ProjectSerializationContext&) = nullptr;
};

/// In the order of the binary stream, which is also that of the block tree.
std::span<const ProjectList> GetProjectLists();

} // namespace Model::Base
