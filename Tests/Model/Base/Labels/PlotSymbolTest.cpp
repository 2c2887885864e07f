/*
 * Checks a plot symbol's measurements, the records and trees it is stored in, and how an edit
 * spreads to its copies. A symbol with a single line is set up before each test, which then
 * measures, writes or clones it. Records and old tree keys are put together by hand, so that the
 * order of fields and the fallbacks are checked without the writer. The last test puts clones into
 * objects of the project, as the copies have to be found from there.
 */
#include "Model/Base/Labels/PlotSymbol.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Uuid;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector2f;
using Types::Composite::Vector3f;
using Shape = PlotSymbol::Shape;

/// An object with a symbol.
class Marked final : public Object {
  public:
    explicit Marked(Project* project)
        : Object(ObjectType::Symbol, project, 0x100000) {}
    DocumentNodeProperty<PlotSymbol> Symbol{this, 0x100001};

    // Passes the symbol on, so that a visitor walking through the project's objects comes to it.
    bool AcceptChildren(ProjectVisitor& visitor) override {
        visitor.VisitPlotSymbol(Symbol.Get());
        return true;
    }
};

class PlotSymbolTest : public testing::Test {
  protected:
    static Shape MakeShape(Shape::Types type, std::initializer_list<Vector2f> points) {
        Shape shape{type, {}};
        for (Vector2f point : points) shape.Vectors.Append(point);
        return shape;
    }
    static void ExpectBox(const BoundingBox& box, const Vector3f& minimum, const Vector3f& maximum) {
        EXPECT_TRUE(box.valid);
        EXPECT_LT((box.minimum - minimum).GetLength() + (box.maximum - maximum).GetLength(), 1e-5f)
            << box.minimum.x << ' ' << box.minimum.y << ' ' << box.maximum.x << ' ' << box.maximum.y;
    }

    void SetUp() override { symbol.SetShapes({MakeShape(Shape::Types::Polyline, {{0, 0}, {1, -1}})}); }

    std::unique_ptr<Project> project = Project::Create();
    // Takes the project's pointer, so it has to be declared after the project: it is then made
    // later and destroyed earlier.
    PlotSymbol symbol{project.get()};
};

TEST_F(PlotSymbolTest, MeasuresItsDrawing) {
    symbol.Scale.Set(2);
    symbol.VerticalOffset.Set(0.1f);
    // The drawing's y is turned over: (1, -1) at scale 2 comes to y = 2, and the offset of 0.1
    // lowers it to 1.9. The point (0, 0) ends at -0.1.
    ExpectBox(symbol.GetScaledBounds(), {0, -0.1f, 0}, {2, 1.9f, 0});
    // The box is 2 high, and a fixed 0.02 is added after scaling. Twice the aperture therefore
    // gives 2 * 2 + 0.02 = 4.02, not 4.04.
    EXPECT_FLOAT_EQ(symbol.GetScaledHeight(0), 2.02f);
    EXPECT_FLOAT_EQ(symbol.GetScaledHeight(0.6f), 4.02f) << "twice the aperture it was made for";
    ExpectBox(symbol.GetTransformedBounds(0, Matrix4f::Translation(5, 0, 0)), {5, -0.1f, 0}, {7, 1.9f, 0});
    // The least y is -0.1, so the drawing moves by -0.1 - 1.
    ExpectBox(symbol.GetTransformedBounds(1, {}), {0, -1.2f, 0}, {2, 0.8f, 0});

    struct Case {
        uint32_t position;
        Vector3f anchor;
    };
    // The anchor keeps a gap to the box measured above: 1.9 + 0.09 over it, 2 + 0.2 and 0 - 0.2
    // beside it. Position 3 is the origin.
    for (const Case& expected : {Case{0, {0, 1.99f, 0}}, Case{1, {2.2f, 0, 0}}, Case{2, {-0.2f, 0, 0}}, Case{3, {}}}) {
        symbol.FixtureTailPosition.Set(PlotSymbol::AnnotationPositions(expected.position));
        EXPECT_LT((symbol.GetAnnotationAnchor() - expected.anchor).GetLength(), 1e-5f) << expected.position;
    }

    PlotSymbol empty(nullptr);
    EXPECT_FALSE(empty.GetScaledBounds().valid);
    EXPECT_FLOAT_EQ(empty.GetScaledHeight(1), 0.02f);
    EXPECT_EQ(empty.GetAnnotationAnchor(), Vector3f(0, 0.09f, 0));
    EXPECT_EQ(empty.GetGeometryHash(), 0x5E81C8EDu);
}

