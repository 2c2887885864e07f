#include "Core/Networking/Network.h"

#include "Platform/NetworkInterfaces.h"

#include <algorithm>
#include <csignal>

namespace Core::Networking {

using Types::String;

bool Network::Startup() {
    // Writing to a connection that the peer closed is an ordinary failure here, not the end of the program.
    std::signal(SIGPIPE, SIG_IGN);
    return true;
}

String Network::FormatIPAddress(uint32_t address) {
    String text = u"{0}.{1}.{2}.{3}"_s;
    for (int shift = 24; shift >= 0; shift -= 8) text.Arg(int32_t(address >> shift & 0xFF));
    return text;
}

// As the C library reads numbers: white space and a sign may lead, what isn't a digit ends the number.
static int32_t ParseNumber(std::u16string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(u" \t\n\v\f\r"), text.size()));
    bool negative = text.starts_with(u'-');
    if (negative || text.starts_with(u'+')) text.remove_prefix(1);
    int32_t value = 0;
    for (char16_t unit : text) {
        if (unit < u'0' || unit > u'9') break;
        value = std::min(value * 10 + (unit - u'0'), 256);
    }
    return negative ? -value : value;
}

bool Network::ParseIPAddress(const String& text, uint32_t& address) {
    auto numbers = text.Split(u'.');
    if (!numbers || numbers->GetCount() != 4) return false;
    uint32_t result = 0;
    for (const String* number : *numbers) {
        int32_t value = ParseNumber(number->View());
        if (value < 0 || value > 255) return false;
        result = result << 8 | uint32_t(value);
    }
    address = result;
    return true;
}

// Asking the resolver for the host's name would give a loopback address on many systems.
uint32_t Network::GetHostAddress() {
    for (const Platform::NetworkAddress& entry : Platform::GetNetworkAddresses()) {
        if (!entry.isLoopback) return entry.address;
    }
    return 0;
}

void Network::GetHostIPAddresses(Types::Collections::PtrList<HostIPAddress>& list) {
    for (const Platform::NetworkAddress& entry : Platform::GetNetworkAddresses()) {
        if (entry.isLoopback || entry.address == 0) continue;
        auto item = std::make_unique<HostIPAddress>();
        item->label = String::FromNative(entry.interfaceName) + u" (" + FormatIPAddress(entry.address) + u")";
        item->address = entry.address;
        item->netmask = entry.netmask;
        list.Append(std::move(item));
    }
}

bool Network::GetAdapterInfo(uint8_t hardwareAddress[8]) {
    auto address = Platform::GetHardwareAddress();
    if (!address) return false;
    std::fill_n(std::ranges::copy(*address, hardwareAddress).out, 2, uint8_t(0));
    return true;
}

} // namespace Core::Networking
