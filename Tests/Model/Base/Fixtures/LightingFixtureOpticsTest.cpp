/*
 * Tests the optical data of light sources, from measured light distributions to the pictures and
 * angles of a beam. Measure builds small measurements, MakeFixed builds optics without zoom, and
 * Compute returns the photometry at both ends of the zoom. The tests go from reading samples
 * through making and caching beam pictures to deriving angles. The last ones cover display names
 * and storing a light source in the formats of several versions.
 */
#include "Model/Base/Fixtures/LightingFixtureOptics.h"

#include "Model/Base/Fixtures/LightBeamRealTimeParameters.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/PhotometricDataImageCache.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Ref;
using Types::String;

// Samples are listed plane by plane, three for each, at 0, 10 and 20 degrees. The number of
// samples is not checked against the planes, which lets a test build a measurement that is cut
// short.
IesMeasurement Measure(std::initializer_list<float> samples, std::initializer_list<float> planes = {0}) {
    IesMeasurement measurement{.photometricType = 1};
    for (float angle : {0.0f, 10.0f, 20.0f}) measurement.verticalAngles.Append(angle);
    for (float angle : planes) measurement.horizontalAngles.Append(angle);
    for (float sample : samples) measurement.samples.Append(sample);
    return measurement;
}

class OpticsTest : public testing::Test {
  protected:
    // Both ends of the zoom get the same field, so both results of Compute must be equal. The
    // third number of a field is its luminous flux.
    std::unique_ptr<LightingFixtureOptics> MakeFixed(float horizontal, float vertical) {
        auto optics = std::make_unique<LightingFixtureOptics>(nullptr);
        optics->MinField = optics->MaxField = {horizontal, vertical, 9000};
        return optics;
    }
    // The first result belongs to MinField and the second to MaxField.
    std::pair<BeamPhotometry, BeamPhotometry> Compute(const LightingFixtureOptics& optics, uint32_t apertureType) {
        std::pair<BeamPhotometry, BeamPhotometry> ends;
        optics.ComputePhotometry(apertureType, ends.first, ends.second);
        return ends;
    }
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(OpticsTest, MeasurementsAreReadBetweenTheirAngles) {
    IesData data(Measure({100, 50, 0}));
    // The same number is expected further down from a measurement that was written and read again,
    // so storing must not alter the data.
    EXPECT_EQ(data.GetHash(), 0x6C974C64u);
    EXPECT_EQ(data.GetMaxSample(), 100);
    // 5 degrees lie halfway between the samples 100 at 0 and 50 at 10, which gives 75. Past the
    // last angle, or off the only plane, the result is 0.
    EXPECT_EQ(data.Sample(0, 5), 75);
    EXPECT_EQ(data.Sample(0, 20.5), 0);
    EXPECT_EQ(data.Sample(1, 5), 0);
    // The expected 30 is twice 15, the middle of the step from 10 to 20 degrees. Both fractions
    // are met within that step, so the angle is not interpolated any finer.
    EXPECT_EQ(data.GetSpreadAngle(0.5f), 30);
    EXPECT_EQ(data.GetSpreadAngle(0.1f), 30);
    EXPECT_EQ(IesData(Measure({100, 100, 100})).GetSpreadAngle(0.5f), 20) << "never falls";
    EXPECT_EQ(IesData(Measure({-1, -2, -3})).GetMaxSample(), 0);
    // Two planes, the second cut short.
    IesData damaged(Measure({100, 80, 60, 40}, {0, 90}));
    // Plane 0 has 100, 80 and 60, while plane 90 has just its first sample, 40. Missing samples
    // count as 0, so halfway between the planes at 10 degrees the result is (80 + 0) / 2 = 40.
    EXPECT_EQ(damaged.Sample(90, 20), 0);
    EXPECT_EQ(damaged.Sample(45, 10), 40);
    EXPECT_EQ(IesData({}).GetSpreadAngle(0.5f), 0);
}

TEST_F(OpticsTest, DamagedNumbersLeaveABeam) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
    LightingFixtureOptics optics(project.get());
    optics.XShiftRange = optics.YShiftRange = nan;
    optics.EffectScale = infinity;
    IesMeasurement measurement = Measure({100, nan, infinity});
    measurement.verticalAngles[2] = nan;
    optics.MinField = optics.MaxField = {20, 20, 9000, new IesData(measurement)};
    // Writing and reading is what replaces the damaged numbers: shift ranges become 0 and the
    // scale becomes 1.
    auto read = PassThrough(optics, SoftwareVersion::Current);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->XShiftRange, 0);
    EXPECT_EQ(read->YShiftRange, 0);
    EXPECT_EQ(read->EffectScale, 1);
    const BeamPhotometry beam = Compute(*read, 1).first;
    // One NaN or infinity among the three makes the whole sum not finite, so a single check covers
    // them all.
    EXPECT_TRUE(std::isfinite(beam.EdgeAngle + beam.OuterAngle + beam.OuterFraction)) << beam.OuterAngle;
    EXPECT_TRUE(beam.EdgeImage->mean > 0 && std::isfinite(beam.EdgeImage->mean)) << beam.EdgeImage->mean;
}

