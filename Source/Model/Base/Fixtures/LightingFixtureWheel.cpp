/*
 * Copies a wheel between projects, stores it in both formats and checks its frames. The five plain
 * values go first and the optional frame list after them. A wheel without a list is valid and
 * stays without one through cloning and storage.
 */
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

namespace Model::Base {

using namespace Core;

std::unique_ptr<LightingFixtureWheel> LightingFixtureWheel::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixtureWheel>(target);
    CopyValues(*copy, *this, &LightingFixtureWheel::Type, &LightingFixtureWheel::MinTime,
               &LightingFixtureWheel::MaxTime, &LightingFixtureWheel::MinFrameTime,
               &LightingFixtureWheel::MaxFrameTime);
    // The list is a node of its own, so it is cloned for the target project instead of being
    // shared.
    if (FrameList) copy->FrameList.Set(FrameList->Clone(target), false);
    return copy;
}

bool LightingFixtureWheel::AllFramesGoboType1() const {
    // A missing or empty list gives false; AnyOf alone would find no offender in an empty one.
    return FrameList && !FrameList->Frames.IsEmpty() &&
           !FrameList->Frames.AnyOf([](const Base::FrameList::Frame* frame) {
               return !frame->Gobo || frame->Gobo->Type != Gobo::Types::ScrollingPicture;
           });
}

void LightingFixtureWheel::StreamFields(StreamArchive& archive) {
    archive(Type);
    archive(MinTime);
    archive(MaxTime);
    archive(MinFrameTime);
    archive(MaxFrameTime);
    bool hasFrames = bool(FrameList);
    archive(hasFrames);
    // The flag just archived tells a reader whether frame data follows, so it has to come before
    // the list.
    if (!hasFrames) return;
    if (archive.IsReading()) {
        FrameList.Set(Base::FrameList::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject()),
                      false);
    } else {
        FrameList->WriteStream(archive.GetWritingContext(), archive.GetWriter());
    }
}

void LightingFixtureWheel::TreeFields(TreeArchive& archive) {
    archive(u"Type"_s, Type);
    archive(u"MinTime"_s, MinTime);
    archive(u"MaxTime"_s, MaxTime);
    archive(u"MinFrameTime"_s, MinFrameTime);
    archive(u"MaxFrameTime"_s, MaxFrameTime);
    if (!archive.IsReading()) {
        if (FrameList) FrameList->WriteTree(archive.GetWritingContext(), archive.GetWritableNode());
        return;
    }
    for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
        // Children are tried in order until one has yielded a list; the rest are left unread.
        if (FrameList) return;
        FrameList.Set(Base::FrameList::ReadTree(archive.GetReadingContext(), *node, GetProject()), false);
    }
}

} // namespace Model::Base
