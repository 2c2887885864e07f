#pragma once

#include "Model/Base/Live/UniversePatchable.h"

#include <functional>
#include <optional>

namespace Model::Base {
class Fixture;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Gives devices addresses one behind the other, as the project's PatchFixtureOverlap and PatchChannelGap say, from
/// its PatchStartAddress on. All of it is one step for undo.
class PatchOperation {
  public:
    using DmxUniverse = Base::DmxUniverse;
    using UniversePatchable = Base::UniversePatchable;

    /// Asks the user meanwhile.
    class PromptHandler {
      public:
        /// Offers the project's settings to be changed. False gives up.
        virtual bool ConfirmPatch(const PatchOperation& operation) = 0;
        enum class Overflow { Continue, ContinueUntilComplete, Stop, Abort };
        /// The universe is full; the next one is null when there is none.
        virtual Overflow ResolveOverflow(const PatchOperation& operation, const DmxUniverse& current,
                                         const DmxUniverse* next) = 0;

      protected:
        ~PromptHandler() = default;
    };

    PatchOperation(Base::Project& project, std::vector<UniversePatchable*> devices)
        : project_(project)
        , devices_(std::move(devices)) {}

    /// Those of which the question is true: what a fixture does without an address would be lost, since only universes
    /// are stored. While the project is read.
    static std::vector<Base::Fixture*> FindFixtures(Base::Project& project, bool (Base::Fixture::*question)() const);

    Base::Project& GetProject() const { return project_; }
    uint32_t GetChannelsRequired() const;

    /// Moves the project's start address on to the first place from which no device lands on another one. Where there
    /// is none it adds universes, which is an edit, and returns true.
    bool ProposeStart();
    /// With a universe the devices go there, and a single one without a question. False when the user didn't confirm.
    bool Run(PromptHandler& prompt, DmxUniverse* universe = nullptr, uint16_t channel = 0);

  private:
    /// Devices with the same address.
    struct Block {
        std::vector<UniversePatchable*> devices;
        uint32_t channelCount = 0; ///< of the largest
    };
    std::vector<Block> GetBlocks() const;
    /// From the start of one block to that of the next.
    uint32_t GetStep(const Block& block) const;
    /// Whether another device has any of so many channels from the first on.
    using IsTaken = std::function<bool(const DmxUniverse* universe, uint32_t first, uint32_t count)>;
    /// The first channel from this one on at which to begin so that all blocks find room.
    std::optional<uint16_t> FindFreeStart(const std::vector<Block>& blocks, const IsTaken& isTaken,
                                          const DmxUniverse& universe, uint32_t first) const;
    /// False when the user wants all of it undone.
    bool PatchBlocks(PromptHandler& prompt);
    /// The universe whose number follows; null when several have it.
    DmxUniverse* FindNext(const DmxUniverse& universe) const;

    Base::Project& project_;
    std::vector<UniversePatchable*> devices_;
};

} // namespace Model::Operations
