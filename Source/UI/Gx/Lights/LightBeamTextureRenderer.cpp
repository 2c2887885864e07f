/*
 * Draws two pictures of a beam, the spread of its intensity and the image in its light, each into
 * the slice that the beam's slot names. An image is built up in layers: aperture shapes add light,
 * a video or laser picture works on or replaces them, and wheels multiply the result. Prism and
 * frost then need passes of their own, which go through a pair of scratch textures. Beams of equal
 * resolution share such a pair, so its content counts only within one call. Both pictures end with
 * fresh mipmaps, and the slot has to be assigned beforehand, since -1 would become a huge slice
 * number.
 */
#include "UI/Gx/Lights/LightBeamTextureRenderer.h"

#include "UI/Gx/Lights/BeamEffects.h"
#include "UI/Gx/Lights/VideoPlacement.h"

namespace UI::Gx {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Model::Base::ApertureFamily;
using Aperture = Model::Base::LightBeam::ApertureConfiguration;
using Emission = Model::Base::LightBeam::Emission;

namespace {

/// Turns the places in a texture about its centre.
Matrix4f GetTextureTransform(float degrees) {
    // Factors apply from left to right: the centre moves to the origin, the turn happens there,
    // and the centre moves back. Without the shifts the picture would swing about a corner.
    return Matrix4f::Translation(-0.5f, -0.5f, 0) * Matrix4f::RotationZ(degrees * Degree) *
           Matrix4f::Translation(0.5f, 0.5f, 0);
}

/// In diameters of the picture: how far the blades of each aperture type are out of focus.
float GetFrameFadeRange(uint32_t apertureType) {
    // The aperture type is the index, so the entries have to keep the order of the types. Types
    // past the end get 0, which the caller raises to one texel.
    constexpr float Ranges[] = {0.01f, 0, 0.0625f, 0.09375f, 0.109375f, 0.078125f, 0.078125f, 0.09375f, 0.09375f};
    return apertureType < std::size(Ranges) ? Ranges[apertureType] : 0;
}

} // namespace

/// The block of ApertureEffect.glsl.
struct LightBeamTextureRenderer::Effect {
    // The padding brings the header to 32 bytes, so that the facets start on a multiple of 16 as a
    // shader block expects. A pass fills either the frost or the prism part and leaves the other
    // at zero.
    Vector2f frost = {};
    float prismScale = 0, prismRotation = 0;
    int32_t prismFacetCount = 0;
    int32_t padding[3] = {};
    Vector4f prismFacets[32] = {};
};

LightBeamTextureRenderer::LightBeamTextureRenderer(GlobalResources& resources, TextureCache& textures)
    : resources_(resources)
    , textures_(textures) {}

Core::Types::Ref<Texture>
LightBeamTextureRenderer::GetPhotometricTexture(const Model::Base::PhotometricDataImage& image) {
    // A reference into the cache, so the assignment below also stores the texture. Pixels that
    // change under the same identifier aren't uploaded again. An image with the wrong number of
    // pixels gives null and is tried anew at the next call.
    Ref<Texture>& texture = photometricTextures_[image.identifier];
    if (!texture && image.pixels.size() == image.Size * image.Size) {
        texture = resources_.GetRenderer().CreateTexture(
            {.name = "Photometric Data", .format = TextureFormat::R8, .width = image.Size, .height = image.Size},
            std::as_bytes(std::span(image.pixels)));
    }
    return texture;
}

const LightBeamTextureRenderer::ProcessingTextures&
LightBeamTextureRenderer::GetProcessingTextures(uint32_t resolution) {
    // Two textures, because a pass can't read the one it draws into. The float format leaves room
    // for sums above 1 where apertures overlap.
    ProcessingTextures& textures = processingTextures_[resolution];
    for (Ref<Texture>* texture : {&textures.first, &textures.second}) {
        if (*texture) continue;
        *texture = resources_.GetRenderer().CreateTexture({.name = "Beam Processing",
                                                           .format = TextureFormat::R11G11B10Float,
                                                           .width = resolution,
                                                           .height = resolution});
    }
    return textures;
}

void LightBeamTextureRenderer::DrawQuad(RenderCommandEncoder& encoder, const Ref<Shader>& program,
                                        const Matrix4f& transform, const Matrix4f& textureTransform) {
    // Textures, fragment parameters and blending are the caller's business and have to be set
    // before. The transforms of the callers count on a quad from -1 to 1. The model matrix is
    // written at each call, so none is left over from the quad before.
    encoder.state.vertexProgram = resources_.apertureQuad;
    encoder.state.fragmentProgram = program;
    encoder.SetParameters(ParameterSlot::Vertex0, textureTransform);
    encoder.model = transform;
    encoder.Draw(PrimitiveKind::TriangleStrip, 4);
}

void LightBeamTextureRenderer::FillWithColor(RenderCommandEncoder& encoder, const Vector3f& color) {
    // The blending in force decides what this does: with blending off it replaces the picture,
    // which is how black wipes out the aperture shapes.
    encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{color.x, color.y, color.z, 1});
    DrawQuad(encoder, resources_.apertureColor);
}

