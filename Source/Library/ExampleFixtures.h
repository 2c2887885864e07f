#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"

/// Fixtures of makers that don't exist, for the example library, tests and demonstrations. Their identifiers never
/// change, so that projects find them again. The project may be null, for a prototype of the library.
namespace Library::ExampleFixtures {

using Model::Base::LightingFixture;
using Model::Base::Project;

/// A moving head that projects gobos: pan, tilt, dimmer, shutter, colour mixing, wheels, zoom, focus, iris and frost.
std::unique_ptr<LightingFixture> MakeSpot(Project* project);
/// A moving head with seven cells of red, green, blue and white; its second mode drives each cell by itself.
std::unique_ptr<LightingFixture> MakeWash(Project* project);
/// A lamp with three lenses, and a dimmer.
std::unique_ptr<LightingFixture> MakePar(Project* project);
/// A strobe light.
std::unique_ptr<LightingFixture> MakeFlash(Project* project);

/// Those above.
std::vector<std::unique_ptr<LightingFixture>> MakeAll(Project* project);

/// What plots show of accessories: top hats, barn doors and hoods.
std::vector<std::unique_ptr<Model::Base::PlotSymbol>> MakeAccessorySymbols();

} // namespace Library::ExampleFixtures
