#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Surfaces/MaterialProperty.h"
#include "Model/Base/Visitor.h"

namespace Model::Operations {

// What is given to all objects of the project that pass a filter: the selection, or what a drop has highlighted.

class SetLayerOperation {
  public:
    /// Null for no layer.
    static void Run(Base::Project& project, Base::StateFilter filter, Base::Layer* layer);
};

class SetMotionFixtureOperation {
  public:
    /// Lets the objects and all beneath them ride on it, or with null on none. It never rides on itself: objects that
    /// hold it are left out.
    static void Run(std::span<Base::Object* const> objects, Base::Object* motionFixture);
};

class SetMaterialOperation {
  public:
    /// To the parts of that role, or objects of one piece with that class code; 0 for all. The project lists the
    /// material if anything took it.
    static void Run(Base::Project& project, Base::StateFilter filter, const Base::Material* material,
                    uint32_t role = 0);
};

class SetMaterialMappingStyleOperation {
  public:
    static void Run(Base::Project& project, Base::StateFilter filter, Base::MaterialProperty::MappingStyles style);
};

class ResetMaterialMappingTransformationOperation {
  public:
    static void Run(Base::Project& project, Base::StateFilter filter);
};

class SetMaterialMappingTransformationOperation {
  public:
    /// In the scene as the view shows it.
    static void Run(Base::Project& project, Base::StateFilter filter, const Base::Object::Matrix4f& mapping,
                    const Base::ExtentView& view = {});
};

class TransformMaterialMappingOperation {
  public:
    /// The matrix is for where the view shows the objects.
    static void Run(Base::Project& project, Base::StateFilter filter, const Base::Object::Matrix4f& matrix,
                    bool undoable, const Base::ExtentView& view = {});
};

class GetMaterialMappingExtentOperation {
  public:
    /// Around a region of the pictures, or with null around all of them, where the view shows them.
    static Base::Object::BoundingBox Run(Base::Project& project, Base::StateFilter filter,
                                         const Base::MappingRegion* region, const Base::ExtentView& view = {});
};

class ResetTransformationOperation {
  public:
    /// Puts objects on a plot where they stand in the scene. That placement itself can't be reset.
    static void Run(Base::Project& project, Base::StateFilter filter, Base::Placement placement);
};

class UnpatchOperation {
  public:
    static void Run(Base::Project& project);
};

} // namespace Model::Operations
