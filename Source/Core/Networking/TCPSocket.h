#pragma once

#include "Core/EventManager.h"
#include "Core/IO/Buffer.h"

namespace Core::Networking {

/// The client's end of a TCP connection. Closed by deleting it.
class TCPSocket final : public Destructable, EventManager::SocketHandler {
  public:
    /// Called on the manager's thread; each call may delete the socket.
    class Handler {
      public:
        /// The handler takes what it understands from the front and leaves the rest for the next call.
        virtual void OnData(TCPSocket* socket, IO::Buffer& received) = 0;
        /// The connection ended. Comes once.
        virtual void OnClosed(TCPSocket* socket) = 0;

      protected:
        ~Handler() = default;
    };

    TCPSocket() = default;
    TCPSocket(const TCPSocket&) = delete;
    ~TCPSocket() override;

    /// Waits for the peer's answer for at most `timeout` milliseconds.
    bool Connect(EventManager* manager, Handler* handler, uint32_t address, uint16_t port, uint32_t timeout);
    /// Never waits. False, with nothing queued, when the connection has ended or the peer has stopped reading.
    bool Send(const void* bytes, uint32_t length);

  private:
    void OnRead(int socket) override;
    void OnWrite(int socket) override;
    void OnClose(int socket) override;

    EventManager* manager_ = nullptr;
    Handler* handler_ = nullptr;
    Platform::Descriptor socket_;
    IO::Buffer received_;
    std::mutex sendLock_;
    IO::Buffer pending_;
    bool connected_ = false;
};

} // namespace Core::Networking
