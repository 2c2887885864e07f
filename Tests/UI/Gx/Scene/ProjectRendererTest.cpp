/*
 * Edits a project and checks that its ProjectRenderer keeps up. The usual path is to change model
 * objects, call PrepareScene and then look at the BodyRenderer and its instances: their meshes,
 * bounds, materials, shadows and matrices. Instance pointers are kept across several calls of
 * PrepareScene, so an edit has to update an instance in place rather than replace it. Later tests
 * draw the meshes into small targets and count pixels, and the last one edits and draws on two
 * threads, with a read lock on the project around each frame.
 */
#include "UI/Gx/Scene/ProjectRenderer.h"

#include "Core/Log.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Box.h"
#include "UI/Gx/Scene/RenderingContext.h"
#include "UI/Gx/SceneFixture.h"

#include <thread>

namespace UI::Gx {

using Core::Types::Color;
using Model::Base::Document;
using Model::Base::ModelSpace;
using Model::Base::PlotView;
using ProjectRendererTest = SceneFixture;

TEST_F(ProjectRendererTest, FollowsEdits) {
    Prop *a = AddCube(), *b = AddCube({3, 0, 0});
    BodyRenderer& bodies = PrepareScene().GetBodies();
    const BodyRenderInstance *first = GetInstance(a), *second = GetInstance(b);
    ASSERT_EQ(bodies.GetInstances().size(), 2u);
    EXPECT_EQ(first->GetMesh(), second->GetMesh()) << "one model is one mesh";
    EXPECT_EQ(second->GetWorldBounds().center, Vector3f(3, 0, 0));

    // The rotation comes first and turns the cube about its own centre, so it leaves the centre
    // alone. The two translations add up to (0, 5, 1), and the scale of the body doubles the
    // radius.
    b->Transformation.Set(Matrix4f::RotationY(1) * Matrix4f::Translation(0, 5, 0));
    b->MotionTransformation.Set(Matrix4f::Translation(0, 0, 1));
    b->Body->Scale.Set(2);
    PrepareScene();
    EXPECT_NEAR((second->GetWorldBounds().center - Vector3f(0, 5, 1)).GetLength(), 0, 1e-5f);
    EXPECT_NEAR(second->GetWorldBounds().radius, 2 * first->GetWorldBounds().radius, 1e-5f);

    auto material = std::make_unique<Model::Base::Material>(project.get());
    material->Transparency.Set(0.5f, false);
    b->Material.Material.Set(std::move(material));
    PrepareScene();
    // The instance has to move into the transparent list when its material becomes transparent,
    // and out again below when only a value inside that same material changes.
    EXPECT_EQ(bodies.GetTransparent(), BodyRenderer::Instances{second});
    b->Material.Material->Transparency.Set(0);
    PrepareScene();
    EXPECT_TRUE(bodies.GetTransparent().empty());

    // From here on b and second must not be used, since the object and its instance are gone. One
    // of the references to the shared mesh has to go with them.
    project->Objects.Remove(b);
    PrepareScene();
    EXPECT_EQ(bodies.GetInstances().size(), 1u);
    EXPECT_EQ(first->GetMesh()->GetReferenceCount(), 2) << "the body and the cache";
}

TEST_F(ProjectRendererTest, FindsTheObjectsOfTheProject) {
    auto group = std::make_unique<Model::Base::Group>(project.get());
    group->Members.Add(std::make_unique<Model::Wizards::Box>(project.get()));
    project->Objects.Insert(std::move(group));
    project->Objects.Insert(std::make_unique<Model::Wizards::Box>(project.get()));
    project->Objects.Insert(Model::Base::ReflectionPlane::Create(project.get()));
    // Counts after a fresh PrepareScene, so that the edits made just before are included. The box
    // inside the group has to be found as well as the one at the top level.
    auto getCounts = [&] {
        ProjectRenderer& scene = PrepareScene();
        return std::pair(scene.GetBodies().GetInstances().size(), scene.GetReflectionPlanes().size());
    };
    EXPECT_EQ(getCounts(), std::pair(size_t(2), size_t(1)));
    EXPECT_TRUE(GetScene().GetBodies().GetInstances()[0]->GetMesh());
    // A new object, which brings the others up again, and one less.
    project->Objects.Insert(std::make_unique<Model::Wizards::Box>(project.get()));
    // Index 2 is the reflection plane: the group, the first box and the plane went in before the
    // new box. That leaves three boxes and no plane; a count above 3 would mean that known objects
    // were added twice.
    project->Objects.Remove(project->Objects[2]);
    EXPECT_EQ(getCounts(), std::pair(size_t(3), size_t(0)));
}

TEST_F(ProjectRendererTest, ShowsStaticsAndFocusPlanes) {
    auto wall = std::make_unique<Model::Base::Static>(project.get());
    // The static needs geometry of its own here, as the loop below expects a mesh for each
    // instance.
    ShareGeometry(*wall->Body.Get(), Model::Base::GeometryKey(1), [](auto& builder) { builder.AddBox({2, 2, 2}); });
    auto plane = Model::Base::FocusPlane::Create(project.get());
    const Model::Base::FocusPlane* added = plane.get();
    project->Objects.Insert(std::move(wall));
    project->Objects.Insert(std::move(plane));
    BodyRenderer& bodies = PrepareScene().GetBodies();
    // The focus plane is a body like the wall and is listed a second time among the focus planes.
    ASSERT_EQ(bodies.GetInstances().size(), 2u);
    for (const auto& instance : bodies.GetInstances()) EXPECT_TRUE(instance->GetMesh());
    ASSERT_EQ(bodies.GetFocusPlanes().size(), 1u);
    EXPECT_EQ(&bodies.GetFocusPlanes()[0]->GetObject(), added);
}

TEST_F(ProjectRendererTest, DrawsTrussesInTheirColor) {
    auto truss = Model::Base::Truss::CreateGeneric(project.get(), Model::Base::Truss::Types::BarSection);
    Model::Base::Truss* added = truss.get();
    project->Objects.Insert(std::move(truss));
    BodyRenderer& bodies = PrepareScene().GetBodies();
    ASSERT_EQ(bodies.GetInstances().size(), 1u);
    const BodyRenderInstance* instance = bodies.GetInstances()[0].get();
    EXPECT_TRUE(instance->GetMesh());
    // The truss has a material record although none was assigned to it here. A new colour has to
    // lead to another record on the same instance, without adding a second body.
    const MaterialRecord* material = instance->GetMaterial();
    added->Color.Set(Color(1, 2, 3));
    PrepareScene();
    EXPECT_EQ(bodies.GetInstances().size(), 1u);
    EXPECT_NE(instance->GetMaterial(), material);
}

TEST_F(ProjectRendererTest, KnowsWhatThrowsShadows) {
    auto layer = std::make_unique<Model::Base::Layer>(project.get());
    Model::Base::Layer* stage = layer.get();
    project->Layers.Insert(std::move(layer));
    auto group = std::make_unique<Model::Base::Group>(project.get());
    Model::Base::Group* outer = group.get();
    project->Objects.Insert(std::move(group));
    Prop* cube = AddCube();
    // The cube now hangs below the group, while its layer is set on the cube itself. So it can be
    // switched off by way of its parent, its own settings or the layer.
    outer->Members.MoveHere(cube, project->Objects);
    cube->Layer.Set(stage);

    // Prepares first and looks the instance up afresh, so each answer reflects the edit just
    // before it.
    auto casts = [&] {
        PrepareScene();
        return GetInstance(cube)->CastsShadow();
    };
    EXPECT_TRUE(casts());
    outer->Hidden.Set(true);
    EXPECT_FALSE(casts());
    // Hiding the group hides its member, and what is hidden casts no shadow. AffectsLight further
    // down is different: it takes away the shadow but leaves the cube visible.
    EXPECT_TRUE(GetInstance(cube)->IsHidden());
    outer->Hidden.Set(false);
    cube->AffectsLight.Set(false);
    EXPECT_FALSE(casts());
    EXPECT_FALSE(GetInstance(cube)->IsHidden());
    cube->AffectsLight.Set(true);

    auto set = std::make_unique<Model::Base::FilterSet>(project.get());
    Model::Base::FilterSet* filter = set.get();
    project->FilterSets.Insert(std::move(set));
    project->SimulatorViews.Insert(Model::Base::SimulatorView::Create(project.get(), 1, {0, 0, 9}, {}));
    Model::Base::SimulatorView* view = project->SimulatorViews[0];
    view->LayerSet.Set(filter);
    EXPECT_TRUE(casts()) << "only live views decide on the light";
    // The filter does not contain the stage layer yet. Once the view that uses it is live, the
    // cube on that layer stops casting, until the layer is added to the filter.
    view->Type.Set(Model::Base::SimulatorView::Types::Live);
    EXPECT_FALSE(casts());
    filter->Add(*stage, true);
    EXPECT_TRUE(casts());
}

TEST_F(ProjectRendererTest, TellsLampsWhetherTheirShadowsChanged) {
    Prop *far = AddCube({0, 0, -20}), *lamp = AddCube({0, 0, 0});
    BodyRenderer& bodies = PrepareScene().GetBodies();
    // Half an angle of 30 degrees, towards -Z.
    const BodyRenderer::Cone cone = {{0, 0, 0}, {0, 0, -1}, 0.5f, 0.8660254f};
    // The sphere of 5 m stands for a lamp that shines all around. It reaches neither the far cube
    // at 20 m nor the moving one in its place at 100 m.
    const BoundingSphere sphere = {{0, 0, 0}, 5};
    // The lamp's own prop is passed along to be left out of the hash; otherwise it would count as
    // a caster at the very origin of its light.
    auto getHashes = [&] {
        PrepareScene();
        return std::pair(bodies.HashShadowCasters(cone, lamp), bodies.HashShadowCasters(sphere, lamp));
    };
    // A cube reaches 0.866 m from its centre. The edge of the cone is 5.77 m from its axis at 10 m.
    const struct {
        Vector3f place;
        bool isInCone, isInSphere;
    } cases[] = {{{0, 0, -10}, true, false},  {{6.7f, 0, -10}, true, false}, {{6.9f, 0, -10}, false, false},
                 {{0, 0, 0.8f}, true, true},  {{0, 0, 0.9f}, false, true},   {{0, 0, 5.8f}, false, true},
                 {{0, 0, 5.9f}, false, false}};
    // It starts outside both volumes, so before is the state without it. Each case then compares
    // with that state rather than with the previous case.
    Prop* moving = AddCube({0, 100, 0});
    auto before = getHashes();
    // At x = 6.7 the centre is 0.93 m beyond the edge measured across the axis, which is 0.93 *
    // 0.866 = 0.80 m from the surface of the cone and within the cube's reach. At 6.9 it is 0.98 m
    // and misses. Behind the tip the reach itself decides between 0.8 and 0.9, and for the sphere
    // the limit is 5 + 0.866 = 5.866 m.
    for (const auto& [place, isInCone, isInSphere] : cases) {
        moving->Transformation.Set(Matrix4f::Translation(place));
        auto after = getHashes();
        EXPECT_EQ(after.first != before.first, isInCone) << place.x << ' ' << place.z;
        EXPECT_EQ(after.second != before.second, isInSphere) << place.x << ' ' << place.z;
    }
    // With the moving cube back in its place, the hashes have to return to their old values. They
    // must depend on what the volume contains, not on how many edits there were.
    moving->Transformation.Set(Matrix4f::Translation(0, 100, 0));
    lamp->Transformation.Set(Matrix4f::Translation(0, 0, -1));
    EXPECT_EQ(getHashes(), before) << "neither its own body nor what is elsewhere";
    // The far cube lies in the cone before and after this step, so a caster that merely moves
    // within the cone has to change the hash too.
    far->Transformation.Set(Matrix4f::Translation(0, 0, -21));
    EXPECT_NE(getHashes().first, before.first);
}

TEST_F(ProjectRendererTest, PlacesBodiesAsEachViewWantsThem) {
    auto layer = std::make_unique<Model::Base::Layer>(project.get());
    layer->PaperPriority.Load(10);
    Model::Base::Layer* back = layer.get();
    project->Layers.Insert(std::move(layer));
    // Each transformation shifts the cube along an axis or by an amount of its own, so the
    // resulting place tells which ones were applied: 1 in X for the cube, 10 in Y for motion, 100
    // in X for the plot from the top.
    Prop* cube = AddCube({1, 0, 0});
    cube->MotionTransformation.Set(Matrix4f::Translation(0, 10, 0));
    cube->PlotTopTransformation.Set(Matrix4f::Translation(100, 0, 0));
    PrepareScene();

    RenderingContext context;
    context.cameraDirection = {0, -1, 0};
    context.depthRange = 3000;
    auto getPlace = [&](ModelSpace space, PlotView projection, PassType pass) {
        context.view.modelSpace = space;
        context.view.projection = projection;
        context.pass = pass;
        return GetInstance(cube)->GetMatrix(context).GetTranslation();
    };
    const struct {
        ModelSpace space;
        PlotView projection;
        PassType pass;
        Vector3f expected;
    } cases[] = {
        {ModelSpace::Live, PlotView::Perspective, PassType::GBuffer, {1, 10, 0}},
        {ModelSpace::Live, PlotView::Free, PassType::Design, {1, 10, 0}},
        {ModelSpace::Live, PlotView::Perspective, PassType::Selection, {1, 10, 0}},
        {ModelSpace::Screen, PlotView::Top, PassType::Design, {1, 0, 0}},
        {ModelSpace::Screen, PlotView::Top, PassType::Selection, {1, 0, 0}},
        {ModelSpace::Plot, PlotView::Top, PassType::Design, {101, 0, 0}},
        {ModelSpace::Plot, PlotView::Top, PassType::Depth, {101, 0, 0}},
        {ModelSpace::Plot, PlotView::Top, PassType::PlotOrigins, {1, 0, 0}},
        {ModelSpace::Plot, PlotView::Front, PassType::Design, {1, 0, 0}},
    };
    // Motion counts only in the live space, and the plot transformation only in a plot from the
    // top. PlotOrigins leaves the latter out, which gives the place before the plot moved the
    // body.
    for (const auto& [space, projection, pass, expected] : cases) {
        EXPECT_EQ(getPlace(space, projection, pass), expected) << int(space) << int(projection) << int(pass);
    }
    cube->Layer.Set(back);
    // The priority of the layer pushes the body 1000 along the camera direction, here downwards,
    // and only in a plot. There is no PrepareScene in between, so GetMatrix has to notice the new
    // layer by itself.
    EXPECT_EQ(getPlace(ModelSpace::Plot, PlotView::Top, PassType::Design), Vector3f(101, -1000, 0));
    EXPECT_EQ(getPlace(ModelSpace::Screen, PlotView::Top, PassType::Design), Vector3f(1, 0, 0));

    // The preview shifts by 7 in Z. It applies to selected bodies only, and the live space ignores
    // it even for those.
    context.preview = {.movesSelected = true, .transformation = Matrix4f::Translation(0, 0, 7)};
    EXPECT_EQ(getPlace(ModelSpace::Screen, PlotView::Free, PassType::Design), Vector3f(1, 0, 0));
    cube->SetSelected(true);
    EXPECT_EQ(getPlace(ModelSpace::Screen, PlotView::Free, PassType::Design), Vector3f(1, 0, 7));
    EXPECT_EQ(getPlace(ModelSpace::Live, PlotView::Perspective, PassType::GBuffer), Vector3f(1, 10, 0));
}

TEST_F(ProjectRendererTest, SortsTransparentBodiesFromBackToFront) {
    std::vector<const BodyRenderInstance*> expected;
    for (float z : {-2.0f, -9.0f, -5.0f}) {
        auto material = std::make_unique<Model::Base::Material>(project.get());
        material->Transparency.Set(0.5f, false);
        Prop* cube = AddCube({0, 0, z});
        cube->Material.Material.Set(std::move(material));
        // AddCube has registered the body already, so the instance can be looked up before the
        // scene is prepared. The transparent material is taken up by PrepareScene below.
        expected.push_back(GetInstance(cube));
    }
    RenderingContext context;
    context.pass = PassType::Forward;
    // Perspective, 0.1 to 100 m.
    context.projectionMatrix = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1.001001f, -1, 0, 0, -0.1001001f, 0}};
    BodyRenderer::Instances sorted = PrepareScene().GetBodies().SortTransparent(context);
    // The cubes were added at -2, -9 and -5. The farthest comes first, which gives the indices 1,
    // 2 and 0.
    EXPECT_EQ(sorted, (BodyRenderer::Instances{expected[1], expected[2], expected[0]}));
}

