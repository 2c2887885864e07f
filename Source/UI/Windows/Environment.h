#pragma once

namespace Library {
class Archive;
}

namespace Model::RealTime {
class RealTimeManager;
}

namespace UI::Gx {
class GlobalResources;
}

namespace UI::Support {
class Configuration;
}

namespace UI::Windows {

/// What the program lends its windows. All of it outlives them.
struct Environment {
    Support::Configuration& configuration;
    Model::RealTime::RealTimeManager& realTime;
    Gx::GlobalResources& resources;
    const Library::Archive* library = nullptr; ///< null when there is none
};

} // namespace UI::Windows
