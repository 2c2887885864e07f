/*
 * Connects an object to a live stream by its name and hands out the stream's current pictures.
 * Subscribing asks the communication manager for the name and keeps the identifier, description
 * and conduit that it finds; the getters then fetch from the conduit on demand. The lock only
 * covers short copies of the shared fields, so state is read, the lock released, the manager
 * called and the result stored under the lock again. A removal can come in between, which is why
 * it leaves a flag.
 */
#include "Model/Base/Live/MediaStreamBroker.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"

namespace Model::Base {

using Communication::Base::CommunicationManager;
using Communication::Base::LaserImage;
using Communication::Base::MediaConduit;
using Core::CriticalSectionGuard;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;

MediaStreamBroker::MediaStreamBroker() = default;

MediaStreamBroker::~MediaStreamBroker() {
    Unsubscribe();
}

void MediaStreamBroker::SetBinding(const MediaStreamBinding& binding) {
    {
        CriticalSectionGuard guard(lock_);
        if (binding_.name == binding.name) return;
    }
    // The old stream goes first: Subscribe returns at once while subscribed_ is valid.
    Unsubscribe();
    {
        CriticalSectionGuard guard(lock_);
        binding_ = binding;
    }
    Subscribe();
}

MediaStreamBinding MediaStreamBroker::GetBinding() const {
    CriticalSectionGuard guard(lock_);
    return binding_;
}

void MediaStreamBroker::Subscribe() {
    MediaStreamBinding binding;
    {
        CriticalSectionGuard guard(lock_);
        if (subscribed_.IsValid() || binding_.name.IsEmpty()) return;
        binding = binding_;
        // Cleared before the manager is asked, so that a removal during the call is still noticed
        // afterwards.
        isRemoved_ = false;
    }
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    CommunicationManager::Subscription found;
    if (!manager || !manager->SubscribeMediaStream(binding.identifier, binding.name, this, found)) return;
    CriticalSectionGuard guard(lock_);
    // The stream has gone again; storing the result now would keep the conduit of a removed
    // stream.
    if (isRemoved_) return;
    binding_.identifier = found.identifier;
    binding_.description = found.description;
    subscribed_ = found.identifier;
    conduit_ = found.conduit;
}

void MediaStreamBroker::Unsubscribe() {
    Uuid subscribed;
    {
        CriticalSectionGuard guard(lock_);
        // Taking the identifier out under the lock means that a second call finds nil and doesn't
        // unsubscribe twice.
        subscribed = std::exchange(subscribed_, Uuid());
        conduit_ = nullptr;
    }
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    if (subscribed.IsValid() && manager) manager->UnsubscribeMediaStream(subscribed, this);
}

void MediaStreamBroker::MediaStreamRemoved(Communication::Base::MediaStream&) {
    CriticalSectionGuard guard(lock_);
    // binding_ stays as it is, so a later Subscribe can look for the same name.
    isRemoved_ = true;
    subscribed_ = Uuid();
    conduit_ = nullptr;
}

Ref<MediaConduit> MediaStreamBroker::GetConduit() const {
    CriticalSectionGuard guard(lock_);
    return conduit_;
}

Ref<Image> MediaStreamBroker::GetImage() const {
    {
        CriticalSectionGuard guard(lock_);
        // The two kinds are chosen separately: with only a recorded image, laser images still come
        // from the stream.
        if (staticImage_) return staticImage_;
    }
    Ref<MediaConduit> conduit = GetConduit();
    return conduit ? conduit->GetImage() : nullptr;
}

Ref<LaserImage> MediaStreamBroker::GetLaserImage() const {
    {
        CriticalSectionGuard guard(lock_);
        if (staticLaserImage_) return staticLaserImage_;
    }
    Ref<MediaConduit> conduit = GetConduit();
    return conduit ? conduit->GetLaserImage() : nullptr;
}

void MediaStreamBroker::SetStaticContent(Ref<Image> image, Ref<LaserImage> laserImage) {
    CriticalSectionGuard guard(lock_);
    staticImage_ = std::move(image);
    staticLaserImage_ = std::move(laserImage);
}

void MediaStreamBroker::ClearStaticContent() {
    SetStaticContent(nullptr, nullptr);
}

} // namespace Model::Base
