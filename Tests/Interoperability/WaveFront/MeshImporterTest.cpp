/*
 * Checks that MeshImporter turns the faces of a model from the resource pack into triangles with
 * their normals and leaves out its lines.
 */
#include "Interoperability/WaveFront/MeshImporter.h"

#include "Interoperability/WaveFront/TestModels.h"

namespace Interoperability::WaveFront {
namespace {

using namespace Core;
using Types::Composite::Vector3f;

TEST(MeshImporterTest, TakesFacesAsTriangles) {
    TestModels models({{"Models/a.obj", "v 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 0\nvn 0 0 1\n"
                                        "l 1 2\nf 1//1 2//1 3//1 4//1\nf 1 2 3//1\n"},
                       {"Models/lines.obj", "v 0 0 0\nv 1 0 0\nl 1 2\n"}});
    auto mesh = MeshImporter::Import(u"Models/a.obj"_s);
    ASSERT_TRUE(mesh);
    // The quad gives two triangles, 1,2,3 and 1,3,4, and the last face the third.
    ASSERT_EQ(mesh->polygons.GetCount(), 3u);
    EXPECT_EQ(mesh->polygons[0].vertices[2], Vector3f(1, 1, 0));
    EXPECT_EQ(mesh->polygons[1].vertices[0], Vector3f());
    EXPECT_EQ(mesh->polygons[1].vertices[1], Vector3f(1, 1, 0));
    EXPECT_EQ(mesh->polygons[1].vertices[2], Vector3f(0, 1, 0));
    EXPECT_EQ(mesh->polygons[1].normals[2], Vector3f(0, 0, 1));
    EXPECT_EQ(mesh->polygons[2].normals[2], Vector3f()) << "one corner's normal is not enough";

    auto lines = MeshImporter::Import(u"Models/lines.obj"_s);
    // A model without faces is an empty mesh, while an unknown name, here one without its folder,
    // gives none at all.
    EXPECT_TRUE(lines && lines->polygons.IsEmpty());
    EXPECT_FALSE(MeshImporter::Import(u"a.obj"_s));
}

} // namespace
} // namespace Interoperability::WaveFront
