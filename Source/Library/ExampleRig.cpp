/*
 * Builds a small show in memory, from the stage up to the cameras that look at it. A helper object
 * creates a project, fills it step by step in its constructor and then gives it away. While
 * fixtures are added they share a running channel number, a running address and one array of
 * levels, so their order in the code decides their patch. The universe has to exist before the
 * first fixture, and it gets its levels only after the last one.
 */
#include "Library/ExampleRig.h"

#include "Library/ExampleFixtures.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Box.h"

#include <map>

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
constexpr float TrussHeight = 5.8f, HangingHeight = 5.6f, BackTruss = -2, FrontTruss = 4;

class Rig {
  public:
    // AddUniverse comes before AddFixtures because each fixture is patched to universe_, which is
    // null until then.
    Rig() {
        project->ProjectName.Load(u"Example rig"_s);
        AddUniverse();
        AddScenery();
        AddTrusses();
        AddActors();
        AddFixtures();
        // Only now has each call of Add written its part of levels_; before AddFixtures the array
        // holds nothing but zeros. The mask has all its bits set, so that channels at 0 are
        // included.
        universe_->SetLevels(levels_, DmxUniverse::ChannelMask().set());
        project->AddDefaultSmoke();
        AddViews();
    }
    // The initializer runs before the constructor's body, so each step there can rely on a
    // project.
    std::unique_ptr<Project> project = Project::Create();

