#pragma once

#include "Core/Types/Composite.h"

namespace Model::Wizards {

/// The joints of an actor, in parts of its height, and how a pose moves what hangs on them. Each matrix takes a limb
/// from where it hangs straight down.
class ActorSkeleton {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum Side { Right, Left };

    /// Numbers that aren't poses leave the limbs hanging.
    ActorSkeleton(int32_t armsPose, int32_t legsPose);

    static Vector3f GetShoulder(Side side) { return Place(side, {-0.11f, 0.82f, 0}); }
    static Vector3f GetElbow(Side side) { return Place(side, {-0.144f, 0.64f, 0}); }
    static Vector3f GetWrist(Side side) { return Place(side, {-0.144f, 0.46f, 0}); }
    static Vector3f GetHip(Side side) { return Place(side, {-0.053f, 0.476f, 0}); }
    static Vector3f GetKnee(Side side) { return Place(side, {-0.059f, 0.258f, 0}); }
    static Vector3f GetAnkle(Side side) { return Place(side, {-0.059f, 0.068f, 0}); }

    Matrix4f upperArms[2], forearms[2], thighs[2], shins[2];
    Matrix4f hands[2], feet[2]; ///< from their own origins

  private:
    static Vector3f Place(Side side, Vector3f right) {
        if (side == Left) right.x = -right.x;
        return right;
    }
};

using Side = ActorSkeleton::Side;

} // namespace Model::Wizards
