/*
 * Reads and writes fixtures of several classes as a binary stream or as a named tree. One table
 * ties each kind to its tree name and a function that creates the object; the kind byte or the
 * node's name selects the row, and the new object then reads its own fields. Finish ends both ways
 * of reading, and the FixtureFields overloads handle what the classes have in common, with one
 * list of fields for reading and writing.
 */
#include "Core/Log.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"

namespace Model::Base {

using namespace Core;

namespace {

struct Class {
    Fixture::Kinds kind;
    const char16_t* treeName;
    std::unique_ptr<Fixture> (*create)(Project*);
};

// The lambda captures nothing, so it converts to a plain function pointer and the table can be
// constexpr.
template<class T>
constexpr Class Row(Fixture::Kinds kind) {
    return {kind, T::TreeName,
            [](Project* project) -> std::unique_ptr<Fixture> { return std::make_unique<T>(project); }};
}

constexpr Class Classes[] = {
    Row<LightingFixture>(Fixture::Kinds::Lighting),
    Row<LightingShape>(Fixture::Kinds::Shape),
    Row<MotionFixture>(Fixture::Kinds::Motion),
    Row<EffectFixture>(Fixture::Kinds::Effect),
};

} // namespace

// Takes ownership, and destroys a half-read fixture by returning null. FinishReading runs just for
// fixtures whose fields have been read without failure.
template<class Archive>
std::unique_ptr<Fixture> Fixture::Finish(std::unique_ptr<Fixture> fixture, Archive& archive) {
    if (archive.HasFailed()) {
        archive.SetFailed();
        return nullptr;
    }
    fixture->FinishReading();
    return fixture;
}

std::unique_ptr<Fixture> Fixture::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                             Project* project) {
    StreamArchive archive(context, reader, project);
    uint8_t kind = 0;
    archive(kind);
    // The byte is cast unchecked, so the search also serves as the check that the kind is known.
    auto at = std::ranges::find(Classes, Kinds(kind), &Class::kind);
    if (at == std::end(Classes)) {
        Log(LogLevel::Error, u"Model::Base::Fixture::ReadStream"_s,
            u"Fixtures of kind {0} can't be read"_s.Arg(int32_t(kind)));
        archive.SetFailed();
        return nullptr;
    }
    std::unique_ptr<Fixture> fixture = at->create(project);
    fixture->StreamFields(archive);
    return Finish(std::move(fixture), archive);
}

void Fixture::WriteRecordStream(ProjectSerializationContext& context, IO::StreamWriter& writer) const {
    // ReadStream starts at the kind byte, so whatever this puts before it must have been consumed
    // by then.
    WriteTypeCode(context, writer);
    StreamArchive archive(context, writer, GetProject());
    archive.Constant(uint8_t(kind_));
    // One list serves both directions; writing changes nothing.
    const_cast<Fixture*>(this)->StreamFields(archive);
}

std::unique_ptr<Fixture> Fixture::ReadTree(ProjectDeserializationContext& context, const BlockTree& node,
                                           Project* project) {
    auto at = std::ranges::find_if(Classes, [&](const Class& row) { return node.GetName() == row.treeName; });
    // Unlike an unknown kind in a stream, an unknown name is no failure: null just says that the
    // node isn't a fixture of these classes.
    if (at == std::end(Classes)) return nullptr;
    std::unique_ptr<Fixture> fixture = at->create(project);
    TreeArchive archive(context, node, project);
    fixture->TreeFields(archive);
    return Finish(std::move(fixture), archive);
}

bool Fixture::WriteRecordTree(ProjectSerializationContext& context, BlockTree& parent) const {
    // The row is used without a check, so a new kind needs its entry in Classes before such a
    // fixture can be written.
    auto at = std::ranges::find(Classes, kind_, &Class::kind);
    auto* node = BlockTree::Create(String::FromLiteral(at->treeName), &parent);
    TreeArchive archive(context, *node, GetProject());
    const_cast<Fixture*>(this)->TreeFields(archive);
    return !archive.HasFailed();
}

// Streamed values carry no names, so the order of these calls is the format: moving one shifts
// what the following ones read. Since ties a field to a version number.
void Fixture::FixtureFields(StreamArchive& archive) {
    ObjectFields(archive);
    library.StreamFields(archive, LibraryScheme);
    archive(Make);
    archive(Name);
    archive.Since(2022000019, Rating);
    archive(Weight);
    archive(Channel);
    archive.Since(2019000002, Circuit);
    archive.Since(2019000006, Purpose);
    // When reading, the flag starts from the still empty symbol and is replaced by the stored one,
    // which then decides whether a symbol follows.
    bool hasSymbol = bool(PlotSymbol);
    archive(hasSymbol);
    if (hasSymbol) {
        if (archive.IsReading()) {
            PlotSymbol.Set(Base::PlotSymbol::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject()),
                           false);
        } else {
            PlotSymbol->WriteStream(archive.GetWritingContext(), archive.GetWriter());
        }
    }
    archive.Since(240000009, PlotSymbolScale);
    archive(ConsoleIdentifier);
    archive.Since(2019000005, ExternalIdentifier);

    uint32_t count = Controllers.GetCount();
    archive(count);
    // Stopping at the first failure keeps a damaged count from adding controller after controller.
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        // The controller has to exist before the next line can read into it. Indexing by i relies
        // on the list being empty when reading begins.
        if (archive.IsReading()) Controllers.Add(std::make_unique<FixtureController>(*this));
        archive(*Controllers[i]);
    }
    // Comes after the library fields, as the revision is taken from what they have just read.
    if (archive.IsReading()) Revision.Load(int32_t(library.revision));
}

// Tree values are stored under names, and fewer of them than in the stream: the rating, circuit,
// purpose and plot symbol, among others, aren't part of it.
void Fixture::FixtureFields(TreeArchive& archive) {
    ObjectFields(archive);
    library.TreeFields(archive, LibraryScheme);
    archive(u"Make"_s, Make);
    archive(u"Name"_s, Name);
    archive(u"Weight"_s, Weight);
    archive(u"Channel"_s, Channel);
    archive(u"ConsoleIdentifier"_s, ConsoleIdentifier);
    archive.Children(String::FromLiteral(FixtureController::TreeName), Controllers.GetCount(),
                     [&](TreeArchive& child, uint32_t index) {
                         if (child.IsReading()) Controllers.Add(std::make_unique<FixtureController>(*this));
                         Controllers[index]->TreeFields(child);
                     });
    if (archive.IsReading()) Revision.Load(int32_t(library.revision));
}

} // namespace Model::Base
