#include "Model/Operations/MirrorOperation.h"

#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

#include <array>
#include <cmath>
#include <unordered_map>

namespace Model::Operations {

using namespace Base;
using Core::Types::Degree;
using Core::Types::Pi;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// Of a drawing, which may lie anywhere about its own place, or of a group of nothing else. The pieces of a model have
/// no mirror image, so they stay together. In other groups everything goes to its own place, as it does without them.
std::optional<Vector3f> FindModelMiddle(Object& object) {
    Matrix4f toObject = object.Transformation;
    if (!toObject.Invert()) return {};
    bool isModel = true;
    BoundingBox extent;
    FunctionVisitor look([&](const Object* each) {
        const ObjectType type = each->GetObjectType();
        isModel &= type == ObjectType::Static || type == ObjectType::Group || type == ObjectType::Annotation;
        if (type == ObjectType::Static) extent.Union(each->GetExtent({.matrix = toObject}));
    });
    Project::VisitObject(look, &object);
    // Lamps may have joined a model in its group. Those of its pieces that lie as they came go on having one middle.
    const auto* group = As<Group>(object.GetParent());
    if (object.GetObjectType() == ObjectType::Static && group && group->Selected) {
        for (const Object* each : group->Members) {
            const bool isPiece =
                each->GetObjectType() == ObjectType::Static && each->Transformation.Get() == object.Transformation;
            if (isPiece) extent.Union(each->GetExtent({.matrix = toObject}));
        }
    }
    return isModel && extent.valid ? std::optional(extent.GetCentre()) : std::nullopt;
}

float GetTrussTurn(const Truss& truss) {
    using enum Truss::Types;
    switch (truss.Type) {
    case Triangular2Way:
    case Triangular3WayBox:
    case Triangular3WayBoxDown:
    case Folding2Way:
    case Rectangular2Way:
    case Rectangular3WayBox:
    case Triangular3WayUpBox:
    case Triangular3WayUpBoxDown:
    case Ladder2Way:
    case Ladder2WayDown:
        return Pi / 2;
    case Triangular3WayDown:
    case Triangular4WayBox:
    case Triangular3WayUp:
        return Pi;
    case TriangularAngle:
    case RectangularAngle:
        return truss.CircleAngle * Degree + Pi;
    case BarSection:
    case LadderSection:
    case TriangularSection:
    case RectangularSection:
    case TriangularSectionIn:
    case TriangularSectionOut:
        return truss.CircleAngle > 0 ? std::min<float>(truss.CircleAngle, 360) * Degree + Pi : 0; // an arc
    default:
        return 0;
    }
}

/// What doesn't look the same from its left and its right does so again when it is turned as well: by how much, in
/// radians about its own Y axis.
float GetTurn(const Object& object) {
    if (auto* truss = dynamic_cast<const Truss*>(&object)) return GetTrussTurn(*truss);
    if (auto* hull = dynamic_cast<const Wizards::CylinderHull*>(&object)) return hull->Rotation * Degree + Pi;
    if (dynamic_cast<const Wizards::Arch*>(&object)) return Pi;
    if (auto* stairs = dynamic_cast<const Wizards::Staircase*>(&object)) return stairs->Rotation != 0 ? Pi : 0;
    // What travels along X has to travel the other way.
    auto* way = dynamic_cast<const MotionFixture*>(&object);
    return way && way->Type == MotionFixture::Types::Linear && way->XRange != 0 ? Pi : 0;
}

void Exchange(DocumentProperty<float>& a, DocumentProperty<float>& b) {
    const float value = a;
    if (value == b) return;
    a.Set(b);
    b.Set(value);
}

/// Parts on which the user has laid a picture, but not sideways: that would get upside down.
std::vector<Wizards::WizardPart*> GetPictures(Object& object) {
    if (object.GetObjectType() != ObjectType::Wizard) return {};
    std::vector<Wizards::WizardPart*> parts = static_cast<Wizards::Wizard&>(object).GetParts();
    std::erase_if(parts, [&](const Wizards::WizardPart* part) {
        const MaterialProperty& surface = part->Material;
        return !surface.Material || surface.MappingStyle != MaterialProperty::MappingStyles::Manual ||
               std::abs(surface.GetMappingInScene(object.Transformation).GetAxis(0).Normalized().y) > 0.7f;
    });
    return parts;
}

/// What has a side to which it winds or points gets the other one, or it would stand beside its mirrored place.
void MirrorShape(Object& object) {
    if (auto* stairs = dynamic_cast<Wizards::Staircase*>(&object); stairs && stairs->Rotation != 0) {
        stairs->Rotation.Set(-stairs->Rotation);
    } else if (auto* dome = dynamic_cast<Wizards::SphereHull*>(&object)) {
        dome->Rotation.Set(-dome->Rotation);
    } else if (auto* wall = dynamic_cast<Wizards::CylinderHull*>(&object)) {
        Exchange(wall->StartHeight, wall->EndHeight); // it was turned, so it begins at its other end
        Exchange(wall->StartThickness, wall->EndThickness);
    } else if (auto* triangle = dynamic_cast<Wizards::Triangle*>(&object)) {
        Exchange(triangle->LeftSide, triangle->RightSide);
    } else if (auto* polygon = dynamic_cast<Wizards::Polygon*>(&object)) {
        Wizards::Polygon::Points outline;
        for (const auto& point : polygon->Outline.Get()) outline.Append({-point.x, point.y});
        polygon->Outline.Set(std::move(outline));
    } else if (auto* truss = dynamic_cast<Truss*>(&object)) {
        const float turn = GetTrussTurn(*truss); // decides which arms of a corner have changed places
        Exchange(turn == Pi ? truss->CornerSouthLength : truss->CornerEastLength,
                 turn == 0 ? truss->CornerWestLength : truss->CornerNorthLength);
    } else if (auto* way = dynamic_cast<MotionFixture*>(&object); way && GetTurn(*way) != 0 && way->ZRange != 0) {
        way->ZRange.Set(-way->ZRange); // it was turned, too
    }
}

bool IsAxis(const Vector3f& normal, const Vector3f& axis) {
    return (normal - axis).GetLength() < 1e-4f;
}

class Mirror final : public Visitor {
    struct Picture {
        Core::Types::Uuid material;
        Matrix4f place; ///< in the scene
        BoundingBox shown;
    };

