/*
 * Wraps an epoll instance and an eventfd, through which other threads interrupt the wait. Watch
 * registers a descriptor for reading and writing; Wait turns writing off when it reports it, and
 * RequestWritable turns it on again. The lock guards the table from descriptor to current id,
 * while the notices belong to the one thread that calls Wait.
 */
#include "Platform/Poller.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>

namespace Platform {

Poller::Poller()
    : epoll_(epoll_create1(EPOLL_CLOEXEC))
    , wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    epoll_event event = {.events = EPOLLIN, .data = {.u64 = 0}};
    epoll_ctl(epoll_.Get(), EPOLL_CTL_ADD, wake_.Get(), &event);
}

// An identifier is a serial number above the descriptor's number.
bool Poller::Control(int operation, uint64_t id, bool writable) {
    epoll_event event = {.events = EPOLLIN | EPOLLRDHUP, .data = {.u64 = id}};
    if (writable) event.events |= EPOLLOUT;
    return epoll_ctl(epoll_.Get(), operation, int(uint32_t(id)), &event) == 0;
}

uint64_t Poller::Watch(int descriptor) {
    std::lock_guard guard(lock_);
    // The first serial is 1: descriptor 7 watched first gets 0x100000007, distinct from the 0 that
    // marks the wake-up.
    uint64_t id = uint64_t(++lastSerial_) << 32 | uint32_t(descriptor);
    if (!Control(EPOLL_CTL_ADD, id, true)) return 0;
    return ids_[descriptor] = id;
}

void Poller::Unwatch(int descriptor) {
    std::lock_guard guard(lock_);
    if (ids_.erase(descriptor)) epoll_ctl(epoll_.Get(), EPOLL_CTL_DEL, descriptor, nullptr);
}

void Poller::RequestWritable(int descriptor) {
    std::lock_guard guard(lock_);
    if (auto found = ids_.find(descriptor); found != ids_.end()) Control(EPOLL_CTL_MOD, found->second, true);
}

void Poller::Wake() {
    eventfd_write(wake_.Get(), 1);
}

std::span<const Poller::Notice> Poller::Wait(bool sleep) {
    epoll_event events[32];
    // An interrupted wait returns -1, which skips the loop and gives an empty result.
    int count = epoll_wait(epoll_.Get(), events, std::size(events), sleep ? -1 : 0);
    notices_.clear();
    for (int i = 0; i < count; ++i) {
        uint64_t id = events[i].data.u64;
        if (id == 0) {
            eventfd_t ignored;
            // Sets the counter back to 0; otherwise epoll would report it again at once.
            eventfd_read(wake_.Get(), &ignored);
            continue;
        }
        Notice notice = {.id = id,
                         .readable = (events[i].events & EPOLLIN) != 0,
                         .writable = (events[i].events & EPOLLOUT) != 0,
                         .ended = (events[i].events & (EPOLLRDHUP | EPOLLHUP | EPOLLERR)) != 0};
        if (notice.writable) {
            // Before the notice is acted upon: a request that comes meanwhile must not be lost.
            std::lock_guard guard(lock_);
            auto found = ids_.find(int(uint32_t(id)));
            // The descriptor's number may by now belong to a newer watch, whose request must stay.
            if (found != ids_.end() && found->second == id) Control(EPOLL_CTL_MOD, id, false);
        }
        notices_.push_back(notice);
    }
    return notices_;
}

} // namespace Platform
