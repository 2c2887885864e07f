#pragma once

#include "Model/Base/Surfaces/ObjectBody.h"

namespace Model::Wizards {

/// Of a surface without a material.
struct FixedLook {
    Core::Types::Color color = Base::BodyModel::DefaultColor;
    float roughness = 0.8f, metallic = 0;
};

/// How a part's material is stored.
struct MaterialKeys {
    /// In block trees. Of parts without it, trees and old streams have the colour alone.
    const char16_t* material = nullptr;
    /// Of that colour, or of the one that very old trees have besides the material; null for none.
    const char16_t* color = u"Color";
    /// In place of a colour that isn't there.
    Core::Types::Color missing = Base::BodyModel::DefaultColor;
};

/// A part of a parametric object: a body with a material that the user chooses, or with a look of its own.
class WizardPart final : public Base::ProjectItem {
  public:
    static constexpr uint32_t ClassCode = 0x560000;
    /// The role of the part in kinds that have but one for the user.
    static constexpr uint32_t CommonRole = 0x1E0001;

    enum class Surfaces : uint32_t {
        Fixed = 0,
        Material = 1,
        MappedMaterial = 3, ///< the user also places the material's textures
    };

    WizardPart(Base::Project* project, uint32_t role, const char16_t* name, Surfaces surface, const MaterialKeys& keys)
        : ProjectItem(project, ClassCode)
        , role_(role)
        , name_(name)
        , surface_(surface)
        , keys_(keys) {}
    WizardPart(Base::Project* project, uint32_t role, const FixedLook& look)
        : ProjectItem(project, ClassCode)
        , role_(role)
        , surface_(Surfaces::Fixed)
        , look_(look) {}

    Base::DocumentNodeProperty<Base::Body> Body{this, 0x560001, std::make_unique<Base::Body>(GetProject())};
    Base::MaterialProperty Material{this, 0x560002};

    /// Which part of its kind this is. Tells the parts' models apart.
    uint32_t GetRole() const { return role_; }
    /// The phrase that names the part to the user; null for one with a look of its own.
    const char16_t* GetName() const { return name_; }
    bool TakesMaterial() const { return surface_ != Surfaces::Fixed; }
    bool TakesMapping() const { return surface_ == Surfaces::MappedMaterial; }
    const MaterialKeys& GetKeys() const { return keys_; }
    const FixedLook& GetLook() const { return look_; }

  private:
    const uint32_t role_;
    const char16_t* const name_ = nullptr;
    const Surfaces surface_;
    const MaterialKeys keys_;
    const FixedLook look_;
};

} // namespace Model::Wizards
