/*
 * Builds an example project in memory and hands it to the caller. MakeStage creates a temporary
 * Example, whose constructor fills the project step by step, and moves the project out of it. The
 * steps that place objects each add a layer, create their objects on it and pass ownership to the
 * project, directly or through a group. Numbers depend on each other across steps: the stage
 * height of 0.6 m recurs in the stairs and under the boxes.
 */
#include "Stage.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"

using namespace Core;
using namespace Model::Base;
using namespace Model::Wizards;
using Types::Color;
using Types::String;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

namespace {

/// A small stage. Lengths are metres; the audience sits towards +z.
class Example {
  public:
    Example() {
        project->ProjectName.Load(u"Example stage"_s);
        AddRoom();
        AddStage();
        AddCurtains();
        AddScenery();
        AddRigging();
        AddViews();
    }
    // Initialised before the constructor body runs, although it is declared after it, so the steps
    // can rely on it.
    std::unique_ptr<Project> project = Project::Create();

  private:
    // The project owns the layer; the returned pointer stays usable because moving the unique_ptr
    // does not move the layer itself.
    Layer* AddLayer(const char16_t* name, Color screen, Color paper) {
        auto layer = std::make_unique<Layer>(project.get());
        Layer* added = layer.get();
        layer->Name.Load(String::FromLiteral(name));
        layer->ScreenColor.Load(screen);
        layer->PaperSolidColor.Load(paper);
        project->Layers.Add(std::move(layer));
        return added;
    }

    // The caller keeps ownership and passes SetMaterial the raw pointer, which lets one material
    // serve many parts.
    std::unique_ptr<Material> CreateMaterial(const char16_t* name, Color color, float roughness) {
        auto material = std::make_unique<Material>(project.get());
        material->Name.Load(String::FromLiteral(name));
        material->BaseColor.Load(color);
        material->Roughness.Load(roughness);
        return material;
    }

    // The object is not in the project yet: the caller sets it up and then adds or groups it. The
    // order of the matrix factors matters only for turned objects, and just the boxes pass a turn.
    template<class T>
    std::unique_ptr<T> Create(Layer* layer, const Vector3f& position, float turn = 0) {
        auto object = std::make_unique<T>(project.get());
        object->Layer.Set(layer, false);
        object->Transformation.Load(Matrix4f::RotationY(turn) * Matrix4f::Translation(position));
        return object;
    }

    void AddGroup(const char16_t* unit, Layer* layer, std::vector<std::unique_ptr<Object>> members) {
        auto group = std::make_unique<Group>(project.get());
        group->Unit.Load(String::FromLiteral(unit));
        group->Layer.Set(layer, false);
        for (auto& member : members) group->Members.Add(std::move(member));
        // Comes after the loop, because the centre depends on the members.
        group->CenterOnMembers();
        project->Objects.Add(std::move(group));
    }

    void AddRoom() {
        auto room = Create<BlackBox>(AddLayer(u"House", {90, 90, 110}, {235, 235, 235}), {0, 0, 2});
        room->Width.Load(18);
        room->Depth.Load(18);
        room->Height.Load(8);
        auto paint = CreateMaterial(u"Dark paint", {45, 45, 50}, 0.8f);
        paint->DoubleSided.Load(false); // from outside, one looks in
        for (WizardPart* part : room->GetParts()) part->Material.SetMaterial(paint.get(), false);
        project->Objects.Add(std::move(room));
    }

    void AddStage() {
        Layer* layer = AddLayer(u"Stage", {230, 170, 90}, {245, 225, 195});
        auto wood = CreateMaterial(u"Stage floor", {150, 95, 55}, 0.6f);
        auto createDeck = [&](float x, float z, float height) {
            auto deck = Create<StageDeck>(layer, {x, 0, z});
            deck->TotalHeight.Load(height);
            deck->Deck->Material.SetMaterial(wood.get(), false);
            return deck;
        };
        std::vector<std::unique_ptr<Object>> stage, riser;
        for (int row = 0; row < 5; ++row) {
            for (int column = 0; column < 4; ++column) {
                // Columns give x = -3, -1, 1, 3 and rows z = -2 to 2, so 20 decks spaced 2 m by 1
                // m lie evenly around the origin.
                stage.push_back(createDeck(float(column) * 2 - 3, float(row) - 2, 0.6f));
            }
        }
        AddGroup(u"Main stage", layer, std::move(stage));
        // Stands at x = -1 and 1 in the back row, where the main stage has decks too. Both heights
        // start from y = 0, so the riser tops the 0.6 m stage by 0.4 m.
        for (int column = 0; column < 2; ++column) riser.push_back(createDeck(float(column) * 2 - 1, -2, 1.0f));
        AddGroup(u"Drum riser", layer, std::move(riser));
        for (float x : {-3.0f, 3.0f}) {
            auto stairs = Create<Staircase>(layer, {x, 0, 3.1f});
            stairs->Height.Load(0.6f);
            stairs->StartWidth.Load(1.2f);
            stairs->EndWidth.Load(1.2f);
            stairs->Length.Load(1.2f);
            stairs->Sections.Load(4);
            stairs->Common->Material.SetMaterial(wood.get(), false);
            project->Objects.Add(std::move(stairs));
        }
    }

