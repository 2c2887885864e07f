#pragma once

#include "Model/Base/LibraryOrigin.h"
#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A tile of LEDs, centred on its origin, that shines towards +z. Its pixels are no geometry: the renderer lays the
/// masks over the picture, once for each cell of the grid.
class Panel final : public WizardOf<Panel> {
  public:
    static constexpr uint32_t ClassCode = 0x270000;
    static constexpr uint32_t Kind = 7;
    static constexpr auto TreeName = u"Panel";

    using WizardOf::WizardOf;

    Part Face = AddPart(0x270001, u"Surface", Surfaces::MappedMaterial, {.material = u"Material", .color = nullptr});
    Part Cabinet = AddFixedPart(0x270002, {.color = {21, 21, 21}, .roughness = 0.65f, .metallic = 0.95f});
    Parameter<String> Make{this, 0x270003, u"Make", String::Empty(), ParameterBase::OnlyStored};
    Parameter<String> Name{this, 0x270004, u"Name", String::Empty(), ParameterBase::OnlyStored};
    // Metres. The frame and the ribs are bars of the cabinet, which is solid without them.
    Parameter<float> Width{this, 0x270005, u"Width", 0.4f};
    Parameter<float> FrameWidth{this, 0x270006, u"FrameWidth", 0.0f};
    Parameter<float> RibWidth{this, 0x270007, u"RibWidth", 0.0f};
    Parameter<float> Height{this, 0x270008, u"Height", 0.4f};
    Parameter<float> FrameHeight{this, 0x270009, u"FrameHeight", 0.0f};
    Parameter<float> RibHeight{this, 0x27000A, u"RibHeight", 0.0f};
    Parameter<float> Depth{this, 0x27000B, u"Depth", 0.08f};
    Parameter<float> PixelPitch{this, 0x27000C, u"PixelPitch", 0.0111f};
    Parameter<float> PixelWidth{this, 0x27000D, u"PixelWidth", 0.005f};
    Parameter<float> PixelHeight{this, 0x27000E, u"PixelHeight", 0.0025f};
    Parameter<float> PixelStripGapWidth{this, 0x27000F, u"PixelStripGapWidth", 0.0f};
    Parameter<float> PixelStripGapHeight{this, 0x270010, u"PixelStripGapHeight", 0.0f};
    Parameter<float> Luminance{this, 0x270011, u"Luminance", 5000.0f, Expression::Luminance, ParameterBase::OnlyStored};
    Parameter<float> Intensity{this, 0x270012, u"Intensity", 1.0f, Expression::Percentage, ParameterBase::OnlyStored};
    Parameter<float> Weight{this, 0x270014, u"Weight", 10.0f, Expression::Weight, ParameterBase::OnlyStored};
    Parameter<float> Rating{this, 0x270013, u"Rating", 400.0f, Expression::Power, ParameterBase::OnlyStored};

    bool editable = false;
    Base::LibraryOrigin library;

    struct Grid {
        int32_t columns = 0, rows = 0;
    };
    /// The pixels that fit on the panel.
    Grid GetGrid() const;
    /// As of the last change; empty without a project.
    const Base::PixelGrid& GetPixels() const { return pixels_; }

    void BuildBody() override;
    std::vector<Base::ObjectBody> GetBodies() override;
    void NotifyPropertyChanged(uint32_t property, Base::Change change) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    Matrix4f GetDefaultMaterialMapping(const Base::Material& material) const override;
    /// Block trees with panels can be read, but none are written.
    bool WriteRecordTree(Base::ProjectSerializationContext&, BlockTree&) const override { return false; }

  private:
    void Fields(FieldList& list) override;
    void AddShape(Base::GeometryKey& key) const override;
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
    void BuildCabinet(BodyModelBuilder& builder) const;
    void UpdatePixels();

    Base::PixelGrid pixels_;
};

} // namespace Model::Wizards
