#include "UI/Windows/SimulatorViewCommands.h"

#include "Core/Translation.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Library/Archive.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Information.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/EditGeometry.h"
#include "Model/Operations/FrameExtentOperation.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"
#include "Model/Operations/Highlight.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/InsertToolOperation.h"
#include "Model/Operations/InsertTrussOperation.h"
#include "Model/Operations/InsertWizardOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/ReplaceWithTrussOperation.h"
#include "Model/Operations/SelectByCriteria.h"
#include "Model/Operations/SelectFixtures.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/SlotOperations.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Dialogs/ArrangeDialogs.h"
#include "UI/Dialogs/FrameRequest.h"
#include "UI/Dialogs/ImportRequest.h"
#include "UI/Dialogs/MappingRegionsDialog.h"
#include "UI/Dialogs/MediaRequest.h"
#include "UI/Dialogs/MirrorDialog.h"
#include "UI/Dialogs/PatchDialogs.h"
#include "UI/Dialogs/PropertiesDialog.h"
#include "UI/Dialogs/RecordCueDialog.h"
#include "UI/Dialogs/SequentialDialogs.h"
#include "UI/Dialogs/SingleStep.h"
#include "UI/Dialogs/TransformDialogs.h"
#include "UI/Dialogs/ViewSettingsDialog.h"
#include "UI/Dialogs/WheelsDialog.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"

#include <cmath>

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;
using namespace Model::Operations;
using Core::Types::Composite::Vector3f;

