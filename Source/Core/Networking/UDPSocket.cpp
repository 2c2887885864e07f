/*
 * Exchanges datagrams through one socket bound to all addresses and, when a local address is
 * given, a second one bound to just that address. Both report to the same OnRead, which receives
 * into one shared buffer, filters by destination and interface, and calls the handler. Outgoing
 * datagrams leave through the first socket alone: SendTo queues them under the lock and OnWrite
 * sends them in order. Close may come from within the handler, so the reading loop learns of it
 * through a flag on its own stack.
 */
#include "Core/Networking/UDPSocket.h"

#include "Core/Networking/SocketAddress.h"
#include "Platform/NetworkInterfaces.h"

#include <algorithm>
#include <cstring>

namespace Core::Networking {

namespace {

/// Room for the one control message that carries a datagram's local address and interface.
union PacketInfo {
    // Gives the byte array the alignment that the header needs.
    cmsghdr header;
    char bytes[CMSG_SPACE(sizeof(in_pktinfo))];
};

// False only if the socket's buffer is full and the same datagram should be tried again. Any other
// failure counts as done.
bool SendMessage(int socket, uint32_t localAddress, uint32_t address, uint16_t port, std::vector<uint8_t>& bytes) {
    sockaddr_in destination = MakeSocketAddress(address, port);
    iovec data = {.iov_base = bytes.data(), .iov_len = bytes.size()};
    PacketInfo control = {};
    msghdr message = {};
    message.msg_name = &destination;
    message.msg_namelen = sizeof destination;
    message.msg_iov = &data;
    message.msg_iovlen = 1;
    if (localAddress) {
        message.msg_control = &control;
        message.msg_controllen = sizeof control;
        in_pktinfo info = {};
        // The socket is bound to all addresses, so the sender's address has to be named with each
        // datagram. Without this the system would choose one by its routes.
        info.ipi_spec_dst.s_addr = htonl(localAddress);
        control.header = {.cmsg_len = CMSG_LEN(sizeof info), .cmsg_level = IPPROTO_IP, .cmsg_type = IP_PKTINFO};
        std::memcpy(CMSG_DATA(&control.header), &info, sizeof info);
    }
    return sendmsg(socket, &message, MSG_NOSIGNAL) >= 0 || errno != EAGAIN;
}

} // namespace

bool UDPSocket::Bind(EventManager* manager, Handler* handler, uint32_t localAddress, uint32_t destinationAddress,
                     uint16_t localPort, uint16_t destinationPort) {
    if (socket_) return false;
    if (localAddress) {
        auto addresses = Platform::GetNetworkAddresses();
        auto found = std::ranges::find(addresses, localAddress, &Platform::NetworkAddress::address);
        if (found == addresses.end()) return false;
        interfaceIndex_ = found->interfaceIndex;
        broadcastAddress_ = localAddress | ~found->netmask;
    }

    Platform::Descriptor descriptor(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_UDP));
    if (!descriptor) return false;
    int number = descriptor.Get();
    // A socket bound to the interface's address would receive neither broadcasts nor groups. So it is bound to all
    // addresses, IsForThisSocket sorts out what came for others,
    // and a second one takes what is for the interface alone.
    sockaddr_in local = MakeSocketAddress(0, localPort);
    // For local address 0 this leaves the choice of the interface for outgoing groups to the
    // system.
    in_addr interface = {.s_addr = htonl(localAddress)};
    if (!SetSocketOption(number, SOL_SOCKET, SO_BROADCAST, 1) ||
        !SetSocketOption(number, SOL_SOCKET, SO_REUSEADDR, 1) || !SetSocketOption(number, IPPROTO_IP, IP_PKTINFO, 1) ||
        // Groups that other sockets joined stay with them.
        !SetSocketOption(number, IPPROTO_IP, IP_MULTICAST_ALL, 0) ||
        setsockopt(number, IPPROTO_IP, IP_MULTICAST_IF, &interface, sizeof interface) != 0 ||
        bind(number, reinterpret_cast<sockaddr*>(&local), sizeof local) != 0) {
        return false;
    }

    manager_ = manager;
    handler_ = handler;
    localAddress_ = localAddress;
    destinationAddress_ = destinationAddress;
    destinationPort_ = destinationPort;
    // Large enough for the longest datagram that IPv4 can carry, so none is cut off.
    received_.resize(MaximumMessageSize);
    socket_ = std::move(descriptor);
    // The members are set before this, because callbacks may start at once and BindOwnAddress asks
    // the first socket for its port. On failure Close takes everything back, and Bind may be tried
    // again.
    if (manager->RegisterSocket(this, number) && (!localAddress || BindOwnAddress())) return true;
    Close();
    return false;
}

bool UDPSocket::BindOwnAddress() {
    sockaddr_in local = {};
    socklen_t size = sizeof local;
    // With local port 0 the system has picked a port by now. Both sockets must have the same one,
    // so it is read back instead of taken from the caller.
    if (getsockname(socket_.Get(), reinterpret_cast<sockaddr*>(&local), &size) != 0) return false;
    local.sin_addr.s_addr = htonl(localAddress_);
    Platform::Descriptor descriptor(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_UDP));
    int number = descriptor.Get();
    // The first socket already holds the port, so both need SO_REUSEADDR for this bind to succeed.
    if (!descriptor || !SetSocketOption(number, SOL_SOCKET, SO_REUSEADDR, 1) ||
        !SetSocketOption(number, IPPROTO_IP, IP_PKTINFO, 1) ||
        bind(number, reinterpret_cast<sockaddr*>(&local), sizeof local) != 0) {
        return false;
    }
    // Stored before it is registered, so that Close finds it if registering fails.
    ownAddressSocket_ = std::move(descriptor);
    return manager_->RegisterSocket(this, number);
}

