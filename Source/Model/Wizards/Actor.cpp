/*
 * Builds the geometry of a person part by part, and creates new actors with materials for hair,
 * skin and clothes. Build finds out by the part's address what belongs to it and lets a Tailor add
 * that, made anew in each call from the actor's height, shoes and poses. Limbs, torso and neck are
 * tubes; head, hands and feet are ready-made models from the resources. Matrices apply from left
 * to right: a piece's own scaling, then the pose, then the body's lift and size.
 */
#include "Model/Wizards/Actor.h"

#include "Core/Translation.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Wizards/ActorSkeleton.h"

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::operator""_s;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The height for which the built-in pieces were made; joints are in parts of a figure's height.
constexpr float PieceHeight = 1.75f;

/// A tube between two points of a limb, whose ends are left open unless they taper to a joint's inside.
struct Tube {
    // Points and diameters are in parts of the height, before any pose: 0.1 becomes 0.175 at a
    // height of 1.75.
    Vector3f start, end;
    float startDiameter, endDiameter;
    bool startCap = false, endCap = false;
};

constexpr float TorsoOvality = 0.5f, NeckOvality = 0.15f;
constexpr Tube Neck = {{0, 0.841f, 0}, {0, 0.9f, 0}, 0.088f, 0.071f};
// Each tube starts at the height and diameter at which the one before it ends, so the outline has
// no steps. The top one overlaps the neck, which starts at 0.841.
constexpr Tube Torso[] = {
    {{0, 0.45f, 0}, {0, 0.476f, 0}, 0.13f, 0.22f, true}, {{0, 0.476f, 0}, {0, 0.651f, 0}, 0.22f, 0.22f},
    {{0, 0.651f, 0}, {0, 0.826f, 0}, 0.22f, 0.27f},      {{0, 0.826f, 0}, {0, 0.849f, 0}, 0.27f, 0.2f},
    {{0, 0.849f, 0}, {0, 0.86f, 0}, 0.2f, 0.06f},
};

/// Adds what a part consists of, in the actor's own pose and size.
class Tailor {
  public:
    // The lift is given for PieceHeight, so the body takes it as a part of the height and the head
    // as it is. With high heels and a height of 3.5, both rise by 0.084: 0.042 / 1.75 * 3.5 and
    // 0.042 * 2.
    Tailor(BodyModelBuilder& builder, const Actor& actor)
        : builder_(builder)
        , lift_(actor.ShoeType == Actor::HighHeels ? 0.042f : 0)
        , body_(Scale(actor.Height, Matrix4f::Translation(0, lift_ / PieceHeight, 0)))
        , head_(Scale(actor.Height / PieceHeight, Matrix4f::Translation(0, 1.53f + lift_, 0.02f)))
        , skeleton_(actor.ArmsPose, actor.LegsPose) {}

    void AddTube(const Tube& tube, const Matrix4f& segment = {}, float ovality = 0) {
        BodyModelBuilder::TransformationScope scope(builder_, segment * body_);
        builder_.AddShapeBetweenPoints({.start = tube.start,
                                        .end = tube.end,
                                        .startDiameter = tube.startDiameter,
                                        .endDiameter = tube.endDiameter,
                                        .sides = 20,
                                        .ovality = ovality,
                                        .startCap = tube.startCap,
                                        .endCap = tube.endCap});
    }
    void AddHeadPiece(Base::ModelResources::ActorPieces piece) { AddPiece(piece, head_); }
    void AddHand(Side side, bool isClosed) {
        using enum Base::ModelResources::ActorPieces;
        // There is a left fist and a right open hand; the others are their mirror images.
        const bool isMirrored = isClosed != (side == Side::Left);
        // The piece is shrunk to parts of the height and mirrored about its own origin before the
        // pose moves it to the wrist.
        AddPiece(isClosed ? HandClosedLeft : HandOpenRight, ScalePiece(isMirrored) * skeleton_.hands[side] * body_);
    }
    void AddFootPiece(Base::ModelResources::ActorPieces piece, Side side) {
        AddPiece(piece, ScalePiece(side == Side::Left) * skeleton_.feet[side] * body_);
    }

