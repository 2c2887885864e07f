#pragma once

#include "Core/Types/Uuid.h"

#include <vector>

namespace Model::Base {

class DmxUniverse;
class UniversePatchProperty;

/// A device that listens to a DMX universe.
class UniversePatchable {
  public:
    using String = Core::Types::String;

    enum class ByteRole : int32_t { Single, High, Low };
    /// What a channel sets, as far as devices have it in common.
    enum class ChannelKind : int32_t {
        Other,
        Level,
        Strobe,
        White,
        Red,
        Green,
        Blue,
        ColorMix,
        ColorTemperature,
        Wheel,
        Iris,
        Zoom,
        Focus,
        Frost,
        Position,
        Speed
    };
    struct ChannelDetail {
        String name;
        ByteRole role = ByteRole::Single;
        int32_t partner = -1; ///< the index of a 16-bit pair's other half
        ChannelKind kind = ChannelKind::Other;
    };

    virtual Core::Types::Uuid GetPatchableIdentifier() const = 0;
    virtual UniversePatchProperty* GetPatchProperty() = 0;
    /// Before the user patches it there.
    virtual void PrepareForPatch(DmxUniverse& universe, uint16_t channel) {}
    virtual String GetManufacturer() const = 0;
    virtual String GetModel() const = 0;
    virtual Core::Types::Uuid GetPersonalityIdentifier() const = 0;
    virtual uint32_t GetChannelCount() const = 0;
    /// Whether its channels reach into this range of its universe.
    bool Overlaps(size_t first, size_t count);
    virtual std::vector<ChannelDetail> GetChannelNames() const = 0;

  protected:
    ~UniversePatchable() = default;

    /// For when the device is attached, detached (null) or patched elsewhere: both universes hear of it.
    void UpdatePatchedUniverse(DmxUniverse* universe, bool undoable, bool restoring);

  private:
    DmxUniverse* patchedUniverse_ = nullptr;
};

} // namespace Model::Base
