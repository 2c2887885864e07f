#pragma once

#include "Core/CriticalSection.h"
#include "Core/Types/HandlerList.h"
#include "Core/Types/Uuid.h"

#include <array>
#include <span>

namespace Communication::Base {

class Universe;

constexpr size_t ChannelCount = 512;
using Levels = std::array<uint8_t, ChannelCount>;

/// What a delivery of levels brought.
struct LevelFlags {
    bool liveChanged = false;
    bool liveDelivered = false;
    bool blindChanged = false;
    bool blindDelivered = false; ///< with its time
};

/// Is called on the thread that delivers, while the universe is locked: store and mark, do nothing else.
class UniverseHandler {
  public:
    virtual void UniverseRemoved(Universe& universe) = 0;
    /// The time is in milliseconds of Platform::GetMilliseconds.
    virtual void LevelsReceived(Universe& universe, const Levels& live, const Levels& blind, uint32_t blindTime,
                                LevelFlags flags) = 0;

  protected:
    ~UniverseHandler() = default;
};

/// A universe of lighting data as it comes from outside, with the levels last received.
class Universe {
  public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;

    /// The name finds the universe again in another session; the label, if it differs, is for the user.
    Universe(const String& name, uint8_t index, const String& label = String(), bool isOffered = true)
        : identifier_(Uuid::Create())
        , index_(index)
        , name_(name)
        , label_(label.IsNull() ? name : label)
        , isOffered_(isOffered) {}
    Universe(const Universe&) = delete;

    const Uuid& GetIdentifier() const { return identifier_; }
    uint8_t GetIndex() const { return index_; }
    const String& GetName() const { return name_; }
    const String& GetLabel() const { return label_; }
    /// Whether the user may choose it.
    bool IsOffered() const { return isOffered_; }

    void SetLiveLevels(std::span<const uint8_t, ChannelCount> levels);
    /// A second set that a console previews, and when it came.
    void SetBlindLevels(std::span<const uint8_t, ChannelCount> levels, uint32_t time);

  private:
    friend class CommunicationManager;
    /// Hands the current levels over at once.
    void AddHandler(UniverseHandler* handler);
    void RemoveHandler(UniverseHandler* handler);
    void Removed();
    void Deliver(LevelFlags flags);

    const Uuid identifier_;
    const uint8_t index_;
    const String name_;
    const String label_;
    const bool isOffered_;
    Core::CriticalSection lock_;
    Levels live_{};
    Levels blind_{};
    uint32_t blindTime_ = 0;
    bool blindReceived_ = false;
    Core::Types::HandlerList<UniverseHandler> handlers_;
};

} // namespace Communication::Base
