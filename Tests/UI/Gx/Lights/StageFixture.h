/*
 * Builds a dark stage of boxes, lamps and haze in the base fixture's project, draws it once and
 * hands back unexposed pixels that tests can compare with numbers. The Add methods put things into
 * the project or the scene, MakeView makes a camera without ambient or fill light, and Look draws
 * through that camera and reads back one of the live textures. Whatever is to be seen has to be
 * added before Look, which draws the scene as it stands at that moment.
 */
#pragma once

#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Lights/Lamps.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/SceneFixture.h"

namespace UI::Gx {

/// Matt white boxes, lamps and haze, seen without any other light.
class StageFixture : public SceneFixture {
  protected:
    using LightBeam = Model::Base::LightBeam;
    using SimulatorView = Model::Base::SimulatorView;
    using Parameters = Model::Base::LightBeamRealTimeParameters;

    // Static because AddBox hands out its address: a local color would be gone once that method
    // returns.
    static constexpr Core::Types::Color White{255, 255, 255};

    /// Boxes of the same key share their geometry.
    Prop* AddBox(uint32_t key, const Vector3f& position, const Vector3f& size) {
        // A key has to stand for one size. 1 is already the cube that each Prop begins with, and
        // 23 the small box that holds a lamp.
        auto prop = std::make_unique<Prop>(project.get());
        // Taken before the move, which leaves prop empty. From then on the project owns the
        // object.
        Prop* added = prop.get();
        ShareGeometry(*added->Body.Get(), Model::Base::GeometryKey(key), [&](auto& builder) { builder.AddBox(size); });
        added->Transformation.Load(Matrix4f::Translation(position));
        project->Objects.Insert(std::move(prop));
        Device::Scope scope(renderer->GetDevice());
        GetScene().GetBodies().Add({.object = added,
                                    .body = added->Body.Get(),
                                    .material = &added->Material,
                                    .color = &White,
                                    .roughness = 1});
        return added;
    }
    /// The object that holds it lies out of sight.
    Prop* AddLamp(Core::Types::Ref<LightBeam> lamp) {
        Prop* object = AddBox(23, {0, -100, 0}, {0.1f, 0.1f, 0.1f});
        // The span covers just the parameter of this method, so it is good for the length of the
        // call and no longer.
        GetScene().GetLights().SetBeams(*object, std::span(&lamp, 1));
        return object;
    }
    Prop* AddLamp(const LampDescription& description) { return AddLamp(MakeLamp(description)); }
    /// Around the origin, even unless it varies.
    void AddHaze(float variation = 0) {
        auto smoke = Model::Base::Smoke::Create(project.get());
        smoke->Width.Load(30);
        smoke->Height.Load(20);
        smoke->Depth.Load(30);
        smoke->Variation.Load(variation);
        project->Objects.Insert(std::move(smoke));
    }

    std::unique_ptr<SimulatorView> MakeView(const Vector3f& eye, const Vector3f& target) {
        auto view = SimulatorView::Create(project.get(), 1, eye, target);
        view->Widgets.Load(false);
        view->Type.Load(SimulatorView::Types::Live);
        view->Camera->AmbientLighting.Load(0);
        view->Camera->FillLighting.Load(false);
        return view;
    }

    /// What the camera sees before the picture is exposed: linear ACEScg, or the lux of the heat map.
    struct Seen {
        RenderingContext context;
        PictureSize size;
        Pixels pixels;

        // Rows follow one another: in a picture 160 wide, (5, 2) is pixel 2 * 160 + 5 = 325. An x
        // beyond the width would land in a later row.
        const Vector4f& At(uint32_t x, uint32_t y) const { return pixels[y * size.width + x]; }
    };
    Seen Look(const SimulatorView& view, PictureSize size, Quality quality = Quality::Offline,
              LiveTexture what = LiveTexture::Light) {
        ProjectRenderer& scene = PrepareScene();
        Device::Scope scope(renderer->GetDevice());
        Model::Base::Document::ReadTransactionLock reading(project.get());
        ViewportOptions options;
        options.quality = quality;
        const bool isHeatMap = what == LiveTexture::HeatMap;
        // The heat map has to be asked for twice: here in the options, and below when the textures
        // are fitted.
        if (isHeatMap) options.focusPlanes = ViewportOptions::FocusPlanes::Heatmap;
        options.showsAllFocusPlanes = isHeatMap;
        RenderingContext context = RenderingContext::Create(view, options, size.width, size.height);
        LiveTextures textures;
        // Textures for glass are wanted only where the scene has transparent bodies, those for
        // haze even if no haze was added.
        const bool hasGlass = !scene.GetBodies().GetTransparent().empty();
        EXPECT_TRUE(textures.Fit(*renderer, size,
                                 {.isOffline = true,
                                  .hasHaze = true,
                                  .hasTransparentBodies = hasGlass,
                                  .hasSharpFrontHaze = hasGlass,
                                  .hasHeatMap = isHeatMap}));
        Frame frame{renderer->AcquireCommandBuffer(), context, scene, *resources, textures, size};
        DrawScene(frame);
        Core::Types::Ref<Texture> result = MakeTarget(size.width, size.height);
        // Gets the same target as the copy below, which therefore has to come second: what is read
        // back is the texture that was asked for.
        DrawHeatMap(frame, result);
        RunPass(frame, {.program = resources->pointInterpolation, .inputs = {textures[what]}, .target = result});
        frame.commandBuffer.Submit();
        return {context, size, Read(*result)};
    }
};

/// From straight down: turned about X, then about Y.
inline Core::Types::Composite::Matrix4f PlaceLamp(const Core::Types::Composite::Vector3f& position, float tilt,
                                                  float pan = 0) {
    using Core::Types::Composite::Matrix4f;
    // The left factor acts first. With the translation last the lamp turns about itself and ends
    // exactly at the position; with it first, the lamp would swing around the origin.
    return Matrix4f::RotationX(tilt) * Matrix4f::RotationY(pan) * Matrix4f::Translation(position);
}

inline Model::Base::FrameDescription MakeFilter(const Core::Types::Composite::Vector3f& color) {
    return {.kind = Model::Base::FrameDescription::Kind::Filter, .color = color};
}

} // namespace UI::Gx
