#pragma once

#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Scene/BodyRenderInstance.h"

namespace Model::Base {
class FilterSet;
}

namespace UI::Gx {

/// All bodies of a project, and what they share.
class BodyRenderer final {
  public:
    using Instances = std::vector<const BodyRenderInstance*>;
    using Vector3f = Core::Types::Composite::Vector3f;

    BodyRenderer(GlobalResources& resources, MaterialLibrary& materials)
        : resources_(resources)
        , materials_(materials) {}

    void Add(BodyRenderInstance::Source source);
    /// Follows the document. What the set hides throws no shadows; null hides nothing.
    void Update(const Model::Base::Project& project, const Model::Base::FilterSet* lightFilter);
    /// Whether a material's picture may change by itself, so that every frame needs an update.
    bool HasLiveMaterials() const { return !live_.empty(); }
    /// Changes with these pictures. The document is locked for reading.
    uint32_t HashLivePictures() const;

    // As of the last update, in the order in which the bodies came.
    const std::vector<std::unique_ptr<BodyRenderInstance>>& GetInstances() const { return instances_; }
    const Instances& GetLuminous() const { return luminous_; }
    const Instances& GetTransparent() const { return transparent_; }
    const Instances& GetFocusPlanes() const { return focusPlanes_; }

    /// Each light goes through all of them, so their bounds lie in a row.
    struct ShadowCaster {
        BoundingSphere bounds;
        const BodyMesh* mesh;
        const BodyRenderInstance* instance;
    };
    using ShadowCasters = std::vector<const ShadowCaster*>;
    /// Without the lamp itself. They stay until the next update. Any thread may ask during a frame.
    ShadowCasters FindShadowCasters(const Core::Types::Composite::Frustum& frustum,
                                    const Model::Base::Object& lamp) const;

    /// The transparent ones, the farthest first.
    Instances SortTransparent(const RenderingContext& context) const;

    struct SurfacePrograms {
        Core::Types::Ref<Shader> gBufferVertex, gBufferFragment;
        Core::Types::Ref<Shader> mirroredFragment; ///< leaves out what lies behind the mirror
    };
    const SurfacePrograms& GetSurfacePrograms(const BodyMesh& mesh, bool hasTextures = true);

    // Tell whether what a lamp lights has changed. The lamp's own object doesn't count. Any thread may ask during a
    // frame.
    struct Cone {
        Vector3f apex, direction;
        float sine, cosine; // of half its angle
    };
    uint32_t HashShadowCasters(const Cone& cone, const Model::Base::Object* lamp) const;
    uint32_t HashShadowCasters(const BoundingSphere& sphere, const Model::Base::Object* lamp) const;

  private:
    friend class BodyRenderInstance;
    Core::Types::Ref<BodyMesh> GetMesh(const Model::Base::Body& body, bool needsTangents);

    GlobalResources& resources_;
    MaterialLibrary& materials_;
    std::vector<std::unique_ptr<BodyRenderInstance>> instances_;
    Instances luminous_, transparent_, focusPlanes_, live_;
    std::vector<ShadowCaster> shadowCasters_;
    std::map<std::pair<const Model::Base::BodyModel*, bool>, Core::Types::Ref<BodyMesh>> meshes_; // with tangents?
    SurfacePrograms programs_[2][2][2]; // with textures, with tangents, with texture coordinates
};

} // namespace UI::Gx
