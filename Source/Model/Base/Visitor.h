#pragma once

#include <cstdint>
#include <functional>

namespace Model::Base {

class Object;

/// Which objects a visitor sees, by their selection states.
enum class StateFilter : uint32_t { All, Selected, Unselected, Highlighted, Marked, Unmarked };

bool PassesFilter(StateFilter filter, const Object& object);

/// Visits placed objects one by one, each before its parts and members: see Project::VisitObjects.
class Visitor {
  public:
    explicit Visitor(StateFilter filter = StateFilter::All)
        : filter_(filter) {}
    virtual ~Visitor() = default;

    virtual bool Filter(Object* object) { return PassesFilter(filter_, *object); }
    virtual void Visit(Object* object) = 0;

  protected:
    // Kept by the walk: how deep the visited object lies within others, within groups, and within selected groups.
    int32_t depth_ = 0;
    int32_t groupDepth_ = 0;
    int32_t selectedGroupDepth_ = 0;

  private:
    friend class Project;
    friend class ObjectWalk;
    StateFilter filter_;
};

/// For visits that fit into one function.
class FunctionVisitor final : public Visitor {
  public:
    using Function = std::function<void(Object*)>;
    explicit FunctionVisitor(Function function, StateFilter filter = StateFilter::All)
        : Visitor(filter)
        , function_(std::move(function)) {}
    void Visit(Object* object) override { function_(object); }
    /// 0 for what lies in no other object.
    int32_t GetDepth() const { return depth_; }

  private:
    Function function_;
};

} // namespace Model::Base
