#pragma once

#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Lights/LightSphereInstance.h"

namespace UI::Gx {

/// Lights of one category, which one draw puts into the picture: they share a buffer, and textures with a slice for
/// each.
class LightSourceGroup final {
  public:
    explicit LightSourceGroup(const BeamCategory& category)
        : category_(category) {}

    const BeamCategory& GetCategory() const { return category_; }
    bool IsForSpheres() const { return category_.kind == LightBufferDescription::Kind::Spheres; }
    bool IsEmpty() const { return beams_.empty() && spheres_.empty(); }
    size_t GetCount() const { return beams_.size() + spheres_.size(); }

    const std::vector<LightBeamInstance*>& GetBeams() const { return beams_; }
    const std::vector<LightSphereInstance*>& GetSpheres() const { return spheres_; }
    void Add(LightBeamInstance& beam) { Add(beams_, beam); }
    void Add(LightSphereInstance& sphere) { Add(spheres_, sphere); }
    void Remove(LightBeamInstance& beam) { Remove(beams_, beam); }
    void Remove(LightSphereInstance& sphere) { Remove(spheres_, sphere); }

    /// After members came or went, gives each a slot in new textures; all are to be drawn anew. Null when the card is
    /// full.
    LightBuffer* Allocate(Renderer& renderer);
    LightBuffer* GetBuffer() const { return buffer_.Get(); }

    bool HasLitMember() const;
    uint32_t CountLitMembers() const;

  private:
    template<class T>
    void Add(std::vector<T*>& list, T& light) {
        list.push_back(&light);
        light.group = this;
        isAllocated_ = false;
    }
    template<class T>
    void Remove(std::vector<T*>& list, T& light) {
        std::erase(list, &light);
        light.group = nullptr;
        light.slot = -1;
        isAllocated_ = false;
    }

    BeamCategory category_;
    std::vector<LightBeamInstance*> beams_;
    std::vector<LightSphereInstance*> spheres_;
    bool isAllocated_ = false;
    Core::Types::Ref<LightBuffer> buffer_;
};

} // namespace UI::Gx