TEST_F(PlotSymbolTest, ReadsItsFieldsInOrder) {
    const Uuid own = Uuid::Create(), library = Uuid::Create();
    auto record = [&](uint32_t length, bool hasOwn) {
        Record result(7u);
        if (hasOwn) result.Add(own);
        // The 2 is the number of shapes. The first has type 0 and no data; the second has type 1
        // and its length in bytes, where two floats of 4 bytes make the one point (3, 4).
        result.Add("Bolt").Add(library).Add(2u).Add(0u).Add(0u).Add(1u).Add(length).Add(3.0f).Add(4.0f);
        if (hasOwn) result.Add(2.0f).Add(0.5f);
        return result.Add(0.4f).Add(true).Add(false).Add(0.1f).Add(true).Add(0.2f).Add(2u);
    };
    auto read = ReadRecord<PlotSymbol>(project.get(), 2022000003, record(8, true));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->type, 7u);
    EXPECT_EQ(read->GetIdentifier(), own);
    EXPECT_EQ(read->libraryIdentifier, library);
    EXPECT_TRUE(read->Name.Get() == u"Bolt");
    ASSERT_EQ(read->GetShapes().size(), 2u);
    EXPECT_EQ(read->GetShapes()[1].Type, Shape::Types::Polyline);
    // A single point gives a box without size: x = 3 * 2 = 6 and y = -4 * 2 - 0.5 = -8.5.
    ExpectBox(read->GetScaledBounds(), {6, -8.5f, 0}, {6, -8.5f, 0});
    EXPECT_EQ(read->FixtureApertureWidth, 0.4f);
    EXPECT_TRUE(read->FixtureShowOptics && !read->FixtureShowInstrumentNumber && read->FixtureShowWattage);
    EXPECT_EQ(read->FixtureInstrumentNumberY, 0.1f);
    EXPECT_EQ(read->FixtureWattageY, 0.2f);
    EXPECT_EQ(read->FixtureTailPosition.Get(), PlotSymbol::AnnotationPositions::Left);
    ExpectStable(*read, {240000005, 2022000003, SoftwareVersion::Current});

    auto old = ReadRecord<PlotSymbol>(project.get(), 2022000002, record(8, false));
    ASSERT_TRUE(old);
    // The older record has no identifier of its own, so the library's takes its place, and the
    // missing scale becomes 1.
    EXPECT_EQ(old->GetIdentifier(), library);
    EXPECT_EQ(old->Scale, 1);
    // 7 bytes are not a whole number of 8-byte points. 0xFFFFFFF8 is one, but claims far more than
    // the record holds. Both must make the read fail.
    for (uint32_t length : {7u, 0xFFFFFFF8u}) {
        EXPECT_FALSE(ReadRecord<PlotSymbol>(project.get(), 2022000003, record(length, true))) << length;
    }
}

