/*
 * Builds the legend of symbols from the project, keeps it current and stores it.
 * RefreshSymbolsFromProject sends a RowCollector through the objects, which groups them into rows,
 * and then replaces Configurations, carrying over the labels of old rows that still fit. A change
 * of the layer set starts this from NotifyPropertyChanged, while edits of single rows arrive
 * through NotifyChildChanged. Display options pass through ToStored and FromStored, because their
 * numbers depend on the version.
 */
#include "Model/Plots/PlotSymbolKey.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

void ProjectVisitor::VisitPlotSymbolKey(Plots::PlotSymbolKey* key) {
    VisitPlotItem(key);
}

} // namespace Model::Base

namespace Model::Plots {

using namespace Core;
using Types::Color;
using Types::String;

// --- refresh ---

namespace {

struct Row {
    // Not owned. It is the symbol of the first object in the row, and is cloned when the row
    // becomes a SymbolConfiguration.
    const Base::PlotSymbol* symbol;
    Color outlineColor;
    Color solidColor;
    uint32_t count = 0;
    std::vector<String> names = {}; // in order, each once

    // Binary search finds the first name that is not less, and the new one goes in there unless it
    // is equal. Adding "B" to "A", "C" puts it between them; adding "B" again changes nothing. The
    // fixed order lets a refresh compare the joined texts of old and new rows.
    void AddName(const String& name) {
        auto isLess = [](const String& a, const String& b) { return a.Compare(b) < 0; };
        auto at = std::ranges::lower_bound(names, name, isLess);
        if (at == names.end() || at->Compare(name)) names.insert(at, name);
    }
    String GetNamesText() const {
        String text;
        // Comparing addresses picks out the first element, which gets no separator: "A" and "B"
        // give "A, B".
        for (const String& name : names) text = &name == &names.front() ? name : text + u", " + name;
        return text;
    }
};

class RowCollector final : public Base::ProjectVisitor {
  public:
    explicit RowCollector(const Base::FilterSet* layerSet)
        : ProjectVisitor(Base::StateFilter::All, Scope::Objects)
        , layerSet_(layerSet) {}

    void VisitObject(Base::Object* object) override {
        auto [symbol, type] = object->GetKeySymbol();
        // Without a layer set, all visited objects that have a key symbol count.
        if (!symbol || (layerSet_ && !object->IsInLayerSet(*layerSet_))) return;
        const Base::Layer* layer = object->Layer.Get();
        // An object without a layer counts as black on white, the same colours with which a
        // SymbolConfiguration starts.
        Color outline = layer ? layer->PaperColor : Color::Black();
        Color solid = layer ? layer->PaperSolidColor : Color::White();
        // Colours and not layers tell rows apart, so two layers with equal colours share a row for
        // the same symbol.
        auto row = std::ranges::find_if(rows, [&](const Row& row) {
            return row.symbol->libraryIdentifier == symbol->libraryIdentifier && row.outlineColor == outline &&
                   row.solidColor == solid;
        });
        // Appends, as the iterator is at the end. The result must be taken over because growth of
        // the vector invalidates the old iterator.
        if (row == rows.end()) row = rows.insert(row, {symbol, outline, solid});
        ++row->count;
        row->AddName(type);
    }

    std::vector<Row> rows;

  private:
    const Base::FilterSet* layerSet_;
};

} // namespace

void PlotSymbolKey::RefreshSymbolsFromProject() {
    Base::Document::WriteTransactionLock lock(GetProject());
    RowCollector collector(LayerSet.Get());
    GetProject()->Visit(collector);
    // The most frequent symbols come first, and equal counts keep the order in which they were
    // found: 2, 5, 2 becomes 5, 2, 2.
    std::ranges::stable_sort(collector.rows, std::greater(), &Row::count);

    // The new rows are made apart because the old ones are still needed for their labels. Only
    // when all are ready are the old ones removed.
    std::vector<std::unique_ptr<SymbolConfiguration>> configurations;
    for (const Row& row : collector.rows) {
        auto made = std::make_unique<SymbolConfiguration>(GetProject());
        made->PlotSymbol.Set(row.symbol->Clone(GetProject()), false);
        made->OutlineColor.Load(row.outlineColor);
        made->SolidColor.Load(row.solidColor);
        made->Count.Load(row.count);
        made->NamesText.Load(row.GetNamesText());
        made->CustomText.Load(made->NamesText);
        for (const SymbolConfiguration* old : Configurations) {
            // The count is not compared, so another fixture of a listed type keeps the user's
            // label. A fixture of a new type changes NamesText, and the row falls back to the
            // default option and the plain names.
            if (old->PlotSymbol->libraryIdentifier == row.symbol->libraryIdentifier &&
                !old->NamesText.Get().IsEmpty() && old->NamesText.Get() == made->NamesText &&
                old->OutlineColor.Get() == row.outlineColor && old->SolidColor.Get() == row.solidColor) {
                CopyValues(*made, *old, &SymbolConfiguration::DisplayOption, &SymbolConfiguration::CustomText);
                break;
            }
        }
        configurations.push_back(std::move(made));
    }
    while (!Configurations.IsEmpty()) Configurations.Remove(Configurations[0]);
    for (auto& configuration : configurations) Configurations.Insert(std::move(configuration));
}

// --- changes ---

void PlotSymbolKey::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    // Undo and redo bring the rows back themselves, even where they clear the reference only in passing.
    if (IsAttached() && property == LayerSet.GetIdentifier() && !change.restoring &&
        GetProject()->GetUndo().IsRecording()) {
        // Comes before the base class hears of the change, so the rows already fit the new layer
        // set by then.
        RefreshSymbolsFromProject();
    }
    PlotItemOf::NotifyPropertyChanged(property, change);
}

