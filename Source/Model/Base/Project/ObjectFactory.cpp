/*
 * Turns stored records into objects by means of one table of reader functions. ReadStream picks
 * the row by the kind number that precedes the record, while ReadTree has no such number and tries
 * the rows in turn until one yields an object. Both bracket their work with EnterObject and
 * LeaveObject on the context, which must stay paired.
 */
#include "Model/Base/Project/ObjectFactory.h"

#include "Core/Log.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/ReportItem.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Wizards/WizardFactory.h"

namespace Model::Base {

using namespace Core;

namespace {

struct ObjectReaders {
    ObjectType type;
    RecordStreamReader<Object> readStream;
    RecordTreeReader<Object> readTree;
};

// Builds the usual row, where both readers come from the class itself.
template<class T>
constexpr ObjectReaders Row(ObjectType type) {
    return {type, StreamReaderOf<Object, T>(), TreeReaderOf<Object, T>()};
}

/// Where the block tree knows a class, in the order in which the readers are tried.
constexpr ObjectReaders Readers[] = {
    Row<Camera>(ObjectType::Camera),
    // Each class of them has its own node.
    {ObjectType::Fixture, StreamReaderOf<Object, Fixture>(), TreeReaderOf<Object, Fixture, true>()},
    Row<Group>(ObjectType::Group),
    Row<Static>(ObjectType::Static), // or a group of them
    Row<Symbol>(ObjectType::Symbol),
    Row<Truss>(ObjectType::Truss),
    Row<Measure>(ObjectType::Measure),
    {ObjectType::Wizard, &Wizards::WizardFactory::ReadStream, &Wizards::WizardFactory::ReadTree},
    Row<Smoke>(ObjectType::Smoke),
    Row<ReportItem>(ObjectType::ReportItem),
    Row<Snapper>(ObjectType::Snapper),
    Row<FocusPlane>(ObjectType::FocusPlane),
    Row<ReflectionPlane>(ObjectType::ReflectionPlane),
};

} // namespace

std::unique_ptr<Object> ObjectFactory::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                                  Project* project) {
    // Older streams begin with a flag. If it isn't 0, the object is a group and no kind follows;
    // if it is 0, the next number is the kind. Newer streams skip the flag, because the first
    // condition keeps it from being read.
    uint32_t type = context.version < Object::GroupsHaveTypeCode && reader.ReadUInt32() ? uint32_t(ObjectType::Group)
                                                                                        : reader.ReadUInt32();
    // A refused entry returns without LeaveObject. After a successful one every path has to reach
    // LeaveObject, which is why an unknown kind doesn't return at once.
    if (!context.EnterObject()) return nullptr;
    std::unique_ptr<Object> object;
    auto at = std::ranges::find(Readers, ObjectType(type), &ObjectReaders::type);
    if (at != std::end(Readers)) {
        object = at->readStream(context, reader, project);
    } else {
        Log(LogLevel::Error, u"Model::Base::ObjectFactory::ReadStream"_s,
            u"Objects of kind {0} can't be read"_s.Arg(type));
        context.SetFailed();
    }
    context.LeaveObject();
    return object;
}

std::unique_ptr<Object> ObjectFactory::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node,
                                                Project* project) {
    // The name is checked first, so a foreign node is turned away before the context is entered.
    if (!(node.GetName() == u"Selectable") || !context.EnterObject()) return nullptr;
    // A group is recognised by the outer node itself, whereas the readers of the table get its
    // first child. So the group has to be tried before the loop.
    std::unique_ptr<Object> object = Group::ReadTree(context, node, project);
    for (const ObjectReaders& readers : Readers) {
        // Null without a failure means "not mine" and leads to the next row; a failure ends the
        // search.
        if (object || context.HasFailed()) break;
        if (readers.readTree) object = readers.readTree(context, *node.GetChildren().GetFirst(), project);
    }
    context.LeaveObject();
    return object;
}

} // namespace Model::Base
