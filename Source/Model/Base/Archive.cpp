/*
 * Carries values between project items and their two stored forms, a binary stream and a tree of
 * named blocks. The constructor that is chosen fixes the direction for the archive's whole life,
 * and each method then asks which side it is on. In the stream a field is known only by its
 * position, so reading must consume exactly what writing produced, even where the value is of no
 * use. In the tree a field is looked up by its key, and a missing one can simply be reported.
 * Failures are kept in the context, which nested archives share, and loops over records stop on
 * them.
 */
#include "Model/Base/Archive.h"

#include "Core/Log.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::XyyColor;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// The binary count of custom properties has 16 bits.
constexpr size_t MaximumCustomProperties = 0xFFFF;

namespace {
// Items can be read outside of any project; their pictures then get no store.
Ref<ImageStore> ImagesOf(const Project* project) {
    return project ? project->GetImageStore() : nullptr;
}
} // namespace

StreamArchive::StreamArchive(ProjectDeserializationContext& context, IO::StreamReader& reader, Project* project)
    : readingContext_(&context)
    , reader_(&reader)
    , project_(project)
    , version_(context.version) {}

// The version is that of the program meant to read the data, so Since leaves out fields which that
// program doesn't expect.
StreamArchive::StreamArchive(ProjectSerializationContext& context, IO::StreamWriter& writer, Project* project)
    : writingContext_(&context)
    , writer_(&writer)
    , project_(project)
    , version_(context.targetVersion) {}

// Two sources count: the stream, which may have run out or refused data, and the context, where
// SetFailed notes data that makes no sense.
bool StreamArchive::HasFailed() const {
    return reader_ ? reader_->HasError() || readingContext_->HasFailed()
                   : writer_->HasError() || writingContext_->HasFailed();
}

void StreamArchive::SetFailed() {
    reader_ ? readingContext_->SetFailed() : writingContext_->SetFailed();
}

// For reading only, as the reading context is null otherwise. Items and Records call it before
// they make each record, so that a huge count is charged step by step.
void StreamArchive::CountMemory(size_t bytes) {
    readingContext_->TakeMemory(bytes);
}

void StreamArchive::Bytes(void* value, uint32_t size) {
    if (reader_) {
        reader_->ReadBytes(value, size);
        // Callers go on without asking, so they must get something definite. A record count that
        // couldn't be read becomes 0, for example, and the loop in Records doesn't start.
        if (reader_->HasError()) std::memset(value, 0, size);
    } else {
        writer_->Write(value, size);
    }
}

void StreamArchive::Value(float& value) {
    // Read into a copy, so that a NaN or an infinity leaves the old value. A failed read is
    // different: its zeroed bytes are a finite 0, which is stored. With limits of 1 to 10 and a
    // fallback of 5, Finite thus yields 5 for a NaN but 1 after a failed read.
    float number = value;
    Bytes(&number, sizeof number);
    if (reader_ && std::isfinite(number)) value = number;
}

void StreamArchive::Value(bool& value) {
    // Goes through a byte because a bool must not hold anything but 0 or 1, while the data may
    // contain any byte; a 2 is read as true.
    uint8_t byte = value;
    Value(byte);
    if (reader_) value = byte != 0;
}

void StreamArchive::Value(String& value) {
    if (reader_) {
        value = reader_->ReadString();
    } else {
        writer_->WriteString(value);
    }
}

void StreamArchive::Value(Uuid& value) {
    if (reader_) {
        value = reader_->ReadUuid();
    } else {
        writer_->WriteUuid(value);
    }
}

void StreamArchive::Value(Color& value) {
    if (reader_) {
        value = reader_->ReadColour();
    } else {
        writer_->WriteColour(value);
    }
}

void StreamArchive::Value(ValBuffer<uint8_t>& value) {
    uint32_t count = value.GetCount();
    Value(count);
    if (!reader_) {
        writer_->Write(value.GetData(), count);
    } else {
        // The old contents go first, so they can't pass for data that was read when the count or
        // the block fails.
        value.Release();
        if (!HasFailed()) reader_->ReadBlock(value, count);
    }
}

