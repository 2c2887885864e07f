#pragma once

#include "Model/Base/Visitor.h"

namespace Model::Base {
class Fixture;
class LightingFixture;
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

class ReplaceWithFixtureOperation {
  public:
    /// Puts copies of a lamp, or of a shape that stands for one, in the place of the statics, lamps and shapes that
    /// pass the filter. They keep places, texts, patches and what hangs on them; a lamp that can't carry that is left
    /// alone. An accessory replaces the one that a lamp has.
    static void Run(Base::Project& project, Base::StateFilter which, const Base::Fixture& fixture);

    /// Whether any fixture can take the object's place.
    static bool IsReplaceable(const Base::Object& target);
    /// What becomes of a fixture from the library when it is dropped on an object.
    enum class Drops { Nothing, Replaces, Attaches };
    static Drops GetDrop(const Base::Object& target, const Base::Fixture& fixture);
};

class AttachLightingFixtureOperation {
  public:
    /// Hangs copies of a front mount or a yoke on the lamps that take one and have none.
    static void Run(Base::Project& project, Base::StateFilter which, const Base::LightingFixture& accessory);
};

} // namespace Model::Operations
