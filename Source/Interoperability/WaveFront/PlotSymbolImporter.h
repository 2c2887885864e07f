#pragma once

#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Model/Base/Labels/PlotSymbol.h"

namespace Interoperability::WaveFront {

/// Takes a model as a drawing, seen along the y axis: each line and each face becomes a shape.
class PlotSymbolImporter final : public ImportConveyor {
  public:
    using Shape = Model::Base::PlotSymbol::Shape;

    /// From the resource pack; none when there is no such model.
    static Model::Base::PlotSymbol::Shapes Import(const String& name);

    void AddLine(const Material* material, const Vector3f& start, const Vector3f& end) override;
    void AddTriangle(const Material* material, std::span<const Corner, 3> corners) override { AddArea(corners); }
    void AddQuad(const Material* material, std::span<const Corner, 4> corners) override { AddArea(corners); }

  private:
    void AddArea(std::span<const Corner> corners);

    Model::Base::PlotSymbol::Shapes shapes_;
};

} // namespace Interoperability::WaveFront
