/*
 * Ties menu commands to the permission they need and the function that runs them, and tells the
 * menu which are enabled or checked. GetState and Run both look the command up in the Actions
 * table. GetState tests the entry's permission against a mask, normally that of GetMask, and then
 * the conditions of the single command. Run tests neither, so callers have to ask GetState first.
 * The number of a choice is an index, an enum value or a percentage, depending on the command;
 * everything else an action needs reaches it through Context.
 */
#include "UI/Windows/SimulatorViewCommands.h"

#include "Core/Translation.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Library/Archive.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Geometry/GeometryCollector.h"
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
#include "UI/Support/Cells/SurfaceChanges.h"

#include <cmath>

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;
using namespace Model::Operations;
using Core::Types::Composite::Vector3f;

namespace {

using Context = SimulatorViewCommands::Context;

void MapMaterial(Project& project) {
    SetMaterialMappingStyleOperation::Run(project, StateFilter::Selected, MaterialProperty::MappingStyles::Manual);
}

void ResetMapping(Project& project) {
    ResetMaterialMappingTransformationOperation::Run(project, StateFilter::Selected);
}

void ShowInformation(const Context& context, int32_t) {
    using Core::Windows::Dialogs::MessageBox;
    Information information;
    {
        // The lock ends with this block, before the message box opens. Otherwise the project would
        // stay locked for as long as the user reads.
        Document::ReadTransactionLock lock(&context.project);
        context.project.Visit(information);
    }
    MessageBox::Show(context.window, Translate(u"SimulatorView"_s, u"SelectionInformation"_s), information.ToText(),
                     MessageBox::Icon::Information, {Translate(u"Common"_s, u"Close"_s)});
}

/// How much of its bodies' surface faces a view. Their boxes wouldn't tell: that of a turned wall is as deep as wide.
struct SurfaceMeter final : GeometryCollector {
    // Has to be set anew before the geometry of each object is collected, because it leads from
    // that object's own coordinates to the view.
    Core::Types::Composite::Matrix4f toView;
    // Sums over all objects for one view. They hold doubled areas, as a cross product has twice
    // the area of its triangle, but only their ratio is used.
    float facing = 0, whole = 0;