namespace {

void MapMaterial(Project& project) {
    SetMaterialMappingStyleOperation::Run(project, StateFilter::Selected, MaterialProperty::MappingStyles::Manual);
}

void ResetMapping(Project& project) {
    ResetMaterialMappingTransformationOperation::Run(project, StateFilter::Selected);
}

/// Commands that need nothing but the selection.
struct SelectionAction {
    Command command;
    SelectionCommand permission;
    void (*run)(Project&);
};
constexpr SelectionAction SelectionActions[] = {
    {Command::Delete, SelectionCommand::Delete, Selection::DeleteSelected},
    {Command::Group, SelectionCommand::Group, Selection::GroupSelected},
    {Command::Ungroup, SelectionCommand::BreakGroup, Selection::UngroupSelected},
    {Command::ReleaseFromGroup, SelectionCommand::BreakOutOfGroup, Selection::ReleaseSelectedFromGroups},
    {Command::Unpatch, SelectionCommand::Unpatch, UnpatchOperation::Run},
    {Command::MapMaterial, SelectionCommand::MapMaterial, MapMaterial},
    {Command::ResetMapping, SelectionCommand::MapMaterial, ResetMapping},
    {Command::HideDistractingEdges, SelectionCommand::HideDistractingEdges, EdgeRefineOperation::Run},
    {Command::ConvertLinesToPipes, SelectionCommand::ConvertLinesToPipes, ConvertLinesToPipesOperation::Run},
    {Command::RemoveFilters, SelectionCommand::RemoveFilters, RemoveSlotFramesOperation::RemoveFilters},
    {Command::RemoveGobos, SelectionCommand::RemoveGobos, RemoveSlotFramesOperation::RemoveGobos},
    {Command::Split, SelectionCommand::Split, SplitOperation::Run},
    {Command::SelectByLayer, SelectionCommand::SelectAllByLayer, SelectByLayerOperation::Run},
    {Command::SelectByFixtureType, SelectionCommand::SelectAllByFixtureType, SelectByFixtureTypeOperation::Run},
    {Command::SelectByFixtureLocation, SelectionCommand::SelectAllByFixtureLocation,
     SelectByFixtureLocationOperation::Run},
    {Command::SelectByFixtureGroup, SelectionCommand::SelectAllByFixtureGroup, SelectByFixtureGroupOperation::Run},
    {Command::SelectOnTruss, SelectionCommand::SelectAllFixturesOnTruss, SelectByTrussOperation::Run},
    {Command::SelectMotionControlled, SelectionCommand::SelectAllMotionControlled,
     SelectMotionControlledOperation::Run},
    {Command::SelectByDrawingBlockName, SelectionCommand::SelectAllByDrawingBlockName,
     SelectByDrawingBlockNameOperation::Run},
    {Command::SelectConnectedTruss, SelectionCommand::SelectAllConnectedTruss, SelectAdjacentTrussOperation::Run},
    {Command::SelectByCableType, SelectionCommand::SelectAllByCableType, SelectByCableTypeOperation::Run},
    {Command::SelectOnlyAnnotations, SelectionCommand::SelectOnlyAnnotations, SelectOnlyAnnotationsOperation::Run},
};

template<class T, size_t Count>
const T* Find(const T (&actions)[Count], Command command) {
    auto found = std::ranges::find(actions, command, &T::command);
    return found == std::end(actions) ? nullptr : found;
}

/// Commands that arrange the selection as the user says in a dialog.
struct ArrangeAction {
    Command command;
    SelectionCommand permission;
    void (*run)(Core::Windows::WindowHandle window, const Dialogs::SelectionView& selection, const Vector3f& pivot);
};
constexpr ArrangeAction ArrangeActions[] = {
    {Command::Duplicate, SelectionCommand::Duplicate, Dialogs::DuplicateDialog::Run},
    {Command::Transform, SelectionCommand::Transform, Dialogs::TransformDialog::Run},
    {Command::Mirror, SelectionCommand::Transform, Dialogs::MirrorDialog::Run},
    {Command::Align, SelectionCommand::Transform,
     [](auto window, const auto& selection, const auto&) { Dialogs::AlignDialog::Run(window, selection); }},
    {Command::SpreadEven, SelectionCommand::Transform,
     [](auto window, const auto& selection, const auto&) { Dialogs::SpreadEvenDialog::Run(window, selection); }},
    {Command::InsertionPoint, SelectionCommand::Transform,
     [](auto window, const auto& selection, const auto&) { Dialogs::InsertionPointDialog::Run(window, selection); }},
};

void ShowInformation(Project& project, Core::Windows::WindowHandle window) {
    using Core::Windows::Dialogs::MessageBox;
    Information information;
    {
        Document::ReadTransactionLock lock(&project);
        project.Visit(information);
    }
    MessageBox::Show(window, Translate(u"SimulatorView"_s, u"SelectionInformation"_s), information.ToText(),
                     MessageBox::Icon::Information, {Translate(u"Common"_s, u"Close"_s)});
}

/// Lays the pictures, or a region of them, over the whole selection, as the view sees it.
void MapToExtents(Project& project, const SimulatorView& view, const MappingRegion* region) {
    using Core::Types::Composite::Matrix4f;
    const Matrix4f toView = view.Camera->GetViewMatrix();
    Matrix4f toScene = toView;
    const ModelSpace space = view.GetModelSpace();
    GetExtentOperation measure(StateFilter::Selected, {.view = {.matrix = toView, .space = space}});
    {
        Document::ReadTransactionLock lock(&project);
        project.VisitObjects(measure);
    }
    const auto extent = measure.GetExtent();
    if (!extent.valid || !toScene.Invert()) return;
    const Vector3f size = extent.GetSize(), corner = extent.minimum;
    // Flat things that are seen from the side have no width for a picture.
    if (!(size.x > 0 && size.y > 0)) return;
    Matrix4f toRegion;
    const MappingRegion::NormalizedRect rect = region ? region->GetNormalizedRect() : MappingRegion::NormalizedRect();
    if (rect.valid) {
        // Regions are measured from the top.
        toRegion = Matrix4f::Translation(-rect.left, rect.bottom - 1, 0) *
                   Matrix4f::Scaling(1 / (rect.right - rect.left), 1 / (rect.bottom - rect.top), 1);
    }
    SetMaterialMappingTransformationOperation::Run(project, StateFilter::Selected,
                                                   toRegion * Matrix4f::Scaling(size.x, size.y, 1) *
                                                       Matrix4f::Translation(corner.x, corner.y, corner.z) * toScene,
                                                   {.space = space});
}

/// Null when the library can't give it; the user has been told.
const Fixture* LoadFixture(const Library::Archive& library, int32_t number, Core::Windows::WindowHandle window) {
    using Core::Windows::Dialogs::MessageBox;
    Library::TableEntry& entry = *library.GetFixtures()[size_t(number)];
    const Fixture* fixture = library.LoadFixture(entry);
    if (!fixture) {
        MessageBox::Show(window, Translate(u"Selection"_s, u"Fixtures"_s),
                         Translate(u"SimulatorView"_s, u"FixtureUnreadable"_s).Arg(entry.name), MessageBox::Icon::Error,
                         {Translate(u"Common"_s, u"Close"_s)});
    }
    return fixture;
}

/// Accessories also go to lamps that have none yet. When nothing takes it, the user is told why.
void ReplaceSelected(Project& project, const Fixture& fixture, Core::Windows::WindowHandle window) {
    const std::vector<Object*> selected = GetSelectionObjectsOperation::Run(project);
    const bool isTaken = std::ranges::any_of(selected, [&](const Object* object) {
        return ReplaceWithFixtureOperation::GetDrop(*object, fixture) != ReplaceWithFixtureOperation::Drops::Nothing;
    });
    if (!isTaken) {
        using Core::Windows::Dialogs::MessageBox;
        const auto phrase = fixture.IsAccessory() ? u"NeedsLamp"_s : u"CarriesNothing"_s;
        MessageBox::Show(window, Translate(u"Selection"_s, u"Fixtures"_s),
                         Translate(u"SimulatorView"_s, phrase).Arg(fixture.Name), MessageBox::Icon::Information,
                         {Translate(u"Common"_s, u"Close"_s)});
        return;
    }
    Document::WriteTransactionLock lock(&project);
    if (!fixture.IsAccessory()) return ReplaceWithFixtureOperation::Run(project, StateFilter::Selected, fixture);
    // The new ones are selected instead. A truss or group that stayed so would move without its lamps.
    const SelectingEdit selecting(project);
    Highlight::CopySelection(project);
    Selection::Clear(project);
    ReplaceWithFixtureOperation::Run(project, StateFilter::Highlighted, fixture);
    AttachLightingFixtureOperation::Run(project, StateFilter::Highlighted,
                                        static_cast<const LightingFixture&>(fixture));
    Highlight::ClearAll(project);
}

/// Accessories go to the selected lamps, for they are nothing without one.
void InsertFixture(Project& project, const Fixture& fixture, const SimulatorViewCommands::Context& context) {
    if (!fixture.IsAccessory()) return InsertFixtureOperation::Run(project, fixture, context.getInsertionPoint());
    ReplaceSelected(project, fixture, context.window);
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

/// What is aligned in one piece counts once: a lamp with all that hangs on it, and all that is selected of a group.
uint32_t CountBlocks(const Project& project) {
    return project.Objects.CountIf([](Object* object) {
        bool isSelected = object->Selected;
        FunctionVisitor look([&](Object* each) { isSelected |= !each->IsLabelOrHandle(); }, StateFilter::Selected);
        if (object->GetObjectType() == ObjectType::Group) Project::VisitObject(look, object);
        return isSelected;
    });
}

/// Null unless it is the only thing that is selected.
const Camera* FindSelectedCamera(Project& project) {
    const std::vector<Object*> objects = GetSelectionObjectsOperation::Run(project);
    const bool isCamera = objects.size() == 1 && objects[0]->GetObjectType() == ObjectType::Camera;
    return isCamera ? static_cast<Camera*>(objects[0]) : nullptr;
}

} // namespace

SelectionOperationMask SimulatorViewCommands::GetMask(Project& project, const SimulatorView& view, bool isPlotOnly) {
    const Placement placement = view.GetEditedPlacement(true);
    Mask mask = GetSelectionOperationMaskOperation::Run(project, placement);
    if (isPlotOnly || placement == Placement::Scene) return mask;
    // Measures can't be adjusted on a plot, but they move with the stage. Labels alone only move on the plot.
    const Mask inScene = GetSelectionOperationMaskOperation::Run(project);
    if (inScene.IsEnabled(SelectionCommand::Transform)) {
        mask.CopyFrom(inScene, {SelectionCommand::Transform, SelectionCommand::Turn});
    }
    return mask;
}

MainMenu::State SimulatorViewCommands::GetState(Project& project, const SimulatorView& view, const Mask& mask,
                                                MainMenu::Choice choice, bool isPlotOnly) {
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
    case Command::ToggleViewOption: {
        const auto option = ViewOptions[choice.number].property;
        // Plots have labels instead.
        if (option == &SimulatorView::FixtureInformation && view.GetModelSpace() == ModelSpace::Plot) {
            return MainMenu::Disabled;
        }
        return checkIf(view.*option);
    }
    case Command::LookFrom:
        return checkIf(isChosen(view.Camera->GetAlignment()));
    case Command::AmbientLighting:
        return checkIf(isChosen(std::lround(view.Camera->AmbientLighting * 100)));
    case Command::Camera:
        return enableIf(uint32_t(choice.number) < project.CameraPositions.GetCount());
    case Command::Align:
        return enableIf(view.IsAxisAligned() && mask.IsEnabled(SelectionCommand::Transform) &&
                        CountBlocks(project) > 1);
    case Command::Mirror:
        // What stands on the stage is mirrored, never a plot or a label alone.
        return enableIf(GetSelectionOperationMaskOperation::Run(project).IsEnabled(SelectionCommand::Transform) &&
                        view.GetEditedPlacement(isPlotOnly) == Placement::Scene);
    case Command::SpreadEven:
        return enableIf(mask.IsEnabled(SelectionCommand::Transform) && Selection::Count(project).selectedAtTop > 2);
    case Command::ShowSelection:
    case Command::SelectionInformation:
        return enableIf(Selection::Count(project).selected > 0);
    case Command::LookThrough:
        return enableIf(FindSelectedCamera(project));
    case Command::SequentialChannel:
        return enableIf(mask.IsEnabled(SelectionCommand::Channel));
    case Command::SequentialCircuit:
        return enableIf(mask.IsEnabled(SelectionCommand::Circuit));
    case Command::SequentialUnit:
        return enableIf(mask.IsEnabled(SelectionCommand::Unit));
    case Command::Patch:
        return enableIf(mask.IsEnabled(SelectionCommand::Patch));
    case Command::Properties:
        return enableIf(mask.IsEnabled(SelectionCommand::Properties));
    case Command::AddFilter:
        return enableIf(mask.IsEnabled(SelectionCommand::DropFilter));
    case Command::AddGobo:
        return enableIf(mask.IsEnabled(SelectionCommand::DropGobo));
    case Command::Wheels:
        return enableIf(mask.IsEnabled(SelectionCommand::DropFrameList));
    case Command::SelectMappingRegion:
        return enableIf(mask.IsEnabled(SelectionCommand::MapMaterial) && !project.MappingRegions.IsEmpty());
    case Command::MapToExtents:
        return enableIf(mask.IsEnabled(SelectionCommand::MapMaterial));
    case Command::ReplaceWithFixture:
        return enableIf(mask.IsEnabled(SelectionCommand::Replace) &&
                        mask.IsEnabled(SelectionCommand::ReplaceWithFixture));
    case Command::ReplaceWithTruss:
        return enableIf(mask.IsEnabled(SelectionCommand::ReplaceWithTruss));
    case Command::ClearPlotAdjustments:
        return enableIf(mask.IsEnabled(SelectionCommand::ClearPlotAdjustments));
    case Command::Import:
    case Command::ShowAll:
    case Command::ViewSettings:
    case Command::StoreCamera:
    case Command::InsertUniverses:
    case Command::InsertMediaPlayer:
    case Command::EditMappingRegions:
    case Command::RecordCue:
    case Command::Insert:
    case Command::InsertFixture:
    case Command::InsertTruss:
    case Command::InsertTool:
        return MainMenu::Enabled;
    default:
        if (const ArrangeAction* action = Find(ArrangeActions, choice.command)) {
            return enableIf(mask.IsEnabled(action->permission));
        }
        const SelectionAction* action = Find(SelectionActions, choice.command);
        return action ? enableIf(mask.IsEnabled(action->permission)) : MainMenu::NotServed;
    }
}

