/*
 * Fills a box with haze whose look comes either from its own properties or from four DMX bytes.
 * Level changes reach UpdateFromDmx, which either holds the haze in played_ while the universe is
 * overridden or writes it into Density and Variation. Scene changes reach FitToProjectExtents when
 * AutoSize is on. The fields lastHaze_, played_ and lookHaze_ separate what the console asked for
 * last, what is shown now and what a look showed before, so that edits by hand survive repeated
 * levels.
 */
#include "Model/Base/Scenery/Smoke.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

void ProjectVisitor::VisitSmoke(Smoke* smoke) {
    VisitObject(smoke);
}

std::unique_ptr<Smoke> Smoke::Create(Project* project) {
    auto smoke = std::make_unique<Smoke>(project);
    smoke->RebuildBody();
    return smoke;
}

// --- geometry ---

namespace {

/// About one cell for 4 m, but at most 100 along any edge.
std::array<uint32_t, 3> GetCellCounts(const Vector3f& size) {
    constexpr uint32_t MaximumCells = 100;
    // Fractions are dropped, so 10 m gives 2 cells, and anything below 4 m still gets one. The
    // upper limit keeps a huge length within what the conversion to an integer can take.
    auto count = [](float length) { return uint32_t(std::fmin(std::fmax(length / 4, 1.0f), 1e6f)); };
    std::array counts{count(size.x), count(size.y), count(size.z)};
    if (*std::ranges::max_element(counts) <= MaximumCells) return counts;
    // One long edge makes all three coarser, which roughly keeps the shape of the cells. A box of
    // 1000 by 1000 by 10 m has 250, 250 and 2 cells, and ends with 25, 25 and 1. The lower limit
    // matters for the last, where 2 / 10 is 0.
    for (uint32_t& cells : counts) cells = std::clamp(cells / 10, 1u, MaximumCells);
    return counts;
}

} // namespace

void Smoke::RebuildBody() {
    Vector3f size{Width, Height, Depth};
    GeometryKey key(0x612E716D);
    key.Add(size.x).Add(size.y).Add(size.z);
    ShareGeometry(*Body.Get(), key, [&](BodyModelBuilder& builder) {
        auto [columns, rows, layers] = GetCellCounts(size);
        Vector3f corner = size * 0.5f, up{0, size.y, 0}, right{size.x, 0, 0}, back{0, 0, -size.z};
        // Sides come in opposite pairs: along Z, then Y, then X. Each grid starts at a corner and
        // spans two edges, with the cell counts in the reverse order of those edges. Sides that
        // meet use the same count along their common edge, so their points coincide. For a box of
        // 10 m the first grid starts at (-5, -5, 5).
        builder.AddGrid({-corner.x, -corner.y, corner.z}, up, right, columns, rows);
        builder.AddGrid({-corner.x, -corner.y, -corner.z}, up, right, columns, rows);
        builder.AddGrid({-corner.x, corner.y, corner.z}, back, right, columns, layers);
        builder.AddGrid({-corner.x, -corner.y, corner.z}, back, right, columns, layers);
        builder.AddGrid({-corner.x, -corner.y, -corner.z}, up, -back, layers, rows);
        builder.AddGrid({corner.x, -corner.y, -corner.z}, up, -back, layers, rows);
    });
}

BoundingBox Smoke::GetExtent(const ExtentView& view) const {
    return Body->GetBounds(GetViewTransformation(view));
}

