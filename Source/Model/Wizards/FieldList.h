#pragma once

#include "Model/Base/GeometryKey.h"
#include "Model/Wizards/WizardPart.h"

namespace Model::Wizards {

/// What a kind stores and what shapes it. A kind names its fields once, in the order of its stream record:
///
///     void Box::Fields(FieldList& list) {
///         list(u"Width", Width);
///         list.Material(u"Material", *Common.Get());
///     }
///
/// The same list reads and writes both encodings, copies the parameters, finds the shared geometry and knows when to
/// rebuild it. Keys are those of the block tree.
class FieldList {
  public:
    using Color = Core::Types::Color;

    // Reads or writes.
    explicit FieldList(Base::StreamArchive& stream)
        : stream_(&stream) {}
    explicit FieldList(Base::TreeArchive& tree)
        : tree_(&tree) {}
    /// Only collects the parameters.
    FieldList() = default;

    /// A parameter that shapes the geometry.
    template<class T>
    void operator()(const char16_t* key, Base::DocumentProperty<T>& parameter) {
        if (stream_) {
            (*stream_)(parameter);
        } else if (tree_) {
            (*tree_)(Name(key), parameter);
        } else {
            Collect(parameter, true);
        }
    }
    /// A shaping flag of four bytes; streams have one byte since that version.
    void Flag32(const char16_t* key, Base::DocumentProperty<bool>& parameter, uint32_t byteSince);
    /// A parameter that neither the geometry nor trees know.
    template<class T>
    void StreamOnly(uint32_t since, Base::DocumentProperty<T>& parameter) {
        if (stream_) {
            stream_->Since(since, parameter);
        } else if (!tree_) {
            Collect(parameter, false);
        }
    }

    /// Very old trees also have a colour, and a transparency, that replace the material's.
    void Material(const char16_t* key, WizardPart& part, const char16_t* oldColorKey = u"Color",
                  Color missing = Base::BodyModel::DefaultColor);
    /// A material of which trees and old streams have the colour alone.
    void MaterialOrColor(const char16_t* key, WizardPart& part);

    struct Parameter {
        Base::DocumentPropertyBase* property;
        std::span<const std::byte> value;
        bool shapes;
        /// From the same parameter of another object.
        void (*copy)(Base::DocumentPropertyBase& to, const Base::DocumentPropertyBase& from);
    };
    const std::vector<Parameter>& GetParameters() const { return parameters_; }

  private:
    static Core::Types::String Name(const char16_t* key) { return Core::Types::String::FromLiteral(key); }

    template<class T>
    void Collect(Base::DocumentProperty<T>& parameter, bool shapes) {
        using Property = Base::DocumentProperty<T>;
        auto copy = [](Base::DocumentPropertyBase& to, const Base::DocumentPropertyBase& from) {
            static_cast<Property&>(to).Load(static_cast<const Property&>(from).Get());
        };
        parameters_.push_back({&parameter, std::as_bytes(std::span(&parameter.Get(), 1)), shapes, copy});
    }

    Base::StreamArchive* stream_ = nullptr;
    Base::TreeArchive* tree_ = nullptr;
    std::vector<Parameter> parameters_;
};

} // namespace Model::Wizards
