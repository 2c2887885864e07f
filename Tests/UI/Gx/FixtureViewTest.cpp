/*
 * Puts a moving head, a lamp and a ball into a project and checks how they look and what a click
 * on them finds. Render draws the current view into a window surface of a fixed size; Pick
 * projects a point to a pixel of that same size and asks the viewport what is there. Both go
 * through one ViewportRenderer, so changes to the project between calls must reach its scene.
 * SetView replaces the view, and tests set its type, camera or layers afterwards. The project owns
 * the objects, and the fixture keeps plain pointers to them.
 */
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/ModelResources.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Gx/Overlays/ViewColors.h"
#include "UI/Gx/Picture.h"
#include "UI/Gx/SceneFixture.h"
#include "UI/Gx/ViewportRenderer.h"

namespace UI::Gx {

using namespace Core;
using namespace Model::Base;
using Core::Types::Composite::Vector2f;

namespace {

using Types = SimulatorView::Types;
using Axes = LightingFixturePart::Axes;

/// A moving head that is turned, a lamp with barn doors, and a glowing ball.
class FixtureView : public SceneFixture {
  protected:
    static constexpr int32_t Width = 320, Height = 180;

    // Places the three side by side at x = -0.6, 0 and 0.6, so that none hides another from the
    // front. Parts name their host by index, so a host is added before what hangs on it: base 0,
    // then the part that pans, then the one that tilts.
    void SetUp() override {
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
        auto moving = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
        AddPart(*moving, {200, 0.35f, 0.25f, 0.12f, 0}, -1, Axes::None, {}, {});
        AddPart(*moving, {220, 0.06f, 0.15f, 0.4f, 0.3f}, 0, Axes::Pan, {0, -0.12f, 0}, {0, -1, 0});
        AddPart(*moving, {100, 0.26f, 0.26f, 0.45f, 0.15f}, 1, Axes::Tilt, {0, -0.445f, 0}, {1, 0, 0});
        head = Insert(std::move(moving), {-0.6f, 0.3f, 0});

        auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::Conventional);
        AddPart(*lamp, {102, 0.22f, 0.22f, 0.35f, 0.18f}, -1, Axes::None, {}, {});
        can = Insert(std::move(lamp), {0, 0, 0});
        // Done after Insert, because the aperture point is asked of a body that FinishReading has
        // seen. The geometry is built last, from the position and size set here.
        LightingFixtureAccessoryBody& doors = *can->AccessoryBody.Get();
        doors.Kind = LightingFixtureAccessoryBody::Kinds::BarnDoors;
        doors.Position = can->Parts[0]->Body->GetAperturePoint();
        doors.Width = doors.Height = 0.18f;
        doors.BuildGeometry();

        auto shape = std::make_unique<LightingShape>(project.get());
        shape->Diameter.Load(0.3f);
        // Taken before the shape moves into the project, which keeps it alive from then on.
        ball = shape.get();
        shape->Transformation.Load(Matrix4f::Translation(0.6f, 0, 0));
        project->Objects.Insert(std::move(shape));
        SetView(Types::Wireframe, PlotView::Free);
    }

    struct Housing {
        uint32_t kind;
        float width, height, length, aperture;
    };
    void AddPart(LightingFixture& fixture, const Housing& housing, int32_t host, Axes axis, const Vector3f& origin,
                 const Vector3f& direction) {
        auto part = std::make_unique<LightingFixturePart>(project.get());
        part->Body->Kind = housing.kind;
        part->Body->Width = housing.width;
        part->Body->Height = housing.height;
        part->Body->Length = housing.length;
        part->Body->ApertureWidth = housing.aperture;
        part->HostPartIndex = host;
        part->HostAxis = axis;
        // Index 0 goes with parts that don't turn. Both turning parts use 1 and so share the one
        // entry that Turn writes.
        part->HostAxisIndex = axis == Axes::None ? 0 : 1;
        part->HostAxisOrigin = origin;
        part->HostAxisDirection = direction;
        part->HostAxisRange = 360;
        fixture.Parts.Add(std::move(part));
    }

    LightingFixture* Insert(std::unique_ptr<LightingFixture> fixture, const Vector3f& position) {
        // The parts must be complete by now; a fixture whose parts change later needs this call
        // again.
        fixture->FinishReading();
        fixture->Transformation.Load(Matrix4f::Translation(position));
        LightingFixture* added = fixture.get();
        project->Objects.Insert(std::move(fixture));
        return added;
    }

