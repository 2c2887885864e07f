#pragma once

#include "UI/Gx/Drawing/ScreenPass.h"
#include "UI/Gx/Live/FrameTimes.h"
#include "UI/Gx/Live/LiveTextures.h"
#include "UI/Gx/Live/ParticleCloud.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace UI::Gx {

class BodyPass;

/// A mirror that the view sees.
struct Mirror {
    uint8_t mark = 0; ///< in the stencil of Depth, from 1
    Core::Types::Composite::Matrix4f place;
    Core::Types::Composite::Matrix4f rectangle; ///< from the unit square in X and Z
    Core::Types::Composite::Plane plane;        ///< what it shows is on the positive side
};

/// A lit picture while it comes about: all that a pass gets. Passes meet only in the textures.
struct Frame {
    CommandBuffer& commandBuffer;
    RenderingContext& context; ///< each pass over the bodies sets its type
    ProjectRenderer& scene;
    const GlobalResources& resources;
    const LiveTextures& textures;
    PictureSize size;                     ///< the upper left part of the textures that is drawn
    std::span<const Mirror> mirrors = {}; ///< none in the picture of a mirror
    FrameTimes* times = nullptr;          ///< likewise

    bool HasAmbientLight() const { return context.camera.ambientIntensity > 0.001f; }
    /// Light that comes back from lit surfaces.
    bool HasFillLight() const {
        return context.camera.fillLighting && context.camera.fillAmount > 0.001f &&
               context.quality != Quality::AutomaticSimple;
    }

    void Mark(FrameMark mark) {
        if (times) times->Mark(commandBuffer, mark);
    }

    /// Set by a pass whose next picture will differ although nothing changes, like particles.
    bool isMoving = false;
    /// The same for haze, which looks as good in few pictures a second.
    bool isHazeDrifting = false;

    std::vector<ParticleCloud> clouds = {}; ///< the farthest first

    /// Haze that lies before transparent bodies waits until these are drawn, some of it at half the size.
    bool splitsHaze = false, hasFrontHaze = false, hasHalfFrontHaze = false;

    /// Of the textures' sides.
    Core::Types::Composite::Vector2f GetUsedPart() const;
    /// Lets draws reach only the mirror whose picture this is, if any. The output needs the marks for it.
    StencilState GetMirrorTest() const { return GetMarkTest(context.mirror.mark); }
    static StencilState GetMarkTest(uint8_t mark);
    OutputDescriptor::Stencil GetMarks() const;
};

/// Over the drawn part unless the pass has a size, with the view's transforms. In the picture of a mirror only around
/// it, and light stays wholly within.
void RunPass(Frame& frame, ScreenPass pass);
/// Draws the bodies as passes of this type want them.
void DrawBodies(Frame& frame, PassType type, OutputDescriptor output);
/// The same with draws of the caller's own; BodyPass::Place prepares the encoder for each body.
void DrawBodies(Frame& frame, PassType type, OutputDescriptor output,
                const std::function<void(BodyPass&, RenderCommandEncoder&)>& draw);

} // namespace UI::Gx
