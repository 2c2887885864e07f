/*
 * Works out once, in the constructor, what follows from a beam's apertures, and keeps its changing
 * state behind a lock. Writers go through ChangeState or SetPictures, which raise the revision; a
 * reader hands its last revision to GetNewState and gets a copy only if the two differ. IsLit and
 * GetUniformColour read just their arguments and the constant apertures, so they take no lock, and
 * ChangeState can call IsLit while it holds it.
 */
#include "Model/Base/Fixtures/LightBeam.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::CriticalSectionGuard;
using Core::Types::Pi;
using Core::Types::Ref;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

ApertureFamily GetApertureFamily(uint32_t apertureType) {
    using enum ApertureFamily;
    // The position is the type number, from 0 to 12, so entries must keep their places. Of the
    // higher numbers only Line has a shape.
    constexpr ApertureFamily Families[] = {Circle, Rectangle, Circle, Circle, Circle, Rectangle, Rectangle,
                                           Circle, Rectangle, Ring,   Ring,   Circle, Rectangle};
    if (apertureType < std::size(Families)) return Families[apertureType];
    return apertureType == ApertureTypes::Line ? Line : None;
}

Vector2f LightBeam::ApertureConfiguration::GetExtent(uint32_t apertureType) const {
    Vector2f half;
    switch (GetApertureFamily(apertureType)) {
    case ApertureFamily::None:
        return {};
    case ApertureFamily::Circle:
        half = {DimA / 2, DimA / 2};
        break;
    case ApertureFamily::Rectangle:
        half = {DimA / 2, DimB / 2};
        break;
    case ApertureFamily::Ring:
        half = {DimB / 2, DimB / 2};
        break;
    case ApertureFamily::Line:
        half = {DimA / 2, 0.5f};
        break;
    }
    // Measured from the axis to the farther side and doubled: a circle of diameter 2 centred at x
    // = 3 gives a width of 8, not 2.
    return {2 * (std::abs(Center.x) + half.x), 2 * (std::abs(Center.y) + half.y)};
}

float LightBeam::ApertureConfiguration::GetArea(uint32_t apertureType) const {
    switch (GetApertureFamily(apertureType)) {
    case ApertureFamily::None:
        return 0;
    case ApertureFamily::Circle:
        return Pi * (DimA / 2) * (DimA / 2);
    case ApertureFamily::Rectangle:
        return DimA * DimB;
    case ApertureFamily::Ring:
        // The share of a full turn times the area between both circles: diameters 2 and 4 from 0
        // to 90 degrees give a quarter of 3 Pi, about 2.36. A sweep beyond 360 degrees counts as
        // one turn.
        return std::min(DimD - DimC, 360.0f) / 360 * Pi * ((DimB / 2) * (DimB / 2) - (DimA / 2) * (DimA / 2));
    case ApertureFamily::Line:
        return DimA;
    }
    return 0;
}

LightBeam::LightBeam(Description description)
    : ApertureType(description.apertureType)
    , Configurations(std::move(description.configurations))
    , HostAxisIndex(description.hostAxisIndex)
    , HostAxisRange(description.hostAxisRange)
    , SurfaceSize(description.surfaceSize)
    , EmissionKind(description.emission)
    , PictureAspect(description.pictureAspect) {
    state_.ThrowsLight = description.throwsLight;
    Vector2f largest;
    // Goes over the member, since the description's own list has been moved from.
    for (const ApertureConfiguration& aperture : Configurations) {
        TotalArea += aperture.GetArea(ApertureType);
        Vector2f extent = aperture.GetExtent(ApertureType);
        // Width and height may come from different apertures.
        largest = {std::max(largest.x, extent.x), std::max(largest.y, extent.y)};
        MultiCell = MultiCell || aperture.Cell != Configurations.front().Cell;
    }
    MaxExtent = std::max(largest.x, largest.y);
    // A width of 1.1 to a height of 1 still passes, 1.2 doesn't. The test for 0 keeps a beam
    // without extent from dividing by it.
    Symmetric = largest.y != 0 && std::abs(1 - largest.x / largest.y) < 0.15f;
    float radius = MaxExtent * 0.5f * 1.015f; // neighbours touch, and rounding must not part them
    // The extent looks at x and y apart, so corners need this test: a circle of diameter 2 at (3,
    // 0) reaches 4 within a radius of 4.06, but one at (3, 3) reaches 5.24 and fails.
    Concentric = GetApertureFamily(ApertureType) == ApertureFamily::Circle &&
                 std::ranges::all_of(Configurations, [&](const ApertureConfiguration& aperture) {
                     return aperture.DimA / 2 + std::hypot(aperture.Center.x, aperture.Center.y) <= radius;
                 });
}

void LightBeam::SetRealTimeParameters(const LightBeamRealTimeParameters& parameters) {
    ChangeState([&](State& state) { state.Parameters = parameters; });
}

LightBeamRealTimeParameters LightBeam::GetRealTimeParameters() const {
    CriticalSectionGuard guard(lock_);
    return state_.Parameters;
}

void LightBeam::SetPictures(Ref<Core::Imaging::Image> video, Ref<Communication::Base::LaserImage> laser) {
    // A picture can get new content while the object stays the same, so its counter is compared
    // along with the pointer. Null counts as 0.
    uint32_t videoCount = video ? video->GetRevision() : 0, laserCount = laser ? laser->GetFrameCounter() : 0;
    CriticalSectionGuard guard(lock_);
    if (state_.VideoPicture == video && state_.VideoPictureCount == videoCount && state_.LaserPicture == laser &&
        state_.LaserPictureCount == laserCount) {
        // Leaves the revision alone, which spares readers a copy of an unchanged state.
        return;
    }
    state_.VideoPicture = std::move(video);
    state_.VideoPictureCount = videoCount;
    state_.LaserPicture = std::move(laser);
    state_.LaserPictureCount = laserCount;
    ++revision_;
    ++LightPictureChanges;
}

bool LightBeam::GetNewState(State& state, uint32_t& revision) const {
    CriticalSectionGuard guard(lock_);
    if (revision == revision_) return false;
    // Number and state are taken under one lock and so belong together.
    revision = revision_;
    state = state_;
    return true;
}

bool LightBeam::IsLit(const LightBeamRealTimeParameters& parameters) const {
    return std::ranges::any_of(Configurations, [&](const ApertureConfiguration& aperture) {
        return parameters.GetCellColor(aperture.Cell) != Vector3f();
    });
}

bool LightBeam::GetUniformColour(const LightBeamRealTimeParameters& parameters, Vector3f* colour) const {
    // Without apertures the colour is black and counts as uniform. If the colours differ, the
    // caller's variable stays as it was.
    Vector3f first = Configurations.empty() ? Vector3f() : parameters.GetCellColor(Configurations.front().Cell);
    bool isUniform = std::ranges::all_of(Configurations, [&](const ApertureConfiguration& aperture) {
        return parameters.GetCellColor(aperture.Cell) == first;
    });
    if (isUniform && colour) *colour = first;
    return isUniform;
}

} // namespace Model::Base
