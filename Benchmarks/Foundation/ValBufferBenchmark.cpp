/*
 * Appends 10000 numbers one by one to a ValBuffer and to a std::vector, with a limit of 1.2
 * between them.
 */
#include "Benchmarks/Measure.h"
#include "Core/Types/ValBuffer.h"

#include <vector>

namespace {

// Small enough that the kernel is not asked for pages each time.
constexpr uint32_t Count = 10000;

void AppendToValBuffer(benchmark::State& state) {
    for (auto _ : state) {
        // Starts empty in each pass and reserves nothing, so the growing is measured along with
        // the appending.
        Core::Types::Collections::ValBuffer<uint32_t> values;
        for (uint32_t i = 0; i < Count; ++i) values.Append(i);
        benchmark::DoNotOptimize(values.GetData());
    }
}

void AppendToVector(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<uint32_t> values;
        for (uint32_t i = 0; i < Count; ++i) values.push_back(i);
        benchmark::DoNotOptimize(values.data());
    }
}

const Measure append = Measure::AtMost("ValBuffer::Append", 1.2, AppendToValBuffer, AppendToVector);

} // namespace
