#include "Platform/Environment.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

// A compiled category: its mark, the number of items, where each begins, then the items. The measurement system is one
// byte, right behind which comes the character set.
void WriteMeasurement(const std::filesystem::path& locale, char system) {
    std::filesystem::create_directories(locale);
    const uint32_t head[] = {0x20031115 ^ LC_MEASUREMENT, 2, 16, 17};
    std::ofstream file(locale / "LC_MEASUREMENT", std::ios::binary);
    file.write(reinterpret_cast<const char*>(head), sizeof head);
    file.put(system) << "UTF-8" << '\0';
}

TEST(EnvironmentTest, UnitsFollowTheLocale) {
    const std::filesystem::path folder = std::filesystem::path(std::getenv("XDG_CACHE_HOME")) / "locales";
    WriteMeasurement(folder / "feet", 2);
    WriteMeasurement(folder / "metres", 1);
    setenv("LOCPATH", folder.c_str(), true);
    for (const char* name : {"LC_ALL", "LANG"}) unsetenv(name);
    for (const char* name : {"feet", "metres"}) {
        setenv("LC_MEASUREMENT", name, true);
        // In a process of its own, because the library never frees what it makes of LOCPATH.
        EXPECT_EXIT(_exit(Platform::UsesImperialUnits()), testing::ExitedWithCode(*name == 'f'), "") << name;
    }
}

} // namespace
