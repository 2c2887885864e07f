/*
 * Calls handlers when their sockets or timers have something to report. Registering has the poller
 * watch a descriptor and stores the handler under the id that Watch returns; HandleMessage looks
 * up the id of each notice among the timers, then among the sockets. lock_ guards both maps and
 * stays held during the handler's call, so unregistering from another thread waits until that call
 * is over. The lock is recursive, so a handler may register and unregister from within a call.
 */
#include "Core/EventManager.h"

#include "Core/Log.h"

#include <sys/socket.h>

#include <algorithm>

namespace Core {

static int GetOption(int socket, int option) {
    int value = 0;
    socklen_t size = sizeof value;
    // If this fails, value stays 0, which RegisterSocket takes for a stream.
    getsockopt(socket, SOL_SOCKET, option, &value, &size);
    return value;
}

EventManager::EventManager(const Types::String& name)
    : WindowThread((u"{0} EventManager"_s).Arg(name), 0) {}

std::unique_ptr<EventManager> EventManager::Create(const Types::String& name) {
    std::unique_ptr<EventManager> manager(new EventManager(name));
    if (!manager->Start()) return nullptr;
    return manager;
}

EventManager::~EventManager() {
    {
        CriticalSectionGuard guard(lock_);
        if (!sockets_.empty()) {
            Log(LogLevel::Error, u"Core::EventManager::~EventManager"_s, u"Registered sockets left!"_s);
        }
        for (auto& [id, socket] : sockets_) GetPoller().Unwatch(socket.socket);
        sockets_.clear();
        timers_.clear();
    }
    // Outside the lock, which the thread may need to finish a notice.
    Join();
}

bool EventManager::RegisterSocket(SocketHandler* handler, int socket) {
    // Found out once, so a listening socket has to be listening before it is registered.
    SocketKind kind = GetOption(socket, SO_ACCEPTCONN)           ? SocketKind::Listening
                      : GetOption(socket, SO_TYPE) == SOCK_DGRAM ? SocketKind::Datagram
                                                                 : SocketKind::Stream;
    CriticalSectionGuard guard(lock_);
    // Under the lock, so that a notice that comes at once still finds its entry.
    uint64_t id = GetPoller().Watch(socket);
    if (id) sockets_.emplace(id, Socket{handler, socket, kind});
    return id != 0;
}

void EventManager::UnregisterSocket(SocketHandler* handler, int socket) {
    CriticalSectionGuard guard(lock_);
    auto found = std::ranges::find_if(
        sockets_, [&](const auto& entry) { return entry.second.handler == handler && entry.second.socket == socket; });
    if (found == sockets_.end()) return;
    GetPoller().Unwatch(socket);
    sockets_.erase(found);
}

bool EventManager::RegisterTimer(TimerHandler* handler, int32_t identifier, uint32_t milliseconds) {
    Platform::Timer timer(milliseconds);
    CriticalSectionGuard guard(lock_);
    uint64_t id = GetPoller().Watch(timer.GetDescriptor());
    if (id) timers_.emplace(id, Timer{handler, identifier, std::move(timer)});
    return id != 0;
}

void EventManager::UnregisterTimer(TimerHandler* handler, int32_t identifier) {
    CriticalSectionGuard guard(lock_);
    auto found = std::ranges::find_if(timers_, [&](const auto& entry) {
        return entry.second.handler == handler && entry.second.identifier == identifier;
    });
    if (found == timers_.end()) return;
    // Before the erase, which destroys the timer that is asked for its descriptor.
    GetPoller().Unwatch(found->second.timer.GetDescriptor());
    timers_.erase(found);
}

void EventManager::HandleMessage(const Platform::Poller::Notice& notice) {
    CriticalSectionGuard guard(lock_);
    if (auto timer = timers_.find(notice.id); timer != timers_.end()) {
        if (timer->second.timer.TakeTick()) timer->second.handler->OnTimer(timer->second.identifier);
    } else if (auto socket = sockets_.find(notice.id); socket != sockets_.end()) {
        // Passes a copy, as the handler may erase the entry while HandleSocket still needs it. A
        // notice whose id is in neither map is dropped.
        HandleSocket(notice, Socket(socket->second));
    }
}

// After a call the handler may be gone, and the registration with it.
void EventManager::HandleSocket(const Platform::Poller::Notice& notice, const Socket& socket) {
    if (notice.writable) {
        socket.handler->OnWrite(socket.socket);
        if (!sockets_.contains(notice.id)) return;
    }
    if (notice.ended) {
        if (socket.kind == SocketKind::Datagram) {
            GetOption(socket.socket, SO_ERROR); // reading a passing error clears it
        } else {
            char next;
            // Received data may still be waiting after the other side has closed. It is only
            // peeked at here and left for OnRead; OnClose comes once nothing is left or the socket
            // has failed.
            if (recv(socket.socket, &next, 1, MSG_PEEK | MSG_DONTWAIT) <= 0) {
                GetPoller().Unwatch(socket.socket);
                socket.handler->OnClose(socket.socket);
                return;
            }
        }
    }
    if (!notice.readable) return;
    if (socket.kind == SocketKind::Listening) {
        socket.handler->OnAccept(socket.socket);
    } else {
        socket.handler->OnRead(socket.socket);
    }
}

} // namespace Core
