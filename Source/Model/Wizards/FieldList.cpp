#include "Model/Wizards/FieldList.h"

#include "Model/Base/Project.h"

namespace Model::Wizards {

namespace {

constexpr uint32_t FirstMaterials = 200000000;       // of trees
constexpr uint32_t MaterialsForAllParts = 240000018; // of streams

/// Gives the part a material for the colour that an old file has in place of one.
void ConvertMaterial(Base::ProjectDeserializationContext& context, WizardPart& part, Core::Types::Color color,
                     float transparency) {
    // The project lists what was converted, so outside of any there is nothing to convert to.
    if (!part.GetProject()) return;
    auto& material = part.Material.Material;
    material.Set(context.ConvertColourMaterial(*part.GetProject(), material.Get(), color, transparency), false);
}

} // namespace

void FieldList::Flag32(const char16_t* key, Base::DocumentProperty<bool>& parameter, uint32_t byteSince) {
    if (tree_) {
        tree_->Bool32(Name(key), parameter);
    } else if (stream_ && stream_->GetVersion() < byteSince) {
        stream_->Bool32(parameter);
    } else {
        (*this)(key, parameter);
    }
}

void FieldList::Material(const char16_t* key, WizardPart& part, const char16_t* oldColorKey, Color missing) {
    if (stream_) (*stream_)(part.Material);
    if (!tree_) return;
    (*tree_)(Name(key), part.Material);
    if (tree_->GetVersion() >= FirstMaterials) return;
    float transparency = 0;
    (*tree_)(Name(oldColorKey), missing);
    (*tree_)(Name(u"Transparency"), transparency);
    ConvertMaterial(tree_->GetReadingContext(), part, missing, transparency);
}

void FieldList::MaterialOrColor(const char16_t* key, WizardPart& part) {
    const Base::Material* material = part.Material.Material.Get();
    Color color = material ? material->BaseColor.Get().ToRgba() : Base::BodyModel::DefaultColor;
    auto convert = [&](auto& archive) {
        if (archive.IsReading()) ConvertMaterial(archive.GetReadingContext(), part, color, 0);
    };
    if (stream_ && stream_->GetVersion() >= MaterialsForAllParts) {
        (*stream_)(part.Material);
    } else if (stream_) {
        (*stream_)(color);
        convert(*stream_);
    } else if (tree_) {
        (*tree_)(Name(key), color);
        convert(*tree_);
    }
}

} // namespace Model::Wizards
