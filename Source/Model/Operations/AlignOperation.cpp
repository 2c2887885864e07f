#include "Model/Operations/AlignOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectedBlocks.h"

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

void AlignOperation::Run(Project& project, const ExtentView& view, bool includeHidden, Axis axis, Edge edge,
                         Placement placement) {
    Document::WriteTransactionLock lock(&project);
    auto getEdge = [=](const BoundingBox& box) {
        return GetComponent(edge == Edge::Minimum   ? box.minimum
                            : edge == Edge::Maximum ? box.maximum
                                                    : box.GetCentre(),
                            axis);
    };
    std::vector<SelectedBlock> blocks = GetSelectedBlocks(project, view, includeHidden);
    BoundingBox whole;
    for (const SelectedBlock& block : blocks) whole.Union(block.extent);
    for (const SelectedBlock& block : blocks) {
        float distance = getEdge(whole) - getEdge(block.extent);
        if (distance != 0) block.Move(Along(axis, distance), placement, view);
    }
}

void SpreadEvenOperation::Run(Project& project, const ExtentView& view, bool includeHidden, Axis axis,
                              Placement placement) {
    Document::WriteTransactionLock lock(&project);
    std::vector<SelectedBlock> blocks = GetSelectedBlocks(project, view, includeHidden);
    // Of groups, only whole ones.
    std::erase_if(blocks, [](const SelectedBlock& block) { return !block.root->Selected; });
    if (blocks.size() < 3) return;
    auto getCentre = [=](const SelectedBlock& block) { return GetComponent(block.extent.GetCentre(), axis); };
    std::ranges::stable_sort(blocks, {}, getCentre);
    const float first = getCentre(blocks.front()), last = getCentre(blocks.back());
    for (size_t i = 1; i + 1 < blocks.size(); ++i) {
        float target = first + (last - first) * float(i) / float(blocks.size() - 1);
        blocks[i].Move(Along(axis, target - getCentre(blocks[i])), placement, view);
    }
}

} // namespace Model::Operations
