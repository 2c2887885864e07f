/*
 * Moves the mechanical values of a device towards their targets frame by frame, and works out how
 * much of the time a strobing shutter is closed. SetTarget and SetFade only note where to go and
 * how fast; Advance then changes `current` by the elapsed milliseconds and returns whether there
 * is something to report. Indexed components add endless turning and the shorter way round. The
 * shutter takes its target from the clock through FlashPeriods, and its Advance must run before
 * GetStrobeClosure, which reads the frame time stored there.
 */
#include "Model/RealTime/MechanicalComponents.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

namespace {

/// Of two speeds where 0 means "no limit". A negative one stands still.
float Slower(float base, float limit) {
    // The sum is whichever of the two isn't 0, or 0 if neither limits.
    if (base == 0 || limit == 0) return base + limit;
    return std::min(base, limit);
}

// Capped because casting a float beyond the range of uint32_t is undefined. Zero, negative values
// and NaN give 0.
uint32_t ToMilliseconds(float seconds) {
    return seconds > 0 ? uint32_t(std::min(seconds * 1000, 1e9f)) : 0;
}

/// The flash periods of a strobe that goes on for ever.
class FlashPeriods {
  public:
    static constexpr uint32_t RandomCount = 42;

    FlashPeriods(float rate, bool random)
        : count_(random ? RandomCount : 1) {
        // Other rates have no period in whole milliseconds.
        rate = std::clamp(rate, 0.01f, 1000.0f);
        // The clamp keeps this at 1 or more, so `total_` can't be 0 when Find divides by it.
        uint32_t shortest = uint32_t(1000 / rate);
        if (!random) {
            lengths_[0] = total_ = shortest;
            return;
        }
        static constexpr uint8_t Table[RandomCount] = {
            53,  221, 84,  99,  9,   153, 234, 215, 42,  57,  124, 84,  146, 20,  186, 30,  232, 69,  148, 28, 202,
            128, 221, 144, 194, 184, 110, 85,  170, 176, 162, 239, 139, 228, 175, 69,  185, 233, 167, 35,  62, 197};
        // Random periods last between one and three regular ones. At 10 Hz that is 100 to 300 ms,
        // and the entry 53 gives 100 + 53 * 200 / 255 = 141 ms.
        uint32_t longest = uint32_t(1000 / (rate / 3));
        for (uint32_t i = 0; i < RandomCount; ++i)
            total_ += lengths_[i] = shortest + uint32_t(uint64_t(Table[i]) * (longest - shortest) / 255);
    }

    struct Position {
        uint32_t period;
        uint32_t offset; // milliseconds since it began
    };
    // Depends on the time alone: the sequence repeats after `total_`, so nothing has to be kept
    // between frames.
    Position Find(uint32_t time) const {
        uint32_t offset = time % total_;
        uint32_t period = 0;
        for (; period + 1 < count_ && offset > lengths_[period]; ++period) offset -= lengths_[period];
        return {period, offset};
    }

    /// The part of a window that ends at that time during which flashes of this length were out.
    float GetClosure(uint32_t time, uint32_t window, uint32_t flash) const {
        auto [period, end] = Find(time);
        float closed = 0;
        // Walks backwards from the end of the window, taking a whole period or the part of it that
        // is still wanted.
        for (uint32_t rest = window; rest;) {
            uint32_t start = end - std::min(end, rest);
            if (end > flash) {
                uint32_t length = end - start;
                // The flash stands at the start of its period, so only what follows it is closed.
                // With a period of 100, a flash of 60 and a window of 100 this adds 100 * 40 /
                // 101, about 39.6 ms.
                closed += start >= flash ? length : float(length) * float(end - flash) / float(length + 1);
            }
            rest -= end - start;
            // Adding `count_` first keeps the unsigned index from wrapping below 0 at the first
            // period.
            period = (period + count_ - 1) % count_;
            end = lengths_[period];
        }
        // The window must be longer than 0, as it is the divisor here.
        return closed / float(window);
    }

  private:
    uint32_t count_;
    uint32_t lengths_[RandomCount];
    uint32_t total_ = 0;
};

bool IsRandom(ShutterComponent::Strobe strobe) {
    using enum ShutterComponent::Strobe;
    return strobe == Random || strobe == Random3 || strobe == Random5;
}

} // namespace

