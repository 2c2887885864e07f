#pragma once

#include "Core/Types/String.h"

namespace Core::Windows {
class WindowHandle;
}

namespace Communication::Base {

/// Somebody who brings live data into the program, such as a network protocol.
class Provider {
  public:
    virtual ~Provider() = default;
    virtual Core::Types::String GetName() const = 0;
    /// Lets the user set it up, in windows that belong to the owner.
    virtual void Configure(const Core::Windows::WindowHandle& owner) {}
};

} // namespace Communication::Base
