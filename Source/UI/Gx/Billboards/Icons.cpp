/*
 * Paints icons at a fixed screen size for objects without a body of their own, and frames in the
 * scene for cameras, groups, planes and smoke. Frames use a pen that projects from the scene and
 * go into the frame buffer; icons are projected first and go into the screen buffer. Apart from
 * the groups' crosses, a frame needs a selected object, or the grid mode for focus planes, while
 * icons also appear when the view shows widgets. A frame that gets no pen is skipped without
 * keeping the icon from its own attempt.
 */
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/Camera.h"
#include "UI/Gx/Billboards/BillboardPainter.h"

namespace UI::Gx {

using Core::Types::Degree;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using namespace Model::Base;

// --- icons ---

/// As large at every distance.
void BillboardPainter::DrawIcon(Object& object, const Ref<Image>& image, IconPlace place) {
    if (!image) return;
    const Matrix4f matrix = GetMatrix(object);
    const auto width = float(image->GetWidth()), height = float(image->GetHeight());
    Vector3f anchor = matrix.GetTranslation();
    std::optional<float> meter;
    // A centred icon needs no scale. Where there is none for the others, they stay unlifted on the
    // anchor.
    if (place != IconPlace::Center) meter = context_.GetScreenScale(anchor);
    if (meter) {
        // Half the icon's height, turned from pixels into scene units, so that its edge and not
        // its middle sits at the anchor. An icon 32 high at 40 pixels to the unit is lifted by 16
        // / 40 = 0.4. The lower bound keeps the lift finite for tiny scales.
        float lift = height / 2 * context_.displayScale / std::max(*meter, 0.1f);
        const Vector3f up = matrix.GetAxis(1), eye = context_.cameraPosition;
        // The eye is below when the point one step down the object's axis is nearer to it than the
        // point one step up. The icon then goes down instead.
        if (place == IconPlace::TowardsCamera && (anchor - up - eye).GetLength() < (anchor + up - eye).GetLength()) {
            lift = -lift;
        }
        anchor.y += lift;
    }
    const std::optional<Vector3f> middle = Project(anchor);
    if (!middle) return;
    std::optional<Pen> pen = GetPen(object);
    if (!pen) return;
    MoveTo(*pen, *middle);
    pen->picture = image.Get();
    screen_.AddRectangle(*pen, -width / 2, -height / 2, width, height);
}

void BillboardPainter::PaintReportItem(Object& item) {
    if (!(context_.view.widgets || IsSelected(item)) || IsHiddenInGroup(item)) return;
    DrawIcon(item, resources_.reportItemWidget, IconPlace::Center);
}

// --- frames ---

/// What the camera sees, up to where it looks.
void BillboardPainter::PaintCamera(Camera& camera) {
    // The view's own camera is left out, as the view looks out from it.
    if (&camera == context_.view.camera) return;
    std::optional<Pen> pen;
    if (IsSelected(camera)) pen = GetFramePen(camera);
    if (pen) {
        using enum Camera::AspectRatios;
        const float aspect = camera.AspectRatio == Aspect4x3    ? 4.0f / 3
                             : camera.AspectRatio == Aspect16x9 ? 16.0f / 9
                                                                : camera.viewportAspectRatio;
        const float distance = camera.focalDistance;
        // The field of view is the whole angle, hence the half. At 90 degrees and a distance of 5,
        // y is 5, and with 16 to 9 x is about 8.89.
        const float y = distance * std::tan(camera.VerticalFieldOfView * Degree / 2);
        const float x = y * aspect;
        pen->color = context_.palette.label;
        pen->transform = GetMatrix(camera);
        // The camera looks along its negative z. The corners go round in order, so each one and
        // the next make an edge, and the remainder below leads the last back to the first.
        const Vector3f corners[] = {{-x, y, -distance}, {x, y, -distance}, {x, -y, -distance}, {-x, -y, -distance}};
        for (int i = 0; i < 4; ++i) {
            frames_.AddLine(*pen, {}, corners[i]);
            frames_.AddLine(*pen, corners[i], corners[(i + 1) % 4]);
        }
    }
    if (context_.view.widgets || IsSelected(camera)) DrawIcon(camera, resources_.cameraWidget, IconPlace::Center);
}

void BillboardPainter::PaintGroup(Group& group) {
    if (context_.view.modelSpace == ModelSpace::Live) return;
    // A group inside a selected group gets no mark of its own. The cast gives null for parents
    // that are no groups.
    const auto* around = As<Group>(group.GetParent());
    if (around && IsSelected(*around)) return;
    // Selected members are enough to show the mark, even if the group itself isn't selected.
    if (!IsSelected(group) && !(context_.showsSelection && group.CountSelectedMembers() > 0)) return;
    std::optional<Pen> pen = GetFramePen(group);
    if (!pen) return;
    pen->transform = GetMatrix(group);
    // Who points at the mark means the member there, however far behind it.
    if (IsPicking()) pen->projection = pen->projection * Matrix4f::Scaling(1, 1, 0) * Matrix4f::Translation(0, 0, 1);
    // Three crossing lines of length 1 along the group's axes. While picking, the changed
    // projection has set z to w, which makes the depth 1, the farthest there is, so whatever else
    // is drawn there wins.
    for (const Vector3f& half : {Vector3f{0.5f, 0, 0}, Vector3f{0, 0.5f, 0}, Vector3f{0, 0, 0.5f}}) {
        frames_.AddLine(*pen, -half, half);
    }
}

Matrix4f BillboardPainter::GetPlaneMatrix(const Object& plane) const {
    const Matrix4f matrix = GetMatrix(plane);
    const Vector3f position = matrix.GetTranslation() - context_.cameraPosition, up = matrix.GetAxis(1);
    // Compares the distances from the camera to a point on either side of the plane; the nearer
    // one tells the side. The small lift keeps the lines from having the same depth as a surface
    // in the plane.
    const bool isSeenFromAbove = (position - up).GetLength() > (position + up).GetLength();
    return matrix * Matrix4f::Translation(0, isSeenFromAbove ? 0.005f : -0.005f, 0);
}

/// Counted from the middle; what is left at the rim is narrower.
void BillboardPainter::DrawGrid(const Pen& pen, const Matrix4f& matrix, const Grid& grid) {
    constexpr int32_t MaximumLines = 500; // to each side
    const float x = grid.width / 2, z = grid.depth / 2;
    Pen lines = pen;
    lines.transform = matrix;
    // Inner lines get 0.6 of the brightness, so that the rim and the middle lines stand out: 200
    // becomes 120.
    for (uint8_t* channel : {&lines.color.red, &lines.color.green, &lines.color.blue}) {
        *channel = uint8_t(float(*channel) * 0.6f + 0.5f);
    }
    // Lines on each side of the middle, which is drawn separately, as is the rim. A length of 20
    // in parts of 4 gives 5 and so 2 lines, at 4 and 8, with 2 left at the rim. Parts of 0 or less
    // give none, and the limit is applied before the conversion to an integer, which a huge
    // quotient would overflow.
    auto countLines = [](float length, float part) {
        const float count = part > 0 ? length / part : 0;
        return count < 2 * MaximumLines ? (int32_t(count) - 1) / 2 : MaximumLines;
    };
    for (int32_t i = 1; i <= countLines(grid.width, grid.columnWidth); ++i) {
        for (const float column : {-float(i) * grid.columnWidth, float(i) * grid.columnWidth}) {
            frames_.AddLine(lines, {column, 0, -z}, {column, 0, z});
        }
    }
    for (int32_t i = 1; i <= countLines(grid.depth, grid.rowDepth); ++i) {
        for (const float row : {-float(i) * grid.rowDepth, float(i) * grid.rowDepth}) {
            frames_.AddLine(lines, {-x, 0, row}, {x, 0, row});
        }
    }
    lines.color = pen.color;
    // Rim, middle and other rim in both directions, in the pen's full colour.
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        frames_.AddLine(lines, {-x, 0, side * z}, {x, 0, side * z});
        frames_.AddLine(lines, {side * x, 0, -z}, {side * x, 0, z});
    }
}

