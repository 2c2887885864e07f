#pragma once

#include "Core/Types/Property.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Document/DocumentTrigger.h"

#include <concepts>

namespace UI::Support {

/// A property of the document as a cell of a list or table. It shows whatever the document has, and each change made
/// in it is one step for undo. When its node is gone, the cell is empty. Main thread only.
class UIProperty : public Core::Types::Property, Model::Base::DocumentTriggerHandler {
  public:
    using String = Core::Types::String;
    using PropertyHandler = Core::Types::PropertyHandler;

    ~UIProperty() override;

    /// Calls back with one cell after the other, each of this cell's kind. They may end with their call.
    using Followers = std::function<void(const std::function<void(UIProperty&)>& follow)>;
    /// The cells of other nodes that take over what the user enters here, in the same step for undo. They are asked for
    /// only then, since there may be tens of thousands.
    void SetFollowers(Followers followers) { followers_ = std::move(followers); }

    /// Takes over the value of another cell of its kind.
    virtual void ApplyFrom(const UIProperty& other, bool undoable = true) = 0;
    virtual bool EqualTo(const UIProperty& other) const = 0;

    Editors GetEditor() const final { return IsBound() ? GetBoundEditor() : Editors::None; }
    String GetText() const final { return IsBound() ? GetBoundText() : String(); }

  protected:
    UIProperty(const String& name, const Model::Base::DocumentPropertyBase& bound, PropertyHandler* handler);

    void EnterAgain() final;
    virtual Editors GetBoundEditor() const = 0;
    virtual String GetBoundText() const = 0;
    bool IsBound() const { return owner_->GetNode() != nullptr; }
    Model::Base::Document* GetDocument() const { return owner_->GetNode()->GetDocument(); }
    /// For what the user entered, within the same transaction.
    void ApplyToFollowers(bool undoable = true);

  private:
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;

    Core::Types::Ref<Model::Base::NodeLife> owner_;
    const uint32_t bound_;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    Followers followers_;
    /// For calls that other threads post.
    std::shared_ptr<UIProperty*> self_ = std::make_shared<UIProperty*>(this);
};

/// A cell for one value.
template<class T>
class ValueUIProperty : public UIProperty {
  public:
    using DocumentProperty = Model::Base::DocumentProperty<T>;

    void ApplyFrom(const UIProperty& other, bool undoable = true) override {
        auto* source = dynamic_cast<const ValueUIProperty*>(&other);
        if (source && source->IsBound() && IsBound()) SetValue(source->bound_, undoable);
    }
    bool EqualTo(const UIProperty& other) const override {
        auto* cell = dynamic_cast<const ValueUIProperty*>(&other);
        return cell && cell->IsBound() && IsBound() && CompareValues(bound_, cell->bound_) == 0;
    }
    int Compare(const Property& other) const override {
        auto* cell = dynamic_cast<const ValueUIProperty*>(&other);
        return cell && cell->IsBound() && IsBound() ? CompareValues(bound_, cell->bound_) : 0;
    }

  protected:
    ValueUIProperty(const String& name, DocumentProperty& bound, PropertyHandler* handler)
        : UIProperty(name, bound, handler)
        , bound_(bound) {}

    /// What the user entered.
    void Enter(const T& value) {
        if (!IsBound()) return;
        Model::Base::Document::WriteTransactionLock lock(GetDocument());
        SetValue(value, true);
        ApplyToFollowers();
    }
    virtual void SetValue(const T& value, bool undoable) { bound_.Set(value, undoable); }
    virtual int CompareValues(const T& a, const T& b) const {
        if constexpr (std::totally_ordered<T>) return a < b ? -1 : b < a;
        return 0;
    }

    DocumentProperty& bound_;
};

class StringUIProperty final : public ValueUIProperty<Core::Types::String> {
  public:
    StringUIProperty(const String& name, DocumentProperty& bound, PropertyHandler* handler = nullptr)
        : ValueUIProperty(name, bound, handler) {}

    /// The next edit is no step for undo: it belongs to what made the node.
    void SkipUndoOnce() { undoable_ = false; }
    void OnEditEnded() override { undoable_ = true; }

  private:
    Editors GetBoundEditor() const override { return Editors::Text; }
    String GetBoundText() const override { return bound_; }
    bool TakeText(const String& text) override;
    void SetValue(const String& value, bool) override { bound_.Set(value, undoable_); }
    int CompareValues(const String& a, const String& b) const override { return a.CompareNatural(b); }

