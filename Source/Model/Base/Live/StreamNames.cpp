/*
 * Keeps the names of a project's media players and video inputs distinct, and lets materials and
 * lighting fixtures follow when a stream is renamed. Free names are found by counting up until
 * nobody has the name. When projects are merged, only streams that clash and show something
 * different are renamed.
 */
#include "Model/Base/Live/StreamNames.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/VideoInput.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Surfaces/Material.h"

namespace Model::Base {

using Core::Types::String;
using RealTime::Video;

// Players and inputs share one set of names, so a player can't be called like a camera either.
bool StreamNames::IsTaken(const Project& project, const String& name, const DocumentNode* besides) {
    auto isOther = [&](const auto* stream) { return stream != besides && stream->Name == name; };
    return project.MediaPlayers.AnyOf(isOther) || project.VideoInputs.AnyOf(isOther);
}

template<class F>
static String AddNumberWhile(F&& isTaken, const String& name) {
    // Each try starts from the original name: with "Cam" and "Cam 2" taken, the result is "Cam 3",
    // not "Cam 2 3".
    String free = name;
    for (int32_t number = 2; isTaken(free); ++number) free = name + u" " + String::FromInteger(number);
    return free;
}

String StreamNames::MakeFree(const Project& project, const String& name) {
    return AddNumberWhile([&](const String& free) { return IsTaken(project, free); }, name);
}

namespace {

bool ShowSame(const MediaPlayer& a, const MediaPlayer& b) {
    // Compares copies, whose files are the ones found now, so lists that store different paths to
    // the same files can still count as equal.
    return a.CopyFor(nullptr)->GetPlaylistText() == b.CopyFor(nullptr)->GetPlaylistText();
}

bool ShowSame(const VideoInput& a, const VideoInput& b) {
    return a.DeviceIdentifier == b.DeviceIdentifier;
}

class Follower final : public ProjectVisitor {
  public:
    // Bindings are compared with the stable form of the names, so both are converted once here.
    Follower(const String& from, const String& to, bool undoable)
        : from_(Video::GetStableName(from))
        , to_(Video::GetStableName(to))
        , undoable_(undoable) {}

    void VisitMaterial(Material* material) override { Change(material->VideoStream); }
    void VisitLightingFixture(LightingFixture* lamp) override { Change(lamp->VideoStream); }

  private:
    void Change(DocumentProperty<MediaStreamBinding>& bound) {
        MediaStreamBinding binding = bound;
        if (binding.name != from_) return;
        // Only the name changes; the identifier and description of the binding stay.
        binding.name = to_;
        bound.Set(binding, undoable_);
    }

    const String from_, to_;
    const bool undoable_;
};

} // namespace

void StreamNames::KeepApart(Project& arriving, const Project& project) {
    auto rename = [&](const auto& streams, const auto& others) {
        for (auto* stream : streams) {
            const String name = stream->Name;
            // A stream with the same name and content keeps its name, so what shows it fits the
            // one already there.
            if (others.AnyOf([&](const auto* other) { return other->Name == name && ShowSame(*stream, *other); })) {
                continue;
            }
            // The name must be free on both sides. If "Intro" clashes and the arriving project
            // also has an "Intro 2", it becomes "Intro 3". The stream itself is left out, or its
            // own name would count as taken.
            auto isTaken = [&](const String& free) {
                return IsTaken(project, free) || IsTaken(arriving, free, stream);
            };
            const String free = AddNumberWhile(isTaken, name);
            if (free != name) stream->Name.Set(free, false);
        }
    };
    // Inputs come second and so avoid the names that players have just been given.
    rename(arriving.MediaPlayers, project.MediaPlayers);
    rename(arriving.VideoInputs, project.VideoInputs);
}

void StreamNames::Follow(Project& project, const String& from, const String& to, bool undoable) {
    Follower follower(from, to, undoable);
    project.Visit(follower);
}

} // namespace Model::Base
