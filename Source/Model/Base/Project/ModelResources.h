#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"
#include "Model/Base/Geometry/BodyModel.h"
#include "Model/Base/Labels/PlotSymbol.h"

namespace Model::Base {

/// The built-in pictures and models. The application loads them once, before there is a project; what is missing is
/// null.
class ModelResources {
  public:
    template<class T>
    using Ref = Core::Types::Ref<T>;

    /// See Model/Wizards/Actor.cpp for how they fit together.
    enum class ActorPieces {
        HeadBase,
        HeadEyes,
        HeadLips,
        HeadHairShort,
        HeadHairLong,
        HeadMoustache,
        HeadBeard,
        HandOpenRight,
        HandClosedLeft,
        ShoePlain,
        ShoePlainFoot,
        ShoePlainHeel,
        ShoeHighHeel,
        ShoeHighHeelFoot,
        Count
    };

    /// Becomes the current one.
    ModelResources();
    ~ModelResources();
    ModelResources(const ModelResources&) = delete;
    /// Null before start-up and in most tests.
    static const ModelResources* GetCurrent();

    // Shown by what has no source.
    Ref<Core::Imaging::Image> videoTestCard;
    Ref<Communication::Base::LaserImage> laserTestCard;
    std::unique_ptr<PlotSymbol> powerBolt, pump;
    Ref<const BodyModel> actorPieces[size_t(ActorPieces::Count)];
    // Of radius 1.
    Ref<Core::Types::Composite::Mesh> sphere, simpleSphere;

    /// A "BodyResource" of the pack; null when there is none, or a damaged one.
    static Ref<const BodyModel> LoadBody(const char* name);
    void LoadActorPieces();
};

} // namespace Model::Base
