/*
 * Walks through the bodies that a pass concerns and issues the draws that suit it. Draw chooses
 * the list and the blending, then DrawInstance lets Place reject a body or set its matrix and
 * culling before the pass decides on the method. The encoder's state is shared by all these
 * methods and carries over from one body to the next. A method that changes it must therefore put
 * it back, or set it anew for each body of its pass.
 */
#include "UI/Gx/Scene/BodyPass.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/LightSphere.h"
#include "Model/Base/Surfaces/MaterialProperty.h"
#include "UI/Gx/ObjectPicks.h"
#include "UI/Gx/Overlays/ViewColors.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Plane;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using LineStyle = BodyMesh::LineStyle;

namespace {

// A negative determinant means that the matrix swaps left and right, as scaling by (-1, 1, 1)
// does, which also reverses the winding of triangles.
bool IsMirrored(const Matrix4f& matrix) {
    return matrix.GetDeterminant() < 0;
}

// Compares two corners of the box with each plane, whose normal points inwards. If even the corner
// farthest along the normal lies behind, the whole box is outside; if just the nearest does, the
// plane cuts it. For a box from x = 0 to 2, the plane x >= 3 gives -1 for the far corner and so
// Outside, while x >= 1 gives 1 and -1 and so Intersecting. A box near a corner of the frustum may
// count as intersecting though it lies outside, which costs a draw but loses nothing.
Frustum::Result Test(const Frustum& frustum, const BoundingBox& box) {
    Frustum::Result result = Frustum::Inside;
    for (const Plane& plane : frustum.planes) {
        auto corner = [&](bool farthest) {
            return Vector3f{
                (plane.a > 0) == farthest ? box.maximum.x : box.minimum.x,
                (plane.b > 0) == farthest ? box.maximum.y : box.minimum.y,
                (plane.c > 0) == farthest ? box.maximum.z : box.minimum.z,
            };
        };
        if (plane.GetDistance(corner(true)) < 0) return Frustum::Outside;
        if (plane.GetDistance(corner(false)) < 0) result = Frustum::Intersecting;
    }
    return result;
}

} // namespace

void BodyPass::ResetState() {
    encoder_.ResetState();
    // With Less, a surface at equal depth doesn't replace the one already there. Methods that need
    // LessOrEqual ask for it themselves.
    encoder_.state.depthCompare = Compare::Less;
    encoder_.state.depthWrite = true;
}

void BodyPass::Draw() {
    ResetState();
    const BodyRenderer& bodies = scene_.GetBodies();
    switch (context_.pass) {
    case PassType::DesignTransparent:
        // Wireframes aren't blended, even though DrawDesign gives their colors an alpha.
        if (context_.view.solidFaces) {
            encoder_.SetBlendState(Blending::Over);
        }
        // Blending one color over another depends on the order, so these bodies come sorted for
        // the view.
        for (const BodyRenderInstance* instance : bodies.SortTransparent(context_)) DrawInstance(*instance);
        return;
    case PassType::Forward:
        // Light adds up to the same sum in any order, so the luminous bodies need no sorting.
        encoder_.SetBlendState(Blending::Add);
        for (const BodyRenderInstance* instance : bodies.GetLuminous()) DrawInstance(*instance);
        return;
    case PassType::GBuffer:
        encoder_.SortDraws();
        break;
    default:
        break;
    }
    for (const auto& instance : bodies.GetInstances()) DrawInstance(*instance);
    // Comes after all bodies, because it overwrites their depth.
    if (context_.pass == PassType::Depth) DrawFocusPlanes();
}

