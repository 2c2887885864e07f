#pragma once

#include "Model/Base/Project.h"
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

    static void Renew(T& edited, const Follow& follow) {
        CopiesInStep copies(edited, follow);
        edited.SetIdentifier(Core::Types::Uuid::Create());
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
    CopiesInStep(const T& edited, const Follow& follow)
        : edited_(edited)
        , oldIdentifier_(edited.GetIdentifier())
        , follow_(follow) {}

    template<class Item>
    void Offer(Item* item) {
        if constexpr (std::is_same_v<Item, T>) {
            if (item == &edited_ || !(item->GetIdentifier() == oldIdentifier_)) return;
            item->synchronising_ = true;
            item->SetIdentifier(edited_.GetIdentifier());
            follow_(*item);
            item->synchronising_ = false;
        }
    }

    const T& edited_;
    const Core::Types::Uuid oldIdentifier_;
    const Follow& follow_;
};

} // namespace Model::Base
