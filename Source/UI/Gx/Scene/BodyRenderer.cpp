/*
 * Sorts a project's bodies into the lists that drawing and the lights work from. Update drops dead
 * instances, lets the others catch up with the document and then rebuilds the lists, which hold
 * bare pointers to the instances and so are as of that call. Meshes and shader programs are made
 * when first asked for and then shared. The const queries read those lists to order transparent
 * bodies, to cull shadow casters or to hash them, so that equal hashes can stand for unchanged
 * shadows.
 */
#include "UI/Gx/Scene/BodyRenderer.h"

#include "Core/Types/Hash.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/Body.h"
#include "Model/Base/Surfaces/MaterialProperty.h"
#include "UI/Gx/Scene/RenderingContext.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Hash;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;

void BodyRenderer::Add(BodyRenderInstance::Source source) {
    instances_.push_back(std::make_unique<BodyRenderInstance>(*this, std::move(source)));
}

void BodyRenderer::Update(const Model::Base::Project& project, const Model::Base::FilterSet* lightFilter) {
    // Their objects are gone.
    std::erase_if(instances_, [](const auto& instance) { return !instance->GetNode(); });

    const LayerFilter litLayers(project, lightFilter);
    for (Instances* list : {&luminous_, &transparent_, &focusPlanes_, &live_}) list->clear();
    shadowCasters_.clear();
    for (const auto& instance : instances_) {
        instance->Update(litLayers);
        if (instance->GetObject().GetObjectType() == Model::Base::ObjectType::FocusPlane) {
            // A focus plane never becomes a shadow caster, but it still goes on to the material
            // tests below and can be in a second list.
            focusPlanes_.push_back(instance.get());
        } else if (instance->GetMesh() && instance->CastsShadow() && !instance->GetSource().pixels) {
            shadowCasters_.push_back({instance->GetWorldBounds(), instance->GetMesh(), instance.get()});
        }
        const MaterialRecord* material = instance->GetMaterial();
        if (!material) continue;
        // Transparency wins: a body that both glows and lets light through is only in the
        // transparent list, so no body is in both.
        if (instance->IsTransparent())
            transparent_.push_back(instance.get());
        else if (material->IsLuminous() || instance->GetPixels() || instance->GetSource().glow)
            luminous_.push_back(instance.get());
        if (material->traits.isLive) live_.push_back(instance.get());
    }
    // Those that look the same are then drawn as one. The others keep their order, or every shadow would seem to change
    // with each body that comes or goes.
    std::ranges::stable_sort(shadowCasters_, {}, [](const ShadowCaster& caster) { return caster.mesh; });
    // A count of one means that only this map still holds the mesh. This comes after the
    // instances' updates, as they may have let go of meshes there.
    std::erase_if(meshes_, [](const auto& item) { return item.second->GetReferenceCount() == 1; });
    materials_.Trim();
}

Ref<BodyMesh> BodyRenderer::GetMesh(const Model::Base::Body& body, bool needsTangents) {
    const auto& stored = body.StoredModel.Get();
    if (!stored) return nullptr;
    // Tangents are only made for a model that has none. One with its own gets the key {model,
    // false} whatever the caller asks, so it isn't stored twice.
    needsTangents = needsTangents && stored->GetModel()->Tangents.IsEmpty();
    // A reference to the map's slot, so the assignment below also stores the new mesh.
    Ref<BodyMesh>& mesh = meshes_[{stored->GetModel().Get(), needsTangents}];
    if (!mesh) mesh = new BodyMesh(resources_.GetRenderer(), stored->GetModel(), needsTangents);
    return mesh;
}

const BodyRenderer::SurfacePrograms& BodyRenderer::GetSurfacePrograms(const BodyMesh& mesh, bool hasTextures) {
    SurfacePrograms& programs = programs_[hasTextures][mesh.HasTangents()][mesh.HasTextureCoordinates()];
    // The vertex program doubles as the mark that the slot is filled.
    if (programs.gBufferVertex) return programs;
    const char* tangents = mesh.HasTangents() ? "USE_TANGENT_SPACE" : "DONT_USE_TANGENT_SPACE";
    const char* coordinates = mesh.HasTextureCoordinates() ? "USE_TEX_COORD_0" : "DONT_USE_TEX_COORD_0";
    auto get = [&](ShaderKind kind, const char* name, std::initializer_list<const char*> defines) {
        return resources_.variants.GetVariant(
            {.kind = kind, .name = name, .defines = defines.begin(), .defineCount = uint32_t(defines.size())});
    };
    programs.gBufferVertex = get(ShaderKind::Vertex, "DeferredGBufferVS", {tangents, coordinates});
    // The plain program takes only the filter, so without textures the slots for all kinds of
    // meshes ask for the same two fragment variants.
    auto getFragment = [&](const char* filter) {
        return hasTextures ? get(ShaderKind::Fragment, "DeferredGBufferFS", {filter, tangents, coordinates})
                           : get(ShaderKind::Fragment, "DeferredGBufferPlainFS", {filter});
    };
    programs.gBufferFragment = getFragment("DONT_USE_REFLECTION_PLANE_FILTER");
    programs.mirroredFragment = getFragment("USE_REFLECTION_PLANE_FILTER");
    return programs;
}

