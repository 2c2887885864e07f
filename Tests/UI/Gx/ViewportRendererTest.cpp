/*
 * Renders a small stage of four bodies through a ViewportRenderer and compares the outcome with
 * named pictures, with another rendering of the same scene, or with values worked out from the
 * geometry. The fixture builds the scene first; a test then chooses a view with SetView, changes
 * properties or materials, and calls Render or a picking method. SetView replaces the view object,
 * so settings on the view and its camera have to come after it. The viewport stays the same
 * between the renderings of a test, and several tests are about what it carries over from one to
 * the next.
 */
#include "UI/Gx/ViewportRenderer.h"

#include "Model/Base/Fixtures/LightBeam.h"
#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Trusses/Truss.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Picture.h"
#include "UI/Gx/SceneFixture.h"

#include <bit>
#include <set>

namespace UI::Gx {

using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::Composite::Rect;
using Core::Types::Composite::Vector2i;

namespace {

using Types = SimulatorView::Types;

/// A small stage: a deck with a box and a column on it, and a wall behind them.
class Viewport : public SceneFixture {
  protected:
    // The rectangles and probe positions in the tests are written for this size; another one moves
    // what they hit.
    static constexpr int32_t Width = 320, Height = 180;

    void SetUp() override {
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
        // The position is the middle of a box. Centred at -0.1 and 0.2 high, the deck has its top
        // at height 0, and the box, centred at 0.75 and 1.5 high, stands exactly on it.
        deck = Add(11, {0, -0.1f, 0}, {90, 60, 40}, [](auto& builder) { builder.AddBox({8, 0.2f, 5}); });
        box = Add(12, {-1.5f, 0.75f, 0.5f}, {200, 30, 30}, [](auto& builder) { builder.AddBox({1.5f, 1.5f, 1.5f}); });
        // Unlike the boxes, this shape starts at its own origin and goes up by 3, so it is placed
        // at height 0 and not at half its height.
        column = Add(13, {2, 0, 0}, {60, 90, 200}, [](auto& builder) {
            builder.AddShapeBetweenPoints({.end = {0, 3, 0}, .startDiameter = 0.8f, .endDiameter = 0.8f, .sides = 24});
            builder.RefineEdges(30, false);
        });
        // With a depth of 0.2 around -2.4, the back of the wall is at -2.5, flush with the back
        // edge of the deck, which is 5 deep.
        wall = Add(14, {0, 1.5f, -2.4f}, {220, 220, 220}, [](auto& builder) { builder.AddBox({8, 3, 0.2f}); });
        SetView(Types::Custom, PlotView::Perspective);
    }

    /// On a layer of its own.
    Prop* Add(uint32_t key, const Vector3f& position, Color color, auto&& build) {
        // Separate layers let a test change the priority or the selectability of one body and
        // leave the others as they are.
        auto layer = std::make_unique<Layer>(project.get());
        layer->ScreenColor.Load(color);
        layer->PaperSolidColor.Load(color);
        auto prop = std::make_unique<Prop>(project.get());
        // The address is taken before the project becomes the owner. Moving the unique_ptr leaves
        // the prop where it is, so the pointer stays good for as long as the project keeps the
        // object.
        Prop* added = prop.get();
        added->Layer.SetNode(layer.get(), false);
        project->Layers.Insert(std::move(layer));
        ShareGeometry(*added->Body.Get(), GeometryKey(key), build);
        added->Transformation.Load(Matrix4f::Translation(position));
        project->Objects.Insert(std::move(prop));
        Device::Scope scope(renderer->GetDevice());
        // The entry holds addresses inside the prop and its layer. Both belong to the project by
        // now and have to live as long as the entry is in use.
        GetScene().GetBodies().Add({.object = added,
                                    .body = added->Body.Get(),
                                    .material = &added->Material,
                                    .color = &added->Layer.Get()->ScreenColor.Get()});
        return added;
    }