// The tests that need no matrix come first. The encoder's model matrix is already replaced when
// the frustum test fails, so after false a caller must not go on drawing with it.
bool BodyPass::Place(const BodyRenderInstance& instance) {
    const Model::Base::Object& object = instance.GetObject();
    if (!instance.GetMesh()) return false;
    if (!context_.IsObjectVisible(object, context_.showsSelection && object.Selected)) return false;
    // As bodies, focus planes appear when they are shown solid, or in the heatmap pass. For
    // finding points, DrawFocusPlanes draws them separately.
    if (object.GetObjectType() == Model::Base::ObjectType::FocusPlane) {
        const bool isSolid = context_.focusPlanes == ViewportOptions::FocusPlanes::Solid;
        if (!context_.IsFocusPlaneShown(object) || !(isSolid || context_.pass == PassType::Heatmap)) return false;
    }
    // In a plot, a symbol can stand for the fixture, and then its bodies stay away.
    if (object.GetObjectType() == Model::Base::ObjectType::Fixture && IsPlot() &&
        static_cast<const Model::Base::Fixture&>(object).IsPlotSymbolUsed(context_.view.projection)) {
        return false;
    }
    encoder_.model = instance.GetMatrix(context_);
    BoundingSphere bounds = instance.GetBounds(encoder_.model);
    if (context_.frustum.Test(bounds.center, bounds.radius) == Frustum::Outside) return false;

    const MaterialRecord* material = instance.GetMaterial();
    // Without a material nothing tells that the back can be left out, so both sides are drawn.
    encoder_.state.cull = material && !material->traits.isTwoSided ? CullMode::Back : CullMode::None;
    // Mirrors turn the surfaces inside out.
    encoder_.state.frontCounterClockwise = IsMirrored(encoder_.model) == (context_.mirror.mark != 0);
    return true;
}

void BodyPass::DrawInstance(const BodyRenderInstance& instance) {
    if (!Place(instance)) return;
    switch (context_.pass) {
    case PassType::GBuffer:
        DrawToGBuffer(instance);
        break;
    case PassType::Forward:
        DrawLuminous(instance);
        break;
    case PassType::Selection:
        DrawForSelection(instance);
        break;
    case PassType::RectangleSelection:
        DrawForRectangle(instance);
        break;
    case PassType::Depth:
        UseProgram(resources_.viewportSelection);
        instance.GetMesh()->DrawSurfaces(encoder_);
        break;
    case PassType::Design:
        // Transparent bodies wait for the DesignTransparent pass, which blends them over the
        // finished opaque ones. PlotOrigins has no such second pass here and draws them at once.
        if (instance.IsTransparent()) break;
        [[fallthrough]];
    case PassType::PlotOrigins:
    case PassType::DesignTransparent:
        DrawDesign(instance);
        DrawMaterialMapping(instance);
        break;
    case PassType::SelectionOutline: {
        encoder_.state.depthCompare = Compare::LessOrEqual;
        encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = -2; // its own surface may be a little nearer
        ViewColors colors = ViewColors::Get(context_, instance.GetObject());
        DrawAllLines(*instance.GetMesh(), colors.GetLineColor(), colors.lineWeight * context_.pixelsPerPoint);
        DrawMaterialMapping(instance);
        break;
    }
    // The remaining passes draw no bodies from here. Place has still prepared the encoder by then.
    default:
        break;
    }
}

void BodyPass::UseProgram(const ProgramPair& program) {
    encoder_.state.vertexProgram = program.vertex;
    encoder_.state.fragmentProgram = program.fragment;
}

// --- lit views ---

void BodyPass::DrawToGBuffer(const BodyRenderInstance& instance) {
    const MaterialRecord* material = instance.GetMaterial();
    if (!material || instance.IsTransparent()) return;
    // A body with pixels enters the G-buffer with its plain surface. Its own material follows in
    // DrawPixels, in the Forward pass.
    if (const BodyRenderInstance::Pixels* pixels = instance.GetPixels()) material = pixels->surface.Get();
    const BodyRenderer::SurfacePrograms& programs =
        scene_.GetBodies().GetSurfacePrograms(*instance.GetMesh(), material->HasTextures());
    const bool isFocusPlane = instance.GetObject().GetObjectType() == Model::Base::ObjectType::FocusPlane;
    // Set for every body, also to 0, since otherwise the bias of a focus plane would stay on for
    // the bodies after it.
    encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = isFocusPlane ? FocusPlaneBias : 0;
    encoder_.state.material = material->resource;
    encoder_.state.vertexProgram = programs.gBufferVertex;
    encoder_.state.fragmentProgram = context_.mirror.mark ? programs.mirroredFragment : programs.gBufferFragment;
    instance.GetMesh()->DrawSurfaces(encoder_);
}

