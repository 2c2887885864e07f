/*
 * Builds single parametric objects in a project and checks their bodies, the keys under which
 * these are stored, and reading and writing in records and trees. A test adds an object through
 * the fixture, changes fields with Set and looks at the model of a part again, so it relies on Set
 * having renewed the body. Volumes and polygon counts are worked out by hand from the default
 * sizes. The last test overwrites the fields of a written record with extreme numbers and builds
 * whatever can still be read.
 */
#include "Model/Base/GeometryCheck.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/KindsFixture.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/WizardFactory.h"

namespace Model::Wizards {
namespace {

using namespace Core;
using Base::BodyModel;
using Base::GeometryKey;
using Types::Color;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;
namespace GeometryCheck = Base::GeometryCheck;

class KindsTest : public KindsFixture {
  protected:
    // Measures the vertices themselves. The distances of both corners are added as lengths, so an
    // error at one end can't cancel one at the other.
    static void ExpectExtent(const BodyModel& model, Vector3f low, Vector3f high) {
        BoundingBox box;
        for (const Vector3f& position : model.Positions) box.Include(position);
        EXPECT_LT((box.minimum - low).GetLength() + (box.maximum - high).GetLength(), 1e-5f);
    }
};

// --- geometry ---

TEST_F(KindsTest, BoxesAreClosed) {
    auto& box = Add<Box>();
    // A negative width must give the same body as its magnitude. Mirroring the vertices alone
    // would turn the faces inside out and make the volume -8.
    for (float width : {2.0f, -2.0f}) {
        box.Width.Set(width);
        GeometryCheck::ExpectClosed(GetModel(box.Common));
        EXPECT_NEAR(GeometryCheck::GetVolume(GetModel(box.Common)), 8, 1e-5);
    }
    ExpectExtent(GetModel(box.Common), {-1, -1, -1}, {1, 1, 1});
}

TEST_F(KindsTest, CylindersAreClosed) {
    auto& cylinder = Add<Cylinder>();
    auto expectVolume = [&](double volume) {
        GeometryCheck::ExpectClosed(GetModel(cylinder.Common));
        EXPECT_NEAR(GeometryCheck::GetVolume(GetModel(cylinder.Common)), volume, 1e-5);
    };
    // 10 x 0.5 x 0.5² x sin 36° is 0.73473, and twice that is 1.46946.
    expectVolume(1.46946); // 10 triangles of 36 degrees and radius 0.5, 2 m high
    // Ten triangles for each end and two for each of the ten sides: 10 + 10 + 20.
    EXPECT_EQ(GetModel(cylinder.Common).GetPolygonCount(), 40u);
    cylinder.EndDiameter.Set(0.5f);
    cylinder.CutAway.Set(0.25f);
    cylinder.Ovality.Set(0.5f);
    // A quarter cut away leaves 270 degrees, so ten sections of 27: 5 x sin 27° = 2.26995 times
    // the squared radius. Radii from 0.5 to 0.25 over 2 m integrate to 2 / 3 x (0.25 + 0.125 +
    // 0.0625) = 0.291667. Their product halved by the ovality is 0.33103.
    expectVolume(0.33103);
    cylinder.StartDiameter.Set(-1);
    cylinder.Ovality.Set(-7);
    // The sign of the diameter is dropped and the ovality of -7 acts as 1, so only the halving by
    // 0.5 disappears.
    expectVolume(2 * 0.33103);
}

TEST_F(KindsTest, BlackBoxesAreSeenFromInside) {
    auto& room = Add<BlackBox>();
    const BodyModel &floor = GetModel(room.Floor), &walls = GetModel(room.Walls);
    ExpectExtent(floor, {-7.5f, 0, -7.5f}, {7.5f, 0, 7.5f});
    ExpectExtent(walls, {-7.5f, 0, -7.5f}, {7.5f, 7, 7.5f});
    const Vector3f eye{0, 3, 0};
    for (const BodyModel* model : {&floor, &walls}) {
        GeometryCheck::ExpectSound(*model);
        for (uint32_t i = 0; i < model->Positions.GetCount(); ++i) {
            // A positive product means that the normal points to the side on which the eye is,
            // here into the room.
            ASSERT_GT(Dot(model->Normals[i], eye - model->Positions[i]), 0);
        }
    }
    EXPECT_EQ(walls.EdgeList.GetCount(), 2 * 12u) << "each edge once, no diagonals";
}

TEST_F(KindsTest, CurtainsHangInFolds) {
    auto& curtain = Add<Curtain>();
    const BodyModel& cloth = GetModel(curtain.Common);
    GeometryCheck::ExpectSound(cloth);
    // Ten strips for each wave: 4 x 10 / 0.3 is 133.3, cut to 133 strips of two triangles.
    EXPECT_EQ(cloth.GetPolygonCount(), 2 * 133u); // 4 m x 10 / 0.3 m
    // 133 pieces along the top, 133 along the bottom and the two ends, with two indices for each
    // edge.
    EXPECT_EQ(cloth.EdgeList.GetCount(), 2 * (2 * 133u + 2)) << "the outline";
    float deepest = 0, longest = 0;
    for (uint32_t i = 0; i < cloth.Positions.GetCount(); ++i) {
        ASSERT_GT(cloth.Normals[i].z, 0);
        deepest = std::max(deepest, cloth.Positions[i].z);
        // Texture x runs along the folded cloth and not along the straight width, so its largest
        // value is the length of the cloth.
        longest = std::max(longest, cloth.TextureCoordinates[i].x);
    }
    // The folds lie between z = 0 and a fifth of the 0.3 m wave, which is a sine of amplitude
    // 0.03.
    EXPECT_NEAR(deepest, 0.06, 0.001);
    // The length of a sine wave over 4 m whose slope reaches 0.2 pi.
    EXPECT_NEAR(longest, 4.365, 0.03);
    // Nothing is drawn for a width or wave that is zero or negative. The last case is positive but
    // too narrow: 0.02 x 10 / 0.3 is 0.67, which leaves no whole strip.
    for (auto [width, waveLength] : {std::pair(0.0f, 0.3f), {-4.0f, 0.3f}, {4, 0}, {4, -0.3f}, {0.02f, 0.3f}}) {
        curtain.Width.Set(width);
        curtain.WaveLength.Set(waveLength);
        EXPECT_EQ(GetModel(curtain.Common).GetPolygonCount(), 0u) << width << ' ' << waveLength;
    }
}

TEST_F(KindsTest, StageDecksStandOnTheirLegs) {
    auto& deck = Add<StageDeck>();
    GeometryCheck::ExpectClosed(GetModel(deck.Deck));
    // Only the top 0.01 belongs to the deck part. The rest of the deck's thickness, 0.1 by
    // default, counts as support.
    ExpectExtent(GetModel(deck.Deck), {-1, 0.99f, -0.5f}, {1, 1, 0.5f});
    ExpectExtent(GetModel(deck.Support), {-1, 0, -0.5f}, {1, 0.99f, 0.5f});
    GeometryCheck::ExpectSound(GetModel(deck.Support));
    // Each leg has ten sides and no upper end, which leaves ten open edges. Whatever else the
    // support holds has to be closed.
    EXPECT_EQ(GeometryCheck::CountOpenEdges(GetModel(deck.Support)), 4 * 10u) << "the legs' upper ends";
    deck.DeckThickness.Set(0.005f);
    // A thickness of 0.005 is less than the 0.01 of the plate, so nothing is left for a frame.
    // Each leg has 20 triangles around it and 10 below.
    EXPECT_EQ(GetModel(deck.Support).GetPolygonCount(), 4 * 30u) << "the legs alone";
    deck.DeckShape.Set(1);
    EXPECT_EQ(GetModel(deck.Deck).GetPolygonCount() + GetModel(deck.Support).GetPolygonCount(), 0u);
}

TEST_F(KindsTest, StairsAreSolid) {
    struct Case {
        float startWidth, endWidth, rotation;
        double volume;
    };
    // Of step k: its height k H / N times the area of its tread.
    for (const Case& sample : {Case{2, 2, 0, 16}, {2, 2, 180, 14.9696}, {2, 2, -180, 14.9696}, {1, 3, 0, 18.4889}}) {
        SCOPED_TRACE(sample.volume);
        // A new staircase for each sample, because the end of the loop turns the sides off.
        auto& stairs = Add<Staircase>();
        stairs.StartWidth.Set(sample.startWidth);
        stairs.EndWidth.Set(sample.endWidth);
        stairs.Rotation.Set(sample.rotation);
        const BodyModel& model = GetModel(stairs.Common);
        GeometryCheck::ExpectSound(model);
        // The default is 15 steps, 3 m high and 5 m long. The heights add up to 120 x 0.2 = 24,
        // and a straight tread has 2 / 3 m², which gives 16. Turned by 180 degrees, a tread spans
        // 12 degrees between the radii 0.5 and 2.5: 3 x sin 12° = 0.62374, which gives 14.9696.
        // Both directions must agree, so the faces have to follow the sign of the turn.
        EXPECT_NEAR(GeometryCheck::GetVolume(model), sample.volume, 1e-3);
        // Steps meet within edges. A body is closed when its faces cancel each other out.
        Vector3f sum;
        for (uint32_t i = 0; i < model.Positions.GetCount(); i += 3) {
            const Vector3f* corner = &model.Positions[i];
            // The cross product is twice the area along the face's normal. Over a closed surface
            // these vectors add up to zero, however the edges are divided.
            sum += Cross(corner[1] - corner[0], corner[2] - corner[0]);
        }
        EXPECT_LT(sum.GetLength(), 1e-3);
        stairs.Sides.Set(false);
        // Without sides only the treads remain, two triangles for each of the 15 steps, facing up.
        EXPECT_EQ(GetModel(stairs.Common).GetPolygonCount(), 2 * 15u);
        for (const Vector3f& normal : GetModel(stairs.Common).Normals) ASSERT_NEAR(normal.y, 1, 1e-5);
    }
}

// Models are found by these numbers, so equal objects of all versions have them in common.
TEST_F(KindsTest, GeometryHasItsKey) {
    Add<Box>();
    auto& stairs = Add<Staircase>();
    Add<StageDeck>();
    // The hash pins the number itself, while the search shows that the object built its body under
    // the same key. Either alone would miss a change in the other.
    auto expect = [&](GeometryKey key, uint32_t hash) {
        EXPECT_EQ(key.GetHash(), hash);
        EXPECT_TRUE(project->GetBodyModelStore()->Find(key));
    };
    // Add changes the key it is called on, so each key below starts from a copy of this one.
    GeometryKey key(Types::Hash::Seed);
    expect(GeometryKey(key).Add(0x220000).Add(2.f).Add(2.f).Add(2.f), 0x52EC66BA);
    GeometryKey steps = key;
    steps.Add(0x2C0000).Add(3.f).Add(2.f).Add(2.f).Add(5.f).Add(0.f).Add(0.5f).Add(15);
    // This has to come before the sides are turned off, so that the staircase has been built with
    // them.
    expect(GeometryKey(steps).Add(true), 0x45316BF0);
    stairs.Sides.Set(false);
    expect(GeometryKey(steps).Add(false), 0x7A096352);
    // Shape, width, depth, thickness and total height come in the order of the record. The number
    // at the end is not the one at the start and belongs to the support's key.
    GeometryKey support = GeometryKey(key).Add(0x2B0000).Add(0).Add(2.f).Add(1.f).Add(0.1f).Add(1.f).Add(0x2B0002);
    EXPECT_TRUE(project->GetBodyModelStore()->Find(support));
}

// --- storage ---

TEST_F(KindsTest, ReadsRecords) {
    const uint32_t red = 0xFF0000FF, other = 0xFF030201;
    const bool noMaterial = false;

    // Neighbouring numbers in these records differ, so two fields read in the wrong order would
    // show.
    auto box = ReadRecord<Box>(project.get(), 220000000, Record(Head(), 1.f, 2.f, 3.f, noMaterial));
    EXPECT_EQ(Vector3f(box->Width, box->Height, box->Depth), Vector3f(1, 2, 3));
    auto curtain = ReadRecord<Curtain>(project.get(), 220000000, Record(Head(), 1.f, 2.f, 3.f, noMaterial));
    EXPECT_EQ(Vector3f(curtain->Width, curtain->Height, curtain->WaveLength), Vector3f(1, 2, 3));

    // Up to this version the two parts are stored as plain colours; in the next one a flag stands
    // in each place, and false leaves the part without a material.
    auto room = ReadRecord<BlackBox>(project.get(), 240000017, Record(Head(), 1.f, 2.f, 3.f, red, other));
    EXPECT_EQ(Vector3f(room->Width, room->Height, room->Depth), Vector3f(1, 2, 3));
    EXPECT_EQ(GetColor(room->Floor), Color(255, 0, 0));
    EXPECT_EQ(GetColor(room->Walls), Color(1, 2, 3));
    room = ReadRecord<BlackBox>(project.get(), 240000018, Record(Head(), 1.f, 2.f, 3.f, noMaterial, noMaterial));
    EXPECT_FALSE(room->Floor->Material.Material);

    auto cylinder =
        ReadRecord<Cylinder>(project.get(), 220000000, Record(Head(), 1.f, 2.f, 3.f, 4, 0.5f, 0.6f, noMaterial));
    EXPECT_EQ(Vector3f(cylinder->StartDiameter, cylinder->EndDiameter, cylinder->Length), Vector3f(1, 2, 3));
    EXPECT_EQ(cylinder->Sections, 4);
    EXPECT_EQ(cylinder->Ovality, 0.5f);
    EXPECT_EQ(cylinder->CutAway, 0.6f);

    Record board(Head(), 1, 2.f, 3.f, 4.f, noMaterial);
    auto deck = ReadRecord<StageDeck>(project.get(), 230000002, Record(board, red, 5.f));
    EXPECT_EQ(deck->DeckShape, 1);
    EXPECT_EQ(Vector3f(deck->DeckWidth, deck->DeckDepth, deck->DeckThickness), Vector3f(2, 3, 4));
    EXPECT_EQ(GetColor(deck->Support), Color(255, 0, 0));
    EXPECT_EQ(deck->TotalHeight, 5);
    // This version stores no weight, and the object then has 30. The next version reads it after
    // the total height.
    EXPECT_EQ(deck->Weight, 30);
    EXPECT_EQ(ReadRecord<StageDeck>(project.get(), 230000003, Record(board, red, 5.f, 6.f))->Weight, 6);

    Record steps(Head(), 1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7);
    // Here the sides are an int, of which 2 counts as true; one version later they are a bool.
    // Reading the wrong size would shift the colour behind it.
    auto stairs = ReadRecord<Staircase>(project.get(), 220000008, Record(steps, 2, red));
    EXPECT_EQ(Vector3f(stairs->Height, stairs->StartWidth, stairs->EndWidth), Vector3f(1, 2, 3));
    EXPECT_EQ(Vector3f(stairs->Length, stairs->Rotation, stairs->CenterRadius), Vector3f(4, 5, 6));
    EXPECT_EQ(stairs->Sections, 7);
    EXPECT_TRUE(stairs->Sides);
    EXPECT_FALSE(ReadRecord<Staircase>(project.get(), 220000009, Record(steps, false, red))->Sides);
    EXPECT_FALSE(ReadRecord<Staircase>(project.get(), 220000009, Record(steps, false))) << "cut off";
}

TEST_F(KindsTest, KeepsFieldsInBothEncodings) {
    for (const WizardFactory::Kind& kind : WizardFactory::GetKinds()) {
        SCOPED_TRACE(kind.GetName().ToNative());
        std::unique_ptr<Wizard> wizard = kind.create(project.get());
        for (uint32_t version : {220000009, 230000003, 240000018, 2020000003, 2021000016, 2022000019}) {
            // A kind that can't be written just before a version is passed over for that version.
            Base::ProjectSerializationContext before(version - 1);
            if (wizard->CanWriteStream(before)) ExpectStable<Wizard>(*wizard, {version});
        }
    }
    auto& deck = Add<StageDeck>();
    deck.DeckWidth.Set(3);
    deck.TotalHeight.Set(0.4f);
    Base::Material blue(project.get());
    blue.BaseColor.Load(Color(0, 0, 255));
    deck.Support->Material.SetMaterial(&blue, false);
    auto read = PassThroughTree(deck);
    EXPECT_EQ(read->DeckWidth, 3);
    EXPECT_EQ(read->TotalHeight, 0.4f);
    EXPECT_EQ(GetColor(read->Support), Color(0, 0, 255));
    // A part without a material has to come back without one and must not take that of its
    // neighbour.
    EXPECT_FALSE(read->Deck->Material.Material);
    auto& stairs = Add<Staircase>();
    stairs.Sides.Set(false);
    EXPECT_FALSE(PassThroughTree(stairs)->Sides);
}

TEST_F(KindsTest, OldTreesHaveColours) {
    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"Box"_s, nullptr);
    node->PutColour(nullptr, u"Color"_s, Color(255, 0, 0));
    node->PutFloat(nullptr, u"Transparency"_s, 0.5f);
    Base::ProjectDeserializationContext context;
    context.version = 199999999;
    // The node has a colour and a transparency but no material, so the reader has to make one from
    // the two.
    auto box = Box::ReadTree(context, *node, project.get());
    EXPECT_EQ(GetColor(box->Common), Color(255, 0, 0));
    EXPECT_EQ(box->Common->Material.Material->Transparency, 0.5f);
    // A node of another name gives null without marking the context as failed, so a caller can
    // tell it from damaged data.
    EXPECT_FALSE(Cylinder::ReadTree(context, *node, project.get()));
    EXPECT_FALSE(context.HasFailed());
}

// Whatever number stands where in a record, the object gets a body that can be drawn.
TEST_F(KindsTest, SurvivesAnyNumber) {
    // Only the length of this record is used, to find where a kind's own fields begin.
    const Record head(uint32_t(7), uint32_t(0), Record::Object(), true, uint32_t(0), Matrix4f(), Matrix4f(),
                      Matrix4f());
    // Each value has four bytes and may land on a field of the other type. As floats, the integers
    // -1 and INT32_MAX are both NaN; as an integer, -1.f is a large negative number.
    const Record numbers[] = {Record(0),        Record(-1.f), Record(1e-30f), Record(1e30f),
                              Record(INFINITY), Record(NAN),  Record(-1),     Record(INT32_MAX)};
    for (const WizardFactory::Kind& kind : WizardFactory::GetKinds()) {
        SCOPED_TRACE(kind.GetName().ToNative());
        std::unique_ptr<Wizard> wizard = kind.create(project.get());
        for (WizardPart* part : wizard->GetParts()) part->Material.SetMaterial(nullptr, false);
        const Record sound = WriteRecord(*wizard, 2022000019);
        // Shells with as many cells as there may be take their time; all their fields have four bytes.
        const size_t step = kind.number == SphereHull::Kind ? 4 : 1;
        // Moving by single bytes also reaches fields that lie behind a bool and numbers put
        // together from two neighbours. The bound keeps the four bytes within the record, whose
        // length never changes.
        for (size_t at = head.bytes.size(); at + 4 <= sound.bytes.size(); at += step) {
            for (const Record& number : numbers) {
                Record record = sound;
                std::ranges::copy(number.bytes, record.bytes.begin() + ptrdiff_t(at));
                IO::MemoryStreamReader reader(record.bytes.data(), uint32_t(record.bytes.size()));
                Base::ProjectDeserializationContext context;
                context.version = 2022000019;
                auto object = Base::ObjectFactory::ReadStream(context, reader, project.get());
                if (!object) continue; // a material seemed to follow
                // The bytes of the head are untouched, so the record still names the kind it was
                // written from and the cast holds.
                auto& read = static_cast<Wizard&>(*object);
                read.BuildBody();
                for (const WizardPart* part : read.GetParts()) {
                    const BodyModel& model = *part->Body->GetModel();
                    auto isFinite = [](const Vector3f& vector) { return vector.IsFinite(); };
                    ASSERT_TRUE(std::ranges::all_of(model.Positions, isFinite)) << at - head.bytes.size();
                    ASSERT_TRUE(std::ranges::all_of(model.Normals, isFinite)) << at - head.bytes.size();
                    ASSERT_TRUE(std::isfinite(model.BoundsRadius)) << at - head.bytes.size();
                    // A huge number of sections must not lead to a body of the same size.
                    ASSERT_LE(model.GetPolygonCount(), 5 * Base::BodyModelBuilder::MaximumCells);
                }
            }
        }
    }
}

} // namespace
} // namespace Model::Wizards
