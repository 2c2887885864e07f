#pragma once

#include "Core/Types/Composite.h"
#include "Model/Base/Archive.h"
#include "Model/Base/Selectable.h"

namespace Model::Plots {
class PlotStyle;
}

namespace Model::Base {

class Annotation;
class DmxUniverse;
class FilterSet;
class Layer;
class MappingRegion;
class Material;
class MotionFixture;
struct ObjectBody;
class PlotSymbol;
class ProjectVisitor;
class TextMetrics;

/// What kind of object this is, in files and in the walk over the scene.
enum class ObjectType : uint32_t {
    Camera,
    Fixture,
    Measure,
    Annotation,
    Static,
    Symbol,
    Truss,
    Wizard,
    Smoke,
    ReportItem,
    FocusPlane,
    Snapper,
    ReflectionPlane,
    Group,
    MeasureHandle,
    SnapperHandle
};

/// The axis along which a view looks; the first three are the ones that plots have.
enum class PlotView : int32_t { Top, Front, Section, Perspective, Free };

/// Where a view shows the objects: as placed, as arranged on the plot, or as their motion fixtures move them.
enum class ModelSpace : int32_t { Screen, Plot, Live };

/// Which of an object's placements is meant. 1 has never been one.
enum class Placement : int32_t { Scene = 0, PlotTop = 2, PlotFront = 3, PlotSection = 4 };
/// As PlotView counts them.
constexpr Placement PlotPlacements[] = {Placement::PlotTop, Placement::PlotFront, Placement::PlotSection};

enum class TransformMode : int32_t { AboutOrigin, AboutObject, PositionOnly };

/// As which view an extent is asked for. The matrix is applied last.
struct ExtentView {
    PlotView view = PlotView::Free;
    Core::Types::Composite::Matrix4f matrix = {};
    ModelSpace space = ModelSpace::Screen;
    bool plotAdjustments = false;
    const Plots::PlotStyle* style = nullptr;
    const TextMetrics* textMetrics = nullptr;

    bool IsAlignedPlot() const { return space == ModelSpace::Plot && view <= PlotView::Section; }
};

class GeometryCollector;

/// Anything placed in the scene. Classes override what they need of the virtual operations; where they react to
/// changes, they call the base as well.
class Object : public Selectable {
  public:
    using String = Core::Types::String;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using BoundingBox = Core::Types::Composite::BoundingBox;
    using BlockTree = Core::IO::BlockTree;

    // Changes that an object announces by itself, besides those of its properties.
    static constexpr uint32_t MotionFixtureChanged = 0x4F001;
    static constexpr uint32_t VisibilityChanged = 0x4F002;
    static constexpr uint32_t AppearanceChanged = 0x4F003;
    static constexpr uint32_t LightingChanged = 0x4F004; ///< only of objects that affect light and are visible
    static constexpr uint32_t PlotAppearanceChanged = 0x4F005;

    Object(ObjectType type, Project* project, uint32_t classCode);

    ObjectType GetObjectType() const { return objectType_; }
    /// All but cameras, haze, focus and reflection planes and report items.
    bool IsScenery() const;
    /// Objects that belong to another one; most commands pass over them.
    bool IsLabelOrHandle() const {
        return objectType_ == ObjectType::Annotation || objectType_ == ObjectType::MeasureHandle ||
               objectType_ == ObjectType::SnapperHandle;
    }

    DocumentNodeReferenceProperty<Base::Layer> Layer{this, 0x40001};
    DocumentNodeReferenceProperty<Base::MotionFixture> MotionFixture{this, 0x40002};
    DocumentProperty<bool> IncludeInScenes{this, 0x40003, false};
    DocumentProperty<bool> Hidden{this, 0x40004, false};
    DocumentProperty<bool> AffectsLight{this, 0x40005, false};
    DocumentProperty<String> Unit{this, 0x40006, String::Empty()};
    DocumentProperty<String> Note{this, 0x40007, String::Empty()};
    /// Stored by those classes that use it.
    DocumentProperty<String> Location{this, 0x40008, String::Empty()};
    DocumentProperty<Matrix4f> Transformation{this, 0x40009};
    /// What the motion fixture adds; derived, never stored. The renderer keeps a copy for its frames.
    DocumentProperty<Matrix4f> MotionTransformation{this, 0x4000A};
    DocumentProperty<Matrix4f> LiveMotionTransformation{this, 0x4000B};
    DocumentProperty<Matrix4f> PlotTopTransformation{this, 0x4000C};
    DocumentProperty<Matrix4f> PlotFrontTransformation{this, 0x4000D};
    DocumentProperty<Matrix4f> PlotSectionTransformation{this, 0x4000E};

    /// The object this one was last copied from.
    Uuid copiedFrom;
    /// Named in a file, until ResolveReferences has found it.
    Uuid pendingMotionFixture;

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;

    /// A new object of the same kind for the target project; null for kinds that can't be copied.
    virtual std::unique_ptr<Object> Clone(Project* target) const { return nullptr; }
    virtual void Dump(const String& source, uint32_t indent) const;
    /// The label that goes along with the object, for classes that have one.
    virtual Annotation* GetLabel() const { return nullptr; }
    virtual void SetSelected(bool selected, bool withLabel = false);
    void SetHighlighted(bool highlighted);
    void SetMarked(bool marked);

