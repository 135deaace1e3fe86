// The tab with gifts for friends, and the rewards for sending them. It has a menu for each of the three kinds of gifts.
#include <algorithm>

#include "framework/logs/debugger.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/tabs.h"
#include "game/friends/buddy_user.h"
#include "game/friends/share_feature.h"
#include "game/inbox/gift_center_feature.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/system/dates.h"
#include "stage/system/numbers.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

using std::chrono::milliseconds;

// The time between two rewards for the same kind of gift.
constexpr milliseconds Cooldown = std::chrono::minutes{30};
constexpr std::int64_t MostReceivers = 50;

const pellavo::SharedLimits_Limit& SendLimit(const UserStateFeature& state) {
    return state.UserStateBefore().limits().giftsend();
}

// Whether the player has sent all gifts that are allowed today. False if the server has sent no limit.
bool HasSentAll(const UserStateFeature& state) {
    const auto& limit = SendLimit(state);
    return state.UserStateBefore().limits().has_giftsend() && limit.totalcount() >= limit.limit();
}

}  // namespace

class GiftMenuView final : public SubView<> {
public:
    // The name of the kind of gift, such as "coin".
    std::string _giftType;
    stage::Ref<ExtendedButton> _send, _request;
    // The button that claims the reward, the progress towards the reward, and the time until the next one. Only one of
    // them is visible at a time.
    stage::Ref<ClaimButton> _claim;
    stage::Ref<ImageProgressView> _progress;
    stage::Ref<TimerText> _timer;
    stage::Ref<PackageView> _package;

    STAGE_DESCRIBE(GiftMenuView, (SubView<>), _giftType, _send, _request, _claim, _progress, _timer, _package)
};

class GiftMenuController final : public BaseViewController<GiftMenuView> {
    void OnViewLoaded() override;
    void Update();
    void ClaimReward(const RewardCallback& onAnswer);
    void ChooseFriends();
    void Send(const std::vector<BuddyUser>& friends);
    void ShareRequest();

    // Returns when the cooldown ends, as Unix time in milliseconds, or 0 if there is no cooldown. The end is stored on
    // the device, so that the cooldown continues after a restart.
    std::int64_t CooldownEnd(const std::string& key) const;
    void BeginCooldown(const std::string& key) const;
    // Deletes the stored cooldown when it ends, even if the inbox is closed by then. Does nothing if it has already
    // ended: CooldownEnd ignores the stored value.
    void ForgetCooldown(const std::string& key) const;

    ItemType Gift() const { return InboxUtils::GetGiftType(View()->_giftType); }
    std::string CooldownKey() const {
        return GetFeature<UserStateFeature>()->OwnKey(stage::EnumName(Gift()) + "Timer");
    }

    bool _isClaiming = false;
};

REGISTER_SCREEN(GiftMenuView, GiftMenuController);

void GiftMenuController::OnViewLoaded() {
    const auto view = View();
    Keep(GetFeature<GiftCenterFeature>()->OnGoalChanged.Subscribe([this](ItemType) { Update(); }));
    Keep(GetFeature<UserStateFeature>()->OnLimitsChanged.Subscribe([this] { Update(); }));
    Keep(view->_send->OnClick.Subscribe([this] { ChooseFriends(); }));
    Keep(view->_request->OnClick.Subscribe([this] { ShareRequest(); }));
    view->_request->GetObject().SetActive(GetFeature<ShareFeature>()->IsFacebookShareEnabled());
    Keep(view->_claim->WhenPressed(
        *this, *view->_package, [this](const RewardCallback& onAnswer) { ClaimReward(onAnswer); },
        [this] {
            // Remove the reward: the countdown appears in its place.
            View()->_package->Clear();
            _isClaiming = false;
            Update();
        }));
    ForgetCooldown(CooldownKey());
    Update();
}

void GiftMenuController::Update() {
    const auto view = View();
    view->_send->SetInteractable(!HasSentAll(*GetFeature<UserStateFeature>()));
    if (_isClaiming) return;

    const std::int64_t cooldownEnd = CooldownEnd(CooldownKey());
    const MessageLimit goal = GetFeature<GiftCenterFeature>()->GetGoal(Gift());
    const bool isOnCooldown = cooldownEnd > 0;
    view->_timer->GetObject().SetActive(isOnCooldown);
    if (isOnCooldown) CountDownTo(view->_timer, cooldownEnd, WhileAlive([this] { Update(); }));
    view->_claim->GetObject().SetActive(!isOnCooldown && goal.IsReached());
    view->_claim->SetInteractable(true);
    view->_progress->GetObject().SetActive(!isOnCooldown && !goal.IsReached());
    view->_progress->SetProgress(static_cast<float>(goal.Count), static_cast<float>(goal.Limit));
}

