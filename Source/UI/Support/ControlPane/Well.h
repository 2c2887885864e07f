#pragma once

#include "UI/Support/ControlPane/FixtureWindow.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiLayout.h"

namespace UI::Support::ControlPane {

/// A box of a fixture window that shows and sets one feature.
class Well : public GxUiWindow {
  public:
    using Control = FixtureWindow::Control;
    using Elements = FixtureWindow::Elements;

    explicit Well(FixtureWindow& window);

    /// Which fixtures there are, or what they are called and limited to, has changed. A refresh follows.
    virtual void UpdateFixtures() {}
    /// Reads the values from the fixtures.
    virtual void Refresh() {}
    virtual void SetEnabled(bool enabled) {}

    void OnDraw(Buffer& buffer, DrawState state) override { window_.GetStyle().DrawFrame(buffer, state, *this); }

  protected:
    static constexpr uint32_t TitleWeight = 3, ValueWeight = 2;

    /// The icon, the title by its phrase, and something beside it.
    void AddHeader(const char* icon, const char16_t* title, Ref<GxUiWindow> value = {},
                   uint32_t valueWeight = ValueWeight);
    GxUiLabel& AddTitle(const char* icon, const String& title, Ref<GxUiWindow> value = {},
                        uint32_t valueWeight = ValueWeight);
    /// A text and something beside it.
    GxUiLayout& AddRow(const String& title, Ref<GxUiWindow> value, uint32_t titleWeight = TitleWeight,
                       uint32_t valueWeight = ValueWeight);
    static String Translate(const char16_t* phrase);

    FixtureWindow& window_;
};

/// Which fixtures there are.
class HeaderWell final : public Well {
  public:
    explicit HeaderWell(FixtureWindow& window);
    void UpdateFixtures() override;

  private:
    String GetChannels() const;
    String GetAddresses() const;

    Ref<GxUiLabel> name_, channels_, addresses_;
};

} // namespace UI::Support::ControlPane
