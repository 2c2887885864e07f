#pragma once

#include "Core/Imaging/Image.h"
#include "Model/Base/Fixtures/FilterColor.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Fixtures/LightingFixtureBeamDriver.h"
#include "Model/Base/Live/MediaStreamBroker.h"

namespace Model::Base {

class FrameList;
class LightingFixtureAccessoryBody;
class LightingFixtureLightSource;
class LightingFixturePart;
class LightingFixtureWheel;

/// Anything that throws light on a stage: lamps, moving heads, battens, projectors, and what mounts on other fixtures.
/// Its definition comes from a library and says what it is made of; the properties are what the user sets.
class LightingFixture final : public Fixture {
  public:
    using XyyColor = Core::Types::XyyColor;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t ClassCode = 0x50000;
    static constexpr uint32_t LimitPanStartProperty = 0x5000E, LimitPanEndProperty = 0x5000F,
                              LimitTiltStartProperty = 0x50011, LimitTiltEndProperty = 0x50012,
                              InternalAccessoryProperty = 0x5001B, ExternalAccessoryProperty = 0x5001C;
    static constexpr auto TreeName = u"LightingFixture";

    enum class Types : int32_t {
        Simple,
        Conventional = 10, ///< one body that is pointed by hand
        OldConventional,   ///< the same in old files
        Mirror = 20,
        MovingHead = 30,
        FrontMount = 40, ///< hangs in FrontMount of another fixture
        Yoke = 50        ///< hangs in Yoke of another fixture
    };
    enum class PlotSymbolUses : int32_t { Never, TopViews, Always };

    /// The definition's fields are all there before FinishReading; until then it has no beams.
    explicit LightingFixture(Project* project, Types type = Types::Conventional);
    ~LightingFixture() override;

    // --- the definition; angles in degrees, times in seconds for the whole range ---

    Types Type;
    int32_t CellCount = 1; ///< individually controlled
    float PanRange = 0, PanTrim = 0, PanMinTime = 0;
    float TiltRange = 0, TiltTrim = 0, TiltMinTime = 0;
    float PitchRange = 0, PitchMinTime = 0;
    bool PanInverse = false, TiltInverse = false, PitchInverse = false;
    FilterColor CyanFlagColor = FilterColor::FromSrgb({0, 1, 1}, 6500);
    FilterColor MagentaFlagColor = FilterColor::FromSrgb({1, 0, 1}, 6500);
    FilterColor YellowFlagColor = FilterColor::FromSrgb({1, 1, 0}, 6500);
    FilterColor WarmFlagColor = FilterColor::FromSrgb({0, 0.36f, 0.69f}, 6500);
    FilterColor ColdFlagColor = FilterColor::FromSrgb({0.5f, 0.25f, 0}, 6500);
    bool HasFilterSlot = false;
    bool HasGoboSlot = false;
    int32_t FramingShutters = 0; ///< their kind; 0 for none
    bool IsManuallyFocusable = false;
    bool AcceptsFrontMount = false;
    bool AcceptsYoke = false;
    int32_t PowerConnectorLocation = 0;                    ///< a side of the base; 0 for none
    float MinStrobeFrequency = 1, MaxStrobeFrequency = 11; ///< hertz
    float MinStrobeDuration = 1, MaxStrobeDuration = 11;   ///< of a flash

    DocumentNodeList<LightingFixturePart> Parts{this, 0x50001};
    DocumentNodeList<LightingFixtureLightSource> LightSources{this, 0x50008};
    DocumentNodeList<LightingFixtureWheel> Wheels{this, 0x5000A};

    // --- what the user sets ---

