/*
 * Shows a project's materials in a table, together with a list of what the selected one is made
 * of, and runs commands on that material. SelectionChanged is the hub: it rebuilds the property
 * list and then updates the commands, and followed changes to a picture or matrix take the same
 * route. Whatever acts on the material asks GetMaterial afresh, so no pointer is kept between
 * calls. Setting a picture drops the material's matrix and its stream, and adding a matrix drops
 * the stream.
 */
#include "UI/Windows/MaterialsToolPane.h"

#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "UI/Dialogs/PictureRequest.h"
#include "UI/Support/Cells/CountCell.h"
#include "UI/Support/Cells/PatchUIProperty.h"
#include "UI/Support/Cells/StreamCell.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Model::Operations::GetSelectionOperationMaskOperation;
using Model::Operations::SelectionCommand;
using Support::AlternativesUIProperty;
using Types::Color;
using Types::Expression;
using Types::String;

namespace {

constexpr Phrases GetPhrase{u"MaterialsToolPane"};

// Serves both BaseColor and LuminanceColor. The document keeps a MaterialColor, which is converted
// to RGBA for reading, while a chosen color is handed to Enter. An unbound cell has nothing to
// convert and gives a default Color.
class MaterialColorCell final : public Support::ValueUIProperty<MaterialColor> {
  public:
    MaterialColorCell(const String& name, DocumentProperty& bound, PropertyHandler* handler = nullptr)
        : ValueUIProperty(name, bound, handler) {}
    Color GetColor() const override { return IsBound() ? bound_.Get().ToRgba() : Color(); }
    void SetColor(Color color) override { Enter(color); }

  private:
    Editors GetBoundEditor() const override { return Editors::Color; }
    String GetBoundText() const override { return String(); }
};

/// Undo changes them, too.
constexpr PostedTrigger::Property Parts[] = {{0, Material::PictureProperty}, {0, Material::MatrixProperty}};

// The order here is the order in the property list. Entries without a unit are percentages, and
// ShowProperties also derives the upper limit from the unit, so a new entry with another unit must
// name it.
constexpr struct {
    const char16_t* phrase;
    DocumentProperty<float> Material::*value;
    int32_t unit = Expression::Percentage;
} Values[] = {
    {u"Roughness", &Material::Roughness},
    {u"Metallic", &Material::Metallic},
    {u"Transparency", &Material::Transparency},
    {u"Frost", &Material::Frost},
    {u"Tint", &Material::Tint},
    {u"Backprojection", &Material::Backprojection},
    {u"Fluorescence", &Material::Fluorescence},
    {u"Luminance", &Material::Luminance, Expression::Luminance},
    {u"Width", &Material::Width, Expression::Length},
    {u"Height", &Material::Height, Expression::Length},
};

} // namespace

// The constructor is private, so make_unique could not reach it and the pane is created with new.
// Ownership then passes to the window.
MaterialsToolPane* MaterialsToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<MaterialsToolPane> pane(new MaterialsToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, GetPhrase(u"Title"), 640, 480);
}

MaterialsToolPane::MaterialsToolPane(Project& project)
    : ItemsToolPane(project, u"MaterialsToolPane"_s, project.Materials, [&project](ProjectItem& item) {
        // The material goes first: as long as it is in the project, it still refers to its
        // generator, which would not count as unused.
        project.Materials.Remove(static_cast<Material*>(&item));
        TextureGenerator::RemoveUnused(project);
    }) {}

// SelectionChanged uses properties_ without a check, so the list is created before the table is
// filled and before changes are followed.
bool MaterialsToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    UserAction* const more[] = {&apply_, nullptr, &choosePicture_, &removePicture_, &matrix_};
    BuildTable(adding, more);
    BoxLayout& column = AddColumn();
    Static* label = Static::Create(*this, GetPhrase(u"Properties"));
    column.AddWindow(*label, label->GetPreferredSize());
    properties_ = PropertyList::Create(*this);
    column.AddWindow(*properties_, {200, 100}, {1, 1});
    const String titles[] = {Translate(u"Common"_s, u"Name"_s), Translate(u"Object"_s, u"Color"_s)};
    FillTable(titles, {180, 60});
    Follow(Parts, [this] { SelectionChanged(table_); });
    return true;
}

