/*
 * Turns the stored values of a glowing ball into two meshes, emitter parameters and a light
 * sphere. InstallEmitterParameters hands the colours to the mechanics; MechanicalChanged later
 * fetches the resulting state into state_, from which it sets the sphere and from which
 * GetControlValue answers for the strobe. Changed properties enter through NotifyPropertyChanged,
 * which refreshes just the derived parts they touch. Loading and cloning end in FinishReading
 * instead, which rebuilds all of these and so must run after the last value is in place.
 */
#include "Model/Base/Fixtures/LightingShape.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/FilterColor.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Surfaces/ObjectBody.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Color;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types::Pi;
namespace ColourScience = Core::Types::ColourScience;

void ProjectVisitor::VisitLightingShape(LightingShape* shape) {
    VisitFixture(shape);
}

LightingShape::LightingShape(Project* project)
    : Fixture(Kinds::Shape, project, ClassCode) {}

// --- geometry ---

namespace {

/// A ball of radius 1 about the origin. Lines show its equator and two circles through the poles.
void AddBall(BodyModelBuilder& builder, uint32_t rings, uint32_t sectors) {
    // Ring 0 is the top pole at y = 1 and the last ring the bottom pole at y = -1. The sector is
    // wrapped before the angle is computed, so the last column ends on exactly the points where
    // the first began and the seam has no gap.
    auto getPoint = [&](uint32_t ring, uint32_t sector) {
        const float down = Pi * float(ring) / float(rings), around = 2 * Pi * float(sector % sectors) / float(sectors);
        // Both poles are one point each.
        const float radius = ring % rings == 0 ? 0 : std::sin(down);
        return Vector3f{radius * std::cos(around), std::cos(down), radius * std::sin(around)};
    };
    auto add = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c, uint8_t edges) {
        // On a ball of radius 1 about the origin, a point is also its own normal.
        const Vector3f normals[] = {a, b, c};
        builder.AddTriangle({a, b, c}, {}, edges, normals);
    };
    for (uint32_t ring = 0; ring < rings; ++ring) {
        for (uint32_t sector = 0; sector < sectors; ++sector) {
            const Vector3f a = getPoint(ring, sector), b = getPoint(ring, sector + 1);
            const Vector3f c = getPoint(ring + 1, sector + 1), d = getPoint(ring + 1, sector);
            // Bit 1 of the edges marks a triangle's first side and bit 2 its second. The equator
            // is the side from a to b, found where twice the ring equals the ring count: ring 8 of
            // 16, or 3 of 6. An odd count would show no equator.
            const uint8_t equator = 2 * ring == rings ? 1 : 0;
            // Lines through the poles lie at each quarter of the sectors: 0, 8, 16 and 24 of 32.
            // That makes four half circles, or two whole ones. The sector count must be at least
            // 4, or the remainder is taken by zero.
            const uint8_t left = sector % (sectors / 4) == 0 ? 2 : 0, right = (sector + 1) % (sectors / 4) == 0 ? 2 : 0;
            // At the top pole a and b coincide, and at the bottom one c and d, so one triangle of
            // the two is left out there. The last ring thereby loses the triangle with the left
            // side, and the right side of this one shows the line instead. The two balls get 960
            // and 80 triangles.
            if (ring > 0) add(a, b, c, equator | (ring + 1 == rings ? right : 0));
            if (ring + 1 < rings) add(c, d, a, left);
        }
    }
}

} // namespace

void LightingShape::BuildBodies() {
    GeometryKey key(0xBE95102A);
    key.Add(Diameter.Get());
    ShareGeometry(*Body.Get(), key, [](BodyModelBuilder& builder) { AddBall(builder, 16, 32); });
    // Sets the simple ball's key apart from the key of the fine one, which has the same diameter
    // but another mesh.
    key.Add(uint16_t(2));
    ShareGeometry(*SimpleBody.Get(), key, [](BodyModelBuilder& builder) { AddBall(builder, 6, 8); });
    // The meshes have radius 1, so the scale is the radius: a diameter of 0.1 gives 0.05.
    for (Base::Body* body : {Body.Get(), SimpleBody.Get()}) body->Scale.Assign(Diameter / 2);
}

BoundingBox LightingShape::GetExtent(const ExtentView& view) const {
    if (view.space == ModelSpace::Plot && PlotSymbol) return Fixture::GetExtent(view);
    return SimpleBody->GetBounds(GetViewTransformation(view));
}

