/*
 * Checks how materials keep their identity while they are edited, copied, stored and converted.
 * Objects hold copies of a material and the project lists one for each identifier; an edit of one
 * copy reaches the others and gives them all a new identifier, which undo takes back. The storage
 * tests pass materials and surfaces through records, block trees and byte streams, for which the
 * context's version has to match the data being read. The fixture supplies a fresh project and a
 * default material, steel, to each test.
 */
#include "Model/Base/Surfaces/MaterialProperty.h"

#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Color;
using Types::Uuid;
using Types::Composite::Matrix4f;

constexpr Uuid Identifier = Uuid::Literal("11111111-2222-3333-4444-555555555555");

class Painted final : public Object {
  public:
    explicit Painted(Project* project)
        : Object(ObjectType::Static, project, 0x80000) {}
    MaterialProperty Surface{this, 0x80006};

    // Hands the visitor on to Surface, so that a walk through the project's objects can get to the
    // material.
    bool AcceptChildren(ProjectVisitor& visitor) override {
        Surface.Accept(visitor);
        return true;
    }
};

class MaterialTest : public testing::Test {
  protected:
    // The project takes over the object, and the pointer returned is only borrowed. The surface
    // gets a copy of the material: the one passed in, such as steel, keeps its values and
    // identifier when the painted one is edited, so tests can compare with it.
    Painted* Paint(const Material& material) {
        auto object = std::make_unique<Painted>(project.get());
        object->Surface.SetMaterial(&material, true);
        project->Objects.Insert(std::move(object));
        return static_cast<Painted*>(project->Objects[project->Objects.GetCount() - 1]);
    }
    // Each call makes a new identifier, so images of the same size can still be told apart.
    Types::Ref<ImageStoredImage> MakeImage() {
        return ImageStoredImage::Create(Imaging::Image::CreateWithNewId(2, 3, true), project->GetImageStore());
    }
    TextureGenerator* AddGenerator() {
        project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
        return project->TextureGenerators[0];
    }

    // Has to stand before steel: members are built in this order and destroyed in reverse, and
    // steel is given the project.
    std::unique_ptr<Project> project = Project::Create();
    Material steel{project.get()};
};

TEST_F(MaterialTest, AnEditMakesANewMaterialOfAllCopies) {
    steel.library = {Identifier, 3, 1, 1};
    Material wood(project.get());
    Painted *first = Paint(steel), *second = Paint(steel), *other = Paint(wood);
    // Three objects but two materials, because the first two were painted with the same one.
    ASSERT_EQ(project->Materials.GetCount(), 2u) << "one of each";
    Material* listed = project->Materials[0];

    // A single edit through one object. The loop below finds the value, a common new identifier
    // and a cleared library reference in the other copy and in the project's list too.
    first->Surface.Material->Roughness.Set(0.25f);
    for (Material* copy : {first->Surface.Material.Get(), second->Surface.Material.Get(), listed}) {
        EXPECT_EQ(copy->Roughness, 0.25f);
        EXPECT_EQ(copy->GetIdentifier(), listed->GetIdentifier());
        EXPECT_FALSE(copy->library.identifier.IsValid());
        EXPECT_EQ(copy->library.revision, 0u);
    }
    EXPECT_FALSE(listed->GetIdentifier() == steel.GetIdentifier());
    // 0.8 is the roughness that a new material starts with, so wood hasn't been touched.
    EXPECT_EQ(other->Surface.Material->Roughness, 0.8f);
    EXPECT_EQ(other->Surface.Material->GetIdentifier(), wood.GetIdentifier());

    // One step takes back the value in all copies and the identifier as well.
    project->GetUndo().Undo();
    EXPECT_EQ(first->Surface.Material->Roughness, 0.8f);
    EXPECT_EQ(second->Surface.Material->Roughness, 0.8f);
    EXPECT_EQ(listed->Roughness, 0.8f);
    EXPECT_EQ(listed->GetIdentifier(), steel.GetIdentifier()) << "it is the old material again";
}

