#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

/// One IPv4 address of an interface that is up and connected; the first number is the highest byte.
struct NetworkAddress {
    std::string interfaceName;
    int interfaceIndex;
    bool isLoopback;
    uint32_t address;
    uint32_t netmask;
};

std::vector<NetworkAddress> GetNetworkAddresses();

/// Of the first Ethernet adapter, connected or not.
std::optional<std::array<uint8_t, 6>> GetHardwareAddress();

} // namespace Platform