bool SimulatorViewCommands::Run(const Context& context, MainMenu::Choice choice) {
    auto& [project, view, window, getInsertionPoint, anchor, isPlotOnly, library, mappingRegion] = context;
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
        auto& option = view.*ViewOptions[number].property;
        option.Set(!option);
        break;
    }
    case Command::AmbientLighting:
        camera.AmbientLighting.Set(float(number) / 100);
        break;
    case Command::LookFrom:
        camera.SwingTo(PlotView(number));
        break;
    case Command::Camera:
        project.CameraPositions[size_t(number)]->Recall(camera);
        break;
    case Command::StoreCamera:
        StoreCamera(project, camera, uint32_t(number));
        break;
    case Command::ShowAll:
        // Haze would be larger than the stage.
        FrameExtentOperation::Run(camera, StateFilter::All,
                                  {.view = view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get()),
                                   .includeHidden = view.HiddenObjects,
                                   .everyKind = false,
                                   .layerSet = view.LayerSet.Get()});
        break;
    case Command::ShowSelection:
        FrameExtentOperation::Run(
            camera, StateFilter::Selected,
            {.view = view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get()), .includeHidden = view.HiddenObjects});
        break;
    case Command::LookThrough:
        if (const Camera* selected = FindSelectedCamera(project)) {
            ViewPlacement placement = selected->GetViewPlacement();
            if (view.GetModelSpace() == ModelSpace::Live) {
                placement.placement = placement.placement * selected->MotionTransformation.Get();
            }
            camera.SetViewPlacement(placement);
            camera.VerticalFieldOfView.Set(selected->VerticalFieldOfView, false);
        }
        break;
    case Command::Import:
        if (Dialogs::ImportRequest::Run(window, project)) {
            FrameExtentOperation::Run(camera, StateFilter::Selected, {.everyKind = false});
        }
        break;
    case Command::Insert:
        InsertWizardOperation::Run(project, Model::Wizards::WizardFactory::GetKinds()[size_t(number)],
                                   getInsertionPoint());
        break;
    case Command::InsertFixture:
        if (const Fixture* fixture = LoadFixture(*library, number, window)) {
            InsertFixture(project, *fixture, context);
        }
        break;
    case Command::ReplaceWithFixture:
        if (const Fixture* fixture = LoadFixture(*library, number, window)) {
            ReplaceSelected(project, *fixture, window);
        }
        break;
    case Command::ReplaceWithTruss:
        ReplaceWithTrussOperation::Run(project, StateFilter::Selected,
                                       *Truss::CreateGeneric(&project, TrussType::GetAll()[size_t(number)].type));
        break;
    case Command::Properties:
        Dialogs::PropertiesDialog::Run(window, project, library);
        break;
    case Command::ViewSettings:
        Dialogs::ViewSettingsDialog::Run(window, view);
        break;
    case Command::AddFilter:
        if (const auto filter = Dialogs::FrameRequest::AskFilter(window, project)) {
            AddFilterOperation::Run(project, StateFilter::Selected, *filter);
        }
        break;
    case Command::AddGobo:
        if (const auto gobo = Dialogs::FrameRequest::AskGobo(window, project)) {
            AddGoboOperation::Run(project, StateFilter::Selected, *gobo);
        }
        break;
    case Command::Wheels:
        Dialogs::WheelsDialog::Run(window, project);
        break;
    case Command::MapToExtents:
        MapToExtents(project, view, mappingRegion);
        break;
    case Command::InsertTruss:
        InsertTrussOperation::Run(project, TrussType::GetAll()[size_t(number)], getInsertionPoint());
        break;
    case Command::InsertTool:
        InsertToolOperation::Run(project, InsertToolOperation::GetKinds()[size_t(number)], getInsertionPoint(),
                                 view.GetAlignedViewAxis());
        break;
    case Command::SequentialChannel: {
        const Dialogs::SingleStep step(project);
        if (Dialogs::SequentialChannelDialog::Run(window, project)) Selection::AssignSequentialChannels(project);
        break;
    }
    case Command::SequentialCircuit: {
        const Dialogs::SingleStep step(project);
        if (Dialogs::SequentialCircuitDialog::Run(window, project)) Selection::AssignSequentialCircuits(project);
        break;
    }
    case Command::SequentialUnit: {
        const Dialogs::SingleStep step(project);
        if (Dialogs::SequentialUnitDialog::Run(window, project)) Selection::AssignSequentialUnits(project);
        break;
    }
    case Command::InsertUniverses:
        Dialogs::AddUniversesDialog::AddTo(project, window);
        break;
    case Command::InsertMediaPlayer:
        if (const auto path = Dialogs::MediaRequest::Run(window); !path.IsEmpty()) {
            Dialogs::MediaRequest::AddPlayer(project, path);
        }
        break;
    case Command::EditMappingRegions:
        Dialogs::MappingRegionsDialog::Run(window, project);
        break;
    case Command::RecordCue:
        Dialogs::RecordCueDialog::ShowMenu(window);
        break;
    case Command::Patch:
        Dialogs::PatchRequest::Run(window, project, GetSelectionUniversePatchablesOperation::Run(project));
        break;
    case Command::ClearPlotAdjustments:
        ResetTransformationOperation::Run(project, StateFilter::Selected, view.GetEditedPlacement(true));
        break;
    case Command::SelectionInformation:
        ShowInformation(project, window);
        break;
    default:
        if (const ArrangeAction* found = Find(ArrangeActions, command)) {
            const Dialogs::SelectionView selection{project, view, isPlotOnly};
            found->run(window, selection, anchor);
            break;
        }
        const SelectionAction* found = Find(SelectionActions, command);
        if (found) found->run(project);
        return found != nullptr;
    }
    return true;
}

} // namespace UI::Windows
