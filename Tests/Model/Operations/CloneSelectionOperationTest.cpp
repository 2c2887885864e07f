/*
 * Copies objects within a project or into another one and checks what comes along: motion
 * fixtures, materials, media players, gobos, plot symbols and layers. Each test fills the
 * fixture's project, runs the operation and inspects the lists of the project that receives the
 * copies. Things are recognised by identifier there, so a second run adds no duplicates. Several
 * tests go on to undo the run, which must also take back what came with the objects.
 */
#include "Model/Operations/CloneSelectionOperation.h"

#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Surfaces/MaterialProperty.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Layers = CloneSelectionOperation::Layers;
using States = CloneSelectionOperation::States;

class CloneSelectionOperationTest : public testing::Test {
  protected:
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(CloneSelectionOperationTest, CopiesRideOnCopiedMotionFixtures) {
    Probe* object = Probe::AddTo(*project);
    project->Objects.Insert(std::make_unique<Probe>(project.get(), ObjectType::Fixture, 0x3C0000));
    auto* tracker = static_cast<Probe*>(project->Objects[1]);
    tracker->tracking = Matrix4f::Translation(1, 0, 0);
    object->MotionFixture.SetNode(tracker, true);

    // Only the object is copied, so the copy has to stay on the original tracker. It lands at
    // index 2, behind the two originals.
    CloneSelectionOperation::Run(std::vector<Object*>{object}, nullptr, *project, Layers::None, States::Marked, {});
    EXPECT_EQ(project->Objects[2]->MotionFixture.GetNode(), tracker);
    EXPECT_TRUE(project->Objects[2]->Marked);

    // Now both are copied. The object's copy at index 3 must point to the tracker's copy at index
    // 4, which comes after it in the list, so references can be settled only once both copies are
    // known. The offset is the whole transformation; the tracker's own shift of 1 along x must not
    // get into it.
    CloneSelectionOperation::Run(std::vector<Object*>{object, tracker}, nullptr, *project, Layers::None,
                                 States::Unchanged, Matrix4f::Translation(0, 3, 0));
    ASSERT_EQ(project->Objects.GetCount(), 5u);
    EXPECT_EQ(project->Objects[3]->Transformation.Get(), Matrix4f::Translation(0, 3, 0));
    EXPECT_EQ(project->Objects[3]->MotionFixture.GetNode(), project->Objects[4]);
    // One undo removes both copies of that run but leaves the earlier one. Redo must restore the
    // link between them as well as the objects.
    project->GetUndo().Undo();
    EXPECT_EQ(project->Objects.GetCount(), 3u);
    project->GetUndo().Redo();
    EXPECT_EQ(project->Objects[3]->MotionFixture.GetNode(), project->Objects[4]);
}

// A probe with a surface, which gives the tests an object that refers to a material.
class Painted final : public Probe {
  public:
    using Probe::Probe;
    MaterialProperty Surface{this, 0x80001};

