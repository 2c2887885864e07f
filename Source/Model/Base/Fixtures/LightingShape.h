/*
 * Declares a fixture that is a body and a light source at once. Its document properties and plain
 * colour members are what is stored; the bodies, the emitter parameters and sphere_ are derived
 * from them. Changes to the document properties arrive in NotifyPropertyChanged, which refreshes
 * the derived parts. The plain members send no such notice, so whoever changes them must have the
 * emitter installed again, for instance through ResetMechanics.
 */
#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Fixtures/LightSphere.h"
#include "Model/Base/Surfaces/Body.h"

namespace Model::Base {

/// A glowing ball: a bulb, a globe, a lamp that belongs to the set. It shines in all directions.
class LightingShape final : public Fixture {
  public:
    using XyyColor = Core::Types::XyyColor;

    static constexpr uint32_t ClassCode = 0x440000;
    static constexpr auto TreeName = u"LightingShape";

    explicit LightingShape(Project* project);

    // NotifyPropertyChanged tells the properties apart by these identifiers, so each must be
    // unique within the class.
    DocumentProperty<float> Diameter{this, 0x440001, 0.1f};
    DocumentProperty<bool> ThrowsLight{this, 0x440002, true};
    DocumentProperty<float> Lumen{this, 0x440003, 500};
    DocumentProperty<float> ColorTemperature{this, 0x440004, 3200}; ///< kelvins of its white; 0 for daylight
    // Of radius 1; their scale follows the diameter. The simple one is what is measured.
    DocumentNodeProperty<Base::Body> Body{this, 0x440005, std::make_unique<Base::Body>(GetProject())};
    DocumentNodeProperty<Base::Body> SimpleBody{this, 0x440006, std::make_unique<Base::Body>(GetProject())};
    DocumentNodeProperty<FixtureAnnotation> Annotation{
        this, 0x440008, std::make_unique<FixtureAnnotation>(this, FixtureAnnotation::Modes::Unit)};
    DocumentNodeProperty<FixtureAnnotation> PlotBlock{
        this, 0x440009, std::make_unique<FixtureAnnotation>(this, FixtureAnnotation::Modes::PlotBlock)};

    /// The user may change the values of each one.
    bool UserEditable = false;
    // The sRGB primaries as x, y and relative luminance. The three luminances add up to 1, the one
    // of white.
    XyyColor RedColor{0.64007455f, 0.32997051f, 0.2126f};
    XyyColor GreenColor{0.29999998f, 0.59999996f, 0.7152f};
    XyyColor BlueColor{0.15001662f, 0.06000665f, 0.0722f};
    // They follow the three primaries in the emitter's list of colours; those that find no place
    // there give no light.
    Core::Types::Collections::ValBuffer<XyyColor> AuxiliaryColors;

    /// What the renderer draws.
    const Core::Types::Ref<LightSphere>& GetLightSphere() const { return sphere_; }

    Base::Annotation* GetLabel() const override { return Annotation.Get(); }
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    void SetSelected(bool selected, bool withLabel = false) override;
    bool Accept(ProjectVisitor& visitor) override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    std::vector<ObjectBody> GetBodies() override;
    void ForEachPart(const std::function<void(Object*)>& visit) const override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    // Uses the coarse ball, with 80 triangles instead of 960.
    void CollectGeometry(GeometryCollector& collector) const override { SimpleBody->CollectGeometry({}, collector); }

    BoundingBox GetExtents(const Matrix4f& matrix) const override;
    void ResetMechanics() override;
    std::optional<Core::Types::Color> GetControlColour(Control control) const override;
    std::optional<float> GetControlValue(Control control, uint32_t index) const override;
    bool SetControl(Control control, uint32_t index, float value, bool direct,
                    DmxUniverseFeedbackBuffer* feedback) override;
    // A shape has no layers to tell apart, so the layer is ignored and the control is set as
    // usual.
    bool ExecuteControl(Control control, uint8_t layer, uint32_t index, float value, bool direct,
                        DmxUniverseFeedbackBuffer* feedback) override {
        return SetControl(control, index, value, direct, feedback);
    }
    void MechanicalChanged(RealTime::Mechanical& mechanical) override;

    /// The block tree doesn't know shapes that this program wrote.
    bool WriteRecordTree(ProjectSerializationContext& context, BlockTree& parent) const override { return false; }

  protected:
    void StreamFields(StreamArchive& archive) override;
    void TreeFields(TreeArchive& archive) override;
    void FinishReading() override;

  private:
    void BuildBodies();
    void InstallEmitterParameters();

    // Filled by MechanicalChanged and read by GetControlValue. It has to be treated as possibly
    // having no cells, and both methods check for that.
    RealTime::MechanicalState state_; // as of the last update
    // Made together with the shape and not replaced afterwards, so the methods use it without a
    // null test.
    Core::Types::Ref<LightSphere> sphere_ = new LightSphere(true);
};

} // namespace Model::Base
