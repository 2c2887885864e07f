#pragma once

#include "Core/Windows/Menu.h"
#include "Model/Base/Views/SimulatorView.h"

namespace Library {
class Archive;
}

namespace UI::Windows {

/// What the main menu offers. Some commands come several times, each with a number of its own.
enum class Command : uint8_t {
    New,
    Open,
    Save,
    SaveAs,
    Import,
    ProjectInformation,
    Options,
    Quit,
    Undo,
    Redo,
    Delete,
    Duplicate,
    Properties,
    ReplaceWithFixture, ///< by its place among the library's
    ReplaceWithTruss,   ///< by its place among the types
    Transform,
    Align,
    SpreadEven,
    Mirror,
    InsertionPoint,
    SelectionInformation,
    Group,
    Ungroup,
    ReleaseFromGroup,
    SequentialUnit,
    SequentialChannel,
    SequentialCircuit,
    AddFilter,
    AddGobo,
    RemoveFilters,
    RemoveGobos,
    Wheels,
    Patch,
    Unpatch,
    ClearPlotAdjustments,
    MapMaterial,
    SelectMappingRegion,
    MapToExtents,
    ResetMapping,
    HideDistractingEdges,
    ConvertLinesToPipes,
    Split,
    SelectByLayer,
    SelectByDrawingBlockName,
    SelectConnectedTruss,
    SelectByCableType,
    SelectByFixtureType,
    SelectByFixtureLocation,
    SelectByFixtureGroup,
    SelectOnTruss,
    SelectMotionControlled,
    SelectOnlyAnnotations,
    Insert,        ///< by its place among the kinds of parametric objects
    InsertFixture, ///< by its place among the library's
    InsertTruss,   ///< by its place among the types
    InsertTool,    ///< by its place among the kinds
    InsertUniverses,
    InsertMediaPlayer,
    ShowView,   ///< by its place in the project's list
    OpenView,   ///< the same in a window of its own
    ViewType,   ///< a SimulatorView::Types
    Projection, ///< of a custom view, like the next two
    FaceStyle,
    ModelSpace,
    ShowAll,
    ShowSelection,
    LookThrough, ///< the selected camera
    LookFrom,    ///< a PlotView
    Camera,      ///< by its place in the project's list of camera positions
    StoreCamera,
    AmbientLighting,  ///< percent
    ToggleViewOption, ///< by its place in ViewOptions
    ControlPane,      ///< shows and hides it
    RenderImage,
    ViewSettings,
    EditMappingRegions,
    RecordCue,
    ToolPane, ///< a ProjectWindows::Pane
    RenderingSettings,
    About,
};

/// What is shown in a view or not.
inline constexpr struct {
    const char16_t* phrase;
    Model::Base::DocumentProperty<bool> Model::Base::SimulatorView::*property;
} ViewOptions[] = {
    {u"Grid", &Model::Base::SimulatorView::Grid},
    {u"HiddenObjects", &Model::Base::SimulatorView::HiddenObjects},
    {u"Widgets", &Model::Base::SimulatorView::Widgets},
    {u"FixtureInformation", &Model::Base::SimulatorView::FixtureInformation},
    {u"ProjectInformation", &Model::Base::SimulatorView::ProjectInformation},
    {u"SelectionNavigator", &Model::Base::SimulatorView::SelectionNavigator},
    {u"ViewNavigator", &Model::Base::SimulatorView::ViewNavigator},
};

class MainMenu final : public Core::Windows::Menu {
  public:
    explicit MainMenu(const Model::Base::Project& project, const Library::Archive* library = nullptr);

    struct Choice {
        Command command;
        int32_t number;
    };
    /// To be shown by itself.
    enum class Part : uint8_t { Edit, Select, View };
    Menu& GetPart(Part part) const { return *parts_[size_t(part)]; }

    static Choice GetChoice(const Core::Windows::UserAction& action);

    enum State : uint8_t { NotServed, Disabled, Enabled, Checked };
    /// For a window's UpdateUserActions: the function says how the window serves each choice.
    void Update(const std::function<State(Choice)>& getState);
    /// Says what undo and redo would do.
    void NameEdits(const Model::Base::DocumentUndo& undo);

  private:
    void AddFixtures(Menu& menu, Command command, const Library::Archive& library);
    void AddTrusses(Menu& menu, Command command);
    void Add(Menu& menu, Command command, int32_t number, const Core::Windows::String& text, uint16_t key = 0);

    std::vector<std::unique_ptr<Core::Windows::UserAction>> actions_;
    Menu* parts_[3];
};

} // namespace UI::Windows
