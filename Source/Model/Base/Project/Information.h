#pragma once

#include "Core/Types/String.h"
#include "Model/Base/ProjectVisitor.h"

#include <map>
#include <set>
#include <vector>

namespace Model::Base {

class Layer;

/// What the selection uses, as a short text for the user: project.Visit(information), then ask it.
class Information final : public ProjectVisitor {
  public:
    using String = Core::Types::String;

    explicit Information(StateFilter filter = StateFilter::Selected)
        : ProjectVisitor(filter, Scope::Objects) {}

    void VisitObject(Object* object) override;
    void VisitFixture(Fixture* fixture) override;
    void VisitLightingFixture(LightingFixture* fixture) override;
    void VisitTruss(Truss* truss) override;
    void VisitStageDeck(Wizards::StageDeck* deck) override;
    void VisitWizard(Wizards::Wizard* wizard) override;
    /// Filters with the same label count as one.
    void AddFilter(const Filter& filter);

    /// Lines without a last line end.
    String ToText() const;

  private:
    struct FilterInfo {
        String label;
        uint32_t count;
    };

    uint32_t fixtureCount_ = 0;
    std::set<uint16_t> channels_;                     // of consoles
    std::set<std::pair<uint32_t, uint16_t>> patches_; // universe and channel, which counts from 0
    std::vector<const Layer*> layers_;
    std::vector<FilterInfo> filters_;
    float weight_ = 0; // kilograms
    float rating_ = 0; // watts
};

} // namespace Model::Base
