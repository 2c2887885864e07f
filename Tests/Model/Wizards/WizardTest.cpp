/*
 * Checks boxes and the other wizards through a whole project instead of in isolation. The fixture
 * makes a new project for each test, and the helpers put a box into it and give that box a
 * material. From there the tests change properties, and read back extents, shared body models,
 * notifications and material mappings. Several of them step through the project's undo history, so
 * the number of changes between two checks matters. A box starts 2 units wide, high and deep,
 * which the expected sizes build on.
 */
#include "Model/Wizards/Wizard.h"

#include "Model/Base/GeometryCheck.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Operations/InsertWizardOperation.h"
#include "Model/Record.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"

namespace Model::Wizards {
namespace {

using namespace Core;
using Base::Object;
using Operations::InsertWizardOperation;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

class WizardTest : public testing::Test {
  protected:
    // The project takes ownership on insertion, so the raw pointer is fetched before the move and
    // stays usable while the box is in the project.
    Box* AddBox() {
        auto box = std::make_unique<Box>(project.get());
        Box* added = box.get();
        project->Objects.Insert(std::move(box));
        return added;
    }
    // The material lives only until this method returns, while tests read
    // Common->Material.Material afterwards. They rely on the property not holding on to this
    // address. Its size of 3 by 2 differs from the box's 2 by 2 face, so a test can tell which of
    // the two a picture follows.
    void GiveMaterial(Box* box) {
        Base::Material material(project.get());
        material.Width.Load(3);
        material.Height.Load(2);
        box->Common->Material.SetMaterial(&material, false);
    }

