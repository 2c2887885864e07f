#pragma once

#include "Core/IO/Streamable.h"
#include "Core/Types/Collections.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/SoftwareVersion.h"

#include <functional>
#include <unordered_map>
#include <unordered_set>

namespace Core::Imaging {
class Image;
}

namespace Model::Base {

class BodyModel;
class MotionFixture;

/// What all writers of one project share.
class ProjectSerializationContext final : public Core::IO::StreamingContext {
  public:
    explicit ProjectSerializationContext(uint32_t targetVersion = SoftwareVersion::Current)
        : targetVersion(targetVersion) {}

    uint32_t targetVersion;
    // A label for readers that ask for it, stored in the clear: no protection.
    Core::Types::String accessText = Core::Types::String::Empty();
    bool accessFlag = false;

    // Written in full once, named by identifier or hash from then on. Of two models with one hash only the first is
    // named by it.
    std::unordered_set<Core::Types::Uuid> writtenImages;
    std::unordered_map<const BodyModel*, uint32_t> writtenBodyModels;
    std::unordered_set<uint32_t> writtenHashes;
};

/// How deep objects may lie within each other in a file.
constexpr uint32_t MaximumObjectDepth = 64;

} // namespace Model::Base
