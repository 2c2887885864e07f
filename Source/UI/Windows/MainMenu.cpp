/*
 * Builds the whole main menu from constant tables and from what the project, the library, the
 * wizards and the tools offer, and later keeps its texts and states current. Each item is an
 * action whose identifier packs a command and a number, so that one command can serve a family of
 * items such as fixtures, views or cameras. Add does the packing and GetChoice undoes it for
 * whoever receives the action. Update and NameEdits walk the same list of actions, so they reach
 * items in submenus without knowing the menus.
 */
#include "UI/Windows/MainMenu.h"

#include "Core/Translation.h"
#include "Core/Types/Expression.h"
#include "Core/Windows/Window.h"
#include "Library/Archive.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/TrussShape.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Operations/InsertToolOperation.h"
#include "Model/Wizards/WizardFactory.h"
#include "UI/Windows/ProjectWindows.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;
using Model::Base::ModelSpace;
using Model::Base::PlotView;
using Model::Base::SimulatorView;

namespace {

using Pane = ProjectWindows::Pane;

// One line of a menu. The command says what to do, and the number which of several, such as the
// pane or the type of view; it is 0 where the command needs none.
struct Entry {
    Command command;
    const char16_t* phrase; ///< null for a separator
    // Small and capital letters are different keys: 's' saves and 'S' asks for saving as. 0 means
    // no key.
    uint16_t key = 0;
    /// Of one enumeration or another.
    struct Number {
        constexpr Number() = default;
        // Not explicit, so that the tables can name an enumerator of whatever type directly.
        template<class Enum>
        constexpr Number(Enum number)
            : value(int32_t(number)) {}
        int32_t value = 0;
    } number = {};
};
// The command is only a filler, as the null phrase is tested first and no action is made.
constexpr Entry Separator{Command::New, nullptr};

constexpr Entry FileEntries[] = {
    {Command::New, u"New", 'n'},
    {Command::Open, u"Open", 'o'},
    {Command::Save, u"Save", 's'},
    {Command::SaveAs, u"SaveAs", 'S'},
    Separator,
    {Command::Import, u"Import"},
    {Command::ProjectInformation, u"ProjectInformation"},
    Separator,
    {Command::Options, u"Options"},
    Separator,
    {Command::Quit, u"Quit", 'q'},
};
constexpr Entry HelpEntries[] = {
    {Command::About, u"About"},
};
constexpr Entry EditEntries[] = {
    {Command::Undo, u"Undo", 'z'},
    {Command::Redo, u"Redo", 'y'},
};
// Starts with a separator because it goes on below undo and redo in the Edit menu.
constexpr Entry ObjectEntries[] = {
    Separator,
    {Command::Delete, u"DeleteAction", Key::Delete},
    {Command::Duplicate, u"DuplicateAction", 'd'},
    {Command::Properties, u"PropertiesAction", 'e'},
    {Command::SelectionInformation, u"SelectionInformation", 'i'},
    Separator,
    {Command::Transform, u"TransformAction", 't'},
    {Command::Align, u"Align"},
    {Command::SpreadEven, u"SpreadEven"},
    {Command::Mirror, u"Mirror"},
    {Command::InsertionPoint, u"InsertionPoint"},
    Separator,
    {Command::Group, u"GroupAction", 'g'},
    {Command::Ungroup, u"BreakGroupAction", 'G'},
    {Command::ReleaseFromGroup, u"BreakOutOfGroupAction"},
    Separator,
    {Command::SequentialChannel, u"ChannelAction"},
    {Command::SequentialCircuit, u"CircuitAction"},
    {Command::SequentialUnit, u"UnitAction"},
    {Command::Patch, u"PatchAction", 'p'},
    {Command::Unpatch, u"UnpatchAction"},
    Separator,
    {Command::AddFilter, u"AddFilter"},
    {Command::AddGobo, u"AddGobo"},
    {Command::RemoveFilters, u"RemoveFiltersAction"},
    {Command::RemoveGobos, u"RemoveGobosAction"},
    {Command::Wheels, u"Wheels"},
    Separator,
    {Command::Split, u"SplitAction"},
    {Command::HideDistractingEdges, u"HideDistractingEdgesAction"},
    {Command::ConvertLinesToPipes, u"ConvertLinesToPipesAction"},
    {Command::MapMaterial, u"MapMaterialAction"},
    {Command::SelectMappingRegion, u"SelectMappingRegion"},
    {Command::MapToExtents, u"MapMappingToExtentsAction"},
    {Command::ResetMapping, u"ResetMappingAction"},
    {Command::ClearPlotAdjustments, u"ClearPlotAdjustmentsAction"},
};
constexpr Entry SelectEntries[] = {
    {Command::SelectByLayer, u"SelectAllByLayerAction", 'l'},
    {Command::SelectByFixtureType, u"SelectAllByFixtureType"},
    {Command::SelectByFixtureLocation, u"SelectAllByFixtureLocation"},
    {Command::SelectByFixtureGroup, u"SelectAllByFixtureGroup"},
    {Command::SelectOnTruss, u"SelectAllFixturesOnTruss"},
    {Command::SelectMotionControlled, u"SelectAllMotionControlled"},
    {Command::SelectByDrawingBlockName, u"SelectAllByDrawingBlockNameAction"},
    {Command::SelectConnectedTruss, u"SelectAllConnectedTruss"},
    {Command::SelectByCableType, u"SelectAllByCableType"},
    {Command::SelectOnlyAnnotations, u"SelectOnlyAnnotations"},
};
constexpr Entry ShowEntries[] = {
    {Command::ShowAll, u"ShowAll", 'h'},
    {Command::ShowSelection, u"ShowSelection", 'f'},
    {Command::LookThrough, u"LookThrough"},
};
constexpr Entry TypeEntries[] = {
    {Command::ViewType, u"TypeWireframe", 0, SimulatorView::Types::Wireframe},
    {Command::ViewType, u"TypePlot", 0, SimulatorView::Types::Plot},
    {Command::ViewType, u"TypeLive", 0, SimulatorView::Types::Live},
    {Command::ViewType, u"TypeCustom", 0, SimulatorView::Types::Custom},
};
constexpr Entry CustomEntries[] = {
    {Command::Projection, u"ProjectionOrthographic", 0, SimulatorView::Projections::Orthographic},
    {Command::Projection, u"ProjectionPerspective", 0, SimulatorView::Projections::Perspective},
    Separator,
    {Command::FaceStyle, u"FaceStyleWireframe", 0, SimulatorView::FaceStyles::Wireframe},
    {Command::FaceStyle, u"FaceStyleSolid", 0, SimulatorView::FaceStyles::Solid},
    Separator,
    {Command::ModelSpace, u"ModelSpaceScreen", 0, ModelSpace::Screen},
    {Command::ModelSpace, u"ModelSpacePlot", 0, ModelSpace::Plot},
    {Command::ModelSpace, u"ModelSpaceLive", 0, ModelSpace::Live},
};
constexpr Entry LookFromEntries[] = {
    {Command::LookFrom, u"LookFromTop", 0, PlotView::Top},
    {Command::LookFrom, u"LookFromFront", 0, PlotView::Front},
    {Command::LookFrom, u"LookFromSection", 0, PlotView::Section},
};
// The leading separator sets these apart from the view options, which are added just before them.
constexpr Entry OptionEntries[] = {
    Separator,
    {Command::ControlPane, u"ControlPane", 'k'},
    {Command::ToolPane, u"UniversesPane", 'u', Pane::Universes},
    {Command::ToolPane, u"FixtureGroupsPane", 0, Pane::FixtureGroups},
    {Command::ToolPane, u"LayersPane", 0, Pane::Layers},
    {Command::ToolPane, u"LayerSetsPane", 0, Pane::LayerSets},
    {Command::ToolPane, u"ScenesPane", 0, Pane::Scenes},
    {Command::ToolPane, u"MaterialsPane", 0, Pane::Materials},
    {Command::ToolPane, u"MediaPlayersPane", 0, Pane::MediaPlayers},
    {Command::ToolPane, u"VideoInputsPane", 0, Pane::VideoInputs},
    {Command::ToolPane, u"CameraCatalogsPane", 0, Pane::CameraCatalogs},
    {Command::ToolPane, u"SnapshotsPane", 0, Pane::Snapshots},
    Separator,
    {Command::RenderingSettings, u"RenderingSettings"},
    {Command::ViewSettings, u"ViewSettings"},
    {Command::RenderImage, u"RenderImage"},
    {Command::EditMappingRegions, u"EditMappingRegionsAction"},
    {Command::RecordCue, u"RecordCue"},
};

/// How many camera positions the menu stores.
constexpr int32_t CameraPositionCount = 9;

} // namespace

