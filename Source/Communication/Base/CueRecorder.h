/*
 * Lets a choice offer recording without knowing who carries it out: CreateEntry describes the
 * options as plain copied data, and Call takes the picked values as pairs of name and value.
 */
#pragma once

#include "Core/Types/Uuid.h"

#include <vector>

namespace Communication::Base {

/// Something outside that records and clears cues, as a choice shows it.
class CueRecorder {
  public:
    using String = Core::Types::String;

    struct RecordingOption {
        String name;
        std::vector<String> alternatives;
        String description;
    };
    struct RecordingValue {
        String name;
        String value;
    };
    struct Entry {
        Core::Types::Uuid identifier;
        String name;
        bool canRecord = false;
        std::vector<RecordingOption> options;
        bool canClear = false;
        bool clearEnabled = false;
    };

    virtual ~CueRecorder() = default;
    virtual Entry CreateEntry() const = 0;
    /// Records.
    virtual void Call(const std::vector<RecordingValue>& values) = 0;
    // Does nothing by default, so a recorder that can't clear needn't override it.
    virtual void Clear() {}
};

} // namespace Communication::Base