void BodyPass::DrawLuminous(const BodyRenderInstance& instance) {
    // DrawPixels sets its own depth bias and blending and restores the state afterwards.
    if (instance.GetPixels()) return DrawPixels(instance);
    encoder_.state.material = instance.GetMaterial()->resource;
    encoder_.state.depthCompare = Compare::LessOrEqual;
    encoder_.state.depthBias = -2.5f; // the same surface is there already
    if (const Model::Base::LightSphere* glow = instance.GetSource().glow) {
        constexpr float Limit = 60000; // what the picture's numbers hold
        const Vector3f light = glow->GetState().Parameters.GetSurfaceLight();
        UseProgram(resources_.emissiveColor);
        // Each channel is cut by itself: (90000, 45000, 1000) becomes (60000, 45000, 1000), so
        // very bright colored light loses some of its hue.
        encoder_.SetParameters(ParameterSlot::Fragment0, Vector4f{std::min(light.x, Limit), std::min(light.y, Limit),
                                                                  std::min(light.z, Limit), 1});
    } else {
        UseProgram(resources_.emissiveMaterial);
    }
    instance.GetMesh()->DrawSurfaces(encoder_);
}

/// Where the surface has holes, its strips first darken what lies behind them.
void BodyPass::DrawPixels(const BodyRenderInstance& instance) {
    // Needs a body whose look has pixels and whose source has the grid, as neither is tested here.
    const BodyRenderInstance::Pixels& pixels = *instance.GetPixels();
    const Model::Base::PixelGrid& grid = *instance.GetSource().pixels;
    // Textures, blending and depth settings change below, and the next body must not inherit them.
    const DrawState before = encoder_.state;
    encoder_.state.material = instance.GetMaterial()->resource;
    encoder_.state.depthCompare = Compare::LessOrEqual;
    encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = -1;
    encoder_.SetPixelScaleParameters(grid.cell, grid.luminance);
    if (pixels.strips) {
        // Multiplying comes before adding, or the strips would dim the light of their own pixels
        // too. They write no depth.
        encoder_.SetBlendState(Blending::Multiply);
        encoder_.state.depthWrite = false;
        encoder_.state.textures[0] = pixels.strips;
        UseProgram(resources_.transparentPanelObscuring);
        instance.GetMesh()->DrawSurfaces(encoder_);
    }
    encoder_.SetBlendState(Blending::Add);
    // Cells without width give off no light, but the strips above have still darkened the
    // background.
    if (grid.cell.x > 0) {
        encoder_.state.textures[0] = pixels.mask;
        UseProgram(resources_.emissivePanel);
        instance.GetMesh()->DrawSurfaces(encoder_);
    }
    encoder_.state = before;
}

// --- picking ---

void BodyPass::DrawFocusPlanes() {
    // They lie before everything, the nearest before the others.
    encoder_.ResetState();
    UseProgram(resources_.viewportSelection);
    encoder_.state.depthWrite = true;
    // The first round ignores depth and replaces what the bodies left; the second sorts the planes
    // among themselves. Say a wall has depth 0.1 and the planes 0.3 and 0.6, drawn in that order.
    // After the first round 0.6 remains, in the second 0.3 passes and 0.6 fails, so the nearest
    // plane wins although the wall was nearer.
    for (Compare compare : {Compare::Always, Compare::LessOrEqual}) {
        encoder_.state.depthCompare = compare;
        for (const BodyRenderInstance* instance : scene_.GetBodies().GetFocusPlanes()) {
            // Place isn't called for these, so its test for a mesh is repeated here.
            if (!context_.IsFocusPlaneShown(instance->GetObject()) || !instance->GetMesh()) continue;
            encoder_.model = instance->GetMatrix(context_);
            instance->GetMesh()->DrawSurfaces(encoder_);
        }
    }
}

void BodyPass::DrawForSelection(const BodyRenderInstance& instance) {
    uint32_t number = context_.picks->GetNumber(instance.GetObject());
    // An object without a number writes neither number nor depth, so a click goes through to what
    // lies behind it.
    if (number == 0) return;
    encoder_.SetFragmentParameterInt(int32_t(number));
    DrawNumber(instance, resources_.viewportSelection);
}

