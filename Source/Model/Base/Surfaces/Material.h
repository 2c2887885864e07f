#pragma once

#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Base/LibraryOrigin.h"
#include "Model/Base/Live/MediaStreamBroker.h"
#include "Model/Base/Stored.h"
#include "Model/Base/Surfaces/MaterialColor.h"

namespace Model::Base {

class TextureGenerator;
template<class T>
class CopiesInStep;

/// How a surface looks. Every object owns a copy of its material and the project lists one of each; copies of one
/// material have the same identifier. An edit makes a new material of it: all copies get the changed value and a new
/// identifier together.
class Material final : public Stored<Material, ProjectItem> {
  public:
    using String = Core::Types::String;
    template<class T>
    using Ref = Core::Types::Ref<T>;
    using ImageProperty = DocumentProperty<Ref<ImageStoredImage>>;

    static constexpr uint32_t ClassCode = 0x2E0000;
    static constexpr uint32_t PictureProperty = 0x2E0005, MatrixProperty = 0x2E0006;
    static constexpr auto TreeName = u"Material";
    /// Raised after every change but that of the name.
    static constexpr uint32_t AppearanceChanged = 0x2EF001;

    enum class AlphaModes : uint32_t { Opaque, Blend, Mask };

    explicit Material(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x2E0001, String::Empty()};
    // The size of one repeat of the textures in metres; 0 leaves texture coordinates as they are.
    DocumentProperty<float> Width{this, 0x2E0002, 1.0f};
    DocumentProperty<float> Height{this, 0x2E0003, 1.0f};
    DocumentProperty<MaterialColor> BaseColor{this, 0x2E0004, Core::Types::Color(200, 200, 200)};
    // The base colour's texture. A stream goes before a generator, a generator before an image.
    ImageProperty Image{this, PictureProperty};
    DocumentNodeReferenceProperty<Base::TextureGenerator> TextureGenerator{this, MatrixProperty};
    DocumentProperty<MediaStreamBinding> VideoStream{this, 0x2E0007};
    DocumentProperty<AlphaModes> AlphaMode{this, 0x2E0008, AlphaModes::Opaque};
    DocumentProperty<float> AlphaCutoff{this, 0x2E0009, 0.5f}; ///< of AlphaModes::Mask
    DocumentProperty<float> Metallic{this, 0x2E000A, 0.0f};
    ImageProperty MetallicTexture{this, 0x2E000B};
    DocumentProperty<float> Roughness{this, 0x2E000C, 0.8f};
    ImageProperty RoughnessTexture{this, 0x2E000D};
    ImageProperty NormalTexture{this, 0x2E000E};
    DocumentProperty<float> NormalScale{this, 0x2E000F, 1.0f};
    DocumentProperty<bool> NormalYFlip{this, 0x2E0010, false};
    ImageProperty OcclusionTexture{this, 0x2E0011};
    DocumentProperty<float> OcclusionStrength{this, 0x2E0012, 1.0f};
    DocumentProperty<float> Luminance{this, 0x2E0013, 0.0f};
    DocumentProperty<MaterialColor> LuminanceColor{this, 0x2E0014, Core::Types::Color::White()};
    ImageProperty LuminanceTexture{this, 0x2E0015};
    DocumentProperty<float> Fluorescence{this, 0x2E0016, 0.0f};
    ImageProperty FluorescenceTexture{this, 0x2E0017};
    DocumentProperty<float> Transparency{this, 0x2E0018, 0.0f};
    DocumentProperty<float> Backprojection{this, 0x2E0019, 0.0f};
    DocumentProperty<float> Tint{this, 0x2E001A, 0.0f};
    DocumentProperty<float> Frost{this, 0x2E001B, 0.0f}; ///< above 0 what lies behind is seen blurred
    DocumentProperty<bool> DoubleSided{this, 0x2E001C, true};
    DocumentProperty<bool> Forwardise{this, 0x2E001D, true};

    /// Forgotten with the first edit.
    LibraryOrigin library;

    /// A copy of the same material, or with an identifier of its own a new one.
    std::unique_ptr<Material> Clone(Project* target, bool keepIdentifier = true) const;

    /// The picture to shade with at the moment; null for none.
    Ref<Core::Imaging::Image> GetShadingTexture() const;
    bool HasGeneratedTexture() const;
    /// The connection to the stream, while the material is part of a project.
    MediaStreamBroker& GetVideoBroker() { return broker_; }

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    friend class CopiesInStep<Material>;
    void SetLibrary(const LibraryOrigin& origin, bool undoable);
    /// After an edit: makes this and all its copies a new material.
    void Renew(uint32_t property, bool undoable);

    MediaStreamBroker broker_;
    bool synchronising_ = false;
    // Generators change their identifier with their layout, so that one change renews a material once.
    Uuid renewedFor_;
};

} // namespace Model::Base
