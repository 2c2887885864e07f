/*
 * Turns a prism's type number into facets, copies a gobo into a project, describes it for drawing,
 * and saves and loads it in a stream and a tree form. A change to one of the five properties in
 * Shared goes through CopiesInStep to the gobo's copies, while a change to another property only
 * reaches the base class. Facets can follow from Type, so both loading methods read Type first.
 */
#include "Model/Base/Fixtures/Gobo.h"

#include "Model/Base/Project/CopiesInStep.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Types::Pi;

namespace {

/// That of the library's gobos.
constexpr uint32_t LibrarySchemeRevision = 1;

/// What the copies follow.
constexpr std::tuple Shared(&Gobo::Make, &Gobo::Name, &Gobo::Type, &Gobo::Image, &Gobo::Factor);

/// Facets on a circle, and possibly one in its middle; or a row of them through the middle.
struct Prism {
    bool hasCentre;
    uint32_t count;
    float radius;
};
// Indexed by the type number less FirstCircle: type 15 is the fourth entry, a centre with four
// facets around it. One entry more would take over type 20, as GetFacets asks this table before it
// compares single numbers.
constexpr Prism Circles[] = {{false, 2, 0.35f}, {false, 3, 0.25f}, {false, 4, 0.32f}, {true, 4, 0.33f},
                             {true, 5, 0.3f},   {true, 6, 0.3f},   {false, 8, 0.55f}, {true, 8, 0.3f}};
constexpr uint32_t FirstCircle = 12;

void AddCircle(std::vector<GoboFacet>& facets, const Prism& prism) {
    if (prism.hasCentre) facets.push_back({0, 0});
    for (uint32_t i = 0; i < prism.count; ++i) facets.push_back({prism.radius, 2 * Pi * i / prism.count});
}

void AddRow(std::vector<GoboFacet>& facets, std::initializer_list<float> places) {
    // The sign picks the side: -0.5 becomes radius 0.5 at the angle Pi, while 0.7 stays at angle
    // 0. signbit also tells -0.0 from 0, which a comparison with zero would not.
    for (float place : places) facets.push_back({std::abs(place), std::signbit(place) ? Pi : 0});
}

} // namespace

Ref<const GoboFacets> Gobo::GetFacets(Types type) {
    if (type < Types::FirstPrism) return nullptr;
    std::vector<GoboFacet> facets;
    uint32_t number = uint32_t(type);
    if (number >= FirstCircle && number < FirstCircle + std::size(Circles)) {
        AddCircle(facets, Circles[number - FirstCircle]);
    } else if (number == 20) {
        AddRow(facets, {-0.0f, -0.5f, -1, -1.5f, -2});
    } else if (number == 21) {
        AddCircle(facets, {false, 6, 0.45f});
    } else if (number == 22) {
        AddRow(facets, {1.4f, 0.7f, 0, -0.7f, -1.4f});
    } else if (number == 23) {
        AddRow(facets, {1.75f, 1.05f, 0.35f, -0.35f, -1.05f, -1.75f});
    } else {
        // Prisms without a case of their own, such as 2 to 11, get a single facet off the centre.
        facets.push_back({0.35f, 0});
    }
    return new GoboFacets(std::move(facets));
}

std::unique_ptr<Gobo> Gobo::Clone(Project* target) const {
    auto copy = std::make_unique<Gobo>(target);
    copy->SetIdentifier(GetIdentifier());
    copy->library = library;
    CopyValues(*copy, *this, &Gobo::Make, &Gobo::Code, &Gobo::Name, &Gobo::PartNo, &Gobo::Origin, &Gobo::Type,
               &Gobo::Factor, &Gobo::Facets, &Gobo::Tags);
    // Loaded apart from the values above, for the picture goes through the target's image store;
    // without a target that store is null.
    copy->Image.Load(ImageStoredImage::TransferTo(Image, target ? target->GetImageStore() : nullptr));
    return copy;
}

FrameDescription Gobo::GetFrameDescription() const {
    FrameDescription frame{
        .kind = FrameDescription::Kind::Gobo, .goboType = uint32_t(Type.Get()), .facets = Facets, .factor = Factor};
    if (Image.Get()) {
        frame.image = Image.Get()->GetImage();
        frame.imageRevision = frame.image->GetRevision();
    }
    return frame;
}

void Gobo::NotifyPropertyChanged(uint32_t property, Change change) {
    auto isShared = [&](auto... members) { return ((property == (this->*members).GetIdentifier()) || ...); };
    if (std::apply(isShared, Shared) && CopiesInStep<Gobo>::Concerns(*this, change)) {
        CopiesInStep<Gobo>::Renew(*this, change.undoable, [&](Gobo& copy) {
            std::apply(
                [&](auto... members) {
                    CopiesInStep<Gobo>::TakeOver(copy, *this, property, change.undoable, members...);
                },
                Shared);
        });
    }
    Stored::NotifyPropertyChanged(property, change);
}

void Gobo::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    library.StreamFields(archive, LibrarySchemeRevision);
    archive(Make);
    archive(Code);
    archive(Name);
    archive(PartNo);
    archive(Origin);
    archive(Type);
    if (archive.Since(2022000005)) {
        ValBuffer<GoboFacet> facets;
        // Null facets are written as an empty list, and an empty list that is read leaves Facets
        // untouched.
        if (Facets.Get()) facets.AppendRange(Facets.Get()->list);
        archive(facets);
        if (archive.IsReading() && !facets.IsEmpty()) {
            Facets.Load(new GoboFacets(std::vector<GoboFacet>(facets.begin(), facets.end())));
        }
    } else if (archive.IsReading()) {
        // Older streams hold no facets, so they follow from the type read just above.
        Facets.Load(GetFacets(Type));
    }
    archive(Image);
    archive.Since(2022000006, Factor);
    archive(Tags);
}

void Gobo::TreeFields(TreeArchive& archive) {
    archive.Identifier(*this);
    library.TreeFields(archive, LibrarySchemeRevision);
    archive(u"Make"_s, Make);
    archive(u"Code"_s, Code);
    archive(u"Name"_s, Name);
    archive(u"PartNo"_s, PartNo);
    archive(u"Origin"_s, Origin);
    archive(u"Type"_s, Type);
    // The tree has no entry for facets; this must stay behind Type.
    if (archive.IsReading()) Facets.Load(GetFacets(Type));
    archive(u"Image"_s, Image);
    archive(u"Tags"_s, Tags);
}

} // namespace Model::Base
