/*
 * Implements a camera that is a document object with a body, a view of a target point and a DMX
 * patch. The view is a placement plus a focal distance, and the navigation methods change these so
 * that the target stays or moves as intended. While the camera is attached and has a universe, a
 * CameraControl reads that universe's levels; Attach, Detach and property changes create and drop
 * it. Tables of channels by PatchMode supply the counts, names and first levels of a patch.
 * Reading goes through StreamFields or TreeFields, and FinishReading then brings the loaded values
 * into their ranges.
 */
#include "Model/Base/Views/Camera.h"

#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/ObjectFactory.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Views/CameraControl.h"
#include "Model/Base/Views/SimulatorView.h"

namespace Model::Base {

using namespace Core;
using Types::Uuid;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

void ProjectVisitor::VisitCamera(Camera* camera) {
    VisitObject(camera);
}

namespace {

/// A small film camera with two reels and a hood.
std::unique_ptr<Body> MakeBody(Project* project) {
    auto body = std::make_unique<Body>(project);
    // The key stands for this fixed shape, so it must differ from the keys of other geometries.
    ShareGeometry(*body, GeometryKey(0xBC98A0DF), [](BodyModelBuilder& builder) {
        builder.AddBox({0.2f, 0.3f, 0.42f});
        {
            // The scope ends before the reels, which give their height of 0.274 themselves.
            BodyModelBuilder::TransformationScope scope(builder, Matrix4f::Translation(0, 0.274f, 0));
            builder.AddBox({0.1f, 0.2f, 0.3f});
        }
        // The reels are half discs around z = -0.15 and 0.15, the two ends of the upper box, which
        // is 0.3 long. The roll of -90 or 90 turns the cuts of the two opposite ways.
        for (float side : {-1.0f, 1.0f}) {
            builder.AddShapeBetweenPoints({.start = {-0.05f, 0.274f, side * 0.15f},
                                           .end = {0.05f, 0.274f, side * 0.15f},
                                           .startDiameter = 0.2f,
                                           .endDiameter = 0.2f,
                                           .cutAway = 0.5f,
                                           .roll = side * 90,
                                           .closeCut = true});
        }
        // The hood starts at the front of the lower box, 0.42 / 2 = 0.21 along -Z, the way the
        // camera looks. Four sides rolled by 45 degrees make it square to the box, and without
        // caps it stays open.
        builder.AddShapeBetweenPoints({.start = {0, 0, -0.21f},
                                       .end = {0, 0, -0.31f},
                                       .startDiameter = 0.15f,
                                       .endDiameter = 0.25f,
                                       .sides = 4,
                                       .startCap = false,
                                       .endCap = false,
                                       .roll = 45});
    });
    return body;
}

} // namespace

Camera::Camera(Project* project)
    : StoredObject(ObjectType::Camera, project, ClassCode)
    , Body(this, 0x1000E, MakeBody(project))
    , Patch(this, 0x1000C, project) {
    // The Z axis points backwards, so from here an unturned camera looks at the origin, exactly
    // one focal distance away.
    Transformation.Load(Matrix4f::Translation(0, 0, DefaultFocalDistance));
}

// Defined here because destroying control_ needs the complete CameraControl.
Camera::~Camera() = default;

// --- placement ---

namespace {

bool IsPossibleDistance(float distance) {
    // Both limits are allowed. NaN fails the comparisons and so counts as impossible.
    return distance >= Camera::MinimumFocalDistance && distance <= Camera::MaximumFocalDistance;
}

/// Where a camera's back and up axes point when it looks along an axis, by PlotView.
constexpr struct {
    // The first entry looks straight down with -Z at the top of the picture, the second along -Z
    // and the third along +X, both with +Y up.
    Vector3f back, up;
} Alignments[] = {{{0, 1, 0}, {0, 0, -1}}, {{0, 0, 1}, {0, 1, 0}}, {{-1, 0, 0}, {0, 1, 0}}};

} // namespace

// Placement and distance belong together, as the target lies that distance ahead of the eye. The
// range isn't checked here: callers do that first.
void Camera::SetViewPlacement(const ViewPlacement& placement) {
    focalDistance = placement.focusDistance;
    Transformation.Set(placement.placement, false);
}

Matrix4f Camera::GetViewMatrix() const {
    return Matrix4f::LookAt(Transformation.Get().GetTranslation(), GetTargetPoint(), GetUpVector());
}

Matrix4f Camera::GetOrientation() const {
    // Clearing the translation leaves only the turn, which SetViewpoint can combine with a new
    // target.
    Matrix4f orientation = Transformation;
    orientation.SetTranslation({});
    return orientation;
}

void Camera::SetViewpoint(const Matrix4f& orientation, const Vector3f& target, float distance) {
    if (!IsPossibleDistance(distance)) return;
    // Read from left to right: step back from the target, turn around it, then move to it. Without
    // a turn, a distance of 5 and a target of (1, 0, 0) put the eye at (1, 0, 5). An impossible
    // distance leaves the view as it was instead of being clamped.
    SetViewPlacement({Matrix4f::Translation(0, 0, distance) * orientation * Matrix4f::Translation(target), distance});
}

void Camera::Dolly(float step) {
    if (!IsPossibleDistance(focalDistance + step)) return;
    // A step along the camera's own Z axis goes backwards if positive. The distance grows by the
    // same amount, so the target stays: from 10, a step of -2 brings the eye 2 closer and leaves
    // 8.
    SetViewPlacement({Matrix4f::Translation(0, 0, step) * Transformation, focalDistance + step});
}

void Camera::MoveForward(float step) {
    if (!IsPossibleDistance(focalDistance + step)) return;
    // The distance is kept, so unlike in Dolly the target travels along with the eye.
    SetViewPlacement({Matrix4f::Translation(0, 0, step) * Transformation, focalDistance});
}

// Moves the eye along the ray to the point at target + offset, which therefore keeps its place in
// the picture, as the orientation doesn't change. The new target lies straight ahead in the plane
// of the old one. With the eye at (0, 0, 4), the target at the origin, an offset of (3, 0, 0) and
// a step of 2.5, the eye goes to (1.5, 0, 2), the distance becomes 2 and the target (1.5, 0, 0).
void Camera::ZoomTowards(float step, const Vector3f& offset) {
    Vector3f eye = Transformation.Get().GetTranslation();
    Vector3f target = GetTargetPoint();
    Vector3f direction = (target - eye).Normalized();
    Vector3f newEye = eye + (target + offset - eye).Normalized() * step;
    // Measured along the line of sight, not to the old target itself, which may now lie to the
    // side. The absolute value keeps the new target ahead of the eye even when the step went
    // through the plane.
    float distance = std::abs(Dot(newEye - target, direction));
    SetViewpoint(GetOrientation(), newEye + direction * distance, distance);
}

PlotView Camera::GetAlignment(float tolerance) const {
    for (int view = 0; view < 3; ++view) {
        // Back and up must both fit, so a camera that looks along an axis but is rolled counts as
        // free.
        if (Vector3f::AngleBetween(Transformation.Get().GetAxis(2), Alignments[view].back) < tolerance &&
            Vector3f::AngleBetween(Transformation.Get().GetAxis(1), Alignments[view].up) < tolerance) {
            return PlotView(view);
        }
    }
    return PlotView::Free;
}

void Camera::SwingTo(PlotView view) {
    // Alignments has entries only for the views before Perspective.
    if (view >= PlotView::Perspective) return;
    Vector3f target = GetTargetPoint();
    ViewPlacement placement = GetViewPlacement();
    placement.LookAt(target + Alignments[int(view)].back * focalDistance, target);
    // The eye stays focalDistance away from the same target, so only the placement has to be set.
    Transformation.Set(placement.placement, false);
}

bool Camera::IsViewCamera() const {
    return GetParent() && GetParent()->GetClassCode() == SimulatorView::ClassCode;
}

// --- changes ---

void Camera::Attach(DocumentNode* parent, bool restoring, bool silent) {
    // The base class goes first because UpdateControl drops the control of a camera that isn't
    // attached. A silent call leaves the universe and the control alone.
    StoredObject::Attach(parent, restoring, silent);
    if (silent) return;
    UpdatePatchedUniverse(Patch.Universe.Get(), false, restoring);
    UpdateControl();
}

void Camera::Detach(bool restoring) {
    // The reverse of Attach: the universe and the control, which refers to this camera, are let go
    // before the base class detaches it.
    UpdatePatchedUniverse(nullptr, false, restoring);
    control_ = nullptr;
    StoredObject::Detach(restoring);
}

// Keeps the rule that a control exists only while the camera is attached and has a universe. An
// existing control is reused, so whoever needs a new one must clear control_ first. Levels are
// read at once, so the camera needn't wait for the next change of the universe.
void Camera::UpdateControl() {
    if (!IsAttached() || !Patch.Universe) {
        control_ = nullptr;
        return;
    }
    if (!control_) control_ = std::make_unique<CameraControl>(*this);
    control_->ReadLevels();
}

void Camera::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    StoredObject::ReferencedNodeChanged(referenced, property, change);
    // Universes report other changes too; only those of levels concern the control, which may be
    // null.
    if (DmxUniverse::IsLevelChange(property) && control_) control_->ReadLevels();
}

