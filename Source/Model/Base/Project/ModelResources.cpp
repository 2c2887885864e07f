/*
 * Finds built-in body models by name, parses them and keeps one instance reachable from
 * everywhere. LoadActorPieces calls LoadBody for each name and stores the result at the same
 * index, so the name table and the enumeration must agree in order.
 */
#include "Model/Base/Project/ModelResources.h"

#include "Core/IO/StreamReader.h"
#include "Core/Resources.h"
#include "Model/Base/ProjectDeserializationContext.h"

namespace Model::Base {

using namespace Core;
using Types::Ref;

namespace {

ModelResources* current = nullptr;

/// By the numbers of ActorPieces.
constexpr const char* ActorPieceNames[] = {
    "Models/ActorHeadBase.q7r",           "Models/ActorHeadEyes.q7r",
    "Models/ActorHeadLips.q7r",           "Models/ActorHeadHairShort.q7r",
    "Models/ActorHeadHairLong.q7r",       "Models/ActorHeadMoustache.q7r",
    "Models/ActorHeadBeard.q7r",          "Models/ActorHandOpenRight.q7r",
    "Models/ActorHandClosedLeft.q7r",     "Models/ActorShoePlainRight.q7r",
    "Models/ActorShoePlainRightFoot.q7r", "Models/ActorShoePlainRightHeel.q7r",
    "Models/ActorShoeHighHeelRight.q7r",  "Models/ActorShoeHighHeelRightFoot.q7r",
};
// Catches a missing or surplus name, but not two names in the wrong order.
static_assert(std::size(ActorPieceNames) == size_t(ModelResources::ActorPieces::Count));

} // namespace

ModelResources::ModelResources() {
    current = this;
}

ModelResources::~ModelResources() {
    // If a later instance has taken over, it must stay current when this one goes.
    if (current == this) current = nullptr;
}

const ModelResources* ModelResources::GetCurrent() {
    return current;
}

// Each step may fail and then ends in null: the look-up, the parsing, and the checks of the outer
// and inner node names.
Ref<const BodyModel> ModelResources::LoadBody(const char* name) {
    const Resources::Entry* entry = Resources::Find(name);
    if (!entry) return nullptr;
    IO::MemoryStreamReader reader(entry->data, uint32_t(entry->size));
    Ref<IO::BlockTree> node = IO::BlockTree::ParseFromStream(nullptr, 1, &reader);
    if (!node || !(node->GetName() == u"BodyResource")) return nullptr;
    const IO::BlockTree* model = node->GetChildren().GetFirst();
    if (!model || !(model->GetName() == u"BodyModel")) return nullptr;
    ProjectDeserializationContext context;
    return BodyModel::ReadTree(context, *model, nullptr);
}

void ModelResources::LoadActorPieces() {
    // A piece that can't be loaded leaves null at its index, and the loop goes on.
    for (size_t i = 0; i < std::size(ActorPieceNames); ++i) actorPieces[i] = LoadBody(ActorPieceNames[i]);
}

} // namespace Model::Base
