/*
 * Changes the geometry of what is selected, with the project locked for writing. Two operations
 * share a helper that opens a builder on a static's model, lets a lambda work on it and stores the
 * finished result as the static's new model. The third first collects suitable measures in a visit
 * to the project, then gives each a further handle.
 */
#include "Model/Operations/EditGeometry.h"

#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/SelectingEdit.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// Gives every selected static the model that the function builds out of its own.
template<class F>
static void RebuildStatics(Project& project, bool complete, F&& build) {
    Document::WriteTransactionLock lock(&project);
    for (Object* object : GetSelectionObjectsOperation::Run(project)) {
        auto* drawing = As<Static>(object);
        const BodyModel* model = drawing ? drawing->Body->GetModel() : nullptr;
        if (!model) continue;
        BodyModelBuilder builder(*model, project.GetImageStore(), complete);
        // A build that returns false leaves the static with the model it had, and nothing new gets
        // into the store.
        if (!build(builder, *drawing, *model)) continue;
        drawing->Body->StoredModel.Set(StoredBodyModel::Create(builder.Finish(), project.GetBodyModelStore()));
    }
}

void EdgeRefineOperation::Run(Project& project) {
    RebuildStatics(project, true, [](BodyModelBuilder& builder, const Static&, const BodyModel&) {
        builder.RefineEdges(0.1f, true);
        return true;
    });
}

void ConvertLinesToPipesOperation::Run(Project& project) {
    constexpr float Diameter = 0.1f; // metres
    RebuildStatics(project, false, [](BodyModelBuilder& builder, const Static& drawing, const BodyModel& model) {
        // The tubes are built in the drawing's own units: with a DrawingUnit of 0.001, 0.1 metres
        // become 100. A unit of zero gives infinity, which the next line turns away.
        const float diameter = Diameter / drawing.DrawingUnit;
        if (model.Lines.IsEmpty() || !std::isfinite(diameter)) return false;
        for (const Line& line : model.Lines) {
            // A line without length has no direction along which a tube could run.
            if (line.Start == line.End) continue;
            builder.AddShapeBetweenPoints(
                {.start = line.Start, .end = line.End, .startDiameter = diameter, .endDiameter = diameter, .sides = 8});
        }
        return true;
    });
}

// --- measures ---

namespace {

bool IsSelected(const MeasureHandle* handle) {
    return handle->Selected;
}

// Needs at least two handles, exactly one of them selected: the search result is dereferenced
// unchecked, and a lone handle would make index - 1 wrap around. SplitOperation::Run sees to both.
void Split(Measure& measure) {
    std::vector<MeasureHandle*> handles(measure.Handles.begin(), measure.Handles.end());
    auto selected = std::ranges::find_if(handles, IsSelected);
    const uint32_t index = uint32_t(selected - handles.begin());
    const bool isLast = index + 1 == handles.size();

    // Between the handle and the next, or beyond the last one.
    auto getPosition = [&](size_t i) { return handles[i]->Transformation.Get().GetTranslation(); };
    Vector3f from = getPosition(isLast ? index - 1 : index), to = getPosition(isLast ? index : index + 1);
    Vector3f direction = to - from;
    const float length = direction.GetLength();
    // Handles in the same place leave the direction undivided, so the new one lands on top of
    // them.
    if (length > 0) direction = direction / length;
    auto added = std::make_unique<MeasureHandle>(&measure);
    MeasureHandle* handle = added.get();
    // With handles at 0 and 1, selecting the first gives 0.3, selecting the last gives 1.3. At 0
    // and 0.4, half the length is less, so the first gives 0.2.
    Vector3f position = (isLast ? to : from) + direction * std::min(0.3f, length / 2);
    handle->Transformation.Load(Matrix4f::Translation(position));

    (*selected)->SetSelected(false);
    measure.Handles.InsertAt(std::move(added), index + 1);
    measure.UnitAnnotations.InsertAt(std::make_unique<MeasureAnnotation>(&measure), index + 1);
    handle->SetSelected(true);
}

} // namespace

void SplitOperation::Run(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Collected first, as Split inserts handles into the tree that the visit is walking through.
    std::vector<Measure*> measures;
    FunctionVisitor collector([&](Object* object) {
        auto* measure = As<Measure>(object);
        if (!measure) return;
        using enum Measure::Types;
        const bool isSplit = measure->Handles.GetCount() > 1 && measure->Handles.CountIf(IsSelected) == 1;
        if (isSplit && (measure->type == Distance || measure->type == Cable)) measures.push_back(measure);
    });
    project.VisitObjects(collector);
    if (measures.empty()) return;
    const SelectingEdit selecting(project);
    for (Measure* measure : measures) Split(*measure);
}

} // namespace Model::Operations
