/*
 * A plot item that is only an outline, so clicks inside its opening pass through it. It adds no
 * fields to the common ones and exists in the stream alone.
 */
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

    /// Only by its lines.
    bool HitTest(Vector2f first, Vector2f second, bool contained) const override {
        if (!PlotItem::HitTest(first, second, contained)) return false;
        float half = Border * Point / 2;
        Vector2f start = Position.Get() + Vector2f(half, half);
        Vector2f end = Position.Get() + Size - Vector2f(half, half);
        // The opening is the rectangle less half the border on each side. A selection rectangle
        // wholly inside it touches no line and misses, unless `contained` is asked for, where the
        // base test suffices.
        bool isInOpening = first.x >= start.x && first.y >= start.y && second.x <= end.x && second.y <= end.y;
        return contained || !isInOpening;
    }
    bool CanWriteStream(const Base::ProjectSerializationContext& context) const override {
        return context.targetVersion >= 2021000004;
    }
    void CopyContent(const PlotFrame&) {}
    void StreamFields(Base::StreamArchive& archive) { PlotItem::StreamFields(archive); }
};

} // namespace Model::Plots
