/*
 * Reads a rectangle of version 1 or 2: a flag, the four sides if it is set, then a state byte.
 */
#include "Core/IO/StreamReader.h"

namespace Core::Types::Composite {

Rect Rect::Read(IO::StreamReader& reader, IO::StreamingContext& context, uint8_t& state) {
    state = 0;
    uint8_t version = reader.ReadValue<uint8_t>();
    if (version == 1 || version == 2) {
        Rect result;
        if (reader.ReadValue<bool>()) {
            for (int32_t* side : {&result.left, &result.top, &result.right, &result.bottom}) {
                *side = reader.ReadValue<int32_t>();
            }
            result.valid = true;
        }
        state = reader.ReadValue<uint8_t>();
        if (!reader.HasError()) return result;
    }
    // Unknown versions and read errors both arrive here, so half-read sides are dropped for a
    // default Rect.
    context.SetFailed();
    state = 0;
    return Rect();
}

} // namespace Core::Types::Composite