    // Lines have no surface. A selection of nothing but lines leaves both sums at zero.
    void AddLine(const Vector3f&, const Vector3f&) override {}
    void AddTriangle(const Core::Types::Composite::Polygon3f& polygon, uint8_t) override {
        const auto& [a, b, c] = polygon.vertices;
        // Edges are rotated, not corners, so the position of the object has no influence. The z of
        // the normal is the part of the area that the view sees: a triangle with two legs of 1
        // gives 1 of 1 when seen face on, and 0.5 of 1 when turned by 60 degrees. The absolute
        // value lets back sides count like front sides.
        const Vector3f normal = Cross(Vector3f::RotateBy(b - a, toView), Vector3f::RotateBy(c - a, toView));
        facing += std::abs(normal.z);
        whole += normal.GetLength();
    }
};

/// Lays the pictures, or a region of them, over the whole selection, as the view sees it.
void MapToExtents(const Context& context, int32_t) {
    Project& project = context.project;
    const SimulatorView& view = context.view;
    // Null stands for the whole picture.
    const MappingRegion* region = context.mappingRegion;
    using Core::Types::Composite::Matrix4f;
    const ModelSpace space = view.GetModelSpace();
    Matrix4f toScene;
    Vector3f size, corner;
    // What is flat and seen from the side would get stripes: a wall from above, a floor from the front.
    constexpr float QuarterTurn = Core::Types::Pi / 2;
    // Walls on both sides of the stage are read from between them, but screens at the left may lead away from there.
    const std::vector<Object*> objects = GetSelectionObjectsOperation::Run(project);
    // True for an object with a front whose third axis points towards negative x.
    auto leadsLeft = [](const Object* object) {
        return Support::HasFront(*object) && object->Transformation.Get().GetAxis(2).x < 0;
    };
    // The whole selection has to lie at negative x. A wall from -6 to -5 has its maximum at -5 and
    // is read with the negative quarter turn, unless one of the objects leads left; a selection
    // from -6 to 1 gets the positive turn.
    const bool isLeft =
        GetExtentOperation::RunOnObjects(objects, nullptr).maximum.x < 0 && std::ranges::none_of(objects, leadsLeft);
    // The order is a preference: first what the camera sees, then the unturned scene, then a
    // quarter turn about Y and last one about X. The first view that enough surface faces ends the
    // loop. If none does, the values of the last round stay in toScene, size and corner and are
    // used all the same.
    for (const Matrix4f& toView :
         {view.Camera->GetViewMatrix(), Matrix4f::Identity(), Matrix4f::RotationY(isLeft ? -QuarterTurn : QuarterTurn),
          Matrix4f::RotationX(QuarterTurn)}) {
        const ExtentView seen{.matrix = toView, .space = space};
        GetExtentOperation measure(StateFilter::Selected, {.view = seen});
        // Local to the round, so the lock is gone again when the mapping is written after the
        // loop.
        Document::ReadTransactionLock lock(&project);
        project.VisitObjects(measure);
        const auto extent = measure.GetExtent();
        toScene = toView;
        // Without any extent, or with a matrix that can't be inverted, the function ends and no
        // mapping is changed. From here on toScene leads from the view back to the scene.
        if (!extent.valid || !toScene.Invert()) return;
        size = extent.GetSize(), corner = extent.minimum;
        SurfaceMeter surface;
        for (const Object* object : objects) {
            // The same view and space as for the extent above, so that both measurements speak of
            // the same picture.
            surface.toView = object->GetViewTransformation(seen);
            object->CollectGeometry(surface);
        }
        // A quarter is enough for solid bodies: a cube seen face on shows two of its six sides,
        // counting the back, which is a third. A floor seen from the front gives 0 and goes on to
        // the next view. Lines alone compare 0 with 0 and so keep the camera's view.
        if (surface.facing >= surface.whole / 4) break;
    }
    // Flat things that are seen from the side have no width for a picture.
    if (!(size.x > 0 && size.y > 0)) return;
    Matrix4f toRegion;
    const MappingRegion::NormalizedRect rect = region ? region->GetNormalizedRect() : MappingRegion::NormalizedRect();
    // Width and height are divisors below, hence only a valid rectangle is used. With left 0.25,
    // right 0.75, top 0 and bottom 0.5 the shift is -0.25 and -0.5 and the scale 2 and 2. The
    // region's lower left corner at (0.25, 0.5) lands on (0, 0), its upper right one at (0.75, 1)
    // on (1, 1).
    if (rect.valid) {
        // Regions are measured from the top.
        toRegion = Matrix4f::Translation(-rect.left, rect.bottom - 1, 0) *
                   Matrix4f::Scaling(1 / (rect.right - rect.left), 1 / (rect.bottom - rect.top), 1);
    }
    // The matrices apply from left to right: region to unit square, unit square to the measured
    // size, then to its corner, then from the view to the scene. With a size of 8 by 4 and a
    // corner at (-4, 0), the point (1, 1) becomes (8, 4) and then (4, 4) in the view. Another
    // order would scale the offset too.
    SetMaterialMappingTransformationOperation::Run(project, StateFilter::Selected,
                                                   toRegion * Matrix4f::Scaling(size.x, size.y, 1) *
                                                       Matrix4f::Translation(corner.x, corner.y, corner.z) * toScene,
                                                   {.space = space});
}

/// Null when the library can't give it; the user has been told.
const Fixture* LoadFixture(const Library::Archive& library, int32_t number, Core::Windows::WindowHandle window) {
    using Core::Windows::Dialogs::MessageBox;
    // The number is an index into the library's own list of fixtures and has to lie within it.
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
    // One taker is enough to go on; other selected objects that take nothing don't prevent the
    // replacement. The test comes before the transaction, so the message is shown without a write
    // lock.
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
    // The order matters: the highlight has to be copied before the selection is cleared, as it is
    // the only record of the targets from then on. Both operations below look for highlighted
    // objects for this reason.
    Highlight::CopySelection(project);
    Selection::Clear(project);
    // Two passes over the same targets: this one exchanges, the next one attaches the accessory to
    // lamps.
    ReplaceWithFixtureOperation::Run(project, StateFilter::Highlighted, fixture);
    AttachLightingFixtureOperation::Run(project, StateFilter::Highlighted,
                                        static_cast<const LightingFixture&>(fixture));
    // The highlight was only a mark for the operations and would otherwise stay visible.
    Highlight::ClearAll(project);
}

/// Accessories go to the selected lamps, for they are nothing without one.
void InsertFixture(Project& project, const Fixture& fixture, const Context& context) {
    // The insertion point is asked for only here, since an accessory takes its place from its
    // lamp.
    if (!fixture.IsAccessory()) return InsertFixtureOperation::Run(project, fixture, context.getInsertionPoint());
    ReplaceSelected(project, fixture, context.window);
}

void StoreCamera(Project& project, const Camera& camera, uint32_t number) {
    Document::WriteTransactionLock lock(&project);
    // Fills the list up to the wanted number. With 2 positions stored and number 4, three are
    // inserted, and the loop ends at a count of 5. Positions 2 and 3 keep their initial values,
    // yet GetState enables them from then on because it only compares with the count.
    while (project.CameraPositions.GetCount() <= number) {
        project.CameraPositions.Insert(std::make_unique<CameraPosition>(&project));
    }
    CameraPosition& position = *project.CameraPositions[number];
    position.Transformation.Set(camera.Transformation);
    position.FocalDistance.Set(camera.focalDistance);
}

/// What is aligned in one piece counts once: a lamp with all that hangs on it, and all that is selected of a group.
uint32_t CountBlocks(const Project& project) {
    // Only the entries of project.Objects are counted. A group that isn't selected itself counts
    // as soon as something selected in it is neither label nor handle. Three selected lamps of one
    // group therefore give 1, and a fourth lamp outside makes it 2, which is what Align needs.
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
    // Also null when the single object is of another kind.
    return objects.size() == 1 ? As<Camera>(objects[0]) : nullptr;
}

void Import(const Context& context, int32_t) {
    // False ends the command with the view as it was. After an import the view is fitted to
    // whatever is selected then.
    if (!Dialogs::ImportRequest::Run(context.window, context.project)) return;
    FrameExtentOperation::Run(context.view, StateFilter::Selected, {.everyKind = false});
}

void ShowAll(const Context& context, int32_t) {
    const SimulatorView& view = context.view;
    // Haze would be larger than the stage.
    FrameExtentOperation::Run(view, StateFilter::All,
                              {.view = view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get()),
                               .includeHidden = view.HiddenObjects,
                               .everyKind = false,
                               .layerSet = view.LayerSet.Get()});
}

