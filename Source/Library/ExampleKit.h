#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/ModeBuilder.h"

/// What the definitions of the example fixtures are put together from.
namespace Library::ExampleKit {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector2f;
using Model::Base::FrameList;
using Model::Base::LightingFixture;
using Model::Base::LightingFixturePart;
using Model::Base::ModeBuilder;
using Model::Base::Project;
using LightSource = Model::Base::LightingFixtureLightSource;
using Type = ModeBuilder::Type;
namespace ColorMode = Model::RealTime::ColorMode;
namespace Shutter = Model::RealTime::Shutter;
namespace Motion = Model::RealTime::Motion;

/// Names the fixture's type. Each has a number, from which its identifier follows for good.
void SetOrigin(Model::Base::Fixture& fixture, const char16_t* make, const char16_t* name, uint32_t number);
std::unique_ptr<LightingFixture> Begin(Project* project, LightingFixture::Types type, const char16_t* make,
                                       const char16_t* name, uint32_t number);
/// Once all is there.
std::unique_ptr<LightingFixture> Finish(std::unique_ptr<LightingFixture> fixture);

// --- housings ---

/// Light leaves them downwards.
using Housings = Model::Base::LightingFixtureBody::Kinds;

/// Sizes in metres, the aperture's diameter last.
struct Housing {
    uint32_t kind;
    float width, height, length, aperture = 0;
};

LightingFixturePart& AddPart(LightingFixture& fixture, const Housing& housing,
                             const Core::Types::Composite::Vector3f& origin = {});
/// A base, a yoke that pans on it, with arms of that length, and a head that tilts in the yoke.
void AddMovingHead(LightingFixture& fixture, const Housing& head, float armLength = 0.4f);
/// The yoke alone, on the base that is there.
LightingFixturePart& AddYoke(LightingFixture& fixture, float baseLength, float armLength, float opening);

// --- light ---

namespace Apertures = Model::Base::ApertureTypes;

/// A light source on the fixture's last part.
LightSource& AddSource(LightingFixture& fixture, uint32_t apertureType, float kelvins,
                       LightSource::Kinds kind = LightSource::Kinds::Lamp);

/// Full angles in degrees, and the light that comes out.
struct Field {
    float horizontal, vertical, lumen;
};

/// One lens after another for the last light source; the first is in use. Without a name they are told by their angles.
Model::Base::LightingFixtureOptics& AddOptics(LightingFixture& fixture, const Field& narrow, const Field& wide,
                                              const char16_t* name = u"");

// --- wheels ---

/// An empty wheel with its open place.
FrameList& AddWheel(LightingFixture& fixture, const char16_t* name);
void AddFilter(FrameList& frames, const char16_t* name, Color color);
/// Light passes where the painter says so, in a square from -1 to 1.
using Painter = bool (*)(Vector2f point);
Model::Base::Gobo& AddGobo(FrameList& frames, const char16_t* name, uint32_t number, Painter isOpen);
void AddPrism(FrameList& frames, const char16_t* name, uint32_t number, Model::Base::Gobo::Types type);
/// The colours that heads of the make have.
FrameList& AddColorWheel(LightingFixture& fixture);

// --- plot symbols; metres, with the light leaving downwards ---

using Points = std::vector<Vector2f>;

Points MakeCircle(float radius);
/// Its upper and its lower edge.
Points MakeTrapezium(float top, float topWidth, float bottom, float bottomWidth);
std::unique_ptr<Model::Base::PlotSymbol> MakeSymbol(Project* project, const String& name, uint32_t number,
                                                    const std::vector<Points>& areas, float apertureWidth);
/// With the number of the fixture.
void SetSymbol(Model::Base::Fixture& fixture, uint32_t number, const std::vector<Points>& areas, float apertureWidth);

// --- channels that several fixtures have ---

void AddPanAndTilt(ModeBuilder& mode);
void AddDimmer(ModeBuilder& mode);
void AddShutter(ModeBuilder& mode, uint16_t cells = 1);
void AddColorFlags(ModeBuilder& mode);
/// Levels below 200 place a frame of the wheel in the beam, those above scroll it.
void AddWheelChannel(ModeBuilder& mode, const char16_t* name, const LightingFixture& fixture, uint16_t wheel);
/// The frame in the beam turns in its place: to an angle, or with a speed.
void AddRotationChannel(ModeBuilder& mode, const char16_t* name, uint16_t wheel);
/// Each for the whole range of the channel.
void AddLinear(ModeBuilder& mode, std::initializer_list<std::pair<const char16_t*, Type>> channels);
/// Sharp on a far floor at 0, so that gobos are seen before anybody focuses.
void AddFocus(ModeBuilder& mode);
/// Red, green, blue and white, of all cells together or of each by itself.
void AddEmitters(ModeBuilder& mode, uint16_t cells, bool isPerCell);

} // namespace Library::ExampleKit
