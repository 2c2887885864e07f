#pragma once

#include "Core/EventManager.h"

#include <vector>

namespace Core::Networking {

/// Sends and receives datagrams on one of the machine's interfaces, broadcasts and joined groups included.
class UDPSocket final : public Destructable, EventManager::SocketHandler {
  public:
    class Handler {
      public:
        /// On the manager's thread; may close or delete the socket. The bytes are valid only during the call.
        virtual void OnDatagram(UDPSocket* socket, uint32_t address, uint16_t port, const uint8_t* bytes,
                                uint32_t length) = 0;

      protected:
        ~Handler() = default;
    };

    static constexpr uint32_t MaximumMessageSize = 65507;

    UDPSocket() = default;
    UDPSocket(const UDPSocket&) = delete;
    ~UDPSocket() override { Close(); }

    /// Local address 0 means all interfaces. The destination is only kept, for the owner to pass to SendTo.
    bool Bind(EventManager* manager, Handler* handler, uint32_t localAddress, uint32_t destinationAddress,
              uint16_t localPort, uint16_t destinationPort);
    uint32_t GetDestinationAddress() const { return destinationAddress_; }
    uint16_t GetDestinationPort() const { return destinationPort_; }

    bool JoinMulticastGroup(uint32_t interfaceAddress, uint32_t groupAddress);
    /// Never waits; datagrams leave in the order of the calls. False when closed, too long, or too much is waiting.
    bool SendTo(uint32_t address, uint16_t port, const void* bytes, uint32_t length);
    /// What still waits to be sent is dropped. The socket may be bound again.
    void Close();

  private:
    struct Message {
        uint32_t address;
        uint16_t port;
        std::vector<uint8_t> bytes;
    };

    void OnRead(int socket) override;
    void OnWrite(int socket) override;
    /// False when nothing waits. The handler may have deleted the socket.
    bool ReceiveNext(int socket);
    /// Linux gives a datagram for one address to the socket that names this address, else to the one bound last.
    bool BindOwnAddress();
    bool IsForThisSocket(uint32_t destination, int interfaceIndex) const;

    EventManager* manager_ = nullptr;
    Handler* handler_ = nullptr;
    Platform::Descriptor socket_;
    Platform::Descriptor ownAddressSocket_; ///< receives what is sent to the interface's address alone
    uint32_t localAddress_ = 0;
    uint32_t broadcastAddress_ = 0;
    int interfaceIndex_ = 0;
    uint32_t destinationAddress_ = 0;
    uint16_t destinationPort_ = 0;
    std::vector<uint8_t> received_;
    bool* closedWhileReading_ = nullptr;

    std::mutex queueLock_;
    std::deque<Message> outgoing_;
    size_t outgoingSize_ = 0; // bytes
};

} // namespace Core::Networking
