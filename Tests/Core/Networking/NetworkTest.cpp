/*
 * Runs a table of texts through Network::ParseIPAddress, which puts the first part into the
 * highest byte, and formats one address back.
 */
#include "Core/Networking/Network.h"

#include <gtest/gtest.h>

#include <optional>

using namespace Core;
using Networking::Network;

TEST(NetworkTest, ParsesAddresses) {
    struct Case {
        Types::String text;
        std::optional<uint32_t> address;
    };
    // Leading zeros don't mean octal, empty parts are skipped, and a part without digits counts as
    // 0. The value 4294967296 is 2 to the 32nd, which would wrap to 0 if overflow went unnoticed.
    const Case cases[] = {
        {u"192.168.001.010"_s, 0xC0A8010A},
        {u".1..2.3.4."_s, 0x01020304},
        {u"a.b.c.d"_s, 0},
        {u" 10.+1.2x.255"_s, 0x0A0102FF},
        {u"1.2.3"_s, {}},
        {u"1.2.3.4.5"_s, {}},
        {u"256.0.0.1"_s, {}},
        {u"1.2.3.4294967296"_s, {}},
        {u"-1.0.0.1"_s, {}},
        {u""_s, {}},
        {Types::String(), {}},
    };
    for (const Case& item : cases) {
        uint32_t address = 0xDEADBEEF;
        EXPECT_EQ(Network::ParseIPAddress(item.text, address), item.address.has_value()) << item.text.ToNative();
        // On failure the caller's variable must keep its old value.
        EXPECT_EQ(address, item.address.value_or(0xDEADBEEF)) << item.text.ToNative();
    }
    EXPECT_EQ(Network::FormatIPAddress(0xC0A8010A), u"192.168.1.10"_s);
}
