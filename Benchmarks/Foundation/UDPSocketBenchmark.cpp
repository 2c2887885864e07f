/*
 * Times the receiving of 100 queued datagrams, through UDPSocket with an EventManager and in a
 * bare recvfrom loop on a thread. Both deliver to a Counter, whose Measure sends a batch off the
 * clock, then opens start_ and waits for done_. The receiving thread blocks in its first datagram
 * until start_ opens, and releases done_ after the last. Both functions bind the same port, so
 * they cannot run at the same time.
 */
#include "Benchmarks/Measure.h"
#include "Core/Networking/SocketAddress.h"
#include "Core/Networking/UDPSocket.h"

#include <semaphore>
#include <thread>

using namespace Core;
using namespace Core::Networking;

namespace {

constexpr uint32_t Loopback = 0x7F000001;
constexpr uint16_t Port = 47613;
constexpr int Count = 100; // fits into a socket's queue

/// What both receivers do with datagrams: the first one waits until all others are queued, so that only receiving is
/// measured and not the sender.
class Counter final : public UDPSocket::Handler {
  public:
    // Only the number of calls matters and no argument is used, so the bare loop can pass null and
    // zeros. count_ is touched by the receiving side alone and needs no lock.
    void OnDatagram(UDPSocket*, uint32_t, uint16_t, const uint8_t*, uint32_t) override {
        if (count_ == 0) start_.acquire();
        if (++count_ < Count) return;
        count_ = 0;
        done_.release();
    }

    void Measure(benchmark::State& state) {
        Platform::Descriptor sender(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
        sockaddr_in target = MakeSocketAddress(Loopback, Port);
        const uint8_t levels[530] = {};
        for (auto _ : state) {
            state.PauseTiming();
            for (int i = 0; i < Count; ++i) {
                sendto(sender.Get(), levels, sizeof levels, 0, reinterpret_cast<sockaddr*>(&target), sizeof target);
            }
            state.ResumeTiming();
            start_.release();
            // Returns only after all 100 datagrams have arrived, so a lost one would leave this
            // waiting. Count therefore has to stay within what the socket's queue holds.
            done_.acquire();
        }
    }

  private:
    int count_ = 0;
    std::binary_semaphore start_{0};
    std::binary_semaphore done_{0};
};

void ReceiveByEventManager(benchmark::State& state) {
    std::unique_ptr<EventManager> manager = EventManager::Create(u"Benchmark"_s);
    // Declared before the socket and so destroyed after it, because the socket is given a pointer
    // to it.
    Counter counter;
    UDPSocket socket;
    if (!socket.Bind(manager.get(), &counter, Loopback, 0, Port, 0)) return state.SkipWithError("the port is taken");
    counter.Measure(state);
}

void ReceiveInALoop(benchmark::State& state) {
    Platform::Descriptor socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    sockaddr_in local = MakeSocketAddress(Loopback, Port);
    if (bind(socket.Get(), reinterpret_cast<sockaddr*>(&local), sizeof local) != 0) {
        return state.SkipWithError("the port is taken");
    }
    Counter counter;
    std::thread receiver([&] {
        uint8_t bytes[UDPSocket::MaximumMessageSize];
        while (recvfrom(socket.Get(), bytes, sizeof bytes, 0, nullptr, nullptr) > 0) {
            counter.OnDatagram(nullptr, 0, 0, bytes, 0);
        }
    });
    counter.Measure(state);
    // Ends the recvfrom that the receiver is blocked in, which lets its loop finish. The thread
    // uses the socket and the counter by reference, so it has to be joined before they go.
    shutdown(socket.Get(), SHUT_RD);
    receiver.join();
}

const Measure receive = Measure::AtLeast("UDPSocket", 0.7, ReceiveByEventManager, ReceiveInALoop);

} // namespace