void Camera::NotifyPropertyChanged(uint32_t property, Change change) {
    if (IsAttached()) {
        // This runs before the base class passes the change on, so that those who hear of it there
        // find the universe and the control up to date.
        if (property == Patch.Universe.GetIdentifier() || property == PatchMode.GetIdentifier()) {
            UpdatePatchedUniverse(Patch.Universe.Get(), change.undoable, change.restoring);
            control_ = nullptr; // one for the new patch
            UpdateControl();
        }
        // Only the camera that a view looks through changes a picture.
        bool isAppearance =
            property == AppearanceChanged || property == LightingChanged || property == PlotAppearanceChanged;
        // Returning here swallows the notification: the base class never learns of it. A camera
        // that isn't attached skips this filter.
        if (isAppearance && !IsViewCamera()) return;
    }
    StoredObject::NotifyPropertyChanged(property, change);
}

Types::Composite::BoundingBox Camera::GetExtent(const ExtentView& view) const {
    return Body->GetBounds(GetViewTransformation(view));
}

void Camera::CopyProperties(const Object& source, uint32_t flags) {
    StoredObject::CopyProperties(source, flags);
    // The check of the type is what makes the cast below valid. Without CopyState only the base
    // class's part is copied.
    if (source.GetObjectType() != ObjectType::Camera || !(flags & CopyState)) return;
    auto& camera = static_cast<const Camera&>(source);
    // All that is stored but the patch, which belongs to one camera.
    auto copy = [&](auto... properties) { ((this->*properties).Set((camera.*properties).Get(), false), ...); };
    // Each listed member is set from its counterpart in the source. A new stored property has to
    // be added here too, or copies keep their old value.
    copy(&Camera::VerticalFieldOfView, &Camera::AspectRatio, &Camera::WhiteBalance, &Camera::HueClamp,
         &Camera::BloomAmount, &Camera::LaserFlickerEffect, &Camera::AutomaticExposure, &Camera::ExposureAdjustment,
         &Camera::AmbientLighting, &Camera::AmbientLightingColor, &Camera::FillLighting,
         &Camera::FillLightingAdjustment, &Camera::PatchMode, &Camera::PatchPositionRange, &Camera::PatchAngleRange,
         &Camera::PatchMinVerticalFoV, &Camera::PatchMaxVerticalFoV);
    // These two are plain members without Set, so they can't go through the list.
    focalDistance = camera.focalDistance;
    viewportAspectRatio = camera.viewportAspectRatio;
}

