#pragma once

#include "Model/Base/Labels/PlotSymbol.h"
#include "UI/Support/Cells/SelectionCell.h"

namespace Library {
class Archive;
}

namespace UI::Support {

/// By which symbol plots show the selected fixtures and placed symbols: any of the library, or one that something in
/// the project has.
class PlotSymbolCell final : public SelectionCell {
  public:
    using Bound = Model::Base::DocumentNodeProperty<Model::Base::PlotSymbol>;

    /// Null for objects without a symbol of their own.
    static Bound* Find(Model::Base::Object& object);

    PlotSymbolCell(const String& name, Model::Base::Project& project, Bound& bound, const Library::Archive* library,
                   PropertyHandler* handler = nullptr);

    std::vector<Choice> GetChoices() const override;
    int32_t GetChoice() const override;
    void Choose(int32_t value) override;

  private:
    String GetBoundText() const override;

    Model::Base::Project& project_;
    Bound& bound_;
    std::vector<std::unique_ptr<Model::Base::PlotSymbol>> symbols_; ///< by name
};

/// How the symbol is drawn and, for fixtures, where their texts stand around it. That is the same wherever the project
/// uses it.
std::vector<std::unique_ptr<UIProperty>> MakePlotSymbolSettings(Model::Base::PlotSymbol& symbol, bool isOfFixture);

} // namespace UI::Support
