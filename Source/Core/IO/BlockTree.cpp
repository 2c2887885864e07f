/*
 * Holds named blocks of bytes as a tree in memory and converts it to a serialised stream and back.
 * Only constructor and destructor change the sibling list, so a node belongs to its parent from
 * creation to deletion. Values go in as new children and come out through FindChild, where the
 * context's flag tells a damaged value from a missing one. Parser reads the fields in the order in
 * which Write emits them, and ParseFromStream takes back what a failed parse has added.
 */
#include "Core/IO/BlockTree.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

#include <algorithm>
#include <new>

namespace Core::IO {

using Types::Color;
using Types::Uuid;

namespace {
bool Fail(StreamingContext* context) {
    if (context) context->SetFailed();
    return false;
}
} // namespace

BlockTree::BlockTree(const String& name, BlockTree* parent)
    : parent_(parent)
    , name_(name) {
    if (!parent) return;
    Children& siblings = parent->children_;
    previous_ = siblings.last_;
    (previous_ ? previous_->next_ : siblings.first_) = this;
    siblings.last_ = this;
    ++siblings.count_;
}

// Takes the node out of its parent first, so a plain delete is the whole removal. The loop at the
// end relies on this: each deleted child moves last_ back.
BlockTree::~BlockTree() {
    if (parent_) {
        Children& siblings = parent_->children_;
        (previous_ ? previous_->next_ : siblings.first_) = next_;
        (next_ ? next_->previous_ : siblings.last_) = previous_;
        --siblings.count_;
    }
    Allocate(0);
    // From the last: the heap then hands the blocks out again in order, and the next tree is built in half the time.
    while (children_.last_) delete children_.last_;
}

BlockTree* BlockTree::Create(const String& name, BlockTree* parent) {
    return new BlockTree(name, parent);
}

BlockTree* BlockTree::CreateWithData(const String& name, BlockTree* parent, const void* bytes, uint32_t size) {
    BlockTree* node = Create(name, parent);
    if (node->SetData(bytes, size)) return node;
    delete node;
    return nullptr;
}

std::byte* BlockTree::Allocate(uint32_t size) {
    if (size_ > sizeof short_) delete[] block_;
    // size_ tells which member of the union is in use: 16 bytes lie in short_, 17 in a block. It
    // is 0 until the new block exists, so that after a failed allocation neither GetData nor the
    // destructor follows a freed pointer.
    size_ = 0;
    std::byte* destination = short_;
    if (size > sizeof short_) {
        destination = block_ = new (std::nothrow) std::byte[size];
        if (!block_) return nullptr;
    }
    size_ = size;
    return destination;
}

bool BlockTree::SetData(const void* bytes, uint32_t size) {
    // Null bytes make an empty node, which is a success, as Allocate(0) returns short_. The bytes
    // must not be the node's own data, since Allocate frees the old block before the copy.
    if (!bytes) size = 0;
    std::byte* destination = Allocate(size);
    if (destination && size) std::memcpy(destination, bytes, size);
    return destination;
}

BlockTree* BlockTree::FindChild(const String& name) const {
    for (BlockTree* child : children_) {
        if (child->name_ == name) return child;
    }
    return nullptr;
}

bool BlockTree::PutData(StreamingContext* context, const String& name, const void* bytes, uint32_t size) {
    return CreateWithData(name, this, bytes, size) || Fail(context);
}
bool BlockTree::PutBool(StreamingContext* context, const String& name, bool value) {
    return PutData(context, name, &value, 1);
}
bool BlockTree::PutColour(StreamingContext* context, const String& name, Color value) {
    const uint8_t bytes[] = {value.red, value.green, value.blue, value.alpha};
    return PutData(context, name, bytes, sizeof bytes);
}
bool BlockTree::PutUuid(StreamingContext* context, const String& name, const Uuid& value) {
    return PutData(context, name, value.ToBytes().data(), sizeof value);
}
bool BlockTree::PutString(StreamingContext* context, const String& name, const String& value) {
    // The size counts bytes and includes the closing 0: "ab" takes 2 * 2 + 2 = 6, the empty string
    // 2.
    return !value.IsNull() && PutData(context, name, value.GetText(), value.GetLength() * 2 + 2);
}
bool BlockTree::PutStreamable(StreamingContext* context, const String& name, const Streamable* object) {
    // The node joins the tree before the object writes to it, so a failure has to delete it, with
    // all that was put below it.
    BlockTree* node = Create(name, this);
    if (object->WriteTo(context, node)) return true;
    delete node;
    return Fail(context);
}

bool BlockTree::GetData(StreamingContext* context, const String& name, void* destination, uint32_t size) const {
    const BlockTree* child = FindChild(name);
    if (!child) return false;
    if (child->size_ != size || size == 0) return Fail(context);
    std::memcpy(destination, child->GetData().data(), size);
    return true;
}
bool BlockTree::GetBool(StreamingContext* context, const String& name, bool& value) const {
    uint8_t byte;
    if (!GetData(context, name, &byte, 1)) return false;
    value = byte != 0;
    return true;
}
bool BlockTree::GetBool32(StreamingContext* context, const String& name, bool& value) const {
    uint32_t number;
    if (!GetUInt32(context, name, number)) return false;
    value = number != 0;
    return true;
}
bool BlockTree::GetColour(StreamingContext* context, const String& name, Color& value) const {
    uint8_t bytes[4];
    if (!GetData(context, name, bytes, sizeof bytes)) return false;
    value = Color(bytes[0], bytes[1], bytes[2], bytes[3]);
    return true;
}
bool BlockTree::GetUuid(StreamingContext* context, const String& name, Uuid& value) const {
    std::array<uint8_t, 16> bytes;
    if (!GetData(context, name, bytes.data(), sizeof bytes)) return false;
    value = Uuid::FromBytes(bytes);
    return true;
}
bool BlockTree::GetString(StreamingContext* context, const String& name, String& value) const {
    const BlockTree* child = FindChild(name);
    if (!child) return false;
    // Both ways of holding data are aligned for the units.
    auto* text = reinterpret_cast<const char16_t*>(child->GetData().data());
    uint32_t units = child->size_ / 2;
    // The 6 bytes of "ab" are 3 units, of which the last must be 0. Damaged data clears the
    // output, while a missing name leaves it alone.
    if (units == 0 || child->size_ % 2 || text[units - 1]) {
        value.Clear();
        return Fail(context);
    }
    value = String::FromView({text, units});
    return true;
}
bool BlockTree::GetStreamable(StreamingContext* context, const String& name, Streamable* object) const {
    const BlockTree* child = FindChild(name);
    return child && (object->ReadFrom(context, child) || Fail(context));
}

/// Reads the serialised form: the name's bytes and a 0, the data's size, the data, the number of children, the
/// children. Takes what lies in the reader's memory from there, since a call for every field would cost more than the
/// fields.
class BlockTree::Parser {
  public:
    explicit Parser(StreamReader* reader)
        : reader_(reader) {}
    // ParseFromMemory asks the reader for its position after the parse, so the reader must have
    // caught up by then, after a failure too.
    ~Parser() { Settle(); }

