/*
 * Checks how static geometry is stored, read from records and trees, given materials and copied.
 * Reading does more than restore fields: an even scale moves into the drawing unit, a coloured
 * surface becomes a material, and a model with several surfaces becomes a group with one part for
 * each. The fixture builds small models of one triangle for each colour and puts them into the
 * project's store. The remaining tests cover material mapping in scene coordinates, change notices
 * and the place of the label.
 */
#include "Model/Base/Scenery/Static.h"

#include "Model/Base/Project/ObjectFactory.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Color;
using Types::Ref;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

constexpr uint32_t Current = SoftwareVersion::Current;

class StaticTest : public testing::Test {
  protected:
    /// A triangle between x and x + 1 for each colour, x being its number.
    static Ref<BodyModel> MakeModel(std::initializer_list<Color> colors) {
        Ref<BodyModel> model = new BodyModel;
        for (Color color : colors) {
            // Counted before the new triangle is added: 0 for the first colour, 1 for the second,
            // which therefore lies between x = 1 and 2 and can be told apart by its position.
            auto x = float(model->GetPolygonCount());
            // A scratch model turns the polygon into positions, normals, coordinates and edge
            // flags. All four have to be appended together, or the arrays would no longer describe
            // the same corners.
            BodyModel triangles;
            triangles.AddPolygon({{{{x, 0, 0}, {x + 1, 0, 0}, {x, 2, 0}}, {}}, 7});
            model->Positions.AppendRange(triangles.Positions.AsSpan());
            model->Normals.AppendRange(triangles.Normals.AsSpan());
            model->TextureCoordinates.AppendRange(triangles.TextureCoordinates.AsSpan());
            model->EdgeFlags.AppendRange(triangles.EdgeFlags.AsSpan());
            // Every colour gets a block of its own with one polygon. The blocks are what reading
            // later splits into parts.
            model->PolygonBlocks.Append({.Color = color, .PolygonCount = 1});
        }
        // Comes last, when all arrays and blocks are complete.
        model->Finish();
        return model;
    }

    std::unique_ptr<Static> Make(std::initializer_list<Color> colors) {
        auto object = std::make_unique<Static>(project.get());
        // Going through the project's store lets a copy read back later share this very model.
        object->Body->StoredModel.Load(StoredBodyModel::Create(MakeModel(colors), project->GetBodyModelStore()));
        return object;
    }

    // The material is local and ends with this method, while the tests go on reading the object's
    // material, so the object can't depend on this one. The default size of 2 by 1 returns in the
    // mapping extents below.
    void GiveMaterial(Static& object, float width = 2, float height = 1) {
        Material material(project.get());
        material.Name.Load(u"Wood"_s);
        material.Width.Load(width);
        material.Height.Load(height);
        object.Material.SetMaterial(&material, false);
    }

    Static* Add(std::unique_ptr<Static> object) {
        // Taken before the move, after which the project owns the object.
        Static* added = object.get();
        project->Objects.Insert(std::move(object));
        return added;
    }

    std::unique_ptr<Project> project = Project::Create();
    const Color red{255, 0, 0}, green{0, 255, 0};
};

TEST_F(StaticTest, EachVersionHasItsRecord) {
    auto object = Make({red});
    GiveMaterial(*object);
    object->DrawingUnit.Set(0.5f);
    object->DrawingName.Load(u"hall.dwg"_s);
    object->DrawingBlock.Load(u"Wall"_s);
    object->DrawingBlockRotation.Load(Matrix4f::RotationY(1));
    object->Material.MappingTransformation.Load(Matrix4f::Translation(1, 2, 3));
    object->GetLabel()->PlotTopTransformation.Load(Matrix4f::Translation(4, 0, 0));
    ExpectStable(*object, {230000007, 2020000013, 2020000016, 2021000010, 2022000002, Current});

    auto read = PassThrough(*object, Current);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Body->GetModel(), object->Body->GetModel()) << "shared through the store";
    // The body's scale follows the drawing unit and has no value of its own to set in this test.
    EXPECT_EQ(read->Body->Scale, 0.5f);
    EXPECT_TRUE(read->DrawingName.Get() == u"hall.dwg" && read->DrawingBlock.Get() == u"Wall");
    EXPECT_TRUE(read->Material.Material->Name.Get() == u"Wood");
    // Element 12 of a matrix is the x of its translation: 1 from (1, 2, 3) here, 4 from (4, 0, 0)
    // for the label.
    EXPECT_EQ(read->Material.MappingTransformation.Get()[12], 1);
    EXPECT_EQ(read->GetLabel()->PlotTopTransformation.Get()[12], 4);
}

