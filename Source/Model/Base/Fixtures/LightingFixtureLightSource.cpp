/*
 * Copies, loads and saves a light source and answers questions about its lenses and colours.
 * StreamFields and TreeFields each serve both directions: the same calls read or write, and steps
 * that belong to one direction ask IsReading. The stream depends on the order and version of its
 * fields, the tree on names. Names and the choice of lens depend on the finished list of optics,
 * so FinishReading has to run after that list is filled, as Clone does at its end.
 */
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/LightBeam.h"

namespace Model::Base {

using namespace Core;
namespace ColourScience = Core::Types::ColourScience;

namespace {

// In kelvins. It gives the default white and is also the starting value in GetWhiteTemperature.
constexpr float DefaultTemperature = 6500;

// The steepest fall-off. Versions that don't know it show the plainest one.
constexpr uint32_t LateApertureType = ApertureTypes::Beam;

} // namespace

Core::Types::XyyColor LightingFixtureLightSource::GetDefaultWhite() {
    return ColourScience::TemperatureToChromaticity(DefaultTemperature);
}

std::unique_ptr<LightingFixtureLightSource> LightingFixtureLightSource::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixtureLightSource>(target);
    // Assigns each listed member through its pointer. A new field has to be added to the list
    // below, or copies will silently keep its default.
    auto take = [&](auto... members) { ((copy.get()->*members = this->*members), ...); };
    using S = LightingFixtureLightSource;
    take(&S::ApertureType, &S::Kind, &S::HostPartIndex, &S::Location, &S::CustomLocationCenter,
         &S::CustomLocationDirection, &S::CustomLocationNormal, &S::VideoResolutionWidth, &S::VideoResolutionHeight,
         &S::CellMode, &S::WhiteColor, &S::RedColor, &S::GreenColor, &S::BlueColor, &S::AuxiliaryColors,
         &S::RgbModeModel, &S::LampTechnology, &S::Apertures);
    // An array can't be assigned as a whole, so it can't go through take.
    std::ranges::copy(EmitterValues, copy->EmitterValues);
    // Each lens is cloned for the target project, so the copy shares no lens object with this
    // source.
    for (const LightingFixtureOptics* optics : Optics) copy->Optics.Add(optics->Clone(target));
    copy->ActiveOptics.Load(ActiveOptics);
    copy->FinishReading();
    return copy;
}

bool LightingFixtureLightSource::HasApertureForCell(uint32_t cell) const {
    return std::ranges::find(Apertures, cell, &Aperture::Cell) != Apertures.end();
}

// The index may be -1 or, after reading, point past the list; both give null, so callers have to
// check.
LightingFixtureOptics* LightingFixtureLightSource::GetActiveOptics() const {
    const int32_t index = ActiveOptics;
    return index >= 0 && uint32_t(index) < Optics.GetCount() ? Optics[size_t(index)] : nullptr;
}

void LightingFixtureLightSource::UpdateOpticsDistinctNames() {
    for (LightingFixtureOptics* optics : Optics) {
        // The count includes the lens itself, so 1 means that no other has its name. Lenses called
        // A, A and B get false, false and true. A single lens gets false too, which makes its
        // display text show the field as well as the name.
        optics->DistinctName = Optics.GetCount() > 1 && Optics.CountIf([&](const LightingFixtureOptics* other) {
            return other->Name == optics->Name;
        }) == 1;
    }
}

void LightingFixtureLightSource::FinishReading() {
    UpdateOpticsDistinctNames();
    // -1 means that nothing was chosen, and the first lens is taken. An index that is merely out
    // of range stays as it is and is caught by GetActiveOptics.
    if (ActiveOptics == -1 && !Optics.IsEmpty()) ActiveOptics.Load(0);
}

float LightingFixtureLightSource::GetWhiteTemperature() const {
    float kelvins = DefaultTemperature;
    // The result of the call is not looked at: if it leaves kelvins alone, the default of 6500 is
    // returned.
    ColourScience::GetColourTemperature(ColourScience::XyyToXyz(WhiteColor), kelvins);
    return kelvins;
}

void LightingFixtureLightSource::SetWhiteTemperature(float kelvins) {
    WhiteColor = ColourScience::TemperatureToChromaticity(kelvins);
}