// The order of the AddSubMenu calls is the order on the bar: File, Edit, Insert, View, Select,
// Help. Some menus are therefore created first and filled further down.
MainMenu::MainMenu(const Model::Base::Project& project, const Library::Archive* library) {
    String section;
    // Takes the section by reference, so a phrase is looked up in the one that is set at the time
    // of the call. The section has to be changed before the entries that belong to it are added.
    auto addAll = [&](Menu& menu, std::span<const Entry> entries) {
        for (const Entry& entry : entries) {
            if (entry.phrase) {
                Add(menu, entry.command, entry.number.value, Translate(section, String::FromLiteral(entry.phrase)),
                    entry.key);
            } else {
                menu.AddSeparator();
            }
        }
    };
    section = u"MainMenu"_s;
    addAll(*AddSubMenu(Translate(section, u"File"_s)), FileEntries);
    Menu& edit = *AddSubMenu(Translate(section, u"Edit"_s));
    addAll(edit, EditEntries);
    Menu& insert = *AddSubMenu(Translate(section, u"Insert"_s));
    Menu& view = *AddSubMenu(Translate(section, u"View"_s));
    Menu& select = *AddSubMenu(Translate(section, u"Select"_s));
    // Remembered by part, so that these three can be found again after the bar is built.
    parts_[size_t(Part::Edit)] = &edit;
    parts_[size_t(Part::Select)] = &select;
    parts_[size_t(Part::View)] = &view;
    addAll(*AddSubMenu(Translate(section, u"Help"_s)), HelpEntries);

    // From here on phrases come from the section of the views, unless a call names another.
    section = u"SimulatorView"_s;
    addAll(edit, ObjectEntries);
    Menu& replace = *edit.AddSubMenu(Translate(section, u"ReplaceAction"_s));
    // Without a library there are no fixtures to offer, while trusses come from the program itself
    // and are still listed.
    if (library) AddFixtures(replace, Command::ReplaceWithFixture, *library);
    AddTrusses(replace, Command::ReplaceWithTruss);
    addAll(select, SelectEntries);
    if (library) {
        AddFixtures(*insert.AddSubMenu(Translate(u"Selection"_s, u"Fixtures"_s)), Command::InsertFixture, *library);
    }
    // The number is the position in GetKinds. Whoever carries out the command must count through
    // the same list in the same order.
    int32_t number = 0;
    for (const auto& kind : Model::Wizards::WizardFactory::GetKinds()) {
        Add(insert, Command::Insert, number++, kind.GetName());
    }
    insert.AddSeparator();
    AddTrusses(insert, Command::InsertTruss);
    number = 0;
    Menu* group = nullptr;
    for (const auto& kind : Model::Operations::InsertToolOperation::GetKinds()) {
        // A kind that names a group opens a submenu, and those after it without one join it. The
        // first kind must name a group, or there is no menu to add it to. The number runs on
        // across groups, as it counts kinds.
        if (kind.group) group = insert.AddSubMenu(Translate(u"Tools"_s, String::FromLiteral(kind.group)));
        Add(*group, Command::InsertTool, number++, Translate(u"Tools"_s, String::FromLiteral(kind.name)));
    }
    insert.AddSeparator();
    Add(insert, Command::InsertUniverses, 0, Translate(u"UniversesToolPane"_s, u"InsertUniverses"_s));
    Add(insert, Command::InsertMediaPlayer, 0, Translate(section, u"InsertMediaPlayer"_s));
    number = 0;
    for (Model::Base::SimulatorView* item : project.SimulatorViews) {
        // The first nine views get the keys '1' to '9': number 0 gives '1' and number 8 gives '9',
        // while the tenth gets none. Names and numbers are those at the time of building, so a
        // change to the list of views calls for a new menu.
        Add(view, Command::ShowView, number, item->GetName(), uint16_t(number < 9 ? '1' + number : 0));
        ++number;
    }
    Menu& windows = *view.AddSubMenu(Translate(section, u"OpenView"_s));
    number = 0;
    // Counts the views from 0 again, so that a number means the same view for showing and for
    // opening.
    for (Model::Base::SimulatorView* item : project.SimulatorViews) {
        Add(windows, Command::OpenView, number++, item->GetName());
    }
    view.AddSeparator();
    addAll(*view.AddSubMenu(Translate(section, u"Type"_s)), TypeEntries);
    addAll(*view.AddSubMenu(Translate(section, u"CustomType"_s)), CustomEntries);
    view.AddSeparator();
    addAll(view, ShowEntries);
    addAll(*view.AddSubMenu(Translate(section, u"LookFrom"_s)), LookFromEntries);
    Menu& cameras = *view.AddSubMenu(Translate(section, u"CameraPositions"_s));
    Menu& store = *view.AddSubMenu(Translate(section, u"StoreCameraPosition"_s));
    for (int32_t i = 0; i < CameraPositionCount; ++i) {
        // The user counts from 1, the command from 0: "1" in the text goes with number 0.
        Add(cameras, Command::Camera, i, Translate(section, u"Camera"_s).Arg(i + 1));
        Add(store, Command::StoreCamera, i, Translate(section, u"StoreCamera"_s).Arg(i + 1));
    }
    view.AddSeparator();
    Menu& ambient = *view.AddSubMenu(Translate(u"Camera"_s, u"AmbientLighting"_s));
    // The number is the percentage itself, not a position. For 25 the text is formatted from 0.25.
    for (int32_t percent : {0, 25, 50, 75, 100}) {
        Add(ambient, Command::AmbientLighting, percent,
            Types::Expression::FormatValue(float(percent) / 100, Types::Expression::Percentage));
    }
    number = 0;
    // Here the number is the position in ViewOptions, so its order ties the item to the option.
    for (const auto& option : ViewOptions) {
        Add(view, Command::ToggleViewOption, number++, Translate(section, String::FromLiteral(option.phrase)));
    }
    addAll(view, OptionEntries);
}

