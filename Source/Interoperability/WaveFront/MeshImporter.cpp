/*
 * Collects the triangles that the importer delivers into one polygon mesh, with the position and
 * normal of each corner.
 */
#include "Interoperability/WaveFront/MeshImporter.h"

#include "Interoperability/WaveFront/Importer.h"

namespace Interoperability::WaveFront {

Core::Types::Ref<Core::Types::Composite::Mesh> MeshImporter::Import(const String& name) {
    MeshImporter mesh;
    // The reference that GetMesh hands back keeps the mesh alive after the importer is gone.
    return Importer().LoadModel(name, mesh) ? mesh.GetMesh() : nullptr;
}

void MeshImporter::AddTriangle(const Material*, std::span<const Corner, 3> corners) {
    Core::Types::Composite::Polygon3f polygon;
    for (size_t i = 0; i < corners.size(); ++i) {
        polygon.vertices[i] = corners[i].position;
        polygon.normals[i] = corners[i].normal;
    }
    mesh_->polygons.Append(polygon);
}

} // namespace Interoperability::WaveFront
