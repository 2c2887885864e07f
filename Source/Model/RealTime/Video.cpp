/*
 * Offers cameras and files as media streams of an in-process server. Create registers a stream
 * with the communication and real-time managers, and the destructor takes it out again. The
 * setters only note under lock_ what is wanted; Update, called once a frame, compares that with
 * what is open, replaces the source where they differ, passes on play, pause and rewind, and polls
 * the source into the stream's conduit.
 */
#include "Model/RealTime/Video.h"

#include "Communication/Base/CommunicationManager.h"
#include "Model/RealTime/FrameSource.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

using namespace Core;
using Communication::Base::CommunicationManager;
using Types::Ref;
using Types::String;
using Types::Uuid;

String VideoMediaServer::GetName() const {
    return u"Video Players"_s;
}

VideoMediaServer::Entry VideoMediaServer::CreateEntry() const {
    return {GetIdentifier(), GetName(), u"(in-process)"_s};
}

Video::Video(RealTimeManager& manager, const Uuid& identifier, const String& name)
    : MediaStream(manager.GetVideoServer(), manager.TakeVideoIndex(), identifier)
    , manager_(manager)
    , name_(name) {}

Ref<Video> Video::Create(const Uuid& identifier, const String& name, Size size, uint32_t laserRate) {
    RealTimeManager* manager = RealTimeManager::GetCurrent();
    if (!manager) return nullptr;
    Ref<Video> video = new Video(*manager, identifier, name);
    // Set before the stream is registered, while nobody else can reach it, so no lock is needed
    // and the first Update finds them in place.
    video->request_.size = size;
    video->request_.laserRate = laserRate;
    if (CommunicationManager* communication = CommunicationManager::GetCurrent()) {
        communication->AddMediaStream(video.Get());
    }
    manager->AddVideo(video.Get());
    return video;
}

Video::~Video() {
    // Only the address is compared, so a manager that is already gone is not touched. RemoveVideo
    // waits for the registry's lock, which the manager holds while its jobs run, so an Update
    // under way ends before the members are destroyed.
    if (&manager_ == RealTimeManager::GetCurrent()) manager_.RemoveVideo(this);
    if (CommunicationManager* communication = CommunicationManager::GetCurrent())
        communication->RemoveMediaStream(this);
}

String Video::GetDisplayName() const {
    CriticalSectionGuard guard(lock_);
    return name_;
}

String Video::GetStableName(const String& name) {
    return u"VideoPlayers/"_s + name;
}

String Video::GetStableName() const {
    return GetStableName(GetDisplayName());
}

// --- requests ---

void Video::SetName(const String& name) {
    {
        // Let go before the announcement, so that whoever then asks this stream for its name can
        // take the lock.
        CriticalSectionGuard guard(lock_);
        name_ = name;
    }
    // Somebody may wait for a stream of that name.
    if (CommunicationManager* communication = CommunicationManager::GetCurrent()) communication->MediaStreamRenamed();
}

void Video::SetSize(Size size) {
    CriticalSectionGuard guard(lock_);
    request_.size = size;
}

void Video::SetLaserRate(uint32_t rate) {
    CriticalSectionGuard guard(lock_);
    request_.laserRate = rate;
}

void Video::SetInputDevice(const String& identifier) {
    CriticalSectionGuard guard(lock_);
    request_.kind = identifier.IsEmpty() ? Kind::None : Kind::Device;
    request_.path = identifier;
    isPlaying_ = true;
}

void Video::SetFile(const String& path) {
    CriticalSectionGuard guard(lock_);
    // An empty path asks for no source, and the next Update closes the open one. The path that is
    // already open is not loaded again; Reopen does that.
    request_.kind = path.IsEmpty() ? Kind::None : Kind::File;
    request_.path = path;
    isPlaying_ = true;
}

void Video::Reopen() {
    CriticalSectionGuard guard(lock_);
    // Makes the kinds differ, so that IsCurrent fails and the next Update opens the source anew.
    // With nothing requested both are None, and nothing happens.
    active_.kind = Kind::None;
}

void Video::Play() {
    CriticalSectionGuard guard(lock_);
    isPlaying_ = true;
}

void Video::Pause() {
    CriticalSectionGuard guard(lock_);
    isPlaying_ = false;
}

void Video::Restart() {
    CriticalSectionGuard guard(lock_);
    isRestarted_ = true;
}

// --- frames ---

bool Video::IsCurrent() const {
    if (request_.kind != active_.kind) return false;
    if (request_.kind == Kind::None) return true;
    if (request_.path != active_.path || request_.size != active_.size) return false;
    // The rate counts for laser files alone: going from 25 to 30 reopens a laser show, but leaves
    // a movie or a camera running.
    return request_.laserRate == active_.laserRate || request_.kind != Kind::File ||
           !FrameSource::IsLaserShow(request_.path);
}

void Video::Update() {
    CriticalSectionGuard guard(lock_);
    if (!IsCurrent()) {
        // Noted before opening, so a source that could not be had is not tried again each frame,
        // but only after a changed request or Reopen.
        active_ = request_;
        source_ = nullptr;
        // A new source counts as paused, so the comparison below sends it Play if that is wanted.
        playsActive_ = false;
        auto [width, height] = active_.size;
        // Unknown sizes have no picture.
        bool isShown = width && height;
        // Revisions start anew with each source, so its pictures need an identifier of their own.
        Uuid picture = Uuid::Create();
        if (active_.kind == Kind::Device && isShown) {
            source_ = FrameSource::OpenDevice(active_.path, picture, width, height);
        } else if (active_.kind == Kind::File && isShown) {
            source_ = FrameSource::OpenFile(active_.path, picture, width, height, active_.laserRate);
        }
    }
    if (!source_) return;
    if (playsActive_ != isPlaying_) isPlaying_ ? source_->Play() : source_->Pause();
    playsActive_ = isPlaying_;
    // The wish is used up only when there is a source, so a Restart before opening still takes
    // effect. It comes before Poll, so that this frame already sees the rewound source.
    if (std::exchange(isRestarted_, false)) source_->Rewind();
    source_->Poll(*GetConduit());
}

} // namespace Model::RealTime