void Smoke::FitToProjectExtents(bool undoable) {
    class ProjectExtentsVisitor final : public Visitor {
      public:
        ProjectExtentsVisitor()
            : Visitor(StateFilter::Unmarked) {}
        void Visit(Object* object) override {
            // Smoke is not among the measured types, otherwise its own margin would make it grow
            // with each fit.
            switch (object->GetObjectType()) {
            case ObjectType::Fixture:
            case ObjectType::Static:
            case ObjectType::Truss:
            case ObjectType::Wizard: {
                BoundingBox box = object->GetExtent({.view = PlotView::Perspective});
                // A single infinite or undefined box would spoil the union for all other objects.
                if (box.minimum.IsFinite() && box.maximum.IsFinite()) extent.Union(box);
                break;
            }
            default:
                break;
            }
        }
        BoundingBox extent;
    } visitor;
    if (!GetProject()) return;
    GetProject()->VisitObjects(visitor);

    constexpr Vector3f margin{8, 15, 8}; // as much on both sides, but 5 m below and 10 m above
    // Objects from 0 to 6 m high give a height of 6 + 15 = 21. Their centre at 3 moves up to 5.5,
    // so the haze reaches from -5 to 16.
    Vector3f size = visitor.extent.GetSize() + margin;
    // This happens after every change of the scene, mostly without any change here.
    auto set = [&](auto& property, const auto& value) {
        if (!(property.Get() == value)) property.Set(value, undoable);
    };
    Document::WriteTransactionLock lock(GetDocument());
    set(Transformation, Matrix4f::Translation(visitor.extent.GetCentre() + Vector3f{0, 2.5f, 0}));
    // While this is set, NotifyPropertyChanged neither turns AutoSize off nor rebuilds the body
    // for each size. The single rebuild below covers all three.
    fitting_ = true;
    set(Width, std::clamp(size.x, 1.0f, 1000.0f));
    set(Height, std::clamp(size.y, 1.0f, 1000.0f));
    set(Depth, std::clamp(size.z, 1.0f, 1000.0f));
    fitting_ = false;
    RebuildBody();
}

// --- DMX ---

Types::String Smoke::GetManufacturer() const {
    return u"Lumivex"_s;
}
Types::String Smoke::GetModel() const {
    return u"Smoke"_s;
}
Types::Uuid Smoke::GetPersonalityIdentifier() const {
    return Uuid::Literal("30C609C2-DBC7-4D25-AD56-439AE9A8C6F9");
}

// The order is that of the bytes in ReadDmx and GetShownLevels, so all three must change together.
std::vector<UniversePatchable::ChannelDetail> Smoke::GetChannelNames() const {
    return {{u"Density"_s, ByteRole::High, 1, ChannelKind::Level},
            {u"Density Fine"_s, ByteRole::Low, 0, ChannelKind::Level},
            {u"Variation"_s, ByteRole::High, 3},
            {u"Variation Fine"_s, ByteRole::Low, 2}};
}

Smoke::Haze Smoke::ReadDmx() const {
    std::array<uint8_t, ChannelCount> levels;
    // Without levels the last request is repeated, which UpdateFromDmx takes for no change.
    if (!Patch.CopyLevels(levels)) return lastHaze_;
    // The high byte comes first: 128 and 0 make 32768 / 65535, about 0.5.
    return {float(levels[0] * 256 + levels[1]) / 65535, float(levels[2] * 256 + levels[3]) / 65535};
}

std::vector<uint8_t> Smoke::GetShownLevels() const {
    const Haze haze = GetShownHaze();
    std::vector<uint8_t> levels;
    for (float part : {haze.density, haze.variation}) {
        // Reverses ReadDmx with rounding: 0.15 becomes 9830, sent as 38 and 102, and reads back
        // slightly below 0.15. The clamp keeps values outside 0 to 1 from wrapping around in 16
        // bits.
        const auto level = uint16_t(std::lround(std::clamp(part, 0.0f, 1.0f) * 65535));
        levels.insert(levels.end(), {uint8_t(level >> 8), uint8_t(level)});
    }
    return levels;
}

/// No beam would be seen without haze.
void Smoke::PrepareForPatch(DmxUniverse& universe, uint16_t channel) {
    if (IsAttached()) universe.PrepareLevels(channel, GetShownLevels());
}

void Smoke::UpdateFromDmx(bool undoable) {
    // The shown haze must be taken before played_ changes below, as GetShownHaze depends on it.
    const Haze haze = ReadDmx(), shown = GetShownHaze();
    const DmxUniverse* universe = Patch.Universe.Get();
    const bool isPlayed = universe && universe->IsOverridden(Patch.Channel);
    // A playing look goes only here. The properties and lastHaze_ stay untouched, so the smoke's
    // own haze returns when the look ends.
    played_ = isPlayed ? std::optional(haze) : std::nullopt;
    // An edit makes a look's levels the universe's own. The haze stays as it is shown, and undo gives back the other.
    // A console may send the same by itself, which is no edit.
    const bool isTakenOver = std::exchange(lookHaze_, played_) == haze && !isPlayed && universe &&
                             !universe->GetExternalUniverse().IsValid();
    if (isPlayed || haze == lastHaze_) return;
    // After a takeover the shown values are written instead of those read back. They lack the
    // rounding to 16 bits, and include what the user set over the look.
    const Haze& wanted = isTakenOver ? shown : haze;
    Document::WriteTransactionLock lock(GetDocument());
    // Each part is compared by itself, so a console that moves only the variation leaves a density
    // set by hand alone.
    if (haze.variation != lastHaze_.variation) Variation.Set(wanted.variation, undoable || isTakenOver);
    if (haze.density != lastHaze_.density) Density.Set(wanted.density, undoable || isTakenOver);
    lastHaze_ = haze;
}