TEST_F(ProjectRendererTest, DrawsTheSurfacesOfItsBodies) {
    Prop* cube = AddCube({0, 0, -3});
    // The quarter turn brings another face to the front. If normals were not turned along with the
    // body, the expected Z below would not come out.
    cube->Transformation.Set(Matrix4f::RotationX(1.5707964f) * Matrix4f::Translation(0.25f, 0, -3));
    ProjectRenderer& scene = PrepareScene();
    BodyMesh& mesh = *GetInstance(cube)->GetMesh();

    Device::Scope scope(renderer->GetDevice());
    // Draws one picture with the given commands and returns its first two targets. The record
    // callback runs after the defaults are set, so it can replace programs and culling.
    auto draw = [&](auto&& record) {
        OutputDescriptor output;
        for (int i = 0; i < 3; ++i) output.color[i].texture = MakeTarget(8, 8);
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        // Maps the depth of 3 m to 0.3 without any perspective, so sizes in pixels don't depend on
        // the distance.
        encoder.SetTransforms({}, Matrix4f::Scaling(1, 1, -0.1f));
        encoder.state.frontCounterClockwise = true;
        encoder.state.cull = CullMode::Back;
        encoder.model = GetInstance(cube)->GetWorldMatrix();
        record(encoder);
        commandBuffer.Submit();
        return std::pair(Read(*output.color[0].texture), Read(*output.color[1].texture));
    };
    auto [colors, normals] = draw([&](RenderCommandEncoder& encoder) {
        const BodyRenderer::SurfacePrograms& programs = scene.GetBodies().GetSurfacePrograms(mesh);
        encoder.state.vertexProgram = programs.gBufferVertex;
        encoder.state.fragmentProgram = programs.gBufferFragment;
        encoder.state.material = GetInstance(cube)->GetMaterial()->resource;
        mesh.DrawSurfaces(encoder);
    });
    // 8 pixels are 2 m, so the cube covers the columns 3 to 6 and the rows 2 to 5.
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) {
            // In X the cube reaches from -0.25 to 0.75, which is (-0.25 + 1) * 4 = 3 up to 7 in
            // pixels. In Y it reaches from -0.5 to 0.5, so from 2 up to 6.
            bool isCovered = x >= 3 && x <= 6 && y >= 2 && y <= 5;
            Vector4f normal = normals[size_t(y) * 8 + x];
            // Normals are stored as n / 2 + 0.5, so one that faces the viewer, (0, 0, 1), reads as
            // 0.5 in X and 1 in Z. Pixels that nothing covers stay 0.
            EXPECT_NEAR(normal.z, isCovered ? 1 : 0, 0.001f) << x << ' ' << y;
            EXPECT_NEAR(normal.x, isCovered ? 0.5f : 0, 0.001f) << x << ' ' << y;
            // The default colour is 200, which is 0.5776 in linear light and 0.5646 in ACEScg's red.
            EXPECT_NEAR(colors[size_t(y) * 8 + x].x, isCovered ? 0.5646f : 0, 0.001f) << x << ' ' << y;
        }
    }
    // The programs used below draw in plain white, so a red of exactly 1 marks a pixel that was
    // hit.
    auto countPixels = [&](auto&& record) {
        return std::ranges::count_if(draw(record).first, [](const Vector4f& pixel) { return pixel.x == 1; });
    };
    auto usePrograms = [&](RenderCommandEncoder& encoder, const ProgramPair& programs) {
        encoder.state.vertexProgram = programs.vertex;
        encoder.state.fragmentProgram = programs.fragment;
        encoder.SetColorParameters(Color::White(), 0, 0);
    };
    EXPECT_EQ(countPixels([&](RenderCommandEncoder& encoder) {
                  usePrograms(encoder, resources->viewportColor);
                  mesh.DrawShadow(encoder);
              }),
              16);
    // The outline of 4 by 4 pixels; a line lies on the border of two of them.
    auto thin = countPixels([&](RenderCommandEncoder& encoder) {
        usePrograms(encoder, resources->viewportColor);
        mesh.DrawEdges(encoder, BodyMesh::LineStyle::Thin);
    });
    EXPECT_GE(thin, 12);
    EXPECT_LE(thin, 18);
    // The ring reaches one pixel to either side of the outline: 6 by 6 pixels on the outside, less
    // the 2 by 2 that stay open in the middle.
    EXPECT_EQ(countPixels([&](RenderCommandEncoder& encoder) {
                  usePrograms(encoder, resources->viewportColorLine);
                  encoder.state.cull = CullMode::None;
                  encoder.SetVertexParameterFloat(2);
                  mesh.DrawEdges(encoder, BodyMesh::LineStyle::Wide);
              }),
              36 - 4)
        << "a ring two pixels wide";
}

