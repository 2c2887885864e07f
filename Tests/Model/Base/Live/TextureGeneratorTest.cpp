/*
 * Checks how a generator turns DMX levels into a texture with one coloured cell per group of
 * channels. Layout chooses the channels of a cell and the size of the matrix, Send puts levels
 * into the universe, and GetCell reads the colour that came out. The fixture patches the generator
 * at channel 0 of the only universe it adds. Further tests cover channels beyond the end of the
 * universe, when the texture and its identifier change, and which values survive reading a record.
 */
#include "Model/Base/Live/TextureGenerator.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::Uuid;
using Modes = TextureGenerator::PatchModes;

class TextureGeneratorTest : public testing::Test {
  protected:
    void SetUp() override {
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        universe = project->DmxUniverses[0];
        project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
        generator = project->TextureGenerators[0];
        generator->Patch.Set(universe, 0, true);
    }
    void Layout(Modes mode, uint32_t columns, uint32_t rows) {
        generator->PatchMode.Set(mode);
        generator->MatrixColumns.Set(columns);
        generator->MatrixRows.Set(rows);
    }
    // Levels not listed are sent as zero, and the mask covers the whole universe, so a call also
    // clears what an earlier one set. The values must fit between first and the end of the
    // universe.
    void Send(std::initializer_list<uint8_t> values, size_t first = 0) {
        DmxUniverse::Levels levels{};
        std::ranges::copy(values, levels.begin() + first);
        universe->SetLevels(levels, DmxUniverse::ChannelMask().set());
    }
    // A cell is 2 by 2 pixels, so cell (1, 2) starts at pixel column 2 of pixel row 4. The
    // comparisons make sure the cell has one colour before it is returned.
    Color GetCell(uint32_t column, uint32_t row = 0) const {
        const Color* pixels = generator->GetTexture()->GetRow(2 * row + 1) + 2 * column;
        EXPECT_EQ(pixels[0], pixels[1]);
        EXPECT_EQ(pixels[0], generator->GetTexture()->GetRow(2 * row)[2 * column]);
        return pixels[1];
    }

    std::unique_ptr<Project> project = Project::Create();
    DmxUniverse* universe;
    TextureGenerator* generator;
};

// White shares the range with the colours at half weight. White 255 counts as 127 and green 127 as
// 63, so green gets 190, which is shown as 224, while red and blue get 127, shown as 187. An
// intensity of 128 halves the 127 of full white again to 63, shown as 136.
TEST_F(TextureGeneratorTest, MixesTheColoursOfItsMode) {
    struct Case {
        Modes mode;
        std::initializer_list<uint8_t> levels;
        Color color;
    };
    // 12.92 or 1.055 x^(1/2.4) - 0.055 of: 128; 254; 127 and 190; 63.
    for (const Case& sample : {Case{Modes::Dimmer, {128}, {188, 188, 188}},
                               {Modes::RGB, {255, 0, 1}, {255, 0, 13}},
                               {Modes::WRGB, {255, 0, 127, 0}, {187, 224, 187}},
                               {Modes::RGBW, {0, 127, 0, 255}, {187, 224, 187}},
                               {Modes::IRGB, {255, 255, 0, 0}, {255, 0, 0}},
                               {Modes::IRGBW, {128, 0, 0, 0, 255}, {136, 136, 136}}}) {
        Layout(sample.mode, 1, 1);
        Send(sample.levels);
        EXPECT_EQ(GetCell(0), sample.color) << int(sample.mode);
    }
}

TEST_F(TextureGeneratorTest, StaysWithinTheUniverse) {
    Layout(Modes::RGB, 2, 2);
    generator->Patch.Channel.Set(505);
    // Seven values fill channels 505 to 511. Four RGB cells need twelve, so the third cell gets
    // just its red and the fourth gets nothing and is black.
    Send({255, 0, 0, 0, 255, 0, 255}, 505);
    EXPECT_EQ(GetCell(0, 0), Color(255, 0, 0));
    EXPECT_EQ(GetCell(1, 0), Color(0, 255, 0));
    EXPECT_EQ(GetCell(0, 1), Color(255, 0, 0));
    EXPECT_EQ(GetCell(1, 1), Color(0, 0, 0));

    generator->Patch.Channel.Set(0);
    Layout(Modes::IRGBW, 20, 10);
    // 20 * 10 cells of 5 channels would need 1000, and the count is limited to the 512 of a
    // universe.
    EXPECT_EQ(generator->GetChannelCount(), 512u);
    // Cell 101 starts at 101 * 5 = 505 and lies in row 5, column 1. Its five channels end at 509,
    // and red 255 counts half, hence 187. Cell 102 would need 510 to 514 and is expected to be
    // black although its intensity and red are set.
    Send({255, 255, 0, 0, 0, 255, 255}, 505);
    EXPECT_EQ(GetCell(101 % 20, 5), Color(187, 0, 0));
    EXPECT_EQ(GetCell(102 % 20, 5), Color(0, 0, 0));
}

