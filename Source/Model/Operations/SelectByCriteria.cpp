/*
 * Extends or changes the selection by what objects have in common or how they relate. Some
 * operations only supply a key to SelectSameKey, where an object without a key returns nullopt.
 * The others take the write lock, visit the project to collect candidates, and change the
 * selection only after the visit, so that each decision rests on the selection as the user left
 * it. Where members may have been added, SynchronizeGroups then brings the groups into line.
 */
#include "Model/Operations/SelectByCriteria.h"

#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/SelectSameKey.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Pi;
using Core::Types::Composite::Vector3f;

// Goes from the back, so that a nested group listed after its parent is settled before the parent
// counts it. Of three members, three selected select the group and none deselects it; with one or
// two the group stays as it is.
void SynchronizeGroups(std::span<Group* const> groups) {
    for (size_t i = groups.size(); i > 0; --i) {
        Group* group = groups[i - 1];
        uint32_t selected = group->CountSelectedMembers();
        bool isWhole = selected == group->Members.GetCount();
        if (isWhole != group->Selected && (isWhole || !selected)) group->SetSelected(isWhole);
    }
}

std::vector<Group*> GetGroups(Project& project) {
    std::vector<Group*> groups;
    FunctionVisitor collector([&](Object* object) {
        if (auto* group = As<Group>(object)) groups.push_back(group);
    });
    project.VisitObjects(collector);
    return groups;
}

void SelectByLayerOperation::Run(Project& project) {
    SelectSameKey(project, [](Object* object) {
        const Layer* layer = object->Layer.Get();
        return layer ? std::optional(layer) : std::nullopt;
    });
}

// Selecting during the visit would let an object just selected pull in what it carries, depending
// on the order of the visit.
void SelectMotionControlledOperation::Run(Project& project) {
    Document::WriteTransactionLock lock(&project);
    std::vector<Object*> carried;
    FunctionVisitor collector([&](Object* object) {
        const Object* mover = object->FindMotionFixture();
        if (mover && mover->Selected) carried.push_back(object);
    });
    project.VisitObjects(collector);
    for (Object* object : carried) object->SetSelected(true);
    SynchronizeGroups(GetGroups(project));
}

void SelectByDrawingBlockNameOperation::Run(Project& project) {
    SelectSameKey(project, [](Object* object) -> std::optional<std::u16string> {
        const auto* drawing = As<Static>(object);
        if (!drawing || drawing->DrawingBlock.Get().IsEmpty()) return std::nullopt;
        // Lower case makes "Lamp" and "LAMP" the same block. Cable types below are compared
        // exactly as written.
        return std::u16string(drawing->DrawingBlock.Get().ToLower().View());
    });
}

void SelectByCableTypeOperation::Run(Project& project) {
    SelectSameKey(project, [](Object* object) -> std::optional<std::u16string> {
        // The handles go with their cable.
        auto* handle = dynamic_cast<MeasureHandle*>(object);
        // Anything that is neither a handle nor a measure ends up null here and gets no key.
        const Measure* measure = handle ? handle->GetMeasure() : dynamic_cast<Measure*>(object);
        if (!measure || measure->type != Measure::Types::Cable || measure->CableType.Get().IsEmpty()) {
            return std::nullopt;
        }
        return std::u16string(measure->CableType.Get().View());
    });
}

// --- trusses ---

namespace {

// An assembly point in the project's coordinates, so that those of different trusses can be
// compared.
struct Joint {
    Vector3f position, direction;
};

std::vector<Joint> GetJoints(const Truss& truss) {
    std::vector<Joint> joints;
    const BodyModel* model = truss.Body->GetModel();
    // Without a model there are no joints, and the truss can neither be reached nor lead on to
    // others.
    if (!model) return joints;
    for (const BodyModel::AssemblyPoint& point : model->AssemblyPoints) {
        // The position takes the whole transformation, the direction only its rotation, as moving
        // a truss doesn't change where its ends point.
        joints.push_back({Vector3f::TransformBy(point.Position, truss.Transformation),
                          Vector3f::RotateBy(point.Direction, truss.Transformation)});
    }
    return joints;
}

/// At the same place, and facing each other.
bool AreJoined(const std::vector<Joint>& a, const std::vector<Joint>& b) {
    // One matching pair is enough. Directions must be opposite to within 0.01 radians: an angle of
    // 3.135 between them leaves about 0.007 and joins, one of 3.12 leaves about 0.02 and doesn't.
    return std::ranges::any_of(a, [&](const Joint& one) {
        return std::ranges::any_of(b, [&](const Joint& other) {
            return (one.position - other.position).GetLength() < 0.001f &&
                   Pi - Vector3f::AngleBetween(one.direction, other.direction) < 0.01f;
        });
    });
}

} // namespace

// Spreads from the selected trusses through all that are joined to them, directly or through
// others. If A is selected, B touches A and C touches B, the first round moves B to the reached
// ones and the second finds C from there. Each truss moves over at most once, so the walk ends.
void SelectAdjacentTrussOperation::Run(Project& project) {
    struct Item {
        Truss* truss;
        std::vector<Joint> joints;
    };
    Document::WriteTransactionLock lock(&project);
    std::vector<Item> reached, others;
    FunctionVisitor collector([&](Object* object) {
        auto* truss = As<Truss>(object);
        if (!truss) return;
        (truss->Selected ? reached : others).push_back({truss, GetJoints(*truss)});
    });
    project.VisitObjects(collector);
    // The list grows while it is walked.
    for (size_t i = 0; i < reached.size(); ++i) {
        // The index advances only past trusses that stay, since erasing one brings the next to the
        // same position.
        for (size_t k = 0; k < others.size();) {
            if (!AreJoined(reached[i].joints, others[k].joints)) {
                ++k;
                continue;
            }
            others[k].truss->SetSelected(true);
            reached.push_back(std::move(others[k]));
            others.erase(others.begin() + std::ptrdiff_t(k));
        }
    }
    SynchronizeGroups(GetGroups(project));
}

// Moves the selection from objects to their labels. Free labels already selected are in neither
// list and stay selected. Anchors are tested during the visit, while they are still selected;
// deselecting them at once would lose their labels.
void SelectOnlyAnnotationsOperation::Run(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // The units of fixtures stay in their symbols.
    auto isFree = [](const Object* object) {
        if (object->GetObjectType() != ObjectType::Annotation) return false;
        const Object* owner = static_cast<const Annotation*>(object)->GetOwner();
        return !owner || owner->GetObjectType() != ObjectType::Fixture || owner->GetLabel() != object;
    };
    std::vector<Object*> labels, others;
    FunctionVisitor collector([&](Object* object) {
        if (!isFree(object)) {
            if (object->Selected) others.push_back(object);
            return;
        }
        const Object* anchor = static_cast<Annotation*>(object)->AnnotatedObject.Get();
        if (anchor && anchor->Selected && !object->Selected) labels.push_back(object);
    });
    project.VisitObjects(collector);
    for (Object* object : others) object->SetSelected(false);
    for (Object* label : labels) label->SetSelected(true);
}

} // namespace Model::Operations
