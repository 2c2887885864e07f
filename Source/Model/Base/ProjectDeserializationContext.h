#pragma once

#include "Core/IO/Streamable.h"
#include "Core/Types/Color.h"
#include "Core/Types/Uuid.h"

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

namespace Core::Imaging {
class Image;
}

namespace Model::Base {

class ImageStoredImage;
class Material;
class Object;
class Project;
class StoredBodyModel;

/// What all readers of one project or library item share. Serves one read only: nothing clears its failure flag, and
/// what it made for old files belongs to that project.
class ProjectDeserializationContext final : public Core::IO::StreamingContext {
  public:
    using Uuid = Core::Types::Uuid;
    using ImageLookup = std::function<Core::Types::Ref<Core::Imaging::Image>(const Uuid&)>;

    ProjectDeserializationContext();
    ~ProjectDeserializationContext() override;

    /// The version of the data being read.
    uint32_t version = 0;
    /// Where images are found that the data only names; empty for projects.
    ImageLookup imageLookup;
    // Refuse a file whose access flag is set and whose text is another.
    bool checkAccess = false;
    Core::Types::String expectedAccessText;

    // Between these two calls, pictures are decoded on the worker pool while the reading goes on.
    void BeginLaterWork() { runsLater_ = true; }
    void FinishLaterWork();
    void RunLater(std::function<void()> work) override;

    // What was read stays until the load ends, so that later references find it even when its first user is gone.
    // Models go by the hash that the file uses.
    std::vector<Core::Types::Ref<ImageStoredImage>> readImages;
    std::unordered_map<uint32_t, Core::Types::Ref<StoredBodyModel>> readBodyModels;

    void AddMotionFixtureRef(const Uuid& identifier, Object* fixture);
    /// The first that was read with the identifier.
    Object* FindMotionFixture(const Uuid& identifier) const;

    /// A placed object, or one that another object owns. Only once the project's objects are read.
    Object* FindObject(Project& project, const Uuid& identifier);

    // Old files describe surfaces by their values. Each different one becomes a material of the project; the caller
    // gets a copy for its object.

    /// From a source, the colour and the transparency replace what the source has.
    std::unique_ptr<Material> ConvertColourMaterial(Project& project, const Material* source, Core::Types::Color color,
                                                    float transparency);
    std::unique_ptr<Material> ConvertTexturedMaterial(Project& project, const Core::Types::Ref<ImageStoredImage>& image,
                                                      Core::Types::Color color, float roughness, float metallic);
    /// Once everything is read: takes sources that nothing uses any more out of the project.
    void RemoveConvertedMaterials(Project& project);

    /// Files must not nest their objects without end. False when it is too deep; LeaveObject undoes a true.
    bool EnterObject();
    void LeaveObject() { --depth_; }

  private:
    struct MotionFixtureRef {
        Uuid identifier;
        Object* fixture;
    };
    std::vector<MotionFixtureRef> motionFixtures_;
    std::unordered_map<Uuid, Object*> objects_;

    struct ConvertedMaterial {
        // What it was made from.
        Uuid source = {};
        Uuid image = {};
        Core::Types::Color color;
        float roughness = 0.8f;
        float metallic = 0;
        float transparency = 0;

        Uuid material = {};
        bool IsFrom(const ConvertedMaterial& surface) const;
    };
    std::unique_ptr<Material> Convert(Project& project, const Material* source, ConvertedMaterial surface,
                                      const Core::Types::Ref<ImageStoredImage>& image);
    std::vector<ConvertedMaterial> convertedMaterials_;
    uint32_t depth_ = 0;
    bool runsLater_ = false;
    int32_t laterWork_ = 0; ///< a batch of the pool
};

} // namespace Model::Base