// Unlike ShowAll this sets neither the kinds nor the layer set, and leaves both at their defaults.
void ShowSelection(const Context& context, int32_t) {
    const SimulatorView& view = context.view;
    FrameExtentOperation::Run(
        view, StateFilter::Selected,
        {.view = view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get()), .includeHidden = view.HiddenObjects});
}

void LookThrough(const Context& context, int32_t) {
    const SimulatorView& view = context.view;
    const Camera* selected = FindSelectedCamera(context.project);
    if (!selected) return;
    ViewPlacement placement = selected->GetViewPlacement();
    // A live view shows things where their motion has carried them, so the camera's own motion is
    // applied after its placement. In other spaces the camera counts where it was put.
    if (view.GetModelSpace() == ModelSpace::Live) {
        placement.placement = placement.placement * selected->MotionTransformation.Get();
    }
    view.Camera->SetViewPlacement(placement);
    // Belongs to the placement: with another angle the view would show a different section than
    // the camera does.
    view.Camera->VerticalFieldOfView.Set(selected->VerticalFieldOfView, false);
}

// --- the table ---

struct Action {
    // The key that FindAction searches for.
    Command command;
    std::optional<SelectionCommand> permission; ///< what the selection has to allow, if anything
    // A plain function pointer, so an entry can be a free function, an instance of a template
    // below or a lambda without captures. What it works on has to come in by the arguments.
    void (*run)(const Context& context, int32_t number);
};

