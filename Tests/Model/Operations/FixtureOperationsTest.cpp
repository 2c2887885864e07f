/*
 * Checks that selecting, arranging, numbering, equipping and replacing lamps reaches the right
 * ones. A small scene is built anew for each test: two lamps under a truss and one on the floor. A
 * test marks objects with Select, runs operations on the project, and reads the result off the
 * lamps or through GetSelected. The operations find their targets by selection unless these are
 * handed to them. The selection and the undo history live in the project and carry over from step
 * to step, so the steps within a test can't be reordered freely.
 */
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/AlignOperation.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/SelectByCriteria.h"
#include "Model/Operations/SelectFixtures.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/SlotOperations.h"
#include "Model/Operations/TransformOperation.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class FixtureOperationsTest : public testing::Test {
  protected:
    // Leaves the project with the truss at index 0 and the lamps at 1 to 3, in the order of their
    // places. The lamps at a height of 4.7 are 0.3 below the centre of the truss at 5, which is
    // the -0.3 that the test of the copies expects.
    FixtureOperationsTest() {
        // Two hang on the truss, one stands on the floor.
        auto made = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        // The pointer has to be taken before the move below, which leaves the unique_ptr empty and
        // the project as the owner.
        truss = made.get();
        made->Transformation.Load(Matrix4f::Translation(0, 5, 0));
        project->Objects.Insert(std::move(made));
        for (const Vector3f& place : {Vector3f{-0.5f, 4.7f, 0}, {0.5f, 4.7f, 0}, {4, 0, 0}}) {
            auto lamp = std::make_unique<LightingFixture>(project.get());
            lamp->HasFilterSlot = true;
            lamp->Controllers.Add(std::make_unique<FixtureController>(*lamp));
            lamp->FinishReading();
            lamp->Transformation.Load(Matrix4f::Translation(place));
            lamps.push_back(lamp.get());
            project->Objects.Insert(std::move(lamp));
        }
    }
    // Replaces the selection instead of adding to it. Objects are selected one by one in the order
    // of the list, and the numbering test depends on that order.
    void Select(std::initializer_list<Object*> objects) {
        Selection::Clear(*project);
        for (Object* object : objects) object->SetSelected(true);
    }
    // One character per lamp in the order of creation, so "xx-" means the two on the truss. The
    // truss and whatever is mounted on a lamp don't show here and need checks of their own.
    std::string GetSelected() {
        std::string text;
        for (const LightingFixture* lamp : lamps) text += lamp->Selected ? 'x' : '-';
        return text;
    }
    bool IsEnabled(SelectionCommand command) {
        return GetSelectionOperationMaskOperation::Run(*project).IsEnabled(command);
    }

    // Owns all that the pointers below refer to. They stay usable after an operation takes a lamp
    // out only because the undo history can still bring it back.
    std::unique_ptr<Project> project = Project::Create();
    Truss* truss;
    std::vector<LightingFixture*> lamps;
};

// The plot places objects apart from the scene, so a change in one has to come out right in the
// other. Turning truss and lamps in the plot leaves the scene alone. Spreading in the scene must
// then move the lamp in the plot along the turned truss.
TEST_F(FixtureOperationsTest, SpreadLampsStayOnATrussThatAPlotTurns) {
    // Moves the third lamp up between the other two, at 0.3 along x.
    lamps[2]->Transformation.Set(Matrix4f::Translation(0.3f, 4.7f, 0));
    for (LightingFixture* lamp : lamps) {
        auto part = std::make_unique<LightingFixturePart>(project.get());
        part->Body->Kind = 102;
        part->Body->Width = part->Body->Height = part->Body->Length = 0.2f;
        lamp->Parts.Add(std::move(part));
        lamp->FinishReading();
    }
    Select({truss, lamps[0], lamps[1], lamps[2]});
    TransformOperation::Run(*project, Placement::PlotTop, Matrix4f::RotationY(1.5707963f));
    Select({lamps[0], lamps[1], lamps[2]});
    // The outer lamps at -0.5 and 0.5 keep their places, and the one at 0.3 goes to the middle, 0.
    // That is also the point about which the plot was turned, so its place in the plot has x and z
    // of 0 too.
    SpreadEvenOperation::Run(*project, {}, true, Axis::X, Placement::Scene);
    EXPECT_NEAR(lamps[2]->Transformation.Get().GetTranslation().x, 0, 1e-3f);
    const Vector3f shown = lamps[2]->GetPlotTransformation(PlotView::Top, ModelSpace::Plot, true).GetTranslation();
    EXPECT_NEAR(shown.x, 0, 1e-3f);
    EXPECT_NEAR(shown.z, 0, 1e-3f);
}

