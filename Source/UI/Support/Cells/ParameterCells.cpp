/*
 * Turns the parameters of wizard objects into cells. MakeParameterCell reads a parameter's key for
 * the caption and its run-time type for the kind of cell; whole numbers are sent on to
 * MakeNumberCell, which offers named choices for the keys it knows, and polygon corners get a text
 * cell with a format of its own. Callers have to stay below CountParameters, since
 * MakeParameterCell tests neither the index nor that the object is a wizard.
 */
#include "Model/Wizards/Polygon.h"
#include "UI/Support/Cells/CellRows.h"

namespace UI::Support {

using namespace Model::Base;
using namespace CellRows;
using Core::Types::Expression;
using Core::Types::String;
using Model::Wizards::Parameter;
using Model::Wizards::ParameterBase;
using Model::Wizards::Wizard;

namespace {

/// Numbers that stand for something, from 0.
constexpr struct {
    // Compared with the parameter's key as a whole, so renaming a key in the model turns its
    // choices back into a plain number.
    const char16_t* key;
    // The position is the stored value: ShortHair is 1 and LongHair 2. New phrases go at the end,
    // as one inserted earlier would shift the meaning of those after it.
    std::initializer_list<const char16_t*> phrases;
} Choices[] = {
    {u"HairStyle", {u"NoHair", u"ShortHair", u"LongHair"}},
    {u"ShoeType", {u"PlainShoes", u"HighHeels"}},
    {u"AspectRatio", {u"4:3", u"16:10", u"16:9"}},
    {u"ArmsPose",
     {u"ArmsDown", u"ArmsSpread", u"ArmsBalancing", u"ArmsOpen", u"ArmsWalking", u"ArmsWithMicrophone",
      u"ArmsWithGuitar", u"ArmsRaised", u"ArmsAtKeyboard"}},
    {u"LegsPose", {u"LegsStanding", u"LegsSplit", u"LegsSitting", u"LegsWalking", u"LegsLunging", u"LegsAtEase"}},
};

/// Typed as "x; z | x; z | ..".
class CornersCell final : public ValueUIProperty<Model::Wizards::Polygon::Points> {
  public:
    using Points = Model::Wizards::Polygon::Points;

    CornersCell(const String& name, DocumentProperty& bound)
        : ValueUIProperty(name, bound, nullptr) {}

  private:
    Editors GetBoundEditor() const override { return Editors::Text; }
    String GetBoundText() const override {
        String text = String::Empty();
        // The points lie in plan, so the y of the vector is what the user reads and types as z.
        for (Core::Types::Composite::Vector2f point : bound_.Get()) {
            if (!text.IsEmpty()) text.Append(u" | ");
            text.Append(Expression::FormatValue(point.x, Expression::SignedLength)).Append(u"; ");
            text.Append(Expression::FormatValue(point.y, Expression::SignedLength));
        }
        return text;
    }
    // Reads the whole text before entering anything, so text that is refused leaves the old
    // corners in place. "0; 0 | 4; 0 | 4; 3" gives three points and is taken.
    bool TakeText(const String& text) override {
        constexpr uint32_t Fewest = 3, Most = 1000;
        Points points;
        int32_t status = Expression::Valid;
        auto corners = text.Split(u'|');
        for (const String* corner : *corners) {
            // A part without a semicolon makes the whole text invalid, not just that corner.
            const size_t middle = corner->View().find(u';');
            if (middle == std::u16string_view::npos) return false;
            auto evaluate = [&](std::u16string_view part) {
                return Expression::Evaluate(String::FromView(part), Expression::SignedLength, status);
            };
            const float x = evaluate(corner->View().substr(0, middle)), z = evaluate(corner->View().substr(middle + 1));
            // One test covers both numbers: the sum is not finite if either is infinite or NaN,
            // and opposite infinities add up to NaN.
            if (status != Expression::Valid || !std::isfinite(x + z)) return false;
            points.Append({x, z});
        }
        // "0; 0 | 4; 0" fails here, because two corners enclose no area.
        if (points.GetCount() < Fewest || points.GetCount() > Most) return false;
        Enter(points);
        return true;
    }
};

Cell MakeNumberCell(const String& name, const String& key, DocumentProperty<int32_t>& property) {
    for (const auto& [choiceKey, phrases] : Choices) {
        if (key != choiceKey) continue;
        auto cell = std::make_unique<AlternativesUIProperty<int32_t>>(name, property);
        int32_t value = 0;
        for (const char16_t* phrase : phrases) cell->AddAlternative(GetPhrase(String::FromLiteral(phrase)), value++);
        return cell;
    }
    // Numbers without named choices start at 1, so 0 can't be entered, and end at the most
    // sections the body builder allows.
    return std::make_unique<Int32UIProperty>(name, property, 1, int32_t(BodyModelBuilder::MaximumSections));
}

} // namespace

size_t CountParameters(const Object& object) {
    if (object.GetObjectType() != ObjectType::Wizard) return 0;
    return static_cast<const Wizard&>(object).GetParameters().size();
}

Cell MakeParameterCell(Object& object, size_t index) {
    // An index at or beyond CountParameters would read past the list.
    ParameterBase* parameter = static_cast<Wizard&>(object).GetParameters()[index];
    // Trees don't know the weight of all kinds.
    const String key = parameter->GetKey().IsEmpty() ? u"Weight"_s : parameter->GetKey();
    if (key == u"DeckShape") return nullptr; // there is but one
    const String name = GetPhrase(key);
    // Only floats pass on the parameter's unit; flags and texts have none and give 0.
    if (auto* value = dynamic_cast<Parameter<float>*>(parameter)) return MakeCell(name, *value, parameter->GetUnit());
    if (auto* number = dynamic_cast<Parameter<int32_t>*>(parameter)) return MakeNumberCell(name, key, *number);
    if (auto* flag = dynamic_cast<Parameter<bool>*>(parameter)) return MakeCell(name, *flag, 0);
    if (auto* text = dynamic_cast<Parameter<String>*>(parameter)) return MakeCell(name, *text, 0);
    if (auto* corners = dynamic_cast<Parameter<CornersCell::Points>*>(parameter)) {
        return std::make_unique<CornersCell>(name, *corners);
    }
    // Reached by parameters of any other type, which then get no cell.
    return nullptr;
}

} // namespace UI::Support