    /// Of an accessory: what it hangs on, which owns it.
    DocumentNodeReferenceProperty<LightingFixture> HostFixture{this, 0x50005};
    DocumentNodeProperty<LightingFixture> FrontMount{this, 0x50006};
    DocumentNodeProperty<LightingFixture> Yoke{this, 0x50007};
    /// The filters and gobos in the slots, in a list that is never missing.
    DocumentNodeProperty<FrameList> SlotFrames{this, 0x50009};
    DocumentProperty<MediaStreamBinding> VideoStream{this, 0x5000B};
    DocumentProperty<bool> DisplayTestCard{this, 0x5000C, true}; ///< while there is no stream
    DocumentProperty<bool> InvertPan{this, 0x5000D, false};
    DocumentProperty<float> LimitPanStart{this, LimitPanStartProperty, 0}; // degrees that each end of the range loses
    DocumentProperty<float> LimitPanEnd{this, LimitPanEndProperty, 0};
    DocumentProperty<bool> InvertTilt{this, 0x50010, false};
    DocumentProperty<float> LimitTiltStart{this, LimitTiltStartProperty, 0};
    DocumentProperty<float> LimitTiltEnd{this, LimitTiltEndProperty, 0};
    DocumentProperty<bool> InvertPitch{this, 0x50013, false};
    DocumentProperty<float> IntensityScale{this, 0x50014, 1};
    DocumentProperty<bool> InvertZoom{this, 0x50015, false};
    DocumentProperty<bool> InvertIris{this, 0x50016, false};
    DocumentProperty<bool> InvertColorMix{this, 0x50017, false};
    DocumentProperty<bool> SimulateFocus{this, 0x50018, true};
    DocumentProperty<bool> ThrowsLightOverride{this, 0x50019, true};
    DocumentProperty<bool> UsePhotometry{this, 0x5001A, true};
    static constexpr int32_t IrisAccessory = 100; ///< only for conventional lamps
    DocumentProperty<int32_t> InternalAccessory{this, InternalAccessoryProperty, 0};
    static constexpr int32_t BarnDoors = 203, LatestAccessory = 206;
    DocumentProperty<int32_t> ExternalAccessory{this, ExternalAccessoryProperty, 0}; ///< from 200 on

    DocumentProperty<PlotSymbolUses> PlotSymbolUse{this, 0x5001D, PlotSymbolUses::TopViews};
    DocumentProperty<bool> PlotSymbolColorByFilter{this, 0x5001E, false};
    DocumentProperty<String> PlotSymbolFocus{this, 0x5001F, String::Empty()};
    /// The steps in which the symbol turns: 0 for almost any angle, then 30, 45 and 90 degrees, 90 from 45 on, 180, and
    /// 180 from 90 on.
    DocumentProperty<int32_t> PlotSymbolSnap{this, 0x50020, 1};
    DocumentProperty<bool> PlotSymbolShowOptics{this, 0x50021, true};
    DocumentProperty<bool> PlotSymbolShowWattage{this, 0x50022, false};
    DocumentNodeProperty<FixtureAnnotation> Annotation{
        this, 0x50033, std::make_unique<FixtureAnnotation>(this, FixtureAnnotation::Modes::Unit)};
    DocumentNodeProperty<FixtureAnnotation> PlotBlock{
        this, 0x50034, std::make_unique<FixtureAnnotation>(this, FixtureAnnotation::Modes::PlotBlock)};

    /// What the mechanics are told again after a reset, where no channel drives them.
    struct StoredControls {
        float SlotFramesAngle = 0; // degrees, as all angles here
        float FilamentAngle = 0;
        float Zoom = 0, Iris = 0, Focus = 1;
        float XSegment = 0, YSegment = 0;
        float XScale = 1, YScale = 1;
        float XKeystone = 0, YKeystone = 0;
        float XShift = 0, YShift = 0;
        float FramingShutterDepths[4] = {}; ///< or those of barn doors' leaves
        float FramingShutterAngles[4] = {};
        float FramingShuttersAngle = 0; ///< of all together
    };
    StoredControls Controls;

    // --- derived; never stored ---

    DocumentNodeProperty<LightingFixtureAccessoryBody> AccessoryBody{this, 0x50002};
    DocumentProperty<Matrix4f> PoseTransformation{this, 0x50003};

