#pragma once

#include "UI/Gx/LiveTextures.h"
#include "UI/Gx/ProjectRenderer.h"
#include "UI/Gx/RenderingContext.h"
#include "UI/Gx/ScreenPass.h"

namespace UI::Gx {

/// A lit picture while it comes about: all that a pass gets. Passes meet only in the textures.
struct Frame {
    CommandBuffer& commandBuffer;
    RenderingContext& context; ///< each pass over the bodies sets its type
    ProjectRenderer& scene;
    const GlobalResources& resources;
    const LiveTextures& textures;
    PictureSize size; ///< the upper left part of the textures that is drawn

    bool HasAmbientLight() const { return context.camera.ambientIntensity > 0.001f; }
    /// Light that comes back from lit surfaces.
    bool HasFillLight() const {
        return context.camera.fillLighting && context.camera.fillAmount > 0.001f &&
               context.quality != Quality::AutomaticSimple;
    }

    /// Set by a pass whose next picture will differ although nothing changes, like drifting haze.
    bool isMoving = false;

    /// Of the textures' sides.
    Core::Types::Composite::Vector2f GetUsedPart() const;
    /// Lets draws reach only the mirror whose picture this is, if any; the output needs the stencil for it.
    StencilState GetMirrorTest() const;
    OutputDescriptor::Stencil GetMirrorMarks() const;
};

/// Over the drawn part unless the pass has a size, with the view's transforms. Light stays within the mirror whose
/// picture this is.
void RunPass(Frame& frame, ScreenPass pass);
/// Draws the bodies as passes of this type want them.
void DrawBodies(Frame& frame, PassType type, OutputDescriptor output);

} // namespace UI::Gx
