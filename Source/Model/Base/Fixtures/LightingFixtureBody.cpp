/*
 * Generates the simple housing shapes of fixture parts, finds where light enters and leaves them,
 * and copies and stores them. Build first cleans the sizes, then creates shared geometry through
 * AddShape unless the body has its own model, and finally sets the aperture and base points. Those
 * points follow the shapes that AddShape draws, so a change to a kind has to be made in both
 * places. They aren't stored, so Build must run after a body is read.
 */
#include "Model/Base/Fixtures/LightingFixtureBody.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// These kinds hang down from their position instead of being centred on it, and Build leaves both
// their points there.
bool IsStand(uint32_t kind) {
    using enum LightingFixtureBody::Kinds;
    return kind == Base || kind == Yoke || kind == BoxBelow || kind == TubeBelow || kind == Frame;
}

/// A ring along the axis of a housing.
struct Ring {
    float y, diameter;
};

} // namespace

void LightingFixtureBody::Build(const Vector3f& position, int32_t powerConnectorLocation) {
    for (float* size : {&Width, &Height, &Length, &ApertureWidth}) {
        // A size that isn't finite is replaced in the field itself, so the key, the shape and the
        // points work from the same value.
        if (!std::isfinite(*size)) *size = 0;
    }
    if (!hasCustomGeometry) {
        // Bodies with equal keys share one geometry. Whatever AddShape depends on must go into the
        // key, or a body could get the shape of another.
        GeometryKey key(199755669);
        for (float coordinate : {position.x, position.y, position.z}) key.Add(coordinate);
        key.Add(Kind).AddBytes(&Color, sizeof Color);
        key.Add(Width).Add(Height).Add(Length).Add(ApertureWidth).Add(powerConnectorLocation);
        ShareGeometry(*this, key, [&](BodyModelBuilder& builder) {
            builder.SetTransformation(Matrix4f::Translation(position));
            AddShape(builder, powerConnectorLocation);
        });
    }

    aperturePoint_ = basePoint_ = position;
    switch (Kind) {
    case Spot:
    case RoundHead:
        aperturePoint_.y -= Length / 2;
        break;
    case BoxedTube:
        aperturePoint_.y -= Length - Width;
        break;
    case LensTube:
        aperturePoint_.y -= 0.75f * Length;
        break;
    case LongHead:
    case Can:
        // Matches the front end of the tube in AddShape, which lies at half of 4/3 of the length.
        aperturePoint_.y -= 2 * Length / 3;
        break;
    case Scanner:
        // The middle of the opening that AddShape leaves in the lower half, between the main box
        // and the front plate.
        aperturePoint_ += Vector3f{0, -0.75f * Height, -Length / 2};
        break;
    default:
        if (IsStand(Kind)) break;
        aperturePoint_.y -= Length / 2;
        basePoint_.y += Length / 2;
    }
}

