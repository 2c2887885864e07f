/*
 * Keeps the lists of universes, media streams, motion constructs and cue recorders under one lock,
 * so that sources can come and go on other threads while the program looks them up. A source is
 * found by its identifier, a stream or construct also by name, and is used while the lock is held.
 * Changes to universes and streams are announced through Notify after the lock is released,
 * bundled by a shared Notice. The manager owns the universes; the other sources are plain pointers
 * that must be removed before they die.
 */
#include "Communication/Base/CommunicationManager.h"

#include <algorithm>

namespace Communication::Base {

using namespace Core;

namespace {

// Set by a manager created while there is none, and cleared when that one is destroyed.
CommunicationManager* current = nullptr;

/// First by identifier, of which nil finds nothing, then by name.
template<class T>
T* FindSource(const std::vector<T*>& sources, const Types::Uuid& identifier, const Types::String& name) {
    // The identifier is looked for in the whole list first, so a match far back wins over an equal
    // name further in front.
    auto at = std::ranges::find_if(
        sources, [&](T* source) { return identifier.IsValid() && source->GetIdentifier() == identifier; });
    if (at == sources.end()) {
        at = std::ranges::find_if(sources, [&](T* source) { return source->GetStableName() == name; });
    }
    return at == sources.end() ? nullptr : *at;
}

} // namespace

CommunicationManager::CommunicationManager(Post post)
    : post_(std::move(post))
    , universesNotice_(std::make_shared<Notice>())
    , streamsNotice_(std::make_shared<Notice>()) {
    universesNotice_->manager = streamsNotice_->manager = this;
    if (!current) current = this;
}

CommunicationManager::~CommunicationManager() {
    // A call already posted may still run later; it holds the Notice, finds null here and does
    // nothing.
    universesNotice_->manager = streamsNotice_->manager = nullptr;
    if (current == this) current = nullptr;
    // Universes left at the end are told as in RemoveUniverse, before universes_ destroys them.
    for (auto& universe : universes_) universe->Removed();
}

CommunicationManager* CommunicationManager::GetCurrent() {
    return current;
}

void CommunicationManager::Notify(const std::shared_ptr<Notice>& notice, void (Handler::*change)()) {
    // A call is already on its way and will cover this change too: ten changes before it runs post
    // one call.
    if (notice->pending.exchange(true)) return;
    Call call = [notice, change] {
        // Cleared before the handlers run, so that a change made meanwhile posts another call
        // instead of being lost.
        notice->pending = false;
        if (notice->manager) notice->manager->handlers_.ForEach([=](Handler* handler) { (handler->*change)(); });
    };
    post_ ? post_(std::move(call)) : call();
}

Provider* CommunicationManager::FindProvider(const String& name) const {
    auto at = std::ranges::find(providers_, name, &Provider::GetName);
    return at == providers_.end() ? nullptr : *at;
}

// Takes no lock: callers hold lock_ and may use the result only until they release it, since
// RemoveUniverse destroys the object.
Universe* CommunicationManager::FindUniverse(const Uuid& identifier) const {
    auto at = std::ranges::find(universes_, identifier, [](auto& universe) { return universe->GetIdentifier(); });
    return at == universes_.end() ? nullptr : at->get();
}

void CommunicationManager::AddUniverse(std::unique_ptr<Universe> universe) {
    {
        CriticalSectionGuard guard(lock_);
        universes_.push_back(std::move(universe));
    }
    // Outside the guard, because without post_ the handlers run right here and should not do so
    // under the lock.
    Notify(universesNotice_, &Handler::UniversesChanged);
}

void CommunicationManager::RemoveUniverse(const Uuid& identifier) {
    {
        CriticalSectionGuard guard(lock_);
        auto at = std::ranges::find(universes_, identifier, [](auto& universe) { return universe->GetIdentifier(); });
        // An unknown identifier changes nothing, so no notice goes out.
        if (at == universes_.end()) return;
        (*at)->Removed();
        // Destroys the universe while the lock still keeps others from finding it.
        universes_.erase(at);
    }
    Notify(universesNotice_, &Handler::UniversesChanged);
}

Types::Uuid CommunicationManager::FindUniverseByName(const String& name) const {
    CriticalSectionGuard guard(lock_);
    if (name.IsEmpty()) return Uuid();
    auto at = std::ranges::find_if(universes_, [&](auto& universe) { return universe->GetName() == name; });
    return at == universes_.end() ? Uuid() : (*at)->GetIdentifier();
}

Types::Uuid CommunicationManager::GetUniverseIdByIndex(uint8_t index) const {
    CriticalSectionGuard guard(lock_);
    auto at = std::ranges::find(universes_, index, [](auto& universe) { return universe->GetIndex(); });
    return at == universes_.end() ? Uuid() : (*at)->GetIdentifier();
}

Types::String CommunicationManager::GetUniverseLabel(const Uuid& identifier) const {
    CriticalSectionGuard guard(lock_);
    Universe* universe = FindUniverse(identifier);
    return universe ? universe->GetLabel() : String();
}

std::vector<CommunicationManager::UniverseEntry> CommunicationManager::ListUniverses() const {
    std::vector<UniverseEntry> entries;
    {
        CriticalSectionGuard guard(lock_);
        for (auto& universe : universes_) {
            if (!universe->IsOffered()) continue;
            entries.push_back({universe->GetIdentifier(), universe->GetName(), universe->GetLabel()});
        }
    }
    // Sorts the copies after the lock is released. Natural order puts "2" before "10", and stable
    // sorting keeps equal labels in list order.
    std::ranges::stable_sort(entries, [](auto& a, auto& b) { return a.label.CompareNatural(b.label) < 0; });
    return entries;
}

bool CommunicationManager::AddUniverseHandler(const Uuid& identifier, UniverseHandler* handler) {
    CriticalSectionGuard guard(lock_);
    Universe* universe = FindUniverse(identifier);
    // Under the lock, so the universe can't be removed between the search and this call.
    if (universe) universe->AddHandler(handler);
    return universe != nullptr;
}

void CommunicationManager::RemoveUniverseHandler(const Uuid& identifier, UniverseHandler* handler) {
    CriticalSectionGuard guard(lock_);
    if (Universe* universe = FindUniverse(identifier)) universe->RemoveHandler(handler);
}

void CommunicationManager::AddMediaStream(MediaStream* stream) {
    {
        CriticalSectionGuard guard(lock_);
        streams_.push_back(stream);
    }
    Notify(streamsNotice_, &Handler::MediaStreamsChanged);
}

void CommunicationManager::RemoveMediaStream(MediaStream* stream) {
    {
        CriticalSectionGuard guard(lock_);
        // A stream that isn't listed, such as one removed before, is neither told nor announced.
        if (!std::erase(streams_, stream)) return;
        stream->Removed();
    }
    Notify(streamsNotice_, &Handler::MediaStreamsChanged);
}

bool CommunicationManager::SubscribeMediaStream(const Uuid& identifier, const String& name,
                                                MediaStreamConsumer* consumer, Subscription& subscription) {
    CriticalSectionGuard guard(lock_);
    MediaStream* stream = FindSource(streams_, identifier, name);
    if (!stream) return false;
    stream->AddConsumer(consumer);
    // A stream found by name can have another identifier than the one asked for, and the caller
    // needs this one to unsubscribe. On failure subscription stays untouched.
    subscription = {stream->GetIdentifier(), stream->GetConduit(), stream->GetStableName(),
                    stream->GetServer().GetName() + u" - " + stream->GetDisplayName()};
    return true;
}

void CommunicationManager::UnsubscribeMediaStream(const Uuid& identifier, MediaStreamConsumer* consumer) {
    CriticalSectionGuard guard(lock_);
    // While a project is opened again, two streams have one identifier.
    for (MediaStream* stream : streams_) {
        // Goes on after a match, so the consumer leaves the second stream as well.
        if (stream->GetIdentifier() == identifier) stream->RemoveConsumer(consumer);
    }
}

void CommunicationManager::AddMotionConstruct(MotionConstruct* construct) {
    CriticalSectionGuard guard(lock_);
    // No notice follows, as Handler has no call for constructs; the same holds for recorders.
    constructs_.push_back(construct);
}

void CommunicationManager::RemoveMotionConstruct(MotionConstruct* construct) {
    CriticalSectionGuard guard(lock_);
    if (std::erase(constructs_, construct)) construct->Removed();
}

bool CommunicationManager::AddMotionConstructHandler(const Uuid& identifier, const String& name,
                                                     MotionConstructHandler* handler, Uuid& foundIdentifier,
                                                     String& foundName) {
    CriticalSectionGuard guard(lock_);
    MotionConstruct* construct = FindSource(constructs_, identifier, name);
    if (!construct) return false;
    construct->AddHandler(handler);
    foundIdentifier = construct->GetIdentifier();
    foundName = construct->GetStableName();
    return true;
}

void CommunicationManager::RemoveMotionConstructHandler(const Uuid& identifier, MotionConstructHandler* handler) {
    CriticalSectionGuard guard(lock_);
    if (MotionConstruct* construct = FindSource(constructs_, identifier, String())) construct->RemoveHandler(handler);
}

void CommunicationManager::AddCueRecorder(CueRecorder* recorder) {
    CriticalSectionGuard guard(lock_);
    recorders_.push_back(recorder);
}

void CommunicationManager::RemoveCueRecorder(CueRecorder* recorder) {
    CriticalSectionGuard guard(lock_);
    // Unlike streams and constructs, a recorder isn't told of its removal.
    std::erase(recorders_, recorder);
}

bool CommunicationManager::HasCueRecorders() const {
    CriticalSectionGuard guard(lock_);
    return !recorders_.empty();
}

std::vector<CueRecorder::Entry> CommunicationManager::ListCueRecorders() const {
    std::vector<CueRecorder::Entry> entries;
    {
        CriticalSectionGuard guard(lock_);
        for (CueRecorder* recorder : recorders_) entries.push_back(recorder->CreateEntry());
    }
    std::ranges::stable_sort(entries, [](auto& a, auto& b) { return a.name.CompareNatural(b.name) < 0; });
    return entries;
}

CueRecorder* CommunicationManager::FindCueRecorder(const Uuid& identifier) const {
    // Expects lock_ to be held. The identifiers come from entries created on the spot, recorder by
    // recorder, until one matches.
    auto at =
        std::ranges::find(recorders_, identifier, [](auto* recorder) { return recorder->CreateEntry().identifier; });
    return at == recorders_.end() ? nullptr : *at;
}

void CommunicationManager::CallCueRecorder(const Uuid& identifier,
                                           const std::vector<CueRecorder::RecordingValue>& values) {
    CriticalSectionGuard guard(lock_);
    // Calls the recorder with lock_ held, so RemoveCueRecorder on another thread waits until the
    // call is over.
    if (CueRecorder* recorder = FindCueRecorder(identifier)) recorder->Call(values);
}

void CommunicationManager::ClearCueRecorder(const Uuid& identifier) {
    CriticalSectionGuard guard(lock_);
    if (CueRecorder* recorder = FindCueRecorder(identifier)) recorder->Clear();
}

} // namespace Communication::Base
