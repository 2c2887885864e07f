/*
 * Learns from Linux's sysfs which card a device file belongs to, and compares that with the
 * variables that choose a card.
 */
#include "UI/Gx/Gpu/Card.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string_view>

namespace UI::Gx::Gpu {

Card Card::Find(const char* file, bool isFromNvidia) {
    Card card;
    card.isFromNvidia = isFromNvidia;
    if (!file) return card;
    std::error_code error;
    // For /dev/dri/card1 this is /sys/class/drm/card1/device, a link whose target ends in the PCI
    // address.
    const auto device = std::filesystem::path("/sys/class/drm") / std::filesystem::path(file).filename() / "device";
    // An error leaves the address empty instead of throwing.
    card.address = std::filesystem::read_symlink(device, error).filename();
    // Without the file, get returns end of file, which isn't '1', so the card doesn't count as the
    // usual one.
    card.isUsual = std::ifstream(device / "boot_vga").get() == '1';
    return card;
}

bool Card::IsWanted(const char* driPrime, const char* nvidiaOffload) const {
    if (nvidiaOffload && std::string_view(nvidiaOffload) == "1" && isFromNvidia) return true;
    if (!driPrime) return false;
    if (std::string_view(driPrime) == "1") return !isUsual;
    std::string tag = "pci-" + address;
    std::ranges::replace_if(
        tag, [](char c) { return c == ':' || c == '.'; }, '_');
    // An unknown address would leave the bare tag "pci-", which must match nothing.
    return !address.empty() && tag == driPrime;
}

} // namespace UI::Gx::Gpu