void BillboardPainter::PaintFocusPlane(FocusPlane& plane) {
    const bool isInGridMode =
        context_.focusPlanes == ViewportOptions::FocusPlanes::Grid && context_.IsFocusPlaneShown(plane);
    std::optional<Pen> pen;
    if (isInGridMode || IsSelected(plane)) pen = GetFramePen(plane);
    if (pen) {
        pen->color = context_.palette.label;
        const Grid grid{plane.Width, plane.Depth, plane.GridWidth, plane.GridDepth};
        const Matrix4f matrix = GetPlaneMatrix(plane);
        DrawGrid(*pen, matrix, grid);
        // The second pass draws only what lies behind something, as broken lines. Picking leaves
        // it out, so hidden parts of the grid can't be hit.
        if (!IsPicking()) {
            pen->stippled = true;
            pen->depthCompare = Compare::Greater;
            DrawGrid(*pen, matrix, grid);
        }
    }
    if (context_.view.widgets || IsSelected(plane)) {
        DrawIcon(plane, resources_.focusPlaneWidget, IconPlace::TowardsCamera);
    }
}

void BillboardPainter::PaintReflectionPlane(ReflectionPlane& plane) {
    std::optional<Pen> pen;
    if (IsSelected(plane)) pen = GetFramePen(plane);
    if (pen) {
        pen->color = context_.palette.label;
        const Matrix4f matrix = GetPlaneMatrix(plane);
        DrawGrid(*pen, matrix, {plane.Width, plane.Depth, 4, 4});
        // DrawGrid sets the matrix on a copy of the pen, so the posts at the corners need it here.
        pen->transform = matrix;
        for (const float x : {-plane.Width / 2, plane.Width / 2}) {
            for (const float z : {-plane.Depth / 2, plane.Depth / 2}) {
                frames_.AddLine(*pen, {x, 0, z}, {x, 0.2f, z}); // up, where it reflects
            }
        }
    }
    if (context_.view.widgets || IsSelected(plane)) {
        DrawIcon(plane, resources_.reflectionPlaneWidget, IconPlace::Above);
    }
}

