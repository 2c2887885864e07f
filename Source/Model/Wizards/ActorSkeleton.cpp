#include "Model/Wizards/ActorSkeleton.h"

namespace Model::Wizards {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// Degrees: away from the body, the upper arm about the vertical, the bend of the elbow, the forearm about its own
/// axis, then the hand about its own axis and sideways.
struct ArmPose {
    float raise, swing, bend, twist, handTwist, handTilt;
};
constexpr ArmPose ArmPoses[][2] = {
    // right, left
    {{5, 0, 5, 0, 0, 0}, {5, 0, 5, 0, 0, 0}},
    {{90, 0, 0, 0, -90, 0}, {90, 0, 0, 0, -90, 0}},
    {{90, 30, 5, 0, 0, 0}, {90, -30, 5, 0, 0, 0}},
    {{70, 30, 50, 110, -10, -30}, {70, 30, 50, 110, -10, -30}},
    {{15, 5, 65, 0, 0, 0}, {30, -40, 40, -30, 0, 10}},
    {{65, 45, 125, 55, 30, 0}, {15, 0, 85, 50, 0, 0}},
    {{35, 20, 80, -10, 30, 20}, {25, -20, 110, 50, -20, 60}},
    {{125, 15, 30, 70, 5, -20}, {110, 10, 30, 70, 10, -18}},
    {{25, 30, 70, 30, 80, -40}, {35, 30, 70, 30, 110, -30}},
};

/// Degrees: the thigh and the shin forwards, the tip of the foot down.
struct LegPose {
    float thigh, shin, foot;
};
constexpr LegPose LegPoses[][2] = {
    {{}, {}},
    {{-85, 5, -45}, {85, 5, -45}},
    {{85, -80, 0}, {85, -85, 0}},
    {{-25, -5, 10}, {30, -25, 20}},
    {{-20, -10, -10}, {55, -45, 20}},
    {{0, 0, 0}, {10, -30, 11}},
};

template<class Pose, size_t Count>
const Pose (&FindPose(const Pose (&poses)[Count][2], int32_t index))[2] {
    static constexpr Pose hanging[2] = {};
    return index >= 0 && size_t(index) < Count ? poses[index] : hanging;
}

Matrix4f About(const Vector3f& point, const Matrix4f& rotation) {
    return Matrix4f::Translation(-point) * rotation * Matrix4f::Translation(point);
}

} // namespace

ActorSkeleton::ActorSkeleton(int32_t armsPose, int32_t legsPose) {
    auto turn = [](const Vector3f& axis, float degrees) { return Matrix4f::RotationAxis(axis, degrees * Degree); };
    const Vector3f x{1, 0, 0}, y{0, 1, 0}, back{0, 0, -1};
    const auto& arms = FindPose(ArmPoses, armsPose);
    const auto& legs = FindPose(LegPoses, legsPose);
    for (Side side : {Right, Left}) {
        // What turns a right limb outwards turns a left one the other way.
        const float outwards = side == Right ? -1 : 1;
        const float handAngle = 45; // between the forearm's own twist and that of the hand
        const ArmPose& arm = arms[side];
        upperArms[side] = About(GetShoulder(side), turn(back, outwards * arm.raise) * turn(y, outwards * arm.swing));
        forearms[side] =
            About(GetElbow(side), turn(x, arm.bend) * turn(y, outwards * (handAngle - arm.twist))) * upperArms[side];
        hands[side] = Matrix4f::Translation(Place(side, {-0.145f, 0.468f, 0.005f})) *
                      About(GetWrist(side), Matrix4f::RotationZ(-outwards * arm.handTilt * Degree) *
                                                Matrix4f::RotationY(outwards * (handAngle - arm.handTwist) * Degree)) *
                      forearms[side];

        const LegPose& leg = legs[side];
        thighs[side] = About(GetHip(side), turn(x, leg.thigh));
        shins[side] = About(GetKnee(side), turn(x, leg.shin)) * thighs[side];
        feet[side] = Matrix4f::Translation(Place(side, {-0.06f, 0.077f, 0})) *
                     About({0, 0.06f, 0}, Matrix4f::RotationX(-leg.foot * Degree)) * shins[side];
    }
}

} // namespace Model::Wizards
