#pragma once

#include <cstdint>

namespace Model::Base {

class Project;

/// The objects that views emphasise.
class Highlight {
  public:
    struct Counts {
        uint32_t highlighted = 0;
        uint32_t highlightedAtTop = 0; ///< of those that lie in no other object
        uint32_t objects = 0;          ///< without labels and handles
        uint32_t motionFixtures = 0;
    };
    static Counts Count(Project& project);
    static bool IsAnyHighlighted(Project& project) { return Count(project).highlighted > 0; }
    static bool IsMultipleHighlighted(Project& project) { return Count(project).objects > 1; }
    static void ClearAll(Project& project);
    /// What is selected is highlighted from now on, and nothing else.
    static void CopySelection(Project& project);
};

} // namespace Model::Base
