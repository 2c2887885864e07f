#pragma once

#include "Model/Base/Archive.h"

namespace Model::Base {

/// The entry of the library that an item came from; nil and 0 for one made here.
struct LibraryOrigin {
    Core::Types::Uuid identifier = {};
    uint32_t revision = 0;
    uint32_t schemeRevision = 0;
    /// The scheme revision of its class that the program which saved it knew.
    uint32_t schemeRevisionRecognizedAtSave = 0;

    /// `recognized` is what this program knows.
    void StreamFields(StreamArchive& archive, uint32_t recognized);
    void TreeFields(TreeArchive& archive, uint32_t recognized);
};

} // namespace Model::Base