void LightBeamTextureRenderer::RenderIntensity(const LightBeamInstance& beam, const Ref<Texture>& intensities,
                                               CommandBuffer& commandBuffer) {
    const Parameters& p = beam.GetParameters();
    // The same flag picks the cone in GetCone(), so the picture and the angle it is stretched over
    // belong together.
    auto image = beam.GetState().UsePhotometry ? &Model::Base::BeamPhotometry::OuterImage
                                               : &Model::Base::BeamPhotometry::EdgeImage;
    const auto &narrow = p.MinZoomPhotometry.*image, &wide = p.MaxZoomPhotometry.*image;
    RenderCommandEncoder encoder(
        commandBuffer,
        {.color = {{.texture = intensities, .slice = uint32_t(beam.slot)}}, .depth = {}, .stencil = {}, .images = {}});
    // Both ends of the zoom are needed for a mixture; with one of them missing no quad is drawn.
    if (narrow && wide) {
        encoder.state.textures[0] = GetPhotometricTexture(*narrow);
        encoder.state.textures[1] = GetPhotometricTexture(*wide);
        // The two numbers add up to 1: a zoom of 0.25 gives 0.25 and 0.75.
        encoder.SetParameters(ParameterSlot::Fragment0, Vector2f{p.Zoom, 1 - p.Zoom});
        // Negative, because the matrix turns the places that are looked up, and the picture then
        // appears turned the other way.
        DrawQuad(encoder, resources_.apertureIntensity, {}, GetTextureTransform(-p.FilamentAngle));
    }
    encoder.GenerateMipmaps(intensities, uint32_t(beam.slot));
}

