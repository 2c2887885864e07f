#pragma once

#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/Geometry/GeometryKey.h"

#include <map>
#include <mutex>
#include <optional>

namespace Model::Base {

class StoredBodyModel;

/// Gives equal bodies of a project one model, for as long as somebody uses it. Any thread may let go of a handle.
class BodyModelStore final : public Core::ReferenceCounted {
  public:
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// The pictures are those of the same project; textures of the models read go there.
    explicit BodyModelStore(Ref<ImageStore> images)
        : images_(std::move(images)) {}

    const Ref<ImageStore>& GetImages() const { return images_; }

    /// What is generated from now on takes its memory from the reader, for which a few numbers are enough to ask for
    /// any amount; null when it has ended.
    void SetReader(Core::IO::StreamingContext* reader) { reader_ = reader; }
    /// False while a project is read that will be refused.
    bool MayGenerate() const { return !reader_ || !reader_->HasFailed(); }

    /// The model generated from these parameters, or null.
    Ref<StoredBodyModel> Find(const GeometryKey& key);
    /// When another thread was faster, its model wins.
    Ref<StoredBodyModel> Add(const GeometryKey& key, Ref<const BodyModel> model);
    /// An imported model: shared by its content.
    Ref<StoredBodyModel> Add(Ref<const BodyModel> model);

    /// Takes in the models of a "BodyModelStore" node, which old files have; false for any other node. They stay while
    /// the context lives, longer where they are used.
    bool ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node);

  private:
    friend class StoredBodyModel;
    struct Entry {
        Ref<const BodyModel> model;
        std::optional<GeometryKey> key; ///< none for imported models
        uint32_t uses = 0;
    };
    using Entries = std::multimap<uint32_t, Entry>;

    /// The entry for which this is true among those of the hash.
    template<class F>
    Entries::iterator FindEntry(uint32_t hash, F&& matches);
    Ref<StoredBodyModel> Use(Entries::iterator entry);
    void Release(Entries::iterator entry);

    const Ref<ImageStore> images_;
    Core::IO::StreamingContext* reader_ = nullptr;
    std::mutex mutex_;
    Entries entries_; // by the key's hash, or by the model's own
};

/// A body's hold on its model. It keeps the store alive, because undo steps outlive the project's own share of it.
class StoredBodyModel final : public Core::ReferenceCounted {
  public:
    using String = Core::Types::String;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// Null for no model; private without a store.
    static Ref<StoredBodyModel> Create(Ref<const BodyModel> model, const Ref<BodyModelStore>& store);
    StoredBodyModel(const StoredBodyModel&) = delete;
    ~StoredBodyModel() override;

    const Ref<const BodyModel>& GetModel() const { return model_; }

    /// For use in another project, or in none.
    static Ref<StoredBodyModel> TransferTo(const Ref<StoredBodyModel>& handle, const Ref<BodyModelStore>& store);

    // A model is written once; later uses name it by the hash of what was written. The owner names the keys.
    static Ref<StoredBodyModel> ReadFromTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                                             const Ref<BodyModelStore>& store, const String& modelKey,
                                             const String& hashKey);
    static Ref<StoredBodyModel> ReadFromStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                               const Ref<BodyModelStore>& store);
    void WriteToTree(ProjectSerializationContext& context, Core::IO::BlockTree* node, const String& modelKey,
                     const String& hashKey) const;
    void WriteToStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;

  private:
    friend class BodyModelStore;
    explicit StoredBodyModel(Ref<const BodyModel> model)
        : model_(std::move(model)) {}

    Ref<const BodyModel> model_;
    Ref<BodyModelStore> store_;
    BodyModelStore::Entries::iterator entry_;
};

/// The model for the key, built only when the store has none. Build gets a BodyModelBuilder.
template<class Build>
Core::Types::Ref<StoredBodyModel> ShareGeometry(const Core::Types::Ref<BodyModelStore>& store, const GeometryKey& key,
                                                Build&& build) {
    if (Core::Types::Ref<StoredBodyModel> handle = store ? store->Find(key) : nullptr) return handle;
    BodyModelBuilder builder;
    if (!store || store->MayGenerate()) build(builder);
    Core::Types::Ref<const BodyModel> model = builder.Finish();
    return store ? store->Add(key, model) : StoredBodyModel::Create(model, nullptr);
}

} // namespace Model::Base
