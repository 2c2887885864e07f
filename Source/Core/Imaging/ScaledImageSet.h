#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Imaging/Resize.h"

namespace Core::Imaging {

/// One picture in the sizes that different screens need. Sizes once made stay.
class ScaledImageSet final : public ReferenceCounted {
  public:
    static Types::Ref<ScaledImageSet> Create(Types::Ref<Image> source) { return new ScaledImageSet(std::move(source)); }

    /// Null when there is no memory for it.
    Types::Ref<Image> Select(PixelSize size);

  private:
    explicit ScaledImageSet(Types::Ref<Image> source)
        : source_(std::move(source)) {}

    Types::Ref<Image> source_;
    Types::Collections::ValBuffer<Types::Ref<Image>> scaled_;
};

} // namespace Core::Imaging