    // Upper arm and forearm each run a little past the elbow and taper there to a capped end,
    // which closes the gap that a bend would open. The forearm's matrix already contains that of
    // the upper arm, so raising the arm takes the forearm along.
    void AddArm(Side side) {
        const Vector3f shoulder = ActorSkeleton::GetShoulder(side), elbow = ActorSkeleton::GetElbow(side);
        const Vector3f wrist = ActorSkeleton::GetWrist(side), cuff = wrist + Vector3f{0, 0.01f, 0};
        const Vector3f down = (elbow - shoulder).Normalized(), up{0, 0.01f, 0};
        const Matrix4f &upper = skeleton_.upperArms[side], &lower = skeleton_.forearms[side];
        AddTube({shoulder - down * 0.01f, shoulder, side == Side::Right ? 0.035f : 0.031f, 0.062f, true}, upper);
        AddTube({shoulder, elbow, 0.062f, 0.048f}, upper);
        AddTube({elbow, elbow + down * 0.01f, 0.048f, 0.03f, false, true}, upper);
        AddTube({elbow + up, elbow, 0.03f, 0.048f, true}, lower);
        AddTube({elbow, cuff, 0.048f, 0.034f}, lower);
        AddTube({cuff, wrist, 0.034f, 0.017f, false, true}, lower);
    }
    // Built like the arm, but the knee tapers in two steps: the thigh narrows from 0.09 to 0.07
    // within 0.015 past the joint, then to 0.03 at 0.02. The shin mirrors this upwards.
    void AddLeg(Side side) {
        const Vector3f hip = ActorSkeleton::GetHip(side), knee = ActorSkeleton::GetKnee(side);
        const Vector3f down = (knee - hip).Normalized(), up{0, 1, 0};
        const Matrix4f &thigh = skeleton_.thighs[side], &shin = skeleton_.shins[side];
        AddTube({hip - down * 0.01f, hip, 0.07f, 0.102f, true}, thigh);
        AddTube({hip, knee, 0.102f, 0.09f}, thigh);
        AddTube({knee, knee + down * 0.015f, 0.09f, 0.07f}, thigh);
        AddTube({knee + down * 0.015f, knee + down * 0.02f, 0.07f, 0.03f, false, true}, thigh);
        AddTube({knee + up * 0.02f, knee + up * 0.015f, 0.03f, 0.07f, true}, shin);
        AddTube({knee + up * 0.015f, knee, 0.07f, 0.09f}, shin);
        AddTube({knee, ActorSkeleton::GetAnkle(side), 0.09f, 0.063f}, shin);
    }

  private:
    static Matrix4f Scale(float scale, const Matrix4f& place) { return place * Matrix4f::Scaling(scale, scale, scale); }
    static Matrix4f ScalePiece(bool isMirrored) {
        constexpr float scale = 1 / PieceHeight;
        return Matrix4f::Scaling(isMirrored ? -scale : scale, scale, scale);
    }
    /// Without the resources, a figure is still a figure.
    void AddPiece(Base::ModelResources::ActorPieces piece, const Matrix4f& transformation) {
        const Base::ModelResources* resources = Base::ModelResources::GetCurrent();
        const Base::BodyModel* model = resources ? resources->actorPieces[size_t(piece)].Get() : nullptr;
        if (!model) return;
        BodyModelBuilder::TransformationScope scope(builder_, transformation);
        builder_.AddModel(*model);
    }

    BodyModelBuilder& builder_;
    // Declared before the matrices because members are initialized in the order of their
    // declaration, and both matrices read it.
    const float lift_;
    const Matrix4f body_, head_;
    const ActorSkeleton skeleton_;
};

} // namespace

