/*
 * Sorts the lines and triangles of a model file by material and turns them into statics for a
 * project. Load must come first: while it parses, AddLine and AddTriangle are called back and put
 * the geometry into one body builder for each material. CreateObject then finishes the builders
 * and uses them up. The material pointers taken during Load are read again there, so they must
 * stay valid in between.
 */
#include "Interoperability/WaveFront/SceneryImporter.h"

#include "Core/IO/File.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"

namespace Interoperability::WaveFront {

using namespace Core;
using namespace Model::Base;

bool SceneryImporter::Load(const String& path) {
    name_ = IO::File::GetFileName(path);
    IO::File file(path);
    if (!file.OpenRead()) return false;
    IO::FileStreamReader reader(&file);
    return ParseModel(SourceKind::FileSystem, reader, IO::File::GetDirectory(path), *this) && !reader.HasError();
}

void SceneryImporter::Report(Severity severity, const String& message) {
    // Anything milder than an error is passed over, and later errors don't replace the first.
    if (severity == Severity::Error && problem_.IsEmpty()) problem_ = message;
}

BodyModelBuilder& SceneryImporter::GetBuilder(const WaveFront::Material* material) {
    // A run of faces with one material skips the search. On the first call current_ and the size
    // are both 0, which leads into the search and so to a new part. A null material gets a part of
    // its own.
    if (current_ == parts_.size() || parts_[current_].material != material) {
        current_ = size_t(std::ranges::find(parts_, material, &Part::material) - parts_.begin());
        if (current_ == parts_.size()) parts_.push_back({material, std::make_unique<BodyModelBuilder>()});
    }
    // The builder lives on the heap, so this reference holds when parts_ grows.
    return *parts_[current_].builder;
}

void SceneryImporter::AddLine(const WaveFront::Material* material, const Types::Composite::Vector3f& start,
                              const Types::Composite::Vector3f& end) {
    GetBuilder(material).AddLine(start, end);
}

void SceneryImporter::AddTriangle(const WaveFront::Material* material, std::span<const Corner, 3> corners) {
    Types::Composite::Vector3f positions[3], normals[3];
    Types::Composite::Vector2f coordinates[3];
    bool hasNormals = true;
    for (size_t i = 0; i < 3; ++i) {
        positions[i] = corners[i].position;
        coordinates[i] = corners[i].textureCoordinate;
        const float length = corners[i].normal.GetLength();
        // One corner with a zero, infinite or NaN normal makes the whole triangle go without; the
        // comparison with 0 is already false for NaN.
        hasNormals &= length > 0 && std::isfinite(length);
        normals[i] = corners[i].normal.Normalized();
    }
    constexpr uint8_t allEdges = 7;
    GetBuilder(material).AddTriangle(positions, coordinates, allEdges, hasNormals ? normals : nullptr);
}

static std::unique_ptr<Model::Base::Material> CreateMaterial(Project& project, const WaveFront::Material& source) {
    Model::Base::Material material(&project);
    material.Name.Load(source.name);
    material.BaseColor.Load(source.diffuse);
    if (source.texture) material.Image.Load(ImageStoredImage::Create(source.texture, project.GetImageStore()));
    return project.FindOrCreateMaterial(material, true);
}

std::unique_ptr<Object> SceneryImporter::CreateObject(Project& project) {
    std::vector<std::unique_ptr<Static>> statics;
    for (Part& part : parts_) {
        part.builder->RefineEdges(0.1f, false);
        Types::Ref<const BodyModel> model = part.builder->Finish();
        // Leaves before the material is made, so an empty part adds none to the project.
        if (!model->GetPolygonCount() && model->Lines.IsEmpty()) continue;
        auto object = std::make_unique<Static>(&project);
        object->AffectsLight.Load(true);
        object->DrawingName.Load(name_);
        object->Layer.Set(project.CurrentDrawingLayer.Get(), false);
        object->Body->StoredModel.Load(project.GetBodyModelStore()->Add(model));
        if (part.material) object->Material.Material.Set(CreateMaterial(project, *part.material), false);
        statics.push_back(std::move(object));
    }
    // A second call finds no parts and gives null.
    parts_.clear();
    if (statics.empty()) return nullptr;
    if (statics.size() == 1) return std::move(statics.front());
    // Stays at the file's origin, around which the drawing unit scales its members.
    auto group = std::make_unique<Group>(&project);
    group->Layer.Set(project.CurrentDrawingLayer.Get(), false);
    for (auto& object : statics) group->Members.Add(std::move(object));
    return group;
}

} // namespace Interoperability::WaveFront
