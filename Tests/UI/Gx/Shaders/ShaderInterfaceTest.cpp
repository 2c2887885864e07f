/*
 * Compiles the embedded programs and compares the uniform blocks that OpenGL reports with the
 * layouts listed here. GetExpectedBlocks turns the list into a map for one stage, GetBlocks builds
 * a map of the same form from a program, and the test looks up each block it found among the
 * expected ones. Both maps must use the same keys: a block's own name, or the program's name where
 * the block is called ParameterBuffer.
 */
#include "UI/Gx/Gpu/OpenGl.h"

#include "Application/Resources/EmbeddedResources.h"
#include "UI/Gx/Drawing/ShaderPack.h"
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <map>
#include <sstream>

namespace UI::Gx {

namespace {

/// What a uniform block looks like to the renderer.
struct BlockLayout {
    const char* names; // of blocks, or of the programs whose ParameterBuffer it is
    // -1 where no block is expected in that stage; one that is found there anyway fails the
    // comparison.
    int vertexBinding, fragmentBinding;
    // Pairs of a name and a byte offset, separated by spaces. Adjoining literals are joined
    // without a gap, so one that goes on in the next line needs a space at its end.
    const char* members; // each with its offset
};

// Blocks with the same binding, such as ReflectionParameterBuffer and SelectionBuffer at 21, can't
// be fed separately within one program, since a binding point holds one buffer. "plane 0 enabled
// 16" is a vector of four floats followed by an integer.
const BlockLayout Layouts[] = {
    {"ViewDataConstantBuffer", 0, 16,
     "view 0 projection 64 viewProjectionInverse 128 projectionInverse 192 cameraPosition 256 viewportSize 272 "
     "viewportScale 280"},
    {"MaterialBuffer", 2, 17,
     "baseColor 0 emissiveColor 16 roughness 32 metallic 36 emissivity 40 fluorescence 44 backprojection 48 "
     "generateTextureCoordinates 52 useBaseColorTexture 56 useNormalTexture 60 forwardise 64 useMetallicTexture 68 "
     "useRoughnessTexture 72 useOcclusionTexture 76 useEmissiveTexture 80 useFluorescenceTexture 84 normalScale 88 "
     "occlusionStrength 96 tint 100 frost 104 alphaCutoff 108 textureMatrix 112"},
    {"ReflectionParameterBuffer", -1, 21, "plane 0 enabled 16"},
    {"SelectionBuffer", -1, 21, "rectangle 0"},
    {"ViewportColorLineVS", 3, -1, "lineWidth 0"},
    {"ViewportColorFS ViewportColorLineFS ViewportCADFS LineStipplingFS UIColorFS UITextureFS", -1, 19,
     "color 0 colorSpace 16 textureColoring 20"},
    {"EmissiveColorFS", -1, 19, "Color 0"},
    {"ViewportSelectionFS", -1, 19, "Id 0"},
    {"ViewportMultiSelectionFS", -1, 19, "id2DX 0 id2DInsideY 4 id2DOutsideY 8 id 12"},
    {"BilinearInterpolationMADFS", -1, 19, "multiply 0 add 16"},
    {"BilinearScalingFS HDROutputFS", -1, 19, "Scaling 0 Clamp 8"},
    {"BilinearDepthInterpolationFS DepthBufferDownsamplingFS LuminanceInitialFS", -1, 19, "Scaling 0"},
    {"SmoothBilateralUpsamplingFS", -1, 19, "Scaling 0 HighResScaling 8"},
    {"DeferredAmbientShadingSSAOFS", -1, 19, "ambientLightColor 0"},
    {"SSAOFS", -1, 19, "inputSize 0"},
    {"SSAOProcessingFS", -1, 19, "direction 0"},
    {"GaussianBlurFS GaussianBlurFP16ClampFS", -1, 19, "BlurSamples 0 BlurDirection 16 BlurOffsetsAndWeights[0] 32"},
    {"BeamLightSources", 8, 24,
     "beams[0].BeamIndex 0 beams[0].IntensityIndex 4 beams[0].IsConeShape 8 beams[0].ConeHeight 12 beams[0].Color 16 "
     "beams[0].Position 32 beams[0].ApertureCenter 48 beams[0].Direction 64 beams[0].CosHalfFieldAngle 80 "
     "beams[0].HalfFieldAngle 84 beams[0].FieldScale 88 beams[0].VortexBleedFrom 92 beams[0].VortexBleedTo 96 "
     "beams[0].FieldSlope 100 beams[0].PlainFieldSlope 104 "
     "beams[0].ImageTextureMatrixTranspose 112 beams[0].ShadowTextureMatrixTranspose 176 beams[0].ApertureCount 240 "
     "beams[0].ApertureModelSize 244 beams[0].ApertureRound 248 beams[0].CanUseSingleIntensity 252 "
     "beams[0].ApertureDataStart 256 beams[0].BoostVolumetricSampleCount 260 beams[0].UseMaskMap 264 "
     "beams[0].MaskMapInvLodBase 268 beams[0].UseIntensityMap 272 beams[0].FrustumPlanes[0] 288 "
     "beams[0].InvCosMaxAngle 384 beams[0].MaxAngleIntensity 388 beams[0].AperturesArea 392 beams[0].ShadowReach 396"},
    {"LightSources", 8, 24,
     "spheres[0].Color 0 spheres[0].Position 16 spheres[0].ShadowPosition 32 spheres[0].LightRadius 48 "
     "spheres[0].MaxDistance 52 spheres[0].CutoffFadeStart 56 spheres[0].CutoffFadeRange 60 spheres[0].ImageIndex 64"},
    {"VolumetricParams", -1, 19,
     "fogTime 0 maxRange 4 smokeCount 8 omniSampleCount 12 beamSampleCount 16 beamBoostSampleCount 20 "
     "beamMaskTextureInvLod 24 smokeTransforms[0] 32 smokeParameters[0] 288"},
    {"PanelParameterBuffer", 3, 19, "cellTransform 0 luminance 64"},
    {"ParticleFS ParticleBeamShadingFS ParticleOmniShadingFS ParticleLaserShadingFS", -1, 19, "light 0"},
    {"ApertureEmissiveVS", 3, -1,
     "emitterSize 0 lightIndex 8 apertureDataStart 12 lensShape 16 lensRipples 20 showsPicture 24 panelPixelRatio 28 "
     "panelPixelCount 32"},
    {"LensBuffer", -1, 19,
     "emitterSize 0 lightIndex 8 apertureDataStart 12 lensShape 16 lensRipples 20 showsPicture 24 panelPixelRatio 28 "
     "panelPixelCount 32"},
    {"LightIndex", -1, 20, "lightIndex 0"},
    {"ApertureQuadVS", 3, -1, "textureTransform 0"},
    {"ApertureColorFS", -1, 19, "color 0"},
    {"ApertureIntensityFS", -1, 19, "intensityTextureAFactor 0 intensityTextureBFactor 4"},
    {"ApertureShapeFS", -1, 19,
     "frameDepths 0 frameAngles 16 framesAngle 32 frameFadeRange 36 irisRadius 40 panelPixelCount 44 panelPixelRatio "
     "48 "
     "aspect 52 color 64"},
    {"ApertureEffectFS", -1, 19,
     "frost 0 prismScale 8 prismRotation 12 prismFacetCount 16 prismFacets[0].offset 32 prismFacets[0].direction 36 "
     "prismFacets[0].size 40 prismFacets[0].padding 44"},
    {"TransparentShadingBasePassFS", -1, 19, "ambientLightColor 0 viewportScaling 16"},
    {"DeferredReflectionsFS", -1, 19, "plane 0"},
    {"FillLightClusterLightSourceFS", -1, 19, "color 0 textureIndex 16 textureLevel 20"},
    {"FillLightClusterBodyFS", -1, 19, "color 0 panelCount 16 panels[0] 32"},
    {"FillParameters", -1, 20, "fillPositions[0] 0 fillCount 256 fillAmount 260"},
    {"HeatmapProcessingFS", -1, 19, "Scaling 0 Min 8 Max 12"},
    {"PostBloomDownscaleFS", -1, 19, "bloomAmount 0"},
    {"LuminanceAdaptationFS", -1, 19, "DeltaTime 0"},
    {"FxaaFS", -1, 19, "outputScale 0"},
    {"PostExposureFS", -1, 19,
     "exposureCompensation 0 autoExposure 4 colorSpace 8 hueClamp 12 whiteBalanceTransform 16 tsParams.log10_minX 80 "
     "tsParams.log10_minY 84 tsParams.minY 88 tsParams.minSlope 92 tsParams.log10_midX 96 tsParams.log10_maxX 100 "
     "tsParams.log10_maxY 104 tsParams.maxY 108 tsParams.maxSlope 112 tsParams.coefs[0] 128"},
};

struct Block {
    // An unknown name looked up in a map yields this too: no binding and no members, which no
    // block found in a program equals.
    int binding = -1;
    std::map<std::string, int> offsets;
    friend bool operator==(const Block&, const Block&) = default;
};

// Gives the layouts for one stage, with an entry for each name. Names that share a row get copies
// of the same block.
std::map<std::string, Block> GetExpectedBlocks(bool isVertex) {
    std::map<std::string, Block> blocks;
    for (const BlockLayout& layout : Layouts) {
        Block block = {isVertex ? layout.vertexBinding : layout.fragmentBinding, {}};
        std::istringstream names(layout.names), members(layout.members);
        std::string name;
        // Stops at the first pair that can't be read. A member without its offset would thus end
        // the list early, and those after it would be missing from the expected block.
        for (int offset; members >> name >> offset;) block.offsets[name] = offset;
        while (names >> name) blocks[name] = block;
    }
    return blocks;
}

// Asks a linked program for its active uniforms and groups them by block; this needs a current
// OpenGL context. The program's name serves as the key for a ParameterBuffer.
std::map<std::string, Block> GetBlocks(GLuint program, const std::string& programName) {
    std::map<std::string, Block> blocks;
    GLint count = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        char name[256], blockName[256];
        GLint block, offset, binding;
        glGetActiveUniformName(program, i, sizeof name, nullptr, name);
        glGetActiveUniformsiv(program, 1, &i, GL_UNIFORM_BLOCK_INDEX, &block);
        glGetActiveUniformsiv(program, 1, &i, GL_UNIFORM_OFFSET, &offset);
        // Samplers and other uniforms outside blocks have the index -1 and no offset to compare.
        if (block < 0) continue;
        glGetActiveUniformBlockName(program, block, sizeof blockName, nullptr, blockName);
        glGetActiveUniformBlockiv(program, block, GL_UNIFORM_BLOCK_BINDING, &binding);
        std::string member = name, owner = blockName;
        // For a block with an instance name OpenGL puts the block's name in front:
        // MaterialBuffer.roughness becomes roughness, as in the list.
        if (member.starts_with(owner + ".")) member.erase(0, owner.size() + 1);
        // The first element of an array stands for all.
        if (size_t index = member.find('['); index != member.npos && member[index + 1] != '0') continue;
        // Many programs have a ParameterBuffer with members of their own, so the block's name
        // alone would not tell which layout to expect. The first member found creates the entry
        // and later ones add to it.
        Block& found = blocks[owner == "ParameterBuffer" ? programName : owner];
        found.binding = binding;
        found.offsets[member] = offset;
    }
    return blocks;
}

} // namespace

