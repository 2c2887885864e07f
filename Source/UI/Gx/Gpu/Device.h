#pragma once

#include "Core/CriticalSection.h"
#include "Core/Types/String.h"

#include <array>
#include <vector>

namespace UI::Gx::Gpu {

/// The OpenGL context that everything draws with, and the render lock: the thread that has entered the device may use
/// the context. The documents' locks come after this one, so nobody enters it from within a document.
class Device final : public Core::ReferenceCounted {
  public:
    enum class ObjectKind : uint8_t { Buffer, Texture, Program, Query };

    /// Draws into memory only and needs neither a window nor a display. Null when there is no OpenGL 4.5.
    static Core::Types::Ref<Device> Create();
    ~Device() override;

    void Enter();
    void Leave();

    class Scope {
      public:
        explicit Scope(Device& device)
            : device_(device) {
            device_.Enter();
        }
        Scope(const Scope&) = delete;
        ~Scope() { device_.Leave(); }

      private:
        Device& device_;
    };

    /// From any thread and never waiting for a frame: the next Enter deletes the object.
    void Release(ObjectKind kind, uint32_t name);

    /// Name and driver version of the graphics card, for the log.
    const Core::Types::String& GetDescription() const { return description_; }
    const Core::Types::String& GetVersion() const { return version_; }

    /// The processor does the card's work.
    bool IsSoftware() const { return isSoftware_; }

    /// False once the driver has run out of memory or lost the context: no picture can be trusted any more.
    bool IsHealthy() const { return healthy_; }
    /// Whether that was found when a picture was submitted or read.
    bool HasFailedWhileRendering() const { return failedWhileRendering_; }
    /// The first error since the start; null when there was none.
    const Core::Types::String& GetLastError() const { return lastError_; }
    /// Two framebuffers for copying from one texture to another. Whoever does so leaves them empty.
    const std::array<uint32_t, 2>& GetCopyFramebuffers() const { return copyFramebuffers_; }
    /// Logs the first error and remembers it.
    void HandleError(uint32_t code, bool whileRendering = false);
    /// Handles what the calls since the last check have reported; true when that was nothing.
    bool Check();

  private:
    Device(void* display, void* context);
    void DeleteReleased();

    struct Released {
        ObjectKind kind;
        uint32_t name;
    };

    void* display_;
    void* context_;
    Core::CriticalSection lock_;
    uint32_t depth_ = 0;
    std::mutex releasedLock_;
    std::vector<Released> released_;
    Core::Types::String description_, version_;
    bool isSoftware_ = false;
    std::array<uint32_t, 2> copyFramebuffers_;
    std::atomic<bool> healthy_ = true, failedWhileRendering_ = false;
    Core::Types::String lastError_;
};

} // namespace UI::Gx::Gpu
