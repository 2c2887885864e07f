/*
 * Keeps what is derived from the state of one light beam: its cones, matrices, colours and the
 * records for the shaders. CopyState fetches a new state and CompareState clears the flags in
 * valid_ of whatever that state affects. Update then redoes geometry and colour itself, and for
 * shadows, intensity profiles and pictures sets requests, so that others can draw them. GetRecord
 * and its siblings pack up the results, so they should follow Update.
 */
#include "UI/Gx/Lights/LightBeamInstance.h"

#include "Core/Types/ColourScience.h"
#include "UI/Gx/Lights/BeamEffects.h"

#include <numbers>

namespace UI::Gx {

using Core::Types::Degree;
using Core::Types::Pi;
using Core::Types::Ref;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::ApertureFamily;
using Model::Base::FrameDescription;
using Emission = Model::Base::LightBeam::Emission;
using Layout = BeamCategory::Layout;
using Aperture = Model::Base::LightBeam::ApertureConfiguration;

namespace {

// A lens without photometry has no angle at all, and a cone needs one.
constexpr float MinimumAngle = 0.01f, MaximumAngle = 178;

/// Between the wide end of a zoom and the narrow one.
float Interpolate(float wide, float narrow, float zoom) {
    // Zoom 0 gives the wide value and 1 the narrow one: from 40 to 10 degrees, a zoom of 0.5 gives
    // 25.
    return wide - (wide - narrow) * zoom;
}

// Of a cone with this full angle. It equals 2π(1 − cos(angle / 2)), but squaring a sine keeps its
// precision for narrow beams, where the cosine is nearly 1. For 60 degrees, sin 15° squared is
// 0.067 and the result 0.84 steradians.
float GetSolidAngle(float degrees) {
    float sine = std::sin(degrees * Degree / 4);
    return 4 * Pi * sine * sine;
}

/// Room for apertures; few sizes, so that many lamps share a group.
uint32_t GetCapacity(size_t apertures) {
    // Rounds up to 1, 7, 19 or 63, and takes the maximum from 64 on. A lamp with 8 apertures thus
    // has room for 19.
    if (apertures == 1) return 1;
    if (apertures <= 7) return 7;
    if (apertures < 20) return 19;
    return apertures < 64 ? 63 : LightBeamInstance::MaximumApertures;
}

/// Of all that a laser draws, in widths of its picture.
float GetLength(const Communication::Base::LaserImage& image) {
    // A given extent is taken instead of measuring the points, and halved.
    if (image.extent > 0) return image.extent / 2;
    const std::vector<Communication::Base::LaserImage::Point> points = image.GetPoints();
    float length = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        // The figure is closed, so the first point is measured from the last. A step counts if the
        // point it leads to is lit, as it does for the sheets of a laser.
        const auto &from = points[i == 0 ? points.size() - 1 : i - 1], &to = points[i];
        if (to.red || to.green || to.blue) length += std::hypot(to.x - from.x, to.y - from.y);
    }
    return length;
}

// Single means that one picture holds the whole beam, filters included; the other layouts take
// their filters into the colour instead. The order of the tests matters: several apertures decide
// before the kind of emission does.
Layout GetLayout(const Model::Base::LightBeam& beam) {
    ApertureFamily family = Model::Base::GetApertureFamily(beam.ApertureType);
    if (beam.Configurations.size() > 1) return beam.Symmetric ? Layout::Any : Layout::Multi;
    // Projectors, screens and lasers have a picture whatever the shape of their lens.
    if (beam.EmissionKind > Emission::Light) return Layout::Single;
    if (family == ApertureFamily::Rectangle && !beam.Symmetric) return Layout::Multi;
    return family == ApertureFamily::Ring ? Layout::Any : Layout::Single;
}

/// Of an aperture, in units of the whole.
Vector2f GetRelativeSize(const Aperture& aperture, uint32_t type, float extent) {
    // Rings are measured by DimB, their outer size, whereas round apertures go by DimA. Lines take
    // the full height.
    switch (Model::Base::GetApertureFamily(type)) {
    case ApertureFamily::Ring:
        return {aperture.DimB / extent, aperture.DimB / extent};
    case ApertureFamily::Line:
        return {aperture.DimA / extent, 1};
    case ApertureFamily::Rectangle:
        return {aperture.DimA / extent, aperture.DimB / extent};
    default:
        return {aperture.DimA / extent, aperture.DimA / extent};
    }
}

// The result has to be a power of two, since GetRecord passes on its logarithm by counting
// trailing zeros.
uint32_t GetImageResolution(const Model::Base::LightBeam& beam) {
    switch (beam.EmissionKind) {
    case Emission::None:
        return 128;
    case Emission::Projector:
    case Emission::VideoSurface:
        return 512;
    case Emission::Laser:
        return 1024;
    case Emission::Light:
        break;
    }
    if (beam.Configurations.size() == 1 && beam.ApertureType == Model::Base::ApertureTypes::Sharp) return 512;
    uint32_t resolution = 128;
    for (const Aperture& aperture : beam.Configurations) {
        Vector2f size = GetRelativeSize(aperture, beam.ApertureType, beam.MaxExtent);
        float smaller = std::min(size.x, size.y);
        // At 128 texels an aperture of 0.035 of the whole is about 4.5 texels wide, and at 256 so
        // is one of half that. Smaller ones get the next step. 512 is the most that is given here,
        // so the search can end, while 256 must go on in case a finer aperture follows.
        if (smaller < 0.0175f) return 512;
        if (smaller < 0.035f) resolution = 256;
    }
    return resolution;
}

// For row vectors and a view along negative Z, with depth 0 at the near plane and 1 at the far
// one. It needs an angle below 180 degrees and a near distance above zero; at 90 degrees the scale
// is 1.
Matrix4f GetPerspective(float degrees, float near, float far) {
    float scale = 1 / std::tan(degrees * Degree / 2);
    return {{scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, far / (near - far), -1, 0, 0, near * far / (near - far), 0}};
}

/// From clip space to places in a texture.
constexpr Matrix4f ToTexture = {{0.5f, 0, 0, 0, 0, -0.5f, 0, 0, 0, 0, 1, 0, 0.5f, 0.5f, 0, 1}};

} // namespace

