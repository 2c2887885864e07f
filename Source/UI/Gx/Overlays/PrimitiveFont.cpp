/*
 * Turns UTF-16 text into rectangles cut from atlas images, which a PrimitiveBuffer takes up for
 * drawing. DrawText takes characters off the text one by one, gets a Glyph from the cache and has
 * it rasterized the first time it is drawn. Measuring fills the same cache but loads only
 * advances, so it takes no room in an atlas. Faces are asked in the order they were added, and
 * fontconfig is asked when none has the character. Open must have succeeded before anything else
 * is called, because FindFace falls back to the first face.
 */
#include "UI/Gx/Overlays/PrimitiveFont.h"

#include "Core/Resources.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <mutex>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Ref;

namespace {

// An atlas has room for about 100 characters.
constexpr uint32_t AtlasColumns = 16, AtlasRows = 4;

/// Lives as long as the program. Threads may use faces of their own side by side, but open and close them in turns.
struct Library {
    Library() { FT_Init_FreeType(&library); }
    ~Library() { FT_Done_FreeType(library); }
    static Library& Get() {
        static Library library;
        return library;
    }
    // FreeType keeps the open faces in a list of the library, so opening and closing must not
    // overlap. A failure comes back as null.
    FT_Face Open(const FT_Open_Args& source, int index) {
        std::lock_guard lock(mutex);
        FT_Face face = nullptr;
        return FT_Open_Face(library, &source, index, &face) ? nullptr : face;
    }
    void Close(FT_Face face) {
        std::lock_guard lock(mutex);
        FT_Done_Face(face);
    }

