/*
 * Drives the moving parts of a simulated lamp with console commands and made-up time, and checks
 * where they stand after so many milliseconds. Apply sets targets, Advance moves the current
 * values towards them, and GetState turns these into the state that is shown. The fixture keeps
 * parameters, components and clock together, so a test that changes the parameters calls Start
 * again to have them configured. An elapsed time of -1 stands for a first frame, which jumps to
 * the targets instead of travelling.
 */
#include "Model/RealTime/MechanicalComponents.h"

#include "Core/Types/Random.h"
#include "Model/RealTime/MechanicalColorimetry.h"

#include <gtest/gtest.h>

#include <limits>

namespace Model::RealTime {
namespace {

using Type = MechanicalCommand::Type;

struct MechanicalComponentsTest : testing::Test {
    MechanicalComponentsTest() {
        parameters.cells.resize(2);
        parameters.emitters.resize(1);
        parameters.emitters[0].present = MechanicalParameters::Emitter::White;
        // Revolutions are in seconds, so the wheel moves between one frame a second (8 s for 8
        // slots) and one in ten seconds (80 s).
        parameters.wheels.push_back({.slots = 8, .fastestRevolution = 8, .slowestRevolution = 80});
        parameters.axes.resize(1);
        Start();
    }

    void Start() {
        components.Configure(parameters);
        components.Reset(parameters);
        now = 1000;
        Advance(-1);
    }
    CommandResult Apply(MechanicalCommand command, float value) {
        // A command without a last address goes to number 1, as addresses count from 1. One that
        // gives a last keeps its range as it is, even an empty one such as 2 to 1.
        if (!command.last) command.first = command.last = 1;
        return components.Apply(command, value, parameters, now);
    }
    bool Advance(int32_t elapsed) {
        // A negative time leaves the clock where it is but is passed on unchanged below, since the
        // components tell the jump by it.
        now += uint32_t(std::max(elapsed, 0));
        return components.Advance(now, elapsed);
    }
    // The index counts from 0, so cell 2 of a command is index 1 here. The value is the
    // component's own, for pan 0 to 1, and not what BuildState makes of it. Find must know the
    // type and index, as its result is dereferenced at once.
    float Get(Type type, uint32_t index = 0) { return components.Find(type, 0, index)->current; }
    // The same member is filled again on every call, so a reference kept from an earlier call
    // shows the later state.
    const MechanicalState& GetState() {
        std::vector<MechanicalColorimetry> colorimetry(1, MechanicalColorimetry(parameters.emitters[0]));
        components.BuildState(parameters, colorimetry, false, state);
        return state;
    }

