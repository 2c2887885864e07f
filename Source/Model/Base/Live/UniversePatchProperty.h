#pragma once

#include "Model/Base/Archive.h"

namespace Model::Base {

class DmxUniverse;

/// Where a device listens: a universe and the first of its channels, counted from 0.
class UniversePatchProperty final : public Core::IO::Streamable {
  public:
    using String = Core::Types::String;

    /// Without a project, identifiers that are read find no universe.
    UniversePatchProperty(DocumentNode* owner, uint32_t identifier, Project* project)
        : Universe(owner, identifier)
        , Channel(owner, identifier, 0)
        , project_(project) {}

    DocumentNodeReferenceProperty<DmxUniverse> Universe;
    DocumentProperty<uint16_t> Channel;

    void Set(DmxUniverse* universe, uint16_t channel, bool undoable);
    /// What the universe sends to the device, with 0 for channels beyond its end. False when there is no universe.
    bool CopyLevels(std::span<uint8_t> levels) const;
    /// As the user reads it: "Stage.17", or a number that counts through all universes.
    String GetPatchText() const;

    /// Takes both forms, and nothing at all for unpatched. Leaves the outputs alone when it fails.
    static bool ParsePatchAddress(const String& text, const Project& project, DmxUniverse*& universe,
                                  uint16_t& channel);
    /// By name, else by number.
    static bool FindUniverse(const String& text, const Project& project, DmxUniverse*& universe);

    bool WriteTo(Core::IO::StreamingContext* context, Core::IO::BlockTree* node) const override;
    bool ReadFrom(Core::IO::StreamingContext* context, const Core::IO::BlockTree* node) override;
    /// The form in which devices store their patch among their own fields.
    void DeviceFields(TreeArchive& archive);
    void StreamFields(StreamArchive& archive);
    /// What a device writes for a patch that it doesn't have.
    static void EmptyFields(StreamArchive& archive);

  private:
    DmxUniverse* Find(const Core::Types::Uuid& identifier) const;

    Project* project_;
};

} // namespace Model::Base
