/*
 * Keeps the current season up to date and opens the popups that belong to it. A season is fetched
 * in two steps: the server's answer becomes `_season` at once, and its configuration, which names
 * the popups, follows later. Code that shows something therefore checks IsCurrentSeasonLoaded
 * first, while points and passes are counted without it. The timer `_end` drives the change of
 * seasons, and it also marks that a fetch has led to a watched season or a planned retry. Claims
 * go to the server, and OnActiveSeasonUpdated tells listeners about the changes.
 */
#include "game/season/highway_pass_feature.h"

#include "content/gcMain.pb.h"
#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/fetch_between_trades.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/purchase_result.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/season/pass_popup.h"
#include "game/season/pass_purchase.h"
#include "game/season/season_popups.h"
#include "game/session/bingo_actions.h"
#include "game/session/generic_info_popup.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdHighwayPassClaimRewards.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(HighwayPassConfig);

namespace {

constexpr const char* SeenSeasonKey = "HighwayPassId";
// Milliseconds. `AfterSeasonsEnd`: from the letter about the end of a season until that season is fetched.
// `BetweenSeasons`: until the next attempt to fetch a season, if none is running.
constexpr std::int64_t AfterSeasonsEnd = 5000, BetweenSeasons = 10'000;
// Show the popup about the end of a season before the one that announces the next season.
constexpr std::int16_t EndPriority = 300, AnnouncementPriority = 200;

}  // namespace

void HighwayPassFeature::Initialize() {
    _config = GetConfig<HighwayPassConfig>();
    GetService<IActionService>()->BindAction(BingoActions::ShowHighwayPassPopup,
        [this](bool showPurchasePopup, ResultCallback done) { ShowMainPopup(showPurchasePopup, std::move(done)); });
    // A fetch that succeeds while the pass is still disabled starts no timer, so `_end` is null
    // when the player reaches the minimal level. If that level is 10, reaching it fetches the
    // season, and reaching level 11 doesn't fetch it again once the timer runs.
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int level) {
        // Fetch the season when the player reaches the level that unlocks it. Even if it was fetched at a lower level,
        // it couldn't be shown then.
        if (level >= GetMinimalLevel() && !_end) FetchActiveSeason();
    }));
    // Fetch the season again when the player reaches another level tier, because the prizes depend on the tier.
    Keep(GetFeature<LevelTierFeature>()->OnLevelTierChanged.Subscribe([this](const auto&, const auto*) {
        if (_end) FetchActiveSeason();
    }));
    // Both kinds of letter are handled alike. `hasRewards` is copied into the handler, because the
    // loop variable is gone when a letter is shown.
    for (const auto& [type, hasRewards] :
        {std::pair("highwayPassSeasonEndWithRewards", true), {"highwayPassSeasonEndNoRewards", false}})
        GetFeature<InboxFeature>()->Kind(type).Show = [this, hasRewards](const InboxFeature::Letter& letter, int,
                                                          const ResultCallback& onComplete) {
            HandleSeasonEnd(*letter, hasRewards, onComplete);
        };
}

void HighwayPassFeature::OnDispose() {
    if (_end) _end->StopTimer();
}

int HighwayPassFeature::GetMinimalLevel() const {
    return GetFeature<GameContentFeature>()->GameContent().clientconfig().highwaypassminlevel();
}

bool HighwayPassFeature::IsEnabled() const {
    return _config->IsEnabled && GetService<ABTestingService>()->FlagEnabled("highway_pass_feature") &&
           GetFeature<UserLevelFeature>()->Userlevel() >= GetMinimalLevel();
}

// Never negative, so callers can compare with 0 to see whether the season is over. Parts of a
// millisecond are dropped: half a millisecond counts as 0.
std::int64_t HighwayPassFeature::TimeLeft() const {
    using std::chrono::milliseconds;
    const auto left = _season ? GetService<ServerTimeService>()->TimeLeft(_season->EndsAt()) : stage::Ticks::zero();
    return std::max<std::int64_t>(std::chrono::duration_cast<milliseconds>(left).count(), 0);
}