void MechanicalValue::Reset(float value) {
    current = target = value;
    lock = false;
}

// A held target shuts out later ones that aren't held, while another held one still replaces it.
// Reset opens the lock.
void MechanicalValue::SetTarget(float value, bool hold) {
    if (lock && !hold) return;
    lock = hold;
    target = value;
}

// A speed of 0 or a negative elapsed time jumps straight to the target. Otherwise the step is cut
// off at the target: at speed 2, 100 ms move by 0.2, or less if less is left.
bool MechanicalValue::Approach(float speed, int32_t elapsed) {
    if (speed < 0 && elapsed >= 0) return false;
    const float step = float(elapsed) * speed / 1000;
    if (!(speed > 0) || elapsed < 0 || !(step < std::abs(target - current)))
        current = target;
    else
        current += target > current ? step : -step;
    return true;
}

void MechanicalComponent::Reset(float value) {
    MechanicalValue::Reset(value);
    acceleration = fadeTime = maximumSpeed = velocity = 0;
}

// The fade speed is set only when the target really changes. Repeating the same target halfway
// through would divide the smaller remaining distance by the full time and slow the fade down.
void MechanicalComponent::SetTarget(float value, bool hold) {
    const float before = target;
    MechanicalValue::SetTarget(value, hold);
    if (fadeTime != 0 && target != before) fadeSpeed = std::abs(target - current) / fadeTime;
}

void MechanicalComponent::SetFade(float seconds) {
    // The same fade time sent again must not restart the fade from the present position.
    if (seconds == fadeTime) return;
    fadeTime = seconds;
    if (seconds != 0) fadeSpeed = std::abs(target - current) / seconds;
}

bool MechanicalComponent::Advance(int32_t elapsed) {
    if (current == target) return false;
    float base = GetBaseSpeed();
    float speed = fadeTime != 0 ? std::min(base, fadeSpeed) : Slower(base, maximumSpeed);
    if (acceleration > 0 && speed > 0 && elapsed >= 0) {
        AdvanceAccelerated(elapsed, speed);
        return true;
    }
    // No velocity survives an unaccelerated move, so a later ramp starts from rest.
    velocity = 0;
    return Approach(speed, elapsed);
}

// Splits the frame into phases: stop if moving away, speed up, cruise, brake. From rest over a
// distance of 1 with acceleration 2 and top speed 1, it speeds up for 0.5 s (0.25), cruises for
// 0.5 s (0.5) and brakes for 0.5 s (0.25).
void MechanicalComponent::AdvanceAccelerated(int32_t elapsed, float fastest) {
    constexpr float Near = 0.00001f;
    const float a = acceleration;
    // Each phase uses part of the time. Rounding to milliseconds could make them follow each other for ever.
    for (int phase = 0; phase < 16 && elapsed > 0; ++phase) {
        float time = float(elapsed) / 1000;
        float distance = target - current;
        float speed = std::abs(velocity);
        float way = velocity != 0 ? std::copysign(1.0f, velocity) : std::copysign(1.0f, distance);
        float used = time;
        if (distance * velocity < 0 || distance == 0) {
            // Away from the target: stop first.
            used = std::min(time, speed / a);
            current += way * (speed * used - a * used * used / 2);
            velocity = used < time ? 0 : way * (speed - a * used);
        } else if (float left = std::abs(distance) - speed * speed / (2 * a); left > Near) {
            if (speed < fastest) {
                // The speed from which braking at once would end exactly on the target, if the
                // limit allows it. It equals the root of speed² + a * left.
                float peak = std::min(a * std::sqrt(speed * speed / (a * a) + left / a), fastest);
                used = std::min(time, (peak - speed) / a);
                current += way * (speed * used + a * used * used / 2);
                velocity = way * (used < time ? peak : speed + a * used);
            } else {
                used = std::min(time, left / speed);
                current += way * speed * used;
            }
        } else {
            // Braking ends on the target itself once the time would carry it to a standstill or
            // past the target.
            float move = speed * time - a * time * time / 2;
            if (move > 0 && move < std::abs(distance) && a * time < speed) {
                current += way * move;
                velocity = way * (speed - a * time);
            } else {
                current = target;
                velocity = 0;
            }
        }
        elapsed -= int32_t(used * 1000 + 0.5f);
        // Setting the exact value lets the comparison in Advance find the motion finished.
        if (std::abs(target - current) < Near && std::abs(velocity) < Near) {
            current = target;
            velocity = 0;
            return;
        }
    }
}

