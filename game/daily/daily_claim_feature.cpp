/*
 * Keeps the times and wheels of the daily rewards, shows their popups and claims them from the
 * server. Init and each player state change fetch an answer, which OnFetched stores and turns into
 * the daily wheel and `_data`; Update then merges the times and raises OnDailyClaimUpdated. Claims
 * of daily rewards go through TradeFeature and pass their new times to the same Update before they
 * call back. Initialize must come before GetDailyClaimVcData, which reads `_config`. While `_data`
 * is null, Update does nothing and ShowDailyClaim reports a failure.
 */
#include "game/daily/daily_claim_feature.h"

#include <algorithm>

#include "content/gcLoyaltyProgram.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/time_utils.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/daily/daily_claim_info_popup.h"
#include "game/daily/daily_claim_popup.h"
#include "game/daily/spin_reward_popup.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataDailyClaimClaimDaily.pb.h"
#include "protocol/cmdDataDailyClaimClaimSpin.pb.h"
#include "protocol/cmdDataDailyClaimClaimVc.pb.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"
#include "protocol/cmdDataGoldenSpinClaim.pb.h"
#include "protocol/cmdDataGoldenSpinFetch.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"

namespace Engine {

STAGE_REGISTER(DailyClaimConfig);

namespace {

// A template because the daily and the golden wheel come as different message types with the same
// fields. Each prize is copied out of the message, so the wheel doesn't depend on the answer
// staying alive.
template <class TSpins>
WheelOfFortuneData MakeWheel(const TSpins& spins, DailyClaimState state) {
    WheelOfFortuneData wheel{.DailyClaimState = state};
    for (const auto& spin : spins)
        wheel.Spins.push_back({spin.slice(), std::make_shared<pellavo::Items>(spin.package().items())});
    return wheel;
}

// Only the first entry counts, and an empty list is worth 0.
std::int64_t FirstAmount(const pellavo::CurrencyContainer& currency) {
    return currency.data().empty() ? 0 : currency.data(0).amount();
}

template <class TAnswer>
SpinResponse MakeSpin(const TAnswer& answer, std::shared_ptr<PendingReward> reward) {
    return {.RolledIndex = answer.rolledindex(), .FinalAmount = answer.finalamount(), .Reward = std::move(reward)};
}

}  // namespace

// Searches by the slice number, not by the position in the list. The result is null if no spin has
// that number, and otherwise belongs to the wheel, so it must not outlive it.
const pellavo::Items* WheelOfFortuneData::FindPrize(int slice) const {
    const auto found = std::ranges::find(Spins, slice, &SpinData::Slice);
    return found == Spins.end() ? nullptr : found->Prize.get();
}

void DailyClaimFeature::Initialize() {
    _config = GetConfig<DailyClaimConfig>();
    GetService<IActionService>()->BindAction(
        BingoActions::ShowDailyClaim, [this](const ResultCallback& done) { ShowDailyClaim(done); });
    // Fetch the daily rewards through TradeFeature, which waits until no claim or purchase is under way. Otherwise,
    // this answer might be older than the answer to a claim, and undo its changes.
    Keep(GetSocketService()->Register<pellavo::PlayerStateChange>([this](const auto&) {
        GetFeature<TradeFeature>()->Emit<pellavo::DailyClaimFetchResponse>(
            pellavo::DailyClaimFetchRequest(), WhileAlive([this](const auto& answer) {
                // A failed answer leaves the data as it was.
                if (answer.Success()) OnFetched(answer.SharedData());
            }));
    }));
}

void DailyClaimFeature::Init(ResultCallback onComplete) {
    // Sent directly, without TradeFeature. The caller hears of success and failure alike, and on
    // success the data is already in place by then.
    GetSocketService()->Emit<pellavo::DailyClaimFetchResponse>(
        pellavo::DailyClaimFetchRequest(), WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Success()) OnFetched(answer.SharedData());
            onComplete(answer);
        }));
}

void DailyClaimFeature::OnFetched(const std::shared_ptr<const pellavo::DailyClaimFetchResponse>& answer) {
    _answer = answer;
    _dailyWheel = MakeWheel(answer->dailyspinrpg().spins(), DailyClaimState::DailySpin);
    // Begin with new data, so that Update compares with none of the times from an earlier fetch.
    // An answer without daily claims clears the data, which turns the daily popup off.
    _data = answer->has_dailyclaim() ? std::make_unique<DailyClaimData>() : nullptr;
    if (_data) Update(answer->dailyclaim());
}

