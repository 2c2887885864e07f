#pragma once

#include "Model/Base/Visitor.h"

namespace Model::Plots {
class Plot;
class PlotItem;
class PlotLayerKey;
class PlotSymbolKey;
class PlotView;
} // namespace Model::Plots

namespace Model::Reports {
class Report;
}

namespace Model::Wizards {
class StageDeck;
class Wizard;
} // namespace Model::Wizards

namespace Model::Base {

class Camera;
class Annotation;
class EffectFixture;
class Filter;
class Fixture;
class FocusPlane;
class FrameList;
class Gobo;
class Group;
class LightingFixture;
class LightingFixtureWheel;
class LightingShape;
class Material;
class Measure;
class MeasureHandle;
class MediaPlayer;
class MotionFixture;
class Object;
class PlotSymbol;
class ReflectionPlane;
class ReportItem;
class SimulatorView;
class Smoke;
class Snapper;
class SnapperHandle;
class Static;
class TextureGenerator;
class Symbol;
class Truss;
class VideoInput;

/// Visits a project by class: see Project::Visit. An operation that isn't overridden hands its node to the one of the
/// base class, so a visitor that handles every object overrides VisitObject alone. A class that joins the project adds
/// its line here and defines it beside itself.
class ProjectVisitor {
  public:
    enum class Scope : uint32_t { Project, ObjectsAndViews, Objects };

    explicit ProjectVisitor(StateFilter filter = StateFilter::All, Scope scope = Scope::Project)
        : filter_(filter)
        , scope_(scope) {}
    virtual ~ProjectVisitor() = default;

    StateFilter GetFilter() const { return filter_; }
    Scope GetScope() const { return scope_; }
    bool Passes(const Object& object) const { return PassesFilter(filter_, object); }

    virtual bool EnterObject(Object*) { return true; }
    virtual void LeaveObject(Object*) {}
    virtual bool EnterGroup(Group*) { return true; }
    virtual void LeaveGroup(Group*) {}

    virtual void VisitCamera(Camera* camera);
    virtual void VisitSimulatorView(SimulatorView*) {}
    virtual void VisitObject(Object*) {}
    virtual void VisitAnnotation(Annotation*);
    virtual void VisitFixture(Fixture* fixture);
    virtual void VisitMotionFixture(MotionFixture* fixture);
    virtual void VisitEffectFixture(EffectFixture* fixture);
    virtual void VisitLightingFixture(LightingFixture* fixture);
    virtual void VisitLightingShape(LightingShape* shape);
    virtual void VisitLightingFixtureWheel(LightingFixtureWheel*) {}
    virtual void VisitGroup(Group*);
    virtual void VisitSmoke(Smoke* smoke);
    virtual void VisitSymbol(Symbol* symbol);
    virtual void VisitTruss(Truss* truss);
    virtual void VisitFocusPlane(FocusPlane* plane);
    virtual void VisitMeasure(Measure* measure);
    virtual void VisitMeasureHandle(MeasureHandle* handle);
    virtual void VisitSnapper(Snapper* snapper);
    virtual void VisitSnapperHandle(SnapperHandle* handle);
    virtual void VisitReflectionPlane(ReflectionPlane* plane);
    virtual void VisitReportItem(ReportItem* item);
    virtual void VisitStatic(Static* object);
    virtual void VisitStageDeck(Wizards::StageDeck* deck);
    virtual void VisitWizard(Wizards::Wizard* wizard);
    /// Those of objects, then those that the project lists.
    virtual void VisitMaterial(Material*) {}
    // Only by visitors without a filter.
    virtual void VisitVideoInput(VideoInput*) {}
    virtual void VisitMediaPlayer(MediaPlayer*) {}
    virtual void VisitTextureGenerator(TextureGenerator*) {}
    /// Those of objects and plots.
    virtual void VisitPlotSymbol(PlotSymbol*) {}
    /// Those of fixtures, then those that the project lists; each before its filters and gobos.
    virtual void VisitFrameList(FrameList*) {}
    virtual void VisitFilter(Filter*) {}
    /// Those of frame lists, then those that the project lists.
    virtual void VisitGobo(Gobo*) {}
    virtual void VisitReport(Reports::Report*) {}
    virtual void VisitPlot(Plots::Plot*) {}
    virtual void VisitPlotItem(Plots::PlotItem*) {}
    virtual void VisitPlotView(Plots::PlotView* view);
    virtual void VisitPlotLayerKey(Plots::PlotLayerKey* key);
    virtual void VisitPlotSymbolKey(Plots::PlotSymbolKey* key);

  private:
    StateFilter filter_;
    Scope scope_;
};

} // namespace Model::Base