    void Turn(float pan, float tilt) {
        Model::RealTime::MechanicalState state;
        // Angles are given in degrees and stored as parts of half the range of 360: a pan of -40
        // becomes -0.22.
        state.axes.push_back({.pan = pan / 180, .tilt = tilt / 180});
        Document::WriteTransactionLock lock(project.get());
        head->PlaceParts(&state);
    }

    void SetView(Types type, PlotView axis) {
        // Builds a new view, so any type, camera or layer setting made on the former one is gone.
        view = SimulatorView::Create(project.get(), 1, {0.6f, 0.4f, 2.5f}, {0, -0.1f, 0});
        view->Type.Load(type);
        // Plot views up to Section turn the camera to their axis; for others it stays where Create
        // put it.
        if (axis <= PlotView::Section) view->Camera->SwingTo(axis);
    }

    Core::Types::Ref<Core::Imaging::Image> Render() {
        Device::Scope scope(renderer->GetDevice());
        WindowSurface surface(*renderer);
        surface.Resize(Width, Height);
        // The picture is read from the same surface before it goes out of scope, so each call
        // starts with a fresh window.
        viewport->Render(surface.BeginFrame(), *view);
        return surface.ReadFrame();
    }

    Object* Pick(const Vector3f& point) {
        // Uses the extent that Render uses, so a point lands on the pixel where it is seen. The
        // point must be one that can be projected, as the result is used unchecked. What is found
        // is whatever lies at that pixel, at any depth.
        auto pixel = RenderingContext::Create(*view, {}, Width, Height).ProjectToScreen(point);
        return viewport->PickObject(*view, {}, {Width, Height}, {int32_t(pixel->x), int32_t(pixel->y)});
    }

    std::unique_ptr<ViewportRenderer> viewport;
    std::unique_ptr<SimulatorView> view;
    LightingFixture *head = nullptr, *can = nullptr;
    LightingShape* ball = nullptr;
};

} // namespace

// Measures the head before it is turned and again after. A wireframe must match the same stored
// picture both times, and the extent changes in live space alone, not in screen space.
TEST_F(FixtureView, ShowsHousingsAtRestUnlessItIsLive) {
    auto getSize = [&](ModelSpace space) { return head->GetExtent({.space = space}).GetSize(); };
    const Vector3f atRest = getSize(ModelSpace::Live);
    ExpectPicture(Render(), "Fixtures");
    Turn(-40, 60);
    ExpectPicture(Render(), "Fixtures");
    EXPECT_EQ(getSize(ModelSpace::Screen), atRest);
    EXPECT_NE(getSize(ModelSpace::Live), atRest);
    SetView(Types::Plot, PlotView::Top);
    ExpectPicture(Render(), "FixturesPlot");
}

TEST_F(FixtureView, PicksAllThatBelongsToAFixture) {
    view->Type.Load(Types::Live);
    Render();
    EXPECT_EQ(Pick({0, 0, 0}), can);
    EXPECT_EQ(Pick({0.6f, 0, 0}), ball);
    // The front of the head, which hangs down and is then turned aside.
    const Vector3f below{-0.6f, 0.3f - 0.445f - 0.2f, 0};
    EXPECT_EQ(Pick(below), head);
    // The tilt lifts the hanging head to the horizontal and the pan swings it to the side, so
    // nothing is left at the old place.
    Turn(90, 90);
    EXPECT_EQ(Pick(below), nullptr);
}

// Compares the middle of the ball at 0 and at 2000 lumen. Without ambient light or light thrown by
// the ball, its own glow is what remains to be seen.
TEST_F(FixtureView, ShowsWhatGlowsByItself) {
    ball->ThrowsLight.Set(false);
    view->Type.Load(Types::Live);
    // Automatic exposure would adapt to each picture, and the two brightnesses could not be
    // compared.
    view->Camera->AutomaticExposure.Load(false);
    view->Camera->AmbientLighting.Load(0);
    auto getCenter = [&](float lumen) {
        // Starts from the present parameters and changes a few. The radius of 0.15 matches the
        // ball's diameter of 0.3.
        LightSphereRealTimeParameters light = ball->GetLightSphere()->GetState().Parameters;
        light.Transformation = ball->Transformation;
        light.Color = {1, 0, 0};
        light.Lumen = lumen;
        light.Radius = 0.15f;
        ball->GetLightSphere()->SetParameters(light);
        auto pixel = RenderingContext::Create(*view, {}, Width, Height).ProjectToScreen({0.6f, 0, 0});
        return Render()->GetRow(uint32_t(pixel->y))[size_t(pixel->x)];
    };
    const Core::Types::Color dark = getCenter(0), bright = getCenter(2000);
    EXPECT_LT(dark.red, 20);
    EXPECT_GT(bright.red, 150);
    EXPECT_GT(bright.red, bright.blue);
}

