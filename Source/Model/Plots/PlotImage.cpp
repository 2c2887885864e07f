/*
 * Copies and stores a picture item, whose image is transferred to the store of the target's
 * project when it is cloned.
 */
#include "Model/Plots/PlotImage.h"

#include "Model/Base/Project/Project.h"

namespace Model::Plots {

using namespace Core;

void PlotImage::CopyContent(const PlotImage& source) {
    Image.Load(Base::ImageStoredImage::TransferTo(source.Image, GetProject()->GetImageStore()));
    CopyValues(*this, source, &PlotImage::LockAspectRatio, &PlotImage::Margin);
}

void PlotImage::StreamFields(Base::StreamArchive& archive) {
    PlotItem::StreamFields(archive);
    archive(Image);
    archive(LockAspectRatio);
    archive.Since(2021000003, Margin, Border * 0.5f);
}

void PlotImage::TreeFields(Base::TreeArchive& archive) {
    PlotItem::TreeFields(archive);
    archive(u"Image"_s, Image);
    archive.Bool32(u"LockAspectRatio"_s, LockAspectRatio);
    // The tree has no key for the margin, so it follows from `Border`, which the common fields
    // must have loaded before.
    if (archive.IsReading()) Margin.Load(Border * 0.5f);
}

} // namespace Model::Plots
