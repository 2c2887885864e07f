/*
 * Runs an antialiasing program over a stepped edge and compares the result with the true edge's
 * coverage. Pixels more than two rows away must keep their value; nearer ones, except beside the
 * picture's sides, must lose over half their total error.
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <cmath>

namespace UI::Gx {

using Fxaa = ShaderRunner;

TEST_F(Fxaa, BringsStaircasesCloserToTheTrueEdge) {
    // A white area below an edge that falls by one row every 11 columns; brightness is in the fourth channel.
    constexpr int Size = 64;
    auto getEdge = [](int x) { return 20.25 + (x + 0.5) / 11; };
    Pixels stairs;
    for (int i = 0; i < Size * Size; ++i) {
        float value = i / Size + 0.5 > getEdge(i % Size) ? 0.9f : 0.1f;
        stairs.push_back({value, value, value, value});
    }
    Pixels smooth = Run("FxaaFS", {MakeTexture(Size, Size, stairs)}, 1.0f, Size, Size);
    double before = 0, after = 0;
    for (int i = 0; i < Size * Size; ++i) {
        int x = i % Size, y = i / Size;
        // In column 0 the edge lies at 20.295, so 0.705 of row 20 is white: 0.1 + 0.8 * 0.705 =
        // 0.664.
        double truth = 0.1 + 0.8 * std::clamp(y + 1 - getEdge(x), 0.0, 1.0);
        double encoded = std::pow(smooth[i].x, 1 / 2.2);
        if (std::abs(y + 0.5 - getEdge(x)) > 2) {
            EXPECT_NEAR(encoded, truth, 0.5 / 255 + 0.001) << x << ", " << y;
        } else if (x > 8 && x < Size - 8) {
            before += std::abs(stairs[i].x - truth);
            after += std::abs(encoded - truth);
        }
    }
    EXPECT_LT(after, before / 2);
}

} // namespace UI::Gx
