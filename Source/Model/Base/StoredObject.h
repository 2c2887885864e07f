#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// What Stored is for items of lists, for placed objects: the fields that all objects share come first by themselves,
/// StreamFields and TreeFields name only the class's own. VisitorOperation is the class's operation of ProjectVisitor.
/// Enter the class in ObjectFactory.cpp.
template<class T, class Base = Object>
class StoredObject : public Stored<T, Base> {
    using Record = Stored<T, Base>;

  public:
    using Record::Record;

    bool Accept(ProjectVisitor& visitor) override {
        if (!visitor.Passes(*this)) return false;
        (visitor.*T::VisitorOperation)(static_cast<T*>(this));
        return true;
    }

    void WriteRecordStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override {
        if (!this->CanWriteStream(context)) return;
        this->WriteTypeCode(context, writer);
        Record::WriteStream(context, writer);
    }
    bool WriteRecordTree(ProjectSerializationContext& context, Core::IO::BlockTree& parent) const override {
        if constexpr (requires { T::TreeName; }) return Record::WriteTree(context, parent);
        return false;
    }

    /// In streams, behind the kind, which the factory reads.
    template<class Archive>
    void RecordFields(Archive& archive) {
        static_cast<T*>(this)->ObjectFields(archive);
        Record::RecordFields(archive);
    }

  private:
    // Only records with their kind can be read again.
    using Record::WriteStream;
    using Record::WriteTree;
};

} // namespace Model::Base
