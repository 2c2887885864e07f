/*
 * Manages an ordered list of frames, where a frame holds a filter, a gobo or nothing, and answers
 * questions about its contents. Edits to a list that isn't local are passed on to its copies:
 * changes of the name or the number of frames arrive through NotifyPropertyChanged, a filter or
 * gobo exchanged within a frame through NotifyChildChanged. Both use the position of a frame to
 * find its counterpart, so copies must keep the same order. Storage writes the frames in order
 * too, open ones included, so that positions survive.
 */
#include "Model/Base/Fixtures/FrameList.h"

#include "Model/Base/Project/CopiesInStep.h"

namespace Model::Base {

using namespace Core;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

// --- frames ---

std::unique_ptr<FrameList::Frame> FrameList::Frame::Clone(Project* target) const {
    auto copy = std::make_unique<Frame>(target);
    if (Filter) {
        copy->Filter.Set(Filter->Clone(target), false);
    } else if (Gobo) {
        copy->Gobo.Set(Gobo->Clone(target), false);
    }
    return copy;
}

// Filters are compared by their contents, gobos by identifier alone. Two open frames are equal,
// which FollowFrames relies on when it looks for the first difference.
bool FrameList::Frame::Equals(const Frame& other) const {
    const Base::Filter *a = Filter.Get(), *b = other.Filter.Get();
    // Once this has passed, a and b are both null or both set, so testing a is enough before same
    // dereferences the two.
    if (!a != !b || !Gobo != !other.Gobo) return false;
    auto same = [&](auto... members) { return (((a->*members).Get() == (b->*members).Get()) && ...); };
    using F = Base::Filter;
    if (a && (!same(&F::Make, &F::Code, &F::Name, &F::PartNo, &F::Origin, &F::HorizontalFrost, &F::VerticalFrost) ||
              !(a->Color.Get().color == b->Color.Get().color))) {
        return false;
    }
    return !Gobo || Gobo->GetIdentifier() == other.Gobo->GetIdentifier();
}

FrameDescription FrameList::Frame::GetDescription() const {
    // An open frame gives the default description, whose kind is Empty.
    return Gobo ? Gobo->GetFrameDescription() : Filter ? Filter->GetFrameDescription() : FrameDescription();
}

void FrameList::Add(std::unique_ptr<Filter> filter) {
    auto frame = std::make_unique<Frame>(GetProject());
    frame->Filter.Set(std::move(filter), false);
    Frames.Add(std::move(frame));
}

void FrameList::Add(std::unique_ptr<Gobo> gobo) {
    auto frame = std::make_unique<Frame>(GetProject());
    frame->Gobo.Set(std::move(gobo), false);
    Frames.Add(std::move(frame));
}

void FrameList::AddOpenFrame() {
    Frames.Add(std::make_unique<Frame>(GetProject()));
}

// --- what is in them ---

bool FrameList::HasGobo() const {
    return Frames.AnyOf([](const Frame* frame) { return bool(frame->Gobo); });
}

// Multiplies the filters channel by channel, as if all stood in the beam at once: two that each
// pass 0.5 of red leave 0.25. Gobos and open frames don't count, and a list without filters gives
// 1, 1, 1.
Vector3f FrameList::GetFilterTransmission(float lightTemperature) const {
    Vector3f transmission{1, 1, 1};
    for (const Frame* frame : Frames) {
        if (!frame->Filter) continue;
        transmission =
            Types::ColourScience::Multiply(transmission, frame->Filter->Color.Get().GetAcesCg(lightTemperature));
    }
    return transmission;
}

namespace {

template<class Item>
void AppendLabel(String& text, const Item& item) {
    // The first label that isn't empty wins, in this order. A filter with code A1 followed by a
    // gobo that has no code but the name Stars gives "A1, Stars"; an item without any label adds
    // no comma either.
    for (const String& label : {item.Code.Get(), item.Name.Get(), item.Origin.Get(), item.PartNo.Get()}) {
        if (label.IsEmpty()) continue;
        text = text.IsEmpty() ? label : text + u", " + label;
        return;
    }
}

} // namespace

String FrameList::GetFramesText(bool withFilters, bool withGobos) const {
    String text = String::Empty();
    for (const Frame* frame : Frames) {
        if (withFilters && frame->Filter) AppendLabel(text, *frame->Filter.Get());
        if (withGobos && frame->Gobo) AppendLabel(text, *frame->Gobo.Get());
    }
    return text;
}

void FrameList::Visit(ProjectVisitor& visitor) {
    visitor.VisitFrameList(this);
    Frames.Walk([&](Frame* frame) {
        if (frame->Filter) visitor.VisitFilter(frame->Filter.Get());
        if (frame->Gobo) visitor.VisitGobo(frame->Gobo.Get());
    });
}

// --- copies ---

std::unique_ptr<FrameList> FrameList::Clone(Project* target, bool withFilters, bool withGobos) const {
    auto copy = std::make_unique<FrameList>(target);
    copy->isLocal = isLocal;
    // The copy keeps the identifier of its source instead of getting one of its own.
    copy->SetIdentifier(GetIdentifier());
    copy->originalIdentifier = originalIdentifier;
    // Copied and not counted anew, so it can exceed the number of frames when filters or gobos are
    // left out below.
    copy->originalFrameCount = originalFrameCount;
    CopyValues(*copy, *this, &FrameList::Make, &FrameList::Name);
    for (const Frame* frame : Frames) {
        // Open frames pass both tests and are copied whatever the flags say.
        if ((frame->Filter && !withFilters) || (frame->Gobo && !withGobos)) continue;
        copy->Frames.Add(frame->Clone(target));
    }
    return copy;
}

/// The lists were equal but for one frame, which the other has more or less.
void FrameList::FollowFrames(const FrameList& edited) {
    const uint32_t count = Frames.GetCount(), editedCount = edited.Frames.GetCount();
    // Finds the first place where the lists differ. With A B C here and A C in the edited list it
    // stops at 1, and B is removed; with A B X C there it stops at 2, where X is inserted. If the
    // difference is the last frame, the index ends at the shorter length, which is still valid in
    // the longer list.
    uint32_t index = 0;
    while (index < std::min(count, editedCount) && Frames[index]->Equals(*edited.Frames[index])) ++index;
    // Lists whose lengths differ by anything but one are left alone.
    if (count == editedCount + 1) {
        Frames.Remove(Frames[index]);
    } else if (editedCount == count + 1) {
        Frames.InsertAt(edited.Frames[index]->Clone(GetProject()), index);
    }
}

void FrameList::NotifyPropertyChanged(uint32_t property, Change change) {
    const bool isName = property == Name.GetIdentifier();
    if ((isName || property == Frames.GetIdentifier()) && !isLocal &&
        CopiesInStep<FrameList>::Concerns(*this, change)) {
        // Passing on the undoable flag makes the change in the copies undoable exactly when the
        // edit here is.
        CopiesInStep<FrameList>::Renew(*this, change.undoable, [&](FrameList& copy) {
            isName ? copy.Name.Set(Name, change.undoable) : copy.FollowFrames(*this);
        });
    }
    Stored::NotifyPropertyChanged(property, change);
}

void FrameList::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    // Frame's class code plus 1 stands for its filter, plus 2 for its gobo. These codes are also
    // what justifies the cast of child to Frame below.
    const bool isFilter = property == Frame::ClassCode + 1;
    if ((isFilter || property == Frame::ClassCode + 2) && !isLocal &&
        CopiesInStep<FrameList>::Concerns(*this, change)) {
        const auto& edited = *static_cast<const Frame*>(child);
        const uint32_t index = Frames.Find(&edited);
        CopiesInStep<FrameList>::Renew(*this, change.undoable, [&](FrameList& copy) {
            // A copy may hold fewer frames, for instance when it was cloned without gobos.
            if (index >= copy.Frames.GetCount()) return;
            Frame& frame = *copy.Frames[index];
            Project* project = copy.GetProject();
            if (isFilter) {
                // Each copy gets a clone made for its own project, since the frame takes
                // ownership. An emptied frame passes on null, which clears the counterpart.
                frame.Filter.Set(edited.Filter ? edited.Filter->Clone(project) : nullptr, change.undoable);
            } else {
                frame.Gobo.Set(edited.Gobo ? edited.Gobo->Clone(project) : nullptr, change.undoable);
            }
        });
    }
    Stored::NotifyChildChanged(child, property, change);
}