/// The main thread edits while another draws. Closing the project drops everything that is left.
TEST_F(ProjectRendererTest, LetsTheProjectBeEditedBetweenFrames) {
    std::vector<Prop*> cubes;
    for (int i = 0; i < 20; ++i) cubes.push_back(AddCube({float(i), 0, 0}));
    std::atomic<bool> isRunning = true;
    std::atomic<int> frames = 0;
    std::thread views([&] {
        while (isRunning) {
            Device::Scope scope(renderer->GetDevice());
            // Held from Prepare until the frame is submitted. Without it the main thread could
            // delete a cube while the loop below walks the instances and draws their meshes.
            Document::ReadTransactionLock reading(project.get());
            GetScene().Prepare(0);
            OutputDescriptor output;
            output.color[0].texture = MakeTarget(8, 8);
            CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
            RenderCommandEncoder encoder(commandBuffer, output);
            encoder.state.vertexProgram = resources->viewportColor.vertex;
            encoder.state.fragmentProgram = resources->viewportColor.fragment;
            for (const auto& instance : GetScene().GetBodies().GetInstances()) {
                encoder.model = instance->GetWorldMatrix();
                instance->GetMesh()->DrawSurfaces(encoder);
            }
            commandBuffer.Submit();
            ++frames;
        }
    });
    // Goes on until there were at least 20 edits and 20 frames, so that both threads really
    // overlap, however slowly the first frame starts.
    for (int i = 0; i < 20 || frames < 20; ++i) {
        Prop* cube = cubes[size_t(i) % cubes.size()];
        // Every third step deletes a cube as long as more than five are left. The pointer leaves
        // the list first, because it dangles once the project has deleted the object. The first 20
        // steps delete seven cubes and leave 13.
        if (i % 3 == 0 && cubes.size() > 5) {
            std::erase(cubes, cube);
            project->Objects.Delete(cube);
        } else {
            cube->Transformation.Set(Matrix4f::Translation(0, float(i), 0));
        }
        std::this_thread::yield();
    }
    isRunning = false;
    // The other thread uses the project through GetScene, so it has to end before the project is
    // closed.
    views.join();
    project.reset();
    EXPECT_TRUE(renderer->GetDevice().GetLastError().IsNull());
}

} // namespace UI::Gx