// Gets the box from the matrix alone, without a mesh. A ball reaches along an axis of the target
// space as far as its radius times the length of that matrix column. With a diameter of 0.1 and a
// column of (2, 0, 0) that is 0.1; a pure rotation has columns of length 1 and leaves the box as
// it was.
BoundingBox LightingShape::GetExtents(const Matrix4f& matrix) const {
    const float radius = Diameter / 2;
    auto getReach = [&](int column) {
        return radius * Vector3f{matrix[column], matrix[4 + column], matrix[8 + column]}.GetLength();
    };
    const Vector3f reach{getReach(0), getReach(1), getReach(2)}, center = matrix.GetTranslation();
    return {center - reach, center + reach, true};
}

std::vector<ObjectBody> LightingShape::GetBodies() {
    return {{.object = this, .body = Body.Get(), .roughness = 0.7f, .glow = sphere_.Get()}};
}

// --- changes ---

void LightingShape::NotifyPropertyChanged(uint32_t property, Change change) {
    const bool isSize = property == Diameter.GetIdentifier();
    if (IsAttached()) {
        if (isSize || property == NodeChange::StructureChanged) BuildBodies();
        if (property == ThrowsLight.GetIdentifier()) sphere_->SetThrowsLight(ThrowsLight);
        // The temperature determines the emitter's white, which the mechanics keep until they are
        // configured again.
        if (property == ColorTemperature.GetIdentifier()) InstallEmitterParameters();
        if (IsOwnProperty(property) || property == Transformation.GetIdentifier() ||
            property == MotionTransformation.GetIdentifier() || property == NodeChange::StructureChanged) {
            GetMechanical().RequestUpdate();
            // Without simulation nobody else takes its light along.
            if (Layer && !Layer->FixtureSimulation) MechanicalChanged(GetMechanical());
        }
    }
    Fixture::NotifyPropertyChanged(property, change);
    // The two calls below enter this method again, with identifiers other than the diameter's, so
    // they end here and don't repeat themselves.
    if (!isSize || !IsAttached()) return;
    NotifyPropertyChanged(AppearanceChanged, change);
    if (AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, change);
}

void LightingShape::SetSelected(bool selected, bool withLabel) {
    if (selected) {
        for (FixtureAnnotation* label : {Annotation.Get(), PlotBlock.Get()}) label->SetSelected(true);
    }
    Fixture::SetSelected(selected, withLabel);
}

// --- visitors ---

bool LightingShape::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitLightingShape(this);
    return true;
}

bool LightingShape::AcceptChildren(ProjectVisitor& visitor) {
    const bool passes = Fixture::AcceptChildren(visitor);
    // The plot block is visited after the fixture's own children and has no influence on the
    // result.
    if (visitor.GetScope() != ProjectVisitor::Scope::Objects) PlotBlock->Visit(visitor);
    return passes;
}

void LightingShape::ForEachPart(const std::function<void(Object*)>& visit) const {
    visit(Annotation.Get());
    visit(PlotBlock.Get());
}

// --- copies ---

std::unique_ptr<Object> LightingShape::Clone(Project* target) const {
    auto copy = std::make_unique<LightingShape>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    copy->UserEditable = UserEditable;
    copy->RedColor = RedColor;
    copy->GreenColor = GreenColor;
    copy->BlueColor = BlueColor;
    copy->AuxiliaryColors = AuxiliaryColors;
    // CopyProperties takes these over only from a shape that is UserEditable; a clone needs them
    // in any case.
    CopyValues(*copy, *this, &LightingShape::Diameter, &LightingShape::ThrowsLight, &LightingShape::Lumen,
               &LightingShape::ColorTemperature);
    // Has to come last: CopyProperties has already installed an emitter, but with the colours that
    // the copy had before the lines above.
    copy->FinishReading();
    return copy;
}

void LightingShape::CopyProperties(const Object& source, uint32_t flags) {
    Fixture::CopyProperties(source, flags);
    const auto* shape = dynamic_cast<const LightingShape*>(&source);
    // Fixtures of other kinds pass on just what the base class copies.
    if (!shape) return;
    // The flag of the source decides, not the one of this shape.
    if ((flags & CopyState) && shape->UserEditable) {
        Weight.Set(shape->Weight, false);
        Diameter.Set(shape->Diameter, false);
        ThrowsLight.Set(shape->ThrowsLight, false);
        Lumen.Set(shape->Lumen, false);
        ColorTemperature.Set(shape->ColorTemperature, false);
    }
    Annotation->CopyProperties(*shape->Annotation.Get(), flags);
    PlotBlock->CopyProperties(*shape->PlotBlock.Get(), flags);
    // The sphere and the mechanics hold values derived from these properties, so they are brought
    // up to date even if nothing above was copied.
    sphere_->SetThrowsLight(ThrowsLight);
    InstallEmitterParameters();
}