    /// Pictures that views lay over the fixture.
    struct OverlayImage {
        DocumentProperty<Core::Types::Ref<Core::Imaging::Image>> Image;
        DocumentProperty<Vector2i> Offset; ///< pixels
        OverlayImage(DocumentNode* owner, uint32_t identifier)
            : Image(owner, identifier)
            , Offset(owner, identifier + 1) {}
    };
    OverlayImage OverlayImages[8] = {{this, 0x50023}, {this, 0x50025}, {this, 0x50027}, {this, 0x50029},
                                     {this, 0x5002B}, {this, 0x5002D}, {this, 0x5002F}, {this, 0x50031}};

    RealTime::MechanicalState MechanicalState;
    RealTime::MechanicalState AppliedMechanicalState; ///< as of the last finished update
    bool MechanicsValid = false;                      ///< cleared when a setting changes that the update uses
    /// One for each light source.
    std::vector<Core::Types::Ref<LightBeam>> Beams;

    // Beams and parts follow the definition and the mechanics. Only inside a write transaction.
    void RebuildBeams();
    /// After a change of what is mounted in front, or of whether the fixture throws light.
    void UpdateBeamThrow();
    void UpdateSlotFrames() override;
    /// Gives projectors, screens and lasers the newest frame of their stream. Once a frame, inside a read transaction.
    void UpdateMediaImages();
    void RecreateVideoStream() override { broker_.Subscribe(); }
    /// The connection to the stream, while the fixture is part of a project.
    MediaStreamBroker& GetVideoBroker() { return broker_; }
    /// Where the state's axes turn the parts to; at rest for null.
    void PlaceParts(const RealTime::MechanicalState* state = nullptr);
    // Degrees, for a position of the axis from -1 to 1. The user's limits narrow the range.
    float PanAngle(float position, float range) const;
    float TiltAngle(float position, float range) const;

    Base::Annotation* GetLabel() const override { return Annotation.Get(); }
    std::vector<ObjectBody> GetBodies() override;
    bool IsPlotSymbolUsed(PlotView view) const override;
    void ForEachPart(const std::function<void(Object*)>& visit) const override;
    bool Accept(ProjectVisitor& visitor) override;
    bool AcceptChildren(ProjectVisitor& visitor) override;

    bool IsAccessory() const override { return Type == Types::FrontMount || Type == Types::Yoke; }
    /// Conventional lamps do, but no projectors, lasers and screens.
    bool TakesIris() const;
    /// Its own, or as an accessory.
    bool HasIris() const;
    /// With flags, or with emitters of several colours.
    bool MixesColors() const;
    bool ShinesByItself(uint16_t cell) const override;
    /// Takes the state of the mechanics over into parts and beams.
    void MechanicalChanged(RealTime::Mechanical& mechanical) override;
    void TakeLook(const Fixture& other) override;
    std::function<void()> KeepLook() override;
    void ResetMechanics() override;
    RealTime::CommandResult ExecuteCommand(RealTime::MechanicalCommandScope& scope, const Command& command,
                                           uint16_t level) override;

    int32_t GetControlCount(Control control) const override;
    std::optional<Core::Types::Color> GetControlColour(Control control) const override;
    std::optional<float> GetControlValue(Control control, uint32_t index) const override;
    bool SetControl(Control control, uint32_t index, float value, bool direct,
                    DmxUniverseFeedbackBuffer* feedback) override;
    bool ExecuteControl(Control control, uint8_t layer, uint32_t index, float value, bool direct,
                        DmxUniverseFeedbackBuffer* feedback) override;

    struct AxisValues {
        float pan = 0, tilt = 0; // from -1 to 1
    };
    /// How its axes have to stand for the light to hit the point, as near as they come. Empty for what doesn't move.
    std::optional<AxisValues> FindAim(const Vector3f& target) const;
    /// Points whatever moves at a place on stage; lamps without a motor are turned as a whole.
    void FocusOn(const Vector3f& target, DmxUniverseFeedbackBuffer* feedback, bool direct);

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    void SetSelected(bool selected, bool withLabel = false) override;
    void RefreshControllers() override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    void CopyProperties(const Object& source, uint32_t flags) override;