    bool AcceptChildren(ProjectVisitor& visitor) override {
        // Presents the material property to visitors before the probe's own children; without this
        // call a visitor would not get to it through this class.
        Surface.Accept(visitor);
        return Probe::AcceptChildren(visitor);
    }
    // Carries over only the surface, which is what these tests look at; other state of the probe
    // is not copied here.
    std::unique_ptr<Object> Clone(Project* target) const override {
        auto copy = std::make_unique<Painted>(target);
        copy->Surface.CopyFrom(Surface);
        return copy;
    }
};

TEST_F(CloneSelectionOperationTest, BringsEachMaterialOnce) {
    // Both objects share this one material, which is not in the project's own list. The copies
    // must still bring it along, once and with the same identifier.
    Material paint(project.get());
    std::vector<Object*> objects;
    for (int i = 0; i < 2; ++i) {
        auto object = std::make_unique<Painted>(project.get());
        object->Surface.SetMaterial(&paint, true);
        objects.push_back(object.get());
        project->Objects.Insert(std::move(object));
    }
    auto target = Project::Create();
    CloneSelectionOperation::Run(objects, project.get(), *target, Layers::None, States::Unchanged, {});
    ASSERT_EQ(target->Materials.GetCount(), 1u);
    EXPECT_EQ(target->Materials[0]->GetIdentifier(), paint.GetIdentifier());
    // The material arrived as part of the run, so a single undo must remove it again.
    target->GetUndo().Undo();
    EXPECT_TRUE(target->Materials.IsEmpty());
}

TEST_F(CloneSelectionOperationTest, CopiedPlayersGoOnWithTheirFilm) {
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    project->MediaPlayers.Add(std::make_unique<MediaPlayer>(project.get()));
    MediaPlayer& player = *project->MediaPlayers[0];
    for (const char16_t* file : {u"a.png", u"b.png"}) player.AddFile(Core::Types::String::FromLiteral(file));
    player.Patch.Set(project->DmxUniverses[0], 0, true);
    // Chooses the second file, since the first would not show whether the copy goes on or begins
    // anew.
    player.PlayNow(1);
    Material paint(project.get());
    // The object leads to the player only by way of its material: the binding ties the material's
    // video stream to it. The operation has to follow that chain to bring the player.
    paint.VideoStream.Load(player.GetBinding());
    auto object = std::make_unique<Painted>(project.get());
    object->Surface.SetMaterial(&paint, true);
    const std::vector<Object*> objects = {object.get()};
    project->Objects.Insert(std::move(object));
    auto target = Project::Create();
    CloneSelectionOperation::Run(objects, project.get(), *target, Layers::None, States::Unchanged, {});
    ASSERT_EQ(target->MediaPlayers.GetCount(), 1u);
    EXPECT_EQ(target->MediaPlayers[0]->GetSelectedPlaylistEntry(), 1);
}

TEST_F(CloneSelectionOperationTest, BringsWhatTheUserKeepsInLists) {
    auto lamp = std::make_unique<LightingFixture>(project.get());
    lamp->FinishReading();
    Gobo listed(project.get()), unlisted(project.get());
    // The lamp holds clones of both gobos, but only one of them is also put into the project's
    // list further down. That one alone may appear in the target's list.
    for (const Gobo* gobo : {&listed, &unlisted}) lamp->SlotFrames->Add(gobo->Clone(project.get()));
    PlotSymbol symbol(project.get());
    lamp->PlotSymbol.Set(symbol.Clone(project.get()), false);
    std::vector<Object*> objects = {lamp.get()};
    project->Objects.Add(std::move(lamp));
    project->Gobos.Add(listed.Clone(project.get()));
    project->PlotSymbols.Add(symbol.Clone(project.get()));

    auto target = Project::Create();
    // The second run finds the gobo and the symbol already in the target, so the counts must stay
    // at one.
    for (int i = 0; i < 2; ++i) {
        CloneSelectionOperation::Run(objects, project.get(), *target, Layers::None, States::Unchanged, {});
        ASSERT_EQ(target->Gobos.GetCount(), 1u);
        EXPECT_EQ(target->Gobos[0]->GetIdentifier(), listed.GetIdentifier());
        EXPECT_EQ(target->PlotSymbols.GetCount(), 1u);
    }
    // There were two runs, so it takes two undos to get back to the state before the gobo was
    // added.
    target->GetUndo().Undo();
    target->GetUndo().Undo();
    EXPECT_TRUE(target->Gobos.IsEmpty());
}

TEST_F(CloneSelectionOperationTest, BringsTheLayersThatAreUsed) {
    for (int i = 0; i < 3; ++i) project->Layers.Insert(std::make_unique<Layer>(project.get()));
    std::vector<Object*> objects = {Probe::AddTo(*project), Probe::AddTo(*project), Probe::AddTo(*project)};
    for (Object* object : objects) {
        // All three objects use the middle one of three layers, so the choices give different
        // counts: none, the one in use, or all three.
        object->Layer.Set(project->Layers[1]);
        object->SetSelected(true);
    }
    for (auto [layers, count] : {std::pair{Layers::None, 0u}, {Layers::OfSelection, 1u}, {Layers::All, 3u}}) {
        auto target = Project::Create();
        // The target has a filter set of its own, and layers that are brought in must become
        // members of it too.
        target->FilterSets.Add(std::make_unique<FilterSet>(target.get()));
        CloneSelectionOperation::Run(objects, project.get(), *target, layers, States::Unchanged, {});
        EXPECT_EQ(target->Objects.GetCount(), 3u);
        EXPECT_EQ(target->Layers.GetCount(), count);
        EXPECT_EQ(target->FilterSets[0]->Members.GetCount(), count);
        if (!count) continue;
        // When all three layers come along, the copy must still be on the one that matches its
        // original's, not simply on the first.
        EXPECT_EQ(target->Objects[2]->Layer->GetIdentifier(), project->Layers[1]->GetIdentifier());
    }
}

} // namespace
} // namespace Model::Operations
