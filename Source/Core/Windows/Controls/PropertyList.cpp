/*
 * Lists headings and properties in a Qt list widget, whose item at an index stands for the entry
 * of rows_ at the same index. Each row listens to its property and has the columns measured and
 * painted anew when it changes. The widget turns keys and clicks into BeginEdit, which lays the
 * one shared editor over the value, and the delegate paints straight from the rows. The widget is
 * made in OnCreate, so rows can be added only after that. Before rows or widget contents go, a
 * running edit is cancelled, as it points to a property.
 */
#include "Core/Windows/Controls/PropertyList.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QListWidget>
#include <QPainter>
#include <QScreen>
#include <QScrollBar>
#include <QStyledItemDelegate>

namespace Core::Windows::Controls {

static constexpr int32_t ValueMargin = 4; // pixels

// Either a heading, with a null property, or a property. Owned is set only if the row has to
// delete the property; otherwise it belongs to the caller.
struct PropertyList::Row final : Types::PropertyHandler {
    Row(PropertyList& theList, const String& theHeading)
        : list(theList)
        , heading(theHeading) {}
    Row(PropertyList& theList, Property& theProperty, std::unique_ptr<Property> theOwned, bool isReadOnly)
        : list(theList)
        , owned(std::move(theOwned))
        , property(&theProperty)
        , readOnly(isReadOnly) {
        property->AddHandler(this);
    }
    ~Row() {
        // This runs before the members are destroyed, so an owned property still exists here.
        if (property) property->RemoveHandler(this);
    }

    void OnPropertyChanged(Property*) override { list.RowChanged(); }
    void OnPropertyStateChanged(Property*) override { list.RowChanged(); }
    String GetName() const { return property ? property->GetName() : heading; }
    // Not for headings: the property is followed without a test, so callers check it first.
    bool IsReadOnly() const { return readOnly || list.readOnly_ || property->IsReadOnly(); }

    PropertyList& list;
    std::unique_ptr<Property> owned;
    Property* property = nullptr;
    String heading;
    bool readOnly = false;
};

// After Detach list_ is null, and Qt may still send events. Focus, scrolling and the search for
// the value under the cursor therefore test it.
class PropertyList::Widget final : public QListWidget {
  public:
    Widget(QWidget* parent, PropertyList& list)
        : QListWidget(parent)
        , list_(&list) {
        setEditTriggers(NoEditTriggers);
        setHorizontalScrollMode(ScrollPerPixel);
    }

    /// It outlives its list a little.
    void Detach() {
        // Clearing would otherwise report a changed selection to the handler while the list is
        // closing.
        QSignalBlocker silent(this);
        clear();
        list_ = nullptr;
    }

    /// Keys need one to begin with.
    void ChooseRow() {
        // Headings are skipped, and a current row is left alone. If there are only headings, none
        // becomes current.
        auto first = std::ranges::find_if(list_->rows_, [](const auto& row) { return row->property != nullptr; });
        if (currentRow() < 0 && first != list_->rows_.end()) setCurrentRow(int(first - list_->rows_.begin()));
    }