    FT_Library library = nullptr;
    std::mutex mutex;
};

/// Small letters would touch the next one's, when they are drawn still smaller.
uint32_t GetMargin(uint32_t height) {
    // A height of 128 gives 8 pixels; below 32 it stays at 1, never 0.
    return std::max(height / 16, 1u);
}

/// The file of an installed typeface that has the character.
std::pair<std::string, int> FindFile(char32_t character, bool isBold) {
    std::pair<std::string, int> result;
    FcCharSet* characters = FcCharSetCreate();
    FcCharSetAddChar(characters, character);
    FcPattern* pattern = FcPatternCreate();
    FcPatternAddCharSet(pattern, FC_CHARSET, characters);
    FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
    FcPatternAddInteger(pattern, FC_WEIGHT, isBold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    // Fontconfig wants both substitutions made before the match. It then returns the nearest font,
    // which may still lack the character, so FindFace checks again.
    FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
    FcDefaultSubstitute(pattern);
    FcResult status;
    if (FcPattern* match = FcFontMatch(nullptr, pattern, &status)) {
        FcChar8* file = nullptr;
        FcPatternGetInteger(match, FC_INDEX, 0, &result.second);
        // The string belongs to the match and has to be taken over before that is destroyed.
        // Without a match the path stays empty, which FindFace takes as not found.
        if (FcPatternGetString(match, FC_FILE, 0, &file) == FcResultMatch) {
            result.first = reinterpret_cast<const char*>(file);
        }
        FcPatternDestroy(match);
    }
    FcPatternDestroy(pattern);
    FcCharSetDestroy(characters);
    return result;
}

/// Takes one character off the text.
char32_t TakeCharacter(std::u16string_view& text) {
    // The text must not be empty. Half a surrogate pair without its partner is returned as it
    // stands.
    char32_t unit = text[0];
    text.remove_prefix(1);
    bool isPair = unit >= 0xD800 && unit < 0xDC00 && !text.empty() && text[0] >= 0xDC00 && text[0] < 0xE000;
    if (!isPair) return unit;
    // D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600.
    char32_t character = 0x10000 + ((unit - 0xD800) << 10) + (text[0] - 0xDC00);
    text.remove_prefix(1);
    return character;
}

} // namespace

PrimitiveFont::PrimitiveFont(uint32_t height, bool isBold)
    : height_(height)
    , isBold_(isBold) {}

PrimitiveFont::~PrimitiveFont() = default;

Ref<PrimitiveFont> PrimitiveFont::Create(uint32_t height, bool isBold) {
    Ref<PrimitiveFont> font = new PrimitiveFont(std::clamp(height, 1u, 1024u), isBold);
    return font->Open() ? font : nullptr;
}

bool PrimitiveFont::Open() {
    const Core::Resources::Entry* file =
        Core::Resources::Find(isBold_ ? "Fonts/DejaVuSans-Bold.ttf" : "Fonts/DejaVuSans.ttf");
    if (!file) return false;
    FT_Open_Args source{};
    source.flags = FT_OPEN_MEMORY;
    // FreeType reads from this memory for as long as the face is open, so the resource must
    // outlive the font.
    source.memory_base = file->data;
    source.memory_size = FT_Long(file->size);
    FT_Face face = Library::Get().Open(source, 0);
    if (!face) return false;
    // The descender is negative, so the difference is the full extent. With 1900 and -500 units, a
    // line of 48 pixels has its baseline 48 * 1900 / 2400 = 38 pixels below the top.
    baseline_ = std::round(float(height_) * float(face->ascender) / float(face->ascender - face->descender));
    AddFace(face);
    return true;
}

// Takes over the face and closes it through the library's lock when the font goes; the returned
// pointer is only borrowed.
FT_Face PrimitiveFont::AddFace(FT_Face face) {
    faces_.emplace_back(face, [](FT_Face closed) { Library::Get().Close(closed); });
    // Ascender and descender together fill the line.
    float em = float(height_) * float(face->units_per_EM) / float(std::max(face->ascender - face->descender, 1));
    // The size is in 64ths of a point, and at 72 dpi a point is a pixel. With 2048 units per em
    // and an extent of 2400, a height of 48 gives an em of 40.96 pixels, passed as 2621.
    FT_Set_Char_Size(face, 0, FT_F26Dot6(std::lround(em * 64)), 72, 72);
    return face;
}

FT_Face PrimitiveFont::FindFace(char32_t character) {
    for (const Face& face : faces_) {
        if (FT_Get_Char_Index(face.get(), character)) return face.get();
    }
    if (character >= ' ') {
        auto [path, index] = FindFile(character, isBold_);
        FT_Open_Args source{};
        source.flags = FT_OPEN_PATHNAME;
        source.pathname = path.data();
        if (FT_Face face = path.empty() ? nullptr : Library::Get().Open(source, index)) {
            // Once added, the face also serves later characters that it has, without another
            // search.
            if (FT_Get_Char_Index(face, character)) return AddFace(face);
            Library::Get().Close(face);
        }
    }
    return faces_[0].get(); // a box says that something is missing
}

// The reference stays valid when the map grows, as DrawText needs while it rasterizes. If loading
// fails, the advance stays 0.
PrimitiveFont::Glyph& PrimitiveFont::GetGlyph(char32_t character) {
    auto [entry, isNew] = glyphs_.try_emplace(character);
    if (isNew) {
        FT_Face face = FindFace(character);
        if (!FT_Load_Char(face, character, FT_LOAD_NO_HINTING)) {
            // The advance is in 16.16 fixed point: 1867776 is 28.5 pixels, rounded to 29.
            entry->second.advance = std::round(float(face->glyph->linearHoriAdvance) / 65536);
        }
    }
    return entry->second;
}

// On success nextX_ and nextY_ are the upper left corner of the room. The caller must move nextX_
// on by the width, or the next glyph lands in the same place. For a height of 128, rows are 144
// pixels high and an atlas has 2304 by 576.
PrimitiveFont::Image* PrimitiveFont::FindRoom(uint32_t width) {
    uint32_t rowHeight = height_ + 2 * GetMargin(height_), atlasWidth = AtlasColumns * rowHeight;
    if (width > atlasWidth) return nullptr;
    if (!atlases_.empty() && nextX_ + width > atlasWidth) {
        nextX_ = 0;
        nextY_ += rowHeight;
    }
    if (atlases_.empty() || nextY_ == AtlasRows * rowHeight) {
        Ref<Image> atlas = Image::CreateWithNewId(atlasWidth, AtlasRows * rowHeight, true);
        if (!atlas) return nullptr;
        // Rasterize writes only alpha, so filtering at the edges of a glyph mixes white with white
        // and doesn't darken them.
        std::ranges::fill(atlas->GetPixels(), Color(255, 255, 255, 0));
        atlases_.push_back(atlas);
        nextX_ = nextY_ = 0;
    }
    return atlases_.back().Get();
}

void PrimitiveFont::Rasterize(char32_t character, Glyph& glyph) {
    // Set before the early returns, so that a character without an image isn't tried again at
    // every drawing. It stays blank but keeps its advance.
    glyph.isDrawn = true;
    FT_Face face = FindFace(character);
    if (FT_Load_Char(face, character, FT_LOAD_NO_HINTING | FT_LOAD_RENDER)) return;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY || !bitmap.width || !bitmap.rows) return;
    uint32_t margin = GetMargin(height_), width = bitmap.width + 2 * margin;
    Image* atlas = FindRoom(width);
    if (!atlas) return;

