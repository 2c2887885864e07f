#pragma once

#include "Model/Base/Geometry/BodyModel.h"

namespace Model::Base {

/// Makes the triangles of everything generated.
///
/// Lengths are metres, angles degrees. Corners run counter-clockwise as seen from the front, so a face looks along
/// (b - a) x (c - a). Bit k of a triangle's edges shows the edge from corner k to the next. Texture coordinates are
/// metres too; tangents follow them (the direction in which u grows, w = +1 when v runs along normal x tangent), and
/// normals are those of the flat face unless they are given. What isn't finite is left out, and so are
/// triangles beyond MaximumPolygons.
class BodyModelBuilder {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    static constexpr uint32_t MaximumPolygons = 4'000'000;
    /// Of a tube around, and of a grid in each direction.
    static constexpr uint32_t MaximumSections = 1000;
    /// Of a surface with sections in two directions.
    static constexpr uint32_t MaximumCells = 65'536;

    /// A tube, rod, cone or partial shell. Start and end at the same point make nothing.
    struct Tube {
        Vector3f start = {}, end = {};
        float startDiameter = 0, endDiameter = 0;
        uint32_t sides = 10;
        float cutAway = 0; ///< fraction of the circumference that is missing
        float ovality = 0; ///< 0 is round, 1 is flat
        bool startCap = true, endCap = true;
        bool startRim = true, endRim = true; ///< whether the edges around that end are drawn
        float startTilt = 0, endTilt = 0;    ///< turn the end faces out of the right angle
        float roll = 0;
        bool closeCut = false; ///< walls from the axis to both sides of the part that is missing
    };

    /// Sets another transformation for as long as it lives.
    class TransformationScope {
      public:
        TransformationScope(BodyModelBuilder& builder, const Matrix4f& transformation)
            : builder_(builder)
            , previous_(builder.transformation_) {
            builder.SetTransformation(transformation);
        }
        ~TransformationScope() { builder_.SetTransformation(previous_); }
        TransformationScope(const TransformationScope&) = delete;

      private:
        BodyModelBuilder& builder_;
        Matrix4f previous_;
    };

    BodyModelBuilder()
        : model_(new BodyModel) {}
    /// Starts from a copy: of everything, or of the triangles alone.
    BodyModelBuilder(const BodyModel& source, const Ref<ImageStore>& store, bool complete);

    /// Applies to what is added from now on, except centre and assembly data. A mirror keeps faces outward.
    void SetTransformation(const Matrix4f& transformation);
    const Matrix4f& GetTransformation() const { return transformation_; }
    /// Turns faces added from now on to the other side; given normals stay.
    void SetFlip(bool flip) { flip_ = flip; }

    /// Leaves the tangents to the renderer.
    void AddTriangle(const BodyModel::VNTEPolygon& polygon);
    void AddTriangle(const Vector3f (&corners)[3], const Vector2f (&coordinates)[3], uint8_t edges,
                     const Vector3f* normals = nullptr);
    /// A simple outline in the plane y = 0, x and z being the points' x and y. Faces -y, or +y when flipped.
    void AddPolygon(const Vector2f* points, uint32_t count, bool flip);
    /// The corners run CLOCKWISE as seen from the front.
    void AddQuad(const Vector3f (&corners)[4], const Vector2f (&coordinates)[4]);
    void AddSmoothQuad(const Vector3f (&corners)[4], const Vector3f (&normals)[4], const Vector2f (&coordinates)[4]);
    /// An upright rectangle above a line that runs from left to right as seen from its front.
    void AddWall(const Vector3f& left, const Vector3f& right, float bottom, float top, float uLeft, float uRight);
    /// A rectangle in the plane y = 0, centred on the origin, that faces -y.
    void AddFloor(float width, float depth);
    /// The parallelogram between a and b, with each line between its cells drawn once.
    void AddGrid(const Vector3f& origin, const Vector3f& a, const Vector3f& b, uint32_t columns, uint32_t rows);
    /// Centred on the origin. A size of 0 leaves one face.
    void AddBox(const Vector3f& size);
    void AddShapeBetweenPoints(const Tube& tube);
    void AddModel(const BodyModel& model);
    void AddLine(const Vector3f& start, const Vector3f& end);
    void AddMesh(const Core::Types::Composite::Mesh& mesh);

    void SetCenterPoint(const Vector3f& point);
    void AddAssemblyPoint(const Vector3f& position, const Vector3f& direction);
    void AddAssemblyLine(const Vector3f& start, const Vector3f& end);

    /// Draws the edges where faces meet at more than this angle; with `keep` it only hides the others.
    void RefineEdges(float angle, bool keep);

    /// Hands the completed model over. Nothing can be added after it.
    Ref<const BodyModel> Finish(bool discardTangents = false);

  private:
    /// Transforms the corners and puts them in the order that faces the right way. False when nothing may be added.
    bool Place(BodyModel::VNTEPolygon& polygon) const;

    Ref<BodyModel> model_;
    Matrix4f transformation_;
    bool mirrors_ = false;
    bool flip_ = false;
};

} // namespace Model::Base
