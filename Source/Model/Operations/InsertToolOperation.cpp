/*
 * Builds tools from a table of kinds and inserts them. Each entry of the table pairs its phrases
 * with a function that makes an object complete with its type, modes and symbol, but not yet part
 * of the project's objects. Run calls that function under a write transaction, hands the result to
 * InsertObjectOperation, which places and selects it, and then spreads its handles around the
 * point.
 */
#include "Model/Operations/InsertToolOperation.h"

#include "Core/Translation.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/ModeBuilder.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/ReportItem.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/InsertObjectOperation.h"

namespace Model::Operations {

using namespace Base;
using Core::operator""_s;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

using Kind = InsertToolOperation::Kind;

// Uses the static Create of a type if it has one that takes a project, or else its constructor, so
// that one template serves both sorts in the table.
template<class T>
std::unique_ptr<Object> Make(Project* project) {
    if constexpr (requires { T::Create(project); }) {
        return T::Create(project);
    } else {
        return std::make_unique<T>(project);
    }
}

// The type is a template argument, so that each instance is a plain function that fits the pointer
// in Kind, which couldn't hold a captured value.
template<auto Type>
std::unique_ptr<Object> MakeMeasure(Project* project) {
    return std::make_unique<Measure>(project, Type);
}

template<auto Type>
std::unique_ptr<Object> MakeSnapper(Project* project) {
    auto snapper = std::make_unique<Snapper>(project);
    snapper->type = Type;
    return snapper;
}

/// The types of these devices. Their numbers are stored: new ones go to the end.
enum class Devices : uint32_t { StraightMotion, Rotation, TrackedMotion, Gas, Fire, Water };

// The identifier follows from the namespace and the number of the device alone, so a device gets
// the same one in each project. Another namespace or number would set new fixtures apart from
// those already stored.
void SetType(Fixture& fixture, Devices device, const char16_t* name) {
    constexpr auto Namespace = Core::Types::Uuid::Literal("2d0c1f5a-7b3e-4e0b-9c47-8f1a6be2d953");
    fixture.library.identifier = Core::Types::Uuid::CreateFromName(Namespace, uint32_t(device));
    fixture.Make.Load(u"Lumivex"_s);
    fixture.Name.Load(Core::Translate(u"Tools"_s, Core::Types::String::FromLiteral(name)));
}

template<auto Type>
std::unique_ptr<Object> MakeMotion(Project* project) {
    using enum MotionFixture::Types;
    auto fixture = std::make_unique<MotionFixture>(project, Type);
    if (Type == Linear) {
        SetType(*fixture, Devices::StraightMotion, u"MotionLinear");
        ModeBuilder mode(*fixture, u"Standard");
        uint16_t way = 0;
        for (const char16_t* axis : {u"X", u"Y", u"Z"}) {
            // X, Y and Z get 1, 2 and 3, as way is raised before it is passed. The range ends at
            // 65535 because Fine adds a second byte; the last channel in MakeEffect has none and
            // ends at 255.
            mode.Channel(axis).Fine().Do(ModeBuilder::Type::Auxiliary, 0, 0, 65535, 0, 1, ++way);
        }
    } else if (Type == Rotary) {
        SetType(*fixture, Devices::Rotation, u"MotionRotary");
        ModeBuilder(*fixture, u"Standard")
            .Channel(u"Rotation")
            .Fine()
            .Do(ModeBuilder::Type::Pan, RealTime::Motion::Positioned, 0, 65535, 0, 1);
    } else {
        // Tracked fixtures get no mode here, and so no channels.
        SetType(*fixture, Devices::TrackedMotion, u"MotionTracked");
    }
    // Comes after the type and the channels have been set, as in MakeEffect.
    fixture->ResetMechanics();
    return fixture;
}

using Effects = EffectFixture::Effects;

template<Effects Type>
std::unique_ptr<Object> MakeEffect(Project* project) {
    auto fixture = std::make_unique<EffectFixture>(project, Type);
    if (Type == Effects::Water) {
        SetType(*fixture, Devices::Water, u"Water");
    } else if (Type == Effects::Fire) {
        SetType(*fixture, Devices::Fire, u"Fire");
    } else {
        SetType(*fixture, Devices::Gas, u"Gas");
    }
    {
        // The block destroys the builder before the mechanics are reset, as the branches in
        // MakeMotion do.
        ModeBuilder mode(*fixture, u"Standard");
        mode.Channel(u"Pan").Fine().Do(ModeBuilder::Type::Pan, RealTime::Motion::Positioned, 0, 65535, 0, 1);
        mode.Channel(u"Tilt").Fine().Do(ModeBuilder::Type::Tilt, RealTime::Motion::Positioned, 0, 65535, 0, 1);
        mode.Channel(Type == Effects::Water ? u"Pump" : u"Valve").Do(ModeBuilder::Type::Auxiliary, 0, 0, 255, 0, 1);
    }
    const ModelResources* resources = ModelResources::GetCurrent();
    // A copy for this project, as the resources keep theirs. Without resources or a pump among
    // them, the fixture stays with the symbol it was made with.
    if (resources && resources->pump) fixture->PlotSymbol.Set(resources->pump->Clone(project), false);
    fixture->ResetMechanics();
    return fixture;
}

/// A rigging point, until the user chooses another one.
std::unique_ptr<Object> MakeSymbol(Project* project) {
    constexpr float Radius = 0.15f; // metres
    auto symbol = std::make_unique<Symbol>(project);
    // The weakest choice that is found ready: a rigging point already placed in the project
    // replaces it below, and only if there is neither is one drawn.
    const PlotSymbol* found = PlotSymbol::FindLibrarySymbol(PlotSymbol::RiggingPoint);
    // It changes together with those that are there, whatever users have made of them by now.
    FunctionVisitor visitor([&](Object* object) {
        // Null for objects that aren't symbols, and a symbol may have no drawing, so both are
        // tested. If several drawings match, the last one visited wins.
        const auto* placed = As<Symbol>(object);
        const PlotSymbol* drawing = placed ? placed->PlotSymbol.Get() : nullptr;
        if (drawing && drawing->type == PlotSymbol::RiggingPoint) found = drawing;
    });
    if (project) project->VisitObjects(visitor);
    if (found) {
        symbol->PlotSymbol.Set(found->Clone(project), false);
        return symbol;
    }
    auto drawing = std::make_unique<PlotSymbol>(project, PlotSymbol::RiggingPoint);
    // The same in all projects, which may be copied together.
    drawing->SetIdentifier(Core::Types::Uuid::Literal("6f0c2a51-94d7-4b6e-8a13-c25e7d90b4f8"));
    drawing->Name.Load(Core::Translate(u"Tools"_s, u"RiggingPoint"_s));
    PlotSymbol::Shapes shapes;
    // Two diagonals make a cross: slope 1 runs from (-0.15, -0.15) to (0.15, 0.15), slope -1 from
    // (-0.15, 0.15) to (0.15, -0.15).
    for (float slope : {1.0f, -1.0f}) {
        auto& line = shapes.emplace_back(PlotSymbol::Shape{.Type = PlotSymbol::Shape::Types::Polyline, .Vectors = {}});
        line.Vectors.Append({-Radius, -Radius * slope});
        line.Vectors.Append({Radius, Radius * slope});
    }
    drawing->SetShapes(std::move(shapes));
    symbol->PlotSymbol.Set(std::move(drawing), false);
    return symbol;
}

// The order matters: a phrase in the first column opens a group, and the entries with null after
// it belong to it. What is put before the first entry of a group has to take over its phrase.
constexpr Kind Kinds[] = {
    {u"ViewTools", u"Camera", Make<Camera>},
    {nullptr, u"FocusPlane", Make<FocusPlane>},
    {nullptr, u"ReflectionPlane", Make<ReflectionPlane>},
    {u"Measures", u"Distance", MakeMeasure<Measure::Types::Distance>},
    {nullptr, u"Angle", MakeMeasure<Measure::Types::Angle>},
    {nullptr, u"Line", MakeMeasure<Measure::Types::Line>},
    {nullptr, u"Ruler", MakeMeasure<Measure::Types::Ruler>},
    {nullptr, u"Cable", MakeMeasure<Measure::Types::Cable>},
    {nullptr, u"Symbol", MakeSymbol},
    {nullptr, u"ReportItem", Make<ReportItem>},
    {u"Snappers", u"SnapperPoint", MakeSnapper<Snapper::Types::Point>},
    {nullptr, u"SnapperDirectional", MakeSnapper<Snapper::Types::Directional>},
    {nullptr, u"SnapperLine", MakeSnapper<Snapper::Types::Line>},
    {u"Motion", u"MotionLinear", MakeMotion<MotionFixture::Types::Linear>},
    {nullptr, u"MotionRotary", MakeMotion<MotionFixture::Types::Rotary>},
    {nullptr, u"MotionTracked", MakeMotion<MotionFixture::Types::Tracked>},
    {u"Effects", u"Smoke", Make<Smoke>},
    {nullptr, u"Fire", MakeEffect<Effects::Fire>},
    {nullptr, u"Gas", MakeEffect<Effects::Gas>},
    {nullptr, u"Water", MakeEffect<Effects::Water>},
};

/// Two metres apart, or around the vertex of an angle. Handles have places of their own in the scene.
void PlaceHandles(Object& object, const Vector3f& point, PlotView view) {
    const auto* measure = As<Measure>(&object);
    const bool isAngle = measure && measure->type == Measure::Types::Angle;
    const bool isUpright = view == PlotView::Front || view == PlotView::Section;
    const Vector3f right = view == PlotView::Section ? Vector3f{0, 0, 1} : Vector3f{1, 0, 0};
    // For the first handle; each later one lies at right. Around (5, 0, 0), seen neither from the
    // front nor in section, a distance gets its handles at (4, 0, 0) and (6, 0, 0), an angle at
    // (5, 0, -1) and (6, 0, 0), which makes 90 degrees.
    Vector3f offset = !isAngle ? -right : isUpright ? Vector3f{0, 1, 0} : Vector3f{0, 0, -1};
    object.ForEachPart([&](Object* part) {
        // Annotations aren't handles. They return before offset changes, so they don't use up the
        // place of the first handle.
        if (!part || part->GetObjectType() == ObjectType::Annotation) return;
        part->Transformation.Set(Matrix4f::Translation(point + offset), false);
        offset = right;
    });
}

} // namespace

std::span<const Kind> InsertToolOperation::GetKinds() {
    return Kinds;
}

void InsertToolOperation::Run(Project& project, const Kind& kind, const Vector3f& point, PlotView view) {
    // Held until the handles are placed, too, which happens after InsertObjectOperation has given
    // up its own lock.
    Document::WriteTransactionLock lock(&project);
    std::unique_ptr<Object> tool = kind.create(&project);
    // Taken before the pointer is moved away; the object itself stays where it is in memory when
    // the project takes it over.
    Object& inserted = *tool;
    InsertObjectOperation::Run(project, std::move(tool), point);
    PlaceHandles(inserted, point, view);
}

} // namespace Model::Operations
