#pragma once

#include "Model/Base/Object.h"
#include "Model/Base/Visitor.h"

#include <initializer_list>

namespace Model::Base {
class Fixture;
class FrameList;
} // namespace Model::Base

namespace Model::Operations {

/// All that can be done with selected objects.
enum class SelectionCommand : uint8_t {
    SelectAllByLayer = 1,
    SelectAllByDrawingBlockName,
    SelectAllMotionControlled,
    SelectAllConnectedTruss,
    SelectAllFixturesOnTruss,
    SelectAllByFixtureType,
    SelectAllByFixtureLocation,
    SelectAllByFixtureGroup,
    SelectAllByCableType,
    SelectOnlyAnnotations,
    Properties,
    Group,
    MoveIntoGroup,
    BreakOutOfGroup,
    BreakGroup,
    MapMaterial,
    HideDistractingEdges,
    ConvertLinesToPipes,
    EditPolygon,
    DropLayer,
    AttachToMotionFixture,
    DropMaterial,
    DropFilter,
    RemoveFilters,
    DropGobo,
    RemoveGobos,
    DropFrameList,
    DropPlotSymbol,
    ReplaceWithTruss,
    ReplaceWithFixture,
    Patch,
    Unpatch,
    Transform,
    Turn,
    ClearPlotAdjustments,
    MoveFixtureOnPlot,
    FocusMoving,
    FocusStandard,
    Unit,
    Channel,
    Circuit,
    Duplicate,
    Replace,
    Split,
    Delete,
    CommonTransformation, ///< all share orientation and scale
};

/// Which commands the selection offers. One object that allows a command offers it; one that forbids it blocks it for
/// all.
class SelectionOperationMask {
  public:
    using Commands = std::initializer_list<SelectionCommand>;

    bool IsEnabled(SelectionCommand command) const { return available_ & ~blocked_ & GetBit(command); }
    bool IsAvailable(SelectionCommand command) const { return available_ & GetBit(command); }
    void Offer(Commands commands) { available_ |= GetBits(commands); }
    void Block(Commands commands) { blocked_ |= GetBits(commands); }
    /// Takes both states of some commands from another mask.
    void CopyFrom(const SelectionOperationMask& other, Commands commands);
    void MergeFrom(const SelectionOperationMask& other, Commands commands);

  private:
    static uint64_t GetBit(SelectionCommand command) { return uint64_t(1) << uint8_t(command); }
    static uint64_t GetBits(Commands commands) {
        uint64_t bits = 0;
        for (SelectionCommand command : commands) bits |= GetBit(command);
        return bits;
    }

    uint64_t available_ = 0, blocked_ = 0;
};

class GetSelectionOperationMaskOperation {
  public:
    /// As seen in a view; plots offer other commands than the scene.
    static SelectionOperationMask Run(Base::Project& project, Base::Placement placement = Base::Placement::Scene);
    /// Whether plots may show objects of this type elsewhere than they are.
    static bool IsAdjustableOnPlots(Base::ObjectType type);
};

} // namespace Model::Operations
