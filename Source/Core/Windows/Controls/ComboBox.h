#pragma once

#include "Core/Windows/Window.h"

#include <vector>

class QComboBox;

namespace Core::Windows::Controls {

class ComboBox;

/// An entry; owners derive from it to attach what it stands for.
class ComboBoxItem : public Destructable {
  public:
    explicit ComboBoxItem(const String& text)
        : text_(text) {}

    const String& GetText() const { return text_; }
    /// -1 until it is added.
    int32_t GetIndex() const { return index_; }

  private:
    friend class ComboBox;
    String text_;
    int32_t index_ = -1;
};

/// Called from the message loop, when the box has finished its own handling. Either may destroy the box.
class ComboBoxHandler {
  public:
    /// Once per choice, even of what was selected already: when the open list closes, or at each step in the closed
    /// box.
    virtual void SelectionChanged(ComboBox*) {}
    virtual void DropDownClosed(ComboBox*) {}

  protected:
    ~ComboBoxHandler() = default;
};

/// A choice from a list that drops down.
class ComboBox final : public Window {
  public:
    static ComboBox* Create(WindowHandle parent, ComboBoxHandler* handler, bool sorted);

    void AddItem(std::unique_ptr<ComboBoxItem> item);
    /// -1 for no selection. Setting it calls no handler.
    int32_t GetSelectedIndex() const;
    void SetSelectedIndex(int32_t index);
    ComboBoxItem* GetSelectedItem() const;
    void ShowDropDown();
    /// In 1/96 inch.
    Vector2i GetPreferredSize() const;

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;

  private:
    class Widget;
    ComboBox(ComboBoxHandler* handler, bool sorted)
        : handler_(handler)
        , sorted_(sorted) {}
    void OnSelected();
    void OnClosed();

    ComboBoxHandler* handler_;
    bool sorted_;
    bool closing_ = false, chosen_ = false;
    std::vector<std::unique_ptr<ComboBoxItem>> items_;
    QComboBox* widget_ = nullptr;
};

} // namespace Core::Windows::Controls
