/*
 * Drags, clicks, drops and zooms in a simulator view window and checks where things end up in the
 * picture and on stage. The first test crosses a table of views with a table of scenes: each scene
 * is built into an emptied project, dragged in up to four ways, compared with places worked out
 * from the mouse path, and undone. The other tests lay out scenes of their own with the same
 * helper and mostly call the navigator's handler directly, with moves bracketed by the beginning
 * and the end of a change. Each test gets a fresh window, whose project, settings and selection
 * its steps modify in turn, so things must be selected before a drag starts.
 */
#include "UI/Windows/SimulatorViewNavigatorHandler.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Concurrency/ViewGate.h"
#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Wizards/Box.h"
#include "Support/WindowDriver.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/Navigator/SelectionHandles.h"
#include "UI/Windows/PresentationWindow.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Concurrency::ViewGate;
using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Windows::MouseEvent;
using Core::Windows::Vector2i;
using Core::Windows::Window;
using Model::Operations::TransformOperation;
using UI::Windows::PresentationWindow;
using UI::Windows::SimulatorViewWindow;

namespace {

/// All look from above, one of them with perspective.
struct ViewKind {
    const char* name;
    SimulatorView::Types type;
    // Has to agree with the type: scenes are skipped by this value, while the positions are read
    // in the space that the view itself reports.
    ModelSpace space;
    // Asks for the navigator's own switch, which no setting of the view covers. The test clicks a
    // button to get there.
    bool isPlotOnly = false;
};
// The order matters. The test with the trusses takes entries 1 and 3 by index, for a stage and a
// plot without perspective.
constexpr ViewKind Views[] = {
    {"live", SimulatorView::Types::Live, ModelSpace::Live},
    {"live without perspective", SimulatorView::Types::Custom, ModelSpace::Live},
    {"stage", SimulatorView::Types::Wireframe, ModelSpace::Screen},
    {"plot", SimulatorView::Types::Plot, ModelSpace::Plot},
    {"plot alone", SimulatorView::Types::Plot, ModelSpace::Plot, true},
};

/// Puts things on stage, and selects what is dragged.
struct Stage {
    // The project takes ownership, and the pointer returned stays good only while the object is in
    // it. The heading is applied before the translation, so the object turns on the spot instead
    // of around the origin.
    template<class T>
    T* Add(std::unique_ptr<T> object, Vector3f place, float heading = 0) {
        T* added = object.get();
        project.Objects.Insert(std::move(object));
        added->Transformation.Set(Matrix4f::RotationY(heading) * Matrix4f::Translation(place), false);
        return added;
    }
    Object* AddBox(Vector3f place, float heading = 0) {
        return Add(std::make_unique<Model::Wizards::Box>(&project), place, heading);
    }
    /// At rest it is half way round.
    MotionFixture* AddTurntable(Vector3f place) {
        auto turntable = std::make_unique<MotionFixture>(&project, MotionFixture::Types::Rotary);
        turntable->AlphaOrigin.Load(180);
        return Add(std::move(turntable), place);
    }
    // Grouping works on the selection of the project, not on this list, so nothing else may be
    // selected before. The new group is found as the parent of the first member, hence the list
    // must not be empty. Nothing is selected afterwards.
    Object* Group(std::initializer_list<Object*> members) {
        for (Object* member : members) member->SetSelected(true);
        Selection::GroupSelected(project);
        Selection::Clear(project);
        return static_cast<Object*>((*members.begin())->GetParent());
    }
    /// With their labels, as the user does.
    void MoveOnPaper(std::initializer_list<Object*> objects) {
        // Changes where things are drawn on the top plot, so that the plot and the stage disagree
        // about them. The selection is used up by this, and callers select what they want to drag
        // afterwards.
        Select(objects);
        // Turns first, then shifts by 1 in x and -1.5 in z.
        const Matrix4f change = Matrix4f::RotationY(0.3f) * Matrix4f::Translation(1, 0, -1.5f);
        TransformOperation::Run(project, Placement::PlotTop, change, {}, StateFilter::Selected, false);
        Selection::Clear(project);
    }
    // Adds to the selection and clears nothing. Whoever wants only these selected has to clear
    // before.
    static void Select(std::initializer_list<Object*> objects) {
        for (Object* object : objects) Selection::SelectSubtree(object, true);
    }
    Project& project;
};

// A scene to drag things in. Two flags tell in which views it makes sense.
struct State {
    const char* name;
    // A plain function pointer, so the lambdas can't capture anything and reach the project
    // through the stage. Each must leave something selected that can be seen in the view, because
    // a drag takes hold of the first such object without asking whether there is one.
    void (*build)(Stage& stage);
    // False leaves the scene out of the view that moves things on the plot alone.
    bool isArrangedOnPlots = true;
    // True leaves the scene out of all views but plots. It is needed where only labels are
    // selected, since these are looked for on plots only and nothing would be left to drag.
    bool isOnPlotsAlone = false;
};
const State States[] = {
    {"alone",
     [](Stage& stage) {
         stage.Select({stage.AddBox({2, 1, 1}, 0.4f)});
     }},
    {"two",
     [](Stage& stage) {
         // More than one object at the top, which is what lets the test also turn each by itself.
         stage.Select({stage.AddBox({2, 1, 1}, 0.4f), stage.AddBox({-2, 1, 0})});
     }},
    {"carried",
     [](Stage& stage) {
         Object* box = stage.AddBox({2, 1, 1}, 0.4f);
         box->MotionFixture.Set(stage.AddTurntable({0.5f, 0, 0}), false);
         stage.Select({box});
     }},
    {"with what carries it",
     [](Stage& stage) {
         Object* box = stage.AddBox({2, 1, 1}, 0.4f);
         box->MotionFixture.Set(stage.AddTurntable({0.5f, 0, 0}), false);
         // The box follows its turntable already. If the drag were applied to both independently,
         // the box would go twice as far as the mouse.
         stage.Select({box, box->MotionFixture.Get()});
     }},
    {"carried by what is carried",
     [](Stage& stage) {
         // A chain: the box is carried by the inner turntable, and that by the outer one, which
         // isn't selected and has to stay.
         MotionFixture *outer = stage.AddTurntable({0.5f, 0, 0}), *inner = stage.AddTurntable({1, 0, 1});
         Object* box = stage.AddBox({2, 1, 1}, 0.4f);
         // Qualified, because inside the class MotionFixture the plain name means the class itself
         // and hides the member inherited from Object.
         inner->Object::MotionFixture.Set(outer, false);
         box->MotionFixture.Set(inner, false);
         stage.Select({box, inner});
     }},
    {"carried groups",
     [](Stage& stage) {
         Object* group = stage.Group({stage.AddBox({2, 1, 1}, 0.4f), stage.AddBox({2, 1, -2})});
         group->MotionFixture.Set(stage.AddTurntable({0.5f, 0, 0}), false);
         Object* other = stage.Group({stage.AddBox({-1, 1, 1}), stage.AddBox({-2, 1, -2})});
         // One group is carried and the other is not, yet both have to go the same way in the
         // picture.
         stage.Select({group, other});
     }},
    {"a group with a carried member",
     [](Stage& stage) {
         Object* box = stage.AddBox({2, 1, 1}, 0.4f);
         box->MotionFixture.Set(stage.AddTurntable({0.5f, 0, 0}), false);
         // Here the carrier belongs to one member, not to the group, so the two members need
         // different changes on stage to stay together in the picture.
         stage.Select({stage.Group({box, stage.AddBox({2, 1, -2})})});
     }},
    {"moved on paper",
     [](Stage& stage) {
         Object *box = stage.AddBox({2, 1, 1}, 0.4f), *other = stage.AddBox({-2, 1, 0}, 2);
         // Only one of the two is drawn away from its place, so a single change on stage can't be
         // assumed to fit both on the plot.
         stage.MoveOnPaper({other});
         stage.Select({box, other});
     }},
    {"a group moved on paper",
     [](Stage& stage) {
         Object *box = stage.AddBox({2, 1, 1}, 0.4f), *other = stage.AddBox({2, 1, -2});
         Object* group = stage.Group({box, other});
         stage.MoveOnPaper({group});
         // The second box is added after the move on paper and so isn't affected by it.
         stage.Select({group, stage.AddBox({-2, 1, 0})});
     }},
    {"a carried camera",
     [](Stage& stage) {
         Object* camera = stage.Add(std::make_unique<Camera>(&stage.project), {2, 1, 1}, 0.4f);
         camera->MotionFixture.Set(stage.AddTurntable({0.5f, 0, 0}), false);
         stage.Select({camera});
     },
     false},
    {"a carried lamp with a scroller",
     [](Stage& stage) {
         auto made = Library::ExampleFixtures::MakeEllipse(&stage.project);
         // Mounted before the lamp goes on stage, so the two arrive together.
         made->FrontMount.Set(Library::ExampleFixtures::MakeScroller(&stage.project), false);
         Object* lamp = stage.Add(std::move(made), {2, 1, 1}, 0.4f);
         lamp->MotionFixture.Set(stage.AddTurntable({0.5f, 0, 0}), false);
         stage.MoveOnPaper({lamp});
         stage.Select({lamp});
     }},
    {"a label without its object",
     [](Stage& stage) {
         Object* box = stage.AddBox({2, 1, 1}, 0.4f);
         box->Unit.Load(Core::Types::String::FromInteger(12));
         // The box itself stays unselected. What the test then sees is a single point, that of the
         // label.
         box->GetLabel()->SetSelected(true);
     },
     true, true},
};

// Opens a window for each test and finds the view in it. The members depend on each other in the
// order of their declaration, and reordering them would hand unfinished ones to the window.
class SimulatorViewNavigatorHandlerTest : public testing::Test {
  protected:
    // The window was opened with the configuration, the real time manager and the resources. It
    // has to go here, since these members are destroyed right after this body.
    ~SimulatorViewNavigatorHandlerTest() override {
        window->Destroy();
        driver.Settle();
    }

