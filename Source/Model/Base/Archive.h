#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/ProjectItem.h"
#include "Model/Base/SoftwareVersion.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Model::Base {

class ImageStoredImage;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// A class names its stored fields once for each encoding, and the same list reads and writes:
//
//     void StreamFields(StreamArchive& archive) {
//         archive.Identifier(*this);
//         archive(Name);
//         archive.Since(2019000013, PaperTextColor, PaperColor.Get());
//     }
//
// Fields are properties or plain members. Reading stores the values silently: nobody watches a node that is being read.
// Where the two directions really differ, ask IsReading. Writing changes nothing: other readers look on.

/// Hands a property's or member's value to `use`, which may change it when reading.
template<class T, class F>
void WithValue(DocumentProperty<T>& property, bool reading, F&& use) {
    if (reading) {
        use(property.GetForLoading());
    } else {
        T value = property.Get();
        use(value);
    }
}
template<class T, class F>
void WithValue(T& value, bool, F&& use) {
    use(value);
}

/// The binary encoding: fields follow each other without names, so both sides must agree on every byte.
class StreamArchive {
  public:
    StreamArchive(ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project);
    StreamArchive(ProjectSerializationContext& context, Core::IO::StreamWriter& writer, Project* project);

    bool IsReading() const { return reader_ != nullptr; }
    /// Of the data read, or of the program that is to read what is written.
    uint32_t GetVersion() const { return version_; }
    Project* GetProject() const { return project_; }
    bool HasFailed() const;
    /// The data makes no sense.
    void SetFailed();

    ProjectDeserializationContext& GetReadingContext() { return *readingContext_; }
    ProjectSerializationContext& GetWritingContext() { return *writingContext_; }
    Core::IO::StreamReader& GetReader() { return *reader_; }
    Core::IO::StreamWriter& GetWriter() { return *writer_; }

    template<class Field>
    void operator()(Field& field) {
        WithValue(field, IsReading(), [this](auto& value) { Value(value); });
    }

    /// Whether the data has what came with a version.
    bool Since(SoftwareVersion::Known version) const { return version_ >= version; }
    /// A field that came with a version; older data leaves it as it is, or gives it the fallback.
    template<class Field>
    void Since(SoftwareVersion::Known version, Field& field) {
        if (version_ >= version) (*this)(field);
    }
    template<class Field, class T>
    void Since(SoftwareVersion::Known version, Field& field, const T& fallback) {
        if (version_ >= version) {
            (*this)(field);
        } else if (IsReading()) {
            WithValue(field, true, [&](auto& value) { value = fallback; });
        }
    }

    /// A field that nobody uses any more: written with this value, read and dropped.
    template<class T>
    void Constant(T value) {
        Value(value);
    }

    /// A number from 0 to last; data with another gives the fallback.
    template<class Field, class T>
    void Enum(Field& field, T last, T fallback) {
        WithValue(field, IsReading(), [&](auto& value) {
            Value(value);
            if (IsReading() && uint32_t(value) > uint32_t(last)) value = fallback;
        });
    }
    /// A finite number within the limits; data without one gives the fallback, data beyond them the nearest.
    template<class Field>
    void Finite(Field& field, float low, float high, float fallback) {
        WithValue(field, IsReading(), [&](float& value) {
            if (IsReading()) value = fallback;
            Value(value);
            if (IsReading()) value = std::clamp(value, low, high);
        });
    }
    /// A bool of four bytes.
    template<class Field>
    void Bool32(Field& field) {
        WithValue(field, IsReading(), [this](bool& value) {
            uint32_t number = value;
            Value(number);
            if (IsReading()) value = number != 0;
        });
    }

    /// An item of one of the project's lists, by its identifier; none when the project has no such item. The list is
    /// null for what is read outside of any project.
    void Reference(DocumentNodeReferenceBase& reference, const DocumentNodeListBase* items);
    void Reference(DocumentNodeReferenceBase& reference, const DocumentNodeListBase& items) {
        Reference(reference, &items);
    }

