#pragma once

#include "Core/Windows/DragAndDrop.h"

#include <vector>

namespace Model::Base {
class Fixture;
class Object;
class Project;
} // namespace Model::Base

namespace UI::Support {

/// The selected objects, on their way from one window to another. They outlive the drag.
class SelectablesDragAndDrop final : public Core::Windows::DragAndDrop {
  public:
    static constexpr uint32_t Kind = 0x53656C73; // "Sels"

    /// Groups and lamps as a whole, and what is selected of others by itself.
    explicit SelectablesDragAndDrop(Model::Base::Project& project);
    /// Null when something else is dragged.
    static const SelectablesDragAndDrop* From(const DragAndDrop* drag) {
        return drag->GetKind() == Kind ? static_cast<const SelectablesDragAndDrop*>(drag) : nullptr;
    }

    Model::Base::Project& GetProject() const { return project_; }
    const std::vector<Model::Base::Object*>& GetObjects() const { return objects_; }
    /// When it is a lamp outside of groups, or a shape that stands for one, and nothing else: it can take another one's
    /// place, or hang on it.
    const Model::Base::Fixture* GetFixture() const;

  private:
    Model::Base::Project& project_;
    std::vector<Model::Base::Object*> objects_;
};

} // namespace UI::Support
