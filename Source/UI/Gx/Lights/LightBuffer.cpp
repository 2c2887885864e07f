/*
 * Keeps the records of a group of lights by slot and turns them into the arrays that the shaders
 * read. Aperture data go straight to the card when they are set, while records wait here until
 * Update packs the lights in use closely together. Packing also fills reach_, in the same order,
 * from which AssignClusters builds the lists of lights per tile and cluster. A beam's slot
 * therefore stays the same while its place in the packed array depends on which slots before it
 * are in use, and the reverse index mapping leads from the one to the other.
 */
#include "UI/Gx/Lights/LightBuffer.h"

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Kind = LightBufferDescription::Kind;

namespace {

Vector4f Extend(const Vector3f& v, float w) {
    return {v.x, v.y, v.z, w};
}

// The slopes come from half the cone angle, and coneRatio divides that angle for the plain field,
// so it must not be zero. With a cone angle of 1 and a ratio of 2, FieldSlope is tan(0.5), about
// 0.546, and PlainFieldSlope is tan(0.25), about 0.255. The aperture count and start stay zero
// here, as they depend on the slot, which UploadBeams knows.
BeamLightSource Pack(const LightBeamRecord& record) {
    BeamLightSource light = {};
    light.BeamIndex = record.imageSlice;
    light.IntensityIndex = record.intensitySlice;
    light.IsConeShape = record.fitsInCircle;
    light.ConeHeight = record.range;
    light.Color = Extend(record.color * record.intensity, 0);
    light.Position = Extend(record.apex, 1);
    light.ApertureCenter = record.apertureCenter;
    light.Direction = Extend(record.direction, 0);
    light.HalfFieldAngle = record.coneAngle / 2;
    light.CosHalfFieldAngle = std::cos(light.HalfFieldAngle);
    light.FieldScale = record.coneRatio;
    light.FieldSlope = std::tan(light.HalfFieldAngle);
    light.PlainFieldSlope = std::tan(light.HalfFieldAngle / light.FieldScale);
    light.VortexBleedFrom = record.vortexBleedFrom;
    light.VortexBleedTo = record.vortexBleedTo;
    light.ImageTextureMatrixTranspose = record.imageTextureMatrix.Transposed();
    light.ShadowTextureMatrixTranspose = record.shadowTextureMatrix.Transposed();
    light.ApertureModelSize = record.apertureExtent;
    light.ApertureRound = record.roundApertures;
    light.CanUseSingleIntensity = record.singleIntensity;
    light.BoostVolumetricSampleCount = record.multipleBeams;
    light.UseMaskMap = record.singleAperture;
    light.MaskMapInvLodBase = record.imageResolutionLog2;
    light.UseIntensityMap = record.hasIntensityProfile;
    std::ranges::copy(record.frustum.planes, light.FrustumPlanes);
    light.InvCosMaxAngle = record.inverseCosMaximumAngle;
    light.MaxAngleIntensity = record.maximumAngleIntensity;
    light.AperturesArea = record.aperturesArea;
    light.ShadowReach = record.shadowReach;
    return light;
}

// CutoffFadeRange is the stretch from the start of the fade to the range: 2 for a range of 10 and
// a start of 8. ImageIndex comes from the record's slot and not from the place in the packed
// array, so it holds when other lamps go dark.
OmniLightSource Pack(const LightSphereRecord& record) {
    Vector4f position = Extend(record.position, record.radius);
    return {.Color = Extend(record.color, 1),
            .Position = position,
            .ShadowPosition = position,
            .LightRadius = record.radius,
            .MaxDistance = record.range,
            .CutoffFadeStart = record.fadeStart,
            .CutoffFadeRange = record.range - record.fadeStart,
            .ImageIndex = uint32_t(record.slot),
            .padding = {}};
}

template<class T>
void Write(Buffer& buffer, const std::vector<T>& values) {
    // With no values the old contents stay on the card. No range points to them then, because an
    // empty list of lights or indices goes with ranges whose count is 0.
    if (!values.empty()) buffer.Write(values.data(), uint32_t(values.size() * sizeof(T)));
}

} // namespace