void BodyPass::DrawForRectangle(const BodyRenderInstance& instance) {
    Model::Base::Object& object = instance.GetObject();
    BoundingBox extent = object.GetExtent({.view = context_.view.projection,
                                           .space = context_.view.modelSpace,
                                           .plotAdjustments = true,
                                           .style = context_.view.plotStyle});
    // The box settles most of the question without the graphics card. An object without a valid
    // extent counts as cut by the rectangle, so that its drawn shape decides.
    Frustum::Result place = extent.valid ? Test(context_.pickFrustum, extent) : Frustum::Intersecting;
    if (place == Frustum::Outside) return;
    if (place == Frustum::Inside) {
        std::vector<Model::Base::Object*>& inside = context_.picks->whollyInside;
        // An object may have several bodies. Comparing with the last entry is enough to drop
        // repeats as long as its bodies follow each other.
        if (inside.empty() || inside.back() != &object) inside.push_back(&object);
        return;
    }
    uint32_t number = context_.picks->GetNumber(object);
    if (number == 0) return;
    encoder_.SetFragmentParameterGrid(ObjectPicks::MapWidth, number);
    encoder_.state.depthCompare = Compare::Off; // what others hide counts as well
    DrawNumber(instance, resources_.viewportMultiSelection);
}

// In a wireframe only edges and loose lines can be hit, and a click between them reaches what is
// behind. Thin lines do here, as the picking programs don't widen any.
void BodyPass::DrawNumber(const BodyRenderInstance& instance, const ProgramPair& program) {
    UseProgram(program);
    if (context_.view.solidFaces) {
        instance.GetMesh()->DrawSurfaces(encoder_);
    } else {
        instance.GetMesh()->DrawEdges(encoder_, LineStyle::Thin);
    }
    instance.GetMesh()->DrawLines(encoder_, LineStyle::Thin);
}

// --- flat views ---

void BodyPass::DrawDesign(const BodyRenderInstance& instance) {
    BodyMesh& mesh = *instance.GetMesh();
    ViewColors colors = ViewColors::Get(context_, instance.GetObject());
    Color line = colors.GetLineColor(), fill = colors.fill;
    float width = colors.lineWeight * context_.pixelsPerPoint;
    if (context_.pass == PassType::DesignTransparent) {
        // Transparency runs from 0 to 1 and the fraction is cut off: 0.25 gives 0.75 * 255 =
        // 191.25, so an alpha of 191.
        line.alpha = fill.alpha = uint8_t((1 - instance.GetMaterial()->description.transparency) * 255);
    }
    // The order matters: a plot's outlined bodies keep their fill even when the view shows no
    // solid faces. Outside plots, edges are added to filled bodies just for emphasis, and loose
    // lines otherwise take the fill color.
    if (IsPlot() && instance.GetSource().hasOutline) {
        DrawOutlined(mesh, fill, line, width);
    } else if (!context_.view.solidFaces) {
        DrawAllLines(mesh, line, width);
    } else if (IsPlot() || colors.emphasis) {
        DrawSolidWithEdges(mesh, fill, line, width);
    } else {
        DrawColoredSurfaces(mesh, fill);
        mesh.DrawLines(encoder_, UseLines(fill, width));
    }
}

// Binds program and color and returns the style that fits them. The following draw must use that
// style, because wide lines have vertices of another form. As an argument of a draw, the call is
// finished before the draw begins.
LineStyle BodyPass::UseLines(Color color, float width) {
    encoder_.SetColorParameters(color, int32_t(context_.output.colors), 0);
    if (!IsPlot() && context_.pass != PassType::SelectionOutline) {
        UseProgram(resources_.viewportColor);
        return LineStyle::Thin;
    }
    UseProgram(resources_.viewportColorLine);
    encoder_.SetVertexParameterFloat(width);
    return LineStyle::Wide;
}

void BodyPass::DrawColoredSurfaces(const BodyMesh& mesh, Color color) {
    // The program is chosen anew for each fill, since UseLines may have left that for lines.
    UseProgram(IsPlot() ? resources_.viewportColor : resources_.viewportCAD);
    encoder_.SetColorParameters(color, int32_t(context_.output.colors), 0);
    mesh.DrawSurfaces(encoder_);
}