TEST_F(FixtureOperationsTest, CopiesHangOnATrussThatAPlotTurns) {
    // Looks at the newest object, which is the last copy, in the scene and in the plot.
    // Multiplying its plot transformation by the inverse of that of the truss gives its place
    // relative to the truss. This has to be the same x as in the scene, however the plot has
    // turned and moved the truss.
    auto expectLastAt = [&](float x) {
        const Object& lamp = *project->Objects[project->Objects.GetCount() - 1];
        EXPECT_NEAR(lamp.Transformation.Get().GetTranslation().x, x, 1e-3f);
        Matrix4f toTruss = truss->GetPlotTransformation(PlotView::Top, ModelSpace::Plot, true);
        ASSERT_TRUE(toTruss.Invert());
        const Matrix4f shown = lamp.GetPlotTransformation(PlotView::Top, ModelSpace::Plot, true) * toTruss;
        EXPECT_EQ(Vector3f::Compare(shown.GetTranslation(), {x, -0.3f, 0}, 1e-3f), 0);
    };
    Select({truss, lamps[0]});
    TransformOperation::Run(*project, Placement::PlotTop,
                            Matrix4f::RotationY(1.5707963f) * Matrix4f::Translation(4, 0, 0));
    Select({lamps[0]});
    // Two copies, each 0.2 further on than the one before: from -0.5 the last one gets to -0.5 + 2
    // * 0.2 = -0.1. Mirroring at x = 0 then takes it to 0.1.
    Selection::DuplicateSelected(*project, {0.2f, 0, 0}, {}, {}, 2);
    expectLastAt(-0.1f);
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    expectLastAt(0.1f);
    // Across the truss as the plot shows it.
    MirrorOperation::Run(*project, {}, {0, 0, -1}, {1, 0, 0},
                         {.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true});
    expectLastAt(-0.1f);
}

// Operations that extend a selection to similar lamps must judge an accessory by itself only when
// it was selected without its lamp.
TEST_F(FixtureOperationsTest, SelectsNoAccessoriesOfOtherLamps) {
    LightingFixture scroller(nullptr, LightingFixture::Types::FrontMount);
    scroller.FinishReading();
    for (LightingFixture* lamp : {lamps[0], lamps[2]}) {
        lamp->AcceptsFrontMount = true;
        Select({lamp});
        AttachLightingFixtureOperation::Run(*project, StateFilter::Selected, scroller);
    }
    Selection::Clear(*project);
    // Selects the lamp together with its scroller. The scroller of the third lamp is of the same
    // type, but must not be picked up for that.
    Selection::SelectSubtree(lamps[0], true);
    SelectByFixtureTypeOperation::Run(*project);
    EXPECT_TRUE(lamps[0]->FrontMount->Selected);
    EXPECT_FALSE(lamps[2]->FrontMount->Selected);

    // Nor when they lie on the layer of this lamp, and its own on that of the others.
    for (int i = 0; i < 2; ++i) project->Layers.Add(std::make_unique<Layer>(project.get()));
    // Crosses the layers: the first lamp is on layer 0 with its scroller on layer 1, the third
    // lamp on layer 1 with its scroller on layer 0. If the layer of a scroller counted here, the
    // third lamp would be selected as well.
    for (int i : {0, 2}) {
        lamps[size_t(i)]->Layer.Set(project->Layers[uint32_t(i / 2)]);
        lamps[size_t(i)]->FrontMount->Layer.Set(project->Layers[uint32_t(1 - i / 2)]);
    }
    SelectByLayerOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "x--");
    EXPECT_FALSE(lamps[2]->FrontMount->Selected);

    Select({lamps[0]->FrontMount.Get()});
    SelectByFixtureTypeOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "---");
    EXPECT_TRUE(lamps[2]->FrontMount->Selected) << "now they are meant";
}

