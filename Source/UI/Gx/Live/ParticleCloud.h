#pragma once

#include "Model/RealTime/ParticleSource.h"
#include "UI/Gx/Gpu/Buffer.h"

namespace UI::Gx {

/// Fire, gas or water as one view sees it.
struct ParticleCloud {
    Model::RealTime::ParticleSource::Kinds kind;
    float depth; ///< of its middle
    /// Triangles; the farthest particle comes first.
    Core::Types::Ref<Gpu::VertexBuffer> vertices;
    uint32_t vertexCount;
};

} // namespace UI::Gx
