/*
 * Imports small files written by the tests themselves and checks what arrives in the project.
 * Import types the path into the file dialog that ImportRequest::Run opens and returns whether
 * something was imported. For whole projects, a test fills one, saves it to the temporary folder,
 * puts a new project in its place and imports the saved one into that. What an import brings
 * along, such as materials, universes and media players, has to go again with a single Undo.
 */
#include "UI/Dialogs/ImportRequest.h"

#include "Core/IO/TemporaryFolder.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Wizards/Box.h"
#include "Support/WindowDriver.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace Core;
using namespace Model::Base;
using Core::Types::Composite::Vector3f;
using UI::Dialogs::ImportRequest;

class ImportRequestTest : public testing::Test {
  protected:
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // it is imported.
    void Write(const char* name, const char* text) { std::ofstream(folder.GetPath() / name) << text; }
    /// The steps are done in the message that follows.
    bool Import(const char* name, std::function<void()> steps = {}) {
        driver.Then([&, name] {
            // Replaces whatever the name field already holds, so that the full path stands there
            // alone.
            driver.Press("a", Core::Windows::Window::Control);
            driver.Type((folder.GetPath() / name).string());
            // Queued before Return, because the message appears as a result of that key and waits
            // for its own input.
            if (steps) driver.Then(steps);
            driver.Press("Return");
        });
        return ImportRequest::Run({}, *project);
    }

    WindowDriver& driver = WindowDriver::Get();
    TemporaryFolder folder;
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(ImportRequestTest, AddsAModelWithItsMaterials) {
    Write("wall.mtl", "newmtl Brick\nKd 1 0 0\nnewmtl Glass\nKd 0 0 1\n");
    // The upper case extension must be recognized too. The faces use two materials, a quad of
    // Brick and a triangle of Glass, so the model becomes a group of two members.
    Write("Wall.OBJ", "mtllib wall.mtl\nv 1 0 5\nv 3 0 5\nv 3 2 5\nv 1 2 5\nv 1 4 5\n"
                      "usemtl Brick\nf 1 2 3 4\nusemtl Glass\nf 4 3 5\n");
    const uint32_t objects = project->Objects.GetCount(), materials = project->Materials.GetCount();
    ASSERT_TRUE(Import("Wall.OBJ"));
    ASSERT_EQ(project->Objects.GetCount(), objects + 1);
    auto* wall = dynamic_cast<Group*>(project->Objects[objects]);
    ASSERT_TRUE(wall);
    EXPECT_TRUE(wall->Selected);
    EXPECT_EQ(wall->GetMembersExtent().minimum, Vector3f(1, 0, 5));
    EXPECT_EQ(wall->GetMembersExtent().maximum, Vector3f(3, 4, 5));
    ASSERT_EQ(wall->Members.GetCount(), 2u);
    auto* brick = static_cast<Static*>(wall->Members[0]);
    EXPECT_TRUE(brick->AffectsLight) << "light would shine through it";
    // The quad is split into 2 triangles. Its 4 sides with 2 ends each make 8 entries in the edge
    // list; the diagonal between the triangles would make it 10.
    EXPECT_EQ(brick->Body->GetModel()->GetPolygonCount(), 2u);
    EXPECT_EQ(brick->Body->GetModel()->EdgeList.GetCount(), 8u) << "the diagonal is no edge";
    EXPECT_EQ(brick->Material.Material->Name, u"Brick");
    EXPECT_EQ(brick->Material.Material->BaseColor.Get().ToRgba(), Types::Color(255, 0, 0));
    EXPECT_EQ(project->Materials.GetCount(), materials + 2);

    // The group and both materials are one step, so a single Undo has to bring both counts back.
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 1u);
    project->GetUndo().Undo();
    EXPECT_EQ(project->Objects.GetCount(), objects);
    EXPECT_EQ(project->Materials.GetCount(), materials);
    project->GetUndo().Redo();
    // Redo puts the very same object back, not a copy, so pointers to it stay usable.
    EXPECT_EQ(project->Objects[objects], wall);
}

TEST_F(ImportRequestTest, SaysWhatItCannotUse) {
    Write("points.obj", "v 0 0 0\nv 1 0 0\n");
    // The second face asks for vertex 9 of 3. The first one is still good, so this file gives a
    // message and is imported nevertheless, unlike the other two.
    Write("broken.obj", "v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\nf 1 2 9\n");
    Write("broken.q7p", "no project");
    const uint32_t objects = project->Objects.GetCount();
    int messages = 0;
    // Click adds 1 if there was an Ok to click, so messages counts the messages that were really
    // shown.
    auto confirm = [&] { messages += driver.Click("Ok"); };
    EXPECT_FALSE(Import("points.obj", confirm));
    EXPECT_FALSE(Import("broken.q7p", confirm));
    EXPECT_EQ(messages, 2);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0u);
    EXPECT_TRUE(Import("broken.obj", confirm));
    EXPECT_EQ(messages, 3);
    EXPECT_EQ(project->Objects.GetCount(), objects + 1);
}