// --- storage ---

namespace {
// The numeric values are stored in streams, so the order must stay as it is and new kinds belong
// at the end.
enum class FrameKind : uint8_t { Filter, Gobo, Open };
} // namespace

void FrameList::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    archive(originalIdentifier);
    archive(originalFrameCount);
    archive(Make);
    archive(Name);
    uint32_t count = Frames.GetCount();
    archive(count);
    // When reading, count has been replaced by the stored one, and Frames grows through Add and
    // AddOpenFrame.
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        if (!archive.IsReading()) {
            const Frame& frame = *Frames[i];
            const FrameKind kind = frame.Filter ? FrameKind::Filter : frame.Gobo ? FrameKind::Gobo : FrameKind::Open;
            archive.Constant(uint8_t(kind));
            if (frame.Filter) {
                frame.Filter->WriteStream(archive.GetWritingContext(), archive.GetWriter());
            } else if (frame.Gobo) {
                frame.Gobo->WriteStream(archive.GetWritingContext(), archive.GetWriter());
            }
            continue;
        }
        uint8_t kind = 0;
        archive(kind);
        switch (FrameKind(kind)) {
        case FrameKind::Filter:
            Add(Filter::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject()));
            break;
        case FrameKind::Gobo:
            Add(Gobo::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject()));
            break;
        // Takes Open and also any value beyond the enum, so that the frame still keeps its place
        // in the list.
        default:
            AddOpenFrame();
        }
    }
}

void FrameList::TreeFields(TreeArchive& archive) {
    archive.Identifier(*this);
    archive(u"OriginalIdentifier"_s, originalIdentifier);
    archive(u"OriginalFrameCount"_s, originalFrameCount);
    archive(u"Make"_s, Make);
    archive(u"Name"_s, Name);
    if (!archive.IsReading()) {
        IO::BlockTree& node = archive.GetWritableNode();
        for (const Frame* frame : Frames) {
            if (frame->Filter) {
                frame->Filter->WriteTree(archive.GetWritingContext(), node);
            } else if (frame->Gobo) {
                frame->Gobo->WriteTree(archive.GetWritingContext(), node);
            } else {
                IO::BlockTree::Create(u"OpenFrame"_s, &node);
            }
        }
        return;
    }
    // The node's name tells the kind of frame, so no count or kind is stored. Filters are tried
    // before gobos, and children that give neither are passed over.
    for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
        if (node->GetName() == u"OpenFrame") {
            AddOpenFrame();
        } else if (auto filter = Filter::ReadTree(archive.GetReadingContext(), *node, GetProject())) {
            Add(std::move(filter));
        } else if (auto gobo = Gobo::ReadTree(archive.GetReadingContext(), *node, GetProject())) {
            Add(std::move(gobo));
        }
    }
    // Has to follow the loop, as it counts the frames just read: four frames and a stored 0 end up
    // as 4. The stream keeps a 0 as it is.
    if (originalFrameCount == 0) originalFrameCount = Frames.GetCount();
}

} // namespace Model::Base
