/*
 * Reads the system's interface list anew on each call and picks out IPv4 addresses or an Ethernet
 * hardware address. The list has one entry per address, so an interface can appear several times,
 * and the address family tells how the socket address is to be read. Both queries hold the list in
 * a smart pointer and copy what they return, so no result points into the freed list.
 */
#include "Platform/NetworkInterfaces.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <netpacket/packet.h>

#include <algorithm>
#include <cstring>
#include <memory>

namespace Platform {

namespace {

struct FreeInterfaces {
    void operator()(ifaddrs* list) const { freeifaddrs(list); }
};
using Interfaces = std::unique_ptr<ifaddrs, FreeInterfaces>;

Interfaces GetInterfaces() {
    ifaddrs* list = nullptr;
    // On failure the pointer stays null, and the callers' loops see an empty list.
    getifaddrs(&list);
    return Interfaces(list);
}

uint32_t GetAddress(const sockaddr* address) {
    return ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr);
}

} // namespace

std::vector<NetworkAddress> GetNetworkAddresses() {
    std::vector<NetworkAddress> result;
    Interfaces list = GetInterfaces();
    for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {
        constexpr unsigned Working = IFF_UP | IFF_RUNNING;
        if ((entry->ifa_flags & Working) != Working || !entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET) {
            continue;
        }
        // Linux gives a second address of an interface a name like "eth0:1", which names no interface.
        std::string name(entry->ifa_name, strcspn(entry->ifa_name, ":"));
        result.push_back({.interfaceName = name,
                          .interfaceIndex = int(if_nametoindex(name.c_str())),
                          .isLoopback = (entry->ifa_flags & IFF_LOOPBACK) != 0,
                          .address = GetAddress(entry->ifa_addr),
                          .netmask = GetAddress(entry->ifa_netmask)});
    }
    return result;
}

std::optional<std::array<uint8_t, 6>> GetHardwareAddress() {
    Interfaces list = GetInterfaces();
    for (const ifaddrs* entry = list.get(); entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_PACKET) continue;
        const sockaddr_ll* link = reinterpret_cast<const sockaddr_ll*>(entry->ifa_addr);
        std::array<uint8_t, 6> address;
        // Other links, such as loopback, differ in type or address length.
        if (link->sll_hatype != ARPHRD_ETHER || link->sll_halen != address.size()) continue;
        std::copy_n(link->sll_addr, address.size(), address.begin());
        return address;
    }
    return std::nullopt;
}

} // namespace Platform