    // Starts from a fresh material at each call, so nothing chosen for an earlier one is carried
    // over. A test that paints a prop twice has to choose everything again.
    static void Paint(Prop* prop, auto&& choose) {
        Material material(prop->GetProject());
        choose(material);
        prop->Material.SetMaterial(&material, false);
    }

    // Creates a new view with the same starting camera each time, whatever the previous view had
    // been set to.
    void SetView(Types type, PlotView axis) {
        view = SimulatorView::Create(project.get(), 1, {5, 4, 9}, {0, 1, 0});
        view->Widgets.Load(false);
        view->Type.Load(type);
        // This relies on the order of the enumerators: an axis that comes after Section leaves the
        // camera where Create has put it.
        if (axis <= PlotView::Section) view->Camera->SwingTo(axis);
    }

    // Each picture gets a surface of its own, while the viewport that draws into it is the one of
    // the whole test. The frame is read back before the surface goes away.
    Ref<Image> Render(const ViewportOptions& options = {}) {
        Device::Scope scope(renderer->GetDevice());
        WindowSurface surface(*renderer);
        surface.Resize(Width, Height);
        viewport->Render(surface.BeginFrame(), *view, options);
        return surface.ReadFrame();
    }

    /// What a ray through the pixel meets first, computed from the triangles. One may lie behind all others.
    std::pair<Prop*, Vector3f> FindNearest(Vector2i pixel, const Prop* behind) const {
        // This is the independent answer for the picking tests: it uses the ray of the view and
        // the triangles of the model, but nothing that the renderer has drawn. Positions come in
        // threes, one triangle after another.
        Ray ray = view->GetPickRay(pixel, Width, Height);
        Prop* nearest = nullptr;
        Vector3f place;
        float shortest = INFINITY;
        for (Prop* prop : {deck, box, column, wall}) {
            // The body put behind counts as 1000 farther away, much more than the stage is deep,
            // so it wins only where the ray meets nothing else. Met at 10 it counts as 1010 and
            // loses to a box at 12. The place is computed from the true distance.
            const float priority = prop == behind ? 1000 : 0;
            const auto& positions = prop->Body->GetModel()->Positions;
            auto corner = [&](uint32_t i) { return Vector3f::TransformBy(positions[i], prop->Transformation); };
            for (uint32_t i = 0; i < positions.GetCount(); i += 3) {
                Vector3f a = corner(i), u = corner(i + 1) - a, v = corner(i + 2) - a;
                Vector3f normal = Cross(u, v), toOrigin = ray.origin - a, turned = Cross(toOrigin, ray.direction);
                // The sign of the slope tells from which side the triangle is met. Since the
                // distance and both s and t are divided by it, the signs cancel and triangles
                // count from either side.
                float slope = -Dot(ray.direction, normal);
                float distance = Dot(toOrigin, normal) / slope;
                float s = Dot(v, turned) / slope, t = -Dot(u, turned) / slope;
                // Written as the negation of what is wanted, so that a triangle parallel to the
                // ray is skipped: its slope is zero, the quotients become infinite or NaN, and a
                // comparison with NaN is false. s and t are the shares of the two edges u and v;
                // outside 0 to 1 in sum, the point lies beside the triangle.
                if (!(s >= 0 && t >= 0 && s + t <= 1 && distance > 0 && distance + priority < shortest)) continue;
                nearest = prop;
                shortest = distance + priority;
                place = ray.origin + ray.direction * distance;
            }
        }
        return {nearest, place};
    }

