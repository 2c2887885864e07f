/*
 * Shows rows of properties in a Qt tree widget, asking the row for the property of each column
 * whenever a cell is painted, compared or edited. Rows stay in rows_ in the order they were added,
 * while their items take the sorted order; item_ and Item::row link the two. The tree owns the
 * items, so item_ is cleared when the tree is emptied. Sorting after changes and news of the
 * selection are posted, and a flag for each makes many requests into one. Edits run through one
 * shared editor, and the handler may then carry the value to the other selected rows.
 */
#include "Core/Windows/Controls/PropertyTable.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QStyledItemDelegate>
#include <QTreeWidget>

namespace Core::Windows::Controls {

// Holds no text of its own: what it shows is read from the row's property at each call, so it
// can't become stale.
struct PropertyTableRow::Item final : QTreeWidgetItem {
    explicit Item(PropertyTableRow& theRow)
        : row(theRow) {}

    QVariant data(int column, int role) const override {
        if (role != Qt::DisplayRole) return QTreeWidgetItem::data(column, role);
        Property* property = row.GetProperty(uint32_t(column));
        return property ? Native::ToQt(property->GetDisplayText()) : QString();
    }
    /// Rows without a property come first.
    bool operator<(const QTreeWidgetItem& other) const override {
        // Qt calls this while it sorts. The column comes from the header, which has one only while
        // its sort arrow is shown.
        uint32_t column = uint32_t(treeWidget()->sortColumn());
        Property* a = row.GetProperty(column);
        Property* b = static_cast<const Item&>(other).row.GetProperty(column);
        // Two empty cells count as equal, since neither comes before the other; the sort relies on
        // that.
        return a && b ? a->Compare(*b) < 0 : !a && b;
    }

    PropertyTableRow& row;
};

// The table pointer is null after Detach. Until then this turns Qt's events into calls of the
// table, which does the editing and sorting.
class PropertyTable::Widget final : public QTreeWidget {
  public:
    using Item = PropertyTableRow::Item;

    Widget(QWidget* parent, PropertyTable& table)
        : QTreeWidget(parent)
        , table_(&table) {
        setColumnCount(1);
        setRootIsDecorated(false);
        setUniformRowHeights(true);
        setSelectionMode(ExtendedSelection);
        // Qt's own item editors stay off, as BeginEdit opens the control.
        setEditTriggers(NoEditTriggers);
        setDragEnabled(true);
        setHorizontalScrollMode(ScrollPerPixel);
        header()->setStretchLastSection(false);
        header()->setSectionsMovable(false);
        header()->setSectionsClickable(true);
        // Its own idea of fitting knows texts only.
        QObject::disconnect(header(), &QHeaderView::sectionHandleDoubleClicked, nullptr, nullptr);
        // Fits to what the cells really draw, such as swatches and switches.
        QObject::connect(header(), &QHeaderView::sectionHandleDoubleClicked,
                         [this](int column) { table_->FitColumn(uint32_t(column)); });
        QObject::connect(header(), &QHeaderView::sectionClicked, [this](int column) {
            // A click sorts in ascending order each time; there is no way back to the order of
            // adding here.
            if (!table_->sortable_) return;
            table_->SortByColumn(uint32_t(column));
            // The arrow needs room beside the title.
            setColumnWidth(column, std::max(columnWidth(column), header()->sectionSizeHint(column)));
        });
    }

    /// It outlives its table a little.
    void Detach() {
        // Blocks the selection model, not the widget, as its signal would call selectionChanged
        // for rows that are being torn down.
        QSignalBlocker silent(selectionModel());
        clear();
        table_ = nullptr;
    }

