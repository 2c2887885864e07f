#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace Model::Base {
class DmxUniverse;
class FixtureController;
class Project;
class UniversePatchable;
} // namespace Model::Base

namespace Model::Operations {

struct PatchAddress {
    Base::DmxUniverse* universe = nullptr;
    uint16_t channel = 0;

    friend auto operator<=>(const PatchAddress&, const PatchAddress&) = default;
};

/// For a device that is not patched at the moment, but was. The same address if nobody else listens there, otherwise
/// the next free one from where the user would patch next, in a new universe when all are full.
PatchAddress FindRoom(Base::Project& project, PatchAddress wanted, uint32_t channelCount);

/// Lets controllers of fixtures leave their addresses, and come back once they have got other channels. Who finds no
/// room there gets the next free address behind it.
class AddressKeeper final {
  public:
    explicit AddressKeeper(Base::Project& project);

    /// The count is that of its channels there.
    void Leave(Base::FixtureController& controller, uint32_t channelCount, bool undoable);
    /// For one that is new to its fixture: it gets an address when the one before it has one, behind that if it can.
    void Follow(Base::FixtureController& controller, const Base::FixtureController& before) {
        followers_.emplace_back(&controller, &before);
    }
    void Return();

  private:
    struct Away {
        Base::FixtureController* controller;
        PatchAddress address;
        uint32_t channelCount;
    };

    Base::Project& project_;
    std::vector<Away> away_;
    std::vector<std::pair<Base::FixtureController*, const Base::FixtureController*>> followers_;
};

} // namespace Model::Operations
