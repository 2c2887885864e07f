/*
 * Models the head, hands and shoes of a figure by joining and cutting simple solids. The functions
 * return a Sculpture, which is a distance function, so nothing is sampled here; MakeFigurePieces
 * adds the box, cell size and triangle count with which the caller later meshes a shape. Pieces of
 * one body part share a coordinate system, so lips, beard, hair, soles and heels fit their
 * neighbours without being moved. Several of them are derived from the shape they sit on or repeat
 * its numbers, so a change to the head or the foot has to be followed through to them.
 */
#include "Figure.h"

namespace {

using Vector3f = Sculpture::Vector3f;
constexpr auto Ellipsoid = Sculpture::Ellipsoid;
constexpr auto Limb = Sculpture::Limb;
constexpr auto Box = Sculpture::Box;
constexpr auto HalfSpace = Sculpture::HalfSpace;

// --- the head ---

Sculpture MakeSkull() {
    // MakeHair repeats the numbers of this first ellipsoid. Change both together, or the hair no
    // longer follows the skull.
    return Ellipsoid({0, 0.131f, -0.018f}, {0.073f, 0.083f, 0.092f})
        .With(Ellipsoid({0, 0.075f, 0.022f}, {0.058f, 0.078f, 0.056f}), 0.03f);
}

Sculpture MakeJaw() {
    // The small ellipsoid is the chin. Its lowest point is 0.015 - 0.018 = -0.003, which puts the
    // origin at the bottom of the chin.
    return Ellipsoid({0, 0.045f, 0.028f}, {0.05f, 0.045f, 0.05f})
        .With(Ellipsoid({0, 0.015f, 0.06f}, {0.024f, 0.018f, 0.02f}), 0.03f);
}

Sculpture MakeHead() {
    // Cheek, brow, socket and ear are modelled at positive x and mirrored when they are joined.
    // The order matters: the sockets are cut after the brows and so hollow them too, while nose
    // and ears come later and stay uncut.
    const Sculpture cheek = Ellipsoid({0.04f, 0.075f, 0.046f}, {0.022f, 0.02f, 0.022f});
    const Sculpture brow = Limb({0.01f, 0.121f, 0.072f}, {0.042f, 0.121f, 0.056f}, 0.009f, 0.008f);
    const Sculpture socket = Ellipsoid({0.031f, 0.105f, 0.083f}, {0.018f, 0.011f, 0.014f});
    // A flat ellipsoid, hollowed by a smaller one whose centre lies 9 mm further out, so that the
    // hollow opens to the side.
    const Sculpture ear = Ellipsoid({0.075f, 0.1f, -0.012f}, {0.009f, 0.031f, 0.019f})
                              .Without(Ellipsoid({0.084f, 0.103f, -0.006f}, {0.006f, 0.02f, 0.01f}), 0.004f);
    const Sculpture nose = Limb({0, 0.113f, 0.076f}, {0, 0.076f, 0.094f}, 0.007f, 0.011f)
                               .With(Ellipsoid({0.011f, 0.072f, 0.087f}, {0.008f, 0.007f, 0.009f}).Mirrored(), 0.006f);
    const Sculpture neck = Limb({0, 0.06f, -0.024f}, {0, -0.03f, -0.02f}, 0.05f, 0.054f);
    return MakeSkull()
        .With(MakeJaw(), 0.03f)
        .With(cheek.Mirrored(), 0.025f)
        .With(neck, 0.025f)
        .With(brow.Mirrored(), 0.012f)
        .Without(socket.Mirrored(), 0.01f)
        .With(nose, 0.012f)
        .With(ear.Mirrored(), 0.006f);
}

/// They lie on the face.
Sculpture MakeLips() {
    // The two ellipsoids overlap between y = 0.041 and 0.0465. Both reach far into the head,
    // because they only choose which part of the grown face becomes lips.
    const Sculpture mouth = Ellipsoid({0, 0.0475f, 0.08f}, {0.022f, 0.0065f, 0.03f})
                                .With(Ellipsoid({0, 0.039f, 0.08f}, {0.018f, 0.0075f, 0.03f}), 0.002f);
    // Growing the head by 2.5 mm before cutting lets the lips follow the face at that height,
    // whatever its form.
    return MakeHead().Grown(0.0025f).Within(mouth, 0.004f);
}

/// A layer of hair behind a line that runs from the forehead down before the ears.
Sculpture MakeHair(float thickness) {
    // The first ellipsoid of MakeSkull, made thicker.
    const Sculpture cap = Ellipsoid({0, 0.131f, -0.018f}, {0.073f, 0.083f, 0.092f}).Grown(thickness);
    // The normal points away from what is kept: down and forwards, so the hair above and behind
    // the plane remains.
    return cap.Within(HalfSpace({0, 0.158f, 0.062f}, {0, -0.75f, 0.9f}), 0.012f);
}

Sculpture MakeShortHair() {
    // Keeps what lies above y = 0.055 + 0.3 z. At the nape, with z = -0.1, the hair reaches down
    // to 0.025; at z = 0.05 it ends at 0.07.
    return MakeHair(0.011f).Within(HalfSpace({0, 0.055f, 0}, {0, -1, 0.3f}), 0.01f);
}

Sculpture MakeLongHair() {
    // The ellipsoid alone would reach down to 0.03 - 0.15 = -0.12. The first cut ends it straight
    // at -0.075, the second keeps it behind the face.
    const Sculpture fall = Ellipsoid({0, 0.03f, -0.05f}, {0.088f, 0.15f, 0.055f})
                               .Within(HalfSpace({0, -0.075f, 0}, {0, -1, 0}), 0.02f)
                               .Within(HalfSpace({0, 0.1f, 0.002f}, {0, 0, 1}), 0.015f);
    return MakeHair(0.014f).With(fall, 0.03f);
}

Sculpture MakeMoustache() {
    // The rod starts 3 mm beside the middle with a radius of 6.5 mm, so the two mirrored halves
    // overlap and leave no gap.
    return Limb({0.003f, 0.058f, 0.087f}, {0.027f, 0.049f, 0.071f}, 0.0065f, 0.003f).Mirrored();
}

Sculpture MakeBeard() {
    // The grown head keeps the beard 8 mm in front of the skin. The cuts leave the part around the
    // jaw, and the last one frees the mouth with a hole 28 mm to each side, wider than the 22 mm
    // of the lips.
    return MakeHead()
        .Grown(0.008f)
        .Within(HalfSpace({0, 0.05f, 0.085f}, {0, 1, 0.45f}), 0.008f) // from the mouth up to the ears
        .Within(HalfSpace({0, 0.0f, 0.03f}, {0, -1, -0.35f}), 0.008f) // along the jaw
        .Within(HalfSpace({0, 0, 0.004f}, {0, 0, -1}), 0.006f)
        .Without(Ellipsoid({0, 0.043f, 0.09f}, {0.028f, 0.013f, 0.03f}), 0.006f);
}

// --- hands: they hang down, the palm towards the thigh and the thumb forwards ---

Sculpture MakeOpenHand() {
    // Palm, wrist, then the thumb in two rods. The second rod starts at the point and with the
    // radius where the first ends, so the thumb has no step. Thumb and fingers bend towards +x,
    // the inner side of a right hand.
    Sculpture hand = Box({0.001f, -0.058f, 0}, {0.014f, 0.045f, 0.041f}, 0.013f)
                         .With(Limb({0, 0.025f, 0}, {0, -0.03f, 0}, 0.024f, 0.022f), 0.02f)
                         .With(Limb({0.004f, -0.035f, 0.03f}, {0.014f, -0.072f, 0.056f}, 0.015f, 0.011f), 0.012f)
                         .With(Limb({0.014f, -0.072f, 0.056f}, {0.018f, -0.101f, 0.063f}, 0.011f, 0.008f), 0.004f);
    // One entry for each finger: its place along z, and its length below y = -0.098. The first
    // one, of 0.066, has its joint at -0.131 and its end at -0.164.
    const float places[] = {0.0315f, 0.0105f, -0.0105f, -0.0305f}, lengths[] = {0.066f, 0.074f, 0.069f, 0.054f};
    for (int i = 0; i < 4; ++i) {
        const float z = places[i], middle = -0.098f - lengths[i] * 0.5f, end = -0.098f - lengths[i];
        // A finger starts at -0.09, inside the palm that reaches down to -0.103, so the joint is
        // closed. The factors 1.08 and 1.12 spread the fingers: z goes from 0.0315 over 0.0340 to
        // 0.0353.
        hand = hand.With(Limb({0, -0.09f, z}, {0.003f, middle, z * 1.08f}, 0.0098f, 0.009f), 0.005f)
                   .With(Limb({0.003f, middle, z * 1.08f}, {0.011f, end, z * 1.12f}, 0.009f, 0.0072f), 0.003f);
    }
    return hand;
}

Sculpture MakeClosedLeftHand() {
    // A left hand, so thumb and fingers curl towards -x, opposite to MakeOpenHand.
    Sculpture hand = Box({0, -0.056f, 0}, {0.017f, 0.043f, 0.041f}, 0.015f)
                         .With(Limb({0, 0.025f, 0}, {0, -0.03f, 0}, 0.024f, 0.022f), 0.02f)
                         .With(Limb({-0.008f, -0.035f, 0.034f}, {-0.032f, -0.068f, 0.036f}, 0.014f, 0.011f), 0.01f)
                         .With(Limb({-0.032f, -0.068f, 0.036f}, {-0.044f, -0.082f, 0.012f}, 0.011f, 0.009f), 0.004f);
    for (float z : {0.031f, 0.0105f, -0.0105f, -0.031f}) {
        // The first rod leads from the knuckles across the palm, the second from there back up.
        // Neighbours are at most 21 mm apart while the first rods are at least 21.6 mm thick, so
        // they close into a fist.
        hand = hand.With(Limb({-0.003f, -0.094f, z}, {-0.032f, -0.1f, z}, 0.0112f, 0.0108f), 0.004f)
                   .With(Limb({-0.032f, -0.1f, z}, {-0.034f, -0.07f, z}, 0.0108f, 0.0095f), 0.003f);
    }
    return hand;
}

// --- shoes of the right foot, whose floor is y = -0.135 ---

constexpr float Floor = -0.135f;

/// The outside of a foot from heel to toe, the sole at this height.
Sculpture MakeFoot(float sole) {
    // The heel reaches below the given height, to sole + 0.035 - 0.05 = sole - 0.015, and the toes
    // to sole - 0.008. MakePlainShoe and MakeSole cut off what is too low.
    return Ellipsoid({0, sole + 0.035f, -0.03f}, {0.036f, 0.05f, 0.048f})
        .With(Limb({0, sole + 0.035f, -0.02f}, {-0.002f, sole + 0.03f, 0.11f}, 0.036f, 0.036f), 0.02f)
        .With(Ellipsoid({-0.004f, sole + 0.026f, 0.115f}, {0.048f, 0.034f, 0.075f}), 0.03f)
        .With(Limb({0, sole + 0.09f, -0.012f}, {0, sole + 0.045f, 0.05f}, 0.036f, 0.034f), 0.03f);
}

/// A layer under the foot.
Sculpture MakeSole(float bottom, float top) {
    // Takes the outline of the foot 3 cm above its sole, makes it a vertical column 4 mm wider,
    // and keeps the slice between bottom and top. The edge thus stands out evenly around the shoe.
    return MakeFoot(Floor + 0.01f)
        .Extruded(Floor + 0.04f)
        .Grown(0.004f)
        .Within(HalfSpace({0, top, 0}, {0, 1, 0}), 0.002f)
        .Within(HalfSpace({0, bottom, 0}, {0, -1, 0}), 0.002f);
}

Sculpture MakePlainShoe() {
    // The upper begins at Floor + 0.014 and the sole ends at Floor + 0.022, so they overlap by 8
    // mm and no slit can open.
    return MakeFoot(Floor + 0.01f)
        .Within(HalfSpace({0, Floor + 0.014f, 0}, {0, -1, 0}))
        .With(MakeSole(Floor + 0.01f, Floor + 0.022f));
}

Sculpture MakePlainHeel() {
    // Fills the 1 cm that MakePlainShoe leaves above the floor, behind z = -0.005. Its top at
    // Floor + 0.013 goes 3 mm into the sole.
    return MakeSole(Floor, Floor + 0.013f).Within(HalfSpace({0, 0, -0.005f}, {0, 0, 1}), 0.003f);
}

/// The end of the trouser leg, which falls over the shoe.
Sculpture MakePlainCuff() {
    // The slanted cut keeps y above Floor + 0.05 - 0.15 z, so the leg hangs lower in front than at
    // the back. It also removes the round end of the rod.
    return Limb({0, 0.0f, 0}, {0, Floor + 0.075f, 0.008f}, 0.054f, 0.058f)
        .Within(HalfSpace({0, Floor + 0.05f, 0}, {0, -1, -0.15f}), 0.004f);
}

/// The foot stands on its ball, the heel 7 cm above it.
Sculpture MakeHighHeelFoot() {
    // The ground under the ball, 4.2 cm lower than the floor of the plain shoe. MakeHighHeelShoe
    // computes the same value, and the two must agree.
    const float ball = Floor - 0.042f;
    return Limb({0, 0.01f, 0}, {0, -0.06f, -0.005f}, 0.046f, 0.037f)
        .With(Ellipsoid({0, -0.078f, -0.022f}, {0.031f, 0.036f, 0.036f}), 0.02f)
        .With(Limb({0, -0.065f, 0.005f}, {-0.002f, ball + 0.032f, 0.09f}, 0.034f, 0.029f), 0.02f)
        .With(Ellipsoid({-0.003f, ball + 0.024f, 0.11f}, {0.04f, 0.024f, 0.055f}), 0.02f)
        .Within(HalfSpace({0, ball + 0.008f, 0}, {0, -1, 0}), 0.002f);
}

Sculpture MakeHighHeelShoe() {
    const float ball = Floor - 0.042f;
    const Sculpture heel = Limb({0, -0.1f, -0.035f}, {0, ball + 0.012f, -0.043f}, 0.024f, 0.0105f);
    // The foot ends at ball + 0.008 and this sole at ball + 0.01, so they overlap by 2 mm. The
    // last cut makes the ellipsoid flat at ball, as it would reach 18 mm below.
    const Sculpture sole = Ellipsoid({-0.003f, ball + 0.012f, 0.11f}, {0.042f, 0.03f, 0.06f})
                               .Within(HalfSpace({0, ball + 0.01f, 0}, {0, 1, 0}));
    return heel.With(sole).Within(HalfSpace({0, ball, 0}, {0, -1, 0}));
}

} // namespace

