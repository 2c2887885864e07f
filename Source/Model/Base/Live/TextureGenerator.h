#pragma once

#include "Core/Imaging/Image.h"
#include "Model/Base/Live/UniversePatchProperty.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// A matrix of LEDs that exists only as a texture: a console sets the colours of its cells over DMX, materials show
/// them. Cells are numbered row by row.
class TextureGenerator final : public Stored<TextureGenerator, ProjectItem>, public UniversePatchable {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x470000;
    static constexpr uint32_t MaximumSide = 255;
    /// The channels of a cell, in their order.
    enum class PatchModes : uint32_t { Dimmer, RGB, WRGB, RGBW, IRGB, IRGBW };

    explicit TextureGenerator(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<uint32_t> MatrixColumns{this, 0x470001, 1};
    DocumentProperty<uint32_t> MatrixRows{this, 0x470002, 1};
    UniversePatchProperty Patch{this, 0x470003, GetProject()};
    DocumentProperty<PatchModes> PatchMode{this, 0x470004, PatchModes::RGB};

    /// Those that no material shows any more would keep their addresses. With undo.
    static void RemoveUnused(Project& project);

    /// Without the patch.
    std::unique_ptr<TextureGenerator> Clone(Project* target, bool keepIdentifier = true) const;

    /// Two by two pixels for each cell; null while the generator has never been attached. Its pixels change only inside
    /// write transactions.
    const Core::Types::Ref<Core::Imaging::Image>& GetTexture() const { return texture_; }

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;

    Uuid GetPatchableIdentifier() const override { return GetIdentifier(); }
    UniversePatchProperty* GetPatchProperty() override { return &Patch; }
    void PrepareForPatch(DmxUniverse& universe, uint16_t channel) override;
    String GetManufacturer() const override;
    String GetModel() const override;
    Uuid GetPersonalityIdentifier() const override;
    uint32_t GetChannelCount() const override;
    std::vector<ChannelDetail> GetChannelNames() const override;

    void StreamFields(StreamArchive& archive);

  private:
    void Renew(bool undoable);
    /// Generates it anew when its levels have changed, or in any case when its layout or patch has.
    void RefreshTexture(bool isRepatched);
    void GenerateTexture();

    std::array<uint8_t, 512> levels_{}; ///< those that the texture shows, also without an address
    Core::Types::Ref<Core::Imaging::Image> texture_;
};

} // namespace Model::Base