    // The item gives the height and the column the width. The result is moved from the viewport to
    // the widget, where the control is placed.
    QRect GetCellRect(const Item& item, int column) const {
        QRect rect = visualItemRect(&item);
        rect.setLeft(columnViewportPosition(column));
        rect.setWidth(columnWidth(column));
        return rect.translated(viewport()->pos());
    }
    // The current row, which need not be selected.
    Row* GetFocusedRow() const {
        auto* item = static_cast<Item*>(currentItem());
        return item ? &item->row : nullptr;
    }

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return table_->EditFocusedCell();
        case Qt::Key_Delete: {
            Native::Handler handler(*table_);
            Native::ServePosted(*table_);
            // The table removes nothing by itself: the handler decides, and is asked only if
            // something is selected.
            if (table_->handler_ && table_->CountSelected()) table_->handler_->DeleteSelected(table_);
            return;
        }
        case Qt::Key_Left:
            // The arrows move the mark from cell to cell. Beyond the first or last column the call
            // changes nothing.
            return table_->SetCurrentColumn(table_->currentColumn_ - 1);
        case Qt::Key_Right:
            return table_->SetCurrentColumn(table_->currentColumn_ + 1);
        default:
            QTreeWidget::keyPressEvent(event);
        }
    }
    void mousePressEvent(QMouseEvent* event) override {
        // It doesn't scroll: the current row may be out of sight, and another one would come under the mouse.
        if (event->button() == Qt::LeftButton && itemAt(event->pos()))
            table_->currentColumn_ = columnAt(event->pos().x());
        // The mark may move within the same row, which Qt would not take as a reason to paint.
        viewport()->update();
        // Taken before Qt handles the press, as that may end an edit, and its change may sort the
        // table.
        pressedCell_ = visualRect(indexAt(event->pos()));
        QTreeWidget::mousePressEvent(event);
        // Asked after the press was handled, for the cell that is under the mouse then.
        pressed_ = GetSwitch(*event);
    }
    // One click changes a switch, and that of the other selected rows where that is allowed.
    void mouseReleaseEvent(QMouseEvent* event) override {
        // The row that was pressed: what that ended may have sorted the table since.
        Row* row = GetFocusedRow();
        // Only a switch that was pressed and released in the same place is turned. Everything else
        // is left to Qt.
        if (!std::exchange(pressed_, nullptr) || !pressedCell_.contains(event->pos()) || !row)
            return QTreeWidget::mouseReleaseEvent(event);
        // Qt's own release is skipped here, so the state that the press began has to be reset by
        // hand.
        setState(NoState);
        const auto column = uint32_t(table_->currentColumn_);
        // Without scrolling, which would bring other cells under the mouse.
        if (table_->CountSelected() > 1 && !row->CanEditSeveral(column)) setCurrentItem(currentItem(), int(column));
        table_->BeginEdit(*row, column);
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        // A menu or a list that was open took the first click, which chose no row.
        if (!pressedCell_.contains(event->pos())) mousePressEvent(event);
        pressed_ = GetSwitch(*event);
        // A switch is left to the release that follows, or it would be turned here and once more
        // there.
        if (!pressed_ && event->button() == Qt::LeftButton && itemAt(event->pos()) && columnAt(event->pos().x()) >= 0)
            table_->EditFocusedCell();
    }
    void focusOutEvent(QFocusEvent* event) override {
        pressedCell_ = {}; // whatever stands there by the time the user comes back
        QTreeWidget::focusOutEvent(event);
    }
    void contextMenuEvent(QContextMenuEvent* event) override {
        Native::Handler handler(*table_);
        if (table_->handler_) table_->handler_->ContextMenu(table_, {event->globalPos().x(), event->globalPos().y()});
    }
    void startDrag(Qt::DropActions) override {
        // Otherwise the release at the end of the drag could still turn the switch.
        pressed_ = nullptr;
        Row* row = GetFocusedRow();
        // Only the current row is asked, and it may refuse by returning null.
        if (std::unique_ptr<DragAndDrop> drag = row ? row->CreateDrag() : nullptr) table_->StartDrag(std::move(drag));
    }
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override {
        QTreeWidget::selectionChanged(selected, deselected);
        auto tell = [this](const QItemSelection& range, void (Row::*change)()) {
            for (const QModelIndex& index : range.indexes()) {
                // The range has an index for each cell. Two rows of three columns give six, of
                // which the first column's two stand for the rows.
                if (index.column() == 0) (static_cast<Item*>(itemFromIndex(index))->row.*change)();
            }
        };
        // Rows that lose the selection hear of it before those that gain it.
        tell(deselected, &Row::OnDeselected);
        tell(selected, &Row::OnSelected);
        // The handler hears of it later and once, even if the selection changes several times
        // before that.
        table_->PostSelectionChange();
    }
    void scrollContentsBy(int x, int y) override {
        QTreeWidget::scrollContentsBy(x, y);
        // The control would stay in place while the cells move away below it. After Detach there
        // is no editor to finish.
        if (table_) table_->editor_.Finish();
    }

  private:
    friend class Delegate;
    /// That a plain click would change.
    const Property* GetSwitch(const QMouseEvent& event) const {
        auto* item = static_cast<Item*>(itemAt(event.pos()));
        int column = columnAt(event.pos().x());
        // With a modifier, the click is meant for the selection. A switch that is read-only passes
        // here and is refused by BeginEdit.
        if (event.button() != Qt::LeftButton || event.modifiers() || !item || column < 0) return nullptr;
        const Property* property = item->row.GetProperty(uint32_t(column));
        return property && property->GetEditor() == Property::Editors::Switch ? property : nullptr;
    }

    PropertyTable* table_;
    // Only compared with null and never followed, so it does no harm if the property is deleted
    // before the release.
    const Property* pressed_ = nullptr;
    QRect pressedCell_; // where it was: the table may have sorted since
};

