#include "Benchmarks/Measure.h"
#include "Core/Types/String.h"

#include <string>
#include <thread>
#include <vector>

using Core::Types::String;

namespace {

/// The program always has threads, so counts are atomic. This one lives as long as the process.
void StartSecondThread() {
    static std::thread second([] {
        for (;;) std::this_thread::sleep_for(std::chrono::hours(1));
    });
}

/// Copies and drops many texts of 1 KB, as a program has them, and not one that never leaves the first cache.
template<class Text>
void Copy(benchmark::State& state, Text (*make)(std::u16string_view)) {
    StartSecondThread();
    std::vector<Text> texts;
    for (int i = 0; i < 1000; ++i) texts.push_back(make(std::u16string(512, u'x')));
    for (auto _ : state) {
        std::vector<Text> copies = texts;
        benchmark::DoNotOptimize(copies.data());
    }
}

void CopyString(benchmark::State& state) {
    Copy<String>(state, String::FromView);
}
void CopyU16String(benchmark::State& state) {
    Copy<std::u16string>(state, [](std::u16string_view text) { return std::u16string(text); });
}

template<class Text>
void Append(benchmark::State& state, auto append) {
    for (auto _ : state) {
        Text text;
        for (int i = 0; i < 1000; ++i) append(text, u"fixture ");
        benchmark::DoNotOptimize(text);
    }
}

void AppendToString(benchmark::State& state) {
    Append<String>(state, [](String& text, const char16_t* piece) { text.Append(piece); });
}
void AppendToU16String(benchmark::State& state) {
    Append<std::u16string>(state, [](std::u16string& text, const char16_t* piece) { text.append(piece); });
}

// The two atomic counts of a copy and its end are what is left of the work; 1 KB is copied in four times as long.
const Measure copy = Measure::AtLeast("String::String", 3, CopyString, CopyU16String);
const Measure append = Measure::AtMost("String::Append", 1.5, AppendToString, AppendToU16String);

} // namespace