    // Storage: see ObjectFactory.

    /// Before, their records began otherwise and had no fields of all objects.
    static constexpr uint32_t GroupsHaveTypeCode = 2022000002;
    /// Adds the class's own record under the node; false for classes that the block tree doesn't know.
    virtual bool WriteRecordTree(ProjectSerializationContext& context, BlockTree& node) const { return false; }
    virtual bool WriteSelectableTree(ProjectSerializationContext& context, BlockTree& list) const;
    /// Whether the version that is written for can hold the object at all.
    virtual bool CanWriteStream(const ProjectSerializationContext& context) const { return true; }
    virtual void WriteRecordStream(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {}
    virtual bool ResolveReferences(ProjectDeserializationContext& context);

    /// Leads the visitor through the object and all it owns: the next four, in this order.
    void Visit(ProjectVisitor& visitor);
    virtual bool BeginVisit(ProjectVisitor& visitor);
    virtual bool Accept(ProjectVisitor& visitor);
    virtual bool AcceptChildren(ProjectVisitor& visitor);
    virtual void EndVisit(ProjectVisitor& visitor);
    // The walk over the scene (Project::VisitObjects) goes through members first. Members may be removed meanwhile.
    virtual void ForEachMember(const std::function<void(Object*)>& visit) const {}
    /// Labels, handles, carried fixtures; those that are missing are passed as null.
    virtual void ForEachPart(const std::function<void(Object*)>& visit) const;

    enum CopyFlags : uint32_t { CopyIdentifier = 1, CopyTypeData = 2, CopyState = 4 };
    virtual void CopyProperties(const Object& source, uint32_t flags);

    virtual bool IsInLayerSet(const FilterSet& set) const;
    /// For objects that a console drives: its number for them, and where they listen.
    virtual void SetChannelAndPatch(uint16_t channel, DmxUniverse* universe, uint16_t start, bool undoable) {}
    virtual void Unpatch(bool undoable) {}
    virtual void Transform(Placement placement, const Matrix4f& matrix, TransformMode mode, bool undoable);
    virtual void ResetPlotTransformation(Placement placement, bool undoable);
    virtual BoundingBox GetExtent(const ExtentView& view) const { return {}; }
    virtual void CollectGeometry(GeometryCollector& collector) const {}
    /// What the object looks like. They stay the same as long as it is part of a project.
    virtual std::vector<ObjectBody> GetBodies();

    // How the textures of an object's materials lie in the scene, where the user may place them.
    virtual void TransformMaterialMapping(const Matrix4f& matrix, bool undoable) {}
    virtual void SetMaterialMappingTransformation(const Matrix4f& matrix, bool undoable) {}
    virtual void ResetMaterialMappingTransformation(bool undoable) {}
    /// Around the region of the pictures, or with null around all of them.
    virtual BoundingBox GetMaterialMappingExtent(const MappingRegion* region) const { return {}; }
    virtual Matrix4f GetDefaultMaterialMapping(const Material& material) const { return {}; }

    /// Where tracking data places what follows this object; null for all but motion fixtures.
    virtual const Matrix4f* GetTrackingMatrix() const { return nullptr; }

    /// The object's own or that of the nearest group around it that has one.
    Object* FindMotionFixture() const;
    /// The outermost group decides for all in it.
    bool GetEffectiveIncludeInScenes() const;
    /// By itself or through a group.
    bool IsHidden() const;
    /// Null for 1 and for numbers that aren't placements.
    DocumentProperty<Matrix4f>* FindPlacement(Placement placement);
    /// How the plot shows the object beside its place; nothing for views that have no plot.
    const Matrix4f& GetArrangement(PlotView view) const;
    /// The placement with which a view draws the object: as it stands, as arranged on the plot, or as it is carried.
    Matrix4f GetPlotTransformation(PlotView view, ModelSpace space, bool plotAdjustments) const;
    /// What the symbol keys of plots count; only fixtures have one.
    struct KeySymbol {
        const PlotSymbol* symbol = nullptr;
        String fixtureType;
    };
    virtual KeySymbol GetKeySymbol() const { return {}; }
    /// From the object to where the view shows it, the view's own matrix included.
    Matrix4f GetViewTransformation(const ExtentView& view) const;

    enum class LengthRounding { None, Fine, Coarse };
    enum class LengthUnit : int32_t { Measurements = 0, Metres = 1, Millimetres = 2, Feet = 3, Inches = 4 };
    /// A length for a label, rounded to 1 cm or 1 inch (fine), 10 cm or 1 foot (coarse).
    static String FormatLength(float metres, LengthRounding rounding, LengthUnit unit);

    /// The part of every object's record that comes before the class's own fields.
    void ObjectFields(StreamArchive& archive);
    void ObjectFields(TreeArchive& archive);

  protected:
    /// The place in the scene, which must lie in this world.
    void TransformationField(StreamArchive& archive);
    void TransformationField(TreeArchive& archive, const String& key);
    void WriteTypeCode(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// The transformation that was read had to be replaced.
    bool transformationDiscarded_ = false;

  private:
    void UpdateMotionTransformation();

    ObjectType objectType_;
};

} // namespace Model::Base
