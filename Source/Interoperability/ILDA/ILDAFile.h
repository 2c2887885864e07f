#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Types/String.h"

namespace Interoperability::ILDA {

/// The frames of a laser show in the ILDA Image Data Transfer Format, those of the first projector. Points lie between
/// 0 and 1 and have no depth; blanked ones are black.
class ILDAFile final : public Core::ReferenceCounted {
  public:
    using Point = Communication::Base::LaserImage::RawVertex;
    using Frame = std::vector<Point>;

    /// Null for a file that can't be read or isn't of this format. One that was cut short gives what it has.
    static Core::Types::Ref<ILDAFile> Load(const Core::Types::String& path);

    const std::vector<Frame>& GetFrames() const { return frames_; }

  private:
    std::vector<Frame> frames_;
};

} // namespace Interoperability::ILDA
