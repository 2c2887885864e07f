#pragma once

#include "Model/Base/ProjectVisitor.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// What every kind has of its own class. K has ClassCode, Kind, TreeName where trees know it, and Visit, its operation
/// of the visitor.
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

    bool Accept(Base::ProjectVisitor& visitor) override {
        if (!visitor.Passes(*this)) return false;
        (visitor.*K::Visit)(static_cast<K*>(this));
        return true;
    }
};

} // namespace Model::Wizards