// --- DMX personalities ---

namespace {

using Kind = UniversePatchable::ChannelKind;

// One entry of a personality, which takes two DMX channels if it is wide and one otherwise.
struct Channel {
    const char16_t* name;
    bool isWide = false; // a pair of bytes, the second called "... Fine"
    Kind kind = Kind::Other;
};

// Entries named "-" take up a channel without a function, so removing one would shift those after
// it. Six wide and six single entries make 18 channels, or 16 without the last two.
constexpr Channel Direct8Bit[] = {{u"X", true},
                                  {u"Y", true},
                                  {u"Z", true},
                                  {u"Pan", true, Kind::Position},
                                  {u"Tilt", true, Kind::Position},
                                  {u"Pitch", true, Kind::Position},
                                  {u"-"},
                                  {u"Ambient", false, Kind::Level},
                                  {u"Exposure", false, Kind::Iris},
                                  {u"-"},
                                  {u"Filter"},
                                  {u"Scene"}};
// Nine wide and two single entries make 20 channels, or 18 without the last two.
constexpr Channel Direct16Bit[] = {{u"X", true},
                                   {u"Y", true},
                                   {u"Z", true},
                                   {u"Pan", true, Kind::Position},
                                   {u"Tilt", true, Kind::Position},
                                   {u"Pitch", true, Kind::Position},
                                   {u"FoV", true, Kind::Zoom},
                                   {u"Ambient", true, Kind::Level},
                                   {u"Exposure", true, Kind::Iris},
                                   {u"Filter"},
                                   {u"Scene"}};
// Five wide and four single entries make 14 channels, or 12 without the last two.
constexpr Channel Recall[] = {{u"Catalog"},
                              {u"Camera Position"},
                              {u"Time", true, Kind::Speed},
                              {u"Dampening", true},
                              {u"Curvature", true},
                              {u"Ambient", true, Kind::Level},
                              {u"Exposure", true, Kind::Iris},
                              {u"Filter"},
                              {u"Scene"}};

// The span points into one of the static tables above, so the short and the long form of a
// personality share their entries.
struct Personality {
    Uuid identifier;
    std::span<const Channel> channels;
};

/// By PatchModes. The standard ones go without the last two channels.
constexpr Personality Personalities[] = {
    {Uuid::Literal("D4F2D889-9487-4E06-8415-0762C13A5152"), std::span(Direct8Bit).first<10>()},
    {Uuid::Literal("6B0F4EE9-3293-4059-92AD-2CA6931BE7B4"), Direct8Bit},
    {Uuid::Literal("64CB64BF-CBC5-409A-80D3-6EE69FA2D724"), std::span(Direct16Bit).first<9>()},
    {Uuid::Literal("F5E1F873-607F-4222-BF4C-B29AF4E4F2BE"), Direct16Bit},
    {Uuid::Literal("D115030B-C06C-4617-8A0C-9D55A26F70C3"), std::span(Recall).first<7>()},
    {Uuid::Literal("41D1C0ED-39A6-4782-A833-A35AD48EA948"), Recall}};

} // namespace