// --- controls ---

std::optional<Color> LightingShape::GetControlColour(Control control) const {
    // For a control before Auxiliary1 this wraps around to a huge number. That does no harm, as
    // the test below comes before the first use of the index.
    const uint32_t index = uint32_t(control) - uint32_t(Control::Auxiliary1);
    if (control < Control::Auxiliary1 || control >= Control::ColorTemperature || index >= AuxiliaryColors.GetCount()) {
        return std::nullopt;
    }
    const XyyColor& color = AuxiliaryColors[index];
    // Only the chromaticity goes into the colour; the third value, the luminance, is left out.
    Vector3f levels = ColourScience::SrgbEncode(ColourScience::ChromaticityToLinearSrgb({color.x, color.y})) * 255;
    // Adding a half before the cut rounds to the nearest level: 127.5 becomes 128.
    auto round = [](float level) { return uint8_t(level + 0.5f); };
    return Color(round(levels.x), round(levels.y), round(levels.z));
}

std::optional<float> LightingShape::GetControlValue(Control control, uint32_t index) const {
    if (control != Control::Strobe) return Fixture::GetControlValue(control, index);
    if (state_.cells.empty()) return std::nullopt;
    const RealTime::MechanicalState::Cell& cell = state_.cells[0];
    // The state keeps an open strobe and a full closure apart, while the caller gets one number
    // for both. An open strobe behind a closure of 1 is therefore reported as closed; any other
    // strobe value passes unchanged.
    const bool isClosed = cell.strobe == RealTime::MechanicalState::StrobeOpen && cell.closure == 1;
    return isClosed ? RealTime::MechanicalState::StrobeClosed : cell.strobe;
}

bool LightingShape::SetControl(Control control, uint32_t index, float value, bool direct,
                               DmxUniverseFeedbackBuffer* feedback) {
    if (control < Control::Intensity || control > Control(12)) return false;
    const ControlCommand& command = *FindControlCommand(control);
    // Controls count cells from 0 and commands from 1, so index 0 addresses cell 1.
    const uint16_t cell = uint16_t(index + 1);
    SetCommandValue({.type = command.type, .code = command.code, .first = cell, .last = cell}, value,
                    direct ? nullptr : feedback);
    return true;
}

// --- light ---

void LightingShape::InstallEmitterParameters() {
    constexpr float Daylight = 6600;
    RealTime::MechanicalParameters parameters;
    auto& emitter = parameters.emitters.emplace_back();
    emitter.present = uint16_t(GetCellChannelMask(1));
    // Colour 0 is the white, 1 to 3 are red, green and blue, and the auxiliary ones start at 4. A
    // temperature of 0 stands for daylight and becomes 6600; 3200 is used as it is.
    emitter.colors[0] = ColourScience::TemperatureToChromaticity(ColorTemperature == 0 ? Daylight : ColorTemperature);
    emitter.colors[1] = RedColor;
    emitter.colors[2] = GreenColor;
    emitter.colors[3] = BlueColor;
    constexpr uint32_t firstAuxiliary = 4;
    // The emitter has a fixed number of places. Auxiliary colours beyond those left after the
    // first four are dropped, which keeps the copy below inside the array.
    const uint32_t auxiliaries = std::min(AuxiliaryColors.GetCount(), emitter.MaxColors - firstAuxiliary);
    std::copy_n(AuxiliaryColors.begin(), auxiliaries, emitter.colors + firstAuxiliary);

    auto& cell = parameters.cells.emplace_back();
    for (const FixtureController* controller : Controllers) {
        const FixtureControllerMode* mode = controller->GetActiveMode();
        // The first controller whose active mode has an entry for the first cell determines the
        // colour mode; the ones without it are passed over. If none has it, the cell keeps its
        // default.
        if (!mode || mode->cellModes[0].empty() || !mode->cellModes[0][0]) continue;
        cell.colorMode[0] = mode->cellModes[0][0];
        break;
    }
    GetMechanical().Configure(parameters);
}