    void AddCurtains() {
        Layer* layer = AddLayer(u"Curtains", {220, 60, 70}, {250, 205, 205});
        auto velvet = CreateMaterial(u"Red velvet", {130, 12, 22}, 0.9f);
        const struct {
            float x, z, width;
        } places[] = {{0, -3.2f, 10}, {-5.2f, 1, 1.8f}, {5.2f, 1, 1.8f}, {-5.2f, -1, 1.8f}, {5.2f, -1, 1.8f}};
        for (const auto& place : places) {
            // The y of 2.75 is half the height of 5.5, which puts the lower edge on the floor;
            // change both together.
            auto curtain = Create<Curtain>(layer, {place.x, 2.75f, place.z});
            curtain->Width.Load(place.width);
            curtain->Height.Load(5.5f);
            curtain->Common->Material.SetMaterial(velvet.get(), false);
            project->Objects.Add(std::move(curtain));
        }
    }

    void AddScenery() {
        Layer* layer = AddLayer(u"Scenery", {110, 190, 240}, {205, 230, 250});
        project->CurrentDrawingLayer.Set(layer, false);
        const struct {
            Vector3f position, size;
            float turn;
            Color color;
        } boxes[] = {
            {{-2.4f, 1.1f, 0}, {1, 1, 1}, 0.4f, {40, 110, 170}},
            {{-1.5f, 0.85f, 0.9f}, {0.5f, 0.5f, 0.5f}, 0.9f, {230, 180, 40}},
            {{2.6f, 1.6f, -0.4f}, {0.8f, 2, 0.8f}, -0.3f, {60, 140, 80}},
        };
        // Each y is the stage height plus half the box: 0.6 + 0.5 = 1.1, 0.6 + 0.25 = 0.85 and 0.6
        // + 1 = 1.6. A new size or stage height needs a new y.
        for (const auto& [position, size, turn, color] : boxes) {
            auto box = Create<Box>(layer, position, turn);
            box->Width.Load(size.x);
            box->Height.Load(size.y);
            box->Depth.Load(size.z);
            box->Common->Material.SetMaterial(CreateMaterial(u"Paint", color, 0.5f).get(), false);
            project->Objects.Add(std::move(box));
        }
    }

    void AddRigging() {
        Layer* layer = AddLayer(u"Rigging", {200, 200, 210}, {225, 225, 225});
        for (float z : {-2.0f, 2.0f}) {
            std::vector<std::unique_ptr<Object>> sections;
            for (int i = 0; i < 5; ++i) {
                // Trusses come from their own factory, not from Create, so layer and position are
                // set here. x runs from -4 to 4 in steps of 2, and y = 5.8 lies above the 5.5 m
                // curtains.
                auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
                truss->Layer.Set(layer, false);
                truss->Transformation.Load(Matrix4f::Translation(float(i) * 2 - 4, 5.8f, z));
                sections.push_back(std::move(truss));
            }
            AddGroup(z < 0 ? u"Back truss" : u"Front truss", layer, std::move(sections));
        }
    }

    void AddViews() {
        using View = SimulatorView;
        // The Plot view looks straight down, as its eye and target differ only in y; the Wireframe
        // view looks level along z from the audience's side.
        const struct {
            View::Types type;
            Vector3f eye, target;
        } views[] = {
            {View::Types::Live, {3.2f, 3.4f, 10.5f}, {0, 2, 0}},
            {View::Types::Plot, {0, 20, 0.5f}, {0, 0, 0.5f}},
            {View::Types::Wireframe, {0, 2.8f, 20}, {0, 2.8f, 0}},
        };
        uint32_t number = 0;
        for (const auto& [type, eye, target] : views) {
            auto view = View::Create(project.get(), ++number, eye, target);
            view->Type.Load(type);
            view->Camera->AmbientLighting.Load(1);
            view->Camera->ExposureAdjustment.Load(1);
            // Only the first view, the Live one, is also kept as a camera position, so the order
            // of the table matters. This has to happen before view is moved into the project
            // below.
            if (number == 1) {
                auto position = std::make_unique<CameraPosition>(project.get());
                position->Transformation.Load(view->Camera->Transformation);
                position->FocalDistance.Load(view->Camera->focalDistance);
                project->CameraPositions.Add(std::move(position));
            }
            project->SimulatorViews.Add(std::move(view));
        }
    }
};

} // namespace

std::unique_ptr<Project> MakeStage() {
    return std::move(Example().project);
}
