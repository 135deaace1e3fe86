/*
 * Keeps the player's status points in step with the server and shows popups when they rise, fall
 * or are about to expire. Purchases and rounds raise `StatusPoints` at once, and
 * `ShowAchievements` then asks the server for the full state. Each accepted answer goes through
 * `OnFetched`, which compares it with `_lastPoints` to notice a loss and lets `WatchShield` set
 * timers for the next fetch. `_lastPoints` therefore has to be set before a request and replaced
 * only after the comparison.
 */
#include "game/loyalty/loyalty_feature.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <limits>
#include <ranges>

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/sellable.h"
#include "game/loyalty/loyalty_popups.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataLoyaltyProgramFetch.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(LoyaltyFeatureConfig);

namespace {

using std::chrono::days;
using std::chrono::milliseconds;
using std::chrono::minutes;

constexpr const char* LastPointsKey = "loyaltyLastPoints";
// The name of a preference. It stores how many days the player had left before they could lose points, at the time of
// the last reminder.
constexpr const char* RemindedKey = "LoyaltyRemindedAtDay";
// A number that a count of days doesn't reach in practice, so it can't be mistaken for a reminder
// already shown.
constexpr std::int32_t NotReminded = std::numeric_limits<std::int32_t>::min();
constexpr int RemindedDays = 14;
constexpr std::int16_t RoundPriority = 100;

std::int64_t Milliseconds(stage::Ticks time) { return std::chrono::duration_cast<milliseconds>(time).count(); }

}  // namespace

void LoyaltyFeature::Initialize() {
    _config = GetConfig<LoyaltyFeatureConfig>();
    Keep(GetFeature<GameContentFeature>()->OnGameContentLoaded.Subscribe(
        [this](const pellavo::GameContent& content) { OnGameContentLoaded(content); }));
    Keep(GetSocketService()->Register<pellavo::GameSummaryResponse>([this](const auto& summary) {
        if (summary.Success()) ShowAfterRound(summary.Data());
    }));
    // If the player has left a round early, its summary arrives later as a letter in the inbox.
    Keep(GetFeature<InboxFeature>()->OnGameSummaryReceive.Subscribe(
        [this](const pellavo::GameSummaryResponse& summary, int) { ShowAfterRound(summary); }));
    Keep(GetFeature<InboxFeature>()->OnFeatureFlagReceived.Subscribe([this](const MailMessage& message) {
        if (message.featureType == "userLoyaltyPopup") ShowInfoPopup(PopupDisplayMode::OnTopShowPrevious, true);
    }));
}

// A catalogue without tiers changes nothing: the previous tiers, unlock level and questions stay.
// Otherwise the tiers are replaced as a whole, so don't keep references to a tier across this
// call.
void LoyaltyFeature::OnGameContentLoaded(const pellavo::GameContent& content) {
    if (content.loyaltyprogram().tiers().empty()) return;
    _data = std::make_shared<Engine::LoyaltyData>(content.loyaltyprogram());
    _unlockLevel = content.loyaltyprogram().unlocklevel();
    _faq.clear();
    for (const auto& question : content.clientconfig().loyaltyprogramfaq().questions())
        _faq.push_back({question.question(), question.answer()});
}

bool LoyaltyFeature::IsOpen() const { return GetFeature<UserLevelFeature>()->Userlevel() >= _unlockLevel; }

// The default tier, in use until a catalogue with tiers has arrived, has no `Tier`, and the answer
// is false.
bool LoyaltyFeature::PremiumSupport() const {
    const auto* const tier = CurrentStatusData().Tier;
    return tier && tier->displaycontext().premiumsupport();
}

// Goes through the price bands from the dearest down and uses the first that the pack reaches. For
// a pack of 1999 cents in a band of 10 points, a player at level 1 gets 20 * 10 * 2 = 400 points.
// Rounding the band's price matters because a float such as 4.99 times 100 may fall just short of
// 499.
int LoyaltyFeature::LspByShopPack(const IShopPack& shopPack) const {
    if (!IsOpen()) return 0;
    const int cents = shopPack.PriceInCents();
    for (const auto& band : _config->_lspPerRealMoneyPurchaseConfigs | std::views::reverse)
        // Prices end in 99 cents, so round up to the next dollar.
        if (std::lround(band._realMoney * 100) <= cents)
            return (cents + 1) / 100 * band._lsp * (CurrentStatusData().Level + 1);
    return 0;
}

// The state on the server