// --- changes ---

void Smoke::Attach(DocumentNode* parent, bool restoring, bool silent) {
    StoredObject::Attach(parent, restoring, silent);
    if (silent) return;
    // A silent attachment has returned by now, without a body, scene reference or patch being set
    // up here.
    if (!Body->GetModel()) RebuildBody();
    scene_.Set(GetProject(), false);
    UpdatePatchedUniverse(Patch.Universe.Get(), false, restoring);
    // What a file says may have been set by hand since, so it stays until the console asks for something else.
    if (restoring) {
        UpdateFromDmx();
    } else {
        // The present levels count as already seen, so a newly added smoke keeps its own haze
        // until they change.
        lastHaze_ = ReadDmx();
    }
}

void Smoke::Detach(bool restoring) {
    UpdatePatchedUniverse(nullptr, false, restoring);
    StoredObject::Detach(restoring);
}

void Smoke::NotifyPropertyChanged(uint32_t property, Change change) {
    bool isSize =
        property == Width.GetIdentifier() || property == Height.GetIdentifier() || property == Depth.GetIdentifier();
    bool isAutoSize = property == AutoSize.GetIdentifier();
    if (IsAttached()) {
        if (property == Unit.GetIdentifier() && Patch.Universe) {
            Patch.Universe->NotifyPropertyChanged(DmxUniverse::PatchChanged, change);
        } else if (property == Patch.Universe.GetIdentifier()) {
            UpdatePatchedUniverse(Patch.Universe.Get(), change.undoable, change.restoring);
            // Undo brings back the values too, which may have been set by hand.
            lastHaze_ = change.restoring ? ReadDmx() : Haze();
            // The -1 of an empty Haze can't come from levels, so a new patch takes over the
            // console's haze at once. When restoring, lastHaze_ already equals the levels, and
            // only the state of a playing look is updated.
            UpdateFromDmx(change.undoable); // or the haze would stay away when the patch is undone
        }
        // The user wants to see it, also while something plays.
        if (property == Density.GetIdentifier() || property == Variation.GetIdentifier()) played_ = std::nullopt;
        if (isAutoSize && AutoSize && !change.restoring) FitToProjectExtents(change.undoable);
        if (isSize && !fitting_) {
            if (change.undoable && AutoSize) AutoSize.Set(false); // else the next edit would take the user's size away
            RebuildBody();
        }
    }
    StoredObject::NotifyPropertyChanged(property, change);
    if (IsAttached() && (isSize || isAutoSize)) NotifyPropertyChanged(AppearanceChanged, change);
}

void Smoke::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    StoredObject::ReferencedNodeChanged(referenced, property, change);
    if (!IsAttached()) return;
    if (DmxUniverse::IsLevelChange(property)) UpdateFromDmx();
    // The fit is no edit of its own, so it can't be undone separately. Should it change the scene
    // again, the repetition ends because equal values are not set.
    if (property == Project::SceneChanged && AutoSize) FitToProjectExtents(false);
}

// --- copies and storage ---

std::unique_ptr<Object> Smoke::Clone(Project* target) const {
    auto copy = std::make_unique<Smoke>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    CopyValues(*copy, *this, &Smoke::AutoSize, &Smoke::Width, &Smoke::Height, &Smoke::Depth, &Smoke::Density,
               &Smoke::Variation, &Smoke::EdgeSoftness);
    copy->RebuildBody();
    return copy;
}

void Smoke::StreamFields(StreamArchive& archive) {
    archive(AutoSize);
    archive(Width);
    archive(Height);
    archive(Depth);
    archive(Density);
    archive(Variation);
    // Files from before this version get 0.3, while a new smoke starts with 0.5.
    archive.Since(230000022, EdgeSoftness, 0.3f);
    archive(Patch);
}

} // namespace Model::Base