void LightBeamTextureRenderer::RenderImage(const LightBeamInstance& beam, const Ref<Texture>& images,
                                           CommandBuffer& commandBuffer) {
    const Parameters& p = beam.GetParameters();
    const Prism prism = FindPrism(p);
    const float frost = ComputeFrostAmount(p);
    const uint32_t slice = uint32_t(beam.slot);
    // Without prism and frost the layers go straight into the beam's slice, which saves the
    // scratch textures and a pass.
    const bool isDirect = !prism.frame && frost <= 0;
    // A copy of the pair, so the swap further down exchanges only these local references and not
    // those in the cache.
    ProcessingTextures processing;
    if (!isDirect) processing = GetProcessingTextures(beam.GetCategory().imageResolution);
    {
        // The braces end this encoder before ApplyEffect() opens its own and reads what was drawn
        // here.
        RenderCommandEncoder encoder(
            commandBuffer, {.color = {{.texture = isDirect ? images : processing.first, .slice = isDirect ? slice : 0}},
                            .depth = {},
                            .stencil = {},
                            .images = {}});
        DrawApertureShapes(encoder, beam, prism.frame != nullptr, frost);
        // Relies on the order of the enumeration: kinds after Light show a picture that comes from
        // outside. A video picture takes precedence over a laser picture.
        if (beam.GetBeam().EmissionKind > Emission::Light) {
            if (beam.GetState().VideoPicture) {
                DrawVideoImage(encoder, beam);
            } else if (beam.GetState().LaserPicture) {
                DrawLaserImage(encoder, beam);
            } else {
                FillWithColor(encoder, {}); // no signal, no light
            }
        }
        DrawWheels(encoder, p);
    }
    // Copied first, for the blurred picture reaches beyond the one that a facet shows.
    float size = 1;
    if (prism.frame) {
        Effect effect = {.prismScale = prism.GetExtent(), .prismRotation = prism.rotation * Degree};
        float largest = 0;
        if (prism.frame->facets) {
            for (const Model::Base::GoboFacet& facet : prism.frame->facets->list) {
                // The block has room for 32 facets; further ones are left out.
                if (effect.prismFacetCount == int32_t(std::size(effect.prismFacets))) break;
                // Written this way round, the test also drops a size that isn't a number.
                if (!(facet.size > 0)) continue;
                effect.prismFacets[effect.prismFacetCount++] = {facet.offset, facet.direction, facet.size, 0};
                largest = std::max(largest, facet.size);
            }
        }
        // The blur comes after the copying and so has to shrink with the copies. A largest facet
        // of 0.5 in an extent of 2 gives 0.25, and a frost of 0.1 becomes 0.025. Without a usable
        // facet the frost keeps its full strength.
        if (largest > 0) size = largest / effect.prismScale;
        if (frost <= 0) {
            ApplyEffect(commandBuffer, processing.first, images, slice, effect);
        } else {
            // The slice has to wait for the frost. After the swap `first` again holds the newest
            // picture, so the frost passes work the same with or without a prism.
            ApplyEffect(commandBuffer, processing.first, processing.second, 0, effect);
            std::swap(processing.first, processing.second);
        }
    }
    // Blurs along X into the scratch texture, then along Y into the slice. The second pass has to
    // read the result of the first, or only one direction would be soft.
    if (frost > 0) {
        ApplyEffect(commandBuffer, processing.first, processing.second, 0, Effect{.frost = {frost * size, 0}});
        ApplyEffect(commandBuffer, processing.second, images, slice, Effect{.frost = {0, frost * size}});
    }
    // Has to come last, as the smaller levels are made from the finished picture.
    RenderCommandEncoder(commandBuffer, {}).GenerateMipmaps(images, slice);
}

void LightBeamTextureRenderer::ApplyEffect(CommandBuffer& commandBuffer, const Ref<Texture>& source,
                                           const Ref<Texture>& target, uint32_t slice, const Effect& effect) {
    // Source and target must be different textures.
    RenderCommandEncoder encoder(
        commandBuffer, {.color = {{.texture = target, .slice = slice}}, .depth = {}, .stencil = {}, .images = {}});
    encoder.state.textures[0] = source;
    encoder.SetParameters(ParameterSlot::Fragment0, effect);
    DrawQuad(encoder, resources_.apertureEffect);
}

