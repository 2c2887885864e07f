#include "Model/Operations/TrussLocator.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Pi;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

TEST(TrussLocatorTest, SortsLampsAlongTheirTruss) {
    // To the right, to the front and down. Each lamp hangs on another side.
    const struct {
        Matrix4f turn;
        Vector3f way;
    } trusses[] = {
        {{}, {1, 0, 0}}, {Matrix4f::RotationY(Pi / 2), {0, 0, 1}}, {Matrix4f::RotationZ(Pi / 2), {0, -1, 0}}};
    for (const auto& [turn, way] : trusses) {
        std::unique_ptr<Project> project = Project::Create();
        auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        truss->Transformation.Load(turn);
        project->Objects.Add(std::move(truss));
        std::vector<Object*> lamps;
        for (const Vector3f& place : {Vector3f{0.5f, 0, -0.1f}, Vector3f{-0.5f, 0, 0}, Vector3f{0, 0, 0.1f}}) {
            auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
            lamp->Transformation.Load(Matrix4f::Translation(Vector3f::TransformBy(place, turn)));
            lamps.push_back(lamp.get());
            project->Objects.Add(std::move(lamp));
        }
        TrussLocator(*project).SortLamps(lamps);
        EXPECT_TRUE(std::ranges::is_sorted(
            lamps, {}, [&](const Object* lamp) { return Dot(lamp->Transformation.Get().GetTranslation(), way); }));
    }
}

TEST(TrussLocatorTest, SortsLampsBarByBar) {
    std::unique_ptr<Project> project = Project::Create();
    std::vector<Object*> lamps;
    for (float z : {0.0f, 0.4f}) {
        auto bar = Truss::CreateGeneric(project.get(), Truss::Types::BarSection);
        bar->Transformation.Load(Matrix4f::Translation(0, 0, z));
        project->Objects.Add(std::move(bar));
        for (float x : {-0.5f, 0.5f}) {
            auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
            lamp->Transformation.Load(Matrix4f::Translation(x, -0.1f, z));
            lamps.push_back(lamp.get());
            project->Objects.Add(std::move(lamp));
        }
    }
    const std::vector<Object*> expected = lamps;
    std::ranges::reverse(lamps);
    TrussLocator(*project).SortLamps(lamps);
    EXPECT_EQ(lamps, expected);
}

TEST(TrussLocatorTest, SortsLampsAlongAnArc) {
    std::unique_ptr<Project> project = Project::Create();
    auto arc = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
    arc->CircleAngle.Set(180);
    arc->CircleDiameter.Set(8);
    arc->BuildGeometry();
    project->Objects.Add(std::move(arc));
    std::vector<Object*> lamps;
    for (float angle : {0.5f, 1.0f, 2.0f, 2.5f}) { // from right to left
        auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
        lamp->Transformation.Load(Matrix4f::Translation(3.8f * std::cos(angle), -0.3f, 3.8f * std::sin(angle)));
        lamps.push_back(lamp.get());
        project->Objects.Add(std::move(lamp));
    }
    const std::vector<Object*> expected(lamps.rbegin(), lamps.rend());
    TrussLocator(*project).SortLamps(lamps);
    EXPECT_EQ(lamps, expected);
}

} // namespace
} // namespace Model::Operations
