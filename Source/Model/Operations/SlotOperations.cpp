/*
 * Changes what lighting fixtures hold in their slots and wheels, and which symbol plots draw for
 * fixtures and placed symbols. The commands for slots and wheels go through ForEachLamp, which
 * locks the project, visits the objects that pass the filter and hands the lamps among them to a
 * callback. What is given out is cloned for each place that receives it, so no two share one.
 * Removal works on the selection alone.
 */
#include "Model/Operations/SlotOperations.h"

#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Selection.h"

namespace Model::Operations {

using namespace Base;

template<class F>
static void ForEachLamp(Project& project, StateFilter which, F&& change) {
    // Held until the visit is over, so all lamps change within one lock.
    Document::WriteTransactionLock lock(&project);
    FunctionVisitor visitor(
        [&](Object* object) {
            if (auto* lamp = As<LightingFixture>(object)) change(*lamp);
        },
        which);
    project.VisitObjects(visitor);
}

void AddFilterOperation::Run(Project& project, StateFilter which, const Filter& filter) {
    ForEachLamp(project, which, [&](LightingFixture& lamp) {
        // Lamps without such a slot are passed over silently, even if they pass the filter.
        if (!lamp.HasFilterSlot) return;
        auto frame = std::make_unique<FrameList::Frame>(&project);
        // The frame is filled before it is inserted, so the list receives it complete.
        frame->Filter.Set(filter.Clone(&project), false);
        lamp.SlotFrames->Frames.Insert(std::move(frame));
    });
}

void AddGoboOperation::Run(Project& project, StateFilter which, const Gobo& gobo) {
    ForEachLamp(project, which, [&](LightingFixture& lamp) {
        if (!lamp.HasGoboSlot) return;
        auto frame = std::make_unique<FrameList::Frame>(&project);
        frame->Gobo.Set(gobo.Clone(&project), false);
        lamp.SlotFrames->Frames.Insert(std::move(frame));
    });
}

void ReplaceFrameListOperation::Run(Project& project, StateFilter which, const Core::Types::Uuid& replaced,
                                    const FrameList& frames) {
    ForEachLamp(project, which, [&](LightingFixture& lamp) {
        for (LightingFixtureWheel* wheel : lamp.Wheels) {
            // An empty wheel is ruled out first, as there is no list whose identifier could be
            // asked.
            if (!wheel->FrameList || wheel->FrameList->GetIdentifier() != replaced) continue;
            wheel->FrameList.Set(frames.Clone(&project));
        }
    });
}

template<class F>
static void RemoveFrames(Project& project, F&& matches) {
    ForEachLamp(project, StateFilter::Selected, [&](LightingFixture& lamp) {
        auto& frames = lamp.SlotFrames->Frames;
        // Runs backwards, because a removal shifts the frames behind it. If frames 1 and 2 match,
        // 2 goes first and 1 keeps its place; forwards, the second would slip past.
        for (uint32_t i = frames.GetCount(); i > 0; --i) {
            if (matches(*frames[i - 1])) frames.Remove(frames[i - 1]);
        }
    });
}

void RemoveSlotFramesOperation::RemoveFilters(Project& project) {
    RemoveFrames(project, [](const FrameList::Frame& frame) { return bool(frame.Filter); });
}

void RemoveSlotFramesOperation::RemoveGobos(Project& project) {
    RemoveFrames(project, [](const FrameList::Frame& frame) { return bool(frame.Gobo); });
}

void SetPlotSymbolOperation::Run(Project& project, StateFilter which, const PlotSymbol& symbol) {
    Document::WriteTransactionLock lock(&project);
    FunctionVisitor visitor(
        [&](Object* object) {
            // Chosen for a lamp, it isn't meant for what hangs there.
            if (Selection::HangsOnPassing(which, *object)) return;
            if (object->GetObjectType() == ObjectType::Fixture) {
                static_cast<Fixture*>(object)->PlotSymbol.Set(symbol.Clone(&project));
            } else if (auto* placed = As<Symbol>(object)) {
                placed->PlotSymbol.Set(symbol.Clone(&project));
            }
        },
        which);
    project.VisitObjects(visitor);
}

} // namespace Model::Operations
