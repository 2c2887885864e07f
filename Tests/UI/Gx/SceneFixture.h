/*
 * Gives each test a project of its own, while the global resources are shared by the whole suite.
 * Tests add cubes, edit them through the model, call PrepareScene and then look at instances.
 */
#pragma once

#include "Model/Base/Views/RenderingSettings.h"
#include "UI/Gx/Gpu/GpuTest.h"
#include "UI/Gx/Prop.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Shaders/ShaderRunner.h"

namespace UI::Gx {

/// A project and its mirror on the graphics card.
class SceneFixture : public ShaderRunner {
  protected:
    /// Pictures are the same on every machine.
    SceneFixture() { project->RenderingSettings->Quality.Load(Model::Base::RenderingSettings::Qualities::Medium); }

    static void SetUpTestSuite() {
        const Gpu::FailingLog log; // names the resource that is missing
        // The base class comes first, since the resources need its renderer. TearDownTestSuite
        // goes the other way round and drops them before the renderer.
        ShaderRunner::SetUpTestSuite();
        resources = GlobalResources::Create(*renderer);
        ASSERT_TRUE(resources);
    }
    static void TearDownTestSuite() {
        resources.reset();
        ShaderRunner::TearDownTestSuite();
    }

    // Registers the body with the scene at once, so GetInstance works before the first
    // PrepareScene. The project owns the prop; the pointer returned is valid until the prop is
    // deleted.
    Prop* AddCube(const Vector3f& position = {}) {
        auto prop = std::make_unique<Prop>(project.get());
        Prop* added = prop.get();
        added->Transformation.Load(Matrix4f::Translation(position));
        project->Objects.Insert(std::move(prop));
        Device::Scope scope(renderer->GetDevice());
        GetScene().GetBodies().Add({.object = added, .body = added->Body.Get(), .material = &added->Material});
        return added;
    }

    ProjectRenderer& GetScene() { return ProjectRenderer::Get(*project, *resources); }
    /// As of now.
    ProjectRenderer& PrepareScene() {
        Device::Scope scope(renderer->GetDevice());
        // Released on return, so the caller can edit the project again afterwards.
        Model::Base::Document::ReadTransactionLock reading(project.get());
        GetScene().Prepare(0);
        return GetScene();
    }

    static const BodyRenderInstance* GetInstance(const Prop* prop) {
        // The cast checks nothing and relies on this key being used for a BodyRenderInstance.
        return static_cast<BodyRenderInstance*>(prop->FindExtension(BodyRenderInstance::ExtensionKey));
    }

    static inline std::unique_ptr<GlobalResources> resources;
    std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();

  private:
    const Gpu::FailingLog log_;
};

} // namespace UI::Gx
