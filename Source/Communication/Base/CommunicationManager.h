#pragma once

#include "Communication/Base/CueRecorder.h"
#include "Communication/Base/MediaStream.h"
#include "Communication/Base/MotionConstruct.h"
#include "Communication/Base/Provider.h"
#include "Communication/Base/Universe.h"

#include <functional>
#include <memory>

namespace Communication::Base {

/// Everything that comes from outside the program, in one place for those who look for it. Sources are added and
/// removed by whoever receives them, on any thread. The lists' lock comes before that of a single source.
class CommunicationManager {
  public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;

    /// Is told that a list changed: on the main thread, later, and once for many changes.
    class Handler {
      public:
        virtual void UniversesChanged() {}
        virtual void MediaStreamsChanged() {}

      protected:
        ~Handler() = default;
    };

    using Call = std::function<void()>;
    /// Runs a call on the main thread.
    using Post = std::function<void(Call)>;

    /// Without `post` handlers are told at once, on the thread that made the change.
    explicit CommunicationManager(Post post = nullptr);
    CommunicationManager(const CommunicationManager&) = delete;
    ~CommunicationManager();

    /// The program's manager, or null: projects work without one.
    static CommunicationManager* GetCurrent();

    // Main thread only.
    void AddHandler(Handler* handler) { handlers_.Add(handler); }
    void RemoveHandler(Handler* handler) { handlers_.Remove(handler); }
    void AddProvider(Provider* provider) { providers_.push_back(provider); }
    void RemoveProvider(Provider* provider) { std::erase(providers_, provider); }
    /// Null when there is none of that name.
    Provider* FindProvider(const String& name) const;

    void AddUniverse(std::unique_ptr<Universe> universe);
    void RemoveUniverse(const Uuid& identifier);
    /// Nil when there is none; an empty name finds none.
    Uuid FindUniverseByName(const String& name) const;
    Uuid GetUniverseIdByIndex(uint8_t index) const;
    String GetUniverseLabel(const Uuid& identifier) const;
    struct UniverseEntry {
        Uuid identifier;
        String name, label;
    };
    /// Those that the user may choose, in the natural order of their labels.
    std::vector<UniverseEntry> ListUniverses() const;
    /// Hands the current levels over before it returns. False when the universe is gone.
    bool AddUniverseHandler(const Uuid& identifier, UniverseHandler* handler);
    void RemoveUniverseHandler(const Uuid& identifier, UniverseHandler* handler);

    void AddMediaStream(MediaStream* stream);
    void MediaStreamRenamed() { Notify(streamsNotice_, &Handler::MediaStreamsChanged); }
    void RemoveMediaStream(MediaStream* stream);
    struct Subscription {
        Uuid identifier;
        Core::Types::Ref<MediaConduit> conduit;
        String name;        ///< finds the stream again in another session
        String description; ///< for the user: server and stream
    };
    /// The stream with the identifier, else the first with the name. False when there is none.
    bool SubscribeMediaStream(const Uuid& identifier, const String& name, MediaStreamConsumer* consumer,
                              Subscription& subscription);
    void UnsubscribeMediaStream(const Uuid& identifier, MediaStreamConsumer* consumer);

    void AddMotionConstruct(MotionConstruct* construct);
    void RemoveMotionConstruct(MotionConstruct* construct);
    /// The construct with the identifier, else the first with the name; tells which it was.
    bool AddMotionConstructHandler(const Uuid& identifier, const String& name, MotionConstructHandler* handler,
                                   Uuid& foundIdentifier, String& foundName);
    void RemoveMotionConstructHandler(const Uuid& identifier, MotionConstructHandler* handler);

    void AddCueRecorder(CueRecorder* recorder);
    void RemoveCueRecorder(CueRecorder* recorder);
    bool HasCueRecorders() const;
    std::vector<CueRecorder::Entry> ListCueRecorders() const;
    /// An unknown identifier does nothing.
    void CallCueRecorder(const Uuid& identifier, const std::vector<CueRecorder::RecordingValue>& values);
    void ClearCueRecorder(const Uuid& identifier);

  private:
    // Outlives the manager as long as a posted call does.
    struct Notice {
        CommunicationManager* manager;
        std::atomic<bool> pending = false;
    };
    void Notify(const std::shared_ptr<Notice>& notice, void (Handler::*change)());
    Universe* FindUniverse(const Uuid& identifier) const;
    CueRecorder* FindCueRecorder(const Uuid& identifier) const;

    Post post_;
    Core::Types::HandlerList<Handler> handlers_;
    std::vector<Provider*> providers_;
    std::shared_ptr<Notice> universesNotice_;
    std::shared_ptr<Notice> streamsNotice_;

    mutable Core::CriticalSection lock_;
    std::vector<std::unique_ptr<Universe>> universes_;
    std::vector<MediaStream*> streams_;
    std::vector<MotionConstruct*> constructs_;
    std::vector<CueRecorder*> recorders_;
};

} // namespace Communication::Base
