#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>

#include <cstdint>

namespace Core::Networking {

inline sockaddr_in MakeSocketAddress(uint32_t address, uint16_t port) {
    return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {.s_addr = htonl(address)}, .sin_zero = {}};
}

inline bool SetSocketOption(int socket, int level, int option, int value) {
    return setsockopt(socket, level, option, &value, sizeof value) == 0;
}

/// What may wait to be sent or to be understood before a connection counts as stuck.
constexpr uint32_t QueueLimit = 64 << 20;

} // namespace Core::Networking