std::vector<FigurePiece> MakeFigurePieces() {
    // The boxes in which Mesh samples. A box must hold the whole shape with room to spare, or the
    // surface stays open where it leaves the box; enlarge it when a shape grows.
    const Vector3f headLow{-0.12f, -0.12f, -0.14f}, headHigh{0.12f, 0.25f, 0.14f};
    const Vector3f handLow{-0.07f, -0.2f, -0.08f}, handHigh{0.07f, 0.07f, 0.09f};
    const Vector3f shoeLow{-0.09f, -0.2f, -0.12f}, shoeHigh{0.09f, 0.08f, 0.24f};
    // Centred on the sockets of MakeHead but further back. The front of the eye is at z = 0.078
    // and the bottom of the socket at 0.069, so the eyeball shows in the hollow.
    const Sculpture eyes = Ellipsoid({0.031f, 0.105f, 0.0665f}, {0.0135f, 0.0095f, 0.0115f}).Mirrored();
    return {
        {"ActorHeadBase", MakeHead(), headLow, headHigh, 0.004f, 1800},
        {"ActorHeadEyes", eyes, headLow, headHigh, 0.003f, 120},
        {"ActorHeadLips", MakeLips(), headLow, headHigh, 0.002f, 160},
        {"ActorHeadHairShort", MakeShortHair(), headLow, headHigh, 0.005f, 600},
        {"ActorHeadHairLong", MakeLongHair(), headLow, headHigh, 0.005f, 800},
        {"ActorHeadMoustache", MakeMoustache(), headLow, headHigh, 0.002f, 160},
        {"ActorHeadBeard", MakeBeard(), headLow, headHigh, 0.003f, 600},
        {"ActorHandOpenRight", MakeOpenHand(), handLow, handHigh, 0.003f, 700},
        {"ActorHandClosedLeft", MakeClosedLeftHand(), handLow, handHigh, 0.003f, 600},
        {"ActorShoePlainRight", MakePlainShoe(), shoeLow, shoeHigh, 0.003f, 600},
        {"ActorShoePlainRightFoot", MakePlainCuff(), shoeLow, shoeHigh, 0.005f, 160},
        {"ActorShoePlainRightHeel", MakePlainHeel(), shoeLow, shoeHigh, 0.004f, 120},
        {"ActorShoeHighHeelRight", MakeHighHeelShoe(), shoeLow, shoeHigh, 0.003f, 300},
        {"ActorShoeHighHeelRightFoot", MakeHighHeelFoot(), shoeLow, shoeHigh, 0.005f, 500},
    };
}
