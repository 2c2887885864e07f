#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Stored.h"

namespace Model::Base {
class ProjectVisitor;
}

namespace Model::Plots {

class Plot;

/// Anything placed on a plot. Positions and sizes are in metres from the page's top left corner; line widths, radii
/// and the sizes of texts are in points. Build items with the Create of their class.
class PlotItem : public Base::ProjectItem {
  public:
    using Color = Core::Types::Color;
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;
    template<class T>
    using DocumentProperty = Base::DocumentProperty<T>;

    /// Of the properties that all items share; each class has another of its own.
    static constexpr uint32_t CommonCode = 0x170000;
    /// Raised by the item itself whenever the plot has to be drawn again.
    static constexpr uint32_t ContentChanged = 0x17F001;

    /// What an item's binary record begins with.
    enum class Kinds : uint32_t { View, OldHeader, Image, Text, LayerKey, SymbolKey, Frame };

    using ProjectItem::ProjectItem;

    DocumentProperty<bool> Selected{this, 0x170001, false};
    DocumentProperty<Vector2f> Position{this, 0x170002};
    DocumentProperty<Vector2f> Size{this, 0x170003};
    DocumentProperty<uint32_t> ZOrder{this, 0x170004, 0};
    DocumentProperty<float> Border{this, 0x170005, 1.0f};
    DocumentProperty<float> CornerRadius{this, 0x170006, 0.0f};
    DocumentProperty<Color> BackgroundColor{this, 0x170007, Color(255, 255, 255, 0)};
    DocumentProperty<Color> TextColor{this, 0x170008, Color(0, 0, 0, 0)};
    DocumentProperty<Color> ForegroundColor{this, 0x170009, Color(0, 0, 0, 0)}; ///< of the border

    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Base::Change change) override;

    virtual Kinds GetKind() const = 0;
    /// On top of the target's items; null without a target.
    virtual std::unique_ptr<PlotItem> Clone(Plot* target) const = 0;
    virtual void Accept(Base::ProjectVisitor& visitor);

    void Transform(const Core::Types::Composite::Matrix4f& matrix, bool undoable);
    /// Whether the item with its border meets the rectangle, or with `contained` lies within it. The first corner has
    /// the smaller coordinates.
    virtual bool HitTest(Vector2f first, Vector2f second, bool contained) const;

    virtual bool CanWriteStream(const Base::ProjectSerializationContext& context) const { return true; }
    /// Behind the kind, which the plot writes.
    virtual void WriteRecordStream(Base::ProjectSerializationContext& context,
                                   Core::IO::StreamWriter& writer) const = 0;
    /// False for classes that the block tree doesn't know.
    virtual bool WriteRecordTree(Base::ProjectSerializationContext& context, Core::IO::BlockTree& plot) const = 0;

  protected:
    static constexpr float Point = 0.00035277777f; // in metres

    /// Whether a change of the property can be seen on the plot.
    virtual bool IsContent(uint32_t property) const;

    void CopyCommon(const PlotItem& source);
    template<class T>
    static void CopyReference(Base::DocumentNodeReferenceProperty<T>& to,
                              const Base::DocumentNodeReferenceProperty<T>& from,
                              const Base::DocumentNodeList<T>& items) {
        to.Set(from ? items.FindItem(from->GetIdentifier()) : nullptr, false);
    }

    // Classes begin their own field lists with these.
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);

    // The size of a text, which older versions counted in larger points. Both return it as it is stored.
    static constexpr float OldPoint = 1.3f;
    static constexpr uint32_t FirstWithPoints = 2021000001;
    static float TextSizeField(Base::StreamArchive& archive, DocumentProperty<float>& size);
    static float TextSizeField(Base::TreeArchive& archive, const String& key, DocumentProperty<float>& size,
                               float missing);
};

/// Gives an item class what all of them have. It needs a Kind, CopyContent for its own properties and, if the block
/// tree knows it, a TreeName.
template<class T, class Base = PlotItem>
class PlotItemOf : public Model::Base::Stored<T, Base> {
  public:
    using Model::Base::Stored<T, Base>::Stored;

    /// Not on the plot yet, but on top of its items; null without a plot.
    static std::unique_ptr<T> Create(Plot* plot, PlotItem::Vector2f position, PlotItem::Vector2f size);

    PlotItem::Kinds GetKind() const override { return T::Kind; }
    std::unique_ptr<PlotItem> Clone(Plot* target) const override {
        std::unique_ptr<T> copy = Create(target, this->Position, this->Size);
        if (!copy) return nullptr;
        copy->CopyCommon(*this);
        copy->CopyContent(static_cast<const T&>(*this));
        return copy;
    }
    void WriteRecordStream(Model::Base::ProjectSerializationContext& context,
                           Core::IO::StreamWriter& writer) const override {
        this->WriteStream(context, writer);
    }
    bool WriteRecordTree(Model::Base::ProjectSerializationContext& context, Core::IO::BlockTree& plot) const override {
        if constexpr (requires { T::TreeName; }) return this->WriteTree(context, plot);
        return false;
    }
};

} // namespace Model::Plots
