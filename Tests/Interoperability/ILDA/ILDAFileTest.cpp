/*
 * Builds ILDA files byte by byte, writes them to a temporary folder and checks what the loader
 * makes of them. Section() makes one header with its records, and the fixture's Load() joins
 * sections into a file and reads it back. The tests go from well-formed points and palettes to
 * cut, foreign and damaged files, where the loader either keeps the usable points or refuses the
 * file by returning null.
 */
#include "Interoperability/ILDA/ILDAFile.h"

#include "Core/IO/File.h"
#include "Core/IO/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Interoperability::ILDA {
namespace {

using namespace Core;
using Bytes = std::vector<uint8_t>;
using Point = ILDAFile::Point;

/// A header and what follows it.
Bytes Section(uint8_t format, Bytes records, uint16_t count, uint8_t projector = 0) {
    Bytes section{'I', 'L', 'D', 'A', 0, 0, 0, format};
    section.resize(24, ' ');
    // Numbers have the high byte first: a count of 257 becomes 1, 1. These eight bytes complete
    // the header of 32.
    for (int byte : {count >> 8, count & 0xFF, 0, 0, 0, 1, int(projector), 0}) section.push_back(uint8_t(byte));
    section.insert(section.end(), records.begin(), records.end());
    return section;
}

class ILDAFileTest : public testing::Test {
  protected:
    Types::Ref<ILDAFile> Load(std::initializer_list<Bytes> sections) {
        Bytes all;
        for (const Bytes& section : sections) all.insert(all.end(), section.begin(), section.end());
        IO::File file(folder / "show.ild");
        EXPECT_TRUE(file.OpenWrite() && file.WriteBytes(all.data(), uint32_t(all.size())));
        // Closed before loading, so that everything written is in the file. Each call replaces the
        // file of the one before.
        file.Close();
        return ILDAFile::Load(folder / "show.ild");
    }

    static void ExpectPoint(const Point& point, float x, float y, std::array<uint8_t, 3> color) {
        EXPECT_FLOAT_EQ(point.x, x);
        EXPECT_FLOAT_EQ(point.y, y);
        EXPECT_EQ((std::array{point.red, point.green, point.blue}), color);
    }

