#include "Library/ExampleRig.h"

#include "Library/ExampleFixtures.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Box.h"

namespace Library {

using namespace Core;
using namespace Model::Base;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types::Pi;

namespace {

// Metres; the audience sits towards +z.
constexpr float TrussHeight = 5.8f, HangingHeight = 5.6f, BackTruss = -2, FrontTruss = 3;

class Rig {
  public:
    Rig() {
        project->ProjectName.Load(u"Example rig"_s);
        AddUniverse();
        AddScenery();
        AddTrusses();
        AddFixtures();
        universe_->SetLevels(levels_, DmxUniverse::ChannelMask().set());
        project->AddDefaultSmoke();
        AddViews();
    }
    std::unique_ptr<Project> project = Project::Create();

  private:
    Layer* AddLayer(const char16_t* name, Color color) {
        auto layer = std::make_unique<Layer>(project.get());
        Layer* added = layer.get();
        layer->Name.Load(String::FromLiteral(name));
        layer->ScreenColor.Load(color);
        project->Layers.Add(std::move(layer));
        return added;
    }

    void AddUniverse() {
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe_ = universe.get();
        universe->Name.Load(u"Universe 1"_s);
        universe->PatchBase.Load(1);
        project->DmxUniverses.Add(std::move(universe));
    }

    void AddScenery() {
        Layer* layer = AddLayer(u"Stage", {230, 170, 90});
        const struct {
            Vector3f position, size;
            Color color;
        } boxes[] = {{{0, -0.05f, 0}, {16, 0.1f, 14}, {70, 65, 60}}, {{0, 4, -5}, {16, 8, 0.1f}, {120, 120, 125}}};
        for (const auto& [position, size, color] : boxes) {
            auto paint = std::make_unique<Material>(project.get());
            paint->Name.Load(u"Paint"_s);
            paint->BaseColor.Load(color);
            paint->Roughness.Load(0.7f);
            auto box = std::make_unique<Model::Wizards::Box>(project.get());
            box->Layer.Set(layer, false);
            box->Transformation.Load(Matrix4f::Translation(position));
            box->Width.Load(size.x);
            box->Height.Load(size.y);
            box->Depth.Load(size.z);
            box->Common->Material.SetMaterial(paint.get(), false);
            project->Objects.Add(std::move(box));
        }
    }

    void AddTrusses() {
        Layer* layer = AddLayer(u"Rigging", {200, 200, 210});
        for (float z : {BackTruss, FrontTruss}) {
            for (int i = 0; i < 5; ++i) {
                auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
                truss->Layer.Set(layer, false);
                truss->Transformation.Load(Matrix4f::Translation(float(i) * 2 - 4, TrussHeight, z));
                project->Objects.Add(std::move(truss));
            }
        }
    }

    /// Behind the last one in the universe, with levels for its channels.
    void Add(std::unique_ptr<LightingFixture> fixture, const Matrix4f& placement, const std::vector<uint8_t>& levels) {
        fixture->Layer.Set(lights_, false);
        fixture->Transformation.Load(placement);
        fixture->Channel.Load(++channel_);
        fixture->Unit.Load(String::FromInteger(channel_));
        fixture->Controllers[0]->Patch.Set(universe_, nextAddress_, false);
        std::ranges::copy(levels, levels_.begin() + nextAddress_);
        nextAddress_ = uint16_t(nextAddress_ + fixture->Controllers[0]->GetChannelCount());
        project->Objects.Add(std::move(fixture));
    }

    void AddFixtures() {
        lights_ = AddLayer(u"Lights", {250, 230, 120});
        auto hang = [](float x, float z) { return Matrix4f::Translation(x, HangingHeight, z); };
        // 128 is the middle of pan and tilt; below it heads tilt towards the audience.
        for (uint8_t i = 0; i < 6; ++i) {
            const uint8_t pan = uint8_t(118 + 4 * i), color = uint8_t(33 * i), gobo = uint8_t(i % 2 ? 130 : 0);
            Add(ExampleFixtures::MakeSpot(project.get()), hang(float(i) * 1.6f - 4, BackTruss),
                {pan, 0, 105, 0, 255, 255, 0, 0, 0, color, gobo, 0, 160, 255, 0, 0});
        }
        const uint8_t colors[4][4] = {{255, 0, 40, 0}, {0, 60, 255, 0}, {0, 60, 255, 0}, {255, 0, 40, 0}};
        for (uint8_t i = 0; i < 4; ++i) {
            const auto [red, green, blue, white] = colors[i];
            Add(ExampleFixtures::MakeWash(project.get()), hang(float(i) * 2.4f - 3.6f, FrontTruss),
                {128, 0, 150, 0, 200, 255, red, green, blue, white, 60});
        }
        // Lamps point downwards until they are turned, here to the stage.
        const Matrix4f upstage = Matrix4f::RotationX(0.7f);
        for (uint8_t i = 0; i < 8; ++i) {
            Add(ExampleFixtures::MakePar(project.get()), upstage * hang(float(i) * 1.1f - 3.85f, FrontTruss + 0.3f),
                {120});
        }
        const Matrix4f downstage = Matrix4f::RotationX(-Pi / 3);
        for (float x : {-4.5f, 4.5f}) {
            Add(ExampleFixtures::MakeFlash(project.get()), downstage * hang(x, BackTruss), {30, 0, 0});
        }
    }

    void AddViews() {
        using View = SimulatorView;
        const struct {
            View::Types type;
            Vector3f eye, target;
        } views[] = {
            {View::Types::Live, {2, 2, 12}, {0, 2.8f, 0}},
            {View::Types::Plot, {0, 20, 0.5f}, {0, 0, 0.5f}},
            {View::Types::Wireframe, {0, 2.8f, 20}, {0, 2.8f, 0}},
        };
        uint32_t number = 0;
        for (const auto& [type, eye, target] : views) {
            auto view = View::Create(project.get(), ++number, eye, target);
            view->Type.Load(type);
            view->Camera->AmbientLighting.Load(0.1f);
            project->SimulatorViews.Add(std::move(view));
        }
    }

    DmxUniverse* universe_ = nullptr;
    Layer* lights_ = nullptr;
    DmxUniverse::Levels levels_{};
    uint16_t nextAddress_ = 0;
    int32_t channel_ = 0;
};

} // namespace

std::unique_ptr<Project> MakeExampleRig() {
    return std::move(Rig().project);
}

} // namespace Library
