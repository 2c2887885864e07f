/*
 * Times two hot paths of the document model against plain equivalents: a read lock that is taken
 * and released, and a property that is set many times in one transaction. Each pair is handed to
 * Measure with a limit of 3, the document's function first and its yardstick second.
 */
#include "Benchmarks/Measure.h"
#include "Model/Base/Document/DocumentProperty.h"

#include <shared_mutex>

using namespace Model::Base;

namespace {

void DocumentRead(benchmark::State& state) {
    DocumentLock lock;
    for (auto _ : state) {
        lock.BeginRead();
        lock.EndRead();
    }
}

void SharedMutexRead(benchmark::State& state) {
    std::shared_mutex lock;
    for (auto _ : state) {
        lock.lock_shared();
        // Makes the compiler assume that memory is used here, so that it cannot move or merge
        // memory accesses across the point between locking and unlocking.
        benchmark::ClobberMemory();
        lock.unlock_shared();
    }
}

constexpr int Edits = 4096;

void SetProperty(benchmark::State& state) {
    Document document;
    document.Attach(nullptr, false, false);
    DocumentProperty<int32_t> number(&document, 0x60001);
    for (auto _ : state) {
        document.BeginWrite(Document::BeginMode::NewGroup);
        for (int i = 0; i < Edits; ++i) number.Set(i);
        // The commit and the clearing of the history stay off the clock, so the time is that of
        // Set inside an open transaction. Clearing also keeps undo steps from piling up over the
        // passes.
        state.PauseTiming();
        document.EndWrite(Document::EndMode::Commit);
        document.GetUndo().Clear();
        state.ResumeTiming();
    }
}

class Listener {
  public:
    virtual ~Listener() = default;
    virtual void Changed() = 0;
};
class CountingListener final : public Listener {
  public:
    void Changed() override { ++count; }
    int count = 0;
};

/// The least that recording and telling can cost: an allocation of a step's size and a virtual call.
void CallAndAllocate(benchmark::State& state) {
    std::unique_ptr<Listener> listener = std::make_unique<CountingListener>();
    // Lets the pointer escape, so that the compiler cannot assume which class is behind it and
    // replace the virtual call by a plain increment.
    benchmark::DoNotOptimize(listener);
    struct Step {
        char bytes[32];
    };
    for (auto _ : state) {
        std::vector<std::unique_ptr<Step>> steps;
        for (int i = 0; i < Edits; ++i) {
            steps.push_back(std::make_unique<Step>());
            listener->Changed();
        }
        state.PauseTiming();
        steps.clear();
        state.ResumeTiming();
    }
}

const Measure reading = Measure::AtMost("Document::BeginRead", 3, DocumentRead, SharedMutexRead);
const Measure setting = Measure::AtMost("DocumentProperty::Set", 3, SetProperty, CallAndAllocate);

} // namespace
