/*
 * Breaks generated shapes such as quads, boxes, grids, outlines and tubes down into triangles and
 * appends them to a BodyModel. The shape methods end in one of the two AddTriangle overloads,
 * which hand the triangle to Place for the limit, the transformation, the corner order and the
 * finite check. Transformation and flip are state that acts on the triangles added next, so they
 * must be set beforehand. Finish completes the model and gives it away; later calls find a null
 * model and add nothing.
 */
#include "Model/Base/Geometry/BodyModelBuilder.h"

#include "External/EarcutHelper.h"
#include "Model/Base/Geometry/EdgeRefiner.h"

namespace Model::Base {

using namespace Core::Types::Composite;
using Core::Types::Degree;
using Core::Types::Pi;
using Core::Types::Ref;

namespace {

/// Beyond this many metres products of lengths are no longer finite.
constexpr float LargestCoordinate = 1e9f;

bool IsInReach(const Vector3f& point) {
    return std::abs(point.x) <= LargestCoordinate && std::abs(point.y) <= LargestCoordinate &&
           std::abs(point.z) <= LargestCoordinate;
}

bool IsFinite(const BodyModel::VNTEPolygon& polygon) {
    return std::ranges::all_of(polygon.Polygon.vertices, IsInReach) &&
           std::ranges::all_of(polygon.Polygon.normals, [](const Vector3f& normal) { return normal.IsFinite(); }) &&
           std::ranges::all_of(polygon.TextureCoordinates,
                               [](Vector2f point) { return std::isfinite(point.x) && std::isfinite(point.y); });
}

/// A face without an area of texture gets a tangent along its first edge.
void ComputeTangents(const BodyModel::VNTEPolygon& polygon, Vector4f (&tangents)[3]) {
    const auto& [a, b, c] = polygon.Polygon.vertices;
    const auto& [textureA, textureB, textureC] = polygon.TextureCoordinates;
    Vector3f edge1 = b - a, edge2 = c - a;
    Vector2f change1 = textureB - textureA, change2 = textureC - textureA;
    float area = change1.x * change2.y - change2.x * change1.y;
    Vector3f alongU = edge1, alongV;
    if (area != 0) {
        // Solves both edges for the directions of u and v. The sign stands in for a division by
        // the area, since only directions matter afterwards and a tiny area can't blow up the
        // result. Edges x and y with texture changes (1, 0) and (0, -1) have area -1, alongU x and
        // alongV -y.
        float sign = area < 0 ? -1.f : 1.f;
        alongU = (edge1 * change2.y - edge2 * change1.y) * sign;
        alongV = (edge2 * change1.x - edge1 * change2.x) * sign;
    }
    for (int k = 0; k < 3; ++k) {
        const Vector3f& normal = polygon.Polygon.normals[k];
        // Takes out the part along the normal, so the tangent is perpendicular to it at corners
        // with smooth normals too.
        Vector3f tangent = (alongU - normal * Dot(normal, alongU)).Normalized();
        // In that example a normal of +z gives a cross product of +y against alongV -y, so w is
        // -1. Without a texture area alongV is 0 and w is +1.
        float sign = Dot(Cross(normal, tangent), alongV) < 0 ? -1.f : 1.f;
        tangents[k] = {tangent.x, tangent.y, tangent.z, sign};
    }
}

/// Rotates +z onto the direction, without a twist about it, after a roll about z.
Matrix4f GetFrame(const Vector3f& origin, const Vector3f& direction, float roll) {
    float angle = std::atan2(std::hypot(direction.x, direction.y), direction.z);
    // The axis is z x direction, which vanishes when the direction runs along z; y then stands in,
    // so that -z is still reached by a half turn.
    bool isUpright = angle < 0.00001f || angle > Pi - 0.00001f;
    Vector3f axis = isUpright ? Vector3f{0, 1, 0} : Vector3f{-direction.y, direction.x, 0};
    // The axes and the origin are rows, as for points multiplied from the left. Only the three
    // axes turn below; the origin is already in place.
    Vector3f rows[] = {{std::cos(roll), std::sin(roll), 0}, {-std::sin(roll), std::cos(roll), 0}, {0, 0, 1}, origin};
    Matrix4f frame;
    for (int i = 0; i < 4; ++i) {
        if (i < 3) rows[i].RotateAboutAxis(axis, angle);
        frame[4 * i] = rows[i].x, frame[4 * i + 1] = rows[i].y, frame[4 * i + 2] = rows[i].z;
    }
    return frame;
}

} // namespace

BodyModelBuilder::BodyModelBuilder(const BodyModel& source, const Ref<ImageStore>& store, bool complete)
    : model_(complete ? source.Clone(store) : source.CopyPolygons(store)) {}

void BodyModelBuilder::SetTransformation(const Matrix4f& transformation) {
    transformation_ = transformation;
    mirrors_ = transformation.GetDeterminant() < 0;
}

bool BodyModelBuilder::Place(BodyModel::VNTEPolygon& polygon) const {
    if (!model_ || model_->GetPolygonCount() >= MaximumPolygons) return false;
    if (transformation_ != Matrix4f()) polygon.Polygon.Transform(transformation_, false);
    // A mirror and a flip cancel out. Otherwise corners 1 and 2 change places, which reverses the
    // winding; given normals move with their corners but aren't negated.
    if (mirrors_ != flip_) {
        std::swap(polygon.Polygon.vertices[1], polygon.Polygon.vertices[2]);
        std::swap(polygon.Polygon.normals[1], polygon.Polygon.normals[2]);
        std::swap(polygon.TextureCoordinates[1], polygon.TextureCoordinates[2]);
        // Edge 1 keeps its place while 0 and 2 trade: edges 3, a-b and b-c, become 6, c-b and b-a
        // in the new order a, c, b.
        polygon.Edges = uint8_t((polygon.Edges & 2) | (polygon.Edges & 1) << 2 | (polygon.Edges >> 2 & 1));
    }
    return IsFinite(polygon);
}

void BodyModelBuilder::AddTriangle(const BodyModel::VNTEPolygon& polygon) {
    BodyModel::VNTEPolygon placed = polygon;
    // No tangents go along, so a single triangle from here makes Finish drop those of the whole
    // model.
    if (Place(placed)) model_->AddPolygon(placed);
}

void BodyModelBuilder::AddTriangle(const Vector3f (&corners)[3], const Vector2f (&coordinates)[3], uint8_t edges,
                                   const Vector3f* normals) {
    BodyModel::VNTEPolygon polygon({}, edges);
    std::ranges::copy(corners, polygon.Polygon.vertices);
    std::ranges::copy(coordinates, polygon.TextureCoordinates);
    if (normals) std::copy_n(normals, 3, polygon.Polygon.normals);
    // Place comes first because the flat normal follows from the final corner order, and the
    // tangents need that normal.
    if (!Place(polygon)) return;
    if (!normals) polygon.Polygon.ComputeNormal();
    Vector4f tangents[3];
    ComputeTangents(polygon, tangents);
    model_->AddPolygon(polygon, tangents);
}

void BodyModelBuilder::AddPolygon(const Vector2f* points, uint32_t count, bool flip) {
    // The triangles come counter-clockwise in x and y, which is clockwise from above when y becomes z.
    External::EarcutHelper::Triangulate({points, count}, [&](const Vector2f(&triangle)[3], uint8_t outlineEdges) {
        const auto& [a, b, c] = triangle;
        if (flip) {
            // The corners become c, b, a: edge 2 still joins a and c while 0 and 1 trade places,
            // so 1 (a-b) becomes 2 (b-a). The negated v keeps the texture from appearing mirrored
            // on this side.
            uint8_t edges = uint8_t((outlineEdges & 4) | (outlineEdges & 1) << 1 | (outlineEdges >> 1 & 1));
            AddTriangle({{c.x, 0, c.y}, {b.x, 0, b.y}, {a.x, 0, a.y}}, {{c.x, -c.y}, {b.x, -b.y}, {a.x, -a.y}}, edges);
        } else {
            AddTriangle({{a.x, 0, a.y}, {b.x, 0, b.y}, {c.x, 0, c.y}}, triangle, outlineEdges);
        }
    });
}

void BodyModelBuilder::AddFloor(float width, float depth) {
    float x = width / 2, z = depth / 2;
    // Two edges of each triangle: the diagonal isn't drawn.
    AddTriangle({{-x, 0, -z}, {x, 0, -z}, {x, 0, z}}, {}, 3);
    AddTriangle({{x, 0, z}, {-x, 0, z}, {-x, 0, -z}}, {}, 3);
}

void BodyModelBuilder::AddQuad(const Vector3f (&corners)[4], const Vector2f (&coordinates)[4]) {
    const auto& [a, b, c, d] = corners;
    const auto& [textureA, textureB, textureC, textureD] = coordinates;
    // Read backwards, the clockwise corners run counter-clockwise. Both triangles have the
    // diagonal b-d as edge 2, which 3 leaves undrawn.
    AddTriangle({d, c, b}, {textureD, textureC, textureB}, 3);
    AddTriangle({b, a, d}, {textureB, textureA, textureD}, 3);
}

void BodyModelBuilder::AddSmoothQuad(const Vector3f (&corners)[4], const Vector3f (&normals)[4],
                                     const Vector2f (&coordinates)[4]) {
    const auto& [a, b, c, d] = corners;
    const auto& [textureA, textureB, textureC, textureD] = coordinates;
    const Vector3f first[] = {normals[3], normals[2], normals[1]}, second[] = {normals[1], normals[0], normals[3]};
    AddTriangle({d, c, b}, {textureD, textureC, textureB}, 3, first);
    AddTriangle({b, a, d}, {textureB, textureA, textureD}, 3, second);
}

void BodyModelBuilder::AddWall(const Vector3f& left, const Vector3f& right, float bottom, float top, float uLeft,
                               float uRight) {
    const Vector3f low{0, bottom, 0}, high{0, top, 0};
    // Heights count from the y of left and right, while v takes bottom and top alone.
    AddQuad({left + high, right + high, right + low, left + low},
            {{uLeft, top}, {uRight, top}, {uRight, bottom}, {uLeft, bottom}});
}

void BodyModelBuilder::AddGrid(const Vector3f& origin, const Vector3f& a, const Vector3f& b, uint32_t columns,
                               uint32_t rows) {
    // Capping makes the cells larger, not the grid smaller, as getPoint divides by the capped
    // numbers. With 0 rows or columns the loops add nothing, so there is no division by 0.
    columns = std::min(columns, MaximumSections);
    rows = std::min(rows, MaximumSections);
    auto getPoint = [&](uint32_t i, uint32_t j) {
        return origin + a * (float(i) / float(rows)) + b * (float(j) / float(columns));
    };
    for (uint32_t i = 0; i < rows; ++i) {
        for (uint32_t j = 0; j < columns; ++j) {
            Vector3f near = getPoint(i, j), far = getPoint(i + 1, j + 1);
            // Edge 0 lies along b and edge 1 along a. A cell draws its lines at i and j and leaves
            // the far ones to its neighbours, except in the last column or row. One row of two
            // columns gives edges 1, 3 and 3, 3: seven lines, none twice.
            AddTriangle({near, getPoint(i, j + 1), far}, {}, j + 1 == columns ? 3 : 1);
            AddTriangle({far, getPoint(i + 1, j), near}, {}, i + 1 == rows ? 3 : 2);
        }
    }
}

void BodyModelBuilder::AddBox(const Vector3f& size) {
    struct Face {
        Vector3f normal, tangent;
    };
    static constexpr Face faces[] = {{{0, 1, 0}, {1, 0, 0}},  {{0, 0, -1}, {-1, 0, 0}}, {{-1, 0, 0}, {0, 0, 1}},
                                     {{1, 0, 0}, {0, 0, -1}}, {{0, 0, 1}, {1, 0, 0}},   {{0, -1, 0}, {1, 0, 0}}};
    // A negative size must not turn the faces inwards.
    const float x = std::abs(size.x) / 2, y = std::abs(size.y) / 2, z = std::abs(size.z) / 2;
    auto scale = [&](const Vector3f& v) { return Vector3f{v.x * x, v.y * y, v.z * z}; };
    auto addFace = [&](const Face& face) {
        Vector3f centre = scale(face.normal);
        // right x up points along the normal, so the corners below run clockwise from outside. A
        // size of 2, 3, 4 gives the top face a texture of 2 by 4 metres.
        Vector3f right = scale(face.tangent), up = scale(Cross(face.normal, face.tangent));
        float width = 2 * right.GetLength(), height = 2 * up.GetLength();
        AddQuad({centre - right + up, centre + right + up, centre + right - up, centre - right - up},
                {{0, height}, {width, height}, {width, 0}, {0, 0}});
    };
    // Opposite faces would coincide and the other four have no area, so one is enough.
    if (size.x == 0) {
        addFace(faces[2]);
    } else if (size.y == 0) {
        addFace(faces[0]);
    } else if (size.z == 0) {
        addFace(faces[4]);
    } else {
        for (const Face& face : faces) addFace(face);
    }
}

void BodyModelBuilder::AddShapeBetweenPoints(const Tube& tube) {
    const float length = (tube.end - tube.start).GetLength();
    const uint32_t sides = std::min(tube.sides, MaximumSections);
    // Also stops a NaN length, and guards the divisions by length and sides below.
    if (!(length > 0) || sides == 0) return;

    // Built along z from the origin.
    Matrix4f frame = GetFrame(tube.start, (tube.end - tube.start) / length, tube.roll * Degree);
    TransformationScope scope(*this, frame * transformation_);
    const float startRadius = tube.startDiameter / 2, endRadius = tube.endDiameter / 2;
    const float roundness = 1 - tube.ovality;
    // Normals of a cone lean along the axis: radii 1 and 2 over a length of 1 give 45 degrees, and
    // a round tube's normal at angle 0 is then (0.71, 0, -0.71).
    const float slope = std::atan2(endRadius - startRadius, length);
    const Vector3f startCentre, endCentre{0, 0, length};

    struct Station {
        Vector3f start, end, normal;
    };
    auto getStation = [&](uint32_t side) {
        // A closed tube ends exactly where it began.
        bool closes = side == sides && tube.cutAway == 0;
        // The sides share what is left: 12 sides with a quarter cut away take 270 / 12 = 22.5
        // degrees each.
        float angle = closes ? 0 : float(side) * (1 - tube.cutAway) * 2 * Pi / float(sides);
        float cosine = std::cos(angle), sine = std::sin(angle);
        auto getRim = [&](float radius, float tilt) {
            // The tilt shifts the rim along z in proportion to x: radius 1 at 45 degrees moves
            // angle 0 by +1 and the opposite side by -1.
            return Vector3f{radius * cosine, radius * roundness * sine, std::tan(tilt * Degree) * radius * cosine};
        };
        Vector3f normal{roundness * cosine * std::cos(slope), sine * std::cos(slope), -roundness * std::sin(slope)};
        return Station{getRim(startRadius, tube.startTilt), endCentre + getRim(endRadius, tube.endTilt),
                       normal.Normalized()};
    };
    // The wall at a cut; u grows away from the axis at the first one and towards it at the last.
    auto addWall = [&](const Station& station, float direction) {
        auto getCoordinates = [&](const Vector3f& point) {
            return Vector2f{direction * std::hypot(point.x, point.y), point.z};
        };
        const Vector2f startAxis{0, 0}, endAxis{0, length};
        const Vector2f start = getCoordinates(station.start), end = getCoordinates(station.end);
        // The two cuts face opposite ways into the gap, hence the reversed corners. The outer line
        // from start to end isn't drawn here, as the tube's sides draw it.
        if (direction > 0) {
            AddTriangle({station.end, endCentre, startCentre}, {end, endAxis, startAxis}, 3);
            AddTriangle({startCentre, station.start, station.end}, {startAxis, start, end}, 1);
        } else {
            AddTriangle({startCentre, endCentre, station.end}, {startAxis, endAxis, end}, 3);
            AddTriangle({station.end, station.start, startCentre}, {end, start, startAxis}, 2);
        }
    };

    const bool hasWalls = tube.cutAway != 0 && tube.closeCut;
    Station from = getStation(0);
    if (hasWalls) addWall(from, 1);
    float u = 0; // runs along the start's rim
    for (uint32_t side = 1; side <= sides; ++side) {
        const Station to = getStation(side);
        const float nextU = u + (to.start - from.start).GetLength();
        const Vector3f normals[][3] = {{to.normal, from.normal, from.normal}, {to.normal, to.normal, from.normal}};
        // Edge 1 is the line along the tube, drawn in any case; edge 2 is the start's rim, hence 6
        // or 2. The diagonal, edge 0, stays hidden.
        AddTriangle({to.start, from.end, from.start}, {{nextU, to.start.z}, {u, from.end.z}, {u, from.start.z}},
                    tube.startRim ? 6 : 2, normals[0]);
        AddTriangle({to.start, to.end, from.end}, {{nextU, to.start.z}, {nextU, to.end.z}, {u, from.end.z}},
                    tube.endRim ? 3 : 1, normals[1]);

        auto getCapCoordinates = [&](const Vector3f& point, float direction) {
            return Vector2f{direction * (point.x - startRadius), point.y - roundness * startRadius};
        };
        if (tube.startCap) {
            // No edges: the rim is left to the sides, and the spokes to the centre aren't drawn.
            AddTriangle({to.start, from.start, startCentre},
                        {getCapCoordinates(to.start, -1), getCapCoordinates(from.start, -1),
                         getCapCoordinates(startCentre, -1)},
                        0);
        }
        if (tube.endCap) {
            AddTriangle({from.end, to.end, endCentre},
                        {getCapCoordinates(from.end, 1), getCapCoordinates(to.end, 1), getCapCoordinates(endCentre, 1)},
                        0);
        }
        from = to;
        u = nextU;
    }
    if (hasWalls) addWall(from, -1);
}

void BodyModelBuilder::AddModel(const BodyModel& model) {
    // GetPolygon carries no colour, texture or tangents, so the triangles take the surface of an
    // untextured block here. Lines and assembly data aren't taken over.
    for (uint32_t i = 0; i < model.GetPolygonCount(); ++i) AddTriangle(model.GetPolygon(i));
}

void BodyModelBuilder::AddLine(const Vector3f& start, const Vector3f& end) {
    const Line line{Vector3f::TransformBy(start, transformation_), Vector3f::TransformBy(end, transformation_), {}};
    if (model_ && IsInReach(line.Start) && IsInReach(line.End)) model_->Lines.Append(line);
}

void BodyModelBuilder::AddMesh(const Mesh& mesh) {
    for (const Polygon3f& polygon : mesh.polygons) AddTriangle(BodyModel::VNTEPolygon(polygon, 7));
}

void BodyModelBuilder::SetCenterPoint(const Vector3f& point) {
    if (model_) model_->CenterPoint = point;
}

void BodyModelBuilder::AddAssemblyPoint(const Vector3f& position, const Vector3f& direction) {
    if (model_) model_->AssemblyPoints.Append({position, direction});
}

void BodyModelBuilder::AddAssemblyLine(const Vector3f& start, const Vector3f& end) {
    if (model_) model_->AssemblyLines.Append({start, end});
}

void BodyModelBuilder::RefineEdges(float angle, bool keep) {
    // Covers what has been added so far, so it belongs after the last triangle and before Finish,
    // which builds the edge list from the flags.
    if (model_) EdgeRefiner::Refine(*model_, angle, keep);
}

Ref<const BodyModel> BodyModelBuilder::Finish(bool discardTangents) {
    if (!model_) return nullptr;
    // Models that were added may have none.
    const bool isIncomplete = model_->Tangents.GetCount() != model_->Positions.GetCount();
    // Released before the model is finished, so that its hashes are taken without them.
    if (discardTangents || isIncomplete) model_->Tangents.Release();
    model_->Finish();
    return std::exchange(model_, nullptr);
}

} // namespace Model::Base
