#include "game/minigames/base_minigame_controller.h"

#include "content/gcMain.pb.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/info_popups.h"
#include "game/minigames/mega_tokens.h"
#include "game/minigames/reward_popups.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

void BaseMinigameController::OnInitialize(ResultCallback operationComplete) {
    if (operationComplete) operationComplete({});
}

void BaseMinigameController::ParseStaticData(const pellavo::SquareMinigame& row, int roomId) {
    const auto content = GetFeature<GameContentFeature>();
    _roomId = roomId;
    _baseData = std::make_shared<const MinigameBaseData>(row, content->GameContent(), content->GetGameContentModel());
    if (_baseData->MegaRewardProgressId.empty()) return;
    const auto megaTokens = Create<MinigameMegaTokenDataController>(_baseData);
    megaTokens->Initialize([this, megaTokens](const Result<>& result) {
        if (result.Success()) _megaTokens = megaTokens;
        else
            Debugger::LogError(
                "[Controller][BaseMinigame] " + _baseData->MinigameId + " has no mega rewards", result.ToString());
    });
}

MinigameProgress BaseMinigameController::GetProgress() const {
    return {GetFeature<SquareMinigameFeature>()->GetTokenTotalAmount(ProgressTokenId()),
        _baseData->ProgressTokensAmountRequired};
}

void BaseMinigameController::TryLoadConfig(ResultCallback onComplete) {
    if (_config) {
        if (onComplete) onComplete({});
        return;
    }
    // Call back even if this controller has been disposed. This happens if the player cancels while the room is
    // loading, and the room's loading steps still wait for this callback.
    GetFeature<SquareMinigameFeature>()->LoadConfig(
        _baseData->MinigameBundleName, InAnyCase([this, onComplete = std::move(onComplete)](const auto& config) {
            if (config.Success()) _config = config.SharedData();
            if (_megaTokens) _megaTokens->MinigameConfig = _config;
            // Claim mega rewards that are still due from an earlier run.
            if (_megaTokens && _config && CanStart() && !IsDisposed()) _megaTokens->TryClaimMegaRewards();
            if (onComplete) onComplete(config);
        }));
}

void BaseMinigameController::TryShowTutorial(const ResultCallback& onComplete) {
    const bool isFirst = !IsDisposed() && GetFeature<SquareMinigameFeature>()->TakeTutorial(_roomId);
    if (isFirst && _config && !HasClock())
        ShowTutorial({.AllowedStates = {StateId::Room}, .CloseOnBlockerClick = false});
    onComplete({});
}

void BaseMinigameController::ShowTutorial(PopupOptions options) {
    // If the template is missing, show nothing instead of an empty popup.
    if (!GetAssetBundlesService()->AssetExists(_config->TutorialPopupAssetName()) || !WantsTutorial()) return;
    const auto tutorial = GetControllerFactory()->Create<MinigameTutorialPopupController>();
    tutorial->SetDefaultAssetName(_config->TutorialPopupAssetName());
    GetPopupService()->Show(tutorial, std::move(options));
}

