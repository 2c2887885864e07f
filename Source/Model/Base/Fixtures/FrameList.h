#pragma once

#include "Model/Base/Fixtures/Filter.h"
#include "Model/Base/Fixtures/Gobo.h"

namespace Model::Base {

class ProjectVisitor;

/// What stands behind each other in a beam: on a wheel of a fixture, in its slots, or in a list that the user keeps.
/// Copies of one list are kept in step, but for local ones.
class FrameList final : public Stored<FrameList, ProjectItem> {
  public:
    using String = Core::Types::String;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t ClassCode = 0xE0000;
    static constexpr uint32_t NameProperty = 0xE0002, FramesProperty = 0xE0003;
    static constexpr auto TreeName = u"FrameList";

    /// Holds a filter or a gobo, or stays open.
    class Frame final : public ProjectItem {
      public:
        static constexpr uint32_t ClassCode = 0xF0000;
        static constexpr uint32_t FilterProperty = 0xF0001, GoboProperty = 0xF0002;

        explicit Frame(Project* project)
            : ProjectItem(project, ClassCode) {}

        DocumentNodeProperty<Base::Filter> Filter{this, FilterProperty};
        DocumentNodeProperty<Base::Gobo> Gobo{this, GoboProperty};

        std::unique_ptr<Frame> Clone(Project* target) const;
        bool Equals(const Frame& other) const;
        FrameDescription GetDescription() const;
    };

    explicit FrameList(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Make{this, 0xE0001, String::Empty()};
    DocumentProperty<String> Name{this, NameProperty, String::Empty()};
    DocumentNodeList<Frame> Frames{this, FramesProperty};

    /// What a fixture has in its slots is its own affair: edits reach no other list.
    bool isLocal = false;
    // Of the list as it came, whatever was edited since.
    Uuid originalIdentifier = GetIdentifier();
    uint32_t originalFrameCount = 0;

    // Appends without an undo step.
    void Add(std::unique_ptr<Filter> filter);
    void Add(std::unique_ptr<Gobo> gobo);
    void AddOpenFrame();

    /// A copy of the same list; open frames always go along.
    std::unique_ptr<FrameList> Clone(Project* target, bool withFilters = true, bool withGobos = true) const;
    void Visit(ProjectVisitor& visitor);

    bool HasGobo() const;
    /// Of all filters together, in ACEScg.
    Vector3f GetFilterTransmission(float lightTemperature) const;
    /// The codes, or else the names, of what is in the frames.
    String GetFramesText(bool withFilters, bool withGobos) const;

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    friend class CopiesInStep<FrameList>;
    void FollowFrames(const FrameList& edited);

    bool synchronising_ = false;
};

} // namespace Model::Base
