#pragma once

#include "Core/IO/Streamable.h"
#include "Core/Types/Color.h"
#include "Core/Types/Expression.h"
#include "Core/Types/HandlerList.h"

namespace Core::Registry {
class Settings;
}

namespace Core::Types {

class Property;

/// Hears of changes, on the thread that makes them.
class PropertyHandler {
  public:
    virtual void OnPropertyChanged(Property* property) = 0;
    /// It became read-only or writable.
    virtual void OnPropertyStateChanged(Property* property) {}

  protected:
    ~PropertyHandler() = default;
};

/// A named value that tells its listeners when it changes. What shows and edits it lives with the windows: it shows
/// GetDisplayText, and offers what the user typed to EnterText.
class Property : public Destructable {
  public:
    /// The handler, if any, becomes the first listener. None of them is owned.
    explicit Property(const String& name, PropertyHandler* handler = nullptr, int32_t identifier = 0);
    Property(const Property&) = delete;

    virtual String GetName() const { return name_; }
    int32_t GetIdentifier() const { return identifier_; }
    bool IsReadOnly() const { return readOnly_; }
    void SetReadOnly(bool readOnly);

    bool AddHandler(PropertyHandler* handler);
    void RemoveHandler(PropertyHandler* handler) { handlers_.Remove(handler); }
    void NotifyChanged();

    virtual String GetText() const { return String(); }
    /// With the other system's unit where there is one.
    virtual String GetDisplayText() const { return GetText(); }
    /// False, with nothing changed, when the text is no such value; the editor then stays open. The text that GetText
    /// gives changes nothing here either: it may be rounded.
    bool EnterText(const String& text) {
        if (text != GetText()) return TakeText(text);
        EnterAgain();
        return true;
    }

    /// How the user changes the value where it is shown.
    enum class Editors : uint8_t { None, Text, Address, Integer, Expression, Choice, Switch, Color };
    virtual Editors GetEditor() const { return Editors::None; }
    /// Of what Editors::Expression takes.
    virtual int32_t GetUnitKind() const { return 0; }
    struct Choice {
        String label;
        int32_t value;
    };
    /// What Editors::Choice offers.
    virtual std::vector<Choice> GetChoices() const { return {}; }
    /// The value of the current choice; a switch has 0 and 1.
    virtual int32_t GetChoice() const { return 0; }
    virtual void Choose(int32_t value) {}
    /// What Editors::Color shows and takes.
    virtual Color GetColor() const { return {}; }
    virtual void SetColor(Color color) {}

    /// The user is done, whether or not with a new value.
    virtual void OnEditEnded() {}

    /// -1, 0 or 1; 0 for a property of another kind.
    virtual int Compare(const Property& other) const { return 0; }

    // Setting a stored value tells nobody. False when there is none, or none of this kind.
    virtual bool Save(const Registry::Settings& settings, const String& valueName) const { return false; }
    virtual bool Load(const Registry::Settings& settings, const String& valueName) { return false; }

  protected:
    virtual bool TakeText(const String& text) { return false; }
    /// The user typed the text that it has already: others that take over what is entered here may have another.
    virtual void EnterAgain() {}

  private:
    HandlerList<PropertyHandler> handlers_;
    String name_;
    int32_t identifier_;
    bool readOnly_ = false;
};

class StringProperty final : public Property {
  public:
    StringProperty(const String& name, const String& value, PropertyHandler* handler = nullptr)
        : Property(name, handler)
        , value_(value) {}

    const String& GetValue() const { return value_; }
    void SetValue(const String& value, bool silent = false);

    Editors GetEditor() const override { return Editors::Text; }
    String GetText() const override { return value_; }
    int Compare(const Property& other) const override;
    bool Save(const Registry::Settings& settings, const String& valueName) const override;
    bool Load(const Registry::Settings& settings, const String& valueName) override;

  protected:
    bool TakeText(const String& text) override;

  private:
    String value_;
};

/// A property whose value takes four bytes, the same in settings and in block trees.
class FourByteProperty : public Property, public IO::Streamable {
  public:
    using Property::Property;

    bool Save(const Registry::Settings& settings, const String& valueName) const override;
    bool Load(const Registry::Settings& settings, const String& valueName) override;
    bool WriteTo(IO::StreamingContext* context, IO::BlockTree* node) const override;
    bool ReadFrom(IO::StreamingContext* context, const IO::BlockTree* node) override;