// The filter set starts empty. A fixture without a patch is shown all the same; once patched to a
// universe that the set lacks it disappears, and adding that universe brings it back.
TEST_F(FixtureView, HidesFixturesOfUniversesThatItsLayerSetLeavesOut) {
    auto universe = std::make_unique<DmxUniverse>(project.get());
    DmxUniverse* hidden = universe.get();
    project->DmxUniverses.Insert(std::move(universe));
    can->Controllers.Insert(std::make_unique<FixtureController>(*can));
    auto set = std::make_unique<FilterSet>(project.get());
    FilterSet* filter = set.get();
    project->FilterSets.Insert(std::move(set));
    view->Type.Load(Types::Live);
    view->LayerSet.SetNode(filter, false);
    EXPECT_EQ(Pick({0, 0, 0}), can) << "unpatched";
    can->Controllers[0]->Patch.Set(hidden, 1, false);
    EXPECT_EQ(Pick({0, 0, 0}), nullptr);
    filter->Add(*hidden, false);
    EXPECT_EQ(Pick({0, 0, 0}), can);
}

TEST_F(FixtureView, FollowsANewDefinition) {
    BodyRenderer& bodies = PrepareScene().GetBodies();
    const size_t count = bodies.GetInstances().size();
    {
        // The lock ends with this block, before the scene is prepared again.
        Document::WriteTransactionLock lock(project.get());
        head->Parts.Clear();
        AddPart(*head, {1, 0.2f, 0.2f, 0.4f, 0.15f}, -1, Axes::None, {}, {});
        head->FinishReading();
    }
    PrepareScene();
    // One housing takes the place of three, so two instances go. The bodies are the same object as
    // before, brought up to date by PrepareScene.
    EXPECT_EQ(bodies.GetInstances().size(), count - 2);
    view->Type.Load(Types::Live);
    EXPECT_EQ(Pick({-0.6f, 0.3f, 0}), head);
}

TEST_F(FixtureView, ShowsSymbolsAndLabelsOnPlots) {
    // The letter F tells every way in which a drawing can be turned over.
    auto symbol = std::make_unique<PlotSymbol>(project.get());
    auto makeShape = [](PlotSymbol::Shape::Types type, std::initializer_list<Core::Types::Composite::Vector2f> points) {
        PlotSymbol::Shape shape;
        shape.Type = type;
        for (auto point : points) shape.Vectors.Append(point);
        return shape;
    };
    using Shapes = PlotSymbol::Shape::Types;
    // A square of 0.4 with the letter in two strokes, the upright with the top bar and the middle
    // bar.
    symbol->SetShapes({makeShape(Shapes::Area, {{-0.2f, -0.2f}, {0.2f, -0.2f}, {0.2f, 0.2f}, {-0.2f, 0.2f}}),
                       makeShape(Shapes::Polyline, {{-0.1f, -0.15f}, {-0.1f, 0.15f}, {0.1f, 0.15f}}),
                       makeShape(Shapes::Polyline, {{-0.1f, 0}, {0.05f, 0}})});
    can->PlotSymbol.Set(std::move(symbol));
    can->Unit.Set(u"7"_s);
    can->Circuit.Set(u"B12"_s);
    can->Channel.Set(101);
    can->Selected.Load(true);
    head->Unit.Set(u"1"_s);
    SetView(Types::Plot, PlotView::Top);
    ExpectPicture(Render(), "PlotSymbols");
    // At x = 0.15 the point is outside the housing, which reaches 0.11, but inside the symbol,
    // which reaches 0.2. So the symbol itself can be hit.
    EXPECT_EQ(Pick({0.15f, 0, 0.15f}), can);
    // Beyond the symbol's edge at 0.2, where the label stands; the label is found as an object of
    // its own.
    EXPECT_EQ(Pick({0, 0, 0.34f}), can->PlotBlock.Get());
    can->Hidden.Set(true);
    EXPECT_EQ(Pick({0, 0, 0.34f}), nullptr) << "a label hides with its fixture";
    can->Hidden.Set(false);
    // Three radians are a little short of a half turn, which shows whether the letter and the
    // labels follow or stay upright.
    can->Transformation.Set(Matrix4f::RotationY(3) * Matrix4f::Translation(0, 0, -0.2f));
    ExpectPicture(Render(), "PlotSymbolsTurned");
    SetView(Types::Plot, PlotView::Front);
    can->PlotSymbolUse.Set(LightingFixture::PlotSymbolUses::Always);
    ExpectPicture(Render(), "PlotSymbolsFront");

    auto placed = std::make_unique<Symbol>(project.get());
    // A clone, since the lamp keeps its own symbol.
    placed->PlotSymbol.Set(can->PlotSymbol->Clone(project.get()));
    placed->Transformation.Load(Matrix4f::Translation(0.6f, 0.3f, 0));
    placed->Unit.Load(u"Point 8"_s);
    Annotation& label = *placed->UnitAnnotation.Get();
    label.PlotFrontTransformation.Load(Matrix4f::Translation(-0.15f, -0.6f, 0));
    project->Objects.Insert(std::move(placed));
    ExpectPicture(Render(), "PlacedSymbol");
    // What is measured of a label is what is drawn.
    const auto extent = label.GetExtent(view->GetExtentView(PrimitiveFontTextMetrics::Get()));
    const float left = extent.minimum.x, middle = extent.GetCentre().y;
    // Just inside the measured left edge the label is hit, and a little outside it is not, so the
    // measured text and the drawn text agree.
    EXPECT_EQ(Pick({left + 0.01f, middle, 0}), &label);
    EXPECT_NE(Pick({left - 0.06f, middle, 0}), &label);
    // Where there is no symbol, labels hang below the housing.
    head->Channel.Set(5);
    const ExtentView front = view->GetExtentView(PrimitiveFontTextMetrics::Get());
    // The label has to clear the housing at half the symbol scale, too: its top stays under the
    // housing's lowest point.
    for (float scale : {1.0f, 0.5f}) {
        head->PlotSymbolScale.Set(scale);
        EXPECT_LT(head->PlotBlock->GetExtent(front).maximum.y, head->GetExtent(front).minimum.y);
    }
    // Changes the type alone, which keeps the camera of the front view; SetView would start over.
    view->Type.Load(Types::Wireframe);
    ExpectPicture(Render(), "PlacedSymbolWireframe");
}

