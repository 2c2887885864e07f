#pragma once

#include "Core/Imaging/Image.h"

#include <mutex>
#include <unordered_map>

namespace Model::Base {

class ImageStore;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// A picture as objects hold it: private to its holder, or one that the project's store shares. It keeps its store
/// alive, because undo steps outlive the project's own share of it.
class ImageStoredImage final : public Core::ReferenceCounted {
  public:
    using Image = Core::Imaging::Image;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// Null for no picture; private without a store.
    static Ref<ImageStoredImage> Create(Ref<Image> image, const Ref<ImageStore>& store);
    ImageStoredImage(const ImageStoredImage&) = delete;
    ~ImageStoredImage() override;

    const Ref<Image>& GetImage() const { return image_; }
    const Core::Types::Uuid& GetIdentifier() const { return image_->GetIdentifier(); }

    /// For use with another store, or with none.
    static Ref<ImageStoredImage> TransferTo(const Ref<ImageStoredImage>& handle, const Ref<ImageStore>& store);

    // A picture is written once; later uses name it by its identifier.
    static Ref<ImageStoredImage> ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                                          const Ref<ImageStore>& store);
    /// The identifier is what the record says, even when there is no such picture.
    static Ref<ImageStoredImage> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                            const Ref<ImageStore>& store, Core::Types::Uuid* identifier = nullptr);
    Core::IO::BlockTree* WriteTree(ProjectSerializationContext& context, Core::IO::BlockTree* parent,
                                   const Core::Types::String& name) const;
    void WriteStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;

  private:
    friend class ImageStore;
    ImageStoredImage(Ref<Image> image, Ref<ImageStore> store)
        : image_(std::move(image))
        , store_(std::move(store)) {}

    Ref<Image> image_;
    Ref<ImageStore> store_;
};

/// One picture an identifier, for as long as somebody uses it. Any thread may let go of a handle.
class ImageStore final : public Core::ReferenceCounted {
  public:
    using Image = Core::Imaging::Image;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// Null when there is no such picture.
    Ref<ImageStoredImage> Find(const Core::Types::Uuid& identifier);
    /// The picture that is already here under that identifier wins.
    Ref<ImageStoredImage> Add(Ref<Image> image);

    /// Takes in the pictures of an "ImageStore" node, which files below version 220000000 have; false for any other
    /// node. They stay while the context lives, longer where they are used.
    bool ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node);

  private:
    friend class ImageStoredImage;
    struct Entry {
        Ref<Image> image;
        uint64_t uses = 0;
    };
    void Release(const Core::Types::Uuid& identifier);

    std::mutex mutex_;
    std::unordered_map<Core::Types::Uuid, Entry> entries_;
};

} // namespace Model::Base
