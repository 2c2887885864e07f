/*
 * Keeps the copies of one material in step, picks the picture to shade with and stores the fields
 * in both encodings. An edit arrives in NotifyPropertyChanged, or in ReferencedNodeChanged when
 * the generator's layout changed, and goes on to Renew, which forgets the library origin and
 * brings the other copies along. The tuples Values and Images name what Clone and Renew carry
 * over, so a property missing from them needs its own lines in both, as the texture generator has.
 * The stream broker is bound while the material is attached.
 */
#include "Model/Base/Surfaces/Material.h"

#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/CopiesInStep.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Ref;

namespace {

// Everything but the texture generator, which belongs to one project.
constexpr std::tuple Values(&Material::Name, &Material::Width, &Material::Height, &Material::BaseColor,
                            &Material::VideoStream, &Material::AlphaMode, &Material::AlphaCutoff, &Material::Metallic,
                            &Material::Roughness, &Material::NormalScale, &Material::NormalYFlip,
                            &Material::OcclusionStrength, &Material::Luminance, &Material::LuminanceColor,
                            &Material::Fluorescence, &Material::Transparency, &Material::Backprojection,
                            &Material::Tint, &Material::Frost, &Material::DoubleSided, &Material::Forwardise);
// Apart from the values, because Clone has to transfer images to the image store of the target
// project.
constexpr std::tuple Images(&Material::Image, &Material::MetallicTexture, &Material::RoughnessTexture,
                            &Material::NormalTexture, &Material::OcclusionTexture, &Material::LuminanceTexture,
                            &Material::FluorescenceTexture);

/// That of the library's materials.
constexpr uint32_t LibrarySchemeRevision = 1;

} // namespace

std::unique_ptr<Material> Material::Clone(Project* target, bool keepIdentifier) const {
    auto copy = std::make_unique<Material>(target);
    std::apply([&](auto... values) { CopyValues(*copy, *this, values...); }, Values);
    Ref<ImageStore> store = target ? target->GetImageStore() : nullptr;
    std::apply(
        [&](auto... images) { ((copy.get()->*images).Load(ImageStoredImage::TransferTo(this->*images, store)), ...); },
        Images);
    // A new material ends here: it keeps its own identifier and takes neither the library origin
    // nor the generator.
    if (!keepIdentifier) return copy;
    copy->SetIdentifier(GetIdentifier());
    copy->library = library;
    auto* generator = TextureGenerator.Get();
    // For another project, the generator with the same identifier is looked up there; without a
    // target there is none.
    if (generator && target != GetProject()) {
        generator = target ? target->TextureGenerators.FindItem(generator->GetIdentifier()) : nullptr;
    }
    copy->TextureGenerator.Set(generator, false);
    return copy;
}

Ref<Core::Imaging::Image> Material::GetShadingTexture() const {
    if (!VideoStream.Get().name.IsEmpty()) return broker_.GetImage();
    if (TextureGenerator) return TextureGenerator->GetTexture();
    return Image.Get() ? Image.Get()->GetImage() : nullptr;
}

bool Material::HasGeneratedTexture() const {
    return VideoStream.Get().name.IsEmpty() && TextureGenerator;
}

// --- copies ---

void Material::SetLibrary(const LibraryOrigin& origin, bool undoable) {
    // The step holds the old origin, so it must be made before the assignment. Running it swaps
    // the two, so a second run takes back the first.
    ExchangeStep::Record(*this, undoable, [this, other = library]() mutable { std::swap(library, other); });
    library = origin;
}

void Material::Renew(uint32_t property, bool undoable) {
    SetLibrary({.schemeRevisionRecognizedAtSave = library.schemeRevisionRecognizedAtSave}, undoable);
    CopiesInStep<Material>::Renew(*this, undoable, [&](Material& copy) {
        copy.SetLibrary(library, undoable);
        // Without this a copy would answer the same change of the generator with a renewal of its
        // own.
        copy.renewedFor_ = renewedFor_;
        auto takeOver = [&](auto... members) {
            CopiesInStep<Material>::TakeOver(copy, *this, property, undoable, members...);
        };
        std::apply(takeOver, Values);
        std::apply(takeOver, Images);
        if (property == TextureGenerator.GetIdentifier()) {
            copy.TextureGenerator.SetNode(TextureGenerator.GetNode(), undoable);
        }
    });
}

void Material::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Stored::Attach(parent, restoring, silent);
    // Catches up on a stream that was set earlier, since NotifyPropertyChanged doesn't bind while
    // the material is detached.
    if (IsAttached()) broker_.SetBinding(VideoStream);
}

void Material::Detach(bool restoring) {
    Stored::Detach(restoring);
    broker_.SetBinding({});
}