void PlotSymbolKey::NotifyChildChanged(DocumentNode* child, uint32_t property, Base::Change change) {
    PlotItemOf::NotifyChildChanged(child, property, change);
    auto* row = Base::As<SymbolConfiguration>(child);
    if (!IsAttached() || !row) return;
    // Edits of colours, label or texts count as content of the legend; a change of the symbol or
    // the count alone does not.
    if (row->IsOwnProperty(property) && property != row->PlotSymbol.GetIdentifier() &&
        property != row->Count.GetIdentifier()) {
        NotifyPropertyChanged(ContentChanged, change);
    }
}

void PlotSymbolKey::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotSymbolKey(this);
    // The symbols in the rows are shown to the visitor as well, after the legend itself.
    for (SymbolConfiguration* row : Configurations) visitor.VisitPlotSymbol(row->PlotSymbol.Get());
}

// --- copies and storage ---

std::unique_ptr<PlotSymbolKey::SymbolConfiguration>
PlotSymbolKey::SymbolConfiguration::Clone(Base::Project* target) const {
    using Row = SymbolConfiguration;
    auto copy = std::make_unique<Row>(target);
    // Replaces the symbol that the constructor made with a clone for the target project, so the
    // two rows share no symbol.
    copy->PlotSymbol.Set(PlotSymbol->Clone(target), false);
    CopyValues(*copy, *this, &Row::OutlineColor, &Row::SolidColor, &Row::DisplayOption, &Row::Count, &Row::NamesText,
               &Row::CustomText);
    return copy;
}

void PlotSymbolKey::CopyContent(const PlotSymbolKey& source) {
    PlotKey::CopyContent(source);
    // Adds to the rows that are already there, and clones for the project of this legend, which
    // may differ from that of the source.
    for (const SymbolConfiguration* row : source.Configurations) Configurations.Add(row->Clone(GetProject()));
}

void PlotSymbolKey::StreamFields(Base::StreamArchive& archive) {
    PlotItem::StreamFields(archive);
    LayerSetField(archive);
    archive.Items(Configurations);
    TitleFields(archive);
    TextFields(archive);
}

void PlotSymbolKey::TreeFields(Base::TreeArchive& archive) {
    PlotItem::TreeFields(archive);
    LayerSetField(archive);
    if (archive.IsReading()) {
        // In the tree the rows are children of the legend's own node and not a named field, so
        // reading goes through the children.
        for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
            Configurations.Add(SymbolConfiguration::ReadTree(archive.GetReadingContext(), *node, GetProject()));
        }
    } else {
        for (const SymbolConfiguration* row : Configurations) {
            row->WriteTree(archive.GetWritingContext(), archive.GetWritableNode());
        }
    }
    TitleFields(archive);
    TextFields(archive);
}

namespace {

using DisplayOptions = PlotSymbolKey::DisplayOptions;

// Versions before this one have no counts, so their choices begin with the plain names.
constexpr uint32_t FirstWithCounts = 230000017;

/// The version's number for the choice, or for the nearest that it knows.
uint32_t ToStored(DisplayOptions option, uint32_t version) {
    // Versions that do not know this choice get the custom text without its count, so 4 becomes 2.
    if (option == DisplayOptions::CustomTextWithCount && version < 240000013) option = DisplayOptions::CustomText;
    if (version >= FirstWithCounts) return uint32_t(option);
    // Without NamesWithCount the numbers are one lower: Names is 0, CustomText 1 and Hidden 2. The
    // maximum turns NamesWithCount into Names, also 0, and keeps the unsigned subtraction from
    // wrapping.
    return std::max(uint32_t(option), 1u) - 1;
}

DisplayOptions FromStored(uint32_t number, uint32_t version) {
    // Undoes the shift, so an old 0 is read as Names. What ToStored merged stays merged.
    return DisplayOptions(version >= FirstWithCounts ? number : number + 1);
}

} // namespace

void PlotSymbolKey::SymbolConfiguration::StreamFields(Base::StreamArchive& archive) {
    archive(*PlotSymbol.Get());
    archive(OutlineColor);
    archive(SolidColor);
    // The conversion needs a number of its own: writing sends it out, and reading overwrites it
    // and translates it back.
    uint32_t option = ToStored(DisplayOption, archive.GetVersion());
    archive(option);
    if (archive.IsReading()) DisplayOption.Load(FromStored(option, archive.GetVersion()));
    archive.Since(FirstWithCounts, Count);
    archive(NamesText);
    archive(CustomText);
}

void PlotSymbolKey::SymbolConfiguration::TreeFields(Base::TreeArchive& archive) {
    // The oldest files only name a symbol of the library.
    if (!archive(u"PlotSymbol"_s, *PlotSymbol.Get())) {
        uint32_t type = 0;
        if (!archive(u"SymbolType"_s, type)) archive.SetFailed();
        // A known type gets a clone of the library's symbol. For an unknown one only the number is
        // kept, and the row remains without the library's drawing.
        if (auto* symbol = Base::PlotSymbol::FindLibrarySymbol(type)) {
            PlotSymbol.Set(symbol->Clone(GetProject()), false);
        } else {
            PlotSymbol->type = type;
        }
    }
    archive(u"OutlineColor"_s, OutlineColor);
    archive(u"SolidColor"_s, SolidColor);
    // The tree uses the numbering of TreeWriter in both directions, not that of the version in the
    // file.
    uint32_t option = ToStored(DisplayOption, Base::SoftwareVersion::TreeWriter);
    archive(u"DisplayOption"_s, option);
    if (archive.IsReading()) DisplayOption.Load(FromStored(option, Base::SoftwareVersion::TreeWriter));
    archive(u"NamesText"_s, NamesText);
    archive(u"CustomText"_s, CustomText);
}

} // namespace Model::Plots