    std::unique_ptr<ViewportRenderer> viewport;
    std::unique_ptr<SimulatorView> view;
    // These only point at the props, which the project owns.
    Prop *deck = nullptr, *box = nullptr, *column = nullptr, *wall = nullptr;
};

} // namespace

TEST_F(Viewport, ShowsWireframes) {
    SetView(Types::Wireframe, PlotView::Free);
    column->Highlighted.Load(true);
    ExpectPicture(Render(), "Wireframe");
}

TEST_F(Viewport, ShowsAPlotAndWhereItsObjectsReallyStand) {
    SetView(Types::Plot, PlotView::Top);
    // On the plan the box is at (-1, 0, 1), while its real placement remains (-1.5, 0.75, 0.5).
    // The two differ so that the picture can tell them apart.
    box->PlotTopTransformation.Load(Matrix4f::Translation(-1, 0, 1));
    box->Selected.Load(true);
    ExpectPicture(Render(), "PlotTop");
    // Pictures to keep show the same drawing.
    box->Selected.Load(false);
    // With nothing selected any more, the option for still pictures must not change a single
    // pixel.
    ViewportOptions still;
    still.isStill = true;
    EXPECT_TRUE(std::ranges::equal(Render(still)->GetPixels(), Render()->GetPixels()));
}

/// Trusses are drawn by their outlines.
TEST_F(Viewport, ShowsAllLinesOfOneSidedBodiesOnPlots) {
    SetView(Types::Plot, PlotView::Front);
    auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
    // The address of the truss's material is taken before the truss moves into the project; only
    // the ownership moves, so it remains valid.
    MaterialProperty* const painted[] = {&box->Material, &truss->Material};
    project->Objects.Insert(std::move(truss));
    auto draw = [&](bool isDoubleSided) {
        Material material(project.get());
        material.DoubleSided.Load(isDoubleSided);
        // Both bodies get the same setting, so that a line lost with one-sided faces shows up for
        // the box as well as for the truss.
        for (MaterialProperty* property : painted) property->SetMaterial(&material, false);
        return Render();
    };
    EXPECT_TRUE(std::ranges::equal(draw(false)->GetPixels(), draw(true)->GetPixels()));
}

/// On a screen of small pixels nobody sees the steps of slanted lines, in a large picture everybody does.
TEST_F(Viewport, SmoothsTheLinesOfPicturesToKeep) {
    SetView(Types::Wireframe, PlotView::Perspective);
    // Smoothing mixes the color of a line with what is behind it and so adds shades in between.
    // The number of different colors measures that without a picture to compare with.
    auto countShades = [&](bool isStill) {
        ViewportOptions options;
        // The scale is the same for both pictures, so only isStill can make the difference.
        options.displayScale = 2;
        options.isStill = isStill;
        const Ref<Image> picture = Render(options);
        std::set<uint32_t> shades;
        for (const Color& color : picture->GetPixels()) shades.insert(std::bit_cast<uint32_t>(color));
        return shades.size();
    };
    EXPECT_GT(countShades(true), countShades(false));
}

TEST_F(Viewport, HidesLinesBehindSolidFacesOfAPlot) {
    SetView(Types::Custom, PlotView::Section);
    // Projection and model space are chosen one by one for a view of the type Custom, and only
    // after SetView, which would discard them.
    view->CustomProjection.Load(SimulatorView::Projections::Orthographic);
    view->CustomModelSpace.Load(ModelSpace::Plot);
    ExpectPicture(Render(), "PlotSection");
}

TEST_F(Viewport, ShowsSolidBodies) {
    box->Selected.Load(true);
    // A frame of 4 to 3 as high as the picture would be 240 of its 320 pixels wide, so the
    // camera's frame and the picture differ in shape.
    view->Camera->AspectRatio.Load(Camera::AspectRatios::Aspect4x3);
    ExpectPicture(Render(), "Solid");
}

TEST_F(Viewport, GivesTheLightItselfToTargetsOfFloats) {
    SetView(Types::Live, PlotView::Perspective);
    ViewportOptions options;
    options.quality = Quality::Offline;
    auto measure = [&](float ambientLighting) {
        view->Camera->AmbientLighting.Load(ambientLighting);
        Device::Scope scope(renderer->GetDevice());
        // Draws straight into a texture of half floats, as the eight-bit pixels that Render hands
        // back could not hold the plain amount of light.
        Ref<Texture> target = renderer->CreateTexture(
            {.name = "Light", .format = TextureFormat::Rgba16Float, .width = Width, .height = Height});
        viewport->Render(target, *view, options);
        // A single call has to finish the picture even at this quality; otherwise the pixel would
        // be read from an unfinished one.
        EXPECT_TRUE(viewport->IsComplete());
        uint16_t pixel[4] = {}; // on the wall
        EXPECT_TRUE(target->Read(std::as_writable_bytes(std::span(pixel)), Width / 2, Height / 3, 1, 1));
        // Decodes the green half float by hand: the bits above the tenth are the exponent with a
        // bias of 15, the lower ten the fraction. 0x3C00 gives 1 and 0x3800 gives 0.5. This holds
        // for positive normal numbers, which the lit wall is expected to give.
        return std::ldexp(1 + float(pixel[1] & 0x3FF) / 1024, (pixel[1] >> 10) - 15);
    };
    // The light goes with the square of the setting; no exposure makes up for it.
    EXPECT_NEAR(measure(1) / measure(0.5f), 4, 0.1f);
}

TEST_F(Viewport, ShowsAmbientLight) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    box->Selected.Load(true);
    ExpectPicture(Render(), "Live");
}