// A truss passes its motion fixture on to the lamps that hang on it, but not to one that has its
// own.
TEST_F(FixtureOperationsTest, LampsRideWithTheirTruss) {
    for (int i = 0; i < 2; ++i) project->Objects.Insert(std::make_unique<MotionFixture>(project.get()));
    Object* bar = project->Objects[project->Objects.GetCount() - 2];
    Object* winch = project->Objects[project->Objects.GetCount() - 1];
    // The lamp gets its winch before the truss gets the bar, which shows that the later assignment
    // doesn't overwrite it.
    SetMotionFixtureOperation::Run(std::vector<Object*>{lamps[1]}, winch);
    SetMotionFixtureOperation::Run(std::vector<Object*>{truss}, bar);
    EXPECT_EQ(lamps[0]->MotionFixture.GetNode(), bar);
    EXPECT_EQ(lamps[1]->MotionFixture.GetNode(), winch);
    EXPECT_FALSE(lamps[2]->MotionFixture);
}

TEST_F(FixtureOperationsTest, FindsWhatHangsTogether) {
    Select({truss});
    SelectByTrussOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "xx-");

    Select({lamps[0]});
    SelectByFixtureLocationOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "xx-");
    // What is written on a lamp counts more than the truss.
    truss->Unit.Set(Core::Types::String::FromLatin1("Front"));
    // The third lamp stands on the floor, so only the equal text connects it with the truss and
    // the two lamps there.
    lamps[2]->Location.Set(truss->Unit);
    Select({lamps[2]});
    SelectByFixtureLocationOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "xxx");

    auto group = std::make_unique<FixtureGroup>(project.get());
    // The group joins a lamp on the truss with the one on the floor, so neither truss nor location
    // could explain the result "x-x".
    for (LightingFixture* lamp : {lamps[0], lamps[2]}) {
        auto entry = std::make_unique<FixtureGroup::FixtureEntry>(project.get());
        entry->Fixture.Set(lamp);
        group->Entries.Add(std::move(entry));
    }
    project->FixtureGroups.Insert(std::move(group));
    // Mounted on a lamp that is not selected yet, to see that extending the selection to a lamp
    // takes its accessory along.
    lamps[0]->FrontMount.Set(std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount));
    Select({lamps[2]});
    EXPECT_TRUE(IsEnabled(SelectionCommand::SelectAllByFixtureGroup));
    SelectByFixtureGroupOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "x-x");
    EXPECT_TRUE(lamps[0]->FrontMount->Selected) << "or it would get no address with its lamp";

    ASSERT_TRUE(IsEnabled(SelectionCommand::SelectOnlyAnnotations));
    // Trades each selected lamp for its plot block. The second lamp was not selected, so its block
    // isn't either.
    SelectOnlyAnnotationsOperation::Run(*project);
    EXPECT_EQ(GetSelected(), "---");
    EXPECT_TRUE(lamps[0]->PlotBlock->Selected);
    EXPECT_FALSE(lamps[0]->Annotation->Selected) << "belongs into the symbol";
    EXPECT_FALSE(lamps[1]->PlotBlock->Selected);
}