    // Raw coordinates from -32768 to 32767 map to 0 to 1, so a raw 0 lands slightly above one
    // half.
    static constexpr float Middle = 32768.0f / 65535;
    const Bytes end = Section(0, {}, 0);
    TemporaryFolder folder;
};

// X is the smallest number, Y the greatest; the last point has the status "last point".
TEST_F(ILDAFileTest, ReadsEveryKindOfPoint) {
    auto file = Load({
        Section(0, {0x80, 0, 0x7F, 0xFF, 1, 2, 0, 24, 0x80, 0, 0x7F, 0xFF, 1, 2, 0x40, 24}, 2),
        Section(1, {0x80, 0, 0x7F, 0xFF, 0x80, 40}, 1),
        Section(4, {0x80, 0, 0x7F, 0xFF, 1, 2, 0, 10, 20, 30}, 1),
        Section(5, {0x80, 0, 0x7F, 0xFF, 0, 10, 20, 30, 0, 0, 0, 0, 0xC0, 10, 20, 30}, 2),
        end,
    });
    ASSERT_TRUE(file);
    const auto& frames = file->GetFrames();
    // The closing section without records doesn't count as a frame.
    ASSERT_EQ(frames.size(), 4u);
    ASSERT_EQ(frames[0].size(), 2u);
    ExpectPoint(frames[0][0], 0, 1, {0, 255, 0});
    // Status 0x40 blanks the point, which makes it black whatever its colour index says.
    ExpectPoint(frames[0][1], 0, 1, {0, 0, 0});
    ExpectPoint(frames[1][0], 0, 1, {0, 0, 255});
    // True colours are stored as blue, green, red.
    ExpectPoint(frames[2][0], 0, 1, {30, 20, 10});
    ExpectPoint(frames[3][0], 0, 1, {30, 20, 10});
    // 0xC0 is "last point" and blanked together, so its colour is dropped too.
    ExpectPoint(frames[3][1], Middle, Middle, {0, 0, 0});
}

TEST_F(ILDAFileTest, PalettesReplaceTheFirstColours) {
    const Bytes points{0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 2};
    auto file = Load({Section(2, {0, 0, 255, 0, 255, 0}, 2), Section(1, points, 2), end});
    ASSERT_TRUE(file && file->GetFrames().size() == 1);
    ExpectPoint(file->GetFrames()[0][0], Middle, Middle, {0, 255, 0});
    // The palette has only the entries 0 and 1; index 2 keeps its default colour.
    ExpectPoint(file->GetFrames()[0][1], Middle, Middle, {255, 32, 0});

    Bytes colors(257 * 3, 7);
    // Index 255 reaches the last of the 256 entries.
    file = Load({Section(2, {colors.begin(), colors.end() - 3}, 256), Section(1, {0, 0, 0, 0, 0, 255}, 1)});
    ASSERT_TRUE(file) << "256 colours are the most there can be";
    ExpectPoint(file->GetFrames()[0][0], Middle, Middle, {7, 7, 7});
    EXPECT_FALSE(Load({Section(2, colors, 257)}));
}

TEST_F(ILDAFileTest, TakesWhatIsUsable) {
    const Bytes point{0, 0, 0, 0, 0, 1, 2, 3};
    const Bytes frame = Section(5, point, 1);
    struct Case {
        const char* name;
        std::vector<Bytes> sections;
        int points; ///< in all frames; -1 for a refused file
    };
    for (const Case& expected : {
             // An empty file is accepted without frames, unlike one that starts with something
             // else.
             Case{"empty file", {}, 0},
             Case{"no end", {frame, frame}, 2},
             Case{"other projector", {Section(5, point, 1, 1), end}, 0},
             Case{"cut within a record", {frame, Section(5, {0, 0, 0, 0, 0, 1, 2, 3, 0, 0}, 60000)}, 2},
             Case{"cut within a header", {frame, {'I', 'L', 'D', 'A', 0}}, 1},
             Case{"bytes behind the end", {frame, end, {0, 0, 0, 26}}, 1},
             Case{"frames behind the end", {frame, end, frame}, 2},
             Case{"another file", {{'G', 'I', 'F'}}, -1},
             Case{"bytes between sections", {frame, {0}, frame}, -1},
             Case{"unknown format", {Section(3, point, 1), frame}, -1},
         }) {
        Bytes all;
        for (const Bytes& section : expected.sections) all.insert(all.end(), section.begin(), section.end());
        auto file = Load({all});
        // Starts at -1 for a refused file, to tell it from one that loaded without points.
        int points = file ? 0 : -1;
        if (file) {
            for (const auto& each : file->GetFrames()) points += int(each.size());
        }
        EXPECT_EQ(points, expected.points) << expected.name;
    }
    EXPECT_FALSE(ILDAFile::Load(folder / "missing.ild"));
}

TEST_F(ILDAFileTest, SurvivesDamage) {
    Bytes whole = Section(2, {1, 2, 3}, 1);
    const Bytes frame = Section(0, Bytes(24, 5), 3);
    whole.insert(whole.end(), frame.begin(), frame.end());
    // Puts four values at each of the 91 bytes in turn, so signatures, formats, counts and records
    // are all hit. 0, 1 and 4 are also valid formats, which makes the loader read records with the
    // wrong size.
    for (size_t at = 0; at < whole.size(); ++at) {
        for (uint8_t value : {0, 1, 4, 255}) {
            Bytes damaged = whole;
            damaged[at] = value;
            auto file = Load({damaged});
            // At most one point for every six bytes.
            size_t points = 0;
            if (file) {
                for (const auto& each : file->GetFrames()) points += each.size();
            }
            // Six bytes is the smallest record, so 91 bytes allow 15 points at most, even if a
            // damaged count promises thousands.
            EXPECT_LE(points, whole.size() / 6) << at;
        }
    }
}

} // namespace
} // namespace Interoperability::ILDA
