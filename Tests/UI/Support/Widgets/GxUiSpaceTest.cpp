/*
 * Feeds layout calls and mouse, key and character events straight into a widget space whose host
 * window is never shown. Two tests use probes that record what reaches them, to pin down the sums
 * of a weighted row and the rule for who gets the mouse. The third sends random input to a gallery
 * whose handlers change, replace or re-enter it, and checks at intervals that its sliders are
 * still in a valid state.
 */
#include "UI/Support/Widgets/GxUiSpace.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/WindowDriver.h"
#include "UI/Support/WidgetGallery.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace Core;
using namespace UI::Support;
using Types::Ref;
using Types::Composite::Rect;
using Types::Composite::Vector2i;
using MouseEvent = Core::Windows::MouseEvent;

namespace {

class GxUiSpaceTest : public testing::Test {
  protected:
    GxUiSpaceTest() {
        WindowDriver::Get();
        Resources::SetTable(EmbeddedResources);
        // A gallery is built on SimulatorViews[0], so one view has to exist before that.
        project->SimulatorViews.Insert(Model::Base::SimulatorView::Create(project.get(), 1, {0, 0, 9}, {}));
    }

    Core::Windows::Window host; // never shown
    GxUiSpace space{host};
    std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
};

/// Takes everything and counts it.
class Probe final : public GxUiWindow {
  public:
    Probe(GxUiSpace& space, const Rect& bounds)
        : GxUiWindow(space) {
        SetBounds(bounds);
    }
    Probe(GxUiWindow& parent, const Rect& bounds)
        : GxUiWindow(parent, 0) {
        SetBounds(bounds);
    }
    // The result comes back from the space's own OnMouse, which is how the tests tell a delivered
    // event from a dropped one.
    bool OnMouse(MouseEvent, Vector2i position, Vector2f, uint32_t) override {
        ++events;
        lastPosition = position;
        return true;
    }
    int events = 0;
    Vector2i lastPosition;
};

} // namespace

TEST_F(GxUiSpaceTest, LaysOutByWeight) {
    Ref<GxUiLayout> row = new GxUiLayout(space, GxUiLayout::Direction::Horizontal);
    row->margin = 2;
    row->spacing = 4;
    Ref<GxUiWindow> page = new GxUiWindow(space);
    std::vector<Ref<Probe>> items;
    for (uint32_t i = 0; i < 3; ++i) {
        Ref<GxUiLayout> inner = new GxUiLayout(space, GxUiLayout::Direction::Horizontal);
        inner->minimumWidth = 10 * (i + 1);
        items.push_back(new Probe(*page, {}));
        items[i]->SetLayout(inner);
        // The second argument is the weight: 0 keeps the first item at its minimum, 1 lets the
        // other two share what is left over.
        row->Add(items[i], i > 0);
    }
    // Widths 10 + 20 + 30, two gaps of 4 and two margins of 2 make 72; the height is the margins
    // alone.
    EXPECT_EQ(row->GetPreferredSize(), (Vector2i{72, 4}));
    // 28 more than preferred, so 14 for each weighted item: 20 + 14 = 34 and 30 + 14 = 44. The
    // last one starts at 2 + 10 + 4 + 34 + 4 = 54.
    row->Arrange(Rect::FromSize(0, 0, 100, 20));
    EXPECT_EQ(items[0]->GetBounds(), Rect::FromSize(2, 2, 10, 16));
    EXPECT_EQ(items[1]->GetWidth(), 34);
    EXPECT_EQ(items[2]->GetBounds(), Rect::FromSize(54, 2, 44, 16));
    // Half of the preferred 72, so the last item shrinks below its minimum, from 30 to 15.
    row->Arrange(Rect::FromSize(0, 0, 36, 20));
    EXPECT_EQ(items[2]->GetWidth(), 15);
    // A hidden item gives up its gap as well as its width: 72 - 20 - 4 = 48.
    items[1]->SetVisible(false);
    EXPECT_EQ(row->GetPreferredSize().x, 48);
}

TEST_F(GxUiSpaceTest, AButtonHoldsTheMouseUntilItIsReleased) {
    Ref<Probe> below = new Probe(space, Rect(0, 0, 99, 99)), above = new Probe(space, Rect(50, 0, 149, 99));
    // Lies under the press at {60, 10}, and would take it if it were visible.
    Ref<Probe> hidden = new Probe(*above, Rect(0, 0, 49, 49));
    hidden->SetVisible(false);
    auto send = [&](MouseEvent kind, Vector2i position) { return space.OnMouse(kind, position, {}, 0); };
    EXPECT_FALSE(send(MouseEvent::LeftDown, {200, 0}));
    EXPECT_TRUE(send(MouseEvent::LeftDown, {60, 10}));
    EXPECT_FALSE(send(MouseEvent::RightDown, {10, 10}));
    EXPECT_TRUE(send(MouseEvent::Move, {10, 10}));
    // Positions count from the probe's own corner: 10 - 50 = -40.
    EXPECT_EQ(above->lastPosition, (Vector2i{-40, 10}));
    EXPECT_EQ(space.GetMousePoint(), (Vector2i{60, 10}));
    EXPECT_FALSE(send(MouseEvent::RightUp, {10, 10}));
    EXPECT_TRUE(send(MouseEvent::LeftUp, {10, 10}));
    // Press, move and release. The right button's events, sent while the left one was held,
    // reached no probe, though {10, 10} is over the lower one.
    EXPECT_EQ(above->events, 3);
    EXPECT_EQ(below->events + hidden->events, 0);
}

