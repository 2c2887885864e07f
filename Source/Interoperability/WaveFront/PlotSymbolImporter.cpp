/*
 * Flattens a model into drawing shapes by keeping x and z of each point: two-point polylines for
 * lines, one outline for each triangle or quad.
 */
#include "Interoperability/WaveFront/PlotSymbolImporter.h"

#include "Interoperability/WaveFront/Importer.h"

namespace Interoperability::WaveFront {

Model::Base::PlotSymbol::Shapes PlotSymbolImporter::Import(const String& name) {
    PlotSymbolImporter symbol;
    Importer().LoadModel(name, symbol);
    // A member isn't moved out by a plain return, so the move saves copying the shapes.
    return std::move(symbol.shapes_);
}

void PlotSymbolImporter::AddLine(const Material*, const Vector3f& start, const Vector3f& end) {
    Shape& line = shapes_.emplace_back();
    line.Type = Shape::Types::Polyline;
    line.Vectors.Append({start.x, start.z});
    line.Vectors.Append({end.x, end.z});
}

void PlotSymbolImporter::AddArea(std::span<const Corner> corners) {
    Shape& area = shapes_.emplace_back();
    for (const Corner& corner : corners) area.Vectors.Append({corner.position.x, corner.position.z});
}

} // namespace Interoperability::WaveFront