void LightBeamTextureRenderer::DrawApertureShapes(RenderCommandEncoder& encoder, const LightBeamInstance& beam,
                                                  bool hasPrism, float frost) {
    const Parameters& p = beam.GetParameters();
    const Model::Base::LightBeam& source = beam.GetBeam();
    const ApertureFamily family = Model::Base::GetApertureFamily(source.ApertureType);
    // Goes to the shader as it lies in memory. The alignment moves the colour from byte 56 to byte
    // 64, since a block starts a vector of three on a multiple of 16.
    struct {
        float frameDepths[4] = {}, frameAngles[4] = {};
        float framesAngle = 0, frameFadeRange = 0, irisRadius = 0;
        float panelPixelCount = 0, panelPixelRatio = 0, aspect = 1;
        alignas(16) Vector3f color;
    } shape;
    // Rings have no blades; their values stay zero.
    if (family != ApertureFamily::Ring) {
        // The copy doesn't check the room: there must be no more than four insertions.
        std::ranges::copy(p.BladeInsertions, shape.frameDepths);
        for (int i = 0; i < 4; ++i) shape.frameAngles[i] = p.BladeAngles[i] * Degree;
        shape.framesAngle = p.AccessoryValue * Degree;
    }
    // At least one texel, or the edges would show steps: with 256 texels a range of 0 becomes
    // 1/256.
    shape.frameFadeRange =
        std::max(GetFrameFadeRange(source.ApertureType), 1 / float(beam.GetCategory().imageResolution));
    // The radius stays 0 where no iris is wanted. An iris of 0.5 with a frost of 1 gives 0.5 * 0.7
    // = 0.35, and a closed one still keeps the fade range, so it differs from none.
    if (family == ApertureFamily::Circle && (p.Iris > 0 || hasPrism || frost > 0)) {
        // Leaves room for a soft edge before the beam ends; frost has widened it.
        shape.irisRadius = std::max((1 - p.Iris) * (1 - 0.3f * frost), shape.frameFadeRange);
    }

    encoder.SetBlendState(Blending::Add);
    // Colours and configurations share their index, so there must be a configuration for each
    // colour.
    for (size_t i = 0; i < beam.GetColors().size(); ++i) {
        const Aperture& aperture = source.Configurations[i];
        // Half sizes, in the unit of MaxExtent, because the quad already reaches from -1 to 1.
        Vector2f half = {aperture.DimA / 2, aperture.DimA / 2};
        if (family == ApertureFamily::Rectangle) half.y = aperture.DimB / 2;
        if (family == ApertureFamily::Ring) half = {aperture.DimB / 2, aperture.DimB / 2};
        if (family == ApertureFamily::Line) half.y = 1;
        if (source.EmissionKind == Emission::VideoSurface && beam.GetColors().size() == 1) {
            half = {source.MaxExtent / 2, source.MaxExtent / 2}; // its lens stretches the picture
        }
        // Rounded, because a division such as 0.32 / 0.02 may miss the whole number 16 by a
        // little.
        if (source.ApertureType == Model::Base::ApertureTypes::Panel && aperture.DimC > 0) {
            shape.panelPixelCount = std::round(aperture.DimA / aperture.DimC);
            shape.panelPixelRatio = aperture.DimD / aperture.DimC;
            shape.aspect = aperture.DimA > 0 ? aperture.DimB / aperture.DimA : 1;
        }
        shape.color = beam.GetColors()[i];
        encoder.SetParameters(ParameterSlot::Fragment0, shape);
        // Makes MaxExtent fill the picture: a DimA of 0.1 in an extent of 0.4 gives 0.05 * 5 =
        // 0.25, a quarter of the width. Y of the centre is negated, as it runs the other way in
        // the picture.
        float scale = 2 / source.MaxExtent;
        DrawQuad(encoder, resources_.apertureShape,
                 Matrix4f::Scaling(half.x, half.y, 1) *
                     Matrix4f::Translation(aperture.Center.x, -aperture.Center.y, 0) *
                     Matrix4f::Scaling(scale, scale, 1));
    }
    // What follows may fill the picture with black, which would change nothing if it were added.
    encoder.SetBlendState(Blending::Off);
}

void LightBeamTextureRenderer::DrawVideoImage(RenderCommandEncoder& encoder, const LightBeamInstance& beam) {
    Ref<Texture> texture = textures_.Get(*beam.GetState().VideoPicture);
    if (!texture) return;
    const Parameters& p = beam.GetParameters();
    const bool isSurface = beam.GetBeam().EmissionKind == Emission::VideoSurface;
    // A projected picture is the only light there is, so the shapes go. A surface keeps its lit
    // apertures, and the video is multiplied onto them.
    if (!isSurface) FillWithColor(encoder, {});
    VideoCorners corners = isSurface ? PlaceSurfaceVideo(p.Segment, p.Scale)
                                     : PlaceProjectedVideo(p.Scale, p.Keystone, beam.GetBeam().PictureAspect);
    static const VertexElementDescriptor Layout =
        VertexElementDescriptor().Add(VertexSemantic::Position, 2).Add(VertexSemantic::TexCoord, 3);
    // Two floats of position and three of texture coordinates, just as the layout says; a new
    // member has to go into both.
    static_assert(sizeof(VideoCorner) == 20);
    encoder.ResetState();
    if (isSurface) encoder.SetBlendState(Blending::Multiply);
    encoder.state.vertexProgram = resources_.apertureVideoTexture.vertex;
    encoder.state.fragmentProgram = resources_.apertureVideoTexture.fragment;
    encoder.state.textures[0] = texture;
    encoder.SetVertexData(Layout, corners.corners, sizeof corners.corners);
    encoder.Draw(PrimitiveKind::TriangleStrip, 4);
    encoder.ResetState();
}

