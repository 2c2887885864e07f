#pragma once

#include "Model/Base/Archive.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

/// Copies the named properties of one node to another of its class that nobody watches yet.
template<class T, class... Properties>
void CopyValues(T& to, const T& from, Properties... properties) {
    ((to.*properties).Load((from.*properties).Get()), ...);
}

// Readers in tables of classes, whose rows make a common base class.
template<class Result>
using RecordStreamReader = std::unique_ptr<Result> (*)(ProjectDeserializationContext&, Core::IO::StreamReader&,
                                                       Project*);
template<class Result>
using RecordTreeReader = std::unique_ptr<Result> (*)(ProjectDeserializationContext&, const Core::IO::BlockTree&,
                                                     Project*);

template<class Result, class T>
constexpr RecordStreamReader<Result> StreamReaderOf() {
    return [](ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
              Project* project) -> std::unique_ptr<Result> { return T::ReadStream(context, reader, project); };
}
template<class T>
constexpr bool HasTreeName = requires {
    T::TreeName;
};
/// Null for classes that the block tree doesn't know.
template<class Result, class T, bool HasTree = HasTreeName<T>>
constexpr RecordTreeReader<Result> TreeReaderOf() {
    if constexpr (HasTree) {
        return [](ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                  Project* project) -> std::unique_ptr<Result> { return T::ReadTree(context, node, project); };
    }
    return nullptr;
}

/// Gives a class of the project's lists its readers and writers in both encodings, from its field lists StreamFields
/// and TreeFields. A class that the block tree doesn't know has no TreeFields and no TreeName. FinishReading runs once
/// all the fields of an item are there.
///
/// Every reader returns null with the context's failure flag set when the data is bad.
template<class T, class Base>
class Stored : public Base {
  public:
    using Base::Base;

    static std::unique_ptr<T> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                         Project* project) {
        auto item = std::make_unique<T>(project);
        StreamArchive archive(context, reader, project);
        item->RecordFields(archive);
        return Finish(std::move(item), archive);
    }

    void WriteStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
        StreamArchive archive(context, writer, this->GetProject());
        // One list serves both directions; writing changes nothing.
        static_cast<T*>(const_cast<Stored*>(this))->RecordFields(archive);
    }

    /// Null at once, without a failure, for a node of another name.
    static std::unique_ptr<T> ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                                       Project* project) {
        if (!(node.GetName() == Core::Types::String::FromLiteral(T::TreeName))) return nullptr;
        auto item = std::make_unique<T>(project);
        TreeArchive archive(context, node, project);
        item->RecordFields(archive);
        return Finish(std::move(item), archive);
    }

    /// Adds a node to the parent; false when that failed.
    bool WriteTree(ProjectSerializationContext& context, Core::IO::BlockTree& parent) const {
        auto* node = Core::IO::BlockTree::Create(Core::Types::String::FromLiteral(T::TreeName), &parent);
        TreeArchive archive(context, *node, this->GetProject());
        static_cast<T*>(const_cast<Stored*>(this))->RecordFields(archive);
        return !archive.HasFailed();
    }

    // The whole record. A kind of items that begin alike puts its common part in front.
    void RecordFields(StreamArchive& archive) { static_cast<T*>(this)->StreamFields(archive); }
    void RecordFields(TreeArchive& archive) { static_cast<T*>(this)->TreeFields(archive); }
    void FinishReading() {}

  private:
    template<class Archive>
    static std::unique_ptr<T> Finish(std::unique_ptr<T> item, Archive& archive) {
        if (archive.HasFailed()) {
            archive.SetFailed();
            return nullptr;
        }
        item->FinishReading();
        return item;
    }
};

} // namespace Model::Base