Types::String Camera::GetManufacturer() const {
    return u"Lumivex"_s;
}

Types::String Camera::GetModel() const {
    return u"Camera"_s;
}

Uuid Camera::GetPersonalityIdentifier() const {
    // PatchMode is an unchecked index here and in the methods below; FinishReading resets stored
    // modes beyond the last one.
    return Personalities[size_t(PatchMode.Get())].identifier;
}

uint32_t Camera::GetChannelCount() const {
    uint32_t count = 0;
    // Must agree with the number of details from GetChannelNames, which splits wide entries in the
    // same way.
    for (const Channel& channel : Personalities[size_t(PatchMode.Get())].channels) count += channel.isWide ? 2 : 1;
    return count;
}

std::vector<UniversePatchable::ChannelDetail> Camera::GetChannelNames() const {
    std::vector<ChannelDetail> details;
    for (const Channel& channel : Personalities[size_t(PatchMode.Get())].channels) {
        auto name = String::FromLiteral(channel.name);
        // Taken before anything is added, so it is the index of the high byte. Each half of a pair
        // names the other: Pan in Direct8Bit has its high byte at 6, pointing to 7, and its low
        // byte at 7, pointing to 6. Single channels have -1.
        auto index = int32_t(details.size());
        if (channel.isWide) {
            details.push_back({name, ByteRole::High, index + 1, channel.kind});
            details.push_back({name + u" Fine", ByteRole::Low, index, channel.kind});
        } else {
            details.push_back({name, ByteRole::Single, -1, channel.kind});
        }
    }
    return details;
}

