#include "UI/Gx/Live/AdaptiveResolution.h"

#include <cmath>
#include <numeric>

namespace UI::Gx {

namespace {

struct Profile {
    float jump, largeJump, hugeJump; // how many times the usual load
    float factorAfterHugeJump;
    // In seconds: above the first three the picture gets coarser, below the others finer.
    float unbearable, slow, slightlySlow, slightlyFast, fast;
    float lowest; // after an unbearable picture
    double step, largeStep;
};

constexpr Profile Finest = {15,        20,        30,        0.3f, 0.125f,   1 / 17.0f,
                            1 / 20.0f, 1 / 26.0f, 1 / 30.0f, 0.1f, 10 / 3.0, 20 / 3.0};
constexpr Profile Balanced = {7,     10, 13, 0.1f, 0.1975f, 0.0475f, 0.030833333f, 0.024527027f, 0.015681818f,
                              0.05f, 5,  10};
constexpr Profile Performance = {5, 10, 20, 0.1f, 0.0975f, 0.0375f, 0.030833333f, 0.0225f, 0.014166667f, 0, 5, 10};

const Profile& GetProfile(Quality quality) {
    if (quality == Quality::AutomaticQuality) return Finest;
    return quality == Quality::AutomaticBalanced ? Balanced : Performance;
}

} // namespace

double AdaptiveResolution::MeasureJump(const Frame& frame) {
    const double width = frame.width;
    const auto load = float(std::max(10.0, frame.lightCost / 100) * width * width / 2000000 * 0.25);
    const float usual = std::max(0.1f, std::accumulate(loads_.begin(), loads_.end(), 0.0f) / float(loads_.size()));
    loads_[nextLoad_] = load;
    nextLoad_ = (nextLoad_ + 1) % loads_.size();
    return load / usual;
}

/// A picture that took long only delays the next step, for that may be due to whatever else the machine does. After
/// many of them it is due to the picture, which stays as it is.
void AdaptiveResolution::Sharpen(const Frame& frame) {
    constexpr double LongestInterval = 0.5; // the next input waits for the picture that is being drawn
    constexpr float Step = 0.15f;
    constexpr uint32_t MostDelays = 8;
    const bool isSlow = frame.interval > LongestInterval * frame.patience;
    if (!isSlow) calmFactor_ = std::min(GetFactor() + Step, maximum_);
    delayCount_ = isSlow ? delayCount_ + 1 : 0;
    isChanging_ = GetFactor() < maximum_ && delayCount_ < MostDelays;
}

void AdaptiveResolution::Update(Quality quality, const Frame& frame) {
    constexpr double CalmAfter = 0.3;
    constexpr double Step = 0.001f;
    factor_ = std::min(factor_, maximum_);
    calmTime_ = frame.isSame ? calmTime_ + frame.interval : 0;
    if (calmTime_ >= CalmAfter) return Sharpen(frame);
    const bool wasCalm = std::exchange(calmFactor_, 0) > 0;
    delayCount_ = 0;
    isChanging_ = true;
    const Profile& profile = GetProfile(quality);
    const double time = frame.time / (frame.patience * frame.share);
    if (wasCalm && time > profile.slightlySlow) {
        // At once as coarse as it takes. The height grows with the factor, and the time with its square.
        constexpr double FactorOfNoLines = -0.125;
        factor_ = float(std::max(std::lerp(FactorOfNoLines, factor_, std::sqrt(profile.slightlySlow / time)), 0.0));
        return;
    }
    const double jump = MeasureJump(frame);
    // Where there is time to spare, pictures must not lose their sharpness whenever a show comes out of the dark.
    const bool hasJumped = jump > profile.jump && time >= profile.fast;
    if (pause_ > 0 && !hasJumped && time <= profile.unbearable) {
        --pause_;
        return;
    }

    auto change = [&](double factor) {
        factor_ = float(std::clamp(factor, 0.0, 1.0));
        pause_ = 2;
    };
    if (hasJumped) {
        if (jump > profile.hugeJump) return change(std::min(factor_, profile.factorAfterHugeJump));
        return change(jump > 1.5 * profile.largeJump ? factor_ * 0.5 : factor_ - Step);
    }
    if (time > profile.unbearable && factor_ > profile.lowest) return change(profile.lowest);
    if (time > profile.slow && factor_ > 0) return change(factor_ - profile.largeStep * Step);
    if (time > profile.slightlySlow && factor_ > 0) return change(factor_ - profile.step * Step);
    if (time < profile.fast && factor_ < maximum_) return change(factor_ + profile.step * Step);
    if (time < profile.slightlyFast && factor_ < maximum_) return change(factor_ + Step);
    isChanging_ = factor_ < maximum_; // once the view is calm
}

} // namespace UI::Gx