TEST_F(StaticTest, ReadsItsFieldsInOrder) {
    // A model of one triangle: blocks, positions, normals, tangents, coordinates, edges, lines.
    const Record block(1u, red, false, 0.2f, 0.0f, 1u);
    // Each array is preceded by its size in bytes: three corners of three floats of four bytes
    // make 36. The four zeros are the empty tangents, coordinates, edges and lines.
    const Record model(block, 36u, Vector3f(), Vector3f(1, 0, 0), Vector3f(0, 1, 0), 36u, Vector3f(0, 0, 1),
                       Vector3f(0, 0, 1), Vector3f(0, 0, 1), 0u, 0u, 0u, 0u);
    const Matrix4f identity;
    const Record label(true, 0u, identity, identity, identity);
    auto record = [&](const Record& body) {
        return Record(Record::Object(Matrix4f::Scaling(2, 2, 2)), 3.0f, "plan", "block", identity, body, false, label);
    };
    auto object = ReadRecord<Static>(project.get(), Current, record(Record(false, model)));
    ASSERT_TRUE(object);
    // The corners reach 1 in x and y; the unit 3 and the placement's scale 2 make that 6.
    EXPECT_EQ(object->GetExtent({}).maximum, Vector3f(6, 6, 0));
    // The leading true announces a reference to a stored model in place of the model itself.
    // Number 77 names none, and the whole object is refused.
    EXPECT_FALSE(ReadRecord<Static>(project.get(), Current, record(Record(true, 77u)))) << "a model that isn't there";
}

TEST_F(StaticTest, ScaleBecomesTheDrawingUnit) {
    struct Case {
        Matrix4f placement;
        float unit;
        Vector3f scale;
    };
    // An even scale is moved into the unit: 3 * 2 = 6, leaving scale 1, also when it is combined
    // with a rotation or one axis is mirrored. A scale as near to 1 as 1.0004, an uneven one and
    // zero stay in the placement, and the unit remains 3.
    for (const Case& expected : {
             Case{Matrix4f::Scaling(2, 2, 2) * Matrix4f::RotationX(1) * Matrix4f::Translation(5, 0, 0), 6, {1, 1, 1}},
             Case{Matrix4f::Scaling(-2, 2, 2), 6, {1, 1, 1}},
             Case{Matrix4f::Scaling(1.0004f, 1.0004f, 1.0004f), 3, {1.0004f, 1.0004f, 1.0004f}},
             Case{Matrix4f::Scaling(1, 2, 3), 3, {1, 2, 3}},
             Case{Matrix4f::Scaling(0, 0, 0), 3, {0, 0, 0}},
         }) {
        auto object = Make({red});
        object->DrawingUnit.Set(3);
        object->Transformation.Load(expected.placement);
        auto read = PassThrough(*object, Current);
        ASSERT_TRUE(read);
        EXPECT_FLOAT_EQ(read->DrawingUnit, expected.unit);
        EXPECT_EQ(read->Body->Scale, read->DrawingUnit);
        EXPECT_LT((read->Transformation.Get().GetScale() - expected.scale).GetLength(), 1e-5f);
        // Moving the scale must not change what is seen, so the extents before and after have to
        // agree, for the mirrored object too.
        auto before = object->GetExtent({}), after = read->GetExtent({});
        EXPECT_LT((before.minimum - after.minimum).GetLength() + (before.maximum - after.maximum).GetLength(), 1e-4f);
    }
}

