/*
 * Renders flat mirrors by drawing the scene again for each. FindMirrors picks the mirrors in view
 * and numbers them, DrawMirrors draws the scene from behind each one and copies the result to
 * Reflections, and AddReflections adds that to the surfaces whose stencil holds the mirror's
 * number. The mirrored frames use the main frame's own textures and overwrite them, so DrawMirrors
 * must run before the main picture is drawn.
 */
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The part of a picture around the mirror, from its upper left at 0 to its lower right at 1.
ViewportOptions::Region FindRegion(const RenderingContext& context, const Matrix4f& rectangle) {
    // Starts inside out, so that a first corner at 0.3 sets both left and right to 0.3. Corners
    // beyond the picture are not clamped: one at -0.5 gives a left of -0.5.
    ViewportOptions::Region region = {1, 1, 0, 0};
    // The low bit is x and the high bit z, so corner 2 is (0, 0, 1); the rectangle's matrix
    // expects coordinates from 0 to 1.
    for (int corner = 0; corner < 4; ++corner) {
        auto place =
            context.ProjectToScreen(Vector3f::TransformBy({float(corner & 1), 0, float(corner >> 1)}, rectangle));
        if (!place) return {0, 0, 1, 1}; // reaches behind the camera
        const float x = place->x / float(context.width), y = place->y / float(context.height);
        region = {std::min(region.left, x), std::min(region.top, y), std::max(region.right, x),
                  std::max(region.bottom, y)};
    }
    return region;
}

/// Writes each mirror's number where nothing but scenery can hide it.
void MarkMirrors(const Frame& frame, CommandBuffer& commandBuffer) {
    OutputDescriptor output;
    output.depth.texture = output.stencil.texture = frame.textures[Depth];
    RenderCommandEncoder encoder(commandBuffer, output);
    encoder.SetViewport(0, 0, float(frame.size.width), float(frame.size.height));
    encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
    encoder.state.vertexProgram = frame.resources.viewportSelection.vertex;
    encoder.state.vertexBuffer = frame.resources.quadXZ;
    encoder.state.depthCompare = Compare::Less;
    encoder.state.depthWrite = true;
    // Replaces the number only where the depth test passes. As depth is written too, the nearest
    // of overlapping mirrors keeps its number, whatever their order.
    const StencilFace mark{.pass = StencilOperation::Replace};
    for (const Mirror& mirror : frame.mirrors) {
        encoder.state.stencil = {.enabled = true, .front = mark, .back = mark, .reference = mirror.mark};
        encoder.model = mirror.rectangle;
        encoder.Draw(PrimitiveKind::TriangleStrip, 4);
    }
}

/// The same view from behind the mirror.
RenderingContext GetMirroredView(const RenderingContext& context, const Mirror& mirror) {
    RenderingContext result = context;
    Matrix4f turn = mirror.place;
    turn.Invert();
    // Into the mirror's space, flipped along its normal, and back. For a level mirror at height 2,
    // a camera at height 5 comes to -1.
    turn = turn * Matrix4f::Scaling(1, -1, 1) * mirror.place;
    // The world is mirrored before the usual view applies, which also reverses the winding of its
    // triangles.
    result.viewMatrix = turn * context.viewMatrix;
    result.cameraPosition = Vector3f::TransformBy(context.cameraPosition, turn);
    result.cameraDirection = Vector3f::RotateBy(context.cameraDirection, turn);
    result.cameraUp = Vector3f::RotateBy(context.cameraUp, turn);
    // Objects are tested against this frustum, for instance in FindClouds, so it has to follow the
    // mirrored view.
    result.frustum = Frustum::FromMatrix(result.viewMatrix * result.projectionMatrix);
    result.mirror = {mirror.mark, mirror.plane, FindRegion(context, mirror.rectangle)};
    return result;
}

} // namespace

std::vector<Mirror> FindMirrors(const RenderingContext& context, const ProjectRenderer& scene) {
    std::vector<Mirror> mirrors;
    for (const Model::Base::ReflectionPlane* object : scene.GetReflectionPlanes()) {
        if (!context.IsObjectVisible(*object, false)) continue;
        Mirror mirror;
        mirror.place = object->Transformation.Get() * object->MotionTransformation.Get();
        const Vector3f normal = mirror.place.GetAxis(1);
        // The plane through the mirror's centre: facing up at height 2 it is (0, 1, 0, -2), and a
        // camera at height 5 has the distance 3.
        mirror.plane = {normal.x, normal.y, normal.z, -Dot(normal, mirror.place.GetTranslation())};
        // Centres the unit square before scaling, so a width of 2 reaches from -1 to 1.
        mirror.rectangle =
            Matrix4f::Translation(-0.5f, 0, -0.5f) * Matrix4f::Scaling(object->Width, 1, object->Depth) * mirror.place;
        // The lower side is dull.
        if (!mirror.rectangle.IsValid() || mirror.plane.GetDistance(context.cameraPosition) <= 0) continue;
        const Vector3f center = mirror.place.GetTranslation();
        // From the centre to a corner: 2.5 for an unscaled mirror of 3 by 4.
        const float radius = (Vector3f::TransformBy({0, 0, 0}, mirror.rectangle) - center).GetLength();
        if (context.frustum.Test(center, radius) == Frustum::Outside) continue;
        // Counts from 1, on which DrawMirrors relies to know the first one. MaximumMirrorCount has
        // to fit into 8 bits.
        mirror.mark = uint8_t(mirrors.size() + 1);
        mirrors.push_back(mirror);
        if (mirrors.size() == MaximumMirrorCount) break;
    }
    return mirrors;
}

void DrawMirrors(Frame& frame) {
    for (const Mirror& mirror : frame.mirrors) {
        RenderingContext context = GetMirroredView(frame.context, mirror);
        Frame reflection{.commandBuffer = frame.resources.GetRenderer().AcquireCommandBuffer(),
                         .context = context,
                         .scene = frame.scene,
                         .resources = frame.resources,
                         .textures = frame.textures,
                         .size = frame.size};
        // Numbers all mirrors at once, ahead of the first reflection and in its command buffer;
        // the later ones build on that.
        if (mirror.mark == 1) MarkMirrors(frame, reflection.commandBuffer);
        DrawScene(reflection);
        RunPass(reflection, {.program = frame.resources.bilinearInterpolation,
                             .inputs = {frame.textures[Light]},
                             .target = frame.textures[Reflections]});
        // The next view changes the lights' buffers.
        reflection.commandBuffer.Submit();
        // Smoke or flicker seen only in a mirror must keep the main picture moving as well.
        frame.isMoving |= reflection.isMoving;
        frame.isHazeDrifting |= reflection.isHazeDrifting;
    }
}

void AddReflections(Frame& frame) {
    const LiveTextures& textures = frame.textures;
    for (const Mirror& mirror : frame.mirrors) {
        RunPass(frame, {.program = frame.resources.deferredReflections,
                        .inputs = {textures[DepthCopy], textures[BaseColor], textures[Normals], textures[Properties],
                                   textures[Reflections]},
                        .parameters = mirror.plane,
                        .target = textures[Light],
                        .bodies = textures[Depth],
                        .stencil = Frame::GetMarkTest(mirror.mark),
                        .blending = Blending::Add});
    }
}

} // namespace UI::Gx
