/*
 * Gathers the pictures, symbols and meshes that the program takes from its resource pack. Load
 * asks an importer for each, goes on when one gives nothing, and decides only at the end whether
 * what came together will do.
 */
#include "Interoperability/ModelResourceLoader.h"

#include "Core/Resources.h"
#include "Interoperability/WaveFront/LaserImageImporter.h"
#include "Interoperability/WaveFront/MeshImporter.h"
#include "Interoperability/WaveFront/PlotSymbolImporter.h"

namespace Interoperability {

using namespace Core;
using namespace WaveFront;
using Model::Base::ModelResources;
using Model::Base::PlotSymbol;
using Types::String;

namespace {

// An import without shapes counts as a failure and gives null, so callers need to test only the
// pointer.
std::unique_ptr<PlotSymbol> LoadSymbol(const String& entry, const String& name) {
    PlotSymbol::Shapes shapes = PlotSymbolImporter::Import(entry);
    if (shapes.empty()) return nullptr;
    auto symbol = std::make_unique<PlotSymbol>(nullptr);
    symbol->SetShapes(std::move(shapes));
    symbol->Name.Load(name);
    return symbol;
}

} // namespace

std::unique_ptr<ModelResources> ModelResourceLoader::Load() {
    auto resources = std::make_unique<ModelResources>();
    if (const Resources::Entry* card = Resources::Find("Images/VideoTestCard.png")) {
        resources->videoTestCard = Imaging::Image::LoadFromMemory(card->AsBytes(), false);
    }
    resources->laserTestCard = LaserImageImporter::Import(u"Models/LaserTestCard.obj"_s, Types::Color::White());
    resources->powerBolt = LoadSymbol(u"Models/PowerBolt.obj"_s, String::Empty());
    resources->pump = LoadSymbol(u"Models/CentrifugalPump.obj"_s, u"Centrifugal Pump"_s);
    // The pump may be missing, which is why it's tested here and left out of the test below.
    if (resources->pump) resources->pump->FixtureShowInstrumentNumber.Load(true);
    resources->LoadActorPieces();
    resources->sphere = MeshImporter::Import(u"Models/Sphere.obj"_s);
    resources->simpleSphere = MeshImporter::Import(u"Models/SimpleSphereIco.obj"_s);

    const bool isComplete = resources->videoTestCard && resources->laserTestCard && resources->powerBolt &&
                            std::ranges::all_of(resources->actorPieces, [](const auto& piece) { return bool(piece); });
    // The conditional builds a new pointer, which for a unique_ptr takes the explicit move.
    return isComplete ? std::move(resources) : nullptr;
}

} // namespace Interoperability
