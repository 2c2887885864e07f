#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Color.h"
#include "Interoperability/WaveFront/ImportConveyor.h"

namespace Interoperability::WaveFront {

/// Draws the lines of a model with a laser, seen along the y axis. Lines that continue each other are one path; the
/// beam goes dark to where the next path begins, and so it does behind everything that isn't a line.
class LaserImageImporter final : public ImportConveyor {
  public:
    using LaserImage = Communication::Base::LaserImage;

    /// From the resource pack; null when there is no such model.
    static Core::Types::Ref<LaserImage> Import(const String& name, Core::Types::Color color);

    explicit LaserImageImporter(Core::Types::Color color)
        : color_(color) {}

    Core::Types::Ref<LaserImage> CreateImage() const;

    void BeginGroup(const String& name) override { isPathOpen_ = false; }
    void AddLine(const Material* material, const Vector3f& start, const Vector3f& end) override;
    void AddTriangle(const Material* material, std::span<const Corner, 3> corners) override { isPathOpen_ = false; }

  private:
    const Core::Types::Color color_;
    std::vector<LaserImage::RawVertex> vertices_;
    Vector3f last_;
    bool isPathOpen_ = false;
};

} // namespace Interoperability::WaveFront