void IndexedComponent::Reset(float value) {
    MechanicalComponent::Reset(value);
    mode = Motion::Positioned;
    direction = Motion::Forward;
}

bool IndexedComponent::Advance(int32_t elapsed) {
    float base = GetBaseSpeed();
    if (mode == Motion::Continuous) {
        float speed = maximumSpeed != 0 ? std::min(base, maximumSpeed) : base;
        if (!(speed > 0) || elapsed < 0 || !(modulus > 0)) return false;
        // Whole turns are dropped first, so the step is shorter than `modulus` and going backwards
        // stays above 0: with modulus 6, 0.5 less 1 becomes 5.5.
        float step = std::fmod(float(elapsed) * speed / 1000, modulus);
        if (!std::isfinite(step)) return false; // damaged definitions name any speed
        current = std::fmod(direction == Motion::Forward ? current + step : modulus + current - step, modulus);
        // The target follows, so returning to positioned motion doesn't turn the component back to
        // an old one.
        target = current;
        return true;
    }
    if (current == target) return false;
    if (plain) return MechanicalComponent::Advance(elapsed);

    float limit = fadeTime != 0 ? fadeSpeed : maximumSpeed;
    float speed = fadeTime != 0 || limit != 0 ? std::min(base, limit) : base;
    if (speed < 0 && elapsed >= 0) return false;
    float step = float(elapsed) * speed / 1000;
    float distance = std::abs(target - current);
    // A long frame must not go beyond the target on the way round.
    if (!(speed > 0) || elapsed < 0 || !(step < std::min(distance, range - distance))) {
        current = target;
    } else if (current < target ? distance < range / 2 : distance > range / 2) {
        // Upwards is the shorter way here. With range 6, going from 5 to 1 has distance 4, more
        // than half, so it runs over 6 to 0 and on. At exactly half the range it goes down.
        current += step;
        if (current > range) current -= range;
    } else {
        current -= step;
        if (current < 0) current += range;
    }
    return true;
}

void ShutterComponent::Reset() {
    MechanicalValue::Reset(0);
    strobe = Strobe::None;
    variant = 0;
    rate = 1;
    flashLength = 0.06f;
    duty = -1;
    phase = 0;
}

bool ShutterComponent::Advance(uint32_t now, int32_t elapsed) {
    bool random = IsRandom(strobe);
    bool strobing = strobe == Strobe::Regular || random;
    if (strobing && rate > 0) {
        FlashPeriods periods(rate, random);
        // 0 is open and 1 closed. `phase` shifts this shutter's flashes against the clock.
        target = periods.Find(now + phase).offset < ToMilliseconds(flashLength) ? 0 : 1;
    } else if (strobing) {
        target = rate == -1 ? 0 : 1;
    } else if (strobe == Strobe::SingleFlash) {
        // The unsigned difference stays right when the clock wraps around.
        target = now - startTime > ToMilliseconds(flashLength) ? 1 : 0;
    }
    lastFrameTime = now;
    bool reports = strobing || changed;
    changed = false;
    // The motion stands before `||` so that it runs even if a report is due anyway.
    return MechanicalValue::Advance(elapsed) || reports;
}

// Averages the flashes over the window that ends at the last frame, with the same `phase` as
// Advance. Rates of -1 and -2 mean steadily open and closed.
float ShutterComponent::GetStrobeClosure(uint32_t window) const {
    if (rate > 0 && flashLength > 0)
        return FlashPeriods(rate, strobe != Strobe::Regular)
            .GetClosure(phase + lastFrameTime, window, ToMilliseconds(flashLength));
    if (rate == -1) return 0;
    if (rate == -2) return 1;
    return current;
}

} // namespace Model::RealTime
