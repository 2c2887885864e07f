#pragma once

#include "UI/Gx/Overlays/PrimitiveBuffer.h"

#include <limits>
#include <unordered_map>

struct FT_FaceRec_;

namespace UI::Gx {

/// Writes texts into primitive buffers at any size; sharpest at its own. Characters are drawn once, when they are first
/// needed. What the built-in typeface lacks comes from the machine's fonts. Used under the render lock.
class PrimitiveFont final : public Core::ReferenceCounted {
  public:
    using String = Core::Types::String;
    using DrawState = PrimitiveBuffer::DrawState;
    using Vector2f = Core::Types::Composite::Vector2f;
    static constexpr float Unlimited = std::numeric_limits<float>::infinity();
    /// For texts whose size is in metres, so that they stay sharp when one looks closely.
    static constexpr uint32_t SceneHeight = 128;

    /// The height of a line in pixels. Null when there is no typeface.
    static Core::Types::Ref<PrimitiveFont> Create(uint32_t height, bool isBold = false);
    ~PrimitiveFont() override;

    uint32_t GetHeight() const { return height_; }

    // A text ends before the first character that would go beyond the maximum width. Widths are in scaled pixels.
    float MeasureText(std::u16string_view text, float scale, float maximumWidth = Unlimited);
    /// From the upper left corner. Blending and colouring are the font's.
    void DrawText(PrimitiveBuffer& buffer, const DrawState& state, std::u16string_view text, Vector2f position,
                  float scale, float maximumWidth = Unlimited);
    void DrawRightAlignedText(PrimitiveBuffer& buffer, const DrawState& state, std::u16string_view text,
                              Vector2f position, float scale, float maximumWidth = Unlimited);
    /// Turned, the text stands on its head in the same place.
    void DrawCenteredText(PrimitiveBuffer& buffer, const DrawState& state, std::u16string_view text, Vector2f position,
                          float scale, float maximumWidth = Unlimited, bool isTurned = false);

  private:
    using Face = std::unique_ptr<FT_FaceRec_, void (*)(FT_FaceRec_*)>;
    using Image = Core::Imaging::Image;

    struct Glyph {
        float advance = 0; // whole pixels
        bool isDrawn = false;
        const Image* atlas = nullptr; // null for blanks
        float left = 0, top = 0;      // from the pen and the top of the line
        PrimitiveBuffer::Section source = {};
    };

    PrimitiveFont(uint32_t height, bool isBold);
    bool Open();
    FT_FaceRec_* AddFace(FT_FaceRec_* face);
    FT_FaceRec_* FindFace(char32_t character);
    Glyph& GetGlyph(char32_t character);
    void Rasterize(char32_t character, Glyph& glyph);
    Image* FindRoom(uint32_t width);

    const uint32_t height_;
    const bool isBold_;
    std::vector<Face> faces_; // the built-in one, then those that filled its gaps
    float baseline_ = 0;
    std::unordered_map<char32_t, Glyph> glyphs_;
    std::vector<Core::Types::Ref<Image>> atlases_; // rows of equal height; the last one has room
    uint32_t nextX_ = 0, nextY_ = 0;
};

} // namespace UI::Gx
