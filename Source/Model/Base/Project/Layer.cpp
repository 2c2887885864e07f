/*
 * Moves a layer's properties to and from both archive forms, copies them to another project and
 * compares layers by name. A new property has to be entered in StreamFields, TreeFields and Clone
 * separately, since none of them derives its list from another.
 */
#include "Model/Base/Project/Layer.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

using namespace Core;

void Layer::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    archive(Name);
    archive(ScreenColor);
    archive(PaperWeight);
    archive(PaperColor);
    archive(PaperSolidColor);
    // The paper colour is the fallback for the text colour, so it has to be read before this line.
    archive.Since(2019000013, PaperTextColor, PaperColor.Get());
    archive(PaperPriority);
    archive(Locked);
    archive.Since(2020000011, Unselectable);
    archive(IncludeInReports);
    archive(FixtureInformation);
    archive(FixtureSimulation);
}

void Layer::TreeFields(TreeArchive& archive) {
    archive.Identifier(*this);
    archive(u"Name"_s, Name);
    archive(u"ScreenColor"_s, ScreenColor);
    archive(u"PaperWeight"_s, PaperWeight);
    archive(u"PaperColor"_s, PaperColor);
    archive(u"PaperSolidColor"_s, PaperSolidColor);
    // The tree has no entry for the text colour, which therefore takes the paper colour just read.
    if (archive.IsReading()) PaperTextColor.Load(PaperColor);
    archive(u"PaperPriority"_s, PaperPriority);
    archive.Bool32(u"Locked"_s, Locked);
    archive.Bool32(u"IncludeInReports"_s, IncludeInReports);
    archive.Bool32(u"FixtureInformation"_s, FixtureInformation);
    archive.Bool32(u"FixtureSimulation"_s, FixtureSimulation);
}

// The list position isn't copied, as it belongs to the project that holds the layer.
std::unique_ptr<Layer> Layer::Clone(Project* target, bool keepIdentifier) const {
    auto copy = std::make_unique<Layer>(target);
    if (keepIdentifier) copy->SetIdentifier(GetIdentifier());
    CopyValues(*copy, *this, &Layer::Name, &Layer::ScreenColor, &Layer::PaperWeight, &Layer::PaperColor,
               &Layer::PaperSolidColor, &Layer::PaperTextColor, &Layer::PaperPriority, &Layer::Locked,
               &Layer::Unselectable, &Layer::IncludeInReports, &Layer::FixtureInformation, &Layer::FixtureSimulation);
    return copy;
}

// The casts are unchecked: both arguments must be layers.
int32_t Layer::NameComparer::Compare(const Destructable* a, const Destructable* b) const {
    return static_cast<const Layer*>(a)->Name.Get().Compare(static_cast<const Layer*>(b)->Name);
}

int Layer::NameComparer::Compare(const Layer* a, const Layer* b) const {
    return a->Name.Get().CompareNatural(b->Name);
}

} // namespace Model::Base
