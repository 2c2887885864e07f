#pragma once

#include "Model/Wizards/Parameter.h"
#include "Model/Wizards/WizardPart.h"

namespace Model::Wizards {

/// Reads or writes the fields of a wizard in either encoding. Most kinds have a plain record, which Wizard knows; the
/// others name their fields once, in the order of the stream:
///
///     void Staircase::Fields(FieldList& list) {
///         list(Height);
///         list.Flag32(Sides, 220000009);
///         list(*Common.Get());
///     }
class FieldList {
  public:
    explicit FieldList(Base::StreamArchive& stream)
        : stream_(&stream) {}
    explicit FieldList(Base::TreeArchive& tree)
        : tree_(&tree) {}

    /// Null for trees.
    Base::StreamArchive* GetStream() const { return stream_; }
    Base::TreeArchive* GetTree() const { return tree_; }

    void operator()(ParameterBase& parameter);
    /// Streams have the parameter since that version, trees always.
    void Since(Base::SoftwareVersion::Known version, ParameterBase& parameter);
    /// Trees don't know it.
    void StreamOnly(Base::SoftwareVersion::Known since, ParameterBase& parameter);
    /// Four bytes; streams have one since that version.
    void Flag32(Parameter<bool>& parameter, Base::SoftwareVersion::Known byteSince);
    /// The material, if the part takes one.
    void operator()(WizardPart& part);

  private:
    Base::StreamArchive* stream_ = nullptr;
    Base::TreeArchive* tree_ = nullptr;
};

} // namespace Model::Wizards
