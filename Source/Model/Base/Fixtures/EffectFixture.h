#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/RealTime/ParticleSource.h"

namespace Model::Base {

/// A flame, a gas jet or a water jet that a console aims and opens.
class EffectFixture final : public Fixture {
  public:
    using Effects = RealTime::ParticleSource::Kinds;

    static constexpr uint32_t ClassCode = 0x90000;
    static constexpr uint32_t PanRangeProperty = 0x90004, TiltRangeProperty = 0x90005;
    static constexpr auto TreeName = u"WaterJetFixture"; // the tree knows no other kind

    explicit EffectFixture(Project* project, Effects type = Effects::Water);

    DocumentProperty<float> VerticalHeight{this, 0x90001, 5.0f};      ///< metres that it reaches straight up
    DocumentProperty<float> Diameter{this, 0x90002, 0.02f};           ///< of the nozzle
    DocumentProperty<float> FloorOffset{this, 0x90003, 0.0f};         ///< from the nozzle down to where water ends
    DocumentProperty<float> PanRange{this, PanRangeProperty, 360.0f}; ///< degrees
    DocumentProperty<float> TiltRange{this, TiltRangeProperty, 110.0f};
    Effects EffectType;

    /// Raised when the jet is aimed or opened.
    static constexpr uint32_t JetChanged = 0x9F001;

    /// Null while the fixture isn't part of a project.
    const RealTime::ParticleSource* GetSource() const { return source_.get(); }

    void ResetMechanics() override;
    std::optional<float> GetControlValue(Control control, uint32_t index) const override;
    bool SetControl(Control control, uint32_t index, float value, bool quiet,
                    DmxUniverseFeedbackBuffer* feedback) override;
    void MechanicalChanged(RealTime::Mechanical& mechanical) override;

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    bool Accept(ProjectVisitor& visitor) override;
    BoundingBox GetExtent(const ExtentView& view) const override;

    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    void WriteRecordStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    bool WriteRecordTree(ProjectSerializationContext& context, BlockTree& parent) const override;

  protected:
    void StreamFields(StreamArchive& archive) override;
    void TreeFields(TreeArchive& archive) override;
    void FinishReading() override;

  private:
    void ConfigureMechanics();
    void UpdateSource();

    RealTime::MechanicalState state_;
    std::unique_ptr<RealTime::ParticleSource> source_;
};

} // namespace Model::Base
