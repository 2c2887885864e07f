/*
 * Lets the user choose the motion fixture that moves an object. Make collects the project's motion
 * fixtures once, and from then on a choice is a position in that list, or -1 for none. The list
 * holds plain pointers, so the cell must not outlive the fixtures.
 */
#include "UI/Support/Cells/MotionFixtureCell.h"

#include "Core/Translation.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"

namespace UI::Support {

using namespace Model::Base;
using Core::Types::String;

constexpr Core::Phrases GetPhrase{u"Object"};

/// As the user calls it, else by what it does.
static String GetLabel(const MotionFixture& fixture) {
    return fixture.Unit.Get().IsEmpty() ? fixture.Name.Get() : fixture.Unit.Get();
}

std::unique_ptr<UIProperty> MotionFixtureCell::Make(Object& object) {
    std::vector<MotionFixture*> fixtures;
    FunctionVisitor collector([&](Object* each) {
        if (auto* fixture = As<MotionFixture>(each)) fixtures.push_back(fixture);
    });
    object.GetProject()->VisitObjects(collector);
    if (fixtures.empty() || object.IsLabelOrHandle()) return nullptr;
    return std::unique_ptr<UIProperty>(new MotionFixtureCell(object, std::move(fixtures)));
}

MotionFixtureCell::MotionFixtureCell(Object& object, std::vector<MotionFixture*> fixtures)
    : SelectionCell(GetPhrase(u"MovedBy"), object.MotionFixture, nullptr)
    , object_(object)
    , fixtures_(std::move(fixtures)) {}

std::vector<UIProperty::Choice> MotionFixtureCell::GetChoices() const {
    std::vector<Choice> choices = {{GetPhrase(u"None"), -1}};
    // None is already in the list, so the first fixture gets 1 - 1 = 0 and the second 2 - 1 = 1,
    // their positions in fixtures_.
    for (const MotionFixture* fixture : fixtures_) choices.push_back({GetLabel(*fixture), int32_t(choices.size()) - 1});
    return choices;
}

int32_t MotionFixtureCell::GetChoice() const {
    // An unbound cell searches for null, which is never collected, and so ends at -1 like an
    // object without a fixture.
    auto found = std::ranges::find(fixtures_, IsBound() ? object_.MotionFixture.Get() : nullptr);
    return found == fixtures_.end() ? -1 : int32_t(found - fixtures_.begin());
}

void MotionFixtureCell::Choose(int32_t value) {
    if (!IsBound()) return;
    // The choice goes to everything selected in the project, not just to object_.
    const std::vector<Object*> selection = Model::Operations::GetSelectionObjectsOperation::Run(*object_.GetProject());
    Model::Operations::SetMotionFixtureOperation::Run(selection, value < 0 ? nullptr : fixtures_[size_t(value)]);
}

String MotionFixtureCell::GetBoundText() const {
    const MotionFixture* fixture = object_.MotionFixture.Get();
    return fixture ? GetLabel(*fixture) : GetPhrase(u"None");
}

} // namespace UI::Support
