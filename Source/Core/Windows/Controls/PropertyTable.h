#pragma once

#include "Core/Types/Uuid.h"
#include "Core/Windows/Controls/PropertyCell.h"

#include <span>
#include <vector>

namespace Core::Windows::Controls {

class PropertyTable;
class PropertyTableRow;

class PropertyTableHandler {
  public:
    /// Once for several changes in a row.
    virtual void SelectionChanged(PropertyTable* table) {}
    /// The user changed this cell: the other selected rows are to get the same value in that column.
    virtual void ApplyToSelection(PropertyTable* table, PropertyTableRow* source, uint32_t column) {}
    /// The Delete key.
    virtual void DeleteSelected(PropertyTable* table) {}
    virtual void ContextMenu(PropertyTable* table, Vector2i screenPosition) {}

  protected:
    ~PropertyTableHandler() = default;
};

struct PropertyTableColumn {
    String title;
    int32_t width; ///< in 1/96 inch
};

/// An object with one property for each column. Owners derive from it. The table's listener of all its properties is
/// the row, so pass it to them.
class PropertyTableRow : public Destructable, public Types::PropertyHandler {
  public:
    using Property = Types::Property;

    /// Of the object that the row shows.
    virtual Types::Uuid GetIdentifier() const { return {}; }
    /// Null for an empty cell.
    virtual Property* GetProperty(uint32_t column) const = 0;
    /// Whether the column may be edited while several rows are selected.
    virtual bool CanEditSeveral(uint32_t column) const { return false; }
    virtual void OnSelected() {}
    virtual void OnDeselected() {}
    /// Null when the row can't be dragged.
    virtual std::unique_ptr<DragAndDrop> CreateDrag() { return nullptr; }

    void OnPropertyChanged(Property* property) override;
    void OnPropertyStateChanged(Property* property) override;

    PropertyTable* GetTable() const { return table_; }
    bool IsSelected() const;

  private:
    friend class PropertyTable;
    struct Item;
    PropertyTable* table_ = nullptr;
    Item* item_ = nullptr;
};

/// Objects of one kind, each a row of properties. Return or a double click edits a cell; what is changed in one of
/// several selected rows is handed on to the others.
class PropertyTable final : public Window, PropertyEditor::Host {
  public:
    using Property = Types::Property;
    using Row = PropertyTableRow;
    static constexpr int32_t NoColumn = -1;

    static PropertyTable* Create(WindowHandle parent, PropertyTableHandler* handler);
    ~PropertyTable() override;

    /// Forgets the column by which the rows are sorted.
    void SetColumns(std::span<const PropertyTableColumn> columns, bool sortable);
    uint32_t GetColumnCount() const;
    /// In 1/96 inch.
    int32_t GetColumnWidth(uint32_t column) const;

    Row* AddRow(std::unique_ptr<Row> row);
    void RemoveAllRows();
    void RemoveSelectedRows();
    /// In the order of their addition.
    const std::vector<std::unique_ptr<Row>>& GetRows() const { return rows_; }
    /// By its place on the screen; null beyond the last.
    Row* FindRow(uint32_t index) const;

    /// The first one in the order of addition, or null.
    Row* GetSelectedRow() const;
    uint32_t CountSelected() const;
    void SelectByIdentifiers(std::span<const Types::Uuid> identifiers);
    void SelectOnly(const Row& row);

    int32_t GetSortColumn() const { return sortColumn_; }
    void SortByColumn(uint32_t column);
    void BeginEdit(Row& row, uint32_t column);
    /// In the column that Left and Right choose.
    void EditFocusedCell();

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;
    void OnDpiChanged(uint32_t before, uint32_t now) override;
    void OnDestroy(Event& event) override;

  private:
    friend class PropertyTableRow;
    class Widget;
    class Delegate;
    explicit PropertyTable(PropertyTableHandler* handler);
    void SetCurrentColumn(int32_t column);
    void FitColumn(uint32_t column);
    void PropertyChanged(const Row& row, const Property* property);
    void PostSort();
    void PostSelectionChange();
    void OnEditEnded(bool committed) override;

    PropertyTableHandler* handler_;
    std::vector<std::unique_ptr<Row>> rows_;
    Widget* widget_ = nullptr;
    bool sortable_ = false;
    bool sortPending_ = false;
    bool selectionChangePending_ = false;
    int32_t sortColumn_ = NoColumn;
    int32_t currentColumn_ = 0;
    PropertyEditor editor_{*this};
    Row* editedRow_ = nullptr;
    uint32_t editedColumn_ = 0;
};

} // namespace Core::Windows::Controls
