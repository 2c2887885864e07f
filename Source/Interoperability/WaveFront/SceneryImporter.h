#pragma once

#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Interoperability/WaveFront/Importer.h"
#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/Object.h"

namespace Interoperability::WaveFront {

/// Makes scenery of a model file, in metres and where the file has it.
class SceneryImporter final : private Importer, private ImportConveyor {
  public:
    using String = Core::Types::String;
    using Project = Model::Base::Project;

    /// Once only. False when the file can't be read.
    bool Load(const String& path);
    /// What was left out first; empty when everything could be used.
    const String& GetProblem() const { return problem_; }

    /// One static, or a group with one for each material; null when the model has neither surfaces nor lines. Once
    /// only, and within the transaction that inserts it: the project gets the materials with undo.
    std::unique_ptr<Model::Base::Object> CreateObject(Project& project);

  private:
    struct Part {
        const Material* material;
        std::unique_ptr<Model::Base::BodyModelBuilder> builder;
    };

    void Report(Severity severity, const String& message) override;
    void AddLine(const Material* material, const ImportConveyor::Vector3f& start,
                 const ImportConveyor::Vector3f& end) override;
    void AddTriangle(const Material* material, std::span<const Corner, 3> corners) override;

    Model::Base::BodyModelBuilder& GetBuilder(const Material* material);

    String name_;
    String problem_;
    std::vector<Part> parts_;
    size_t current_ = 0;
};

} // namespace Interoperability::WaveFront
