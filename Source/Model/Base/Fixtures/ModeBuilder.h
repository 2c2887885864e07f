#pragma once

#include "Model/Base/Fixtures/Fixture.h"

namespace Model::Base {

/// Writes down a DMX mode as a fixture's manual does:
///
///     ModeBuilder(fixture, u"Standard").Channel(u"Pan").Fine().Do(Type::Pan, 40, 0, 65535, 0, 1);
///
/// The fixture's first controller gets the mode when the builder ends, or the one with that name, for fixtures that
/// have several addresses.
class ModeBuilder {
  public:
    using Parameter = FixtureControllerParameter;
    using Type = Parameter::Command::Type;

    ModeBuilder(Fixture& fixture, const char16_t* name, const char16_t* controller = u"")
        : fixture_(fixture)
        , controllerName_(Core::Types::String::FromLiteral(controller)) {
        mode_.name = Core::Types::String::FromLiteral(name);
    }
    ~ModeBuilder() {
        auto& controllers = fixture_.Controllers;
        uint32_t number = 0;
        while (number < controllers.GetCount() && controllers[number]->name != controllerName_) ++number;
        if (number == controllers.GetCount()) {
            controllers.Add(std::make_unique<FixtureController>(fixture_));
            controllers[number]->name = controllerName_;
        }
        auto& modes = controllers[number]->modes;
        // A mode keeps its identifier as long as it keeps its place.
        constexpr uint32_t ModesPerController = 1000;
        mode_.libraryIdentifier = Core::Types::Uuid::CreateFromName(
            fixture_.library.identifier, number * ModesPerController + uint32_t(modes.size()));
        for (Parameter& parameter : mode_.parameters) parameter.FindCategory();
        mode_.Finish();
        modes.push_back(std::move(mode_));
        controllers[number]->ActiveMode.Load(0);
    }

    ModeBuilder& Channel(const Core::Types::String& name) {
        current_ = mode_.parameters.size();
        mode_.parameters.emplace_back().name = name;
        return *this;
    }
    ModeBuilder& Channel(const char16_t* name) { return Channel(Core::Types::String::FromLiteral(name)); }

    /// Gives the channel 16 bits, with the low ones on a channel behind it.
    ModeBuilder& Fine() {
        Parameter& low = mode_.parameters.emplace_back();
        Parameter& high = mode_.parameters[current_];
        high.type = Parameter::Types::High;
        high.partner = int16_t(current_ + 1);
        low.name = high.name + u" fine";
        low.type = Parameter::Types::Low;
        low.partner = int16_t(current_);
        return *this;
    }

    /// What the levels between two do to the components from first to last.
    ModeBuilder& Do(Type type, uint32_t code, uint16_t dmxFrom, uint16_t dmxTo, float valueFrom, float valueTo,
                    uint16_t first = 1, uint16_t last = 0) {
        mode_.parameters[current_].commands.push_back({.type = type,
                                                       .code = code,
                                                       .first = first,
                                                       .last = std::max(first, last),
                                                       .dmxFrom = dmxFrom,
                                                       .dmxTo = dmxTo,
                                                       .valueFrom = valueFrom,
                                                       .valueTo = valueTo});
        return *this;
    }

  private:
    Fixture& fixture_;
    const Core::Types::String controllerName_;
    FixtureControllerMode mode_;
    size_t current_ = 0;
};

} // namespace Model::Base
