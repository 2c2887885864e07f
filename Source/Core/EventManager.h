#pragma once

#include "Core/CriticalSection.h"
#include "Core/WindowThread.h"
#include "Platform/Timer.h"

namespace Core {

/// Turns what happens on sockets, and the ticks of timers, into calls of handlers on its own thread.
/// Registering and unregistering is allowed from every thread, also inside a handler. Handlers run one at a time under
/// the manager's lock, and unregistering from another thread waits for a running one: never do that while holding a
/// lock that a handler takes.
class EventManager final : public WindowThread {
  public:
    /// A handler may unregister, close and delete its socket in any of these calls.
    class SocketHandler {
      public:
        /// A connection waits to be accepted.
        virtual void OnAccept(int socket) {}
        /// Repeats while there is something to read.
        virtual void OnRead(int socket) = 0;
        /// Once after the registration, and once after each RequestWrite, as soon as the socket takes data.
        virtual void OnWrite(int socket) {}
        /// Once, when all that the peer sent has been read. No further call follows.
        virtual void OnClose(int socket) {}

      protected:
        ~SocketHandler() = default;
    };

    class TimerHandler {
      public:
        virtual void OnTimer(int32_t identifier) = 0;

      protected:
        ~TimerHandler() = default;
    };

    /// Null when the thread can't be started.
    static std::unique_ptr<EventManager> Create(const Types::String& name);
    ~EventManager() override;

    /// The socket must not block. It stays the caller's, who unregisters it before closing it.
    bool RegisterSocket(SocketHandler* handler, int socket);
    void UnregisterSocket(SocketHandler* handler, int socket);
    /// Takes no lock that handlers run under.
    void RequestWrite(int socket) { GetPoller().RequestWritable(socket); }

    /// Ticks that a busy manager missed are not made up for.
    bool RegisterTimer(TimerHandler* handler, int32_t identifier, uint32_t milliseconds);
    void UnregisterTimer(TimerHandler* handler, int32_t identifier);

  private:
    enum class SocketKind { Listening, Stream, Datagram };
    struct Socket {
        SocketHandler* handler;
        int socket;
        SocketKind kind;
    };
    struct Timer {
        TimerHandler* handler;
        int32_t identifier;
        Platform::Timer timer;
    };

    explicit EventManager(const Types::String& name);
    void HandleMessage(const Platform::Poller::Notice& notice) override;
    void HandleSocket(const Platform::Poller::Notice& notice, const Socket& socket);

    CriticalSection lock_;
    std::unordered_map<uint64_t, Socket> sockets_;
    std::unordered_map<uint64_t, Timer> timers_;
};

} // namespace Core
