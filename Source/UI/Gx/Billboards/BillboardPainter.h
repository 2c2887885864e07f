#pragma once

#include "Core/Types/String.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace Model::Base {
class Camera;
class EffectFixture;
class FocusPlane;
class Group;
class LightingFixture;
class Measure;
class MeasureHandle;
class MotionFixture;
class ReflectionPlane;
class Smoke;
class Snapper;
} // namespace Model::Base

namespace UI::Gx {

/// Draws the billboards of one pass. Frames and grids lie in the scene; all else is drawn in pixels from the top left,
/// with the depth of what it belongs to as z.
class BillboardPainter final {
  public:
    using Object = Model::Base::Object;
    static constexpr float TextHeight = 12; // pixels at a display scale of 1

    /// The fonts have that height, and PrimitiveFont::SceneHeight. Lines in the scene go into the first buffer.
    BillboardPainter(const GlobalResources& resources, PrimitiveFont& font, PrimitiveFont& sceneFont,
                     const RenderingContext& context, PrimitiveBuffer& frames, PrimitiveBuffer& screen);

    static bool HasBillboard(const Object& object);
    void Paint(Object& object);

  private:
    using Color = Core::Types::Color;
    using Image = Core::Imaging::Image;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Pen = PrimitiveBuffer::DrawState;

    // --- what all have in common ---

    bool IsSelected(const Object& object) const { return context_.showsSelection && object.Selected; }
    /// Hidden with its group unless the view shows hidden objects.
    bool IsHiddenInGroup(const Object& object) const;
    bool IsPicking() const { return context_.picks; }
    /// In the object's colour. Nothing when no more objects can be picked.
    std::optional<Pen> GetPen(Object& object) const;
    /// The same for lines in the scene.
    std::optional<Pen> GetFramePen(Object& object) const;
    /// From the object to where the view shows it, the user's preview included.
    Matrix4f GetMatrix(const Object& object) const;
    Vector3f GetPosition(const Object& object) const;
    std::optional<Vector3f> Project(const Vector3f& point) const { return context_.ProjectToScreen(point); }
    /// A length at the point, in pixels.
    std::optional<float> GetPixels(const Vector3f& point, float length) const;
    /// Leaves out what lies behind the camera.
    void DrawLine(const Pen& pen, const Vector3f& from, const Vector3f& to);
    void DrawCurve(const Pen& pen, std::span<const Vector3f> points);
    /// The upper left corner, or the middle, in pixels at a display scale of 1, as seen from the pen's place.
    void DrawText(const Pen& pen, const String& text, Vector2f place);
    void DrawCenteredText(const Pen& pen, const String& text, Vector2f place);
    /// What follows is drawn around the point, scaled with the display.
    void MoveTo(Pen& pen, const Vector3f& screenPoint) const;

    // --- icons and frames ---

    enum class IconPlace { Center, Above, TowardsCamera };
    void DrawIcon(Object& object, const Core::Types::Ref<Image>& image, IconPlace place);
    void PaintCamera(Model::Base::Camera& camera);
    void PaintFocusPlane(Model::Base::FocusPlane& plane);
    void PaintGroup(Model::Base::Group& group);
    void PaintReflectionPlane(Model::Base::ReflectionPlane& plane);
    void PaintReportItem(Object& item);
    void PaintSmoke(Model::Base::Smoke& smoke);
    /// Lifted a little off the plane, towards the camera.
    Matrix4f GetPlaneMatrix(const Object& plane) const;
    struct Grid {
        float width, depth, columnWidth, rowDepth;
    };
    void DrawGrid(const Pen& pen, const Matrix4f& matrix, const Grid& grid);
    /// An edge is divided into parts by lines along the other one.
    struct Edge {
        Vector3f vector;
        int32_t partCount;
    };
    void DrawLattice(const Pen& pen, const Matrix4f& matrix, const Vector3f& corner, const Edge& a, const Edge& b);

    // --- fixtures ---

    void PaintLightingFixture(Model::Base::LightingFixture& fixture);
    void DrawInformation(Pen pen, const Model::Base::LightingFixture& fixture);
    void DrawFeatures(const Pen& pen, const Model::Base::LightingFixture& fixture);
    void DrawOverlayImages(const Pen& pen, const Model::Base::LightingFixture& fixture);
    /// Both corners in pixels.
    void DrawSmallIcon(Pen pen, Vector2f source, Vector2f place);
    void PaintMotionFixture(Model::Base::MotionFixture& fixture);
    void DrawWays(Pen pen, Model::Base::MotionFixture& fixture);
    void DrawTurn(Pen pen, const Model::Base::MotionFixture& fixture);
    void PaintEffectFixture(Model::Base::EffectFixture& fixture);

    // --- measures and snappers ---

    void PaintMeasure(Model::Base::Measure& measure);
    void DrawDistances(const Pen& pen, const Model::Base::Measure& measure);
    void DrawDashes(const Pen& pen, const Model::Base::Measure& measure);
    void DrawDashedLine(const Pen& pen, std::span<const float> pattern, const Vector3f& from, const Vector3f& to);
    void DrawRuler(const Pen& pen, const Model::Base::Measure& measure);
    void DrawRulerSegments(const Pen& pen, const Model::Base::Measure& measure, const Vector3f& start,
                           const Vector3f& end);
    void PaintHandle(const Model::Base::Measure& measure, Model::Base::MeasureHandle& handle, uint32_t index);
    void DrawDimensionEnd(const Pen& pen, const Model::Base::Measure& measure, uint32_t index, uint32_t neighbour,
                          bool hasArrow);
    void DrawAngleArrow(const Pen& pen, const Model::Base::Measure& measure, uint32_t index);
    void DrawHandleDot(Pen pen, const Model::Base::MeasureHandle& handle);
    void PaintSnapper(Model::Base::Snapper& snapper);
    void DrawSnapperMark(Object& object, bool hasDirection);

    const GlobalResources& resources_;
    PrimitiveFont& font_;
    PrimitiveFont& sceneFont_;
    const RenderingContext& context_;
    PrimitiveBuffer& frames_;
    PrimitiveBuffer& screen_;
    const Matrix4f pixels_;
};

} // namespace UI::Gx