// Seasons

void HighwayPassFeature::Load(const std::string& seasonId, SeasonCallback onLoaded) {
    // An empty id asks for the current season, and only that one replaces `_season`. A season that
    // is fetched by its id, such as the one in a letter, goes to the callback alone.
    pellavo::HighwayPassIntroRequest request;
    request.set_highwaypassid(seasonId);
    FetchBetweenTrades<pellavo::HighwayPassIntroResponse>(GetFeature<TradeFeature>(), GetSocketService(), request,
        WhileAlive([this, isActive = seasonId.empty(), onLoaded = std::move(onLoaded)](const auto& answer) {
            // An answer without a season isn't a failure: the callback then gets a successful
            // result and a null season. Callers have to check the season, not just the result.
            if (answer.Failed() || !answer.Data().has_userhighwaypass()) return onLoaded(answer, nullptr);
            // Points that are still pending in the inventory belong to the running season, so a
            // season fetched by its id gets 0.
            const std::int64_t onTheirWay =
                isActive ? GetService<InventoryBingoService>()->PendingAmount(ItemType::HighwayPassPoints) : 0;
            const auto season =
                std::make_shared<HighwayPassSeason>(answer.Data(), _config->StartLevelIndex, onTheirWay);
            FindShopPacks(*season);
            if (isActive) {
                // Taking over the configuration keeps IsCurrentSeasonLoaded true while the same
                // season is refreshed, and LoadConfiguration can then answer at once. If the old
                // object has none yet, null is copied and the configuration is loaded as usual.
                if (_season && _season->Id() == season->Id()) season->Configuration = _season->Configuration;
                // Close the road of the previous season, which the player may be looking at.
                else CloseHwpPopup();
                // Replace the season before its configuration is loaded, so that it counts points that arrive in the
                // meantime.
                _season = season;
            }
            LoadConfiguration(season, onLoaded);
        }));
}

// An empty name means that there is no pack to look for, and isn't logged. A name that the
// catalogue doesn't know is logged. The pack is null in both cases.
void HighwayPassFeature::FindShopPacks(HighwayPassSeason& season) const {
    const auto content = GetFeature<GameContentFeature>();
    const auto find = [&](const std::string& hri) -> const GameContentShopPack* {
        if (hri.empty()) return nullptr;
        const GameContentShopPack* const pack = content->TryGetShopPackByHri(hri);
        if (!pack) Debugger::LogError("[Feature][HWP] failed to find ShopPack", hri);
        return pack;
    };
    season.GoldenShopPack = find(season.Intro().highwaypass().shoppack());
    season.DiamondShopPack = find(season.Intro().highwaypass().premiumshoppack());
}

// Passes the season on only together with a configuration, so callbacks may use it without another
// check. If loading fails, the object can still be `_season`, but IsCurrentSeasonLoaded stays
// false.
void HighwayPassFeature::LoadConfiguration(const std::shared_ptr<HighwayPassSeason>& season, SeasonCallback onLoaded) {
    if (season->Configuration) return onLoaded({}, season);
    GetAssetBundlesService()->LoadAsset<HighwayPassSeasonConfig>(season->Intro().highwaypass().asset().name(),
        WhileAlive([season, onLoaded = std::move(onLoaded)](const Result<HighwayPassSeasonConfig>& configuration) {
            season->Configuration = configuration.SharedData();
            onLoaded(configuration, season->Configuration ? season : nullptr);
        }));
}

// Calls `onComplete` with the result of the fetch whichever branch is taken, so a success doesn't
// mean that the season can be shown. If the pass is disabled, a successful fetch announces nothing
// and starts no timer.
void HighwayPassFeature::FetchActiveSeason(ResultCallback onComplete) {
    Load("", [this, onComplete = std::move(onComplete)](const Result<>& result, const auto& season) {
        // Another fetch may have replaced this season by a newer one, whose configuration is still loading.
        if (season && season == _season && IsEnabled()) {
            AnnounceSeason();
            WatchEnd();
            OnActiveSeasonUpdated.Raise();
        } else if (result.Failed()) {
            // WatchEnd fetches the season again: after a few seconds if no season is running, or else after the end of
            // the current one.
            WatchEnd();
        }
        if (onComplete) onComplete(result);
    });
}

