/*
 * Lets the player choose friends and passes them to the OnSend of the given FriendsChoice. The
 * choice is kept in _selected. Toggle, SelectOnly and the end of a friendship change it and then
 * call Update, which refreshes the counter and the send button and raises OnSelectionChanged.
 * FollowLimits also calls Update, when the send limits change or one of them runs out.
 */
#include "game/inbox/picker/select_friends_popup.h"

#include "framework/ui/into_image.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/friends/buddy_feature.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class SelectFriendsPopupView final : public BasePopupView<const FriendsChoice> {
public:
    // The image of what the player gives, and the images of all kinds of gifts, sorted by id.
    stage::Ref<stage::Image> _welcome;
    std::vector<std::shared_ptr<const stage::Sprite>> _gifts;
    stage::Ref<ExtendedButton> _sendButton;
    stage::Ref<stage::Text> _limits;
    STAGE_DESCRIBE(SelectFriendsPopupView, (BasePopupView<const FriendsChoice>), _welcome, _gifts, _sendButton, _limits)
};

REGISTER_SCREEN(SelectFriendsPopupView, SelectFriendsPopupController);

void SelectFriendsPopupController::OnViewLoaded() {
    const auto view = View();
    // Id 1 has the image at index 0. For id 0 the unsigned subtraction wraps to a huge number,
    // which the range checks below turn away.
    const auto gift = static_cast<std::size_t>(InboxUtils::GetGiftTypeId(Data()->Gift)) - 1;
    view->_welcome->GetObject().SetActive(gift < view->_gifts.size() || Data()->LoadPicture);
    if (gift < view->_gifts.size()) view->_welcome->SetSprite(view->_gifts[gift]);
    if (Data()->LoadPicture) Data()->LoadPicture(IntoImage(view->_welcome));
    Keep(view->_sendButton->OnClick.Subscribe([this] { Send(); }));
    Keep(GetFeature<UserStateFeature>()->OnLimitsChanged.Subscribe([this] { FollowLimits(); }));
    // If a friendship ends, deselect that friend.
    Keep(GetFeature<BuddyFeature>()->OnBuddyDeletedEvent.Subscribe([this](int userId) {
        std::erase_if(_selected, [&](const BuddyUser& chosen) { return chosen.UserId == userId; });
        Update();
    }));
    BaseTabViewController::OnViewLoaded();
    FollowLimits();
}

void SelectFriendsPopupController::OnChildrenDisposed() {
    if (_nextLimitReset) _nextLimitReset->StopTimer();
}

void SelectFriendsPopupController::FollowLimits() {
    Update();
    // Limits can change while a timer is still running. Stopping it first keeps a single timer at
    // a time.
    if (_nextLimitReset) _nextLimitReset->StopTimer();
    std::optional<stage::Ticks> next;
    for (const auto& limit : GetFeature<UserStateFeature>()->UserStateBefore().limits().giftsend().items()) {
        const stage::Ticks left = GetService<ServerTimeService>()->TimeLeft(limit.expiresat());
        if (left > stage::Ticks::zero() && (!next || left < *next)) next = left;
    }
    if (!next) return;
    // The extra second makes sure that the limit has expired when the timer fires. With limits
    // that end in 40 and 90 seconds, it fires after 41 and then starts again for the other.
    const double seconds = std::chrono::duration<double>(*next).count() + 1;
    _nextLimitReset =
        GetTimerService()->StartTimer(seconds, WhileAlive([this] { FollowLimits(); }), TimeMode::RealTime);
}

bool SelectFriendsPopupController::IsSelected(int userId) const {
    return std::ranges::count(_selected, userId, &BuddyUser::UserId) > 0;
}

bool SelectFriendsPopupController::HasReachedDailyLimit(int userId) const {
    // A friend without an entry has no limit to reach. An entry that has expired no longer counts,
    // even if its count is full.
    const auto* const limit = GetFeature<InboxFeature>()->TryGetUserSendLimit(userId);
    return limit && limit->count() >= limit->limit() &&
           GetService<ServerTimeService>()->TimeLeft(limit->expiresat()) > stage::Ticks::zero();
}

bool SelectFriendsPopupController::IsAvailable(int userId) const {
    // The daily limit applies only to known kinds of gifts; for anything else, each friend is
    // available.
    return !InboxUtils::FindGiftKind(Data()->Gift) || !HasReachedDailyLimit(userId);
}

void SelectFriendsPopupController::Toggle(const BuddyUser& user) {
    // erase_if returns how many it removed. If the friend was selected, this deselects them and
    // adds nothing, so deselecting also works when the list is full.
    if (std::erase_if(_selected, [&](const BuddyUser& other) { return other.UserId == user.UserId; }) == 0 &&
        !IsFull() && IsAvailable(user.UserId))
        _selected.push_back(user);
    Update();
}

void SelectFriendsPopupController::SelectOnly(const std::vector<std::shared_ptr<const BuddyUser>>& users) {
    _selected.clear();
    for (const auto& user : users)
        if (!IsFull()) _selected.push_back(*user);
    Update();
}

void SelectFriendsPopupController::Update() {
    View()->_limits->SetText(std::to_string(_selected.size()) + "/" + std::to_string(Data()->Limit));
    View()->_sendButton->SetInteractable(!_selected.empty());
    OnSelectionChanged.Raise();
}

void SelectFriendsPopupController::Send() {
    // OnSend gets a copy, so changes to _selected while the popup closes don't affect what is
    // sent.
    const std::vector<BuddyUser> chosen = _selected;
    if (!Data()->WaitsForConfirmation) View()->Close();
    if (Data()->OnSend) Data()->OnSend(chosen);
}

}  // namespace Engine
