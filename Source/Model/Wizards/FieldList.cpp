/*
 * Sends each field that a wizard names to a stream or a block tree, whichever the list was
 * constructed with. Parameters store themselves and the list decides whether a version has them. A
 * part goes out as a material or, where the encoding has no room for one, as a plain colour, which
 * becomes a material again on reading.
 */
#include "Model/Wizards/FieldList.h"

#include "Model/Base/Project/Project.h"

namespace Model::Wizards {

using namespace Core;
using Core::Types::Color;
using Core::Types::String;

namespace {

constexpr uint32_t FirstMaterials = 200000000;       // of trees
constexpr uint32_t MaterialsForAllParts = 240000018; // of streams

/// Gives the part a material for the colour that an old file has in place of one.
void ConvertMaterial(Base::ProjectDeserializationContext& context, WizardPart& part, Color color, float transparency) {
    // The project lists what was converted, so outside of any there is nothing to convert to.
    if (!part.GetProject()) return;
    auto& material = part.Material.Material;
    material.Set(context.ConvertColourMaterial(*part.GetProject(), material.Get(), color, transparency), false);
}

// Trees older than the first materials may also hold a colour and a transparency. They are taken
// to be trees that are being read, as the reading context is used without asking.
void StoreMaterial(Base::TreeArchive& tree, WizardPart& part) {
    const MaterialKeys& keys = part.GetKeys();
    tree(String::FromLiteral(keys.material), part.Material);
    if (tree.GetVersion() >= FirstMaterials || !keys.color) return;
    Color color = keys.missing;
    float transparency = 0;
    tree(String::FromLiteral(keys.color), color);
    tree(u"Transparency"_s, transparency);
    ConvertMaterial(tree.GetReadingContext(), part, color, transparency);
}

/// `store` reads or writes the colour.
template<class Archive, class F>
void StoreColor(Archive& archive, WizardPart& part, F&& store) {
    // Reading starts from the part's colour for a missing entry. Writing takes the base colour of
    // the material, so the material's other properties are not stored here.
    const Base::Material* material = part.Material.Material.Get();
    Color color = archive.IsReading() ? part.GetKeys().missing
                  : material          ? material->BaseColor.Get().ToRgba()
                                      : Base::BodyModel::DefaultColor;
    store(color);
    if (archive.IsReading()) ConvertMaterial(archive.GetReadingContext(), part, color, 0);
}

} // namespace

void FieldList::operator()(ParameterBase& parameter) {
    if (stream_) {
        parameter.Store(*stream_);
    } else {
        parameter.Store(*tree_);
    }
}

// The tree has to be tested first, because there is no stream to ask for its version then. A
// stream that is too old is left where it is, and the parameter keeps its value.
void FieldList::Since(Base::SoftwareVersion::Known version, ParameterBase& parameter) {
    if (tree_ || stream_->GetVersion() >= version) (*this)(parameter);
}

void FieldList::StreamOnly(Base::SoftwareVersion::Known since, ParameterBase& parameter) {
    if (stream_) Since(since, parameter);
}

// The width has to match the version exactly, or every later field of the stream would be read
// from the wrong place.
void FieldList::Flag32(Parameter<bool>& parameter, Base::SoftwareVersion::Known byteSince) {
    Base::DocumentProperty<bool>& flag = parameter;
    if (tree_) {
        tree_->Bool32(parameter.GetKey(), flag);
    } else if (stream_->GetVersion() < byteSince) {
        stream_->Bool32(flag);
    } else {
        (*stream_)(flag);
    }
}

// A part that takes no material leaves no trace in the record. A stream holds a material if the
// part has a key for one, whatever the version; without that key, version 240000017 still holds a
// colour and 240000018 a material. Trees go by the key alone.
void FieldList::operator()(WizardPart& part) {
    if (!part.TakesMaterial()) return;
    const MaterialKeys& keys = part.GetKeys();
    if (stream_ && (keys.material || stream_->GetVersion() >= MaterialsForAllParts)) {
        (*stream_)(part.Material);
    } else if (stream_) {
        StoreColor(*stream_, part, [&](Color& color) { (*stream_)(color); });
    } else if (keys.material) {
        StoreMaterial(*tree_, part);
    } else {
        StoreColor(*tree_, part, [&](Color& color) { (*tree_)(String::FromLiteral(keys.color), color); });
    }
}

} // namespace Model::Wizards
