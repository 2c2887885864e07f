/*
 * Describes a person by parts, each with a surface of its own, and by parameters for size, hair,
 * shoes and pose. Build reads the parameters to make the geometry of one part at a time. Create
 * returns an actor with the default parameters and turns the `missing` colours into materials.
 */
#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A person who stands on the origin and faces +z; x < 0 is the right side.
class Actor final : public WizardOf<Actor> {
  public:
    static constexpr uint32_t ClassCode = 0x1F0000;
    static constexpr uint32_t Kind = 0;
    static constexpr auto TreeName = u"Actor";
    using WizardOf::WizardOf;
    // The numbers follow from the order, so new values belong at the end: one put before LongHair
    // would give another meaning to an existing 2.
    enum HairStyles : int32_t { NoHair, ShortHair, LongHair };
    enum ShoeTypes : int32_t { PlainShoes, HighHeels };
    // The poses are rows of the tables in Actor.cpp.
    static constexpr int32_t ArmsPoseCount = 9, LegsPoseCount = 6;

    /// Dressed in the colours that a stored actor without any has.
    static std::unique_ptr<Actor> Create(Base::Project* project);

    Part Hair = AddPart(0x1F0001, u"Hair", Surfaces::Material, {.color = u"HairColor", .missing = {31, 19, 16}});
    Part Skin = AddPart(0x1F0002, u"Skin", Surfaces::Material, {.color = u"SkinColor", .missing = {255, 233, 202}});
    Part Eyes = AddFixedPart(0x1F0003, {.color = {233, 226, 226}, .roughness = 0.85f});
    Part Lips = AddFixedPart(0x1F0004, {.color = {213, 123, 111}, .roughness = 0.6f});
    Part Shirt = AddPart(0x1F0005, u"Shirt", Surfaces::Material, {.color = u"ShirtColor", .missing = {255, 255, 255}});
    Part Pants = AddPart(0x1F0006, u"Pants", Surfaces::Material, {.color = u"PantsColor", .missing = {32, 32, 32}});
    Part Shoes = AddPart(0x1F0007, u"Shoes", Surfaces::Material, {.color = u"ShoeColor", .missing = {40, 40, 40}});
    // The default equals PieceHeight in Actor.cpp, so the built-in pieces keep their own size:
    // 1.75 / 1.75 = 1.
    Parameter<float> Height{this, 0x1F0008, u"Height", 1.75f};
    Parameter<int32_t> HairStyle{this, 0x1F0009, u"HairStyle", ShortHair};
    Parameter<bool> Moustache{this, 0x1F000A, u"Moustache", false};
    Parameter<bool> Beard{this, 0x1F000B, u"Beard", false};
    // Row 4, counted from 0, raises the right arm by 15 degrees and bends it by 65. Numbers
    // outside 0 to 8 leave both arms hanging.
    Parameter<int32_t> ArmsPose{this, 0x1F000C, u"ArmsPose", 4};
    Parameter<int32_t> LegsPose{this, 0x1F000D, u"LegsPose", 3};
    Parameter<int32_t> ShoeType{this, 0x1F000E, u"ShoeType", PlainShoes};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
