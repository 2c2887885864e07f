#pragma once

#include "Model/Base/Fixtures/FixtureControl.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Labels/PlotSymbol.h"
#include "Model/Base/LibraryOrigin.h"
#include "Model/Base/Object.h"

namespace Model::Base {

/// What a fixture shows beside its plot symbol.
struct PlotTexts {
    using String = Core::Types::String;

    float verticalPosition = 0; ///< below the symbol of the fixture that this one hangs on; 0 for none
    float apertureWidth = 0;
    String focus = String::Empty();
    String filters = String::Empty();
    String gobos = String::Empty();
    String optics = String::Empty();
    const PlotSymbol* focusSymbol = nullptr;
    float extraHeight = 0;
    String unit = String::Empty();
    String wattage = String::Empty();
    String circuit = String::Empty();
    String patch = String::Empty();
    String channel = String::Empty();
};

/// Any device in the scene that a lighting console drives. It keeps what the paperwork says about it and its DMX
/// connections, and lets these drive its mechanics; its class turns their state into light or motion.
class Fixture : public Object, public RealTime::MechanicalHandler {
  public:
    using Command = FixtureControllerCommand;
    using Control = FixtureControl;

    enum class Kinds : uint8_t { Lighting, Motion, Effect, Shape };
    /// The revision of the library's scheme that this program knows.
    static constexpr uint32_t LibraryScheme = 22;
    static constexpr uint32_t NameProperty = 0xD0002, ChannelProperty = 0xD0006;

    /// Without a project it has no part in the simulation.
    Fixture(Kinds kind, Project* project, uint32_t classCode);

    DocumentProperty<String> Make{this, 0xD0001, String::Empty()};
    DocumentProperty<String> Name{this, NameProperty, String::Empty()};
    DocumentProperty<int32_t> Revision{this, 0xD0003, 0};        ///< follows that of the library
    DocumentProperty<float> Rating{this, 0xD0004, 0.0f};         ///< watts, without its lamp's
    DocumentProperty<float> Weight{this, 0xD0005, 0.0f};         ///< kilograms
    DocumentProperty<int32_t> Channel{this, ChannelProperty, 0}; ///< the console's number for it; 0 for none
    DocumentProperty<String> Circuit{this, 0xD0007, String::Empty()};
    DocumentProperty<String> Purpose{this, 0xD0008, String::Empty()};
    DocumentNodeProperty<Base::PlotSymbol> PlotSymbol{this, 0xD0009};
    DocumentProperty<float> PlotSymbolScale{this, 0xD000A, 1.0f};
    DocumentProperty<int32_t> ConsoleIdentifier{this, 0xD000B, -1}; ///< on a linked console; -1 for none
    // What a linked console reports; never stored.
    DocumentProperty<bool> ConsoleStatusPrimary{this, 0xD000C, false};
    DocumentProperty<bool> ConsoleStatusSecondary{this, 0xD000D, false};
    DocumentProperty<String> ExternalIdentifier{this, 0xD000E, String::Empty()}; ///< in other programs' paperwork
    DocumentNodeList<FixtureController> Controllers{this, 0xD000F};

    /// The type of fixture. One that was made by hand is a type of its own.
    LibraryOrigin library{.identifier = Uuid::Create()};

    Kinds GetKind() const { return kind_; }
    RealTime::Mechanical& GetMechanical() { return mechanical_; }
    const RealTime::Mechanical& GetMechanical() const { return mechanical_; }
    /// Make and name.
    String GetDisplayName() const;
    /// Whether any controller has an address.
    bool IsPatched() const;
    /// Whether a channel of a mode in use drives that.
    bool HasCommand(Command::Type type) const;
    /// By hand: files and looks keep light only as the levels of universes.
    bool IsLitWithoutAddress() const;
    /// Light, motion and effects set by hand. A dark lamp may point anywhere.
    bool IsLeftOutOfLooks() const;
    /// As levels and the user have set it.
    bool IsLit() const { return GetBrightness() > 0; }
    float GetBrightness() const;

    // An edit of the rig leaves every fixture's look as it is: its light, its colours and where it points.

    /// Whether it stands otherwise than when its project will be opened again: files keep that as levels of universes.
    bool ForgetsLook() const;
    /// Does from now on what the other one does, as far as it can. Controllers with an address leave that to levels.
    virtual void TakeLook(const Fixture& other);
    /// White light of all that has no address, or none.
    void SetBrightness(float brightness);
    /// The call of what this returns brings the present look back. Only inside write transactions.
    virtual std::function<void()> KeepLook();
    /// Of all controllers, or of those that are patched.
    String GetPatchText(bool withUnpatched) const;
    /// Bit 0 for white, 1 to 8 for the colours that a cell, counted from 1, can be driven with in any mode.
    uint32_t GetCellChannelMask(uint16_t cell) const;
    /// Whether the first cell has more than white.
    bool HasColoredEmitters() const { return (GetCellChannelMask(1) & ~1u) != 0; }

