/*
 * Checks which Process counts as current, which folder it reports, and how resources are found in
 * a table set for the whole program.
 */
#include "Core/Process.h"

#include "Core/IO/File.h"
#include "Core/Resources.h"

#include <gtest/gtest.h>

using namespace Core;

TEST(ProcessTest, TheFirstOneIsCurrent) {
    auto first = std::make_unique<Process>();
    auto second = std::make_unique<Process>();
    // A second instance does not displace the first.
    EXPECT_EQ(Process::GetCurrent(), first.get());
    second.reset();
    EXPECT_EQ(Process::GetCurrent(), first.get());
    first.reset();
    EXPECT_EQ(Process::GetCurrent(), nullptr);
}

TEST(ProcessTest, KnowsItsFolder) {
    Process process;
    // The folder holds the running test program, which must therefore be called CoreTests.
    EXPECT_TRUE(IO::File::Exists(IO::File::CombinePath(process.GetApplicationDirectory(), u"CoreTests"_s)));
    process.SetApplicationDirectory(u"/elsewhere"_s);
    EXPECT_EQ(process.GetApplicationDirectory(), u"/elsewhere");
}

TEST(ResourcesTest, FindsExactNames) {
    // The empty entry ends the table. Two names differ only in case, so a lookup ignoring case
    // would be noticed.
    static const Resources::Entry Table[] = {
        {"Texts/a", 3, reinterpret_cast<const unsigned char*>("one")},
        {"Texts/A", 3, reinterpret_cast<const unsigned char*>("two")},
        {},
    };
    EXPECT_FALSE(Resources::Find("Texts/a"));
    Resources::SetTable(Table);
    EXPECT_EQ(Resources::Find("Texts/A"), Table + 1);
    EXPECT_EQ(Resources::FindByName(u"Texts/a"_s), Table);
    EXPECT_FALSE(Resources::Find("") || Resources::Find("texts/a") || Resources::FindByName({}));
    // Leaves no table behind for later tests.
    Resources::SetTable(nullptr);
}
