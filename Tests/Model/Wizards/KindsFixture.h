#pragma once

#include "Model/Base/Project/Project.h"
#include "Model/Record.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// For tests of single parametric kinds.
class KindsFixture : public testing::Test {
  protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    template<class K>
    K& Add() {
        project->Objects.Add(std::make_unique<K>(project.get()));
        return static_cast<K&>(*project->Objects[project->Objects.GetCount() - 1]);
    }
    static const Base::BodyModel& GetModel(const Wizard::Part& part) { return *part->Body->GetModel(); }
    static Core::Types::Color GetColor(const Wizard::Part& part) {
        return part->Material.Material->BaseColor.Get().ToRgba();
    }
    /// What precedes a kind's own fields in a record without its kind.
    static Record Head() { return Record(Record::Object(), Matrix4f(), Matrix4f(), Matrix4f()); }

    std::unique_ptr<Base::Project> project = Base::Project::Create();
};

} // namespace Model::Wizards
