#include "Model/Operations/ReplaceWithFixtureOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/FindRoom.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/ReplaceWithTrussOperation.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TrussLocator.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Lamp = LightingFixture;
using Slot = DocumentNodeProperty<LightingFixture> LightingFixture::*;

namespace {

std::vector<Object*> Collect(Project& project, StateFilter which) {
    std::vector<Object*> objects;
    FunctionVisitor visitor([&](Object* object) { objects.push_back(object); }, which);
    project.VisitObjects(visitor);
    return objects;
}

/// Where an accessory of this type hangs on a lamp; null when the lamp takes none.
Slot FindSlot(const Lamp& lamp, Lamp::Types accessory) {
    const bool isConventional = lamp.Type == Lamp::Types::Conventional;
    if (accessory == Lamp::Types::Yoke && isConventional && lamp.AcceptsYoke) return &Lamp::Yoke;
    const bool takesMount = isConventional || lamp.Type == Lamp::Types::MovingHead;
    return accessory == Lamp::Types::FrontMount && takesMount && lamp.AcceptsFrontMount ? &Lamp::FrontMount : nullptr;
}

/// A copy in the old one's place: with its settings, and with all that refers to it.
std::unique_ptr<Lamp> CopyOver(Project& project, const Lamp& source, Lamp& old) {
    std::unique_ptr<Lamp> copy(static_cast<Lamp*>(source.Clone(&project).release()));
    copy->CopyProperties(old, Object::CopyIdentifier | Object::CopyState);
    old.ReplaceReferences(copy.get());
    return copy;
}

void Hang(Lamp& lamp, Slot slot, std::unique_ptr<Lamp> accessory, bool undoable) {
    Lamp* added = accessory.get();
    (lamp.*slot).Set(std::move(accessory), undoable);
    if (!undoable) return; // with its host it will come to the project, and to its place
    added->HostFixture.Set(&lamp, false);
    Selection::SelectSubtree(&lamp, false);
    added->SetSelected(true);
}

/// On top of a drawing's model stands the top of a lamp; a shape takes its middle.
Matrix4f GetPlacement(const Static& drawing, const Fixture& fixture) {
    const BoundingBox box = drawing.Body->GetBounds({});
    auto place = box.GetCentre();
    if (fixture.GetKind() == Fixture::Kinds::Lighting) {
        place.y = box.maximum.y - fixture.GetExtents(fixture.Transformation).maximum.y;
    }
    return drawing.DrawingBlockRotation.Get() * Matrix4f::Translation(place) * drawing.Transformation.Get().Normalize();
}

/// Where its clamp or foot is, from its origin. Projectors and the like have theirs elsewhere, and yokes hold all lamps
/// alike.
std::optional<float> FindClamp(const Lamp& lamp) {
    if (lamp.Yoke || InsertFixtureOperation::GetTurn(lamp, true) == InsertFixtureOperation::GetTurn(lamp, false))
        return std::nullopt;
    return lamp.GetExtents({}).maximum.y;
}

/// Or else it stands. Aiming may have turned it past the horizon, so what is around it tells, too.
bool Hangs(const Lamp& lamp, float clamp, const TrussLocator& trusses) {
    const Matrix4f& placement = lamp.Transformation;
    const Vector3f place = placement.GetTranslation();
    const Truss* truss = trusses.FindTruss(lamp);
    const bool isBelowTruss = truss && truss->GetExtent({}).minimum.y > place.y;
    // Of towers, too. Aiming leaves the clamp above the lamp.
    const Vector3f tube = place + Vector3f{0, clamp + TrussLocator::ClampHeight, 0};
    const bool isOnTube = trusses.FindTrussAt(tube, false) || trusses.FindTrussAt(tube, true);
    const bool isOnStage = place.y < TrussLocator::HighestStage;
    return placement.GetAxis(1).Normalized().y > (isBelowTruss || isOnTube ? -0.7f : isOnStage ? 0.7f : 0);
}

/// Its clamp or foot is where the old one was.
Matrix4f GetPlacement(const Lamp& old, const Lamp& lamp, const TrussLocator& trusses) {
    Matrix4f placement = old.Transformation;
    const std::optional<float> before = FindClamp(old), now = FindClamp(lamp);
    if (!before || !now) return placement;
    const bool hangs = Hangs(old, *before, trusses);
    if (old.Type == Lamp::Types::Conventional && lamp.Type != Lamp::Types::Conventional) {
        // Aiming has turned the old one as a whole. This one aims by itself, and hangs or stands straight.
        const Vector3f place = placement.GetTranslation();
        placement = InsertFixtureOperation::GetTurn(lamp, hangs);
        placement.SetTranslation(place);
    }
    return placement * Matrix4f::Translation(0, hangs ? *before - *now : *now - *before, 0);
}

/// Whether all that hangs on a lamp could hang on another fixture.
bool CanCarryAccessories(const Fixture& fixture, const Lamp& of) {
    const Lamp* lamp = As<Lamp>(&fixture);
    return std::ranges::all_of(std::initializer_list<Slot>{&Lamp::FrontMount, &Lamp::Yoke}, [&](Slot slot) {
        const Lamp* accessory = (of.*slot).Get();
        return !accessory || (lamp && FindSlot(*lamp, accessory->Type) == slot);
    });
}

constexpr Slot Slots[] = {&Lamp::FrontMount, &Lamp::Yoke};

/// What hangs on the old lamp goes on hanging. Undo still owns the originals.
void MoveAccessories(Project& project, Lamp& old, Fixture& copy) {
    for (Slot slot : Slots) {
        Lamp* accessory = (old.*slot).Get();
        if (accessory) Hang(static_cast<Lamp&>(copy), slot, CopyOver(project, *accessory, *accessory), false);
    }
}

/// From a fixture that has left its place to its copy elsewhere. Undo still owns the old one.
void MoveAddresses(const Fixture& old, Fixture& copy) {
    copy.TakeLook(old);
    for (uint32_t i = 0; i < old.Controllers.GetCount(); ++i) {
        const auto& patch = old.Controllers[i]->Patch;
        if (patch.Universe) copy.Controllers[i]->Patch.Set(patch.Universe.Get(), patch.Channel, true);
    }
}

} // namespace

