/*
 * Hands out fonts sized in pixels for a DPI, weight and scale, and measures text with them. Get
 * searches a shared list under a lock and adds an entry at the first request for a combination.
 * Entries are not removed, so the returned references stay valid, and measuring works on the
 * finished font without taking the lock.
 */
#include "Core/Windows/DpiFont.h"

#include "Core/CriticalSection.h"
#include "Core/Windows/Native.h"

#include <QApplication>
#include <QFontInfo>
#include <QFontMetrics>
#include <QScreen>

namespace Core::Windows {

const DpiFont& DpiFont::Get(uint32_t dpi, bool bold, float scale) {
    static CriticalSection lock;
    // Allocated and not deleted, so the fonts can still be used while static objects are destroyed
    // at exit.
    static auto& fonts = *new Types::Collections::PtrArrayList<DpiFont>;
    CriticalSectionGuard guard(lock);
    for (DpiFont* font : fonts) {
        if (font->dpi_ == dpi && font->bold_ == bold && font->scale_ == scale) return *font;
    }
    fonts.Append(new DpiFont(dpi, bold, scale));
    return *fonts[fonts.GetCount() - 1];
}

DpiFont::DpiFont(uint32_t dpi, bool bold, float scale)
    : dpi_(dpi)
    , bold_(bold)
    , scale_(scale) {
    // The user's font is known at the DPI of the first screen.
    static const QFont base = QApplication::font();
    // The size in inches: 16 pixels at 96 DPI become 1/6, which at 144 DPI and scale 1 gives 24
    // pixels.
    static const float baseSize =
        float(QFontInfo(base).pixelSize() / QGuiApplication::primaryScreen()->logicalDotsPerInch());
    font_ = std::make_unique<QFont>(base);
    // Adding 0.5 rounds to the nearest pixel; the minimum is 1 because Qt refuses a pixel size of
    // 0.
    font_->setPixelSize(std::max(int(baseSize * float(dpi) * scale + 0.5f), 1));
    font_->setBold(bold);
}

DpiFont::~DpiFont() = default;

Vector2i DpiFont::MeasureText(const String& text) const {
    if (text.IsEmpty()) return {};
    QFontMetrics metrics(*font_);
    return {metrics.horizontalAdvance(Native::ToQt(text)), metrics.height()};
}

Vector2i DpiFont::MeasureWrappedText(const String& text, float width) const {
    if (text.IsEmpty()) return {};
    // The height is practically unlimited, so only the width decides where lines break.
    QRect area(0, 0, int(width), 0x7FFFFF);
    QRect bounds = QFontMetrics(*font_).boundingRect(area, Qt::TextWordWrap, Native::ToQt(text));
    return {bounds.width(), bounds.height()};
}

int32_t DpiFont::GetHeight() const {
    return QFontMetrics(*font_).height();
}

} // namespace Core::Windows