void LoyaltyFeature::FetchLoyalty(ResultCallback onComplete) {
    // Has to come before the request, since `OnFetched` compares the answer with this number to
    // find out what was lost while the player was away.
    _lastPoints = stage::Get<stage::Preferences>().GetInt(GetFeature<UserStateFeature>()->OwnKey(LastPointsKey));
    Fetch(std::move(onComplete));
}

void LoyaltyFeature::RefreshData() {
    // Points gained since the last answer become the new basis for comparison. If the player rose
    // from 100 to 180 and the server now says 150, the loss is noticed only because 180 was
    // recorded here.
    SetLastState(StatusPoints);
    Fetch({});
}

void LoyaltyFeature::Fetch(ResultCallback onComplete) {
    // The answer sets new timers, so the old ones mustn't start further requests meanwhile.
    StopTimers();
    GetSocketService()->Emit<pellavo::LoyaltyProgramFetchResponse>(pellavo::LoyaltyProgramFetchRequest(),
        InAnyCase([this, requestNumber = _requestTracker.BeginRequest(), before = StatusPoints,
                      onComplete = std::move(onComplete)](const auto& answer) {
            // An outdated answer is ignored, but `onComplete` still runs. When fetching again, the
            // callback is passed on and this call returns, so that it isn't run twice.
            if (answer.Success() && _requestTracker.IsLatest(requestNumber) && !IsDisposed()) {
                // Fetch again if the player has gained points since the request: this answer doesn't include them.
                if (StatusPoints > before) return Fetch(onComplete);
                OnFetched(answer.Data());
            }
            if (onComplete)
                onComplete(answer.Success() ? Result<>() : Result<>::Failure("[Feature][Loyalty] failed to fetch"));
        }));
}

void LoyaltyFeature::OnFetched(const pellavo::LoyaltyProgramFetchResponse& answer) {
    // Takes the server's number even if it is lower, unlike `CountPurchase` and
    // `ShowAchievements`, which can only raise the points.
    StatusPoints = answer.lsp();
    _statusShieldExpiresAt = answer.statusshieldexpiresat();
    _safetyPointExhausted = answer.safetypointexhausted();
    // The points are already the new ones here, so the tier is the one the player has fallen to.
    // The bar starts at that tier's end at most: after a fall from 620 to 450 in a tier from 100
    // to 500, it runs from 500 to 450.
    if (StatusPoints < _lastPoints && IsOpen())
        ShowProgress(LoyaltyRunoutPopup, std::min(CurrentStatusData().PointsMax, _lastPoints), StatusPoints,
            PopupDisplayMode::OnTopShowPrevious);
    if (_statusShieldExpiresAt > 0) WatchShield();
    // Must follow the comparison above, or no loss would be noticed. It also keeps the same loss
    // from being announced again.
    SetLastState(StatusPoints);
    OnChanged.Raise();
}

// Plans a fetch for the moment the shield expires and reminds the player during the last days
// before it. The reminder timer also just fetches, and the answer leads back here to decide again.
void LoyaltyFeature::WatchShield() {
    const std::int64_t left = Milliseconds(GetService<ServerTimeService>()->TimeLeft(_statusShieldExpiresAt));
    RefreshIn(left, _timer);
    auto& preferences = stage::Get<stage::Preferences>();
    const std::string reminded = GetFeature<UserStateFeature>()->OwnKey(RemindedKey);
    const auto daysLeft = static_cast<std::int32_t>(left / milliseconds(days{1}).count());
    // Days are whole, so 14 days and 23 hours count as 14 and are due for a reminder. With 20 days
    // left, the next check comes in 5 days, when the count is about to drop to 14. Clearing the
    // stored day lets the next countdown remind the player afresh.
    if (daysLeft > RemindedDays) {
        preferences.SetInt(reminded, NotReminded);
        return RefreshIn(left - milliseconds(days{RemindedDays + 1}).count(), _reminderTimer);
    }
    // Shows one reminder for each number of days left, however often the points are fetched that
    // day.
    if (preferences.GetInt(reminded, NotReminded) == daysLeft) return;
    preferences.SetInt(reminded, daysLeft);
    ShowProgress(LoyaltyRemindPopup, CurrentStatusData().PointsMin, StatusPoints, PopupDisplayMode::OnTopShowPrevious);
}

void LoyaltyFeature::RefreshIn(std::int64_t time, TimerPtr& timer) {
    // Wait for at least a minute. Otherwise, if the server's clock is behind this device's, the client would send one
    // request after another.
    const double seconds = static_cast<double>(std::max(time, milliseconds(minutes{1}).count())) / 1000;
    timer = GetTimerService()->StartPerSecondTimer(
        seconds, WhileAlive([this] { RefreshData(); }), {}, false, TimeMode::RealTime);
}