// Needs `_season` with its configuration. The id is saved before the popup is shown, so later
// fetches of the same season, for example after a change of tier, don't announce it again.
void HighwayPassFeature::AnnounceSeason() {
    auto& preferences = stage::Get<stage::Preferences>();
    if (preferences.GetString(SeenSeasonKey) == _season->Id()) return;
    preferences.SetString(SeenSeasonKey, _season->Id());
    preferences.Save();
    const auto popup = Create<HwpIntroPopupController>();
    popup->SetConfigAssetName(_season->Configuration->IntroPopup);
    GetPopupService()->Show(popup, PopupOptions{.AllowedStates = {StateId::Lobby},
                                       .WaitsWhileBusy = true,
                                       .Priority = AnnouncementPriority,
                                       .CloseReaction = PopupCloseReaction::None});
}

// Runs in two phases, and `left` tells the callback which one has passed. With 60,000 ms left, the
// timer waits for the end, closes the popup and calls this method again. Now `left` is 0, so it
// waits 10,000 ms and fetches. If the server still returns the old season, the second phase
// repeats.
void HighwayPassFeature::WatchEnd() {
    if (_end) _end->StopTimer();
    const std::int64_t left = TimeLeft();
    _end = GetTimerService()->StartTimerMs(left > 0 ? left : BetweenSeasons, WhileAlive([this, left] {
        if (left == 0) {
            // This timer has run out. Clear it first, so that the WatchEnd after the fetch has no
            // old timer to stop.
            _end.reset();
            return FetchActiveSeason();
        }
        CloseHwpPopup();
        OnActiveSeasonUpdated.Raise();
        WatchEnd();
    }),
        TimeMode::RealTime);
}

void HighwayPassFeature::HandleSeasonEnd(const MailMessage& letter, bool hasRewards, ResultCallback onComplete) {
    // Lets the code below answer without checking for an empty callback. Both lambdas hold a copy,
    // because they run after this method has returned.
    const auto answer = [onComplete = std::move(onComplete)](const Result<>& result) {
        if (onComplete) onComplete(result);
    };
    // Copies the letter's id, as the reference to the letter may no longer be valid when the
    // season arrives.
    const auto show = [this, letterId = letter.id, hasRewards, answer](const Result<>& result, const auto& season) {
        if (!season) return answer(Result<>::Failure("HWP some seasons not loaded, old: " + result.ToString()));
        const auto popup = Create<HighwayPassSeasonEndPopupController>(
            SeasonEnd{.Season = season, .LetterId = letterId, .HasRewards = hasRewards});
        popup->SetConfigAssetName(season->Configuration->EndSeasonPopup);
        GetPopupService()->Show(popup, PopupDisplayMode::Regular, answer,
            PopupOptions{.AllowedStates = {StateId::Lobby},
                .AllowedClosingByHotkey = false,
                .CloseOnBlockerClick = false,
                .WaitsWhileBusy = true,
                .Priority = EndPriority,
                .CloseReaction = PopupCloseReaction::None});
        // Loading the old season by its id has left `_season` alone, so the next season has to be
        // fetched separately.
        FetchActiveSeason();
    };
    // IsEnabled is checked after the wait, not before it. If the pass is disabled by then, the
    // letter is answered with success and no popup is shown.
    GetTimerService()->StartTimerMs(AfterSeasonsEnd,
        WhileAlive([this, id = letter.Record->highwaypassid(), show, answer] {
            if (IsEnabled()) Load(id, show);
            else answer({});
        }),
        TimeMode::RealTime);
}

// Points and prizes