TEST_F(PlotSymbolTest, BlockTreeHasItsOlderKeys) {
    Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Owner"_s, nullptr);
    symbol.FixtureShowInstrumentNumber.Load(false);
    symbol.FixtureWattageY.Load(0.7f);
    ProjectSerializationContext writing;
    TreeArchive(writing, *tree, project.get())(u"PlotSymbol"_s, symbol);

    auto read = [&](PlotSymbol& target) {
        ProjectDeserializationContext context;
        EXPECT_TRUE(TreeArchive(context, *tree, project.get())(u"PlotSymbol"_s, target));
        EXPECT_FALSE(context.HasFailed());
    };
    PlotSymbol copy(project.get());
    read(copy);
    EXPECT_EQ(copy.GetIdentifier(), symbol.libraryIdentifier);
    EXPECT_EQ(copy.GetGeometryHash(), symbol.GetGeometryHash());
    // An empty symbol has another hash, so the equality above cannot come from shapes lost on both
    // sides.
    EXPECT_NE(copy.GetGeometryHash(), PlotSymbol(nullptr).GetGeometryHash());
    EXPECT_FALSE(copy.FixtureShowInstrumentNumber);
    EXPECT_EQ(copy.FixtureWattageY, 0.7f);

    tree = IO::BlockTree::Create(u"Owner"_s, nullptr);
    auto* node = IO::BlockTree::Create(u"PlotSymbol"_s, tree.Get());
    node->PutBool(nullptr, u"FixtureShowInstrumentNumber"_s, false);
    PlotSymbol old(project.get());
    read(old);
    EXPECT_FALSE(old.FixtureShowInstrumentNumber);
    // With both keys present the newer one wins over the old false. The lambda holds the tree by
    // reference, so it reads the new tree with the key just added.
    node->PutUInt32(nullptr, u"FixtureShowInstrumentNumber_v2"_s, 1);
    read(old);
    EXPECT_TRUE(old.FixtureShowInstrumentNumber);
}

TEST_F(PlotSymbolTest, RecognisesRiggingPointsOfOldFiles) {
    struct Case {
        const char16_t* name;
        uint32_t type, version, result;
    };
    // Type 0 turns into a rigging point only up to version 240000004 and only when the name
    // matches in case. A type that is already set, such as 5, stays.
    for (const Case& expected : {
             Case{u"Rigging Point 1", 0, 240000004, PlotSymbol::RiggingPoint},
             Case{u"Rigging Point 1", 0, 240000005, 0},
             Case{u"Rigging Point 1", 5, 240000004, 5},
             Case{u"rigging point", 0, 240000004, 0},
         }) {
        symbol.type = expected.type;
        symbol.Name.Load(Types::String::FromLiteral(expected.name));
        EXPECT_EQ(PassThrough(symbol, expected.version)->type, expected.result) << expected.version;
    }
}

TEST_F(PlotSymbolTest, AnEditMakesANewSymbolOfAllCopies) {
    std::vector<PlotSymbol*> copies;
    for (int i = 0; i < 3; ++i) {
        auto object = std::make_unique<Marked>(project.get());
        // A clone keeps the identifier, and that is what ties the copies together. The third is
        // given its own below and so has to stay out of the edit.
        object->Symbol.Set(symbol.Clone(project.get()), false);
        copies.push_back(object->Symbol.Get());
        project->Objects.Insert(std::move(object));
    }
    PlotSymbol* other = copies.back();
    other->SetIdentifier(Uuid::Create());

    // Both copies take the new value and move to a new identifier together, since they no longer
    // match the original symbol. One undo step gives back the value and the identifier.
    copies[0]->FixtureWattageY.Set(0.5f);
    EXPECT_EQ(copies[1]->FixtureWattageY, 0.5f);
    EXPECT_EQ(copies[1]->GetIdentifier(), copies[0]->GetIdentifier());
    EXPECT_NE(copies[1]->GetIdentifier(), symbol.GetIdentifier());
    EXPECT_EQ(other->FixtureWattageY, -0.15f);
    project->GetUndo().Undo();
    EXPECT_EQ(copies[0]->FixtureWattageY, -0.15f);
    EXPECT_EQ(copies[1]->FixtureWattageY, -0.15f);
    EXPECT_EQ(copies[1]->GetIdentifier(), symbol.GetIdentifier()) << "it is the old symbol again";
}

} // namespace
} // namespace Model::Base