LightBeamInstance::LightBeamInstance(Ref<LightBeam> beam, const Model::Base::Object& lamp)
    : beam_(std::move(beam))
    , lamp_(lamp)
    , apertureSize_(std::max(beam_->MaxExtent, 0.01f))
    , apertureColors_(std::min<size_t>(beam_->Configurations.size(), MaximumApertures), Vector3f{1, 1, 1}) {
    // The kind starts as Lenses and becomes Beams in CopyState once the beam is lit and not
    // hidden. The shadow resolution is a first value from the initial state and is taken again
    // with each new one.
    category_ = {.kind = LightBufferDescription::Kind::Lenses,
                 .imageResolution = GetImageResolution(*beam_),
                 .shadowResolution = GetShadowResolution(),
                 .layout = GetLayout(*beam_),
                 .emission = beam_->EmissionKind,
                 .aperturesPerLight = GetCapacity(beam_->Configurations.size()),
                 .hasEffectAxis = beam_->HostAxisIndex != -1};
}

// A surface size of zero means that none is given, and a square of the largest extent stands in.
// The surface lies in X and Z, hence the two components.
Vector2f LightBeamInstance::GetEmitterSize() const {
    const Vector3f& size = beam_->SurfaceSize;
    return size == Vector3f() ? Vector2f{beam_->MaxExtent, beam_->MaxExtent} : Vector2f{size.x, size.z};
}

// The rows are right, up, forward and origin, so Z is where the lens shines. The state's own
// transformation comes last and carries the lens along with the lamp.
Matrix4f LightBeamInstance::GetLensMatrix() const {
    const Vector3f &up = state_.Normal, &forward = state_.Direction, &origin = state_.Position;
    const Vector3f right = Cross(forward, up);
    return Matrix4f{{right.x, right.y, right.z, 0, up.x, up.y, up.z, 0, forward.x, forward.y, forward.z, 0, origin.x,
                     origin.y, origin.z, 1}} *
           state_.Parameters.Transformation;
}

