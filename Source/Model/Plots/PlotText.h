#pragma once

#include "Model/Plots/Plot.h"

namespace Model::Plots {

/// Lines of text. One that begins with "#" is a heading; "$(ProjectName)" and its like stand for data of the project.
class PlotText final : public PlotItemOf<PlotText> {
  public:
    static constexpr uint32_t ClassCode = 0x1B0000;
    static constexpr Kinds Kind = Kinds::Text;
    static constexpr auto TreeName = u"PlotText";

    explicit PlotText(Base::Project* project)
        : PlotItemOf(project, ClassCode) {}

    DocumentProperty<String> Text{this, 0x1B0001};
    DocumentProperty<float> TextSize{this, 0x1B0002, 11.0f};
    DocumentProperty<float> HeadingSize{this, 0x1B0003, 14.0f};
    DocumentProperty<float> LineSpacing{this, 0x1B0004, 1.15f};
    DocumentProperty<float> ParagraphSpacing{this, 0x1B0005, 0.5f};
    DocumentProperty<float> Margin{this, 0x1B0006, 4.0f}; ///< within the border

    void CopyContent(const PlotText& source);
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

  private:
    /// Older texts have a title apart and no spacing.
    void TakeOldForm(const String& title, float storedTextSize);
};

} // namespace Model::Plots
