/*
 * Checks which points LaserImageImporter makes of a model's lines. Import puts four points and the
 * given statements into TestModels, imports them and writes the image as text, in which a "*"
 * tells points in the requested colour from black ones.
 */
#include "Interoperability/WaveFront/LaserImageImporter.h"

#include "Interoperability/WaveFront/TestModels.h"

namespace Interoperability::WaveFront {
namespace {

using namespace Core;

/// The x of all points, each lit one followed by "*".
std::string Import(const char* statements) {
    std::string model = std::string("v 1 5 1\nv 2 6 1\nv 3 7 1\nv 4 8 1\n") + statements;
    TestModels models({{"card.obj", model.c_str()}});
    auto image = LaserImageImporter::Import(u"card.obj"_s, {10, 20, 30});
    if (!image) return "none";
    std::string text;
    for (const auto& point : image->GetPoints()) {
        bool isLit = point.red == 10 && point.green == 20 && point.blue == 30;
        EXPECT_TRUE(isLit || (point.red | point.green | point.blue) == 0);
        // The z of the points with its sign turned; their own y, 5 to 8, is dropped.
        EXPECT_EQ(point.y, -1);
        text += std::to_string(int(point.x)) + (isLit ? "*" : "");
    }
    return text;
}

TEST(LaserImageImporterTest, DrawsLinesAsPaths) {
    // Segments that meet form one path. A gap, a new group or a face in between starts another,
    // which begins with a black point.
    EXPECT_EQ(Import("l 1 2 3"), "12*3*");
    EXPECT_EQ(Import("l 1 2\nl 2 3"), "12*3*");
    EXPECT_EQ(Import("l 1 2\nl 3 4"), "12*34*");
    EXPECT_EQ(Import("l 1 2\ng next\nl 2 3"), "12*23*");
    EXPECT_EQ(Import("l 1 2\nf 1 2 3 4\nl 2 3"), "12*23*");
    EXPECT_EQ(Import(""), "");
    // Import's models are gone by now, so there is no card.obj to find.
    EXPECT_FALSE(LaserImageImporter::Import(u"card.obj"_s, {}));
}

} // namespace
} // namespace Interoperability::WaveFront
