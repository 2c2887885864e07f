/*
 * Swaps statics and trusses for clones of a given truss, and holds the two helpers that other
 * replacements share. Run collects its targets, then for each one clones the truss, copies the old
 * object's properties, adjusts placement or look, and lets ReplaceObject exchange the two. The
 * order matters: the clone must be complete before references and list membership pass to it.
 */
#include "Model/Operations/ReplaceWithTrussOperation.h"

#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::Matrix4f;

// An identity matrix counts as not placed yet. Labels with any other placement in a plot keep it.
void PlaceNewLabels(const Object& object) {
    TransformOperation::ForEachLabel(object, [](Object& label) {
        for (Placement plot : PlotPlacements) {
            if (label.FindPlacement(plot)->Get() == Matrix4f()) label.ResetPlotTransformation(plot, false);
        }
    });
}

// The replacement goes into the list the old object was in, that of its group or else the
// project's. The parent is therefore looked up before the old object is removed.
void ReplaceObject(Project& project, Object* old, std::unique_ptr<Object> replacement) {
    if (old->GetClassCode() != replacement->GetClassCode()) PlaceNewLabels(*replacement);
    old->ReplaceReferences(replacement.get());
    Group* group = As<Group>(old->GetParent());
    auto& list = group ? group->Members : project.Objects;
    list.Remove(old);
    list.Insert(std::move(replacement));
}

/// Around the middle of a drawing's model, and turned as its block was.
static Matrix4f GetPlacement(const Static& drawing) {
    return drawing.DrawingBlockRotation.Get() * Matrix4f::Translation(drawing.Body->GetBounds({}).GetCentre()) *
           drawing.Transformation.Get().Normalize();
}

/// Of an editable truss the user chose no more than the type: it keeps colour and sizes, and goes on joining.
static void KeepLook(Truss& old, Truss& truss) {
    if (!truss.editable) return;
    truss.Color.Load(old.Color);
    std::vector sizes = {&Truss::SectionWidth, &Truss::SectionHeight, &Truss::TubeDiameter, &Truss::BraceDiameter};
    // Circles and trusses without a section length are left out, so a length passes only between
    // two straight pieces.
    auto isStraight = [](const Truss& each) { return each.CircleAngle == 0 && each.SectionLength > 0; };
    if (isStraight(old) && isStraight(truss)) sizes.push_back(&Truss::SectionLength);
    for (auto size : sizes) (truss.*size).Load(old.*size);
    const TrussType *from = TrussType::Find(old.Type), *to = TrussType::Find(truss.Type);
    if (!from || !to) return;
    // Only arms that both types have take over a length; an arm that just the new type has keeps
    // the clone's own.
    to->ForEachArm([&](TrussShape::Arm arm, TrussShape::Arm) {
        if (from->HasArm(arm)) truss.GetArmLength(arm).Load(old.GetArmLength(arm));
    });
}

void ReplaceWithTrussOperation::Run(Project& project, StateFilter filter, const Truss& truss) {
    Document::WriteTransactionLock lock(&project);
    // Targets are gathered first, because replacing changes the very lists that the visit goes
    // through.
    std::vector<Object*> objects;
    FunctionVisitor collector(
        [&](Object* object) {
            ObjectType type = object->GetObjectType();
            if (type == ObjectType::Static || type == ObjectType::Truss) objects.push_back(object);
        },
        filter);
    project.VisitObjects(collector);
    if (objects.empty()) return;
    const SelectingEdit selecting(project);
    for (Object* object : objects) {
        std::unique_ptr<Object> copy = truss.Clone(&project);
        Object* added = copy.get();
        copy->CopyProperties(*object, Object::CopyIdentifier | Object::CopyState);
        if (const auto* drawing = As<Static>(object)) {
            // Loaded after CopyProperties, so that this placement is the one that remains.
            copy->Transformation.Load(GetPlacement(*drawing));
        } else {
            KeepLook(*static_cast<Truss*>(object), *static_cast<Truss*>(added));
        }
        ReplaceObject(project, object, std::move(copy));
        Selection::SelectSubtree(added, true);
    }
}

} // namespace Model::Operations
