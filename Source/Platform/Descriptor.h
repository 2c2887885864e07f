/*
 * Owns a file descriptor: moving hands it over, and -1 stands for none, so that it is closed once.
 */
#pragma once

#include <unistd.h>

#include <utility>

namespace Platform {

/// An open file, pipe or socket, closed with its holder.
class Descriptor {
  public:
    Descriptor() = default;
    explicit Descriptor(int number)
        : number_(number) {}
    Descriptor(Descriptor&& other) noexcept
        : number_(std::exchange(other.number_, -1)) {}
    ~Descriptor() { Close(); }
    Descriptor& operator=(Descriptor&& other) noexcept {
        // The former descriptor isn't closed here: it passes to the other holder and closes with
        // that.
        std::swap(number_, other.number_);
        return *this;
    }

    int Get() const { return number_; }
    explicit operator bool() const { return number_ >= 0; }
    void Close() {
        if (number_ >= 0) close(std::exchange(number_, -1));
    }

  private:
    int number_ = -1;
};

} // namespace Platform