  protected:
    virtual uint32_t GetStored() const = 0;
    virtual bool SetStored(uint32_t stored) = 0;
};

class IPAddressProperty final : public FourByteProperty {
  public:
    IPAddressProperty(const String& name, uint32_t address, PropertyHandler* handler = nullptr)
        : FourByteProperty(name, handler)
        , address_(address) {}

    uint32_t GetAddress() const { return address_; }
    void SetAddress(uint32_t address, bool silent = false);

    Editors GetEditor() const override { return Editors::Address; }
    String GetText() const override;
    int Compare(const Property& other) const override;

  protected:
    bool TakeText(const String& text) override;
    uint32_t GetStored() const override { return address_; }
    bool SetStored(uint32_t stored) override;

  private:
    uint32_t address_;
};

/// A physical value in the base unit of its kind.
class ExpressionProperty final : public FourByteProperty {
  public:
    /// Equal bounds are no bounds.
    ExpressionProperty(const String& name, int32_t unitKind, float value, float minimum, float maximum,
                       PropertyHandler* handler = nullptr);

    float GetValue() const { return value_; }
    /// The one before the last change.
    float GetPreviousValue() const { return previousValue_; }
    void SetValue(float value, bool silent = false);

    Editors GetEditor() const override { return Editors::Expression; }
    int32_t GetUnitKind() const override { return unitKind_; }
    String GetText() const override { return Expression::FormatValue(value_, unitKind_); }
    String GetDisplayText() const override { return Expression::FormatValue(value_, unitKind_, true); }
    int Compare(const Property& other) const override;

  protected:
    bool TakeText(const String& text) override;
    uint32_t GetStored() const override;
    bool SetStored(uint32_t stored) override;

  private:
    int32_t unitKind_;
    float minimum_, maximum_;
    float value_, previousValue_;
};

class IntProperty final : public FourByteProperty {
  public:
    /// Equal bounds are no bounds.
    IntProperty(const String& name, int32_t value, int32_t minimum, int32_t maximum,
                PropertyHandler* handler = nullptr);

    int32_t GetValue() const { return value_; }
    void SetValue(int32_t value, bool silent = false);
    /// The number that a text begins with, kept within the range; 0 when there is none.
    static int32_t Parse(const String& text);

    Editors GetEditor() const override { return Editors::Integer; }
    String GetText() const override { return String::FromInteger(value_); }
    int Compare(const Property& other) const override;

  protected:
    bool TakeText(const String& text) override;
    uint32_t GetStored() const override { return uint32_t(value_); }
    bool SetStored(uint32_t stored) override;

  private:
    int32_t minimum_, maximum_;
    int32_t value_;
};

/// One of several named values.
class AlternativesProperty final : public FourByteProperty {
  public:
    struct Alternative final : Destructable {
        Alternative(const String& theLabel, int32_t theValue)
            : label(theLabel)
            , value(theValue) {}
        String label;
        int32_t value;
        bool visible = true; // only visible ones are offered
    };

    /// The value may come before its alternative.
    AlternativesProperty(const String& name, int32_t value, PropertyHandler* handler = nullptr, int32_t identifier = 0)
        : FourByteProperty(name, handler, identifier)
        , value_(value) {}

    void AddAlternative(const String& label, int32_t value) { alternatives_.Append(new Alternative(label, value)); }

    int32_t GetValue() const { return value_; }
    /// Values without an alternative are ignored.
    void SetValue(int32_t value, bool silent = false);

    Editors GetEditor() const override { return Editors::Choice; }
    std::vector<Choice> GetChoices() const override;
    int32_t GetChoice() const override { return value_; }
    void Choose(int32_t value) override { SetValue(value); }
    /// The chosen alternative's label, or null.
    String GetText() const override;
    int Compare(const Property& other) const override;

  protected:
    uint32_t GetStored() const override { return uint32_t(value_); }
    bool SetStored(uint32_t stored) override;

  private:
    const Alternative* Find(int32_t value) const;

    Collections::PtrList<Alternative> alternatives_;
    int32_t value_;
};

class ColorProperty final : public FourByteProperty {
  public:
    ColorProperty(const String& name, Color value)
        : FourByteProperty(name)
        , value_(value) {}

    Color GetValue() const { return value_; }
    void SetValue(Color value, bool silent = false);

    Editors GetEditor() const override { return Editors::Color; }
    Color GetColor() const override { return value_; }
    void SetColor(Color color) override { SetValue(color); }

  protected:
    uint32_t GetStored() const override;
    bool SetStored(uint32_t stored) override;

  private:
    Color value_;
};

} // namespace Core::Types
