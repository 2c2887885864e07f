#pragma once

#include "Core/Types/Composite.h"

#include <memory>
#include <span>

namespace Model::Base {
class Object;
class Project;
enum class PlotView : int32_t;
} // namespace Model::Base

namespace Model::Operations {

/// Inserts what helps to look at a stage, to measure and to move it.
class InsertToolOperation {
  public:
    struct Kind {
        const char16_t* group; ///< a phrase, for the first kind of each; then null
        const char16_t* name;  ///< a phrase
        std::unique_ptr<Base::Object> (*create)(Base::Project*);
    };
    static std::span<const Kind> GetKinds();

    /// Stands a new one on the point, on the current drawing layer, and selects it. Its handles lie across the view.
    /// One step for undo.
    static void Run(Base::Project& project, const Kind& kind, const Core::Types::Composite::Vector3f& point,
                    Base::PlotView view = {});
};

} // namespace Model::Operations
