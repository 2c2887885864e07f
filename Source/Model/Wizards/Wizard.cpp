/*
 * Holds what the parametric shapes have in common. Parameters and parts enter two lists while a
 * derived class's members are constructed, and these lists then drive building, copying, visiting
 * and storing. When a shaping parameter of an attached wizard changes, NotifyPropertyChanged calls
 * BuildBody, which gives ShareGeometry a key for each part and a call of the derived class's
 * Build.
 */
#include "Model/Wizards/Wizard.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Wizards {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;

Wizard::Wizard(Base::Project* project, uint32_t classCode, uint32_t kind)
    : Object(Base::ObjectType::Wizard, project, classCode)
    , kind_(kind) {
    AffectsLight.Load(true);
}

// Parameters are members of the derived class, so they are constructed after Wizard's list and
// enter it in the order of declaration. The list holds plain pointers: a parameter has to live as
// long as its wizard.
ParameterBase::ParameterBase(Wizard* wizard, const char16_t* key, Unit unit, Use use)
    : key_(key)
    , unit_(unit)
    , use_(use) {
    wizard->parameters_.push_back(this);
}

Wizard::Part Wizard::AddPart(uint32_t identifier, std::unique_ptr<WizardPart> part) {
    // The pointer is taken before the move below, which leaves part empty.
    parts_.push_back(part.get());
    return Part(this, identifier, std::move(part));
}

Wizard::Part Wizard::AddCommonPart(uint32_t identifier, Surfaces surface, const MaterialKeys& keys) {
    return AddPart(identifier,
                   std::make_unique<WizardPart>(GetProject(), WizardPart::CommonRole, u"Surface", surface, keys));
}

Wizard::Part Wizard::AddPart(uint32_t identifier, const char16_t* name, Surfaces surface, const MaterialKeys& keys) {
    return AddPart(identifier, std::make_unique<WizardPart>(GetProject(), identifier, name, surface, keys));
}

Wizard::Part Wizard::AddFixedPart(uint32_t identifier, const FixedLook& look) {
    return AddPart(identifier, std::make_unique<WizardPart>(GetProject(), identifier, look));
}

// --- geometry ---

void Wizard::AddShape(Base::GeometryKey& key) const {
    std::vector<const ParameterBase*> shaping;
    std::ranges::copy_if(parameters_, std::back_inserter(shaping), &ParameterBase::IsShaping);
    // Sorting by identifier keeps the key independent of the order of declaration; Speaker, for
    // one, declares 0x290004 before 0x290003.
    std::ranges::sort(shaping, {}, [](const auto* parameter) { return parameter->GetProperty().GetIdentifier(); });
    for (const ParameterBase* parameter : shaping) parameter->AddTo(key);
}

void Wizard::BuildBody() {
    Base::GeometryKey key(Types::Hash::Seed);
    // Without the class code, two classes with equal values could end up with the same key.
    key.Add(GetClassCode());
    AddShape(key);
    for (WizardPart* part : parts_) {
        // Each part extends a copy, so that its role doesn't get into the key of the next. A lone
        // part needs no role to tell it apart.
        Base::GeometryKey partKey = key;
        if (parts_.size() > 1) partKey.Add(part->GetRole());
        // Whatever a derived Build reads has to be in the key, or equal keys would stand for
        // different shapes.
        ShareGeometry(*part->Body.Get(), partKey, [&](BodyModelBuilder& builder) { Build(builder, *part); });
    }
}

BoundingBox Wizard::GetExtent(const Base::ExtentView& view) const {
    Matrix4f placement = GetViewTransformation(view);
    BoundingBox extent;
    for (const WizardPart* part : parts_) extent.Union(part->Body->GetBounds(placement));
    return extent;
}

void Wizard::CollectGeometry(Base::GeometryCollector& collector) const {
    for (const WizardPart* part : parts_) part->Body->CollectGeometry({}, collector);
}

std::vector<Base::ObjectBody> Wizard::GetBodies() {
    std::vector<Base::ObjectBody> bodies;
    for (const WizardPart* part : parts_) {
        const FixedLook& look = part->GetLook();
        bodies.push_back({.object = this,
                          .body = part->Body.Get(),
                          .material = part->TakesMaterial() ? &part->Material : nullptr,
                          .color = &look.color,
                          .roughness = look.roughness,
                          .metallic = look.metallic,
                          .canMapMaterial = part->TakesMapping()});
    }
    return bodies;
}

// --- changes ---

void Wizard::Attach(Base::DocumentNode* parent, bool restoring, bool silent) {
    Object::Attach(parent, restoring, silent);
    // A silent attach builds nothing; the bodies then wait for a shaping parameter to change or
    // for another call of BuildBody.
    if (!silent) BuildBody();
}

void Wizard::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    bool shapes = std::ranges::any_of(parameters_, [=](const ParameterBase* parameter) {
        return parameter->IsShaping() && parameter->GetProperty().GetIdentifier() == property;
    });
    if (shapes && IsAttached()) {
        // The old bounds have to be taken before the rebuild, because RefitPicture compares the
        // extent of each part before and after it.
        std::vector<BoundingBox> before;
        for (const WizardPart* part : parts_) before.push_back(part->Body->GetBounds({}));
        BuildBody();
        for (size_t i = 0; i < parts_.size() && !change.restoring; ++i) {
            parts_[i]->Material.RefitPicture(before[i], parts_[i]->Body->GetBounds({}), change.undoable);
        }
    }
    // Passed on last, so that the base class already finds bodies of the new shape.
    Object::NotifyPropertyChanged(property, change);
}

