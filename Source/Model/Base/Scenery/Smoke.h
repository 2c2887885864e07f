#pragma once

#include "Model/Base/Live/UniversePatchProperty.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/StoredObject.h"
#include "Model/Base/Surfaces/Body.h"

namespace Model::Base {

/// A box of haze, centred on its origin. Driven by a console like a smoke machine; it can keep itself around
/// everything in the project.
class Smoke final : public StoredObject<Smoke>, public UniversePatchable {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x420000;
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitSmoke;

    explicit Smoke(Project* project)
        : StoredObject(ObjectType::Smoke, project, ClassCode) {}
    /// With its body; one that was made by hand gets it from RebuildBody or when it is attached.
    static std::unique_ptr<Smoke> Create(Project* project);

    DocumentProperty<bool> AutoSize{this, 0x420001, false};
    DocumentProperty<float> Width{this, 0x420002, 10.0f};  ///< along X
    DocumentProperty<float> Height{this, 0x420003, 10.0f}; ///< along Y
    DocumentProperty<float> Depth{this, 0x420004, 10.0f};  ///< along Z
    DocumentProperty<float> Density{this, 0x420005, 0.15f};
    DocumentProperty<float> Variation{this, 0x420006, 0.75f};
    DocumentProperty<float> EdgeSoftness{this, 0x420009, 0.5f};
    UniversePatchProperty Patch{this, 0x420007, GetProject()};
    DocumentNodeProperty<Base::Body> Body{this, 0x420008, std::make_unique<Base::Body>(GetProject())};

    struct Haze {
        float density = -1, variation = -1;
        bool operator==(const Haze&) const = default;
    };
    /// What live views show: the haze of a snapshot while it plays, else the smoke's own.
    Haze GetShownHaze() const { return played_.value_or(Haze{Density, Variation}); }
    /// With which a console would ask for that.
    std::vector<uint8_t> GetShownLevels() const;

    void RebuildBody();
    /// Leaves some metres around all fixtures, statics, trusses and parametric objects.
    void FitToProjectExtents(bool undoable);

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    void Unpatch(bool undoable) override { Patch.Universe.SetNode(nullptr, undoable); }
    BoundingBox GetExtent(const ExtentView& view) const override;

    Uuid GetPatchableIdentifier() const override { return GetIdentifier(); }
    UniversePatchProperty* GetPatchProperty() override { return &Patch; }
    void PrepareForPatch(DmxUniverse& universe, uint16_t channel) override;
    String GetManufacturer() const override;
    String GetModel() const override;
    Uuid GetPersonalityIdentifier() const override;
    uint32_t GetChannelCount() const override { return ChannelCount; }
    std::vector<ChannelDetail> GetChannelNames() const override;

    void StreamFields(StreamArchive& archive);
    void FinishReading() { RebuildBody(); }

  private:
    static constexpr uint32_t ChannelCount = 4;

    /// What the console asks for; without one, the same as before.
    Haze ReadDmx() const;
    void UpdateFromDmx(bool undoable = false);

    // Hears of changes in the scene.
    DocumentNodeReferenceProperty<Base::Project> scene_{this, 0x421000};
    bool fitting_ = false;
    Haze lastHaze_; // that the console asked for; nothing at first
    std::optional<Haze> played_;
    std::optional<Haze> lookHaze_; // the same, but it stays when the user sets another one
};

} // namespace Model::Base