void GiftMenuController::ClaimReward(const RewardCallback& onAnswer) {
    _isClaiming = true;
    // Don't use WhileAlive: the cooldown must begin even if the player closes the inbox before the answer arrives.
    GetFeature<GiftCenterFeature>()->Claim(Gift(), InAnyCase([this, key = CooldownKey(), onAnswer](const auto& reward) {
        if (reward) BeginCooldown(key);
        else _isClaiming = false;
        if (reward && !IsDisposed()) View()->_claim->GetObject().Hide();
        onAnswer(reward);
    }));
}

std::int64_t GiftMenuController::CooldownEnd(const std::string& key) const {
    const auto stored = stage::ReadNumber<std::int64_t>(stage::Get<stage::Preferences>().GetString(key, "0"));
    const stage::UtcTime end = stage::YearOne + stage::Ticks(stored.value_or(0) & ~stage::UtcMark);
    const auto left = end - GetService<ServerTimeService>()->GetUtcTime();
    // Ignore a cooldown that is longer than possible: the clock was ahead when it began.
    if (left <= left.zero() || left > Cooldown) return 0;
    return std::chrono::ceil<milliseconds>(end.time_since_epoch()).count();
}

void GiftMenuController::BeginCooldown(const std::string& key) const {
    const stage::UtcTime end = GetService<ServerTimeService>()->GetUtcTime() + Cooldown;
    stage::Get<stage::Preferences>().SetString(key, std::to_string(stage::TicksSinceYearOne(end) | stage::UtcMark));
    ForgetCooldown(key);
}

void GiftMenuController::ForgetCooldown(const std::string& key) const {
    const std::int64_t end = CooldownEnd(key);
    if (end == 0) return;
    const std::chrono::duration<double> left = GetService<ServerTimeService>()->TimeLeft(end);
    GetTimerService()->StartTimer(
        left.count(), stage::InAnyCase([key] { stage::Get<stage::Preferences>().Delete(key); }), TimeMode::RealTime);
}

void GiftMenuController::ChooseFriends() {
    const auto& limit = SendLimit(*GetFeature<UserStateFeature>());
    const std::int64_t left = limit.limit() == 0 ? MostReceivers : limit.limit() - limit.totalcount();
    GetFeature<InboxFeature>()->ShowSelectFriendsPopup(Gift(), std::clamp<std::int64_t>(left, 0, MostReceivers),
        WhileAlive([this](const std::vector<BuddyUser>& chosen) { Send(chosen); }));
}

void GiftMenuController::Send(const std::vector<BuddyUser>& friends) {
    MailRequest mail{.Type = "gift", .GiftType = View()->_giftType};
    std::vector<std::string> names;
    for (const BuddyUser& receiver : friends) {
        mail.Receivers.push_back(receiver.UserId);
        names.push_back(receiver.Name);
    }
    const std::string message = InboxUtils::GetSendMessage(Gift(), names);
    GetFeature<InboxFeature>()->SendRequest(mail, InAnyCase([this, message](const Result<>& sent) {
        if (sent.Success()) GetService<ToasterService>()->ShowResult("ToasterInbox", message);
        else GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    }));
}

void GiftMenuController::ShareRequest() {
    View()->_request->SetInteractable(false);
    GetFeature<ShareFeature>()->ShareFacebook("currency", "request", std::to_string(InboxUtils::GetGiftTypeId(Gift())),
        WhileAlive([this](const Result<>&) { View()->_request->SetInteractable(true); }));
}

class GiftsTabContentView final : public BaseTabContentView<> {
public:
    // Shown when the player has sent all gifts that are allowed today.
    stage::Ref<stage::Object> _limitText;
    stage::Ref<stage::CanvasGroup> _giftTabCanvas;
    STAGE_DESCRIBE(GiftsTabContentView, (BaseTabContentView<>), _limitText, _giftTabCanvas)
};

class GiftsController final : public BaseTabController<GiftsTabContentView> {
    void OnViewLoaded() override {
        Keep(GetFeature<UserStateFeature>()->OnLimitsChanged.Subscribe([this] { CheckLimits(); }));
        CheckLimits();
        // Disable the tab while gifts are being sent.
        const auto rest = [this] {
            View()->_giftTabCanvas->SetInteractable(!GetFeature<InboxFeature>()->IsWaitingSendResponse());
        };
        Keep(GetFeature<InboxFeature>()->OnWaitingSendResponse.Subscribe(rest));
        rest();
    }
    void CheckLimits() { View()->_limitText->SetActive(HasSentAll(*GetFeature<UserStateFeature>())); }
};

REGISTER_SCREEN(GiftsTabContentView, GiftsController);

}  // namespace Engine
