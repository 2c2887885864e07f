#pragma once

#include "Model/Base/Live/DmxUniverse.h"

/// A console that plays a fixed chase. Every frame has other levels on every channel, and every run has the same.
class DmxChase {
  public:
    /// From any thread.
    void Send(uint32_t frame, Model::Base::DmxUniverse& universe) {
        Communication::Base::Levels levels;
        // The example fixtures' shutters stay open: darkness would be less work.
        for (size_t i = 0; i < levels.size(); ++i) levels[i] = uint8_t(40 + (frame + i) % 20);
        universe.LevelsReceived(desk_, levels, levels, 0, {.liveChanged = true});
    }

  private:
    Communication::Base::Universe desk_{Core::Types::String::FromUtf8("Desk"), 0};
};
