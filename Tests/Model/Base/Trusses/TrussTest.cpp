/*
 * Tests the truss as an object of a project: how it is inserted, which notices its changes send,
 * what its label says and where it stands, and how records of several format versions are read.
 * The fixture gives each test a new project, and Add puts a truss into it through the same
 * operation that the insertion test runs. The storage tests mostly fill a truss of their own with
 * Load, send it through a record or a tree of a chosen version and compare what comes back. Within
 * a test the steps build on each other, so their order matters.
 */
#include "Model/Base/Trusses/Truss.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/InsertTrussOperation.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Operations::InsertTrussOperation;
using Types::Color;
using Types::String;
using Types::Uuid;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;
using enum TrussShape::Types;

class TrussTest : public testing::Test {
  protected:
    // Dereferences the result of Find unchecked, so the type must be one that the table of types
    // contains.
    Truss* Add(Truss::Types type) { return InsertTrussOperation::Run(*project, *TrussType::Find(type)); }

    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(TrussTest, EveryTypeCanBeInserted) {
    project->Layers.Insert(std::make_unique<Layer>(project.get()));
    project->CurrentDrawingLayer.Set(project->Layers[0]);
    // Taken after the layer has been set up, so that the comparison at the end counts the
    // insertions alone.
    const uint32_t steps = project->GetUndo().GetUndoCount();
    EXPECT_EQ(TrussType::GetAll().size(), 38u);
    for (const TrussType& type : TrussType::GetAll()) {
        Truss* truss = InsertTrussOperation::Run(*project, type, {1, 2, 3});
        const BoundingBox extent = truss->GetExtent({});
        ASSERT_TRUE(extent.valid) << uint32_t(type.type);
        // The truss is put with its lowest point, not its centre line, at the height given,
        // whatever its type.
        EXPECT_NEAR(extent.minimum.y, 2, 0.00001f);
        EXPECT_TRUE(truss->Selected);
        EXPECT_EQ(truss->Layer.Get(), project->Layers[0]);
    }
    // Each insertion selects the new truss and has to release the one before.
    EXPECT_FALSE(project->Objects[0]->Selected);
    // One step per type: an insertion with its layer and selection is undone at once.
    EXPECT_EQ(project->GetUndo().GetUndoCount(), steps + 38);
}

TEST_F(TrussTest, BodyFollowsItsParameters) {
    Truss *truss = Add(RectangularSection), *other = Add(RectangularSection);
    const BodyModel* model = truss->Body->GetModel();
    // The same pointer, not just an equal body: trusses with equal parameters share one model.
    EXPECT_EQ(other->Body->GetModel(), model);
    truss->SectionLength.Set(3);
    EXPECT_NEAR(truss->GetExtent({}).GetSize().x, 3, 0.00001f);
    project->GetUndo().Undo();
    // The undone length leads back to the shared model, which the other truss has used all the
    // while.
    EXPECT_EQ(truss->Body->GetModel(), model);
    truss->Type.Set(BarSection);
    // A bar is as thick as its tube. The tolerance leaves room for a ten-sided section being
    // narrower than its circle.
    EXPECT_NEAR(truss->GetExtent({}).GetSize().z, 0.05f, 0.005f);

    auto copy = other->Clone(Project::Create().get());
    EXPECT_EQ(copy->GetExtent({}).GetSize(), other->GetExtent({}).GetSize());
}

TEST_F(TrussTest, TellsWhatChanged) {
    // Collects the kinds of notices sent. A change may send several of them, so the flags are only
    // ever raised here and are lowered by expect.
    struct Listener final : DocumentNodeExtension {
        Listener()
            : DocumentNodeExtension(99) {}
        void NodeDropped(DocumentNode*) override {}
        void PropertyChanged(DocumentNode*, uint32_t property, bool) override {
            look |= property == Object::AppearanceChanged;
            light |= property == Object::LightingChanged;
            plot |= property == Object::PlotAppearanceChanged;
        }
        void ChildChanged(DocumentNode*, uint32_t, bool) override {}
        bool look = false, light = false, plot = false;
    } listener;
    Truss* truss = Add(LadderSection);
    // Attached after the insertion, whose own notices would otherwise count towards the first
    // change.
    truss->AddExtension(&listener);
    // Lowers the flags after comparing them, so that each call judges only the changes since the
    // last one.
    auto expect = [&](bool look, bool light, bool plot, const char* change) {
        EXPECT_EQ(std::tuple(listener.look, listener.light, listener.plot), std::tuple(look, light, plot)) << change;
        listener.look = listener.light = listener.plot = false;
    };
    // Another shape changes both the look and the light that it blocks or reflects, whereas a
    // material changes the look alone.
    truss->SectionWidth.Set(0.5f);
    expect(true, true, false, "the body");
    truss->Weight.Set(20);
    expect(false, false, false, "the weight");
    Material material(project.get());
    truss->Material.SetMaterial(&material, true);
    expect(true, false, false, "another material");
    // Here the material is changed and not the truss. The truss has to pass the notice on to its
    // own listeners.
    truss->Material.Material->Roughness.Set(0.1f);
    expect(true, false, false, "the material");
    truss->ShortName.Set(u"F34"_s);
    expect(false, false, true, "the name");
    truss->ShowDimensions.Set(true);
    expect(false, false, true, "the label");
    // The listener is a local variable and the truss lives on in the project of the fixture, which
    // would be left with a dangling pointer.
    truss->RemoveExtension(&listener);
}

// --- label ---

TEST_F(TrussTest, LabelShowsWhatItIsAskedFor) {
    Truss* truss = Add(TriangularSection);
    auto expect = [&](const String& text) {
        EXPECT_TRUE(truss->UnitAnnotation->GetText() == text) << truss->UnitAnnotation->GetText().ToUtf8();
    };
    expect(u""_s);
    // With neither a part nor a short name, the name of the type stands in. The part set next
    // replaces it.
    truss->ShowType.Set(true);
    expect(TrussType::Find(truss->Type)->GetName());
    truss->Part.Set(u"2.0m"_s);
    expect(u"2.0m"_s);
    truss->Unit.Set(u"12"_s);
    // Looks like a placeholder on purpose: text typed by the user has to appear as it is and must
    // not be filled in as a format.
    truss->ShortName.Set(u"{1}"_s);
    expect(u"12, {1} 2.0m"_s);
    truss->Annotation.Set(u"upstage"_s);
    truss->ShowDimensions.Set(true);
    // Unit, annotation, name with part and dimensions follow each other in this fixed order,
    // parted by commas. The trim height below is joined with an @ instead.
    expect(u"12, upstage, {1} 2.0m, "_s + truss->GetDimensionsText());
    truss->ShowType.Set(false);
    truss->ShowDimensions.Set(false);
    truss->ShowTrimHeight.Set(true);
    truss->TrimHeightUnit.Set(Object::LengthUnit::Metres);
    // Raises the truss from height 0, so the trim height equals the 5.2 m added.
    truss->Transformation.Set(truss->Transformation * Matrix4f::Translation(0, 5.2f, 0));
    expect(u"12, upstage @"_s + Object::FormatLength(5.2f, Object::LengthRounding::Fine, Object::LengthUnit::Metres));
}

TEST_F(TrussTest, DimensionsAreThoseOfTheType) {
    Truss* truss = Add(RectangularSection);
    auto expect = [&](const char16_t* text) {
        EXPECT_TRUE(truss->GetDimensionsText() == text) << truss->GetDimensionsText().ToUtf8();
    };
    expect(u"2m");
    // The angle stays set for the types that follow. A curved section shows angle and diameter, an
    // angle piece the angle alone, and a corner nothing.
    truss->CircleAngle.Set(90);
    expect(u"90° / 6m");
    truss->Type.Set(RectangularAngle);
    expect(u"90°");
    truss->Type.Set(Rectangular2Way);
    expect(u"");
}

TEST_F(TrussTest, LabelStandsOnTheArc) {
    Truss* truss = Add(RectangularSection);
    truss->CircleAngle.Set(90);
    truss->Unit.Set(u"1"_s);
    // The tenth of 19 segments starts there, 2.83 m from the centre.
    const float angle = 90.0f * 9 / 19 / 180 * float(M_PI);
    // 2.83 is the radius less half the width, 6 / 2 - 0.17. The middle of the arc, 45°, falls
    // inside the tenth segment, and the label stands where that begins, at 90 * 9 / 19 = 42.6°.
    // This gives about (2.08, 0, 1.92) before the truss is placed.
    const Vector3f point{2.83f * std::cos(angle), 0, 2.83f * std::sin(angle)};
    // The label may turn to stay readable, so only its place is compared, which must not depend on
    // the heading or the view.
    for (float heading : {0.0f, 1.0f, 3.0f}) {
        truss->Transformation.Set(Matrix4f::RotationY(heading) * Matrix4f::Translation(1, 2, 3));
        const Vector3f expected = Vector3f::TransformBy(point, truss->Transformation);
        for (PlotView view : {PlotView::Top, PlotView::Front, PlotView::Section}) {
            const Vector3f place = truss->UnitAnnotation->GetLabelMatrix(view, nullptr).GetTranslation();
            EXPECT_LT((place - expected).GetLength(), 0.0001f) << int32_t(view) << " turned by " << heading;
        }
    }
    auto style = std::make_unique<Plots::PlotStyle>(project.get());
    // Keeps a pointer to the style, so the same plot sees the switch that is changed below.
    const ExtentView plot{.view = PlotView::Top, .space = ModelSpace::Plot, .style = style.get()};
    EXPECT_TRUE(truss->UnitAnnotation->GetExtent(plot).valid);
    style->TrussAnnotations.Load(false);
    EXPECT_FALSE(truss->UnitAnnotation->GetExtent(plot).valid);
}

// --- storage ---

TEST_F(TrussTest, ReadsItsRecord) {
    const Matrix4f placement;
    const Uuid origin = Uuid::Create();
    // Everything since the last change of the format; no material.
    Record record(Record::Object(), true, origin, 1u, 2u, 3u, "Generic", "name", "part", "short", 402u, 1u, 2u, 3u, 4u,
                  25.f, 0x04030201u, 0.06f, 0.03f, 0.4f, 0.5f, 0.f, 7.f, 8.f, 1.1f, 1.2f, 1.3f, 1.4f, 1.5f, 1.6f, 5u,
                  6u, 7u, false, "text", true, false, true, 2u, 3u, false, 1u, placement, placement, placement);
    // Fields are read by position. Most neighbours in the record have different values, so that
    // two exchanged fields are noticed.
    auto truss = ReadRecord<Truss>(project.get(), 2022000019, record);
    ASSERT_TRUE(truss);
    EXPECT_TRUE(truss->editable);
    EXPECT_EQ(truss->library.identifier, origin);
    EXPECT_TRUE(truss->ShortName.Get() == u"short");
    EXPECT_EQ(truss->Type, Rectangular3Way);
    EXPECT_EQ(truss->BottomBracings, TrussShape::BracingPatterns::NoBracing);
    // The lowest byte of 0x04030201 is the first component.
    EXPECT_EQ(truss->Color.Get(), Color(1, 2, 3, 4));
    EXPECT_EQ(truss->SectionHeight, 0.5f);
    EXPECT_EQ(truss->CircleDiameter, 8);
    EXPECT_EQ(truss->CornerUpLength, 1.6f);
    EXPECT_EQ(truss->BottomBracingCount, 7u);
    EXPECT_TRUE(truss->ShowType && !truss->ShowDimensions && truss->ShowTrimHeight);
    EXPECT_EQ(truss->TrimHeightUnit, Object::LengthUnit::Feet);
    EXPECT_FALSE(truss->UnitAnnotation->Visible);
    EXPECT_EQ(truss->UnitAnnotation->Style, Annotation::Styles::Opaque);

    Material material(project.get());
    // The record above has no material, so one is set to have it covered by the passes through the
    // versions too.
    truss->Material.SetMaterial(&material, false);
    ExpectStable(*truss, {220000020, 230000016, 240000011, 240000019, 2019000007, 2019000010, 2019001001, 2022000009,
                          2022000010, 2022000019});
}

/// Old corners have one length for all their arms; what is longer in asymmetric ones depends on the type.
TEST_F(TrussTest, OldCornersKeepTheirArms) {
    struct Case {
        Truss::Types type;
        bool asymmetric;
        float arms[6];
    };
    // The arms stand in the order north, east, south, west, down, up. With a width of 0.5 and a
    // height of 1, a longer arm at the side has 1 + 0.5 / 2 = 1.25 and a longer one downwards 1 +
    // 1 / 2 = 1.5. Zeros belong to arms that the type lacks. All these numbers are exact as
    // floats, which allows comparing them without a tolerance.
    for (const Case& sample : {Case{Rectangular2Way, true, {1, 1}},
                               {Triangular3Way, true, {1.25f, 1, 0, 1}},
                               {Triangular3Way, false, {1, 1, 0, 1}},
                               {Triangular4WayBox, true, {1, 1.25f, 1, 0, 1.5f}},
                               {Rectangular4WayBox, true, {1.25f, 1, 0, 1, 1.5f}},
                               {Rectangular5WayBox, true, {1, 1, 1, 1, 1.5f}},
                               {Rectangular6WayBox, true, {1, 1, 1, 1, 1, 1}},
                               {Triangular3WayUp, true, {1, 0, 1, 0, 1.5f}}}) {
        SCOPED_TRACE(uint32_t(sample.type));
        Truss truss(project.get());
        truss.Type.Load(sample.type);
        truss.SectionWidth.Load(0.5f);
        truss.SectionHeight.Load(1);
        for (int arm = 0; arm < 6; ++arm) truss.GetArmLength(TrussShape::Arm(arm)).Load(sample.arms[arm]);
        auto old = PassThrough(truss, 2019000009);
        auto fromTree = PassThroughTree(truss);
        for (int arm = 0; arm < 6; ++arm) {
            EXPECT_EQ(old->GetArmLength(TrussShape::Arm(arm)), sample.arms[arm]);
            EXPECT_EQ(fromTree->GetArmLength(TrussShape::Arm(arm)), sample.arms[arm]);
        }
        // The one length of an old corner goes to its arms and must not come back as the length of
        // a section as well.
        EXPECT_EQ(old->SectionLength, 0);
    }
}

TEST_F(TrussTest, OldCirclesAreMeasuredAlongTheirCentreLine) {
    Truss truss(project.get());
    truss.Type.Load(TriangularSection);
    truss.SectionWidth.Load(0.5f);
    for (float angle : {0.0f, 90.0f}) {
        truss.CircleAngle.Load(angle);
        // The conversion on writing and the one on reading have to cancel out.
        EXPECT_EQ(PassThrough(truss, 220000019)->CircleDiameter, 6);

        Types::Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Selectable"_s, nullptr);
        ProjectSerializationContext writing;
        ASSERT_TRUE(truss.WriteRecordTree(writing, *tree));
        const IO::BlockTree& node = *tree->GetChildren().GetFirst();
        float stored = 0;
        ASSERT_TRUE(node.GetFloat(&writing, u"CircleDiameter"_s, stored));
        // Files hold the diameter of the centre line, 6 - 0.5 = 5.5. A straight truss has no arc
        // to convert and keeps its 6.
        EXPECT_EQ(stored, angle == 0 ? 6 : 5.5f);
        // The version decides how the number is understood: the tree writer's gets the width added
        // again, 5.5 + 0.5 = 6, while version 0 has the number taken as it stands.
        for (uint32_t version : {0u, SoftwareVersion::TreeWriter}) {
            ProjectDeserializationContext reading;
            reading.version = version;
            EXPECT_EQ(Truss::ReadTree(reading, node, project.get())->CircleDiameter, version ? 6 : stored);
        }
    }
}

TEST_F(TrussTest, GenericTrussesOfOldFilesCanBeEdited) {
    Truss truss(project.get());
    for (bool generic : {true, false}) {
        truss.Make.Load(generic ? u"Generic"_s : u"Other"_s);
        // The flag is set against what the make suggests, so the result tells which of the two was
        // used. The tree and version 240000010 go by the make, and from 240000011 on the stored
        // flag counts.
        truss.editable = !generic;
        EXPECT_EQ(PassThroughTree(truss)->editable, generic);
        EXPECT_EQ(PassThrough(truss, 240000010)->editable, generic);
        EXPECT_EQ(PassThrough(truss, 240000011)->editable, !generic);
    }
}

} // namespace
} // namespace Model::Base