TEST_F(FixtureOperationsTest, NumbersInTheOrderOfSelection) {
    lamps[0]->FrontMount.Set(std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount));
    // Differs from the order in the project on purpose, as numbers have to follow the order of
    // selection.
    Select({lamps[2], lamps[0], lamps[0]->FrontMount.Get(), lamps[1]});
    project->SequentialChannel.Start.Set(101);
    // The accessory shares the 102 of its lamp and uses up no number, so the third lamp gets 103
    // and the next start is 104. Selected alone, as below, it takes the 104 for itself and its
    // lamp keeps 102.
    Selection::AssignSequentialChannels(*project);
    EXPECT_EQ(lamps[2]->Channel, 101);
    EXPECT_EQ(lamps[0]->Channel, 102);
    EXPECT_EQ(lamps[0]->FrontMount->Channel, 102) << "written where its lamp's is";
    EXPECT_EQ(lamps[1]->Channel, 103);
    EXPECT_EQ(project->SequentialChannel.Start, 104);
    Select({lamps[0]->FrontMount.Get()});
    Selection::AssignSequentialChannels(*project);
    EXPECT_EQ(lamps[0]->FrontMount->Channel, 104);
    EXPECT_EQ(lamps[0]->Channel, 102);

    const Core::Types::String name = Core::Types::String::FromLatin1("Front");
    truss->Unit.Set(name);
    // The truss comes first but is neither renamed nor counted, so the last of the three lamps
    // gets "3" and not "4".
    Select({truss, lamps[2], lamps[0], lamps[1]});
    Selection::AssignSequentialUnits(*project);
    EXPECT_EQ(truss->Unit, name);
    EXPECT_EQ(lamps[1]->Unit.Get(), u"3");

    // Lists the first controller of every lamp in the order of selection, and only then the second
    // ones. Consecutive addresses thus go from lamp to lamp before they reach the head.
    lamps[2]->Controllers.Add(std::make_unique<FixtureController>(*lamps[2])); // for its head
    const std::vector<UniversePatchable*> devices{lamps[2]->Controllers[0], lamps[0]->Controllers[0],
                                                  lamps[1]->Controllers[0], lamps[2]->Controllers[1]};
    EXPECT_EQ(GetSelectionUniversePatchablesOperation::Run(*project), devices);
    project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
    // A second controller with an address of its own drops out of the list, which goes from four
    // to three.
    lamps[2]->Controllers[1]->Patch.Set(project->DmxUniverses[0], 40, false);
    EXPECT_EQ(GetSelectionUniversePatchablesOperation::Run(*project).size(), 3u) << "it stays there";
}

TEST_F(FixtureOperationsTest, FillsAndEmptiesSlots) {
    // Without a slot this lamp must come through the operation with no frame, though it is
    // selected like the other.
    lamps[1]->HasFilterSlot = false;
    Select({lamps[0], lamps[1]});
    EXPECT_FALSE(IsEnabled(SelectionCommand::RemoveFilters));
    Filter blue(project.get());
    AddFilterOperation::Run(*project, StateFilter::Selected, blue);
    EXPECT_EQ(lamps[0]->SlotFrames->Frames.GetCount(), 1u);
    EXPECT_EQ(lamps[1]->SlotFrames->Frames.GetCount(), 0u);
    EXPECT_TRUE(IsEnabled(SelectionCommand::RemoveFilters));
    RemoveSlotFramesOperation::RemoveFilters(*project);
    EXPECT_EQ(lamps[0]->SlotFrames->Frames.GetCount(), 0u);
    // Takes back the removal alone. Had both steps been one entry in the history, the count would
    // stay 0.
    project->GetUndo().Undo();
    EXPECT_EQ(lamps[0]->SlotFrames->Frames.GetCount(), 1u);
}

TEST_F(FixtureOperationsTest, OnlySelectedLampsGetOtherWheelsAndSymbols) {
    Select({lamps[0], lamps[1]});
    EXPECT_FALSE(IsEnabled(SelectionCommand::DropFrameList));
    FrameList colors(project.get());
    colors.AddOpenFrame();
    // The third lamp gets a wheel too, but isn't selected and has to keep it as it is. The clones
    // keep the identifier of the original, and by that the replacement finds them.
    for (LightingFixture* lamp : lamps) {
        auto wheel = std::make_unique<LightingFixtureWheel>(project.get());
        wheel->FrameList.Set(colors.Clone(project.get()), false);
        lamp->Wheels.Add(std::move(wheel));
    }
    EXPECT_TRUE(IsEnabled(SelectionCommand::DropFrameList));
    FrameList other(project.get());
    ReplaceFrameListOperation::Run(*project, StateFilter::Selected, colors.GetIdentifier(), other);
    PlotSymbol symbol(project.get());
    lamps[0]->FrontMount.Set(std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount));
    // Selected along with its lamp, to show that the symbol goes to the lamp and not to what is
    // mounted on it.
    lamps[0]->FrontMount->SetSelected(true);
    SetPlotSymbolOperation::Run(*project, StateFilter::Selected, symbol);
    EXPECT_FALSE(lamps[0]->FrontMount->PlotSymbol);
    for (LightingFixture* lamp : lamps) {
        const bool isSelected = lamp != lamps[2];
        EXPECT_EQ(lamp->Wheels[0]->FrameList->GetIdentifier(), (isSelected ? other : colors).GetIdentifier());
        EXPECT_EQ(lamp->PlotSymbol && lamp->PlotSymbol->GetIdentifier() == symbol.GetIdentifier(), isSelected);
    }
}