// One of the two vectors stays empty, so a setter meant for the other kind fails its slot check.
// For spheres this also keeps the aperture setters away from buffers that Create has not made.
LightBuffer::LightBuffer(const LightBufferDescription& description)
    : kind_(description.kind)
    , aperturesPerLight_(description.aperturesPerLight)
    , beams_(description.kind == Kind::Spheres ? 0 : description.capacity)
    , spheres_(description.kind == Kind::Spheres ? description.capacity : 0) {
    beamImages = description.beamImages;
    beamIntensities = description.beamIntensities;
    shadowMaps = description.shadowMaps;
}

// One buffer that cannot be created makes the whole result null, so a caller never gets a group
// with some of its buffers missing.
Ref<LightBuffer> LightBuffer::Create(Renderer& renderer, const LightBufferDescription& description) {
    uint32_t capacity = description.capacity;
    if (capacity == 0 || capacity > MaximumLightsPerBuffer) return nullptr;
    Ref<LightBuffer> buffer = new LightBuffer(description);
    bool complete = true;
    auto create = [&](uint32_t size) {
        Ref<Buffer> result = Buffer::Create(renderer.GetDevice(), size);
        complete = complete && result;
        return result;
    };
    // Every light in every cluster and every tile.
    buffer->clusterLightIndexList =
        create(capacity * (LightClusterGrid::Slices + 1) * LightClusterGrid::TileCount * sizeof(uint32_t));
    // AssignClusters writes 25 * 128 = 3200 ranges each time, which fills this exactly.
    buffer->clusterTileData =
        create((LightClusterGrid::Slices + 1) * LightClusterGrid::TileCount * sizeof(LightClusterGrid::Range));
    if (description.kind == Kind::Spheres) {
        buffer->lights = create(MaximumLightsPerBuffer * sizeof(OmniLightSource));
    } else {
        uint32_t apertureBytes = capacity * description.aperturesPerLight * sizeof(Vector4f);
        buffer->lights = create(MaximumLightsPerBuffer * sizeof(BeamLightSource));
        buffer->reverseIndexMapping = create(capacity * sizeof(uint32_t));
        buffer->apertureData = create(apertureBytes);
        buffer->apertureColorData = create(apertureBytes);
        if (description.hasApertureShapes) buffer->apertureShapeData = create(apertureBytes);
    }
    return complete ? buffer : nullptr;
}

// Apertures beyond aperturesPerLight_ are dropped. The slot alone decides the place in the
// aperture buffers, in entries of four floats: with 10 apertures per light, slot 3 starts at entry
// 30, which is byte 480.
void LightBuffer::SetApertures(uint32_t slot, std::span<const LightBeamAperture> apertures,
                               std::span<const LightBeamApertureShape> shapes) {
    if (slot >= beams_.size()) return;
    uint32_t count = std::min(uint32_t(apertures.size()), aperturesPerLight_);
    // The count is packed with the record, so a change needs a new upload. It also limits how many
    // colours SetApertureColors takes.
    beams_[slot].apertureCount = count;
    recordsChanged_ = true;
    uint32_t offset = slot * aperturesPerLight_ * sizeof(Vector4f);
    apertureData->Write(apertures.data(), count * sizeof(LightBeamAperture), offset);
    // Shapes are written when there is one for each aperture kept and the buffer was created with
    // room for them.
    if (shapes.size() < count || !apertureShapeData) return;
    std::vector<Vector4f> values;
    for (const LightBeamApertureShape& shape : shapes.first(count)) {
        values.push_back({shape.innerRatio, shape.startAngle, shape.endAngle, 0});
    }
    apertureShapeData->Write(values.data(), count * sizeof(Vector4f), offset);
}

