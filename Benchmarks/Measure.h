#pragma once

#include <benchmark/benchmark.h>

/// Work to measure, mostly against a reference in the same run, so that the result means the same on every machine.
/// Work and reference do equally much in one pass of their loop. Declared at namespace scope:
///
///     const Measure append = Measure::AtMost("ValBuffer::Append", 1.2, AppendToValBuffer, AppendToVector);
class Measure {
  public:
    using Function = void (*)(benchmark::State&);

    /// The work takes at most that many times as long as the reference.
    static Measure AtMost(const char* name, double bound, Function work, Function reference);
    /// The work is at least that many times as fast as the reference.
    static Measure AtLeast(const char* name, double bound, Function work, Function reference);
    /// Only shown.
    static Measure Time(const char* name, Function work);

  private:
    Measure() = default;
};
