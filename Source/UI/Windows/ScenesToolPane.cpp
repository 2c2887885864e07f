/*
 * Lists the scenes of a project, adds new ones from what is on stage and switches between them.
 * The shared list behaviour comes from ItemsToolPane; this class supplies the rows, the adding and
 * the switching. The title and the switch action both follow the current scene, and
 * SelectionChanged is the one place that updates them.
 */
#include "UI/Windows/ScenesToolPane.h"

#include "Core/Translation.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Model/Base/Project/Scene.h"

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;

ScenesToolPane* ScenesToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<ScenesToolPane> pane(new ScenesToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, Translate(u"ScenesToolPane"_s, u"Title"_s), 360, 320);
}

ScenesToolPane::ScenesToolPane(Project& project)
    : ItemsToolPane(project, u"ScenesToolPane"_s, project.Scenes,
                    [](ProjectItem& scene) { static_cast<Scene&>(scene).Remove(); }) {}

bool ScenesToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    UserAction* const more[] = {&switchTo_};
    BuildTable(adding, more);
    FillSlotTable();
    // Consoles and undo switch scenes too.
    static constexpr PostedTrigger::Property Current[] = {{0, Project::CurrentSceneProperty}, {0, Scene::NameProperty}};
    // Current is static because a PostedTrigger leaves its properties with the caller, and they
    // have to outlive this method. The name is followed as well, since the title shows it.
    Follow(Current, [this] { SelectionChanged(table_); });
    return true;
}

std::unique_ptr<ItemRow> ScenesToolPane::MakeRow(DocumentNode& item) {
    return MakeSlotRow(static_cast<Scene&>(item));
}

void ScenesToolPane::AddItem() {
    // Collected and checked before the write lock is taken, so the message below doesn't keep the
    // project locked while it waits for the user.
    Scene::ObjectRecords records = Scene::CollectRecords(project_, false);
    if (records.IsEmpty()) {
        using Core::Windows::Dialogs::MessageBox;
        MessageBox::Show(*this, Translate(u"ScenesToolPane"_s, u"Title"_s),
                         Translate(u"ScenesToolPane"_s, u"NothingIncluded"_s), MessageBox::Icon::Information,
                         {Translate(u"Common"_s, u"Ok"_s)});
        return;
    }
    Document::WriteTransactionLock lock(&project_);
    auto scene = std::make_unique<Scene>(&project_);
    // Insert takes the ownership, so the plain pointer is kept to make the scene current
    // afterwards.
    Scene* added = scene.get();
    scene->Name.Load(GetNewName());
    scene->Records.Load(std::move(records));
    project_.Scenes.Insert(std::move(scene));
    project_.CurrentScene.Set(added);
}

void ScenesToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    std::vector<ItemRow*> rows = GetSelectedRows();
    const Scene* current = project_.CurrentScene.Get();
    // Exactly one row, and not the scene that is current already. HandleUserAction relies on this
    // when it takes the first row without a check.
    switchTo_.SetEnabled(rows.size() == 1 && &rows[0]->item != current);
    // Whatever the user moves then belongs to that scene.
    SetText(current ? Translate(u"ScenesToolPane"_s, u"OnStage"_s).Arg(current->Name)
                    : Translate(u"ScenesToolPane"_s, u"Title"_s));
}

bool ScenesToolPane::HandleUserAction(UserAction* action) {
    if (action != &switchTo_) return ItemsToolPane::HandleUserAction(action);
    static_cast<Scene&>(GetSelectedRows()[0]->item).SwitchTo(true);
    return true;
}

} // namespace UI::Windows