TEST_F(Viewport, ShowsTheSameOnADisplayOfHighRangeThatIsNoBrighter) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    ViewportOptions options;
    Ref<Image> ordinary = Render(options);
    options.output = ViewportOptions::Output::MakeHighRangeDisplay(1);
    Device::Scope scope(renderer->GetDevice());
    const Ref<Texture> target =
        renderer->CreateTexture({.format = TextureFormat::Rgba16Float, .width = Width, .height = Height});
    viewport->Render(target, *view, options);
    // Four half floats make one pixel of Rgba16Float, and the rows follow each other without gaps,
    // so the index is the same as in the ordinary picture.
    std::vector<std::array<uint16_t, 4>> pixels(Width * Height);
    ASSERT_TRUE(target->Read(std::as_writable_bytes(std::span(pixels)), 0, 0, Width, Height));
    // About 600 of the 57600 pixels are enough. As 320 is no multiple of 97, the samples fall into
    // changing columns.
    for (size_t i = 0; i < pixels.size(); i += 97) {
        const uint16_t half = pixels[i][0];
        // The same decoding with the fraction as a whole number: 0x3C00 gives 1024 * 2^-10 = 1.
        // Zero comes out as 2^-15, which is about 0.1 of 255 after encoding and disappears in the
        // tolerance.
        const float linear = std::ldexp(float(1024 + (half & 1023)), (half >> 10) - 25);
        // The target holds linear light, the ordinary picture sRGB values, so the curve has to be
        // applied before they can be compared. A linear 0.5 becomes about 0.735.
        const float encoded = linear <= 0.0031308f ? linear * 12.92f : 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f;
        EXPECT_NEAR(encoded * 255, ordinary->GetPixels()[i].red, 2) << i;
    }
}

TEST_F(Viewport, TellsHowFastItIs) {
    SetView(Types::Live, PlotView::Perspective);
    auto countGreen = [&](bool showsStatistics) {
        ViewportOptions options;
        options.showsStatistics = showsStatistics;
        const Ref<Image> picture = Render(options);
        // No body of the stage has a color like this bright green. The count of zero without
        // statistics proves it, and only that gives the second count a meaning.
        return std::ranges::count_if(picture->GetPixels(),
                                     [](Color pixel) { return pixel.green > 200 && pixel.red < 100; });
    };
    EXPECT_EQ(countGreen(false), 0);
    EXPECT_GT(countGreen(true), 50);
}

