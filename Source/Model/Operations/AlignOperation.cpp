/*
 * Moves the selected blocks along one axis until an edge or the centre of each lies at a target
 * coordinate. AlignOperation and SpreadEvenOperation only work out the targets, from extents
 * measured before anything moves. Both hand their steps to the local Run, which moves the blocks
 * inside one hanging gesture and measures them again in live views.
 */
#include "Model/Operations/AlignOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/SelectedBlocks.h"

#include <cmath>

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Vector3f;

static float GetComponent(const Vector3f& vector, Axis axis) {
    return axis == Axis::X ? vector.x : axis == Axis::Y ? vector.y : vector.z;
}

static Vector3f Along(Axis axis, float distance) {
    return {axis == Axis::X ? distance : 0, axis == Axis::Y ? distance : 0, axis == Axis::Z ? distance : 0};
}

namespace {

struct Step {
    SelectedBlock block;
    float target; ///< where its edge or centre is to lie
};

/// How many motion fixtures take it along, each carried by the next.
uint32_t CountCarriers(const Step& step) {
    uint32_t most = 0;
    FunctionVisitor count([&](const Object* object) {
        if (object->MotionTransformation == Object::Matrix4f()) return; // nor do they where they carry each other
        uint32_t carriers = 0;
        while ((object = object->FindMotionFixture())) ++carriers;
        most = std::max(most, carriers);
    });
    // The whole subtree counts, since a block may hold members that ride on different fixtures.
    // The longest chain decides.
    Project::VisitObject(count, step.block.root);
    return most;
}

/// In live views carriers go first, and the others from where these have taken them. Lamps stay on their truss on plots
/// that draw it elsewhere.
void Run(Project& project, std::vector<Step> steps, const std::function<float(const BoundingBox&)>& getPlace,
         const ExtentView& view, bool includeHidden, Axis axis, Placement placement) {
    const bool isLive = view.space == ModelSpace::Live;
    // Stable, so blocks with equally many carriers keep their order.
    if (isLive) std::ranges::stable_sort(steps, {}, CountCarriers);
    HangingGesture::Run(project, placement, {}, view, [&] {
        for (Step& step : steps) {
            // A carrier that has just moved by 2 took its load along. With the old extent the load
            // would be moved by those 2 again.
            if (isLive) step.block.extent = GetExtentOperation::RunOnObject(step.block.root, view, includeHidden);
            const float distance = step.target - getPlace(step.block.extent);
            // The distance is signed: a target of 5 and a place of 3 move the block by +2. Blocks
            // already in place aren't touched.
            if (distance != 0) step.block.Move(Along(axis, distance), placement, view);
        }
    });
}

} // namespace

void AlignOperation::Run(Project& project, const ExtentView& view, bool includeHidden, Axis axis, Edge edge,
                         Placement placement) {
    Document::WriteTransactionLock lock(&project);
    // Serves for the whole selection as well as for each block, so both are measured by the same
    // edge.
    auto getEdge = [=](const BoundingBox& box) {
        return GetComponent(edge == Edge::Minimum   ? box.minimum
                            : edge == Edge::Maximum ? box.maximum
                                                    : box.GetCentre(),
                            axis);
    };
    const std::vector<SelectedBlock> blocks = GetSelectedBlocks(project, view, includeHidden);
    BoundingBox whole;
    // United before the first move, so the target stays put while blocks move. Minimum edges at 1,
    // 3 and 6 give the target 1 and the distances 0, -2 and -5.
    for (const SelectedBlock& block : blocks) whole.Union(block.extent);
    std::vector<Step> steps;
    for (const SelectedBlock& block : blocks) steps.push_back({block, getEdge(whole)});
    Operations::Run(project, std::move(steps), getEdge, view, includeHidden, axis, placement);
}

void SpreadEvenOperation::Run(Project& project, const ExtentView& view, bool includeHidden, Axis axis,
                              Placement placement) {
    Document::WriteTransactionLock lock(&project);
    std::vector<SelectedBlock> blocks = GetSelectedBlocks(project, view, includeHidden);
    // Of groups, only whole ones.
    std::erase_if(blocks, [](const SelectedBlock& block) { return !block.root->Selected; });
    // With two blocks or fewer there is nothing between the outermost. This also keeps front and
    // back from an empty list and the divisor below from zero.
    if (blocks.size() < 3) return;
    auto getCentre = [=](const BoundingBox& box) { return GetComponent(box.GetCentre(), axis); };
    // The order along the axis, not that of the selection, decides which place a block gets, so
    // blocks don't pass each other.
    std::ranges::stable_sort(blocks, {}, [&](const SelectedBlock& block) { return getCentre(block.extent); });
    const float first = getCentre(blocks.front().extent), last = getCentre(blocks.back().extent);
    std::vector<Step> steps;
    for (size_t i = 0; i < blocks.size(); ++i) {
        // Centres at 0, 1, 2 and 9 get the targets 0, 3, 6 and 9. At 0 and 1 lerp returns its ends
        // exactly, so the outermost blocks get their own centres as targets.
        steps.push_back({blocks[i], std::lerp(first, last, float(i) / float(blocks.size() - 1))});
    }
    Operations::Run(project, std::move(steps), getCentre, view, includeHidden, axis, placement);
}

} // namespace Model::Operations
