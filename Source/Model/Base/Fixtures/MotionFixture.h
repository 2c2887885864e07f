#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Live/MotionConstructBroker.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

/// A fixture without light: it moves the objects that name it as their motion fixture. A console or a tracking system
/// tells it where to.
class MotionFixture final : public Fixture, private LiveDataReceiver {
  public:
    static constexpr uint32_t ClassCode = 0x3C0000;
    static constexpr uint32_t XRangeProperty = 0x3C0002, YRangeProperty = 0x3C0003, ZRangeProperty = 0x3C0004,
                              AlphaRangeProperty = 0x3C0008, AlphaOriginProperty = 0x3C0009;
    static constexpr auto TreeName = u"MotionFixture";
    /// Raised when followers have to move.
    static constexpr uint32_t TrackingChanged = 0x3CF001;

    enum class Types : uint32_t {
        Linear, ///< along its own axes
        Rotary, ///< about its own y axis
        Tracked ///< with what MotionConstruct names
    };

    explicit MotionFixture(Project* project, Types type = Types::Linear);
    ~MotionFixture() override;

    DocumentProperty<MotionConstructBinding> MotionConstruct{this, 0x3C0001};
    DocumentProperty<float> XRange{this, XRangeProperty, 1.0f}; ///< metres of the whole way
    DocumentProperty<float> YRange{this, YRangeProperty, 1.0f};
    DocumentProperty<float> ZRange{this, ZRangeProperty, 1.0f};
    DocumentProperty<float> XOrigin{this, 0x3C0005, 0.0f}; ///< where the tracked thing is at rest
    DocumentProperty<float> YOrigin{this, 0x3C0006, 0.0f};
    DocumentProperty<float> ZOrigin{this, 0x3C0007, 0.0f};
    DocumentProperty<float> AlphaRange{this, AlphaRangeProperty, 360.0f}; ///< degrees
    DocumentProperty<float> AlphaOrigin{this, AlphaOriginProperty, 0.0f};
    Types Type;

    const Matrix4f* GetTrackingMatrix() const override { return &tracking_; }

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
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;

  protected:
    void StreamFields(StreamArchive& archive) override;
    void TreeFields(TreeArchive& archive) override;
    void FinishReading() override { ResetMechanics(); }
    void PlaceAtRest(RealTime::Mechanical& mechanical) const override;

  private:
    void ApplyLiveData() override;
    void ConfigureMechanics();
    Matrix4f ComputeTracking() const;
    void UpdateTracking();

    MotionConstructBroker broker_;
    std::atomic<bool> isMoved_ = false; ///< by the construct, since the last frame
    RealTime::MechanicalState state_;
    Matrix4f tracking_;
};

} // namespace Model::Base