    QRect GetRowRect(int row) const {
        // Qt gives the rectangle relative to the viewport. Adding the viewport's position makes it
        // fit the list's window, as the widget lies at its origin.
        QRect rect = visualItemRect(item(row));
        return rect.translated(viewport()->pos());
    }

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        const bool types = TypesOver(*event);
        // Space edits only a switch. Any other key that starts no edit goes to Qt, which moves the
        // current row or looks for a name.
        if (!types && event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter &&
            !(event->key() == Qt::Key_Space && IsOn(Property::Editors::Switch))) {
            return QListWidget::keyPressEvent(event);
        }
        scrollToItem(currentItem()); // it may be out of sight
        list_->BeginEdit();
        // Its text is selected.
        QWidget* box = window()->focusWidget();
        // The key that opened the box is also its first input. If the edit was refused, the focus
        // is still here, and sending the key to this widget would call this method again without
        // end.
        if (types && box && box != this) QCoreApplication::sendEvent(box, event);
    }
    void mousePressEvent(QMouseEvent* event) override {
        QListWidget::mousePressEvent(event);
        pressed_ = event->button() == Qt::LeftButton ? GetValueRow(*event) : -1;
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        QListWidget::mouseReleaseEvent(event);
        int row = std::exchange(pressed_, -1);
        // Press and release must hit the value of the same row: a press on row 3 that is released
        // on row 4 edits nothing.
        if (row >= 0 && row == GetValueRow(*event) && row == currentRow()) list_->BeginEdit();
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton || !indexAt(event->pos()).isValid()) return;
        pressed_ = GetValueRow(*event); // two quick clicks on a switch
        // On the name the edit begins at once. On the value it waits for the release that follows,
        // so two quick clicks turn a switch twice.
        if (pressed_ < 0) list_->BeginEdit();
    }
    void focusInEvent(QFocusEvent* event) override {
        // Qt may still move the focus here after Detach, when there are no rows to choose from.
        if (!list_) return;
        // A click chooses its own, which scrolling to the first one would move away.
        if (event->reason() != Qt::MouseFocusReason) ChooseRow();
        QListWidget::focusInEvent(event);
    }
    void scrollContentsBy(int x, int y) override {
        QListWidget::scrollContentsBy(x, y);
        // The control does not move with the rows, so it would be left standing over another
        // value.
        if (list_) list_->editor_.Finish();
    }

  private:
    bool IsOn(Property::Editors editor) const {
        const Property* property = currentRow() < 0 ? nullptr : list_->rows_[size_t(currentRow())]->property;
        return property && property->GetEditor() == editor;
    }
    /// Whether the key begins a number or an address. Letters look for a row.
    bool TypesOver(const QKeyEvent& event) const {
        const QString text = event.text();
        // The size matters because a text is said to contain an empty one, and keys such as the
        // arrows have no text. With Control or Alt the key is left to Qt.
        return text.size() == 1 && QString("0123456789.,-").contains(text) &&
               !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) &&
               (IsOn(Property::Editors::Integer) || IsOn(Property::Editors::Expression) ||
                IsOn(Property::Editors::Address));
    }
    /// The row whose value is under the cursor, or -1.
    int GetValueRow(const QMouseEvent& event) const {
        QModelIndex index = indexAt(event.pos());
        // The left edge is negative when the list is scrolled sideways. With it at -30 and names
        // 100 wide, a click at 80 is 110 into the row and so hits the value.
        return list_ && index.isValid() && event.pos().x() - visualRect(index).left() >= list_->nameWidth_ ? index.row()
                                                                                                           : -1;
    }

    PropertyList* list_;
    // The row whose value the left button went down on, kept until the release.
    int pressed_ = -1;
};

class PropertyList::Delegate final : public QStyledItemDelegate {
  public:
    Delegate(QObject* parent, const PropertyList& list)
        : QStyledItemDelegate(parent)
        , list_(list) {}

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override {
        // GetPreferredSize counts the same 3 pixels a row, so the two have to change together.
        return QSize(list_.nameWidth_ + list_.valueWidth_, list_.GetFont().GetHeight() + 3);
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        const Row& row = *list_.rows_[size_t(index.row())];
        const QPalette& palette = option.palette;
        const QRect& rect = option.rect;
        // One pixel is left free on the right and at the bottom for the lines drawn last. With
        // names 100 wide and the row at 0, the name fills 0 to 98, the line is at 99 and the value
        // begins at 101.
        QRect name(rect.left(), rect.top(), list_.nameWidth_ - 1, rect.height() - 1);
        bool isSelected = option.state & QStyle::State_Selected, hasFocus = list_.widget_->hasFocus();
        painter->fillRect(rect, row.property ? palette.base() : palette.button());
        QPalette::ColorRole text = QPalette::ButtonText;
        if (row.property && isSelected) {
            // Only the name shows the selection. The value keeps the plain background, so its
            // colours need no change.
            painter->fillRect(name, hasFocus ? palette.highlight() : palette.button());
            if (hasFocus) text = QPalette::HighlightedText;
        }
        painter->setFont(list_.GetFont().GetFont());
        painter->setPen(palette.color(QPalette::Active, text));
        painter->drawText(name.adjusted(row.property ? 1 : 2, 0, 400, 0), Qt::AlignVCenter | Qt::TextSingleLine,
                          Native::ToQt(row.GetName()));
        if (!row.property) {
            if (isSelected) {
                painter->setPen(QPen(palette.dark().color(), 1, Qt::DotLine));
                painter->drawRect(name.adjusted(0, 0, -1, -1));
            }
        } else {
            bool enabled = !row.IsReadOnly();
            QColor color = palette.color(enabled ? QPalette::Active : QPalette::Disabled, QPalette::ButtonText);
            // The value gets its full measured width even if the row is narrower. With names of
            // 100, values of 60 and a row that ends at 119, it reaches to 159.
            Rect value(rect.left() + list_.nameWidth_ + 1, rect.top() + 1,
                       std::max(rect.right(), rect.left() + list_.nameWidth_ + list_.valueWidth_) - 1,
                       rect.bottom() - 2);
            PropertyCell::Draw(*row.property, *painter, value, list_.GetDpi(),
                               Types::Color(uint8_t(color.red()), uint8_t(color.green()), uint8_t(color.blue())),
                               enabled);
        }
        painter->setPen(palette.color(QPalette::Button));
        painter->drawLine(name.right() + 1, rect.top(), name.right() + 1, rect.bottom());
        painter->drawLine(rect.left(), rect.bottom(), rect.right(), rect.bottom());
    }

