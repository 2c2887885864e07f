/*
 * Defines the page that owns the plot items, and the `Create` that its item classes share.
 * `Create` stands here because it needs the complete `Plot`, so code that instantiates it must
 * include this header.
 */
#pragma once

#include "Core/Printing/PageSettings.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

/// A page to be printed, with the items placed on it.
class Plot final : public Base::Stored<Plot, Base::ProjectItem> {
  public:
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;

    static constexpr uint32_t ClassCode = 0x160000;
    static constexpr auto TreeName = u"Plot";

    explicit Plot(Base::Project* project)
        : Stored(project, ClassCode) {}

    Base::DocumentProperty<String> Name{this, 0x160001};
    Core::Printing::PageSettings pageSettings;
    // In metres, as wide and high as A4 in landscape.
    Base::DocumentProperty<Vector2f> PaperSize{this, 0x160002, {0.297f, 0.21f}};
    Base::DocumentProperty<Vector2f> TopLeftMarginSize{this, 0x160003};
    Base::DocumentProperty<Vector2f> BottomRightMarginSize{this, 0x160004};
    Base::DocumentNodeList<PlotItem> Items{this, 0x160005};

    /// Of the topmost item; 0 without any.
    uint32_t GetTopZOrder() const;

    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

  private:
    void ReadItem(Base::StreamArchive& archive);
    void ReadItem(Base::TreeArchive& archive, const Core::IO::BlockTree& node);
};

// The item takes the plot's project and a place above the topmost item, but the caller must still
// add it to `Items`. Two created before either is added get the same `ZOrder`.
template<class T, class B>
std::unique_ptr<T> PlotItemOf<T, B>::Create(Plot* plot, PlotItem::Vector2f position, PlotItem::Vector2f size) {
    if (!plot) return nullptr;
    auto item = std::make_unique<T>(plot->GetProject());
    item->Position.Load(position);
    item->Size.Load(size);
    item->ZOrder.Load(plot->GetTopZOrder() + 1);
    return item;
}

} // namespace Model::Plots
