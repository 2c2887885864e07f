#pragma once

#include "Core/Types/Property.h"
#include "Model/Base/DocumentProperty.h"
#include "Model/Base/DocumentTrigger.h"

namespace UI::Support {

class PropertyReadOnlyConditionHandler {
  public:
    virtual void ReadOnlyConditionChanged() = 0;

  protected:
    ~PropertyReadOnlyConditionHandler() = default;
};

/// Something that keeps cells from being edited while it holds. Several cells may share one.
class PropertyReadOnlyCondition : public Core::ReferenceCounted {
  public:
    virtual bool IsReadOnly() const = 0;
    void AddHandler(PropertyReadOnlyConditionHandler* handler) { handlers_.Add(handler); }
    void RemoveHandler(PropertyReadOnlyConditionHandler* handler) { handlers_.Remove(handler); }

  protected:
    /// For when the answer may have changed.
    void NotifyChanged() {
        handlers_.ForEach([](PropertyReadOnlyConditionHandler* handler) { handler->ReadOnlyConditionChanged(); });
    }

  private:
    Core::Types::HandlerList<PropertyReadOnlyConditionHandler> handlers_;
};

/// A property of the document as a cell of a list or table. It shows whatever the document has, and each change made
/// in it is one step for undo. When its node is gone, the cell is empty. Main thread only.
class UIProperty : public Core::Types::Property, Model::Base::DocumentTriggerHandler, PropertyReadOnlyConditionHandler {
  public:
    using String = Core::Types::String;
    using PropertyHandler = Core::Types::PropertyHandler;

    ~UIProperty() override;

    /// From now on the cell is read-only while any of its conditions holds.
    void AddReadOnlyCondition(PropertyReadOnlyCondition* condition);

    Editors GetEditor() const final { return IsBound() ? GetBoundEditor() : Editors::None; }
    String GetText() const final { return IsBound() ? GetBoundText() : String(); }

  protected:
    UIProperty(const String& name, const Model::Base::DocumentPropertyBase& bound, PropertyHandler* handler);

    virtual Editors GetBoundEditor() const = 0;
    virtual String GetBoundText() const = 0;
    bool IsBound() const { return owner_->GetNode() != nullptr; }
    Model::Base::Document* GetDocument() const { return owner_->GetNode()->GetDocument(); }

  private:
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;
    void ReadOnlyConditionChanged() override;

    Core::Types::Ref<Model::Base::NodeLife> owner_;
    const uint32_t bound_;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    std::vector<Core::Types::Ref<PropertyReadOnlyCondition>> conditions_;
    /// For calls that other threads post.
    std::shared_ptr<UIProperty*> self_ = std::make_shared<UIProperty*>(this);
};

class StringUIProperty final : public UIProperty {
  public:
    StringUIProperty(const String& name, Model::Base::DocumentProperty<String>& bound,
                     PropertyHandler* handler = nullptr)
        : UIProperty(name, bound, handler)
        , bound_(bound) {}
    int Compare(const Property& other) const override;

  private:
    Editors GetBoundEditor() const override { return Editors::Text; }
    String GetBoundText() const override { return bound_; }
    bool TakeText(const String& text) override;

    Model::Base::DocumentProperty<String>& bound_;
};

class Int32UIProperty final : public UIProperty {
  public:
    /// Equal bounds are no bounds.
    Int32UIProperty(const String& name, Model::Base::DocumentProperty<int32_t>& bound, int32_t minimum, int32_t maximum,
                    PropertyHandler* handler = nullptr, bool blankZero = false);
    int Compare(const Property& other) const override;

  private:
    Editors GetBoundEditor() const override { return Editors::Integer; }
    String GetBoundText() const override;
    bool TakeText(const String& text) override;

    Model::Base::DocumentProperty<int32_t>& bound_;
    int32_t minimum_, maximum_;
    bool blankZero_;
};

/// A physical value, which may be typed as an expression.
class ExpressionUIProperty final : public UIProperty {
  public:
    /// Equal bounds are no bounds.
    ExpressionUIProperty(const String& name, Model::Base::DocumentProperty<float>& bound, int32_t unitKind,
                         float minimum, float maximum, PropertyHandler* handler = nullptr);
    int32_t GetUnitKind() const override { return unitKind_; }
    /// Values that read the same are equal.
    int Compare(const Property& other) const override;

  private:
    Editors GetBoundEditor() const override { return Editors::Expression; }
    String GetBoundText() const override;
    bool TakeText(const String& text) override;

    Model::Base::DocumentProperty<float>& bound_;
    int32_t unitKind_;
    float minimum_, maximum_;
};

class CheckBoxUIProperty final : public UIProperty {
  public:
    CheckBoxUIProperty(const String& name, Model::Base::DocumentProperty<bool>& bound,
                       PropertyHandler* handler = nullptr)
        : UIProperty(name, bound, handler)
        , bound_(bound) {}
    int32_t GetChoice() const override { return IsBound() && bound_; }
    void Choose(int32_t value) override;
    int Compare(const Property& other) const override;

  private:
    Editors GetBoundEditor() const override { return Editors::Switch; }
    String GetBoundText() const override { return String(); }

    Model::Base::DocumentProperty<bool>& bound_;
};

/// One of several named values of an enumeration.
template<class E>
class AlternativesUIProperty final : public UIProperty {
  public:
    AlternativesUIProperty(const String& name, Model::Base::DocumentProperty<E>& bound,
                           PropertyHandler* handler = nullptr)
        : UIProperty(name, bound, handler)
        , bound_(bound) {}

    void AddAlternative(const String& label, E value) { choices_.push_back({label, int32_t(value)}); }
    std::vector<Choice> GetChoices() const override { return choices_; }
    int32_t GetChoice() const override { return IsBound() ? int32_t(bound_.Get()) : -1; }
    void Choose(int32_t value) override {
        if (IsBound()) bound_.Set(E(value));
    }
    int Compare(const Property& other) const override { return GetText().Compare(other.GetText()); }

  private:
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override {
        for (const Choice& choice : choices_) {
            if (choice.value == GetChoice()) return choice.label;
        }
        return String();
    }

    Model::Base::DocumentProperty<E>& bound_;
    std::vector<Choice> choices_;
};

} // namespace UI::Support