// Fits an operation that needs nothing but the project into the signature of the table. As the
// operation is a template argument, each one yields a function of its own whose address can be
// stored.
template<auto Operation>
void OnSelection(const Context& context, int32_t) {
    Operation(context.project);
}
/// Values that the user enters belong to the edit.
template<auto Ask, auto Operation>
void AskFirst(const Context& context, int32_t) {
    // Begins before the dialog opens and lasts until the operation is done, so both fall into one
    // step. The operation is left out when the dialog returns false.
    const Dialogs::SingleStep step(context.project);
    if (Ask(context.window, context.project)) Operation(context.project);
}
/// By a dialog that moves, turns or copies what is selected.
template<auto Dialog>
void Arrange(const Context& context, int32_t) {
    const Dialogs::SelectionView selection{context.project, context.view, context.isPlotOnly};
    // Decided at compile time by the parameters of the dialog: one that accepts the anchor gets
    // it, the others are called without.
    if constexpr (requires { Dialog(context.window, selection, context.anchor); }) {
        Dialog(context.window, selection, context.anchor);
    } else {
        Dialog(context.window, selection);
    }
}

// A command without an entry here is reported as NotServed by GetState and refused by Run. Without
// a permission an entry is enabled unless the switch in GetState says otherwise. Several commands
// share one permission, such as Mirror, Align and SpreadEven with Transform; what sets them apart
// is decided in that switch, so a new command may need a case there as well.
constexpr Action Actions[] = {
    // Work with the selection.
    {Command::Delete, SelectionCommand::Delete, OnSelection<Selection::DeleteSelected>},
    {Command::Group, SelectionCommand::Group, OnSelection<Selection::GroupSelected>},
    {Command::Ungroup, SelectionCommand::BreakGroup, OnSelection<Selection::UngroupSelected>},
    {Command::ReleaseFromGroup, SelectionCommand::BreakOutOfGroup, OnSelection<Selection::ReleaseSelectedFromGroups>},
    {Command::Unpatch, SelectionCommand::Unpatch, OnSelection<UnpatchOperation::Run>},
    {Command::MapMaterial, SelectionCommand::MapMaterial, OnSelection<MapMaterial>},
    {Command::ResetMapping, SelectionCommand::MapMaterial, OnSelection<ResetMapping>},
    {Command::HideDistractingEdges, SelectionCommand::HideDistractingEdges, OnSelection<EdgeRefineOperation::Run>},
    {Command::ConvertLinesToPipes, SelectionCommand::ConvertLinesToPipes,
     OnSelection<ConvertLinesToPipesOperation::Run>},
    {Command::RemoveFilters, SelectionCommand::RemoveFilters, OnSelection<RemoveSlotFramesOperation::RemoveFilters>},
    {Command::RemoveGobos, SelectionCommand::RemoveGobos, OnSelection<RemoveSlotFramesOperation::RemoveGobos>},
    {Command::Split, SelectionCommand::Split, OnSelection<SplitOperation::Run>},
    {Command::Duplicate, SelectionCommand::Duplicate, Arrange<Dialogs::DuplicateDialog::Run>},
    {Command::Transform, SelectionCommand::Transform, Arrange<Dialogs::TransformDialog::Run>},
    {Command::Mirror, SelectionCommand::Transform, Arrange<Dialogs::MirrorDialog::Run>},
    {Command::Align, SelectionCommand::Transform, Arrange<Dialogs::AlignDialog::Run>},
    {Command::SpreadEven, SelectionCommand::Transform, Arrange<Dialogs::SpreadEvenDialog::Run>},
    {Command::InsertionPoint, SelectionCommand::Transform, Arrange<Dialogs::InsertionPointDialog::Run>},
    {Command::SequentialChannel, SelectionCommand::Channel,
     AskFirst<Dialogs::SequentialChannelDialog::Run, Selection::AssignSequentialChannels>},
    {Command::SequentialCircuit, SelectionCommand::Circuit,
     AskFirst<Dialogs::SequentialCircuitDialog::Run, Selection::AssignSequentialCircuits>},
    {Command::SequentialUnit, SelectionCommand::Unit,
     AskFirst<Dialogs::SequentialUnitDialog::Run, Selection::AssignSequentialUnits>},
    {Command::Properties, SelectionCommand::Properties,
     [](const Context& context, int32_t) {
         Dialogs::PropertiesDialog::Run(context.window, context.project, context.library);
     }},
    {Command::Patch, SelectionCommand::Patch,
     [](const Context& context, int32_t) {
         Dialogs::PatchRequest::Run(context.window, context.project,
                                    GetSelectionUniversePatchablesOperation::Run(context.project));
     }},
    {Command::AddFilter, SelectionCommand::DropFilter,
     [](const Context& context, int32_t) {
         const auto filter = Dialogs::FrameRequest::AskFilter(context.window, context.project);
         // Without a filter from the user nothing is changed.
         if (filter) AddFilterOperation::Run(context.project, StateFilter::Selected, *filter);
     }},
    {Command::AddGobo, SelectionCommand::DropGobo,
     [](const Context& context, int32_t) {
         const auto gobo = Dialogs::FrameRequest::AskGobo(context.window, context.project);
         if (gobo) AddGoboOperation::Run(context.project, StateFilter::Selected, *gobo);
     }},
    {Command::Wheels, SelectionCommand::DropFrameList,
     [](const Context& context, int32_t) { Dialogs::WheelsDialog::Run(context.window, context.project); }},
    {Command::MapToExtents, SelectionCommand::MapMaterial, MapToExtents},
    {Command::ReplaceWithFixture, SelectionCommand::ReplaceWithFixture,
     [](const Context& context, int32_t number) {
         const Fixture* fixture = LoadFixture(*context.library, number, context.window);
         if (fixture) ReplaceSelected(context.project, *fixture, context.window);
     }},
    {Command::ReplaceWithTruss, SelectionCommand::ReplaceWithTruss,
     [](const Context& context, int32_t number) {
         // The number counts in the list of TrussType::GetAll, as it does for InsertTruss. The
         // truss made here serves as the pattern for the operation.
         const auto truss = Truss::CreateGeneric(&context.project, TrussType::GetAll()[size_t(number)].type);
         ReplaceWithTrussOperation::Run(context.project, StateFilter::Selected, *truss);
     }},
    {Command::ClearPlotAdjustments, SelectionCommand::ClearPlotAdjustments,
     [](const Context& context, int32_t) {
         // The same placement for which GetMask determines the permissions, so what is reset is
         // what the command was enabled for.
         ResetTransformationOperation::Run(context.project, StateFilter::Selected,
                                           context.view.GetEditedPlacement(true));
     }},
    {Command::SelectionInformation, std::nullopt, ShowInformation},

    // Change what is selected.
    {Command::SelectByLayer, SelectionCommand::SelectAllByLayer, OnSelection<SelectByLayerOperation::Run>},
    {Command::SelectByFixtureType, SelectionCommand::SelectAllByFixtureType,
     OnSelection<SelectByFixtureTypeOperation::Run>},
    {Command::SelectByFixtureLocation, SelectionCommand::SelectAllByFixtureLocation,
     OnSelection<SelectByFixtureLocationOperation::Run>},
    {Command::SelectByFixtureGroup, SelectionCommand::SelectAllByFixtureGroup,
     OnSelection<SelectByFixtureGroupOperation::Run>},
    {Command::SelectOnTruss, SelectionCommand::SelectAllFixturesOnTruss, OnSelection<SelectByTrussOperation::Run>},
    {Command::SelectMotionControlled, SelectionCommand::SelectAllMotionControlled,
     OnSelection<SelectMotionControlledOperation::Run>},
    {Command::SelectByDrawingBlockName, SelectionCommand::SelectAllByDrawingBlockName,
     OnSelection<SelectByDrawingBlockNameOperation::Run>},
    {Command::SelectConnectedTruss, SelectionCommand::SelectAllConnectedTruss,
     OnSelection<SelectAdjacentTrussOperation::Run>},
    {Command::SelectByCableType, SelectionCommand::SelectAllByCableType, OnSelection<SelectByCableTypeOperation::Run>},
    {Command::SelectOnlyAnnotations, SelectionCommand::SelectOnlyAnnotations,
     OnSelection<SelectOnlyAnnotationsOperation::Run>},

    // Add to the project.
    {Command::Import, std::nullopt, Import},
    {Command::Insert, std::nullopt,
     [](const Context& context, int32_t number) {
         InsertWizardOperation::Run(context.project, Model::Wizards::WizardFactory::GetKinds()[size_t(number)],
                                    context.getInsertionPoint());
     }},
    {Command::InsertFixture, std::nullopt,
     [](const Context& context, int32_t number) {
         const Fixture* fixture = LoadFixture(*context.library, number, context.window);
         if (fixture) InsertFixture(context.project, *fixture, context);
     }},
    {Command::InsertTruss, std::nullopt,
     [](const Context& context, int32_t number) {
         InsertTrussOperation::Run(context.project, TrussType::GetAll()[size_t(number)], context.getInsertionPoint());
     }},
    {Command::InsertTool, std::nullopt,
     [](const Context& context, int32_t number) {
         InsertToolOperation::Run(context.project, InsertToolOperation::GetKinds()[size_t(number)],
                                  context.getInsertionPoint(), context.view.GetAlignedViewAxis());
     }},
    {Command::InsertUniverses, std::nullopt,
     [](const Context& context, int32_t) { Dialogs::AddUniversesDialog::AddTo(context.project, context.window); }},
    {Command::InsertMediaPlayer, std::nullopt,
     [](const Context& context, int32_t) {
         const auto path = Dialogs::MediaRequest::Run(context.window);
         // An empty path means that no file was chosen.
         if (!path.IsEmpty()) Dialogs::MediaRequest::AddPlayer(context.project, path);
     }},
    {Command::EditMappingRegions, std::nullopt,
     [](const Context& context, int32_t) { Dialogs::MappingRegionsDialog::Run(context.window, context.project); }},
    {Command::RecordCue, std::nullopt,
     [](const Context& context, int32_t) { Dialogs::RecordCueDialog::ShowMenu(context.window); }},

    // Change the view.
    {Command::ViewType, std::nullopt,
     [](const Context& context, int32_t number) { context.view.Type.Set(SimulatorView::Types(number)); }},
    {Command::Projection, std::nullopt,
     [](const Context& context, int32_t number) {
         // The three custom properties take the number as their enum value. GetState offers them
         // only while the view type is Custom.
         context.view.CustomProjection.Set(SimulatorView::Projections(number));
     }},
    {Command::FaceStyle, std::nullopt,
     [](const Context& context, int32_t number) {
         context.view.CustomFaceStyle.Set(SimulatorView::FaceStyles(number));
     }},
    {Command::ModelSpace, std::nullopt,
     [](const Context& context, int32_t number) { context.view.CustomModelSpace.Set(ModelSpace(number)); }},
    {Command::ToggleViewOption, std::nullopt,
     [](const Context& context, int32_t number) {
         // GetState reads the option by the same index into the same table, so the check mark and
         // the switch can't drift apart.
         auto& option = context.view.*ViewOptions[number].property;
         option.Set(!option);
     }},
    {Command::AmbientLighting, std::nullopt,
     [](const Context& context, int32_t percent) { context.view.Camera->AmbientLighting.Set(float(percent) / 100); }},
    {Command::LookFrom, std::nullopt,
     [](const Context& context, int32_t number) { context.view.Camera->SwingTo(PlotView(number)); }},
    {Command::Camera, std::nullopt,
     [](const Context& context, int32_t number) {
         // The index has to be below the count of stored positions, which GetState makes the
         // condition for this command. StoreCamera needs no such limit, as it extends the list.
         context.project.CameraPositions[size_t(number)]->Recall(*context.view.Camera.Get());
     }},
    {Command::StoreCamera, std::nullopt,
     [](const Context& context, int32_t number) {
         StoreCamera(context.project, *context.view.Camera.Get(), uint32_t(number));
     }},
    {Command::ShowAll, std::nullopt, ShowAll},
    {Command::ShowSelection, std::nullopt, ShowSelection},
    {Command::LookThrough, std::nullopt, LookThrough},
    {Command::ViewSettings, std::nullopt,
     [](const Context& context, int32_t) { Dialogs::ViewSettingsDialog::Run(context.window, context.view); }},
};

