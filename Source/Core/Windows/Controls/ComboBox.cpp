#include "Core/Windows/Controls/ComboBox.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QWheelEvent>
#include <algorithm>

namespace Core::Windows::Controls {

class ComboBox::Widget final : public QComboBox {
  public:
    Widget(QWidget* parent, ComboBox* box)
        : QComboBox(parent)
        , box_(box) {}

    void showPopup() override {
        int width = 0;
        for (int i = 0; i < count(); ++i) width = std::max(width, fontMetrics().horizontalAdvance(itemText(i)));
        view()->setMinimumWidth(width + int(4 * box_->GetDpiScale() + 0.5f));
        // Qt 6.8 would begin where the list was left without a choice.
        view()->setCurrentIndex(model()->index(currentIndex(), 0));
        view()->window()->installEventFilter(this);
        QComboBox::showPopup();
    }

  protected:
    /// Escape may close the list without a call of hidePopup.
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Hide) box_->OnClosed();
        return false;
    }
    /// Shortcuts are for the menu. The box would look for an item of that name.
    void keyPressEvent(QKeyEvent* event) override {
        event->modifiers() & Qt::ControlModifier ? event->ignore() : QComboBox::keyPressEvent(event);
    }
    // Scrolling past a box must not change it.
    void wheelEvent(QWheelEvent* event) override { hasFocus() ? QComboBox::wheelEvent(event) : event->ignore(); }

  private:
    ComboBox* box_;
};

ComboBox* ComboBox::Create(WindowHandle parent, ComboBoxHandler* handler, bool sorted) {
    return Window::Create(std::unique_ptr<ComboBox>(new ComboBox(handler, sorted)), parent, String(),
                          Child | Borderless);
}

bool ComboBox::OnCreate(Event& event) {
    QWidget* host = Native::GetWidget(*this);
    widget_ = new Widget(host, this);
    host->setFocusProxy(widget_);
    QObject::connect(widget_, &QComboBox::activated, [this] { OnSelected(); });
    return true;
}

void ComboBox::OnSize(Event& event, uint16_t width, uint16_t height) {
    widget_->setGeometry(0, 0, width, height);
}

void ComboBox::AddItem(std::unique_ptr<ComboBoxItem> item) {
    auto place = items_.end();
    if (sorted_) {
        place = std::ranges::find_if(items_, [&](const auto& other) { return other->text_.Compare(item->text_) > 0; });
    }
    place = items_.insert(place, std::move(item));
    int32_t selected = GetSelectedIndex();
    widget_->insertItem(int(place - items_.begin()), Native::ToQt((*place)->text_));
    if (selected < 0) SetSelectedIndex(-1); // nothing gets selected by itself
    for (size_t i = 0; i < items_.size(); ++i) items_[i]->index_ = int32_t(i);
}

int32_t ComboBox::GetSelectedIndex() const {
    return widget_->currentIndex();
}

void ComboBox::SetSelectedIndex(int32_t index) {
    widget_->setCurrentIndex(index);
}

ComboBoxItem* ComboBox::GetSelectedItem() const {
    int32_t index = GetSelectedIndex();
    return index < 0 ? nullptr : items_[size_t(index)].get();
}

void ComboBox::ShowDropDown() {
    widget_->showPopup();
}

Vector2i ComboBox::GetPreferredSize() const {
    int32_t size = DpiFont::Get(96, false).GetHeight() + 8;
    return {size, size};
}

/// Comes between the closing of the list and what that posts, and not at all when the list closed without a choice.
void ComboBox::OnSelected() {
    if (closing_) {
        chosen_ = true;
        return;
    }
    PostCallback([this] {
        if (handler_) handler_->SelectionChanged(this);
    });
}

/// The list closes before the box knows the new selection.
void ComboBox::OnClosed() {
    closing_ = true;
    PostCallback([this] {
        closing_ = false;
        if (std::exchange(chosen_, false) && handler_) handler_->SelectionChanged(this);
        if (handler_ && *this) handler_->DropDownClosed(this);
    });
}

} // namespace Core::Windows::Controls