/// Its picture would be dark without a console.
void Camera::PrepareForPatch(DmxUniverse& universe, uint16_t channel) {
    if (!IsAttached()) return;
    // The step swaps the values it holds with the current ones each time it runs, so the same
    // function serves to undo and to redo.
    ExchangeStep::Record(*this, true,
                         [this, ambient = AmbientLighting.Get(), exposure = ExposureAdjustment.Get()]() mutable {
                             AmbientLighting.Set(std::exchange(ambient, AmbientLighting.Get()), false);
                             ExposureAdjustment.Set(std::exchange(exposure, ExposureAdjustment.Get()), false);
                         });
    std::vector<uint8_t> levels;
    for (const ChannelDetail& detail : GetChannelNames()) {
        // Exposure from -3 to 3 maps to 0 to 1. Channels other than ambient and exposure start at
        // zero.
        const float part = detail.kind == Kind::Level  ? AmbientLighting.Get()
                           : detail.kind == Kind::Iris ? (ExposureAdjustment + 3) / 6
                                                       : 0;
        const float range = detail.role == ByteRole::Single ? 255 : 65535;
        // Both halves of a pair compute the same 16-bit level and keep their own byte. An exposure
        // of 0 gives 0.5 * 65535 = 32767.5, rounded to 32768, thus 128 and 0; as a single byte it
        // is 127.5, rounded to 128. Clamping keeps values outside the range from wrapping around.
        const auto level = uint16_t(std::lround(std::clamp(part, 0.0f, 1.0f) * range));
        levels.push_back(uint8_t(detail.role == ByteRole::High ? level >> 8 : level));
    }
    universe.PrepareLevels(channel, levels);
}

// --- storage ---

namespace {

// Older versions know two ranges of the position channels.
constexpr float CoarseRange = 6553.5f;
// Spread over the 65535 steps of a pair of bytes, the coarse range has steps of 0.1 and this one
// of 0.01.
constexpr float FineRange = 655.35f;

// The highest mode that a version of the stream can hold. Comparing with it relies on PatchModes
// being in the order in which the modes were added.
Camera::PatchModes GetNewestMode(uint32_t version) {
    if (version < 2020000019) return Camera::PatchModes::Legacy8BitExtended;
    if (version < 2022000016) return Camera::PatchModes::Legacy16BitExtended;
    return Camera::PatchModes::Extended;
}

} // namespace

void Camera::OwnedField(StreamArchive& archive, DocumentNodeProperty<Camera>& camera) {
    // Writing needs a camera in the property, as it is dereferenced without a check.
    if (!archive.IsReading()) return camera->WriteRecordStream(archive.GetWritingContext(), archive.GetWriter());
    if (archive.HasFailed()) return;
    std::unique_ptr<Object> object =
        ObjectFactory::ReadStream(archive.GetReadingContext(), archive.GetReader(), archive.GetProject());
    // Ownership passes to the property only once the type is certain. With no object or one of
    // another type the archive fails and the property keeps what it had.
    if (object && object->GetObjectType() == ObjectType::Camera) {
        camera.Set(std::unique_ptr<Camera>(static_cast<Camera*>(object.release())), false);
    } else {
        archive.SetFailed();
    }
}

