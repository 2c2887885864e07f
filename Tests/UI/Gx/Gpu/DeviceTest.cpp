/*
 * Checks how a Device deals with objects dropped on another thread, requests it must refuse, and
 * reported errors. The tests make their own devices without GpuTest, whose log would turn an
 * expected error into a failure.
 */
#include "UI/Gx/Gpu/Buffer.h"
#include "UI/Gx/Gpu/OpenGl.h"
#include "UI/Gx/Gpu/Texture.h"

#include "Core/Log.h"

#include <gtest/gtest.h>

#include <thread>

namespace UI::Gx::Gpu {
namespace {

using Core::Types::Ref;

TEST(DeviceTest, ObjectsAreDroppedWithoutWaitingForTheDevice) {
    Ref<Device> device = Device::Create();
    ASSERT_TRUE(device);
    Ref<Texture> texture = Texture::Create(*device, {.width = 4, .height = 4});
    ASSERT_TRUE(texture);
    GLuint name = texture->GetName();

    Device::Scope frame(*device);
    // The last reference goes on a thread that does not hold the device. If the release waited for
    // the device, which this thread holds, join would never return.
    std::thread([&] { texture = nullptr; }).join();
    EXPECT_TRUE(glIsTexture(name));
    // The name is deleted only in the course of leaving and entering again, which ends with the
    // device held as before.
    device->Leave();
    device->Enter();
    EXPECT_FALSE(glIsTexture(name));
}

TEST(DeviceTest, RefusedObjectsAreNull) {
    Ref<Device> device = Device::Create();
    ASSERT_TRUE(device);
    Device::Scope scope(*device);
    // The third row asks for 9 levels, but 4 by 4 has three: 4, 2 and 1.
    const TextureDescription textures[] = {
        {.width = 0, .height = 4},
        {.width = 1 << 20, .height = 4},
        {.width = 4, .height = 4, .mipCount = 9},
        {.kind = TextureKind(3), .width = 4, .height = 4},
    };
    for (const TextureDescription& description : textures) EXPECT_FALSE(Texture::Create(*device, description));
    EXPECT_FALSE(Buffer::Create(*device, 0));
    Ref<Buffer> buffer = Buffer::Create(*device, 8);
    // Five bytes from offset 4 would end at 9, past the 8 of the buffer.
    EXPECT_FALSE(buffer->Write("12345", 5, 4));
    EXPECT_TRUE(device->Check()); // the device is none the worse for it
}

TEST(DeviceTest, RemembersAndLogsTheFirstError) {
    struct : Core::LogSink {
        std::vector<std::string> messages;
        void Log(Core::LogLevel, const Core::Types::String&, const Core::Types::String& message) override {
            messages.push_back(message.ToNative());
        }
    } log;
    Core::Logger::SetSink(&log);
    Core::Logger::SetEnabled(true);
    Ref<Device> device = Device::Create();
    device->HandleError(0x1234);
    EXPECT_TRUE(device->IsHealthy());
    device->HandleError(GL_OUT_OF_MEMORY);
    EXPECT_FALSE(device->IsHealthy());
    // The later, graver error changes the health but neither replaces the first nor adds a
    // message.
    EXPECT_EQ(device->GetLastError().ToNative(), "0x1234");
    EXPECT_EQ(log.messages, std::vector<std::string>{"Error 0x1234 caught."});
    // The sink is a local variable, so the logger must let go of it before the test returns.
    Core::Logger::SetEnabled(false);
    Core::Logger::SetSink(nullptr);
}

} // namespace
} // namespace UI::Gx::Gpu