    // Static, as it runs while the members are still being initialized. The table has to be set
    // before the resources are created, and a constructor body would be too late for that.
    static std::unique_ptr<UI::Gx::GlobalResources> CreateResources(UI::Gx::Renderer& renderer) {
        Core::Resources::SetTable(EmbeddedResources);
        return UI::Gx::GlobalResources::Create(renderer);
    }
    // Relies on the view receiving the focus when its window comes to the top. If a window of
    // another type has it, the cast throws and the test fails at once.
    SimulatorViewWindow& FindView() {
        window->BringToTop();
        driver.Settle();
        return dynamic_cast<SimulatorViewWindow&>(*Window::FromHandle(Core::Windows::WindowHandle::GetFocus()));
    }

    // From here on each initializer may use only what is declared above it: the renderer, then the
    // resources made with it, then the window, then the view and what belongs to the view.
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<UI::Gx::Renderer> renderer = UI::Gx::Renderer::Create();
    std::unique_ptr<UI::Gx::GlobalResources> resources = CreateResources(*renderer);
    UI::Support::Configuration configuration;
    Model::RealTime::RealTimeManager realTime;
    PresentationWindow* window = PresentationWindow::Open({configuration, realTime, *resources}, [] {});
    SimulatorViewWindow& view = FindView();
    SimulatorView& settings = *view.GetView();
    Project& project = view.GetProject();
};

} // namespace

