#pragma once

#include "Communication/Base/MotionConstruct.h"
#include "Core/Types/String.h"
#include "Model/Base/Live/MediaStreamBinding.h"

#include <optional>

namespace Model::Base {

/// Names something that a tracking system follows, as MediaStreamBinding does a stream.
using MotionConstructBinding = MediaStreamBinding;

/// Connects a motion fixture with what it follows. Places are only stored where they arrive; the fixture takes them in
/// the next frame.
class MotionConstructBroker final : public Communication::Base::MotionConstructHandler {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    struct Tracking {
        Matrix4f transformation;
        bool absolute; ///< a place in the scene, not a movement from where the follower stands
    };

    /// `changed` is called on the thread that delivers, under the construct's lock.
    explicit MotionConstructBroker(std::function<void()> changed)
        : changed_(std::move(changed)) {}
    MotionConstructBroker(const MotionConstructBroker&) = delete;
    ~MotionConstructBroker() { Unbind(); }

    /// Does nothing when the name stays the same; one without a name binds to nothing.
    void Bind(const MotionConstructBinding& binding);
    void Unbind();
    /// None while nothing is bound or it was never seen.
    std::optional<Tracking> GetTracking() const;

    void MotionConstructRemoved(Communication::Base::MotionConstruct& construct) override;
    void MotionConstructChanged(Communication::Base::MotionConstruct& construct,
                                const Matrix4f& transformation) override;

  private:
    const std::function<void()> changed_;
    MotionConstructBinding binding_;
    mutable Core::CriticalSection lock_; // a leaf
    Core::Types::Uuid bound_;            ///< nil for none
    bool isRemoved_ = false;             ///< it went while it was being bound
    std::optional<Tracking> tracking_;
};

} // namespace Model::Base
