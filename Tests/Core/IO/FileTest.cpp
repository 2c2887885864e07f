/*
 * Files are written, linked, moved and listed in a fresh temporary folder, and the results are
 * mostly checked through the standard library, so that File doesn't vouch for itself. Paths are
 * taken apart without touching the disk. Several tests build on the state left by their earlier
 * steps, so the order of their lines matters.
 */
#include "Core/IO/File.h"

#include "Core/IO/TemporaryFolder.h"
#include "Support/OrdinaryUser.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sys/stat.h>

using namespace Core;
using namespace Core::IO;
using Types::String;

namespace {

// Reads past File, through the standard stream; a file that can't be opened comes back as an empty
// string.
std::string ReadAll(const String& path) {
    std::ifstream file(path.ToNative());
    return std::string(std::istreambuf_iterator<char>(file), {});
}

bool WriteAll(const String& path, const std::string& content) {
    return File(path).Write(content.data(), uint32_t(content.size()));
}

size_t CountEntries(const TemporaryFolder& folder) {
    auto entries = std::filesystem::directory_iterator(folder.GetPath());
    return size_t(std::distance(begin(entries), end(entries)));
}

} // namespace

TEST(FileTest, TakesPathsApart) {
    // A null field stands for a null String, not an empty one; a null withPng skips the change of
    // extension.
    struct Case {
        const char16_t *path, *directory, *name, *extension, *withPng;
    };
    // Only '/' parts a path, so the backslash stays in the name. A dot at the start or the end
    // gives no extension: "file." keeps its dot and becomes "file..png".
    for (const Case& c : {
             Case{u"/a/b\\c.txt", u"/a", u"b\\c.txt", u"txt", u"/a/b\\c.png"},
             Case{u"/a/b.txt", u"/a", u"b.txt", u"txt", u"/a/b.png"},
             Case{u"/a.txt", u"/", u"a.txt", u"txt", u"/a.png"},
             Case{u"b.txt", nullptr, u"b.txt", u"txt", u"b.png"},
             Case{u"/my.folder/file", u"/my.folder", u"file", nullptr, u"/my.folder/file.png"},
             Case{u"/x{0}/a.tar.gz", u"/x{0}", u"a.tar.gz", u"gz", u"/x{0}/a.tar.png"},
             Case{u"a//b", u"a", u"b", nullptr, u"a//b.png"},
             Case{u".hidden", nullptr, u".hidden", nullptr, u".hidden.png"},
             Case{u"file.", nullptr, u"file.", nullptr, u"file..png"},
             Case{u"/", nullptr, u"/", nullptr, nullptr},
         }) {
        String path = String::FromLiteral(c.path);
        auto expect = [&](const String& actual, const char16_t* expected) {
            EXPECT_EQ(actual.ToNative(), String::FromLiteral(expected).ToNative()) << path.ToNative();
            EXPECT_EQ(actual.IsNull(), expected == nullptr) << path.ToNative();
        };
        expect(File::GetDirectory(path), c.directory);
        expect(File::GetFileName(path), c.name);
        expect(File::GetExtension(path), c.extension);
        if (c.withPng) expect(File::ChangeExtension(path, u"png"_s), c.withPng);
    }
    // The braces must come through as plain characters, not as a placeholder.
    EXPECT_EQ(File::CombinePath(u"/x{0}"_s, u"a"_s), u"/x{0}/a");
    EXPECT_EQ(File::CombinePath(u"/"_s, u"a"_s), u"/a");
    EXPECT_EQ(File::GetFileName(File::FromForeignPath(u"C:\\a\\b.txt"_s)), u"b.txt");
}

TEST(FileTest, ReplacesContentInOneStep) {
    TemporaryFolder folder;
    String path = folder / "\xF0\x9F\x8E\xAD.q7p";
    // Nothing to write counts as a failure and leaves no file behind.
    EXPECT_FALSE(File(path).Write("x", 0));
    EXPECT_EQ(CountEntries(folder), 0u);
    ASSERT_TRUE(WriteAll(path, "the old content"));
    std::filesystem::permissions(path.ToNative(), std::filesystem::perms(0640));
    // Opened before the second write, this stream keeps hold of the old file while the name goes
    // to the new one.
    std::ifstream reader(path.ToNative());

    ASSERT_TRUE(WriteAll(path, "new"));
    EXPECT_EQ(ReadAll(path), "new");
    EXPECT_EQ(std::filesystem::status(path.ToNative()).permissions(), std::filesystem::perms(0640));
    // Whoever still reads the old file has it whole.
    std::string old;
    std::getline(reader, old);
    EXPECT_EQ(old, "the old content");
    EXPECT_EQ(CountEntries(folder), 1u);
    EXPECT_FALSE(WriteAll(folder / "missing/file", "x"));
}

TEST(FileTest, WritesThroughLinks) {
    TemporaryFolder folder;
    WriteAll(folder / "target", "old");
    // The target is relative, so it is looked up in the link's own folder.
    std::filesystem::create_symlink("target", folder.GetPath() / "link");
    ASSERT_TRUE(WriteAll(folder / "link", "new"));
    EXPECT_EQ(ReadAll(folder / "target"), "new");
    EXPECT_TRUE(std::filesystem::is_symlink(folder.GetPath() / "link"));

    // With its target gone the link dangles; writing through it has to create the target, not take
    // the link's place.
    ASSERT_TRUE(File::Delete(folder / "target"));
    ASSERT_TRUE(WriteAll(folder / "link", "first"));
    EXPECT_EQ(ReadAll(folder / "target"), "first");
    ASSERT_TRUE(WriteAll(folder / "other", "moved") && File::Replace(folder / "other", folder / "link"));
    EXPECT_EQ(ReadAll(folder / "target"), "moved");
}

