/*
 * Combines the mechanical state of a device with that of an accessory, and works out the colour
 * that its flags and blinder let through. Merge changes this state in place and has a rule for
 * each kind of value: covers multiply what they let through, offsets add up, and for others the
 * stronger one wins. Wheels, auxiliaries and cell colours stay as they were.
 */
#include "Model/RealTime/MechanicalState.h"

#include <algorithm>

namespace Model::RealTime {

namespace {

/// Of two covers one behind the other.
float Cover(float a, float b) {
    // What passes is multiplied: two halves leave a quarter, so 0.75 is covered.
    return 1 - (1 - a) * (1 - b);
}

} // namespace

void MechanicalState::Merge(const MechanicalState& other) {
    // Cells pair up by index, and surplus ones are left alone.
    for (size_t i = 0; i < std::min(cells.size(), other.cells.size()); ++i) {
        cells[i].closure = Cover(cells[i].closure, other.cells[i].closure);
        float &strobe = cells[i].strobe, otherStrobe = other.cells[i].strobe;
        // Behind a closed shutter an open one doesn't count.
        strobe = std::max(strobe, otherStrobe) > 0 ? std::max(strobe, otherStrobe) : std::min(strobe, otherStrobe);
    }
    blinder = Cover(blinder, other.blinder);
    frost = std::min(frost + other.frost, 1.0f);
    // Focus rests at 1 and zoom at 0, so minimum and maximum leave them unchanged by an accessory
    // at rest.
    focus = std::min(focus, other.focus);
    zoom = std::max(zoom, other.zoom);
    iris = std::max(iris, other.iris);
    filament += other.filament;
    for (int k = 0; k < 4; ++k) {
        blades[k].insertion = std::max(blades[k].insertion, other.blades[k].insertion);
        blades[k].angle += other.blades[k].angle;
    }
    bladesRotation += other.bladesRotation;
    segmentX += other.segmentX;
    segmentY += other.segmentY;
    // Scales are factors: an accessory that changes nothing has to bring 1, as 0 makes the product
    // 0.
    scaleX *= other.scaleX;
    scaleY *= other.scaleY;
    // Accessories rest at 0 here: a product would take them away from the lamp.
    keystoneX += other.keystoneX;
    keystoneY += other.keystoneY;
    shiftX += other.shiftX;
    shiftY += other.shiftY;
    for (int k = 0; k < 5; ++k) flags[k] = Cover(flags[k], other.flags[k]);
    for (size_t i = 0; i < std::min(axes.size(), other.axes.size()); ++i) {
        auto take = [](float& value, float from) {
            // 0 counts as not set, so an accessory can't bring an axis back to its centre.
            if (from != 0) value = from;
        };
        take(axes[i].pan, other.axes[i].pan);
        take(axes[i].tilt, other.axes[i].tilt);
        take(axes[i].pitch, other.axes[i].pitch);
        axes[i].continuous |= other.axes[i].continuous;
    }
}

Core::Types::AcesCgColor MechanicalState::FilterColor(bool filtered, const AcesCgColor (&transmissions)[5]) const {
    if (!filtered) return {1, 1, 1};
    if (iris == 1) return {};
    AcesCgColor color{1 - blinder, 1 - blinder, 1 - blinder};
    for (int k = 0; k < 5; ++k) {
        // Blends between no effect and the full transmission: 0.2 at an amount of 0.5 gives 0.6.
        // Flags and transmissions must be in the same order.
        const float amount = flags[k];
        color.red *= transmissions[k].red * amount + (1 - amount);
        color.green *= transmissions[k].green * amount + (1 - amount);
        color.blue *= transmissions[k].blue * amount + (1 - amount);
    }
    return color;
}

} // namespace Model::RealTime
