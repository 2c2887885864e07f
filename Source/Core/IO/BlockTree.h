#pragma once

#include "Core/IO/Streamable.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {

class StreamReader;
class StreamWriter;

/// A tree of named nodes, each with a block of bytes and children in order: the container of projects and of settings.
/// Names need not be unique; a look-up finds the first. A parent owns its children, and deleting a child takes it out.
/// Projects hold a million nodes, so a node with a short value is one allocation.
class BlockTree final : public ReferenceCounted {
  public:
    using Streamable = IO::Streamable;
    using String = Types::String;

    /// The current child may be deleted inside a loop, its successor may not.
    class Iterator {
      public:
        explicit Iterator(BlockTree* node)
            : node_(node)
            , next_(node ? node->next_ : nullptr) {}
        BlockTree* operator*() const { return node_; }
        Iterator& operator++() { return *this = Iterator(next_); }
        bool operator==(const Iterator& other) const { return node_ == other.node_; }

      private:
        BlockTree* node_;
        BlockTree* next_;
    };

    class Children {
      public:
        Iterator begin() const { return Iterator(first_); }
        Iterator end() const { return Iterator(nullptr); }
        BlockTree* GetFirst() const { return first_; }
        BlockTree* GetLast() const { return last_; }
        uint32_t GetCount() const { return count_; }
        bool IsEmpty() const { return count_ == 0; }

      private:
        friend class BlockTree;
        BlockTree* first_ = nullptr;
        BlockTree* last_ = nullptr;
        uint32_t count_ = 0;
    };

    // What a parsed tree may have at most: real ones are a few levels deep, and a few bytes can claim any number.
    static constexpr uint32_t MaximumDepth = 256;
    static constexpr uint32_t MaximumNodes = 1 << 24;

    static BlockTree* Create(const String& name, BlockTree* parent);
    static BlockTree* CreateWithData(const String& name, BlockTree* parent, const void* bytes, uint32_t size);
    ~BlockTree() override;

    const String& GetName() const { return name_; }
    BlockTree* GetParent() const { return parent_; }
    const Children& GetChildren() const { return children_; }
    std::span<const std::byte> GetData() const { return {size_ > sizeof short_ ? block_ : short_, size_}; }
    uint32_t GetSize() const { return size_; }
    bool SetData(const void* bytes, uint32_t size);
    BlockTree* FindChild(const String& name) const;

    // Each adds one more child of that name, even when there is one already. False sets the context's flag, except
    // for the null string, which puts nothing.
    bool PutData(StreamingContext* context, const String& name, const void* bytes, uint32_t size);
    bool PutBool(StreamingContext* context, const String& name, bool value);
    bool PutUInt16(StreamingContext* context, const String& name, uint16_t value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutInt32(StreamingContext* context, const String& name, int32_t value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutUInt32(StreamingContext* context, const String& name, uint32_t value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutUInt64(StreamingContext* context, const String& name, uint64_t value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutFloat(StreamingContext* context, const String& name, float value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutColour(StreamingContext* context, const String& name, Types::Color value);
    bool PutVector3f(StreamingContext* context, const String& name, const Types::Composite::Vector3f& value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutXyyColor(StreamingContext* context, const String& name, const Types::XyyColor& value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutMatrix4f(StreamingContext* context, const String& name, const Types::Composite::Matrix4f& value) {
        return PutData(context, name, &value, sizeof value);
    }
    bool PutUuid(StreamingContext* context, const String& name, const Types::Uuid& value);
    bool PutString(StreamingContext* context, const String& name, const String& value);
    bool PutStreamable(StreamingContext* context, const String& name, const Streamable* object);

    // A missing name gives false and leaves the output and the context alone; data of another size sets the flag.
    bool GetData(StreamingContext* context, const String& name, void* destination, uint32_t size) const;
    bool GetBool(StreamingContext* context, const String& name, bool& value) const;
    bool GetBool32(StreamingContext* context, const String& name, bool& value) const;
    bool GetUInt16(StreamingContext* context, const String& name, uint16_t& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetInt32(StreamingContext* context, const String& name, int32_t& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetUInt32(StreamingContext* context, const String& name, uint32_t& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetUInt64(StreamingContext* context, const String& name, uint64_t& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetFloat(StreamingContext* context, const String& name, float& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetColour(StreamingContext* context, const String& name, Types::Color& value) const;
    bool GetVector3f(StreamingContext* context, const String& name, Types::Composite::Vector3f& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetXyyColor(StreamingContext* context, const String& name, Types::XyyColor& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetMatrix4f(StreamingContext* context, const String& name, Types::Composite::Matrix4f& value) const {
        return GetData(context, name, &value, sizeof value);
    }
    bool GetUuid(StreamingContext* context, const String& name, Types::Uuid& value) const;
    bool GetString(StreamingContext* context, const String& name, String& value) const;
    bool GetStreamable(StreamingContext* context, const String& name, Streamable* object) const;

    /// Reads `count` siblings and returns the last of them, or null, with nothing left in the parent. Without a parent
    /// there can be only one, which is the caller's.
    static BlockTree* ParseFromStream(BlockTree* parent, uint32_t count, StreamReader* reader);
    static BlockTree* ParseFromMemory(BlockTree* parent, uint32_t count, const uint8_t*& cursor, uint32_t& remaining);
    void Write(StreamWriter* writer) const;

  private:
    class Parser;

    BlockTree(const String& name, BlockTree* parent);
    /// Room for a value of that size, or null.
    std::byte* Allocate(uint32_t size);

    BlockTree* parent_;
    BlockTree* previous_ = nullptr;
    BlockTree* next_ = nullptr;
    Children children_;
    String name_;
    // Up to 16 bytes, an identifier's size, lie in the node itself.
    union {
        std::byte short_[16];
        std::byte* block_;
    };
    uint32_t size_ = 0;
};

} // namespace Core::IO
