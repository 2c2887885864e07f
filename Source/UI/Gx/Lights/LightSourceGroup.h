#pragma once

#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Lights/LightSphereInstance.h"

namespace UI::Gx {

/// Lights of one category, which one draw puts into the picture: they share a buffer, and textures with a slice for
/// each.
class LightSourceGroup final {
  public:
    static constexpr uint32_t BeamsPerGroup = MaximumLightsPerBuffer, SpheresPerGroup = MaximumLightsPerBuffer / 6;

    explicit LightSourceGroup(const BeamCategory& category)
        : category_(category) {}

    const BeamCategory& GetCategory() const { return category_; }
    bool IsForSpheres() const { return category_.kind == LightBufferDescription::Kind::Spheres; }
    bool IsEmpty() const { return beams_.empty() && spheres_.empty(); }
    size_t GetCount() const { return beams_.size() + spheres_.size(); }
    bool IsFull() const { return GetCount() >= (IsForSpheres() ? SpheresPerGroup : BeamsPerGroup); }

    const std::vector<LightBeamInstance*>& GetBeams() const { return beams_; }
    void Add(LightBeamInstance& beam) { Add(beams_, beam); }
    void Add(LightSphereInstance& sphere) { Add(spheres_, sphere); }
    void Remove(LightBeamInstance& beam) { Remove(beams_, beam); }
    void Remove(LightSphereInstance& sphere) { Remove(spheres_, sphere); }

    /// Gives new members a slot, where they are to be drawn. The others keep theirs unless there are too few. Null when
    /// the card is full.
    LightBuffer* Allocate(Renderer& renderer);
    LightBuffer* GetBuffer() const { return buffer_.Get(); }

    bool HasLitMember() const;
    uint32_t CountLitMembers() const;

  private:
    template<class T>
    void Add(std::vector<T*>& list, T& light) {
        list.push_back(&light);
        light.group = this;
        hasChanged_ = true;
    }
    template<class T>
    void Remove(std::vector<T*>& list, T& light) {
        std::erase(list, &light);
        if (buffer_ && light.slot >= 0) buffer_->SetRecord(uint32_t(light.slot), decltype(light.GetRecord())());
        light.group = nullptr;
        light.slot = -1;
        hasChanged_ = true;
    }
    template<class Function>
    void ForEachLight(Function function) {
        for (LightBeamInstance* beam : beams_) function(*beam);
        for (LightSphereInstance* sphere : spheres_) function(*sphere);
    }
    void CreateBuffer(Renderer& renderer);

    BeamCategory category_;
    std::vector<LightBeamInstance*> beams_;
    std::vector<LightSphereInstance*> spheres_;
    bool hasChanged_ = false; // members came or went
    uint32_t capacity_ = 0;   // of the buffer and its textures
    Core::Types::Ref<LightBuffer> buffer_;
};

} // namespace UI::Gx