TEST_F(StaticTest, SurfacesBecomeMaterials) {
    auto first = PassThrough(*Make({red}), Current), second = PassThrough(*Make({red}), Current);
    // The object had no material; reading makes one from the colour of the model's surface and, as
    // the next line shows, puts it into the project.
    EXPECT_EQ(first->Material.Material->BaseColor.Get().ToRgba(), red);
    EXPECT_TRUE(first->Material.Material->GetProject());
    // The default colour is the exception and must not bring back a material which the user has
    // removed.
    EXPECT_FALSE(PassThrough(*Make({BodyModel::DefaultColor}), Current)->Material.Material) << "taken off by the user";

    // A material that the object already has takes precedence over the red of its surface.
    auto object = Make({red});
    GiveMaterial(*object);
    EXPECT_TRUE(PassThrough(*object, Current)->Material.Material->Name.Get() == u"Wood");
}

TEST_F(StaticTest, SeveralSurfacesBecomeAGroup) {
    // The third colour differs from red only in its alpha of 254. That is enough for a part of its
    // own, although its material's base colour reads as plain red below.
    Ref<BodyModel> model = MakeModel({red, green, {red.red, 0, 0, 254}});
    model->Lines.Append({{0, 0, 0}, {0, 0, 9}, {}});
    auto object = std::make_unique<Static>(project.get());
    object->Body->StoredModel.Load(StoredBodyModel::Create(model, project->GetBodyModelStore()));
    object->DrawingUnit.Set(2);
    object->Transformation.Load(Matrix4f::Translation(10, 0, 0));
    object->Unit.Load(u"7"_s);
    object->Hidden.Load(true);
    object->IncludeInScenes.Load(true);

    Record record = WriteRecord(*object, Current);
    // The kind changes on reading, from a static object to a group, so the record is read without
    // naming the type expected.
    auto read = ReadObject(project.get(), Current, record);
    ASSERT_TRUE(read);
    ASSERT_EQ(read->GetObjectType(), ObjectType::Group);
    // The group takes over the identifier, since scenes refer to the object by it; the parts can't
    // all have it.
    EXPECT_EQ(read->GetIdentifier(), object->GetIdentifier()) << "scenes know it";
    EXPECT_TRUE(read->Unit.Get() == u"7" && read->IncludeInScenes);
    const auto& group = static_cast<const Group&>(*read);
    ASSERT_EQ(group.Members.GetCount(), 3u);
    EXPECT_EQ(group.GetMembersExtent().minimum, object->GetExtent({}).minimum);
    EXPECT_EQ(group.GetMembersExtent().maximum, object->GetExtent({}).maximum);
    // The group is placed at the centre of the geometry, not at the old origin of (10, 0, 0).
    EXPECT_EQ(read->Transformation.Get().GetTranslation(), object->GetExtent({}).GetCentre());
    std::vector<uint32_t> colors;
    uint32_t lines = 0;
    for (const Object* member : group.Members) {
        const auto& part = static_cast<const Static&>(*member);
        EXPECT_EQ(part.Body->GetModel()->GetPolygonCount(), 1u);
        EXPECT_EQ(part.DrawingUnit, 2);
        EXPECT_TRUE(part.Hidden);
        // The parts keep the model's own positions, so the x of the first corner tells which
        // triangle it was: 0 and 2 are red, 1 is green.
        float x = part.Body->GetModel()->Positions[0].x;
        EXPECT_EQ(part.Material.Material->BaseColor.Get().ToRgba(), x == 1 ? green : red);
        lines += part.Body->GetModel()->Lines.GetCount();
    }
    // The line belongs to no surface and must end up in exactly one part, neither lost nor
    // repeated.
    EXPECT_EQ(lines, 1u);
}