void StreamArchive::Value(Ref<ImageStoredImage>& value) {
    // The flag is stored in any case, since a reader couldn't otherwise tell where the next field
    // starts. Reading a false one removes the picture that was there.
    bool hasImage = bool(value);
    Value(hasImage);
    if (reader_) {
        value = hasImage ? ImageStoredImage::ReadStream(*readingContext_, *reader_, ImagesOf(project_)) : nullptr;
    } else if (hasImage) {
        value->WriteStream(*writingContext_, *writer_);
    }
}

namespace {
// An empty reference gives a nil identifier, so that it takes as many bytes in the stream as a set
// one.
Uuid IdentifierOf(const DocumentNodeReferenceBase& reference) {
    return reference.GetNode() ? reference.GetNode()->GetIdentifier() : Uuid();
}
} // namespace

void StreamArchive::Reference(DocumentNodeReferenceBase& reference, const DocumentNodeListBase* items) {
    Uuid identifier = IdentifierOf(reference);
    Value(identifier);
    // The identifier has been consumed even if there is no list to search. Only items already in
    // the list are found, so a list must be read before what refers to it.
    if (IsReading() && items) reference.SetNode(items->FindChild(identifier), false);
}

void TreeArchive::Reference(const String& key, DocumentNodeReferenceBase& reference,
                            const DocumentNodeListBase* items) {
    Uuid identifier = IdentifierOf(reference);
    // Without the key the reference stays as it is, unlike in the stream, where each read replaces
    // it if there is a list.
    if (Value(key, identifier) && IsReading() && items) reference.SetNode(items->FindChild(identifier), false);
}

void StreamArchive::Identifier(DocumentNode& node) {
    Uuid identifier = node.GetIdentifier();
    Value(identifier);
    if (IsReading() && identifier.IsValid()) node.SetIdentifier(identifier);
}

void StreamArchive::Item(ProjectItem& item) {
    Identifier(item);
    auto& properties = item.GetCustomProperties();
    if (properties.size() > MaximumCustomProperties && !IsReading()) {
        Log(LogLevel::Warning, u"Model::Base::StreamArchive::Item"_s, u"Custom properties above 65535 are left out"_s);
    }
    // The limit has to be applied before the cast: 65536 properties would otherwise turn into a
    // count of 0, whereas now the first 65535 are written.
    uint16_t count = uint16_t(std::min(properties.size(), MaximumCustomProperties));
    Value(count);
    for (size_t i = 0; i < count && !HasFailed(); ++i) {
        // The index has to meet the record just added, so an item must come here without custom
        // properties when it is read.
        if (IsReading()) properties.emplace_back();
        Value(properties[i].key);
        Value(properties[i].data);
    }
}

TreeArchive::TreeArchive(ProjectDeserializationContext& context, const IO::BlockTree& node, Project* project)
    : readingContext_(&context)
    , node_(&node)
    , project_(project)
    , version_(context.version) {}

// The node is kept as const for both directions. GetWritableNode casts that away, which is sound
// only because this constructor was given a node that may be changed.
TreeArchive::TreeArchive(ProjectSerializationContext& context, IO::BlockTree& node, Project* project)
    : writingContext_(&context)
    , node_(&node)
    , project_(project)
    , version_(SoftwareVersion::TreeWriter) {}

bool TreeArchive::HasFailed() const {
    return readingContext_ ? readingContext_->HasFailed() : writingContext_->HasFailed();
}

void TreeArchive::SetFailed() {
    readingContext_ ? readingContext_->SetFailed() : writingContext_->SetFailed();
}

bool TreeArchive::Bytes(const String& key, void* bytes, uint32_t size) {
    return IsReading() ? node_->GetData(readingContext_, key, bytes, size)
                       : GetWritableNode().PutData(writingContext_, key, bytes, size);
}

void TreeArchive::Children(const String& name, uint32_t count,
                           const std::function<void(TreeArchive&, uint32_t index)>& record) {
    if (!IsReading()) {
        for (uint32_t i = 0; i < count; ++i) {
            TreeArchive child(*writingContext_, *IO::BlockTree::Create(name, &GetWritableNode()), project_);
            record(child, i);
        }
        return;
    }
    // Counts matching nodes only; `count` plays no part in reading. Among children named A, B, A,
    // those called A get 0 and 1. Records depends on this, as it appends one record per call and
    // then uses the index to find it.
    uint32_t index = 0;
    for (const IO::BlockTree* node : node_->GetChildren()) {
        if (HasFailed()) return;
        if (!(node->GetName() == name)) continue;
        TreeArchive child(*readingContext_, *node, project_);
        record(child, index++);
    }
}

