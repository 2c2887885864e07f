/*
 * Shows the widget gallery in a real window and works it with mouse and keyboard through the
 * window driver. The fixture builds renderer, resources, project and window in the order of its
 * fields, then moves the window to the screen that the test parameter names. The one test goes
 * through buttons, text box, property slider and scroll view in turn, and its steps build on each
 * other: notes, text and undo count carry over from one part to the next.
 */
#include "UI/Windows/GxUiSpaceWindow.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Concurrency/ViewGate.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/WindowDriver.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/WidgetGallery.h"

#include <gtest/gtest.h>
#include <random>

using namespace Core;
using namespace Core::Windows;
using namespace UI::Support;
using Concurrency::ViewGate;
using UI::Windows::GxUiSpaceWindow;

namespace {

class GalleryWindow final : public GxUiSpaceWindow {
  public:
    // The base comes first because the gallery is built in the space that it owns.
    GalleryWindow(const UI::Windows::Environment& environment, Model::Base::DocumentProperty<float>& property)
        : GxUiSpaceWindow(environment, {31, 45, 47})
        , gallery(new WidgetGallery(GetSpace(), property)) {}

    // Keeps the gallery as large as the window, so widget positions can serve as client
    // coordinates.
    void OnSize(Event& event, uint16_t width, uint16_t height) override {
        GxUiSpaceWindow::OnSize(event, width, height);
        if (gallery) gallery->SetBounds(GxUiWindow::Rect::FromSize(0, 0, width, height));
    }

    Types::Ref<WidgetGallery> gallery;
};

/// With real mouse and keyboard events, on each screen.
class GxUiSpaceWindowTest : public testing::TestWithParam<size_t> {
  protected:
    GxUiSpaceWindowTest() {
        window->Show();
        driver.Settle();
        // With a single screen, parameter 1 falls back to index 0 and both runs use the same one.
        // The list must not be empty, as size() - 1 would wrap around.
        std::vector<int32_t> screens = driver.GetScreens();
        // It grows with the screen's DPI.
        window->Move(screens[std::min(GetParam(), screens.size() - 1)] + 50, 50, 360, 480);
        window->BringToTop();
        driver.Settle();
    }
    // The window was built on the resources, the configuration and the camera's property, so it is
    // destroyed here, before those fields go.
    ~GxUiSpaceWindowTest() override {
        window->Destroy();
        driver.Settle();
    }

    // A function, so that the table is set before the resources are created while the fields are
    // still being initialized.
    static std::unique_ptr<UI::Gx::GlobalResources> CreateResources(UI::Gx::Renderer& renderer) {
        Resources::SetTable(EmbeddedResources);
        return UI::Gx::GlobalResources::Create(renderer);
    }
    static Model::Base::Camera* AddView(Model::Base::Project& project) {
        project.SimulatorViews.Insert(Model::Base::SimulatorView::Create(&project, 1, {0, 0, 9}, {}));
        return project.SimulatorViews[0]->Camera.Get();
    }
    // The frame gate is held for the refresh alone and released before the driver settles. The DPI
    // ends the name of the screenshot, so that screens of different DPI don't overwrite each
    // other's pictures.
    void Draw(const std::string& name = {}) {
        {
            ViewGate::Frame frame;
            window->Refresh(false);
        }
        driver.Settle();
        if (!name.empty()) {
            driver.Screenshot(*window, name + std::to_string(window->GetDpi()));
        }
    }
    // Goes the given fraction of the width from the left, at half the height: 0.5 of a width of
    // 200 is 100.
    Vector2i GetPosition(const GxUiWindow& widget, float place = 0.5f) {
        return widget.GetAbsolutePosition() +
               Vector2i{int32_t(float(widget.GetWidth()) * place), widget.GetHeight() / 2};
    }
    void Click(const GxUiWindow& widget) { driver.Click(*window, GetPosition(widget)); }

    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<UI::Gx::Renderer> renderer = UI::Gx::Renderer::Create();
    std::unique_ptr<UI::Gx::GlobalResources> resources = CreateResources(*renderer);
    UI::Support::Configuration configuration;
    Model::RealTime::RealTimeManager realTime;
    std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    Model::Base::Camera& camera = *AddView(*project);
    // Create takes over the window object; the fixture keeps a plain pointer and ends it with
    // Destroy.
    GalleryWindow* window = GalleryWindow::Create(
        std::make_unique<GalleryWindow>(UI::Windows::Environment{configuration, realTime, *resources},
                                        camera.AmbientLighting),
        WindowHandle());
    WidgetGallery& gallery = *window->gallery;
};
INSTANTIATE_TEST_SUITE_P(Screens, GxUiSpaceWindowTest, testing::Values(0, 1));

} // namespace