    bool undoable_ = true;
};

class Int32UIProperty final : public ValueUIProperty<int32_t> {
  public:
    /// Equal bounds are no bounds.
    Int32UIProperty(const String& name, DocumentProperty& bound, int32_t minimum, int32_t maximum,
                    PropertyHandler* handler = nullptr, bool blankZero = false);

  private:
    Editors GetBoundEditor() const override { return Editors::Integer; }
    String GetBoundText() const override;
    bool TakeText(const String& text) override;
    void SetValue(const int32_t& value, bool undoable) override;

    int32_t minimum_, maximum_;
    bool blankZero_;
};

/// A physical value, which may be typed as an expression.
class ExpressionUIProperty final : public ValueUIProperty<float> {
  public:
    /// Equal bounds are no bounds.
    ExpressionUIProperty(const String& name, DocumentProperty& bound, int32_t unitKind, float minimum, float maximum,
                         PropertyHandler* handler = nullptr);
    int32_t GetUnitKind() const override { return unitKind_; }

  private:
    Editors GetBoundEditor() const override { return Editors::Expression; }
    String GetBoundText() const override;
    bool TakeText(const String& text) override;
    void SetValue(const float& value, bool undoable) override;
    /// Values that read the same are equal.
    int CompareValues(const float& a, const float& b) const override;

    int32_t unitKind_;
    float minimum_, maximum_;
};

class CheckBoxUIProperty final : public ValueUIProperty<bool> {
  public:
    CheckBoxUIProperty(const String& name, DocumentProperty& bound, PropertyHandler* handler = nullptr)
        : ValueUIProperty(name, bound, handler) {}
    int32_t GetChoice() const override { return IsBound() && bound_; }
    void Choose(int32_t value) override { Enter(value != 0); }

  private:
    Editors GetBoundEditor() const override { return Editors::Switch; }
    String GetBoundText() const override { return String(); }
};

class ColorUIProperty final : public ValueUIProperty<Core::Types::Color> {
  public:
    using Color = Core::Types::Color;

    ColorUIProperty(const String& name, DocumentProperty& bound, PropertyHandler* handler = nullptr)
        : ValueUIProperty(name, bound, handler) {}
    Color GetColor() const override { return IsBound() ? bound_.Get() : Color(); }
    void SetColor(Color color) override { Enter(color); }

  private:
    Editors GetBoundEditor() const override { return Editors::Color; }
    String GetBoundText() const override { return String(); }
    int CompareValues(const Color& a, const Color& b) const override {
        auto pack = [](Color color) { return color.red << 16 | color.green << 8 | color.blue; };
        return pack(a) < pack(b) ? -1 : pack(b) < pack(a);
    }
};

/// One of several named values of an enumeration.
template<class E>
class AlternativesUIProperty : public ValueUIProperty<E> {
  public:
    using typename UIProperty::String, typename UIProperty::Choice, typename UIProperty::Editors;
    using UIProperty::IsBound, UIProperty::GetText, ValueUIProperty<E>::bound_;

    AlternativesUIProperty(const String& name, Model::Base::DocumentProperty<E>& bound,
                           Core::Types::PropertyHandler* handler = nullptr)
        : ValueUIProperty<E>(name, bound, handler) {}

    void AddAlternative(const String& label, E value) { choices_.push_back({label, int32_t(value)}); }
    /// What is called the same here, for not every node offers the same.
    void ApplyFrom(const UIProperty& other, bool undoable = true) override {
        const String label = other.GetText();
        for (const Choice& choice : choices_) {
            if (IsBound() && choice.label == label) return this->SetValue(E(choice.value), undoable);
        }
    }
    std::vector<Choice> GetChoices() const override { return choices_; }
    int32_t GetChoice() const override { return IsBound() ? int32_t(bound_.Get()) : -1; }
    void Choose(int32_t value) override { this->Enter(E(value)); }
    int Compare(const Core::Types::Property& other) const override { return GetText().Compare(other.GetText()); }

  private:
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override {
        for (const Choice& choice : choices_) {
            if (choice.value == GetChoice()) return choice.label;
        }
        return String();
    }

    std::vector<Choice> choices_;
};

} // namespace UI::Support
