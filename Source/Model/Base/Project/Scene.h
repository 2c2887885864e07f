#pragma once

#include "Core/Types/Composite.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

class Object;

/// Where everything that takes part in scenes stands, and what of it is hidden. A group is a whole: what is moved
/// within it moves so in all scenes that know the group. Those that know only its members keep each where it was.
class Scene final : public Stored<Scene, ProjectItem> {
  public:
    using String = Core::Types::String;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    static constexpr uint32_t ClassCode = 0x150000;
    static constexpr uint32_t NameProperty = 0x150001;
    static constexpr auto TreeName = u"Scene";

    struct ObjectRecord {
        Uuid identifier;
        Matrix4f transformation{{}}; ///< zeros leave the object where it stands
        bool hidden = false;

        void StreamFields(StreamArchive& archive);
        void TreeFields(TreeArchive& archive);
    };
    using ObjectRecords = Core::Types::Collections::ValBuffer<ObjectRecord>;

    explicit Scene(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, NameProperty, String::Empty()};
    /// The value of a camera's scene channel that selects this scene; 0 for none.
    DocumentProperty<int32_t> DMXControlSlot{this, 0x150002, 0};
    DocumentProperty<ObjectRecords> Records{this, 0x150003};

    /// The arrangement on stage. An object counts as selected with its outermost group or with any of that's members.
    static ObjectRecords CollectRecords(Project& project, bool selectedOnly);
    void StoreRecords(ObjectRecords records, bool undoable = false) { Records.Set(std::move(records), undoable); }
    /// The object or something in it.
    bool Knows(const Object& object) const;
    void Forget(const Object& object, bool undoable);

    /// Puts the objects where the scene has them. What has no record of its own keeps its place in its group.
    void Recall(bool undoable = false);

    /// Stores the arrangement in the current scene, then recalls this one, unless it is the current one. For the user
    /// that is a step; consoles leave undo alone.
    void SwitchTo(bool undoable = false);
    /// To the first scene of the slot.
    static void SwitchTo(Project& project, uint8_t slot);
    /// Takes it out of the project, with undo. What stands on stage stays there.
    void Remove();

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    void StoreStage(bool undoable);
};

} // namespace Model::Base