TEST_F(Viewport, ExposesLikeAnEyeThatGetsUsedToTheLight) {
    SetView(Types::Live, PlotView::Perspective);
    ViewportOptions options;
    options.quality = Quality::Minimal; // draws on only while it adapts
    view->Camera->AmbientLighting.Load(1);
    // Lets the eye get used to the brighter light first. Then the setting falls to 0.4, which
    // leaves 0.16 of the light, so there is something to adapt to.
    Render(options);
    view->Camera->AmbientLighting.Load(0.4f);
    Device::Scope scope(renderer->GetDevice());
    // The frames of the loop go to one surface, of which the last is read. Each turn moves the
    // time on, for the exposure approaches its goal as time passes, and Render returns false once
    // no further frame is needed.
    WindowSurface surface(*renderer);
    surface.Resize(Width, Height);
    while (viewport->Render(surface.BeginFrame(), *view, options)) options.time += 100;
    Ref<Image> adapted = surface.ReadFrame();

    // Who sees the scene for the first time is used to it at once.
    EXPECT_FALSE(ViewportRenderer(*project, *resources).Render(surface.BeginFrame(), *view, options));
    // The new renderer has no earlier exposure to start from, so its only frame shows the goal
    // that the adapted one must have reached.
    Ref<Image> first = surface.ReadFrame();
    for (size_t i = 0; i < first->GetPixels().size(); i += 97) {
        EXPECT_NEAR(adapted->GetPixels()[i].red, first->GetPixels()[i].red, 2) << i;
    }
}

TEST_F(Viewport, ShowsTheSameWhateverWasDrawnBefore) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    // An exposure that adapts would rightly depend on earlier frames. It is switched off so that
    // any difference left is a trace of what was drawn before.
    view->Camera->AutomaticExposure.Load(false);
    Paint(box, [](Material& material) { material.Luminance.Load(2000); });
    // Puts the glowing box in front of the deck, whose edge is at a depth of 2.5, and below its
    // top, where it lights the scene from another place than usual.
    box->Transformation.Load(Matrix4f::Translation(3, -1.5f, 4));
    ViewportOptions options;
    options.quality = Quality::AutomaticBalanced;
    Render(options);
    // The second picture changes the quality and hides the glowing box at once, so neither the
    // light nor anything kept for the other quality may remain.
    options.quality = Quality::Low;
    box->Hidden.Set(true, false);
    Ref<Image> after = Render(options);
    // A new renderer has no memory of the first picture. The two must agree exactly, not just
    // nearly.
    viewport = std::make_unique<ViewportRenderer>(*project, *resources);
    Ref<Image> fresh = Render(options);
    EXPECT_TRUE(std::ranges::equal(after->GetPixels(), fresh->GetPixels()));
}

TEST_F(Viewport, ShowsMirrors) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    auto mirror = ReflectionPlane::Create(project.get());
    // The plane of 7 by 4 stays within the deck of 8 by 5 and lies 0.005 above its top, so the two
    // surfaces don't coincide.
    mirror->Width.Load(7);
    mirror->Depth.Load(4);
    mirror->Transformation.Load(Matrix4f::Translation(0, 0.005f, 0));
    project->Objects.Insert(std::move(mirror));
    Paint(deck, [](Material& material) {
        material.BaseColor.Load(Color(120, 120, 120));
        material.Roughness.Load(0.05f);
        material.Metallic.Load(1);
    });
    ExpectPicture(Render(), "Mirror");
}

TEST_F(Viewport, ShowsWhatLiesBehindGlass) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    // The column is plain glass, the box tinted and frosted, so one picture covers both ways of
    // seeing the wall through a body.
    Paint(column, [](Material& material) { material.Transparency.Load(0.7f); });
    Paint(box, [](Material& material) {
        material.BaseColor.Load(Color(200, 60, 60));
        material.Transparency.Load(0.8f);
        material.Tint.Load(1);
        material.Frost.Load(1);
    });
    ExpectPicture(Render(), "Glass");
}