/// A menu for each maker.
void MainMenu::AddFixtures(Menu& menu, Command command, const Library::Archive& library) {
    Menu* maker = nullptr;
    String make;
    int32_t number = 0;
    for (const Library::TableEntry* fixture : library.GetFixtures()) {
        // Starts a new menu whenever the maker differs from the one before, and remembers it in
        // the same step. This counts on fixtures of one maker standing together: A, A, B gives two
        // menus, but A, B, A would give three.
        if (!maker || fixture->make != make) maker = menu.AddSubMenu(make = fixture->make);
        // Does not start again with each maker, so it remains the position in the library's whole
        // list.
        Add(*maker, command, number++, fixture->name);
    }
}

void MainMenu::AddTrusses(Menu& menu, Command command) {
    // Serves inserting and replacing alike; the numbers are equal in both, and only the command
    // tells them apart.
    Menu& trusses = *menu.AddSubMenu(Translate(u"Truss"_s, u"Truss"_s));
    int32_t number = 0;
    for (const auto& type : Model::Base::TrussType::GetAll()) Add(trusses, command, number++, type.GetName());
}

void MainMenu::Add(Menu& menu, Command command, int32_t number, const String& text, uint16_t key) {
    // The command takes the upper bits and the number the lower 16, so the number must lie between
    // 0 and 65535 or it would spill into the command. Command 3 with number 2 gives 3 * 65536 + 2
    // = 196610.
    int32_t identifier = int32_t(command) << 16 | number;
    // The list owns the actions and the menu gets a plain pointer. Each is allocated by itself, so
    // that its address holds when the vector grows.
    actions_.push_back(std::make_unique<UserAction>(identifier, text, key));
    menu.AddAction(actions_.back().get());
}