void LightBeamTextureRenderer::DrawLaserImage(RenderCommandEncoder& encoder, const LightBeamInstance& beam) {
    using Point = Communication::Base::LaserImage::Point;
    struct Vertex {
        Vector2f position;
        Vector4f color;
    };
    FillWithColor(encoder, {});

    const float resolution = float(beam.GetCategory().imageResolution);
    const float inner = (resolution - 2) / resolution; // an empty texel all around
    // The width falls as the angle grows, so a line stays equally thin in the beam when the zoom
    // spreads the picture: twice the angle, half the width. The lower limit avoids a division by
    // zero. The blur is one texel.
    const float size = 0.05729578f / std::max(beam.GetEdgeAngle(), 0.01f) * inner, blur = 1 / resolution;
    const std::vector<Point> points = beam.GetState().LaserPicture->GetPoints();
    // The lines of a flat figure are as wide as any others.
    auto place = [scale = beam.GetParameters().Scale](const Point& point) {
        return Vector2f{(point.x - 0.5f) * scale.x, (point.y - 0.5f) * scale.y};
    };
    std::vector<Vertex> vertices;
    auto addQuad = [&](const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d) {
        // Two triangles that share the side from b to c, so the corners have to come in the order
        // of a strip.
        vertices.insert(vertices.end(), {a, b, c, b, c, d});
    };
    for (size_t i = 0; i < points.size(); ++i) {
        // The figure is closed: the first line starts at the last point. A single point is its own
        // predecessor and becomes a dot.
        const Point &from = points[i == 0 ? points.size() - 1 : i - 1], &to = points[i];
        // A line has the colour of the point where it ends; black means a move without light.
        if (to.red == 0 && to.green == 0 && to.blue == 0) continue;
        auto getColor = [&](uint8_t scale, float alpha) {
            // Both factors run to 255, so the product is brought back to 1: full red with a scale
            // of 51 gives 0.2.
            float factor = float(scale) / (255.0f * 255.0f);
            return Vector4f{float(to.red) * factor, float(to.green) * factor, float(to.blue) * factor, alpha};
        };
        Vector2f start = place(from), end = place(to);
        // Compares the points before scaling, so that a line squeezed flat isn't taken for a dot.
        // A dot is a square as wide as a line.
        if (from.x == to.x && from.y == to.y) {
            Vector4f color = getColor(255, 1);
            auto corner = [&](float x, float y) { return Vertex{end + Vector2f{x, y} * (size / 2), color}; };
            addQuad(corner(-1, -1), corner(1, -1), corner(-1, 1), corner(1, 1));
            continue;
        }
        // Also keeps the length below from being zero, by which the direction is divided.
        if (start == end) continue; // seen from its end
        Vector2f along = end - start;
        Vector2f across = Vector2f{-along.y, along.x} * (1 / std::hypot(along.x, along.y));
        // The light falls off over one texel around the nominal edge: a size of 0.01 and a blur of
        // 0.004 give 0.003 and 0.007, with half the light at 0.005. A line thinner than the blur
        // has no full core, only the two slopes.
        float core = std::max(size - blur, 0.0f) / 2, edge = (size + blur) / 2;
        // From one side to the other: nothing, full light, full light, nothing.
        const std::pair<float, float> steps[] = {{-edge, 0}, {-core, 1}, {core, 1}, {edge, 0}};
        for (int step = 0; step < 3; ++step) {
            auto [near, nearAlpha] = steps[step];
            auto [far, farAlpha] = steps[step + 1];
            addQuad({start + across * near, getColor(to.startScale, nearAlpha)},
                    {end + across * near, getColor(to.endScale, nearAlpha)},
                    {start + across * far, getColor(to.startScale, farAlpha)},
                    {end + across * far, getColor(to.endScale, farAlpha)});
        }
    }
    if (vertices.empty()) return;
    static const VertexElementDescriptor Layout =
        VertexElementDescriptor().Add(VertexSemantic::Position, 2).Add(VertexSemantic::Color, 4);
    encoder.ResetState();
    // Lines that cross add their light, and alpha carries the soft edge.
    encoder.SetBlendState(Blending::AddByAlpha);
    encoder.state.vertexProgram = resources_.apertureVertexColor.vertex;
    encoder.state.fragmentProgram = resources_.apertureVertexColor.fragment;
    encoder.SetVertexData(Layout, vertices.data(), uint32_t(vertices.size() * sizeof(Vertex)));
    // Points lie between -0.5 and 0.5 at full scale. With 256 texels they end at 254 / 256, one
    // texel short of the border.
    encoder.model = Matrix4f::Scaling(2 * inner, 2 * inner, 1);
    encoder.Draw(PrimitiveKind::TriangleList, uint32_t(vertices.size()));
    encoder.ResetState();
}

