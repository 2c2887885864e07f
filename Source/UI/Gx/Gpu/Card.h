#pragma once

#include <string>

namespace UI::Gx::Gpu {

/// What users tell the graphics cards of a machine apart by.
struct Card {
    std::string address;       ///< on the PCI bus, as in "0000:01:00.0"; empty when unknown
    bool isUsual = false;      ///< has shown the machine's start, so the desktop counts it as the usual one
    bool isFromNvidia = false; ///< runs with the maker's own driver

    /// By its file in /dev/dri, which may be null.
    static Card Find(const char* file, bool isFromNvidia);

    /// Whether the program was started for this card. Desktops do so with these variables, and so can users; null when
    /// one isn't set.
    /// DRI_PRIME is "1" for any but the usual card, or names one: "pci-0000_01_00_0".
    /// __NV_PRIME_RENDER_OFFLOAD is "1" for a card with NVIDIA's driver.
    bool IsWanted(const char* driPrime, const char* nvidiaOffload) const;
};

} // namespace UI::Gx::Gpu
