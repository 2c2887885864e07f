/*
 * Switches fixtures to other modes and keeps what they show. Run drops changes without effect,
 * takes the controllers off their addresses, switches each with SetMode and then lets the
 * addresses return for the new channel counts. A LookStep before and one after these steps restore
 * the look on undo and redo.
 */
#include "Model/Operations/ChangeModeOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/FindRoom.h"

namespace Model::Operations {

using namespace Base;

namespace {

/// Undo changes the mode back before it gets here, and redo first changes it again. Both reset the fixture.
class LookStep final : public DocumentUndo::Step {
  public:
    LookStep(Fixture& fixture, bool isBefore)
        : life_(fixture.GetLife())
        , restore_(fixture.KeepLook())
        , isBefore_(isBefore) {}
    void Undo() override {
        if (isBefore_ && life_->GetNode()) restore_();
    }
    void Redo() override {
        if (!isBefore_ && life_->GetNode()) restore_();
    }

  private:
    // The step may outlive its fixture. GetNode is asked each time, and without a node the step
    // does nothing.
    Core::Types::Ref<NodeLife> life_;
    std::function<void()> restore_;
    const bool isBefore_;
};

void SetMode(FixtureController& controller, int32_t mode) {
    Fixture& fixture = controller.GetFixture();
    const float brightness = fixture.GetBrightness();
    std::vector<std::vector<uint8_t>> levels;
    // Levels are looked up for all controllers, since the change resets the whole fixture. This
    // must happen before the mode is set, while the old state can still be read.
    for (FixtureController* each : fixture.Controllers) {
        const FixtureControllerMode* next =
            each == &controller ? &controller.modes[size_t(mode)] : each->GetActiveMode();
        // A controller without a mode gets an empty entry, so that indices match in the loop
        // below.
        levels.push_back(next ? next->FindLevels(fixture.GetMechanical()) : std::vector<uint8_t>());
    }
    controller.ActiveMode.Set(mode);
    for (uint32_t i = 0; i < fixture.Controllers.GetCount(); ++i) {
        FixtureController& each = *fixture.Controllers[i];
        if (!each.Patch.Universe && each.GetActiveMode()) each.GetActiveMode()->ApplyLevels(fixture, levels[i]);
    }
    fixture.GetMechanical().Arrive();
    // Of many cells, one that is dark may speak for all.
    if (brightness > 0 && !fixture.IsLit()) fixture.SetBrightness(brightness);
}

} // namespace

void ChangeModeOperation::Run(std::vector<Change> changes) {
    std::erase_if(changes, [](const Change& change) {
        const auto& [controller, mode] = change;
        // The cast turns a negative mode into a huge number, so -1 is dropped like one past the
        // end.
        return mode == controller->ActiveMode || size_t(mode) >= controller->modes.size();
    });
    if (changes.empty()) return;
    // All changes have to belong to the same project, as only this one is locked.
    Project& project = *changes[0].controller->GetFixture().GetProject();
    const Document::WriteTransactionLock lock(&project);
    AddressKeeper addresses(project);
    auto keepLooks = [&](bool isBefore) {
        for (const Change& change : changes)
            project.GetUndo().AddStep(std::make_unique<LookStep>(change.controller->GetFixture(), isBefore));
    };
    // Added first, this step is undone last. Its counterpart at the end is redone last.
    keepLooks(true);
    // All leave with the channel counts of their old modes before any is switched, so none is in
    // the way of another when they return.
    for (const auto& [controller, mode] : changes) addresses.Leave(*controller, controller->GetChannelCount(), true);
    for (const auto& [controller, mode] : changes) SetMode(*controller, mode);
    addresses.Return();
    keepLooks(false);
}

} // namespace Model::Operations
