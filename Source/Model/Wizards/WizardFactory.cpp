#include "Model/Wizards/WizardFactory.h"

#include "Core/Log.h"
#include "Core/Translation.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"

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

template<class K>
constexpr WizardFactory::Kind Entry() {
    WizardFactory::Kind kind{K::TreeName, K::Kind, nullptr, nullptr, nullptr};
    kind.create = [](Base::Project* project) -> std::unique_ptr<Wizard> { return std::make_unique<K>(project); };
    kind.readStream = [](Base::ProjectDeserializationContext& context, IO::StreamReader& reader,
                         Base::Project* project) -> std::unique_ptr<Wizard> {
        return K::ReadStream(context, reader, project);
    };
    kind.readTree = [](Base::ProjectDeserializationContext& context, const IO::BlockTree& node,
                       Base::Project* project) -> std::unique_ptr<Wizard> {
        return K::ReadTree(context, node, project);
    };
    return kind;
}

constexpr WizardFactory::Kind Kinds[] = {
    Entry<BlackBox>(), Entry<Box>(), Entry<Curtain>(), Entry<Cylinder>(), Entry<StageDeck>(), Entry<Staircase>(),
};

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
        std::unique_ptr<Wizard> wizard = kind.readTree(context, node, project);
        if (wizard || context.HasFailed()) return wizard;
    }
    return nullptr;
}

} // namespace Model::Wizards