// Lines start at even steps along one edge and run the length of the other, then the other way
// round. Both borders are included: 2 parts give lines at 0, 0.5 and 1. The part count divides, so
// it must be at least 1.
void BillboardPainter::DrawLattice(const Pen& pen, const Matrix4f& matrix, const Vector3f& corner, const Edge& a,
                                   const Edge& b) {
    Pen lines = pen;
    lines.transform = matrix;
    for (const auto& [edge, across] : {std::pair(a, b.vector), std::pair(b, a.vector)}) {
        for (int32_t i = 0; i <= edge.partCount; ++i) {
            const Vector3f start = corner + edge.vector * (float(i) / float(edge.partCount));
            frames_.AddLine(lines, start, start + across);
        }
    }
}

void BillboardPainter::PaintSmoke(Smoke& smoke) {
    std::optional<Pen> pen;
    if (IsSelected(smoke)) pen = GetFramePen(smoke);
    if (pen) {
        pen->color = context_.palette.label;
        const Vector3f size{smoke.Width, smoke.Height, smoke.Depth};
        constexpr int32_t MaximumParts = 100;
        constexpr float PartLength = 4;
        // From 404 on, parts of 4 would exceed the maximum of 100, so they become 40 long.
        const float coarseness = std::max({size.x, size.y, size.z}) >= (MaximumParts + 1) * PartLength ? 10.0f : 1.0f;
        auto makeEdge = [&](const Vector3f& vector) {
            const float count = vector.GetLength() / (PartLength * coarseness);
            // A side of 30 gives 7.5 and so 7 parts, each a little longer than 4. A side of 500
            // gives 12 parts. The inner limit keeps huge sizes within an integer; the clamp gives
            // flat sides one part and the largest no more than 100.
            return Edge{vector, std::clamp(int32_t(std::min(count, 1000.0f)), 1, MaximumParts)};
        };
        const Edge x = makeEdge({size.x, 0, 0}), y = makeEdge({0, size.y, 0}), z = makeEdge({0, 0, size.z});
        const Matrix4f matrix = GetMatrix(smoke);
        const Vector3f corner = size * -0.5f;
        // Each pair of edges spans a face at the lowest corner, and the third edge leads to the
        // opposite one, which makes all six.
        for (const auto& [a, b, normal] : {std::tuple(x, y, z.vector), {x, z, y.vector}, {y, z, x.vector}}) {
            DrawLattice(*pen, matrix, corner, a, b);
            DrawLattice(*pen, matrix, corner + normal, a, b);
        }
    }
    if (context_.view.widgets || IsSelected(smoke)) DrawIcon(smoke, resources_.smokeWidget, IconPlace::Center);
}

} // namespace UI::Gx
