/*
 * Adds a single switch and the identity of its class to what PlotKey declares.
 */
#pragma once

#include "Model/Plots/PlotKey.h"

namespace Model::Plots {

/// The legend of layers and their colours.
class PlotLayerKey final : public PlotItemOf<PlotLayerKey, PlotKey> {
  public:
    // PlotKey adds small offsets to this code to form the identifiers of its properties, so Title
    // is 0x1A0001.
    static constexpr uint32_t ClassCode = 0x1A0000;
    static constexpr Kinds Kind = Kinds::LayerKey;
    static constexpr auto TreeName = u"PlotLayerKey";

    explicit PlotLayerKey(Base::Project* project)
        : PlotItemOf(project, ClassCode) {}

    // Takes offset 4, which PlotKey leaves free between LayerSet at 3 and Text at 5.
    DocumentProperty<bool> ShowSolidColor{this, 0x1A0004, false};

    void Accept(Base::ProjectVisitor& visitor) override;

    void CopyContent(const PlotLayerKey& source);
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);
};

} // namespace Model::Plots
