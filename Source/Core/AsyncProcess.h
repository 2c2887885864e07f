#pragma once

#include "Core/IO/Buffer.h"
#include "Core/WindowThread.h"
#include "Platform/ChildProcess.h"

#include <condition_variable>

namespace Core {

/// A console program that runs beside this one and talks through its standard input and output.
class AsyncProcess final : WindowThread {
  public:
    using String = Types::String;

    /// The program is a path, not a name to search for; the arguments are separated by spaces, double quotes keep one
    /// together. A null working directory means that of this process. Null on failure.
    static std::unique_ptr<AsyncProcess> Start(const String& workingDirectory, const String& program,
                                               const String& arguments);
    /// Closes the program's input after what was written, and ends the program if it doesn't end by itself soon.
    ~AsyncProcess() override;

    /// Never waits.
    void Write(const void* bytes, uint32_t length);
    /// Waits until that many bytes have come. False, with nothing taken, when the output ended before.
    bool Read(void* destination, uint32_t length);

  private:
    AsyncProcess();
    bool StartChild(const std::string& folder, std::vector<std::string> command);
    void HandleMessage(const Platform::Poller::Notice& notice) override;
    void SendInput();
    void ReceiveOutput();
    void Close(Platform::Descriptor& descriptor);

    // All of it, the descriptors included, under the lock.
    std::mutex lock_;
    std::condition_variable changed_;
    Platform::ChildProcess child_;
    uint64_t inputNotices_ = 0;
    uint64_t outputNotices_ = 0;
    uint64_t exitNotices_ = 0;
    IO::Buffer input_;
    IO::Buffer output_;
    bool running_ = false;
    bool closing_ = false;
};

} // namespace Core