TEST_F(Viewport, ShowsTheSurfaceWhereItsPictureIsTransparent) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    view->Camera->AutomaticExposure.Load(false);
    auto render = [&](Color pixel, Material::AlphaModes mode, float luminance = 0) {
        // A picture of one pixel gives the whole surface the same color and alpha, so neither
        // mapping nor filtering plays a part.
        Ref<Image> picture = Image::CreateWithNewId(1, 1, true);
        picture->GetPixels()[0] = pixel;
        Paint(box, [&](Material& material) {
            material.Image.Load(ImageStoredImage::Create(picture, nullptr));
            material.AlphaMode.Load(mode);
            material.Luminance.Load(luminance);
        });
        return Render();
    };
    using enum Material::AlphaModes;
    // In the pairs below, a clear pixel on an opaque material has to look like a white one,
    // although its color is black. With a mask, an alpha of 200 has to count as fully covered
    // instead of letting some of the surface through.
    const Color black(0, 0, 0), clear(0, 0, 0, 0), edge(0, 0, 0, 200);
    const std::pair<Ref<Image>, Ref<Image>> alike[] = {{render(Color::White(), Opaque), render(clear, Opaque)},
                                                       {render(black, Mask), render(edge, Mask)},
                                                       {render(black, Opaque, 300), render(clear, Opaque, 300)}};
    for (const auto& [a, b] : alike) {
        for (size_t i = 0; i < a->GetPixels().size(); i += 31) {
            ASSERT_NEAR(a->GetPixels()[i].green, b->GetPixels()[i].green, 2) << i;
        }
    }
}

TEST_F(Viewport, GlowsOnlyWhereAPictureLeavesSomethingOfTheSurface) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    view->Camera->AutomaticExposure.Load(false);
    Ref<Image> holes = Image::CreateWithNewId(1, 1, true);
    // White with an alpha of zero: the picture leaves nothing of the box, and the strong luminance
    // must not show where it is missing.
    holes->GetPixels()[0] = {255, 255, 255, 0};
    for (Material::AlphaModes mode : {Material::AlphaModes::Mask, Material::AlphaModes::Blend}) {
        // The round before has hidden the box for its second picture.
        box->Hidden.Set(false, false);
        Paint(box, [&](Material& material) {
            material.Luminance.Load(5000);
            material.AlphaMode.Load(mode);
            material.Image.Load(ImageStoredImage::Create(holes, nullptr));
        });
        const Ref<Image> shown = Render();
        box->Hidden.Set(true, false);
        const Ref<Image> without = Render();
        for (size_t i = 0; i < shown->GetPixels().size(); i += 31) {
            ASSERT_NEAR(shown->GetPixels()[i].green, without->GetPixels()[i].green, 12) << i;
        }
    }
}

/// With a negative scale in its placement, a body shows its outside all the same.
TEST_F(Viewport, ShowsTheOutsideOfMirroredBodies) {
    SetView(Types::Live, PlotView::Perspective);
    view->Camera->AmbientLighting.Load(1);
    // With one-sided faces, a wrong idea of which side is the outside would make the near faces
    // vanish; two-sided ones would conceal it.
    Paint(box, [](Material& material) { material.DoubleSided.Load(false); });
    Ref<Image> plain = Render();
    // The scale stands first in the product and so works in the box's own space, before the box is
    // moved. The box is symmetric there, so it fills the same place as before and only the
    // orientation of its triangles is reversed.
    box->Transformation.Set(Matrix4f::Scaling(-1, 1, 1) * box->Transformation.Get(), false);
    Ref<Image> mirrored = Render();
    for (size_t i = 0; i < plain->GetPixels().size(); ++i) {
        ASSERT_NEAR(plain->GetPixels()[i].red, mirrored->GetPixels()[i].red, 3) << i;
    }
}

TEST_F(Viewport, RestsWhileAGeneratedPictureStaysTheSame) {
    SetView(Types::Live, PlotView::Perspective);
    // An exposure still adapting would ask for further frames and keep the viewport outdated for
    // another reason.
    view->Camera->AutomaticExposure.Load(false);
    auto generator = std::make_unique<TextureGenerator>(project.get());
    const Ref<Image>& picture = generator->GetTexture();
    Paint(box, [&](Material& material) { material.TextureGenerator.SetNode(generator.get(), false); });
    project->TextureGenerators.Insert(std::move(generator));
    Render();
    EXPECT_FALSE(viewport->IsOutdated());
    // Announces a change without touching a pixel. The viewport has to go by the revision.
    picture->AdvanceRevision();
    EXPECT_TRUE(viewport->IsOutdated());
}

