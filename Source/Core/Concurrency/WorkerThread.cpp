/*
 * Runs posted jobs on threads that share one table of 48 slots. Submit puts a job into a free slot
 * and raises its batch count; a worker in Run marks the slot as running, calls the job without the
 * mutex, lowers the count and frees the slot. WaitForGroup sleeps until the count is back at 0 or
 * the pool has no workers. One mutex guards the table, the worker list and the batch counts, and
 * one condition serves workers, submitters and waiters alike, so a wake-up has to go to all of
 * them.
 */
#include "Core/Concurrency/WorkerThread.h"

#include <algorithm>
#include <array>
#include <condition_variable>
#include <mutex>
#include <vector>

namespace Core::Concurrency {

namespace {

struct Slot {
    enum { Free, Queued, Running } state = Free;
    int32_t* batch = nullptr;
    WorkerThread::Job job;
};

struct Pool {
    std::mutex mutex;
    std::condition_variable condition;
    std::array<Slot, 48> slots;
    bool stopping = false;
    std::vector<std::unique_ptr<WorkerThread>> workers;

    Slot* Find(int state) {
        auto found = std::ranges::find(slots, state, &Slot::state);
        return found == slots.end() ? nullptr : &*found;
    }
};

// Never destroyed: a late thread may still ask for it while the process ends.
Pool& GetPool() {
    static Pool& pool = *new Pool;
    return pool;
}

thread_local bool isWorker = false;

} // namespace

WorkerThread::WorkerThread()
    : Thread(u"Concurrency Worker Thread"_s) {}

uint32_t WorkerThread::GetCount() {
    std::lock_guard guard(GetPool().mutex);
    return uint32_t(GetPool().workers.size());
}

void WorkerThread::StartPool(uint32_t count) {
    Pool& pool = GetPool();
    for (count = std::min(count, MaximumCount); count > 0; --count) {
        std::unique_ptr<WorkerThread> worker(new WorkerThread);
        if (!worker->Start()) return;
        std::lock_guard guard(pool.mutex);
        pool.workers.push_back(std::move(worker));
    }
}

void WorkerThread::StopPool() {
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    pool.stopping = true;
    pool.condition.notify_all();
    auto workers = std::move(pool.workers);
    pool.workers.clear();
    lock.unlock();
    // Joined without the mutex, which a worker needs to finish its job and to see the flag.
    for (auto& worker : workers) worker->Join();
    lock.lock();
    pool.slots = {};
    pool.stopping = false;
}

void WorkerThread::Submit(int32_t* batch, Job job) {
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    Slot* slot = pool.Find(Slot::Free);
    if (isWorker) {
        // Queued only while a worker is left for it: were all of them to wait for nested jobs, nobody would do those.
        if (size_t(std::ranges::count(pool.slots, Slot::Free, &Slot::state)) <=
            pool.slots.size() - pool.workers.size()) {
            // With 8 workers, 41 free slots let the job be queued and 40 don't.
            slot = nullptr;
        }
    } else {
        // The predicate also fills in the slot it finds. The workers may go during the wait, and
        // then the job runs right here.
        pool.condition.wait(lock, [&] { return pool.workers.empty() || (slot = pool.Find(Slot::Free)); });
    }
    if (!slot || pool.workers.empty()) {
        lock.unlock();
        job();
        return;
    }
    *slot = {Slot::Queued, batch, std::move(job)};
    if (batch) ++*batch;
    pool.condition.notify_all();
}

void WorkerThread::WaitForGroup(const int32_t* batch) {
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    pool.condition.wait(lock, [&] { return pool.workers.empty() || *batch == 0; });
}

void WorkerThread::Run() {
    isWorker = true;
    Pool& pool = GetPool();
    std::unique_lock lock(pool.mutex);
    while (!pool.stopping) {
        Slot* slot = pool.Find(Slot::Queued);
        if (!slot) {
            pool.condition.wait(lock);
            continue;
        }
        slot->state = Slot::Running;
        lock.unlock();
        // Find passes over a running slot and StopPool clears the table only after the join, so
        // the job needs no mutex.
        slot->job();
        slot->job = nullptr; // what it captured may take other locks when it goes
        lock.lock();
        if (slot->batch) --*slot->batch;
        *slot = {};
        pool.condition.notify_all();
    }
}

} // namespace Core::Concurrency
