#pragma once

#include "Communication/Base/CommunicationManager.h"
#include "Core/IO/File.h"
#include "Model/Base/Document/DocumentStructure.h"
#include "Model/Base/Geometry/BodyModelStore.h"
#include "Model/Base/Live/UniversePatchProperty.h"
#include "Model/Base/Project/UISettings.h"

namespace Model::Plots {
class Plot;
class PlotStyle;
} // namespace Model::Plots

namespace Model::Reports {
class Report;
}

namespace Model::Wizards {
class PanelMasks;
}

namespace Model::Base {

class CameraPosition;
class CameraPositionCatalog;
class DmxUniverse;
class Filter;
class FilterSet;
class FixtureGroup;
class FrameList;
class Gobo;
class Layer;
class MappingRegion;
class Material;
class MediaPlayer;
class Object;
class PhotometricDataImageCache;
class PlotSymbol;
class ProjectVisitor;
class RenderingSettings;
class Scene;
class SimulatorView;
class Snapshot;
class TextureGenerator;
class VideoInput;
class Visitor;

/// Something in the project that data from outside reaches on other threads. They only store it and call
/// Project::SetLiveDataPending; the next frame's tick applies it.
class LiveDataReceiver {
  public:
    /// Inside a write transaction that leaves undo alone.
    virtual void ApplyLiveData() = 0;

  protected:
    ~LiveDataReceiver() = default;
};

/// The root of a document: everything that a user builds, and the settings that belong to it.
class Project final : public Document, public Communication::Base::CommunicationManager::Handler {
  public:
    using String = Core::Types::String;
    using Vector3f = Core::Types::Composite::Vector3f;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// Raised once a transaction in which objects changed that matter to light; see suppressSceneChanged.
    static constexpr uint32_t SceneChanged = 0x6F001;
    static constexpr uint32_t LayersProperty = 0x60014, DmxUniversesProperty = 0x6001E, CurrentSceneProperty = 0x60020,
                              CurrentDrawingLayerProperty = 0x60021, PlayedSnapshotProperty = 0x60069;

    enum class TransformKinds : int32_t { Relative, Absolute };

    static std::unique_ptr<Project> Create();
    ~Project() override;

    // Texts of the title block.
    DocumentProperty<String> ProjectName{this, 0x60001, String::Empty()};
    DocumentProperty<String> ProjectLocation{this, 0x60002, String::Empty()};
    DocumentProperty<String> ProjectDate{this, 0x60003, String::Empty()};
    DocumentProperty<String> TitleTexts[5] = {{this, 0x60061, String::Empty()},
                                              {this, 0x60062, String::Empty()},
                                              {this, 0x60063, String::Empty()},
                                              {this, 0x60064, String::Empty()},
                                              {this, 0x60065, String::Empty()}};
    DocumentProperty<String> ClientName{this, 0x60004, String::Empty()};
    DocumentProperty<Ref<ImageStoredImage>> DrawingLogo{this, 0x60005};
    DocumentProperty<String> DrawingAuthor{this, 0x60006, String::Empty()};
    DocumentProperty<String> DrawingVersion{this, 0x60007, String::Empty()};

    DocumentNodeProperty<Base::RenderingSettings> RenderingSettings{this, 0x60022};
    DocumentNodeReferenceProperty<Scene> CurrentScene{this, CurrentSceneProperty};
    DocumentNodeReferenceProperty<Layer> CurrentDrawingLayer{this, CurrentDrawingLayerProperty};
    /// Whose levels cover those of the universes; null for none. Not stored.
    DocumentNodeReferenceProperty<Snapshot> PlayedSnapshot{this, PlayedSnapshotProperty};