    std::unique_ptr<Base::Project> project = Base::Project::Create();
};

TEST_F(WizardTest, ObjectsOfOneSizeShareTheirGeometry) {
    Box *box = AddBox(), *other = AddBox();
    const Base::BodyModel* model = box->Common->Body->GetModel();
    ASSERT_TRUE(model);
    EXPECT_EQ(other->Common->Body->GetModel(), model);
    // Only the resized box may leave the shared model. The first box has to keep its own, and a
    // single undo has to bring the second back to the very same model, not just to an equal one.
    other->Width.Set(3);
    EXPECT_EQ(other->GetExtent({}).GetSize(), Vector3f(3, 2, 2));
    EXPECT_EQ(box->Common->Body->GetModel(), model);
    project->GetUndo().Undo();
    EXPECT_EQ(other->Common->Body->GetModel(), model);
}

TEST_F(WizardTest, TellsWhatChanged) {
    Box* box = AddBox();
    struct Listener final : Base::DocumentNodeExtension {
        Listener()
            : DocumentNodeExtension(99) {}
        void NodeDropped(Base::DocumentNode*) override {}
        void PropertyChanged(Base::DocumentNode*, uint32_t property, bool) override {
            // One change may send several notifications, so the flags gather them until expect()
            // compares and clears them.
            look |= property == Object::AppearanceChanged;
            light |= property == Object::LightingChanged;
        }
        void ChildChanged(Base::DocumentNode*, uint32_t, bool) override {}
        bool look = false, light = false;
    } listener;
    box->AddExtension(&listener);
    auto expect = [&](bool look, bool light, const char* change) {
        EXPECT_EQ(listener.look, look) << change;
        EXPECT_EQ(listener.light, light) << change;
        listener.look = listener.light = false;
    };
    box->Depth.Set(5);
    expect(true, true, "geometry");
    GiveMaterial(box);
    expect(true, false, "another material");
    box->Common->Material.Material->Roughness.Set(0.1f);
    expect(true, false, "the material");
    box->Common->Material.Material->Name.Set(u"Wood"_s);
    expect(false, false, "a name");
    box->Hidden.Set(true);
    expect(true, true, "visibility");
    // The box is still hidden from the step before. A new depth then counts as a change of
    // appearance but not of lighting, unlike the same change on the visible box at the start.
    box->Depth.Set(6);
    expect(true, false, "hidden geometry");
    // The listener is a local variable and goes before the project does, so the box must let go of
    // it here.
    box->RemoveExtension(&listener);
}

TEST_F(WizardTest, PlacesMaterials) {
    Box* box = AddBox();
    EXPECT_FALSE(box->GetMaterialMappingExtent(nullptr).valid);
    GiveMaterial(box);
    box->Transformation.Set(Matrix4f::Translation(10, 0, 0));
    box->ResetMaterialMappingTransformation(true);
    Base::MaterialProperty& material = box->Common->Material;
    using enum Base::MaterialProperty::MappingStyles;
    EXPECT_EQ(material.MappingStyle.Get(), Automatic);
    auto expectExtent = [&](const Base::MappingRegion* region, Vector3f low, Vector3f high) {
        BoundingBox extent = box->GetMaterialMappingExtent(region);
        EXPECT_EQ(extent.minimum, low);
        EXPECT_EQ(extent.maximum, high);
    };
    // The picture has the material's 3 by 2 units and starts at the box's corner, moved by 10: x
    // runs from 10 to 13 and y from 0 to 2, with no depth.
    expectExtent(nullptr, {10, 0, 0}, {13, 2, 0});
    box->TransformMaterialMapping(Matrix4f::Translation(0, 0, 7), true);
    EXPECT_EQ(material.MappingStyle.Get(), Manual);
    expectExtent(nullptr, {10, 0, 7}, {13, 2, 7});
    // This replaces the mapping instead of adding to it. The picture now covers 0 to 2 by 0 to 4
    // in the project's space, without the box's shift of 10.
    box->SetMaterialMappingTransformation(Matrix4f::Scaling(2, 4, 1), true);
    // The upper right quarter of the picture.
    Base::MappingRegion region(project.get());
    // The expected result fits a picture of 1920 by 1080: 960 / 1920 of the width 2 starts at x =
    // 1, and the upper 540 of 1080 rows cover y from 2 to 4.
    region.XOffset.Load(960);
    region.Width.Load(960);
    region.Height.Load(540);
    expectExtent(&region, {1, 2, 0}, {2, 4, 0});

    // A scale of 0 in y leaves a matrix without an inverse, so a movement in the project's space
    // cannot be carried back into the box's. The mapping has to stay as it was.
    box->Transformation.Set(Matrix4f::Scaling(1, 0, 1));
    Matrix4f before = material.MappingTransformation;
    box->TransformMaterialMapping(Matrix4f::Translation(1, 1, 1), true);
    EXPECT_EQ(material.MappingTransformation.Get(), before) << "the object is flat";
}

TEST_F(WizardTest, PicturesFillWhatGetsAnotherSize) {
    Box* box = AddBox();
    GiveMaterial(box);
    box->Depth.Set(0.1f);
    // Fitting makes the picture take the size of the front face, 2 by 2, in place of the
    // material's own 3 by 2. From then on it follows the box's height, and undo takes both back
    // together.
    box->Common->Material.FitPicture(box->Common->Body->GetBounds({}), box->Transformation);
    auto getSize = [&] { return box->GetMaterialMappingExtent(nullptr).GetSize(); };
    EXPECT_EQ(getSize(), Vector3f(2, 2, 0));
    box->Height.Set(5);
    EXPECT_EQ(getSize(), Vector3f(2, 5, 0));
    project->GetUndo().Undo();
    EXPECT_EQ(getSize(), Vector3f(2, 2, 0));

    // Where the user has put it, it stays.
    box->TransformMaterialMapping(Matrix4f::Scaling(0.5f, 1, 1), true);
    box->Height.Set(5);
    EXPECT_EQ(getSize(), Vector3f(1, 2, 0));
}

TEST_F(WizardTest, CopiesGoToOtherProjects) {
    Box* box = AddBox();
    GiveMaterial(box);
    box->Height.Set(7);
    // Declared before the copy, so that the copy is destroyed first and its project outlives it.
    auto other = Base::Project::Create();
    std::unique_ptr<Object> copy = box->Clone(other.get());
    EXPECT_EQ(copy->GetExtent({}).GetSize(), Vector3f(2, 7, 2));
    EXPECT_TRUE(copy->AffectsLight);
    EXPECT_EQ(static_cast<Box&>(*copy).Common->Material.Material->Width, 3);
    EXPECT_EQ(other->Materials.GetCount(), 1u);
}

TEST_F(WizardTest, InsertsOneOfEachKind) {
    // The layer must exist and be current before the loop, since each inserted wizard is expected
    // to land on it.
    project->Layers.Add(std::make_unique<Base::Layer>(project.get()));
    project->CurrentDrawingLayer.Set(project->Layers[0], false);
    for (const WizardFactory::Kind& kind : WizardFactory::GetKinds()) {
        SCOPED_TRACE(kind.GetName().ToNative());
        // Both counts are taken anew for each kind, because the redo below leaves the wizard in
        // the project. The old object count is also the index at which the new wizard must stand.
        uint32_t steps = project->GetUndo().GetUndoCount(), objects = project->Objects.GetCount();
        Wizard* wizard = InsertWizardOperation::Run(*project, kind, {4, 1, -3});
        EXPECT_EQ(wizard->GetKind(), kind.number);
        EXPECT_TRUE(wizard->Selected);
        EXPECT_EQ(wizard->Layer.Get(), project->Layers[0]);
        const bool isRoom = kind.number == BlackBox::Kind;
        EXPECT_NEAR(wizard->GetExtent({}).minimum.y, isRoom ? 0 : 1, 1e-6) << "rooms stand around stages";
        EXPECT_EQ(project->GetUndo().GetUndoCount(), steps + 1);
        project->GetUndo().Undo();
        EXPECT_EQ(project->Objects.GetCount(), objects);
        project->GetUndo().Redo();
        // Compares addresses: undo has to keep the removed wizard alive and redo has to put the
        // same one back, or the pointers held elsewhere would dangle.
        EXPECT_EQ(project->Objects[objects], wizard);
        EXPECT_TRUE(wizard->GetExtent({}).valid);
        EXPECT_EQ(wizard->Layer.Get(), project->Layers[0]);
    }
}

TEST_F(WizardTest, RefusesKindsThatItDoesNotKnow) {
    Record record(uint32_t(7), uint32_t(16), Record::Object());
    EXPECT_FALSE(ReadObject(project.get(), 2022000019, record));
}

} // namespace
} // namespace Model::Wizards
