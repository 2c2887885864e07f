/*
 * Lets bodies share models, and lets files refer back to models already written. A lookup under
 * the store's mutex finds or makes an entry, and Use hands out a handle that counts as one use;
 * the handle's destructor calls Release, which drops the entry with the last use. While a file is
 * read or written, the context remembers models by hash, so a later body needs only that hash.
 * Reader and writer must therefore arrive at the same hash for the same data.
 */
#include "Model/Base/Geometry/BodyModelStore.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Ref;
using Core::Types::String;

template<class F>
BodyModelStore::Entries::iterator BodyModelStore::FindEntry(uint32_t hash, F&& matches) {
    auto [first, end] = entries_.equal_range(hash);
    auto at = std::find_if(first, end, [&](const auto& entry) { return matches(entry.second); });
    // The end of the range can be a real entry: with the hashes 5, 5 and 9, the range of 5 ends at
    // 9. Callers compare with the end of the map.
    return at == end ? entries_.end() : at;
}

// The caller holds the mutex. Lookup and count must happen under one lock, or another thread could
// release the last use in between and erase the entry.
Ref<StoredBodyModel> BodyModelStore::Use(Entries::iterator entry) {
    ++entry->second.uses;
    Ref<StoredBodyModel> handle = new StoredBodyModel(entry->second.model);
    handle->store_ = this;
    // Iterators of a multimap stay valid when other entries come and go, and this use keeps its
    // own entry from being erased.
    handle->entry_ = entry;
    return handle;
}

Ref<StoredBodyModel> BodyModelStore::Find(const GeometryKey& key) {
    std::lock_guard lock(mutex_);
    auto at = FindEntry(key.GetHash(), [&](const Entry& entry) { return entry.key == key; });
    return at == entries_.end() ? nullptr : Use(at);
}

Ref<StoredBodyModel> BodyModelStore::Add(const GeometryKey& key, Ref<const BodyModel> model) {
    std::lock_guard lock(mutex_);
    auto at = FindEntry(key.GetHash(), [&](const Entry& entry) { return entry.key == key; });
    if (at == entries_.end()) {
        // Only a model that becomes an entry is charged to the reader, and its size has to be
        // asked for before the move below.
        if (reader_) reader_->TakeMemory(model->GetSize());
        at = entries_.emplace(key.GetHash(), Entry{std::move(model), key});
    }
    return Use(at);
}

Ref<StoredBodyModel> BodyModelStore::Add(Ref<const BodyModel> model) {
    std::lock_guard lock(mutex_);
    uint32_t hash = model->ContentHash;
    // Generated models lie in the same map under the hash of their key, so they are passed over
    // even when the content is equal.
    auto at = FindEntry(hash, [&](const Entry& entry) { return !entry.key && entry.model->HasSameContent(*model); });
    if (at == entries_.end()) at = entries_.emplace(hash, Entry{std::move(model), std::nullopt});
    return Use(at);
}

void BodyModelStore::Release(Entries::iterator entry) {
    // The handle that goes still has its model, so none is deleted under the lock.
    std::lock_guard lock(mutex_);
    if (--entry->second.uses == 0) entries_.erase(entry);
}

bool BodyModelStore::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node) {
    if (!(node.GetName() == u"BodyModelStore")) return false;
    for (const IO::BlockTree* child : node.GetChildren()) {
        uint32_t hash;
        const IO::BlockTree* model = child->FindChild(u"BodyModel"_s);
        if (!(child->GetName() == u"BodyModelReference") || !model) continue;
        if (!child->GetUInt32(&context, u"BodyModelHash"_s, hash)) continue;
        // Filed under the hash that the node states, as ReadFromTree looks models up by the hashes
        // in the file. Add takes the lock itself, so it must not be held here.
        if (auto read = BodyModel::ReadTree(context, *model, images_)) context.readBodyModels.emplace(hash, Add(read));
    }
    return true;
}

StoredBodyModel::~StoredBodyModel() {
    if (store_) store_->Release(entry_);
}

Ref<StoredBodyModel> StoredBodyModel::Create(Ref<const BodyModel> model, const Ref<BodyModelStore>& store) {
    if (!model) return nullptr;
    return store ? store->Add(std::move(model)) : new StoredBodyModel(std::move(model));
}

