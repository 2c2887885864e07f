/*
 * Stores camera positions and their catalogues, puts a camera back to a stored position and finds
 * one by its two numbers.
 */
#include "Model/Base/Views/CameraPosition.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"

namespace Model::Base {

// Records older than the catalogues hold only the placement; name, number and field of view then
// keep their defaults.
void CameraPosition::StreamFields(StreamArchive& archive) {
    constexpr uint32_t FirstWithCatalogs = 2022000017;
    archive.Item(*this);
    archive.Since(FirstWithCatalogs, Name);
    archive.Since(FirstWithCatalogs, Number);
    archive(Transformation);
    // Held to the limits of the camera, which takes this distance over in Recall.
    archive.Finite(FocalDistance, Camera::MinimumFocalDistance, Camera::MaximumFocalDistance,
                   Camera::DefaultFocalDistance);
    archive.Since(FirstWithCatalogs, VerticalFieldOfView);
}

void CameraPosition::Recall(Camera& camera) const {
    camera.SetViewPlacement({Transformation, FocalDistance});
    if (VerticalFieldOfView > 0) camera.VerticalFieldOfView.Set(VerticalFieldOfView, false);
}

const CameraPosition* CameraPositionCatalog::FindPosition(const Project& project, int32_t catalog, int32_t position) {
    // The first match wins when numbers repeat; an unknown catalogue or position ends in null.
    auto find = [](const auto& list, int32_t number) {
        auto at = std::ranges::find_if(list, [=](auto* item) { return item->Number == number; });
        return at == list.end() ? nullptr : *at;
    };
    const CameraPositionCatalog* found = find(project.CameraPositionCatalogs, catalog);
    return found ? find(found->Positions, position) : nullptr;
}

void CameraPositionCatalog::StreamFields(StreamArchive& archive) {
    archive.Item(*this);
    archive(Name);
    archive(Number);
    archive.Items(Positions);
}

} // namespace Model::Base
