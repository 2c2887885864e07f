#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace Model::Base {
class Fixture;
class LightingFixture;
class PlotSymbol;
class Symbol;
struct PlotTexts;
} // namespace Model::Base

namespace UI::Gx {

/// What plots show besides bodies: the symbols that stand for fixtures or for themselves, the texts around them, and
/// everybody's labels. Symbols that stand for themselves are seen in all flat views.
class PlotOverlay final {
  public:
    explicit PlotOverlay(const GlobalResources& resources);

    /// Takes note of all that the project holds now. To be called before a frame when objects came or went.
    void Update(Model::Base::Project& project);

    /// Takes part in the context's pass as bodies do. The encoder has neither state nor transforms afterwards.
    void Draw(RenderCommandEncoder& encoder, const RenderingContext& context);

  private:
    using Color = Core::Types::Color;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Object = Model::Base::Object;
    using PlotSymbol = Model::Base::PlotSymbol;

    /// An object's colours, and a state that has its place.
    struct Pen {
        PrimitiveBuffer::DrawState state;
        Color line, fill, text, textOnFill;
        bool isTurned = false; ///< texts would stand on their heads
    };
    /// Nothing for objects that the pass leaves out. `frame` leads to the scene; `looks` has the colours.
    std::optional<Pen> GetPen(const RenderingContext& context, Object& object, const Object& looks,
                              const Matrix4f& frame) const;

    void DrawFixture(const RenderingContext& context, Model::Base::Fixture& fixture);
    /// The mark beside a lamp, on the side where its cable goes in.
    void DrawPowerLocation(const RenderingContext& context, Model::Base::LightingFixture& fixture);
    void DrawPlacedSymbol(const RenderingContext& context, Model::Base::Symbol& symbol);
    void DrawSymbol(const RenderingContext& context, Pen pen, const PlotSymbol& symbol,
                    const Model::Base::PlotTexts& texts);
    void DrawSymbolTexts(const RenderingContext& context, const Pen& pen, const PlotSymbol& symbol,
                         const Model::Base::PlotTexts& texts);
    void DrawLabel(const RenderingContext& context, Model::Base::Annotation& label);
    void DrawLeader(const RenderingContext& context, const Pen& pen, const Model::Base::Annotation& label,
                    const Model::Base::Annotation::Line& line);
    void DrawText(const Pen& pen, const Core::Types::String& text, Vector2f position, float size);
    /// An area with its outline.
    void DrawFrame(Pen& pen, std::span<const Vector3f> outline);

    /// A symbol's areas as triangles and its lines one by one, in its own coordinates.
    struct SymbolShape {
        std::vector<Vector3f> triangles, lines;
    };
    const SymbolShape& GetShape(const PlotSymbol& symbol);

    std::vector<Object*> objects_;
    PrimitiveRenderer renderer_;
    Core::Types::Ref<PrimitiveFont> font_;
    PrimitiveBuffer buffer_{true}, pickBuffer_;
    PrimitiveBuffer* target_ = &buffer_;               // of the pass that is being drawn
    std::unordered_map<uint32_t, SymbolShape> shapes_; // by the drawing's hash
};

} // namespace UI::Gx
