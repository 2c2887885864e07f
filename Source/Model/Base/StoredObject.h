#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// What Stored is for items of lists, for placed objects: the fields that all objects share come first by themselves,
/// StreamFields and TreeFields name only the class's own. Enter the class in ObjectFactory.cpp.
template<class T, class Base = Object>
class StoredObject : public Stored<T, Base> {
  public:
    using Stored<T, Base>::Stored;
    // Objects are written by WriteRecordStream and WriteRecordTree.
    void WriteStream(ProjectSerializationContext&, Core::IO::StreamWriter&) const = delete;
    bool WriteTree(ProjectSerializationContext&, Core::IO::BlockTree&) const = delete;

    /// Behind the kind, which the factory reads.
    static std::unique_ptr<T> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                         Project* project) {
        auto object = std::make_unique<T>(project);
        StreamArchive archive(context, reader, project);
        object->ObjectFields(archive);
        object->StreamFields(archive);
        return StoredObject::Finish(std::move(object), archive);
    }

    void WriteRecordStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override {
        if (!this->CanWriteStream(context)) return;
        this->WriteTypeCode(context, writer);
        StreamArchive archive(context, writer, this->GetProject());
        T& object = GetWritable();
        object.ObjectFields(archive);
        object.StreamFields(archive);
    }

    static std::unique_ptr<T> ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                                       Project* project) {
        if (!(node.GetName() == T::TreeName)) return nullptr;
        auto object = std::make_unique<T>(project);
        TreeArchive archive(context, node, project);
        object->ObjectFields(archive);
        object->TreeFields(archive);
        return StoredObject::Finish(std::move(object), archive);
    }

    bool WriteRecordTree(ProjectSerializationContext& context, Core::IO::BlockTree& parent) const override {
        if constexpr (requires { T::TreeName; }) {
            auto* node = Core::IO::BlockTree::Create(Core::Types::String::FromLiteral(T::TreeName), &parent);
            TreeArchive archive(context, *node, this->GetProject());
            T& object = GetWritable();
            object.ObjectFields(archive);
            object.TreeFields(archive);
            return !archive.HasFailed();
        }
        return false;
    }

  private:
    /// One list serves both directions; writing changes nothing.
    T& GetWritable() const { return *static_cast<T*>(const_cast<StoredObject*>(this)); }
};

} // namespace Model::Base