class PropertyTable::Delegate final : public QStyledItemDelegate {
  public:
    Delegate(QObject* parent, const PropertyTable& table)
        : QStyledItemDelegate(parent)
        , table_(table) {}

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override {
        return QSize(20, table_.GetFont().GetHeight() + 4);
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        auto* item = static_cast<PropertyTableRow::Item*>(table_.widget_->itemFromIndex(index));
        const QPalette& palette = option.palette;
        const QRect& rect = option.rect;
        bool isSelected = option.state & QStyle::State_Selected;
        // The mark shows only while the widget has the focus.
        bool isCurrent = table_.widget_->hasFocus() && item == table_.widget_->currentItem() &&
                         index.column() == table_.currentColumn_;
        // The current cell of a selected row is highlighted, and the rest of that row gets the
        // button colour.
        painter->fillRect(rect, !isSelected ? palette.base() : isCurrent ? palette.highlight() : palette.button());
        if (isCurrent) {
            painter->setPen(QPen(palette.dark().color(), 1, Qt::DotLine));
            painter->drawRect(rect.adjusted(0, 0, -1, -1));
        }
        const Property* property = item->row.GetProperty(uint32_t(index.column()));
        if (!property) return;
        bool enabled = !property->IsReadOnly(), inverse = isSelected && isCurrent;
        QColor color = palette.color(enabled ? QPalette::Active : QPalette::Disabled,
                                     enabled && inverse ? QPalette::HighlightedText : QPalette::ButtonText);
        // On the highlight, the colour of a disabled value is turned round, so 120 becomes 135 and
        // a dark one becomes light.
        auto channel = [&](int value) { return uint8_t(!enabled && inverse ? value ^ 255 : value); };
        PropertyCell::Draw(*property, *painter,
                           Rect(rect.left() + 1, rect.top() + 1, rect.right() - 1, rect.bottom() - 1), table_.GetDpi(),
                           Types::Color(channel(color.red()), channel(color.green()), channel(color.blue())), enabled);
    }

  private:
    const PropertyTable& table_;
};

// --- rows ---

void PropertyTableRow::OnPropertyChanged(Property* property) {
    // Before the row is added to a table there is nobody to tell.
    if (table_) table_->PropertyChanged(*this, property);
}

void PropertyTableRow::OnPropertyStateChanged(Property*) {
    // Null instead of the property: a new state needs painting, but doesn't change the order.
    if (table_) table_->PropertyChanged(*this, nullptr);
}

bool PropertyTableRow::IsSelected() const {
    // Without an item, as after the table was emptied, a row counts as not selected.
    return item_ && item_->isSelected();
}

PropertyTableRow* PropertyTable::AddRow(std::unique_ptr<Row> row) {
    Row* added = row.get();
    // Both links are set before the tree gets the item, because Qt may ask it for its data at
    // once.
    added->table_ = this;
    added->item_ = new Row::Item(*added);
    rows_.push_back(std::move(row));
    widget_->addTopLevelItem(added->item_);
    // Posted, so that filling a sorted table sorts it once and not for each row.
    if (sortColumn_ != NoColumn) PostSort();
    return added;
}

void PropertyTable::RemoveAllRows() {
    editor_.Cancel();
    // Has to be counted now, since the rows can't tell once their items are gone.
    bool hadSelection = CountSelected() > 0;
    {
        // The rows aren't told of their deselection here, unlike in RemoveSelectedRows.
        QSignalBlocker silent(widget_->selectionModel());
        widget_->clear();
    }
    // The tree has deleted the items, so these pointers must not be used again.
    for (auto& row : rows_) row->item_ = nullptr;
    rows_.clear();
    if (hadSelection) PostSelectionChange();
}

void PropertyTable::RemoveSelectedRows() {
    editor_.Cancel();
    std::erase_if(rows_, [this](const auto& row) {
        if (!row->IsSelected()) return false;
        // It hears of its deselection while it still exists.
        delete widget_->takeTopLevelItem(widget_->indexOfTopLevelItem(row->item_));
        return true;
    });
    PostSelectionChange();
}