void DailyClaimFeature::Update(const pellavo::SharedDailyClaim& dailyClaim) {
    if (!_data) return;
    // Claim times can only move later here, so an answer with older times can't make a claimed
    // reward available again. If the next spin is stored as 5000, an answer of 3000 changes
    // nothing, while 8000 replaces it. The loss time and the day below are simply taken over.
    const auto postpone = [](std::int64_t& time, std::int64_t told) { time = std::max(time, told); };
    postpone(_data->NextVcClaimAt, dailyClaim.nextvcclaimat());
    postpone(_data->NextSpinAt, dailyClaim.nextspinat());
    postpone(_data->NextDailyClaimAt, dailyClaim.nextdailyclaimat());
    _data->NextDailyRetentionLossAt = dailyClaim.nextdailyretentionlossat();
    _data->NextDailyClaimDay = dailyClaim.nextdailyclaimday();
    OnDailyClaimUpdated.Raise(*_data);
}

void DailyClaimFeature::FetchGoldenSpin(ResultCallback onComplete) {
    GetSocketService()->Emit<pellavo::GoldenSpinFetchResponse>(
        pellavo::GoldenSpinFetchRequest(), WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            // On failure, the wheel and the shop pack of the last successful fetch remain.
            if (answer.Success()) {
                _goldenWheel = MakeWheel(answer.Data().rpg().spins(), DailyClaimState::GoldenSpin);
                _goldenShopPack = answer.Data().shoppack();
            }
            onComplete(answer);
        }));
}

const pellavo::DailyClaimFetchResponse_DailyCalendar& DailyClaimFeature::DailyCalendar() const {
    // Before the first fetch this is the empty calendar of the default message, so callers needn't
    // check for null. Don't hold on to the reference across a fetch, which replaces `_answer`.
    return (_answer ? *_answer : pellavo::DailyClaimFetchResponse::default_instance()).dailycalendar();
}

DailyClaimVcData DailyClaimFeature::GetDailyClaimVcData() const {
    const auto inventory = GetService<InventoryBingoService>();
    DailyClaimVcData data;
    data.DefaultCoins = _config->DefaultDailyCoins;
    data.DefaultCredits = _config->DefaultDailyBingoCredits;
    // The inventory's amount includes the default, so the bonus is what exceeds it: with a default
    // of 100 and an amount of 150, it is 50. An amount of 80 gives 0, not -20, so the total can't
    // fall below the default for this reason.
    data.CollectionBonusCoins =
        std::max<std::int64_t>(inventory->GetAmount(ItemType::DailyCoin)->GetAmount() - data.DefaultCoins, 0);
    data.CollectionBonusCredits =
        std::max<std::int64_t>(inventory->GetAmount(ItemType::DailyBingoCredit)->GetAmount() - data.DefaultCredits, 0);
    // Without a loyalty tier, and likewise without an answer below, these bonuses keep their
    // initial values.
    if (const auto* const tier = GetFeature<LoyaltyFeature>()->CurrentStatusData().Tier) {
        data.LoyaltyBonusCoins = tier->displaycontext().dailycoinsbonusamount();
        data.LoyaltyBonusCredits = tier->displaycontext().dailybingocreditsbonusamount();
    }
    if (_answer) {
        const auto& currencies = _answer->dailyvc().leveltierpackage().items().container().currencies();
        data.LevelBonusCoins = FirstAmount(currencies.coins());
        data.LevelBonusCredits = FirstAmount(currencies.bingocredits());
    }
    // With a default of 100 and bonuses of 50, 20 and 10, the final amount is 180.
    data.FinalCoins = data.DefaultCoins + data.CollectionBonusCoins + data.LoyaltyBonusCoins + data.LevelBonusCoins;
    data.FinalCredits =
        data.DefaultCredits + data.CollectionBonusCredits + data.LoyaltyBonusCredits + data.LevelBonusCredits;
    return data;
}

std::int64_t DailyClaimFeature::MillisecondsUntil(std::int64_t time) const {
    const stage::Ticks left = GetService<ServerTimeService>()->TimeLeft(time);
    // Rounded up, so 0.2 milliseconds still count as 1 and a countdown doesn't show zero too
    // early.
    return std::chrono::ceil<std::chrono::milliseconds>(left).count();
}

// Popups

void DailyClaimFeature::ShowDailyClaim(const ResultCallback& onComplete) {
    if (!_data) {
        if (onComplete) onComplete(Result<>::Failure("this player has no daily rewards yet"));
        return;
    }
    if (GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby)) return ShowDailyClaimPopup(onComplete);
    // The popup is allowed only in the lobby, so go there first. If that fails, no popup opens and
    // the caller gets the failure of the move.
    GetFeature<LobbyRoomFeature>()->GoToLobby(WhileAlive([this, onComplete](const Result<>& arrived) {
        if (arrived.Success()) ShowDailyClaimPopup(onComplete);
        else if (onComplete) onComplete(arrived);
    }));
}

void DailyClaimFeature::ShowDailyClaimPopup(const ResultCallback& onComplete) const {
    GetPopupService()->Show(Create<DailyClaimPopupController>(), PopupDisplayMode::Regular, onComplete,
        PopupOptions{.AllowedStates = {StateId::Lobby},
            .PopupMusic = "music_dailyclaim",
            .AllowedClosingByHotkey = false,
            .IsBlockerTransparent = true,
            .CloseOnBlockerClick = false,
            .CreateBlocker = false});
}