using ShaderInterface = ShaderRunner;

TEST_F(ShaderInterface, OfEveryProgramIsTheRenderers) {
    int programs = 0;
    Device::Scope scope(renderer->GetDevice());
    // The table ends with an entry whose name is null.
    for (const Core::Resources::Entry* entry = EmbeddedResources; entry->name; ++entry) {
        std::string name = entry->name;
        if (!name.ends_with(".cso")) continue;
        SCOPED_TRACE(name);
        ++programs;
        // The entry point is part of the resource's name; what isn't marked as a vertex program is
        // taken for a fragment program.
        bool isVertex = name.find("_VSMain_") != name.npos;
        std::string error;
        auto shader = Shader::Create(renderer->GetDevice(), isVertex ? ShaderKind::Vertex : ShaderKind::Fragment,
                                     LoadShaderText(name).value_or(""), &error);
        // A failure here ends the whole test, since the code below needs the program. The
        // comparisons further down let the loop go on when they fail.
        ASSERT_TRUE(shader) << error;

        // Without a slash, rfind gives npos, and adding 1 wraps to 0. The program's name ends at
        // the first underscore of the whole path, so folders must have none: a path that begins
        // with Shaders/FxaaFS_ gives start 8 and length 14 - 8 = 6.
        size_t start = name.rfind('/') + 1;
        // Made anew for each program, because it depends on the stage and because looking up an
        // unknown name below adds an entry.
        std::map<std::string, Block> expected = GetExpectedBlocks(isVertex);
        for (const auto& [owner, block] : GetBlocks(shader->GetName(), name.substr(start, name.find('_') - start))) {
            EXPECT_EQ(block.binding, expected[owner].binding) << owner;
            // Compares the whole map, so a member too many, a missing one and a moved one all
            // fail.
            EXPECT_EQ(block.offsets, expected[owner].offsets) << owner;
        }
    }
    // With an empty table or other resource names the loop would pass without having checked
    // anything.
    EXPECT_GT(programs, 60);
}

} // namespace UI::Gx
