#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/Imaging/Image.h"
#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Platform/Environment.h"

#include <deque>
#include <unordered_map>
#include <unordered_set>

namespace Interoperability::WaveFront {

struct Material {
    Core::Types::String name;
    Core::Types::Color ambient = Core::Types::Color::White();
    Core::Types::Color diffuse = Core::Types::Color::White();
    Core::Types::Color specular = Core::Types::Color::White();
    Core::Types::Ref<Core::Imaging::Image> texture = nullptr;
    Core::Types::Composite::Vector2f textureScale{1, 1};
};

/// Reads one OBJ model and the MTL libraries it names. Coordinates are passed on as they stand. What can't be used is
/// reported and left out; only whoever derives from the class can end the import before its time.
class Importer {
  public:
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Where a model's libraries and pictures are: nowhere but where the model itself is.
    enum class SourceKind { FileSystem, ResourcePack };
    enum class Severity : uint8_t { Information, Error };

    virtual ~Importer() = default;

    /// A model of the resource pack. False when there is none of that name, or when the import was cancelled.
    bool LoadModel(const String& name, ImportConveyor& conveyor);
    /// The directory is the model's; of the file system nothing beside or above it is read.
    bool ParseModel(SourceKind source, Core::IO::StreamReader& reader, const String& directory,
                    ImportConveyor& conveyor);

  protected:
    /// Asked before every line.
    virtual bool IsCancelled() { return false; }
    virtual void Report(Severity severity, const String& message) {}
    /// About once a second.
    virtual void ReportProgress() {}

  private:
    using Tokens = std::vector<std::u16string_view>;
    /// Indices as they stand in the file, -1 for none.
    struct FaceVertex {
        int32_t position = -1, textureCoordinate = -1, normal = -1;
    };

    /// Hands over the tokens of each line that has any. False when cancelled.
    template<class F>
    bool ParseLines(Core::IO::StreamReader& reader, F&& parse);
    void ReportLine(const char16_t* problem);

    void ParseModelStatement(const Tokens& tokens, std::u16string_view line, ImportConveyor& conveyor);
    void UseMaterial(const Tokens& tokens);
    void ParsePolyline(const Tokens& tokens, ImportConveyor& conveyor);
    void ParseFace(const Tokens& tokens, ImportConveyor& conveyor);
    void ReadFaceVertices(const Tokens& tokens);
    /// Three vertices for each triangle of a face that a fan would cover wrongly; none for others.
    std::vector<uint32_t> CutConcaveFace() const;
    const Vector3f* FindPosition(const FaceVertex& vertex) const;
    bool GetCorner(const FaceVertex& vertex, bool withNormal, ImportConveyor::Corner& corner) const;

    void LoadMaterialLibrary(const String& path);
    void ParseMaterialLibrary(Core::IO::StreamReader& reader, const String& directory);
    void ParseTexture(const Tokens& tokens, const String& directory, Material& material);
    /// The file itself, whichever way the path takes there; empty when the model must not have it.
    std::string Locate(const String& path) const;
    Core::Types::Ref<Core::Imaging::Image> LoadTexture(const String& path);

    SourceKind source_ = SourceKind::FileSystem;
    String directory_;
    uint32_t line_ = 0;

    std::vector<Vector3f> positions_;
    std::vector<Vector2f> textureCoordinates_;
    std::vector<Vector3f> normals_;
    std::deque<Material> materials_;                                           // keep their addresses
    std::unordered_map<std::u16string_view, const Material*> materialsByName_; ///< the first of each name
    const Material* material_ = nullptr;
    // Many materials share a picture, and many groups name the library again.
    std::unordered_set<std::string> libraries_;
    std::unordered_map<std::string, Core::Types::Ref<Core::Imaging::Image>> textures_;
    uint64_t memory_ = Platform::GetMemorySize() / 2; ///< left for pictures, which a small file can make of any size
    std::vector<FaceVertex> vertices_;                // of the current statement
};

} // namespace Interoperability::WaveFront