const Action* FindAction(Command command) {
    // Takes the first match, so a second entry for the same command would never run.
    const Action* found = std::ranges::find(Actions, command, &Action::command);
    return found == std::end(Actions) ? nullptr : found;
}

} // namespace

// Begins with what the selection allows in the placement that this view edits. On a plot that also
// shows the stage, the rights to move and turn are then taken from the scene if the selection can
// be moved there.
SelectionOperationMask SimulatorViewCommands::GetMask(Project& project, const SimulatorView& view, bool isPlotOnly) {
    const Placement placement = view.GetEditedPlacement(true);
    Mask mask = GetSelectionOperationMaskOperation::Run(project, placement);
    // In the scene placement a second look at the scene could add nothing, and a plot on its own
    // has no stage to move.
    if (isPlotOnly || placement == Placement::Scene) return mask;
    // Measures can't be adjusted on a plot, but they move with the stage. Labels alone only move on the plot.
    const Mask inScene = GetSelectionOperationMaskOperation::Run(project);
    if (inScene.IsEnabled(SelectionCommand::Transform)) {
        // Both are taken together, so that turning is judged by the same placement as moving. When
        // the scene doesn't allow moving, as with a label alone, the mask of the plot stands.
        mask.CopyFrom(inScene, {SelectionCommand::Transform, SelectionCommand::Turn});
    }
    return mask;
}

