/*
 * Checks that Settings keeps values in files, so that what one object writes can be read by
 * another with the same names and flag. Values are stored as bytes under a name, and the typed
 * readers refuse bytes that do not fit. The test of separate keys looks into the folder named by
 * XDG_CONFIG_HOME, which must be set.
 */
#include "Core/Registry/Settings.h"

#include "Support/LockService.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

using namespace Core;
using Core::Registry::Settings;
using Types::String;
using Types::Collections::ValBuffer;

TEST(SettingsTest, ReadsWhatWasWritten) {
    Settings settings(u"Maker"_s, u"Product"_s, true);
    // An equals sign in the name, and a percent sign, a line break and a character outside the
    // 16-bit range in the value, all have to survive storage.
    EXPECT_TRUE(settings.WriteString(u"Folder=1"_s, u"/home/\U0001F3AD/100%25 \n{0}"_s));
    EXPECT_TRUE(settings.WriteString(u"Empty"_s, String::Empty()));
    int32_t width = -640;
    EXPECT_TRUE(settings.WriteValue(u"Width"_s, &width, sizeof width));
    // Names ignore case, so this replaces "Width" and 800 is read back, not -640.
    EXPECT_TRUE(settings.WriteValue(u"width"_s, &(width = 800), sizeof width));

    Settings again(u"Maker"_s, u"Product"_s, true);
    String text;
    EXPECT_TRUE(again.ReadString(u"folder=1"_s, text));
    EXPECT_EQ(text, u"/home/\U0001F3AD/100%25 \n{0}");
    EXPECT_TRUE(again.ReadString(u"Empty"_s, text) && text == u"");
    // Width is set to 0 before the call receives it, so the 800 must come from the file.
    EXPECT_TRUE(again.ReadValue(u"Width"_s, width = 0) && width == 800);
    ValBuffer<uint8_t> bytes;
    EXPECT_TRUE(again.ReadData(u"Empty"_s, bytes));
    // Even an empty text stores its 16-bit terminator.
    EXPECT_EQ(bytes.GetCount(), 2u);
}

TEST(SettingsTest, AreKeptWhereFilesCannotBeLocked) {
    // Only the write runs without locking; the flag is restored at once, for later tests as well.
    HasLockService = false;
    Settings settings(u"Maker"_s, u"Unlocked"_s, true);
    EXPECT_TRUE(settings.WriteString(u"Name"_s, u"kept"_s));
    HasLockService = true;
    String text;
    EXPECT_TRUE(settings.ReadString(u"Name"_s, text) && text == u"kept");
}

TEST(SettingsTest, RefusesOtherSizesAndUnfinishedTexts) {
    Settings settings(u"Maker"_s, u"Sizes"_s, true);
    settings.WriteValue(u"Eight"_s, "12345678", 8);
    // Ends in zeros, but three bytes are no whole number of 16-bit characters.
    settings.WriteValue(u"Odd"_s, "a\0\0", 3);
    uint32_t value = 5;
    String text = u"old"_s;
    // The second read runs only if the first was refused, so a false result proves both refusals.
    EXPECT_FALSE(settings.ReadValue(u"Eight"_s, value) || settings.ReadValue(u"Missing"_s, value));
    EXPECT_FALSE(settings.ReadString(u"Eight"_s, text) || settings.ReadString(u"Odd"_s, text));
    // A refused read leaves the caller's variable as it was.
    EXPECT_EQ(value, 5u);
    EXPECT_EQ(text, u"old");
}

TEST(SettingsTest, KeysAreApartAndReadingCreatesNone) {
    std::filesystem::path folder = std::getenv("XDG_CONFIG_HOME");
    // The three differ only in section or flag, and the product name contains a path step that
    // must not lead out of the "Apart" folder.
    Settings product(u"Apart"_s, u"../P"_s, true), section(u"Apart"_s, u"../P"_s, true, u"S"_s);
    Settings machine(u"Apart"_s, u"../P"_s, false);
    String text;
    EXPECT_FALSE(section.ReadString(u"Name"_s, text));
    EXPECT_FALSE(std::filesystem::exists(folder / "Apart"));
    EXPECT_TRUE(product.WriteString(u"Name"_s, u"product"_s));
    EXPECT_FALSE(section.ReadString(u"Name"_s, text) || machine.ReadString(u"Name"_s, text));
    EXPECT_TRUE(section.WriteString(u"Name"_s, u"section"_s));
    EXPECT_TRUE(product.ReadString(u"Name"_s, text) && text == u"product");
    EXPECT_TRUE(std::filesystem::exists(folder / "Apart"));
}

// Four threads, each with its own Settings object, write ten interleaved names to one key; writer
// 1 takes 1, 5, up to 37. Storing a stale copy of the whole key would drop the others' values.
TEST(SettingsTest, ConcurrentWritersLoseNothing) {
    std::vector<std::thread> threads;
    for (int32_t writer = 0; writer < 4; ++writer) {
        threads.emplace_back([writer] {
            Settings settings(u"Maker"_s, u"Shared"_s, true);
            for (int32_t i = writer; i < 40; i += 4) settings.WriteValue(String::FromInteger(i), &i, sizeof i);
        });
    }
    for (std::thread& thread : threads) thread.join();
    Settings settings(u"Maker"_s, u"Shared"_s, true);
    for (int32_t i = 0; i < 40; ++i) {
        int32_t value = -1;
        EXPECT_TRUE(settings.ReadValue(String::FromInteger(i), value) && value == i) << i;
    }
}
