#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite.h"

#include <vector>

namespace Model::Base {

/// One of the pictures into which a prism splits the beam, in diameters of the picture.
struct GoboFacet {
    float offset = 0, direction = 0, size = 1; // from the beam's centre; radians
    friend bool operator==(const GoboFacet&, const GoboFacet&) = default;
};

/// The facets of one gobo. Never changes, so that threads may share it: an edit makes a new list.
struct GoboFacets final : Core::ReferenceCounted {
    explicit GoboFacets(std::vector<GoboFacet> newList)
        : list(std::move(newList)) {}
    const std::vector<GoboFacet> list;
};

/// What stands in the beam at one place of a wheel or slot, as the renderer sees it.
struct FrameDescription {
    enum class Kind : uint32_t { Empty, Filter, Gobo };

    Kind kind = Kind::Empty;
    // Of a gobo.
    uint32_t goboType = 0; ///< 0 a picture, 1 one that scrolls, from 2 on a prism
    Core::Types::Ref<const GoboFacets> facets = {};
    Core::Types::Ref<Core::Imaging::Image> image = {};
    uint32_t imageRevision = 0;
    float factor = 0;
    // Of a filter, in ACEScg.
    Core::Types::Composite::Vector3f color = {};
    float horizontalFrost = 0, verticalFrost = 0;

    bool IsPicture() const { return kind == Kind::Gobo && goboType == 0; }
    bool IsScrollingPicture() const { return kind == Kind::Gobo && goboType == 1; }
    bool IsPrism() const { return kind == Kind::Gobo && goboType > 1; }
    bool IsFilter() const { return kind == Kind::Filter; }
    /// How much wider a prism makes the beam.
    float GetFacetExtent() const {
        float extent = 0;
        if (facets) {
            for (const GoboFacet& facet : facets->list) extent = std::max(extent, 2 * (facet.offset + facet.size / 2));
        }
        return extent == 0 ? 1 : extent;
    }

    /// The gobo's type takes no part.
    friend bool operator==(const FrameDescription& a, const FrameDescription& b) {
        if (a.kind != b.kind) return false;
        if (a.kind == Kind::Filter) {
            return a.color == b.color && a.horizontalFrost == b.horizontalFrost && a.verticalFrost == b.verticalFrost;
        }
        if (a.kind == Kind::Empty) return true;
        if (a.facets != b.facets || a.factor != b.factor || !a.image != !b.image) return false;
        return !a.image || (a.image->GetIdentifier() == b.image->GetIdentifier() && a.imageRevision == b.imageRevision);
    }
};

} // namespace Model::Base
