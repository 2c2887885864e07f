/*
 * Gathers changes of light into one undo step that grows as long as nothing else alters the
 * document's undo state. Begin keeps how the fixtures look before a change; End writes the levels
 * and keeps those they replace. Both add to the same Step, which the undo record shares. Begin has
 * to come before End, which uses the step without a test.
 */
#include "Model/Operations/LightGesture.h"

#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Platform/Clock.h"

#include <unordered_set>

namespace Model::Operations {

using namespace Base;
using Core::Types::Ref;

/// What undo exchanges with how things are. It grows as long as the gesture goes on.
struct LightGesture::Step {
    struct Look {
        // Not a plain pointer, as the fixture may be gone by the time of an undo: GetNode is then
        // tested for null.
        Ref<NodeLife> fixture;
        std::function<void()> restore;
    };
    struct Levels {
        Ref<NodeLife> universe;
        DmxUniverse::Levels levels;
        DmxUniverse::ChannelMask channels;
    };
    Project& project;
    std::vector<Look> looks = {};
    std::unordered_set<const NodeLife*> kept = {}; // those whose looks are there
    std::vector<Levels> levels = {};

    // Swaps what is kept with what is there, so that the same call serves undo and redo.
    void Exchange() {
        // Looks come last: lamps move with levels, but keep more than these say.
        std::vector<std::function<void()>> now;
        for (const Look& look : looks) {
            auto* fixture = static_cast<Fixture*>(look.fixture->GetNode());
            // Empty for a fixture that is gone, so that the indices still match those of looks.
            now.push_back(fixture ? fixture->KeepLook() : std::function<void()>());
        }
        for (Levels& entry : levels) {
            auto* universe = static_cast<DmxUniverse*>(entry.universe->GetNode());
            if (universe) universe->ExchangeLevels(entry.levels, entry.channels);
        }
        for (size_t i = 0; i < looks.size(); ++i) {
            if (now[i]) std::exchange(looks[i].restore, std::move(now[i]))();
        }
        project.lastLevelChange = Platform::GetMilliseconds(); // also of lamps without an address
    }
};

LightGesture::LightGesture(Project& project, String name)
    : project_(project)
    , name_(std::move(name)) {}

void LightGesture::Begin(std::span<Fixture* const> fixtures) {
    if (std::ranges::any_of(fixtures, &Fixture::IsPatched)) project_.TakeOverPlayedLook();
    DocumentUndo& undo = project_.GetUndo();
    Document::WriteTransactionLock lock(&project_);
    // Something else was done, undone or saved in between.
    if (step_ && (undo.GetState() != state_ || !undo.IsChanged())) step_ = nullptr;
    if (!step_) {
        step_ = std::make_shared<Step>(project_);
        // The copied pointer keeps the step alive beyond the gesture, and whatever Keep and End
        // add later is undone with it.
        ExchangeStep::Record(project_, true, [step = step_] { step->Exchange(); });
        undo.NameEdit(name_);
    }
    for (Fixture* fixture : fixtures) {
        Keep(*fixture);
        fixture->ForEachPart([&](Object* part) {
            if (auto* accessory = dynamic_cast<Fixture*>(part)) Keep(*accessory);
        });
    }
    state_ = undo.GetState();
}

void LightGesture::Keep(Fixture& fixture) {
    const Ref<NodeLife> life = fixture.GetLife();
    // Only the first look of a fixture within the step is kept, the one from before the gesture.
    if (step_->kept.insert(life.Get()).second) step_->looks.push_back({life, fixture.KeepLook()});
}

void LightGesture::End(const DmxUniverseFeedbackBuffer& feedback) {
    Document::WriteTransactionLock lock(&project_);
    for (const auto& [universe, levels, written] : feedback.universes) {
        const Ref<NodeLife> life = universe->GetLife();
        auto kept = std::ranges::find(step_->levels, life, &Step::Levels::universe);
        if (kept == step_->levels.end()) kept = step_->levels.insert(kept, {life, {}, {}});
        DmxUniverse::Levels before = levels;
        universe->ExchangeLevels(before, written);
        for (size_t i = 0; i < before.size(); ++i) {
            // The first old level of a channel stays: if it goes from 10 to 50 and then to 80, the
            // second call finds 50, but undo still leads back to 10.
            if (written[i] && !kept->channels[i]) kept->levels[i] = before[i];
        }
        // After the loop, which has to see only the channels of earlier changes.
        kept->channels |= written;
    }
    project_.lastLevelChange = Platform::GetMilliseconds();
    state_ = project_.GetUndo().GetState();
}

} // namespace Model::Operations