bool ReplaceWithFixtureOperation::IsReplaceable(const Object& target) {
    if (const Lamp* lamp = As<Lamp>(&target)) return !lamp->IsAccessory();
    const bool isShape = target.GetObjectType() == ObjectType::Fixture &&
                         static_cast<const Fixture&>(target).GetKind() == Fixture::Kinds::Shape;
    return isShape || target.GetObjectType() == ObjectType::Static;
}

ReplaceWithFixtureOperation::Drops ReplaceWithFixtureOperation::GetDrop(const Object& target, const Fixture& fixture) {
    using enum Drops;
    const Lamp* lamp = As<Lamp>(&target);
    if (!IsReplaceable(target) || (target.Layer && target.Layer->Locked)) return Nothing;
    if (fixture.IsAccessory()) {
        const Slot slot = lamp ? FindSlot(*lamp, static_cast<const Lamp&>(fixture).Type) : nullptr;
        return !slot ? Nothing : lamp->*slot ? Replaces : Attaches;
    }
    return !lamp || CanCarryAccessories(fixture, *lamp) ? Replaces : Nothing;
}

void ReplaceWithFixtureOperation::Run(Project& project, StateFilter which, const Fixture& source) {
    Document::WriteTransactionLock lock(&project);
    std::vector<Object*> targets = Collect(project, which);
    std::erase_if(targets, [&](Object* object) { return GetDrop(*object, source) != Drops::Replaces; });
    if (targets.empty()) return;
    const SelectingEdit selecting(project);
    AddressKeeper addresses(project);
    const TrussLocator trusses(project);
    // Once the new one stands in the old one's place. Its address waits until all have left theirs.
    auto pass = [&](const Fixture& old, Fixture& fixture) {
        for (uint32_t i = 0; i < fixture.Controllers.GetCount(); ++i) {
            const uint32_t before = i < old.Controllers.GetCount() ? old.Controllers[i]->GetChannelCount() : 0;
            addresses.Leave(*fixture.Controllers[i], before, false);
        }
        for (uint32_t i = std::max(old.Controllers.GetCount(), 1u); i < fixture.Controllers.GetCount(); ++i) {
            addresses.Follow(*fixture.Controllers[i], *fixture.Controllers[i - 1]);
        }
        fixture.TakeLook(old);
    };
    for (Object* object : targets) {
        Lamp* lamp = As<Lamp>(object);
        if (source.IsAccessory()) {
            const auto& accessory = static_cast<const Lamp&>(source);
            Slot slot = FindSlot(*lamp, accessory.Type);
            const Lamp& old = *(lamp->*slot).Get(); // undo keeps it
            Hang(*lamp, slot, CopyOver(project, accessory, *(lamp->*slot).Get()), true);
            pass(old, *(lamp->*slot).Get());
            continue;
        }
        std::unique_ptr<Object> copy = source.Clone(&project);
        auto* fixture = static_cast<Fixture*>(copy.get());
        if (!fixture) continue;
        if (lamp) MoveAccessories(project, *lamp, *fixture);
        const auto* drawing = As<Static>(object);
        const Lamp* made = As<Lamp>(fixture);
        const Matrix4f placement = drawing        ? GetPlacement(*drawing, *fixture)
                                   : lamp && made ? GetPlacement(*lamp, *made, trusses)
                                                  : object->Transformation.Get();
        copy->CopyProperties(*object, Object::CopyIdentifier | Object::CopyState);
        // One that a console drives already goes on in the mode that the console knows.
        for (uint32_t i = 0; source.IsPatched() && i < source.Controllers.GetCount(); ++i) {
            fixture->Controllers[i]->ActiveMode.Set(source.Controllers[i]->ActiveMode, false);
        }
        copy->Transformation.Load(placement);
        if (drawing) fixture->ExternalIdentifier.Load(drawing->DrawingName);
        ReplaceObject(project, object, std::move(copy));
        if (!drawing) {
            const auto& old = *static_cast<const Fixture*>(object);
            source.IsPatched() && !old.IsPatched() ? MoveAddresses(source, *fixture) : pass(old, *fixture);
        }
        const Lamp* dragged = As<Lamp>(&source);
        for (Slot slot : Slots) {
            if (lamp && lamp->*slot) {
                pass(*(lamp->*slot).Get(), *(static_cast<Lamp*>(fixture)->*slot).Get());
            } else if (dragged && dragged->*slot) {
                MoveAddresses(*(dragged->*slot).Get(), *(static_cast<Lamp*>(fixture)->*slot).Get());
            }
        }
        Selection::SelectSubtree(fixture, true);
    }
    addresses.Return();
}

void AttachLightingFixtureOperation::Run(Project& project, StateFilter which, const Lamp& accessory) {
    Document::WriteTransactionLock lock(&project);
    std::vector<Object*> targets = Collect(project, which);
    std::erase_if(targets, [&](Object* object) {
        using Replacing = ReplaceWithFixtureOperation;
        return Replacing::GetDrop(*object, accessory) != Replacing::Drops::Attaches;
    });
    if (targets.empty()) return;
    const SelectingEdit selecting(project);
    for (Object* object : targets) {
        Lamp* lamp = As<Lamp>(object);
        Slot slot = FindSlot(*lamp, accessory.Type);
        std::unique_ptr<Lamp> copy(static_cast<Lamp*>(accessory.Clone(&project).release()));
        copy->Layer.Set(project.CurrentDrawingLayer.Get(), false);
        copy->PlotSymbolSnap.Load(lamp->PlotSymbolSnap);
        Lamp& added = *copy;
        Hang(*lamp, slot, std::move(copy), true);
        if (accessory.IsPatched()) MoveAddresses(accessory, added);
        PlaceNewLabels(added);
    }
}

} // namespace Model::Operations