/// In every view, and whatever shows things elsewhere than they stand.
TEST_F(SimulatorViewNavigatorHandlerTest, WhatIsDraggedMovesAsTheMouseDoes) {
    const Vector2i size = view.GetClientSize();
    UI::Support::Navigator& navigator = view.GetNavigator();
    auto& handler = static_cast<UI::Windows::SimulatorViewNavigatorHandler&>(navigator.GetHandler());
    // Brings the handles in line with the current selection. Call it after each change of the
    // selection or the scene, before the navigator's bounds and anchor are read.
    auto updateHandles = [&] {
        // Views leave this one to their window, but look at the selection before.
        view.Run(UI::Windows::Command::ControlPane);
        // The buttons beside the handles follow with the next frame. Until then they may lie below the mouse.
        ViewGate::Input gate;
        navigator.BeginFrame({}, {});
    };
    auto getPixel = [&](const Vector3f& point) {
        return settings.GetPixel(point, uint32_t(size.x), uint32_t(size.y)).value_or(Vector2f());
    };
    // Takes the gate for one event and releases it again, so it isn't held between the attempts
    // while the test waits for a frame to be drawn.
    auto useMouse = [&](MouseEvent kind, Vector2i position, uint32_t modifiers = 0) {
        ViewGate::Input gate;
        Window::Event event;
        view.OnMouse(event, kind, position, {}, modifiers);
    };

    /// Two points of an object in the picture, which is where it stands and how it is turned. Labels have one.
    struct Sight {
        Object* object;
        Object* piece; ///< the object of the project that it lies in
        std::vector<Vector2f> points;
    };
    // Tells where the selected objects appear now or, with a preview, where they would appear
    // after it. The preview is multiplied last, so it acts in the space of the view and not in
    // that of the object.
    auto look = [&](const Matrix4f& preview = {}) {
        const ExtentView shown = settings.GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get());
        // With perspective, the same way on stage covers more pixels the nearer it is to the
        // camera. Only points at the height of the grip move exactly as the mouse does, so all
        // points are lifted or lowered to it.
        const float height = navigator.GetSelection().bounds.maximum.y; // where the mouse takes hold
        std::vector<Sight> sights;
        FunctionVisitor add(
            [&](Object* object) {
                Object* piece = object;
                while (auto* around = dynamic_cast<Object*>(piece->GetParent())) piece = around;
                const auto* label = dynamic_cast<const Annotation*>(object);
                // Outside plots labels would yield sights that nothing here can predict from the
                // mouse.
                if (label && shown.space != ModelSpace::Plot) return;
                const Matrix4f place =
                    (label ? label->GetLabelMatrix(shown.view, nullptr) : object->GetViewTransformation(shown)) *
                    preview;
                Vector3f point = place.GetTranslation();
                point.y = height;
                Sight& sight = sights.emplace_back(object, piece, std::vector{getPixel(point)});
                // One unit along the object's own x axis. Without this second point, an object
                // that turns on the spot would seem not to have moved.
                if (!label) sight.points.push_back(getPixel(point + place.GetAxis(0)));
            },
            StateFilter::Selected);
        project.VisitObjects(add);
        return sights;
    };
    // Pairs old and new sights by index. This holds only while the selection and the order of the
    // objects stay as they were when the expected list was made.
    auto expectAt = [&](const std::vector<Sight>& expected, const char* what) {
        const std::vector<Sight> now = look();
        for (size_t i = 0; i < now.size(); ++i) {
            for (size_t k = 0; k < now[i].points.size(); ++k) {
                const Vector2f off = now[i].points[k] - expected[i].points[k];
                // Half a pixel in total, not for each axis: 0.3 and 0.3 make 0.42 and pass, 0.4
                // and 0.4 make 0.57 and fail.
                EXPECT_LT(std::hypot(off.x, off.y), 0.5f)
                    << what << ": object " << i << " of type " << int(now[i].object->GetObjectType()) << ", point " << k
                    << " is off by " << off.x << ", " << off.y;
            }
        }
    };

    /// Between the first and the last of them.
    auto getDistanceOnStage = [&] {
        // Measured between the stored transformations, not in the picture, so it shows whether a
        // drag on a plot pulls things apart on stage. With a single sight it is zero.
        const std::vector<Sight> sights = look();
        auto getPlace = [](const Sight& sight) { return sight.object->Transformation.Get().GetTranslation(); };
        return (getPlace(sights.back()) - getPlace(sights.front())).GetLength();
    };

    // Snap and Move share the same path and differ in the Control key. Turn and TurnEach differ in
    // how far from the anchor they take hold.
    enum class Kind { Snap, Move, Turn, TurnEach };
    // Does one whole drag: works out the path of the mouse and where everything should land, sends
    // the events, compares, and undoes it. As the scene is left as it was found, drags can follow
    // one another.
    auto drag = [&](Kind kind, const char* name) {
        {
            ViewGate::Input gate;
            look()[0].object->SetSelected(true); // so that the handles are as new
        }
        updateHandles();
        const UI::Support::SelectionHandles handles(settings, size, navigator.GetSelection().bounds);
        const auto& frame = handles.GetFrame();
        const Vector2f anchor = getPixel(navigator.GetSelection().anchor);
        // For example, a frame of 200 by 150 has a diagonal of 250 and gives 187.5. One of 600 by
        // 800 would give 750, but in a view 600 high it is held to 300. The configured length is
        // the lower limit.
        const float radius = std::max(
            configuration.RotationAnchorLength.GetValue(),
            std::min(0.75f * std::hypot(float(frame.GetWidth()), float(frame.GetHeight())), float(size.y) / 2));
        const bool isTurn = kind == Kind::Turn || kind == Kind::TurnEach;
        auto getPosition = [&](int step) {
            if (!isTurn) {
                // Flat handles are gripped just inside the lower left corner of the frame, others
                // at the anchor. Each step goes 8 pixels right and 5 down, so the sixth ends 48
                // and 30 away.
                const Vector2i from = handles.IsFlat() ? Vector2i{frame.left + 4, frame.bottom - 4}
                                                       : Vector2i{int32_t(anchor.x), int32_t(anchor.y)};
                return from + Vector2i{8 * step, 5 * step};
            }
            // Runs from 5 to 95 degrees past the anchor's angle, a quarter turn in steps of 15.
            const float angle = navigator.GetSelection().anchorAngle + float(5 + 15 * step) * Degree;
            const float distance = radius * (kind == Kind::Turn ? 0.85f : 0.95f);
            // The sine is subtracted because pixels count downwards while the angle grows
            // counterclockwise.
            return Vector2i{int32_t(anchor.x + distance * std::cos(angle)),
                            int32_t(anchor.y - distance * std::sin(angle))};
        };
        constexpr int Steps = 6;
        std::vector<Vector2i> way;
        for (int step = 0; step <= Steps; ++step) way.push_back(getPosition(step));

        std::vector<Sight> expected = look();
        const std::vector<Sight> before = expected;
        for (const Sight& sight : before) {
            const Vector2i place{int32_t(sight.points[0].x), int32_t(sight.points[0].y)};
            EXPECT_TRUE(handles.Contains(place)) << "no handles around type " << int(sight.object->GetObjectType());
        }
        auto getAngle = [&](Vector2i at) { return std::atan2(anchor.y - float(at.y), float(at.x) - anchor.x); };
        // Taken from the whole pixels that the mouse really visits, since cutting off the
        // fractions makes the turn slightly different from 90 degrees. Should the two angles lie
        // on either side of the jump of atan2, the result is off by a full circle, which the sine
        // and cosine below don't notice.
        const float turn = isTurn ? getAngle(way.back()) - getAngle(way.front()) : 0;
        // A lamp has to turn about its own place, so the anchor must coincide with it.
        if (isTurn && dynamic_cast<const LightingFixture*>(before[0].object)) {
            const Vector2f off = anchor - before[0].points[0];
            EXPECT_LT(std::hypot(off.x, off.y), 0.5f) << "the lamp would leave where it hangs";
        }
        for (Sight& sight : expected) {
            Vector2f centre = anchor;
            // Each piece turns about the mean of its selected parts. Boxes at (100, 100) and (200,
            // 100) in one group turn about (150, 100). The group itself and labels don't count, as
            // they would shift the mean. A piece therefore needs at least one part that is
            // neither.
            if (kind == Kind::TurnEach) {
                centre = {};
                float count = 0;
                for (const Sight& other : before) {
                    const ObjectType type = other.object->GetObjectType();
                    if (other.piece != sight.piece || type == ObjectType::Group || type == ObjectType::Annotation)
                        continue;
                    centre = centre + other.points[0];
                    ++count;
                }
                centre = centre * (1 / count);
            }
            for (Vector2f& point : sight.points) {
                const Vector2f arm = point - centre;
                // A rotation for pixels that count downwards: a quarter turn takes the arm (10, 0)
                // to (0, -10), which is upwards in the picture.
                point =
                    isTurn ? centre + Vector2f{arm.x * std::cos(turn) + arm.y * std::sin(turn),
                                               arm.y * std::cos(turn) - arm.x * std::sin(turn)}
                           : point + Vector2f{float(way.back().x - way.front().x), float(way.back().y - way.front().y)};
            }
        }

        const float distance = getDistanceOnStage();
        const uint32_t steps = project.GetUndo().GetUndoCount();
        // With Control the objects must follow the mouse exactly. Without it they may settle
        // elsewhere, which only the Snap drag expects.
        const uint32_t modifiers = kind == Kind::Snap ? 0 : uint32_t(Window::Control);
        useMouse(MouseEvent::LeftDown, way.front());
        for (const Vector2i& position : way) useMouse(MouseEvent::Move, position, modifiers);
        // Where it snaps isn't worked out here. The preview is asked while the button is still
        // down, and the release then has to put things just where it showed them.
        if (kind == Kind::Snap) expected = look(handler.GetPreview().value_or(Matrix4f()));
        useMouse(MouseEvent::LeftUp, way.back(), modifiers);
        expectAt(expected, name);
        // Turning each is left out, as pieces that turn about centres of their own may well change
        // the distance between the first and the last.
        if (settings.GetModelSpace() == ModelSpace::Plot && kind != Kind::TurnEach) {
            EXPECT_NEAR(getDistanceOnStage(), distance, 1e-3f) << name << " takes apart what hangs together";
        }
        // However many objects moved and however many mouse events it took, the user must be able
        // to take it back in one step.
        EXPECT_EQ(project.GetUndo().GetUndoCount(), steps + 1) << name;
        project.GetUndo().Undo();
        expectAt(before, "undone");
    };

    for (const ViewKind& kind : Views) {
        for (const State& state : States) {
            if (kind.isPlotOnly && !state.isArrangedOnPlots) continue;
            if (kind.space != ModelSpace::Plot && state.isOnPlotsAlone) continue;
            SCOPED_TRACE(std::string(kind.name) + ", " + state.name);
            {
                ViewGate::Input gate;
                while (!project.Objects.IsEmpty()) project.Objects.Remove(project.Objects[0]);
                // Cleared before the scene is built, so building may leave steps behind. Drags
                // only compare the count before and after.
                project.GetUndo().Clear();
                // The custom values are set for all views alike. It is the orthographic projection
                // that takes the perspective from the second one.
                settings.Type.Set(kind.type, false);
                settings.CustomProjection.Set(SimulatorView::Projections::Orthographic, false);
                settings.CustomFaceStyle.Set(SimulatorView::FaceStyles::Wireframe, false);
                settings.CustomModelSpace.Set(kind.space, false);
                Stage stage{project};
                state.build(stage);
            }
            updateHandles();
            // The button toggles, so it is pressed only when the state differs. Later scenes of
            // the same view find the switch as they need it.
            if (navigator.IsPlotOnly() != kind.isPlotOnly) {
                // The button at the upper right of the frame, once a frame has drawn it.
                const Core::Types::Composite::Rect frame =
                    UI::Support::SelectionHandles(settings, size, navigator.GetSelection().bounds).GetFrame();
                const Vector2i button{frame.right - 12, frame.top - 20};
                // A hint means that the button lies under the mouse. The move is repeated because
                // the button can't react to it before it has been drawn.
                ASSERT_TRUE(driver.WaitFor([&] {
                    useMouse(MouseEvent::Move, button);
                    return !view.GetWidgets().GetHint().IsEmpty();
                }));
                useMouse(MouseEvent::LeftDown, button);
                useMouse(MouseEvent::LeftUp, button);
                ASSERT_TRUE(navigator.IsPlotOnly());
            }
            drag(Kind::Move, "move");
            drag(Kind::Snap, "snap");
            // Views that aren't aligned with an axis are only tested for moves.
            if (!settings.IsAxisAligned()) continue;
            drag(Kind::Turn, "turn");
            if (Selection::Count(project).selectedAtTop > 1) drag(Kind::TurnEach, "turn each");
        }
    }
}