    /// A u32 count, then the records of a list that the item owns.
    template<class T>
    void Items(DocumentNodeList<T>& items) {
        uint32_t count = items.GetCount();
        Value(count);
        for (uint32_t i = 0; i < count && !HasFailed(); ++i) {
            if (!IsReading()) {
                items[i]->WriteStream(*writingContext_, *writer_);
                continue;
            }
            CountMemory(sizeof(T));
            if (std::unique_ptr<T> item = T::ReadStream(*readingContext_, *reader_, project_)) {
                items.Add(std::move(item));
            }
        }
    }

    /// The same for plain records; `fields` is called with each.
    template<class T, class F>
    void Records(std::vector<T>& records, F&& fields) {
        uint32_t count = uint32_t(records.size());
        Value(count);
        // The count may be anything, so room is made as records come.
        for (uint32_t i = 0; i < count && !HasFailed(); ++i) {
            if (IsReading()) {
                CountMemory(sizeof(T));
                records.emplace_back();
            }
            fields(records[i]);
        }
    }

    /// The item's identifier alone; a nil one in the data leaves the item its own.
    void Identifier(DocumentNode& node);
    /// The identifier and the custom properties.
    void Item(ProjectItem& item);

    void Value(bool& value);
    void Value(Core::Types::String& value);
    void Value(Core::Types::Uuid& value);
    /// Red, green, blue, alpha.
    void Value(Core::Types::Color& value);
    /// A u32 count of bytes, then the bytes.
    void Value(Core::Types::Collections::ValBuffer<uint8_t>& value);
    template<class T>
    requires std::is_trivially_copyable_v<T>
    void Value(Core::Types::Collections::ValBuffer<T>& value) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        if (!IsReading()) {
            auto elements = std::as_bytes(value.AsSpan());
            bytes.AppendRange(reinterpret_cast<const uint8_t*>(elements.data()), elements.size());
        }
        Value(bytes);
        if (!IsReading()) return;
        if (bytes.GetCount() % sizeof(T)) return SetFailed();
        value.Resize(bytes.GetCount() / sizeof(T));
        if (!bytes.IsEmpty()) std::memcpy(value.GetData(), bytes.GetData(), bytes.GetCount());
    }
    /// A byte that says whether there is one, then the picture.
    void Value(Core::Types::Ref<ImageStoredImage>& value);
    template<class T>
    requires std::is_arithmetic_v<T>
    void Value(T& value) { Bytes(&value, sizeof value); }
    /// Data that is no number leaves the value as it was: a single one could darken a whole picture.
    void Value(float& value);
    /// Something with fields of its own.
    template<class T>
    requires requires(T& value, StreamArchive& archive) { value.StreamFields(archive); }
    void Value(T& value) { value.StreamFields(*this); }
    /// Enumerations are stored with four bytes whatever their own size.
    template<class T>
    requires std::is_enum_v<T>
    void Value(T& value) {
        uint32_t number = uint32_t(value);
        Value(number);
        if (IsReading()) value = T(number);
    }
    void Value(Core::Types::Composite::Vector2f& value) { Bytes(&value, sizeof value); }
    void Value(Core::Types::Composite::Vector3f& value) { Bytes(&value, sizeof value); }
    void Value(Core::Types::Composite::Matrix4f& value) { Bytes(&value, sizeof value); }
    void Value(Core::Types::XyyColor& value) { Bytes(&value, sizeof value); }

    /// Exactly as they stand in memory; zeros when they can't be read.
    void Bytes(void* bytes, uint32_t size);

  private:
    /// What a record takes beside its data; a file of zeros holds any number of them.
    void CountMemory(size_t bytes);

    ProjectDeserializationContext* readingContext_ = nullptr;
    ProjectSerializationContext* writingContext_ = nullptr;
    Core::IO::StreamReader* reader_ = nullptr;
    Core::IO::StreamWriter* writer_ = nullptr;
    Project* project_;
    uint32_t version_;
};

/// The block-tree encoding: fields are found by name, and a missing one keeps its default.
class TreeArchive {
  public:
    using String = Core::Types::String;

    TreeArchive(ProjectDeserializationContext& context, const Core::IO::BlockTree& node, Project* project);
    TreeArchive(ProjectSerializationContext& context, Core::IO::BlockTree& node, Project* project);

    bool IsReading() const { return readingContext_ != nullptr; }
    /// Of the data read; writers always write SoftwareVersion::TreeWriter.
    uint32_t GetVersion() const { return version_; }
    /// Whether the data has what came with a version.
    bool Since(SoftwareVersion::Known version) const { return version_ >= version; }
    Project* GetProject() const { return project_; }
    bool HasFailed() const;
    void SetFailed();