// Gives a material to the five parts that have a `missing` colour; eyes and lips have fixed
// colours and are left alone. With a null project, no material is looked up or listed.
std::unique_ptr<Actor> Actor::Create(Base::Project* project) {
    auto actor = std::make_unique<Actor>(project);
    const std::pair<WizardPart*, const char16_t*> clothes[] = {{actor->Hair.Get(), u"Hair"},
                                                               {actor->Skin.Get(), u"Skin"},
                                                               {actor->Shirt.Get(), u"Shirt"},
                                                               {actor->Pants.Get(), u"Pants"},
                                                               {actor->Shoes.Get(), u"Shoes"}};
    for (const auto& [part, name] : clothes) {
        Base::Material material(project);
        material.Name.Load(Core::Translate(u"Object"_s, Core::Types::String::FromLiteral(name)));
        material.BaseColor.Load(part->GetKeys().missing);
        // A crowd shares its materials. Who recolours one of it gives that one materials of its own.
        const Base::Material* shared = nullptr;
        if (project) {
            // Name and colour must both match, so a listed material that was recoloured isn't
            // taken. The search goes on after a match, so the last one counts.
            for (const Base::Material* listed : project->Materials) {
                if (listed->Name.Get() == material.Name &&
                    listed->BaseColor.Get().ToRgba() == material.BaseColor.Get().ToRgba())
                    shared = listed;
            }
            if (!shared) project->FindOrCreateMaterial(material, true); // undo takes it off the list, too
        }
        part->Material.SetMaterial(shared ? shared : &material, false);
    }
    return actor;
}

void Actor::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    using enum Base::ModelResources::ActorPieces;
    constexpr Side sides[] = {Side::Right, Side::Left};
    // A row of ArmPoses in ActorSkeleton.cpp, counted from 0. Whoever reorders that table has to
    // change this number, too. Just the right hand makes a fist.
    constexpr int32_t poseWithFist = 5;
    Tailor tailor(builder, *this);
    if (&part == Hair.Get()) {
        if (HairStyle == ShortHair) tailor.AddHeadPiece(HeadHairShort);
        if (HairStyle == LongHair) tailor.AddHeadPiece(HeadHairLong);
        if (Moustache) tailor.AddHeadPiece(HeadMoustache);
        if (Beard) tailor.AddHeadPiece(HeadBeard);
    } else if (&part == Skin.Get()) {
        tailor.AddTube(Neck, {}, NeckOvality);
        tailor.AddHeadPiece(HeadBase);
        tailor.AddHand(Side::Right, ArmsPose == poseWithFist);
        tailor.AddHand(Side::Left, false);
    } else if (&part == Eyes.Get()) {
        tailor.AddHeadPiece(HeadEyes);
    } else if (&part == Lips.Get()) {
        tailor.AddHeadPiece(HeadLips);
    } else if (&part == Shirt.Get()) {
        for (const Tube& tube : Torso) tailor.AddTube(tube, {}, TorsoOvality);
        for (Side side : sides) tailor.AddArm(side);
    } else if (&part == Pants.Get()) {
        for (Side side : sides) {
            tailor.AddLeg(side);
            // With plain shoes the foot piece belongs to the part of the pants and takes its
            // surface; with high heels it is among the shoes.
            if (ShoeType == PlainShoes) tailor.AddFootPiece(ShoePlainFoot, side);
        }
    } else {
        // Takes whatever part isn't named above, which leaves the shoes. A ShoeType outside the
        // enumeration adds no pieces here.
        for (Side side : sides) {
            if (ShoeType == PlainShoes) {
                tailor.AddFootPiece(ShoePlain, side);
                tailor.AddFootPiece(ShoePlainHeel, side);
            } else if (ShoeType == HighHeels) {
                tailor.AddFootPiece(ShoeHighHeelFoot, side);
                tailor.AddFootPiece(ShoeHighHeel, side);
            }
        }
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