TEST(FileTest, ProtectedFilesStay) {
    TemporaryFolder folder;
    // mkdtemp leaves the folder to its owner alone. Opening it to all makes the mode 0444 of the
    // file the one reason to refuse, as replacing a name needs rights on the folder, not on the
    // file.
    std::filesystem::permissions(folder.GetPath(), std::filesystem::perms::all);
    WriteAll(folder / "protected", "old");
    WriteAll(folder / "other", "new");
    std::filesystem::permissions(folder.GetPath() / "protected", std::filesystem::perms(0444));
    AsOrdinaryUser([&] {
        EXPECT_FALSE(WriteAll(folder / "protected", "new"));
        EXPECT_EQ(errno, EACCES);
        EXPECT_FALSE(File::Replace(folder / "other", folder / "protected"));
        EXPECT_TRUE(WriteAll(folder / "mine", "new"));
    });
    EXPECT_EQ(ReadAll(folder / "protected"), "old");
}

TEST(FileTest, PipesAreNoFiles) {
    TemporaryFolder folder;
    // A plain open of a pipe for reading blocks until a writer comes, so a wrong answer here would
    // hang the test.
    ASSERT_EQ(mkfifo((folder / "pipe").ToNative().c_str(), 0600), 0);
    EXPECT_FALSE(File(folder / "pipe").OpenRead()) << "without waiting for a writer";
}

TEST(FileTest, AFullDiskKeepsTheOldContent) {
    if (!File::Exists(u"/dev/full"_s)) GTEST_SKIP();
    // Writes to this device fail as on a full disk; it must also not be replaced by a regular file
    // of the same name.
    EXPECT_FALSE(WriteAll(u"/dev/full"_s, "x"));
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/full"));
}

TEST(FileTest, MovesAndCopiesOverNothing) {
    TemporaryFolder folder;
    String a = folder / "a", b = folder / "b", c = folder / "c";
    WriteAll(a, "a");
    WriteAll(b, "b");
    EXPECT_FALSE(File::Move(a, b));
    // The last argument of Copy set to true refuses an existing target; with false it is
    // overwritten.
    EXPECT_FALSE(File::Copy(a, b, true));
    EXPECT_EQ(ReadAll(b), "b");
    EXPECT_TRUE(File::Copy(a, b, false));
    EXPECT_EQ(ReadAll(b), "a");
    EXPECT_TRUE(File::Move(b, c));
    EXPECT_FALSE(File::Exists(b));
    EXPECT_TRUE(File::Replace(c, a));
    EXPECT_EQ(File::GetSize(a), 1u);
    EXPECT_TRUE(File::Delete(a));
    EXPECT_FALSE(File::Delete(a));
    EXPECT_EQ(File::GetSize(a), 0u);
}

TEST(FileTest, OpensInOneDirection) {
    TemporaryFolder folder;
    WriteAll(folder / "a", "abcdef");
    File file(folder / "a");
    char bytes[4] = {};
    // Six bytes less the four skipped leave "ef"; the zeros in bytes end the string.
    EXPECT_TRUE(file.OpenRead() && file.Seek(4) && file.Read(bytes, 2));
    EXPECT_STREQ(bytes, "ef");
    EXPECT_FALSE(file.Read(bytes, 1));
    file.Close();
    EXPECT_TRUE(file.OpenWrite());
    EXPECT_FALSE(file.OpenRead());
    EXPECT_FALSE(File(folder / "").OpenRead());
}

TEST(DirectoryTest, ListsByNameAndSuffix) {
    TemporaryFolder folder;
    for (const char* name : {"c.txt", "a.txt", "B.Txt", "a.txt.bak"}) WriteAll(folder / name, "x");
    ASSERT_TRUE(Directory::Create(folder / "sub.txt"));
    EXPECT_FALSE(Directory::Create(folder / "sub.txt"));
    EXPECT_TRUE(Directory::Exists(folder / "sub.txt"));
    EXPECT_FALSE(Directory::Exists(folder / "a.txt") || File::Exists(folder / "sub.txt"));
    // 2001-09-09 01:46:40 UTC
    std::filesystem::last_write_time(
        folder.GetPath() / "a.txt",
        std::chrono::file_clock::from_sys(std::chrono::sys_seconds(std::chrono::seconds(1000000000))));

    // Suffix and order both ignore case: by bytes "B.Txt" would come before "a.txt".
    auto files = Directory::List(folder / "", u".TXT"_s);
    std::string names;
    for (const Directory::FileInfo* file : *files) names += file->name.ToNative() + (file->isDirectory ? "/ " : " ");
    EXPECT_EQ(names, "a.txt B.Txt c.txt sub.txt/ ");
    // Counted in 100 ns steps from 1601: (1000000000 + 11644473600) * 10000000.
    EXPECT_EQ(files->GetFirst()->GetItem()->lastWriteTime, 126444736000000000u);
    EXPECT_TRUE(File::Exists(files->GetFirst()->GetItem()->GetPath()));
    EXPECT_EQ(Directory::List(folder / "")->GetCount(), 5);
    EXPECT_TRUE(Directory::List(folder / "missing")->IsEmpty());
}
