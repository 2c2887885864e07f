#pragma once

#include "Model/Base/Fixtures/FilterColor.h"
#include "Model/Base/Fixtures/FrameDescription.h"
#include "Model/Base/LibraryOrigin.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// A colour filter, of gel or glass, as its maker sells it.
class Filter final : public Stored<Filter, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x100000;
    static constexpr auto TreeName = u"Filter";

    explicit Filter(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Make{this, 0x100001, String::Empty()};
    DocumentProperty<String> Code{this, 0x100002, String::Empty()}; ///< the maker's
    DocumentProperty<String> Name{this, 0x100001, String::Empty()}; ///< announced as a change of the make
    DocumentProperty<String> PartNo{this, 0x100004, String::Empty()};
    DocumentProperty<String> Origin{this, 0x100006, String::Empty()};
    DocumentProperty<FilterColor> Color{this, 0x100007};
    // How much it diffuses the light.
    DocumentProperty<float> HorizontalFrost{this, 0x100008};
    DocumentProperty<float> VerticalFrost{this, 0x100009};

    LibraryOrigin library;

    /// A filter of its own.
    std::unique_ptr<Filter> Clone(Project* target) const;
    FrameDescription GetFrameDescription() const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

} // namespace Model::Base
