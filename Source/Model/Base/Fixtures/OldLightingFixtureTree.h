#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"

/// What lamps of old files have in other words, or in other places.
namespace Model::Base::OldLightingFixtureTree {

/// Light sources once were a few fields of the fixture.
void AddLightSource(TreeArchive& archive, LightingFixture& fixture,
                    const LightingFixtureLightSource::Colors& auxiliaryColors);
/// And parts were three bodies, in an order that followed from the type.
void AddParts(TreeArchive& archive, LightingFixture& fixture);
/// With the steps in which it turns.
void ReadPlotSymbol(TreeArchive& archive, LightingFixture& fixture);
/// Barn doors once were told how far they open, as part of the widest beam.
void ConvertBarnDoors(LightingFixture& fixture);
/// Accessories once followed their fixture as nodes of their own.
std::vector<std::unique_ptr<LightingFixture>> ReadFollowingAccessories(TreeArchive& archive);

} // namespace Model::Base::OldLightingFixtureTree
