/*
 * Makes an OpenGL context that needs no window, on the best card it can find, and lets threads
 * take turns with it. Device::Create tries displays in order of preference and falls back to a
 * software renderer when no card gives a context. Between Enter and Leave a thread holds lock_ and
 * has the context current; the outermost Enter also deletes the objects that any thread has queued
 * with Release. Errors come together in HandleError, which keeps the first one and marks the
 * device unhealthy for good when memory or the context is lost.
 */
#include "UI/Gx/Gpu/Device.h"

#include "Core/Log.h"
#include "UI/Gx/Gpu/Card.h"
#include "UI/Gx/Gpu/OpenGl.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <cassert>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace UI::Gx::Gpu {

using namespace Core;
using Types::Ref;
using Types::String;

namespace {

// Gives EGL_NO_CONTEXT on any failure, so that the caller can try the next display. The API has to
// be bound before the context is created, since it decides which kind eglCreateContext makes.
EGLContext CreateContext(EGLDisplay display) {
    if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API)) return EGL_NO_CONTEXT;
#ifdef NDEBUG
    constexpr EGLint Debug = EGL_FALSE;
#else
    constexpr EGLint Debug = EGL_TRUE;
#endif
    // When the card fails, some drivers end the whole program unless it wants to be told.
    const EGLint attributes[] = {EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY,
                                 EGL_LOSE_CONTEXT_ON_RESET,
                                 EGL_CONTEXT_MAJOR_VERSION,
                                 4,
                                 EGL_CONTEXT_MINOR_VERSION,
                                 5,
                                 EGL_CONTEXT_OPENGL_PROFILE_MASK,
                                 EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                                 EGL_CONTEXT_OPENGL_DEBUG,
                                 Debug,
                                 EGL_NONE};
    EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
    if (context != EGL_NO_CONTEXT) return context;
    // Skips the first name and value, the reset strategy. That pair must therefore stay at the
    // front of the array.
    return eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes + 2); // drivers may refuse to tell
}

// What can be learnt of a device before there is a context on it. Device::IsSoftware is decided
// later, from the renderer's name.
struct Found {
    EGLDeviceEXT device;
    bool isSoftware; ///< the processor in a card's place
    Card card;
};

// Lists at most 16 devices. Where EGL lacks the two extension functions the list is empty, and
// Create is left with the displays that need no device.
std::vector<Found> FindDevices() {
    auto queryDevices = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(eglGetProcAddress("eglQueryDevicesEXT"));
    auto queryString = reinterpret_cast<PFNEGLQUERYDEVICESTRINGEXTPROC>(eglGetProcAddress("eglQueryDeviceStringEXT"));
    EGLDeviceEXT devices[16];
    EGLint count = 0;
    if (!queryDevices || !queryString || !queryDevices(EGLint(std::size(devices)), devices, &count)) return {};
    std::vector<Found> found;
    for (EGLint i = 0; i < count; ++i) {
        const char* extensions = queryString(devices[i], EGL_EXTENSIONS);
        auto has = [&](const char* extension) { return extensions && std::strstr(extensions, extension); };
        // The file may be asked for only where the extension exists; otherwise it stays null.
        const char* file = has("EGL_EXT_device_drm") ? queryString(devices[i], EGL_DRM_DEVICE_FILE_EXT) : nullptr;
        found.push_back({devices[i], has("EGL_MESA_device_software"), Card::Find(file, has("EGL_NV_device_cuda"))});
    }
    return found;
}

// Passes on errors and undefined behaviour and drops the rest, such as hints about speed. It just
// logs: the device's health changes through HandleError.
void LogMessage(GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message, const void*) {
    if (type == GL_DEBUG_TYPE_ERROR || type == GL_DEBUG_TYPE_UNDEFINED_BEHAVIOR) {
        Log(LogLevel::Error, u"UI::Gx::Gpu::Device"_s, String::FromUtf8(message));
    }
}