PropertyTableRow* PropertyTable::FindRow(uint32_t index) const {
    // Counts in the order shown, which after sorting is not that of rows_. An index past the end
    // gives null.
    auto* item = static_cast<Row::Item*>(widget_->topLevelItem(int(index)));
    return item ? &item->row : nullptr;
}

void PropertyTable::PropertyChanged(const Row& row, const Property* property) {
    // Only a change in the sorted column can move the row. It is posted because the caller may
    // still be in the middle of an edit.
    if (sortColumn_ != NoColumn && property && row.GetProperty(uint32_t(sortColumn_)) == property) PostSort();
    widget_->viewport()->update();
}

// --- the window ---

PropertyTable::PropertyTable(PropertyTableHandler* handler)
    : handler_(handler) {}

PropertyTable::~PropertyTable() = default;

PropertyTable* PropertyTable::Create(WindowHandle parent, PropertyTableHandler* handler) {
    return Window::Create(std::unique_ptr<PropertyTable>(new PropertyTable(handler)), parent, String(),
                          Child | Borderless);
}

bool PropertyTable::OnCreate(Event&) {
    QWidget* host = Native::GetWidget(*this);
    widget_ = new Widget(host, *this);
    widget_->setItemDelegate(new Delegate(widget_, *this));
    host->setFocusProxy(widget_);
    return true;
}

void PropertyTable::OnSize(Event&, uint16_t width, uint16_t height) {
    widget_->setGeometry(0, 0, width, height);
}

void PropertyTable::OnDpiChanged(uint32_t before, uint32_t now) {
    editor_.Finish();
    for (int i = 0; i < widget_->columnCount(); ++i) {
        // A column of 100 pixels at 96 dpi gets 150 at 144.
        widget_->setColumnWidth(i, int(float(widget_->columnWidth(i)) * float(now) / float(before) + 0.5f));
    }
    widget_->doItemsLayout();
}

void PropertyTable::OnDestroy(Event& event) {
    editor_.Cancel();
    widget_->Detach();
    // Detach has deleted the items, but the rows live on until the table itself goes.
    for (auto& row : rows_) row->item_ = nullptr;
    event.handled = false;
}

// --- columns ---

void PropertyTable::SetColumns(std::span<const PropertyTableColumn> columns, bool sortable) {
    editor_.Cancel();
    // At least one column stays, even if none is given.
    widget_->setColumnCount(int(std::max<size_t>(columns.size(), 1)));
    sortable_ = sortable;
    // A sort that is still posted finds no column and does nothing, so it can't use a number from
    // the old columns.
    sortColumn_ = NoColumn;
    widget_->header()->setSortIndicatorShown(false);
    for (int i = 0; i < int(columns.size()); ++i) {
        widget_->headerItem()->setText(i, Native::ToQt(columns[size_t(i)].title));
        widget_->setColumnWidth(i, int(float(columns[size_t(i)].width) * GetDpiScale() + 0.5f));
    }
    // If the fifth cell was current and three columns are left, the mark goes to the third.
    currentColumn_ = std::min(currentColumn_, int32_t(GetColumnCount()) - 1);
}

uint32_t PropertyTable::GetColumnCount() const {
    return uint32_t(widget_->columnCount());
}

int32_t PropertyTable::GetColumnWidth(uint32_t column) const {
    // The reverse of what SetColumns does: pixels to 1/96 inch, rounded.
    return int32_t(float(widget_->columnWidth(int(column))) / GetDpiScale() + 0.5f);
}

void PropertyTable::FitColumn(uint32_t column) {
    // Starts from what the title needs, so a column of short or empty cells still shows it.
    int32_t width = widget_->header()->sectionSizeHint(int(column)), height = GetFont().GetHeight();
    for (const auto& row : rows_) {
        const Property* property = row->GetProperty(column);
        // With the room that the cell leaves around its value.
        if (property) width = std::max(width, PropertyCell::GetPreferredWidth(*property, GetDpi(), height) + 4);
    }
    widget_->setColumnWidth(int(column), width);
}

void PropertyTable::SetCurrentColumn(int32_t column) {
    // Callers may step past either end; the current column then stays.
    if (column < 0 || column >= int32_t(GetColumnCount())) return;
    currentColumn_ = column;
    if (QTreeWidgetItem* item = widget_->currentItem()) {
        widget_->scrollTo(widget_->indexFromItem(item, column));
    }
    widget_->viewport()->update();
}