    // Accents that reach out of the line are cut off.
    int32_t top = int32_t(baseline_) - face->glyph->bitmap_top;
    // With a baseline of 38, a height of 48 and a bitmap of 50 rows that begins 42 above the
    // baseline, top is -4: 4 rows are skipped and min(50, 52) - 4 = 46 remain. There are never
    // more rows than the height, so the glyph and its margins fit into the atlas row.
    int32_t skipped = std::max(-top, 0);
    int32_t rows = std::min(int32_t(bitmap.rows), int32_t(height_) - top) - skipped;
    if (rows <= 0) return;
    for (int32_t row = 0; row < rows; ++row) {
        const uint8_t* coverage = bitmap.buffer + (row + skipped) * bitmap.pitch;
        Color* pixels = atlas->GetRow(nextY_ + margin + uint32_t(row)) + nextX_ + margin;
        for (uint32_t x = 0; x < bitmap.width; ++x) pixels[x].alpha = coverage[x];
    }
    atlas->AdvanceRevision();
    glyph.atlas = atlas;
    // The section includes the margins, so its corner lies that much further out than the
    // bitmap's.
    glyph.left = float(face->glyph->bitmap_left) - float(margin);
    glyph.top = float(top + skipped) - float(margin);
    glyph.source = {float(nextX_), float(nextY_), float(width), float(rows) + 2 * float(margin)};
    nextX_ += width;
}

// With advances of 10 and 12, a scale of 0.5 and a maximum of 10, the second character would reach
// 11, so the result is 5.
float PrimitiveFont::MeasureText(std::u16string_view text, float scale, float maximumWidth) {
    float width = 0;
    while (!text.empty()) {
        float next = width + GetGlyph(TakeCharacter(text)).advance * scale;
        if (next > maximumWidth) break;
        width = next;
    }
    return width;
}

void PrimitiveFont::DrawText(PrimitiveBuffer& buffer, const DrawState& state, std::u16string_view text,
                             Vector2f position, float scale, float maximumWidth) {
    using Core::Types::Composite::Matrix4f;
    DrawState glyphs = state;
    glyphs.blending = PrimitiveBuffer::Blending::Over;
    glyphs.coloring = PrimitiveBuffer::Coloring::Glyph;
    // Scaling comes first, so the pen counts in unscaled pixels while the position is in the units
    // of the caller's transform.
    glyphs.transform =
        Matrix4f::Scaling(scale, scale, 1) * Matrix4f::Translation(position.x, position.y, 0) * state.transform;
    glyphs.textureTransform = {};
    float pen = 0;
    while (!text.empty()) {
        char32_t character = TakeCharacter(text);
        Glyph& glyph = GetGlyph(character);
        if ((pen + glyph.advance) * scale > maximumWidth) break;
        // Comes after the check of the width, so that characters that are cut off take no room in
        // an atlas.
        if (!glyph.isDrawn) Rasterize(character, glyph);
        if (glyph.atlas) {
            glyphs.picture = glyph.atlas;
            buffer.AddImageSection(glyphs, {pen + glyph.left, glyph.top, glyph.source.width, glyph.source.height},
                                   glyph.source);
        }
        pen += glyph.advance;
    }
}

void PrimitiveFont::DrawRightAlignedText(PrimitiveBuffer& buffer, const DrawState& state, std::u16string_view text,
                                         Vector2f position, float scale, float maximumWidth) {
    // Measured with the same maximum, so that a shortened text still ends at the position.
    position.x -= MeasureText(text, scale, maximumWidth);
    DrawText(buffer, state, text, position, scale, maximumWidth);
}

void PrimitiveFont::DrawCenteredText(PrimitiveBuffer& buffer, const DrawState& state, std::u16string_view text,
                                     Vector2f position, float scale, float maximumWidth, bool isTurned) {
    using Core::Types::Composite::Matrix4f;
    float width = MeasureText(text, scale, maximumWidth), height = float(height_) * scale;
    DrawState turned = state;
    if (isTurned) {
        // Takes x to 2 * position.x - x and y to 2 * position.y + height - y. At (100, 50) with a
        // height of 20, the point (90, 50) goes to (110, 70), so the line covers the same area.
        turned.transform = Matrix4f::Scaling(-1, -1, 1) *
                           Matrix4f::Translation(2 * position.x, 2 * position.y + height, 0) * state.transform;
    }
    DrawText(buffer, turned, text, {position.x - width / 2, position.y}, scale, maximumWidth);
}

} // namespace UI::Gx
