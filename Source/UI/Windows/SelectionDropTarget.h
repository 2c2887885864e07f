#pragma once

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace UI::Support {
class SelectablesDragAndDrop;
}

namespace UI::Windows {

/// What becomes of selected objects that are dropped on another one in a 3-D view: a group takes them in, a motion
/// fixture carries them, a lamp carries its accessory or gives way to another lamp. Whatever would take them is
/// highlighted.
class SelectionDropTarget final {
  public:
    explicit SelectionDropTarget(Model::Base::Project& project)
        : project_(project) {}

    /// The object under the mouse or null. False when it takes nothing.
    bool Hover(const Support::SelectablesDragAndDrop& drag, Model::Base::Object* object);
    /// On what was highlighted last. One step for undo.
    void Drop(const Support::SelectablesDragAndDrop& drag);
    void Leave();

  private:
    Model::Base::Object* FindTaker(const Support::SelectablesDragAndDrop& drag, Model::Base::Object* object) const;

    Model::Base::Project& project_;
    Model::Base::Object* taker_ = nullptr;
};

} // namespace UI::Windows
