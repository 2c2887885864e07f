#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Live/DmxUniverse.h"

#include <map>

namespace Core::Imaging {
class Image;
}

namespace Communication::Base {
class LaserImage;
}

namespace Model::Base {
class Snapshot;
}

namespace Model::Operations {

/// What playing keeps from one frame to the next: what it has taken over in the project, and the pictures' identities.
class PlaySnapshotOperationContext {
  public:
    explicit PlaySnapshotOperationContext(Base::Project& project)
        : project(project) {}

    struct Overrides {
        Base::DmxUniverse::Levels levels{};
        Base::DmxUniverse::ChannelMask channels;
    };
    /// Pictures of one stream share an identifier while their size stays, so that textures are used again.
    struct MediaStreamVideoState {
        uint32_t width = 0, height = 0;
        Core::Types::Uuid identifier;
        uint32_t frameCounter = 0;
    };

    Base::Project& project;
    std::map<Core::Types::Uuid, Overrides> overrides; ///< by the universe's identifier
    std::map<std::u16string, MediaStreamVideoState> videoStates;
};

/// Shows one frame of a snapshot as if it arrived live: levels go over those of the universes, cameras move, and
/// recorded pictures take the place of the streams'. Nothing of it can be undone.
class PlaySnapshotOperation {
  public:
    /// Beyond the snapshot's frames it releases the pictures.
    static void ApplyFrame(PlaySnapshotOperationContext& context, const Base::Snapshot& snapshot, uint32_t index);
    /// Gives back all that was taken over, also where devices have gone or are patched elsewhere meanwhile.
    static void Release(PlaySnapshotOperationContext& context);
};

} // namespace Model::Operations