float LightBeamInstance::GetEdgeAngle() const {
    const Parameters& p = state_.Parameters;
    return Interpolate(p.MaxZoomPhotometry.EdgeAngle, p.MinZoomPhotometry.EdgeAngle, p.Zoom);
}

// Wide beams spread a shadow map over more space and so get more texels: 128 up to 55 degrees, 256
// up to 110 and 512 beyond. The widest zoom decides, so zooming doesn't change the resolution.
uint32_t LightBeamInstance::GetShadowResolution() const {
    switch (beam_->EmissionKind) {
    case Emission::Projector:
        return 256;
    case Emission::Laser:
        return 512;
    case Emission::Light:
        break;
    default:
        return 128;
    }
    // A beam that is neither concentric nor from a single aperture stays at the lowest resolution,
    // whatever its angle.
    if (!beam_->Concentric && beam_->Configurations.size() != 1) return 128;
    const Model::Base::BeamPhotometry& wide = state_.Parameters.MaxZoomPhotometry;
    float angle = state_.UsePhotometry ? wide.OuterAngle : wide.EdgeAngle;
    if (angle > 110) return 512;
    return angle > 55 ? 256 : 128;
}

// Returns whether the category has changed, be it through the kind or the shadow resolution.
bool LightBeamInstance::CopyState(bool isHidden) {
    const BeamCategory before = category_;
    if (beam_->GetNewState(previousState_, revision_)) {
        // The new state arrives in previousState_. After the swap state_ is the new one and
        // previousState_ the old, as the comparison needs them.
        std::swap(state_, previousState_);
        CompareState(previousState_);
        category_.shadowResolution = GetShadowResolution();
    }
    if (!isHidden && beam_->EmissionKind != Emission::None && beam_->IsLit(state_.Parameters)) {
        // There is no way back to Lenses here, so a beam that goes dark keeps its kind and doesn't
        // change category with each blackout.
        category_.kind = LightBufferDescription::Kind::Beams;
    }
    return category_ != before;
}

// Requests left from before are dropped. Those for shadows, profiles and pictures come back from
// Update, as soon as it finds the flags cleared and the beam in need of them.
void LightBeamInstance::Invalidate() {
    valid_ = {};
    requests = {.record = true, .apertureColors = true};
}

