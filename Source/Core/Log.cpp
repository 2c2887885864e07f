/*
 * Turns log calls into text lines and appends them to a file, or passes them unformatted to a
 * sink. One shared state serves Log and the static methods of Logger: the switch and the sink are
 * atomics read without the lock, while the lock guards the file and the flood gate. A call first
 * checks the switch, then the sink; only without a sink does it take the lock, ask the gate and
 * write.
 */
#include "Core/Log.h"

#include <atomic>
#include <cstdio>
#include <ctime>
#include <mutex>

namespace Core {

using Types::String;

namespace {

struct Output {
    std::atomic<bool> enabled = false;
    std::atomic<LogSink*> sink = nullptr;

    std::mutex lock;
    std::FILE* file = nullptr;
    LogFloodGate gate;

    void Write(const String& line) {
        uint32_t size = 0;
        // The size counts the terminating zero, which must not get into the file. Without a file
        // the pointer is null and nothing is written.
        if (ReleaseMalloced<char> bytes = file ? line.ToUtf8(&size) : nullptr)
            std::fwrite(bytes.get(), 1, size - 1, file);
    }
};

/// Never destroyed: threads may log while the program ends.
Output& GetOutput() {
    static Output& output = *new Output;
    return output;
}

uint32_t GetMilliseconds() {
    using namespace std::chrono;
    // The count wraps after about 49 days. Admit compares by unsigned difference, which stays
    // right across the wrap.
    return uint32_t(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

String FormatLine(LogLevel level, const String& source, const String& message) {
    std::time_t now = std::time(nullptr);
    std::tm local{};
    ::localtime_r(&now, &local);
    using namespace std::chrono;
    String time = u" {0}:{1}:{2}"_s;
    // The second argument pads with zeros to that width, so five past nine gives 09:05:00.
    time.Arg(uint32_t(local.tm_hour), 2).Arg(uint32_t(local.tm_min), 2).Arg(uint32_t(local.tm_sec), 2);
    String line = level == LogLevel::Information ? u"[i "_s : level == LogLevel::Error ? u"[E "_s : u"[  "_s;
    line.Append(
        FormatDate({year(local.tm_year + 1900), month(unsigned(local.tm_mon + 1)), day(unsigned(local.tm_mday))}));
    return line.Append(time).Append(u"] ").Append(source).Append(u" : ").Append(message).Append(u"\r\n");
}

} // namespace

void Log(LogLevel level, const String& source, const String& message) {
    Output& output = GetOutput();
    if (!output.enabled) return;
    // Read once, so that a SetSink from another thread can't put null between the test and the
    // call. The lock isn't held while the sink works.
    if (LogSink* sink = output.sink) {
        sink->Log(level, source, message);
        return;
    }
    std::lock_guard guard(output.lock);
    switch (output.gate.Admit(level, GetMilliseconds())) {
    case LogFloodGate::Verdict::Write:
        output.Write(FormatLine(level, source, message));
        break;
    case LogFloodGate::Verdict::WriteNotice:
        output.Write(u"[>-< Log output prevented by flood protection]\r\n"_s);
        break;
    case LogFloodGate::Verdict::Drop:
        return;
    }
    // Trace lines may stay in the stream's buffer until a later line of another level flushes
    // them.
    if (output.file && level != LogLevel::Trace) std::fflush(output.file);
}

String FormatDate(std::chrono::year_month_day date) {
    String text = u"{0}-{1}-{2}"_s;
    return text.Arg(uint32_t(int(date.year())), 4).Arg(unsigned(date.month()), 2).Arg(unsigned(date.day()), 2);
}

LogFloodGate::Verdict LogFloodGate::Admit(LogLevel level, uint32_t now) {
    constexpr uint32_t Window = 30, Lines = 30;
    if (now - start_ >= Window) {
        start_ = now;
        count_ = 0;
    }
    // Detail lines are neither limited nor counted. Trace lines are counted but still written. For
    // the rest, the counter is 0 to 29 for the first 30 lines, 30 for the line that the notice
    // replaces, and above 30 for those dropped.
    if (level == LogLevel::Detail) return Verdict::Write;
    bool exempt = level == LogLevel::Trace;
    if (!exempt && count_ > Lines) return Verdict::Drop;
    return count_++ < Lines || exempt ? Verdict::Write : Verdict::WriteNotice;
}

void Logger::SetEnabled(bool enabled) {
    GetOutput().enabled = enabled;
}

bool Logger::IsEnabled() {
    return GetOutput().enabled;
}

void Logger::SetSink(LogSink* sink) {
    GetOutput().sink = sink;
}

bool Logger::SetFile(const String& path) {
    Output& output = GetOutput();
    std::lock_guard guard(output.lock);
    if (output.file) std::fclose(output.file);
    // Opened for appending, and closed in child programs that are executed. The former file is
    // closed by now, even if this one can't be opened.
    output.file = path.IsNull() ? nullptr : std::fopen(path.ToNative().c_str(), "ae");
    return path.IsNull() || output.file;
}

} // namespace Core