TEST_P(GxUiSpaceWindowTest, AnswersMouseAndKeys) {
    Draw("Gallery");
    window->QueryDrop(nullptr, {}, 0);
    Click(*gallery.buttons[0]); // while something is dragged over it
    window->DragLeave();
    Click(*gallery.buttons[0]);
    Click(*gallery.buttons[3]); // disabled
    // Three clicks but one note: neither the click during the drag nor the one on the disabled
    // button counts.
    EXPECT_EQ(gallery.notes, std::vector<std::string>{"clicked"});
    Draw("GalleryHover");

    // All is selected at first, so typing replaces it.
    Click(*gallery.box);
    driver.Type("7x");
    EXPECT_EQ(gallery.box->GetText(), u"7x");
    EXPECT_FALSE(gallery.box->IsTextValid());
    Draw("GalleryEdit");
    // The text is not valid yet, so this Return commits nothing. Once BackSpace has taken the x
    // away, the second one does.
    driver.Press("Return");
    driver.Press("BackSpace");
    driver.Press("Return");
    EXPECT_EQ(gallery.notes, (std::vector<std::string>{"clicked", "committed"}));
    driver.Type("89");
    // The box holds 789 at most, so three steps to the left select all of it.
    for (int i = 0; i < 3; ++i) driver.Press("Left", Window::Shift);
    driver.Press("Delete");
    EXPECT_TRUE(gallery.box->GetText().IsEmpty());
    // Escape brings back the last committed text, not the one before the last key.
    driver.Press("Escape");
    EXPECT_EQ(gallery.box->GetText(), u"7");
    Click(*gallery.box);
    driver.Type("3");
    // Leaving the box without Return drops the 3 that was typed.
    Click(*gallery.label);
    EXPECT_EQ(gallery.box->GetText(), u"7");

    // Half a length for the whole way; a drag is one step for undo.
    GxUiWindow& slider = *gallery.propertySlider;
    uint32_t steps = project->GetUndo().GetUndoCount();
    driver.MoveTo(window->ClientToScreen(GetPosition(slider, 0.008f)));
    driver.PressButton();
    // Goes on until half the width is covered, and may overshoot by up to 9 pixels: a width of 304
    // takes 16 steps, 160 instead of 152. The tolerance below allows for that.
    for (int moved = 0; moved < slider.GetWidth() / 2; moved += 10) {
        driver.MoveTo(Window::GetCursorPosition() + Vector2i{10, 0});
    }
    driver.ReleaseButton();
    EXPECT_NEAR(camera.AmbientLighting, 0.25f, 0.02f);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), steps + 1);
    project->GetUndo().Undo();
    EXPECT_EQ(camera.AmbientLighting, 0);
    // Undo changed the property; the slider is checked after a new frame has been drawn.
    window->RequestFrame();
    Draw();
    EXPECT_EQ(gallery.propertySlider->GetValue(), 0);

    // A bar beside the list follows the wheel.
    const GxUiWindow& content = gallery.scrollView->GetContent();
    EXPECT_EQ(content.GetBounds().top, 0);
    driver.MoveTo(window->ClientToScreen(gallery.scrollView->GetAbsolutePosition() + Vector2i{20, 20}));
    driver.TurnWheel(-1);
    // One notch moves the content up by 20 units at the window's scale, so its top is -30 at a
    // scale of 1.5.
    EXPECT_EQ(content.GetBounds().top, -int32_t(20 * window->GetDpiScale()));
    Draw("GalleryScrolled");
}
