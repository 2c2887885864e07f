/*
 * Gives layers, motion fixtures, materials, mappings, plot placements and patches to many objects
 * at once. Most operations pass a small function to Edit, which visits the objects that pass a
 * filter within one write transaction. SetMotionFixtureOperation takes a list of objects instead
 * and goes through their subtrees. Mappings given in the space of a view are converted for each
 * object with GetShift.
 */
#include "Model/Operations/AssignOperations.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/TrussLocator.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;

/// One edit for all objects that pass.
template<class F>
static void Edit(Project& project, StateFilter filter, F&& change) {
    // Held during the whole visit, so the changes of all objects belong to one transaction.
    Document::WriteTransactionLock lock(&project);
    FunctionVisitor visitor(std::forward<F>(change), filter);
    project.VisitObjects(visitor);
}

void SetLayerOperation::Run(Project& project, StateFilter filter, Layer* layer) {
    Edit(project, filter, [=](Object* object) {
        if (!object->IsLabelOrHandle()) object->Layer.Set(layer); // these stay with their owners
    });
}

/// Lamps on the trusses among them, but for those that something else carries.
static std::vector<Object*> FindHanging(std::span<Object* const> objects) {
    auto isAmong = [&](const DocumentNode* node) { return std::ranges::find(objects, node) != objects.end(); };
    // The list must not be empty; the caller checks that.
    Project& project = *objects.front()->GetProject();
    const TrussLocator trusses(project);
    std::vector<Object*> lamps;
    FunctionVisitor collect([&](Object* object) {
        const Object* truss = dynamic_cast<LightingFixture*>(object) ? trusses.FindTruss(*object) : nullptr;
        // A truss also counts when it lies within one of the objects, such as a group that was
        // passed as a whole.
        const bool isTaken = truss && (isAmong(truss) || truss->FindAncestor(isAmong));
        // A lamp goes along only if it rides on the same fixture as its truss, or both ride on
        // none. One that hangs from a hoist of its own stays there.
        if (isTaken && object->FindMotionFixture() == truss->FindMotionFixture()) lamps.push_back(object);
    });
    project.VisitObjects(collect);
    return lamps;
}

void SetMotionFixtureOperation::Run(std::span<Object* const> objects, Object* motionFixture) {
    if (objects.empty()) return;
    Document::WriteTransactionLock lock(objects.front()->GetDocument());
    // Found before anything changes: once a truss had its new fixture, its lamps would still have
    // the old one and fail the comparison in FindHanging.
    const std::vector<Object*> lamps = FindHanging(objects);
    auto* fixture = static_cast<DocumentNode*>(motionFixture);
    FunctionVisitor visitor([=](Object* object) {
        // If a group holds the hoist it is to ride on, the group and the hoist are left out, but
        // the other members of the group still get the hoist.
        bool holds = object == fixture ||
                     (fixture && fixture->FindAncestor([=](const DocumentNode* node) { return node == object; }));
        if (!holds && !object->IsLabelOrHandle()) object->MotionFixture.SetNode(fixture, true);
    });
    for (Object* object : objects) Project::VisitObject(visitor, object);
    for (Object* lamp : lamps) Project::VisitObject(visitor, lamp);
}

// --- materials ---

/// Hands over each material with the part of a parametric object that it is for, null for other objects.
template<class F>
static void ForEachMaterial(Object* object, F&& visit) {
    switch (object->GetObjectType()) {
    case ObjectType::Static:
        visit(static_cast<Static*>(object)->Material, nullptr);
        break;
    case ObjectType::Truss:
        visit(static_cast<Truss*>(object)->Material, nullptr);
        break;
    case ObjectType::Wizard:
        // A wizard has one material for each part, so the function may be called several times for
        // one object, or not at all.
        for (Wizards::WizardPart* part : static_cast<Wizards::Wizard*>(object)->GetParts()) {
            if (part->TakesMaterial()) visit(part->Material, part);
        }
        break;
    default:
        break;
    }
}

