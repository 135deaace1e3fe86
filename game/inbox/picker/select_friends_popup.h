// Whoever has something to give chooses here who gets it. InboxFeature::ShowSelectFriendsPopup opens it.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"
#include "game/friends/buddy_user.h"
#include "game/inventory/item_type.h"

namespace Engine {

class SelectFriendsPopupView;

struct FriendsChoice {
    ItemType Gift = ItemType::Unrecognized;
    // So many at once.
    std::int64_t Limit = 1;
    std::function<void(const std::vector<BuddyUser>& chosen)> OnSend;
    // For what has a picture of its own.
    std::function<void(ResultCallbackOf<stage::Sprite> onLoaded)> LoadPicture;
    // Whoever asked wants to be sure first: he closes the popup.
    bool WaitsForConfirmation = false;
};

class SelectFriendsPopupController final : public BaseTabViewController<SelectFriendsPopupView, const FriendsChoice,
                                               BasePopupController<SelectFriendsPopupView, const FriendsChoice>> {
public:
    // Somebody was chosen or let go, or has become available.
    stage::Event<> OnSelectionChanged;

    bool IsSelected(int userId) const;
    bool IsFull() const { return static_cast<std::int64_t>(_selected.size()) >= Data()->Limit; }
    bool IsEmpty() const { return _selected.empty(); }
    // Of the day's presents.
    bool HasHadHisShare(int userId) const;
    // Whoever has had his share of presents can still be given something else.
    bool IsAvailable(int userId) const;

    void Toggle(const BuddyUser& user);
    // In place of those chosen before: as many of these as the limit allows.
    void SelectOnly(const std::vector<std::shared_ptr<const BuddyUser>>& users);

    std::string DefaultAssetName() const override { return "SelectFriendsPopup"; }

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    // Whoever has had his share can be chosen again when it ends.
    void FollowLimits();
    void Update();
    void Send();

    std::vector<BuddyUser> _selected;
    TimerPtr _nextFreed;
};

}  // namespace Engine
