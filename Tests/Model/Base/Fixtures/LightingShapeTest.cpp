/*
 * Checks that one diameter sets the size of a lighting shape's bodies and of its light sphere, and
 * that light and colours follow the shape's settings. The tests share a fresh project, put a
 * single shape into it and read results back through the body model store, through streams of
 * several versions or from the state of the light sphere. That state is fetched anew for each
 * check, since it is compared before and after changes.
 */
#include "Model/Base/Fixtures/LightingShape.h"

#include "Model/Base/GeometryCheck.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

#include <numbers>

namespace Model::Base {
namespace {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

class LightingShapeTest : public testing::Test {
  protected:
    // The project takes over the shape, so the pointer is fetched back from index 0. That is right
    // as long as the shape is the project's first object.
    LightingShape* Add() {
        project->Objects.Insert(std::make_unique<LightingShape>(project.get()));
        return static_cast<LightingShape*>(project->Objects[0]);
    }
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(LightingShapeTest, IsABallOfItsDiameter) {
    LightingShape* shape = Add();
    shape->Diameter.Set(0.5f);
    Vector3f size = shape->GetExtent({}).GetSize();
    EXPECT_NEAR(size.y, 0.5f, 1e-5);
    EXPECT_NEAR(shape->Body->GetBounds({}).GetSize().x, 0.5f, 1e-5);
    // However it is turned.
    BoundingBox turned = shape->GetExtents(Matrix4f::RotationY(std::numbers::pi_v<float> / 4));
    // A cube of side 0.5 turned by 45 degrees would measure about 0.707 along x and z, so equal
    // sides show that the box is taken from the ball itself and not from a turned box.
    for (float side : {turned.GetSize().x, turned.GetSize().y, turned.GetSize().z}) EXPECT_NEAR(side, 0.5f, 1e-5);

    shape->Diameter.Set(0.1f);
    // The key grows in place: with the diameter added it finds the full body, and with the 2 added
    // after that the simple one. The order of the two steps therefore matters.
    GeometryKey key(0xBE95102A);
    EXPECT_EQ(key.Add(0.1f).GetHash(), 0x4906F9E9u);
    EXPECT_EQ(project->GetBodyModelStore()->Find(key)->GetModel().Get(), shape->Body->GetModel());
    EXPECT_EQ(key.Add(uint16_t(2)).GetHash(), 0xDBDB107Bu);
    EXPECT_EQ(project->GetBodyModelStore()->Find(key)->GetModel().Get(), shape->SimpleBody->GetModel());

    auto copy = shape->Clone(project.get());
    EXPECT_EQ(static_cast<LightingShape&>(*copy).Body->GetModel(), shape->Body->GetModel());
}

TEST_F(LightingShapeTest, KeepsItsLightInStreams) {
    LightingShape* shape = Add();
    shape->Diameter.Load(0.3f);
    shape->AuxiliaryColors.Append({0.4f, 0.4f, 0.6f});
    ExpectStable(*shape, {230000010, 2020000002, 2021000016, 2022000019});
    auto read = PassThrough(*shape, 2022000019);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Diameter, 0.3f);
    // The older version is held to 0.01 instead of the exact value, which leaves room for a
    // coarser form of the colour.
    auto old = PassThrough(*shape, 230000008);
    ASSERT_EQ(old->AuxiliaryColors.GetCount(), 1u);
    EXPECT_NEAR(old->AuxiliaryColors[0].x, 0.4f, 0.01);
}

TEST_F(LightingShapeTest, ShinesAsItIsTold) {
    LightingShape* shape = Add();
    shape->Transformation.Set(Matrix4f::Translation(1, 2, 3));
    shape->Diameter.Set(0.3f);
    EXPECT_FALSE(shape->SetControl(FixtureControl::ColorTemperature, 0, 1, false, nullptr));
    shape->MechanicalChanged(shape->GetMechanical());
    LightSphere::State state = shape->GetLightSphere()->GetState();
    EXPECT_EQ(state.Parameters.Transformation.GetTranslation(), (Vector3f{1, 2, 3}));
    // The radius is half the diameter: 0.3 / 2 = 0.15.
    EXPECT_EQ(state.Parameters.Radius, 0.15f);
    EXPECT_EQ(state.Parameters.Lumen, 500);
    shape->ThrowsLight.Set(false);
    EXPECT_FALSE(shape->GetLightSphere()->GetState().ThrowsLight);

    // These are the chromaticities of D65 white at full luminance, hence 255 in all three
    // channels.
    shape->AuxiliaryColors.Append({0.3127f, 0.3290f, 1});
    EXPECT_EQ(shape->GetControlColour(FixtureControl::Auxiliary1), Types::Color(255, 255, 255));
    EXPECT_FALSE(shape->GetControlColour(FixtureControl(9)));
}

TEST_F(LightingShapeTest, TakesItsLightAlongWithoutSimulation) {
    project->Layers.Add(std::make_unique<Layer>(project.get()));
    project->Layers[0]->FixtureSimulation.Set(false);
    LightingShape* shape = Add();
    shape->Layer.Set(project->Layers[0]);
    auto getPlace = [&] { return shape->GetLightSphere()->GetState().Parameters.Transformation.GetTranslation(); };
    shape->Transformation.Set(Matrix4f::Translation(1, 2, 3));
    EXPECT_EQ(getPlace(), (Vector3f{1, 2, 3}));
    // Motion comes on top of the placement: 2 + 5 = 7 along y.
    shape->MotionTransformation.Set(Matrix4f::Translation(0, 5, 0));
    EXPECT_EQ(getPlace(), (Vector3f{1, 7, 3}));
    // Takes back the motion first and then the placement, which leaves the light at the origin.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(getPlace(), Vector3f());
}

} // namespace
} // namespace Model::Base