void DailyClaimFeature::ShowDailyClaimInfoPopup(LevelTierLoyaltyBonusType bonusType) {
    // Don't open a second popup: the first one waits until the box office or the wheel has appeared, and the player may
    // press again in the meantime.
    if (const auto open = _infoPopup.lock(); open && open->State() != PopupState::Closed) return;
    const auto popup = Create<DailyClaimInfoPopupController>(bonusType);
    // Held weakly, so this feature doesn't keep a popup alive after its use. Once it is closed or
    // gone, the next press creates a new one.
    _infoPopup = popup;
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.AllowedClosingByHotkey = false, .IsBlockerTransparent = true});
}

void DailyClaimFeature::ShowSpinRewardPopup(
    const SpinResponse& spin, const WheelOfFortuneData& wheel, std::function<void()> onClaim) const {
    const auto fsm = GetService<ClientFSM>();
    const bool isSeen = fsm && fsm->CurrentState() && fsm->CurrentState()->Is(StateId::Lobby) && !fsm->IsInTransition();
    // The rolled index counts from 0 and the slices from 1, so index 4 looks for slice 5.
    const pellavo::Items* const prize = wheel.FindPrize(spin.RolledIndex + 1);
    // If the player has left the lobby or the wheel has no such slice, skip the popup but still
    // call `onClaim`, so that whatever waits for it goes on.
    if (!isSeen || !prize) {
        if (onClaim) onClaim();
        return;
    }
    GetPopupService()->Show(
        Create<DailySpinRewardPopupController>(
            SpinReward{.Spin = spin, .Prize = *prize, .State = wheel.DailyClaimState, .OnClaim = std::move(onClaim)}),
        PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.AllowedStates = {StateId::Lobby}, .AllowedClosingByHotkey = false, .CloseOnBlockerClick = false});
}

// Claims

void DailyClaimFeature::ClaimDailyVc(RewardCallback onClaim) {
    GetFeature<TradeFeature>()->Claim<pellavo::DailyClaimClaimVcResponse>(pellavo::DailyClaimClaimVcRequest(),
        InAnyCase([this, onClaim = std::move(onClaim)](const auto& answer, const auto& reward) {
            // Update comes first, so `onClaim` already finds the new times. Without a reward the
            // times stay as they are, and `onClaim` gets the empty reward as the sign of failure.
            if (reward) Update(answer.Data().dailyclaim());
            onClaim(reward);
        }));
}

void DailyClaimFeature::ClaimDailyClaim(RewardCallback onClaim) {
    GetFeature<TradeFeature>()->Claim<pellavo::DailyClaimClaimDailyResponse>(pellavo::DailyClaimClaimDailyRequest(),
        InAnyCase([this, onClaim = std::move(onClaim)](const auto& answer, const auto& reward) {
            // The same order as in ClaimDailyVc: new times first, then the callback.
            if (reward) Update(answer.Data().dailyclaim());
            onClaim(reward);
        }));
}

void DailyClaimFeature::ClaimDailySpin(SpinCallback onClaim) {
    GetFeature<TradeFeature>()->Claim<pellavo::DailyClaimClaimSpinResponse>(pellavo::DailyClaimClaimSpinRequest(),
        InAnyCase([this, onClaim = std::move(onClaim)](const auto& answer, const auto& reward) {
            // Here a missing reward becomes a failed Result, so the callback doesn't have to test
            // the reward itself. The times are left unchanged, as no spin was paid out.
            if (!reward)
                return onClaim(Result<SpinResponse>::Failure("the daily spin failed: the server has sent no prize"));
            Update(answer.Data().dailyclaim());
            onClaim(MakeSpin(answer.Data(), reward));
        }));
}

void DailyClaimFeature::ClaimGoldenSpin(SpinCallback onClaim) {
    GetFeature<TradeFeature>()->Claim<pellavo::GoldenSpinClaimResponse>(pellavo::GoldenSpinClaimRequest(),
        InAnyCase([this, onClaim = std::move(onClaim)](const auto& answer, const auto& reward) {
            if (!reward)
                return onClaim(Result<SpinResponse>::Failure("the golden spin failed: the server has sent no prize"));
            // The spin costs one golden token, which is taken from the local inventory as a
            // deposit of -1. This happens only after a reward has arrived, so a failed spin costs
            // nothing here, and before `onClaim`, so that it sees the lower count.
            pellavo::Items price;
            price.mutable_container()->mutable_currencies()->mutable_goldenspintokens()->add_data()->set_amount(-1);
            if (const auto inventory = GetService<InventoryBingoService>()) inventory->Deposit(price);
            onClaim(MakeSpin(answer.Data(), reward));
        }));
}

}  // namespace Engine