  private:
    const PropertyList& list_;
};

PropertyList::PropertyList(PropertyListHandler* handler)
    : handler_(handler) {}

// It stands here because deleting the rows needs the complete Row, which the header only declares.
PropertyList::~PropertyList() = default;

PropertyList* PropertyList::Create(WindowHandle parent, PropertyListHandler* handler) {
    return Window::Create(std::unique_ptr<PropertyList>(new PropertyList(handler)), parent, String(),
                          Child | Borderless);
}

bool PropertyList::OnCreate(Event&) {
    QWidget* host = Native::GetWidget(*this);
    widget_ = new Widget(host, *this);
    widget_->setItemDelegate(new Delegate(widget_, *this));
    // Focus given to the list's window goes on to the widget, which handles the keys.
    host->setFocusProxy(widget_);
    QObject::connect(widget_, &QListWidget::itemSelectionChanged, [this] {
        // Nothing selected and a selected heading both reach the handler as null.
        if (!handler_ || !*this) return;
        QList<QListWidgetItem*> selected = widget_->selectedItems();
        handler_->SelectionChanged(this, selected.isEmpty() ? nullptr
                                                            : rows_[size_t(widget_->row(selected.first()))]->property);
    });
    return true;
}

void PropertyList::OnSize(Event&, uint16_t width, uint16_t height) {
    widget_->setGeometry(0, 0, width, height);
}

void PropertyList::OnDpiChanged(uint32_t before, uint32_t now) {
    // The control was placed for the old resolution, so the edit ends before the widths change.
    editor_.Finish();
    // The reserved text is not kept and can't be measured again, so its width is scaled: 120
    // pixels at 96 dpi become 180 at 144. The other widths are measured anew.
    reservedWidth_ = reservedWidth_ * int32_t(now) / int32_t(before);
    RowChanged();
}

void PropertyList::OnDestroy(Event& event) {
    // Ends the edit while the widget and the rows are still whole. What was typed is lost.
    editor_.Cancel();
    widget_->Detach();
    event.handled = false;
}

void PropertyList::AddHeading(const String& text) {
    Add(std::make_unique<Row>(*this, text));
}

void PropertyList::AddProperty(std::unique_ptr<Property> property, bool readOnly) {
    Property& shown = *property;
    Add(std::make_unique<Row>(*this, shown, std::move(property), readOnly));
}

void PropertyList::AddProperty(Property& property, bool readOnly) {
    Add(std::make_unique<Row>(*this, property, nullptr, readOnly));
}

