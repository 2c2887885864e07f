/*
 * Compares the deflating and inflating streams with direct zlib calls on the same 4 MiB at the
 * same level, with a limit of 1.1 for both. Plain makes the input and Deflated its compressed
 * form, each once and then kept. The inflating functions compare their output with the input after
 * the loop, so the check costs no measured time.
 */
#include "Benchmarks/Measure.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

#include <zlib.h>

#include <random>
#include <vector>

using namespace Core;

namespace {

constexpr uint32_t Size = 4 << 20;
constexpr int Level = 6;

/// About as compressible as a project: numbers of which half the bits repeat.
const std::vector<uint8_t>& Plain() {
    static const std::vector<uint8_t> bytes = [] {
        // The fixed seed gives the same bytes in every run, so results can be compared between
        // runs.
        std::mt19937 random(1);
        std::vector<uint8_t> result(Size);
        // Of four bytes the first two are random and the other two hold the low byte of i / 4096,
        // which stays the same for 4096 bytes at a time. At i = 8194 the remainder is 2, so the
        // byte is 2.
        for (size_t i = 0; i < Size; ++i) result[i] = i % 4 < 2 ? uint8_t(random()) : uint8_t(i >> 12);
        return result;
    }();
    return bytes;
}

void DeflateByZlib(std::vector<uint8_t>& output) {
    // Room for the worst case, so that compress2 cannot run short; the last line cuts the output
    // to the length that was written.
    output.resize(compressBound(Size));
    uLongf length = output.size();
    compress2(output.data(), &length, Plain().data(), Size, Level);
    output.resize(length);
}

const std::vector<uint8_t>& Deflated() {
    static const std::vector<uint8_t> bytes = [] {
        std::vector<uint8_t> result;
        DeflateByZlib(result);
        return result;
    }();
    return bytes;
}

void DeflateWithWriter(benchmark::State& state) {
    for (auto _ : state) {
        IO::Buffer target;
        IO::MemoryStreamWriter sink(&target);
        IO::DeflateStreamWriter writer(&sink, Level);
        writer.Write(Plain().data(), Size);
        // Comes before the error check, so that a failure while finishing the stream is noticed
        // too.
        writer.Close();
        if (writer.HasError()) state.SkipWithError("deflating failed");
    }
}

void DeflateWithZlib(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<uint8_t> output;
        DeflateByZlib(output);
    }
}

void InflateWithReader(benchmark::State& state) {
    std::vector<uint8_t> output(Size);
    for (auto _ : state) {
        IO::MemoryStreamReader source(Deflated().data(), uint32_t(Deflated().size()));
        IO::InflateStreamReader reader(&source);
        reader.ReadBytes(output.data(), Size);
    }
    if (output != Plain()) state.SkipWithError("inflating failed");
}

void InflateWithZlib(benchmark::State& state) {
    std::vector<uint8_t> output(Size);
    for (auto _ : state) {
        // uncompress takes the room from this variable and overwrites it with the length it
        // produced, so it is set anew in each pass.
        uLongf length = Size;
        uncompress(output.data(), &length, Deflated().data(), Deflated().size());
    }
    if (output != Plain()) state.SkipWithError("inflating failed");
}

const Measure deflate = Measure::AtMost("DeflateStreamWriter", 1.1, DeflateWithWriter, DeflateWithZlib);
const Measure inflate = Measure::AtMost("InflateStreamReader", 1.1, InflateWithReader, InflateWithZlib);

} // namespace
