#pragma once

#include <unordered_set>

namespace Model::Base {
class FilterSet;
class Object;
class Project;
class ProjectItem;
} // namespace Model::Base

namespace UI::Gx {

/// What a layer set lets through, made once for many objects. Valid until the project's layers, universes or sets
/// change.
class LayerFilter final {
  public:
    LayerFilter() = default; ///< everything
    /// Null lets everything through.
    LayerFilter(const Model::Base::Project& project, const Model::Base::FilterSet* set);

    /// By its layer, and fixtures by their universes too: one visible controller is enough.
    bool Passes(const Model::Base::Object& object) const;

  private:
    std::unordered_set<const Model::Base::ProjectItem*> hidden_;
};

} // namespace UI::Gx
