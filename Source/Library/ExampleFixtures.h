#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"

/// Fixtures of makers that don't exist, for the example library, tests and demonstrations: one of every kind that the
/// program knows. Their identifiers never change, so that projects find them again. The project may be null, for a
/// prototype of the library.
namespace Library::ExampleFixtures {

using Model::Base::LightingFixture;
using Model::Base::Project;

// --- what moves ---

/// A moving head that projects gobos: pan, tilt, dimmer, shutter, colour mixing, wheels, zoom, focus, iris and frost.
std::unique_ptr<LightingFixture> MakeSpot(Project* project);
/// A moving head with seven cells of red, green, blue and white; its second mode drives each cell by itself.
std::unique_ptr<LightingFixture> MakeWash(Project* project);
/// A larger spot that also has framing blades, a second wheel of gobos, one of prisms and an animation.
std::unique_ptr<LightingFixture> MakeProfile(Project* project);
/// A moving head with a filament. A dimmer feeds its lamp, so it has two addresses.
std::unique_ptr<LightingFixture> MakeTungstenHead(Project* project);
/// Its mirror turns the beam of a housing that stands still.
std::unique_ptr<LightingFixture> MakeScanner(Project* project);

// --- what hangs still ---

/// A lamp with three lenses, and a dimmer.
std::unique_ptr<LightingFixture> MakePar(Project* project);
/// A lamp with lens tubes, focused by hand, with blades and a slot for gobos.
std::unique_ptr<LightingFixture> MakeEllipse(Project* project);
/// A soft lamp with a zoom, and barn doors on it.
std::unique_ptr<LightingFixture> MakeFresnel(Project* project);
/// A strobe light.
std::unique_ptr<LightingFixture> MakeFlash(Project* project);
/// A row of twelve cells; its second mode drives each cell by itself.
std::unique_ptr<LightingFixture> MakeBatten(Project* project);
/// A glowing ball.
std::unique_ptr<Model::Base::LightingShape> MakeGlobe(Project* project);

// --- what hangs on other lamps ---

/// A roll of colours in front of the lens.
std::unique_ptr<LightingFixture> MakeScroller(Project* project);
/// Turns a lamp that has no motors.
std::unique_ptr<LightingFixture> MakeYoke(Project* project);

// --- what shows pictures ---

std::unique_ptr<LightingFixture> MakeProjector(Project* project);
std::unique_ptr<LightingFixture> MakeLaser(Project* project);
std::unique_ptr<LightingFixture> MakeScreen(Project* project);

/// Those above.
std::vector<std::unique_ptr<Model::Base::Fixture>> MakeAll(Project* project);

/// What plots show of accessories: top hats, barn doors and hoods.
std::vector<std::unique_ptr<Model::Base::PlotSymbol>> MakeAccessorySymbols();

} // namespace Library::ExampleFixtures
