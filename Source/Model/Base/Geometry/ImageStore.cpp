/*
 * Hands out counted handles on pictures, so that objects using the same picture through one store
 * share a single copy. Find and Add count a use for each handle they make, and the handle's
 * destructor gives it back; the last one to go removes the entry. Writing puts a shared picture
 * out in full the first time in a context and by identifier after that. Reading therefore has to
 * meet the records in the order they were written, with the context holding on to what was read.
 */
#include "Model/Base/Geometry/ImageStore.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

using namespace Core;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

/// The first handle on a picture that was read stays until the load ends.
Ref<ImageStoredImage> Keep(ProjectDeserializationContext& context, Ref<Image> image, const Ref<ImageStore>& store) {
    // Without this extra use, a picture whose first reader drops it would leave the store, and a
    // later record that only names it would find nothing.
    return context.readImages.emplace_back(ImageStoredImage::Create(std::move(image), store));
}

} // namespace

ImageStoredImage::~ImageStoredImage() {
    if (store_) store_->Release(GetIdentifier());
}

Ref<ImageStoredImage> ImageStoredImage::Create(Ref<Image> image, const Ref<ImageStore>& store) {
    if (!image) return nullptr;
    return store ? store->Add(std::move(image)) : new ImageStoredImage(std::move(image), nullptr);
}

Ref<ImageStoredImage> ImageStoredImage::TransferTo(const Ref<ImageStoredImage>& handle, const Ref<ImageStore>& store) {
    // The same store gives back the same handle and counts no new use. With another store, the
    // picture found there under the identifier may replace this one.
    return !handle || handle->store_ == store ? handle : Create(handle->image_, store);
}

Ref<ImageStoredImage> ImageStoredImage::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node,
                                                 const Ref<ImageStore>& store) {
    if (Ref<Image> image = Image::ReadTree(context, node, node.GetName())) return Keep(context, image, store);
    Uuid identifier;
    // A node without a picture of its own can only name one, and without a store there is nowhere
    // to look it up.
    return store && node.GetUuid(&context, u"I"_s, identifier) ? store->Find(identifier) : nullptr;
}

Ref<ImageStoredImage> ImageStoredImage::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                                   const Ref<ImageStore>& store, Uuid* identifier) {
    Uuid ownIdentifier;
    Uuid& name = identifier ? *identifier : ownIdentifier;
    Ref<Image> image;
    if (reader.ReadValue<bool>()) {
        name = reader.ReadUuid();
        // The store goes first, so a picture already loaded is shared; the context's lookup is
        // asked only when that fails.
        if (Ref<ImageStoredImage> handle = store ? store->Find(name) : nullptr) return handle;
        if (context.imageLookup) image = context.imageLookup(name);
    } else {
        image = Image::ReadStream(context, reader, &name);
    }
    return image ? Keep(context, image, store) : nullptr;
}

IO::BlockTree* ImageStoredImage::WriteTree(ProjectSerializationContext& context, IO::BlockTree* parent,
                                           const Types::String& name) const {
    // The insertion both asks and records: it fails if the identifier was there before. Private
    // pictures skip it and are written in full each time.
    if (store_ && !context.writtenImages.insert(GetIdentifier()).second) {
        IO::BlockTree* node = IO::BlockTree::Create(name, parent);
        node->PutUuid(&context, u"I"_s, GetIdentifier());
        return node;
    }
    return image_->WriteTree(context, parent, name);
}

void ImageStoredImage::WriteStream(ProjectSerializationContext& context, IO::StreamWriter& writer) const {
    bool written = store_ && !context.writtenImages.insert(GetIdentifier()).second;
    writer.WriteValue(uint8_t(written));
    if (written) {
        writer.WriteUuid(GetIdentifier());
    } else if (!image_->WriteStream(writer)) {
        context.SetFailed();
    }
}

Ref<ImageStoredImage> ImageStore::Find(const Uuid& identifier) {
    std::lock_guard lock(mutex_);
    auto at = entries_.find(identifier);
    if (at == entries_.end()) return nullptr;
    // Counted under the same lock as the search, so no Release on another thread can erase the
    // entry in between.
    ++at->second.uses;
    return new ImageStoredImage(at->second.image, this);
}

Ref<ImageStoredImage> ImageStore::Add(Ref<Image> image) {
    std::lock_guard lock(mutex_);
    // An existing entry stays as it is: adding a second picture with the same identifier raises
    // uses from 1 to 2 and returns a handle on the first.
    Entry& entry = entries_.try_emplace(image->GetIdentifier(), Entry{image}).first->second;
    ++entry.uses;
    return new ImageStoredImage(entry.image, this);
}

void ImageStore::Release(const Uuid& identifier) {
    // The handle that goes still has its picture, so none is deleted under the lock.
    std::lock_guard lock(mutex_);
    auto at = entries_.find(identifier);
    // Handles with a store come only from Find and Add, which counted them, so the entry is still
    // there.
    if (--at->second.uses == 0) entries_.erase(at);
}

bool ImageStore::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node) {
    if (!(node.GetName() == u"ImageStore")) return false;
    for (const IO::BlockTree* child : node.GetChildren()) {
        if (Ref<Image> image = Image::ReadTree(context, *child, u"Image"_s)) Keep(context, image, this);
    }
    return true;
}

} // namespace Model::Base