// Draws the lamp with and without its number and asks for some difference. No stored picture is
// needed, and the lamp upside down must show its number as well.
TEST_F(FixtureView, HousingsOfPlotsFromTheTopShowTheirNumbers) {
    SetView(Types::Plot, PlotView::Top);
    for (float angle : {0.0f, 3.14159f}) { // hanging and standing
        can->Transformation.Set(Matrix4f::RotationX(angle));
        can->Unit.Set(u"7"_s);
        const auto numbered = Render();
        can->Unit.Set({});
        EXPECT_FALSE(std::ranges::equal(numbered->GetPixels(), Render()->GetPixels())) << angle;
    }
}

TEST_F(FixtureView, TiesTheLabelOfAFrontMountToItsOwnSymbol) {
    // Takes half the width and half the height. The first corner is repeated at the end to close
    // the line.
    auto makeSymbol = [&](float x, float y) {
        PlotSymbol::Shape outline;
        outline.Type = PlotSymbol::Shape::Types::Polyline;
        for (auto corner : {Vector2f(-x, -y), Vector2f(x, -y), Vector2f(x, y), Vector2f(-x, y), Vector2f(-x, -y)}) {
            outline.Vectors.Append(corner);
        }
        auto symbol = std::make_unique<PlotSymbol>(project.get());
        symbol->SetShapes({std::move(outline)});
        return symbol;
    };
    can->PlotSymbol.Set(makeSymbol(0.1f, 0.15f));
    auto scroller = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount);
    scroller->PlotSymbol.Set(makeSymbol(0.15f, 0.03f));
    scroller->Circuit.Load(u"B12"_s);
    // Moves the label well away from both symbols, so the picture shows which of them it is tied
    // to.
    scroller->PlotBlock->PlotTopTransformation.Load(Matrix4f::Translation(0.4f, 0, 0.3f));
    // The mount learns its host before the host takes it over, after which the pointer here is
    // empty.
    scroller->HostFixture.Set(can, false);
    can->FrontMount.Set(std::move(scroller));
    SetView(Types::Plot, PlotView::Top);
    ExpectPicture(Render(), "PlotSymbolOfAFrontMount");
}

