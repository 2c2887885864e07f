/*
 * Times the parsing of a block tree with about a million nodes from memory, against adding up the
 * same bytes and allocating as many nodes of equal size. Bytes builds the tree once, writes it
 * into a buffer and keeps that for both functions. In both loops the nodes are freed while the
 * clock stands still.
 */
#include "Benchmarks/Measure.h"
#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

#include <numeric>

using namespace Core;

namespace {

constexpr uint32_t Groups = 50000;
constexpr uint32_t GroupSize = 19; // with the groups themselves a million nodes

const IO::Buffer& Bytes() {
    static const IO::Buffer& bytes = []() -> const IO::Buffer& {
        std::unique_ptr<IO::BlockTree> root(IO::BlockTree::Create(u"Project"_s, nullptr));
        for (uint32_t i = 0; i < Groups; ++i) {
            IO::BlockTree* group = IO::BlockTree::Create(u"Fixture"_s, root.get());
            // The largest value is 49999 * 18 = 899982, far within 32 bits.
            for (uint32_t k = 0; k < GroupSize; ++k) group->PutUInt32(nullptr, (u"Value{0}"_s).Arg(k), i * k);
        }
        IO::Buffer& result = *new IO::Buffer;
        IO::MemoryStreamWriter writer(&result);
        root->Write(&writer);
        return result;
    }();
    return bytes;
}

void Parse(benchmark::State& state) {
    std::span<const uint8_t> bytes(Bytes().GetData(), Bytes().GetLength());
    for (auto _ : state) {
        // Reading uses up the reader, so each pass needs a new one at the start of the bytes.
        IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        std::unique_ptr<IO::BlockTree> root(IO::BlockTree::ParseFromStream(nullptr, 1, &reader));
        state.PauseTiming();
        if (!root) state.SkipWithError("parsing failed");
        root.reset();
        state.ResumeTiming();
    }
}

/// Reads the bytes once and allocates as many nodes of the same size.
void ReadAndAllocate(benchmark::State& state) {
    std::span<const uint8_t> bytes(Bytes().GetData(), Bytes().GetLength());
    // The link and the rest add up to the size of a BlockTree, so the allocator gets requests of
    // that same size.
    struct Node {
        Node* next;
        char rest[sizeof(IO::BlockTree) - sizeof(Node*)];
    };
    for (auto _ : state) {
        benchmark::DoNotOptimize(std::accumulate(bytes.begin(), bytes.end(), 0u));
        Node* first = nullptr;
        // Points at the link to be filled next, first the head and then the next field of the
        // newest node, so the list grows at its end without a special case.
        Node** end = &first;
        // 50000 groups of 19 values and the group itself, plus the root, make 1000001 nodes.
        for (uint32_t i = 0; i < Groups * (GroupSize + 1) + 1; ++i) {
            *end = new Node{};
            end = &(*end)->next;
        }
        *end = nullptr;
        state.PauseTiming();
        while (first) delete std::exchange(first, first->next);
        state.ResumeTiming();
    }
}

const Measure parse = Measure::AtMost("BlockTree::ParseFromStream", 2, Parse, ReadAndAllocate);

} // namespace
