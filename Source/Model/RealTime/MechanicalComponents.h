#pragma once

#include "Core/Types/Composite.h"
#include "Core/Types/Random.h"
#include "Model/RealTime/MechanicalCommand.h"
#include "Model/RealTime/MechanicalParameters.h"
#include "Model/RealTime/MechanicalState.h"

#include <optional>
#include <vector>

namespace Model::RealTime {

class MechanicalColorimetry;

/// One value on its way to a target. There are dozens in a lamp, so it holds no more than all of them need.
struct MechanicalValue {
    float current = 0;
    float target = 0;
    float travelTime = 0; // seconds for one unit; 0 jumps
    bool lock = false;    // only commands that hold may set it

    /// Keeps the travel time.
    void Reset(float value);
    void SetTarget(float value, bool hold);
    /// True when the value changed. Milliseconds; -1 jumps to the target.
    bool Advance(int32_t elapsed) { return current != target && Approach(GetBaseSpeed(), elapsed); }

  protected:
    float GetBaseSpeed() const { return travelTime == 0 ? 0 : 1 / travelTime; }
    /// At once with a speed of 0, and never with a negative one.
    bool Approach(float speed, int32_t elapsed);
};

/// One that can be told how fast to go. Units are those of the value, a second each where it is a speed.
struct MechanicalComponent : MechanicalValue {
    float acceleration = 0;
    float fadeTime = 0;
    float fadeSpeed = 0;
    float maximumSpeed = 0; // 0 for none, -1 to stand still
    float velocity = 0;     // only while there is an acceleration

    void Reset(float value);
    void SetTarget(float value, bool hold);
    void SetFade(float seconds);
    bool Advance(int32_t elapsed);

  private:
    void AdvanceAccelerated(int32_t elapsed, float fastest);
};

/// A value that may also go round: of a wheel or an axis.
struct IndexedComponent : MechanicalComponent {
    uint32_t mode = Motion::Positioned;
    uint32_t direction = Motion::Forward;
    float range = 1;   // the circle in which the shorter way is taken
    float modulus = 1; // where continuous rotation starts again
    bool plain = false;

    void Reset(float value);
    bool Advance(int32_t elapsed);
};

/// The shutter of one layer of a cell. Its value is the closure.
struct ShutterComponent : MechanicalValue {
    enum class Strobe : uint8_t {
        None = 0,
        Regular = 1,
        Random = 2,
        Random3 = 3,
        Kept4 = 4,
        Random5 = 5,
        Kept6 = 6,
        SingleFlash = 10
    };

    Strobe strobe = Strobe::None;
    uint8_t variant = 0;
    bool changed = false;
    float rate = 1;            // hertz; -1 held open, -2 held closed
    float flashLength = 0.06f; // seconds
    float duty = -1;           // part of the period that is lit; -1 goes by the flash length
    uint32_t phase = 0;        // milliseconds, as all times here
    uint32_t startTime = 0;
    uint32_t lastFrameTime = 0;
    float minRate = 1, maxRate = 10;
    float minFlashLength = 0.06f, maxFlashLength = 0.06f;

    void Reset();
    bool Advance(uint32_t now, int32_t elapsed);
    /// How much of the last milliseconds it was closed, so that a strobe faster than the frames doesn't flicker.
    float GetAverageClosure(uint32_t window) const {
        return strobe == Strobe::None || strobe == Strobe::SingleFlash ? current : GetStrobeClosure(window);
    }

  private:
    float GetStrobeClosure(uint32_t window) const;
};

/// All moving values of a device. Knows neither the device nor a clock: the caller gives the time in milliseconds.
class MechanicalComponents {
  public:
    using Type = MechanicalCommand::Type;

    /// -1 for what is no colour.
    static constexpr int32_t GetColorIndex(Type type) {
        if (type >= Type::Red && type <= Type::Auxiliary5) return int32_t(type) - int32_t(Type::Red);
        if (type >= Type::ColorTemperature && type <= Type::WhitePoint)
            return 8 + int32_t(type) - int32_t(Type::ColorTemperature);
        if (type >= Type::Hue && type <= Type::Luminance) return 13 + int32_t(type) - int32_t(Type::Hue);
        return type == Type::White ? 19 : -1;
    }

    struct Layer {
        static constexpr int32_t ColorCount = 20;

        // First what every frame looks at.

