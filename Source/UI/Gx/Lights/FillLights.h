#pragma once

#include "UI/Gx/Lights/LightSources.h"

#include <optional>

namespace UI::Gx {

/// The light of panels, and that which comes back from what lamps shine on, thrown by a few points that each stand for
/// lamps and panels close to each other. Used by the thread that draws, inside a frame.
class FillLights final {
  public:
    static constexpr uint32_t MaximumCount = 16;

    explicit FillLights(GlobalResources& resources);

    /// After the lights' own update. What the filter leaves out is dark; null has all. `hasChanged`: lamps or panels
    /// may have come, gone, moved or been hidden.
    void Update(const LightSources& lights, const BodyRenderer& bodies, const Model::Base::FilterSet* filter,
                bool hasChanged);

    /// The uniform block of Common/FillLights.glsl.
    struct Parameters {
        Core::Types::Composite::Vector4f positions[MaximumCount]; // and the slice of the colour
        uint32_t count = 0;
        float amount = 0;
    };
    Parameters GetParameters(float amount) const;
    bool IsEmpty() const { return std::ranges::all_of(items_, &Item::IsDark); }
    const Core::Types::Ref<Texture>& GetColors() const { return colors_; } ///< slices of one texel

  private:
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Source {
        const LightSourceInstance* lamp; ///< null for a panel
        const BodyRenderInstance* panel; ///< null for a lamp
        Vector3f place;
        bool isMoving; // carried by a motion fixture, or a moving light
        uint32_t item = 0;

        bool HasSamePlace(const Source& other) const {
            return lamp == other.lamp && panel == other.panel && place == other.place && isMoving == other.isMoving;
        }
    };
    /// What a panel shows.
    struct Glow {
        Core::Types::Ref<Texture> picture;
        Vector3f color; ///< by which the picture is multiplied
        Core::Types::Composite::Vector4f panel;

        friend bool operator==(const Glow&, const Glow&) = default;
    };
    struct Item {
        std::vector<const LightBeamInstance*> beams = {}; ///< the lit ones
        uint32_t lastChange = 0;                          ///< of any of them
        std::vector<Glow> glows = {};
        Vector3f position = {};

        bool IsDark() const { return beams.empty() && glows.empty(); }
    };
    static std::vector<Source> FindSources(const LightSources& lights, const BodyRenderer& bodies);
    static std::optional<Glow> GetGlow(const BodyRenderInstance& panel);
    /// Gathers those that lie together; what moves stays apart from what doesn't.
    static uint32_t Group(std::vector<Source>& sources);
    /// Whether lamps are lit or not, so that the light never jumps while they fade.
    void PlaceItems();
    void DrawColor(CommandBuffer& commandBuffer, const Item& item, uint32_t slice);
    void DrawGlows(CommandBuffer& commandBuffer, std::span<const Glow> glows, uint32_t slice);

    GlobalResources& resources_;
    Core::Types::Ref<Texture> colors_;
    std::vector<Source> sources_; // in their groups, which stay while no lamp is hung elsewhere
    uint32_t groupCount_ = 0;
    std::vector<Item> items_;
    uint32_t lightRevision_ = 0, pictures_ = 0;
};

} // namespace UI::Gx
