#pragma once

#include "UI/Gx/Lights/LightSources.h"

namespace UI::Gx {

/// The light that comes back from what lamps shine on, thrown by a few points that each stand for lamps close to each
/// other. Used by the thread that draws, inside a frame.
class FillLights final {
  public:
    static constexpr uint32_t MaximumCount = 16;

    explicit FillLights(GlobalResources& resources);

    /// After the lights' own update. `hasChanged`: lamps may have come, gone, moved or been hidden.
    void Update(const LightSources& lights, bool hasChanged);

    /// The uniform block of Common/FillLights.glsl.
    struct Parameters {
        Core::Types::Composite::Vector4f positions[MaximumCount];
        uint32_t count = 0;
        float amount = 0;
    };
    Parameters GetParameters(float amount) const;
    bool IsEmpty() const { return items_.empty(); }
    const Core::Types::Ref<Texture>& GetColors() const { return colors_; } ///< a slice of one texel for each point

  private:
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Source {
        const LightSourceInstance* lamp;
        Vector3f place;
        bool isCarried; // by a motion fixture
        uint32_t item = 0;

        bool HasSamePlace(const Source& other) const {
            return lamp == other.lamp && place == other.place && isCarried == other.isCarried;
        }
    };
    struct Item {
        std::vector<const LightBeamInstance*> beams = {};
        uint32_t lastChange = 0; ///< of any of them
        Vector3f position = {};
    };
    static std::vector<Source> FindSources(const LightSources& lights);
    /// Gathers those that lie together; what is carried stays apart from what is not.
    static uint32_t Group(std::vector<Source>& sources);
    void DrawColor(CommandBuffer& commandBuffer, const Item& item, uint32_t slice);

    GlobalResources& resources_;
    Core::Types::Ref<Texture> colors_;
    std::vector<Source> sources_; // in their groups, which stay while no lamp is hung elsewhere
    uint32_t groupCount_ = 0;
    std::vector<Item> items_;
    uint32_t lightRevision_ = 0;
};

} // namespace UI::Gx
