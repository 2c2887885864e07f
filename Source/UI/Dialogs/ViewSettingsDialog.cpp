/*
 * Edits a view in place: the rows are bound to properties of the view, its camera and its plot
 * style, so closing has no values to collect. Fill builds the whole list and notes in shown_ which
 * style its rows belong to. When the choice of style changes, OnPropertyChanged compares with that
 * note and posts another Fill. The button for a new style inserts one in the project and makes it
 * the view's.
 */
#include "UI/Dialogs/ViewSettingsDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/Cells/ObjectCells.h"
#include "UI/Support/Cells/PatchUIProperty.h"
#include "UI/Support/Cells/ReferenceUIProperty.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Model::Base;
using Core::Windows::Controls::PropertyList;
using Model::Plots::PlotStyle;
using Support::ReferenceUIProperty;
using Types::Expression;
using Types::Property;
using Types::String;

namespace {

// The size rows of a plot style, in the order shown. Pointers to members let one table serve
// whichever style is chosen. An entry without a unit is a length; the symbol scale is a plain
// number.
constexpr struct {
    const char16_t* phrase;
    DocumentProperty<float> PlotStyle::*size;
    int32_t unit = Expression::Length;
} Sizes[] = {
    {u"TextSize", &PlotStyle::TextSize},
    {u"MeasurementTextSize", &PlotStyle::MeasurementTextSize},
    {u"MeasurementSize", &PlotStyle::MeasurementSize},
    {u"SymbolScale", &PlotStyle::SymbolScale, Expression::Number},
    {u"SymbolTextSize", &PlotStyle::RegularTextSize},
    {u"SymbolSmallTextSize", &PlotStyle::SmallTextSize},
};
// The upper bound of the size rows, and of the symbol scale too, whatever their unit.
constexpr float LargestSize = 10;

// The same for what a plot can show or hide. Another switch takes one more line here and its
// phrase.
constexpr struct {
    const char16_t* phrase;
    DocumentProperty<bool> PlotStyle::*isShown;
} Switches[] = {
    {u"GeneralAnnotationsObjects", &PlotStyle::ObjectAnnotations},
    {u"GeneralAnnotationsMeasurements", &PlotStyle::MeasurementAnnotations},
    {u"GeneralAnnotationsSymbols", &PlotStyle::SymbolAnnotations},
    {u"GeneralAnnotationsTruss", &PlotStyle::TrussAnnotations},
    {u"FixtureFocus", &PlotStyle::LightingFixtureFocus},
    {u"FixtureFilters", &PlotStyle::LightingFixtureFilters},
    {u"FixtureGobos", &PlotStyle::LightingFixtureGobos},
    {u"FixtureOptics", &PlotStyle::LightingFixtureOptics},
    {u"FixtureUnit", &PlotStyle::LightingFixtureUnit},
    {u"FixturePowerLocation", &PlotStyle::LightingFixturePowerLocation},
    {u"FixtureWattage", &PlotStyle::LightingFixtureWattage},
    {u"FixtureChannel", &PlotStyle::LightingFixtureChannel},
    {u"FixturePatch", &PlotStyle::LightingFixturePatch},
    {u"FixtureCircuit", &PlotStyle::LightingFixtureCircuit},
};

class Dialog final : public ModalDialog, Types::PropertyHandler {
  public:
    // The view must belong to a project, as the pointer is followed at once.
    explicit Dialog(SimulatorView& view)
        : view_(view)
        , project_(*view.GetProject()) {}

    static constexpr Phrases GetPhrase{u"PlotStyle"};

  private:
    enum Own : uint16_t { AddStyle = FirstOwn };

    void OnBuild() override {
        list_ = PropertyList::Create(*this);
        // Before the layout, so that the preferred size is asked of a filled list.
        Fill();
        layout_.AddWindow(*list_, list_->GetPreferredSize(), {1, 1});
        AddButtons({{GetPhrase(u"AddStyle"), AddStyle}, {Translate(u"Common"_s, u"Close"_s), Confirm}});
        list_->SetFocus();
    }