void BaseMinigameController::TryOpenInfoPopup() {
    const bool isAllowed = _state == State::PendingToStartMinigame || _state == State::InMinigame;
    if (_infoPopup || !_config || !isAllowed) return;
    const auto info = GetControllerFactory()->Create<MinigameInfoPopupController>();
    info->SetDefaultAssetName(_config->InfoPopupAssetName());
    _infoClosed = info->OnClose.Subscribe([this](const auto&) {
        _infoPopup = 0;
        OnInfoPopup.Raise();
    });
    _infoPopup = info->Id();
    OnInfoPopup.Raise();
    GetPopupService()->Show(info, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void BaseMinigameController::TryCloseInfoPopup() {
    if (const int id = std::exchange(_infoPopup, 0)) GetPopupService()->Close(id);
}

void BaseMinigameController::StartMinigame(ResultCallback onComplete) {
    const auto report = [onComplete = std::move(onComplete)](const Result<>& result) {
        if (onComplete) onComplete(result);
    };
    if (!CanStart()) return report(Result<>::Failure("the minigame is already running"));
    _state = State::RequestedToStartMinigame;
    TryCloseInfoPopup();
    // Load the configuration first: the player must only pay for a game that can be shown.
    TryLoadConfig(WhileAlive([this, report](const Result<>& config) {
        if (config.Success()) return SendStart(report);
        _state = State::PendingToStartMinigame;
        report(config);
    }));
}

void BaseMinigameController::ShowStartNote() {
    constexpr double BetweenNotes = 5;
    const double now = stage::Get<stage::Clock>().RealTime();
    // If the player has bought bingo cards since they paid for the minigame, it opens only after the round.
    const bool waitsForRound = _game && GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::PurchaseCards;
    if ((_state != State::RequestedToStartMinigame && !waitsForRound) || now < _quietUntil) return;
    _quietUntil = now + BetweenNotes;
    // Show this note before all other notes that are waiting: it is useless once the game has started.
    GetService<ToasterService>()->ShowToaster("DefaultToaster",
        waitsForRound ? "Your game starts after your round." : "Your game is on its way.", {}, {},
        {.OutDelay = 3, .IsResult = true});
}

void BaseMinigameController::SendStart(ResultCallback onComplete) {
    pellavo::SquareMinigameRewardClaimRequest request;
    request.set_squareminigame(_baseData->MinigameId);
    request.set_reward(_baseData->StartRewardId);
    if (_megaTokens) _megaTokens->GameStarted();
    GetFeature<TradeFeature>()->Claim<Answer>(
        request, InAnyCase([this, onComplete = std::move(onComplete)](const auto& answer, const auto& reward) {
            if (reward) Begin(answer.Data(), reward);
            else _state = State::PendingToStartMinigame;
            if (!IsDisposed()) onComplete(answer);
        }));
}

void BaseMinigameController::WithdrawProgressTokens() {
    const std::int64_t held = GetFeature<MinigameTokenFeature>()->GetAmount(ProgressTokenId());
    pellavo::Items price;
    AddEntry(price, ItemType::MinigameToken,
        -(_baseData->ProgressTokensReset ? held : _baseData->ProgressTokensAmountRequired), ProgressTokenId());
    GetService<InventoryBingoService>()->Deposit(price);
}

void BaseMinigameController::Begin(const Answer& answer, std::shared_ptr<PendingReward> reward) {
    WithdrawProgressTokens();
    _state = State::InMinigame;
    _reward = std::move(reward);
    _isSettled = false;
    _bonusTokens = 0;
    // The player may have left the room in the meantime.
    const auto game = IsDisposed() ? nullptr : CreateGame(answer);
    if (!game) return OnMinigameEnd();
    _game = game;
    // End the run in the next frame, not now. If the popup closes because the client is closing, there is no next
    // frame: the session stays open, and the server settles it when the player returns.
    const auto close = [this] {
        if (!std::exchange(_game, nullptr)) return;
        GetMonoService()->WaitForUpdateFrames(1, WhileAlive([this] {
            OnMinigameEnd();
            if (!_isSettled) {
                // Cover the room until the server answers. Otherwise a player who is still tapping might buy bingo
                // cards.
                _pause = GetService<LoadingScreenService>()->CreateLoadingScreen();
                _pause->ShowLoadingScreen();
            }
            TryShowReward();
        }));
    };
    _gameClosed = game->OnClose.Subscribe([close](const auto&) { close(); });
    const PopupOptions options{.AllowedStates = {StateId::Room, StateId::Lobby},
        .AllowedClosingByHotkey = false,
        .CloseOnBlockerClick = false,
        .WaitsWhileBusy = true};
    if (HasClock()) ShowTutorial(options);
    GetPopupService()->Show(game, PopupDisplayMode::Regular, WhileAlive([close](const Result<>& shown) {
        if (shown.Failed()) close();
    }),
        options);
}

void BaseMinigameController::OnMinigameEnd() {
    if (_state != State::InMinigame) return;
    _state = State::InMinigameEnd;
    TryCloseInfoPopup();
    const auto settle = [this, self = shared_from_this()](const std::shared_ptr<PendingReward>& reward) {
        _reward = reward;
        _isSettled = true;
        _pause.reset();
        if (IsDisposed()) _reward.reset();
        else TryShowReward();
    };
    HasOpenSession() ? ClaimSession(settle) : settle(_reward);
}

void BaseMinigameController::TryShowReward() {
    if (_state != State::InMinigameEnd || !_isSettled || _game) return;
    if (!_reward) {
        GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        return EndRun();
    }
    _state = State::InRewardView;
    auto collected = GetCollectedItems();
    if (_bonusTokens > 0) collected[MinigameItemType::Bonus] = _bonusTokens;
    const auto popup = GetControllerFactory()->Create<MinigameRewardPopupController>(
        MinigameRewardData{.AssetName = RewardPopupName(), .Reward = _reward, .CollectedItems = std::move(collected)});
    _rewardClosed = popup->OnClose.Subscribe([this](const auto&) { EndRun(); });
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, WhileAlive([this](const Result<>& shown) {
        if (shown.Failed()) EndRun();
    }),
        PopupOptions{.AllowedStates = {StateId::Room, StateId::Lobby},
            .AllowedClosingByHotkey = false,
            .CloseOnBlockerClick = false,
            .WaitsWhileBusy = true,
            .Priority = 20});
}

std::string BaseMinigameController::RewardPopupName() const {
    const bool hasNothing = _config->NoRewardsAsFailed() && !pellavo::Any(_reward->Items());
    return hasNothing ? _config->LosePopupAssetName() : _config->RewardPopupAssetName();
}

// Ends the run, whether or not the player has claimed the reward.
void BaseMinigameController::EndRun() {
    if (!IsMinigameWorking()) return;
    _state = State::PendingToStartMinigame;
    if (const auto reward = std::exchange(_reward, nullptr)) reward->Deposit();
    if (!_megaTokens) return;
    _megaTokens->ClearNewTokenAmount();
    _megaTokens->TryClaimMegaRewards();
}

void BaseMinigameController::Count(const MinigameItemData& item) {
    if (item.Type == MinigameItemType::Bonus) _bonusTokens += item.Amount;
    if (item.Type == MinigameItemType::Megatoken && _megaTokens) _megaTokens->AddVisualMegaTokens(item.Amount);
}

std::string BaseMinigameController::TutorialKey(const std::string& step) const {
    return GetFeature<UserStateFeature>()->OwnKey("MG_TUTOR_" + std::to_string(_roomId) + "_" + step + "_");
}

bool BaseMinigameController::IsTutorialComplete(const std::string& step) const {
    return stage::Get<stage::Preferences>().GetInt(TutorialKey(step)) == 1;
}

void BaseMinigameController::SetTutorialComplete(const std::string& step) const {
    stage::Get<stage::Preferences>().SetInt(TutorialKey(step), 1);
}

void BaseMinigameController::OnDispose() {
    TryCloseInfoPopup();
    _pause.reset();
    _gameClosed.End();
    // Close the game's popup: until then, the popup and this controller keep each other in memory.
    if (const auto game = std::exchange(_game, nullptr)) GetPopupService()->Close(game->Id());
    // Releasing the reward deposits it. Don't claim an open session here: a player who hasn't won anything yet would
    // lose the tokens that they paid. When they return, the server grants what they have won, or gives the tokens back.
    _reward.reset();
}

}  // namespace Engine