TEST_F(MaterialTest, AGeneratorsLayoutMakesANewMaterialOnce) {
    TextureGenerator* generator = AddGenerator();
    steel.TextureGenerator.Set(generator, false);
    Painted *first = Paint(steel), *second = Paint(steel);
    EXPECT_TRUE(first->Surface.Material->HasGeneratedTexture());
    EXPECT_EQ(first->Surface.Material->GetShadingTexture(), generator->GetTexture());
    // Changing the channel keeps the material's identity, whereas changing the number of columns
    // below renews it. Both objects must then have the same new identifier, not one each.
    generator->Patch.Channel.Set(4);
    EXPECT_EQ(first->Surface.Material->GetIdentifier(), steel.GetIdentifier());
    generator->MatrixColumns.Set(2);
    Uuid renewed = project->Materials[0]->GetIdentifier();
    EXPECT_FALSE(renewed == steel.GetIdentifier());
    EXPECT_EQ(first->Surface.Material->GetIdentifier(), renewed);
    EXPECT_EQ(second->Surface.Material->GetIdentifier(), renewed);
    // A video stream takes the place of the generated texture. It is set on the first object and
    // checked on the second.
    first->Surface.Material->VideoStream.Set({{}, u"Camera"_s});
    EXPECT_FALSE(second->Surface.Material->HasGeneratedTexture());
}

TEST_F(MaterialTest, CopiesTakeAlongWhatTheirProjectHas) {
    steel.Image.Load(MakeImage());
    steel.Name.Load(u"Steel"_s);
    steel.Frost.Load(0.5f);
    steel.library.identifier = Identifier;
    TextureGenerator* generator = AddGenerator();
    steel.TextureGenerator.Set(generator, false);
    auto other = Project::Create();

    // A clone for another project keeps its identifier and library reference and takes its image
    // into that project's store. The generator is dropped, as the other project has none to match
    // it yet.
    auto copy = steel.Clone(other.get());
    EXPECT_EQ(copy->GetIdentifier(), steel.GetIdentifier());
    EXPECT_EQ(copy->library.identifier, Identifier);
    EXPECT_FALSE(copy->TextureGenerator);
    EXPECT_TRUE(other->GetImageStore()->Find(steel.Image.Get()->GetIdentifier()));
    // Once the other project has its own copy of the generator, the next clone refers to that copy
    // and not to the original.
    other->TextureGenerators.Add(generator->Clone(other.get()));
    EXPECT_EQ(steel.Clone(other.get())->TextureGenerator.Get(), other->TextureGenerators[0]);

    // With false the clone becomes a material of its own: it gets a new identifier and loses its
    // library reference and generator, even within the same project. Plain values such as the name
    // and frost stay.
    copy = steel.Clone(project.get(), false);
    EXPECT_FALSE(copy->GetIdentifier() == steel.GetIdentifier());
    EXPECT_FALSE(copy->library.identifier.IsValid());
    EXPECT_FALSE(copy->TextureGenerator);
    EXPECT_TRUE(copy->Name.Get() == u"Steel");
    EXPECT_EQ(copy->Frost, 0.5f);
}