TEST_F(OpticsTest, BeamPicturesAreMadeOnce) {
    PhotometricDataImageCache cache;
    Ref<PhotometricDataImage> spot = cache.GetProfileImage(0, 1, false);
    EXPECT_EQ(spot->identifier.ToString(), u"78abac1c-102c-5a20-af40-d9ba7868be30"_s);
    // Compares pointers: the second request must return the object that the first one made.
    EXPECT_EQ(cache.GetProfileImage(0, 1, false), spot);
    Ref<PhotometricDataImage> variant = cache.GetProfileImage(0, 1, true);
    // Both variants of this type have equal pixels, yet they need identifiers of their own.
    EXPECT_EQ(variant->identifier.ToString(), u"bd93b1db-c388-5248-990e-7e119f112f74"_s);
    EXPECT_EQ(variant->pixels, spot->pixels);

    EXPECT_EQ(cache.GetProfileImage(1, 1, false)->mean, 1);
    EXPECT_EQ(cache.GetProfileImage(1, 1, false)->pixels, std::vector<uint8_t>(128 * 128, 255));
    // Type 13 lies beyond the types tested in the loop below and gives a black picture.
    EXPECT_EQ(cache.GetProfileImage(13, 1, true)->mean, 0);

    // From the middle outwards every beam gets darker, and it reaches neither side.
    for (uint32_t type = 0; type <= 12; ++type) {
        for (bool toOuterEdge : {false, true}) {
            // Type 1 is white all over, as checked above, and so never falls to 0 at the side.
            // Types 5 and 6 are left out as well.
            if (type == 1 || type == 5 || type == 6) continue;
            Ref<PhotometricDataImage> image = cache.GetProfileImage(type, 1, toOuterEdge);
            // Pictures have 128 by 128 pixels, stored row by row, so this is column 64 of row 64.
            // Index 63 from here is the last pixel of the row, which is why the loop stops at x =
            // 62.
            const uint8_t* middle = &image->pixels[64 * 128 + 64];
            EXPECT_GT(middle[0], 245) << type;
            for (int x = 0; x < 63; ++x) EXPECT_LE(middle[x + 1], middle[x]) << type << " " << toOuterEdge << " " << x;
            EXPECT_EQ(middle[63], 0) << type;
        }
    }
    // Twice as wide as high.
    Ref<PhotometricDataImage> oval = cache.GetProfileImage(4, 2, false);
    // With a ratio of 2, a point 40 pixels to the side is as bright as one 20 pixels below the
    // middle, give or take rounding to whole pixels.
    EXPECT_NEAR(oval->pixels[64 * 128 + 64 + 40], oval->pixels[(64 + 20) * 128 + 64], 6);
    EXPECT_EQ(oval->pixels[127 * 128 + 64], 0);
}

TEST_F(OpticsTest, MeasuredPicturesMirrorWhatWasNotMeasured) {
    IesMeasurement measurement = Measure({100, 100, 100, 100, 20, 0}, {0, 90});
    PhotometricDataImageCache cache;
    Ref<PhotometricDataImage> image = cache.GetIesImage(IesData(measurement), 30, 30, BeamFade::None);
    auto at = [&](uint32_t x, uint32_t y) { return image->pixels[y * 128 + x]; };
    EXPECT_GT(at(64, 64), 245);
    for (uint32_t y : {0, 30, 63}) {
        for (uint32_t x : {10, 40, 63}) {
            // Just the quarter between the planes at 0 and 90 degrees was measured. The others
            // mirror it, and the mirror image of column x is 127 - x.
            EXPECT_EQ(at(x, y), at(127 - x, y));
            EXPECT_EQ(at(x, y), at(x, 127 - y));
        }
    }
    // Plane 0 stays at 100 out to 20 degrees, while plane 90 falls to 20 and then 0. The pixel
    // near the top must therefore be far brighter than the one near the left side.
    EXPECT_GT(at(63, 10), 2 * at(10, 63)) << "the first plane stands upright";
    // The largest sample is 0 here, so there is nothing to scale by, and the picture must come out
    // black.
    EXPECT_EQ(cache.GetIesImage(IesData(Measure({0, 0, 0})), 30, 30, BeamFade::Outer)->mean, 0);
}