void LightingFixtureBody::AddShape(BodyModelBuilder& builder, int32_t powerConnectorLocation) const {
    const float W = Width, H = Height, L = Length, A = ApertureWidth;
    auto box = [&](const Vector3f& centre, const Vector3f& size) {
        BodyModelBuilder::TransformationScope scope(builder,
                                                    Matrix4f::Translation(centre) * builder.GetTransformation());
        // Differences such as L - W turn negative when a body is shorter than it is wide, so sizes
        // stop at zero.
        builder.AddBox({std::max(size.x, 0.0f), std::max(size.y, 0.0f), std::max(size.z, 0.0f)});
    };
    // Along the rings, with both ends closed. Wide in x, flattened in z.
    auto tube = [&](std::initializer_list<Ring> rings, float ovality, float z = 0) {
        // Joins each ring to the next and caps only the two outer ends. Three rings make two
        // segments, the first with a start cap and the second with an end cap.
        for (const Ring *from = rings.begin(), *to = from + 1; to != rings.end(); from = to++) {
            builder.AddShapeBetweenPoints({.start = {0, from->y, z},
                                           .end = {0, to->y, z},
                                           .startDiameter = from->diameter,
                                           .endDiameter = to->diameter,
                                           .ovality = ovality,
                                           .startCap = from == rings.begin(),
                                           .endCap = to + 1 == rings.end(),
                                           .closeCut = true});
        }
    };
    // Equal width and height give 0, a round section; a height of half the width gives 0.5.
    const float flat = W != 0 ? 1 - H / W : 0;
    const float neck = std::min(W, 1.4f * A); // of round heads

    switch (Kind) {
    case Tube:
        tube({{-L / 2, W}, {L / 2, W}}, flat);
        break;
    case Spot: {
        // The back tapers over a length equal to its end diameter: with W and H both 0.3 the cone
        // is 0.12 long and ends 0.12 wide.
        const float cone = 0.4f * (W + H) / 2;
        tube({{L / 2, cone}, {L / 2 - cone, W}, {-L / 2, W}}, flat);
        break;
    }
    case BoxedTube:
        // The tube takes L - W below the position and the box W above it, which adds up to L.
        tube({{-(L - W), W}, {0, W}}, 0);
        box({0, W / 2, (H - W) / 2}, {W, W, H});
        break;
    case LensTube:
        tube({{L / 4, W}, {-L / 4, W}, {-L / 2, A + 0.02f}, {-0.75f * L, A + 0.02f}}, flat);
        break;
    case RoundHead: {
        const float shoulder = W - 0.4f * (W - neck);
        tube({{-L / 2, neck}, {-0.3f * L, shoulder}, {0, W}, {0.3f * L, shoulder}, {L / 2, neck}}, flat);
        break;
    }
    case LongHead:
    case Can: {
        const bool isCan = Kind == Can;
        // Only a quarter of the whole lies behind the middle, against half in front. For L = 0.6
        // the whole is 0.8 and the tube runs from -0.4 to 0.2, so its real length is L again.
        const float whole = 4 * L / 3, front = isCan ? 0.85f * W : neck;
        const float shoulder = W - (isCan ? 0.2f : 0.4f) * (W - front);
        tube({{-whole / 2, front},
              {-0.3f * whole, shoulder},
              {0, W},
              {0.7f * whole / 4, (isCan ? 0.8f : 0.73f) * W},
              {whole / 4, (isCan ? 0.55f : 0.4f) * W}},
             flat);
        break;
    }
    case Base: {
        box({0, -L / 2, 0}, {W, L, H});
        box({0, -L / 2, H / 2 + 0.005f}, {W / 2, L / 2, 0.01f});
        const Vector3f studs[][2] = {{{-0.375f * W, 0, -H / 2}, {0, 0, -1}},
                                     {{W / 2, 0, -0.375f * H}, {1, 0, 0}},
                                     {{0.375f * W, 0, H / 2}, {0, 0, 1}},
                                     {{-W / 2, 0, 0.375f * H}, {-1, 0, 0}}};
        // Locations 1 to 4 choose a side; any other value draws no connector.
        if (powerConnectorLocation < 1 || powerConnectorLocation > 4) break;
        const auto& [at, direction] = studs[powerConnectorLocation - 1];
        const Vector3f start = at + Vector3f{0, -L / 2, 0};
        builder.AddShapeBetweenPoints(
            {.start = start, .end = start + direction * 0.01f, .startDiameter = 0.04f, .endDiameter = 0.04f});
        break;
    }
    case Yoke:
        // ApertureWidth is the clear space between the arms here. With W = 0.1 and A = 0.4 the bar
        // is 0.6 wide and the arms are centred at 0.25 on either side, which leaves 0.4 free.
        box({0, -W / 2, 0}, {2 * W + A, W, H});
        for (float side : {-1, 1}) box({side * (A + W) / 2, -L / 2, 0}, {W, L, H});
        break;
    case BoxBelow:
        box({0, -L / 2, std::max((H - W) / 2, 0.0f)}, {W, L, H});
        break;
    case TubeBelow:
        tube({{-L, W}, {0, W}}, flat, (H - W) / 2);
        break;
    case Frame:
        box({0, -0.002f, 0}, {W, 0.004f, H});
        // The back panel fills the height between the two plates, each 0.004 thick, and the rear
        // quarter of the depth.
        box({0, -L / 2, -3 * H / 8}, {W, L - 0.008f, H / 4});
        box({0, -(L - 0.002f), 0}, {W, 0.004f, H});
        break;
    case Scanner:
        box({0, -H / 2, 0}, {W, H, L - W});
        box({0, -H / 4, -L / 2}, {W, H / 2, W});
        box({0, -H / 2, -((L - W) / 2 + W + 0.002f)}, {W, H, 0.004f});
        break;
    default:
        box({}, {W, L, H});
    }
}

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixtureBody>(target);
    // The model moves to the store of the target project, so the copy doesn't depend on the store
    // of the source.
    copy->StoredModel.Load(StoredBodyModel::TransferTo(StoredModel, copy->GetStore()));
    copy->Scale.Load(Scale);
    copy->Kind = Kind;
    copy->Color = Color;
    copy->Width = Width;
    copy->Height = Height;
    copy->Length = Length;
    copy->ApertureWidth = ApertureWidth;
    copy->hasCustomGeometry = hasCustomGeometry;
    // The points are copied because Build doesn't run here.
    copy->aperturePoint_ = aperturePoint_;
    copy->basePoint_ = basePoint_;
    return copy;
}

void LightingFixtureBody::StreamFields(StreamArchive& archive) {
    // Reading and writing share this sequence, so it is the stored format: moving a field would
    // make existing data unreadable.
    archive(Kind);
    archive(Color);
    archive(Width);
    archive(Height);
    archive(Length);
    archive(ApertureWidth);
    archive(hasCustomGeometry);
    if (!hasCustomGeometry) return;
    if (archive.IsReading()) {
        StoredModel.Load(StoredBodyModel::ReadFromStream(archive.GetReadingContext(), archive.GetReader(), GetStore()));
        // If no model could be loaded, the flag is dropped and Build generates the shape from the
        // kind and sizes.
        hasCustomGeometry = GetModel() != nullptr;
    } else {
        StoredModel.Get()->WriteToStream(archive.GetWritingContext(), archive.GetWriter());
    }
}

void LightingFixtureBody::TreeFields(TreeArchive& archive) {
    // This key holds the kind; the geometry itself goes under the BodyGeometry keys below.
    archive(u"BodyModel"_s, Kind);
    archive(u"BodyColor"_s, Color);
    archive(u"BodyWidth"_s, Width);
    archive(u"BodyHeight"_s, Height);
    archive(u"BodyLength"_s, Length);
    archive(u"BodyApertureWidth"_s, ApertureWidth);
    const Core::Types::String modelKey = u"BodyGeometry"_s, hashKey = u"BodyGeometryHash"_s;
    if (archive.IsReading()) {
        StoredModel.Load(StoredBodyModel::ReadFromTree(archive.GetReadingContext(), archive.GetNode(), GetStore(),
                                                       modelKey, hashKey));
        // No flag is stored in the tree: whether a model was found decides whether the body has
        // its own geometry.
        hasCustomGeometry = GetModel() != nullptr;
    } else if (hasCustomGeometry) {
        StoredModel.Get()->WriteToTree(archive.GetWritingContext(), &archive.GetWritableNode(), modelKey, hashKey);
    }
}

} // namespace Model::Base