TEST_F(StaticTest, PartsFollowTheMotionFixture) {
    // The identifier is patched into the finished bytes at offset 4 + 16 + 2 + 256 + 16 = 294. It
    // has to reach every part as a pending one, or the split object would stop following its
    // fixture.
    const Types::Uuid fixture = Types::Uuid::Create();
    Record written = WriteRecord(*Make({red, green}), Current);
    // Behind the kind: the identifier, no custom properties, four placements, the layer.
    std::ranges::copy(fixture.ToBytes(), written.bytes.begin() + 4 + 16 + 2 + 4 * 64 + 16);
    auto read = ReadObject(project.get(), Current, written);
    ASSERT_TRUE(read && read->GetObjectType() == ObjectType::Group);
    for (const Object* member : static_cast<Group&>(*read).Members) EXPECT_EQ(member->pendingMotionFixture, fixture);
}

TEST_F(StaticTest, WithoutAModelCanBeStored) {
    auto read = PassThrough(Static(project.get()), Current);
    ASSERT_TRUE(read);
    // Missing geometry is no error: the object is read, and its extent is merely invalid.
    EXPECT_FALSE(read->GetExtent({}).valid);
}

// Adds a tree to the fixture, which a test fills by writing an object or by hand. Read always
// takes the first child, so it can be called again after nodes were added.
class StaticTreeTest : public StaticTest {
  protected:
    std::unique_ptr<Object> Read(uint32_t version = SoftwareVersion::TreeWriter) {
        ProjectDeserializationContext context;
        // Old trees are read differently by version, so it has to be set before the factory runs.
        context.version = version;
        auto object = ObjectFactory::ReadTree(context, *tree->GetChildren().GetFirst(), project.get());
        // Every null must come with a failure marked in the context, and every object without one.
        // A broken static object is thus never passed over like an unknown kind.
        EXPECT_EQ(context.HasFailed(), !object);
        return object;
    }

    Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Project"_s, nullptr);
};

TEST_F(StaticTreeTest, KeepsWhatItKnows) {
    auto object = Make({red});
    object->DrawingBlock.Load(u"Wall"_s);
    object->DrawingUnit.Set(2);
    GiveMaterial(*object);
    ProjectSerializationContext writing;
    ASSERT_TRUE(object->WriteSelectableTree(writing, *tree));
    auto read = Read();
    ASSERT_TRUE(read);
    const auto& copy = static_cast<Static&>(*read);
    EXPECT_TRUE(copy.DrawingBlock.Get() == u"Wall");
    // The triangle reaches (1, 2, 0) and the unit is 2.
    EXPECT_EQ(copy.GetExtent({}).maximum, Vector3f(2, 4, 0));
    EXPECT_TRUE(copy.Material.Material->Name.Get() == u"Wood");
}

TEST_F(StaticTreeTest, OldestFilesHaveTrianglesAndTransparency) {
    // The inner call makes the outer node, so the result is a Static node inside a Selectable one,
    // which is the first child that Read looks for.
    auto* node = IO::BlockTree::Create(u"Static"_s, IO::BlockTree::Create(u"Selectable"_s, tree.Get()));
    node->PutFloat(nullptr, u"Transparency"_s, 0.5f);
    EXPECT_FALSE(Read()) << "without any geometry";
    auto* polygon = IO::BlockTree::Create(u"Polygon"_s, node);
    const Vector3f corners[] = {{0, 0, 0}, {3, 0, 0}, {0, 3, 0}};
    // The corners are stored as raw floats, 36 bytes for the three of them.
    polygon->PutData(nullptr, u"V"_s, corners, sizeof corners);
    EXPECT_FALSE(Read()) << "without its edges";
    // One byte with the value 5, bits 0 and 2, which has to come back unchanged as the polygon's
    // edges.
    polygon->PutData(nullptr, u"E"_s, "\5", 1);

    // The two versions lie on either side of a limit: before 200000000 the stored transparency of
    // 0.5 goes into the material, from there on it is ignored and stays 0.
    for (uint32_t version : {199999999u, 200000000u}) {
        auto read = Read(version);
        ASSERT_TRUE(read);
        const auto& object = static_cast<Static&>(*read);
        const BodyModel& model = *object.Body->GetModel();
        ASSERT_EQ(model.GetPolygonCount(), 1u);
        EXPECT_EQ(model.GetPolygon(0).Edges, 5);
        // The tree holds no normals; this one follows from the order of the corners, as (3, 0, 0)
        // x (0, 3, 0) points along z.
        EXPECT_EQ(model.Normals[1], Vector3f(0, 0, 1));
        EXPECT_EQ(object.Material.Material->Transparency, version < 200000000 ? 0.5f : 0);
        EXPECT_EQ(object.Material.Material->BaseColor.Get().ToRgba(), BodyModel::DefaultColor);
    }
}

