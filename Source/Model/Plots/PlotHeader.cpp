/*
 * Turns the single title block of old plots into separate texts. `StreamFields` or `TreeFields`
 * first fills the header from a file, then `AddTexts` goes through a constant table of cells and
 * adds one `PlotText` for each to the plot. The header itself isn't kept.
 */
#include "Model/Plots/PlotHeader.h"

#include "Core/Translation.h"
#include "Model/Plots/PlotText.h"

namespace Model::Plots {

using namespace Core;

namespace {

constexpr float Point = 0.00035277777f; // m

/// Its place in parts of the header's size, and what it shows below its caption.
struct Cell {
    float x, y, width, height;
    const char16_t* section;
    const char16_t* caption;
    const char16_t* text;
};
// The cells cover the block without gaps: 0.52 of the width on the left in four rows, 0.48 on the
// right. A null `caption` marks the description, and a null `text` beside a caption the document's
// name.
constexpr Cell Cells[] = {
    {0, 0, 0.52f, 0.25f, u"Project", u"ProjectName", u"$(ProjectName)"},
    {0, 0.25f, 0.36f, 0.25f, u"Project", u"ProjectLocation", u"$(ProjectLocation)"},
    {0.36f, 0.25f, 0.16f, 0.25f, u"Project", u"ProjectDate", u"$(ProjectDate)"},
    {0, 0.5f, 0.52f, 0.25f, u"Project", u"ClientName", u"$(ClientName)"},
    {0, 0.75f, 0.36f, 0.25f, u"Project", u"DrawingAuthor", u"$(DrawingAuthor)"},
    {0.36f, 0.75f, 0.16f, 0.25f, u"Project", u"DrawingVersion", u"$(DrawingVersion)"},
    {0.52f, 0, 0.48f, 0.75f, nullptr, nullptr, nullptr}, // the description
    {0.52f, 0.75f, 0.24f, 0.25f, u"PlotItem", u"HeaderFileName", u"$(FileName)"},
    {0.76f, 0.75f, 0.24f, 0.25f, u"PlotItem", u"HeaderDocumentName", nullptr}, // the document's name
};

/// Flat headers leave no room, but every text must stay one.
float ToPoints(float height) {
    return std::max(height / Point, 1.0f);
}

} // namespace

void PlotHeader::AddTexts(Plot& plot) const {
    // A row is a quarter of the height, less 3 points for the margins of 1.5 above and below, and
    // 1% to spare. For a header 0.04 m high that is about 0.00885 m, which gives a text of 18.8
    // points and a heading of 6.3.
    const float row = (0.25f * size.y - 3 * Point) * 0.99f;
    for (const Cell& cell : Cells) {
        auto text = PlotText::Create(&plot, position + Vector2f{cell.x * size.x, cell.y * size.y},
                                     {cell.width * size.x, cell.height * size.y});
        if (cell.caption) {
            String caption = Translate(String::FromLiteral(cell.section), String::FromLiteral(cell.caption));
            text->Text.Load(u"#"_s + caption + u"\r\n" + (cell.text ? String::FromLiteral(cell.text) : documentName));
            text->TextSize.Load(ToPoints(row * 0.75f));
            text->Margin.Load(1.5f);
        } else {
            text->Text.Load(description);
            text->TextSize.Load(ToPoints(0.13f * size.y));
        }
        text->HeadingSize.Load(ToPoints(row * 0.25f));
        text->LineSpacing.Load(1);
        text->ParagraphSpacing.Load(0);
        // Replaces the place on top that `Create` chose, so that the texts lie where the header
        // lay among the other items.
        text->ZOrder.Load(zOrder);
        text->BackgroundColor.Load(backgroundColor);
        text->TextColor.Load(foregroundColor);
        text->ForegroundColor.Load(foregroundColor);
        plot.Items.Add(std::move(text));
    }
}

// The stream has no keys, so the order of these calls is the format.
void PlotHeader::StreamFields(Base::StreamArchive& archive) {
    archive(position);
    archive(size);
    archive(zOrder);
    archive.Constant(true); // whether it had a border
    archive(foregroundColor);
    archive(backgroundColor);
    archive(documentName);
    archive(description);
}

void PlotHeader::TreeFields(Base::TreeArchive& archive) {
    archive(u"Position"_s, position);
    archive(u"Size"_s, size);
    archive(u"ZOrder"_s, zOrder);
    archive(u"ForegroundColor"_s, foregroundColor);
    archive(u"BackgroundColor"_s, backgroundColor);
    archive(u"DocumentName"_s, documentName);
    archive(u"LargeDescription"_s, description); // the older key
    archive(u"Description"_s, description);
}

} // namespace Model::Plots