// Needs SetApertures first: colours beyond the slot's aperture count are dropped, and that count
// starts at 0. The records hold no aperture colours, so they need no upload afterwards.
void LightBuffer::SetApertureColors(uint32_t slot, std::span<const LightBeamApertureRecord> colors) {
    if (slot >= beams_.size()) return;
    uint32_t count = std::min(uint32_t(colors.size()), beams_[slot].apertureCount);
    apertureColorData->Write(colors.data(), count * sizeof(LightBeamApertureRecord),
                             slot * aperturesPerLight_ * sizeof(Vector4f));
}

void LightBuffer::SetRecord(uint32_t slot, const LightBeamRecord& record) {
    if (slot >= beams_.size()) return;
    beams_[slot].record = record;
    recordsChanged_ = true;
}

void LightBuffer::SetRecord(uint32_t slot, const LightSphereRecord& record) {
    if (slot >= spheres_.size()) return;
    spheres_[slot] = record;
    recordsChanged_ = true;
}

// However many records were set since the last call, they cost one upload. If just the view or
// projection has changed, the packed lights stay as they are and are merely sorted into clusters
// again.
void LightBuffer::Update(const Matrix4f& view, const Matrix4f& projection) {
    if (!recordsChanged_ && view == view_ && projection == projection_) return;
    view_ = view;
    projection_ = projection;
    // This has to come before AssignClusters, which reads the reach_ that the upload refills.
    if (recordsChanged_) kind_ == Kind::Spheres ? UploadSpheres() : UploadBeams();
    recordsChanged_ = false;
    AssignClusters();
}

void LightBuffer::UploadBeams() {
    std::vector<BeamLightSource> sources;
    std::vector<uint32_t> positions;
    reach_.clear();
    for (uint32_t slot = 0; slot < beams_.size(); ++slot) {
        const auto& [record, apertureCount] = beams_[slot];
        bool used = record.shadowed || record.lit;
        // If slot 1 of three is dark, the positions are 0, NotPacked and 1.
        positions.push_back(used ? uint32_t(sources.size()) : NotPacked);
        if (!used) continue;
        BeamLightSource& source = sources.emplace_back(Pack(record));
        source.ApertureCount = apertureCount;
        // Aperture data are not packed, so their start follows the slot and not the place in
        // sources.
        source.ApertureDataStart = slot * aperturesPerLight_;
        // A light that throws nothing still gets an entry, of the kind that reaches nothing, so
        // that an index into reach_ is also an index into the packed array.
        reach_.push_back(record.shadowed && kind_ == Kind::Beams
                             ? LightClusterGrid::Beam(record.clipMatrix, record.apex)
                             : LightClusterGrid::Light());
    }
    Write(*lights, sources);
    Write(*reverseIndexMapping, positions);
}

void LightBuffer::UploadSpheres() {
    std::vector<OmniLightSource> sources;
    reach_.clear();
    for (const LightSphereRecord& record : spheres_) {
        if (!record.lit) continue;
        sources.push_back(Pack(record));
        // The lamp's range decides what it reaches, not its radius, which is the size of the lamp
        // itself.
        reach_.push_back(LightClusterGrid::Sphere{record.position, record.range});
    }
    Write(*lights, sources);
}

void LightBuffer::AssignClusters() {
    LightClusterGrid grid(reach_, view_, projection_);
    std::vector<LightClusterGrid::Range> ranges;
    std::vector<uint32_t> indices;
    grid.Flatten(ranges, indices);
    Write(*clusterTileData, ranges);
    Write(*clusterLightIndexList, indices);
    assignmentCount_ = 0;
    // The last TileCount ranges stand for whole tiles, so a light counts once per tile, however
    // many slices it reaches there.
    for (const LightClusterGrid::Range& tile : std::span(ranges).last(LightClusterGrid::TileCount)) {
        assignmentCount_ += tile.count;
    }
}

} // namespace UI::Gx