BodyRenderer::Instances BodyRenderer::SortTransparent(const RenderingContext& context) const {
    std::vector<std::pair<float, const BodyRenderInstance*>> byDepth;
    for (const BodyRenderInstance* instance : transparent_) {
        float depth = context.GetDistance(instance->GetBounds(instance->GetMatrix(context)).center);
        // A NaN has no place in an order and would break the sort's precondition. Depths of 3, NaN
        // and 8 come out as 8, 3 and 0.
        byDepth.emplace_back(std::isfinite(depth) ? depth : 0, instance);
    }
    // Stable, so that bodies at equal depth keep their order and don't swap from frame to frame.
    std::ranges::stable_sort(byDepth, std::greater(), [](const auto& item) { return item.first; });
    Instances sorted;
    for (const auto& item : byDepth) sorted.push_back(item.second);
    return sorted;
}

BodyRenderer::ShadowCasters BodyRenderer::FindShadowCasters(const Core::Types::Composite::Frustum& frustum,
                                                            const Model::Base::Object& lamp) const {
    // Points into shadowCasters_, which the next Update clears and refills.
    ShadowCasters found;
    for (const ShadowCaster& caster : shadowCasters_) {
        if (frustum.Test(caster.bounds.center, caster.bounds.radius) == frustum.Outside) continue;
        // Compares objects rather than instances, so that all bodies of the lamp drop out, however
        // many it has.
        if (&caster.instance->GetObject() != &lamp) found.push_back(&caster);
    }
    return found;
}

uint32_t BodyRenderer::HashLivePictures() const {
    uint32_t hash = Hash::Seed;
    for (const BodyRenderInstance* instance : live_) {
        // The list is as of the last update, but the property is read now. If its material has
        // gone since, it counts as no picture.
        const auto& material = instance->GetSource().material->Material.Get();
        const Ref<Core::Imaging::Image> picture = material ? material->GetShadingTexture() : nullptr;
        Hash::Value(hash, uintptr_t(picture.Get()));
        Hash::Value(hash, picture ? picture->GetRevision() : 0);
    }
    return hash;
}

namespace {

// A null lamp leaves nothing out. Only place and shape go in, so a new colour on a caster doesn't
// change the result, and with no caster in reach it is the bare seed.
uint32_t HashCasters(const std::vector<BodyRenderer::ShadowCaster>& casters, const Model::Base::Object* lamp,
                     auto&& isReached) {
    uint32_t hash = Hash::Seed;
    for (const auto& [bounds, mesh, caster] : casters) {
        if (!isReached(bounds) || &caster->GetObject() == lamp) continue;
        Hash::AddBytes(hash, &caster->GetWorldMatrix(), sizeof(Core::Types::Composite::Matrix4f));
        Hash::Value(hash, mesh->GetModel().ContentHash);
    }
    return hash;
}

} // namespace

// Two spheres meet when their centers are closer than the sum of their radii. With radii of 2 and
// 10, a caster 11 away counts and one 12 away doesn't.
uint32_t BodyRenderer::HashShadowCasters(const BoundingSphere& sphere, const Model::Base::Object* lamp) const {
    return HashCasters(shadowCasters_, lamp, [&](const BoundingSphere& bounds) {
        return (bounds.center - sphere.center).GetLength() < bounds.radius + sphere.radius;
    });
}

// The direction must have unit length and the sine must not be zero, as it divides. For a half
// angle of 30 degrees and a radius of 1, the apex moves back by 1 / 0.5 = 2.
uint32_t BodyRenderer::HashShadowCasters(const Cone& cone, const Model::Base::Object* lamp) const {
    return HashCasters(shadowCasters_, lamp, [&](const BoundingSphere& bounds) {
        // Within the cone that is wider by the radius, but not behind the apex.
        Vector3f fromWiderApex = bounds.center - cone.apex + cone.direction * (bounds.radius / cone.sine);
        if (Dot(cone.direction, fromWiderApex) < fromWiderApex.GetLength() * cone.cosine) return false;
        Vector3f fromApex = bounds.center - cone.apex;
        float distance = fromApex.GetLength();
        // The wider cone also covers some space behind the real apex, where a sphere only counts
        // if it contains the apex. In the example above, a center 1.5 straight behind passes the
        // first test but fails here, since 1.5 is more than 0.75 and more than the radius.
        return -Dot(cone.direction, fromApex) < distance * cone.sine || distance <= bounds.radius;
    });
}

} // namespace UI::Gx
