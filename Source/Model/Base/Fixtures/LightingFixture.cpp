/*
 * Sets up and takes down a lighting fixture, and hands its bodies, parts and children to whoever
 * walks the project. The constructor puts an accessory body and a slot frame list in place, and
 * GetBodies and AcceptChildren use them without a null check. A visitor enters through Accept,
 * which asks its Passes first and then calls VisitLightingFixture, whose default falls back to
 * VisitFixture. AcceptChildren chooses by the visitor's scope which nodes it gets to see.
 */
#include "Model/Base/Fixtures/LightingFixture.h"

#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Surfaces/ObjectBody.h"

namespace Model::Base {

using namespace Core;

void ProjectVisitor::VisitLightingFixture(LightingFixture* fixture) {
    VisitFixture(fixture);
}

LightingFixture::LightingFixture(Project* project, Types type)
    : Fixture(Kinds::Lighting, project, ClassCode)
    , Type(type) {
    AccessoryBody.Set(std::make_unique<LightingFixtureAccessoryBody>(project), false);
    SetSlotFrames(std::make_unique<FrameList>(project));
    // Moving heads follow the console, so their light is not part of what stands still.
    AffectsLight.Load(type != Types::MovingHead);
}

LightingFixture::~LightingFixture() {
    // Ends the registration for frames, which would otherwise refer to a destroyed fixture.
    UpdateMediaActivation(false);
}

void LightingFixture::SetSlotFrames(std::unique_ptr<FrameList> frames) {
    // Flag and name come first, because the move below leaves the pointer empty.
    frames->isLocal = true;
    frames->Name.Load(u"Slot frames"_s);
    SlotFrames.Set(std::move(frames), false);
}

bool LightingFixture::IsPlotSymbolUsed(PlotView view) const {
    return Fixture::IsPlotSymbolUsed(view) && (PlotSymbolUse == PlotSymbolUses::Always ||
                                               (PlotSymbolUse == PlotSymbolUses::TopViews && view == PlotView::Top));
}

std::vector<ObjectBody> LightingFixture::GetBodies() {
    // Lamps hang below what carries them, but plots show them on top.
    constexpr float PlotLift = 1.5f;
    std::vector<ObjectBody> bodies;
    for (LightingFixturePart* part : Parts) {
        // Colour, mount and pose are addresses inside the part and its body, so the returned list
        // must not outlive the parts.
        bodies.push_back({.object = this,
                          .body = part->Body.Get(),
                          .color = &part->Body->Color,
                          .roughness = 0.7f,
                          .mount = &part->MountTransformation,
                          .pose = &part->PoseTransformation,
                          .plotLift = PlotLift,
                          .hasOutline = true});
    }
    // The accessory body has no mount; the fixture's own pose alone places it.
    bodies.push_back({.object = this,
                      .body = AccessoryBody.Get(),
                      .color = &AccessoryBody->Color,
                      .pose = &PoseTransformation,
                      .plotLift = PlotLift,
                      .hasOutline = true});
    return bodies;
}

void LightingFixture::ForEachPart(const std::function<void(Object*)>& visit) const {
    visit(Annotation.Get());
    visit(PlotBlock.Get());
    // This and the yoke are null when nothing is mounted, so the callback has to cope with null.
    visit(FrontMount.Get());
    visit(Yoke.Get());
}

bool LightingFixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitLightingFixture(this);
    return true;
}

bool LightingFixture::AcceptChildren(ProjectVisitor& visitor) {
    const bool passes = Fixture::AcceptChildren(visitor);
    if (passes && visitor.GetScope() == ProjectVisitor::Scope::Project) {
        SlotFrames->Visit(visitor);
        for (LightingFixtureWheel* wheel : Wheels) {
            visitor.VisitLightingFixtureWheel(wheel);
            if (wheel->FrameList) wheel->FrameList->Visit(visitor);
        }
    }
    if (visitor.GetScope() != ProjectVisitor::Scope::Objects) PlotBlock->Visit(visitor);
    // Accessories are visited in whatever scope, even when the base class returned false, and
    // their own results don't change what is returned.
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()}) {
        if (accessory) accessory->Visit(visitor);
    }
    return passes;
}

} // namespace Model::Base