void HighwayPassFeature::OnDepositedHighwayPassPoints(const pellavo::ItemCurrency& points) {
    if (!IsEnabled()) return;
    // If there is no season yet, fetch it: the server's answer will include these points.
    if (!_season) return FetchActiveSeason();
    // The points count even while the configuration is still loading. The invitation has to wait
    // for it, because InviteToBuyLanes reads its content from there.
    const bool isLastLevel = _season->AddPoints(points.amount());
    if (isLastLevel && IsCurrentSeasonLoaded() && _season->HasPassForSale()) InviteToBuyLanes();
    OnActiveSeasonUpdated.Raise();
}

void HighwayPassFeature::InviteToBuyLanes() {
    const auto popup = Create<GenericInfoPopupController>();
    popup->Init(_season->Configuration->BuyLanesCRM);
    // The main popup follows when the invitation closes. The subscription is a member because it
    // has to outlive this method.
    _invitation = popup->OnClose.Subscribe([this](PopupControllerBase&) { ShowMainPopup(); });
    // `visit` is fixed when the lambda is created. If the state number is 7 now, the popup may
    // open at the end of this game, but not at the end of a later one, where the number differs.
    // The lobby has no such condition.
    const auto isSameVisit = [visit = PopupOptions::CurrentStateNumber()] {
        return PopupOptions::CurrentStateNumber() == visit;
    };
    GetPopupService()->Show(popup, PopupOptions{.AllowedStates = {StateId::Lobby, {StateId::EndGame, isSameVisit}},
                                       .WaitsWhileBusy = true,
                                       .CloseReaction = PopupCloseReaction::None});
}

// Needs a current season. It is handed over as a shared pointer, so the claim ends on this object
// even if `_season` is replaced before the server answers.
void HighwayPassFeature::ClaimReward(int level, Lane lane, RewardCallback onComplete) {
    Claim(_season->MakeClaimRequest(level, lane), _season, std::move(onComplete));
}

void HighwayPassFeature::ClaimRemainingRewards(
    const std::shared_ptr<HighwayPassSeason>& season, RewardCallback onComplete) {
    const auto request = season->MakeClaimAllRequest();
    // With nothing left to claim, the caller gets an empty reward at once, and no request is sent.
    if (request.claimlevels().empty()) return onComplete(GetService<InventoryBingoService>()->Grant({}));
    Claim(request, season, std::move(onComplete));
}

void HighwayPassFeature::Claim(const pellavo::HighwayPassClaimRewardsRequest& request,
    std::shared_ptr<HighwayPassSeason> season, RewardCallback onComplete) {
    // The serialized request identifies the claim: the same level and lane give the same key. If
    // Begin returns false, no request is sent, and `onComplete` has already been handed to
    // `_claims`. Each Begin that returns true needs one End, so both paths of the answer call it,
    // with null for a failure.
    const std::string claim = request.SerializeAsString();
    if (!_claims.Begin(claim, std::move(onComplete))) return;
    GetFeature<TradeFeature>()->Emit<pellavo::HighwayPassClaimRewardsResponse>(
        request, InAnyCase([this, request, season = std::move(season), claim](const auto& answer) {
            if (answer.Failed()) {
                Debugger::Log("[Feature][HWP] Failed to claim reward", request.ShortDebugString());
                return _claims.End(claim, nullptr);
            }
            // Mark the prizes as claimed before the event is raised, so that listeners already see
            // them as taken.
            season->AddClaimedRewards(answer.Data());
            // If the season has been fetched again in the meantime, `_season` is a new object. It needs the claimed
            // prizes, too.
            if (_season && _season != season && _season->Id() == season->Id())
                _season->AddClaimedRewards(answer.Data());
            const auto reward =
                GetService<InventoryBingoService>()->Grant(HighwayPassSeason::ReceivedItems(answer.Data()));
            OnActiveSeasonUpdated.Raise();
            _claims.End(claim, reward);
        }));
}

// Passes

void HighwayPassFeature::OnDepositedPass(Lane lane, const pellavo::Item& pass) {
    // A pass can arrive for a season other than the current one. It mustn't open a lane here, and
    // neither must an item with an amount of 0.
    if (!_season || _season->Id() != pass.id() || pass.amount() <= 0) return;
    _season->Open(lane);
    OnActiveSeasonUpdated.Raise();
}

