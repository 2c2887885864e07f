/*
 * A minimal object with a body and a material that tests can place in a project and light.
 */
#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/Body.h"
#include "Model/Base/Surfaces/MaterialProperty.h"

namespace UI::Gx {

/// Something with a body, for tests: a cube of one metre.
class Prop final : public Model::Base::Object {
  public:
    explicit Prop(Model::Base::Project* project)
        : Object(Model::Base::ObjectType::Static, project, 0x7E0000) {
        AffectsLight.Load(true);
        // All props share this one cube by its key until a test gives them another shape. Body is
        // initialised before this runs, as members come before the constructor's body.
        ShareGeometry(*Body.Get(), Model::Base::GeometryKey(1), [](Model::Base::BodyModelBuilder& builder) {
            builder.AddBox({1, 1, 1});
        });
    }

    Model::Base::DocumentNodeProperty<Model::Base::Body> Body{this, 0x7E0001,
                                                              std::make_unique<Model::Base::Body>(GetProject())};
    Model::Base::MaterialProperty Material{this, 0x7E0002};

    // Follows the transformation, so a moved or scaled prop reports its new bounds.
    BoundingBox GetExtent(const Model::Base::ExtentView&) const override { return Body->GetBounds(Transformation); }
};

} // namespace UI::Gx