TEST_F(SimulatorViewNavigatorHandlerTest, TheNumbersOfADragTellWhereItSnaps) {
    ViewGate::Input gate;
    settings.Type.Set(SimulatorView::Types::Plot, false);
    Stage stage{project};
    stage.AddBox({3, 1, 1});
    stage.Select({stage.AddBox({0, 1, 0})});
    const Vector2i size = view.GetClientSize();
    auto getPixel = [&](const Vector3f& point) {
        return settings.GetPixel(point, uint32_t(size.x), uint32_t(size.y)).value_or(Vector2f());
    };
    // The way in pixels, 0.05 short of 3 in x and 0.05 past 1 in z. The text has to give the
    // snapped 3 and 1, not the 2.95 and 1.05 of the mouse.
    const Vector2f way = getPixel({2.95f, 0, 1.05f}) - getPixel({});
    UI::Support::Navigator& navigator = view.GetNavigator();
    UI::Support::SelectionBox box;
    navigator.GetHandler().BeginChange();
    navigator.GetHandler().MoveOnScreen({int32_t(way.x), int32_t(way.y)}, box);
    ASSERT_TRUE(navigator.GetHandler().SnapMove());
    EXPECT_EQ(navigator.GetStatusText().ToNative(), "X 3m   Y 0m   Z 1m");
    navigator.GetHandler().EndChange();
}