MainMenu::Choice MainMenu::GetChoice(const UserAction& action) {
    // The reverse of the packing in Add: 196610 >> 16 is 3, and its lower 16 bits are 2.
    return {Command(action.GetCommandIdentifier() >> 16), action.GetCommandIdentifier() & 0xFFFF};
}

// Says in the menu what undo and redo would act on. To be called again whenever that changes, as
// the texts are copies.
void MainMenu::NameEdits(const Model::Base::DocumentUndo& undo) {
    for (auto& action : actions_) {
        const Command command = GetChoice(*action).command;
        if (command != Command::Undo && command != Command::Redo) continue;
        const bool isUndo = command == Command::Undo;
        const String name = isUndo ? undo.GetUndoName() : undo.GetRedoName();
        // Starts from the bare phrase each time, so names do not pile up. A name follows after a
        // colon, and with an empty one the phrase stands alone.
        const String text = Translate(u"MainMenu"_s, isUndo ? u"Undo"_s : u"Redo"_s);
        action->SetText(name.IsEmpty() ? text : text + u": " + name);
    }
}

// Asks for the state of each item and applies it. The function gets the unpacked command and
// number, and is called once for each action, so it should be quick.
void MainMenu::Update(const std::function<State(Choice)>& getState) {
    for (auto& action : actions_) {
        State state = getState(GetChoice(*action));
        // Leaves the item as it was, so that a caller can answer for its own commands without
        // touching the rest.
        if (state == NotServed) continue;
        // Each other state clears the mark, so a disabled item shows none. A checked one stays
        // enabled and can be chosen again.
        action->SetChecked(state == Checked);
        action->SetAvailability(true, state != Disabled);
    }
}

} // namespace UI::Windows