void SetMaterialOperation::Run(Project& project, StateFilter filter, const Material* material, uint32_t role) {
    // Spans both the edit and the cleanup at the end, not just the visit.
    Document::WriteTransactionLock lock(&project);
    Edit(project, filter, [=](Object* object) {
        ForEachMaterial(object, [=](MaterialProperty& property, const Wizards::WizardPart* part) {
            // A part is matched by its own role, an object of one piece by its class code.
            if (role && (part ? part->GetRole() : object->GetClassCode()) != role) return;
            const Material* old = property.Material.Get();
            // Compared by identifier, since the project may hold its own copy of the material that
            // is handed in. The pointer comparison below covers null on both sides.
            const bool isSame = old && material && old->GetIdentifier() == material->GetIdentifier();
            if (isSame || old == material) return; // it lies where it was put
            property.SetMaterial(material, true);
            if (part && material) {
                // The old mapping was made for another material, so the part starts from the
                // default for the new one. Taking a material away leaves the mapping as it is.
                property.MappingTransformation.Set(object->GetDefaultMaterialMapping(*material));
                // Where a picture filled the surface, another would be smeared.
                if (property.MappingStyle != MaterialProperty::MappingStyles::Automatic) {
                    property.MappingStyle.Set(MaterialProperty::MappingStyles::Automatic);
                }
            }
        });
    });
    // Comes last, because a generator can only be found unused after the materials have been
    // replaced.
    TextureGenerator::RemoveUnused(project);
}

void SetMaterialMappingStyleOperation::Run(Project& project, StateFilter filter,
                                           MaterialProperty::MappingStyles style) {
    Edit(project, filter, [=](Object* object) {
        // Trusses take a material but no mapping style, so they have to be passed over before
        // ForEachMaterial offers theirs.
        if (object->GetObjectType() == ObjectType::Truss) return;
        ForEachMaterial(object, [=](MaterialProperty& property, const Wizards::WizardPart* part) {
            // Without a change there is nothing to undo.
            if ((!part || part->TakesMapping()) && property.MappingStyle != style) property.MappingStyle.Set(style);
        });
    });
}

void ResetMaterialMappingTransformationOperation::Run(Project& project, StateFilter filter) {
    Edit(project, filter, [](Object* object) { object->ResetMaterialMappingTransformation(true); });
}

/// From where the object stands to where the view shows it.
static Matrix4f GetShift(const Object& object, const ExtentView& view) {
    const Matrix4f shown = object.GetViewTransformation(view);
    Matrix4f back = object.Transformation;
    return shown == back || !back.Invert() ? Matrix4f() : back * shown;
}

void SetMaterialMappingTransformationOperation::Run(Project& project, StateFilter filter, const Matrix4f& mapping,
                                                    const ExtentView& view) {
    Edit(project, filter, [&](Object* object) {
        Matrix4f back = GetShift(*object, view);
        // The mapping arrives in the space of the view and is taken back to where the object
        // stands: with a shift of +5, a mapping at x = 8 goes to x = 3. Objects whose shift can't
        // be inverted keep their mapping.
        if (back.Invert()) object->SetMaterialMappingTransformation(mapping * back, true);
    });
}

void TransformMaterialMappingOperation::Run(Project& project, StateFilter filter, const Matrix4f& matrix, bool undoable,
                                            const ExtentView& view) {
    Edit(project, filter, [&](Object* object) {
        const Matrix4f shift = GetShift(*object, view);
        Matrix4f back = shift;
        // Goes to the shown place, applies the matrix there and returns. With a shift of +5, a
        // rotation about x = 7 in the view becomes one about x = 2 for the object.
        if (back.Invert()) object->TransformMaterialMapping(shift * matrix * back, undoable);
    });
}

BoundingBox GetMaterialMappingExtentOperation::Run(Project& project, StateFilter filter, const MappingRegion* region,
                                                   const ExtentView& view) {
    BoundingBox extent;
    // Nothing is changed here, so a read lock will do and Edit isn't used.
    Document::ReadTransactionLock lock(&project);
    FunctionVisitor visitor(
        [&](Object* object) {
            const BoundingBox own = object->GetMaterialMappingExtent(region);
            // Each box is moved to where the view shows its object before it is united. Objects
            // without a valid box don't affect the result, which stays as constructed if there are
            // none.
            if (own.valid) extent.Union(own.Transformed(GetShift(*object, view)));
        },
        filter);
    project.VisitObjects(visitor);
    return extent;
}

// --- placements and patches ---

void ResetTransformationOperation::Run(Project& project, StateFilter filter, Placement placement) {
    Edit(project, filter, [=](Object* object) {
        object->ResetPlotTransformation(placement, true);
        // Labels are reset along with their owner, whether or not they pass the filter themselves.
        TransformOperation::ForEachLabel(*object,
                                         [=](Object& label) { label.ResetPlotTransformation(placement, true); });
    });
}

void UnpatchOperation::Run(Project& project) {
    Edit(project, StateFilter::Selected, [](Object* object) { object->Unpatch(true); });
}

} // namespace Model::Operations
