#include "UI/Gx/Gpu/OpenGl.h"

#include "Application/Resources/EmbeddedResources.h"
#include "UI/Gx/ShaderPack.h"
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <map>
#include <sstream>

namespace UI::Gx {

namespace {

/// What a uniform block looks like to the renderer.
struct BlockLayout {
    const char* names; // of blocks, or of the programs whose ParameterBuffer it is
    int vertexBinding, fragmentBinding;
    const char* members; // each with its offset
};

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
    {"BilinearScalingFS", -1, 19, "Scaling 0 Clamp 8"},
    {"BilinearDepthInterpolationFS DepthBufferDownsamplingFS DepthBufferDownsamplingCopyFS LuminanceInitialFS", -1, 19,
     "Scaling 0"},
    {"BilateralUpsamplingFS", -1, 19, "Scaling 0 HighResScaling 8"},
    {"DeferredAmbientShadingSSAOFS", -1, 19, "ambientLightColor 0"},
    {"SSAOFS", -1, 19, "inputSize 0"},
    {"SSAOProcessingFS", -1, 19, "direction 0"},
    {"GaussianBlurFS GaussianBlurFP16ClampFS", -1, 19, "BlurSamples 0 BlurDirection 16 BlurOffsetsAndWeights[0] 32"},
    {"PostBloomDownscaleFS", -1, 19, "bloomAmount 0"},
    {"LuminanceAdaptationFS", -1, 19, "DeltaTime 0"},
    {"FxaaFS", -1, 19, "outputScale 0"},
    {"PostExposureFS", -1, 19,
     "exposureCompensation 0 autoExposure 4 colorSpace 8 hueClamp 12 whiteBalanceTransform 16 tsParams.log10_minX 80 "
     "tsParams.log10_minY 84 tsParams.minY 88 tsParams.minSlope 92 tsParams.log10_midX 96 tsParams.log10_maxX 100 "
     "tsParams.log10_maxY 104 tsParams.maxY 108 tsParams.maxSlope 112 tsParams.coefs[0] 128"},
};

struct Block {
    int binding = -1;
    std::map<std::string, int> offsets;
    friend bool operator==(const Block&, const Block&) = default;
};

std::map<std::string, Block> GetExpectedBlocks(bool isVertex) {
    std::map<std::string, Block> blocks;
    for (const BlockLayout& layout : Layouts) {
        Block block = {isVertex ? layout.vertexBinding : layout.fragmentBinding, {}};
        std::istringstream names(layout.names), members(layout.members);
        std::string name;
        for (int offset; members >> name >> offset;) block.offsets[name] = offset;
        while (names >> name) blocks[name] = block;
    }
    return blocks;
}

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
        if (block < 0) continue;
        glGetActiveUniformBlockName(program, block, sizeof blockName, nullptr, blockName);
        glGetActiveUniformBlockiv(program, block, GL_UNIFORM_BLOCK_BINDING, &binding);
        std::string member = name, owner = blockName;
        if (member.starts_with(owner + ".")) member.erase(0, owner.size() + 1);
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
    for (const Core::Resources::Entry* entry = EmbeddedResources; entry->name; ++entry) {
        std::string name = entry->name;
        if (!name.ends_with(".cso")) continue;
        SCOPED_TRACE(name);
        ++programs;
        bool isVertex = name.find("_VSMain_") != name.npos;
        std::string error;
        auto shader = Shader::Create(renderer->GetDevice(), isVertex ? ShaderKind::Vertex : ShaderKind::Fragment,
                                     LoadShaderText(name).value_or(""), &error);
        ASSERT_TRUE(shader) << error;

        size_t start = name.rfind('/') + 1;
        std::map<std::string, Block> expected = GetExpectedBlocks(isVertex);
        for (const auto& [owner, block] : GetBlocks(shader->GetName(), name.substr(start, name.find('_') - start))) {
            EXPECT_EQ(block.binding, expected[owner].binding) << owner;
            EXPECT_EQ(block.offsets, expected[owner].offsets) << owner;
        }
    }
    EXPECT_GT(programs, 60);
}

} // namespace UI::Gx
