#pragma once

#include "Model/Base/Project/FilterSet.h"
#include "Model/Plots/Plot.h"

namespace Model::Plots {

/// What the legends of a plot share: texts, and the layer set whose content they explain.
class PlotKey : public PlotItem {
  public:
    using PlotItem::PlotItem;

    DocumentProperty<String> Title{this, GetClassCode() + 1};
    DocumentProperty<float> TitleSize{this, GetClassCode() + 2, 14.0f};
    Base::DocumentNodeReferenceProperty<Base::FilterSet> LayerSet{this, GetClassCode() + 3};
    DocumentProperty<String> Text{this, GetClassCode() + 5};
    DocumentProperty<float> TextSize{this, GetClassCode() + 6, 10.0f};
    DocumentProperty<float> Spacing{this, GetClassCode() + 7, 5.0f};

  protected:
    void CopyContent(const PlotKey& source);

    // In the order in which the legends store them, with fields of their own in between.
    void LayerSetField(Base::StreamArchive& archive);
    void LayerSetField(Base::TreeArchive& archive);
    void TitleFields(Base::StreamArchive& archive);
    void TitleFields(Base::TreeArchive& archive);
    void TextFields(Base::StreamArchive& archive);
    void TextFields(Base::TreeArchive& archive);
};

} // namespace Model::Plots
