#pragma once

#include "Core/Translation.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Model/Base/Project/Project.h"
#include "UI/Windows/ItemRow.h"
#include "UI/Windows/PostedTrigger.h"
#include "UI/Windows/ToolPaneWindow.h"

namespace UI::Windows {

/// A tool pane with the table of all the project's items of one kind, which the user adds, names and deletes there.
class ItemsToolPane : public ToolPaneWindow,
                      protected Core::Windows::Controls::PropertyTableHandler,
                      Model::Base::DocumentTriggerHandler {
  public:
    using Project = Model::Base::Project;
    using UserAction = Core::Windows::UserAction;

    void StoreState() override;
    void OnDestroy(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  protected:
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    using BoxLayout = Core::Windows::BoxLayout;

    /// The name is that of the pane's phrases.
    template<class T>
    ItemsToolPane(Project& project, const String& name, Model::Base::DocumentNodeList<T>& items)
        : ItemsToolPane(project, name, items,
                        [&items](Model::Base::ProjectItem& item) { items.Remove(static_cast<T*>(&item)); }) {}

    using Remove = std::function<void(Model::Base::ProjectItem&)>;
    ItemsToolPane(Project& project, const String& name, const Model::Base::DocumentNodeListBase& items, Remove remove);

    // For OnCreate: the table with its buttons first, its rows once all else is there.
    void BuildTable(std::span<UserAction* const> adding, std::span<UserAction* const> more);
    void FillTable(std::span<const String> titles, std::vector<uint32_t> widths);
    BoxLayout& AddColumn();
    /// Of items that consoles choose by a DMX level, whose rows MakeSlotRow makes.
    void FillSlotTable();
    template<class T>
    static std::unique_ptr<ItemRow> MakeSlotRow(T& item) {
        auto row = std::make_unique<ItemRow>(item);
        row->template AddCell<Support::StringUIProperty>(item.Name);
        row->template AddCell<Support::Int32UIProperty>(item.DMXControlSlot, 0, 255);
        return row;
    }
    /// Reacts to further changes of the project for as long as the pane is open. The properties stay the caller's.
    void Follow(std::span<const PostedTrigger::Property> properties, std::function<void()> react);
    /// Counts on from the items that are there.
    String GetNewName() const;
    /// The first that no item has.
    template<class T>
    static int32_t GetFreeNumber(const Model::Base::DocumentNodeList<T>& items) {
        int32_t number = 1;
        while (items.AnyOf([=](const T* item) { return item->Number == number; })) ++number;
        return number;
    }

    virtual std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) = 0;
    /// Adds one, in a single step for undo, unless the user thinks better of it.
    virtual void AddItem() = 0;
    /// Lets the user name it at once.
    virtual void NameNew(ItemRow& row);

    /// Selects the last of the items that the function adds. Null when it adds none.
    ItemRow* AddRows(const std::function<void()>& add);
    /// Without those whose item is gone.
    std::vector<ItemRow*> GetSelectedRows() const;

    void SelectionChanged(PropertyTable* table) override;
    void DeleteSelected(PropertyTable*) override { HandleUserAction(&delete_); }
    void ContextMenu(PropertyTable* table, Core::Windows::Vector2i position) override;

    static UserAction MakeAction(const char16_t* section, const char16_t* phrase, bool enabled) {
        return UserAction(Core::Translate(String::FromLiteral(section), String::FromLiteral(phrase)), enabled);
    }

    const String name_;
    UserAction add_ = MakeAction(u"Common", u"Add", true);
    PropertyTable* table_ = nullptr;

  private:
    void Rebuild(std::span<const Uuid> selection);
    void Delete();
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;

    const Model::Base::DocumentNodeListBase& items_;
    const Remove remove_;
    const uint32_t list_;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    std::unique_ptr<PostedTrigger> follower_;
    bool isAdding_ = false;
    UserAction delete_ = MakeAction(u"Common", u"Delete", false);
    Core::Windows::Controls::ListEditButtons* buttons_ = nullptr;
};

} // namespace UI::Windows
