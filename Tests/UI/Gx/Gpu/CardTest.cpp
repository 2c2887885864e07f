/*
 * Asks four cards, for each row of a table, whether two environment variables want them, and
 * compares the answers with those in the row.
 */
#include "UI/Gx/Gpu/Card.h"

#include <gtest/gtest.h>

namespace UI::Gx::Gpu {
namespace {

TEST(CardTest, IsWantedByTheVariablesOfDesktops) {
    const Card first{"0000:00:02.0", true, false}, second{"0000:01:00.0", false, false};
    // This card shares its address with second, so a matching driPrime wants both, while only this
    // one answers to nvidiaOffload.
    const Card nvidia{"0000:01:00.0", false, true}, unknown{};
    // Addresses appear here with underscores, so pci-0000_01_00_0 meets 0000:01:00.0. A null
    // pointer, an empty text and 0 expect the same answers.
    const struct {
        const char *driPrime, *nvidiaOffload;
        bool wantsFirst, wantsSecond, wantsNvidia, wantsUnknown;
    } cases[] = {
        {nullptr, nullptr, false, false, false, false},
        {"", "", false, false, false, false},
        {"0", "0", false, false, false, false},
        {"1", nullptr, false, true, true, true},
        {"pci-0000_00_02_0", nullptr, true, false, false, false},
        {"pci-0000_01_00_0", nullptr, false, true, true, false},
        {"pci-", nullptr, false, false, false, false},
        {nullptr, "1", false, false, true, false},
        {"pci-0000_00_02_0", "0", true, false, false, false},
    };
    for (const auto& [prime, offload, wantsFirst, wantsSecond, wantsNvidia, wantsUnknown] : cases) {
        SCOPED_TRACE(testing::Message() << (prime ? prime : "-") << ' ' << (offload ? offload : "-"));
        EXPECT_EQ(first.IsWanted(prime, offload), wantsFirst);
        EXPECT_EQ(second.IsWanted(prime, offload), wantsSecond);
        EXPECT_EQ(nvidia.IsWanted(prime, offload), wantsNvidia);
        EXPECT_EQ(unknown.IsWanted(prime, offload), wantsUnknown);
    }
}

} // namespace
} // namespace UI::Gx::Gpu
