#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Visitor.h"

namespace Model::Operations {

/// The box around the objects it visits, as a view sees them.
class GetExtentOperation final : public Base::Visitor {
  public:
    using BoundingBox = Core::Types::Composite::BoundingBox;

    struct Options {
        Base::ExtentView view{};
        bool includeHidden = false;
        /// Also what isn't scenery: cameras, haze, focus and reflection planes, report items.
        bool everyKind = true;
        /// Also those that go along with their object.
        bool everyLabel = true;
        /// Null for all layers.
        const Base::FilterSet* layerSet = nullptr;
    };

    explicit GetExtentOperation(Base::StateFilter filter, const Options& options)
        : Visitor(filter)
        , options_(options) {}

    void Visit(Base::Object* object) override;
    const BoundingBox& GetExtent() const { return extent_; }

    /// Of the objects and all beneath them but what is hidden.
    static BoundingBox RunOnObjects(std::span<Base::Object* const> objects, const Base::TextMetrics* textMetrics);
    /// Of what is selected of the object and beneath it. Labels count only without their object.
    static BoundingBox RunOnObject(Base::Object* object, const Base::ExtentView& view, bool includeHidden);

  private:
    Options options_;
    BoundingBox extent_;
};

} // namespace Model::Operations
