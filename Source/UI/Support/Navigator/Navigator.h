#pragma once

#include "UI/Support/Navigator/NavigatorStrips.h"
#include "UI/Support/Navigator/SelectionDrag.h"
#include "UI/Support/Navigator/SnapOrchestrator.h"
#include "UI/Support/Navigator/ViewCube.h"

namespace UI::Support {

class Configuration;
class NavigatorPainter;

/// Lies over a whole 3-D view, below all other widgets, and turns what the mouse does there into movements of the
/// camera and changes of the selection. One press opens a mode, which its release ends; whatever else is pressed
/// meanwhile doesn't count.
class Navigator final : public GxUiWindow, private Core::Windows::DragAndDrop::DropHandler {
  public:
    using BoundingBox = Core::Types::Composite::BoundingBox;
    using FocusPlanes = NavigatorOptionsStrip::FocusPlanes;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using SimulatorView = Model::Base::SimulatorView;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// What can be done with the selection, and which buttons there are.
    enum Capability : uint32_t {
        CanMove = 0x1,
        CanRotate = 0x2,
        CanRotateEach = 0x4, ///< about itself
        CanScale = 0x8,
        CanSnap = 0x10,
        CanAimByClick = 0x20, ///< on what can't be selected
        CanAim = 0x40,        ///< with the right button
        HasInsertionPoint = 0x80,
        HasControls = 0x100,
        HasSelectMenu = 0x200,
        HasActionsMenu = 0x400,
        CanNavigate = 0x800,
        CanDragOut = 0x1000,
        HasInformation = 0x2000,
        CanExit = 0x4000,
        CanAdjustPlot = 0x8000,
        ShowsFocusPlanes = 0x10000,
        CanRecord = 0x20000, ///< whatever is selected
    };

    Navigator(GxUiSpace& space, NavigatorHandler& handler, const Configuration& configuration);
    ~Navigator() override;

    NavigatorHandler& GetHandler() const { return handler_; }
    /// To be called before the first event.
    void SetView(const SimulatorView& view);

    void SetCapabilities(uint32_t capabilities);
    /// Another one; an invalid box when there is none. It turns about the anchor, or else about its centre.
    void SetSelection(const BoundingBox& bounds, std::optional<Vector3f> anchor = {});
    /// The same one somewhere else, as in each frame while a console moves it. The anchor is asked for when a new one
    /// is needed.
    void UpdateSelectionBounds(
        const BoundingBox& bounds,
        const std::function<std::optional<Vector3f>()>& findAnchor = [] { return std::optional<Vector3f>(); });
    const SelectionBox& GetSelection() const { return selection_; }
    /// Where what is dragged will be after the release, or nothing.
    void ShowSnap(std::optional<Snap> snap) { snap_ = std::move(snap); }
    /// Under the selection while it is changed.
    void SetStatusText(const String& text) { statusText_ = text; }
    const String& GetStatusText() const { return statusText_; }

    bool IsPlotOnly() const { return optionsStrip_->IsPlotOnly(); }
    FocusPlanes GetFocusPlanes() const { return optionsStrip_->GetFocusPlanes(); }
    bool IsChangingSelection() const { return drag_.has_value(); }

    /// Before each frame. The matrix leads from the world to the picture, the pane may be invalid.
    void BeginFrame(const Matrix4f& viewProjection, const Rect& controlPane);

    // For the buttons, which hide the cursor themselves.
    void BeginCameraDrag(bool zooms, bool atSelection, uint32_t modifiers);
    void DragCamera(Vector2i delta);
    void EndMode();
    void BeginSelectionDrag();

    void SetBounds(const Rect& bounds) override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    /// Shift and Control change what a drag does while it lasts; Escape takes back what it did to the selection.
    bool OnKey(uint32_t key, bool down, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    enum class Mode : uint8_t { Idle, Navigating, Zooming, Clicking, DoubleClicking, ChangingSelection, Aiming };

    void OnDragEnded(Core::Windows::DragAndDrop*) override { EndMode(); }

    void BeginMode(Mode mode);
    void BeginAiming(Vector2i position);
    void Press(Vector2i position, bool isDouble, uint32_t modifiers);
    void Release(Vector2i position, uint32_t modifiers);
    void Move(Vector2i position);
    void TurnWheel(Vector2i position, float wheel, uint32_t modifiers);
    void SelectWhatWasPointedAt(uint32_t modifiers);
    bool HasDragged(Vector2i to) const;
    NavigationType GetType(uint32_t modifiers) const;

    std::optional<SelectionHandles> GetHandles() const;
    std::optional<RotationAnchor> GetAnchor(const SelectionHandles& handles, const Vector3f& point) const;
    std::optional<SelectionDrag::Grip> FindGrip(Vector2i position) const;
    void PlaceStrips(const SelectionHandles* handles, const Rect& controlPane);

    void DrawHints(NavigatorPainter& painter) const;
    void DrawHandles(NavigatorPainter& painter, const SelectionHandles& handles) const;

    NavigatorHandler& handler_;
    const Configuration& configuration_;
    const SimulatorView* view_ = nullptr;
    const Ref<Core::Imaging::Image> keyPicture_, magnetBendPicture_, magnetEdgesPicture_, flashPicture_;
    // Children. The options stand above the selection, the buttons below.
    Ref<NavigatorOptionsStrip> optionsStrip_;
    Ref<NavigatorButtonStrip> selectionStrip_, viewStrip_;
    Ref<ViewCube> cube_;

    Mode mode_ = Mode::Idle;
    bool atSelection_ = false;
    std::optional<HiddenCursorDrag> hiddenCursor_;
    std::optional<SelectionDrag> drag_;
    uint32_t modifiers_ = 0;
    // Of the last event, of the one before, and of the press that opened the mode.
    Vector2i current_, previous_, press_;

    SelectionBox selection_;
    uint32_t capabilities_ = 0;
    String statusText_;
    std::optional<Snap> snap_;
    Matrix4f viewProjection_;
    int32_t left_ = 0; ///< where the hints begin
};

} // namespace UI::Support