// Flags are only cleared here, and Update sets them again when the work is done or asked for.
// Changes from several states thus add up if no update lies between them.
void LightBeamInstance::CompareState(const LightBeam::State& old) {
    const Parameters& p = state_.Parameters;
    const Parameters& o = old.Parameters;
    auto differs = [&](auto... members) { return ((p.*members != o.*members) || ...); };
    auto arrayDiffers = [](const auto& a, const auto& b) { return !std::ranges::equal(a, b); };

    // Shadows have no test of their own in this method: Update clears their flag whenever it
    // redoes the geometry.
    if (state_.UsePhotometry != old.UsePhotometry) valid_.geometry = valid_.intensity = valid_.color = false;
    if (state_.ThrowsLight != old.ThrowsLight || state_.Position != old.Position || state_.Direction != old.Direction ||
        state_.Normal != old.Normal) {
        valid_.geometry = false;
    }
    if (state_.VideoPicture != old.VideoPicture || state_.VideoPictureCount != old.VideoPictureCount) {
        valid_.image = false;
    }
    if (state_.LaserPicture != old.LaserPicture || state_.LaserPictureCount != old.LaserPictureCount) {
        valid_.color = valid_.image = false;
    }

    Vector3f color, oldColor;
    bool isUniform = beam_->GetUniformColour(p, &color), wasUniform = beam_->GetUniformColour(o, &oldColor);
    // With one colour for all cells a change reaches just the colour that multiplies the beam.
    // Otherwise the cells are part of the picture too, so both are redone, also when a beam turns
    // from uniform to mixed or back.
    if (isUniform && wasUniform) {
        if (color != oldColor) valid_.color = false;
    } else if (isUniform != wasUniform ||
               !std::equal(p.CellColors.begin(), p.CellColors.begin() + p.UsedCellCount, o.CellColors.begin())) {
        valid_.color = valid_.image = false;
    }
    if (p.EffectPhaseCount != o.EffectPhaseCount ||
        !std::equal(p.EffectPhases.begin(), p.EffectPhases.begin() + p.EffectPhaseCount, o.EffectPhases.begin())) {
        valid_.color = false;
    }

    bool framesDiffer = arrayDiffers(p.SlotFrames, o.SlotFrames) || arrayDiffers(p.WheelFrames, o.WheelFrames) ||
                        arrayDiffers(p.NextWheelFrames, o.NextWheelFrames) ||
                        arrayDiffers(p.WheelFractions, o.WheelFractions);
    if (framesDiffer) {
        // A single aperture's picture holds its filters; all others have them in their colour.
        (category_.layout == Layout::Single ? valid_.image : valid_.color) = false;
        // Of all that filters do, only frost, spread and the extent of a prism enter the cone. A
        // change of gobo that leaves these alone saves new geometry and thereby new shadows.
        if (ComputeFrostAmount(p) != ComputeFrostAmount(o) ||
            ComputeBeamSpreadFactor(p) != ComputeBeamSpreadFactor(o) ||
            FindPrism(p).GetExtent() != FindPrism(o).GetExtent()) {
            valid_.geometry = false;
        }
    }
    auto valuesDiffer = [&](auto... members) { return (arrayDiffers(p.*members, o.*members) || ...); };
    // These shape the picture inside the beam and leave the cone as it is.
    if (valuesDiffer(&Parameters::WheelRotations, &Parameters::WheelScrolls, &Parameters::WheelAngles,
                     &Parameters::BladeInsertions, &Parameters::BladeAngles) ||
        differs(&Parameters::AccessoryValue, &Parameters::SlotFramesAngle, &Parameters::Iris, &Parameters::Segment,
                &Parameters::Scale, &Parameters::Keystone)) {
        valid_.image = false;
    }
    if (differs(&Parameters::MinZoomPhotometry, &Parameters::MaxZoomPhotometry)) {
        valid_.geometry = valid_.intensity = valid_.color = valid_.image = false;
    }
    // Zoom changes the angle, and through it the flux and the solid angle that UpdateColor divides
    // by. The picture fills the cone at any zoom and stays valid.
    if (differs(&Parameters::Zoom)) valid_.geometry = valid_.intensity = valid_.color = false;
    // The strength belongs to the colour flag, as UpdateColor computes it. The intensity flag
    // stands for the profile across the beam, so a fade doesn't cause that to be drawn again.
    if (differs(&Parameters::IntensityScale)) valid_.color = false;
    if (differs(&Parameters::FilamentAngle)) valid_.intensity = false;
    if (differs(&Parameters::Focus, &Parameters::Frost)) valid_.geometry = valid_.image = false;
    if (differs(&Parameters::Transformation, &Parameters::EffectScale, &Parameters::LensShift)) {
        valid_.geometry = false;
    }
}

// The order matters: geometry comes first, as it renews the bounds by which shadow casters are
// looked up and clears the shadow flag.
void LightBeamInstance::Update(bool isHidden, bool recheckShadows, const BodyRenderer& bodies) {
    if (std::exchange(isHidden_, isHidden) != isHidden) requests.record = true;
    isLit_ = beam_->IsLit(state_.Parameters);
    // The exchange marks the work as done and tells whether it was due, a pattern that recurs
    // below.
    if (!std::exchange(valid_.geometry, true)) {
        UpdateGeometry();
        valid_.shadow = false;
        requests.record = true;
    }
    if (category_.kind != LightBufferDescription::Kind::Lenses) {
        if (state_.ThrowsLight && (!valid_.shadow || recheckShadows)) {
            // A recheck costs no more than this hash unless the casters differ. A flag that is
            // already cleared leads to a request even if the hash is the same, since the beam
            // itself may have moved.
            uint32_t hash = bodies.HashShadowCasters(bounds_, &lamp_);
            if (std::exchange(bodyHash_, hash) != hash) valid_.shadow = false;
            if (!std::exchange(valid_.shadow, true)) requests.shadow = true;
        }
        // While the lamp is dark the flag stays cleared, so the profile is asked for once it is
        // lit. The picture below waits in the same way.
        if (!valid_.intensity && isLit_) valid_.intensity = requests.intensity = true;
    }
    if (!std::exchange(valid_.color, true)) {
        UpdateColor();
        requests.record = requests.apertureColors = true;
    }
    if (category_.layout == Layout::Single && !valid_.image && isLit_) {
        valid_.image = requests.image = true;
        bool hasPrismaticPicture = HasPrismaticPicture();
        // GetRecord reads this to tell whether there are multiple beams, so a change calls for a
        // new record besides the new picture.
        if (std::exchange(hasPrismaticPicture_, hasPrismaticPicture) != hasPrismaticPicture) requests.record = true;
    }
}

