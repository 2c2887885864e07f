#pragma once

#include "Model/Base/Fixtures/FixtureControllerMode.h"
#include "Model/Base/Live/UniversePatchProperty.h"

namespace Model::Base {

/// One DMX connection of a fixture: the modes that its definition offers, the one in use, and where it listens.
class FixtureController final : public ProjectItem, public UniversePatchable {
  public:
    using String = Core::Types::String;
    using Command = FixtureControllerCommand;

    static constexpr uint32_t ClassCode = 0x340000;
    static constexpr uint32_t PatchProperty = 0x340001, ActiveModeProperty = 0x340002;
    static constexpr auto TreeName = u"FixtureDMXController";

    explicit FixtureController(Fixture& fixture);

    UniversePatchProperty Patch{this, PatchProperty, GetProject()};
    /// -1 for none, which is so only while there are no modes.
    DocumentProperty<int32_t> ActiveMode{this, ActiveModeProperty, -1};

    String name = String::Empty(); ///< tells the controllers of one fixture apart
    std::vector<FixtureControllerMode> modes;

    Fixture& GetFixture() const { return fixture_; }
    /// Null when none is in use.
    const FixtureControllerMode* GetActiveMode() const;
    FixtureControllerMode* GetActiveMode();
    /// Patched, with a mode in use.
    bool IsLive() const { return Patch.Universe && GetActiveMode(); }

    /// Lets the universe's levels drive the fixture, as far as they changed.
    void ApplyUniverseLevels();
    /// The same with all of them.
    void ResetParameters();
    bool SupportsCommand(const Command& wanted) const;
    /// See FixtureControllerMode. False when there is no universe or no mode.
    bool WriteCommandValue(const Command& wanted, float value, DmxUniverseFeedbackBuffer* feedback) const;
    /// False when no mode has this identifier.
    bool ActivateModeByIdentifier(const Uuid& identifier, bool undoable);

    /// Without the patch.
    std::unique_ptr<FixtureController> Clone(Fixture& fixture) const;
    /// The mode, where both fixtures are of one type, and the patch when asked for.
    void CopyStateFrom(const FixtureController& source, bool sameType, bool copyPatch);

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;

    Uuid GetPatchableIdentifier() const override;
    UniversePatchProperty* GetPatchProperty() override { return &Patch; }
    /// Lets the universe send what the fixture does already. Who listens or sends to the address goes first, but light
    /// goes before levels that are all 0.
    void PrepareForPatch(DmxUniverse& universe, uint16_t channel) override;
    String GetManufacturer() const override;
    String GetModel() const override;
    Uuid GetPersonalityIdentifier() const override;
    uint32_t GetChannelCount() const override;
    std::vector<ChannelDetail> GetChannelNames() const override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    int32_t FindModeLike(const FixtureControllerMode& mode) const;
    void CopyPatchFrom(const FixtureController& source);

    Fixture& fixture_;
};

} // namespace Model::Base
