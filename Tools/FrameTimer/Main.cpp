// Draws the first live view of a project without a window, and says in one line what a picture takes:
// FrameTimer PROJECT [COUNT [QUALITY [WIDTH HEIGHT]]]
// Qualities from 11 on always draw the same size, which two versions of the program need to be compared.

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Concurrency/WorkerThread.h"
#include "Core/Networking/Network.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/ViewportRenderer.h"

#include <chrono>
#include <cstdio>
#include <ctime>
#include <numeric>
#include <thread>

using namespace UI::Gx;
using namespace Model::Base;
using namespace std::chrono_literals;
using Core::Types::String;

namespace {

/// Mean milliseconds from each mark of the pictures to the next.
class Times {
  public:
    void Add(const FrameTimes::Results& results) {
        // Mark 0 has no mark before it, so the loop starts at 1 and sums_[0] stays 0. The factor
        // 1000 turns seconds into milliseconds.
        for (uint32_t i = 1; i < FrameMarkCount; ++i) sums_[i] += results.sincePrevious[i] * 1000;
        ++count_;
    }
    // Divides by count_, so Add must have run at least once. The check of COUNT in main sees to
    // that.
    double Get(FrameMark mark) const { return sums_[size_t(mark)] / count_; }
    // The spans between marks follow one another, so the sum of their means is the mean time from
    // the first mark to the last.
    double GetAll() const { return std::accumulate(std::begin(sums_), std::end(sums_), 0.0) / count_; }

  private:
    double sums_[FrameMarkCount] = {};
    int count_ = 0;
};

// Takes the first match in the project's order, and gives null if there is none, which main
// reports.
SimulatorView* FindLiveView(Project& project) {
    for (SimulatorView* view : project.SimulatorViews) {
        if (view->GetModelSpace() == ModelSpace::Live && view->HasSolidFaces()) return view;
    }
    return nullptr;
}

} // namespace

int main(int argumentCount, char** arguments) {
    // Looks at an argument only if it was given. std::atoi returns 0 for text without a number, so
    // a COUNT of "abc" is refused below, while such a QUALITY leaves the default in place.
    auto getNumber = [&](int index, int fallback) {
        return index < argumentCount ? std::atoi(arguments[index]) : fallback;
    };
    const int count = getNumber(2, 30), quality = getNumber(3, 0);
    const int width = getNumber(4, 1280), height = getNumber(5, 720);
    if (argumentCount < 2 || count <= 0 || width <= 0 || height <= 0) {
        std::fputs("FrameTimer PROJECT [COUNT [QUALITY [WIDTH HEIGHT]]]\n", stderr);
        return 2;
    }
    // EmbeddedResources is the table that ResourceCompiler writes. It is set before the renderer
    // and the global resources are created.
    Core::Resources::SetTable(EmbeddedResources);
    Core::Concurrency::WorkerThread::StartPool();
    Model::RealTime::RealTimeManager realTime;
    ProjectDeserializationContext context;
    LoadResult result;
    const std::unique_ptr<Project> project = ProjectFile::Load(context, String::FromNative(arguments[1]), result);
    // A step that fails leaves null for the steps that depend on it, so nothing is called on a
    // missing object. The check below picks its message in the order project, view, drawing.
    SimulatorView* view = project ? FindLiveView(*project) : nullptr;
    const std::unique_ptr<Renderer> renderer = Renderer::Create();
    const std::unique_ptr<GlobalResources> resources = renderer ? GlobalResources::Create(*renderer) : nullptr;
    if (!view || !resources) {
        std::fputs(!project ? "The project can't be read.\n"
                   : !view  ? "The project has no live view.\n"
                            : "This machine can't draw.\n",
                   stderr);
        return 1;
    }

    ViewportOptions options;
    if (quality) options.quality = Quality(quality);
    ViewportRenderer viewport(*project, *resources);
    const auto target = renderer->CreateTexture(
        {.format = TextureFormat::Bgra8Srgb, .width = uint32_t(width), .height = uint32_t(height)});
    // One complete picture, used both for warming up and for measuring. Reading a pixel back needs
    // the finished picture, so the time of a turn includes the work of the graphics processor, and
    // unfinished pictures don't pile up.
    auto draw = [&] {
        // The tick comes before GetTime, so that the picture is drawn for the moment to which the
        // project was just advanced.
        realTime.Tick(project.get());
        options.time = realTime.GetTime();
        viewport.Render(target, *view, options);
        std::byte pixel[4];
        target->Read(pixel, 0, 0, 1, 1);
    };
    // Lamps take a moment until they show their levels, and the resolution until it fits the machine.
    for (const auto end = std::chrono::steady_clock::now() + 5s; std::chrono::steady_clock::now() < end;) draw();

    ProjectRenderer& scene = ProjectRenderer::Get(*project, *resources);
    // These counters also contain the warm-up. Their values from before the measured loop are
    // subtracted at the end.
    const uint32_t draws = renderer->GetDrawCount(), shadowMaps = scene.GetLights().GetShadowMapCount();
    const auto start = std::chrono::steady_clock::now();
    // On POSIX systems std::clock adds up the processor time of all threads: four threads that are
    // busy for 10 ms count as 40 ms. The result can therefore exceed the elapsed time.
    const std::clock_t processorStart = std::clock();
    Times times;
    for (int i = 0; i < count; ++i) {
        draw();
        times.Add(viewport.GetLive().GetTimes().GetLast());
    }
    const std::chrono::duration<double, std::milli> elapsed = std::chrono::steady_clock::now() - start;
    const double processorTime = double(std::clock() - processorStart) * 1000 / CLOCKS_PER_SEC;
    // Lights and tiles are counted once, after the last picture, so they are a snapshot and not
    // means like the times.
    uint32_t lights = 0, tiles = 0;
    for (const auto& group : scene.GetLights().GetGroups()) {
        lights += group->CountLitMembers();
        if (group->HasLitMember()) tiles += group->GetBuffer()->CountAssignments();
    }
    // The size really drawn, which can differ from the WIDTH and HEIGHT of the target because the
    // resolution adapts.
    const PictureSize size = viewport.GetLive().GetSize(), hazeSize = GetHazeSize(size);
    // The counter differences are divided as double to keep fractions: 45 shadow maps in 30
    // pictures print as 1.5.
    std::printf("%.1f ms a picture, %.1f ms of all processors; %.1f ms drawing: preparation %.1f, mirrors %.1f, "
                "surfaces %.1f, haze %.1f, "
                "transparent %.1f, camera %.1f; %u lights in %u tiles, %.1f shadow maps, %.1f draws, %u x %u, haze "
                "%u x %u\n",
                elapsed.count() / count, processorTime / count, times.GetAll(), times.Get(FrameMark::Preparation),
                times.Get(FrameMark::Mirrors), times.Get(FrameMark::Surfaces), times.Get(FrameMark::Haze),
                times.Get(FrameMark::TransparentBodies), times.Get(FrameMark::End), lights, tiles,
                double(scene.GetLights().GetShadowMapCount() - shadowMaps) / count,
                double(renderer->GetDrawCount() - draws) / count, size.width, size.height, hazeSize.width,
                hazeSize.height);
    Core::Concurrency::WorkerThread::StopPool();
    return 0;
}
