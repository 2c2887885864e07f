/*
 * Fills items with distinctive values and hands each of them to ExpectCopies. Most items are read
 * from hand-written records at the current software version, where a value's place in the list
 * decides which field it fills. LightingFixture is instead built in memory, filled field by field
 * and closed with FinishReading before its check. A field added to one of these classes needs a
 * value here as well, or its absence from the copy goes unnoticed.
 */
#include "Model/Base/Stored.h"

#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// Classes name their fields once for storing and once for copying. No field here has the value that new items begin
/// with, so one that the second list forgets is missed in the copy.
TEST(StoredTest, CopiesHaveAllThatIsStored) {
    auto project = Project::Create();
    // The empty type_identity argument is there only so that T can be deduced from a plain call.
    // ASSERT_TRUE returns from this lambda and not from the test, so a record that can't be read
    // is reported and the classes after it are still checked.
    auto expect = [&]<class T>(std::type_identity<T>, const Record& record) {
        // Adds the class to failures reported within ExpectCopies, which would otherwise look
        // alike for all the classes.
        SCOPED_TRACE(typeid(T).name());
        auto item = ReadRecord<T>(project.get(), SoftwareVersion::Current, record);
        ASSERT_TRUE(item);
        ExpectCopies(*item);
    };
    const Uuid identifier = Uuid::Create();
    const Record library(Uuid::Create(), 2u, 3u, 4u);
    const Matrix4f place = Matrix4f::Translation(1, 2, 3);
    const Record label(false, 1u, place, place, place);

    expect(std::type_identity<Layer>(),
           Record(identifier, "Rig", Color(1, 2, 3, 4), 2.f, Color(5, 6, 7, 8), Color(9, 10, 11, 12),
                  Color(13, 14, 15, 16), 7, true, true, false, false, false));
    expect(std::type_identity<FocusPlane>(), Record(Record::Object(place), 2.f, 3.f, 4.f, 5.f));
    // The casts decide the type that goes into the record: a bare 0 would be passed as an int, not
    // as a 16-bit number.
    expect(std::type_identity<TextureGenerator>(), Record(Record::Item(identifier), 4u, 5u, uint16_t(0), Uuid(),
                                                          uint32_t(TextureGenerator::PatchModes::IRGBW)));
    // One facet, or one colour.
    const Record buffer(12u, Vector3f(0.5f, 1, 2));
    expect(std::type_identity<Gobo>(),
           Record(identifier, library, "Make", "Code", "Name", "Part", "Origin", 5u, buffer, false, 0.5f, "Tags"));
    expect(std::type_identity<LightingFixtureWheel>(), Record(1u, 2.f, 3.f, 4.f, 5.f, false));
    // Goes in as the first value of both shape records below, ahead of the values that belong to
    // the shape itself.
    const Record fixture(uint8_t(Fixture::Kinds::Shape), Record::Object(place), library, "Make", "Name", 2.f, 3.f, 0,
                         "", "Purpose", false, 4.f, -1, "", 0u);
    // What users may change is copied twice.
    for (bool isEditable : {true, false}) {
        expect(std::type_identity<LightingShape>(),
               Record(fixture, isEditable, "Location", Vector3f(0.1f, 0.2f, 0.3f), Vector3f(0.2f, 0.3f, 0.4f),
                      Vector3f(0.3f, 0.4f, 0.5f), buffer, 2.f, false, 3.f, 4000.f, label, label));
    }

    LightingFixture lamp(project.get());
    lamp.HasFilterSlot = lamp.HasGoboSlot = lamp.IsManuallyFocusable = true;
    lamp.AcceptsFrontMount = lamp.AcceptsYoke = lamp.PanInverse = lamp.TiltInverse = lamp.PitchInverse = true;
    lamp.CellCount = 2;
    lamp.FramingShutters = 3;
    lamp.PowerConnectorLocation = 4;
    // Shared by the loops below and only ever raised, so that no two fields filled from it get the
    // same number and a copy that mixes up two fields shows. The 13 floats get 1.25 to 4.25.
    float number = 1;
    for (float* field :
         {&lamp.PanRange, &lamp.PanTrim, &lamp.PanMinTime, &lamp.TiltRange, &lamp.TiltTrim, &lamp.TiltMinTime,
          &lamp.PitchRange, &lamp.PitchMinTime, &lamp.MinStrobeFrequency, &lamp.MaxStrobeFrequency,
          &lamp.MinStrobeDuration, &lamp.MaxStrobeDuration, &lamp.Controls.Zoom}) {
        *field = number += 0.25f;
    }
    // Only green differs between the flags: it runs from 1/5.25 for cyan to 1/9.25 for cold.
    for (FilterColor* flag : {&lamp.CyanFlagColor, &lamp.MagentaFlagColor, &lamp.YellowFlagColor, &lamp.WarmFlagColor,
                              &lamp.ColdFlagColor}) {
        *flag = FilterColor::FromSrgb({0.5f, 1 / ++number, 0.25f}, 5000);
    }
    // Continues with 10.25 for Rating and ends with 17.25 for IntensityScale.
    for (auto* field : {&lamp.Rating, &lamp.Weight, &lamp.PlotSymbolScale, &lamp.LimitPanStart, &lamp.LimitPanEnd,
                        &lamp.LimitTiltStart, &lamp.LimitTiltEnd, &lamp.IntensityScale}) {
        field->Load(++number);
    }
    for (auto* field : {&lamp.DisplayTestCard, &lamp.InvertPan, &lamp.InvertTilt, &lamp.InvertPitch, &lamp.InvertZoom,
                        &lamp.InvertIris, &lamp.InvertColorMix, &lamp.SimulateFocus, &lamp.ThrowsLightOverride,
                        &lamp.UsePhotometry, &lamp.PlotSymbolColorByFilter, &lamp.PlotSymbolShowOptics,
                        &lamp.PlotSymbolShowWattage, &lamp.Annotation->Visible, &lamp.PlotBlock->Visible}) {
        // Turning round what is there gives a value other than the initial one without having to
        // know which that is.
        field->Load(!field->Get());
    }
    for (auto* field : {&lamp.Make, &lamp.Name, &lamp.Purpose, &lamp.Location, &lamp.PlotSymbolFocus}) {
        // The cast cuts off the fraction, so the texts are "18" to "22".
        field->Load(Core::Types::String::FromInteger(int32_t(++number)));
    }
    lamp.VideoStream.Load({.identifier = {}, .name = Core::Types::String::FromLatin1("Stream")});
    lamp.PlotSymbolUse.Load(LightingFixture::PlotSymbolUses::Always);
    lamp.PlotSymbolSnap.Load(3);
    lamp.ExternalAccessory.Load(LightingFixture::BarnDoors);
    lamp.InternalAccessory.Load(LightingFixture::IrisAccessory);
    // The list takes over the light source, which is why its kind is set through the list
    // afterwards.
    lamp.LightSources.Add(std::make_unique<LightingFixtureLightSource>(project.get()));
    lamp.LightSources[0]->Kind = LightingFixtureLightSource::Kinds::Lamp;
    // This lamp didn't come from ReadRecord, so the step is called by hand, once the fields and
    // the light source are in place.
    lamp.FinishReading();
    ExpectCopies(lamp);
}

} // namespace
} // namespace Model::Base