TEST_F(MaterialTest, ReadsRecordsOfManyVersions) {
    const Record color(uint8_t(10), uint8_t(20), uint8_t(30), uint8_t(255));
    // This version has one colour, which serves as both base and luminance colour. It also stores
    // smoothness, so 0.75 is read as a roughness of 1 - 0.75 = 0.25.
    auto old = ReadRecord<Material>(
        project.get(), 220000020,
        Record(Record::Item(Identifier), "Old", color, false, "Stage", 2.f, 3.f, 0.75f, 0.5f, 100.f, 0.1f, 0.2f, 0.3f));
    ASSERT_TRUE(old);
    EXPECT_EQ(old->GetIdentifier(), Identifier);
    EXPECT_EQ(old->BaseColor.Get().ToRgba(), Color(10, 20, 30));
    EXPECT_EQ(old->LuminanceColor.Get().ToRgba(), Color(10, 20, 30));
    EXPECT_TRUE(old->VideoStream.Get().name == u"Stage");
    EXPECT_EQ(old->Height, 3);
    EXPECT_EQ(old->Roughness, 0.25f) << "stored as smoothness";
    EXPECT_EQ(old->Metallic, 0.5f);
    EXPECT_EQ(old->Luminance, 100);
    EXPECT_EQ(old->Transparency, 0.1f);
    EXPECT_EQ(old->Tint, 0.2f);
    EXPECT_EQ(old->Frost, 0.3f);

    // Colours are now a mode, a name and three components in thousandths. The first is in L*a*b*
    // and must come out as pure red.
    const Record lab(1, "Red", 53240, 80090, 67200), white(0, "", 255000, 255000, 255000);
    const Record library(Identifier, 7u, 1u, 1u);
    // Roughness is stored as such here, so 0.25 is read unchanged. The random identifier after the
    // first false matches no generator in the project, which must lead to none and not to a failed
    // read.
    auto current = ReadRecord<Material>(project.get(), 2022000019,
                                        Record(Record::Item(Identifier), library, "New", lab, false, Uuid::Create(), "",
                                               2u, 0.4f, 1.f, 1.f, 0.25f, false, 0.f, false, false, 0.5f, true, false,
                                               0.6f, 0.f, white, false, 0.7f, false, 0.1f, 0.8f, 0.2f, 0.3f)
                                            .Add(Record(false, true)));
    ASSERT_TRUE(current);
    EXPECT_EQ(current->library.revision, 7u);
    EXPECT_EQ(current->BaseColor.Get().ToRgba(), Color(255, 0, 0));
    EXPECT_FALSE(current->TextureGenerator) << "the project has none";
    EXPECT_EQ(current->AlphaMode.Get(), Material::AlphaModes::Mask);
    EXPECT_EQ(current->AlphaCutoff, 0.4f);
    EXPECT_EQ(current->Roughness, 0.25f);
    EXPECT_EQ(current->NormalScale, 0.5f);
    EXPECT_TRUE(current->NormalYFlip);
    EXPECT_EQ(current->OcclusionStrength, 0.6f);
    EXPECT_EQ(current->LuminanceColor.Get().ToRgba(), Color::White());
    EXPECT_EQ(current->Fluorescence, 0.7f);
    EXPECT_EQ(current->Transparency, 0.1f);
    EXPECT_EQ(current->Backprojection, 0.8f);
    EXPECT_EQ(current->Frost, 0.3f);
    EXPECT_FALSE(current->DoubleSided);
    EXPECT_TRUE(current->Forwardise);
}

TEST_F(MaterialTest, EveryVersionReadsWhatIsWrittenForIt) {
    steel.BaseColor.Load(Color(1, 2, 3));
    steel.Roughness.Load(0.123f);
    steel.VideoStream.Load({Identifier, u"Stage"_s});
    steel.TextureGenerator.Set(AddGenerator(), false);
    steel.AlphaMode.Load(Material::AlphaModes::Blend);
    steel.DoubleSided.Load(false);
    // Six different images, so that a texture read into the wrong slot is noticed.
    for (auto texture : {&Material::Image, &Material::MetallicTexture, &Material::RoughnessTexture,
                         &Material::NormalTexture, &Material::LuminanceTexture, &Material::FluorescenceTexture}) {
        (steel.*texture).Load(MakeImage());
    }
    ExpectStable(steel, {220000021, 230000014, 2019000004, 2019000011, 2021000010, 2021000011, 2021000017, 2021000018,
                         2022000019});
    // This version is left out of the list above because it doesn't keep the roughness texture:
    // the metallic texture comes back in its place.
    auto inWindow = PassThrough(steel, 2021000016);
    EXPECT_EQ(inWindow->RoughnessTexture.Get()->GetIdentifier(), steel.MetallicTexture.Get()->GetIdentifier());
}

