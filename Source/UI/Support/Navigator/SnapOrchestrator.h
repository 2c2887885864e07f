#pragma once

#include "Core/Types/Composite.h"

#include <optional>
#include <vector>

namespace UI::Support {

/// A place nearby where what is dragged fits better.
struct Snap {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class Kind : uint8_t { Line, Intersection, Vector, WorldLine };
    Kind kind;
    Matrix4f transformation; ///< of what is dragged, in the scene
    Vector3f point;          ///< where connections meet
    /// Lines that it fits to, in the scene: one or two pairs.
    std::vector<Vector3f> guides;
};

/// Finds where dragged things snap. In the plane of the view, the middle and the corners of their outline keep to
/// lines; in the scene, their connections dock onto others with the same tag. Filled anew for each step.
class SnapOrchestrator {
  public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Coordinates of the camera, in metres.
    struct ViewRect {
        Vector2f minimum, maximum;
    };
    /// Without end; its points say whether it can be seen.
    struct ViewLine {
        Vector2f a, b;
    };
    /// A direction of length 0 is none.
    struct Connection {
        Vector3f position, direction, secondDirection;
        uint32_t tag;
    };
    struct Rail {
        Vector3f a, b;
        uint32_t tag;
    };

    /// The matrix leads from the scene to the camera, the size is what the view shows at that distance.
    SnapOrchestrator(const Matrix4f& view, Vector2f size, float distance, bool isPerspective = false)
        : view_(view)
        , size_(size)
        , distance_(distance)
        , isPerspective_(isPerspective)
        , tolerance_(size.y / 40) {}

    const Matrix4f& GetViewMatrix() const { return view_; }

    // --- what stands ---
    /// The middle lines and the edges of an outline.
    void AddOutline(const ViewRect& outline);
    /// Level and upright lines through a point of the scene.
    void AddGuides(const Vector3f& point);
    void AddTarget(const Connection& target) { targets_.push_back(target); }
    void AddRail(const Rail& rail) { rails_.push_back(rail); }
    // --- what is dragged ---
    /// How far from where it stands the mouse has taken it. To be called first.
    void SetOffset(const Vector3f& offset) { offset_ = offset; }
    void AddMovingOutline(const ViewRect& outline);
    void AddMoving(const Connection& connection);

    std::optional<Snap> Find() const;

  private:
    struct Candidate;
    Vector2f ToView(const Vector3f& point) const;
    bool AreSeenTogether(const Vector3f& a, const Vector3f& b) const;
    bool FitsByOtherEnd(const Connection& target, const Connection& moving) const;
    bool IsOutside(const ViewLine& line) const;
    template<class F>
    void ForEachLine(F&& function) const;
    std::vector<Vector2f> GetReferencePoints() const;
    void FindLine(Candidate& best) const;
    void FindIntersection(Candidate& best) const;
    void FindRail(Candidate& best) const;
    void FindTarget(Candidate& best) const;

    Matrix4f view_;
    Vector2f size_;
    float distance_;
    bool isPerspective_;
    float tolerance_;
    std::vector<ViewLine> centreLines_, edgeLines_;
    std::vector<Connection> targets_, moving_;
    Vector3f offset_;
    std::vector<Rail> rails_;
    std::optional<ViewRect> movingOutline_;
};

} // namespace UI::Support