    // What the dialogs propose the next time. Offsets in metres, angles in degrees.
    DocumentProperty<float> InsertionPointOffset[3] = {{this, 0x60030}, {this, 0x60031}, {this, 0x60032}};
    DocumentProperty<TransformKinds> TransformKind{this, 0x60050, TransformKinds::Relative};
    DocumentProperty<float> TransformOffset[3] = {{this, 0x60033}, {this, 0x60034}, {this, 0x60035}};
    DocumentProperty<float> TransformAngle[3] = {{this, 0x60036}, {this, 0x60037}, {this, 0x60038}};
    DocumentProperty<float> CloneOffset[3] = {{this, 0x60039}, {this, 0x6003A}, {this, 0x6003B}};
    DocumentProperty<float> CloneAngle[3] = {{this, 0x6003C}, {this, 0x6003D}, {this, 0x6003E}};
    DocumentProperty<int32_t> CloneCount{this, 0x6003F, 1};
    DocumentProperty<bool> MirrorHorizontal{this, 0x60066, true};
    DocumentProperty<bool> MirrorDuplicate{this, 0x60067, false};
    DocumentProperty<int32_t> RenderWidth{this, 0x60054, 1920};
    DocumentProperty<int32_t> RenderHeight{this, 0x60055, 1080};

    UniversePatchProperty PatchStartAddress{this, 0x60040, this};
    DocumentProperty<int32_t> PatchFixtureOverlap{this, 0x60041, 1};
    DocumentProperty<int32_t> PatchChannelGap{this, 0x60042, 0};

    /// How a run of objects is numbered: `Overlap` of them share a number, `Gap` numbers are left out in between.
    struct Sequence {
        DocumentProperty<int32_t> Start, Overlap, Gap;
        Sequence(DocumentNode* owner, uint32_t start, uint32_t overlap, uint32_t gap)
            : Start(owner, start, 1)
            , Overlap(owner, overlap, 1)
            , Gap(owner, gap, 0) {}
    };
    DocumentProperty<String> SequentialUnitPrefix{this, 0x60043, String::Empty()};
    DocumentProperty<String> SequentialUnitPostfix{this, 0x60044, String::Empty()};
    Sequence SequentialUnit{this, 0x60045, 0x60046, 0x60047};
    DocumentProperty<String> SequentialCircuitPrefix{this, 0x60048, String::Empty()};
    DocumentProperty<String> SequentialCircuitPostfix{this, 0x60049, String::Empty()};
    Sequence SequentialCircuit{this, 0x6004A, 0x6004B, 0x6004C};
    Sequence SequentialChannel{this, 0x6004D, 0x6004E, 0x6004F};

    DocumentNodeList<Filter> Filters{this, 0x60011};
    DocumentNodeList<FrameList> FrameLists{this, 0x60012};
    DocumentNodeList<Gobo> Gobos{this, 0x60013};
    DocumentNodeList<Layer> Layers{this, LayersProperty};
    DocumentNodeList<FilterSet> FilterSets{this, 0x60015};
    DocumentNodeList<FixtureGroup> FixtureGroups{this, 0x60056};
    DocumentNodeList<TextureGenerator> TextureGenerators{this, 0x60053};
    DocumentNodeList<Material> Materials{this, 0x60016};
    DocumentNodeList<Plots::Plot> Plots{this, 0x60018};
    DocumentNodeList<PlotSymbol> PlotSymbols{this, 0x60058};
    DocumentNodeList<Plots::PlotStyle> PlotStyles{this, 0x60017};
    DocumentNodeList<Reports::Report> Reports{this, 0x60019};
    DocumentNodeList<Scene> Scenes{this, 0x6001A};
    DocumentNodeList<Object> Objects{this, 0x6001B};
    DocumentNodeList<SimulatorView> SimulatorViews{this, 0x6001C};
    DocumentNodeList<CameraPosition> CameraPositions{this, 0x60051};
    DocumentNodeList<CameraPositionCatalog> CameraPositionCatalogs{this, 0x60068};
    DocumentNodeList<MappingRegion> MappingRegions{this, 0x60057};
    DocumentNodeList<Snapshot> Snapshots{this, 0x6001D};
    DocumentNodeList<DmxUniverse> DmxUniverses{this, DmxUniversesProperty};
    DocumentNodeList<VideoInput> VideoInputs{this, 0x60052};
    DocumentNodeList<MediaPlayer> MediaPlayers{this, 0x6001F};

