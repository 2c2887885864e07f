#include "Model/Base/FilterSet.h"
#include "Model/Base/Layer.h"
#include "Model/Base/MediaPlayer.h"
#include "Model/Base/Project.h"
#include "Model/Base/TextureGenerator.h"
#include "Model/Base/Truss.h"
#include "Support/WindowDriver.h"
#include "UI/Windows/ProjectWindows.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;
using namespace Model::Base;
using UI::Windows::ProjectWindows;

TEST(ItemsToolPaneTest, LayersAreMadeAndTakeTheSelection) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    auto added = std::make_unique<Truss>(project.get());
    Truss& truss = *added;
    project->Objects.Add(std::move(added));
    truss.SetSelected(true);
    project->FilterSets.Add(std::make_unique<FilterSet>(project.get()));
    const FilterSet& set = *project->FilterSets[0];
    Window* owner = Window::Create(std::make_unique<Window>(), {}, u"Owner"_s, 0, 0, 0, 300, 200);
    owner->Show();
    auto windows = std::make_unique<ProjectWindows>(*owner, *project);
    windows->Show(ProjectWindows::Pane::Layers);
    driver.Settle();

    EXPECT_TRUE(driver.Click("Add"));
    driver.Type("Rig");
    driver.Press("Return");
    ASSERT_EQ(project->Layers.GetCount(), 1u);
    Layer& layer = *project->Layers[0];
    EXPECT_EQ(layer.Name, u"Rig");
    EXPECT_TRUE(set.Contains(layer));

    driver.Then([&] { driver.Click("MoveSelection"); });
    driver.Click("More");
    EXPECT_EQ(truss.Layer.Get(), &layer);
    // What is locked stays where it is.
    layer.Locked.Set(true);
    driver.Click("Add");
    driver.Press("Return");
    driver.Then([&] {
        driver.Click("MoveSelection");
        driver.Press("Escape");
    });
    driver.Click("More");
    EXPECT_EQ(truss.Layer.Get(), &layer);
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Layers");

    windows->Show(ProjectWindows::Pane::LayerSets);
    driver.Settle();
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "LayerSets");

    while (project->GetUndo().GetUndoCount()) project->GetUndo().Undo();
    EXPECT_TRUE(project->Layers.IsEmpty());
    EXPECT_FALSE(truss.Layer);
    EXPECT_TRUE(set.Members.IsEmpty());
    driver.Settle();
    windows.reset();
    owner->Destroy();
    driver.Settle();
}

TEST(ItemsToolPaneTest, WhatHasAMaterialFollowsIt) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    auto added = std::make_unique<Truss>(project.get());
    Truss& truss = *added;
    project->Objects.Add(std::move(added));
    truss.SetSelected(true);
    Window* owner = Window::Create(std::make_unique<Window>(), {}, u"Owner"_s, 0, 0, 0, 300, 200);
    owner->Show();
    auto windows = std::make_unique<ProjectWindows>(*owner, *project);
    windows->Show(ProjectWindows::Pane::Materials);
    driver.Settle();
    auto choose = [&](const char* action) {
        driver.Then([&, action] { driver.Click(action); });
        driver.Click("More");
        driver.Settle();
    };
    driver.Click("Add");
    driver.Type("Steel");
    driver.Press("Return");
    choose("Apply");
    const MaterialProperty& shown = truss.Material;
    ASSERT_TRUE(shown.Material);
    EXPECT_EQ(shown.Material->Name, u"Steel");
    project->Materials[0]->Metallic.Set(1);
    EXPECT_EQ(shown.Material->Metallic, 1);

    choose("Matrix");
    ASSERT_EQ(project->TextureGenerators.GetCount(), 1u);
    EXPECT_EQ(shown.Material->TextureGenerator.Get(), project->TextureGenerators[0]);
    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "Materials");
    choose("Matrix");
    EXPECT_TRUE(project->TextureGenerators.IsEmpty());
    EXPECT_FALSE(shown.Material->TextureGenerator);
    windows.reset();
    owner->Destroy();
    driver.Settle();
}

TEST(ItemsToolPaneTest, FilesOfMediaPlayersAreArranged) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    for (const auto& name : {u"Wall"_s, u"Floor"_s}) {
        auto added = std::make_unique<MediaPlayer>(project.get());
        added->Name.Load(name);
        for (const auto& file : {u"/a.mov"_s, u"/b.mov"_s, u"/c.mov"_s}) added->AddFile(file);
        project->MediaPlayers.Add(std::move(added));
    }
    const MediaPlayer& player = *project->MediaPlayers[0];
    Window* owner = Window::Create(std::make_unique<Window>(), {}, u"Owner"_s, 0, 0, 0, 300, 200);
    owner->Show();
    auto windows = std::make_unique<ProjectWindows>(*owner, *project);
    windows->Show(ProjectWindows::Pane::MediaPlayers);
    driver.Settle();
    driver.Then([&] { driver.Click("MoveDown"); });
    driver.Click("More");
    driver.Settle();
    EXPECT_EQ(player.GetPlaylistText(), u"/b.mov|/a.mov|/c.mov");
    driver.Click("DeleteFiles");
    driver.Settle();
    EXPECT_EQ(player.GetPlaylistText(), u"/b.mov|/c.mov");

    driver.Screenshot(WindowHandle::GetFocus().GetTopLevel(), "MediaPlayers");
    driver.Click("Delete");
    driver.Settle();
    EXPECT_EQ(project->MediaPlayers.GetCount(), 1u);
    windows.reset();
    owner->Destroy();
    driver.Settle();
}

TEST(ItemsToolPaneTest, EachSceneKeepsItsArrangement) {
    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    auto added = std::make_unique<Truss>(project.get());
    Truss& truss = *added;
    truss.IncludeInScenes.Load(true);
    project->Objects.Add(std::move(added));
    Window* owner = Window::Create(std::make_unique<Window>(), {}, u"Owner"_s, 0, 0, 0, 300, 200);
    owner->Show();
    auto windows = std::make_unique<ProjectWindows>(*owner, *project);
    windows->Show(ProjectWindows::Pane::Scenes);
    driver.Settle();
    for (const char* name : {"First", "Second"}) {
        EXPECT_TRUE(driver.Click("Add"));
        driver.Type(name);
        driver.Press("Return");
    }
    truss.Hidden.Set(true);
    driver.Press("Up");
    EXPECT_TRUE(driver.Click("SwitchTo"));
    EXPECT_FALSE(truss.Hidden);
    driver.Press("Down");
    EXPECT_TRUE(driver.Click("SwitchTo"));
    EXPECT_TRUE(truss.Hidden);
    windows.reset();
    owner->Destroy();
    driver.Settle();
}
