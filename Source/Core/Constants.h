#pragma once

#include "Core/Types/Composite.h"
#include "Core/Types/Uuid.h"

/// Fixed values that stored data, images' names or several parts of the program depend on.
namespace Core::Constants {

// Shown on the About page.
inline constexpr char16_t ProductName[] = u"Lumivex 2022 Vistaplex";
inline constexpr char16_t VersionText[] = u"2022.0.18";
/// The first part of every settings key.
inline constexpr char16_t MakerName[] = u"Lumivex";

// Name spaces of the identifiers that are made from what an image shows.
inline constexpr Types::Uuid BeamProfileImages = Types::Uuid::Literal("E508B0A9-18B4-4320-9BCF-D9E1725A0476");
inline constexpr Types::Uuid PhotometricImages = Types::Uuid::Literal("EC74A3CE-DBA0-4FBE-9D3C-904C85601432");
inline constexpr Types::Uuid PanelMaskImages = Types::Uuid::Literal("671AC8E5-0EE6-49E2-B153-F6631FD01A4F");
inline constexpr Types::Uuid DataImages = Types::Uuid::Literal("07c94369-22b2-449f-aa4f-97ad56aed71b");

/// What a snapshot's levels are applied as, by its mode; modes without an entry take the first.
inline constexpr Types::Uuid SnapshotModes[] = {
    Types::Uuid::Literal("D32CA1A7-F336-4235-8A09-F15B5815DDCF"),
    Types::Uuid::Literal("402EAC60-BF26-4F5E-AEAD-B827D49FB127"),
    Types::Uuid::Literal("44B5ABE7-9F3C-4B31-A5FF-38DE2227EC8D"),
    Types::Uuid::Literal("013DA5F9-DF58-44CC-AE06-8845236B3480"),
    Types::Uuid::Literal("7D20C913-FBF8-4874-AE54-2D05EFA19926"),
    Types::Uuid::Literal("8B80054E-01FB-416F-A575-BA1458C6CDE8"),
};

/// Entries of the universes' choice that are no universe. They differ from run to run.
inline const Types::Uuid AutomaticExternalUniverse = Types::Uuid::Create();
inline const Types::Uuid NoExternalUniverse = Types::Uuid::Create();

/// Linear ACEScg of a dimmed lamp, towards which colour mixing blends.
inline constexpr Types::Composite::Vector3f DimmedLampColour{1.9316729307174683f, 0.6959884166717529f,
                                                             0.09294384717941284f};

} // namespace Core::Constants