void LightingFixtureLightSource::StreamFields(StreamArchive& archive) {
    // Works on a local copy, so that writing for an older version puts 0 in the stream but leaves
    // this source unchanged. Only reading assigns it back.
    uint32_t type = !archive.Since(230000024) && ApertureType == LateApertureType ? 0 : ApertureType;
    archive(type);
    if (archive.IsReading()) ApertureType = type;
    archive(Kind);
    archive(HostPartIndex);
    archive(Location);
    archive(CustomLocationCenter);
    archive(CustomLocationDirection);
    archive(CustomLocationNormal);
    archive.Since(230000015, VideoResolutionWidth);
    archive.Since(230000015, VideoResolutionHeight);
    archive.Since(2022000018, CellMode);
    if (archive.Since(FirstWithColors)) {
        archive(WhiteColor);
        archive(RedColor);
        archive(GreenColor);
        archive(BlueColor);
        archive(AuxiliaryColors);
    } else {
        // Older streams hold white as a temperature only. Writing one drops the other colours, and
        // reading one leaves them as they were.
        float temperature = GetWhiteTemperature();
        archive(temperature);
        if (archive.IsReading()) SetWhiteTemperature(temperature);
    }
    archive.Since(230000010, RgbModeModel);
    if (archive.Since(2022000004)) archive.Bytes(EmitterValues, sizeof EmitterValues);
    archive(LampTechnology);

    uint32_t count = uint32_t(Apertures.size());
    archive(count);
    // Grows by one element per round and stops at the first failure, so a damaged count can't
    // demand a huge allocation up front. Reading expects an empty list, since elements are
    // addressed from 0.
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        if (archive.IsReading()) Apertures.emplace_back();
        // Stored as raw memory, so the order and size of the members of Aperture are part of the
        // format.
        archive.Bytes(&Apertures[i], sizeof Apertures[i]);
    }
    archive.Items(Optics);
    archive(ActiveOptics);
}

std::unique_ptr<LightingFixtureLightSource>
LightingFixtureLightSource::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node,
                                     Project* project, int32_t hostPartIndex, const Colors& auxiliaryColors) {
    auto source = ReadTree(context, node, project);
    if (!source) return nullptr;
    // Asks whether the key is there, not what its value is: a stored 0 is kept, and only a missing
    // key takes the value handed in.
    if (!node.FindChild(u"HostPartIndex"_s)) source->HostPartIndex = hostPartIndex;
    if (!node.FindChild(u"AuxiliaryColors"_s)) source->AuxiliaryColors = auxiliaryColors;
    return source;
}

void LightingFixtureLightSource::TreeFields(TreeArchive& archive) {
    uint32_t type = ApertureType == LateApertureType ? 0 : ApertureType;
    archive(u"ApertureType"_s, type);
    if (archive.IsReading()) ApertureType = type;
    archive(u"Kind"_s, Kind);
    archive(u"HostPartIndex"_s, HostPartIndex);
    archive(u"Location"_s, Location);
    archive(u"CustomLocationCenter"_s, CustomLocationCenter);
    archive(u"CustomLocationDirection"_s, CustomLocationDirection);
    archive(u"CustomLocationNormal"_s, CustomLocationNormal);
    float temperature = GetWhiteTemperature();
    // Only a key that was found may replace the white, otherwise the default would be recomputed
    // from its own rounded temperature.
    if (archive(u"ColorTemperature"_s, temperature) && archive.IsReading()) SetWhiteTemperature(temperature);
    // These keys are read but not written. WhiteColor comes after ColorTemperature, so it wins
    // where a node has both.
    if (archive.IsReading()) {
        archive(u"VideoResolutionWidth"_s, VideoResolutionWidth);
        archive(u"VideoResolutionHeight"_s, VideoResolutionHeight);
        archive(u"WhiteColor"_s, WhiteColor);
        archive(u"RedColor"_s, RedColor);
        archive(u"GreenColor"_s, GreenColor);
        archive(u"BlueColor"_s, BlueColor);
        archive(u"AuxiliaryColors"_s, AuxiliaryColors);
        archive(u"RgbModeModel"_s, RgbModeModel);
    }
    archive(u"LampTechnology"_s, LampTechnology);
    if (archive.IsReading()) {
        for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
            auto optics = LightingFixtureOptics::ReadTree(archive.GetReadingContext(), *node, GetProject());
            // The loop offers all child nodes, also those of other kinds such as apertures; what
            // yields no optics is passed over.
            if (optics) Optics.Add(std::move(optics));
        }
    } else {
        for (const LightingFixtureOptics* optics : Optics) {
            optics->WriteTree(archive.GetWritingContext(), archive.GetWritableNode());
        }
    }
    archive(u"ActiveOptics"_s, ActiveOptics);
    archive.Children(u"Aperture"_s, uint32_t(Apertures.size()), [&](TreeArchive& child, uint32_t index) {
        // The element has to exist before the reference below is taken.
        if (child.IsReading()) Apertures.emplace_back();
        Aperture& aperture = Apertures[index];
        child(u"Cell"_s, aperture.Cell);
        child(u"Center"_s, aperture.Center);
        child(u"DimA"_s, aperture.DimA);
        child(u"DimB"_s, aperture.DimB);
        child(u"DimC"_s, aperture.DimC);
        child(u"DimD"_s, aperture.DimD);
    });
}

} // namespace Model::Base