TEST_F(TextureGeneratorTest, ChangesOnlyWhenItMust) {
    Layout(Modes::RGB, 1, 1);
    Send({9, 9, 9});
    auto texture = generator->GetTexture();
    uint32_t revision = texture->GetRevision();
    Uuid identifier = generator->GetIdentifier();
    // Only the fourth channel differs, which the single RGB cell does not use, so the texture must
    // not be touched.
    Send({9, 9, 9, 50});
    EXPECT_EQ(texture->GetRevision(), revision);
    // Setting the channel alone moves the generator without its levels, so it shows the zeros at
    // 100. The size stays the same and with it the identifier.
    generator->Patch.Channel.Set(100);
    EXPECT_EQ(GetCell(0), Color(0, 0, 0)) << "the levels of its new channels";
    EXPECT_EQ(generator->GetIdentifier(), identifier);
    // Another size needs another texture, which goes with a new identifier. Three rows of cells
    // are 6 pixels high.
    generator->MatrixRows.Set(3);
    EXPECT_FALSE(generator->GetIdentifier() == identifier);
    EXPECT_EQ(generator->GetTexture()->GetHeight(), 6u);
    EXPECT_EQ(GetCell(0, 2), Color(0, 0, 0)) << "and opaque";
}

TEST_F(TextureGeneratorTest, TakesItsPictureToAFreeAddress) {
    Layout(Modes::Dimmer, 1, 1);
    Send({255});
    // Patching as a whole carries the levels along: nothing was sent to channel 100, yet the cell
    // stays white.
    generator->Patch.Set(universe, 100, true);
    EXPECT_EQ(GetCell(0), Color::White());
    // The level also has to survive a time without any address and be written to channel 200
    // afterwards.
    generator->Patch.Set(nullptr, 0, true);
    generator->Patch.Set(universe, 200, true);
    EXPECT_EQ(GetCell(0), Color::White());
    EXPECT_EQ(universe->GetLevels()[200], 255);
}

TEST_F(TextureGeneratorTest, NamesItsChannels) {
    Layout(Modes::IRGBW, 2, 1);
    std::string names;
    // Cells are numbered from 1, and the channels follow in the order of the mode's letters.
    for (const auto& channel : generator->GetChannelNames()) names += channel.name.ToNative() + ", ";
    EXPECT_EQ(names, "Intensity 1, Red 1, Green 1, Blue 1, White 1, Intensity 2, Red 2, Green 2, Blue 2, White 2, ");
}

TEST_F(TextureGeneratorTest, ReadsSoundValues) {
    auto read = [&](uint32_t columns, uint32_t rows, uint32_t mode) {
        return ReadRecord<TextureGenerator>(
            project.get(), 230000014,
            Record(Record::Item(Uuid::Create()), columns, rows, uint16_t(7), universe->GetIdentifier(), mode));
    };
    auto sound = read(4, 2, 0);
    ASSERT_TRUE(sound);
    EXPECT_EQ(sound->MatrixColumns, 4u);
    EXPECT_EQ(sound->MatrixRows, 2u);
    EXPECT_EQ(sound->Patch.Universe.Get(), universe);
    EXPECT_EQ(sound->Patch.Channel, 7);
    // A record of version 240000009 does not bring the mode back, so it is read as RGB. From
    // 240000010 on, the Dimmer mode survives.
    EXPECT_EQ(PassThrough(*sound, 240000009)->PatchMode.Get(), Modes::RGB);
    EXPECT_EQ(PassThrough(*sound, 240000010)->PatchMode.Get(), Modes::Dimmer);
    // Sizes are limited to 1 to 255 instead of being cut to a byte, which would turn 70000 into
    // 112. The mode 6 is replaced by RGB.
    auto damaged = read(0, 70000, 6);
    ASSERT_TRUE(damaged);
    EXPECT_EQ(damaged->MatrixColumns, 1u);
    EXPECT_EQ(damaged->MatrixRows, 255u);
    EXPECT_EQ(damaged->PatchMode.Get(), Modes::RGB);
}

} // namespace
} // namespace Model::Base