  private:
    // The plain pointer is taken before the move, because the unique pointer is empty afterwards.
    // It serves to put objects on the layer while the project holds it.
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
        } boxes[] = {{{0, -0.05f, 0}, {16, 0.1f, 14}, {70, 65, 60}}, {{0, 4, -5}, {16, 8, 0.1f}, {200, 200, 205}}};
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
                // Five sections in each row, centred on x = 0: i from 0 to 4 gives -4, -2, 0, 2
                // and 4.
                truss->Transformation.Load(Matrix4f::Translation(float(i) * 2 - 4, TrussHeight, z));
                project->Objects.Add(std::move(truss));
            }
        }
    }

    /// Behind the last one in the universe. Channels that aren't named stay at 0.
    void Add(std::unique_ptr<LightingFixture> fixture, const Matrix4f& placement,
             const std::map<std::u16string_view, uint8_t>& levels) {
        fixture->Layer.Set(lights_, false);
        fixture->Transformation.Load(placement);
        // Incremented first, so the first fixture has channel 1. The unit shows the same number as
        // text.
        fixture->Channel.Load(++channel_);
        fixture->Unit.Load(String::FromInteger(channel_));
        // The patch has to take the address before the loop below moves it on by one for each
        // channel of the active mode. If the first fixture had 20 channels, it would occupy 0 to
        // 19 and the next would start at 20. All fixtures together must fit into the levels of one
        // universe.
        fixture->Controllers[0]->Patch.Set(universe_, nextAddress_, false);
        for (const auto& channel : fixture->Controllers[0]->GetActiveMode()->parameters) {
            // Names must match those of the mode exactly: a misspelt one in the caller's list is
            // passed over silently and its channel stays at 0.
            const auto level = levels.find(channel.name.View());
            levels_[nextAddress_++] = level == levels.end() ? uint8_t(0) : level->second;
        }
        project->Objects.Add(std::move(fixture));
    }

    // Fixtures are placed by coordinates alone and nothing ties them to a truss, so whoever moves
    // a truss must move its lamps too. The layer has to be made first, since Add puts each fixture
    // on it.
    void AddFixtures() {
        lights_ = AddLayer(u"Lights", {250, 230, 120});
        // The height is 0.2 m below that of the trusses.
        auto hang = [](float x, float z) { return Matrix4f::Translation(x, HangingHeight, z); };
        // 128 is the middle of pan and tilt; below it heads tilt towards the audience.
        for (uint8_t i = 0; i < 6; ++i) {
            // True for the first and the last of the six, i = 0 and i = 5.
            const bool isOuter = i % 5 == 0;
            // They hang at x = -4, -2.4, -0.8, 0.8, 2.4 and 4. Pan runs from 118 to 138 in steps
            // of 4, which lies evenly around the middle: 10, 6 and 2 to either side of 128.
            Add(ExampleFixtures::MakeSpot(project.get()), hang(float(i) * 1.6f - 4, BackTruss),
                {{u"Pan", uint8_t(118 + 4 * i)},
                 {u"Tilt", 98},
                 {u"Dimmer", 130},
                 {u"Shutter", 255},
                 {u"Cyan", isOuter ? 220 : 150},
                 {u"Magenta", 80},
                 {u"Zoom", 215},
                 {u"Frost", 40}});
        }
        for (float x : {-3.2f, -1.6f, 1.6f, 3.2f}) {
            // Blue is full throughout, and the pair at 3.2 m gets more red than the pair at 1.6 m.
            Add(ExampleFixtures::MakeWash(project.get()), hang(x, BackTruss),
                {{u"Pan", 128},
                 {u"Tilt", 112},
                 {u"Dimmer", 150},
                 {u"Shutter", 255},
                 {u"Red", std::abs(x) > 2 ? 190 : 100},
                 {u"Green", 20},
                 {u"Blue", 255},
                 {u"Zoom", 60}});
        }
        // Leaves on the floor, from both sides.
        for (float x : {-4.0f, 4.0f}) {
            // The two mirror each other: pan is 22 above the middle on one side and 22 below it on
            // the other.
            Add(ExampleFixtures::MakeProfile(project.get()), hang(x, FrontTruss),
                {{u"Pan", x < 0 ? 150 : 106},
                 {u"Tilt", 150},
                 {u"Dimmer", 255},
                 {u"Shutter", 255},
                 {u"CTO", 150},
                 {u"Gobo wheel 1", 110},
                 {u"Zoom", 130},
                 {u"Focus", 55}});
        }
        // Lamps point downwards until they are turned, here to the faces.
        for (float x : {-3.0f, -1.0f, 1.0f, 3.0f}) {
            // About 40 degrees. These have no pan or tilt to set, so the placement itself does the
            // aiming.
            Add(ExampleFixtures::MakeEllipse(project.get()), Matrix4f::RotationX(0.7f) * hang(x, FrontTruss),
                {{u"Dimmer", 170}});
        }
        // From the floor up the wall, blue between magenta.
        for (float x : {-4.5f, -1.5f, 1.5f, 4.5f}) {
            // Positions are 4.5 and 1.5 m from the centre, so the limit of 2 separates the outer
            // pair from the inner one.
            const bool isOuter = std::abs(x) > 2;
            // Light leaves a fixture downwards, so half a turn sends it up; the 0.2 taken off
            // leans it about 11 degrees from the vertical. The rotation stands before the
            // translation so that the batten turns about its own place and not about the middle of
            // the stage.
            Add(ExampleFixtures::MakeBatten(project.get()),
                Matrix4f::RotationX(Pi - 0.2f) * Matrix4f::Translation(x, 0.15f, -4.2f),
                {{u"Dimmer", 255}, {u"Shutter", 255}, {u"Red", isOuter ? 150 : 20}, {u"Green", 40}, {u"Blue", 255}});
        }
    }

    void AddActors() {
        Layer* layer = AddLayer(u"Band", {150, 200, 150});
        const struct {
            Vector3f position;
            float turn;
            int32_t arms, legs;
        } actors[] = {{{0, 0, 1}, 0, 5, 5}, {{-2.6f, 0, -0.2f}, 0.4f, 6, 0}, {{2.6f, 0, -0.2f}, -0.4f, 4, 3}};
        // The two at the sides stand and turn as mirror images, 2.6 m from the centre and 0.4
        // radians either way.
        for (const auto& [position, turn, arms, legs] : actors) {
            auto actor = Model::Wizards::Actor::Create(project.get());
            actor->Layer.Set(layer, false);
            actor->ArmsPose.Load(arms);
            actor->LegsPose.Load(legs);
            actor->Transformation.Load(Matrix4f::RotationY(turn) * Matrix4f::Translation(position));
            project->Objects.Add(std::move(actor));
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
        // Views are numbered from 1 in the order of the table. The plot's eye is straight above
        // its target, as both have the same x and z, and the wireframe's eye is level with its
        // target.
        for (const auto& [type, eye, target] : views) {
            auto view = View::Create(project.get(), ++number, eye, target);
            view->Type.Load(type);
            view->Camera->AmbientLighting.Load(0.1f);
            project->SimulatorViews.Add(std::move(view));
        }
    }

    DmxUniverse* universe_ = nullptr;
    Layer* lights_ = nullptr;
    // Indexed by address, counted from 0; starts as zeros.
    DmxUniverse::Levels levels_{};
    // The first address that is still free.
    uint16_t nextAddress_ = 0;
    int32_t channel_ = 0;
};

} // namespace

// The project is moved into the result before the temporary Rig dies. What remains in it are plain
// pointers and numbers, so its end destroys nothing that the caller now owns.
std::unique_ptr<Project> MakeExampleRig() {
    return std::move(Rig().project);
}

} // namespace Library