void LightBeamTextureRenderer::DrawWheels(RenderCommandEncoder& encoder, const Parameters& p) {
    // Each frame can only filter what is already there. Where no quad lies, the light stays as it
    // is.
    encoder.SetBlendState(Blending::Multiply);
    for (const FrameDescription& frame : p.SlotFrames) {
        if (!frame.IsScrollingPicture()) DrawFrame(encoder, frame, {}, -p.SlotFramesAngle);
    }
    for (uint32_t wheel = 0; wheel < Parameters::WheelCount; ++wheel) {
        const float fraction = p.WheelFractions[wheel], rotation = p.WheelRotations[wheel];
        auto draw = [&](const FrameDescription& frame, float offset) {
            // Scrolling pictures are drawn only for the active frame, which is recognised by its
            // address; GetActiveFrame() therefore has to return a reference to a frame in these
            // parameters, not to a copy.
            if (!frame.IsScrollingPicture()) {
                DrawFrame(encoder, frame, Matrix4f::Translation(offset, 0, 0), rotation);
            } else if (p.WheelScrolls[wheel] > 0 && &frame == &p.GetActiveFrame(wheel)) {
                // The factor says how much of the long picture the beam shows.
                float factor = frame.factor > 0 ? frame.factor : 1;
                // With a factor of 1, a scroll just above 0 puts the top of the picture at -1,
                // where it begins to come in; at 1 it reaches from -3 to 1 and fills the view, and
                // at 3 it has left. The turn comes last and so also turns the direction of travel.
                DrawFrame(encoder, frame,
                          Matrix4f::Translation(0, p.WheelScrolls[wheel] * factor - 1 - factor / 2, 0) *
                              Matrix4f::Scaling(2 / factor, 2 / factor, 1) *
                              Matrix4f::RotationZ(p.WheelAngles[wheel] * Degree),
                          rotation);
            }
        };
        // Neighbours are 2 apart, the width of a quad, so they meet without a gap. At a fraction
        // of 0.25 this one moves to -0.5 and ends at 0.5, where the next, at 1.5, begins.
        draw(p.WheelFrames[wheel], -2 * fraction);
        if (fraction > 0) draw(p.NextWheelFrames[wheel], 2 - 2 * fraction);
    }
    encoder.SetBlendState(Blending::Off);
}

void LightBeamTextureRenderer::DrawFrame(RenderCommandEncoder& encoder, const FrameDescription& frame,
                                         const Matrix4f& transform, float rotation) {
    // Prisms are passed over here because RenderImage() applies them to the finished layers.
    if (frame.IsFilter()) {
        encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{frame.color.x, frame.color.y, frame.color.z, 1});
        DrawQuad(encoder, resources_.apertureColor, transform);
    } else if (!frame.IsPrism() && frame.image) {
        encoder.state.textures[0] = textures_.Get(*frame.image);
        // Without a texture the light passes as through an open slot.
        if (encoder.state.textures[0]) {
            // The texture turns and not the quad, whose corners would otherwise leave parts of the
            // beam uncovered.
            DrawQuad(encoder, resources_.apertureTexture, transform, GetTextureTransform(-rotation));
        }
    }
}

} // namespace UI::Gx