  public:
    Mirror(Project& project, const Vector3f& origin, const Vector3f& normal, const Vector3f& up, ModelSpace space)
        : Visitor(StateFilter::Selected)
        , normal_(normal)
        , space_(space) {
        const Vector3f side = Cross(normal, up);
        Matrix4f toPlane;
        toPlane.m[0] = normal.x, toPlane.m[4] = normal.y, toPlane.m[8] = normal.z;
        toPlane.m[1] = up.x, toPlane.m[5] = up.y, toPlane.m[9] = up.z;
        toPlane.m[2] = side.x, toPlane.m[6] = side.y, toPlane.m[10] = side.z;
        const Matrix4f flip = Matrix4f::Scaling(-1, 1, 1);
        reflection_ =
            Matrix4f::Translation(-origin) * toPlane * flip * toPlane.Transposed() * Matrix4f::Translation(origin);
        FunctionVisitor measure(
            [this](Object* object) {
                if (IsPiece(*object)) return;
                if ((middles_[object] = FindModelMiddle(*object))) model_ = object;
                for (const Wizards::WizardPart* part : GetPictures(*object)) {
                    Matrix4f toPicture = part->Material.MappingTransformation;
                    if (toPicture.Invert()) GetShown(*object, *part).Union(part->Body->GetBounds(toPicture));
                }
            },
            StateFilter::Selected);
        project.VisitObjects(measure);
    }

    void Visit(Object* object) override {
        if (object->GetObjectType() == ObjectType::Annotation) return; // follows its object
        const Matrix4f& current = object->Transformation;
        std::array<Matrix4f, 3> shown = GetOnPlots(*object);
        if (!IsPiece(*object)) {
            const std::optional<Vector3f>& found = middles_[object];
            const Vector3f middle = found.value_or(Vector3f());
            const float turn = GetTurn(*object);
            const Matrix4f flip = Matrix4f::Scaling(-1, 1, 1);
            const Matrix4f mirrored = Matrix4f::Translation(-middle) * Matrix4f::RotationY(turn) * flip *
                                      Matrix4f::Translation(middle) * current * GetSceneMatrix(*object, reflection_);
            const Matrix4f toView = GetMotion(*object);
            Matrix4f inverse = current * toView;
            model_ = found && inverse.Invert() ? object : nullptr;
            modelChange_ = inverse * mirrored * toView;
            // Panels that change places go on showing one picture together, and nobody wants its writing mirrored.
            for (Wizards::WizardPart* part : GetPictures(*object)) {
                const BoundingBox& extent = GetShown(*object, *part);
                DocumentProperty<Matrix4f>& mapping = part->Material.MappingTransformation;
                mapping.Set(flip * Matrix4f::Translation(extent.minimum.x + extent.maximum.x, 0, 0) * mapping.Get() *
                            flip * Matrix4f::RotationY(-turn));
            }
            object->Transformation.Set(mirrored);
            MirrorShape(*object);
            MirrorPlots(*object);
            const std::array<Matrix4f, 3> now = GetOnPlots(*object);
            for (size_t i = 0; i < now.size(); ++i) {
                plotChanges_[i] = shown[i].Invert() ? shown[i] * now[i] : Matrix4f();
            }
        } else {
            object->Transform(Placement::Scene, GetSceneMatrix(*object, modelChange_), TransformMode::AboutOrigin,
                              true);
            // Pieces follow these on paper as they do in the scene.
            for (size_t i = 0; i < shown.size(); ++i) {
                TransformOperation::ShowOnPlot(*object, PlotPlacements[i], shown[i] * plotChanges_[i]);
            }
        }
    }