TEST_F(StaticTest, MapsItsMaterialInTheScene) {
    Static* object = Add(Make({red}));
    // Without a material there is nothing to map, so both calls must leave the identity as it is.
    object->TransformMaterialMapping(Matrix4f::Translation(1, 0, 0), true);
    object->ResetMaterialMappingTransformation(true);
    EXPECT_EQ(object->Material.MappingTransformation.Get(), Matrix4f()) << "without a material";
    EXPECT_FALSE(object->GetMaterialMappingExtent(nullptr).valid);

    GiveMaterial(*object);
    object->Transformation.Set(Matrix4f::Translation(0, 10, 0));
    object->ResetMaterialMappingTransformation(true);
    EXPECT_EQ(object->GetMaterialMappingExtent(nullptr).minimum, Vector3f(0, 10, 0));
    // The picture is 2 wide and 1 high and starts at the object's origin, now at y = 10, so it
    // ends at (2, 11, 0).
    EXPECT_EQ(object->GetMaterialMappingExtent(nullptr).maximum, Vector3f(2, 11, 0));
    EXPECT_EQ(object->Material.MappingStyle.Get(), MaterialProperty::MappingStyles::Automatic);

    // The change applies in the scene, about its origin: y from 10 to 11 becomes 20 to 22. Mapping
    // changed this way is no longer automatic.
    object->TransformMaterialMapping(Matrix4f::Scaling(1, 2, 1), true);
    EXPECT_EQ(object->Material.MappingStyle.Get(), MaterialProperty::MappingStyles::Manual);
    // The right lower quarter of the picture.
    MappingRegion region(project.get());
    region.ResolutionWidth.Load(100);
    region.ResolutionHeight.Load(100);
    region.Width.Load(50);
    region.Height.Load(50);
    region.XOffset.Load(50);
    region.YOffset.Load(50);
    // The whole picture covers x from 0 to 2 and y from 20 to 22. The region starts at 50 of 100
    // in both directions, and its y counts from the top, which leaves x from 1 to 2 and y from 20
    // to 21.
    EXPECT_EQ(object->GetMaterialMappingExtent(&region).minimum, Vector3f(1, 20, 0));
    EXPECT_EQ(object->GetMaterialMappingExtent(&region).maximum, Vector3f(2, 21, 0));

    object->SetMaterialMappingTransformation(Matrix4f::Translation(5, 5, 5), true);
    // The mapping is given in scene coordinates, so the object's own height of 10 isn't added.
    EXPECT_EQ(object->GetMaterialMappingExtent(nullptr).minimum, Vector3f(5, 5, 5));
    // Scaling y by 0 makes the placement impossible to invert. A mapping given in the scene can't
    // be converted for the object then, and the old one has to stay.
    object->Transformation.Set(Matrix4f::Scaling(1, 0, 1));
    Matrix4f before = object->Material.MappingTransformation;
    object->SetMaterialMappingTransformation(Matrix4f(), true);
    EXPECT_EQ(object->Material.MappingTransformation.Get(), before) << "a flat placement has no way back";
}