/// Though the first click of each takes the whole group again.
TEST_F(SimulatorViewNavigatorHandlerTest, DoubleClicksReachWhatLiesInGroupsWithinGroups) {
    ViewGate::Input gate;
    settings.Type.Set(SimulatorView::Types::Plot, false);
    Stage stage{project};
    // The boxes reach one unit to either side: the first from -2.2 to -0.2, the last from 4 to 6.
    // The clicks below aim at these edges.
    Object *box = stage.AddBox({-1.2f, 1, 0}), *next = stage.AddBox({1.2f, 1, 0}), *other = stage.AddBox({5, 1, 0});
    Object* inner = stage.Group({box, next});
    // The outer group holds the inner one and the last box. A plain click anywhere on them selects
    // all of it.
    stage.Group({inner, other});
    const Vector2i size = view.GetClientSize();
    auto click = [&](const Vector3f& place, MouseEvent press = MouseEvent::LeftDown) {
        const auto pixel = settings.GetPixel(place, uint32_t(size.x), uint32_t(size.y)).value_or(Vector2f());
        for (MouseEvent kind : {press, MouseEvent::LeftUp}) {
            Window::Event event;
            view.OnMouse(event, kind, {int32_t(pixel.x), int32_t(pixel.y)}, {}, 0);
        }
    };
    // Sends what Windows sends: down, up, double click, up. The first press acts as an ordinary
    // click before the second arrives.
    auto doubleClick = [&](const Vector3f& place) {
        click(place);
        click(place, MouseEvent::LeftDoubleClick);
    };
    const Vector3f place{-0.2f, 1, 0}; // on an edge of the box
    doubleClick(place);
    // One level down: the inner group is selected together with its members, and what lies beside
    // it no longer is.
    EXPECT_TRUE(inner->Selected && box->Selected && !other->Selected);
    // The same place once more leads another level down, to the box alone.
    doubleClick(place);
    EXPECT_TRUE(box->Selected && !inner->Selected && !next->Selected);
    // On the left edge of the first box. This goes back to the outer group, so the next double
    // click starts from the top.
    click({-2.2f, 1, 0});
    ASSERT_TRUE(inner->Selected && other->Selected);
    doubleClick({4, 1, -0.3f}); // where the wedge that turns the group takes the first click
    // This box lies directly in the outer group, so one double click is enough.
    EXPECT_TRUE(other->Selected && !inner->Selected);
}

