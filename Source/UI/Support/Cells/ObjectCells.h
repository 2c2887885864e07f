#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Surfaces/MaterialProperty.h"
#include "UI/Support/Cells/SelectionCell.h"

namespace UI::Support {

// What the user can change of an object, as cells of a list.

struct ObjectCell {
    /// Null for what this object doesn't have.
    std::unique_ptr<UIProperty> (*make)(Model::Base::Object& object);
    /// In place of a cell.
    const char16_t* heading = nullptr;
};
/// What objects of this kind have besides their parameters; with null what all objects have.
std::span<const ObjectCell> GetCells(const Model::Base::Object* object);

/// Of parametric objects; 0 for others.
size_t CountParameters(const Model::Base::Object& object);
/// Null for parameters that are no values.
std::unique_ptr<UIProperty> MakeParameterCell(Model::Base::Object& object, size_t index);

/// Null when there is no such controller.
std::unique_ptr<UIProperty> MakeModeCell(Model::Base::Fixture& fixture, uint32_t controller);
std::unique_ptr<UIProperty> MakeAddressCell(Model::Base::FixtureController& controller);

std::unique_ptr<UIProperty> MakeLayerCell(Model::Base::Object& object);

// --- materials ---

struct Surface {
    Model::Base::MaterialProperty* material;
    uint32_t role; ///< of a part; the class code of objects that are of one piece
    Core::Types::String name;
};
std::vector<Surface> GetSurfaces(Model::Base::Object& object);

/// Of the project's materials. The choice goes to that part of all selected objects.
class MaterialCell final : public SelectionCell {
  public:
    MaterialCell(const String& name, Model::Base::Project& project, Model::Base::MaterialProperty& material,
                 uint32_t role, PropertyHandler* handler)
        : SelectionCell(name, material.Material, handler)
        , project_(project)
        , material_(material)
        , role_(role) {}

    std::vector<Choice> GetChoices() const override;
    int32_t GetChoice() const override;
    void Choose(int32_t value) override;

  private:
    String GetBoundText() const override;

    Model::Base::Project& project_;
    Model::Base::MaterialProperty& material_;
    const uint32_t role_;
};

Core::Types::Color GetColor(const Model::Base::MaterialProperty& material);

} // namespace UI::Support