void PropertyList::Add(std::unique_ptr<Row> row) {
    // Taken now, because the row is moved away before the item is made.
    String name = row->GetName();
    MakeRoom(*row);
    // The row comes before its item: painting and the selection look it up by the item's index as
    // soon as Qt knows the item.
    rows_.push_back(std::move(row));
    widget_->addItem(Native::ToQt(name));
    if (widget_->hasFocus()) widget_->ChooseRow(); // it is being filled anew
}

void PropertyList::Clear() {
    // The editor points to a property that may be deleted with its row below.
    editor_.Cancel();
    {
        // The handler isn't told that the selection is gone. The items go before the rows they
        // stand for.
        QSignalBlocker silent(widget_);
        widget_->clear();
    }
    rows_.clear();
    Measure();
}

void PropertyList::GoTo(const Property& property) {
    // Looks for the very same object, not for one with an equal value. If it isn't listed, nothing
    // changes.
    const auto row = std::ranges::find(rows_, &property, [](const auto& each) { return each->property; });
    if (row == rows_.end()) return;
    QListWidgetItem* item = widget_->item(int(row - rows_.begin()));
    widget_->setCurrentItem(item);
    widget_->scrollToItem(item, QAbstractItemView::PositionAtTop);
}

void PropertyList::ReserveValue(const String& text) {
    // This only grows, and Clear leaves it as it is, so the room is still there when the list is
    // filled again.
    reservedWidth_ = std::max(reservedWidth_, GetFont().MeasureText(text).x);
    Measure();
}

void PropertyList::Measure() {
    // Starts from nothing, so that the columns can also become narrower when a long value is gone.
    nameWidth_ = 0;
    valueWidth_ = reservedWidth_ + ValueMargin;
    for (const auto& row : rows_) MakeRoom(*row);
}

void PropertyList::MakeRoom(const Row& row) {
    const DpiFont& font = GetFont();
    // Three spaces and a pixel follow the longest name: 80 for the name and 12 for the spaces give
    // 93. Headings count too.
    nameWidth_ = std::max(nameWidth_, font.MeasureText(row.GetName()).x + font.MeasureText(u"   "_s).x + 1);
    if (!row.property) return;
    const int32_t width = PropertyCell::GetPreferredWidth(*row.property, GetDpi(), font.GetHeight());
    valueWidth_ = std::max(valueWidth_, width + ValueMargin);
}

void PropertyList::RowChanged() {
    Measure();
    // The item sizes come from the widths just measured, so painting alone would leave the old
    // scroll range.
    widget_->doItemsLayout();
    widget_->viewport()->update();
}

Vector2i PropertyList::GetPreferredSize() const {
    // From pixels to 1/96 inch, rounded: 150 at a scale of 1.5 give 100.
    auto scale = [this](int32_t pixels) { return int32_t(float(pixels) / GetDpiScale() + 0.5f); };
    // Long lists scroll, so that buttons below them stay on the screen.
    int32_t rows = 4 + int32_t(rows_.size()) * (DpiFont::Get(96, false).GetHeight() + 3);
    int32_t room = scale(widget_->screen()->availableGeometry().height() * 3 / 4);
    // The scroll bar takes width only when the rows need more than three quarters of the screen's
    // height.
    int32_t bar = rows > room ? scale(widget_->verticalScrollBar()->sizeHint().width()) : 0;
    return {scale(nameWidth_) + std::max(80, scale(valueWidth_) + 4) + bar, std::min(rows, room)};
}

void PropertyList::BeginEdit() {
    int index = widget_->currentRow();
    if (index < 0) return;
    const Row& row = *rows_[size_t(index)];
    if (!row.property || row.IsReadOnly()) return;
    QRect rect = widget_->GetRowRect(index);
    // The control stays within the visible part. If the row begins at -150 and names take 100, the
    // value would start at -50, so the control starts at 0.
    int32_t left = std::max(rect.left() + nameWidth_, 0), right = widget_->viewport()->geometry().right();
    editor_.Begin(*row.property, *this, Rect(left, rect.top(), right, rect.bottom() - 1));
}

void PropertyList::OnEditEnded(bool) {
    // The new value may be wider or narrower than the old one. While the window closes there is
    // nothing left to measure.
    if (*this && widget_) RowChanged();
}

} // namespace Core::Windows::Controls