void Material::NotifyPropertyChanged(uint32_t property, Change change) {
    if (IsAttached() && property == VideoStream.GetIdentifier()) broker_.SetBinding(VideoStream);
    bool isOwn = IsOwnProperty(property);
    if (isOwn && CopiesInStep<Material>::Concerns(*this, change)) Renew(property, change.undoable);
    Stored::NotifyPropertyChanged(property, change);
    // Calls itself once more with AppearanceChanged. IsOwnProperty must not count that one as its
    // own, or the calls would never end.
    if (isOwn && IsAttached() && property != Name.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
}

void Material::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    auto* generator = TextureGenerator.Get();
    bool isLayout = referenced == generator && (property == generator->MatrixColumns.GetIdentifier() ||
                                                property == generator->MatrixRows.GetIdentifier() ||
                                                property == generator->PatchMode.GetIdentifier());
    // When columns and rows change under one new identifier of the generator, the first notice
    // renews and the second finds the identifier in renewedFor_. The 0 passed on is the identifier
    // of no property here, as no single value changed.
    if (isLayout && CopiesInStep<Material>::Concerns(*this, change) && !(renewedFor_ == referenced->GetIdentifier())) {
        renewedFor_ = referenced->GetIdentifier();
        Renew(0, change.undoable);
    }
    Stored::ReferencedNodeChanged(referenced, property, change);
}

// --- storage ---

void Material::StreamFields(StreamArchive& archive) {
    // The order of these calls is the order in the stream. A field added later needs the version
    // that brings it on, or older streams would be read out of step.
    archive.Item(*this);
    if (archive.Since(220000021)) library.StreamFields(archive, LibrarySchemeRevision);
    archive(Name);
    archive(BaseColor);
    archive(Image);
    if (archive.Since(230000014)) {
        archive.Reference(TextureGenerator, GetProject() ? &GetProject()->TextureGenerators : nullptr);
    }
    WithValue(VideoStream, archive.IsReading(), [&](MediaStreamBinding& stream) { archive(stream.name); });
    archive.Since(2021000011, AlphaMode);
    archive.Since(2021000011, AlphaCutoff);
    archive(Width);
    archive(Height);
    WithValue(Roughness, archive.IsReading(), [&](float& roughness) {
        // Older versions store the smoothness.
        bool inverted = !archive.Since(2021000010);
        // Converts both ways: a stored smoothness of 0.2 is read as a roughness of 0.8, and for an
        // older version 0.8 is written as 0.2.
        float stored = inverted ? 1 - roughness : roughness;
        archive(stored);
        roughness = inverted ? 1 - stored : stored;
    });
    archive.Since(2021000017, RoughnessTexture);
    archive(Metallic);
    archive.Since(2021000010, MetallicTexture);
    // Streams from 2021000010 up to 2021000016 have no roughness texture, so the metallic one
    // serves for both. This has to come after MetallicTexture is read.
    if (archive.IsReading() && !archive.Since(2021000017)) RoughnessTexture.Load(MetallicTexture);
    archive.Since(2021000010, NormalTexture);
    archive.Since(2021000011, NormalScale);
    archive.Since(2021000018, NormalYFlip);
    archive.Since(2021000010, OcclusionTexture);
    archive.Since(2021000011, OcclusionStrength);
    archive(Luminance);
    // Falls back on the base colour, which therefore has to be read before.
    archive.Since(2021000010, LuminanceColor, BaseColor.Get());
    archive.Since(2021000010, LuminanceTexture);
    archive.Since(2021000011, Fluorescence);
    archive.Since(2021000011, FluorescenceTexture);
    archive(Transparency);
    archive.Since(2021000011, Backprojection);
    archive(Tint);
    archive(Frost);
    archive.Since(2021000011, DoubleSided);
    archive.Since(2021000011, Forwardise);
}

void Material::TreeFields(TreeArchive& archive) {
    archive.Item(*this);
    library.TreeFields(archive, LibrarySchemeRevision);
    archive(u"Name"_s, Name);
    // The tree holds a plain colour, so L*a*b* is converted on writing and comes back as RGB.
    Core::Types::Color color = BaseColor.Get().ToRgba();
    if (archive(u"BaseColor"_s, color) && archive.IsReading()) BaseColor.Load(color);
    archive(u"Image"_s, Image);
    WithValue(VideoStream, archive.IsReading(),
              [&](MediaStreamBinding& stream) { archive(u"VideoStream"_s, stream.name); });
    archive(u"Width"_s, Width);
    archive(u"Height"_s, Height);
    if (archive.IsReading()) {
        uint32_t selfIlluminated = 0;
        // The flag becomes a luminance of 3000. It is read before Luminance, so that a value
        // stored there wins.
        if (archive(u"SelfIlluminated"_s, selfIlluminated) && selfIlluminated) Luminance.Load(3000);
        float smoothness = 0.2f;
        archive(u"Smoothness"_s, smoothness);
        // The tree has smoothness in place of roughness; the 0.2 set above gives 0.8, which is
        // also the default of Roughness.
        Roughness.Load(1 - smoothness);
        archive(u"Metallic"_s, Metallic);
        LuminanceColor.Load(BaseColor);
    }
    archive(u"Luminance"_s, Luminance);
    archive(u"Transparency"_s, Transparency);
}

} // namespace Model::Base
