#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Live/UniversePatchProperty.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/StoredObject.h"
#include "Model/Base/Surfaces/Body.h"
#include "Model/Base/Views/ViewPlacement.h"

namespace Model::Base {

class CameraControl;

/// What a view sees through, or a camera placed in the scene. It looks along its own -Z axis at a target point in
/// focalDistance. A console can drive it.
class Camera final : public StoredObject<Camera>, public UniversePatchable {
  public:
    using Color = Core::Types::Color;
    using String = Core::Types::String;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t ClassCode = 0x10000;
    static constexpr auto TreeName = u"Camera";
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitCamera;

    static constexpr float MinimumFocalDistance = 0.1f;
    static constexpr float MaximumFocalDistance = 2000;
    static constexpr float DefaultFocalDistance = 20;

    enum class AspectRatios : uint32_t { ViewControlled, Aspect4x3, Aspect16x9 };
    /// What the camera's DMX channels mean.
    enum class PatchModes : uint32_t {
        Legacy8BitStandard,
        Legacy8BitExtended,
        Legacy16BitStandard,
        Legacy16BitExtended,
        Standard,
        Extended
    };

    /// Stands 20 m from the origin and looks at it along -Z.
    explicit Camera(Project* project);
    ~Camera() override;

    // Some share an identifier; whoever follows them looks at both.
    DocumentNodeProperty<Base::Body> Body;
    DocumentProperty<float> VerticalFieldOfView{this, 0x10001, 45.0f}; ///< degrees
    DocumentProperty<AspectRatios> AspectRatio{this, 0x10002, AspectRatios::ViewControlled};
    DocumentProperty<float> WhiteBalance{this, 0x10004, 6500.0f}; ///< kelvin
    DocumentProperty<float> HueClamp{this, 0x10005, 0.0f};
    DocumentProperty<float> BloomAmount{this, 0x10006, 0.1f};
    /// Laser beams are drawn as a video camera shows them.
    DocumentProperty<bool> LaserFlickerEffect{this, 0x10007, true};
    DocumentProperty<bool> AutomaticExposure{this, 0x10008, true};
    DocumentProperty<float> ExposureAdjustment{this, 0x10009, 0.0f};
    DocumentProperty<float> AmbientLighting{this, 0x1000A, 0.0f};
    DocumentProperty<Color> AmbientLightingColor{this, 0x1000A, Color::White()};
    DocumentProperty<bool> FillLighting{this, 0x1000B, true};
    DocumentProperty<float> FillLightingAdjustment{this, 0x1000B, 1.0f};
    UniversePatchProperty Patch;
    DocumentProperty<PatchModes> PatchMode{this, 0x1000D, PatchModes::Standard};
    // The full ranges of the channels, in metres and degrees.
    DocumentProperty<float> PatchPositionRange{this, 0x1000E, 100.0f};
    DocumentProperty<float> PatchAngleRange{this, 0x1000F, 360.0f};
    DocumentProperty<float> PatchMinVerticalFoV{this, 0x10010, 5.0f};
    DocumentProperty<float> PatchMaxVerticalFoV{this, 0x10011, 90.0f};

    float focalDistance = DefaultFocalDistance;
    /// Width by height of the window that shows the camera.
    float viewportAspectRatio = 1;

    // --- where it stands; none of this can be undone ---
    ViewPlacement GetViewPlacement() const { return {Transformation, focalDistance}; }
    void SetViewPlacement(const ViewPlacement& placement);
    Vector3f GetTargetPoint() const { return GetViewPlacement().GetFocusPoint(); }
    Vector3f GetUpVector() const { return Transformation.Get().GetAxis(1); }
    /// Without the position.
    Matrix4f GetOrientation() const;
    Matrix4f GetViewMatrix() const;

    // Each does nothing when the target would come nearer or farther than the limits above.

    /// Looks at the target from this distance, turned by the orientation.
    void SetViewpoint(const Matrix4f& orientation, const Vector3f& target, float distance);
    /// Away from the target, which stays.
    void Dolly(float step);
    /// The same, and takes the target along.
    void MoveForward(float step);
    /// Towards a point that lies at this offset from the target.
    void ZoomTowards(float step, const Vector3f& offset);

    /// Top, Front or Section when it looks along that axis and stands upright, within half a degree unless another
    /// tolerance in radians is given; otherwise Free.
    PlotView GetAlignment(float tolerance = 0.008726646f) const;
    /// Turns about the target to look along the axis.
    void SwingTo(PlotView view);

    /// It belongs to a simulator view instead of standing in the scene.
    bool IsViewCamera() const;

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    void SetChannelAndPatch(uint16_t, DmxUniverse* universe, uint16_t start, bool undoable) override {
        Patch.Set(universe, start, undoable);
    }
    void Unpatch(bool undoable) override { Patch.Universe.SetNode(nullptr, undoable); }

    Uuid GetPatchableIdentifier() const override { return GetIdentifier(); }
    UniversePatchProperty* GetPatchProperty() override { return &Patch; }
    void PrepareForPatch(DmxUniverse& universe, uint16_t channel) override;
    String GetManufacturer() const override;
    String GetModel() const override;
    Uuid GetPersonalityIdentifier() const override;
    uint32_t GetChannelCount() const override;
    std::vector<ChannelDetail> GetChannelNames() const override;

    /// The camera of a view, without which the view can't be read.
    static void OwnedField(StreamArchive& archive, DocumentNodeProperty<Camera>& camera);
    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
    void FinishReading();

  private:
    /// While the camera is patched, in a project.
    void UpdateControl();
    std::unique_ptr<CameraControl> control_;
};

} // namespace Model::Base
