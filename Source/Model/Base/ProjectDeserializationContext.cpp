/*
 * Holds what the readers of one project look up or build together while a load runs. Readers
 * register motion fixtures as they meet them, pass decoding work on through RunLater and turn the
 * surface values of old files into shared project materials. Motion fixtures can be found while
 * reading goes on, but other objects only after it, because their index is filled once and then
 * kept. RemoveConvertedMaterials has its place at the end, when it is settled which materials are
 * in use.
 */
#include "Model/Base/ProjectDeserializationContext.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Translation.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Surfaces/Material.h"
#include "Platform/Environment.h"

#include <algorithm>

namespace Model::Base {

using namespace Core;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::String;

ProjectDeserializationContext::ProjectDeserializationContext() {
    // The other half is for everything else that runs.
    LimitMemory(Platform::GetMemorySize() / 2);
}
// Work on the pool still counts against laterWork_, a member, so the context may not go before
// that batch is done.
ProjectDeserializationContext::~ProjectDeserializationContext() {
    FinishLaterWork();
}

// Outside of BeginLaterWork and FinishLaterWork the work runs at once, before this returns, so
// callers need not know which mode is on.
void ProjectDeserializationContext::RunLater(std::function<void()> work) {
    runsLater_ ? Core::Concurrency::WorkerThread::Submit(&laterWork_, std::move(work)) : work();
}

void ProjectDeserializationContext::FinishLaterWork() {
    // The exchange makes a second call, such as the one from the destructor, do nothing, and work
    // that arrives afterwards runs directly.
    if (std::exchange(runsLater_, false)) Core::Concurrency::WorkerThread::WaitForGroup(&laterWork_);
}

void ProjectDeserializationContext::AddMotionFixtureRef(const Uuid& identifier, Object* fixture) {
    motionFixtures_.push_back({identifier, fixture});
}

Object* ProjectDeserializationContext::FindMotionFixture(const Uuid& identifier) const {
    // A linear search in reading order, which is why the first of two entries with one identifier
    // wins.
    auto at = std::ranges::find(motionFixtures_, identifier, &MotionFixtureRef::identifier);
    return at == motionFixtures_.end() ? nullptr : at->fixture;
}

Object* ProjectDeserializationContext::FindObject(Project& project, const Uuid& identifier) {
    // The index is built on the first call that finds objects. Those that join the project later
    // are missing from it, hence the rule to call this only after reading. Of duplicates, emplace
    // keeps the first that was visited.
    if (objects_.empty()) {
        FunctionVisitor visitor([&](Object* object) { objects_.emplace(object->GetIdentifier(), object); });
        project.VisitObjects(visitor);
    }
    auto at = objects_.find(identifier);
    return at == objects_.end() ? nullptr : at->second;
}

// Compares the inputs alone. The identifier of the resulting material is left out, because a
// surface that is being looked up has none yet.
bool ProjectDeserializationContext::ConvertedMaterial::IsFrom(const ConvertedMaterial& surface) const {
    return source == surface.source && image == surface.image && color == surface.color &&
           roughness == surface.roughness && metallic == surface.metallic && transparency == surface.transparency;
}

std::unique_ptr<Material> ProjectDeserializationContext::ConvertColourMaterial(Project& project, const Material* source,
                                                                               Color color, float transparency) {
    // Roughness and metallic stay at the defaults of the struct here. They play no part in the
    // result, as Convert leaves those of the source alone.
    ConvertedMaterial surface{.color = color, .transparency = transparency};
    if (source) surface.source = source->GetIdentifier();
    return Convert(project, source, surface, nullptr);
}

std::unique_ptr<Material> ProjectDeserializationContext::ConvertTexturedMaterial(Project& project,
                                                                                 const Ref<ImageStoredImage>& image,
                                                                                 Color color, float roughness,
                                                                                 float metallic) {
    ConvertedMaterial surface{.color = color, .roughness = roughness, .metallic = metallic};
    if (image) surface.image = image->GetIdentifier();
    return Convert(project, nullptr, surface, image);
}

std::unique_ptr<Material> ProjectDeserializationContext::Convert(Project& project, const Material* source,
                                                                 ConvertedMaterial surface,
                                                                 const Ref<ImageStoredImage>& image) {
    // Two objects with the same colour, roughness, metallic and image thus share one project
    // material, while a roughness of 0.5 instead of 0.8 makes another.
    auto known = std::ranges::find_if(convertedMaterials_, [&](auto& converted) { return converted.IsFrom(surface); });
    if (known != convertedMaterials_.end()) {
        // The remembered material is looked up again by identifier, since the project may no
        // longer have it. In that case a new one is made below.
        if (const Material* material = project.Materials.FindItem(known->material)) return material->Clone(&project);
    }
    auto material = source ? source->Clone(&project, false) : std::make_unique<Material>(&project);
    String name = source ? source->Name : Translate(u"MaterialsToolPane"_s, u"NewMaterialName"_s);
    material->Name.Load(name + u" (" + Translate(u"Common"_s, u"Converted"_s) + u")");
    material->BaseColor.Load(surface.color);
    material->Transparency.Load(surface.transparency);
    // A clone of a source keeps its own image, roughness and metallic; only a material made from
    // nothing needs them from the surface.
    if (!source) {
        material->Image.Load(image);
        material->Roughness.Load(surface.roughness);
        material->Metallic.Load(surface.metallic);
    }
    // The copy of the surface is complete with this identifier, and from now on an equal surface
    // leads to the material.
    surface.material = material->GetIdentifier();
    convertedMaterials_.push_back(surface);
    return project.FindOrCreateMaterial(*material, false);
}

void ProjectDeserializationContext::RemoveConvertedMaterials(Project& project) {
    class UsedMaterials final : public ProjectVisitor {
      public:
        void VisitMaterial(Material* material) override {
            // Materials that lie directly in the project don't count as used, otherwise being
            // listed would be enough to keep a source.
            if (material->GetParent() != material->GetProject()) identifiers.insert(material->GetIdentifier());
        }
        std::unordered_set<Uuid> identifiers;
    } used;
    project.Visit(used);
    for (const ConvertedMaterial& converted : convertedMaterials_) {
        // Only sources are candidates for removal. The materials that were made from them stay,
        // even if nothing uses them.
        if (!used.identifiers.contains(converted.source)) {
            project.Materials.Delete(project.Materials.FindItem(converted.source));
        }
    }
}

bool ProjectDeserializationContext::EnterObject() {
    // With a maximum of 64, the 64th nested object still gets in and the 65th fails the whole
    // read. The depth is not raised then, so a LeaveObject after a false would upset the count.
    if (depth_ == MaximumObjectDepth) {
        SetFailed();
        return false;
    }
    ++depth_;
    return true;
}

} // namespace Model::Base