    const Ref<ImageStore>& GetImageStore() const { return images_; }
    const Ref<BodyModelStore>& GetBodyModelStore() const { return bodyModels_; }
    const Ref<PhotometricDataImageCache>& GetPhotometricDataImageCache() const { return beamImages_; }
    Wizards::PanelMasks& GetPanelMasks() { return *panelMasks_; }
    UISettings& GetUISettings() { return uiSettings_; }

    // State of the running program, not stored.
    bool selectedFromConsole = false;
    uint32_t nextSelectionNumber = 0;
    /// 0 for a project that was not loaded.
    uint32_t loadedVersion = 0;
    /// While set, SceneChanged is saved up.
    bool suppressSceneChanged = false;
    // Platform::GetMilliseconds of the last such change.
    uint32_t lastFixtureChange = 0;
    uint32_t lastLevelChange = 0;
    /// Null until the project has been loaded or saved.
    Ref<Core::IO::File> file;

    /// A copy of the material for an object of this project to own. The project's list gets one too when it lacks it.
    std::unique_ptr<Material> FindOrCreateMaterial(const Material& material, bool undoable);

    /// Leads the visitor through the scene and, where its scope allows, the views and the other lists. The caller
    /// holds a read or a write.
    void Visit(ProjectVisitor& visitor, bool objectsOnly = false);
    /// Visits every placed object before its parts, then the cameras of the views. The visitor may remove the object
    /// it is at, when undo keeps it.
    void VisitObjects(Visitor& visitor);
    static void VisitObject(Visitor& visitor, Object* object);

    /// After loading: connects what the files name by identifier.
    void ResolveReferences(ProjectDeserializationContext& context);

    /// One from above, one from the front, one from the side.
    void AddDefaultSimulatorViews();

    /// The haze of a new project, which follows the extent of the scene from its first change on.
    void AddDefaultSmoke();

    /// Ends a still look that plays, and makes its levels those of the universes, for the user to change. A step of its
    /// own, before the running edit.
    void TakeOverPlayedLook();
    /// Before an edit that keeps what lamps do, such as a new address: a show that plays is over, too, and leaves no
    /// light behind.
    void EndPlaying();

    /// Numbers those universes that have none, in the order of their names.
    void NumberUniverses();
    void ConnectUniversesByName();
    void ConnectUniversesByNumber();

    // Data that arrived on other threads waits for the next frame's tick.
    void SetLiveDataPending() { liveDataPending_.store(true, std::memory_order_release); }
    bool HasLiveDataPending() const { return liveDataPending_.load(std::memory_order_acquire); }
    // Only inside write transactions.
    void AddLiveDataReceiver(LiveDataReceiver* receiver) { liveDataReceivers_.push_back(receiver); }
    void RemoveLiveDataReceiver(LiveDataReceiver* receiver) { std::erase(liveDataReceivers_, receiver); }
    /// Inside a write transaction of the tick.
    void ApplyLiveData();

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    DocumentNode* GetStage() const override { return CurrentScene.GetNode(); }
    void SetStage(DocumentNode* scene) override;
    void UniversesChanged() override;
    void MediaStreamsChanged() override;

  protected:
    void WriteEnded(bool committed, uint8_t tag) override;

  private:
    Project();

    Ref<ImageStore> images_;
    Ref<BodyModelStore> bodyModels_;
    Ref<PhotometricDataImageCache> beamImages_;
    std::unique_ptr<Wizards::PanelMasks> panelMasks_;
    UISettings uiSettings_;
    bool sceneChangedPending_ = false;
    std::atomic<bool> liveDataPending_ = false;
    std::vector<LiveDataReceiver*> liveDataReceivers_;
};

} // namespace Model::Base
