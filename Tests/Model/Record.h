#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/ObjectFactory.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

#include <gtest/gtest.h>

namespace Model {

/// A stored record put together by hand, as the format describes it: numbers little-endian, bools one byte.
class Record {
  public:
    template<class... Fields>
    explicit Record(const Fields&... fields) {
        (Add(fields), ...);
    }

    template<class T>
    requires std::is_arithmetic_v<T> Record& Add(T value) { return AddBytes(&value, sizeof value); }
    Record& Add(const char* text) {
        Add(uint32_t(strlen(text) + 1));
        return AddBytes(text, strlen(text));
    }
    Record& Add(const Core::Types::Uuid& identifier) { return AddBytes(identifier.ToBytes().data(), 16); }
    Record& Add(const Core::Types::Composite::Matrix4f& matrix) { return AddBytes(&matrix, 64); }
    Record& Add(const Core::Types::Composite::Vector3f& vector) { return AddBytes(&vector, 12); }
    Record& Add(Core::Types::Color color) { return Add(color.red).Add(color.green).Add(color.blue).Add(color.alpha); }
    Record& Add(const Record& record) { return AddBytes(record.bytes.data(), record.bytes.size()); }

    /// The identifier and no custom properties.
    static Record Item(const Core::Types::Uuid& identifier) { return Record(identifier, uint16_t(0)); }

    /// The part that all objects share, without layer and motion fixture.
    static Record Object(const Core::Types::Composite::Matrix4f& transformation = {}) {
        const Core::Types::Composite::Matrix4f identity;
        return Record(Item(Core::Types::Uuid::Create()), transformation, identity, identity, identity,
                      Core::Types::Uuid(), Core::Types::Uuid(), true, false, false, "", "");
    }

    std::vector<uint8_t> bytes;

  private:
    Record& AddBytes(const void* data, size_t size) {
        bytes.insert(bytes.end(), static_cast<const uint8_t*>(data), static_cast<const uint8_t*>(data) + size);
        return *this;
    }
};

/// Null when the record is refused. The reader must use it up. Objects come without their kind.
template<class T>
auto ReadRecord(Base::Project* project, uint32_t version, const Record& record) {
    Core::IO::MemoryStreamReader reader(record.bytes.data(), uint32_t(record.bytes.size()));
    Base::ProjectDeserializationContext context;
    context.version = version;
    auto item = T::ReadStream(context, reader, project);
    EXPECT_EQ(item == nullptr, context.HasFailed());
    EXPECT_TRUE(!item || !reader.GetRemaining());
    return item;
}

/// What the program writes for a version; an object's record begins with its kind.
template<class T>
Record WriteRecord(const T& item, uint32_t version) {
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(&bytes);
    Base::ProjectSerializationContext context(version);
    if constexpr (std::is_base_of_v<Base::Object, T>) {
        item.WriteRecordStream(context, writer);
    } else {
        item.WriteStream(context, writer);
    }
    Record record;
    record.bytes.assign(bytes.begin(), bytes.end());
    return record;
}

/// An object of any kind, which the record begins with.
inline std::unique_ptr<Base::Object> ReadObject(Base::Project* project, uint32_t version, const Record& record) {
    return ReadRecord<Base::ObjectFactory>(project, version, record);
}

/// Writes for a version and reads that again.
template<class T>
std::unique_ptr<T> PassThrough(const T& item, uint32_t version) {
    Record record = WriteRecord(item, version);
    if constexpr (std::is_base_of_v<Base::Object, T>) {
        return std::unique_ptr<T>(static_cast<T*>(ReadObject(item.GetProject(), version, record).release()));
    } else {
        return ReadRecord<T>(item.GetProject(), version, record);
    }
}

/// A copy within the project is written with the same bytes, but for what is one item's alone. Says most when no field
/// has the value that new items begin with.
template<class T>
void ExpectCopies(const T& item) {
    auto clone = [&] {
        if constexpr (requires { item.Clone(item.GetProject(), true); }) {
            return item.Clone(item.GetProject(), true);
        } else {
            return item.Clone(item.GetProject());
        }
    };
    auto copied = clone();
    ASSERT_TRUE(copied);
    T& copy = static_cast<T&>(*copied);
    copy.SetIdentifier(item.GetIdentifier());
    if constexpr (std::is_base_of_v<Base::Object, T>) copy.Unit.Load(item.Unit);
    if constexpr (requires { item.Patch; }) copy.Patch.Channel.Load(item.Patch.Channel);
    EXPECT_EQ(WriteRecord(copy, Base::SoftwareVersion::Current).bytes,
              WriteRecord(item, Base::SoftwareVersion::Current).bytes);
}

/// What is read back must be written with the same bytes again, by the given versions and those before them.
template<class T>
void ExpectStable(const T& item, std::initializer_list<uint32_t> versions) {
    // Members have identifiers of their own.
    constexpr bool ownsMore = std::is_same_v<T, Base::Object> || requires {
        item.Members;
    }
    || requires {
        item.Frames;
    }
    || requires {
        item.Controllers;
    };
    if constexpr (!ownsMore && requires { item.Clone(item.GetProject()); }) ExpectCopies(item);
    for (uint32_t first : versions) {
        for (uint32_t version : {first - 1, first}) {
            std::unique_ptr<T> read = PassThrough(item, version);
            ASSERT_TRUE(read) << version;
            EXPECT_EQ(WriteRecord(*read, version).bytes, WriteRecord(item, version).bytes) << version;
        }
    }
}

/// Writes to a block tree and reads that again.
template<class T>
std::unique_ptr<T> PassThroughTree(const T& item) {
    Core::Types::Ref<Core::IO::BlockTree> tree =
        Core::IO::BlockTree::Create(Core::Types::String::FromLiteral(u"Project"), nullptr);
    Base::ProjectSerializationContext writing;
    if constexpr (std::is_base_of_v<Base::Object, T>) {
        EXPECT_TRUE(item.WriteRecordTree(writing, *tree));
    } else {
        EXPECT_TRUE(item.WriteTree(writing, *tree));
    }
    Base::ProjectDeserializationContext reading;
    reading.version = Base::SoftwareVersion::TreeWriter;
    return T::ReadTree(reading, *tree->GetChildren().GetFirst(), item.GetProject());
}

} // namespace Model
