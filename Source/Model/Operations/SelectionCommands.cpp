/*
 * Carries out the commands that act on a project's selection: grouping, ungrouping, deleting,
 * duplicating and numbering. A command takes a write lock on the project, gathers the objects it
 * concerns into a vector, and then moves, removes or renumbers them. Those that regroup or
 * duplicate hold a SelectingEdit while they change the lists and the selection, and deletion opens
 * one as soon as something is to go. Grouping and its reverse share MoveIn and MoveOut, which also
 * keep scenes in step. The numbering commands share one template that reads its start from a
 * sequence in the project and writes back where the next run goes on.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Operations/CloneSelectionOperation.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"

namespace Model::Base {

using namespace Core;
using Types::Degree;
using Types::Composite::Matrix4f;

namespace {

using Objects = DocumentNodeList<Object>;

/// Commands collect first and change afterwards, so that no change disturbs the search.
template<class F>
std::vector<Object*> Collect(const Objects& objects, F&& predicate) {
    std::vector<Object*> found;
    std::ranges::copy_if(objects, std::back_inserter(found), predicate);
    return found;
}

bool IsSelected(const Object* object) {
    return object->Selected;
}

/// Scenes ask the outermost group alone. Where they have the objects, these stay.
void MoveIn(Project& project, Group& group, const std::vector<Object*>& objects) {
    // A group that lies in no other group answers for itself.
    DocumentNode* around = group.FindAncestor([](auto* node) { return node->GetClassCode() == Group::ClassCode; });
    Group& outermost = around ? static_cast<Group&>(*around) : group;
    auto isIncluded = [](const Object* object) { return object->IncludeInScenes.Get(); };
    // The flag is turned on here but not off: one included object among several is enough.
    if (!outermost.IncludeInScenes && std::ranges::any_of(objects, isIncluded)) outermost.IncludeInScenes.Set(true);
    for (Scene* scene : project.Scenes) {
        // Scenes are asked before the move, while the objects still stand in the project's own
        // list.
        auto isKnown = [=](const Object* object) { return scene->Knows(*object); };
        if (std::ranges::any_of(objects, isKnown)) scene->Forget(group, true);
    }
    // The objects must be direct entries of the project's list, which is where the callers collect
    // them.
    for (Object* object : objects) group.Members.MoveHere(object, project.Objects);
}

/// Members become objects of the project itself, and selected. Scenes that know them go on doing so.
void MoveOut(Project& project, Group& group, const std::vector<Object*>& members) {
    for (Object* member : members) {
        auto isKnown = [=](const Scene* scene) { return scene->Knows(*member); };
        // A member that was seen through its group's flag needs its own once it stands alone. This
        // is settled before the move, while the group is still around it.
        if (group.IncludeInScenes && !member->IncludeInScenes && project.Scenes.AnyOf(isKnown)) {
            member->IncludeInScenes.Set(true);
        }
        project.Objects.MoveHere(member, group.Members);
        // Selecting a member again could give it a new place in the order of selection, which
        // numbering depends on.
        if (!member->Selected) Selection::SelectSubtree(member, true); // others keep their order
    }
}

} // namespace

bool Selection::HangsOnPassing(StateFilter filter, const Object& object) {
    // A missing parent, or one that is no lamp, gives null here and so the answer false.
    const auto* lamp = dynamic_cast<const LightingFixture*>(object.GetParent());
    return lamp && PassesFilter(filter, *lamp);
}

void Selection::GroupSelected(Project& project) {
    Document::WriteTransactionLock lock(&project);
    auto created = std::make_unique<Group>(&project);
    // Ownership passes to the project's list on insertion, so the plain pointer is kept for the
    // steps after it.
    Group* group = created.get();
    std::vector<Object*> objects = Collect(project.Objects, IsSelected);
    // Its name on plots goes with the members that it names.
    Layer* layer = objects.empty() ? nullptr : objects.front()->Layer.Get();
    // Objects on different layers leave the group with the layer it was built with. With nothing
    // selected the test holds too, and an empty group without a layer is made.
    if (std::ranges::all_of(objects, [=](const Object* object) { return object->Layer.Get() == layer; })) {
        group->Layer.Set(layer, false);
    }
    // Declared after the lock, it ends before the lock is released, and the insertion, the moves
    // and the new selection all fall within its life.
    const SelectingEdit selecting(project);
    project.Objects.Insert(std::move(created));
    MoveIn(project, *group, objects);
    // The centre depends on the members, so they have to be inside by now.
    group->CenterOnMembers();
    Clear(project);
    SelectSubtree(group, true);
}

void Selection::MoveSelectedIntoGroup(Project& project, Group* group) {
    Document::WriteTransactionLock lock(&project);
    const auto objects = Collect(project.Objects, [&](const Object* object) {
        // The target and whatever encloses it are left out, or a group would end up inside itself.
        // If B lies in A and both are selected, moving into B leaves A where it is.
        return object->Selected && object != group &&
               !group->FindAncestor([&](const DocumentNode* node) { return node == object; });
    });
    if (objects.empty()) return;
    const SelectingEdit selecting(project);
    MoveIn(project, *group, objects);
    Clear(project);
    SelectSubtree(group, true);
}

/// What the group was for its members, they are by themselves once it has gone.
static void HandDown(const Group& group) {
    DocumentNode* carrier = group.MotionFixture.GetNode();
    // A carrier from within the group isn't handed down, since that member would then be carried
    // by itself.
    if (carrier && carrier->FindAncestor([&](const DocumentNode* node) { return node == &group; })) carrier = nullptr;
    for (Object* member : group.Members) {
        if (group.Hidden && !member->Hidden) member->Hidden.Set(true);
        // A member's own motion fixture takes precedence over the group's.
        if (carrier && !member->MotionFixture) member->MotionFixture.SetNode(carrier, true);
    }
}

void Selection::UngroupSelected(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Gathered beforehand, so a group that comes out of a selected group is not dissolved in the
    // same run: one level goes at a time.
    const auto groups = Collect(project.Objects, [](Object* each) { return each->Selected && As<Group>(each); });
    if (groups.empty()) return;
    const SelectingEdit selecting(project);
    for (Object* object : groups) {
        Group& group = *As<Group>(object);
        // Has to come before MoveOut, which empties the member list that this walks through.
        HandDown(group);
        // The braces make a copy of the list, because moving members out changes the list itself.
        MoveOut(project, group, {group.Members.begin(), group.Members.end()});
        // The group goes last, when its members are already out. The reference to it must not be
        // used after this.
        project.Objects.Remove(object);
    }
}

void Selection::ReleaseSelectedFromGroups(Project& project) {
    Document::WriteTransactionLock lock(&project);
    const auto groups = Collect(project.Objects, [](Object* object) {
        const Group* group = As<Group>(object);
        const uint32_t selected = group ? group->CountSelectedMembers() : 0;
        // Partly selected groups qualify: with 2 of 5 members selected those two come out, while
        // with none or all 5 the group stays as it is.
        return selected && selected < group->Members.GetCount();
    });
    if (groups.empty()) return;
    const SelectingEdit selecting(project);
    for (Object* object : groups) MoveOut(project, *As<Group>(object), Collect(As<Group>(object)->Members, IsSelected));
}

// --- deleting ---

namespace {

/// Of all that is selected.
class Deletion final {
  public:
    explicit Deletion(Project& project)
        : project_(project) {}

    void DeleteIn(Objects& objects);

  private:
    void DeleteHandles(Measure& measure);
    void DeleteAccessories(LightingFixture& lamp);
    void Begin();

    Project& project_;
    // Empty until the first real change, so a run that deletes nothing opens no edit.
    std::optional<SelectingEdit> edit_;
};

void Deletion::Begin() {
    // May be called before any change, since calls after the first do nothing.
    if (!edit_) edit_.emplace(project_);
}

/// Of the measures with any number of handles, each handle with the label beside it. Two must remain.
void Deletion::DeleteHandles(Measure& measure) {
    if (measure.type != Measure::Types::Distance && measure.type != Measure::Types::Cable) return;
    std::vector<MeasureHandle*> selected;
    std::ranges::copy_if(measure.Handles, std::back_inserter(selected), IsSelected);
    // It is all or nothing. Of 5 handles 3 may go, as 3 + 2 is not above 5, but with 4 selected
    // none is removed. Adding on the left avoids an unsigned subtraction that could wrap below
    // zero.
    if (selected.size() + 2 > measure.Handles.GetCount()) return;
    for (MeasureHandle* handle : selected) {
        Begin();
        // The position is looked up anew for each handle, because earlier removals shift it.
        // Handle 3 takes label 2 with it, and handles 0 and 1 both take label 0.
        uint32_t label = std::max(measure.Handles.Find(handle), 1u) - 1;
        const auto& labels = measure.UnitAnnotations;
        // Old cables have one label for all.
        if (labels.GetCount() > 1 && label < labels.GetCount()) measure.UnitAnnotations.Remove(labels[label]);
        measure.Handles.Remove(handle);
    }
}

/// What hangs on a lamp can go without it.
void Deletion::DeleteAccessories(LightingFixture& lamp) {
    for (auto* slot : {&lamp.FrontMount, &lamp.Yoke}) {
        // Empty slots are passed over before their content is asked.
        if (!*slot || !(*slot)->Selected) continue;
        Begin();
        slot->Clear();
    }
}

void Deletion::DeleteIn(Objects& objects) {
    // Works on a copy of the list, as objects are removed from it on the way.
    for (Object* object : std::vector<Object*>(objects.begin(), objects.end())) {
        Group* group = As<Group>(object);
        // A group that is not wholly selected is entered, even if it is marked itself, and the
        // rest of it survives. An empty group fails this test, 0 being not less than 0, and goes
        // by its own mark.
        if (group && group->CountSelectedMembers() < group->Members.GetCount()) {
            DeleteIn(group->Members);
        } else if (object->Selected) {
            Begin();
            objects.Remove(object);
        } else if (auto* measure = As<Measure>(object)) {
            DeleteHandles(*measure);
        } else if (auto* lamp = As<LightingFixture>(object)) {
            DeleteAccessories(*lamp);
        }
    }
}

} // namespace

void Selection::DeleteSelected(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // The temporary ends with this statement, and its edit with it, before textures are looked
    // through.
    Deletion(project).DeleteIn(project.Objects);
    TextureGenerator::RemoveUnused(project);
}

// --- duplicating ---

void Selection::DuplicateSelected(Project& project, const Vector3f& offset, const Vector3f& angles,
                                  const Vector3f& pivot, uint32_t count, const ExtentView& view) {
    Document::WriteTransactionLock lock(&project);
    // These pointers stay the source for every round of cloning, even after the originals lose
    // their selection.
    std::vector<Object*> objects = Collect(project.Objects, IsSelected);
    if (objects.empty()) return;
    const SelectingEdit selecting(project);
    // Clones come out selected, so with the originals deselected the selection afterwards holds
    // the copies alone.
    for (Object* object : objects) SelectSubtree(object, false);
    for (uint32_t k = 1; k <= count; ++k) {
        Operations::CloneSelectionOperation::Run(objects, nullptr, project,
                                                 Operations::CloneSelectionOperation::Layers::None,
                                                 Operations::CloneSelectionOperation::States::Selected, {});
    }
    const std::vector<Object*> copies = Collect(project.Objects, IsSelected);
    // Gives the whole way from the originals to copy k, not the step from the copy before: an
    // offset of 2 puts copy 3 at 6. Factors on the left act first, so the turn about the pivot
    // precedes the move.
    auto getPlacement = [&](float k) {
        const Matrix4f move = Matrix4f::Translation(offset * k);
        const Vector3f turn = angles * (k * Degree);
        if (turn == Vector3f()) return move;
        return Matrix4f::Translation(-pivot) * Matrix4f::RotationZ(-turn.z) * Matrix4f::RotationY(-turn.y) *
               Matrix4f::RotationX(turn.x) * Matrix4f::Translation(pivot) * move;
    };
    auto place = [&] {
        for (uint32_t k = 0; k < count; ++k) {
            // Copies lie round after round: 3 objects copied twice give 6, split into 0 to 2 and 3
            // to 5. The division stands inside the loop, so a count of zero never reaches it.
            const size_t size = copies.size() / count;
            Operations::TransformOperation::RunOnObjects(std::span(copies).subspan(k * size, size), Placement::Scene,
                                                         getPlacement(float(k + 1)), StateFilter::Selected, false,
                                                         view);
        }
    };
    // What is to be mirrored stays with its originals until then.
    const Matrix4f first = getPlacement(1);
    // An identity matrix means that the copies lie exactly on their originals, and there is
    // nothing to place.
    if (first != Matrix4f()) Operations::HangingGesture::Run(project, Placement::Scene, first, view, place);
}

// --- numbering ---

namespace {

/// Hands each object, in the order of selection, its number. Objects selected at once share one, and so do lamps with
/// what hangs on them: plots write both in one place.
template<class T, class F>
void Number(std::vector<T*> objects, Project::Sequence& sequence, F&& assign) {
    // They get their number below, along with the lamp that carries them, and must not use up one
    // of their own.
    std::erase_if(objects, [](const T* object) { return Selection::HangsOnPassing(StateFilter::Selected, *object); });
    // Returns before the sequence is touched, so its start stays.
    if (objects.empty()) return;
    // Without sign, because a project may hold any numbers.
    uint32_t number = uint32_t(sequence.Start.Get());
    const uint32_t gap = uint32_t(sequence.Gap.Get());
    int32_t sharing = 0;
    uint32_t last = objects.front()->selectionNumber;
    for (T* object : objects) {
        // Sharing counts steps of the selection, not objects, since the right side runs only when
        // the selection number changes. With start 1, gap 1 and overlap 2, four steps get 1, 1, 3,
        // 3. An overlap of 0 acts like 1.
        if (object->selectionNumber != last && ++sharing >= sequence.Overlap) {
            number += gap + 1;
            sharing = 0;
        }
        last = object->selectionNumber;
        assign(*object, number);
        object->ForEachPart([&](Object* part) {
            auto* accessory = dynamic_cast<LightingFixture*>(part);
            if (accessory && accessory->Selected) assign(*accessory, number);
        });
    }
    // The gap is added only if the last number is used up. In the example above the next start is
    // 5; after three steps, 1, 1, 3, it is 4.
    if (sharing + 1 >= sequence.Overlap) number += gap;
    sequence.Start.Set(int32_t(number + 1));
}

std::vector<Fixture*> GetFixtures(Project& project) {
    std::vector<Fixture*> fixtures;
    // Keeps the order in which the operation returns the objects, as Number relies on it.
    for (Object* object : Operations::GetSelectionObjectsOperation::Run(project)) {
        if (object->GetObjectType() == ObjectType::Fixture) fixtures.push_back(static_cast<Fixture*>(object));
    }
    return fixtures;
}

} // namespace

void Selection::AssignSequentialUnits(Project& project) {
    Document::WriteTransactionLock lock(&project);
    auto assign = [&](Object& object, uint32_t number) {
        object.Unit.Set(project.SequentialUnitPrefix + u"{0}"_s.Arg(number) + project.SequentialUnitPostfix);
    };
    // Trusses and groups that are selected with their lamps keep their names, and take none of the lamps' numbers.
    if (const auto fixtures = GetFixtures(project); !fixtures.empty()) {
        return Number(fixtures, project.SequentialUnit, assign);
    }
    Number(Operations::GetSelectionObjectsOperation::Run(project), project.SequentialUnit, assign);
}

void Selection::AssignSequentialCircuits(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Unlike units, circuits have no fallback: without fixtures the list is empty and the sequence
    // stays as it is.
    Number(GetFixtures(project), project.SequentialCircuit, [&](Fixture& fixture, uint32_t number) {
        fixture.Circuit.Set(project.SequentialCircuitPrefix + u"{0}"_s.Arg(number) + project.SequentialCircuitPostfix);
    });
}

void Selection::AssignSequentialChannels(Project& project) {
    Document::WriteTransactionLock lock(&project);
    // Channels are plain numbers, so no prefix or postfix is joined to them.
    Number(GetFixtures(project), project.SequentialChannel,
           [](Fixture& fixture, uint32_t number) { fixture.Channel.Set(int32_t(number)); });
}

} // namespace Model::Base