void LightingShape::ResetMechanics() {
    // Configuring comes first, so that the base class resets mechanics that already have this
    // emitter.
    InstallEmitterParameters();
    Fixture::ResetMechanics();
}

void LightingShape::MechanicalChanged(RealTime::Mechanical& mechanical) {
    using Types::AcesCgColor;
    // Computed once and shared by all shapes. The first three entries are cyan, magenta and
    // yellow, converted from sRGB; the last two are already given in ACEScg.
    static const auto flags = [] {
        std::array<AcesCgColor, 5> colors{{{}, {}, {}, {0, 0.36f, 0.69f}, {0.5f, 0.25f, 0}}};
        constexpr Vector3f levels[] = {{0, 1, 1}, {1, 0, 1}, {1, 1, 0}};
        for (size_t i = 0; i < std::size(levels); ++i) {
            const Vector3f linear = ColourScience::XyzToAcesCg(ColourScience::SrgbToXyz(levels[i]));
            colors[i] = {linear.x, linear.y, linear.z};
        }
        return colors;
    }();
    AcesCgColor transmissions[5];
    // FilterColor gets a copy, so the shared table stays as it is.
    std::ranges::copy(flags, transmissions);

    mechanical.GetState(false, state_);
    // Without a cell there is no colour to show, and the sphere keeps its former parameters.
    if (state_.cells.empty()) return;
    // The filter works on each component by itself: light of 0.8 through a filter of 0.5 leaves
    // 0.4.
    const AcesCgColor light = state_.cells[0].color, filter = state_.FilterColor(true, transmissions);
    sphere_->SetParameters({Transformation.Get() * MotionTransformation.Get(),
                            {light.red * filter.red, light.green * filter.green, light.blue * filter.blue},
                            Lumen,
                            Diameter / 2});
}

// --- storage ---

void LightingShape::FinishReading() {
    BuildBodies();
    sphere_->SetThrowsLight(ThrowsLight);
    ResetMechanics();
}

// The stream has no names, so the order of these lines is the format, and reading and writing
// share it.
void LightingShape::StreamFields(StreamArchive& archive) {
    FixtureFields(archive);
    archive(UserEditable);
    archive.Since(2020000002, Location);
    if (archive.Since(230000009)) {
        archive(RedColor);
        archive(GreenColor);
        archive(BlueColor);
        archive(AuxiliaryColors);
    } else {
        // Archives before this version hold the auxiliary colours as device colours and none of
        // the three primaries, which keep their defaults when read.
        Types::Collections::ValBuffer<Color> colors; // blue first, as in memory
        for (const XyyColor& color : AuxiliaryColors) colors.Append(FilterColor{.color = color}.GetUnadaptedColor());
        archive(colors);
        if (archive.IsReading()) {
            // Appends, and so relies on the list being empty before reading, as it is in a new
            // shape.
            for (Color color : colors) AuxiliaryColors.Append(FilterColor::FromSrgb(color).color);
        }
    }
    archive(Diameter);
    archive(ThrowsLight);
    archive(Lumen);
    archive(ColorTemperature);
    archive.Since(2021000016, *Annotation.Get());
    archive(*PlotBlock.Get());
}

void LightingShape::TreeFields(TreeArchive& archive) {
    FixtureFields(archive);
    archive.Bool32(u"UserEditable"_s, UserEditable);
    archive(u"AuxiliaryLightColors"_s, AuxiliaryColors);
    archive(u"Diameter"_s, Diameter);
    archive.Bool32(u"ThrowsLight"_s, ThrowsLight);
    archive(u"Lumen"_s, Lumen);
    archive(u"ColorTemperature"_s, ColorTemperature);
    archive(u"RedColor"_s, RedColor);
    archive(u"GreenColor"_s, GreenColor);
    archive(u"BlueColor"_s, BlueColor);
    archive(u"AuxiliaryColors"_s, AuxiliaryColors);
    auto symbol = std::make_unique<Base::PlotSymbol>(GetProject());
    // The symbol is made on trial and kept only if the archive reports one. Otherwise PlotSymbol
    // stays unset, and GetExtent goes on measuring the ball in the plot.
    if (archive(u"PlotSymbol"_s, *symbol)) PlotSymbol.Set(std::move(symbol), false);
    PlotBlock->TreeFields(archive, u"PlotBlock"_s);
}

} // namespace Model::Base