void LightBeamInstance::UpdateGeometry() {
    const Parameters& p = state_.Parameters;
    const auto& [narrow, wide] = std::tie(p.MinZoomPhotometry, p.MaxZoomPhotometry);

    // Also keeps the division by the angle and the tangents below away from zero.
    float angle = std::max(GetEdgeAngle(), MinimumAngle);
    // Frost widens the tangent and not the angle. A frost amount of 1 at 40 degrees gives tan 20°
    // · 1.16 = 0.422, which is 45.8 degrees.
    float blurred = 2 * std::atan((1 + 0.16f * ComputeFrostAmount(p)) * std::tan(angle * Degree / 2)) / Degree;
    const float widening = ComputeBeamSpreadFactor(p) * blurred / angle, prism = FindPrism(p).GetExtent();
    // The ratio says how much the effect scale really widened the cone. 40 degrees at a scale of 2
    // give 80 and a ratio of 2, but 120 degrees stop at 178 and leave 1.48.
    auto getCone = [&](float degrees) {
        degrees *= widening;
        if (prism != 1) { // each facet throws the picture as large as it is without the prism
            // With an extent of 2, 40 degrees become 2 · atan(2 · tan 20°), about 72. The limit is
            // needed before the tangent, which has no bound towards 90 degrees.
            degrees = 2 * std::atan(prism * std::tan(std::min(degrees, MaximumAngle) * Degree / 2)) / Degree;
        }
        float plain = std::clamp(degrees, MinimumAngle, MaximumAngle);
        float scaled = std::clamp(degrees * p.EffectScale, MinimumAngle, MaximumAngle);
        return Cone{scaled, scaled / plain};
    };
    edgeCone_ = getCone(angle);
    outerCone_ = getCone(Interpolate(wide.OuterAngle, narrow.OuterAngle, p.Zoom));

    const float coneAngle = GetCone().angle, range = GetRange();
    const float tangent = std::tan(coneAngle * Degree / 2);
    // The apex lies as far behind the lens as it takes for the cone to be as wide as the aperture
    // there. An aperture of 0.2 metres and a cone of 90 degrees give 0.1. The aperture is at least
    // 0.01 wide, so the near plane keeps a positive distance.
    apexOffset_ = apertureSize_ / 2 / tangent;
    apertureCenter_ = Vector3f::TransformBy(state_.Position, p.Transformation);
    apex_ = Vector3f::TransformBy(state_.Position - state_.Direction * apexOffset_, p.Transformation);
    farCenter_ = Vector3f::TransformBy(state_.Position + state_.Direction * range, p.Transformation);
    Vector3f up = Vector3f::RotateBy(state_.Normal, p.Transformation);

    // The shift is in widths of the picture, and clip space is 2 wide, so a shift of 0.5 moves it
    // by 1. The vertical part is divided by the aspect, and left out where that is 0.
    float shiftX = p.LensShift.x, shiftY = beam_->PictureAspect == 0 ? 0 : p.LensShift.y / beam_->PictureAspect;
    Matrix4f shift = Matrix4f::Translation(-2 * shiftX, -2 * shiftY, 0);
    // The view looks straight ahead, as farCenter_ isn't shifted yet. The shift is applied after
    // the projection, which slides the picture without tilting it.
    viewMatrix_ = Matrix4f::LookAt(apex_, farCenter_, up);
    clipMatrix_ = viewMatrix_ * GetPerspective(coneAngle, apexOffset_, apexOffset_ + range) * shift;
    textureMatrix_ = clipMatrix_ * ToTexture;
    // The figures of a laser reach the very edge.
    float shadowAngle = coneAngle + (category_.IsLaser() ? 0.5f : 0);
    shadowProjection_ = GetPerspective(shadowAngle, apexOffset_, apexOffset_ + range) * shift;
    shadowTextureMatrix_ = viewMatrix_ * shadowProjection_ * ToTexture;

    if (shiftX != 0 || shiftY != 0) {
        Vector3f right = Cross((farCenter_ - apertureCenter_).Normalized(), up);
        // At this range the picture is 2 · range · tangent wide, so the far centre moves by the
        // same share of it as the picture does. This must stay below LookAt, which would otherwise
        // turn the view and count the shift twice.
        farCenter_ += (right * shiftX + up * shiftY) * (2 * range * tangent);
    }
    // The corners of a square lie further out.
    float half = beam_->Concentric ? coneAngle * Degree / 2 : std::atan(tangent * std::numbers::sqrt2_v<float>);
    bounds_ = {apex_, (farCenter_ - apex_).Normalized(), std::sin(half), std::cos(half)};
}

