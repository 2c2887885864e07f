#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// What every kind has of its own class. K has ClassCode, Kind and, where trees know it, TreeName.
template<class K>
class WizardOf : public Base::StoredObject<K, Wizard> {
  public:
    explicit WizardOf(Base::Project* project)
        : Base::StoredObject<K, Wizard>(project, K::ClassCode, K::Kind) {}

    std::unique_ptr<Base::Object> Clone(Base::Project* target) const override {
        auto copy = std::make_unique<K>(target);
        copy->CopyProperties(*this, Base::Object::CopyTypeData | Base::Object::CopyState);
        copy->CopyParameters(*this);
        return copy;
    }
};

} // namespace Model::Wizards
