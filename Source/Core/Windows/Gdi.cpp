/*
 * Draws text, filled rectangles and arrays of pixels through a QPainter, with fonts that DpiFont
 * supplies for the DPI and weight set here. Text goes on one line, cut to the width, or is wrapped
 * where the mode allows it. Measuring and drawing use the same font, so a measured size matches
 * what DrawText puts on the screen.
 */
#include "Core/Windows/Gdi.h"

#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Native.h"

#include <QPainter>

namespace Core::Windows {

static QColor ToQt(Types::Color color) {
    return QColor(color.red, color.green, color.blue, color.alpha);
}

static QRect ToQt(const Rect& rect) {
    return QRect(rect.left, rect.top, rect.GetWidth(), rect.GetHeight());
}

/// As many whole words as fit; within the first word letters are cut.
static QString CutAtWord(const QString& text, const QFontMetrics& metrics, int width) {
    if (metrics.horizontalAdvance(text) <= width) return text;
    // Tries shorter and shorter beginnings: "open the file" becomes "open the…", then "open…". The
    // loop must stop at index 0, because lastIndexOf would take a start of -1 as the last
    // character and begin anew.
    for (qsizetype end = text.lastIndexOf(' '); end > 0; end = text.lastIndexOf(' ', end - 1)) {
        QString shortened = text.left(end) + u'\u2026';
        if (metrics.horizontalAdvance(shortened) <= width) return shortened;
    }
    // Not even the first word fits with an ellipsis, so Qt cuts between letters.
    return metrics.elidedText(text, Qt::ElideRight, width);
}

Vector2i Gdi::MeasureText(const String& text) const {
    return DpiFont::Get(dpi_, bold_).MeasureText(text);
}

void Gdi::DrawText(const String& text, const Rect& rect, int32_t alignment, int32_t mode) {
    if (text.IsEmpty() || !rect.valid) return;
    const DpiFont& font = DpiFont::Get(dpi_, bold_);
    painter_.setFont(font.GetFont());
    painter_.setPen(ToQt(textColor_));
    // Indexed by the alignment parameter, which must be 0, 1 or 2.
    static constexpr Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight};
    // Text exactly as wide as the rectangle already takes the wrapping path.
    if (mode == FitOrWrap && font.MeasureText(text).x >= rect.GetWidth()) {
        // What is too high shows its beginning.
        bool fits = font.MeasureWrappedText(text, float(rect.GetWidth())).y < rect.GetHeight();
        Qt::Alignment vertical = fits ? Qt::AlignVCenter : Qt::AlignTop;
        painter_.drawText(ToQt(rect), int(alignments[alignment] | vertical) | Qt::TextWordWrap, Native::ToQt(text));
        return;
    }
    // Measures with the painter's font, so setFont must come first.
    QString line = CutAtWord(Native::ToQt(text), painter_.fontMetrics(), rect.GetWidth());
    painter_.drawText(ToQt(rect), int(alignments[alignment] | Qt::AlignVCenter) | Qt::TextSingleLine, line);
}

void Gdi::FillRect(const Rect& rect, Types::Color color) {
    painter_.fillRect(ToQt(rect), ToQt(color));
}

void Gdi::DrawPixels(const Types::Color* pixels, bool alpha, uint32_t width, uint32_t height, const Rect& destination,
                     bool bottomUp) {
    if (!pixels || !destination.valid) return;
    // The image borrows the caller's memory without copying, so the pixels must stay valid during
    // this call. Both formats read a pixel as a 32-bit value with red above green above blue;
    // RGB32 ignores the top byte.
    QImage image(reinterpret_cast<const uchar*>(pixels), int(width), int(height), qsizetype(width) * 4,
                 alpha ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    painter_.setRenderHint(QPainter::SmoothPixmapTransform);
    // mirrored() flips top and bottom by default and returns a copy, so the caller's pixels stay
    // as they are.
    painter_.drawImage(ToQt(destination), bottomUp ? image.mirrored() : image);
}

Vector2i Gdi::MeasureWrappedText(WindowHandle window, const String& text, float width) {
    return window.GetFont().MeasureWrappedText(text, width);
}

} // namespace Core::Windows
