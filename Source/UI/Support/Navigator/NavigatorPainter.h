#pragma once

#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Support/Navigator/SelectionHandles.h"

namespace UI::Support {

class Configuration;

/// Draws what the mouse works with in a 3-D view: handles, the rubber band, and hints. Positions are pixels of the
/// view.
class NavigatorPainter final {
  public:
    using BoundingBox = Core::Types::Composite::BoundingBox;
    using Buffer = Gx::PrimitiveBuffer;
    using Color = Core::Types::Color;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;
    using ModelSpace = Model::Base::ModelSpace;

    /// The state leads from pixels to the picture; without a font, texts are left out.
    NavigatorPainter(Buffer& buffer, const Buffer::DrawState& state, Gx::PrimitiveFont* font,
                     const Configuration& configuration, ModelSpace space);

    /// A key and what it does. Returns the height.
    float DrawHint(Vector2f position, std::u16string_view key, const String& text, bool isHeld,
                   const Core::Imaging::Image* keyPicture);
    void DrawRubberBand(Vector2i from, Vector2i to);

    /// Lines of the scene to which the selection keeps.
    void DrawGuides(std::span<const Vector3f> lines, const Matrix4f& viewProjection);
    /// Where connections meet.
    void DrawMagnet(Vector2f position, const Core::Imaging::Image* bend, const Core::Imaging::Image* edges,
                    const Core::Imaging::Image* flash);

    void DrawFrame(const SelectionHandles& handles, bool canMove, bool canScale);
    void DrawAnchor(const RotationAnchor& anchor, bool isSnapped);
    /// The projection leads from the world to the picture. While the selection moves, only its face is shown.
    void DrawBox(const SelectionHandles& handles, const Matrix4f& viewProjection, bool canMove,
                 std::optional<SelectionHandles::Face> grabbed);
    /// Within a view of this size.
    void DrawStatus(const String& text, Gx::PrimitiveFont* font, Vector2f position, Vector2i viewSize);

  private:
    Buffer::DrawState MakeFill() const;
    void AddFace(std::vector<Vector3f>& triangles, const BoundingBox& box, SelectionHandles::Face face,
                 float border) const;

    Buffer& buffer_;
    const Buffer::DrawState state_; // opaque lines
    Gx::PrimitiveFont* const font_;
    const Configuration& configuration_;
    const ModelSpace space_;
};

} // namespace UI::Support
