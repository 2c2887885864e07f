#pragma once

#include "Core/Windows/Window.h"
#include "Model/Base/Document/DocumentNode.h"

#include <functional>

namespace UI::Windows {

/// Lets a window follow changes of a project as soon as it has time.
class PostedTrigger final : Model::Base::DocumentTriggerHandler {
  public:
    using Property = Model::Base::DocumentPropertiesTrigger::Property;

    /// The properties stay the caller's, and the window outlives this object or ends it in OnDestroy.
    PostedTrigger(Core::Windows::Window& window, Model::Base::DocumentNode& node, std::span<const Property> properties,
                  std::function<void()> react)
        : window_(window)
        , react_(std::move(react))
        , trigger_(new Model::Base::DocumentPropertiesTrigger(this, properties)) {
        trigger_->Register(&node);
    }
    ~PostedTrigger() { trigger_->UnregisterAll(); }

  private:
    void TriggerFired(Model::Base::DocumentTrigger*, uint8_t) override { window_.PostCallback(react_); }

    Core::Windows::Window& window_;
    const std::function<void()> react_;
    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
};

} // namespace UI::Windows
