/*
 * Checks the cells that show and edit the properties of objects, and the painting of their
 * surfaces, on projects filled with wizards, trusses and example fixtures. GetCells gives rows for
 * an object; a row that is no heading makes a cell for it, or none if the object doesn't offer
 * that property. Whether a cell exists is therefore a result that the tests compare, just like its
 * text. The tests of surfaces select objects, call ShowOnSelected with a surface's material and
 * role, and then read the color or the mapping of the material.
 */
#include "UI/Support/Cells/ObjectCells.h"

#include "Library/ExampleFixtures.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/InsertToolOperation.h"
#include "Model/Operations/InsertTrussOperation.h"
#include "Model/Operations/InsertWizardOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/WizardFactory.h"
#include "UI/Support/Cells/SurfaceChanges.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using namespace Model::Operations;
using Core::operator""_s;
using Core::Types::Property;
using Core::Types::String;
using UI::Support::UIProperty;

/// Users enter anything, and every object survives it.
TEST(ObjectCellsTest, TakeWhateverIsEntered) {
    std::unique_ptr<Project> project = Project::Create();
    // Puts one object of each kind into the project, so a new kind is tested as soon as its list
    // names it.
    for (const auto& kind : Model::Wizards::WizardFactory::GetKinds()) InsertWizardOperation::Run(*project, kind, {});
    for (const auto& kind : InsertToolOperation::GetKinds()) InsertToolOperation::Run(*project, kind, {});
    for (const auto& type : TrussType::GetAll()) InsertTrussOperation::Run(*project, type, {});
    project->Objects.Insert(Library::ExampleFixtures::MakeSpot(project.get()));
    // In the end every step is undone, one by one, which the objects have to survive like the
    // entries themselves.
    auto& undo = project->GetUndo();

    auto change = [&](UIProperty& cell, Object& object) {
        const std::string name = cell.GetName().ToNative();
        // Goes through all choices and stays with the last, so the entries that follow meet an
        // object that has already been changed.
        for (const Property::Choice& choice : cell.GetChoices()) cell.Choose(choice.value);
        if (cell.GetEditor() == Property::Editors::Switch) cell.Choose(!cell.GetChoice());
        if (cell.GetEditor() != Property::Editors::Expression && cell.GetEditor() != Property::Editors::Integer) return;
        // Negative, nearly zero, huge and a division by zero. The plain 3 comes last, so that the
        // next cell starts from a usable value.
        for (const char16_t* entry : {u"-7", u"0.00001", u"1000000000", u"1/0", u"3"}) {
            cell.EnterText(String::FromLiteral(entry));
            const auto extent = object.GetExtent({});
            // An object may have no extent at all after an entry, but one that claims to have an
            // extent must not contain infinity or NaN.
            EXPECT_TRUE(!extent.valid || (extent.minimum.IsFinite() && extent.maximum.IsFinite())) << name;
        }
    };
    for (uint32_t i = 0; i < project->Objects.GetCount(); ++i) {
        Object& object = *project->Objects[i];
        // Asks once for the rows without an object and once for those of this object. Rows of the
        // first sort may not fit, in which case make returns nothing.
        for (const Object* kind : {static_cast<const Object*>(nullptr), static_cast<const Object*>(&object)}) {
            for (const auto& row : UI::Support::GetCells(kind)) {
                if (row.heading) continue;
                if (auto cell = row.make(object)) change(*cell, object);
            }
        }
        // The count is asked for again in each turn, so the loop keeps to the parameters that the
        // object has after the latest change.
        for (size_t parameter = 0; parameter < UI::Support::CountParameters(object); ++parameter) {
            if (auto cell = UI::Support::MakeParameterCell(object, parameter)) change(*cell, object);
        }
    }
    while (undo.GetUndoCount()) undo.Undo();
}

// Returns null both when no row has this name and when the row makes no cell for the object. The
// tests use that to ask whether a property is offered.
static std::unique_ptr<UIProperty> GetCell(Object& object, const char16_t* name) {
    for (const auto& row : UI::Support::GetCells(&object)) {
        auto cell = row.heading ? nullptr : row.make(object);
        if (cell && cell->GetName() == name) return cell;
    }
    return nullptr;
}