TEST_F(MaterialTest, BlockTreeKeepsWhatItKnows) {
    steel.Name.Load(u"Steel"_s);
    steel.BaseColor.Load(Color(1, 2, 3));
    steel.Image.Load(MakeImage());
    steel.Luminance.Load(5);
    steel.Roughness.Load(0.1f);
    auto read = PassThroughTree(steel);
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->Name.Get() == u"Steel");
    // Only the base colour was set. The luminance colour takes it over on the way through the
    // tree.
    EXPECT_EQ(read->BaseColor.Get().ToRgba(), Color(1, 2, 3));
    EXPECT_EQ(read->LuminanceColor.Get().ToRgba(), Color(1, 2, 3));
    EXPECT_EQ(read->Image.Get()->GetIdentifier(), steel.Image.Get()->GetIdentifier());
    EXPECT_EQ(read->Luminance, 5);
    EXPECT_EQ(read->Roughness, 0.8f) << "no place in this encoding";

    Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Material"_s, nullptr);
    ProjectDeserializationContext context;
    // Without a luminance of its own, a self-illuminated material gets 3000. Smoothness is turned
    // round as in old records.
    tree->PutUInt32(&context, u"SelfIlluminated"_s, 1);
    tree->PutFloat(&context, u"Smoothness"_s, 0.75f);
    EXPECT_EQ(Material::ReadTree(context, *tree, nullptr)->Luminance, 3000);
    EXPECT_EQ(Material::ReadTree(context, *tree, nullptr)->Roughness, 0.25f);
    // Now both entries are in the tree, and the explicit luminance wins over the flag.
    tree->PutFloat(&context, u"Luminance"_s, 7);
    EXPECT_EQ(Material::ReadTree(context, *tree, nullptr)->Luminance, 7);
}

TEST_F(MaterialTest, DamagedNumbersKeepTheirDefaults) {
    // Neither value may get through, since it would spread into whatever is calculated from it.
    // Both encodings must give the default of 0.
    for (float damaged : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        steel.Luminance.Load(damaged);
        EXPECT_EQ(PassThrough(steel, SoftwareVersion::Current)->Luminance, 0);
        EXPECT_EQ(PassThroughTree(steel)->Luminance, 0);
    }
}

TEST_F(MaterialTest, SurfacesAreStoredWithTheirMapping) {
    Painted* object = Paint(steel);
    object->Surface.MappingStyle.Set(MaterialProperty::MappingStyles::Manual);
    object->Surface.MappingTransformation.Set(Matrix4f::Translation(1, 2, 3));

    Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Object"_s, nullptr);
    ProjectSerializationContext writing;
    TreeArchive writer(writing, *tree, project.get());
    writer(u"Material"_s, object->Surface);
    auto other = Project::Create();
    Painted first(other.get()), second(other.get()), bare(other.get());
    ProjectDeserializationContext reading;
    reading.version = SoftwareVersion::TreeWriter;
    TreeArchive reader(reading, *tree, other.get());
    // Two surfaces read the same entry. The second must find the material that the first one
    // brought in, so the project lists it once, and reading must leave nothing to undo.
    for (Painted* read : {&first, &second}) {
        reader(u"Material"_s, read->Surface);
        ASSERT_TRUE(read->Surface.Material);
        EXPECT_EQ(read->Surface.MappingStyle.Get(), MaterialProperty::MappingStyles::Manual);
        EXPECT_EQ(read->Surface.MappingTransformation.Get(), Matrix4f::Translation(1, 2, 3));
    }
    EXPECT_EQ(other->Materials.GetCount(), 1u);
    EXPECT_FALSE(other->GetUndo().GetUndoCount());

    Types::Collections::ValBuffer<uint8_t> bytes;
    IO::MemoryStreamWriter stream(&bytes);
    StreamArchive binary(writing, stream, project.get());
    // A surface without a material takes a single byte. The full one follows it in the same
    // stream.
    binary(bare.Surface);
    EXPECT_EQ(bytes.GetCount(), 1u);
    binary(object->Surface);
    IO::MemoryStreamReader source(bytes.GetData(), bytes.GetCount());
    // The context still has the version of the tree and must be switched before the bytes are
    // read.
    reading.version = SoftwareVersion::Current;
    StreamArchive back(reading, source, other.get());
    // Reads in the order of writing. If the empty surface took more or less than its byte, the
    // next one would start at the wrong place; nothing remaining at the end shows that both sizes
    // agree.
    back(bare.Surface);
    EXPECT_FALSE(bare.Surface.Material);
    back(bare.Surface);
    EXPECT_EQ(bare.Surface.Material->GetIdentifier(), steel.GetIdentifier());
    EXPECT_EQ(bare.Surface.MappingTransformation.Get(), Matrix4f::Translation(1, 2, 3));
    EXPECT_EQ(source.GetRemaining(), 0u);
}

