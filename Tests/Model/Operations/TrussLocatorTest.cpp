/*
 * Checks the order into which lamps are sorted along the trusses that carry them. Each test adds
 * trusses and lamps to a project, which owns them, and keeps plain pointers to the lamps. A
 * TrussLocator made from that project then sorts these pointers in place. It is created only after
 * everything has been added.
 */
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
            // The place is turned together with the truss, so the lamps keep their spots along it,
            // 0.5, -0.5 and 0, which are out of order to begin with.
            lamp->Transformation.Load(Matrix4f::Translation(Vector3f::TransformBy(place, turn)));
            lamps.push_back(lamp.get());
            project->Objects.Add(std::move(lamp));
        }
        TrussLocator(*project).SortLamps(lamps);
        // Compares only how far each lamp lies along the expected direction; the offsets of 0.1 to
        // the sides don't enter into it.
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
    // Reversed so that leaving the lamps untouched would fail. Sorting by x alone would fail too,
    // since it would put the lamps at -0.5 on both bars before those at 0.5.
    std::ranges::reverse(lamps);
    TrussLocator(*project).SortLamps(lamps);
    EXPECT_EQ(lamps, expected);
}

TEST(TrussLocatorTest, SortsLampsAlongAnArc) {
    std::unique_ptr<Project> project = Project::Create();
    auto arc = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
    arc->CircleAngle.Set(180);
    arc->CircleDiameter.Set(8);
    // Comes after angle and diameter are set, so that the geometry is built from them.
    arc->BuildGeometry();
    project->Objects.Add(std::move(arc));
    std::vector<Object*> lamps;
    for (float angle : {0.1f, 0.2f, 1.0f, 2.0f, 2.5f}) { // from right to left
        auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
        const float radius = lamps.empty() ? 3.5f : 3.8f; // the first on the inner tube
        lamp->Transformation.Load(Matrix4f::Translation(radius * std::cos(angle), -0.3f, radius * std::sin(angle)));
        lamps.push_back(lamp.get());
        project->Objects.Add(std::move(lamp));
    }
    // This is the order of x: about -3.04, -1.58, 2.05, 3.48 and 3.72. By angle alone lamps[1]
    // would come before lamps[0], but 3.5 * cos(0.1) is less than 3.8 * cos(0.2).
    const std::vector<Object*> expected = {lamps[4], lamps[3], lamps[2], lamps[0], lamps[1]};
    TrussLocator(*project).SortLamps(lamps);
    EXPECT_EQ(lamps, expected);
}

TEST(TrussLocatorTest, KeepsTheOrderOfLampsRoundACircle) {
    std::unique_ptr<Project> project = Project::Create();
    for (float x : {-1.0f, 1.0f}) { // two pieces that lead through its middle
        auto bar = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        bar->Transformation.Load(Matrix4f::Translation(x, 0, 0));
        project->Objects.Add(std::move(bar));
    }
    for (int i = 0; i < 4; ++i) {
        auto quarter = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        quarter->CircleAngle.Set(90);
        // Turns of 0, 90, 180 and 270 degrees join the four quarters into a closed ring.
        quarter->Transformation.Load(Matrix4f::RotationY(float(i) * Pi / 2));
        quarter->BuildGeometry();
        project->Objects.Add(std::move(quarter));
    }
    std::vector<Object*> lamps;
    for (int i = 0; i < 12; ++i) {
        auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::MovingHead);
        // Moved out to 3 first and then turned by 30 degrees per lamp, so that twelve go once
        // round the ring. Turned before being moved, they would all hang at one place.
        lamp->Transformation.Load(Matrix4f::Translation(3, -0.3f, 0) * Matrix4f::RotationY(float(i) * Pi / 6));
        lamps.push_back(lamp.get());
        project->Objects.Add(std::move(lamp));
    }
    // A closed ring has no end to start from, so the order given is the order expected, despite
    // the two pieces that cross the middle.
    const std::vector<Object*> expected = lamps;
    TrussLocator(*project).SortLamps(lamps);
    EXPECT_EQ(lamps, expected);
}

} // namespace
} // namespace Model::Operations
