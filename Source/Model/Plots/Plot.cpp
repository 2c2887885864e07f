/*
 * Reads and writes a plot with its items in two encodings, a binary stream and a block tree. In
 * both, the plot's own fields come first and the items follow, and a `ReadItem` overload picks the
 * class of each through the `Readers` table. Old headers are the exception: they are read into a
 * `PlotHeader`, which adds texts to the plot instead of itself.
 */
#include "Model/Plots/Plot.h"

#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotHeader.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"

namespace Model::Plots {

using namespace Core;

namespace {

struct ItemReaders {
    PlotItem::Kinds kind;
    std::unique_ptr<PlotItem> (*readStream)(Base::ProjectDeserializationContext&, IO::StreamReader&, Base::Project*);
    /// Null for classes that the block tree doesn't know.
    std::unique_ptr<PlotItem> (*readTree)(Base::ProjectDeserializationContext&, const IO::BlockTree&, Base::Project*);
};

// Captureless lambdas give the readers of every class the same signature, so that they fit one
// constant table. A class without a `TreeName`, as `PlotFrame`, keeps a null `readTree`.
template<class T>
constexpr ItemReaders ReadersOf() {
    ItemReaders readers{
        T::Kind,
        [](Base::ProjectDeserializationContext& context, IO::StreamReader& reader,
           Base::Project* project) -> std::unique_ptr<PlotItem> { return T::ReadStream(context, reader, project); },
        nullptr};
    if constexpr (requires { T::TreeName; }) {
        readers.readTree = [](Base::ProjectDeserializationContext& context, const IO::BlockTree& node,
                              Base::Project* project) -> std::unique_ptr<PlotItem> {
            return T::ReadTree(context, node, project);
        };
    }
    return readers;
}

// A new item class needs an entry here, or its kind makes reading a stream fail. `OldHeader` has
// none because `ReadItem` handles it before searching the table.
constexpr ItemReaders Readers[] = {ReadersOf<PlotView>(),     ReadersOf<PlotImage>(),     ReadersOf<PlotText>(),
                                   ReadersOf<PlotLayerKey>(), ReadersOf<PlotSymbolKey>(), ReadersOf<PlotFrame>()};

} // namespace

uint32_t Plot::GetTopZOrder() const {
    uint32_t top = 0;
    for (const PlotItem* item : Items) top = std::max(top, item->ZOrder.Get());
    return top;
}

void Plot::StreamFields(Base::StreamArchive& archive) {
    if (archive.Since(240000007)) archive.Identifier(*this);
    archive(Name);
    archive(pageSettings.windowsData);
    archive(pageSettings.macData);
    archive(PaperSize);
    archive(TopLeftMarginSize);
    archive(BottomRightMarginSize);
    if (archive.IsReading()) {
        uint32_t count = 0;
        archive(count);
        for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) ReadItem(archive);
        return;
    }
    Base::ProjectSerializationContext& context = archive.GetWritingContext();
    // The count must match the records that follow, so both use the same test. Of three items with
    // one frame, a target version before 2021000004 gets a count of 2 and two records.
    archive.Constant(Items.CountIf([&](PlotItem* item) { return item->CanWriteStream(context); }));
    for (const PlotItem* item : Items) {
        if (!item->CanWriteStream(context)) continue;
        archive.Constant(item->GetKind());
        item->WriteRecordStream(context, archive.GetWriter());
    }
}

void Plot::ReadItem(Base::StreamArchive& archive) {
    PlotItem::Kinds kind{};
    archive(kind);
    if (kind == PlotItem::Kinds::OldHeader) {
        PlotHeader header;
        archive(header);
        if (!archive.HasFailed()) header.AddTexts(*this);
        return;
    }
    auto known = std::ranges::find(Readers, kind, &ItemReaders::kind);
    // Nothing read so far tells how long a record of unknown kind is, so reading can't go on
    // behind it.
    if (known == std::end(Readers)) return archive.SetFailed();
    Items.Add(known->readStream(archive.GetReadingContext(), archive.GetReader(), GetProject()));
}

void Plot::TreeFields(Base::TreeArchive& archive) {
    archive(u"Name"_s, Name);
    archive(u"PrinterPageSettings"_s, pageSettings);
    archive(u"PaperSize"_s, PaperSize);
    archive(u"TopLeftMarginSize"_s, TopLeftMarginSize);
    archive(u"TottomRightMarginSize"_s, BottomRightMarginSize); // the name that files have
    if (archive.IsReading()) {
        for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
            if (!archive.HasFailed()) ReadItem(archive, *node);
        }
        return;
    }
    // An item that has no place in this encoding must not get lost.
    for (const PlotItem* item : Items) {
        // Unlike the stream, which leaves out what the target version can't hold, the tree fails
        // as a whole, for instance for a plot with a frame.
        if (!item->WriteRecordTree(archive.GetWritingContext(), archive.GetWritableNode())) archive.SetFailed();
    }
}

void Plot::ReadItem(Base::TreeArchive& archive, const IO::BlockTree& node) {
    if (node.GetName() == u"PlotHeader") {
        PlotHeader header;
        Base::TreeArchive fields(archive.GetReadingContext(), node, GetProject());
        header.TreeFields(fields);
        if (!archive.HasFailed()) header.AddTexts(*this);
        return;
    }
    for (const ItemReaders& readers : Readers) {
        if (!readers.readTree) continue;
        // Each reader is tried until one returns an item, so null means that the node isn't of its
        // class. A node that no reader takes is passed over without failing the archive.
        if (auto item = readers.readTree(archive.GetReadingContext(), node, GetProject())) {
            return Items.Add(std::move(item));
        }
    }
}

} // namespace Model::Plots