TEST(ObjectCellsTest, TrussesOfferWhatChangesThem) {
    std::unique_ptr<Project> project = Project::Create();
    for (const TrussType& type : TrussType::GetAll()) {
        Truss& truss = *InsertTrussOperation::Run(*project, type, {});
        auto expect = [&](const char16_t* name, auto& property, auto value) {
            // The number of polygons stands for the shape: if setting the property changes it, the
            // cell must be there, and if not, the cell must be missing. A type without bracings on
            // top keeps its number and so must not offer TopBracings.
            const uint32_t before = truss.Body->GetModel()->GetPolygonCount();
            property.Set(value);
            EXPECT_EQ(bool(GetCell(truss, name)), truss.Body->GetModel()->GetPolygonCount() != before)
                << type.GetName().ToNative() << ' ' << String::FromLiteral(name).ToNative();
        };
        // The settings add up on the same truss, but each is compared with the state just before
        // it, so the order doesn't blur the answer.
        expect(u"Endings", truss.Endings, Truss::EndingStyles::CrossBraces);
        expect(u"VerticalBracings", truss.VerticalBracings, Truss::BracingPatterns::NoBracing);
        expect(u"TopBracings", truss.TopBracings, Truss::BracingPatterns::NoBracing);
        expect(u"BottomBracings", truss.BottomBracings, Truss::BracingPatterns::NoBracing);
    }
}

/// Lamps show what they have, and take over a lens by its name.
TEST(ObjectCellsTest, FollowTheFixture) {
    std::unique_ptr<Project> project = Project::Create();
    // The order matters below: 0 and 1 are of the same kind, 2 is the spot and 3 has lenses of its
    // own.
    project->Objects.Insert(Library::ExampleFixtures::MakePar(project.get()));
    project->Objects.Insert(Library::ExampleFixtures::MakePar(project.get()));
    project->Objects.Insert(Library::ExampleFixtures::MakeSpot(project.get()));
    project->Objects.Insert(Library::ExampleFixtures::MakeEllipse(project.get()));
    Object &par = *project->Objects[0], &spot = *project->Objects[2];
    EXPECT_FALSE(GetCell(par, u"InvertPan"));
    EXPECT_TRUE(GetCell(spot, u"InvertPan"));
    EXPECT_FALSE(GetCell(spot, u"Lens"));
    for (const char16_t* name : {u"InvertIris", u"InvertColorMix"}) {
        EXPECT_FALSE(GetCell(par, name));
        EXPECT_TRUE(GetCell(spot, name));
    }
    // The fixture is a temporary that lives to the end of the statement, long enough to ask
    // whether it has the cell.
    EXPECT_TRUE(GetCell(*Library::ExampleFixtures::MakeWash(project.get()), u"InvertColorMix"));
    EXPECT_FALSE(GetCell(*Library::ExampleFixtures::MakeScroller(project.get()), u"IntensityScale"));
    EXPECT_TRUE(GetCell(par, u"InternalAccessory"));
    EXPECT_FALSE(GetCell(*Library::ExampleFixtures::MakeProjector(project.get()), u"InternalAccessory"))
        << "files keep no iris there";
    const auto lens = GetCell(par, u"Lens");
    ASSERT_TRUE(lens);
    EXPECT_EQ(lens->GetText(), u"Narrow");
    // From here on the cell of the first fixture is the source for the two others.
    lens->Choose(2);
    // The second fixture follows to Wide. The one at index 3 has to end at 26°, a lens from its
    // own list, instead of taking over a name or an index that means nothing there.
    for (auto [index, text] : {std::pair(1, u"Wide"), {3, u"26°"}}) {
        const auto other = GetCell(*project->Objects[size_t(index)], u"Lens");
        other->ApplyFrom(*lens);
        EXPECT_EQ(other->GetText(), text);
    }
}

