/*
 * Shows the layer sets in a table and, beside it, a switch for each layer and universe that tells
 * whether the one selected set holds it. Each choice in the table empties the list and fills it
 * with new cells, which read and write the members of the set directly. The same happens when the
 * project's layers or universes change, through the function given to Follow. The cells keep the
 * life of their item rather than trusting its address, because the item can be freed while the
 * cell is still on show.
 */
#include "UI/Windows/LayerSetsToolPane.h"

#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows::Controls;
using namespace Model::Base;

namespace {

constexpr PostedTrigger::Property MemberLists[] = {{0, Project::LayersProperty}, {0, Project::DmxUniversesProperty}};

/// Whether the set holds the item.
template<class T>
class MemberCell final : public Support::UIProperty {
  public:
    MemberCell(FilterSet& set, T& item)
        : UIProperty(item.Name, set.Members, nullptr)
        , set_(set)
        , item_(item.GetLife()) {}

    String GetName() const override { return item_->GetNode() ? GetItem().Name.Get() : String(); }
    // Reads 1 when the set holds the item and 0 otherwise, also once the item is gone.
    int32_t GetChoice() const override { return IsBound() && item_->GetNode() && set_.Contains(GetItem()); }
    void Choose(int32_t value) override {
        // A choice equal to the present one ends here, so it opens no transaction and adds no
        // second record of a member.
        if (!IsBound() || !item_->GetNode() || value == GetChoice()) return;
        Document::WriteTransactionLock lock(GetDocument());
        if (value) return set_.Add(GetItem(), true);
        set_.Members.Walk([this](FilterSet::ItemRecord* record) {
            // Records name their member by identifier, not by address, so that is what has to
            // match.
            if (record->member == GetItem().GetIdentifier()) set_.Members.Remove(record);
        });
    }
    void ApplyFrom(const UIProperty& other, bool) override { Choose(other.GetChoice()); }
    bool EqualTo(const UIProperty& other) const override { return GetChoice() == other.GetChoice(); }

  private:
    Editors GetBoundEditor() const override { return Editors::Switch; }
    String GetBoundText() const override { return String(); }
    // Only for callers that have found the node to be there; it is dereferenced unchecked.
    T& GetItem() const { return static_cast<T&>(*item_->GetNode()); }

    FilterSet& set_;
    const Types::Ref<NodeLife> item_;
};

} // namespace

LayerSetsToolPane* LayerSetsToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<LayerSetsToolPane> pane(new LayerSetsToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, Translate(u"LayerSetsToolPane"_s, u"Title"_s), 640, 360);
}

LayerSetsToolPane::LayerSetsToolPane(Project& project)
    : ItemsToolPane(project, u"LayerSetsToolPane"_s, project.FilterSets) {
    // The table does not exist yet. The function reads table_ when it runs, not here.
    Follow(MemberLists, [this] { SelectionChanged(table_); });
}

bool LayerSetsToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    BuildTable(adding, {});
    BoxLayout& column = AddColumn();
    Static* label = Static::Create(*this, Translate(name_, u"Shown"_s));
    column.AddWindow(*label, label->GetPreferredSize());
    members_ = PropertyList::Create(*this);
    column.AddWindow(*members_, {200, 100}, {1, 1});
    // Has to come last: filling the table ends in SelectionChanged, which already uses members_.
    FillSlotTable();
    return true;
}

std::unique_ptr<ItemRow> LayerSetsToolPane::MakeRow(DocumentNode& item) {
    return MakeSlotRow(static_cast<FilterSet&>(item));
}

void LayerSetsToolPane::AddItem() {
    Document::WriteTransactionLock lock(&project_);
    auto set = std::make_unique<FilterSet>(&project_);
    set->Name.Load(GetNewName());
    // As with universes that come later. Otherwise patched lamps would stay away on layers that are shown.
    for (const DmxUniverse* universe : project_.DmxUniverses) set->Add(*universe, false);
    // The set goes in complete, with its name and universes, within the same transaction.
    project_.FilterSets.Insert(std::move(set));
}

void LayerSetsToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    members_->Clear();
    std::vector<ItemRow*> rows = GetSelectedRows();
    // With none or several sets selected the list stays empty, as its switches speak of one set.
    if (rows.size() != 1) return;
    auto& set = static_cast<FilterSet&>(rows[0]->item);
    // The kind of item follows from the list passed in, so both headings share this code.
    auto addAll = [&]<class T>(const char16_t* heading, const DocumentNodeList<T>& items) {
        members_->AddHeading(Translate(name_, String::FromLiteral(heading)));
        for (T* item : items) members_->AddProperty(std::make_unique<MemberCell<T>>(set, *item));
    };
    addAll(u"Layers", project_.Layers);
    addAll(u"Universes", project_.DmxUniverses);
}

} // namespace UI::Windows