    // Runs again whenever another style is chosen. The list owns the rows handed to it, so choice_
    // has to be set anew on each run. The view must have a camera.
    void Fill() {
        list_->Clear();
        list_->AddHeading(GetPhrase(u"Camera"));
        Camera& camera = *view_.Camera.Get();
        for (const Support::ObjectCell& cell : Support::GetCells(&camera)) {
            // A cell without a heading continues the section above it.
            if (cell.heading) list_->AddHeading(Translate(u"Object"_s, String::FromLiteral(cell.heading)));
            // A cell may make nothing for this camera, and then gets no row.
            if (auto made = cell.make(camera)) list_->AddProperty(std::move(made));
        }
        list_->AddProperty(
            std::make_unique<Support::UniversePatchUIProperty>(Translate(u"Object"_s, u"Address"_s), camera.Patch));
        list_->AddHeading(GetPhrase(u"Layers"));
        list_->AddProperty(std::make_unique<ReferenceUIProperty<FilterSet>>(
            GetPhrase(u"LayerSet"), view_.LayerSet, project_.FilterSets, GetPhrase(u"AllLayers")));
        list_->AddHeading(GetPhrase(u"Grid"));
        // The first pair is spelled out to settle the element type; the second is then read as the
        // same type.
        for (auto [phrase, size] : {std::pair(u"GridWidth", &view_.GridWidth), {u"GridHeight", &view_.GridHeight}}) {
            list_->AddProperty(std::make_unique<Support::ExpressionUIProperty>(GetPhrase(phrase), *size,
                                                                               Expression::Length, 0.01f, 100.0f));
        }
        list_->AddHeading(GetPhrase(u"Plots"));
        // The handler is a private base, which make_unique could not convert to from outside the
        // class. The cast is therefore made here.
        auto choice = std::make_unique<ReferenceUIProperty<PlotStyle>>(GetPhrase(u"Style"), view_.PlotStyle,
                                                                       project_.PlotStyles, GetPhrase(u"Standard"),
                                                                       static_cast<Types::PropertyHandler*>(this));
        // Taken before the move, which leaves the unique_ptr empty.
        choice_ = choice.get();
        list_->AddProperty(std::move(choice));
        shown_ = view_.PlotStyle.Get();
        // Without a style of its own the view has no name, sizes or switches to bind, and the list
        // ends with the choice.
        if (!shown_) return;
        list_->AddProperty(
            std::make_unique<Support::StringUIProperty>(Translate(u"Common"_s, u"Name"_s), shown_->Name));
        // These rows are bound to the members of this one style and do not follow the view to
        // another. That is why a new choice needs a new filling.
        for (const auto& [phrase, size, unit] : Sizes) {
            list_->AddProperty(std::make_unique<Support::ExpressionUIProperty>(GetPhrase(phrase), shown_->*size, unit,
                                                                               0.0f, LargestSize));
        }
        for (const auto& [phrase, isShown] : Switches) {
            list_->AddProperty(std::make_unique<Support::CheckBoxUIProperty>(GetPhrase(phrase), shown_->*isShown));
        }
    }

    /// Not at once, since the cell is still busy.
    void OnPropertyChanged(Property* property) override {
        // The old rows still fit if the same style is chosen again.
        if (property != choice_ || view_.PlotStyle.Get() == shown_) return;
        PostCallback([this] {
            Fill();
            // Fill has replaced the row of the choice, so this goes to the new one and not to the
            // one that was just used.
            list_->GoTo(*choice_);
        });
    }

    // There is only one own command, so its number is not looked at. The style is named before it
    // is inserted, and it is in the project before the view refers to it.
    void OnOwnCommand(uint16_t) override {
        Document::WriteTransactionLock lock(&project_);
        auto style = std::make_unique<PlotStyle>(&project_);
        PlotStyle* added = style.get();
        style->Name.Load(Translate(u"PlotStylesToolPane"_s, u"NewPlotStyleName"_s));
        project_.PlotStyles.Insert(std::move(style));
        view_.PlotStyle.Set(added);
    }

    SimulatorView& view_;
    Project& project_;
    PropertyList* list_ = nullptr;
    // Belongs to the list; kept to recognise the row in OnPropertyChanged and to return to it.
    const Property* choice_ = nullptr;
    // The style that the present rows are bound to, or null if the list ends with the choice. Not
    // owned.
    PlotStyle* shown_ = nullptr;
};

} // namespace

void ViewSettingsDialog::Run(Windows::WindowHandle owner, SimulatorView& view) {
    ModalDialog::ShowModal(std::make_unique<Dialog>(view), owner, Dialog::GetPhrase(u"Title"),
                           ModalDialog::CentreOnParent, 380, 480);
}

} // namespace UI::Dialogs