std::unique_ptr<ItemRow> MaterialsToolPane::MakeRow(DocumentNode& item) {
    // The cast holds because the pane was constructed over project.Materials. The cells follow the
    // order of the titles in OnCreate.
    auto& material = static_cast<Material&>(item);
    auto row = std::make_unique<ItemRow>(material);
    row->AddCell<Support::StringUIProperty>(material.Name);
    row->AddCell<MaterialColorCell>(material.BaseColor);
    return row;
}

void MaterialsToolPane::AddItem() {
    Document::WriteTransactionLock lock(&project_);
    auto material = std::make_unique<Material>(&project_);
    // Load fills in the name while the material is not yet in the project. Insert takes ownership,
    // so the local pointer is empty afterwards.
    material->Name.Load(GetPhrase(u"NewMaterialName"));
    project_.Materials.Insert(std::move(material));
}

Material* MaterialsToolPane::GetMaterial() const {
    std::vector<ItemRow*> rows = GetSelectedRows();
    return rows.size() == 1 ? static_cast<Material*>(&rows[0]->item) : nullptr;
}

void MaterialsToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    ShowProperties();
    UpdateActions();
}

/// Whoever comes back from a view may have selected other objects there.
void MaterialsToolPane::OnFocusWithinChanged(Event& event) {
    // Leaves the event open for others to handle, as the pane only takes notice of it.
    event.handled = false;
    // The focus may change before OnCreate has made the controls; a null properties_ tells that.
    if (properties_) UpdateActions();
}

// Two selections matter here: the row in this table gives the material, and the objects selected
// in the project decide whether it can be applied. With one material selected that has neither
// picture nor matrix, choosing a picture and the matrix are enabled, removing is disabled and the
// matrix is unchecked.
void MaterialsToolPane::UpdateActions() {
    const Material* material = GetMaterial();
    const auto mask = GetSelectionOperationMaskOperation::Run(project_);
    apply_.SetEnabled(material && mask.IsEnabled(SelectionCommand::DropMaterial));
    choosePicture_.SetEnabled(material);
    removePicture_.SetEnabled(material && material->Image.Get());
    matrix_.SetEnabled(material);
    matrix_.SetChecked(material && material->TextureGenerator);
}

// Builds the list anew, because its cells are bound to the properties of one particular material.
// Without a single selected material it stays empty.
void MaterialsToolPane::ShowProperties() {
    properties_->Clear();
    Material* material = GetMaterial();
    if (!material) return;
    properties_->AddProperty(std::make_unique<Support::StreamCell>(Translate(u"Object"_s, u"VideoSource"_s), project_,
                                                                   material->VideoStream));
    for (const auto& [phrase, value, unit] : Values) {
        // Percentages are kept as fractions, so Roughness ends at 1, while Width or Luminance may
        // go up to 1,000,000.
        const float highest = unit == Expression::Percentage ? 1 : 1e6f;
        properties_->AddProperty(
            std::make_unique<Support::ExpressionUIProperty>(GetPhrase(phrase), material->*value, unit, 0.0f, highest));
    }
    properties_->AddProperty(
        std::make_unique<MaterialColorCell>(GetPhrase(u"LuminanceColor"), material->LuminanceColor));
    using Alpha = Material::AlphaModes;
    auto alpha = std::make_unique<AlternativesUIProperty<Alpha>>(GetPhrase(u"AlphaMode"), material->AlphaMode);
    alpha->AddAlternative(GetPhrase(u"AlphaOpaque"), Alpha::Opaque);
    alpha->AddAlternative(GetPhrase(u"AlphaBlend"), Alpha::Blend);
    alpha->AddAlternative(GetPhrase(u"AlphaMask"), Alpha::Mask);
    properties_->AddProperty(std::move(alpha));
    properties_->AddProperty(
        std::make_unique<Support::CheckBoxUIProperty>(GetPhrase(u"DoubleSided"), material->DoubleSided));

    // What follows edits the generator, not the material, and appears only while the material has
    // one. SwitchMatrix adds or removes it, and the followed MatrixProperty brings the list up to
    // date.
    TextureGenerator* generator = material->TextureGenerator.Get();
    if (!generator) return;
    constexpr Phrases getPhrase{u"TextureGeneratorSettings"};
    using Modes = TextureGenerator::PatchModes;
    constexpr int32_t most = TextureGenerator::MaximumSide;
    properties_->AddHeading(GetPhrase(u"Matrix"));
    properties_->AddProperty(
        std::make_unique<Support::CountCell>(getPhrase(u"MatrixColumns"), generator->MatrixColumns, most));
    properties_->AddProperty(
        std::make_unique<Support::CountCell>(getPhrase(u"MatrixRows"), generator->MatrixRows, most));
    auto mode = std::make_unique<AlternativesUIProperty<Modes>>(getPhrase(u"PatchMode"), generator->PatchMode);
    constexpr const char16_t* modes[] = {u"PatchModeDimmer", u"PatchModeRGB",  u"PatchModeWRGB",
                                         u"PatchModeRGBW",   u"PatchModeIRGB", u"PatchModeIRGBW"};
    // The index is cast to the mode, so the names must stand in the order of PatchModes: the first
    // belongs to Modes(0), the sixth to Modes(5).
    for (uint32_t i = 0; i < std::size(modes); ++i) mode->AddAlternative(getPhrase(modes[i]), Modes(i));
    properties_->AddProperty(std::move(mode));
    properties_->AddProperty(std::make_unique<Support::UniversePatchUIProperty>(getPhrase(u"Patch"), generator->Patch));
}