/// On every plot and on stage, though one of the trusses is drawn beside its place and carried.
TEST_F(SimulatorViewNavigatorHandlerTest, LampsHangOnTheTrussOnWhichTheyAreDropped) {
    auto& handler = static_cast<UI::Windows::SimulatorViewNavigatorHandler&>(view.GetNavigator().GetHandler());
    const Vector2i size = view.GetClientSize();
    // The pixel of a point on the object's own x axis, so many units from its centre. It uses the
    // place at which the view shows the object, which includes what carries it and how it is drawn
    // on a plot.
    auto getPixel = [&](const Object& object, float right) {
        const ExtentView shown = settings.GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get());
        const Vector3f place = Vector3f::TransformBy({right, 0, 0}, object.GetViewTransformation(shown));
        return settings.GetPixel(place, uint32_t(size.x), uint32_t(size.y)).value_or(Vector2f());
    };
    auto drag = [&](const Object& object, const Object& truss, float end = 0) {
        // With an end of zero, centre goes to centre. Otherwise the left end of what is dragged
        // meets the right end of the truss: at a length of 2, the point at -1 is dropped on the
        // one at +1.
        const Vector2f from = getPixel(object, -end), to = getPixel(truss, end);
        UI::Support::SelectionBox box;
        handler.BeginChange();
        handler.MoveOnScreen({int32_t(to.x - from.x), int32_t(to.y - from.y)}, box);
        // Without a snap there is nothing to commit, but the change has to be ended all the same.
        if (handler.SnapMove()) handler.CommitMoveSnap();
        handler.EndChange();
    };
    const auto prototype = Library::ExampleFixtures::MakeEllipse(nullptr);
    for (const ViewKind& kind : {Views[1], Views[3]}) {
        SCOPED_TRACE(kind.name);
        ViewGate::Input gate;
        while (!project.Objects.IsEmpty()) project.Objects.Remove(project.Objects[0]);
        settings.Type.Set(kind.type, false);
        settings.CustomProjection.Set(SimulatorView::Projections::Orthographic, false);
        Stage stage{project};
        Truss* trusses[] = {stage.Add(Truss::CreateGeneric(&project, Truss::Types::BarSection), {0, 5, 0}),
                            stage.Add(Truss::CreateGeneric(&project, Truss::Types::BarSection), {0, 5, 3})};
        trusses[1]->Object::MotionFixture.Set(stage.AddTurntable({0.5f, 0, 3.5f}), false);
        stage.MoveOnPaper({trusses[1]});
        stage.Select({trusses[0]});
        Model::Operations::InsertFixtureOperation::Run(project, *prototype, {});
        // Depends on the order above: the two trusses are 0 and 1, the turntable is 2, and the
        // inserted lamp follows.
        Object* lamp = project.Objects[3];
        // From here the steps are counted from zero.
        project.GetUndo().Clear();

        // Expresses the object's place in the coordinates of the truss, both as drawn from the top
        // and in the free view. The truss runs along its x axis, so z must be zero, while x and y
        // are left open.
        auto expectOn = [&](const Truss& truss, const Object* object) {
            for (PlotView plot : {PlotView::Top, PlotView::Free}) {
                Matrix4f toTruss = truss.GetPlotTransformation(plot, ModelSpace::Plot, true);
                toTruss.Invert();
                const Vector3f place =
                    (object->GetPlotTransformation(plot, ModelSpace::Plot, true) * toTruss).GetTranslation();
                EXPECT_NEAR(place.z, 0, 1e-3f) << (plot == PlotView::Top ? "drawn" : "hung") << " beside the truss";
            }
            if (object == lamp) {
                // Hanging on a truss also means being carried by whatever carries it.
                EXPECT_EQ(lamp->FindMotionFixture(), truss.FindMotionFixture());
            }
        };
        expectOn(*trusses[0], lamp);
        // First to the carried truss, then back: one step after the first drag and two after the
        // second, hence 2 - i.
        for (int i : {1, 0}) {
            stage.Select({lamp});
            drag(*lamp, *trusses[i]);
            expectOn(*trusses[i], lamp);
            EXPECT_EQ(project.GetUndo().GetUndoCount(), uint32_t(2 - i));
        }
        while (project.GetUndo().GetUndoCount()) project.GetUndo().Undo();
        expectOn(*trusses[0], lamp);

        // Nor does it matter to another truss that prolongs them, with what hangs on it. Its tubes don't go through the
        // middle, where the ends meet.
        for (Truss* truss : trusses) truss->Type.Set(Truss::Types::RectangularSection, false);
        Truss* next = stage.Add(Truss::CreateGeneric(&project, Truss::Types::RectangularSection), {0, 0, -3});
        Object* load = stage.AddBox({0, -1, -3});
        for (const Truss* truss : {trusses[1], trusses[0]}) {
            // Needed because Select only adds, and the lamp would otherwise come along.
            Selection::Clear(project);
            stage.Select({next, load});
            drag(*next, *truss, next->SectionLength / 2);
            expectOn(*truss, next);
            // The load was only selected together with the truss, not dragged by itself. It has to
            // end up in line all the same.
            expectOn(*truss, load);
        }
        for (Truss* truss : trusses) truss->Type.Set(Truss::Types::BarSection, false);
        Selection::Clear(project);
        stage.Select({lamp});

        // Nor that the truss on which a lamp hung has gone first.
        drag(*lamp, *trusses[1]);
        const Matrix4f place = trusses[1]->Transformation;
        // Set directly and not by a drag, so the lamp isn't taken along and stays behind at a
        // place where there is no truss any more.
        trusses[1]->Transformation.Set(place * Matrix4f::Translation(0, 0, 20), false);
        drag(*lamp, *trusses[0]);
        expectOn(*trusses[0], lamp);
        trusses[1]->Transformation.Set(place, false);
        Selection::Clear(project);
        if (kind.space != ModelSpace::Plot) continue;

        // Drawn by itself in another place, and turned.
        stage.MoveOnPaper({lamp});
        // The first element of a rotation about y is its cosine. Comparing it before and after
        // shows that the drop doesn't turn the lamp on stage.
        const float heading = lamp->Transformation.Get()[0];
        stage.Select({lamp});
        drag(*lamp, *trusses[1]);
        expectOn(*trusses[1], lamp);
        EXPECT_NEAR(lamp->Transformation.Get()[0], heading, 1e-3f);

        MotionFixture* winch = stage.AddTurntable({4, 0, 4});
        lamp->MotionFixture.Set(winch, false);
        drag(*lamp, *trusses[0]);
        // A carrier given to the lamp itself outlasts the drop. The usual check can't be used
        // here, as it asks for the carrier of the truss.
        EXPECT_EQ(lamp->FindMotionFixture(), winch) << "its own";
    }
}

