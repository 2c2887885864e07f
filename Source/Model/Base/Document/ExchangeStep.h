#pragma once

#include "Model/Base/Document/Document.h"

#include <functional>

namespace Model::Base {

/// Undoes what a node keeps in plain members: each call exchanges them with what the step holds, and tells nobody.
class ExchangeStep final : public DocumentUndo::Step {
  public:
    static void Record(DocumentNode& owner, bool undoable, std::function<void()> exchange) {
        Document* document = owner.GetDocument();
        if (!undoable || !document || !document->GetUndo().IsRecording()) return;
        document->GetUndo().AddStep(std::make_unique<ExchangeStep>(owner, std::move(exchange)));
    }

    ExchangeStep(DocumentNode& owner, std::function<void()> exchange)
        : owner_(owner.GetLife())
        , exchange_(std::move(exchange)) {}

    void Undo() override {
        if (owner_->GetNode()) exchange_();
    }

  private:
    Core::Types::Ref<NodeLife> owner_;
    std::function<void()> exchange_;
};

} // namespace Model::Base
