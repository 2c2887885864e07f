/*
 * Copies and stores a text. Newer streams hold its properties as they are, whereas older streams
 * and the tree have a separate title and no spacings, which TakeOldForm turns into the present
 * form after reading.
 */
#include "Model/Plots/PlotText.h"

namespace Model::Plots {

using namespace Core;

void PlotText::CopyContent(const PlotText& source) {
    CopyValues(*this, source, &PlotText::Text, &PlotText::TextSize, &PlotText::HeadingSize, &PlotText::LineSpacing,
               &PlotText::ParagraphSpacing, &PlotText::Margin);
}

void PlotText::StreamFields(Base::StreamArchive& archive) {
    PlotItem::StreamFields(archive);
    if (archive.Since(FirstWithPoints)) {
        archive(Text);
        archive(TextSize);
        archive(HeadingSize);
        archive(LineSpacing);
        archive(ParagraphSpacing);
        archive(Margin);
        return;
    }
    // Stays empty on writing, because headings now live in Text. The field is still written to
    // keep the layout.
    String title = String::Empty();
    archive(title);
    TextSizeField(archive, HeadingSize);
    archive(Text);
    float textSize = TextSizeField(archive, TextSize);
    if (archive.IsReading()) TakeOldForm(title, textSize);
}

void PlotText::TreeFields(Base::TreeArchive& archive) {
    PlotItem::TreeFields(archive);
    String title = String::Empty();
    archive(u"Title"_s, title);
    TextSizeField(archive, u"TitleSize"_s, HeadingSize, 14);
    archive(u"Text"_s, Text);
    float textSize = TextSizeField(archive, u"TextSize"_s, TextSize, 11);
    if (archive.IsReading()) TakeOldForm(title, textSize);
}

void PlotText::TakeOldForm(const String& title, float storedTextSize) {
    // The title becomes a heading line in front: "Plan" and "A" give "#Plan", then "A". An empty
    // title adds no line.
    if (!title.IsEmpty()) Text.Load(u"#"_s + title + u"\n" + Text);
    LineSpacing.Load(1);
    ParagraphSpacing.Load(0.5f);
    // Half the size that TextSizeField returned, so 11 gives 5.5.
    Margin.Load(storedTextSize * 0.5f);
}

} // namespace Model::Plots