// A colour is held in one place at a time: a uniform one in color_ with white apertures, a mixed
// one in the apertures. The shaders can thus multiply the two in either case.
void LightBeamInstance::UpdateColor() {
    const Parameters& p = state_.Parameters;
    intensity_ = ComputeIntensity() * (category_.IsLaser() ? 8 : 1);
    color_ = {1, 1, 1};
    hasUniformColor_ = beam_->GetUniformColour(p, &color_);
    for (size_t i = 0; i < apertureColors_.size(); ++i) {
        apertureColors_[i] = hasUniformColor_ ? Vector3f{1, 1, 1} : p.GetCellColor(beam_->Configurations[i].Cell);
    }
    if (category_.layout != Layout::Single) {
        // A single layout has its filters in the picture, where applying them here too would count
        // them twice.
        color_ = Core::Types::ColourScience::Multiply(color_, ComputeFilterTransmission(p));
    }
}

// Flux divided by the solid angle: 1000 lumens in 60 degrees give about 1190 candela. The angle is
// that of the photometry, without frost or prism.
float LightBeamInstance::ComputeIntensity() const {
    const Parameters& p = state_.Parameters;
    const auto& [narrow, wide] = std::tie(p.MinZoomPhotometry, p.MaxZoomPhotometry);
    float lumen = Interpolate(wide.Lumen, narrow.Lumen, p.Zoom) * p.IntensityScale;
    float angle = std::max(GetEdgeAngle(), MinimumAngle);
    if (state_.LaserPicture) {
        // A dot of a thousandth of a radian, spread over a texel and over the figure's length.
        const float dot = std::sin(0.00025f);
        float resolution = float(category_.imageResolution);
        float intensity = lumen / (4 * Pi * dot) / (std::sin(angle / resolution * Degree / 4) * 1.2732f);
        // The length in texels, at least one, so that a figure of a single dot doesn't divide by
        // zero.
        intensity /= std::max(GetLength(*state_.LaserPicture) * resolution, 1.0f);
        if (state_.LaserPicture->scale != 0) intensity /= state_.LaserPicture->scale;
        return intensity;
    }
    float unevenness = 1;
    if (narrow.EdgeImage && wide.EdgeImage && narrow.EdgeImage->mean != 0 && wide.EdgeImage->mean != 0) {
        // An evenly lit disc fills π/4 of its square image and gives 1. A mean of 0.5 gives 1.57,
        // which makes up for the light that the image takes away.
        unevenness = Pi / 4 / Interpolate(wide.EdgeImage->mean, narrow.EdgeImage->mean, p.Zoom);
    }
    return lumen / GetSolidAngle(angle) * unevenness;
}

// The picture and the prism may sit in different places, one in a slot and the other on a wheel,
// so both are gathered over all frames before they are combined.
bool LightBeamInstance::HasPrismaticPicture() const {
    const Parameters& p = state_.Parameters;
    bool hasPicture = false, hasPrism = false;
    auto look = [&](const FrameDescription& frame) {
        hasPicture |= frame.IsPicture() || frame.IsScrollingPicture();
        hasPrism |= frame.IsPrism();
    };
    for (const FrameDescription& frame : p.SlotFrames) look(frame);
    for (uint32_t wheel = 0; wheel < Parameters::WheelCount; ++wheel) look(p.GetActiveFrame(wheel));
    return hasPicture && hasPrism;
}