void PropertyTable::SortByColumn(uint32_t column) {
    // Sorting would move the row away from under the control. The change this takes over may post
    // a sort of its own, which the next line makes needless.
    editor_.Finish();
    sortPending_ = false;
    sortColumn_ = int32_t(column);
    // Must come before the sort: without the arrow Qt names no sort column, and the comparison of
    // the items asks for it.
    widget_->header()->setSortIndicatorShown(true);
    widget_->sortItems(int(column), Qt::AscendingOrder);
    if (QTreeWidgetItem* item = widget_->currentItem()) widget_->scrollTo(widget_->indexFromItem(item, int(column)));
}

void PropertyTable::PostSort() {
    // If one is already on its way, it will cover this request too.
    if (std::exchange(sortPending_, true)) return;
    PostCallback([this] {
        // SortByColumn may have run since, and it clears the flag, so the rows aren't sorted
        // twice.
        if (std::exchange(sortPending_, false) && sortColumn_ != NoColumn) SortByColumn(uint32_t(sortColumn_));
    });
}

// --- selection ---

void PropertyTable::PostSelectionChange() {
    if (std::exchange(selectionChangePending_, true)) return;
    PostCallback([this] {
        // Cleared before the call, so that a selection changed by the handler is reported again.
        selectionChangePending_ = false;
        if (handler_) handler_->SelectionChanged(this);
    });
}

PropertyTableRow* PropertyTable::GetSelectedRow() const {
    // The first in the order of adding, which need not be the topmost one shown.
    auto found = std::ranges::find_if(rows_, [](const auto& row) { return row->IsSelected(); });
    return found == rows_.end() ? nullptr : found->get();
}

uint32_t PropertyTable::CountSelected() const {
    return uint32_t(std::ranges::count_if(rows_, [](const auto& row) { return row->IsSelected(); }));
}

void PropertyTable::SelectByIdentifiers(std::span<const Types::Uuid> identifiers) {
    for (const auto& row : rows_) {
        Types::Uuid identifier = row->GetIdentifier();
        // Rows that aren't named lose their selection. One with an empty identifier is never
        // selected, even if the list contains such a value.
        row->item_->setSelected(identifier != Types::Uuid() && std::ranges::count(identifiers, identifier));
    }
    // From there the keys go on.
    if (Row* first = GetSelectedRow()) widget_->setCurrentItem(first->item_, 0, QItemSelectionModel::NoUpdate);
}

void PropertyTable::SelectOnly(const Row& row) {
    // Several rows may be selected. After this, making the row current selects it alone.
    widget_->clearSelection();
    widget_->setCurrentItem(row.item_);
    widget_->scrollToItem(row.item_);
}

// --- editing ---

void PropertyTable::EditFocusedCell() {
    SetCurrentColumn(currentColumn_); // it may be out of sight
    if (Row* row = widget_->GetFocusedRow()) BeginEdit(*row, uint32_t(currentColumn_));
}

void PropertyTable::BeginEdit(Row& row, uint32_t column) {
    Property* property = row.GetProperty(column);
    // With several rows selected, the row has to allow that the column is edited for all of them.
    if (!property || property->IsReadOnly() || (CountSelected() > 1 && !row.CanEditSeveral(column))) return;
    // Has to come before editedRow_ is set: the end of the old edit calls OnEditEnded, which would
    // clear the new row.
    editor_.Cancel();
    QRect rect = widget_->GetCellRect(*row.item_, int(column));
    editedRow_ = &row;
    editedColumn_ = column;
    PropertyEditor::Result result =
        editor_.Begin(*property, *this, Rect(rect.left(), rect.top(), rect.right() - 1, rect.bottom() - 1));
    // The row is kept while the control is open, and OnEditEnded picks it up later.
    if (result == PropertyEditor::Result::Open) return;
    // A switch or a colour is changed without a control, so the editor doesn't report an end. The
    // call is made here to reach the other selected rows.
    if (result == PropertyEditor::Result::Changed) OnEditEnded(true);
    editedRow_ = nullptr;
}

void PropertyTable::OnEditEnded(bool committed) {
    // Cleared first, so that an edit begun by the handler can set it anew.
    Row* row = std::exchange(editedRow_, nullptr);
    // The change may have made the owner build the rows anew.
    bool exists = std::ranges::any_of(rows_, [=](const auto& other) { return other.get() == row; });
    // The row was only compared by its address so far, as it may be deleted. The handler gets it
    // only if it is still in the table and there are others to change.
    if (committed && exists && handler_ && CountSelected() > 1) {
        handler_->ApplyToSelection(this, row, editedColumn_);
    }
}

} // namespace Core::Windows::Controls
