#pragma once

#include "Core/Types/String.h"

namespace Core::Networking {

/// IPv4 addresses are numbers in the order in which they are read: 192.168.1.10 is 0xC0A8010A.
class Network {
  public:
    /// An address of this machine, for the user to choose from.
    class HostIPAddress final : public Destructable {
      public:
        Types::String label;
        uint32_t address = 0;
        uint32_t netmask = 0;
    };

    /// Once per process, before the first socket.
    static bool Startup();

    static Types::String FormatIPAddress(uint32_t address);
    static bool ParseIPAddress(const Types::String& text, uint32_t& address);

    /// The first address under which other machines reach this one; 0 without any.
    static uint32_t GetHostAddress();
    /// Appends the addresses of all interfaces that are up, loopback left out.
    static void GetHostIPAddresses(Types::Collections::PtrList<HostIPAddress>& list);
    /// The hardware address of the first Ethernet adapter, in the first six bytes.
    static bool GetAdapterInfo(uint8_t hardwareAddress[8]);
};

} // namespace Core::Networking
