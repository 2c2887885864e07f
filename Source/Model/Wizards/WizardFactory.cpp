/*
 * Keeps the kinds of parametric objects in a table made at compile time, and creates or reads
 * objects through its rows. Entry turns a class into a row of plain function pointers, so the code
 * after the table names no class. ReadStream finds the row by the stored number, while ReadTree
 * offers the node to one row after another. The visitor functions at the top pass a kind on to the
 * more general case.
 */
#include "Model/Wizards/WizardFactory.h"

#include "Core/Log.h"
#include "Core/Translation.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

namespace Model::Base {

void ProjectVisitor::VisitWizard(Wizards::Wizard* wizard) {
    VisitObject(wizard);
}
void ProjectVisitor::VisitStageDeck(Wizards::StageDeck* deck) {
    VisitWizard(deck);
}

} // namespace Model::Base

namespace Model::Wizards {

using namespace Core;

namespace {

// A class that merely inherits CanWriteStream from Wizard yields a member pointer of the same type
// as Wizard's own; that is how the check notices a missing override.
template<class K>
constexpr WizardFactory::Kind Entry() {
    // Older builds know the kinds before 15, and would call projects with any other damaged.
    static_assert(K::Kind < 15 || !std::is_same_v<decltype(&K::CanWriteStream), decltype(&Wizard::CanWriteStream)>,
                  "CanWriteStream has to ask for the version that this kind came with.");
    WizardFactory::Kind kind{nullptr, K::Kind, nullptr, Base::StreamReaderOf<Wizard, K>(),
                             Base::TreeReaderOf<Wizard, K>()};
    if constexpr (requires { K::TreeName; }) {
        kind.name = K::TreeName;
    } else {
        kind.name = K::Name;
    }
    kind.create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        // There is no else, so the last line is compiled for kinds with Create too: they also need
        // a constructor that takes the project.
        if constexpr (requires { K::Create(project); }) return K::Create(project);
        return std::make_unique<K>(project);
    };
    return kind;
}

// Streams hold the number and not the position, so rows may move; the order is also that in which
// ReadTree asks.
constexpr WizardFactory::Kind Kinds[] = {
    Entry<Actor>(),      Entry<Arch>(),      Entry<BlackBox>(),     Entry<Box>(),
    Entry<Curtain>(),    Entry<Cylinder>(),  Entry<CylinderHull>(), Entry<FlatScreen>(),
    Entry<Panel>(),      Entry<Polygon>(),   Entry<Proscenium>(),   Entry<Speaker>(),
    Entry<SphereHull>(), Entry<StageDeck>(), Entry<Staircase>(),    Entry<Triangle>(),
};
// Or what is saved as one would come back as the other.
static_assert(std::ranges::all_of(Kinds, [](const WizardFactory::Kind& kind) {
    // A row counts itself, so 1 means unique. Two rows with number 3 would both count 2, and
    // ReadStream would find the first for either.
    return std::ranges::count(Kinds, kind.number, &WizardFactory::Kind::number) == 1;
}));

} // namespace

std::span<const WizardFactory::Kind> WizardFactory::GetKinds() {
    return Kinds;
}

Types::String WizardFactory::Kind::GetName() const {
    return Translate(u"Wizards"_s, String::FromLiteral(name));
}

std::unique_ptr<Base::Object> WizardFactory::ReadStream(Base::ProjectDeserializationContext& context,
                                                        IO::StreamReader& reader, Base::Project* project) {
    uint32_t number = reader.ReadUInt32();
    auto kind = std::ranges::find(Kinds, number, &Kind::number);
    if (kind != std::end(Kinds)) return kind->readStream(context, reader, project);
    Log(LogLevel::Error, u"Model::Wizards::WizardFactory::ReadStream"_s,
        u"Parametric objects of kind {0} can't be read"_s.Arg(number));
    context.SetFailed();
    return nullptr;
}

std::unique_ptr<Base::Object> WizardFactory::ReadTree(Base::ProjectDeserializationContext& context,
                                                      const IO::BlockTree& node, Base::Project* project) {
    for (const Kind& kind : Kinds) {
        if (!kind.readTree) continue;
        std::unique_ptr<Wizard> wizard = kind.readTree(context, node, project);
        // Null without a failure means that the node isn't of this kind, and the next one is
        // asked. After a failure the search ends.
        if (wizard || context.HasFailed()) return wizard;
    }
    return nullptr;
}

} // namespace Model::Wizards