TEST_F(SimulatorViewNavigatorHandlerTest, LampsHangBesideTheOneOnWhichTheyAreDropped) {
    auto& handler = static_cast<UI::Windows::SimulatorViewNavigatorHandler&>(view.GetNavigator().GetHandler());
    ViewGate::Input gate;
    while (!project.Objects.IsEmpty()) project.Objects.Remove(project.Objects[0]);
    settings.Type.Set(SimulatorView::Types::Custom, false);
    settings.CustomProjection.Set(SimulatorView::Projections::Perspective, false);
    ViewPlacement placement = settings.Camera->GetViewPlacement();
    // From near the floor up to the truss, so the lamps are seen at a slant and not from above.
    placement.LookAt({2, 1, 9}, {0, 5, 0});
    settings.Camera->SetViewPlacement(placement);
    Stage stage{project};
    stage.Add(Truss::CreateGeneric(&project, Truss::Types::BarSection), {0, 5, 0});
    Object *dragged = stage.Add(Library::ExampleFixtures::MakeSpot(&project), {-0.8f, 4.95f, 0}),
           *other = stage.Add(Library::ExampleFixtures::MakeSpot(&project), {0.6f, 4.95f, 0});
    stage.Select({dragged});
    view.Run(UI::Windows::Command::ControlPane); // looks at the selection before
    const Vector2i size = view.GetClientSize();
    const Vector3f middle = other->GetExtent({}).GetCentre();
    const Vector2f pixel = settings.GetPixel(middle, uint32_t(size.x), uint32_t(size.y)).value_or(Vector2f());
    Vector2i position{int32_t(pixel.x), int32_t(pixel.y)};
    ASSERT_EQ(view.PickObject(position), other);
    // The lamp has to arrive within 0.05 of the other along the truss and hang at the same height
    // of 4.95. The point under the mouse lies on the other lamp's body and can't simply be taken
    // as the place.
    auto drop = [&] {
        ASSERT_TRUE(handler.PreviewDrop(position));
        handler.Drop();
        const Vector3f place = dragged->Transformation.Get().GetTranslation();
        EXPECT_NEAR(place.x, 0.6f, 0.05f);
        EXPECT_NEAR(place.y, 4.95f, 1e-3f);
        EXPECT_NEAR(place.z, 0, 0.05f);
    };
    drop();
    // Puts the lamp back, so the second drop doesn't pass merely because the first succeeded.
    project.GetUndo().Undo();
    while (view.PickPoint(position)) ++position.y;
    // No point can be picked here any more, though the lamp still can. The drop has to manage
    // without a point in space.
    ASSERT_EQ(view.PickObject(position), other) << "below its edge, with nothing behind it";
    drop();
}

