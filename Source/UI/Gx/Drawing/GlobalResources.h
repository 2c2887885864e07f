/*
 * Holds the programs, pictures and basic shapes that drawing code shares, as constant members
 * which are filled while the object is constructed. The initialisers beside the members do the
 * loading, so the order of declaration is also the order of creation, and a new program needs no
 * more than a new line here. Each program passes through Load, which notes a failure for Create to
 * check. Pictures are optional, and whoever uses one has to test it for null.
 */
#pragma once

#include "UI/Gx/Drawing/ShaderVariantCache.h"

namespace UI::Gx {

// Holds references, so several pairs can share one program, as the two panel pairs do. In
// resources that Create has returned neither half is null, because a failed Load makes Create
// return null.
struct ProgramPair {
    Core::Types::Ref<Shader> vertex, fragment;
};

/// What all views and overlays share, made once after the renderer and dropped before it. Never changes.
class GlobalResources final {
  public:
    /// Null when a program is missing or the card is full; a missing picture only leaves its member null.
    static std::unique_ptr<GlobalResources> Create(Renderer& renderer);

    Renderer& GetRenderer() const { return renderer_; }

  private:
    using Program = Core::Types::Ref<Shader>;
    using Picture = Core::Types::Ref<Core::Imaging::Image>;

    // Does not report failure itself: it can leave null programs behind with complete_ set to
    // false. Create is what looks at that, so new objects have to come from there.
    explicit GlobalResources(Renderer& renderer);

    Program Load(ShaderKind kind, const std::string& name);
    // The suffix is part of the name that is looked up: "Panel" becomes "PanelVS" here and
    // "PanelFS" in LoadFS.
    Program LoadVS(const char* name) { return Load(ShaderKind::Vertex, std::string(name) + "VS"); }
    Program LoadFS(const char* name) { return Load(ShaderKind::Fragment, std::string(name) + "FS"); }
    ProgramPair LoadPair(const char* name) { return {LoadVS(name), LoadFS(name)}; }
    // Static, as it needs neither the renderer nor complete_. The name goes without folder and
    // extension: "Dot" loads "Images/Dot.png".
    static Picture LoadImage(const char* name);
    // Null when the picture is missing or the texture cannot be created; neither touches
    // complete_.
    Core::Types::Ref<Texture> CreatePicture(const char* name);

    Renderer& renderer_;
    // Has to stay above the programs. Members are initialised in the order of declaration, and
    // each Load writes to this one; declared further down, it would be set back to true after a
    // failure had been noted. The same goes for renderer_, which Load and the variants use.
    bool complete_ = true;

  public:
    /// For programs that come in several variants.
    ShaderVariantCache variants{renderer_};

    const Program partialScreenspace = LoadVS("PartialScreenspace");

    const ProgramPair emissiveMaterial = LoadPair("EmissiveMaterial");
    const ProgramPair emissiveColor = LoadPair("EmissiveColor");
    // Written out because the names of the two halves differ, which LoadPair cannot express.
    const ProgramPair emissivePanel{LoadVS("Panel"), LoadFS("EmissivePanel")};
    // Takes the vertex program from emissivePanel, so it has to be declared after it; before, it
    // would copy a reference that does not exist yet.
    const ProgramPair transparentPanelObscuring{emissivePanel.vertex, LoadFS("TransparentPanelObscuring")};
    const ProgramPair transparentDepth = LoadPair("TransparentDepth");
    const ProgramPair particle = LoadPair("Particle");
    const Program particleBeamShading = LoadFS("ParticleBeamShading");
    const Program particleLaserShading = LoadFS("ParticleLaserShading");
    const Program particleOmniShading = LoadFS("ParticleOmniShading");
    const ProgramPair varianceShadowMap = LoadPair("VarianceShadowMap");
    const ProgramPair viewportCAD = LoadPair("ViewportCAD");
    const ProgramPair viewportColor = LoadPair("ViewportColor");
    const ProgramPair viewportColorLine = LoadPair("ViewportColorLine");
    const ProgramPair lineStippling = LoadPair("LineStippling");
    const ProgramPair viewportSelection = LoadPair("ViewportSelection");
    const ProgramPair viewportMultiSelection = LoadPair("ViewportMultiSelection");
    const ProgramPair uiColor = LoadPair("UIColor");
    const ProgramPair uiTexture = LoadPair("UITexture");
    const Program fxaa = LoadFS("Fxaa");

