/*
 * Times saving and loading a project of 20000 items in memory, each against zlib working on the
 * same project's bytes. GetProject builds the project once, Encode writes it in a given version,
 * and GetBytes keeps one packed and one plain encoding for the other functions. Save and Load go
 * through ProjectEncoding, while Deflate and Inflate call zlib directly on the plain encoding.
 */
#include "Benchmarks/Measure.h"
#include "Core/IO/Buffer.h"
#include "Model/Base/Labels/ReportItem.h"
#include "Model/Base/Project/ProjectEncoding.h"

#include <malloc.h>
#include <vector>
#include <zlib.h>

using namespace Core;
using Core::Types::Composite::Matrix4f;
using namespace Model::Base;

// Against the least that the encoding costs: compressing or inflating the same bytes.
namespace {

constexpr int Nodes = 20000;
constexpr int CompressionLevel = 2;

// The project is released from its owner and kept by reference, so it lives until the process
// ends. The write transaction spans the whole filling and ends when the lambda returns.
Project& GetProject() {
    static Project& project = []() -> Project& {
        Project& made = *Project::Create().release();
        Document::WriteTransactionLock lock(&made);
        for (int i = 0; i < Nodes; ++i) {
            auto item = std::make_unique<ReportItem>(&made);
            item->Note.Load((u"Upstage electrics, pipe {0}"_s).Arg(i));
            // Items stand in rows of 40, because i / 40 is a whole-number division: item 83 gets x
            // = 3 and z = 2. Its rotation differs from its neighbours', so the matrices do not
            // simply repeat.
            item->Transformation.Load(Matrix4f::RotationY(float(i)) *
                                      Matrix4f::Translation(float(i % 40), 0, float(i / 40)));
            made.Objects.Add(std::move(item));
        }
        return made;
    }();
    return project;
}

void Encode(IO::Buffer& bytes, uint32_t version) {
    IO::MemoryStreamWriter writer(&bytes);
    ProjectSerializationContext context(version);
    ProjectEncoding::WriteStream(GetProject(), context, writer);
}

// Any version other than the current one selects the plain bytes, which is why callers can pass 0.
// The first call makes both encodings, whichever was asked for, and neither is freed.
const IO::Buffer& GetBytes(uint32_t version) {
    auto make = [](uint32_t version) {
        IO::Buffer* bytes = new IO::Buffer;
        Encode(*bytes, version);
        return bytes;
    };
    static const IO::Buffer& packed = *make(SoftwareVersion::Current);
    static const IO::Buffer& plain = *make(2019000002); // the last that does not compress
    return version == SoftwareVersion::Current ? packed : plain;
}

void Save(benchmark::State& state) {
    // Builds the project before the clock starts.
    GetProject();
    for (auto _ : state) {
        IO::Buffer bytes;
        Encode(bytes, SoftwareVersion::Current);
    }
}

void Deflate(benchmark::State& state) {
    const IO::Buffer& plain = GetBytes(0);
    std::vector<Bytef> packed(compressBound(plain.GetLength()));
    for (auto _ : state) {
        // On entry this is the room in the output and on return the compressed length, so it has
        // to be set again in each pass.
        uLongf size = packed.size();
        compress2(packed.data(), &size, plain.GetData(), plain.GetLength(), CompressionLevel);
    }
}

void Load(benchmark::State& state) {
    // The heap keeps its pages, or every pass would measure how fast the kernel hands them out again.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    const IO::Buffer& bytes = GetBytes(SoftwareVersion::Current);
    for (auto _ : state) {
        IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetLength());
        ProjectDeserializationContext context;
        LoadResult result;
        auto project = ProjectEncoding::ReadStream(context, reader, result);
        // Checking the count and destroying 20000 items are not part of loading, so both happen
        // while the clock stands still.
        state.PauseTiming();
        if (!project || project->Objects.GetCount() != Nodes) state.SkipWithError("not loaded");
        project.reset();
        state.ResumeTiming();
    }
}

void Inflate(benchmark::State& state) {
    std::vector<Bytef> plain(GetBytes(0).GetLength());
    // compressBound gives the largest size that the compressed data can reach, so the one
    // compression before the loop cannot run out of room.
    std::vector<Bytef> packed(compressBound(plain.size()));
    uLongf packedSize = packed.size();
    compress2(packed.data(), &packedSize, GetBytes(0).GetData(), plain.size(), CompressionLevel);
    for (auto _ : state) {
        uLongf size = plain.size();
        uncompress(plain.data(), &size, packed.data(), packedSize);
    }
}

const ::Measure saving = ::Measure::AtMost("saving a project", 2, Save, Deflate);
const ::Measure loading = ::Measure::AtMost("loading a project", 2, Load, Inflate);

} // namespace