// Reads and writes with the same calls, so their order is the format. Fields may depend on the
// version but can't be moved, or everything after them is misread.
void Camera::StreamFields(StreamArchive& archive) {
    archive(focalDistance);
    archive(VerticalFieldOfView);
    archive(AspectRatio);
    // Versions from 230000023 up to but not including 240000008 have both of these bytes, older
    // ones only the first and newer ones only the second.
    if (!archive.Since(240000008)) archive.Constant<uint8_t>(0);
    if (archive.Since(230000023)) archive.Constant<uint8_t>(0);
    archive.Since(2019000009, WhiteBalance);
    // A local copy takes the value, so that the field of an older stream is consumed in its place
    // without reaching HueClamp.
    float hueClamp = HueClamp;
    archive.Since(240000016, hueClamp);
    // It meant something else at first.
    if (archive.IsReading() && archive.Since(2022000000)) HueClamp.Load(hueClamp);
    archive(BloomAmount);
    archive(LaserFlickerEffect);
    archive.Since(230000019, FillLighting, false);
    archive.Since(230000019, FillLightingAdjustment, 1.0f);
    archive(AmbientLighting);
    archive.Since(230000020, AmbientLightingColor, Color::White());
    archive(AutomaticExposure);
    archive(ExposureAdjustment);

    PatchModes newestMode = GetNewestMode(archive.GetVersion());
    // Writing for a version that doesn't know the mode stores an empty patch, since the channels
    // wouldn't fit. Extended written for 2021000000, for example, becomes Legacy16BitExtended
    // without a patch. Reading takes the other branch.
    if (!archive.IsReading() && PatchMode > newestMode) {
        UniversePatchProperty::EmptyFields(archive);
        archive.Constant(newestMode);
    } else {
        archive(Patch);
        archive(PatchMode);
    }
    if (!archive.Since(2021000009)) {
        // These versions have only a flag: any range but exactly the coarse one is written as the
        // fine one.
        bool isCoarse = PatchPositionRange == CoarseRange;
        archive.Bool32(isCoarse);
        if (archive.IsReading()) PatchPositionRange.Load(isCoarse ? CoarseRange : FineRange);
    } else {
        archive(PatchPositionRange);
    }
    archive.Since(2021000015, PatchAngleRange);
    archive.Since(2021000015, PatchMinVerticalFoV);
    archive.Since(2021000015, PatchMaxVerticalFoV);
}

void Camera::TreeFields(TreeArchive& archive) {
    archive(u"FocalDistance"_s, focalDistance);
    archive(u"VerticalFieldOfView"_s, VerticalFieldOfView);
    archive(u"AspectRatio"_s, AspectRatio);
    if (archive.IsReading()) {
        // A switch in older files.
        bool hasBloom = false;
        // The switch is read before the amount, so that an amount in the file has the last word.
        if (archive.Bool32(u"BloomEffect"_s, hasBloom)) BloomAmount.Load(hasBloom ? 0.1f : 0.0f);
    }
    archive(u"BloomAmount"_s, BloomAmount);
    archive.Bool32(u"LaserFlickerEffect"_s, LaserFlickerEffect);
    archive(u"AmbientLighting"_s, AmbientLighting);
    archive(u"AutomaticExposure"_s, AutomaticExposure);
    archive(u"Exposure_v2"_s, ExposureAdjustment);
    PatchModes mode = PatchMode;
    // This format gets no mode above Legacy8BitExtended. If the mode had to be lowered, the patch
    // is left out as well, because it was made for other channels. When reading, both modes are
    // still equal here, so the patch is read.
    if (!archive.IsReading()) mode = std::min(mode, PatchModes::Legacy8BitExtended);
    if (mode == PatchMode) Patch.DeviceFields(archive);
    archive(u"PatchMode"_s, mode);
    // False before reading, so a file without the field gets the fine range.
    bool isCoarse = !archive.IsReading() && PatchPositionRange == CoarseRange;
    archive.Bool32(u"PatchPrecision"_s, isCoarse);
    if (!archive.IsReading()) return;
    PatchMode.Load(mode);
    PatchPositionRange.Load(isCoarse ? CoarseRange : FineRange);
    // The tree has no field for it.
    FillLighting.Load(false);
}

// Has to run after the fields are loaded, as it repairs what they may contain.
void Camera::FinishReading() {
    // Without its placement the stored distance has lost its meaning, so it returns to the
    // default. A finite one out of range is merely clamped.
    bool isUsable = !transformationDiscarded_ && std::isfinite(focalDistance);
    focalDistance =
        isUsable ? std::clamp(focalDistance, MinimumFocalDistance, MaximumFocalDistance) : DefaultFocalDistance;
    // Written as a negation so that NaN, which fails both comparisons, is replaced too.
    if (!(VerticalFieldOfView > 0 && VerticalFieldOfView < 180)) VerticalFieldOfView.Load(45);
    if (AspectRatio > AspectRatios::Aspect16x9) AspectRatio.Load(AspectRatios::ViewControlled);
    // Keeps the mode within the table of personalities, which it indexes.
    if (PatchMode > PatchModes::Extended) PatchMode.Load(PatchModes::Standard);
}

} // namespace Model::Base