    BoundingBox GetExtents(const Matrix4f& matrix) const override;
    /// Of the housing as it is turned, from where it stands.
    BoundingBox GetTurnedExtents() const;
    BoundingBox GetExtent(const ExtentView& view) const override;
    void CollectGeometry(GeometryCollector& collector) const override;
    Matrix4f GetPlotSymbolRotation(PlotView view) const override;
    Vector3f GetLabelOffset(PlotView view) const override;
    PlotTexts GetLabelInfo(PlotView view) const override;
    /// Makes beams and bodies of the definition. Whoever built it by hand calls this, too.
    void FinishReading() override;

  protected:
    bool IsInverted(Control control) const override;
    void PlaceAtRest(RealTime::Mechanical& mechanical) const override;
    void StreamFields(StreamArchive& archive) override;
    void TreeFields(TreeArchive& archive) override;

  private:
    using Colors = Core::Types::Collections::ValBuffer<XyyColor>;
    using StoredColors = Core::Types::Collections::ValBuffer<Core::Types::Color>; // blue first
    static constexpr int32_t MaximumCells = 65535;                                // commands can address no more

    bool ThrowsLight(const LightingFixtureLightSource& source) const;
    /// Null when there is no such part.
    const LightingFixturePart* FindPart(int32_t index) const;
    void PlaceBeam(LightBeam& beam, const LightingFixtureLightSource& source) const;
    static float GetLimitedPosition(float position, float range, float start, float end);
    void OrderParts();

    /// Of barn doors.
    struct Leaves {
        float insertions[4] = {}, rotation = 0;
    };
    /// Returns how they stood.
    Leaves SetLeaves(const Leaves& leaves);

    void SetSlotFrames(std::unique_ptr<FrameList> frames);
    void Mount(DocumentNodeProperty<LightingFixture>& slot, std::unique_ptr<LightingFixture> accessory);
    void RemoveUnfitAccessories();
    static StoredColors ToStoredColors(const Colors& colors);
    static Colors FromStoredColors(const StoredColors& colors);
    /// Two bytes of a file make megabytes of cells.
    void CountCells(ProjectDeserializationContext& context) const;
    void AccessoryField(StreamArchive& archive, DocumentNodeProperty<LightingFixture>& slot);
    void AccessoryField(TreeArchive& archive, const String& key, DocumentNodeProperty<LightingFixture>& slot);

    std::vector<uint32_t> partOrder_; // hosts first

    /// Registers for frames, or no longer, as it has beams that show them.
    void UpdateMediaActivation(bool isAttached);
    MediaStreamBroker broker_;
    RealTime::RealTimeManager* mediaManager_ = nullptr; ///< that gives it frames; null for none

    // Mechanics.
    using State = RealTime::MechanicalState;
    void RebuildMechanicalParameters();
    /// Into MechanicalState, inverted as the user wants it.
    void ReadMechanics();
    void RequestMechanicsUpdate();
    /// The same, with everything placed and looked up anew.
    void InvalidateMechanics();
    void PlaceAll(const State& state);
    /// The part on which a front mount hangs, or null.
    const LightingFixturePart* FindFrontMountCarrier() const;
    AxisValues FindNearestAim(float pan, float tilt, const State& current) const;
    void PointByHand(const Vector3f& target);
    /// Of another type: what is set here by hand, and what its levels can't say.
    void TakeHandControls(const LightingFixture& other);
    bool SetStrobe(float rate, DmxUniverseFeedbackBuffer* feedback);
    bool SetWheelSlot(uint32_t index, float frame, DmxUniverseFeedbackBuffer* feedback);
    void PlaceOnHost();
    void StandAlone();
    void UpdateAccessoryBody();
    void CopyDefinitionFrom(const LightingFixture& from);
    void CopySettingsFrom(const LightingFixture& from);

    LightingFixtureBeamDriver beamDriver_{*this};
    bool hasScrollingWheels_ = false;
    std::vector<uint16_t> alwaysLitCells_;

    // Of trees.
    void ReadChildren(TreeArchive& archive, const Colors& auxiliaryColors);
    void WriteChildren(TreeArchive& archive) const;
};

} // namespace Model::Base