TEST_F(Viewport, RestsWhileOnlyLightChangesThatItDoesNotShow) {
    // One beam has a configuration and the other none. A change of the second matters only where
    // the information about fixtures is shown together with levels.
    LightBeam beam({.configurations = {{}}}), dark({});
    struct Case {
        Types type;
        bool hasInformation, showsLevels, showsPictures;
    };
    for (const Case& test : {Case{Types::Plot, true, false, false},
                             {Types::Wireframe, false, false, false},
                             {Types::Wireframe, true, true, false},
                             {Types::Live, false, true, true}}) {
        SCOPED_TRACE(int(test.type));
        SetView(test.type, PlotView::Perspective);
        view->FixtureInformation.Load(test.hasInformation);
        // Each change is preceded by a rendering that brings the viewport up to date, so every
        // answer is about that one change. The change itself does nothing to the state; that it
        // was made is what counts.
        Render();
        beam.ChangeState([](LightBeam::State&) {});
        EXPECT_EQ(viewport->IsOutdated(), test.showsLevels);
        Render();
        dark.ChangeState([](LightBeam::State&) {});
        EXPECT_EQ(viewport->IsOutdated(), test.showsLevels && test.hasInformation);
        Render();
        beam.SetPictures(Image::CreateWithNewId(1, 1, false), nullptr);
        EXPECT_EQ(viewport->IsOutdated(), test.showsPictures);
    }
}

TEST_F(Viewport, PicksWhatARayMeetsFirst) {
    const struct {
        PlotView axis;
        Prop* behind;
    } cases[] = {{PlotView::Perspective, nullptr},
                 {PlotView::Top, nullptr},
                 {PlotView::Top, deck},
                 {PlotView::Top, box},
                 {PlotView::Front, column}};
    for (const auto& [axis, behind] : cases) {
        SCOPED_TRACE(&axis - &cases[0].axis);
        SetView(Types::Custom, axis);
        if (axis != PlotView::Perspective) {
            view->CustomProjection.Load(SimulatorView::Projections::Orthographic);
            view->CustomModelSpace.Load(ModelSpace::Plot);
        }
        // The counterpart of the 1000 that FindNearest adds to the same body.
        if (behind) behind->Layer.Get()->PaperPriority.Load(Layer::BehindPriority);
        int found = 0;
        // Tries 8 rows and 8 columns, 64 pixels for each case.
        for (int32_t y = 5; y < Height; y += 24) {
            for (int32_t x = 5; x < Width; x += 40) {
                auto [nearest, place] = FindNearest({x, y}, behind);
                std::optional<Vector3f> picked = viewport->PickPoint(*view, {}, {Width, Height}, {x, y});
                ASSERT_EQ(bool(picked), bool(nearest)) << x << ", " << y;
                // Both agree that there is nothing here, so there is no place to compare.
                if (!nearest) continue;
                ++found;
                EXPECT_LT((*picked - place).GetLength(), 0.01f) << x << ", " << y;
                auto pixel = RenderingContext::Create(*view, {}, Width, Height).ProjectToScreen(place);
                ASSERT_TRUE(pixel);
                // A pick goes through the middle of the pixel, so projecting the place back must
                // give x + 0.5: pixel 45 comes back as 45.5.
                EXPECT_NEAR(pixel->x, float(x) + 0.5f, 0.01f);
                EXPECT_NEAR(pixel->y, float(y) + 0.5f, 0.01f);
                EXPECT_EQ(viewport->PickObject(*view, {}, {Width, Height}, {x, y}), nearest) << x << ", " << y;
            }
        }
        // Guards against a case that passes because nearly all rays miss.
        EXPECT_GT(found, 10);
        // The cases share the bodies. Without this, the deck would still be behind when it is the
        // turn of the box.
        if (behind) behind->Layer.Get()->PaperPriority.Load(Layer::NormalPriority);
    }
}

