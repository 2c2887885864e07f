#pragma once

#include "Model/Plots/Plot.h"

namespace Model::Plots {

/// A rectangle of lines.
class PlotFrame final : public PlotItemOf<PlotFrame> {
  public:
    static constexpr uint32_t ClassCode = 0x500000;
    static constexpr Kinds Kind = Kinds::Frame;

    explicit PlotFrame(Base::Project* project)
        : PlotItemOf(project, ClassCode) {}

    bool CanWriteStream(const Base::ProjectSerializationContext& context) const override {
        return context.targetVersion >= 2021000004;
    }
    void CopyContent(const PlotFrame&) {}
    void StreamFields(Base::StreamArchive& archive) { PlotItem::StreamFields(archive); }
};

} // namespace Model::Plots