void BodyPass::DrawAllLines(BodyMesh& mesh, Color color, float width) {
    LineStyle style = UseLines(color, width);
    mesh.DrawEdges(encoder_, style);
    mesh.DrawLines(encoder_, style);
}

void BodyPass::DrawSolidWithEdges(BodyMesh& mesh, Color fill, Color line, float width) {
    // Pushed back, the surfaces leave their edges visible.
    encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = 1;
    DrawColoredSurfaces(mesh, fill);
    encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = 0;
    // Edges at the same depth as something already drawn should still show. Less returns at the
    // end for the next body's fill.
    encoder_.state.depthCompare = Compare::LessOrEqual;
    DrawAllLines(mesh, line, width);
    encoder_.state.depthCompare = Compare::Less;
}

// Edges are drawn at twice the width because half of it gets covered: a width of 1.5 gives 3, of
// which the outer 1.5 stays visible. The bias grows with the width, so that the fill also wins
// over broad edges.
void BodyPass::DrawOutlined(BodyMesh& mesh, Color fill, Color line, float width) {
    // Pulled forward, the surfaces cover the inner half of the edges and all that lie between them.
    mesh.DrawEdges(encoder_, UseLines(line, 2 * width));
    encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = -width;
    encoder_.state.depthCompare = Compare::LessOrEqual;
    DrawColoredSurfaces(mesh, fill);
    encoder_.state.depthBias = encoder_.state.slopeScaledDepthBias = 0;
    encoder_.state.depthCompare = Compare::Less;
    // Loose lines come after the fill, which would otherwise cover them, and in single width, as
    // no half of them is hidden.
    mesh.DrawLines(encoder_, UseLines(line, width));
}

// Shows how the texture lies on a selected body. Only the encoder's state is restored, while its
// model matrix stays changed, so this has to be the last draw of a body.
void BodyPass::DrawMaterialMapping(const BodyRenderInstance& instance) {
    const BodyRenderInstance::Source& source = instance.GetSource();
    const MaterialRecord* material = instance.GetMaterial();
    if (!context_.showsMaterialMapping || !source.canMapMaterial || !source.material || !material) return;
    if (!context_.showsSelection || !instance.GetObject().Selected || !material->description.baseColorTexture) return;

    const DrawState before = encoder_.state;
    // The left factor acts first: the mapping is placed on the body, then moves with it.
    const Matrix4f place = source.material->MappingTransformation.Get() * encoder_.model;
    encoder_.model = place;
    if (!context_.view.solidFaces) {
        UseProgram(resources_.uiTexture);
        encoder_.SetBlendState(Blending::Over);
        encoder_.SetColorParameters({255, 255, 255, 128}, int32_t(context_.output.colors), 0);
        encoder_.state.textures[0] = material->description.baseColorTexture;
        encoder_.state.vertexBuffer = resources_.quadXY;
        encoder_.state.vertexOffsets = {};
        encoder_.Draw(PrimitiveKind::TriangleStrip, 4);
        // Takes back the blending and the texture before the box is drawn.
        encoder_.state = before;
    }
    if (const auto& region = context_.mappingRegion) {
        // Heights count from the other end here. With left 0.25, right 0.75, bottom 0 and top 0.5,
        // x from 0 to 1 becomes 0.25 to 0.75, and y from 0 to 1 becomes 0.5 to 1.
        encoder_.model = Matrix4f::Scaling(region->right - region->left, region->top - region->bottom, 1) *
                         Matrix4f::Translation(region->left, 1 - region->top, 0) * place;
    }
    UseProgram(resources_.lineStippling);
    encoder_.SetColorParameters(Color::White(), int32_t(context_.output.colors), 0);
    encoder_.state.depthCompare = Compare::LessOrEqual;
    encoder_.state.vertexBuffer = resources_.materialMappingBox;
    encoder_.state.vertexOffsets = {};
    encoder_.Draw(PrimitiveKind::LineList, 12);
    encoder_.state = before;
}

} // namespace UI::Gx