    /// Lets the user set a feature. With a buffer and a controller that can do it, the levels go there; `applied` is
    /// called only when the mechanics took the value themselves.
    void SetCommandValue(const Command& command, float value, DmxUniverseFeedbackBuffer* feedback,
                         const std::function<void()>& applied = {});

    // What the classes of fixtures do in their own way.

    /// Hangs on another fixture, which moves and lights for it.
    virtual bool IsAccessory() const { return false; }
    /// A projector's picture, for one, is there without any level.
    virtual bool ShinesByItself(uint16_t cell) const { return false; }
    virtual BoundingBox GetExtents(const Matrix4f& matrix) const { return {}; }
    /// Back to where everything stands without levels.
    virtual void ResetMechanics() { PlaceAtRest(mechanical_); }
    /// A command of a channel that has come to the level.
    virtual RealTime::CommandResult ExecuteCommand(RealTime::MechanicalCommandScope& scope, const Command& command,
                                                   uint16_t level);
    /// The highest index that a control takes.
    virtual int32_t GetControlCount(Control control) const { return 0; }
    virtual std::optional<Core::Types::Color> GetControlColour(Control control) const { return std::nullopt; }
    /// None for features that the fixture hasn't. Indexes count from 0.
    virtual std::optional<float> GetControlValue(Control control, uint32_t index) const;
    /// The same for one of the two layers of colours.
    std::optional<float> GetLayerControlValue(Control control, uint8_t layer, uint32_t index) const;
    /// False for controls that the fixture hasn't. A console is asked through the buffer unless `direct`.
    virtual bool SetControl(Control control, uint32_t index, float value, bool direct,
                            DmxUniverseFeedbackBuffer* feedback) {
        return false;
    }
    virtual bool ExecuteControl(Control control, uint8_t layer, uint32_t index, float value, bool direct,
                                DmxUniverseFeedbackBuffer* feedback) {
        return false;
    }
    /// Called once the mechanics stand still for good.
    virtual void UpdateSlotFrames() {}
    /// Takes the universes' levels anew.
    virtual void RefreshControllers();
    virtual void RecreateVideoStream() {}
    virtual PlotTexts GetLabelInfo(PlotView view) const;
    /// Whether the plot of that view shows the symbol in place of the housing.
    virtual bool IsPlotSymbolUsed(PlotView view) const { return PlotSymbol && view <= PlotView::Section; }
    /// From the symbol, with y down the page, to the scene as the plot shows it.
    Matrix4f GetPlotSymbolMatrix(PlotView view, const Plots::PlotStyle* style, bool isAdjusted = true) const;
    /// Turns the plot symbol with the fixture.
    virtual Matrix4f GetPlotSymbolRotation(PlotView view) const;
    /// Where the label begins, as seen from the symbol.
    virtual Core::Types::Composite::Vector3f GetLabelOffset(PlotView view) const;

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;
    bool Accept(ProjectVisitor& visitor) override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    bool IsInLayerSet(const FilterSet& set) const override;
    void Unpatch(bool undoable) override;
    void SetChannelAndPatch(uint16_t channel, DmxUniverse* universe, uint16_t start, bool undoable) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    KeySymbol GetKeySymbol() const override { return {PlotSymbol.Get(), Name}; }

    // Storage. The object factory reads and writes all kinds through these.
    static std::unique_ptr<Fixture> ReadStream(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                               Project* project);
    static std::unique_ptr<Fixture> ReadTree(ProjectDeserializationContext& context, const BlockTree& node,
                                             Project* project);
    void WriteRecordStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    bool WriteRecordTree(ProjectSerializationContext& context, BlockTree& parent) const override;

  protected:
    /// Everything behind the kind. Each class calls FixtureFields where its record has them.
    virtual void StreamFields(StreamArchive& archive) = 0;
    virtual void TreeFields(TreeArchive& archive) = 0;
    /// Once all fields are there.
    virtual void FinishReading() {}

    void FixtureFields(StreamArchive& archive);
    void FixtureFields(TreeArchive& archive);
    /// Whether the user has turned it round, so that its mechanics stand the other way than the light. Controls speak
    /// of the light.
    virtual bool IsInverted(Control control) const { return false; }
    /// Mechanics of the fixture's configuration, its own or others.
    virtual void PlaceAtRest(RealTime::Mechanical& mechanical) const { mechanical.Reset(); }
    void UpdateMechanicsActivation();

  private:
    template<class Archive>
    static std::unique_ptr<Fixture> Finish(std::unique_ptr<Fixture> fixture, Archive& archive);
    void CopyTypeFrom(const Fixture& source);
    void CopyStateFrom(const Fixture& source, bool withNumbers);
    std::optional<float> GetComponentValue(Control control, uint8_t layer, uint32_t index) const;

    const Kinds kind_;
    RealTime::Mechanical mechanical_;
    bool isNew_ = true; // never part of a project until now
};

} // namespace Model::Base
