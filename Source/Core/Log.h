#pragma once

#include "Core/Types/String.h"

#include <chrono>

namespace Core {

/// What a log line is about. The numbers are those of the log's sinks.
enum class LogLevel : uint32_t { Information = 0, Detail = 1, Trace = 2, Warning = 3, Error = 5 };

/// One line from any thread. The source names namespace, class and method ("Core::IO::File::Open"); the message is
/// literal English. Costs next to nothing while logging is off, which it is until the program switches it on.
void Log(LogLevel level, const Types::String& source, const Types::String& message);

/// Takes log calls in place of the log file, from several threads at once.
class LogSink {
  public:
    virtual void Log(LogLevel level, const Types::String& source, const Types::String& message) = 0;

  protected:
    ~LogSink() = default;
};

/// Year, month and day as 2021-03-05.
Types::String FormatDate(std::chrono::year_month_day date);

/// Keeps a runaway loop from filling the disk: 30 lines in 30 ms, then one notice, then nothing until the time is over.
class LogFloodGate {
  public:
    enum class Verdict { Write, WriteNotice, Drop };
    Verdict Admit(LogLevel level, uint32_t now);

  private:
    uint32_t start_ = 0; // ms
    uint32_t count_ = 0;
};

class Logger {
  public:
    static void SetEnabled(bool enabled);
    static bool IsEnabled();
    /// Null removes it. The sink is not owned.
    static void SetSink(LogSink* sink);
    /// Where lines go without a sink; null closes the file.
    static bool SetFile(const Types::String& path);
};

} // namespace Core
