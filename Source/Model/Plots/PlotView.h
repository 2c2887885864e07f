#pragma once

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Plots {

/// A window through which the plot shows the scene. It always has a camera.
class PlotView final : public PlotItemOf<PlotView> {
  public:
    static constexpr uint32_t ClassCode = 0x1C0000;
    static constexpr Kinds Kind = Kinds::View;
    static constexpr auto TreeName = u"PlotView";

    explicit PlotView(Base::Project* project);

    DocumentProperty<String> Title{this, 0x1C0001};
    DocumentProperty<float> TitleSize{this, 0x1C0002, 14.0f};
    DocumentProperty<uint32_t> Type{this, 0x1C0003, 0}; ///< of the projection
    Base::DocumentNodeProperty<Base::Camera> Camera;
    Base::DocumentNodeReferenceProperty<Base::FilterSet> LayerSet{this, 0x1C0005};
    Base::DocumentNodeReferenceProperty<Plots::PlotStyle> PlotStyle{this, 0x1C0006};
    DocumentProperty<bool> Grid{this, 0x1C0007, false};
    DocumentProperty<float> GridWidth{this, 0x1C0008, 1.0f};
    DocumentProperty<float> GridHeight{this, 0x1C0009, 1.0f};
    DocumentProperty<bool> ShowScale{this, 0x1C000B, false};
    DocumentProperty<float> ScaleSize{this, 0x1C000C, 10.0f};

    void NotifyChildChanged(DocumentNode* child, uint32_t property, Base::Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Base::Change change) override;
    void Accept(Base::ProjectVisitor& visitor) override;

    void CopyContent(const PlotView& source);
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

  protected:
    /// What the camera sees is announced by itself.
    bool IsContent(uint32_t property) const override {
        return property != Camera.GetIdentifier() && PlotItemOf::IsContent(property);
    }

  private:
    /// The views of the oldest files say themselves what is shown of fixtures.
    void ReadOldStyle(Base::TreeArchive& archive);
};

} // namespace Model::Plots
