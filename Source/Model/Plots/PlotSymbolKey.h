#pragma once

#include "Model/Base/Labels/PlotSymbol.h"
#include "Model/Plots/PlotKey.h"

namespace Model::Plots {

/// The legend of fixture symbols: a row for each symbol in each pair of layer colours. Rows follow a change of the
/// layer set; otherwise RefreshSymbolsFromProject makes them anew.
class PlotSymbolKey final : public PlotItemOf<PlotSymbolKey, PlotKey> {
  public:
    static constexpr uint32_t ClassCode = 0x1D0000;
    static constexpr Kinds Kind = Kinds::SymbolKey;
    static constexpr auto TreeName = u"PlotSymbolKey";

    /// How a row is labelled.
    enum class DisplayOptions : uint32_t { NamesWithCount, Names, CustomText, Hidden, CustomTextWithCount };

    class SymbolConfiguration final : public Base::Stored<SymbolConfiguration, ProjectItem> {
      public:
        static constexpr uint32_t ClassCode = 0x380000;
        static constexpr auto TreeName = u"PlotSymbolConfiguration";

        explicit SymbolConfiguration(Base::Project* project)
            : Stored(project, ClassCode)
            , PlotSymbol(this, 0x380001, std::make_unique<Base::PlotSymbol>(project)) {}

        Base::DocumentNodeProperty<Base::PlotSymbol> PlotSymbol; ///< always there, perhaps without a drawing
        DocumentProperty<Color> OutlineColor{this, 0x380002, Color::Black()};
        DocumentProperty<Color> SolidColor{this, 0x380003, Color::White()};
        DocumentProperty<DisplayOptions> DisplayOption{this, 0x380004, DisplayOptions::NamesWithCount};
        DocumentProperty<uint32_t> Count{this, 0x380005, 0}; ///< of fixtures
        DocumentProperty<String> NamesText{this, 0x380006};  ///< of fixture types
        DocumentProperty<String> CustomText{this, 0x380007};

        std::unique_ptr<SymbolConfiguration> Clone(Base::Project* target) const;
        void StreamFields(Base::StreamArchive& archive);
        void TreeFields(Base::TreeArchive& archive);
    };

    explicit PlotSymbolKey(Base::Project* project)
        : PlotItemOf(project, ClassCode) {}

    Base::DocumentNodeList<SymbolConfiguration> Configurations{this, 0x1D0004};

    /// One undo step. Rows that stay the same keep the user's label.
    void RefreshSymbolsFromProject();

    void NotifyPropertyChanged(uint32_t property, Base::Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Base::Change change) override;
    void Accept(Base::ProjectVisitor& visitor) override;

    void CopyContent(const PlotSymbolKey& source);
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

  protected:
    /// A new layer set shows in the rows that it leads to.
    bool IsContent(uint32_t property) const override {
        return property != LayerSet.GetIdentifier() && PlotItemOf::IsContent(property);
    }
};

} // namespace Model::Plots