/// What holds for everything that is ever drawn.
void SetUp() {
    // Clip space and texture rows as the matrices expect them: depth from 0 to 1, the top row first.
    glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    // Takes effect on targets with an sRGB format; others store the shader's values as they are.
    glEnable(GL_FRAMEBUFFER_SRGB);
    // Filters across the edges of a cube's faces, which would otherwise show as seams.
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    // Rows follow each other without padding. With the default of 4, a row of three one-byte
    // pixels would take 4 bytes.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // Only a debug context has something to say.
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
    glDebugMessageCallback(LogMessage, nullptr);
}

constexpr std::pair<uint32_t, const char16_t*> ErrorNames[] = {
    {GL_INVALID_ENUM, u"GL_INVALID_ENUM"},
    {GL_INVALID_VALUE, u"GL_INVALID_VALUE"},
    {GL_INVALID_OPERATION, u"GL_INVALID_OPERATION"},
    {GL_INVALID_FRAMEBUFFER_OPERATION, u"GL_INVALID_FRAMEBUFFER_OPERATION"},
    {GL_OUT_OF_MEMORY, u"GL_OUT_OF_MEMORY"},
    {GL_CONTEXT_LOST, u"GL_CONTEXT_LOST"},
};

// A code that isn't in the table is given as a hexadecimal number.
String GetErrorName(uint32_t code) {
    for (const auto& [known, name] : ErrorNames) {
        if (known == code) return String::FromLiteral(name);
    }
    return String(u"{0}"_s).ArgHex(code);
}

} // namespace

// The order is: a card that the environment asks for, Mesa's surfaceless display, any other card,
// the default display, and last the processor. The first device that isn't software ends the
// search. Null when no step gives a context.
Ref<Device> Device::Create() {
    Ref<Device> software;
    auto create = [&](EGLDisplay display) -> Ref<Device> {
        EGLContext context = display == EGL_NO_DISPLAY ? EGL_NO_CONTEXT : CreateContext(display);
        if (context == EGL_NO_CONTEXT) return nullptr;
        Ref<Device> device = new Device(display, context);
        if (!device->IsSoftware()) return device;
        // The first software device is set aside and null returned, so that the search for a card
        // goes on. Further ones are dropped.
        if (!software) software = device;
        return nullptr;
    };
    const std::vector<Found> devices = FindDevices();
    auto createFirst = [&](auto isMeant) -> Ref<Device> {
        for (const Found& found : devices) {
            if (!isMeant(found)) continue;
            // A device that gives no context, or turns out to be software, doesn't end the loop;
            // the next match gets its turn.
            if (auto device = create(eglGetPlatformDisplay(EGL_PLATFORM_DEVICE_EXT, found.device, nullptr)))
                return device;
        }
        return nullptr;
    };
    const char *driPrime = std::getenv("DRI_PRIME"), *nvidiaOffload = std::getenv("__NV_PRIME_RENDER_OFFLOAD");
    auto isWanted = [&](const Found& found) {
        return !found.isSoftware && found.card.IsWanted(driPrime, nvidiaOffload);
    };
    if (Ref<Device> device = createFirst(isWanted)) return device;
    if (Ref<Device> device = create(eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr)))
        return device;
    // That is Mesa's, which knows nothing of a card with a driver of its own.
    if (Ref<Device> device = createFirst([](const Found& found) { return !found.isSoftware; })) return device;
    // The default display is tried only while there is no software device to fall back on. If it
    // is software itself, create keeps it and the result here is null.
    if (!software) {
        if (Ref<Device> device = create(eglGetDisplay(EGL_DEFAULT_DISPLAY))) return device;
    }
    // Mesa doesn't offer the processor by itself beside a card that works, even if that one can do too little.
    if (!software) createFirst([](const Found& found) { return found.isSoftware; });
    return software;
}

Device::Device(void* display, void* context)
    : display_(display)
    , context_(context) {
    // The calls below need a current context, so the constructor enters the device like any other
    // user.
    Scope scope(*this);
    SetUp();
    glCreateFramebuffers(GLsizei(copyFramebuffers_.size()), copyFramebuffers_.data());
    description_ = String::FromUtf8(reinterpret_cast<const char*>(glGetString(GL_RENDERER)));
    for (const auto* name : {u"llvmpipe", u"softpipe", u"SWR"}) {
        // Goes by the renderer's name because not every display came from FindDevices. A name such
        // as "llvmpipe (LLVM)" contains "llvmpipe" and counts as software.
        isSoftware_ |= description_.View().find(name) != std::u16string_view::npos;
    }
    version_ = String::FromUtf8(reinterpret_cast<const char*>(glGetString(GL_VERSION)));
}

