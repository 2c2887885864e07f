#pragma once

#include "Communication/Base/Universe.h"
#include "Model/Base/Stored.h"

#include <bitset>

namespace Model::Base {

class UniversePatchable;

/// A universe of the rig and the levels that its devices see: snapshot overrides win over blind levels, blind over
/// live. Any thread may deliver levels; the next frame's tick tells the patched devices, so nobody waits for them here.
class DmxUniverse final : public Stored<DmxUniverse, ProjectItem>, public Communication::Base::UniverseHandler {
  public:
    using String = Core::Types::String;
    using Levels = Communication::Base::Levels;
    using ChannelMask = std::bitset<Communication::Base::ChannelCount>;

    static constexpr uint32_t ClassCode = 0xB0000;
    static constexpr uint32_t NameProperty = 0xB0001, PatchBaseProperty = 0xB0002,
                              BlockAutoConnectionProperty = 0xB0004;
    static constexpr auto TreeName = u"DMXUniverse";

    // Changes that a universe announces by itself.
    static constexpr uint32_t PatchChanged = 0xBF001;        ///< a device came or went
    static constexpr uint32_t LocalLevelsChanged = 0xBF002;  ///< set within the program
    static constexpr uint32_t RemoteLevelsChanged = 0xBF003; ///< received
    static constexpr bool IsLevelChange(uint32_t change) {
        return change == LocalLevelsChanged || change == RemoteLevelsChanged;
    }

    enum class PatchStyles : uint32_t { Indexed, Contiguous };
    enum class BlindModes : uint32_t { Never, Automatic, Only };

    explicit DmxUniverse(Project* project)
        : Stored(project, ClassCode) {}
    ~DmxUniverse() override;

    DocumentProperty<String> Name{this, NameProperty, String::Empty()};
    /// The universe's number, from which contiguous addresses count; 0 for none.
    DocumentProperty<int32_t> PatchBase{this, PatchBaseProperty, 0};
    DocumentProperty<PatchStyles> PatchStyle{this, 0xB0003, PatchStyles::Indexed};
    /// Not connected to an outside universe by its number.
    DocumentProperty<bool> BlockAutoConnection{this, BlockAutoConnectionProperty, false};
    DocumentProperty<bool> ShowLevelsInDMX{this, 0xB0005, false};
    DocumentProperty<BlindModes> BlindLevelsMode{this, 0xB0006, BlindModes::Automatic};

    /// The universe's place in the project's list, kept by the project.
    int32_t listPosition = 0;

    /// What the devices see.
    Levels GetLevels() const;
    /// The same of some channels, all of which have to exist.
    void CopyLevels(size_t first, std::span<uint8_t> levels) const;
    /// The devices that listen to any of the channels.
    std::vector<UniversePatchable*> FindDevices(size_t first, size_t count) const;
    /// Changes the live levels of the chosen channels as the user wants it: a still look that plays gives way, and the
    /// project has to be saved.
    void SetLevels(const Levels& levels, const ChannelMask& channels);
    void SetLevel(uint16_t channel, uint8_t level);
    /// As a part of another edit. Channels beyond the end are left out.
    void SetLevelsWithUndo(size_t first, std::span<const uint8_t> levels);
    /// For a device that is about to be patched there and goes on as it is, unless somebody sends or others listen.
    void PrepareLevels(size_t first, std::span<const uint8_t> levels);
    /// Gives the chosen channels these live levels, and back what they had.
    void ExchangeLevels(Levels& levels, const ChannelMask& channels);
    /// Levels of a snapshot, in force until they are replaced.
    void SetOverrides(const Levels& levels, const ChannelMask& channels);
    bool IsOverridden(uint16_t channel) const;
    /// Makes them live levels, with undo.
    void TakeOverOverrides();

    /// Raises RemoteLevelsChanged when levels arrived since the last call. Inside a write transaction.
    void AnnounceReceivedLevels();

    /// Connects by hand, or with nil disconnects. The name finds the outside universe again in another session.
    void SetExternalUniverse(const Uuid& identifier, const String& name);
    Uuid GetExternalUniverse() const;
    /// Of the connected universe; for one that is looked for, a text that says so; else null.
    String GetExternalUniverseName() const;
    /// The name given to SetExternalUniverse; null when none was chosen.
    String GetChosenExternalUniverse() const;
    // Part of the project's upkeep when outside universes come and go.
    void ConnectByName();
    void ConnectByNumber();

    static String GetPatchBaseText(int32_t patchBase, PatchStyles style);

    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void UniverseRemoved(Communication::Base::Universe& universe) override;
    void LevelsReceived(Communication::Base::Universe& universe, const Levels& live, const Levels& blind,
                        uint32_t blindTime, Communication::Base::LevelFlags flags) override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
    void FinishReading() { ComputeOutput(); }

    class ListSortComparer;

  private:
    // A console that falls silent must not leave its preview on stage.
    static constexpr uint32_t BlindTimeout = 1500; // ms

    bool IsBlindActive() const;
    Levels GetLiveLevels() const;
    void ComputeOutput();
    void LocalLevelsSet();
    void ChangeWithUndo(Levels levels, const ChannelMask& channels);
    void Disconnect();
    bool Connect(const Uuid& identifier);

    // Held while connecting, before the communication layer's locks. Levels arrive with those held, so what they need
    // has a lock of its own that calls nobody.
    mutable Core::CriticalSection connectionLock_;
    String externalName_;

    mutable Core::CriticalSection lock_;
    Uuid externalUniverse_;
    Levels live_{};
    Levels blind_{};
    uint32_t blindTime_ = 0;
    bool blindReceived_ = false;
    BlindModes blindMode_ = BlindModes::Automatic;
    Levels overrides_{};
    ChannelMask overrideMask_;
    Levels output_{};
    bool blindActive_ = false;
    std::atomic<bool> received_ = false;
};

/// By name, "Universe 2" before "Universe 10".
class DmxUniverse::ListSortComparer final : public Core::Types::Collections::ListObjectComparer,
                                            public Core::Comparer<DmxUniverse> {
  public:
    int32_t Compare(const Core::Destructable* a, const Core::Destructable* b) const override {
        return Compare(static_cast<const DmxUniverse*>(a), static_cast<const DmxUniverse*>(b));
    }
    int Compare(const DmxUniverse* a, const DmxUniverse* b) const override {
        return a->Name.Get().CompareNatural(b->Name);
    }
};

} // namespace Model::Base