TEST(ObjectCellsTest, PaintsOnlySuchSurfaces) {
    std::unique_ptr<Project> project = Project::Create();
    project->Objects.Insert(Truss::CreateGeneric(project.get(), Truss::Types::BarSection));
    project->Objects.Insert(Model::Wizards::Actor::Create(project.get()));
    // Both are selected, so only the role of the surface can keep the hair from being painted
    // along with the truss.
    for (Object* object : project->Objects) object->SetSelected(true);
    const UI::Support::Surface truss = UI::Support::GetSurfaces(*project->Objects[0])[0];
    const UI::Support::Surface hair = UI::Support::GetSurfaces(*project->Objects[1])[0];
    const auto color = UI::Support::GetColor(*hair.material);
    // The callback does nothing, so whatever happens to the color comes from ShowOnSelected
    // itself.
    UI::Support::ShowOnSelected(*project, *truss.material, truss.role, [](Material&) {});
    EXPECT_EQ(UI::Support::GetColor(*truss.material), Core::Types::Color::White());
    EXPECT_EQ(UI::Support::GetColor(*hair.material), color);
}

TEST(ObjectCellsTest, ShowsPicturesOnWallsOnBothSidesAsSeenFromBetween) {
    std::unique_ptr<Project> project = Project::Create();
    // Walls to the left and to the right, each once thin in its width and once thin in its depth
    // and turned by a quarter. In all four cases the thin measure lies along x and the wall runs
    // along z.
    const std::pair<float, bool> walls[] = {{-4.0f, false}, {4.0f, false}, {-4.0f, true}, {4.0f, true}};
    for (const auto& [x, isTurned] : walls) {
        auto* wall = new Model::Wizards::Box(project.get());
        project->Objects.Insert(std::unique_ptr<Object>(wall));
        wall->Transformation.Set(Object::Matrix4f::RotationY(isTurned ? Core::Types::Pi / 2 : 0) *
                                 Object::Matrix4f::Translation(x, 0, 0));
        (isTurned ? wall->Depth : wall->Width).Set(0.1f);
        // The earlier walls remain in the project and must not be painted again.
        Selection::Clear(*project);
        wall->SetSelected(true);
        const UI::Support::Surface surface = UI::Support::GetSurfaces(*wall)[0];
        UI::Support::ShowOnSelected(*project, *surface.material, surface.role, [](Material&) {});
        // Tells how far and in which direction the picture runs along z in the scene, with the
        // placement of the wall included.
        const auto getWidth = [&] { return surface.material->GetMappingInScene(wall->Transformation).GetAxis(0).z; };
        // Seen from between the walls, left to right means towards negative z on the left wall and
        // towards positive z on the right one, hence the opposite signs.
        EXPECT_EQ(getWidth(), x < 0 ? -2 : 2) << "otherwise it is mirrored";
        (isTurned ? wall->Width : wall->Depth).Set(5);
        // The mapping has to follow the new size by itself, with its direction kept and without
        // another call of ShowOnSelected.
        EXPECT_EQ(getWidth(), x < 0 ? -5 : 5);
    }
}

TEST(ObjectCellsTest, TurnsNoPictureThatCanBeReadFromTheStage) {
    using Matrix4f = Object::Matrix4f;
    using Core::Types::Degree;
    // Placements at which the picture must stay as it is: one lying flat, one a little past a
    // quarter turn, one in front that faces the stage, and one behind it that isn't turned at all.
    const std::pair<const char*, Matrix4f> walls[] = {
        {"laid down", Matrix4f::RotationX(-90 * Degree) * Matrix4f::Translation(0, 0.1f, 0)},
        {"ajar", Matrix4f::RotationY(97 * Degree) * Matrix4f::Translation(-4, 0, 0)},
        {"before the stage", Matrix4f::RotationY(180 * Degree) * Matrix4f::Translation(0, 0, 4)},
        {"behind it", Matrix4f::Translation(3, 0, -5)},
    };
    for (const auto& [name, placement] : walls) {
        std::unique_ptr<Project> project = Project::Create();
        auto* wall = new Model::Wizards::Box(project.get());
        project->Objects.Insert(std::unique_ptr<Object>(wall));
        wall->Transformation.Set(placement);
        wall->Depth.Set(0.1f);
        wall->SetSelected(true);
        const UI::Support::Surface surface = UI::Support::GetSurfaces(*wall)[0];
        UI::Support::ShowOnSelected(*project, *surface.material, surface.role, [](Material&) {});
        // This reads the mapping in the wall's own space, before the placement. A positive 2 means
        // that the picture runs along the wall's x as usual; -2 would mean that it had been
        // turned.
        EXPECT_EQ(surface.material->MappingTransformation.Get().GetAxis(0).x, 2) << name;
    }
}
