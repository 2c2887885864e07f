#pragma once

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/ViewPlacement.h"
#include "Model/RealTime/Mechanical.h"

namespace Model::Base {

class Camera;

/// Lets a console drive a camera: by hand, or from one stored position to the next in a timed move. It may also choose
/// the scene and what the camera's view lets through.
class CameraControl final : public RealTime::MechanicalHandler, private LiveDataReceiver {
  public:
    /// For as long as the camera is patched, in a project.
    explicit CameraControl(Camera& camera);
    ~CameraControl();

    /// The universe's levels, or the patch, have changed.
    void ReadLevels();

    void MechanicalChanged(RealTime::Mechanical& mechanical) override;

  private:
    static constexpr size_t ValueCount = 9;
    enum Values : uint16_t { X, Y, Z, Pan, Tilt, Pitch, FieldOfView, Ambient, Exposure, Progress = X };

    struct Pose {
        ViewPlacement placement;
        float fieldOfView = 0;
    };

    void SetValue(Values index, float value);
    void ReadRecall(const uint8_t* levels);
    void StartRecall(const Pose& target, float seconds, float dampening, float curvature);
    void Select(uint8_t layerSet, uint8_t scene);
    void ApplyLiveData() override;
    void ApplyDirect(const std::vector<float>& values);
    void ApplyRecall(float progress);
    bool IsRecalling() const;

    Camera& camera_;
    RealTime::Mechanical mechanical_;
    std::array<float, ValueCount> sent_; ///< NaN before the first
    std::vector<float> applied_;         ///< empty before the first

    int32_t catalog_ = -1, position_ = -1; ///< as last chosen
    bool hasRecall_ = false;
    bool isRecallNew_ = false;
    Pose from_, to_;
    float curvature_ = 0;

    // Chosen where the levels arrive, switched to in the next frame: a switch needs the whole document.
    uint8_t layerSet_ = 0, scene_ = 0;
    bool isLayerSetNew_ = false, isSceneNew_ = false;
};

} // namespace Model::Base