  private:
    bool IsPiece(const Object& object) const {
        return object.FindAncestor([this](const DocumentNode* node) { return node == model_; });
    }

    /// What the selection shows of the part's picture, which may lie over many objects.
    BoundingBox& GetShown(const Object& object, const Wizards::WizardPart& part) {
        const Core::Types::Uuid material = part.Material.Material->GetIdentifier();
        const Matrix4f place = part.Material.GetMappingInScene(object.Transformation);
        auto isClose = [](float a, float b) { return std::abs(a - b) < 1e-3f; };
        for (Picture& picture : pictures_) {
            if (picture.material == material && std::ranges::equal(picture.place.m, place.m, isClose))
                return picture.shown;
        }
        return pictures_.emplace_back(Picture{material, place, {}}).shown;
    }

    static std::array<Matrix4f, 3> GetOnPlots(const Object& object) {
        auto get = [&](PlotView view) { return object.GetPlotTransformation(view, ModelSpace::Plot, true); };
        return {get(PlotView::Top), get(PlotView::Front), get(PlotView::Section)};
    }

    Matrix4f GetMotion(const Object& object) const {
        return space_ == ModelSpace::Live ? TransformOperation::GetMotion(object, StateFilter::Selected) : Matrix4f();
    }

    /// For where the object stands, what the matrix is for where the view shows it.
    Matrix4f GetSceneMatrix(const Object& object, const Matrix4f& matrix) const {
        const Matrix4f toView = GetMotion(object);
        Matrix4f toScene = toView;
        return toScene.Invert() ? toView * matrix * toScene : matrix;
    }

    /// A plot follows when the plane is seen from the side there.
    void MirrorPlots(Object& object) const {
        const Vector3f x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
        auto mirror = [&](Placement placement, float angle, Matrix4f (*rotate)(float), const Vector3f& signs) {
            const Matrix4f& current = object.FindPlacement(placement)->Get();
            if (current == Matrix4f()) return;
            const Vector3f place = current.GetTranslation();
            TransformOperation::Arrange(
                object, placement,
                rotate(-angle) * Matrix4f::Translation(place.x * signs.x, place.y * signs.y, place.z * signs.z));
        };
        auto turnAbout = [](const Matrix4f& matrix, int from, int to) {
            return std::atan2(matrix.m[4 * from + to], matrix.m[4 * from + from]);
        };
        if (IsAxis(normal_, x) || IsAxis(normal_, -z)) {
            const Matrix4f& top = object.PlotTopTransformation;
            mirror(Placement::PlotTop, -turnAbout(top, 0, 2), Matrix4f::RotationY,
                   IsAxis(normal_, x) ? Vector3f{-1, 1, 1} : Vector3f{1, 1, -1});
        }
        if (IsAxis(normal_, x) || IsAxis(normal_, y)) {
            mirror(Placement::PlotFront, turnAbout(object.PlotFrontTransformation, 0, 1), Matrix4f::RotationZ,
                   IsAxis(normal_, x) ? Vector3f{-1, 1, 1} : Vector3f{1, -1, 1});
        }
        if (IsAxis(normal_, z) || IsAxis(normal_, y)) {
            mirror(Placement::PlotSection, turnAbout(object.PlotSectionTransformation, 1, 2), Matrix4f::RotationX,
                   IsAxis(normal_, z) ? Vector3f{1, 1, -1} : Vector3f{1, -1, 1});
        }
    }

    const Vector3f normal_;
    const ModelSpace space_;
    Matrix4f reflection_;
    // As it is before anything is moved.
    std::vector<Picture> pictures_;
    std::unordered_map<const Object*, std::optional<Vector3f>> middles_;
    const Object* model_ = nullptr;       ///< the last one
    Matrix4f modelChange_;                ///< what it underwent, as the view shows it
    std::array<Matrix4f, 3> plotChanges_; ///< and as the plots do
};

} // namespace

void MirrorOperation::Run(Project& project, const Vector3f& origin, const Vector3f& normal, const Vector3f& up,
                          const ExtentView& view) {
    HangingGesture::Run(project, Placement::Scene, {}, view, [&] {
        Mirror mirror(project, origin, normal, up, view.space);
        project.VisitObjects(mirror);
    });
}

} // namespace Model::Operations