    MechanicalParameters parameters;
    MechanicalComponents components;
    MechanicalState state;
    uint32_t now = 0;
};

constexpr MechanicalCommand Pan{.type = Type::Pan, .code = Motion::Positioned};
constexpr MechanicalCommand Slot{.type = Type::Slot, .code = Motion::Positioned};

TEST_F(MechanicalComponentsTest, AxesTravelAtTheirSpeed) {
    EXPECT_EQ(GetState().axes[0], MechanicalState::Axis()) << "home is the middle";
    EXPECT_FALSE(Advance(17));
    Apply(Pan, 1);
    // Pan starts at 0.5 and covers 0.5 a second, so 500 ms bring it to 0.75. The state runs from
    // -1 to 1 and shows this as 2 * 0.75 - 1 = 0.5.
    Advance(500);
    EXPECT_FLOAT_EQ(GetState().axes[0].pan, 0.5f) << "the whole range takes two seconds";
    Advance(500);
    EXPECT_FLOAT_EQ(GetState().axes[0].pan, 1);
    EXPECT_FALSE(Advance(17));

    Apply({.type = Type::AxisFade, .code = Motion::Positioned}, 4);
    Apply(Pan, 0);
    // The fade of 4 seconds sets the pace: after one second a quarter of the way from 1 to 0 is
    // done. At its own speed the axis would already be at 0.5.
    Advance(1000);
    EXPECT_FLOAT_EQ(Get(Type::Pan), 0.75f);
    Advance(-1);
    EXPECT_EQ(Get(Type::Pan), 0) << "the first frame jumps";

    // With the fade back at 0 it no longer sets the pace, so the speed of -1 is what holds the
    // axis.
    Apply({.type = Type::AxisFade, .code = Motion::Positioned}, 0);
    Apply({.type = Type::PanSpeed, .code = Motion::Positioned}, -1);
    Apply(Pan, 1);
    EXPECT_FALSE(Advance(1000)) << "told to stand still";
}

TEST_F(MechanicalComponentsTest, WheelsTakeTheShorterWay) {
    Apply(Slot, 8); // frames are counted from 1
    Advance(-1);
    EXPECT_EQ(GetState().wheels[0].position, 7);
    // From 7 to 1 it is two frames forward across the end, or six back. Half a second leads to
    // 7.5, and the two seconds after that would lead to 9.5 if the wheel did not stop at 9, which
    // is 1 again.
    Apply(Slot, 2);
    Advance(500);
    EXPECT_FLOAT_EQ(GetState().wheels[0].position, 7.5f);
    for (int i = 0; i < 4; ++i) Advance(500);
    EXPECT_FLOAT_EQ(GetState().wheels[0].position, 1);
    // Frame 0 lies one before the first and wraps to the last, position 7.
    Apply(Slot, 0);
    Advance(-1);
    EXPECT_EQ(GetState().wheels[0].position, 7);

    Apply(Slot, 1);
    Advance(1500);
    EXPECT_EQ(GetState().wheels[0].position, 0) << "not beyond it in a long frame";
    Apply(Slot, 8);
    Advance(-1);

    EXPECT_EQ(Apply({.type = Type::SlotMode, .code = Motion::Continuous}, 0), CommandResult::ModeChanged);
    // Speed 0 is the slowest, not a stop; that is -1 below. In 30 seconds the wheel makes 30 / 80
    // * 8 = 3 frames, and 7 + 3 = 10 wraps to 2.
    Apply({.type = Type::SlotSpeed, .code = Motion::Continuous}, 0);
    for (int i = 0; i < 30; ++i) Advance(1000);
    EXPECT_NEAR(GetState().wheels[0].position, 2, 1e-4f) << "30 seconds of 80 for 8 frames, on from 7";
    Apply({.type = Type::SlotSpeed, .code = Motion::Continuous}, -1);
    EXPECT_FALSE(Advance(1000));
}

// A turning speed must not stick. If the slowest one still counted after the change back to
// Positioned, two frames would take 20 seconds instead of 2, and the wheel would miss its target
// below.
TEST_F(MechanicalComponentsTest, GoingRoundSlowlyLeavesTheWayToAPositionFast) {
    const struct {
        Type mode, speed, target;
        float value;
    } cases[] = {{Type::SlotMode, Type::SlotSpeed, Type::Slot, 3},
                 {Type::WheelRotationMode, Type::WheelRotationSpeed, Type::WheelRotation, 90},
                 {Type::PanMode, Type::PanSpeed, Type::Pan, 1},
                 {Type::TiltMode, Type::TiltSpeed, Type::Tilt, 1}};
    parameters.wheels[0].fastestRotation = 4;
    parameters.wheels[0].slowestRotation = 100;
    Start();
    for (const auto& [mode, speed, target, value] : cases) {
        Apply({.type = mode, .code = Motion::Continuous}, 0);
        Apply({.type = speed, .code = Motion::Continuous}, 0);
        Advance(100);
        EXPECT_EQ(Apply({.type = mode, .code = Motion::Positioned}, 0), CommandResult::ModeChanged);
        Apply({.type = target, .code = Motion::Positioned}, value);
        // Each needs at most two seconds at its own speed.
        for (int i = 0; i < 3; ++i) Advance(1000);
        // The slot component counts from 0, so frame 3 ends at 2, while the others end at the
        // value of the command.
        EXPECT_FLOAT_EQ(Get(target), target == Type::Slot ? value - 1 : value) << int(target);
    }
}

TEST_F(MechanicalComponentsTest, HeldValuesIgnoreTheConsole) {
    for (Type type : {Type::Zoom, Type::CellLevel, Type::Intensity, Type::MasterIntensity}) {
        MechanicalCommand held{.type = type, .hold = true};
        MechanicalCommand ordinary{.type = type};
        Apply(held, 0.5f);
        Apply(ordinary, 1);
        Advance(-1);
        EXPECT_EQ(Get(type), 0.5f) << int(type);
        Apply(held, 0.7f);
        // The fixture's Apply fills in the address only in its own copy of the command. Release is
        // called directly, so the address has to be set here.
        held.first = held.last = 1;
        components.Release(held, parameters);
        Advance(-1);
        EXPECT_EQ(Get(type), 0.7f) << "what was held stays until the next command";
        Apply(ordinary, 1);
        Advance(-1);
        EXPECT_EQ(Get(type), 1) << int(type);
    }

    // A held colour shows although the device is in another colour mode, and gives the mode back.
    MechanicalCommand red{.type = Type::Red, .code = ColorMode::Emitters, .first = 1, .last = 1, .hold = true};
    Apply({.type = Type::SelectColorMode, .code = ColorMode::Hsl}, 0);
    Apply(red, 1);
    // The result is Applied and not ModeChanged because the held red keeps its mode, and so a hue
    // finds nothing to act on. After the release the same command does change the mode.
    EXPECT_EQ(Apply({.type = Type::SelectColorMode, .code = ColorMode::Hsl}, 0), CommandResult::Applied);
    EXPECT_EQ(Apply({.type = Type::Hue, .code = ColorMode::Hsl}, 1), CommandResult::Nothing);
    components.Release(red, parameters);
    EXPECT_EQ(Apply({.type = Type::SelectColorMode, .code = ColorMode::Hsl}, 0), CommandResult::ModeChanged);
}

TEST_F(MechanicalComponentsTest, AddressesWhatItNames) {
    // There are two cells and one axis. The range 2 to 9 is cut down to cell 2, while 3 to 9 lies
    // beyond the cells, 2 to 1 is empty and layer 2 has no axis.
    EXPECT_EQ(Apply({.type = Type::CellLevel, .first = 2, .last = 9}, 0), CommandResult::Applied);
    EXPECT_EQ(Apply({.type = Type::CellLevel, .first = 3, .last = 9}, 0.5f), CommandResult::Nothing);
    EXPECT_EQ(Apply({.type = Type::CellLevel, .first = 2, .last = 1}, 0.5f), CommandResult::Nothing);
    EXPECT_EQ(Apply({.type = Type::Pan, .code = Motion::Positioned, .layer = 2}, 1), CommandResult::Nothing);
    Advance(-1);
    // Cell 1 still has its 1 and cell 2 its 0, so the commands that returned Nothing wrote nothing
    // either.
    EXPECT_EQ(Get(Type::CellLevel, 0), 1);
    EXPECT_EQ(Get(Type::CellLevel, 1), 0);
}

TEST_F(MechanicalComponentsTest, StrobesForTheirShareOfTime) {
    // Equal limits fix the flash at 60 ms, which makes the lit share the rate times 0.06: 0.6 at
    // 10 Hz, 0.3 at 5 Hz.
    parameters.minFlashLength = parameters.maxFlashLength = 0.06f;
    Start();
    Core::Types::Random random(7);
    struct {
        uint32_t code;
        float rate;
        double lit;
    } cases[] = {{Shutter::Strobe, 10, 0.6}, {Shutter::Strobe, 5, 0.3}, {Shutter::Strobe, 11, 0.6667}};
    for (const auto& [code, rate, lit] : cases) {
        Apply({.type = Type::Shutter, .code = code}, 0);
        // Turns the scale of the command round, which runs from 1 Hz at 0 to 11 Hz at 1: 5 Hz is
        // sent as 0.4.
        Apply({.type = Type::StrobeRate}, (rate - 1) / 10);
        uint32_t open = 0;
        constexpr uint32_t Ticks = 20000;
        for (uint32_t i = 0; i < Ticks; ++i) {
            // Steps between 1 and 40 ms keep the samples from meeting the same phase of the strobe
            // again and again. The seed is fixed, so each run draws the same steps.
            EXPECT_TRUE(Advance(int32_t(1 + random.Next() % 40))) << "strobes are drawn in every frame";
            open += Get(Type::Shutter) == 0;
        }
        EXPECT_NEAR(double(open) / Ticks, lit, 0.02) << rate;
        EXPECT_EQ(GetState().cells[0].strobe, rate);
    }
    Apply({.type = Type::Shutter, .code = Shutter::Closed}, 0);
    Advance(17);
    EXPECT_EQ(GetState().cells[0].strobe, MechanicalState::StrobeClosed);
    EXPECT_EQ(GetState().cells[0].closure, 1);
    Apply({.type = Type::Shutter, .code = Shutter::Open}, 0);
    Advance(17);
    EXPECT_EQ(GetState().cells[0].strobe, MechanicalState::StrobeOpen);
    EXPECT_EQ(GetState().cells[0].closure, 0);
}

TEST_F(MechanicalComponentsTest, FramesShowTheAverageOfAStrobe) {
    ShutterComponent shutter;
    shutter.strobe = ShutterComponent::Strobe::Regular;
    struct {
        float rate;
        uint32_t now;
        float closure;
    } cases[] = {{10, 1040, 0}, {10, 1099, 39 / 41.0f}, {10, 1020, 0.5f}, {-2, 1000, 1}, {-1, 1000, 0}};
    // At 10 Hz a cycle lasts 100 ms, and the three times catch a frame of 40 ms wholly lit, almost
    // wholly dark and half lit. Negative rates stand for a steady shutter: closed for -2, open for
    // -1.
    for (const auto& [rate, time, closure] : cases) {
        shutter.rate = rate;
        shutter.lastFrameTime = time;
        EXPECT_FLOAT_EQ(shutter.GetAverageClosure(40), closure) << rate << " Hz at " << time;
    }
}

TEST_F(MechanicalComponentsTest, AbsurdDefinitionsStayHarmless) {
    constexpr float Infinity = std::numeric_limits<float>::infinity();
    // These values end up as durations, rates and divisors, where zero, infinity or NaN could
    // spoil a position for good: a NaN stays one through any later addition. Only finite results
    // are asked for, not particular ones.
    for (float extreme : {0.0f, 1e-30f, 1e30f, -5.0f, Infinity, std::nanf("")}) {
        parameters.minStrobeRate = parameters.maxStrobeRate = extreme;
        parameters.minFlashLength = parameters.maxFlashLength = extreme;
        parameters.wheels[0] = {.slots = 0, .fastestRevolution = extreme, .slowestRevolution = extreme};
        parameters.axes[0].pan.modulus = extreme;
        Start();
        for (uint32_t code = Shutter::Strobe; code < Shutter::Strobe + 7; ++code) {
            Apply({.type = Type::Shutter, .code = code}, 0);
            Apply({.type = Type::StrobeRate}, 1);
            Apply({.type = Type::FlashLength}, 1);
            for (Type type : {Type::SlotMode, Type::PanMode}) Apply({.type = type, .code = Motion::Continuous}, 0);
            Apply({.type = Type::SlotSpeed, .code = Motion::Continuous}, 1);
            Apply(Slot, 3);
            for (int i = 0; i < 50; ++i) Advance(17);
            const MechanicalState& shown = GetState();
            EXPECT_TRUE(std::isfinite(shown.cells[0].closure)) << extreme;
            EXPECT_TRUE(std::isfinite(shown.wheels[0].position)) << extreme;
            EXPECT_TRUE(std::isfinite(shown.axes[0].pan)) << extreme;
        }
    }
}

TEST(MechanicalComponentTest, AcceleratesAndBrakesInTime) {
    for (int32_t step : {1, 17, 333, 5000}) {
        MechanicalComponent component;
        component.acceleration = 1;
        component.target = 1;
        // The travel time is so short that acceleration alone limits the movement.
        component.travelTime = 0.01f;
        int32_t time = 0;
        // Time counts only steps after which Advance reports movement, hence the tolerance of one
        // step below. The limit of 10000 ends the loop if the target is never reached.
        for (; component.Advance(step) && time < 10000; time += step) EXPECT_LE(component.current, 1.0001f);
        // Half the way speeding up, half of it braking: 2 * sqrt(1) seconds.
        EXPECT_NEAR(time, 2000, step + 20) << step;
        EXPECT_EQ(component.current, 1);
    }
}

TEST(MechanicalStateTest, AccessoriesAddToTheLamp) {
    MechanicalState lamp{.cells = {{.closure = 0.5f, .strobe = MechanicalState::StrobeClosed}},
                         .frost = 0.7f,
                         .keystoneX = 0.25f,
                         .axes = {{.tilt = 0.5f}}};
    MechanicalState accessory{.cells = {{.closure = 0.5f}}, .frost = 0.7f, .axes = {{.pan = -1}, {.pan = 0}}};
    // Light has to pass both shutters: 1 - 0.5 * 0.5 = 0.75. Frost adds up to 1.4 and is cut to 1.
    // The lamp keeps its one axis, with pan from the accessory and tilt of its own; the
    // accessory's second axis adds none.
    lamp.Merge(accessory);
    EXPECT_EQ(lamp.cells[0].closure, 0.75f);
    EXPECT_EQ(lamp.cells[0].strobe, MechanicalState::StrobeClosed);
    EXPECT_EQ(lamp.frost, 1);
    EXPECT_EQ(lamp.keystoneX, 0.25f);
    EXPECT_EQ(lamp.axes, (std::vector<MechanicalState::Axis>{{.pan = -1, .tilt = 0.5f}}));
}

} // namespace
} // namespace Model::RealTime
