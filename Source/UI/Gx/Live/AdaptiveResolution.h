#pragma once

#include "UI/Gx/Live/LiveTextures.h"

#include <array>

namespace UI::Gx {

/// Chooses how finely the automatic qualities draw, so that pictures keep coming in time. It follows the measured time
/// in small steps, and gives way at once when the scene suddenly has much more light than the card can take. While
/// nobody touches the view and nothing in it moves, pictures may take longer, and it becomes as sharp as it can be.
class AdaptiveResolution final {
  public:
    struct Frame {
        uint32_t width = 0;   ///< that the quick factor gives, in pixels
        double lightCost = 0; ///< pairs of lights and the tiles of the screen they reach, by the work each means
        double time = 0;      ///< seconds that the graphics card takes for such a picture
        double patience = 1;  ///< stretches all limits of time
        double share = 1;     ///< of what is drawn, where there are more views
        double interval = 0;  ///< seconds since the one before
        bool isSame = false;  ///< as that one, apart from the haze
    };

    /// See GetRenderSize.
    float GetFactor() const { return std::max(factor_, calmFactor_); }
    /// While anything moves.
    float GetQuickFactor() const { return factor_; }
    float GetMaximum() const { return maximum_; }
    /// More lines than the textures have are of no use.
    void SetMaximum(uint32_t lines) { maximum_ = std::max(0.15625f, float(lines) / 2160); }
    /// For qualities that don't follow the time; from here on when the user chooses another.
    void Fix(float factor) {
        factor_ = factor;
        calmFactor_ = 0;
    }
    /// Where a view begins, and where it goes on after it was no live one.
    void Rest() { factor_ = std::min(factor_, 0.25f); }

    /// Before each picture.
    void Update(Quality quality, const Frame& frame);
    /// Whether more pictures of the same would become finer or coarser.
    bool IsChanging() const { return isChanging_; }

  private:
    void Sharpen(const Frame& frame);
    /// How much more there is to do than lately.
    double MeasureJump(const Frame& frame);

    float factor_ = 0.25f, maximum_ = 0.25f;
    float calmFactor_ = 0;    // 0 while anything moves
    double calmTime_ = 0;     // seconds for which nothing has
    uint32_t delayCount_ = 0; // calm pictures in a row that took too long for a finer one
    uint32_t pause_ = 8;      // pictures until the next step
    bool isChanging_ = false;
    std::array<float, 64> loads_;
    size_t nextLoad_ = 0;

  public:
    AdaptiveResolution() { loads_.fill(1); }
};

} // namespace UI::Gx
