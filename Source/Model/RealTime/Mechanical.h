#pragma once

#include "Core/CriticalSection.h"
#include "Model/RealTime/MechanicalColorimetry.h"
#include "Model/RealTime/MechanicalComponents.h"

#include <atomic>
#include <mutex>

namespace Model::Base {
class Project;
} // namespace Model::Base

namespace Model::RealTime {

class Mechanical;
class RealTimeManager;

/// Reads a mechanical's new state. Called inside a write transaction, with no lock of the real-time layer held.
class MechanicalHandler {
  public:
    virtual void MechanicalChanged(Mechanical& mechanical) = 0;

  protected:
    ~MechanicalHandler() = default;
};

/// The moving parts of one device on their way to where they were told to go. Any thread may call; its lock comes after
/// the real-time registry's.
class Mechanical {
  public:
    using Components = MechanicalComponents;

    /// Those of devices that belong to no project are never advanced.
    Mechanical(MechanicalHandler* handler, const Base::Project* project)
        : handler_(handler)
        , project_(project) {}
    Mechanical(const Mechanical&) = delete;
    ~Mechanical() { Deactivate(); }

    // Frames advance it in between. Only inside a write transaction, so that the frame's tick finds it while it lasts.
    void Activate();
    void Deactivate();
    bool IsActive() const { return manager_ != nullptr; }

    void Configure(const MechanicalParameters& parameters);
    MechanicalParameters GetParameters() const;
    /// The first frame from now on shows what is told until then, without a move.
    void Reset();
    /// Goes where everything was told to go at once.
    void Arrive();

    /// With the time of now.
    CommandResult Apply(const MechanicalCommand& command, float value);
    void GetState(bool inverted, MechanicalState& state) const;
    /// Of the component that a command of this type sets. False when there is none.
    bool GetValue(MechanicalCommand::Type type, uint8_t layer, uint32_t index, float& value) const;
    /// See MechanicalComponents.
    std::optional<float> GetSetting(const MechanicalCommand& command) const;
    /// Whether any part is on its way. Colours and levels do not count.
    bool IsMoving() const;

    /// Sends an auxiliary on a way of its own, with the speeds of that way.
    void SetAuxiliary(uint32_t index, const MechanicalComponent& way);

    /// Lets the next frame call the handler, though nothing here moved.
    void RequestUpdate() { changed_ = true; }

    /// Whether the next frame may have something for the handler.
    bool IsAwake() const;
    /// True when the handler doesn't know yet how things stand.
    bool Advance(uint32_t now, int32_t elapsed);

  private:
    friend class RealTimeManager;
    friend class MechanicalCommandScope;

    MechanicalHandler* handler_;
    const Base::Project* const project_;
    RealTimeManager* manager_ = nullptr; // while active

    mutable Core::CriticalSection lock_;
    MechanicalParameters parameters_;
    std::vector<MechanicalColorimetry> colorimetry_;
    Components components_;
    bool placed_ = false;               // since the last reset
    std::atomic<bool> changed_ = false; // the handler doesn't know yet
};

/// Several commands to one mechanical in a row, in one moment. It locks at the first and unlocks when it ends.
class MechanicalCommandScope {
  public:
    CommandResult Apply(Mechanical& mechanical, const MechanicalCommand& command, float value);
    void Release(Mechanical& mechanical, const MechanicalCommand& command);

  private:
    void Enter(Mechanical& mechanical);

    std::unique_lock<Core::CriticalSection> lock_;
    uint32_t time_ = 0;
};

} // namespace Model::RealTime