        /// Something in it may change before the next command.
        bool awake = true;
        /// A second layer that nothing colours adds no light, not even where no level means all light.
        bool colored = false;
        bool modeHeld = false;
        bool modeChanged = false;
        uint32_t colorMode = ColorMode::Emitters;
        uint32_t movingColors = ~0u; ///< a bit for each that may be away from its target
        ShutterComponent shutter;
        MechanicalValue masterIntensity;
        MechanicalValue intensity;
        MechanicalValue colors[ColorCount];
        Core::Types::Random random;

        /// What the colours show at full intensity. Finding it can take longer than all the rest of a lamp, so it stays
        /// until one of them moves.
        struct Mix {
            Core::Types::Composite::Vector3f color;
            bool inverted;
        };
        mutable std::optional<Mix> mix;

        float GetColor(Type type) const { return colors[GetColorIndex(type)].current; }
    };
    struct Cell {
        MechanicalValue level;
        Layer layers[2];
    };
    struct Wheel {
        bool awake = true;
        IndexedComponent slot;
        IndexedComponent rotation;
        MechanicalValue spin;
        MechanicalValue slotAngle;
    };
    struct Axis {
        bool awake = true;
        IndexedComponent turns[2][3]; // of each layer: pan, tilt, pitch
    };

    MechanicalComponents();

    /// Fits the components to what the device can do. Values stay.
    void Configure(const MechanicalParameters& parameters);
    void Reset(const MechanicalParameters& parameters);

    CommandResult Apply(const MechanicalCommand& command, float value, const MechanicalParameters& parameters,
                        uint32_t now);
    /// Lets ordinary commands set again what this one held.
    void Release(const MechanicalCommand& command, const MechanicalParameters& parameters);

    void SetAuxiliary(uint32_t index, const MechanicalComponent& way) {
        if (index < auxiliaries_.size()) auxiliaries_[index] = way;
        auxiliariesAwake_ = true;
    }

    /// What such a command has last set in the first of its items: a value, or the code of a choice. None for commands
    /// that only say how to get there.
    std::optional<float> GetSetting(const MechanicalCommand& command) const;

    /// Moves everything on. True when anything changed; an elapsed time of -1 jumps to the targets.
    bool Advance(uint32_t now, int32_t elapsed);

    /// Whether any part is on its way. Colours and levels don't count.
    bool IsMoving() const;
    /// Whether the next frame may change anything.
    bool IsAwake() const;

    /// `colorimetry` has one entry for each emitter of the parameters. `inverted` makes colour levels count as
    /// subtractive.
    void BuildState(const MechanicalParameters& parameters, const std::vector<MechanicalColorimetry>& colorimetry,
                    bool inverted, MechanicalState& state) const;

    /// The component that a command of this type sets, or null. The index counts cells, wheels, axes, blades or
    /// auxiliaries from 0 and is ignored for what a device has once.
    const MechanicalValue* Find(Type type, uint8_t layer, uint32_t index) const;

  private:
    void WakeAll();
    bool AdvanceLayer(Layer& layer, uint32_t now, int32_t elapsed);

    // Of the types that a device has once.
    static constexpr int32_t SingleCount = 20;
    static int32_t GetSingleIndex(Type type);

    MechanicalValue& Single(Type type) { return singles_[GetSingleIndex(type)]; }
    float GetSingle(Type type) const { return singles_[GetSingleIndex(type)].current; }

    CommandResult ApplyToLayer(const MechanicalCommand& command, float value, Cell& cell, uint32_t now);
    CommandResult ApplyToShutter(const MechanicalCommand& command, float value, Layer& layer, uint32_t now);
    static CommandResult ApplyToAxis(const MechanicalCommand& command, float value, Axis& axis,
                                     const MechanicalParameters::Axis& parameters);
    static CommandResult ApplyToWheel(const MechanicalCommand& command, float value, Wheel& wheel,
                                      const MechanicalParameters::Wheel& parameters);

    uint32_t seed_;
    std::vector<Cell> cells_;
    uint32_t movingSingles_ = ~0u; // like the colours of layers
    // Like those of layers, wheels and axes: most of a device stands still in most frames.
    bool bladesAwake_ = true;
    bool auxiliariesAwake_ = true;
    bool bladesUsed_ = false; // since the last reset; until then all of them stay at 0
    std::vector<Wheel> wheels_;
    std::vector<Axis> axes_;
    std::vector<MechanicalComponent> auxiliaries_;
    MechanicalValue singles_[SingleCount];
    MechanicalValue blades_[4][4]; // kind of value, blade
};

} // namespace Model::RealTime
