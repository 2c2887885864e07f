#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// The kinds of parametric objects that there are.
class WizardFactory {
  public:
    using String = Core::Types::String;

    struct Kind {
        /// The phrase that names it to the user, in section "Wizards".
        const char16_t* name;
        uint32_t number;
        std::unique_ptr<Wizard> (*create)(Base::Project*);
        std::unique_ptr<Wizard> (*readStream)(Base::ProjectDeserializationContext&, Core::IO::StreamReader&,
                                              Base::Project*);
        /// Null for kinds that trees don't know.
        std::unique_ptr<Wizard> (*readTree)(Base::ProjectDeserializationContext&, const Core::IO::BlockTree&,
                                            Base::Project*);
        String GetName() const;
    };
    /// In the order of a menu.
    static std::span<const Kind> GetKinds();

    // For ObjectFactory.
    static std::unique_ptr<Base::Object> ReadStream(Base::ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Base::Project* project);
    static std::unique_ptr<Base::Object> ReadTree(Base::ProjectDeserializationContext& context,
                                                  const Core::IO::BlockTree& node, Base::Project* project);
};

} // namespace Model::Wizards
