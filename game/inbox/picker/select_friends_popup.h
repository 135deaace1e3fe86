// The popup in which the player chooses friends to give something to. Most features open it with
// InboxFeature::ShowSelectFriendsPopup.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"
#include "game/friends/buddy_user.h"
#include "game/mail/friends_choice.h"

namespace Engine {

class SelectFriendsPopupView;

class SelectFriendsPopupController final : public BaseTabViewController<SelectFriendsPopupView, const FriendsChoice,
                                               BasePopupController<SelectFriendsPopupView, const FriendsChoice>> {
public:
    // Raised when friends are selected or deselected, and when today's limits of gifts change.
    stage::Event<> OnSelectionChanged;

    bool IsSelected(int userId) const;
    bool IsFull() const { return static_cast<std::int64_t>(_selected.size()) >= Data()->Limit; }
    bool IsEmpty() const { return _selected.empty(); }
    // Whether this friend has received all gifts that the player may send them today.
    bool HasReachedDailyLimit(int userId) const;
    // Whether today's limit lets the player give this friend something. The limit applies only to gifts.
    bool IsAvailable(int userId) const;

    void Toggle(const BuddyUser& user);
    // Replaces the selection with as many of these friends as the limit allows.
    void SelectOnly(const std::vector<std::shared_ptr<const BuddyUser>>& users);

    std::string DefaultAssetName() const override { return "SelectFriendsPopup"; }

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    // Updates the popup now, and again each time the daily limit of gifts for a friend is reset.
    void FollowLimits();
    void Update();
    void Send();

    std::vector<BuddyUser> _selected;
    TimerPtr _nextLimitReset;
};

}  // namespace Engine
