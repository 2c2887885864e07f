#pragma once

#include "Core/Windows/Controls/PropertyCell.h"

#include <vector>

namespace Core::Windows::Controls {

class PropertyList;

class PropertyListHandler {
  public:
    /// Null for a heading.
    virtual void SelectionChanged(PropertyList* list, Types::Property* property) = 0;

  protected:
    ~PropertyListHandler() = default;
};

/// Properties one below the other, name and value, with headings between them. Return or a double click edits the
/// selected one, and so does a click on its value.
class PropertyList final : public Window, PropertyEditor::Host {
  public:
    using Property = Types::Property;

    static PropertyList* Create(WindowHandle parent, PropertyListHandler* handler = nullptr);
    ~PropertyList() override;

    void AddHeading(const String& text);
    void AddProperty(std::unique_ptr<Property> property, bool readOnly = false);
    /// The property has to outlive its row.
    void AddProperty(Property& property, bool readOnly = false);
    void Clear();
    /// Selects it and scrolls it to the top, so that what follows is in view too.
    void GoTo(const Property& property);
    /// Keeps room for a value that may come.
    void ReserveValue(const String& text);
    /// Nothing can be edited.
    void SetReadOnly(bool readOnly) { readOnly_ = readOnly; }

    /// In 1/96 inch.
    Vector2i GetPreferredSize() const;

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;
    void OnDpiChanged(uint32_t before, uint32_t now) override;
    void OnDestroy(Event& event) override;

  private:
    class Widget;
    class Delegate;
    struct Row;
    explicit PropertyList(PropertyListHandler* handler);
    void Add(std::unique_ptr<Row> row);
    void Measure();
    /// For one more row: long lists would take for ever if each looked at all.
    void MakeRoom(const Row& row);
    void RowChanged();
    void BeginEdit();
    void OnEditEnded(bool committed) override;

    PropertyListHandler* handler_;
    std::vector<std::unique_ptr<Row>> rows_;
    Widget* widget_ = nullptr;
    PropertyEditor editor_{*this};
    bool readOnly_ = false;
    int32_t nameWidth_ = 0, valueWidth_ = 0, reservedWidth_ = 0; // pixels
};

} // namespace Core::Windows::Controls
