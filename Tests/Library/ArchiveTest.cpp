/*
 * Writes libraries with ArchiveWriter, opens them with Archive and compares what comes out with
 * what went in. Further tests check which library is opened by default, when loose files stand in
 * for entries, and what happens when the file, its index or a record is damaged. The damage is
 * drawn from generators with fixed seeds, so each run meets the same bytes. Most tests share a
 * temporary folder that SetUp makes and TearDown removes.
 */
#include "Library/ArchiveFormat.h"
#include "Library/ArchiveWriter.h"

#include "Core/IO/File.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Imaging/Image.h"
#include "Library/ExampleFixtures.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"
#include "Platform/Environment.h"

#include <filesystem>
#include <fstream>
#include <random>

namespace Library {
namespace {

using namespace Core;
using Core::Types::String;
using Core::Types::Uuid;
using Model::Base::PlotSymbol;
using Model::Base::SoftwareVersion::Current;

class ArchiveTest : public testing::Test {
  protected:
    void SetUp() override {
        // An array, because mkdtemp replaces the X characters in place.
        char name[] = "/tmp/lumivex-library-XXXXXX";
        folder = mkdtemp(name);
        path = String::FromNative(folder + "/Library.q7z");
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    std::string folder;
    String path;
};

TEST_F(ArchiveTest, HandsOutWhatWasPutIn) {
    const auto fixtures = ExampleFixtures::MakeAll(nullptr);
    PlotSymbol symbol(nullptr, 26010);
    symbol.Name.Load(u"Top hat"_s);
    Types::Ref<Imaging::Image> image = Imaging::Image::CreateWithNewId(2, 1, false);
    image->GetRow(0)[1] = Types::Color(1, 2, 3);

    ArchiveWriter writer;
    for (const auto& fixture : fixtures) writer.AddItem(*fixture);
    // The first fixture goes in a second time with revision 0. Revision 1 is put back afterwards,
    // because the loop below compares this same object with the loaded one.
    fixtures[0]->library.revision = 0;
    writer.AddItem(*fixtures[0]);
    fixtures[0]->library.revision = 1;
    writer.AddItem(symbol);
    writer.AddImage(*image);
    ASSERT_TRUE(writer.Save(path));

    auto archive = Archive::Open(path);
    ASSERT_TRUE(archive);
    auto project = Model::Base::Project::Create();
    for (const auto& fixture : fixtures) {
        TableEntry* entry = archive->FindFixture(fixture->Make, fixture->Name);
        ASSERT_TRUE(entry);
        EXPECT_EQ(entry, archive->FindFixture(fixture->library.identifier));
        const Model::Base::Fixture* loaded = archive->LoadFixture(*entry);
        ASSERT_TRUE(loaded);
        // Loading again hands out the same object, not a second copy.
        EXPECT_EQ(loaded, archive->LoadFixture(*entry));
        EXPECT_EQ(Model::WriteRecord(*loaded, Current).bytes, Model::WriteRecord(*fixture, Current).bytes);
        const auto placed = loaded->Clone(project.get());
        // Only the length is compared here, so the clone may differ from its source in values.
        EXPECT_EQ(Model::WriteRecord(*placed, Current).bytes.size(), Model::WriteRecord(*loaded, Current).bytes.size());
        Model::ExpectStable(*placed, {Current});
    }
    ASSERT_TRUE(archive->GetPlotSymbol(26010));
    EXPECT_EQ(archive->GetPlotSymbol(26010)->Name.Get(), u"Top hat");
    EXPECT_FALSE(archive->GetPlotSymbol(26011));
    ASSERT_TRUE(archive->LoadImage(image->GetIdentifier()));
    EXPECT_EQ(archive->LoadImage(image->GetIdentifier())->GetRow(0)[1], Types::Color(1, 2, 3));
    EXPECT_FALSE(archive->LoadImage(Uuid()));
}

TEST_F(ArchiveTest, TheUsersOwnComesBeforeTheProgramsOne) {
    const std::filesystem::path data = std::filesystem::path(Platform::GetDataFolder()) / "lumivex",
                                own = data / "Library.q7z",
                                common = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Library.q7z";
    std::filesystem::create_directories(data);
    auto write = [](const std::filesystem::path& file, uint32_t symbol) {
        ArchiveWriter writer;
        writer.AddItem(PlotSymbol(nullptr, symbol));
        ASSERT_TRUE(writer.Save(String::FromNative(file.string())));
    };
    // The symbol number tells which library was opened: 1 for the one beside the executable, 2 for
    // the user's own, 0 for none. The first check needs both places to be empty.
    auto getFirst = [] {
        auto archive = Archive::OpenDefault();
        return archive ? archive->GetTable()[0]->symbolNumber : 0;
    };
    EXPECT_EQ(getFirst(), 0u);
    write(common, 1);
    EXPECT_EQ(getFirst(), 1u);
    write(own, 2);
    EXPECT_EQ(getFirst(), 2u);
    // A library that cannot be opened does not block the search, so the common one is used again.
    std::ofstream(own) << "damaged";
    EXPECT_EQ(getFirst(), 1u);
    // Both files lie outside the temporary folder, so TearDown would leave them for later tests to
    // find.
    std::filesystem::remove(own);
    std::filesystem::remove(common);
}

TEST_F(ArchiveTest, LooseFilesComeFirst) {
    ArchiveWriter writer;
    writer.AddItem(PlotSymbol(nullptr, 1));
    ASSERT_TRUE(writer.Save(path));
    auto archive = Archive::Open(path);
    ASSERT_TRUE(archive);
    EXPECT_TRUE(archive->ReadEntry(u"PlotSymbols\\1"_s));
    EXPECT_FALSE(archive->ReadEntry(u"PlotSymbols"_s));

    const String loose = String::FromNative(folder + "/loose");
    std::ofstream(folder + "/loose") << "abc";
    // Without a prefix the archive does not look for files, even if the name is a full path to
    // one.
    EXPECT_FALSE(archive->ReadEntry(loose));
    archive->looseFilePrefix = String::FromNative(folder + "/");
    ASSERT_TRUE(archive->ReadEntry(loose));
    EXPECT_EQ(archive->ReadEntry(loose)->GetCount(), 3u);
    // Leads to the same file through its parent folder, and is refused although it begins with the
    // prefix.
    EXPECT_FALSE(archive->ReadEntry(archive->looseFilePrefix + u"../" +
                                    IO::File::GetFileName(String::FromNative(folder)) + u"/loose"));
}

TEST_F(ArchiveTest, DamagedFilesAreNoLibrary) {
    ArchiveWriter writer;
    writer.AddItem(*ExampleFixtures::MakePar(nullptr));
    ASSERT_TRUE(writer.Save(path));
    const std::string native = path.ToNative();
    std::string whole(std::filesystem::file_size(native), 0);
    std::ifstream(native, std::ios::binary).read(whole.data(), std::streamsize(whole.size()));
    // Overwrites the one library file and opens it. The untouched content goes first, to show that
    // a later refusal comes from the damage.
    auto open = [&](const std::string& content) {
        std::ofstream(native, std::ios::binary | std::ios::trunc) << content;
        return Archive::Open(path);
    };
    ASSERT_TRUE(open(whole));
    for (size_t position : {0, 4, 7, 8, 11}) {
        std::string damaged = whole;
        // Flipping bits with a value other than zero changes the byte whatever it was.
        damaged[position] = char(damaged[position] ^ 0x55);
        EXPECT_FALSE(open(damaged)) << position;
    }
    EXPECT_FALSE(open(whole.substr(0, whole.size() - 10)));
    EXPECT_FALSE(open(""));
    std::string damaged = whole;
    // Opening does not notice this change; it shows only when the entry that holds the byte is
    // loaded.
    damaged[100] = char(damaged[100] ^ 1);
    auto archive = open(damaged);
    ASSERT_TRUE(archive) << "only an entry is damaged";
    EXPECT_FALSE(archive->LoadFixture(*archive->GetTable()[0]));
}

TEST_F(ArchiveTest, DamagedIndexesAreNoHarm) {
    ArchiveWriter writer;
    writer.AddItem(*ExampleFixtures::MakePar(nullptr));
    writer.AddItem(PlotSymbol(nullptr, 1));
    ASSERT_TRUE(writer.Save(path));
    Archive::Bytes file, index;
    {
        IO::File saved(path);
        IO::FileStreamReader reader(&saved);
        ASSERT_TRUE(reader.ReadBlock(file, uint32_t(IO::File::GetSize(path))));
    }
    ArchiveFormat::Header header;
    std::memcpy(&header, file.GetData(), sizeof header);
    // The packed index reaches from indexOffset to the end of the file; indexLength is its size
    // when unpacked.
    IO::MemoryStreamReader packed(file.GetData() + header.indexOffset, file.GetCount() - header.indexOffset);
    IO::InflateStreamReader inflated(&packed);
    ASSERT_TRUE(inflated.ReadBlock(index, header.indexLength));

    std::mt19937 random(3);
    for (int round = 0; round < 40; ++round) {
        Archive::Bytes damaged = index, damagedFile;
        // The unpacked index is damaged and then packed again, so the errors get past the
        // decompression and reach the code that reads the entries. Its length stays as the header
        // tells it.
        for (int i = 0; i < 2; ++i) damaged[random() % damaged.GetCount()] = uint8_t(random());
        IO::MemoryStreamWriter output(&damagedFile);
        output.Write(file.GetData(), header.indexOffset);
        IO::DeflateStreamWriter deflated(&output, 1);
        deflated.Write(damaged.GetData(), damaged.GetCount());
        // The packed data is complete only after this, so it has to come before the file is
        // written.
        deflated.Close();
        ASSERT_TRUE(IO::File(path).Write(damagedFile.GetData(), damagedFile.GetCount()));
        auto archive = Archive::Open(path);
        // Refusing the index is as good as reading it. Beyond that the test only asks that loading
        // everything comes to an end.
        if (!archive) continue;
        for (const auto& entry : archive->GetTable()) archive->LoadFixture(*entry);
        archive->GetPlotSymbol(1);
    }
}

/// Whatever a record says, reading it ends, with a fixture that can be used or without one.
TEST_F(ArchiveTest, DamagedRecordsAreRefusedOrHarmless) {
    std::mt19937 random(7);
    for (const auto& fixture : ExampleFixtures::MakeAll(nullptr)) {
        const std::vector<uint8_t> whole = Model::WriteRecord(*fixture, Current).bytes;
        for (int round = 0; round < 60; ++round) {
            std::vector<uint8_t> bytes = whole;
            // Three bytes are overwritten in each round, and every fourth round also cuts the
            // record to a random length, which may be 0.
            for (int i = 0; i < 3; ++i) bytes[random() % bytes.size()] = uint8_t(random());
            if (round % 4 == 0) bytes.resize(random() % bytes.size());
            IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
            Model::Base::ProjectDeserializationContext context;
            context.version = Current;
            auto object = Model::Base::ObjectFactory::ReadStream(context, reader, nullptr);
            EXPECT_TRUE(object || context.HasFailed());
        }
    }
    const auto par = ExampleFixtures::MakePar(nullptr);
    // A number that belongs to no accessory survives writing and reading, and then simply gives no
    // focus symbol.
    par->ExternalAccessory.Load(INT32_MIN);
    const auto read = Model::PassThrough(*par, Current);
    ASSERT_TRUE(read);
    EXPECT_FALSE(read->GetLabelInfo(Model::Base::PlotView::Top).focusSymbol);
}

} // namespace
} // namespace Library