// --- commands ---

bool MaterialsToolPane::HandleUserAction(UserAction* action) {
    // May be null. Removing a picture uses it unchecked and relies on UpdateActions having enabled
    // that action only for a single material with a picture.
    Material* material = GetMaterial();
    if (action == &apply_) {
        Model::Operations::SetMaterialOperation::Run(project_, StateFilter::Selected, material);
    } else if (action == &choosePicture_) {
        ChoosePicture();
    } else if (action == &removePicture_) {
        material->Image.Set(nullptr);
    } else if (action == &matrix_) {
        SwitchMatrix();
    } else {
        return ItemsToolPane::HandleUserAction(action);
    }
    UpdateActions();
    return true;
}

/// It would go on over whatever else the material is to show.
static void RemoveStream(Material& material) {
    // A material without a stream is left alone, so that no needless change is written.
    if (!material.VideoStream.Get().name.IsEmpty()) material.VideoStream.Set({});
}

void MaterialsToolPane::ChoosePicture() {
    auto picture = Dialogs::PictureRequest::Run(*this, GetPhrase(u"ChoosePicture"));
    // Fetched after the dialog has closed, and the lock is taken later still, so neither is held
    // while the user is choosing. A canceled dialog leaves the material as it was.
    Material* material = GetMaterial();
    if (!picture || !material) return;
    Document::WriteTransactionLock lock(&project_);
    if (material->TextureGenerator) SwitchMatrix(); // it would go on over the picture
    RemoveStream(*material);
    material->Image.Set(ImageStoredImage::Create(picture->image, project_.GetImageStore()));
}

// Needs a single selected material, which the callers make sure of. It takes a write lock of its
// own, also when ChoosePicture already holds one.
void MaterialsToolPane::SwitchMatrix() {
    // 8 columns by 8 rows make 64 cells, which leaves up to 8 channels for each within the 512 of
    // a DMX universe.
    constexpr uint32_t side = 8; // fits into a universe
    Material& material = *GetMaterial();
    Document::WriteTransactionLock lock(&project_);
    if (material.TextureGenerator) {
        // The reference has to be cleared before unused generators are removed, or this one would
        // still be in use.
        material.TextureGenerator.Set(nullptr);
        TextureGenerator::RemoveUnused(project_);
        return;
    }
    auto generator = std::make_unique<TextureGenerator>(&project_);
    // Kept because the unique_ptr is empty once moved. The project owns the generator, and the
    // material merely refers to it, so it is inserted before the material is pointed at it.
    TextureGenerator* added = generator.get();
    generator->MatrixColumns.Load(side);
    generator->MatrixRows.Load(side);
    project_.TextureGenerators.Insert(std::move(generator));
    material.TextureGenerator.Set(added);
    RemoveStream(material);
}

} // namespace UI::Windows
