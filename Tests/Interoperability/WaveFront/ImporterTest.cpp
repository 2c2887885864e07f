/*
 * Feeds Importer small models as text and checks what reaches an ImportConveyor. Parse runs a
 * fresh TestImporter into a Record, which turns the calls it gets into a short text such as
 * "f1n,2n,3n ."; the last face's material and corners, the pictures and the errors stay in the
 * fixture for further checks. Measure sends a model through MeshImporter instead and adds up its
 * triangles, which shows whether doors and notches in faces stay open. The last tests read model
 * files installed under /usr/share and parse damaged copies of some.
 */
#include "Interoperability/WaveFront/Importer.h"

#include "Core/IO/File.h"
#include "Core/IO/TemporaryFolder.h"
#include "Interoperability/WaveFront/MeshImporter.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>

namespace Interoperability::WaveFront {
namespace {

using namespace Core;
using Types::String;
using Types::Composite::Vector3f;

/// Writes down what it receives: corners by their x, each followed by "n" when it has a normal.
class Record final : public ImportConveyor {
  public:
    void BeginGroup(const String& name) override { text << "g[" << name.ToNative() << "] "; }
    void AddLine(const Material* used, const Vector3f& start, const Vector3f& end) override {
        text << "l" << start.x << "," << end.x << " ";
    }
    void AddTriangle(const Material* used, std::span<const Corner, 3> corners) override { Add(used, corners); }
    void AddQuad(const Material* used, std::span<const Corner, 4> corners) override { Add(used, corners); }
    void Finish() override { text << "."; }

    std::ostringstream text;
    const Material* material = nullptr; ///< of the last face
    // Compared by address only, to tell whether two materials share one image.
    std::set<Imaging::Image*> textures;
    std::vector<Corner> corners;

  private:
    // Triangles and quads differ only in how many positions follow the "f". A normal equal to the
    // zero vector counts as none.
    void Add(const Material* used, std::span<const Corner> face) {
        material = used;
        if (used) textures.insert(used->texture.Get());
        corners.assign(face.begin(), face.end());
        text << "f";
        for (const Corner& corner : face) {
            text << corner.position.x << (corner.normal == Vector3f() ? "" : "n")
                 << (&corner == &face.back() ? " " : ",");
        }
    }
};

class TestImporter final : public Importer {
  public:
    std::vector<std::string> errors;
    // Counts down whenever the importer asks whether to stop. With 2 the third question is
    // answered with yes; from -1 it only moves further below zero.
    int linesToRead = -1;

  protected:
    bool IsCancelled() override { return linesToRead-- == 0; }
    void Report(Severity severity, const String& message) override {
        if (severity == Severity::Error) errors.push_back(message.ToNative());
    }
};

class ImporterTest : public testing::Test {
  protected:
    // Returns the recorded text. The record dies on return, so what tests look at later is copied
    // out; a last face without a material leaves a default Material.
    std::string Parse(const std::string& model) {
        IO::MemoryStreamReader reader(model.data(), uint32_t(model.size()));
        Record record;
        // Drops the errors and the linesToRead of the call before.
        importer = TestImporter();
        importer.ParseModel(Importer::SourceKind::FileSystem, reader, String::FromNative(folder.GetPath().native()),
                            record);
        material = record.material ? *record.material : Material();
        corners = record.corners;
        textures = record.textures;
        return record.text.str();
    }
    void Write(const std::string& name, const std::string& content) {
        std::ofstream(folder.GetPath() / name, std::ios::binary) << content;
    }