void TreeArchive::Identifier(DocumentNode& node) {
    Uuid identifier = node.GetIdentifier();
    if (Value(u"Identifier"_s, identifier) && IsReading() && identifier.IsValid()) node.SetIdentifier(identifier);
}

void TreeArchive::Item(ProjectItem& item) {
    Identifier(item);
    if (!IsReading()) {
        for (const ProjectItem::CustomProperty& property : item.GetCustomProperties()) {
            IO::BlockTree* node = IO::BlockTree::Create(u"CustomProperty"_s, &GetWritableNode());
            node->PutUuid(writingContext_, u"Key"_s, property.key);
            node->PutData(writingContext_, u"Data"_s, property.data.GetData(), property.data.GetCount());
        }
        return;
    }
    for (const IO::BlockTree* node : node_->GetChildren()) {
        if (!(node->GetName() == u"CustomProperty")) continue;
        ProjectItem::CustomProperty property;
        node->GetUuid(readingContext_, u"Key"_s, property.key);
        const IO::BlockTree* data = node->FindChild(u"Data"_s);
        // A property is added only once its data is known to be there; a node with missing or
        // empty data is passed over.
        if (!data || !data->GetSize()) continue;
        property.data.ReadFrom(readingContext_, data);
        item.GetCustomProperties().push_back(std::move(property));
    }
}

// Defines one overload of Value. Type and Name are separate because the tree's methods don't
// always carry the type's name: TREE_VALUE(Color, Colour) calls GetColour and PutColour. Float
// isn't in the list below, since it needs a check of its own.
#define TREE_VALUE(Type, Name)                                                                                         \
    bool TreeArchive::Value(const String& key, Type& value) {                                                          \
        return IsReading() ? node_->Get##Name(readingContext_, key, value)                                             \
                           : GetWritableNode().Put##Name(writingContext_, key, value);                                 \
    }
TREE_VALUE(bool, Bool)
TREE_VALUE(uint16_t, UInt16)
TREE_VALUE(int32_t, Int32)
TREE_VALUE(uint32_t, UInt32)
TREE_VALUE(String, String)
TREE_VALUE(Uuid, Uuid)
TREE_VALUE(Color, Colour)
TREE_VALUE(Vector3f, Vector3f)
TREE_VALUE(Matrix4f, Matrix4f)
TREE_VALUE(XyyColor, XyyColor)
#undef TREE_VALUE

bool TreeArchive::Value(const String& key, float& value) {
    if (!IsReading()) return GetWritableNode().PutFloat(writingContext_, key, value);
    // Read into a local, so that the caller's value survives both a missing key and a number that
    // isn't finite. Both return false.
    float number = 0;
    if (!node_->GetFloat(readingContext_, key, number) || !std::isfinite(number)) return false;
    value = number;
    return true;
}

bool TreeArchive::Value(const String& key, Ref<ImageStoredImage>& value) {
    if (IsReading()) {
        // A missing node leaves the present picture alone, where the stream would clear it.
        const IO::BlockTree* image = node_->FindChild(key);
        if (image) value = ImageStoredImage::ReadTree(*readingContext_, *image, ImagesOf(project_));
        return image;
    }
    // No picture writes no node. One that can't be written fails the whole archive through its
    // context.
    if (value && !value->WriteTree(*writingContext_, &GetWritableNode(), key)) SetFailed();
    return bool(value);
}

std::optional<TreeArchive> TreeArchive::OpenChild(const String& key) {
    // Writing always creates the node, so an empty result occurs only in reading. Value then skips
    // the object's fields, which keep their defaults, and returns false.
    if (!IsReading()) return TreeArchive(*writingContext_, *IO::BlockTree::Create(key, &GetWritableNode()), project_);
    const IO::BlockTree* child = node_->FindChild(key);
    return child ? std::optional(TreeArchive(*readingContext_, *child, project_)) : std::nullopt;
}

bool TreeArchive::Value(const String& key, IO::Streamable& value) {
    return IsReading() ? node_->GetStreamable(readingContext_, key, &value)
                       : GetWritableNode().PutStreamable(writingContext_, key, &value);
}

} // namespace Model::Base
