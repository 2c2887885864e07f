#pragma once

#include "Model/Base/Fixtures/FrameDescription.h"
#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Base/LibraryOrigin.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

template<class T>
class CopiesInStep;

/// A picture that a fixture projects, or a prism that splits its beam. Copies of one gobo are kept in step.
class Gobo final : public Stored<Gobo, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x110000;
    static constexpr uint32_t NameProperty = 0x110003;
    static constexpr auto TreeName = u"Gobo";

    /// From 2 on these are prisms, numbered by their facets: see GetFacets.
    enum class Types : uint32_t { Picture, ScrollingPicture, FirstPrism };

    explicit Gobo(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Make{this, 0x110001, String::Empty()};
    DocumentProperty<String> Code{this, 0x110002, String::Empty()}; ///< the maker's
    DocumentProperty<String> Name{this, NameProperty, String::Empty()};
    DocumentProperty<String> PartNo{this, 0x110004, String::Empty()};
    DocumentProperty<String> Origin{this, 0x110005, String::Empty()};
    DocumentProperty<Types> Type{this, 0x110006};
    DocumentProperty<Core::Types::Ref<ImageStoredImage>> Image{this, 0x110007};
    DocumentProperty<float> Factor{this, 0x110008, 0.765625f}; ///< for the renderer
    DocumentProperty<Core::Types::Ref<const GoboFacets>> Facets{this, 0x110009};
    DocumentProperty<String> Tags{this, 0x11000A, String::Empty()};

    LibraryOrigin library;

    /// Those that a prism has unless it comes with its own; null for pictures.
    static Core::Types::Ref<const GoboFacets> GetFacets(Types type);

    /// A copy of the same gobo.
    std::unique_ptr<Gobo> Clone(Project* target) const;
    FrameDescription GetFrameDescription() const;

    void NotifyPropertyChanged(uint32_t property, Change change) override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    friend class CopiesInStep<Gobo>;
    bool synchronising_ = false;
};

} // namespace Model::Base
