/*
 * Numbers the project's media players and video inputs as one list, from which a cell picks the
 * stream to show, and checks new names for them. The list is built anew on each call, so a number
 * means the same stream only until players or inputs are added, removed or reordered.
 */
#include "UI/Support/Cells/StreamCell.h"

#include "Core/Translation.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Live/VideoInput.h"
#include "Model/Base/Project/Project.h"

namespace UI::Support {

using namespace Model::Base;
using Core::operator""_s;
using Core::Translate;
using Core::Types::String;

std::vector<Stream> GetStreams(const Project& project) {
    std::vector<Stream> streams;
    for (const MediaPlayer* player : project.MediaPlayers) streams.push_back({player->Name, player->GetBinding()});
    // Inputs follow on from the players: after two players, the first input is number 2.
    for (const VideoInput* input : project.VideoInputs) streams.push_back({input->Name, input->GetBinding()});
    return streams;
}

std::vector<UIProperty::Choice> GetStreamChoices(const std::vector<Stream>& streams) {
    std::vector<UIProperty::Choice> choices = {{Translate(u"Object"_s, u"None"_s), -1}};
    int32_t number = 0;
    for (const Stream& stream : streams) choices.push_back({stream.name, number++});
    return choices;
}

int32_t FindStream(const std::vector<Stream>& streams, const MediaStreamBinding& binding) {
    // Only the binding's name is compared, and the first match counts.
    auto found = std::ranges::find(streams, binding.name, [](const Stream& stream) { return stream.binding.name; });
    return found == streams.end() ? -1 : int32_t(found - streams.begin());
}

void StreamCell::Choose(int32_t value) {
    Enter(value < 0 ? MediaStreamBinding() : GetStreams(project_)[size_t(value)].binding);
}

String StreamCell::GetBoundText() const {
    const int32_t shown = GetChoice();
    if (shown >= 0) return GetStreams(project_)[size_t(shown)].name;
    // It may come from elsewhere.
    return bound_.Get().name.IsEmpty() ? Translate(u"Object"_s, u"None"_s) : bound_.Get().name;
}

// Refuses an empty or taken name, which leaves the old one in place. The cast needs a node whose
// document is a Project.
bool StreamNameCell::TakeText(const String& text) {
    if (text.IsEmpty() || StreamNames::IsTaken(static_cast<Project&>(*GetDocument()), text, bound_.GetOwner())) {
        return false;
    }
    Enter(text);
    return true;
}

} // namespace UI::Support