// A blue filter colors the fixture when two things come together: the fixture asks for it and the
// space is that of a plot. In each other case tried here the fill stays white. The second half
// looks for the text on that fill in rendered pictures.
TEST_F(FixtureView, FillsFixturesOfAPlotWithTheColorOfTheirFilters) {
    RenderingContext context;
    context.view.modelSpace = ModelSpace::Plot;
    auto filter = std::make_unique<Filter>(project.get());
    filter->Color.Load(FilterColor::FromSrgb(Core::Types::Color(0, 0, 255)));
    can->SlotFrames.Set(std::make_unique<FrameList>(project.get()));
    can->SlotFrames->Add(std::move(filter));
    EXPECT_EQ(ViewColors::Get(context, *can).fill, Core::Types::Color::White());
    can->PlotSymbolColorByFilter.Set(true);
    const ViewColors colors = ViewColors::Get(context, *can);
    EXPECT_GT(colors.fill.blue, 240);
    EXPECT_LT(colors.fill.red, 40);
    // Text on the blue fill turns white, while text beside the symbol keeps its usual color
    // because it stands on the paper.
    EXPECT_EQ(colors.textOnFill, Core::Types::Color::White()) << "can't be read";
    EXPECT_EQ(colors.text, Core::Types::Color()) << "of what stands beside it";
    context.view.modelSpace = ModelSpace::Screen;
    EXPECT_EQ(ViewColors::Get(context, *can).fill, Core::Types::Color::White());

    // Also where the plot shows it, turned, beside its place.
    can->Transformation.Set(Matrix4f::RotationY(3));
    // The casts give both pointers one type, as the list needs. Fixture and label are moved
    // together, and for the top plot alone.
    for (Object* each : {static_cast<Object*>(can), static_cast<Object*>(can->GetLabel())}) {
        each->Transform(Placement::PlotTop, Matrix4f::Translation(0.3f, 0, 0), TransformMode::AboutOrigin, false);
    }
    SetView(Types::Plot, PlotView::Top);
    // Blue has hardly any red, so white text on it raises the sum. Even a fully white picture
    // gives 320 * 180 * 255 = 14688000, which fits an int.
    auto measureRed = [&] {
        const auto picture = Render();
        int sum = 0;
        for (const Core::Types::Color& pixel : picture->GetPixels()) sum += pixel.red;
        return sum;
    };
    const int unnumbered = measureRed();
    can->Unit.Set(u"8"_s);
    EXPECT_GT(measureRed(), unnumbered) << "white on blue";

    PlotSymbol::Shape shape;
    for (auto [x, y] : {std::pair{-0.3f, -0.3f}, {0.3f, -0.3f}, {0.3f, 0.3f}, {-0.3f, 0.3f}}) {
        shape.Vectors.Append({x, y});
    }
    can->PlotSymbol.Set(std::make_unique<PlotSymbol>(project.get()));
    can->PlotSymbol->SetShapes({shape});
    can->PlotSymbol->FixtureShowWattage.Load(true);
    can->Rating.Set(750);
    can->PlotSymbolShowWattage.Set(false);
    // Measured anew because the new symbol changes the picture. The unit stays the same in both,
    // so the extra red comes from the wattage.
    const int plain = measureRed();
    can->PlotSymbolShowWattage.Set(true);
    EXPECT_GT(measureRed(), plain) << "its power, too";
}

// Gives the lamp a symbol that reaches 0.1 from its middle and a bolt symbol of half that size,
// then tries all four sides against all four places.
TEST_F(FixtureView, MarksTheSideOfThePowerConnector) {
    auto makeSquare = [&](float half) {
        PlotSymbol::Shape shape;
        for (auto [x, y] : {std::pair{-half, -half}, {half, -half}, {half, half}, {-half, half}}) {
            shape.Vectors.Append({x, y});
        }
        auto symbol = std::make_unique<PlotSymbol>(project.get());
        symbol->SetShapes({shape});
        return symbol;
    };
    ModelResources resources;
    resources.powerBolt = makeSquare(0.05f);
    can->PlotSymbol.Set(makeSquare(0.1f));
    SetView(Types::Plot, PlotView::Top);
    // Towards the back, the right, the front and the left.
    const Vector3f places[] = {{-0.06f, 0, -0.16f}, {0.16f, 0, -0.06f}, {0.06f, 0, 0.16f}, {-0.16f, 0, 0.06f}};
    // Each place is the one before it turned by 90 degrees. All lie 0.16 out, past the symbol's
    // edge at 0.1, so a hit there can come from the bolt alone. Sides count from 1, hence the i -
    // 1.
    for (int32_t side = 1; side <= 4; ++side) {
        can->PowerConnectorLocation = side;
        for (int32_t i = 1; i <= 4; ++i) {
            EXPECT_EQ(Pick(places[i - 1]) == can, i == side) << side << " " << i;
        }
    }
}

} // namespace UI::Gx
