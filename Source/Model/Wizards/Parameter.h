#pragma once

#include "Core/Types/Expression.h"
#include "Model/Base/Archive.h"
#include "Model/Base/Geometry/GeometryKey.h"

namespace Model::Wizards {

class Wizard;

/// What a wizard needs to know of its parameters whatever their types.
class ParameterBase {
  public:
    using Unit = Core::Types::Expression::UnitKind;
    enum Use : uint8_t { Shapes, OnlyStored };

    ParameterBase(Wizard* wizard, const char16_t* key, Unit unit, Use use);

    /// Its name in block trees.
    Core::Types::String GetKey() const { return Core::Types::String::FromLiteral(key_); }
    /// In which users read and type the number.
    Unit GetUnit() const { return unit_; }
    /// The geometry follows it.
    bool IsShaping() const { return use_ == Shapes; }

    virtual const Base::DocumentPropertyBase& GetProperty() const = 0;
    virtual void Store(Base::StreamArchive& archive) = 0;
    virtual void Store(Base::TreeArchive& archive) = 0;
    virtual void AddTo(Base::GeometryKey& key) const = 0;
    /// From the same parameter of another object, while nobody watches.
    virtual void CopyFrom(const ParameterBase& source) = 0;

  protected:
    ~ParameterBase() = default;

  private:
    const char16_t* key_;
    Unit unit_;
    Use use_;
};

/// A property that enters itself in its wizard's list, from which it is stored, copied and watched. The order in which
/// a class declares its parameters is that of its stream record.
template<class T>
class Parameter final : public Base::DocumentProperty<T>, public ParameterBase {
    using Property = Base::DocumentProperty<T>;

  public:
    Parameter(Wizard* wizard, uint32_t identifier, const char16_t* key, T value, Unit unit, Use use = Shapes)
        : Property(wizard, identifier, std::move(value))
        , ParameterBase(wizard, key, unit, use) {}
    /// A length, or no quantity at all.
    Parameter(Wizard* wizard, uint32_t identifier, const char16_t* key, T value = T(), Use use = Shapes)
        : Parameter(wizard, identifier, key, std::move(value), Unit::Length, use) {}

    const Base::DocumentPropertyBase& GetProperty() const override { return *this; }
    void Store(Base::StreamArchive& archive) override { archive(static_cast<Property&>(*this)); }
    void Store(Base::TreeArchive& archive) override {
        // Trees have no lists of points.
        if constexpr (requires(T value) { archive.Value(GetKey(), value); }) {
            archive(GetKey(), static_cast<Property&>(*this));
        }
    }
    void AddTo(Base::GeometryKey& key) const override {
        if constexpr (std::is_arithmetic_v<T>) {
            key.Add(this->Get());
        } else if constexpr (requires { this->Get().AsSpan(); }) {
            key.AddList(this->Get().AsSpan());
        }
    }
    void CopyFrom(const ParameterBase& source) override { this->Load(static_cast<const Parameter&>(source).Get()); }
};

} // namespace Model::Wizards
