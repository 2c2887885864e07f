/*
 * Measures what a colour costs on a head with red, green, blue and white emitters. One measure
 * turns the head while its colour stays the same, once with the colour given as RGB and once given
 * for the emitters. The other changes the RGB colour in every frame and is timed without a
 * yardstick. Both drive a Head, whose Set applies a command and whose Show advances the components
 * and builds the state.
 */
#include "Benchmarks/Measure.h"
#include "Model/RealTime/MechanicalColorimetry.h"

using namespace Model::RealTime;

namespace {

using Type = MechanicalCommand::Type;
using Emitter = MechanicalParameters::Emitter;

/// A head with red, green, blue and white emitters, which is told its colours in one of the ways there are.
class Head {
  public:
    // The parameters have to be complete before the colorimetry is made from their emitter and the
    // components are configured and reset with them.
    explicit Head(uint32_t colorMode)
        : mode_(colorMode) {
        parameters_.cells = {{.colorMode = {colorMode, colorMode}}};
        parameters_.emitters = {{.present = Emitter::White | Emitter::Red | Emitter::Green | Emitter::Blue}};
        parameters_.axes.resize(1);
        colorimetry_.emplace_back(parameters_.emitters[0]);
        components_.Configure(parameters_);
        components_.Reset(parameters_);
    }

    void Set(Type type, uint32_t code, float value) {
        components_.Apply({.type = type, .code = code, .first = 1, .last = 1}, value, parameters_, 0);
    }
    // RGB mode uses other command types than the emitters do. Blue is fixed at 0.3, so red alone
    // decides whether the colour is new.
    void SetColor(float red) {
        Set(mode_ == ColorMode::Rgb ? Type::ControlRed : Type::Red, mode_, red);
        Set(mode_ == ColorMode::Rgb ? Type::ControlBlue : Type::Blue, mode_, 0.3f);
    }
    void Show() {
        components_.Advance(0, -1);
        components_.BuildState(parameters_, colorimetry_, false, state_);
        benchmark::DoNotOptimize(state_);
    }

  private:
    uint32_t mode_;
    MechanicalParameters parameters_;
    std::vector<MechanicalColorimetry> colorimetry_;
    MechanicalComponents components_;
    MechanicalState state_;
};

void Turn(benchmark::State& state, uint32_t colorMode) {
    Head head(colorMode);
    head.SetColor(0.8f);
    uint32_t frame = 0;
    for (auto _ : state) {
        // Only pan changes within the loop; the colour was set once before it.
        head.Set(Type::Pan, Motion::Positioned, float(++frame % 256) / 255);
        head.Show();
    }
}

const Measure turn = Measure::AtMost(
    "turning with a solved colour", 1.5, [](benchmark::State& state) { Turn(state, ColorMode::Rgb); },
    [](benchmark::State& state) { Turn(state, ColorMode::Emitters); });

const Measure solve = Measure::Time("solving a new colour", [](benchmark::State& state) {
    Head head(ColorMode::Rgb);
    uint32_t frame = 0;
    for (auto _ : state) {
        // Red differs from the frame before, so the previous colour never fits again; the values
        // repeat after 256 frames.
        head.SetColor(float(++frame % 256) / 255);
        head.Show();
    }
});

} // namespace
