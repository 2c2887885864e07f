/*
 * Measures the selection in pieces, one for each entry in the project's own object list that has a
 * valid extent, and moves such a piece as a whole.
 */
#include "Model/Operations/SelectedBlocks.h"

#include "Model/Base/Project/Project.h"
#include "Model/Operations/TransformOperation.h"

namespace Model::Operations {

using namespace Base;

void SelectedBlock::Move(const Core::Types::Composite::Vector3f& offset, Placement placement,
                         const ExtentView& view) const {
    TransformOperation::RunOnObject(root, placement, Object::Matrix4f::Translation(offset), StateFilter::Selected, true,
                                    view);
}

std::vector<SelectedBlock> GetSelectedBlocks(Project& project, const ExtentView& view, bool includeHidden) {
    std::vector<SelectedBlock> blocks;
    for (Object* object : project.Objects) {
        // Groups pass even when not selected themselves, since some of their members may be; the
        // extent then decides whether they yield a block.
        if (object->GetObjectType() != ObjectType::Group && (!object->Selected || object->IsLabelOrHandle())) continue;
        auto extent = GetExtentOperation::RunOnObject(object, view, includeHidden);
        if (extent.valid) blocks.push_back({object, extent});
    }
    return blocks;
}

} // namespace Model::Operations
