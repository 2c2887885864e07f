/*
 * Declares a monitor with two parts, a picture whose material is stored and a frame of fixed
 * colour. The picture size is computed from the parameters on demand, so nothing derived has to be
 * kept up to date.
 */
#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A monitor, centred on its origin, whose picture faces +z.
class FlatScreen final : public WizardOf<FlatScreen> {
  public:
    static constexpr uint32_t ClassCode = 0x260000;
    static constexpr uint32_t Kind = 8;
    static constexpr auto TreeName = u"FlatScreen";
    using WizardOf::WizardOf;
    // The parameter stores these as numbers, so a new order would change the meaning of existing
    // files.
    enum AspectRatios : int32_t { Aspect4x3, Aspect16x10, Aspect16x9 };

    Part Display = AddCommonPart(0x260001, Surfaces::MappedMaterial, {.material = u"DisplayImage", .color = nullptr});
    Part Frame = AddFixedPart(0x260002, {.color = {50, 50, 50}});
    // Of the whole frame, bars and back plate together.
    Parameter<float> Thickness{this, 0x260003, u"Thickness", 0.04f};
    Parameter<int32_t> AspectRatio{this, 0x260004, u"AspectRatio", Aspect4x3};
    Parameter<float> DisplaySize{this, 0x260005, u"DisplaySize", 0.4826f}; ///< the diagonal
    Parameter<float> BorderWidth{this, 0x260006, u"BorderWidth", 0.03f};
    // It has no influence on the geometry, and only streams carry it.
    Parameter<float> Weight{this, 0x260007, u"", 3.0f, Expression::Weight, ParameterBase::OnlyStored};

    Vector2f GetPictureSize() const;
    Matrix4f GetDefaultMaterialMapping(const Base::Material& material) const override;

  private:
    void Fields(FieldList& list) override;
    void AddShape(Base::GeometryKey& key) const override;
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