TEST_F(ImportRequestTest, AddsTheObjectsOfAnotherProject) {
    Write("floor.obj", "v 0 0 0\nv 1 0 0\nv 0 0 1\nf 1 2 3\n");
    // A line through three points, without a face. It has to survive saving and importing as 2
    // segments.
    Write("plan.obj", "v 0 0 0\nv 4 0 0\nv 4 0 3\nl 1 2 3\n");
    ASSERT_TRUE(Import("floor.obj"));
    ASSERT_TRUE(Import("plan.obj"));
    ASSERT_TRUE(ProjectFile::Save(*project, folder / "Hall.q7p"));
    const uint32_t stored = project->Objects.GetCount();
    project = Project::Create();
    const uint32_t objects = project->Objects.GetCount();

    ASSERT_TRUE(Import("Hall.q7p"));
    EXPECT_EQ(project->Objects.GetCount(), objects + stored);
    // The order of the stored objects is kept, so the plan, imported last, is the last one here
    // too.
    auto* plan = static_cast<Static*>(project->Objects[objects + stored - 1]);
    EXPECT_TRUE(plan->Selected);
    EXPECT_EQ(plan->Body->GetModel()->Lines.GetCount(), 2u);
    EXPECT_EQ(plan->GetExtent({}).maximum, Vector3f(4, 0, 3));
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 1u);
    project->GetUndo().Undo();
    EXPECT_EQ(project->Objects.GetCount(), objects);
}

TEST_F(ImportRequestTest, AddsTheHazeOfAnotherHallOnlyWhereThereIsNone) {
    Write("floor.obj", "v 0 0 0\nv 1 0 0\nv 0 0 1\nf 1 2 3\n");
    ASSERT_TRUE(Import("floor.obj"));
    project->AddDefaultSmoke();
    ASSERT_TRUE(ProjectFile::Save(*project, folder / "Hall.q7p"));
    project = Project::Create();
    auto countHaze = [&] {
        return std::ranges::count_if(project->Objects,
                                     [](Object* each) { return each->GetObjectType() == ObjectType::Smoke; });
    };
    // The first import brings the floor and the haze, the second just another floor, as there is
    // haze by then. That makes 3 objects.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Import("Hall.q7p"));
        EXPECT_EQ(countHaze(), 1);
    }
    EXPECT_EQ(project->Objects.GetCount(), 3u);
}

TEST_F(ImportRequestTest, ScreensAndHazeGoOnAsTheyWere) {
    auto addPlayer = [&](const char16_t* file) {
        auto player = std::make_unique<MediaPlayer>(project.get());
        // Each player gets the same name, so that the imported one clashes with the one already in
        // the new project.
        player->Name.Load(u"Film"_s);
        player->AddFile(Types::String::FromLiteral(file));
        // Taken before the move, after which player is empty.
        const MediaStreamBinding binding = player->GetBinding();
        project->MediaPlayers.Add(std::move(player));
        return binding;
    };
    auto addBox = [&](Material& material) {
        auto box = std::make_unique<Model::Wizards::Box>(project.get());
        box->Common->Material.SetMaterial(&material, false);
        project->Objects.Add(std::move(box));
    };
    auto universe = std::make_unique<DmxUniverse>(project.get());
    universe->PatchBase.Load(4);
    project->DmxUniverses.Add(std::move(universe));
    // The generator is patched from channel 20, so this level lies within its range and affects
    // the pixel remembered below. The import has to bring the level along for the pixel to be the
    // same.
    project->DmxUniverses[0]->SetLevel(21, 200);
    project->TextureGenerators.Add(std::make_unique<TextureGenerator>(project.get()));
    project->TextureGenerators[0]->Patch.Set(project->DmxUniverses[0], 20, false);
    const Types::Color pixel = project->TextureGenerators[0]->GetTexture()->GetRow(0)[0];
    Material leds(project.get()), screen(project.get());
    leds.TextureGenerator.Set(project->TextureGenerators[0], false);
    screen.VideoStream.Load(addPlayer(u"first.mp4"));
    addBox(leds);
    addBox(screen);
    project->Objects.Add(Smoke::Create(project.get()));
    auto* haze = static_cast<Smoke*>(project->Objects[2]);
    haze->Patch.Set(project->DmxUniverses[0], 100, false);
    // No level was set for channel 100. The import must keep the stored 0.6 and not take the
    // density from that silent channel.
    haze->Density.Set(0.6f);
    ASSERT_TRUE(ProjectFile::Save(*project, folder / "Hall.q7p"));

    project = Project::Create();
    addPlayer(u"second.mp4");
    ASSERT_TRUE(Import("Hall.q7p"));
    ASSERT_EQ(project->Objects.GetCount(), 3u);
    const TextureGenerator& matrix = *project->TextureGenerators[0];
    ASSERT_TRUE(matrix.Patch.Universe);
    EXPECT_EQ(matrix.Patch.Universe->PatchBase, 4);
    EXPECT_EQ(matrix.Patch.Channel, 20);
    EXPECT_EQ(matrix.GetTexture()->GetRow(0)[0], pixel);
    haze = static_cast<Smoke*>(project->Objects[2]);
    EXPECT_EQ(haze->Patch.Channel, 100);
    EXPECT_EQ(haze->Density, 0.6f) << "the console says nothing";
    ASSERT_EQ(project->MediaPlayers.GetCount(), 2u);
    EXPECT_EQ(project->MediaPlayers[1]->GetPlaylistText(), u"first.mp4");
    const auto& box = static_cast<Model::Wizards::Box&>(*project->Objects[1]);
    // The imported player had to be renamed, and the material of its screen must follow to the new
    // name, or it would show second.mp4.
    EXPECT_EQ(box.Common->Material.Material->VideoStream.Get().name, project->MediaPlayers[1]->GetBinding().name);
    EXPECT_NE(project->MediaPlayers[0]->Name, project->MediaPlayers[1]->Name);

    // The player that was there before the import stays, while the imported one and the universe
    // go.
    project->GetUndo().Undo();
    EXPECT_EQ(project->MediaPlayers.GetCount(), 1u);
    EXPECT_TRUE(project->DmxUniverses.IsEmpty());
}
