/*
 * Lets the user pick a plot symbol for the selected objects and makes the cells for a symbol's own
 * settings. The constructor gathers symbols from the project and, if given, a library into a
 * sorted list of clones. GetChoices, GetChoice and Choose all use positions in that list as
 * numbers, so it must keep its order as long as the cell lives.
 */
#include "UI/Support/Cells/PlotSymbolCell.h"

#include "Core/Translation.h"
#include "Library/Archive.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Operations/SlotOperations.h"

namespace UI::Support {

using namespace Model::Base;
using Core::operator""_s;
using Core::Types::String;
using Symbols = std::vector<std::unique_ptr<PlotSymbol>>;

namespace {

/// One of each.
class Collector final : public ProjectVisitor {
  public:
    explicit Collector(Project& project)
        : project_(project) {}

    // Skips symbols without a name and those whose identifier is already collected, so the first
    // one seen wins. Clones are kept, which makes the list independent of the life of the
    // originals.
    void VisitPlotSymbol(PlotSymbol* symbol) override {
        auto isSame = [&](const auto& other) { return other->GetIdentifier() == symbol->GetIdentifier(); };
        if (symbol->Name.Get().IsEmpty() || std::ranges::any_of(symbols, isSame)) return;
        symbols.push_back(symbol->Clone(&project_));
    }
    Symbols symbols;

  private:
    Project& project_;
};

} // namespace

// Gives a pointer into the object, valid as long as the object is; null for anything but fixtures
// and symbols.
PlotSymbolCell::Bound* PlotSymbolCell::Find(Object& object) {
    if (object.GetObjectType() == ObjectType::Fixture) return &static_cast<Fixture&>(object).PlotSymbol;
    auto* symbol = As<Symbol>(&object);
    return symbol ? &symbol->PlotSymbol : nullptr;
}

PlotSymbolCell::PlotSymbolCell(const String& name, Project& project, Bound& bound, const Library::Archive* library,
                               PropertyHandler* handler)
    : SelectionCell(name, bound, handler)
    , project_(project)
    , bound_(bound) {
    // The order of the sources matters: what the project uses comes first, then its own list, then
    // the library. If the library has a symbol with an identifier the project knows, the project's
    // version is the one offered.
    Collector collector(project);
    project.Visit(collector);
    for (PlotSymbol* symbol : project.PlotSymbols) collector.VisitPlotSymbol(symbol);
    if (library) {
        for (PlotSymbol* symbol : library->GetPlotSymbols()) collector.VisitPlotSymbol(symbol);
    }
    symbols_ = std::move(collector.symbols);
    // Sorted last, once all sources are in, since the positions become the choice numbers.
    std::ranges::sort(symbols_, [](const auto& a, const auto& b) { return a->Name.Get().CompareNatural(b->Name) < 0; });
}

std::vector<UIProperty::Choice> PlotSymbolCell::GetChoices() const {
    std::vector<Choice> choices;
    // The size is read before the new entry is added, so numbers run from 0 in step with symbols_.
    for (const auto& symbol : symbols_) choices.push_back({symbol->Name, int32_t(choices.size())});
    return choices;
}

// Gives -1 when unbound, without a symbol, or when the current one isn't in the list, as with a
// symbol that has no name.
int32_t PlotSymbolCell::GetChoice() const {
    if (!IsBound() || !bound_) return -1;
    // Compares identifiers, because the list holds clones and their addresses never equal that of
    // the bound symbol.
    auto isCurrent = [this](const auto& symbol) { return symbol->GetIdentifier() == bound_->GetIdentifier(); };
    auto found = std::ranges::find_if(symbols_, isCurrent);
    return found == symbols_.end() ? -1 : int32_t(found - symbols_.begin());
}

// Expects a number from GetChoices. There is no entry for none, so -1 from GetChoice must not be
// passed back.
void PlotSymbolCell::Choose(int32_t value) {
    Model::Operations::SetPlotSymbolOperation::Run(project_, StateFilter::Selected, *symbols_[size_t(value)]);
}

String PlotSymbolCell::GetBoundText() const {
    return bound_ ? bound_->Name.Get() : Core::Translate(u"Object"_s, u"None"_s);
}

std::vector<std::unique_ptr<UIProperty>> MakePlotSymbolSettings(PlotSymbol& symbol, bool isOfFixture) {
    using Core::Types::Expression;
    using Positions = PlotSymbol::AnnotationPositions;
    std::vector<std::unique_ptr<UIProperty>> cells;
    constexpr Core::Phrases getPhrase{u"PlotSymbol"};
    auto addNumber = [&](const char16_t* phrase, DocumentProperty<float>& value, int32_t unit, float least,
                         float most) {
        cells.push_back(std::make_unique<ExpressionUIProperty>(getPhrase(phrase), value, unit, least, most));
    };
    auto addSwitch = [&](const char16_t* phrase, DocumentProperty<bool>& value) {
        cells.push_back(std::make_unique<CheckBoxUIProperty>(getPhrase(phrase), value));
    };
    // The least scale is above 0, so a symbol can't be shrunk to nothing.
    addNumber(u"Scale", symbol.Scale, Expression::Number, 0.01f, 100);
    addNumber(u"VerticalOffset", symbol.VerticalOffset, Expression::SignedLength, -10, 10);
    // Symbols that aren't a fixture's end here with two cells, scale and vertical offset.
    if (!isOfFixture) return cells;
    addNumber(u"FixtureApertureWidth", symbol.FixtureApertureWidth, Expression::Length, 0, 10);
    addSwitch(u"FixtureOptics", symbol.FixtureShowOptics);
    addNumber(u"FixtureUnitNumberOffset", symbol.FixtureInstrumentNumberY, Expression::SignedLength, -10, 10);
    addSwitch(u"FixtureWattage", symbol.FixtureShowWattage);
    addNumber(u"FixtureWattageOffset", symbol.FixtureWattageY, Expression::SignedLength, -10, 10);
    // Bound to the enum itself, so the order in which the alternatives are added affects only the
    // list and not the stored value.
    auto position = std::make_unique<AlternativesUIProperty<Positions>>(getPhrase(u"FixtureAnnotationPosition"),
                                                                        symbol.FixtureTailPosition);
    position->AddAlternative(getPhrase(u"FixtureAnnotationPosition_Below"), Positions::Below);
    position->AddAlternative(getPhrase(u"FixtureAnnotationPosition_Left"), Positions::Left);
    position->AddAlternative(getPhrase(u"FixtureAnnotationPosition_Right"), Positions::Right);
    cells.push_back(std::move(position));
    return cells;
}

} // namespace UI::Support
