/*
 * Checks what Logger passes on to a file or a sink, when LogFloodGate holds lines back, and how
 * dates are written. Logger is shared by the whole process, so the tests that switch it on also
 * switch it off and take away their file or sink.
 */
#include "Core/Log.h"

#include "Core/IO/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace Core;
using Verdict = LogFloodGate::Verdict;

TEST(LogTest, WritesLinesOnlyWhileSwitchedOn) {
    TemporaryFolder folder;
    ASSERT_TRUE(Logger::SetFile(folder / "log"));
    Log(LogLevel::Error, u"Core::Test"_s, u"unseen"_s);
    Logger::SetEnabled(true);
    Log(LogLevel::Error, u"Core::Test"_s, u"{0} \u20AC"_s);
    Log(LogLevel::Warning, u"Core::Test"_s, u"two"_s);
    Logger::SetEnabled(false);
    Logger::SetFile({});

    std::ifstream file((folder / "log").ToNative());
    std::string text(std::istreambuf_iterator<char>(file), {});
    // Times differ from run to run, so digits are masked. The 0 in the message is masked as well,
    // and its braces show that the text is written as it stands, not used as a format.
    std::ranges::replace_if(
        text, [](char c) { return c >= '0' && c <= '9'; }, '#');
    EXPECT_EQ(text, "[E ####-##-## ##:##:##] Core::Test : {#} \xE2\x82\xAC\r\n"
                    "[  ####-##-## ##:##:##] Core::Test : two\r\n");
}

TEST(LogTest, ASinkTakesEveryCall) {
    struct Sink final : LogSink {
        void Log(LogLevel, const Types::String&, const Types::String&) override { ++calls; }
        int calls = 0;
    } sink;
    Logger::SetSink(&sink);
    Log(LogLevel::Information, u"a"_s, u"b"_s);
    EXPECT_EQ(sink.calls, 0);
    Logger::SetEnabled(true);
    // More calls than the flood gate's thirty lines, all of which must reach the sink.
    for (int i = 0; i < 100; ++i) Log(LogLevel::Information, u"a"_s, u"b"_s);
    Logger::SetEnabled(false);
    // The sink lives on this function's stack, so Logger must let go of it before the end.
    Logger::SetSink(nullptr);
    EXPECT_EQ(sink.calls, 100);
}

TEST(LogTest, AFloodIsCutAfterThirtyLines) {
    LogFloodGate gate;
    uint32_t start = 0xFFFFFFF0; // the clock wraps within the window
    for (int i = 0; i < 30; ++i) EXPECT_EQ(gate.Admit(LogLevel::Information, start), Verdict::Write);
    // Detail and Trace pass even when thirty lines have been admitted, and don't set off the
    // notice.
    EXPECT_EQ(gate.Admit(LogLevel::Detail, start), Verdict::Write);
    // start + 29 wraps round to 13, yet it still counts as 29 later. The first line too many
    // becomes the notice, the next is dropped, and at 30 a new window opens.
    EXPECT_EQ(gate.Admit(LogLevel::Error, start + 29), Verdict::WriteNotice);
    EXPECT_EQ(gate.Admit(LogLevel::Error, start + 29), Verdict::Drop);
    EXPECT_EQ(gate.Admit(LogLevel::Trace, start + 29), Verdict::Write);
    EXPECT_EQ(gate.Admit(LogLevel::Error, start + 30), Verdict::Write);
}

TEST(LogTest, DatesHaveLeadingZeros) {
    using namespace std::chrono;
    EXPECT_EQ(FormatDate(2021y / March / 5), u"2021-03-05");
}