TEST_F(FixtureOperationsTest, AReplacementCarriesWhatHungOnTheOldLamp) {
    // The project is only passed along here and the caller keeps the lamp. These serve as
    // templates, which the operations take by reference.
    auto make = [&](LightingFixture::Types type, bool acceptsMount) {
        auto lamp = std::make_unique<LightingFixture>(project.get(), type);
        lamp->AcceptsFrontMount = acceptsMount;
        lamp->FinishReading();
        return lamp;
    };
    using enum LightingFixture::Types;
    auto scroller = make(FrontMount, false), spot = make(Conventional, true), bare = make(Conventional, false);
    lamps[0]->AcceptsFrontMount = true;
    lamps[0]->Channel.Set(7);
    Select({lamps[0], lamps[1]});
    // Both lamps are selected, but only the first accepts a front mount, so the second is left
    // without one.
    AttachLightingFixtureOperation::Run(*project, StateFilter::Selected, *scroller);
    ASSERT_TRUE(lamps[0]->FrontMount);
    EXPECT_EQ(lamps[0]->FrontMount->HostFixture.Get(), lamps[0]);
    EXPECT_EQ(lamps[0]->FrontMount->Transformation.Get(), lamps[0]->Transformation.Get());
    EXPECT_FALSE(lamps[1]->FrontMount);

    Select({lamps[0]->FrontMount.Get()});
    ASSERT_TRUE(IsEnabled(SelectionCommand::Delete));
    // Deletes the accessory and leaves its lamp in the project. Undoing it must also restore the
    // link from the accessory back to its host.
    Selection::DeleteSelected(*project);
    EXPECT_FALSE(lamps[0]->FrontMount);
    EXPECT_TRUE(lamps[0]->IsAttached());
    project->GetUndo().Undo();
    ASSERT_TRUE(lamps[0]->FrontMount);
    EXPECT_EQ(lamps[0]->FrontMount->HostFixture.Get(), lamps[0]);

    Select({lamps[0]});
    // The selection stays as it is for the second attempt, since a refused replacement changes
    // nothing.
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *bare);
    EXPECT_TRUE(lamps[0]->IsAttached()) << "it could not carry the scroller";
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *spot);
    EXPECT_FALSE(lamps[0]->IsAttached());
    // With the first lamp gone, the truss and the other two lamps take the indices 0 to 2, and the
    // new one follows at 3.
    auto* replacement = static_cast<LightingFixture*>(project->Objects[3]);
    EXPECT_EQ(replacement->library.identifier, spot->library.identifier);
    EXPECT_EQ(replacement->Transformation.Get(), lamps[0]->Transformation.Get());
    EXPECT_EQ(replacement->Channel, 7);
    ASSERT_TRUE(replacement->FrontMount);
    EXPECT_EQ(replacement->FrontMount->HostFixture.Get(), replacement);

    using enum ReplaceWithFixtureOperation::Drops;
    EXPECT_EQ(ReplaceWithFixtureOperation::GetDrop(*replacement, *spot), Replaces);
    // A scroller dropped on a lamp that has one takes the place of that one, not of the lamp. The
    // bare lamp is turned down because it couldn't carry the scroller.
    EXPECT_EQ(ReplaceWithFixtureOperation::GetDrop(*replacement, *scroller), Replaces);
    EXPECT_EQ(ReplaceWithFixtureOperation::GetDrop(*replacement, *bare), Nothing);

    project->GetUndo().Undo();
    EXPECT_TRUE(lamps[0]->IsAttached());
    EXPECT_EQ(lamps[0]->FrontMount->HostFixture.Get(), lamps[0]);
    // Throws away the replacement that could have been redone. The accessory had moved to it and
    // back, and must not be destroyed with it.
    project->GetUndo().Clear();
    EXPECT_TRUE(lamps[0]->FrontMount);
    auto locked = std::make_unique<Layer>(project.get());
    locked->Locked.Load(true);
    // The layer is still owned by the local pointer here. Moving it into the project afterwards
    // doesn't change its address, so the reference holds.
    lamps[0]->Layer.Set(locked.get());
    project->Layers.Add(std::move(locked));
    EXPECT_EQ(ReplaceWithFixtureOperation::GetDrop(*lamps[0], *scroller), Nothing);
}

} // namespace
} // namespace Model::Operations
