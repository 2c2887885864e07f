/*
 * Lists the layers with a cell for each setting, and offers two further commands for the one that
 * is selected: to put the objects selected in the views on it, and to make it the layer for new
 * objects. SelectionChanged is where both commands are enabled, disabled and checked. It runs
 * after a choice in the table, after either command, when the focus within the pane changes and
 * when the project's drawing layer does, since the last two can alter the answer without any
 * change in the table.
 */
#include "UI/Windows/LayersToolPane.h"

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;
using Model::Operations::GetSelectionOperationMaskOperation;
using Model::Operations::SelectionCommand;
using Support::CheckBoxUIProperty;
using Support::ColorUIProperty;
using Types::Expression;

/// In the order of the cells, after the name.
static constexpr const char16_t* Titles[] = {
    u"ScreenColor", u"Locked",     u"Unselectable",    u"IncludeInReports", u"FixtureInformation", u"FixtureSimulation",
    u"PaperWeight", u"PaperColor", u"PaperSolidColor", u"PaperTextColor",   u"PaperPriority",
};

/// The layer of new objects, which undo changes, too.
static constexpr PostedTrigger::Property DrawingLayer[] = {{0, Project::CurrentDrawingLayerProperty}};

namespace {

// Offers three priorities for a property that can store other numbers as well.
class PriorityCell final : public Support::AlternativesUIProperty<int32_t> {
  public:
    PriorityCell(const String& name, Model::Base::DocumentProperty<int32_t>& priority,
                 Core::Types::PropertyHandler* handler)
        : AlternativesUIProperty(name, priority, handler) {
        AddAlternative(Translate(u"Layer"_s, u"PriorityBehind"_s), Layer::BehindPriority);
        AddAlternative(Translate(u"Layer"_s, u"PriorityNormal"_s), Layer::NormalPriority);
        AddAlternative(Translate(u"Layer"_s, u"PriorityInFront"_s), Layer::InFrontPriority);
    }

    int32_t GetChoice() const override {
        const int32_t stored = AlternativesUIProperty::GetChoice();
        // Only the reading is mapped: a number that is none of the three shows as normal, and
        // stays stored as it is until the user chooses.
        return stored == Layer::BehindPriority || stored == Layer::InFrontPriority ? stored : Layer::NormalPriority;
    }
};

} // namespace

LayersToolPane* LayersToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<LayersToolPane> pane(new LayersToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, Translate(u"LayersToolPane"_s, u"Title"_s), 1240, 320);
}

LayersToolPane::LayersToolPane(Project& project)
    : ItemsToolPane(project, u"LayersToolPane"_s, project.Layers) {}

bool LayersToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    UserAction* const more[] = {&moveSelection_, &drawHere_};
    BuildTable(adding, more);
    std::vector<String> titles = {Translate(u"Common"_s, u"Name"_s)};
    // Titles, widths and the cells of MakeRow go by position. There are twelve of each, the name
    // and the eleven in Titles, so a new column needs an entry at the same place in all three.
    for (const char16_t* title : Titles) titles.push_back(Translate(u"Layer"_s, String::FromLiteral(title)));
    FillTable(titles, {150, 85, 60, 85, 115, 120, 120, 85, 80, 105, 100, 90});
    // Moves the check mark of the command when the drawing layer is changed from elsewhere.
    Follow(DrawingLayer, [this] { SelectionChanged(table_); });
    return true;
}

std::unique_ptr<ItemRow> LayersToolPane::MakeRow(DocumentNode& item) {
    auto& layer = static_cast<Layer&>(item);
    auto row = std::make_unique<ItemRow>(layer);
    row->AddCell<Support::StringUIProperty>(layer.Name);
    row->AddCell<ColorUIProperty>(layer.ScreenColor);
    row->AddCell<CheckBoxUIProperty>(layer.Locked);
    row->AddCell<CheckBoxUIProperty>(layer.Unselectable);
    row->AddCell<CheckBoxUIProperty>(layer.IncludeInReports);
    row->AddCell<CheckBoxUIProperty>(layer.FixtureInformation);
    row->AddCell<CheckBoxUIProperty>(layer.FixtureSimulation);
    // The last two arguments are the limits of the weight, 0 to 100.
    row->AddCell<Support::ExpressionUIProperty>(layer.PaperWeight, Expression::Number, 0.0f, 100.0f);
    row->AddCell<ColorUIProperty>(layer.PaperColor);
    row->AddCell<ColorUIProperty>(layer.PaperSolidColor);
    row->AddCell<ColorUIProperty>(layer.PaperTextColor);
    row->AddCell<PriorityCell>(layer.PaperPriority);
    return row;
}

void LayersToolPane::AddItem() {
    Document::WriteTransactionLock lock(&project_);
    auto layer = std::make_unique<Layer>(&project_);
    // The pointer is moved into the list below, but the layer stays where it is, so this reference
    // serves afterwards.
    const Layer& added = *layer;
    layer->Name.Load(GetNewName());
    project_.Layers.Insert(std::move(layer));
    // Under the same lock as the insertion, so that one undo takes back the layer together with
    // its place in the sets.
    FilterSet::AddToAll(project_.FilterSets, added);
}

Layer* LayersToolPane::GetSelectedLayer() const {
    std::vector<ItemRow*> rows = GetSelectedRows();
    return rows.size() == 1 ? static_cast<Layer*>(&rows[0]->item) : nullptr;
}

void LayersToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    const Layer* layer = GetSelectedLayer();
    // Needs both a single layer to move to and a selection in the views that allows it.
    moveSelection_.SetEnabled(layer &&
                              GetSelectionOperationMaskOperation::Run(project_).IsEnabled(SelectionCommand::DropLayer));
    drawHere_.SetEnabled(layer);
    // Without the first test, no selected layer and no drawing layer would compare as equal, null
    // with null, and set the check mark.
    drawHere_.SetChecked(layer && layer == project_.CurrentDrawingLayer.Get());
}

/// Whoever comes back from a view may have selected other objects there.
void LayersToolPane::OnFocusWithinChanged(Event& event) {
    // Left unhandled so that others still get the event.
    event.handled = false;
    // The focus can change before OnCreate has built the table.
    if (table_) SelectionChanged(table_);
}

// The layer can be null here. Both commands of this pane rely on SelectionChanged having disabled
// them in that case.
bool LayersToolPane::HandleUserAction(UserAction* action) {
    Layer* layer = GetSelectedLayer();
    if (action == &moveSelection_) {
        Model::Operations::SetLayerOperation::Run(project_, StateFilter::Selected, layer);
    } else if (action == &drawHere_) {
        Document::WriteTransactionLock lock(&project_);
        // Works as a switch: when the selected layer is the drawing layer already, choosing the
        // command again leaves the project without one.
        project_.CurrentDrawingLayer.Set(drawHere_.IsChecked() ? nullptr : layer);
    } else {
        return ItemsToolPane::HandleUserAction(action);
    }
    // Brings the check mark and the enabling up to date with what the command has just changed.
    SelectionChanged(table_);
    return true;
}

} // namespace UI::Windows