TEST_F(StaticTest, AnnouncesNewLooks) {
    // Counts two kinds of notices from the object it is attached to and ignores all others.
    class Watcher final : public DocumentNodeExtension {
      public:
        Watcher()
            : DocumentNodeExtension(99) {}
        void NodeDropped(DocumentNode*) override {}
        void PropertyChanged(DocumentNode*, uint32_t property, bool) override {
            appearance += property == Object::AppearanceChanged;
            lighting += property == Object::LightingChanged;
        }
        void ChildChanged(DocumentNode*, uint32_t, bool) override {}
        int appearance = 0, lighting = 0;
    } watcher;
    Static* object = Add(Make({red}));
    GiveMaterial(*object);
    // Set before the watcher is attached, so its own notices aren't counted.
    object->AffectsLight.Set(true);
    object->AddExtension(&watcher);
    // Compares both counts and then resets them, so each step below is checked for itself. The
    // calls depend on this order.
    auto expect = [&](const char* name, int appearance, int lighting) {
        EXPECT_EQ(watcher.appearance, appearance) << name;
        EXPECT_EQ(watcher.lighting, lighting) << name;
        watcher.appearance = watcher.lighting = 0;
    };
    object->DrawingUnit.Set(3);
    expect("unit", 1, 1);
    EXPECT_EQ(object->GetExtent({}).maximum, Vector3f(3, 6, 0));
    // Undo has to announce the change just like setting the unit did, and the body must shrink
    // back from (3, 6, 0).
    project->GetUndo().Undo();
    expect("undone", 1, 1);
    EXPECT_EQ(object->GetExtent({}).maximum, Vector3f(1, 2, 0));
    // A material's name isn't visible, so it must not cause any notice, while its metallic value
    // changes the look but not the light.
    object->Material.Material->Name.Set(u"Stone"_s);
    expect("name", 0, 0);
    object->Material.Material->Metallic.Set(1);
    expect("surface", 1, 0);
    object->Body->StoredModel.Set(StoredBodyModel::Create(MakeModel({green}), nullptr), false);
    expect("geometry", 1, 0);
    object->Material.SetMaterial(nullptr, true);
    expect("material", 1, 0);
    // The object lives on in the project after the local watcher has gone, so it must let go of it
    // here.
    object->RemoveExtension(&watcher);
}

TEST_F(StaticTest, CopiesEverything) {
    auto object = Make({red});
    GiveMaterial(*object);
    object->DrawingUnit.Set(2);
    object->DrawingName.Set(u"plan"_s);
    object->GetLabel()->Visible.Load(false);
    // Declared before the clone and therefore destroyed after it, so the clone never outlives its
    // project.
    auto other = Project::Create();
    auto clone = object->Clone(other.get());
    const auto& copy = static_cast<Static&>(*clone);
    EXPECT_EQ(copy.GetExtent({}).maximum, Vector3f(2, 4, 0));
    EXPECT_TRUE(copy.DrawingName.Get() == u"plan");
    EXPECT_FALSE(copy.GetLabel()->Visible);
    // The clone can't use a material of the first project, so one must have been added to the
    // second.
    EXPECT_EQ(other->Materials.GetCount(), 1u);

    struct MaterialCounter final : ProjectVisitor {
        void VisitMaterial(Material*) override { ++count; }
        int count = 0;
    } counter;
    // A visitor must reach the material through the clone exactly once.
    clone->Visit(counter);
    EXPECT_EQ(counter.count, 1);
}

// The triangle's middle is (0.5, 1, 0); the label stands over it whatever the origin.
TEST_F(StaticTest, LabelStandsOverTheMiddle) {
    auto object = Make({red});
    object->DrawingUnit.Set(2);
    object->Transformation.Load(Matrix4f::RotationZ(float(M_PI / 2)) * Matrix4f::Translation(10, 0, 0));
    // Worked through: the middle times the unit 2 is (1, 2, 0), the quarter turn about z makes it
    // (-2, 1, 0), and moving it by 10 gives (8, 1, 0).
    Vector3f place = object->GetLabel()->GetLabelMatrix(PlotView::Front, nullptr).GetTranslation();
    EXPECT_LT((place - Vector3f(8, 1, 0)).GetLength(), 1e-5f) << place.x << ' ' << place.y << ' ' << place.z;
}

} // namespace
} // namespace Model::Base