TEST_F(OpticsTest, AnglesWidenToWhatTheBeamReallyCovers) {
    auto [narrow, wide] = Compute(*MakeFixed(20, 20), 0);
    // Type 0 widens the field by one hundredth, 20 * 1.01 = 20.2. Type 4 below uses a factor of
    // 1.0769231, so 40 becomes about 43.08.
    EXPECT_FLOAT_EQ(narrow.EdgeAngle, 20.2f);
    EXPECT_FLOAT_EQ(narrow.OuterAngle, 20.2f);
    EXPECT_EQ(narrow.EdgeFraction, 0.1f);
    EXPECT_EQ(narrow, wide);
    auto [oval, same] = Compute(*MakeFixed(40, 20), 4);
    EXPECT_FLOAT_EQ(oval.EdgeAngle, 40 * 1.0769231f);
    EXPECT_EQ(oval, same);
    // A field of 200 degrees is cut to 179, which keeps the angle below a half turn.
    EXPECT_EQ(Compute(*MakeFixed(200, 200), 4).first.OuterAngle, 179);

    auto zoom = MakeFixed(10, 10);
    zoom->MaxField = {30, 30, 5000};
    zoom->MaxField.IesData = new IesData(Measure({100, 50, 0}));
    auto [near, far] = Compute(*zoom, 1);
    // All its fractions lie between 10 and 20 degrees off the axis.
    EXPECT_EQ(near.EdgeAngle, 10);
    // The measurement's spread and the field's own angle are both 30, so this alone does not show
    // which one is used. The flat measurement below does.
    EXPECT_EQ(far.EdgeAngle, 30);
    EXPECT_EQ(far.Lumen, 5000);
    // This curve never falls, so its spread is the last angle, 20. That replaces the field's own
    // 10 degrees.
    zoom->MinField.IesData = new IesData(Measure({100, 100, 100}));
    EXPECT_EQ(Compute(*zoom, 1).first.EdgeAngle, 20);
}

TEST_F(OpticsTest, NamesOpticsByWhatSetsThemApart) {
    auto optics = MakeFixed(20, 10);
    EXPECT_EQ(optics->GetFieldText(false), u"20\u00B0 x 10\u00B0"_s);
    // Equal angles both ways are written once, and different ends of the zoom are written as a
    // range.
    optics->MinField = {20, 20};
    optics->MaxField = {40, 40};
    EXPECT_EQ(optics->GetDisplayText({}), u"20\u00B0 - 40\u00B0"_s);
    optics->Name = u"Wide"_s;
    EXPECT_EQ(optics->GetDisplayText({}), u"Wide, 20\u00B0 - 40\u00B0"_s);
    // A name that is distinct by itself is enough, so the angles are left out.
    optics->DistinctName = true;
    EXPECT_EQ(optics->GetDisplayText({}), u"Wide"_s);
    EXPECT_FALSE(MakeFixed(30, 30)->GetFieldText(true).IsEmpty());
}

TEST_F(OpticsTest, LightSourcesKeepEverythingThatAVersionKnows) {
    LightingFixtureLightSource source(project.get());
    source.ApertureType = 11;
    source.Kind = LightingFixtureLightSource::Kinds::VideoProjector;
    source.CustomLocationCenter = {1, 2, 3};
    source.AuxiliaryColors.Append({0.5f, 0.4f, 1});
    source.Apertures = {{1, {0.1f, 0.2f}, 0.3f, 0.4f, 5, 6}, {2, {}, 0.3f}};
    // The name Wide occurs once and Narrow twice, which decides below which optics count as
    // distinct.
    for (const char16_t* name : {u"Wide", u"Narrow", u"Narrow"}) {
        auto optics = std::make_unique<LightingFixtureOptics>(project.get());
        optics->Name = String::FromLiteral(name);
        optics->MinField = {20, 10, 9000, new IesData(Measure({100, 50, 0}))};
        source.Optics.Add(std::move(optics));
    }
    source.ActiveOptics.Load(1);
    ExpectStable(source, {230000010, 230000015, 230000021, 230000024, 2021000007, 2022000004, 2022000007, 2022000018});
    // With -1 no optics are active. The copies below must come back with index 0 instead.
    source.ActiveOptics.Load(-1);
    // This version does not know the aperture type or the auxiliary colours, so they return to
    // their defaults, and the white colour comes back just approximately.
    auto old = PassThrough(source, 230000008);
    EXPECT_EQ(old->ApertureType, 0u);
    EXPECT_NEAR(old->WhiteColor.x, source.WhiteColor.x, 2e-3);
    EXPECT_TRUE(old->AuxiliaryColors.IsEmpty());

    // The same expectations hold for a record, a tree and a direct clone.
    for (const auto& copy : {PassThrough(source, 2022000018), PassThroughTree(source), source.Clone(project.get())}) {
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->ActiveOptics, 0) << "the first when there was none";
        EXPECT_EQ(copy->GetActiveOptics(), copy->Optics[0]);
        // The test never sets this flag on the source, so each copy has to work it out from the
        // names of its optics.
        EXPECT_TRUE(copy->Optics[0]->DistinctName);
        EXPECT_FALSE(copy->Optics[2]->DistinctName);
        EXPECT_EQ(copy->Apertures, source.Apertures);
        EXPECT_EQ(copy->Optics[0]->MinField.IesData->GetHash(), 0x6C974C64u);
    }
    // The three optics have the indices 0 to 2, so 3 is just past the end and must give null.
    source.ActiveOptics.Load(3);
    EXPECT_FALSE(source.GetActiveOptics());

    Record record = WriteRecord(source, 2022000018);
    // A record that ends halfway must fail as a whole and not return a source with some of its
    // fields.
    record.bytes.resize(record.bytes.size() / 2);
    EXPECT_FALSE(ReadRecord<LightingFixtureLightSource>(project.get(), 2022000018, record));
}

} // namespace
} // namespace Model::Base