void LoyaltyFeature::StopTimers() {
    // Each pointer is cleared as its timer is stopped, so calling this again does nothing.
    for (TimerPtr* const timer : {&_timer, &_reminderTimer})
        if (*timer) std::exchange(*timer, nullptr)->StopTimer();
}

void LoyaltyFeature::SetLastState(int points) {
    _lastPoints = points;
    stage::Get<stage::Preferences>().SetInt(GetFeature<UserStateFeature>()->OwnKey(LastPointsKey), points);
}

// New points, and popups

void LoyaltyFeature::CountPurchase(const pellavo::ShopPurchaseConsume& purchase) {
    // A higher number here also makes a request under way fetch again, because its answer may lack
    // this purchase.
    StatusPoints = std::max(StatusPoints, purchase.loyalty().newlsp());
    OnChanged.Raise();
}

void LoyaltyFeature::ShowAchievedLoyalty(const pellavo::ShopPurchaseConsume& purchase) {
    if (purchase.has_loyalty()) ShowAchievements(purchase.loyalty().previouslsp(), purchase.loyalty().newlsp());
}

void LoyaltyFeature::ShowAfterRound(const pellavo::GameSummaryResponse& summary) {
    if (summary.has_loyalty())
        ShowAchievements(
            summary.loyalty().previouslsp(), summary.loyalty().newlsp(), PopupDisplayMode::Regular, RoundPriority);
}

// Shows one popup at most: a new tier takes precedence over a safety point. The tier is that of
// `newPoints`, not of `StatusPoints`, so the popup shows what this purchase or round achieved even
// if more points have come in since.
void LoyaltyFeature::ShowAchievements(
    int previousPoints, int newPoints, PopupDisplayMode displayMode, std::int16_t priorityOffset) {
    // Keep the higher number: the player may have gained more points since this purchase or round.
    StatusPoints = std::max(StatusPoints, newPoints);
    const LoyaltyTierData& tier = GetStatusDataByPoints(newPoints);
    if (tier.Level > GetStatusDataByPoints(previousPoints).Level) {
        ShowProgress(LoyaltyReachTierPopup, tier.PointsMin, newPoints, displayMode, priorityOffset);
        OnTierReached.Raise();
    } else if (tier.HasSafetyPointBetween(previousPoints, newPoints)) {
        ShowProgress(LoyaltyReachMilestonePopup, tier.PointsMin, newPoints, displayMode, priorityOffset);
    }
    RefreshData();
    OnChanged.Raise();
}

// Passes on the shield's expiry and the exhausted flag as they are now, so `OnFetched` has to
// update both before it calls this.
void LoyaltyFeature::ShowProgress(
    const char* popup, int from, int to, PopupDisplayMode displayMode, std::int16_t priority) {
    GetPopupService()->Show(Create<LoyaltyPopupController>(LoyaltyProgress{.Popup = popup,
                                .Programme = _data,
                                .From = from,
                                .To = to,
                                .IsExhausted = _safetyPointExhausted,
                                .ShieldExpiresAt = _statusShieldExpiresAt}),
        displayMode, {},
        PopupOptions{.CloseOnBlockerClick = false,
            .WaitsWhileBusy = true,
            .Priority = priority,
            .CloseReaction = PopupCloseReaction::None});
}

// Opened from the loyalty button, the popup doesn't wait while the player is busy. Opened by a
// letter in the inbox, it does.
void LoyaltyFeature::ShowInfoPopup(PopupDisplayMode displayMode, bool waitsForBreak) {
    GetPopupService()->Show(Create<LoyaltyInfoPopupController>(LoyaltyProgress{.Popup = LoyaltyInfoPopup,
                                .Programme = _data,
                                .From = CurrentStatusData().PointsMin,
                                .To = StatusPoints,
                                .IsExhausted = _safetyPointExhausted,
                                .ShieldExpiresAt = _statusShieldExpiresAt}),
        displayMode, {}, PopupOptions{.CloseOnBlockerClick = false, .WaitsWhileBusy = waitsForBreak});
}

void LoyaltyFeature::ShowFAQPopup() {
    GetPopupService()->Show(Create<LoyaltyFAQPopupController>(), PopupDisplayMode::OnTopShowPrevious);
}

}  // namespace Engine