void HighwayPassFeature::ShowPurchasePopup() {
    // Returns silently if there is nothing to sell: the season isn't loaded, it is over, or no
    // pass is left to buy.
    if (!IsCurrentSeasonLoaded() || TimeLeft() == 0 || !_season->HasPassForSale()) return;
    const auto popup = Create<HighwayPassPurchasePopupController>();
    popup->SetConfigAssetName(_season->Configuration->PuchasePopup);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void HighwayPassFeature::ShowPurchasedPass(std::shared_ptr<PendingReward> pass, Lane lane) {
    if (!IsCurrentSeasonLoaded()) {
        // Deposit the pass without a popup if the current season can't be shown: a new one may have begun whose
        // configuration isn't loaded yet.
        return pass->Deposit();
    }
    // The popup gets its own shared pointer to the configuration, which therefore stays valid if a
    // new season replaces `_season` while the popup is open.
    const auto& configuration = *_season->Configuration;
    const auto popup = Create<HwpPurchaseConfirmationPopupController>(
        PurchasedPass{.Reward = std::move(pass), .Configuration = _season->Configuration, .Lane = lane});
    popup->SetConfigAssetName(lane == Lane::Golden ? configuration.PurchaseConfirmationPopup
                                                   : configuration.PurchaseDiamondConfirmationPopup);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.AllowedClosingByHotkey = false, .CloseOnBlockerClick = false});
}

// The main popup

void HighwayPassFeature::ShowMainPopup(bool showPurchasePopup, ResultCallback onShowComplete) {
    if (!IsCurrentSeasonLoaded()) {
        if (onShowComplete) onShowComplete(Result<>::Failure("no season is loaded"));
        return;
    }
    const auto popup = Create<HighwayPassPopupController>();
    popup->SetConfigAssetName(_season->Configuration->MainPopup);
    popup->ShowsPurchasePopup = showPurchasePopup;
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, std::move(onShowComplete),
        PopupOptions{.CloseOnBlockerClick = false, .Priority = AnnouncementPriority});
    // CloseHwpPopup and the tutorials recognize the main popup by this id. Opening it again
    // overwrites the id, so they refer to the latest one.
    _mainPopupId = popup->Id();
}

void HighwayPassFeature::CloseHwpPopup() {
    // Forgets the id before closing, so a second call, even one made during the closing, does
    // nothing.
    if (_mainPopupId != NoPopup) GetPopupService()->Close(std::exchange(_mainPopupId, NoPopup));
}

void HighwayPassFeature::OnHighwayPassPopupLoadedOrUpdated(
    stage::Ref<stage::RectTransform> activateButton, stage::Ref<stage::RectTransform> firstClaimTarget) {
    // Explains nothing while another popup covers the road, or once the season is over. The later
    // calls, when the popup is updated, can still show what was skipped.
    if (!_season || TimeLeft() == 0 || GetPopupService()->GetTopActivePopupId() != _mainPopupId) return;
    ShowTutorial("highway_bottom_screen", {});
    if (_season->ForSale(Lane::Golden)) ShowTutorial("highway_unlock_premium_lane_button", activateButton);
    // Only for players who have reached a level but haven't claimed a prize in this season.
    if (_season->CurrentLevel() > 0 && _season->Intro().userhighwaypass().claimedlevels().empty())
        ShowTutorial("highway_claim_on_first_level", firstClaimTarget);
}

void HighwayPassFeature::ShowTutorial(const std::string& tooltipId, stage::Ref<stage::RectTransform> target) {
    // The main popup reports each update, so remember the tooltip before showing it, or else it
    // would be queued again. The set lasts as long as this object.
    if (!_shownTutorials.insert(tooltipId).second) return;
    TooltipQueueData tooltip{.TooltipId = tooltipId, .Priority = 1};
    if (target) tooltip.HighlightedElements = {target};
    GetFeature<TooltipFeature>()->ShowTooltip(std::move(tooltip));
}

}  // namespace Engine
