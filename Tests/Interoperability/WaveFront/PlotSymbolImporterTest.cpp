/*
 * Checks that PlotSymbolImporter makes a flat shape of each line segment and each face of a model,
 * in the order of the statements.
 */
#include "Interoperability/WaveFront/PlotSymbolImporter.h"

#include "Interoperability/WaveFront/TestModels.h"

namespace Interoperability::WaveFront {
namespace {

using namespace Core;
using Types::Composite::Vector2f;
using Shape = PlotSymbolImporter::Shape;

TEST(PlotSymbolImporterTest, TakesEachLineAndFaceAsAShape) {
    TestModels models({{"Models/Bolt.obj", "v 0 9 1\nv 2 9 3\nv 4 9 5\nv 6 9 7\nl 1 2 3\nf 1 2 3\nf 1 2 3 4\n"}});
    auto shapes = PlotSymbolImporter::Import(u"Models/Bolt.obj"_s);
    ASSERT_EQ(shapes.size(), 4u);
    // The line through three points gives two shapes of two points each; this is its second half.
    // Of each position x and z are kept, so 2 9 3 becomes 2, 3.
    EXPECT_EQ(shapes[1].Type, Shape::Types::Polyline);
    ASSERT_EQ(shapes[1].Vectors.GetCount(), 2u);
    EXPECT_EQ(shapes[1].Vectors[0], (Vector2f{2, 3}));
    EXPECT_EQ(shapes[1].Vectors[1], (Vector2f{4, 5}));
    EXPECT_EQ(shapes[2].Type, Shape::Types::Area);
    EXPECT_EQ(shapes[2].Vectors.GetCount(), 3u);
    EXPECT_EQ(shapes[3].Vectors.GetCount(), 4u);
    EXPECT_EQ(shapes[3].Vectors[3], (Vector2f{6, 7}));
    EXPECT_TRUE(PlotSymbolImporter::Import(u"Bolt.obj"_s).empty());
}

} // namespace
} // namespace Interoperability::WaveFront