// The context shares its objects with no other, so the copy framebuffers and whatever is still
// queued in released_ go with it.
Device::~Device() {
    // The display is shared by the whole process and stays open.
    eglDestroyContext(display_, context_);
}

// May be nested on one thread. The first Enter takes depth_ from 0 to 1 and makes the context
// current; a second one takes it to 2 and returns early. Each needs its own Leave.
void Device::Enter() {
    lock_.lock();
    // depth_ is read and changed only while lock_ is held.
    if (depth_++) return;
    // The render lock comes before the documents' locks. If one thread took them the other way
    // round, two threads could wait for each other for ever.
    assert(HeldDocumentLocks == 0);
    eglBindAPI(EGL_OPENGL_API); // a setting of each thread
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, context_);
    // Deleting needs the current context, so it waits until here.
    DeleteReleased();
}

void Device::Leave() {
    // The context must be given up before the lock. It can be current on one thread at a time, and
    // the next thread's eglMakeCurrent would fail while this one still had it.
    if (--depth_ == 0) eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    lock_.unlock();
}

// Uses a lock of its own, because lock_ may be held for as long as a thread draws. This one is
// held just for a push or a swap.
void Device::Release(ObjectKind kind, uint32_t name) {
    std::lock_guard guard(releasedLock_);
    released_.push_back({kind, name});
}

void Device::DeleteReleased() {
    std::vector<Released> released;
    {
        std::lock_guard guard(releasedLock_);
        // Takes the whole queue at once, so that no thread in Release waits while the driver
        // deletes.
        released.swap(released_);
    }
    for (auto [kind, name] : released) {
        // A new ObjectKind needs its case here, or its names leave the queue without being
        // deleted.
        switch (kind) {
        case ObjectKind::Buffer:
            glDeleteBuffers(1, &name);
            break;
        case ObjectKind::Texture:
            glDeleteTextures(1, &name);
            break;
        case ObjectKind::Program:
            glDeleteProgram(name);
            break;
        case ObjectKind::Query:
            glDeleteQueries(1, &name);
            break;
        }
    }
}

void Device::HandleError(uint32_t code, bool whileRendering) {
    // Only these two errors make the device unhealthy, and nothing sets healthy_ back. The first
    // of them settles failedWhileRendering_, which is written before healthy_ so that a thread
    // that sees the failure also finds its circumstances.
    if (healthy_ && (code == GL_OUT_OF_MEMORY || code == GL_CONTEXT_LOST)) {
        failedWhileRendering_ = whileRendering;
        healthy_ = false;
    }
    // Only the first error of any kind is named and logged. After a GL_INVALID_ENUM, a later
    // GL_OUT_OF_MEMORY still clears healthy_ above, but GetLastError keeps GL_INVALID_ENUM.
    if (!lastError_.IsNull()) return;
    lastError_ = GetErrorName(code);
    Log(LogLevel::Error, u"UI::Gx::Gpu::Device::HandleError"_s, String(u"Error {0} caught."_s).Arg(lastError_));
}

// False means that something was reported, not that the device is lost: after a GL_INVALID_VALUE
// it returns false while IsHealthy stays true.
bool Device::Check() {
    bool clean = true;
    // Some drivers notice only when they are asked.
    if (glGetGraphicsResetStatus() != GL_NO_ERROR) {
        HandleError(GL_CONTEXT_LOST, true);
        clean = false;
    }
    // A lost context reports its loss for ever.
    for (int i = 0; i < 16; ++i) {
        // Each call returns one recorded error and clears it, so several may have to be fetched
        // before GL_NO_ERROR comes.
        GLenum code = glGetError();
        if (code == GL_NO_ERROR) break;
        HandleError(code, true);
        clean = false;
    }
    return clean;
}

} // namespace UI::Gx::Gpu