TEST_F(SimulatorViewNavigatorHandlerTest, ZoomingLeadsToWhatStandsBehindTheTarget) {
    ViewGate::Input gate;
    const Vector3f place{2, 1, -20};
    Stage stage{project};
    stage.Select({stage.AddBox(place)});
    // The line from the camera at z 10 to the place at z -20 passes z 5 at x = 2 * 5 / 30 = 0.33,
    // well within this box. Zooming has to get past it.
    stage.AddBox({0.3f, 1, 5}); // a wall before both
    const Vector2i size = view.GetClientSize();
    auto getPixel = [&] { return settings.GetPixel(place, uint32_t(size.x), uint32_t(size.y)).value_or(Vector2f()); };
    for (bool isFlat : {false, true}) {
        for (bool atSelection : {false, true}) {
            SCOPED_TRACE(testing::Message() << isFlat << atSelection);
            settings.Type.Set(isFlat ? SimulatorView::Types::Wireframe : SimulatorView::Types::Custom, false);
            ViewPlacement placement = settings.Camera->GetViewPlacement();
            // The target is 10 away and the place about 30, so the camera must not come to a halt
            // at the target.
            placement.LookAt({0, 1, 10}, {0, 1, 0});
            settings.Camera->SetViewPlacement(placement);
            view.Run(UI::Windows::Command::ControlPane); // looks at the selection before
            const Vector2f pixel = getPixel();
            UI::Support::NavigatorHandler& handler = view.GetNavigator().GetHandler();
            for (int i = 0; i < 40; ++i) {
                constexpr auto Type = UI::Support::NavigationType::Orbit;
                if (atSelection) {
                    handler.Zoom(Type, 80, true);
                } else {
                    handler.ZoomAt(Type, int32_t(pixel.x), int32_t(pixel.y), 80, false);
                }
            }
            // The place is projected again with the camera as it is now. It may drift a little,
            // but has to stay under the mouse by and large.
            const Vector2f off = getPixel() - pixel;
            EXPECT_LT(std::hypot(off.x, off.y), 50) << off.x << ' ' << off.y;
            EXPECT_LT(settings.Camera->focalDistance, 1);
            // Without perspective the picture can grow while the camera stays where it is, so its
            // position isn't checked.
            if (isFlat) continue;
            // It started about 30 away.
            EXPECT_LT((settings.Camera->Transformation.Get().GetTranslation() - place).GetLength(), 3);
        }
    }
}

TEST_F(SimulatorViewNavigatorHandlerTest, ZoomingOutOfADetailTakesNoLeaps) {
    ViewGate::Input gate;
    settings.Type.Set(SimulatorView::Types::Live, false);
    // The stage is only a temporary. The box belongs to the project and stays.
    Stage{project}.AddBox({0, 1, -30}); // under the mouse, far behind
    ViewPlacement placement = settings.Camera->GetViewPlacement();
    placement.LookAt({0, 1, 2}, {0, 1, 0});
    settings.Camera->SetViewPlacement(placement);
    const Vector2i middle{view.GetWidth() / 2, view.GetHeight() / 2};
    // Makes sure that there is something to pick. Without it the test would pass without trying
    // the case.
    ASSERT_TRUE(view.PickPoint(middle));
    view.GetNavigator().GetHandler().ZoomAt(UI::Support::NavigationType::Orbit, middle.x, middle.y, -40, false);
    // The target is 2 away and the box 32. A step of 5 percent is 0.1 when measured by the target,
    // but 1.6 when measured by the box, and that would fail here.
    EXPECT_NEAR(settings.Camera->Transformation.Get().GetTranslation().z, 2.1f, 0.1f);
}
