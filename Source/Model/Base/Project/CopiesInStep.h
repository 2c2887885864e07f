#pragma once

#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

/// Items that a project holds many copies of, such as materials and gobos. All copies of one have the same identifier.
/// An edit makes a new item of it: the edited copy gets a new identifier, and every other copy gets that and the edit.
///
/// T befriends this class and has a member `bool synchronising_ = false`.
template<class T>
class CopiesInStep final : public ProjectVisitor {
  public:
    using Follow = std::function<void(T& copy)>;

    /// Whether the copies have to follow a change, which came neither from one of them nor from undo.
    static bool Concerns(const T& item, Change change) {
        return item.IsAttached() && item.GetProject() && !item.synchronising_ && !change.restoring;
    }

    static void Renew(T& edited, bool undoable, const Follow& follow) {
        CopiesInStep copies(edited, undoable, follow);
        SetIdentifier(edited, Core::Types::Uuid::Create(), undoable);
        edited.GetProject()->Visit(copies);
    }

    /// Of these members takes over the one that has the identifier.
    template<class... Members>
    static void TakeOver(T& copy, const T& edited, uint32_t property, bool undoable, Members... members) {
        auto take = [&](auto member) {
            if ((copy.*member).GetIdentifier() == property) (copy.*member).Set((edited.*member).Get(), undoable);
        };
        (take(members), ...);
    }

    void VisitMaterial(Material* item) override { Offer(item); }
    void VisitPlotSymbol(PlotSymbol* item) override { Offer(item); }
    void VisitGobo(Gobo* item) override { Offer(item); }
    void VisitFrameList(FrameList* item) override { Offer(item); }

  private:
    /// Undo gives the old one back, because copies that were out of the project meanwhile still have it.
    static void SetIdentifier(T& item, const Core::Types::Uuid& identifier, bool undoable) {
        ExchangeStep::Record(item, undoable, [&item, other = item.GetIdentifier()]() mutable {
            Core::Types::Uuid current = item.GetIdentifier();
            item.SetIdentifier(other);
            other = current;
        });
        item.SetIdentifier(identifier);
    }

    CopiesInStep(const T& edited, bool undoable, const Follow& follow)
        : edited_(edited)
        , undoable_(undoable)
        , oldIdentifier_(edited.GetIdentifier())
        , follow_(follow) {}

    template<class Item>
    void Offer(Item* item) {
        if constexpr (std::is_same_v<Item, T>) {
            if (item == &edited_ || !(item->GetIdentifier() == oldIdentifier_)) return;
            item->synchronising_ = true;
            SetIdentifier(*item, edited_.GetIdentifier(), undoable_);
            follow_(*item);
            item->synchronising_ = false;
        }
    }

    const T& edited_;
    const bool undoable_;
    const Core::Types::Uuid oldIdentifier_;
    const Follow& follow_;
};

} // namespace Model::Base