void UDPSocket::Close() {
    // Makes a second call harmless, such as the destructor's after an explicit Close.
    if (!socket_) return;
    // Unregistered while the numbers are still open: once closed, the system may give them to
    // other descriptors.
    manager_->UnregisterSocket(this, socket_.Get());
    if (ownAddressSocket_) manager_->UnregisterSocket(this, ownAddressSocket_.Get());
    // Set if the handler called this during OnRead, which then returns without touching the object
    // again.
    if (closedWhileReading_) *std::exchange(closedWhileReading_, nullptr) = true;
    std::lock_guard guard(queueLock_);
    socket_.Close();
    ownAddressSocket_.Close();
    outgoing_.clear();
    outgoingSize_ = 0;
}

bool UDPSocket::JoinMulticastGroup(uint32_t interfaceAddress, uint32_t groupAddress) {
    ip_mreq request = {.imr_multiaddr = {.s_addr = htonl(groupAddress)},
                       .imr_interface = {.s_addr = htonl(interfaceAddress)}};
    // Needs a successful Bind. The membership belongs to the first socket, the one that receives
    // groups.
    return setsockopt(socket_.Get(), IPPROTO_IP, IP_ADD_MEMBERSHIP, &request, sizeof request) == 0;
}

bool UDPSocket::SendTo(uint32_t address, uint16_t port, const void* bytes, uint32_t length) {
    if (length > MaximumMessageSize) return false;
    std::lock_guard guard(queueLock_);
    if (!socket_ || outgoingSize_ + length > QueueLimit) return false;
    const uint8_t* first = static_cast<const uint8_t*>(bytes);
    outgoing_.push_back({address, port, {first, first + length}});
    outgoingSize_ += length;
    // A queue that isn't empty already has a write requested, and OnWrite goes on until it is
    // empty or asks again. So only the first datagram needs a request.
    if (outgoing_.size() == 1) manager_->RequestWrite(socket_.Get());
    return true;
}

void UDPSocket::OnWrite(int socket) {
    std::lock_guard guard(queueLock_);
    // The own-address socket never sends, and after Close the number no longer matches.
    if (socket != socket_.Get()) return;
    while (!outgoing_.empty()) {
        Message& message = outgoing_.front();
        // Only a full socket keeps the datagram; what the network refuses is gone, as on the way.
        if (!SendMessage(socket, localAddress_, message.address, message.port, message.bytes)) {
            manager_->RequestWrite(socket);
            return;
        }
        outgoingSize_ -= message.bytes.size();
        outgoing_.pop_front();
    }
}

void UDPSocket::OnRead(int socket) {
    // Several at once, since finding out that one waits costs as much as receiving it; other sockets get their turn.
    bool closed = false;
    // The flag lives on the stack because the handler may delete this object, and then no member
    // could be read to find out.
    closedWhileReading_ = &closed;
    for (int i = 0; i < 16; ++i) {
        bool received = ReceiveNext(socket);
        if (closed) return;
        if (!received) break;
    }
    // The flag ends with this call, so no pointer to it may remain for a later Close.
    closedWhileReading_ = nullptr;
}

bool UDPSocket::ReceiveNext(int socket) {
    sockaddr_in source = {};
    iovec data = {.iov_base = received_.data(), .iov_len = received_.size()};
    PacketInfo control;
    msghdr message = {};
    message.msg_name = &source;
    message.msg_namelen = sizeof source;
    message.msg_iov = &data;
    message.msg_iovlen = 1;
    message.msg_control = &control;
    message.msg_controllen = sizeof control;
    ssize_t count = recvmsg(socket, &message, 0);
    if (count < 0) return false;
    const cmsghdr* header = CMSG_FIRSTHDR(&message);
    // Empty datagrams and those without a known destination are skipped. True still lets the loop
    // go on to the next one.
    if (count == 0 || !header || header->cmsg_level != IPPROTO_IP || header->cmsg_type != IP_PKTINFO) return true;
    in_pktinfo info;
    std::memcpy(&info, CMSG_DATA(header), sizeof info);
    if (!IsForThisSocket(ntohl(info.ipi_addr.s_addr), info.ipi_ifindex)) return true;
    // No lock is held here, so the handler may call SendTo or Close. Afterwards only the caller's
    // flag tells whether the object still exists.
    handler_->OnDatagram(this, ntohl(source.sin_addr.s_addr), ntohs(source.sin_port), received_.data(),
                         uint32_t(count));
    return true;
}

bool UDPSocket::IsForThisSocket(uint32_t destination, int interfaceIndex) const {
    // Groups reach this socket only through the interface on which it joined them.
    bool isGroup = destination >> 28 == 0xE;
    bool isBroadcast = destination == broadcastAddress_ || destination == 0xFFFFFFFF;
    return localAddress_ == 0 || destination == localAddress_ || isGroup ||
           (isBroadcast && interfaceIndex == interfaceIndex_);
}

} // namespace Core::Networking