LightBeamRecord LightBeamInstance::GetRecord() const {
    LightBeamRecord record;
    // A beam that isn't visible gets a record with its default values, and nothing else here is
    // worked out.
    if (!IsVisible()) return record;
    const Parameters& p = state_.Parameters;
    const auto& [narrow, wide] = std::tie(p.MinZoomPhotometry, p.MaxZoomPhotometry);
    const Cone& cone = GetCone();
    const float angle = cone.angle * Degree;

    record.lit = true;
    record.shadowed = state_.ThrowsLight;
    record.color = color_;
    record.intensity = intensity_;
    record.apex = apex_;
    record.apertureCenter = apertureCenter_;
    record.direction = (farCenter_ - apertureCenter_).Normalized();
    record.coneAngle = angle;
    record.coneRatio = cone.ratio;
    // Grows as the effect widens the cone less: a ratio of 2 gives 1.27 and a ratio of 1 gives
    // 2.22. The clamps in UpdateGeometry keep the ratio above zero.
    float twist = std::pow(1 / (cone.ratio * 0.5f), 0.8f) / (Pi / 4);
    record.vortexBleedFrom = angle / 2 * twist;
    record.vortexBleedTo = (angle / cone.ratio + angle / 2) * twist;
    record.clipMatrix = clipMatrix_;
    record.imageTextureMatrix = textureMatrix_;
    record.shadowTextureMatrix = shadowTextureMatrix_;
    record.singleAperture = category_.layout == Layout::Single;
    record.imageSlice = slot;
    record.imageResolutionLog2 = std::countr_zero(category_.imageResolution);
    record.hasIntensityProfile = category_.kind == LightBufferDescription::Kind::Beams && !category_.IsLaser();
    // Lasers have no intensity profile, which the -1 tells.
    record.intensitySlice = category_.IsLaser() ? -1 : slot;
    record.apertureExtent = beam_->MaxExtent;
    ApertureFamily family = Model::Base::GetApertureFamily(beam_->ApertureType);
    record.roundApertures = family == ApertureFamily::Circle || family == ApertureFamily::Ring;
    // One value serves the whole lens only if the apertures share a colour or there is just one,
    // and no effect shifts the phase of any.
    record.singleIntensity = category_.layout != Layout::Multi &&
                             (beam_->Configurations.size() == 1 || hasUniformColor_) &&
                             std::all_of(p.EffectPhases.begin(), p.EffectPhases.begin() + p.EffectPhaseCount,
                                         [](float x) { return x == 0; });
    record.fitsInCircle = beam_->Concentric;
    record.range = GetRange();
    record.frustum = Frustum::FromMatrixNearFar(clipMatrix_);
    // The frustum of the matrix starts from one apex. For separate apertures it is replaced by
    // sides that start at their outer edges, but not where an effect axis or a lens shift would
    // move the light out of these.
    if (category_.layout == Layout::Multi && !category_.hasEffectAxis && p.LensShift == Vector2f()) {
        SetSides(record.frustum);
    }
    record.multipleBeams = beam_->Configurations.size() > 1 ? !beam_->Symmetric : hasPrismaticPicture_;
    record.inverseCosMaximumAngle = 1 - std::cos(angle);
    record.maximumAngleIntensity = state_.UsePhotometry ? Interpolate(wide.EdgeFraction, narrow.EdgeFraction, p.Zoom)
                                                        : Interpolate(wide.OuterFraction, narrow.OuterFraction, p.Zoom);
    record.aperturesArea = beam_->TotalArea;
    record.shadowReach = shadowReach_;
    return record;
}

