/*
 * Guards the moving parts of one device with a lock and keeps track of whether its handler has
 * news to fetch. Commands set targets in the components, Advance moves them on by the elapsed
 * time, and GetState turns them into a picture with one colorimetry per emitter set. An elapsed
 * time of -1 stands for arriving at once, which Arrive and the first Advance after a Reset use.
 */
#include "Model/RealTime/Mechanical.h"

#include "Model/RealTime/RealTimeManager.h"
#include "Platform/Clock.h"

namespace Model::RealTime {

using Core::CriticalSectionGuard;

namespace {

uint32_t GetTime() {
    RealTimeManager* manager = RealTimeManager::GetCurrent();
    return manager ? manager->GetTime() : Platform::GetMilliseconds();
}

} // namespace

void Mechanical::Activate() {
    // Without a current manager manager_ stays null, so a later call tries again.
    if (!project_ || manager_) return;
    manager_ = RealTimeManager::GetCurrent();
    if (manager_) manager_->AddMechanical(this);
}

void Mechanical::Deactivate() {
    // At the end of the program the manager may have gone before.
    if (manager_ && manager_ == RealTimeManager::GetCurrent()) manager_->RemoveMechanical(this);
    manager_ = nullptr;
}

void Mechanical::Configure(const MechanicalParameters& parameters) {
    CriticalSectionGuard guard(lock_);
    parameters_ = parameters;
    // Rebuilt under the same lock as the parameters, so GetState can't pair new parameters with
    // old colours.
    colorimetry_.clear();
    for (const MechanicalParameters::Emitter& emitter : parameters_.emitters) colorimetry_.emplace_back(emitter);
    components_.Configure(parameters_);
}

MechanicalParameters Mechanical::GetParameters() const {
    CriticalSectionGuard guard(lock_);
    return parameters_;
}

void Mechanical::Reset() {
    CriticalSectionGuard guard(lock_);
    components_.Reset(parameters_);
    placed_ = false;
    changed_ = true;
}

void Mechanical::Arrive() {
    Advance(GetTime(), -1);
}

CommandResult Mechanical::Apply(const MechanicalCommand& command, float value) {
    // The temporary scope holds the lock until the command is done.
    return MechanicalCommandScope().Apply(*this, command, value);
}

void Mechanical::GetState(bool inverted, MechanicalState& state) const {
    CriticalSectionGuard guard(lock_);
    components_.BuildState(parameters_, colorimetry_, inverted, state);
}

bool Mechanical::GetValue(MechanicalCommand::Type type, uint8_t layer, uint32_t index, float& value) const {
    CriticalSectionGuard guard(lock_);
    const MechanicalValue* component = components_.Find(type, layer, index);
    if (component) value = component->current;
    return component != nullptr;
}

std::optional<float> Mechanical::GetSetting(const MechanicalCommand& command) const {
    CriticalSectionGuard guard(lock_);
    return components_.GetSetting(command);
}

bool Mechanical::IsMoving() const {
    CriticalSectionGuard guard(lock_);
    // An inactive mechanical gets no frames, so it doesn't count as moving.
    return manager_ && components_.IsMoving();
}

void Mechanical::SetAuxiliary(uint32_t index, const MechanicalComponent& way) {
    CriticalSectionGuard guard(lock_);
    components_.SetAuxiliary(index, way);
    changed_ = true;
}

bool Mechanical::IsAwake() const {
    CriticalSectionGuard guard(lock_);
    return changed_ || !placed_ || components_.IsAwake();
}

bool Mechanical::Advance(uint32_t now, int32_t elapsed) {
    CriticalSectionGuard guard(lock_);
    // The flag is only set here, not cleared: the answer stays true until it is cleared elsewhere,
    // even if nothing moves any more.
    if (components_.Advance(now, placed_ ? elapsed : -1)) changed_ = true;
    placed_ = true;
    return changed_;
}

void MechanicalCommandScope::Enter(Mechanical& mechanical) {
    // Whose lock is held isn't checked, so a scope must stay with the mechanical of its first
    // call.
    if (lock_) return;
    // The time is asked before locking, so the manager isn't called with this lock held.
    time_ = GetTime();
    lock_ = std::unique_lock(mechanical.lock_);
}

CommandResult MechanicalCommandScope::Apply(Mechanical& mechanical, const MechanicalCommand& command, float value) {
    Enter(mechanical);
    return mechanical.components_.Apply(command, value, mechanical.parameters_, time_);
}

void MechanicalCommandScope::Release(Mechanical& mechanical, const MechanicalCommand& command) {
    Enter(mechanical);
    mechanical.components_.Release(command, mechanical.parameters_);
}

} // namespace Model::RealTime