Ref<StoredBodyModel> StoredBodyModel::TransferTo(const Ref<StoredBodyModel>& handle, const Ref<BodyModelStore>& store) {
    if (!handle || handle->store_ == store) return handle;
    const std::optional<GeometryKey>* key = handle->store_ ? &handle->entry_->second.key : nullptr;
    // A generated model takes its key along, so the other store can find it by its parameters.
    // Imported and private models go through Create.
    return store && key && *key ? store->Add(**key, handle->model_) : Create(handle->model_, store);
}

namespace {

// The hash that a reader will compute: files of old versions leave something out, and trees have complete lists.

uint32_t HashForStream(const BodyModel& model, uint32_t version) {
    if (version >= BodyModel::TangentsVersion || model.Tangents.IsEmpty()) return model.ContentHash;
    BodyModel written = model;
    written.Tangents.Release();
    return written.ComputeHash();
}

uint32_t HashForTree(const BodyModel& model) {
    BodyModel written = model;
    written.Tangents.Release();
    // A tree has a full record for each triangle: a model of 36 corners without texture
    // coordinates comes back with 36 of them, and the hash has to include these.
    written.TextureCoordinates.Resize(model.Positions.GetCount());
    written.EdgeFlags.Resize(model.Positions.GetCount());
    return written.ComputeHash();
}

void Remember(ProjectSerializationContext& context, const BodyModel& model, uint32_t hash) {
    // If two models have the same hash, only the first is remembered. The second is written in
    // full each time, because a reference by that hash would bring back the first.
    if (context.writtenHashes.insert(hash).second) context.writtenBodyModels.emplace(&model, hash);
}

Ref<ImageStore> GetImages(const Ref<BodyModelStore>& store) {
    return store ? store->GetImages() : nullptr;
}

/// Files the model under the hash that the file uses.
Ref<StoredBodyModel> Keep(ProjectDeserializationContext& context, const Ref<BodyModel>& model,
                          const Ref<BodyModelStore>& store) {
    Ref<StoredBodyModel> handle = StoredBodyModel::Create(model, store);
    if (handle) context.readBodyModels.emplace(model->Hash, handle);
    return handle;
}

Ref<StoredBodyModel> FindRead(const ProjectDeserializationContext& context, uint32_t hash) {
    auto at = context.readBodyModels.find(hash);
    return at == context.readBodyModels.end() ? nullptr : at->second;
}

} // namespace

Ref<StoredBodyModel> StoredBodyModel::ReadFromTree(ProjectDeserializationContext& context, const IO::BlockTree& node,
                                                   const Ref<BodyModelStore>& store, const String& modelKey,
                                                   const String& hashKey) {
    uint32_t hash;
    // An unknown hash isn't the end: the node may still have the model itself.
    if (node.GetUInt32(&context, hashKey, hash)) {
        if (Ref<StoredBodyModel> handle = FindRead(context, hash)) return handle;
    }
    const IO::BlockTree* model = node.FindChild(modelKey);
    return model ? Keep(context, BodyModel::ReadTree(context, *model, GetImages(store)), store) : nullptr;
}

Ref<StoredBodyModel> StoredBodyModel::ReadFromStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                                     const Ref<BodyModelStore>& store) {
    // The flag says what follows, a hash or a whole model. An unknown hash gives null and sets no
    // failure here.
    if (reader.ReadValue<bool>()) return FindRead(context, reader.ReadUInt32());
    return Keep(context, BodyModel::ReadStream(context, reader, GetImages(store)), store);
}

void StoredBodyModel::WriteToTree(ProjectSerializationContext& context, IO::BlockTree* node, const String& modelKey,
                                  const String& hashKey) const {
    // Looked up by address, so an equal model at another address is written in full.
    if (auto at = context.writtenBodyModels.find(model_.Get()); at != context.writtenBodyModels.end()) {
        node->PutUInt32(&context, hashKey, at->second);
    } else if (model_->WriteTree(context, node, modelKey)) {
        Remember(context, *model_, HashForTree(*model_));
    }
}

void StoredBodyModel::WriteToStream(ProjectSerializationContext& context, IO::StreamWriter& writer) const {
    auto at = context.writtenBodyModels.find(model_.Get());
    bool written = at != context.writtenBodyModels.end();
    writer.WriteValue(uint8_t(written));
    if (written) {
        writer.WriteValue(at->second);
    } else {
        model_->WriteStream(context, writer);
        Remember(context, *model_, HashForStream(*model_, context.targetVersion));
    }
}

} // namespace Model::Base