MainMenu::State SimulatorViewCommands::GetState(Project& project, const SimulatorView& view, const Mask& mask,
                                                MainMenu::Choice choice, bool isPlotOnly) {
    auto enableIf = [](bool enabled) { return enabled ? MainMenu::Enabled : MainMenu::Disabled; };
    auto checkIf = [](bool checked) { return checked ? MainMenu::Checked : MainMenu::Enabled; };
    // Compares as integers, so enum values and rounded percentages can be handed in alike.
    auto isChosen = [&](auto value) { return int32_t(value) == choice.number; };
    const bool isCustom = view.Type == SimulatorView::Types::Custom;
    const Action* action = FindAction(choice.command);
    if (!action) return MainMenu::NotServed;
    // Comes before the switch, whose cases can therefore only narrow what the selection already
    // allows.
    if (action->permission && !mask.IsEnabled(*action->permission)) return MainMenu::Disabled;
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
        // Run stores 35 percent as 0.35, which a float can't hold exactly. Multiplied by 100 it
        // may miss 35 by a trace, and cutting off the fraction could then leave the menu item
        // unchecked.
        return checkIf(isChosen(std::lround(view.Camera->AmbientLighting * 100)));
    case Command::Camera:
        // A negative number becomes a huge one by the cast, -1 for instance 4294967295, and is
        // disabled as well.
        return enableIf(uint32_t(choice.number) < project.CameraPositions.GetCount());
    case Command::Align:
        // Needs a view along an axis and at least two blocks, for a single one has nothing to be
        // aligned with.
        return enableIf(view.IsAxisAligned() && CountBlocks(project) > 1);
    // The mask handed in isn't enough here, since its right to transform may come from the plot.
    // The scene is asked afresh.
    case Command::Mirror:
        // What stands on the stage is mirrored, never a plot or a label alone.
        return enableIf(GetSelectionOperationMaskOperation::Run(project).IsEnabled(SelectionCommand::Transform) &&
                        view.GetEditedPlacement(isPlotOnly) == Placement::Scene);
    case Command::SpreadEven:
        // At least three: two objects have a single gap between them, which is even already.
        return enableIf(Selection::Count(project).selectedAtTop > 2);
    case Command::ShowSelection:
    case Command::SelectionInformation:
        // The table names no permission for these two, so the count is their whole condition.
        return enableIf(Selection::Count(project).selected > 0);
    case Command::LookThrough:
        return enableIf(FindSelectedCamera(project));
    case Command::ReplaceWithFixture:
        // A second permission besides ReplaceWithFixture, which was tested above; both have to be
        // granted.
        return enableIf(mask.IsEnabled(SelectionCommand::Replace));
    default:
        // For the remaining commands the permission in the table has settled it.
        return MainMenu::Enabled;
    }
}

bool SimulatorViewCommands::Run(const Context& context, MainMenu::Choice choice) {
    const Action* action = FindAction(choice.command);
    if (action) action->run(context, choice.number);
    // True means that the command has an entry, not that something changed: a dialog that was
    // cancelled gives true as well.
    return action;
}

} // namespace UI::Windows
