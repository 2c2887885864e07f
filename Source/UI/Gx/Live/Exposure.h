#pragma once

#include "UI/Gx/Live/Frame.h"

namespace UI::Gx {

/// A camera's exposure, which follows what it has seen like an eye that gets used to the light.
class Exposure final {
  public:
    explicit Exposure(const GlobalResources& resources);

    /// Makes display colours of the light.
    void Apply(Frame& frame);

    /// After the picture was submitted: whether the exposure still follows its brightness.
    bool IsAdapting() const;

  private:
    void Measure(Frame& frame);

    Core::Types::Ref<Texture> luminances_[4]; // 64, 16, 4 and 1 pixels wide
    Core::Types::Ref<Texture> adapted_[2];    // now and before
    bool hasAdapted_ = false;
};

} // namespace UI::Gx
