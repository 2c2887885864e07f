/*
 * Builds small projects in memory for tests of the control pane, and finds the widgets that the
 * pane makes from them. MakeEmpty lays the ground; MakeFirstLight and MakePictures start from it
 * and add their own fixtures above the floor, and the caller owns the project that comes back. A
 * fixture's modes are replaced before FinishReading. Where fixtures are patched, that follows
 * last, since the channel count that gives the next address depends on the new mode. Find gathers
 * the windows of one well with Collect and then picks among them by type.
 */
#pragma once

#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/ModeBuilder.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Box.h"
#include "UI/Support/ControlPane/Pane.h"
#include "UI/Support/Widgets/GxUiLabel.h"

/// Stages for tests of the control pane. Metres; the camera sees eight of them from top to bottom.
namespace TestStage {

using Core::Types::Composite::Matrix4f;
using Model::Base::LightingFixture;
using Model::Base::LightingFixtureLightSource;
using Model::Base::Project;
using Type = Model::Base::ModeBuilder::Type;
using namespace Model::RealTime;

inline Matrix4f At(float x, float y, float z = 0) {
    return Matrix4f::Translation(x, y, z);
}

/// A universe, a floor, haze, and a live view of it.
inline std::unique_ptr<Project> MakeEmpty() {
    std::unique_ptr<Project> project = Project::Create();
    auto universe = std::make_unique<Model::Base::DmxUniverse>(project.get());
    universe->Name.Load(Core::Types::String::FromInteger(1));
    universe->PatchBase.Load(1);
    project->DmxUniverses.Add(std::move(universe));
    auto floor = std::make_unique<Model::Wizards::Box>(project.get());
    // Lowered by half of the 0.1 m that it is high.
    floor->Transformation.Load(At(0, -0.05f));
    floor->Width.Load(16);
    floor->Height.Load(0.1f);
    floor->Depth.Load(14);
    project->Objects.Add(std::move(floor));
    project->AddDefaultSmoke();
    // Half of the eight metres over the tangent of 22.5 degrees is 4 / 0.4142 = 9.6569, so a field
    // of view of 45 degrees shows heights from -1 to 7 in the plane z = 0.
    auto view = Model::Base::SimulatorView::Create(project.get(), 1, {0, 3, 9.6569f}, {0, 3, 0});
    view->Type.Load(Model::Base::SimulatorView::Types::Live);
    view->Camera->AmbientLighting.Load(0.1f);
    project->SimulatorViews.Add(std::move(view));
    return project;
}

/// Four moving lights that have yet to get numbers and addresses, and two pieces of truss.
inline std::unique_ptr<Project> MakeFirstLight() {
    std::unique_ptr<Project> project = MakeEmpty();
    for (float x : {-3.0f, 1.0f}) {
        auto truss = Model::Base::Truss::CreateGeneric(project.get(), Model::Base::Truss::Types::RectangularSection);
        truss->Transformation.Load(At(x, 1));
        project->Objects.Add(std::move(truss));
    }
    for (float x : {-3.0f, -1.0f, 1.0f, 3.0f}) {
        auto lamp = Library::ExampleFixtures::MakeWash(project.get());
        lamp->Transformation.Load(At(x, 5));
        // The mode built below has to be the only one, so those that come with the fixture go
        // first.
        lamp->Controllers[0]->modes.clear();
        const uint16_t cells = uint16_t(lamp->CellCount);
        {
            Model::Base::ModeBuilder mode(*lamp, u"Eight channels");
            // The last two arguments are the first and the last cell, so one channel serves them
            // all. Values 0 to 31 close the shutter and 32 to 255 open it without a gap, so a
            // channel that is still at 0 leaves it closed.
            mode.Channel(u"Shutter")
                .Do(Type::Shutter, Shutter::Closed, 0, 31, 0, 0, 1, cells)
                .Do(Type::Shutter, Shutter::Open, 32, 255, 0, 0, 1, cells);
            mode.Channel(u"Dimmer").Do(Type::Intensity, 0, 0, 255, 0, 1, 1, cells);
            mode.Channel(u"Red").Do(Type::Red, ColorMode::Emitters, 0, 255, 0, 1, 1, cells);
            mode.Channel(u"Green").Do(Type::Green, ColorMode::Emitters, 0, 255, 0, 1, 1, cells);
            mode.Channel(u"Blue").Do(Type::Blue, ColorMode::Emitters, 0, 255, 0, 1, 1, cells);
            mode.Channel(u"Pan").Do(Type::Pan, Motion::Positioned, 0, 255, 0, 1);
            mode.Channel(u"Tilt").Do(Type::Tilt, Motion::Positioned, 0, 255, 0, 1);
            mode.Channel(u"Zoom").Do(Type::Zoom, 0, 0, 255, 0, 1);
        }
        // Comes after the block, so that the builder is gone before the fixture is finished.
        lamp->FinishReading();
        project->Objects.Add(std::move(lamp));
    }
    return project;
}

/// One of each that shapes its picture: a lamp with wheels and framing blades, a projector and a video wall.
inline std::unique_ptr<Project> MakePictures() {
    std::unique_ptr<Project> project = MakeEmpty();
    using Kinds = LightingFixtureLightSource::Kinds;
    const struct {
        const char16_t* name;
        Kinds kind;
        std::vector<Type> channels;
    } lamps[] = {
        {u"Profile", Kinds::Lamp, {Type::BladeInsertion, Type::BladeAngle}},
        {u"Projector", Kinds::VideoProjector, {}},
        {u"Wall", Kinds::VideoSurface, {}},
        {u"Driven projector",
         Kinds::VideoProjector,
         {Type::ScaleX, Type::ScaleY, Type::KeystoneX, Type::KeystoneY, Type::ShiftX, Type::ShiftY}},
        {u"Driven wall", Kinds::VideoSurface, {Type::SegmentX, Type::SegmentY, Type::ScaleX, Type::ScaleY}},
    };
    uint16_t address = 0;
    for (size_t i = 0; i < std::size(lamps); ++i) {
        auto lamp = Library::ExampleFixtures::MakeSpot(project.get());
        // All five come from the same MakeSpot and would share its identifier although their modes
        // differ, so each derives its own from it with a number from 1 to 5.
        lamp->library.identifier = Core::Types::Uuid::CreateFromName(lamp->library.identifier, uint32_t(i + 1));
        lamp->Name.Load(Core::Types::String::FromLiteral(lamps[i].name));
        // From left to right at -2.5, 0, 2.5, 5 and 7.5 m.
        lamp->Transformation.Load(At(float(i) * 2.5f - 2.5f, 5));
        LightingFixtureLightSource& source = *lamp->LightSources[0];
        source.Kind = lamps[i].kind;
        for (auto* optics : source.Optics) optics->XShiftRange = optics->YShiftRange = 0.5f;
        lamp->Controllers[0]->modes.clear();
        {
            Model::Base::ModeBuilder mode(*lamp, u"Pictures");
            mode.Channel(u"Dimmer").Do(Type::White, ColorMode::Emitters, 0, 255, 0, 1);
            mode.Channel(u"Gobos").Do(Type::Slot, Motion::Positioned, 0, 254, 1, 5, 2);
            for (Type type : lamps[i].channels) {
                const bool isBlade = lamps[i].kind == Kinds::Lamp;
                // Blades are numbered from 1 to 4 and get a channel each, while a picture has a
                // single item. The profile thus gets eight: the insertions of its four blades,
                // then their angles.
                for (uint16_t item = 1; item <= (isBlade ? 4 : 1); ++item) {
                    const float end = type == Type::BladeAngle ? 45 : 1;
                    // Insertion runs from 0 to 1, the angle from -45 to 45, and the rest from -1
                    // to 1.
                    const float start = type == Type::BladeInsertion ? 0 : -end;
                    mode.Channel(isBlade ? u"Blade" : u"Picture").Fine().Do(type, 0, 0, 65535, start, end, item);
                }
            }
        }
        lamp->FinishReading();
        // The address runs on by the length of each fixture. Without that, all of them would
        // listen to the same channels.
        lamp->Controllers[0]->Patch.Set(project->DmxUniverses[0], address, false);
        address = uint16_t(address + lamp->Controllers[0]->GetChannelCount());
        project->Objects.Add(std::move(lamp));
    }
    return project;
}

/// Depth first, as they are built.
inline void Collect(UI::Support::GxUiWindow& window, std::vector<UI::Support::GxUiWindow*>& all) {
    all.push_back(&window);
    for (UI::Support::GxUiWindow* child : window.GetChildren()) Collect(*child, all);
}

/// A part of the well that has this title.
template<class T>
T* Find(const UI::Support::ControlPane::Pane& pane, const char16_t* title, size_t index = 0) {
    // The index counts on from one well to the next if several have this title. With two matches
    // in the first, an index of 2 gives the first match of the second. The result belongs to its
    // window, and is null if there are too few.
    for (const auto& window : pane.GetFixtureWindows()) {
        for (UI::Support::GxUiWindow* well : window->GetChildren()) {
            std::vector<UI::Support::GxUiWindow*> all;
            Collect(*well, all);
            auto isTitle = [&](UI::Support::GxUiWindow* next) {
                auto* label = dynamic_cast<UI::Support::GxUiLabel*>(next);
                return label && label->GetText() == title;
            };
            if (std::ranges::none_of(all, isTitle)) continue;
            for (UI::Support::GxUiWindow* next : all) {
                // The cast is tested first, so windows of another type don't use up the index.
                if (auto* found = dynamic_cast<T*>(next); found && index-- == 0) return found;
            }
        }
    }
    return nullptr;
}

} // namespace TestStage
