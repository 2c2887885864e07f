#pragma once

#include "Core/Types/Hash.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

template<class T>
class CopiesInStep;

/// The flat drawing that stands for an object on plots, and where a fixture's texts go around it. Every object owns a
/// copy; copies of one symbol have the same identifier. An edit makes a new symbol of it: all copies get the changed
/// value and a new identifier together.
class PlotSymbol final : public Stored<PlotSymbol, ProjectItem> {
  public:
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using BoundingBox = Core::Types::Composite::BoundingBox;

    static constexpr uint32_t ClassCode = 0x540000;
    /// Raised after every change but that of the name.
    static constexpr uint32_t DrawingChanged = 0x54F001;
    /// The library's number for rigging points.
    static constexpr uint32_t RiggingPoint = 22004;

    /// The side of the symbol where the fixture's label begins.
    enum class AnnotationPositions : uint32_t { Below, Right, Left };

    /// In metres, with y upwards.
    struct Shape {
        enum class Types : uint32_t { Area, Polyline };
        Types Type = Types::Area;
        Core::Types::Collections::ValBuffer<Vector2f> Vectors;

        void StreamFields(StreamArchive& archive);
        void TreeFields(TreeArchive& archive);
    };
    using Shapes = std::vector<Shape>;

    explicit PlotSymbol(Project* project, uint32_t type = 0)
        : Stored(project, ClassCode)
        , type(type) {}

    /// The library's number for the kind of symbol; 0 for none.
    uint32_t type;
    Uuid libraryIdentifier = Uuid::Create();

    DocumentProperty<String> Name{this, 0x540001, String::Empty()};
    DocumentProperty<float> Scale{this, 0x540002, 1.0f};
    DocumentProperty<float> VerticalOffset{this, 0x540003, 0.0f}; ///< upwards
    /// The width that the drawing was made for, in metres. Fixtures scale it to their own.
    DocumentProperty<float> FixtureApertureWidth{this, 0x540004, 0.3f};
    DocumentProperty<bool> FixtureShowOptics{this, 0x540005, false};
    /// Within the symbol in place of the label.
    DocumentProperty<bool> FixtureShowInstrumentNumber{this, 0x540006, true};
    DocumentProperty<float> FixtureInstrumentNumberY{this, 0x540007, 0.0f};
    DocumentProperty<bool> FixtureShowWattage{this, 0x540008, false};
    DocumentProperty<float> FixtureWattageY{this, 0x540009, -0.15f};
    DocumentProperty<AnnotationPositions> FixtureTailPosition{this, 0x54000A, AnnotationPositions::Below};

    /// Finds a symbol of the library by its number; null without one. The library sets it when it is opened.
    using Library = std::function<const PlotSymbol*(uint32_t type)>;
    static void SetLibrary(Library library);
    static const PlotSymbol* FindLibrarySymbol(uint32_t type);

    const Shapes& GetShapes() const { return drawing_->shapes; }
    void SetShapes(Shapes shapes);
    /// Equal drawings have equal hashes.
    uint32_t GetGeometryHash() const { return drawing_->hash; }

    // As plots show it, in metres with y downwards; z is 0.
    BoundingBox GetScaledBounds() const;
    /// The room that the symbol takes on a fixture of this aperture, with a gap; 0 for an unknown one.
    float GetScaledHeight(float apertureWidth) const;
    Vector3f GetAnnotationAnchor() const;
    /// How far a symbol is moved that is drawn below another one, at this position; 0 for one that isn't.
    float GetOffsetBelow(float position) const { return position != 0 ? GetScaledBounds().minimum.y - position : 0; }
    /// The same drawing placed by a matrix, and moved before by that offset.
    BoundingBox GetTransformedBounds(float position, const Matrix4f& matrix) const;

    std::unique_ptr<PlotSymbol> Clone(Project* target) const;

    void NotifyPropertyChanged(uint32_t property, Change change) override;

    void StreamFields(StreamArchive& archive);
    /// For owners, which store it under a key of their own. The project's list has no place in trees.
    void TreeFields(TreeArchive& archive);

  private:
    friend class CopiesInStep<PlotSymbol>;

    /// Copies share it.
    struct Drawing final : Core::ReferenceCounted {
        Shapes shapes;
        uint32_t hash = Core::Types::Hash::Seed;
        BoundingBox bounds; ///< y downwards
    };

    void RecogniseRiggingPoint();

    Core::Types::Ref<const Drawing> drawing_ = new Drawing;
    bool synchronising_ = false;
};

} // namespace Model::Base