/// Of the block of pixels that it reads there, the one in question isn't in the middle.
TEST_F(Viewport, PicksWhatIsAtTheEdge) {
    SetView(Types::Custom, PlotView::Top);
    view->CustomProjection.Load(SimulatorView::Projections::Orthographic);
    view->CustomModelSpace.Load(ModelSpace::Plot);
    const RenderingContext context = RenderingContext::Create(*view, {}, Width, Height);
    // Runs once for the first column and once for the last. The edge computed below is the border
    // between that column and its neighbour, one pixel inside the picture: at an orthoWidth of 16
    // a pixel is 0.05 wide and the edge is at 7.95 from the middle.
    for (const int32_t x : {0, Width - 1}) {
        // The box reaches into that column, and the deck lies everywhere around.
        const float side = x == 0 ? -1 : 1, edge = side * (context.orthoWidth / 2 - context.orthoWidth / Width);
        deck->Transformation.Set(Matrix4f::Translation(context.cameraPosition.x + edge, -0.1f, 0));
        // Half the width of the box is 0.75, so its inner face lies exactly on the edge and it
        // covers the outermost column only.
        box->Transformation.Set(Matrix4f::Translation(context.cameraPosition.x + edge + side * 0.75f, 0.75f, 0));
        EXPECT_EQ(viewport->PickObject(*view, {}, {Width, Height}, {x, Height / 2}), box) << x;
        // One column further in, at 1 or at Width - 2, the box must be gone and the deck be found.
        EXPECT_EQ(viewport->PickObject(*view, {}, {Width, Height}, {x - int32_t(side), Height / 2}), deck) << x;
    }
}

TEST_F(Viewport, PicksWhatLiesInARectangle) {
    // The box stands left of the column, before the wall.
    wall->Layer.Get()->Unselectable.Load(true);
    // Touched is expected for picks that need only a part of an object, enclosed for those that
    // need all of it. A rectangle within the box touches the box and the deck but encloses
    // nothing, even when its top and bottom are the same row. The wall is missing everywhere
    // because its layer is unselectable.
    struct {
        Rect rectangle;
        std::vector<Object*> touched, enclosed;
    } cases[] = {
        {{0, 0, Width - 1, Height - 1}, {deck, box, column}, {deck, box, column}},
        {{90, 60, 160, 125}, {deck, box}, {box}},
        {{110, 80, 120, 90}, {deck, box}, {}},
        {{110, 90, 120, 90}, {deck, box}, {}},
        {{190, 50, 215, 60}, {column}, {}},
        {{0, 0, 20, 20}, {}, {}},
    };
    for (auto& [rectangle, touched, enclosed] : cases) {
        for (bool wholly : {false, true}) {
            auto picked = viewport->PickObjects(*view, {}, {Width, Height}, rectangle, wholly);
            auto& expected = wholly ? enclosed : touched;
            // Sorts both by address, as the order of the picked objects doesn't matter.
            std::ranges::sort(picked);
            std::ranges::sort(expected);
            EXPECT_EQ(picked, expected) << rectangle.left << ", wholly " << wholly;
        }
    }
    // The last argument lets unselectable objects in as well, so the wall is the fourth.
    EXPECT_EQ(viewport->PickObjects(*view, {}, {Width, Height}, cases[0].rectangle, true, true).size(), 4);

    // A body without any faces, which can be found by its line alone. It is 18 long and passes in
    // front of the stage beyond the left edge of the picture, where the narrow rectangle meets
    // nothing else.
    Prop* line = Add(15, {0, 1, 3}, {}, [](auto& builder) { builder.AddLine({-9, 0, 0}, {9, 0, 0}); });
    EXPECT_EQ(viewport->PickObjects(*view, {}, {Width, Height}, {0, 0, 20, Height - 1}, false),
              std::vector<Object*>{line});
}

} // namespace UI::Gx