    bool ReadNodes(BlockTree* parent, uint32_t count, uint32_t depth) {
        for (; count; --count) {
            if (!ReadNode(parent, depth)) return false;
        }
        return true;
    }

    /// Null after a failure, with the node deleted.
    BlockTree* ReadNode(BlockTree* parent, uint32_t depth) {
        // Depths 0 to 255 pass, which also bounds this recursion. Nodes are counted over the whole
        // parse.
        if (depth == MaximumDepth || ++nodes_ > MaximumNodes) return nullptr;
        // The reference points into names_, where a child's name may take the same entry, so the
        // node has to be given its name before its children are read.
        const String& name = ReadName();
        if (name.IsNull()) return nullptr;
        BlockTree* node = new BlockTree(name, parent);
        uint32_t size, children;
        if (Read(&size, sizeof size) && ReadData(node, size) && Read(&children, sizeof children) &&
            ReadNodes(node, children, depth + 1)) {
            return node;
        }
        delete node;
        return nullptr;
    }

  private:
    /// Few names return very often, so their texts are shared.
    const String& ReadName() {
        if (ready_.size() < 64) {
            Settle();
            ready_ = reader_->GetBuffered();
        }
        // "ab" gives 97 * 31 + 98 = 3105 and so entry 3105 % 256 = 33. Different names can meet
        // there; the later one then replaces the earlier.
        uint32_t length = 0, hash = 0;
        while (length < ready_.size() && ready_[length]) hash = hash * 31 + ready_[length++];
        String& known = names_[hash % std::size(names_)];
        // The view holds no closing 0: the name goes on behind it, or the view is empty. Settle
        // puts the reader at the name's start, from where it reads the whole name itself.
        if (length == ready_.size()) {
            Settle();
            known = reader_->ReadLatin1();
            return known;
        }
        // ReadNode takes a null name as a failure, so an unused entry must not pass for an empty
        // name.
        if (known.IsNull() || !std::ranges::equal(known.View(), ready_.first(length))) {
            known = String::FromLatin1(reinterpret_cast<const char*>(ready_.data()), int32_t(length));
        }
        Skip(length + 1);
        return known;
    }

