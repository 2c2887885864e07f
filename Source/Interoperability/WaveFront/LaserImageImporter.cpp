/*
 * Builds a laser image from a model's lines, with x and -z as its two coordinates; y is dropped.
 */
#include "Interoperability/WaveFront/LaserImageImporter.h"

#include "Interoperability/WaveFront/Importer.h"

namespace Interoperability::WaveFront {

using Communication::Base::LaserImage;
using Core::Types::Ref;

Ref<LaserImage> LaserImageImporter::Import(const String& name, Core::Types::Color color) {
    LaserImageImporter laser(color);
    return Importer().LoadModel(name, laser) ? laser.CreateImage() : nullptr;
}

Ref<LaserImage> LaserImageImporter::CreateImage() const {
    Ref<LaserImage> image = LaserImage::Create(uint32_t(vertices_.size()));
    image->SetPoints(vertices_);
    return image;
}

void LaserImageImporter::AddLine(const Material*, const Vector3f& start, const Vector3f& end) {
    // A line that doesn't start where the last one ended first needs a black point there. A-B and
    // B-C give A in black, then B and C in colour.
    if (!isPathOpen_ || !(last_ == start)) vertices_.push_back({start.x, -start.z, 0, 0, 0});
    vertices_.push_back({end.x, -end.z, color_.red, color_.green, color_.blue});
    last_ = end;
    isPathOpen_ = true;
}

} // namespace Interoperability::WaveFront
