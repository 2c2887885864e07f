/*
 * Runs a child program and exchanges bytes with it through two buffers. Write only queues and asks
 * the poller for a notice; HandleMessage then moves data between pipes and buffers, and wakes
 * those who wait on changed_, such as Read. Ending has a fixed order: the queued input is sent and
 * closed, the exit is awaited, then the thread is joined.
 */
#include "Core/AsyncProcess.h"

#include <csignal>

namespace Core {

// The longest command line that is accepted, program included.
static constexpr uint32_t MaximumCommandLength = 259;
// How long a program may take to end by itself after its input has ended.
static constexpr auto ExitPatience = std::chrono::seconds(2);

AsyncProcess::AsyncProcess()
    : WindowThread(u"Child Process"_s, 0) {}

std::unique_ptr<AsyncProcess> AsyncProcess::Start(const String& workingDirectory, const String& program,
                                                  const String& arguments) {
    // Added in 64 bits so that the sum can't wrap; the 1 is the space between. A program of 200
    // characters leaves 58 for the arguments.
    if (uint64_t(program.GetLength()) + 1 + arguments.GetLength() > MaximumCommandLength) return nullptr;
    std::vector<std::string> command = {program.ToNative()};
    auto list = arguments.Split(u' ', true);
    for (const String* argument : *list) {
        if (!argument->IsNull()) command.push_back(argument->ToNative());
    }
    std::signal(SIGPIPE, SIG_IGN); // a program that no longer reads is an ordinary failure

    std::unique_ptr<AsyncProcess> process(new AsyncProcess);
    bool started = false;
    process->Thread::Start();
    // The lambda captures locals by reference and started is read right after, so this relies on
    // Send returning only when the call has run.
    process->Send([&] { started = process->StartChild(workingDirectory.ToNative(), std::move(command)); });
    if (!started) return nullptr;
    return process;
}

AsyncProcess::~AsyncProcess() {
    {
        std::unique_lock lock(lock_);
        closing_ = true;
        // Asks for a notice even with nothing queued, because it is SendInput that sees closing_
        // and closes the input.
        GetPoller().RequestWritable(child_.input.Get());
        auto exited = [this] { return !running_; };
        if (!changed_.wait_for(lock, ExitPatience, exited)) child_.Kill();
        // Waits without limit after a kill too, since the thread must still handle the exit notice
        // and reap the child before Join.
        changed_.wait(lock, exited);
    }
    Join();
}

void AsyncProcess::Write(const void* bytes, uint32_t length) {
    std::lock_guard guard(lock_);
    if (!child_.input) return;
    input_.Append(bytes, length);
    GetPoller().RequestWritable(child_.input.Get());
}

bool AsyncProcess::Read(void* destination, uint32_t length) {
    std::unique_lock lock(lock_);
    // A closed output also ends the wait, or a reader that wants 8 bytes when only 3 came would
    // hang.
    changed_.wait(lock, [&] { return output_.GetLength() >= length || !child_.output; });
    return length == 0 || output_.Read(destination, length);
}

bool AsyncProcess::StartChild(const std::string& folder, std::vector<std::string> command) {
    std::lock_guard guard(lock_);
    if (!child_.Start(folder, std::move(command))) return false;
    running_ = true;
    inputNotices_ = GetPoller().Watch(child_.input.Get());
    outputNotices_ = GetPoller().Watch(child_.output.Get());
    exitNotices_ = GetPoller().Watch(child_.process.Get());
    return true;
}

void AsyncProcess::HandleMessage(const Platform::Poller::Notice& notice) {
    std::lock_guard guard(lock_);
    if (notice.id == inputNotices_) {
        notice.ended ? Close(child_.input) : SendInput();
    } else if (notice.id == outputNotices_) {
        ReceiveOutput();
    } else if (notice.id == exitNotices_) {
        child_.Reap();
        Close(child_.process);
        running_ = false;
    }
    changed_.notify_all();
}

void AsyncProcess::SendInput() {
    if (input_.GetLength() > 0) {
        ssize_t count = write(child_.input.Get(), input_.GetData(), input_.GetLength());
        if (count < 0 && errno != EAGAIN) return Close(child_.input);
        // A pipe may take only a part: of 10000 bytes with 4096 taken, 5904 stay queued for the
        // next notice.
        if (count > 0) input_.Discard(uint32_t(count));
    }
    if (input_.GetLength() > 0) {
        GetPoller().RequestWritable(child_.input.Get());
    } else if (closing_) {
        Close(child_.input);
    }
}

void AsyncProcess::ReceiveOutput() {
    uint8_t bytes[4096];
    ssize_t count = read(child_.output.Get(), bytes, sizeof bytes);
    // Closes at the end of the output (0), on an error other than EAGAIN, and when the buffer
    // refuses the bytes.
    if (count > 0 ? !output_.Append(bytes, uint32_t(count)) : count == 0 || errno != EAGAIN) Close(child_.output);
}

void AsyncProcess::Close(Platform::Descriptor& descriptor) {
    // Comes before closing, as the system may reuse a closed descriptor's number for the next one
    // opened.
    GetPoller().Unwatch(descriptor.Get());
    descriptor.Close();
}

} // namespace Core
