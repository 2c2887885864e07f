#pragma once

#include "Core/CriticalSection.h"
#include "Core/Types/Composite.h"
#include "Core/Types/HandlerList.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

class CommunicationManager;
class MotionConstruct;

/// Is called on the thread that delivers, while the construct is locked: store and mark, do nothing else.
class MotionConstructHandler {
  public:
    virtual void MotionConstructRemoved(MotionConstruct& construct) = 0;
    virtual void MotionConstructChanged(MotionConstruct& construct,
                                        const Core::Types::Composite::Matrix4f& transformation) = 0;

  protected:
    ~MotionConstructHandler() = default;
};

/// Something that a tracking system follows.
class MotionConstruct {
  public:
    using String = Core::Types::String;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    explicit MotionConstruct(bool absolute)
        : identifier_(Core::Types::Uuid::Create())
        , absolute_(absolute) {}
    MotionConstruct(const MotionConstruct&) = delete;
    virtual ~MotionConstruct() = default;

    const Core::Types::Uuid& GetIdentifier() const { return identifier_; }
    /// The transformation is a place in the scene, not a movement from where the object stands.
    bool IsAbsolute() const { return absolute_; }
    virtual String GetDisplayName() const = 0;
    virtual String GetStableName() const = 0;

    Matrix4f GetTransformation() const;
    void SetTransformation(const Matrix4f& transformation);

  private:
    friend class CommunicationManager;
    void AddHandler(MotionConstructHandler* handler);
    void RemoveHandler(MotionConstructHandler* handler);
    void Removed();

    const Core::Types::Uuid identifier_;
    const bool absolute_;
    mutable Core::CriticalSection lock_;
    Matrix4f transformation_;
    bool wasSeen_ = false;
    Core::Types::HandlerList<MotionConstructHandler> handlers_;
};

} // namespace Communication::Base
