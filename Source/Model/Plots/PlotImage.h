/*
 * Declares the picture item, which refers to a stored image and can be written to both encodings.
 */
#pragma once

#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Plots/Plot.h"

namespace Model::Plots {

/// A picture.
class PlotImage final : public PlotItemOf<PlotImage> {
  public:
    static constexpr uint32_t ClassCode = 0x190000;
    static constexpr Kinds Kind = Kinds::Image;
    static constexpr auto TreeName = u"PlotImage";

    explicit PlotImage(Base::Project* project)
        : PlotItemOf(project, ClassCode) {}

    DocumentProperty<Core::Types::Ref<Base::ImageStoredImage>> Image{this, 0x190001};
    DocumentProperty<bool> LockAspectRatio{this, 0x190002, true};
    // The default of 4 is for new images. Those read without a margin get half their border's
    // width instead.
    DocumentProperty<float> Margin{this, 0x190003, 4.0f}; ///< within the border

    void CopyContent(const PlotImage& source);
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);
};

} // namespace Model::Plots
