#pragma once

#include "Interoperability/WaveFront/ImportConveyor.h"

namespace Interoperability::WaveFront {

/// Takes the faces of a model, as triangles.
class MeshImporter final : public ImportConveyor {
  public:
    using Mesh = Core::Types::Composite::Mesh;

    /// From the resource pack; null when there is no such model.
    static Core::Types::Ref<Mesh> Import(const String& name);

    const Core::Types::Ref<Mesh>& GetMesh() const { return mesh_; }

    void AddLine(const Material* material, const Vector3f& start, const Vector3f& end) override {}
    void AddTriangle(const Material* material, std::span<const Corner, 3> corners) override;

  private:
    Core::Types::Ref<Mesh> mesh_ = new Mesh;
};

} // namespace Interoperability::WaveFront
