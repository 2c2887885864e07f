#pragma once

#include "Core/CriticalSection.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

#include <vector>

namespace Communication::Base {

/// One figure of a laser: points that the beam passes in order. Renewed by a source while others draw it.
class LaserImage final : public Core::ReferenceCounted {
  public:
    struct RawVertex {
        float x, y;
        uint8_t red, green, blue;
    };
    struct Point {
        float x, y;
        uint8_t red, green, blue;
        // How bright the line to the next point starts and ends.
        uint8_t startScale, endScale;
        friend bool operator==(const Point&, const Point&) = default;
    };

    /// No frame is larger: its points come from files and from the network.
    static constexpr uint32_t MaximumPoints = 0x10000;

    static Core::Types::Ref<LaserImage> Create(uint32_t capacity);

    const Core::Types::Uuid& GetIdentifier() const { return identifier_; }
    /// Points beyond the capacity are left out.
    void SetPoints(std::span<const RawVertex> vertices);
    std::vector<Point> GetPoints() const;
    /// Rises with every frame.
    uint32_t GetFrameCounter() const;

    float scale = 1.0f;
    uint32_t pointRate = 30000;
    float extent = 0;

    void WriteTo(Core::IO::StreamWriter& writer) const;
    /// Null for anything that isn't a whole figure.
    static Core::Types::Ref<LaserImage> ReadFrom(Core::IO::StreamReader& reader);

  private:
    explicit LaserImage(uint32_t capacity);

    Core::Types::Uuid identifier_;
    mutable Core::CriticalSection lock_;
    uint32_t capacity_;
    std::vector<Point> points_;
    uint32_t frameCounter_ = 0;
};

} // namespace Communication::Base
