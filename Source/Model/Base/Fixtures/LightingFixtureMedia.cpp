/*
 * Signs the lamp up for media updates while it is attached and has a beam that shows pictures, and
 * hands those beams their current images. mediaManager_ is both the record of being signed up and
 * the manager concerned.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/RealTime/RealTimeManager.h"

// What projectors, screens and lasers show.

namespace Model::Base {

using Core::Types::Ref;
using Emission = LightBeam::Emission;

void LightingFixture::UpdateMediaActivation(bool isAttached) {
    using RealTime::RealTimeManager;
    const bool showsMedia = isAttached && std::ranges::any_of(Beams, [](const Ref<LightBeam>& beam) {
                                // Relies on the order of the enumeration: whatever comes after
                                // Light shows media.
                                return beam->EmissionKind > Emission::Light;
                            });
    if (showsMedia == (mediaManager_ != nullptr)) return;
    RealTimeManager* current = RealTimeManager::GetCurrent();
    if (showsMedia) {
        // Without a current manager this stays null, so the next call tries again.
        mediaManager_ = current;
        if (current) current->AddMediaFixture(this);
        return;
    }
    // At the end of the program the manager may have gone before.
    if (mediaManager_ == current) current->RemoveMediaFixture(this);
    mediaManager_ = nullptr;
}

void LightingFixture::UpdateMediaImages() {
    const ModelResources* testCards = DisplayTestCard ? ModelResources::GetCurrent() : nullptr;
    for (const Ref<LightBeam>& beam : Beams) {
        if (beam->EmissionKind == Emission::Laser) {
            Ref<Communication::Base::LaserImage> figure = broker_.GetLaserImage();
            // What the broker delivers goes before the test card. With neither, null is passed on,
            // which replaces the earlier figure.
            if (!figure && testCards) figure = testCards->laserTestCard;
            beam->SetPictures(nullptr, std::move(figure));
        } else if (beam->EmissionKind > Emission::Light) {
            Ref<Core::Imaging::Image> picture = broker_.GetImage();
            if (!picture && testCards) picture = testCards->videoTestCard;
            beam->SetPictures(std::move(picture), nullptr);
        }
    }
}

} // namespace Model::Base
