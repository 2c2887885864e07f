/*
 * Works out a soft fill light from the lamps and pixel panels of a scene. Update lists them with
 * FindSources, lets Group share them among at most 16 items, has PlaceItems put each item at the
 * mean of the points lit, and calls DrawColor for the items whose light has changed. An item's
 * index is also its slice in colors_, which GetParameters hands on beside the position. Groups are
 * kept until the list of sources differs, whereas items_ is built anew on each update that isn't
 * skipped and compared with the old one to save drawing.
 */
#include "UI/Gx/Lights/FillLights.h"

#include "Core/Types/ColourScience.h"
#include "Core/Types/Random.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/FilterSet.h"
#include "UI/Gx/Drawing/ScreenPass.h"

#include <numbers>

namespace UI::Gx {

using Core::Types::Pi;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Model::Base::LightingFixture;
using Model::Base::Object;

namespace {

/// From a lamp to what it shines on, by and large.
constexpr float Throw = 5; // metres

/// Of the light that falls on the stage at the distance, what the points throw.
constexpr float Returned = 0.378f, Distance = 7; // metres

// The point lies along the panel's own Z axis, taken from its world matrix, so it follows the
// panel as it turns.
Vector3f GetPointBefore(const BodyRenderInstance& panel) {
    return panel.GetWorldMatrix().GetTranslation() + panel.GetWorldMatrix().GetAxis(2) * Throw;
}

/// Of all that the lamp's apertures shine.
Vector3f GetMeanColor(const LightBeamInstance& beam) {
    // The plain mean over the apertures, multiplied by the beam's overall colour. It divides by
    // the number of colours, so a beam needs at least one.
    Vector3f sum;
    for (const Vector3f& color : beam.GetColors()) sum += color;
    return Core::Types::ColourScience::Multiply(beam.GetColor(), sum / float(beam.GetColors().size()));
}

/// How much of the beam comes back.
float GetWeight(const LightBeamInstance& beam) {
    // Zoom runs from 0, the wide end, to 1, the narrow one, and the flux is interpolated between
    // the two. The flux is then scaled by 0.378 / (4π · 49), about 0.0006.
    const LightBeamInstance::Parameters& p = beam.GetParameters();
    const auto &narrow = p.MinZoomPhotometry, &wide = p.MaxZoomPhotometry;
    float weight = (wide.Lumen + (narrow.Lumen - wide.Lumen) * p.Zoom) * p.IntensityScale;
    if (beam.GetBeam().EmissionKind == Model::Base::LightBeam::Emission::None) weight *= 5;
    weight *= Returned / (4 * Pi * Distance * Distance);
    // A lamp that can zoom gives less when narrow. With edges of 50 and 10 degrees the range is 1
    // and full zoom halves the weight; with 30 and 10 it is 0.5 and full zoom leaves 0.75. Ranges
    // beyond 40 degrees count as 40, so the factor doesn't fall below a half for zooms from 0 to
    // 1.
    const float zoomRange = std::min(wide.EdgeAngle - narrow.EdgeAngle, 40.0f) / 40;
    return weight * (1 - zoomRange * p.Zoom * 0.5f);
}

} // namespace

// One texel for each possible item, whatever the number in use, so regrouping needs no new
// texture. Update does nothing more than note the revisions when there is no texture.
FillLights::FillLights(GlobalResources& resources)
    : resources_(resources)
    , colors_(resources.GetRenderer().CreateTexture({.name = "Cluster Average Color",
                                                     .kind = TextureKind::Array,
                                                     .format = TextureFormat::R11G11B10Float,
                                                     .width = 1,
                                                     .height = 1,
                                                     .arraySize = MaximumCount})) {}

// The order of the result matters: Update compares it element by element with the previous list,
// so another order would cause a regrouping.
std::vector<FillLights::Source> FillLights::FindSources(const LightSources& lights, const BodyRenderer& bodies) {
    std::vector<Source> sources;
    for (const auto& lamp : lights.GetInstances()) {
        if (lamp->beams.empty()) continue;
        const Object& object = lamp->GetLamp();
        const auto* fixture = Model::Base::As<LightingFixture>(&object);
        // More than one part means that the lamp can turn by itself; a motion fixture carries the
        // lamp as a whole.
        const bool isMoving = (fixture && fixture->Parts.GetCount() > 1) || object.FindMotionFixture();
        const Core::Types::Composite::Matrix4f& transformation = object.Transformation.Get();
        Vector3f place = transformation.GetTranslation();
        // A fixed lamp is grouped by what it shines on, five metres down its negative Y axis. A
        // moving one is grouped by where it is, so that its beam's direction has no say in the
        // grouping.
        if (!isMoving) place -= transformation.GetAxis(1).Normalized() * Throw;
        sources.push_back({lamp.get(), nullptr, place, isMoving});
    }
    // Panels with gaps count as transparent.
    for (const auto* list : {&bodies.GetLuminous(), &bodies.GetTransparent()}) {
        for (const BodyRenderInstance* body : *list) {
            if (!body->GetPixels()) continue;
            const Object& object = body->GetObject();
            const bool isMoving = object.FindMotionFixture();
            const Vector3f place = isMoving ? object.Transformation.Get().GetTranslation() : GetPointBefore(*body);
            sources.push_back({nullptr, body, place, isMoving});
        }
    }
    return sources;
}

// Gives nothing for a panel whose material has no picture. The emissive picture and colour are
// used when the material has any emissivity, and the base ones otherwise.
std::optional<FillLights::Glow> FillLights::GetGlow(const BodyRenderInstance& panel) {
    const MaterialDescription& material = panel.GetMaterial()->description;
    const bool glows = material.emissivity > 0;
    const Ref<Texture>& picture = glows ? material.emissiveTexture : material.baseColorTexture;
    if (!picture) return std::nullopt;
    // Where it lies in the picture, and how much of that it shows.
    const Model::Base::PixelGrid& grid = *panel.GetSource().pixels;
    const Vector3f size = {grid.size.x, grid.size.y, 0};
    // Generated coordinates have their origin in the middle of the panel, others in its corner.
    // The texture matrix then takes both opposite corners to places in the picture.
    const Vector3f corner = material.generateTextureCoordinates ? -size / 2 : Vector3f();
    const Vector3f first = Vector3f::TransformBy(corner, material.textureMatrix);
    const Vector3f last = Vector3f::TransformBy(corner + size, material.textureMatrix);
    // A panel that shows the whole picture has a diagonal of √2 and so a share of 1.
    const float share = std::hypot(last.x - first.x, last.y - first.y) / std::numbers::sqrt2_v<float>;
    const float finest = float(picture->GetMipCount()) - 1;
    // Picks the mip level at which one texel is about as large as the shown part. With 11 levels
    // the last is 10; a share of 1 gives level 10, a single texel, and a share of 1/4 gives level
    // 8, four texels wide. The lower bound keeps the logarithm finite for a share of zero.
    const float level = std::clamp(finest + std::log2(std::max(share, 0.000001f)), 0.0f, finest);
    return Glow{picture,
                glows ? material.emissiveColor : material.baseColor,
                {(first.x + last.x) / 2, (first.y + last.y) / 2, level,
                 grid.meanLuminance * grid.size.x * grid.size.y * Returned / (Distance * Distance)}};
}

// Clusters by repeated means: each source joins the nearest centre, then the centres are taken
// again from their members. Writes the item of each source and returns how many items there are,
// some of which may stay empty when there are more sources than items.
uint32_t FillLights::Group(std::vector<Source>& sources) {
    const uint32_t count = uint32_t(sources.size());
    const uint32_t moving = uint32_t(std::ranges::count(sources, true, &Source::isMoving));
    if (count <= MaximumCount) {
        for (uint32_t i = 0; i < count; ++i) sources[i].item = i;
        return count;
    }
    // Items are split in proportion, with at least one for each kind present. Of 40 sources with
    // 10 moving, the moving ones get 10 · 16 / 40 = 4 items, 12 to 15, and the others 0 to 11.
    // Neither range in use is empty, which the remainder below relies on.
    const uint32_t movingItems = moving == 0 ? 0 : std::max(1u, moving * MaximumCount / count);
    const uint32_t firstMoving = moving == count ? 0 : std::min(MaximumCount - movingItems, MaximumCount - 1);
    auto getRange = [&](const Source& source) {
        return source.isMoving ? std::pair(firstMoving, MaximumCount)
                               : std::pair(0u, moving ? firstMoving : MaximumCount);
    };
    // The same lamps always give the same groups.
    Core::Types::Random random(42);
    for (Source& source : sources) {
        auto [first, end] = getRange(source);
        source.item = first + random.Next() % (end - first);
    }
    constexpr int MaximumStepCount = 128;
    // Ends as soon as no source changes its item; the limit bounds the time spent if that takes
    // long.
    for (int step = 0; step < MaximumStepCount; ++step) {
        Vector3f centers[MaximumCount];
        uint32_t sizes[MaximumCount] = {};
        for (const Source& source : sources) {
            centers[source.item] += source.place;
            ++sizes[source.item];
        }
        for (uint32_t i = 0; i < MaximumCount; ++i) {
            // An item without sources keeps its initial centre, as there is nothing to divide by.
            if (sizes[i]) centers[i] = centers[i] / float(sizes[i]);
        }
        bool hasMoved = false;
        for (Source& source : sources) {
            auto [first, end] = getRange(source);
            uint32_t nearest = first;
            for (uint32_t i = first; i < end; ++i) {
                if ((centers[i] - source.place).GetLength() < (centers[nearest] - source.place).GetLength())
                    nearest = i;
            }
            // The exchange has to run for each source, so this can't become a short-circuiting
            // "or", which would stop assigning after the first change.
            hasMoved |= std::exchange(source.item, nearest) != nearest;
        }
        if (!hasMoved) break;
    }
    return MaximumCount;
}

// Adds onto the positions, so items_ must be fresh. Each beam counts once, which gives a lamp with
// many beams more pull than one with a single beam.
void FillLights::PlaceItems() {
    std::vector<uint32_t> counts(items_.size());
    auto add = [&](uint32_t item, const Vector3f& place) {
        items_[item].position += place;
        ++counts[item];
    };
    for (const Source& source : sources_) {
        if (source.panel) {
            add(source.item, GetPointBefore(*source.panel));
            continue;
        }
        for (const auto& beam : source.lamp->beams) add(source.item, beam->GetPointInBeam(Throw));
    }
    for (size_t i = 0; i < items_.size(); ++i) {
        // An item that got no source would otherwise divide by zero.
        items_[i].position = items_[i].position / float(std::max(counts[i], 1u));
    }
}

void FillLights::Update(const LightSources& lights, const BodyRenderer& bodies, const Model::Base::FilterSet* filter,
                        bool hasChanged) {
    const uint32_t revision = Model::Base::LightChanges + Model::Base::LightPictureChanges;
    const uint32_t pictures = bodies.HashLivePictures();
    // Both exchanges stand before the test, so that both values are stored even if one alone would
    // have been reason enough to go on.
    const bool haveLightsChanged = std::exchange(lightRevision_, revision) != revision;
    const bool havePicturesChanged = std::exchange(pictures_, pictures) != pictures;
    if (!haveLightsChanged && !havePicturesChanged && !hasChanged) return;
    if (!colors_) return;
    std::vector<Source> sources = FindSources(lights, bodies);
    // The comparison leaves out the item, which is still 0 in the new list. When nothing differs
    // the old list stays, and with it the groups.
    if (!std::ranges::equal(sources, sources_, &Source::HasSamePlace)) {
        groupCount_ = Group(sources);
        sources_ = std::move(sources);
    }
    const std::vector<Item> oldItems = std::exchange(items_, std::vector<Item>(groupCount_));
    PlaceItems();
    for (const Source& source : sources_) {
        Item& item = items_[source.item];
        if (source.panel) {
            const Object& object = source.panel->GetObject();
            if (source.panel->IsHidden() || (filter && !object.IsInLayerSet(*filter))) continue;
            if (std::optional<Glow> glow = GetGlow(*source.panel)) item.glows.push_back(std::move(*glow));
            continue;
        }
        for (const auto& beam : source.lamp->beams) {
            if (!beam->IsLit() || beam->GetCategory().IsLaser()) continue;
            item.beams.push_back(beam.get());
            item.lastChange = std::max(item.lastChange, beam->lastChange);
        }
    }

    CommandBuffer* commandBuffer = nullptr;
    for (uint32_t i = 0; i < items_.size(); ++i) {
        const Item& item = items_[i];
        // The slice of a dark item keeps its old colour, which does no harm: GetParameters leaves
        // the item out, and once it shines again it differs from its dark predecessor and is
        // drawn.
        if (item.IsDark()) continue;
        const bool isSame = i < oldItems.size() && item.beams == oldItems[i].beams &&
                            item.lastChange == oldItems[i].lastChange && item.glows == oldItems[i].glows;
        // A live picture can change while the reference to it stays equal, so items with glows are
        // drawn again whenever the hash of the pictures differs.
        if (isSame && (item.glows.empty() || !havePicturesChanged)) continue;
        if (!commandBuffer) commandBuffer = &resources_.GetRenderer().AcquireCommandBuffer();
        DrawColor(*commandBuffer, item, i);
    }
    if (commandBuffer) commandBuffer->Submit();
}

// Beams without a picture are summed here and become the clear colour, which costs no pass of
// their own. The others are added on top, one pass each, so the clear must come first.
void FillLights::DrawColor(CommandBuffer& commandBuffer, const Item& item, uint32_t slice) {
    auto hasPicture = [](const LightBeamInstance* beam) {
        return beam->GetCategory().layout == BeamCategory::Layout::Single && beam->group->GetBuffer() &&
               beam->group->GetBuffer()->beamImages;
    };
    Vector3f plain;
    for (const LightBeamInstance* beam : item.beams) {
        if (!hasPicture(beam)) plain += GetMeanColor(*beam) * GetWeight(*beam);
    }
    OutputDescriptor output;
    output.color[0] = {.texture = colors_, .slice = slice, .clear = {plain.x, plain.y, plain.z, 1}};
    commandBuffer.Append(SetOutputCommand{output});
    for (const LightBeamInstance* beam : item.beams) {
        if (!hasPicture(beam)) continue;
        const Ref<Texture>& pictures = beam->group->GetBuffer()->beamImages;
        const Vector3f color = beam->GetColor() * GetWeight(*beam);
        constexpr int32_t Texels = 32; // are fine enough
        const struct {
            Vector4f color;
            int32_t slice, level;
        } parameters = {{color.x, color.y, color.z, 1}, beam->slot, std::countr_zero(pictures->GetWidth() / Texels)};
        RunPass(commandBuffer, resources_,
                {.program = resources_.fillLightClusterLightSource,
                 .inputs = {pictures},
                 .parameters = parameters,
                 .target = colors_,
                 .slice = slice,
                 .blending = Blending::Add});
    }
    DrawGlows(commandBuffer, item.glows, slice);
}

/// Those that show the same picture at once.
void FillLights::DrawGlows(CommandBuffer& commandBuffer, std::span<const Glow> glows, uint32_t slice) {
    // Takes runs of neighbours with equal picture and colour, up to 64 at a time, so 100 equal
    // panels need two passes of 64 and 36. Equal ones with another between them aren't joined. The
    // first matches itself, so each round gets shorter.
    while (!glows.empty()) {
        const Glow& first = glows.front();
        struct {
            Vector4f color;
            alignas(16) uint32_t count = 0;
            alignas(16) Vector4f panels[64];
        } parameters;
        parameters.color = {first.color.x, first.color.y, first.color.z, 1};
        while (parameters.count < std::min(glows.size(), std::size(parameters.panels))) {
            const Glow& glow = glows[parameters.count];
            if (glow.picture != first.picture || glow.color != first.color) break;
            parameters.panels[parameters.count++] = glow.panel;
        }
        RunPass(commandBuffer, resources_,
                {.program = resources_.fillLightClusterBody,
                 .inputs = {first.picture},
                 .parameters = parameters,
                 .target = colors_,
                 .slice = slice,
                 .blending = Blending::Add});
        glows = glows.subspan(parameters.count);
    }
}

FillLights::Parameters FillLights::GetParameters(float amount) const {
    Parameters parameters;
    parameters.amount = amount;
    for (uint32_t i = 0; i < items_.size(); ++i) {
        const Vector3f& position = items_[i].position;
        // Lit items are packed together, so the slice has to travel along: if items 0 and 2 are
        // lit, count is 2 and the last components are 0 and 2.
        if (!items_[i].IsDark())
            parameters.positions[parameters.count++] = {position.x, position.y, position.z, float(i)};
    }
    return parameters;
}

} // namespace UI::Gx