    bool ReadData(BlockTree* node, uint32_t size) {
        if (size > ready_.size()) {
            Settle();
            uint32_t remaining = reader_->GetRemaining();
            if (remaining == StreamReader::Unknown) {
                Types::Collections::ValBuffer<uint8_t> bytes;
                return reader_->ReadBlock(bytes, size) && node->SetData(bytes.GetData(), size);
            }
            // Comes before Allocate, so that a damaged size can't demand memory for bytes that
            // aren't there.
            if (size > remaining) return false;
        }
        std::byte* destination = node->Allocate(size);
        return destination && Read(destination, size);
    }

    bool Read(void* destination, uint32_t count) {
        if (count > ready_.size()) {
            Settle();
            reader_->ReadBytes(destination, count);
            return !reader_->HasError();
        }
        // Of 0 bytes, there may be no memory.
        std::ranges::copy(ready_.first(count), static_cast<uint8_t*>(destination));
        Skip(count);
        return true;
    }

    void Skip(uint32_t count) {
        ready_ = ready_.subspan(count);
        taken_ += count;
    }

    /// Moves the reader to where the parser is.
    void Settle() {
        reader_->ReadBytes(nullptr, taken_);
        ready_ = {};
        taken_ = 0;
    }

    StreamReader* reader_;
    std::span<const uint8_t> ready_;
    // Bytes taken from the view that the reader doesn't know about yet: the parser stands at the
    // reader's position plus taken_. Settle must therefore come before the reader is used
    // directly.
    uint32_t taken_ = 0;
    uint32_t nodes_ = 0;
    String names_[256];
};

BlockTree* BlockTree::ParseFromStream(BlockTree* parent, uint32_t count, StreamReader* reader) {
    if (count == 0 || reader->HasError()) return nullptr;
    Parser parser(reader);
    if (!parent) return count == 1 ? parser.ReadNode(nullptr, 0) : nullptr;
    // Children from before the call stay: a failure deletes from the back until this one is last
    // again, or, if it is null, until none is left.
    BlockTree* last = parent->children_.last_;
    if (parser.ReadNodes(parent, count, 0)) return parent->children_.last_;
    while (parent->children_.last_ != last) delete parent->children_.last_;
    return nullptr;
}

BlockTree* BlockTree::ParseFromMemory(BlockTree* parent, uint32_t count, const uint8_t*& cursor, uint32_t& remaining) {
    MemoryStreamReader reader(cursor, remaining);
    BlockTree* last = ParseFromStream(parent, count, &reader);
    cursor += reader.GetPosition();
    remaining = reader.GetRemaining();
    return last;
}

void BlockTree::Write(StreamWriter* writer) const {
    // A null name is written as an empty one. A node "ab" with 4 bytes of data and no children
    // takes 3 + 4 + 4 + 4 = 15 bytes.
    writer->WriteLatin1(name_.IsNull() ? String::Empty() : name_);
    writer->WriteValue(size_);
    writer->Write(GetData().data(), size_);
    writer->WriteValue(children_.GetCount());
    for (const BlockTree* child : children_) child->Write(writer);
}

bool SetNodeData(BlockTree& node, std::span<const std::byte> bytes) {
    // Without the check, the cast would turn 2^32 bytes into 0 and empty the node.
    return bytes.size() <= UINT32_MAX && node.SetData(bytes.data(), uint32_t(bytes.size()));
}

std::span<const std::byte> GetNodeData(const BlockTree& node) {
    return node.GetData();
}

} // namespace Core::IO