    const Program deferredLaserShading = LoadFS("DeferredLaserShading");
    const Program deferredOmniLightShading = LoadFS("DeferredOmniLightShading");
    const ProgramPair volumetricLaserLighting = LoadPair("VolumetricLaserLighting");
    const Program volumetricOmniLighting = LoadFS("VolumetricOmniLighting");
    const Program volumetricTransparentOmniLighting = LoadFS("VolumetricTransparentOmniLighting");
    const Program volumetricTransparentLaserLighting = LoadFS("VolumetricTransparentLaserLighting");
    // Not a pair under one name: the fragment program that follows has "Array" in its name, the
    // vertex program does not.
    const Program apertureEmissiveVertex = LoadVS("ApertureEmissive");
    const Program apertureEmissive = LoadFS("ApertureEmissiveArray");
    const Program apertureGBuffer = LoadFS("ApertureGBuffer");
    const Program apertureQuad = LoadVS("ApertureQuad");
    const Program apertureShape = LoadFS("ApertureShape");
    const Program apertureEffect = LoadFS("ApertureEffect");
    const Program apertureIntensity = LoadFS("ApertureIntensity");
    const Program apertureTexture = LoadFS("ApertureTexture");
    const Program apertureColor = LoadFS("ApertureColor");
    const ProgramPair apertureVideoTexture = LoadPair("ApertureVideoTexture");
    const ProgramPair apertureVertexColor = LoadPair("ApertureVertexColor");

    const Program deferredAmbientShadingSSAO = LoadFS("DeferredAmbientShadingSSAO");
    const Program heatmapBeamShading = LoadFS("HeatmapBeamShading");
    const Program heatmapOmniShading = LoadFS("HeatmapOmniShading");
    const Program heatmapProcessing = LoadFS("HeatmapProcessing");
    const Program fillLightClusterLightSource = LoadFS("FillLightClusterLightSource");
    const Program fillLightClusterBody = LoadFS("FillLightClusterBody");
    const Program volumetricFillLighting = LoadFS("VolumetricFillLighting");
    const Program volumetricTransparentFillLighting = LoadFS("VolumetricTransparentFillLighting");
    const Program deferredReflections = LoadFS("DeferredReflections");
    const Program ssao = LoadFS("SSAO");
    const Program ssaoProcessing = LoadFS("SSAOProcessing");

    const Program bilateralUpsampling2x = LoadFS("BilateralUpsampling2x");
    const Program smoothBilateralUpsampling = LoadFS("SmoothBilateralUpsampling");
    const Program pointInterpolation = LoadFS("PointInterpolation");
    const Program bilinearInterpolation = LoadFS("BilinearInterpolation");
    const Program bilinearDepthInterpolation = LoadFS("BilinearDepthInterpolation");
    const Program bilinearInterpolationMAD = LoadFS("BilinearInterpolationMAD");
    const Program bilinearScaling = LoadFS("BilinearScaling");
    const Program hdrOutput = LoadFS("HDROutput");
    const Program depthBufferDownsampling2x = LoadFS("DepthBufferDownsampling2x");
    const Program depthBufferDownsamplingPoint = LoadFS("DepthBufferDownsamplingPoint");
    const Program depthBufferDownsampling = LoadFS("DepthBufferDownsampling");

    // Blur runs one of these two, the second when its description sets clampsToHalfFloats. Both
    // get the same parameters, so their uniform blocks have to stay alike.
    const Program gaussianBlur = LoadFS("GaussianBlur");
    const Program gaussianBlurFP16Clamp = LoadFS("GaussianBlurFP16Clamp");
    const Program postExposure = LoadFS("PostExposure");
    const Program postBloomDownscale = LoadFS("PostBloomDownscale");
    const Program luminanceInitial = LoadFS("LuminanceInitial");
    const Program luminanceDownscale = LoadFS("LuminanceDownscale");
    const Program luminanceFinal = LoadFS("LuminanceFinal");
    const Program luminanceAdaptation = LoadFS("LuminanceAdaptation");

    // From here to the dot these are images in memory and not textures, so they cannot be bound to
    // a pass as they are. A missing one is null and does not make Create fail.
    const Picture liveInformationIcons = LoadImage("LiveInformationIcons");
    const Picture cameraWidget = LoadImage("CameraWidget");
    const Picture reportItemWidget = LoadImage("ReportItemWidget");
    const Picture smokeWidget = LoadImage("SmokeWidget");
    const Picture focusPlaneWidget = LoadImage("FocusPlaneWidget");
    const Picture reflectionPlaneWidget = LoadImage("ReflectionPlaneWidget");
    const Picture dot = LoadImage("Dot");

    /// The structure of haze.
    const Core::Types::Ref<Texture> noise;
    /// By ParticleSource::Kinds.
    const Core::Types::Ref<Texture> particlePictures[3] = {CreatePicture("GasParticle"), CreatePicture("FireParticle"),
                                                           CreatePicture("WaterParticle")};
    /// Lines: the unit square and its diagonals, z = 0.
    const Core::Types::Ref<VertexBuffer> materialMappingBox;
    /// Strips over the unit square with texture coordinates, whose upper left is where y or z is largest.
    const Core::Types::Ref<VertexBuffer> quadXY, quadXZ;
};

} // namespace UI::Gx
