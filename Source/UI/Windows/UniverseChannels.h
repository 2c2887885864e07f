#pragma once

#include "Core/Types/String.h"

#include <vector>

namespace Model::Base {
class DmxUniverse;
class Object;
class Project;
} // namespace Model::Base

namespace UI::Windows {

/// A device that listens to a universe, as the user reads it.
struct PatchedDevice {
    Core::Types::String title;
    uint16_t firstChannel = 0; ///< counted from 0
    std::vector<Core::Types::String> channelNames;
    Model::Base::Object* object = nullptr; ///< null for what has no place in the scene

    /// In the order of their channels. The caller holds a read of the project.
    static std::vector<PatchedDevice> Find(Model::Base::Project& project, const Model::Base::DmxUniverse& universe);
};

} // namespace UI::Windows
