#pragma once

#include "Model/Operations/LightGesture.h"
#include "UI/Support/ControlPane/Style.h"
#include "UI/Support/FixtureFeatures.h"

namespace Model::Base {
class Snapshot;
}

namespace UI::Support::ControlPane {

class Well;

/// A value over several fixtures.
class SharedValue {
  public:
    /// The step lies between two levels of a channel: it rounds what it is told, a lamp without an address doesn't.
    void Add(float value, float step = 1.0f / 255) {
        differs_ |= value_ && !(std::abs(value - *value_) <= 0.501f * step);
        if (!value_) value_ = value;
    }
    /// Nothing when there was none, or when they differ.
    std::optional<float> Get() const { return differs_ || value_ != value_ ? std::nullopt : value_; }

  private:
    std::optional<float> value_;
    bool differs_ = false;
};

/// Some fixtures of one type, with a well for each of their features. It must not outlive the features' cache.
class FixtureWindow final : public GxUiWindow {
  public:
    using Control = Model::Base::FixtureControl;
    using Elements = FixtureFeatures::Elements;
    using Fixture = Model::Base::Fixture;

    FixtureWindow(GxUiWindow& parent, const Style& style, Fixture& fixture, const FixtureFeatures& features);
    ~FixtureWindow() override;

    const Style& GetStyle() const { return style_; }
    const FixtureFeatures& GetFeatures() const { return features_; }

    /// Those that still exist. The first one leads: the others have the same features.
    std::vector<Fixture*> GetFixtures() const;
    void Add(Fixture& fixture);
    /// Keeps those of the list that still belong here. False when none is left.
    bool Retain(const std::vector<Fixture*>& fixtures, bool byType);
    bool Contains(const Fixture& fixture) const;
    /// Whether the fixture could be driven together with the others.
    bool Accepts(const Fixture& fixture) const;
    /// Their places in the list, from one end of the row in which they hang to the other.
    std::vector<size_t> OrderByPosition() const;

    /// The list of fixtures or what names and limits them has changed.
    void UpdateFixtures();
    /// Shows the values as they are now, but leaves alone what the user has just changed: it comes back only after a
    /// round trip. Then it will be refreshed later. True when anything may look different now.
    bool Refresh(uint32_t now);
    void RequestRefresh() { needsRefresh_ = true; }
    /// Others drive fixtures that are patched.
    void SetExternalControl(bool isExternal);
    bool IsEnabled() const { return isEnabled_; }
    /// A recorded piece of a show that drives the fixtures now, or null. A still look gives way to the user.
    const Model::Base::Snapshot* GetPlayedShow() const;

    /// What all fixtures and elements have in common. Elements count from 1.
    std::optional<float> GetValue(Control control, const Elements& elements = {1}) const;
    /// By how much the next level of a channel changes what the command sets.
    float GetStep(Model::RealTime::MechanicalCommand::Type type) const;

  private:
    friend class UserChange;
    static constexpr uint32_t RoundTripTime = 1000; // ms

    template<class T, class... Arguments>
    void AddWell(Arguments&&... arguments);
    void AddColorWell(uint32_t lightSource);
    void AddWells();
    bool IsPatched() const;
    void UpdateState();

    const Style& style_;
    const FixtureFeatures& features_;
    std::vector<Ref<Model::Base::NodeLife>> fixtures_;
    std::vector<Ref<Well>> wells_;
    std::optional<uint32_t> lastUserChange_;
    // Of the last change.
    std::optional<Model::Operations::LightGesture> gesture_;
    uint32_t press_ = 0;
    bool needsRefresh_ = false;
    bool isExternal_ = false;
    bool isEnabled_ = true;
};

/// One change of the user on all fixtures of a window. Its levels are delivered together at the end. For undo, all that
/// a slider's drag changes is one.
class UserChange final {
  public:
    using Control = FixtureWindow::Control;

    /// Whether the well that makes the change shows it already.
    enum class Shown : bool { ByWell, Later };
    explicit UserChange(FixtureWindow& window, Shown shown = Shown::ByWell);
    UserChange(const UserChange&) = delete;
    ~UserChange();

    void Set(Control control, float value, const FixtureWindow::Elements& elements = {1});

    const std::vector<Model::Base::Fixture*> fixtures;
    Model::Base::DmxUniverseFeedbackBuffer feedback;

  private:
    std::optional<Model::Operations::LightGesture>& gesture_;
};

} // namespace UI::Support::ControlPane