void Wizard::NotifyChildChanged(Base::DocumentNode* child, uint32_t property, Base::Change change) {
    Object::NotifyChildChanged(child, property, change);
    if (!IsAttached()) return;
    const bool isModel = property == Base::Body::StoredModelProperty;
    const auto* part = Base::As<WizardPart>(child);
    const bool isMaterial = part && property == part->Material.Material.GetIdentifier();
    if (isModel || isMaterial || property == Base::Material::AppearanceChanged) {
        NotifyPropertyChanged(AppearanceChanged, change);
    }
    // A new material changes the appearance alone; lighting is reported just for a new model, and
    // if the wizard is visible and affects light.
    if (isModel && AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, change);
}

void Wizard::CopyProperties(const Object& source, uint32_t flags) {
    Object::CopyProperties(source, flags);
    if (source.GetObjectType() != Base::ObjectType::Wizard || !(flags & CopyState)) return;
    const auto& sourceParts = static_cast<const Wizard&>(source).parts_;
    // The source may be a wizard of another class, so parts are paired by position up to the end
    // of the shorter list, and further ones keep their materials.
    for (size_t i = 0; i < std::min(parts_.size(), sourceParts.size()); ++i) {
        if (parts_[i]->TakesMaterial()) parts_[i]->Material.CopyFrom(sourceParts[i]->Material);
    }
}

void Wizard::CopyParameters(const Wizard& source) {
    // The source has to be of the same class, since parameters are paired by index over this
    // wizard's whole list. The bodies are rebuilt once, after the last value is in place.
    for (size_t i = 0; i < parameters_.size(); ++i) parameters_[i]->CopyFrom(*source.parameters_[i]);
    BuildBody();
}

void Wizard::Dump(const String& source, uint32_t indent) const {
    Object::Dump(source, indent);
    UnitAnnotation->Dump(source, indent + 2);
}

// --- visitors ---

bool Wizard::AcceptChildren(Base::ProjectVisitor& visitor) {
    // Materials go to the visitor only if it passes this wizard; the call of the base class
    // follows either way.
    if (visitor.Passes(*this)) {
        for (const WizardPart* part : parts_) part->Material.Accept(visitor);
    }
    return Object::AcceptChildren(visitor);
}

// --- material mapping ---

template<class F>
void Wizard::ForEachMapping(F&& visit) const {
    for (WizardPart* part : parts_) {
        // The callbacks rely on a material being set: ResetMaterialMappingTransformation
        // dereferences it without a test.
        if (part->TakesMapping() && part->Material.Material) visit(part->Material);
    }
}

void Wizard::TransformMaterialMapping(const Matrix4f& matrix, bool undoable) {
    ForEachMapping([&](Base::MaterialProperty& material) {
        material.SetMappingInScene(Transformation, material.GetMappingInScene(Transformation) * matrix, undoable);
    });
}

void Wizard::SetMaterialMappingTransformation(const Matrix4f& matrix, bool undoable) {
    ForEachMapping(
        [&](Base::MaterialProperty& material) { material.SetMappingInScene(Transformation, matrix, undoable); });
}

void Wizard::ResetMaterialMappingTransformation(bool undoable) {
    ForEachMapping([&](Base::MaterialProperty& material) {
        // Each material returns to its own size: one with a width of 2 and a height of 1 gets
        // Scaling(2, 1, 1).
        material.MappingTransformation.Set(GetDefaultMaterialMapping(*material.Material.Get()), undoable);
    });
}

BoundingBox Wizard::GetMaterialMappingExtent(const Base::MappingRegion* region) const {
    BoundingBox extent;
    ForEachMapping([&](const Base::MaterialProperty& material) {
        extent.Union(material.GetMappingExtent(Transformation, region));
    });
    return extent;
}

Matrix4f Wizard::GetDefaultMaterialMapping(const Base::Material& material) const {
    return Matrix4f::Scaling(material.Width, material.Height, 1);
}

// --- storage ---

void Wizard::Fields(FieldList& list) {
    // Parameters come first, then parts, both in the order of declaration, so moving a member
    // changes the order of the fields. A class that needs another order or a condition on the
    // version overrides this, as StageDeck does.
    for (ParameterBase* parameter : parameters_) list(*parameter);
    for (WizardPart* part : parts_) list(*part);
}

void Wizard::StreamFields(Base::StreamArchive& archive) {
    archive(*UnitAnnotation.Get());
    FieldList list(archive);
    Fields(list);
}

void Wizard::TreeFields(Base::TreeArchive& archive) {
    UnitAnnotation->TreeFields(archive, u"UnitAnnotation"_s);
    FieldList list(archive);
    Fields(list);
}

void Wizard::WriteTypeCode(Base::ProjectSerializationContext& context, IO::StreamWriter& writer) const {
    Object::WriteTypeCode(context, writer);
    // The order is part of the stored form: the kind follows what Object writes.
    writer.WriteValue(kind_);
}

} // namespace Model::Wizards
