#include "Benchmarks/Measure.h"
#include "Model/Base/Labels/ReportItem.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectByCriteria.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"

using Core::Types::Composite::Matrix4f;
using namespace Model::Base;
using namespace Model::Operations;

namespace {

const Matrix4f Turn = Matrix4f::RotationY(0.1f);

/// One object in a hundred is on a layer of its own.
Project& MakeProject(int objects) {
    Project& made = *Project::Create().release();
    Document::WriteTransactionLock lock(&made);
    for (int i = 0; i < 2; ++i) made.Layers.Add(std::make_unique<Layer>(&made));
    for (int i = 0; i < objects; ++i) {
        auto item = std::make_unique<ReportItem>(&made);
        item->Layer.Set(made.Layers[i % 100 == 99], false);
        made.Objects.Add(std::move(item));
    }
    return made;
}

Project& GetProject() {
    static Project& project = MakeProject(20000);
    return project;
}

void TransformSelection(benchmark::State& state) {
    static Project& project = MakeProject(2000);
    for (Object* object : project.Objects) object->SetSelected(true);
    for (auto _ : state) {
        TransformOperation::Run(project, Placement::Scene, Turn);
        project.GetUndo().Clear();
    }
}

struct Item {
    virtual ~Item() = default;
    virtual void Multiply(const Matrix4f& matrix, std::vector<std::unique_ptr<Item>>& steps) {
        steps.push_back(std::make_unique<Item>(*this));
        placement = placement * matrix;
    }
    void* owner[3] = {};
    Matrix4f placement;
};

void MultiplyMatrices(benchmark::State& state) {
    std::vector<std::unique_ptr<Item>> items;
    for (int i = 0; i < 2000; ++i) items.push_back(std::make_unique<Item>());
    for (auto _ : state) {
        std::vector<std::unique_ptr<Item>> steps;
        for (auto& item : items) item->Multiply(Turn, steps);
        benchmark::DoNotOptimize(steps.data());
    }
}

void SelectByLayer(benchmark::State& state) {
    Selection::Clear(GetProject());
    GetProject().Objects[99]->SetSelected(true);
    for (auto _ : state) SelectByLayerOperation::Run(GetProject());
}

void VisitAll(benchmark::State& state) {
    GetProject();
    for (auto _ : state) {
        uint32_t count = 0;
        FunctionVisitor visitor([&](Object* object) { count += object->Layer.Get() != nullptr; });
        GetProject().VisitObjects(visitor);
        benchmark::DoNotOptimize(count);
    }
}

void MoveToLayer(Project& project) {
    Document::WriteTransactionLock lock(&project);
    for (Object* object : project.Objects) object->Layer.Set(project.Layers[1]);
}

void Duplicate(Project& project) {
    Selection::DuplicateSelected(project, {1, 0, 0}, {}, {}, 1);
}

/// An edit of all objects and its undo, in one project or shared out among several.
template<void Edit(Project&), int Projects>
void EditAll(benchmark::State& state) {
    static Project* projects[Projects];
    if (!projects[0]) std::ranges::generate(projects, [] { return &MakeProject(20000 / Projects); });
    for (auto _ : state) {
        for (Project* project : projects) {
            for (Object* object : project->Objects) object->SetSelected(true);
            Edit(*project);
            project->GetUndo().Undo();
        }
    }
}

} // namespace

// The matrices are a third of it. The rest tells the views three times: that a property, the picture and the light have
// changed.
const ::Measure transform =
    ::Measure::AtMost("TransformOperation over matrices", 3.5, TransformSelection, MultiplyMatrices);
const ::Measure selectByLayer = ::Measure::AtMost("SelectByLayerOperation over one visit", 2, SelectByLayer, VisitAll);

// One large project against four small ones, so that both sides go through equally much memory. With the square of the
// objects it would take four times as long.
template<void Edit(Project&)>
::Measure GrowsWithObjects(const char* name, double bound = 1.25) {
    return ::Measure::AtMost(name, bound, EditAll<Edit, 1>, EditAll<Edit, 4>);
}
const ::Measure moveToLayer = GrowsWithObjects<MoveToLayer>("Layer over four small projects");
const ::Measure deleteAll = GrowsWithObjects<Selection::DeleteSelected>("Delete over four small projects");
// New objects also take what time the heap needs, which is never the same twice.
const ::Measure duplicate = GrowsWithObjects<Duplicate>("Duplicate over four small projects", 1.75);