/// Shadow maps are blurred, and the less far away their empty parts are, the less they take from the shadows beside
/// them.
void LightBeamInstance::SetShadowCasters(BodyRenderer::ShadowCasters casters) {
    shadowCasters_ = std::move(casters);
    // Measured from the apex, which lies behind the lens, hence the offset on top of the range.
    float reach = GetRange() + apexOffset_;
    if (!category_.IsLaser()) {
        float farthest = 1;
        for (const BodyRenderer::ShadowCaster* caster : shadowCasters_) {
            // The far side of each caster counts: one whose centre is 4 metres away with a radius
            // of 0.5 gives 4.5. With no casters the reach is 1 metre, or less for a shorter beam.
            // Lasers keep their full reach.
            farthest = std::max(farthest, (caster->bounds.center - apex_).GetLength() + caster->bounds.radius);
        }
        reach = std::min(reach, farthest);
    }
    if (std::exchange(shadowReach_, reach) != reach) requests.record = true;
}

/// Close around the apertures.
void LightBeamInstance::SetSides(Frustum& frustum) const {
    float left = 0, right = 0, bottom = 0, top = 0; // of a rectangle that holds the lens's middle too
    for (const Aperture& aperture : beam_->Configurations) {
        const Vector2f half = GetRelativeSize(aperture, beam_->ApertureType, beam_->MaxExtent) * (beam_->MaxExtent / 2);
        left = std::min(left, aperture.Center.x - half.x);
        right = std::max(right, aperture.Center.x + half.x);
        // The Y of an aperture's centre runs against the lens's, so its sign is turned.
        bottom = std::min(bottom, -aperture.Center.y - half.y);
        top = std::max(top, -aperture.Center.y + half.y);
    }
    const Matrix4f lens = GetLensMatrix();
    const Vector3f x = lens.GetAxis(0), y = lens.GetAxis(1);
    const Vector3f spread = lens.GetAxis(2) * std::tan(GetCone().angle * Degree / 2);
    const struct {
        Vector3f inwards;
        float distance; // of the middle
    } sides[] = {{x, -left}, {-x, right}, {y, -bottom}, {-y, top}};
    for (int i = 0; i < 4; ++i) {
        // Leaning the normal forwards by the tangent opens the side with the cone. At 90 degrees,
        // a left edge at -0.5 has moved to -2.5 two metres out.
        const Vector3f normal = sides[i].inwards + spread;
        const float length = normal.GetLength();
        const float offset = sides[i].distance - Dot(normal, lens.GetTranslation());
        // Dividing by the length makes these true distances. The first four planes are replaced,
        // and the remaining ones keep what the matrix gave them.
        frustum.planes[i] = {normal.x / length, normal.y / length, normal.z / length, offset / length};
    }
}

std::vector<LightBeamApertureRecord> LightBeamInstance::GetApertureColors() const {
    const Parameters& p = state_.Parameters;
    std::vector<LightBeamApertureRecord> records;
    for (const Vector3f& color : apertureColors_) {
        size_t i = records.size();
        // Apertures past the last effect phase get a phase of 0, so the list has one record for
        // each colour.
        records.push_back({color.x, color.y, color.z, i < p.EffectPhaseCount ? p.EffectPhases[i] : 0});
    }
    return records;
}

std::vector<LightBeamAperture> LightBeamInstance::GetApertures() const {
    std::vector<LightBeamAperture> apertures;
    float extent = beam_->MaxExtent;
    for (const Aperture& aperture : beam_->Configurations) {
        if (apertures.size() == MaximumApertures) break;
        // Centres are measured from the middle of the lens and go to a range from 0 to 1: with an
        // extent of 1, a centre at 0.25 lands at 0.75.
        apertures.push_back({aperture.Center * (1 / extent) + Vector2f{0.5f, 0.5f},
                             GetRelativeSize(aperture, beam_->ApertureType, extent)});
    }
    return apertures;
}

std::vector<LightBeamApertureShape> LightBeamInstance::GetApertureShapes() const {
    std::vector<LightBeamApertureShape> shapes;
    if (Model::Base::GetApertureFamily(beam_->ApertureType) != ApertureFamily::Ring) return shapes;
    for (const Aperture& aperture : beam_->Configurations) {
        // The inner size as a share of the outer one, or 0 for a ring without an outer size, and
        // two angles in radians. Other families return an empty list above.
        shapes.push_back(
            {aperture.DimB > 0 ? aperture.DimA / aperture.DimB : 0, aperture.DimC * Degree, aperture.DimD * Degree});
    }
    return shapes;
}

} // namespace UI::Gx