TEST_F(MaterialTest, OldSurfacesBecomeMaterials) {
    ProjectDeserializationContext context;
    // The braces look like a placeholder. They must come through the making of the converted name
    // unchanged.
    steel.Name.Load(u"{1} Steel"_s);
    Painted* unchanged = Paint(steel);
    const Color red(255, 0, 0);
    auto plain = context.ConvertColourMaterial(*project, nullptr, red, 0.5f);
    EXPECT_EQ(plain->BaseColor.Get().ToRgba(), red);
    EXPECT_EQ(plain->Transparency, 0.5f);
    // Equal input leads to the same material again, while another transparency or another source
    // material leads to a new one. Otherwise a project with many alike surfaces would fill up with
    // duplicates.
    EXPECT_EQ(context.ConvertColourMaterial(*project, nullptr, red, 0.5f)->GetIdentifier(), plain->GetIdentifier());
    EXPECT_FALSE(context.ConvertColourMaterial(*project, nullptr, red, 0.6f)->GetIdentifier() ==
                 plain->GetIdentifier());
    auto fromSteel = context.ConvertColourMaterial(*project, &steel, red, 0.5f);
    EXPECT_TRUE(fromSteel->Name.Get() == u"{1} Steel (Converted)");
    EXPECT_FALSE(fromSteel->GetIdentifier() == plain->GetIdentifier());

    auto image = MakeImage();
    auto textured = context.ConvertTexturedMaterial(*project, image, red, 0.25f, 1);
    EXPECT_EQ(textured->Image.Get()->GetIdentifier(), image->GetIdentifier());
    EXPECT_EQ(textured->Roughness, 0.25f);
    EXPECT_EQ(textured->Metallic, 1);
    EXPECT_EQ(context.ConvertTexturedMaterial(*project, image, red, 0.25f, 1)->GetIdentifier(),
              textured->GetIdentifier());
    // Steel, the two plain colours, the one made from steel and the textured one; the repeated
    // calls added nothing.
    EXPECT_EQ(project->Materials.GetCount(), 5u);

    // Steel has been converted, but it may go only when no object has it any more. The four
    // results stay, although no object has them either.
    context.RemoveConvertedMaterials(*project);
    EXPECT_TRUE(project->Materials.FindItem(steel.GetIdentifier())) << "an object still has it";
    project->Objects.Remove(unchanged);
    context.RemoveConvertedMaterials(*project);
    EXPECT_FALSE(project->Materials.FindItem(steel.GetIdentifier()));
    EXPECT_EQ(project->Materials.GetCount(), 4u);
}

TEST_F(MaterialTest, UndoLeadsCopiesTogetherAgain) {
    steel.library = {Identifier, 3, 1, 1};
    Painted *first = Paint(steel), *second = Paint(steel);
    // The second object is out of the project during the edit, so its copy keeps the old roughness
    // and identifier.
    project->Objects.Remove(second);
    first->Surface.Material->Roughness.Set(0.5f);
    // The first undo takes back the edit, the second brings back the object. Only then do both
    // copies have the same identifier again, so that the next edit reaches both.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(first->Surface.Material->library.identifier, Identifier);
    first->Surface.Material->Roughness.Set(0.3f);
    EXPECT_EQ(second->Surface.Material->Roughness, 0.3f);
    EXPECT_FALSE(first->Surface.Material->library.identifier.IsValid());
}

} // namespace
} // namespace Model::Base
