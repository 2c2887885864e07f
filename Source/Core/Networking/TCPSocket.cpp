/*
 * Connects with a time limit, then leaves sending and receiving to the event manager's callbacks.
 * Send only queues bytes under the lock and asks for a write; OnWrite passes on what the system
 * accepts and asks again for the rest. OnRead gathers incoming bytes in a buffer that the handler
 * empties from the front. When the connection ends, OnClose first makes Send refuse and then tells
 * the handler.
 */
#include "Core/Networking/TCPSocket.h"

#include "Core/Networking/SocketAddress.h"

#include <netinet/tcp.h>
#include <poll.h>

#include <chrono>

namespace Core::Networking {

/// 0 once the socket is connected, otherwise what kept it from that.
static int WaitForConnection(int socket, std::chrono::milliseconds timeout) {
    auto end = std::chrono::steady_clock::now() + timeout;
    pollfd wanted = {.fd = socket, .events = POLLOUT, .revents = 0};
    int ready;
    do {
        // Worked out anew after each interruption by a signal, so that signals don't lengthen the
        // wait. Rounding up keeps a remaining fraction of a millisecond from becoming 0, and the
        // lower bound matters because poll takes a negative time as no limit.
        auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        ready = poll(&wanted, 1, int(std::max<int64_t>(left.count(), 0)));
    } while (ready < 0 && errno == EINTR);
    if (ready <= 0) return ETIMEDOUT;
    // A refused connection makes the socket writable too.
    int error = 0;
    socklen_t size = sizeof error;
    return getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 ? error : errno;
}

bool TCPSocket::Connect(EventManager* manager, Handler* handler, uint32_t address, uint16_t port, uint32_t timeout) {
    if (socket_) return false;
    Platform::Descriptor descriptor(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP));
    if (!descriptor) return false;
    SetSocketOption(descriptor.Get(), IPPROTO_TCP, TCP_NODELAY, 1);
    sockaddr_in peer = MakeSocketAddress(address, port);
    if (connect(descriptor.Get(), reinterpret_cast<sockaddr*>(&peer), sizeof peer) != 0) {
        if (errno != EINPROGRESS) return false;
        if (WaitForConnection(descriptor.Get(), std::chrono::milliseconds(timeout)) != 0) return false;
    }
    // All of this is in place before registering, since callbacks may come from then on.
    manager_ = manager;
    handler_ = handler;
    socket_ = std::move(descriptor);
    connected_ = true;
    if (manager->RegisterSocket(this, socket_.Get())) return true;
    connected_ = false;
    socket_.Close();
    return false;
}

TCPSocket::~TCPSocket() {
    if (socket_) manager_->UnregisterSocket(this, socket_.Get());
}

bool TCPSocket::Send(const void* bytes, uint32_t length) {
    std::lock_guard guard(sendLock_);
    // The queue never exceeds the limit, so the subtraction can't wrap, whereas a sum with a huge
    // length could.
    if (!connected_ || length > QueueLimit - pending_.GetLength() || !pending_.Append(bytes, length)) return false;
    manager_->RequestWrite(socket_.Get());
    return true;
}

void TCPSocket::OnRead(int socket) {
    uint8_t bytes[2048];
    ssize_t count = recv(socket, bytes, sizeof bytes, 0);
    if (count <= 0) return;
    if (received_.GetLength() + count > QueueLimit || !received_.Append(bytes, uint32_t(count))) {
        // The peer sends what nobody understands.
        manager_->UnregisterSocket(this, socket);
        OnClose(socket);
        return;
    }
    // The handler may delete this socket, so nothing may touch a member afterwards.
    handler_->OnData(this, received_);
}

void TCPSocket::OnWrite(int socket) {
    std::lock_guard guard(sendLock_);
    if (pending_.GetLength() == 0) return;
    // The system may take only a part: of 10000 bytes waiting it may accept 4000, and the other
    // 6000 stay in front for the next call.
    ssize_t count = send(socket, pending_.GetData(), pending_.GetLength(), MSG_NOSIGNAL);
    if (count > 0) pending_.Discard(uint32_t(count));
    // After an error the end of the connection is reported by itself.
    if (pending_.GetLength() > 0 && (count > 0 || errno == EAGAIN)) manager_->RequestWrite(socket);
}

void TCPSocket::OnClose(int) {
    {
        // Released before the handler is called, which may delete this object along with the lock,
        // or call Send, which takes it again.
        std::lock_guard guard(sendLock_);
        connected_ = false;
    }
    handler_->OnClosed(this);
}

} // namespace Core::Networking