/// Whatever handlers do to the widgets while one of them works.
TEST_F(GxUiSpaceTest, SurvivesItsHandlers) {
    // The fixed seed gives the same sequence of numbers in each run, so a failure can be repeated.
    std::mt19937 random(7);
    auto pick = [&](int count) { return int(random() % uint32_t(count)); };
    constexpr MouseEvent Kinds[] = {MouseEvent::Move,    MouseEvent::LeftDown,       MouseEvent::Move,
                                    MouseEvent::LeftUp,  MouseEvent::Wheel,          MouseEvent::RightDown,
                                    MouseEvent::RightUp, MouseEvent::LeftDoubleClick};
    constexpr uint32_t Keys[] = {8, 9, 13, 27, 123, 124, 125, 126, 127, 0};
    Ref<WidgetGallery> gallery;
    int depth = 0, handlerCount = 0;
    // Declared ahead because the two call each other, and rebuild hands intrude on to each new
    // gallery.
    std::function<void()> send, intrude;
    auto rebuild = [&] {
        gallery = new WidgetGallery(space, project->SimulatorViews[0]->Camera->AmbientLighting);
        gallery->SetBounds(Rect::FromSize(0, 0, 360, 480));
        gallery->intrude = intrude;
    };
    send = [&] {
        uint32_t modifiers = uint32_t(pick(4) ? 0 : pick(8));
        if (pick(4)) {
            // Mostly on something that answers. An empty slider can be held anywhere.
            Vector2i place{pick(400) - 20, pick(500) - 10};
            if (pick(4)) {
                GxUiWindow* target = gallery->box.Get();
                // Each choice may replace the one before: a slider is hit in 1/2 of the cases, a
                // button in 1/3 and the box in 1/6.
                if (pick(3)) target = gallery->buttons[size_t(pick(4))].Get();
                if (pick(2)) target = gallery->sliders[size_t(pick(5))].Get();
                // The + 1 keeps pick from dividing by zero when the gallery has been shrunk to
                // nothing.
                place = target->GetAbsolutePosition() + Vector2i{pick(target->GetWidth() + 1), 5};
                if (!pick(4)) gallery->sliders[size_t(pick(5))]->Clear();
            }
            float wheel = float(pick(9) - 4);
            space.OnMouse(Kinds[pick(std::size(Kinds))], place, {wheel, wheel}, modifiers);
        } else if (pick(2)) {
            space.OnKey(Keys[pick(std::size(Keys))], pick(2), modifiers);
        } else {
            space.OnCharacter(char16_t(pick(256)));
        }
    };
    intrude = [&] {
        ++handlerCount;
        // One call in ten does something, and the depth limit stops send and intrude from nesting
        // without end.
        if (pick(10) || depth > 3) return;
        ++depth;
        // Holds the slider through the cases below, which may drop it from the layout and the list
        // or replace the whole gallery.
        Ref<GxUiSlider> slider = gallery->sliders[size_t(pick(5))];
        switch (pick(6)) {
        case 0:
            rebuild();
            break;
        case 1:
            gallery->GetLayout()->Remove(slider.Get());
            std::erase(gallery->sliders, slider);
            // Puts back as many as were erased, since sliders are picked by a fixed count of five.
            gallery->sliders.push_back(new GxUiSlider(*gallery, *gallery));
            gallery->GetLayout()->Add(gallery->sliders.back());
            break;
        case 2:
            slider->SetVisible(!slider->IsVisible());
            break;
        case 3:
            gallery->SetBounds(pick(2) ? Rect() : Rect::FromSize(0, 0, pick(360), pick(480)));
            break;
        default:
            for (int i = 0; i < 5; ++i) send();
        }
        --depth;
    };
    // Has to come after intrude is assigned, or the first gallery would get an empty function.
    rebuild();
    UI::Gx::PrimitiveBuffer buffer;
    for (int i = 0; i < 100000; ++i) {
        send();
        if (i % 100) continue;
        space.Paint(buffer, 360, 480);
        buffer.Clear();
        // Ends a drag that the random events began, before IsDragged is checked.
        for (MouseEvent kind : {MouseEvent::LeftUp, MouseEvent::RightUp}) space.OnMouse(kind, {-1, -1}, {}, 0);
        for (const Ref<GxUiSlider>& slider : gallery->sliders) {
            EXPECT_FALSE(slider->IsDragged());
            GxUiRange range = slider->GetRange().value_or(GxUiRange());
            for (float value : {slider->GetValue().value_or(0), range.low, range.high}) {
                EXPECT_TRUE(value >= 0 && value <= 1) << value;
            }
        }
        // An intrusion may have left the gallery tiny or empty, where little could be hit in the
        // next hundred rounds.
        gallery->SetBounds(Rect::FromSize(0, 0, 360, 480));
    }
    // Without this the test could pass although the input hardly reached a handler.
    EXPECT_GT(handlerCount, 1000);
}