    TemporaryFolder folder;
    TestImporter importer;
    Material material;
    std::vector<ImportConveyor::Corner> corners;
    std::set<Imaging::Image*> textures;
};

// The points end their lines with \n, \r\n and a lone \r, so each case also needs all three to
// count as line ends.
TEST_F(ImporterTest, ReadsStatements) {
    // Five positions with the x 1 to 5, one normal, one texture coordinate.
    const std::string points = "v 1 0 0\nv 2 1 0\nv 3 2 0\r\nv 4 3 0\rv 5 4 0\nvn 0 0 1\nvt 0.5 0.25 0\n";
    struct Case {
        const char* statements;
        const char* received;
        size_t errors = 0;
    };
    // Three or four corners arrive as one face, more as triangles, here a fan from the first
    // corner: 1 to 5 gives 1,2,3, then 1,3,4, then 1,4,5. Normals count only if every corner has
    // one. A missing point costs just the parts that use it, so "l 1 9 2 3" loses 1-9 and 9-2 and
    // keeps 2-3. Negative, zero and overflowing indexes are errors, as are texture coordinates and
    // normals that do not exist.
    for (const Case& expected : {
             Case{"", "."},
             Case{"# f 1 2 3\no x\ns 1\nvp 1\n", "."},
             Case{"f 1 2 3", "f1,2,3 ."},
             Case{"f 1/1/1 2/1/1 3/1/1", "f1n,2n,3n ."},
             Case{"f 1//1 2//1 3//1", "f1n,2n,3n ."},
             Case{"f 1//1 2//1 3", "f1,2,3 ."},
             Case{"f 1 2 3 4", "f1,2,3,4 ."},
             Case{"f 1 2 3 4 5", "f1,2,3 f1,3,4 f1,4,5 ."},
             Case{"f 1 2 3 4 9", "f1,2,3 f1,3,4 .", 1},
             Case{"\tf\t1  2 3 \t ", "f1,2,3 ."},
             Case{"f 1 2", ".", 1},
             Case{"f -1 -2 -3\nf 0 1 2\nf 1 2 99999999999\nf 1/2 2 3\nf 1//2 2 3", ".", 5},
             Case{"l 1 2 3/1", "l1,2 l2,3 ."},
             Case{"l 1 9 2 3", "l2,3 .", 2},
             Case{"l 1", ".", 1},
             Case{"g  a b ", "g[ a b ] ."},
             Case{"g", "g[] ."},
             Case{"usemtl none\nusemtl\nmtllib", ".", 3},
         }) {
        EXPECT_EQ(Parse(points + expected.statements), expected.received) << expected.statements;
        EXPECT_EQ(importer.errors.size(), expected.errors) << expected.statements;
    }
}

struct Faces {
    float area = 0;
    Vector3f sum; ///< of their normals, each twice as long as its face is large
};

// Triangles that cover too much raise the area, and those that face the other way cancel in the
// sum. A flat face cut well has a sum twice as long as its area.
Faces Measure(const std::string& model) {
    IO::MemoryStreamReader reader(model.data(), uint32_t(model.size()));
    MeshImporter mesh;
    TestImporter().ParseModel(Importer::SourceKind::FileSystem, reader, String(), mesh);
    Faces faces;
    for (const auto& polygon : mesh.GetMesh()->polygons) {
        const Vector3f* at = polygon.vertices;
        Vector3f cross = Cross(at[1] - at[0], at[2] - at[0]);
        faces.sum += cross;
        faces.area += cross.GetLength() / 2;
    }
    return faces;
}

TEST_F(ImporterTest, KeepsDoorsInWallsOpen) {
    // A wall of 6 x 3 m, looked at from each side and lying, whose door of 2 x 2 m a fan would cover.
    for (const char* order : {"1 2 3 4 5 6 7 8", "8 7 6 5 4 3 2 1", "4 5 6 7 8 1 2 3"}) {
        // The wall lies where this coordinate is 9. The other two follow in cyclic order, so for
        // the order 1 to 8 the normal points along the positive axis, whichever it is.
        for (size_t axis : {0, 1, 2}) {
            std::ostringstream model;
            for (auto [x, y] : {std::pair(0, 0), {2, 0}, {2, 2}, {4, 2}, {4, 0}, {6, 0}, {6, 3}, {0, 3}}) {
                int point[3];
                point[axis] = 9;
                point[(axis + 1) % 3] = x;
                point[(axis + 2) % 3] = y;
                model << "v " << point[0] << ' ' << point[1] << ' ' << point[2] << '\n';
            }
            model << "f " << order;
            const auto [area, sum] = Measure(model.str());
            // 6 x 3 less 2 x 2 leaves 14, and the summed normals are twice as long. Just one
            // component of the sum is not zero, so adding all three keeps its sign, which the
            // backward order turns.
            EXPECT_FLOAT_EQ(area, 14) << order << ", axis " << axis;
            EXPECT_FLOAT_EQ(sum.x + sum.y + sum.z, *order == '8' ? -28 : 28) << "some triangles face the other way";
        }
    }
}

TEST_F(ImporterTest, KeepsTheNotchOfAnArrow) {
    // Point 2 is the notch. A cut from point 1 to 3 gives triangles of 1 and 3, together 4; a cut
    // from 2 to 4 gives 1 and 1, the true 2. Both orders name the same outline, so the cut has to
    // follow the shape and not the first corner.
    for (const char* order : {"1 2 3 4", "2 3 4 1"}) {
        EXPECT_FLOAT_EQ(Measure(std::string("v 0 0 0\nv 1 1 0\nv 2 0 0\nv 1 3 0\nf ") + order).area, 2) << order;
    }
}

TEST_F(ImporterTest, KeepsRoundArchesInWideWallsOpen) {
    std::ostringstream points, face;
    int count = 0;
    auto add = [&](float x, float y) {
        points << "v " << x << ' ' << y << " 0\n";
        face << ' ' << ++count;
    };
    add(0, 20), add(0, 0);
    for (int i = 0; i <= 100; ++i) add(20 - 2 * std::cos(float(i) * 0.0314159f), 2 * std::sin(float(i) * 0.0314159f));
    add(40, 0), add(40, 20);
    // 40 x 20 less half a circle of radius 2. The 100 chords enclose about 0.001 less than the
    // arc, which the tolerance allows.
    EXPECT_NEAR(Measure(points.str() + "f" + face.str()).area, 800 - 2 * 3.14159f, 0.01f);
}

TEST_F(ImporterTest, BrokenPointsKeepTheirNumbers) {
    struct Case {
        const char* point;
        const char* received;
    };
    // The point under test is number 1. If it is refused its number stays taken, so the face 1 2 3
    // is lost and 2 3 4 still means x 2 to 4. 1e39 is beyond the range of a float, a leading plus
    // and a fourth number are accepted, and a comma ends the number, so "1,5" gives x 1.
    for (const Case& expected : {
             Case{"v 1 2", "f2,3,4 ."},
             Case{"v nan 0 0", "f2,3,4 ."},
             Case{"v 0 inf 0", "f2,3,4 ."},
             Case{"v 1e39 0 0", "f2,3,4 ."},
             Case{"v +1.5e0 0 0 1", "f1.5,2,3 f2,3,4 ."},
             Case{"v 1,5 0 0", "f1,2,3 f2,3,4 ."},
         }) {
        EXPECT_EQ(Parse(expected.point + std::string("\nv 2 0 0\nv 3 0 0\nv 4 0 0\nf 1 2 3\nf 2 3 4")),
                  expected.received)
            << expected.point;
    }
    Parse("v 1 2\nf 1 2 3");
    EXPECT_EQ(importer.errors,
              (std::vector<std::string>{"Broken vertex 'v' statement on line 1.",
                                        "Broken or unsupported vertex indexes in face 'f' statement on line 2."}));
}

TEST_F(ImporterTest, ReadsMaterials) {
    auto picture = Imaging::Image::CreateWithNewId(3, 2, false);
    ASSERT_TRUE(picture->SaveToFile(folder / "my picture.png"));
    ASSERT_TRUE(picture->SaveToFile(folder / "-s.png"));
    Write("a.mtl", "newmtl \"{1} red\"\nKd 1 0.5 0\nKa 1.5 -1 0 \nKs spectral x.rfl 1\nNs 10\n"
                   "map_Kd -clamp on -s 2 3 \"my picture.png\"\nnewmtl other\nKd 1 1\nmap_Kd missing.png\n");
    const std::string model = "mtllib a.mtl\nv 1 0 0\nv 2 0 0\nv 3 0 0\nvt 0.5 0.25\nusemtl \"{1} red\"\n";
    Parse(model + "f 1/1 2 3");
    EXPECT_TRUE(material.name == u"{1} red");
    // 0.5 * 255 is 127.5, cut to 127. The parts of Ka outside 0 to 1 end up as 255 and 0.
    EXPECT_EQ(material.diffuse, Types::Color(255, 127, 0));
    EXPECT_EQ(material.ambient, Types::Color(255, 0, 0));
    EXPECT_EQ(material.specular, Types::Color::White());
    ASSERT_TRUE(material.texture);
    EXPECT_EQ(material.texture->GetWidth(), 3u);
    EXPECT_EQ(material.texture->GetSourceBytes().size(),
              std::filesystem::file_size(folder.GetPath() / "my picture.png"))
        << "each save would encode it again";
    // The option -s 2 3 scales the coordinate: 0.5 * 2 = 1 and 0.25 * 3 = 0.75.
    EXPECT_EQ(corners[0].textureCoordinate, (Types::Composite::Vector2f{1, 0.75f}));
    EXPECT_EQ(importer.errors.size(), 3u);
    EXPECT_EQ(importer.errors.back(), "Failed to load texture file '" + (folder / "missing.png").ToNative() + "'.");
    Parse(model + "g next\nf 1/1 2 3");
    EXPECT_TRUE(material.name.IsNull()) << "groups start without a material";
}

TEST_F(ImporterTest, ReadsNamesWithBlanksWithoutQuotes) {
    ASSERT_TRUE(Imaging::Image::CreateWithNewId(3, 2, false)->SaveToFile(folder / "oak floor.png"));
    // Blanks inside a name count, even two in a row; the blank after the picture's name and the
    // carriage return after the library's do not.
    Write("town hall.mtl", "newmtl dark  oak\nmap_Kd oak floor.png \n");
    Parse("mtllib town hall.mtl\r\nv 1 0 0\nv 2 0 0\nv 3 0 0\nusemtl dark  oak\nf 1 2 3");
    EXPECT_TRUE(importer.errors.empty());
    EXPECT_TRUE(material.name == u"dark  oak");
    EXPECT_TRUE(material.texture);
}

TEST_F(ImporterTest, ReadsLibrariesAndPicturesOnce) {
    ASSERT_TRUE(Imaging::Image::CreateWithNewId(3, 2, false)->SaveToFile(folder / "a.png"));
    std::filesystem::create_directory(folder.GetPath() / "sub");
    // The broken Kd serves as a counter: reading the library again through its second path would
    // report it twice.
    Write("a.mtl", "newmtl one\nmap_Kd a.png\nnewmtl two\nmap_Kd sub/../a.png\nKd broken\n");
    Parse("mtllib a.mtl\nmtllib sub/../a.mtl\nv 1 0 0\nv 2 0 0\nv 3 0 0\nusemtl one\nf 1 2 3\nusemtl two\nf 1 2 3");
    EXPECT_EQ(importer.errors.size(), 1u);
    ASSERT_TRUE(material.texture);
    EXPECT_EQ(textures, std::set{material.texture.Get()});
}

TEST_F(ImporterTest, LeavesOtherFoldersAlone) {
    TemporaryFolder other;
    std::ofstream(other.GetPath() / "secret.mtl") << "newmtl secret\n";
    Write("near.mtl", "newmtl near\n");
    std::filesystem::create_symlink(other.GetPath() / "secret.mtl", folder.GetPath() / "link.mtl");
    std::filesystem::create_directory(folder.GetPath() / "sub");
    // Leads to an existing file if both temporary folders have the same parent, so that its place
    // and not its absence makes it fail.
    std::string climbing = "../" + other.GetPath().filename().native() + "/secret.mtl";
    for (const std::string& name : {climbing, std::string("link.mtl"), std::string("sub"), std::string("none.mtl")}) {
        Parse("mtllib " + name);
        ASSERT_EQ(importer.errors.size(), 1u) << name;
        EXPECT_TRUE(importer.errors[0].starts_with("Failed to read file '")) << importer.errors[0];
    }
    // A path may go down and up again as long as it ends inside the folder, and backslashes
    // separate folders too. An unknown material would be an error, so the empty list shows that
    // near.mtl was read.
    Parse("mtllib sub\\..\\near.mtl\nusemtl near");
    EXPECT_TRUE(importer.errors.empty());
}

TEST_F(ImporterTest, CanBeCancelled) {
    const std::string model = "v 1 0 0\nl 1 1\nl 1 1\n";
    IO::MemoryStreamReader reader(model.data(), uint32_t(model.size()));
    Record record;
    // Set directly, as Parse would replace the importer. Reading stops after the v and the first
    // l, yet Finish still comes, as the "." shows.
    importer.linesToRead = 2;
    EXPECT_FALSE(importer.ParseModel(Importer::SourceKind::FileSystem, reader, String(), record));
    EXPECT_EQ(record.text.str(), "l1,1 .");
}

// --- models of other programs ---

/// How many triangle edges have no counterpart that runs the other way.
int CountOpenEdges(const Types::Composite::Mesh& mesh) {
    // The keys are the exact coordinates of start and end, so neighbours must agree on their
    // corners to the last bit.
    std::map<std::array<float, 6>, int> balance;
    for (const auto& polygon : mesh.polygons) {
        for (int i = 0; i < 3; ++i) {
            const Vector3f &a = polygon.vertices[i], &b = polygon.vertices[(i + 1) % 3];
            // A neighbour that runs the edge the other way brings both entries back to 0. An open
            // edge leaves two entries, so a lone triangle yields 6 and a closed body 0.
            ++balance[{a.x, a.y, a.z, b.x, b.y, b.z}];
            --balance[{b.x, b.y, b.z, a.x, a.y, a.z}];
        }
    }
    return int(std::ranges::count_if(balance, [](const auto& edge) { return edge.second != 0; }));
}

// Adds up the signed tetrahedra between the origin and each triangle. For a closed body the parts
// outside cancel wherever it lies, and triangles facing outwards make the result positive; for an
// open surface the number means nothing.
double GetVolume(const Types::Composite::Mesh& mesh) {
    double volume = 0;
    for (const auto& polygon : mesh.polygons) {
        volume += Dot(polygon.vertices[0], Cross(polygon.vertices[1], polygon.vertices[2])) / 6.0;
    }
    return volume;
}

TEST_F(ImporterTest, ReadsModelsOfOtherPrograms) {
    struct Case {
        const char* path;
        uint32_t triangles;
        double volume = 0; ///< of closed bodies
        int broken = 0;    ///< statements
    };
    const std::string assimp = "/usr/share/assimp/models/";
    for (const Case& expected : {
             Case{"/usr/share/glmark2/models/bunny.obj", 69666, 1.59981},
             Case{"OBJ/box.obj", 12, 1},
             Case{"OBJ/cube_usemtl.obj", 12, 1},
             Case{"OBJ/cube_with_vertexcolors.obj", 12, 1},
             Case{"OBJ/multiple_spaces.obj", 1},
             Case{"OBJ/concave_polygon.obj", 64},
             Case{"OBJ/WusonOBJ.obj", 3732},
             Case{"OBJ/spider.obj", 1368},
             Case{"OBJ/regr01.obj", 2710},
             Case{"invalid/empty.obj", 0},
             Case{"invalid/malformed.obj", 6, 0, 3},
             Case{"invalid/malformed2.obj", 10, 0, 1},
         }) {
        SCOPED_TRACE(expected.path);
        std::string path = expected.path[0] == '/' ? expected.path : assimp + expected.path;
        IO::File file(String::FromNative(path));
        ASSERT_TRUE(file.OpenRead()) << "Tools/packages names the package";
        IO::FileStreamReader reader(&file);
        MeshImporter mesh;
        importer = TestImporter();
        importer.ParseModel(Importer::SourceKind::FileSystem, reader, IO::File::GetDirectory(file.GetPath()), mesh);
        EXPECT_EQ(mesh.GetMesh()->polygons.GetCount(), expected.triangles);
        // Counts broken statements alone: a library or picture that cannot be read has a message
        // without this word.
        EXPECT_EQ(std::ranges::count_if(importer.errors,
                                        [](const std::string& error) { return error.find("statement") != error.npos; }),
                  expected.broken);
        // A volume of 0 in the table means that the model is not checked as a closed body.
        if (expected.volume) {
            EXPECT_EQ(CountOpenEdges(*mesh.GetMesh()), 0);
            EXPECT_NEAR(GetVolume(*mesh.GetMesh()), expected.volume, 1e-4);
        }
    }
}

TEST_F(ImporterTest, SurvivesDamagedModels) {
    for (const char* name : {"box.obj", "testline.obj", "box_UTF16BE.obj"}) {
        std::ifstream file("/usr/share/assimp/models/OBJ/" + std::string(name));
        ASSERT_TRUE(file) << "Tools/packages names the package";
        std::string model{std::istreambuf_iterator<char>(file), {}};
        Parse(model);
        // Any byte may be wrong.
        for (size_t at = 0; at < model.size(); at += 3) {
            std::string damaged = model;
            // Steps of 3 and a length of 7 share no factor, so all seven characters get their
            // turn. Nothing is compared: the test passes if each Parse returns.
            damaged[at] = char("\xFF/-9\" \n"[at % 7]);
            Parse(damaged);
        }
    }
}

} // namespace
} // namespace Interoperability::WaveFront
