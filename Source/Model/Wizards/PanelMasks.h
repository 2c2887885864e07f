#pragma once

#include "Core/Imaging/Image.h"

namespace Model::Wizards {

/// The pictures that repeat in every cell of an LED panel: white is what they let through. Panels with equal cells
/// share them. The thread that edits the project calls.
class PanelMasks {
  public:
    using Image = Core::Imaging::Image;
    enum class Kinds : uint32_t {
        Pixel,    ///< the lit middle of a cell
        StripGaps ///< the cell without the gaps between its neighbours; with both gaps, without its corners
    };
    static constexpr int32_t Resolution = 128;

    /// Sizes are fractions of the cell's. Null when they aren't finite.
    Core::Types::Ref<Image> Get(Kinds kind, float width, float height);

  private:
    struct Mask {
        Kinds kind;
        float width, height;
        Core::Types::Ref<Image> image;
    };
    std::vector<Mask> masks_;
};

} // namespace Model::Wizards