    ProjectDeserializationContext& GetReadingContext() { return *readingContext_; }
    ProjectSerializationContext& GetWritingContext() { return *writingContext_; }
    const Core::IO::BlockTree& GetNode() const { return *node_; }
    Core::IO::BlockTree& GetWritableNode() { return *const_cast<Core::IO::BlockTree*>(node_); }

    /// True when the key was there, or was written.
    template<class Field>
    bool operator()(const String& key, Field& field) {
        bool found = false;
        WithValue(field, IsReading(), [&](auto& value) { found = Value(key, value); });
        return found;
    }

    /// A bool of four bytes; plain fields have one.
    template<class Field>
    bool Bool32(const String& key, Field& field) {
        bool found = false;
        WithValue(field, IsReading(), [&](bool& value) {
            uint32_t number = value;
            found = Value(key, number);
            if (IsReading()) value = number != 0;
        });
        return found;
    }

    template<class T>
    void Constant(const String& key, T value) {
        if (!IsReading()) Value(key, value);
    }

    void Reference(const String& key, DocumentNodeReferenceBase& reference, const DocumentNodeListBase* items);
    void Reference(const String& key, DocumentNodeReferenceBase& reference, const DocumentNodeListBase& items) {
        Reference(key, reference, &items);
    }

    /// Data of exactly this size.
    bool Bytes(const String& key, void* bytes, uint32_t size);

    /// One child node of the name for each of `count` records; when reading, for each that is there.
    void Children(const String& name, uint32_t count, const std::function<void(TreeArchive&, uint32_t index)>& record);
    /// The same for plain records; `fields` is called with each child and its record.
    template<class T, class F>
    void Records(const String& name, std::vector<T>& records, F&& fields) {
        Children(name, uint32_t(records.size()), [&](TreeArchive& child, uint32_t index) {
            if (IsReading()) records.emplace_back();
            fields(child, records[index]);
        });
    }
    template<class T>
    void Records(const String& name, std::vector<T>& records) {
        Records(name, records, [](TreeArchive& child, T& record) { record.TreeFields(child); });
    }

    void Identifier(DocumentNode& node);
    void Item(ProjectItem& item);

    bool Value(const String& key, bool& value);
    bool Value(const String& key, uint16_t& value);
    bool Value(const String& key, int32_t& value);
    bool Value(const String& key, uint32_t& value);
    /// What is no number counts as missing.
    bool Value(const String& key, float& value);
    bool Value(const String& key, String& value);
    bool Value(const String& key, Core::Types::Uuid& value);
    bool Value(const String& key, Core::Types::Color& value);
    bool Value(const String& key, Core::Types::Composite::Vector2f& value) { return Bytes(key, &value, sizeof value); }
    bool Value(const String& key, Core::Types::Composite::Vector3f& value);
    bool Value(const String& key, Core::Types::Composite::Matrix4f& value);
    bool Value(const String& key, Core::Types::XyyColor& value);
    /// Nothing for no picture.
    bool Value(const String& key, Core::Types::Ref<ImageStoredImage>& value);
    template<class T>
    requires std::is_enum_v<T>
    bool Value(const String& key, T& value) {
        uint32_t number = uint32_t(value);
        bool found = Value(key, number);
        if (IsReading()) value = T(number);
        return found;
    }
    /// An object in a child node of its own.
    bool Value(const String& key, Core::IO::Streamable& value);
    /// Something with fields of its own, in a child node.
    template<class T>
    requires requires(T& value, TreeArchive& archive) { value.TreeFields(archive); }
    bool Value(const String& key, T& value) {
        std::optional<TreeArchive> child = OpenChild(key);
        if (child) value.TreeFields(*child);
        return child.has_value();
    }

  private:
    /// None when there is none to be read.
    std::optional<TreeArchive> OpenChild(const String& key);

    ProjectDeserializationContext* readingContext_ = nullptr;
    ProjectSerializationContext* writingContext_ = nullptr;
    const Core::IO::BlockTree* node_;
    Project* project_;
    uint32_t version_;
};

} // namespace Model::Base
