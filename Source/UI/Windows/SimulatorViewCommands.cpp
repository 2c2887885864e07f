#include "UI/Windows/SimulatorViewCommands.h"

#include "Model/Base/CameraPosition.h"
#include "Model/Base/Group.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Selection.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/InsertTrussOperation.h"
#include "Model/Operations/InsertWizardOperation.h"
#include "Model/Operations/SelectByLayerOperation.h"

#include <cmath>

namespace UI::Windows {

using namespace Model::Base;
using namespace Model::Operations;

namespace {

/// By the numbers of Command::ToggleViewOption.
constexpr DocumentProperty<bool> SimulatorView::*ViewOptions[] = {&SimulatorView::Grid, &SimulatorView::HiddenObjects};

/// Beside the original, so that the copy can be seen.
void Duplicate(Project& project) {
    Document::WriteTransactionLock lock(&project);
    GetExtentOperation measure(StateFilter::Selected, {});
    project.VisitObjects(measure);
    Selection::DuplicateSelected(project, {measure.GetExtent().GetSize().x, 0, 0}, {}, {}, 1);
}

bool IsGroup(const Object* object) {
    return object->GetObjectType() == ObjectType::Group;
}
bool IsMember(const Object* object) {
    return object->GetParent()->GetClassCode() == Group::ClassCode;
}
bool IsLocked(const Object* object) {
    return object->Layer && object->Layer->Locked;
}

struct SelectionCommand {
    Command command;
    void (*run)(Project&);
    bool changesObjects = true;
    /// Some selected object has to be like this; null for any.
    bool (*applies)(const Object*) = nullptr;
};
constexpr SelectionCommand SelectionCommands[] = {
    {Command::Delete, Selection::DeleteSelected},
    {Command::Duplicate, Duplicate, false},
    {Command::Group, Selection::GroupSelected},
    {Command::Ungroup, Selection::UngroupSelected, true, IsGroup},
    {Command::ReleaseFromGroup, Selection::ReleaseSelectedFromGroups, true, IsMember},
    {Command::SelectByLayer, SelectByLayerOperation::Run, false},
};

const SelectionCommand* FindSelectionCommand(Command command) {
    auto found = std::ranges::find(SelectionCommands, command, &SelectionCommand::command);
    return found == std::end(SelectionCommands) ? nullptr : found;
}

bool CanRun(const SelectionCommand& command, Project& project) {
    std::vector<Object*> objects = GetSelectionObjectsOperation::Run(project);
    if (objects.empty() || (command.changesObjects && std::ranges::any_of(objects, IsLocked))) return false;
    if (command.command == Command::Group) return Selection::Count(project).selectedAtTop > 1;
    return !command.applies || std::ranges::any_of(objects, command.applies);
}

void StoreCamera(Project& project, const Camera& camera, uint32_t number) {
    Document::WriteTransactionLock lock(&project);
    while (project.CameraPositions.GetCount() <= number) {
        project.CameraPositions.Insert(std::make_unique<CameraPosition>(&project));
    }
    CameraPosition& position = *project.CameraPositions[number];
    position.Transformation.Set(camera.Transformation);
    position.FocalDistance.Set(camera.focalDistance);
}

} // namespace

bool SimulatorViewCommands::CanMoveSelection(Project& project) {
    Document::ReadTransactionLock lock(&project);
    return std::ranges::none_of(GetSelectionObjectsOperation::Run(project), IsLocked);
}

MainMenu::State SimulatorViewCommands::GetState(Project& project, const SimulatorView& view, MainMenu::Choice choice) {
    auto enableIf = [](bool enabled) { return enabled ? MainMenu::Enabled : MainMenu::Disabled; };
    auto checkIf = [](bool checked) { return checked ? MainMenu::Checked : MainMenu::Enabled; };
    auto isChosen = [&](auto value) { return int32_t(value) == choice.number; };
    const bool isCustom = view.Type == SimulatorView::Types::Custom;
    switch (choice.command) {
    case Command::ViewType:
        return checkIf(isChosen(view.Type.Get()));
    case Command::Projection:
        return isCustom ? checkIf(isChosen(view.CustomProjection.Get())) : MainMenu::Disabled;
    case Command::FaceStyle:
        return isCustom ? checkIf(isChosen(view.CustomFaceStyle.Get())) : MainMenu::Disabled;
    case Command::ModelSpace:
        return isCustom ? checkIf(isChosen(view.CustomModelSpace.Get())) : MainMenu::Disabled;
    case Command::ToggleViewOption:
        return checkIf(view.*ViewOptions[choice.number]);
    case Command::LookFrom:
        return checkIf(isChosen(view.Camera->GetAlignment()));
    case Command::AmbientLighting:
        return checkIf(isChosen(std::lround(view.Camera->AmbientLighting * 100)));
    case Command::Camera:
        return enableIf(uint32_t(choice.number) < project.CameraPositions.GetCount());
    case Command::ShowSelection:
        return enableIf(Selection::Count(project).selected > 0);
    case Command::ShowAll:
    case Command::StoreCamera:
    case Command::Insert:
    case Command::InsertTruss:
        return MainMenu::Enabled;
    default:
        const SelectionCommand* command = FindSelectionCommand(choice.command);
        return command ? enableIf(CanRun(*command, project)) : MainMenu::NotServed;
    }
}

bool SimulatorViewCommands::Run(Project& project, SimulatorView& view, MainMenu::Choice choice,
                                const std::function<Vector3f()>& getInsertionPoint) {
    Camera& camera = *view.Camera.Get();
    const auto [command, number] = choice;
    switch (command) {
    case Command::ViewType:
        view.Type.Set(SimulatorView::Types(number));
        break;
    case Command::Projection:
        view.CustomProjection.Set(SimulatorView::Projections(number));
        break;
    case Command::FaceStyle:
        view.CustomFaceStyle.Set(SimulatorView::FaceStyles(number));
        break;
    case Command::ModelSpace:
        view.CustomModelSpace.Set(ModelSpace(number));
        break;
    case Command::ToggleViewOption: {
        auto& option = view.*ViewOptions[number];
        option.Set(!option);
        break;
    }
    case Command::AmbientLighting:
        camera.AmbientLighting.Set(float(number) / 100);
        break;
    case Command::LookFrom:
        camera.SwingTo(PlotView(number));
        break;
    case Command::Camera: {
        const CameraPosition& position = *project.CameraPositions[size_t(number)];
        camera.SetViewPlacement({position.Transformation, position.FocalDistance});
        break;
    }
    case Command::StoreCamera:
        StoreCamera(project, camera, uint32_t(number));
        break;
    case Command::ShowAll:
        // Haze would be larger than the stage.
        camera.FrameExtent(StateFilter::All, {.everyKind = false}, camera.viewportAspectRatio);
        break;
    case Command::ShowSelection:
        camera.FrameExtent(StateFilter::Selected, {}, camera.viewportAspectRatio);
        break;
    case Command::Insert:
        InsertWizardOperation::Run(project, Model::Wizards::WizardFactory::GetKinds()[size_t(number)],
                                   getInsertionPoint());
        break;
    case Command::InsertTruss:
        InsertTrussOperation::Run(project, TrussType::GetAll()[size_t(number)], getInsertionPoint());
        break;
    default:
        const SelectionCommand* found = FindSelectionCommand(command);
        if (found) found->run(project);
        return found != nullptr;
    }
    return true;
}

} // namespace UI::Windows
