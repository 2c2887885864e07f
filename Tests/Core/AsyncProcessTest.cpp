/*
 * Starts real programs and talks to them through their standard input and output. Destroying the
 * process object closes the input and waits for the program, or ends it, and the tests rely on
 * that order.
 */
#include "Core/AsyncProcess.h"

#include "Core/IO/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Core;

TEST(AsyncProcessTest, EchoesMoreThanPipesHold) {
    auto process = AsyncProcess::Start({}, u"/bin/cat"_s, {});
    ASSERT_TRUE(process);
    std::vector<uint32_t> sent(500'000), received(sent.size());
    // Multiplying by an odd number modulo 2^32 gives a different word for each index, so lost,
    // repeated or swapped parts show up.
    for (size_t i = 0; i < sent.size(); ++i) sent[i] = uint32_t(i * 2654435761u);
    // These are 2,000,000 bytes, written before anything is read. Once its output pipe is full,
    // cat stops reading, so a Write that waited for the program to take everything would hang
    // here.
    process->Write(sent.data(), uint32_t(sent.size() * 4));
    ASSERT_TRUE(process->Read(received.data(), uint32_t(received.size() * 4)));
    EXPECT_EQ(received, sent);
}

TEST(AsyncProcessTest, HandsOutWhatTheProgramLeft) {
    TemporaryFolder folder;
    std::filesystem::create_directory(folder.GetPath() / "a folder");
    auto process = AsyncProcess::Start(folder / "a folder", u"/bin/sh"_s,
                                       u"-c \"pwd -P | tail -c 9; ls /proc/self/fd | wc -l; echo lost >&2\""_s);
    ASSERT_TRUE(process);
    // Nothing that this process has open reaches the program: 0, 1, 2 and the folder that ls reads.
    char text[12] = {};
    ASSERT_TRUE(process->Read(text, 4));
    ASSERT_TRUE(process->Read(text + 4, 7));
    EXPECT_STREQ(text, "a folder\n4\n");
    EXPECT_FALSE(process->Read(text, 1));
}

TEST(AsyncProcessTest, ProgramSeesTheEndOfItsInputAfterAllThatWasWritten) {
    TemporaryFolder folder;
    auto process = AsyncProcess::Start(folder / "", u"/bin/sh"_s, u"-c \"cat > copy\""_s);
    ASSERT_TRUE(process);
    std::string sent(300'000, 'x');
    process->Write(sent.data(), uint32_t(sent.size()));
    // The size is read right after this, so reset must not return before cat has written its last
    // byte.
    process.reset();
    EXPECT_EQ(std::filesystem::file_size(folder.GetPath() / "copy"), sent.size());
}

TEST(AsyncProcessTest, EndsAProgramThatDoesNotEnd) {
    auto process = AsyncProcess::Start({}, u"/bin/sleep"_s, u"1000"_s);
    ASSERT_TRUE(process);
    // sleep doesn't read its input, so closing that is not enough to end it.
    process.reset();
}

TEST(AsyncProcessTest, RefusesWhatCannotRun) {
    EXPECT_FALSE(AsyncProcess::Start({}, u"/no such program"_s, {}));
    EXPECT_FALSE(AsyncProcess::Start(u"/no such folder"_s, u"/bin/true"_s, {}));
    // "/bin/true" and the space make 10.
    Types::String longest = Types::String::FromView(std::u16string(249, u'x'));
    // 249 + 10 = 259 characters are the longest command line accepted; 260 are refused.
    EXPECT_TRUE(AsyncProcess::Start({}, u"/bin/true"_s, longest));
    EXPECT_FALSE(AsyncProcess::Start({}, u"/bin/true"_s, longest + u"x"));
}
