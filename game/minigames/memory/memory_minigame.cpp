/*
 * Takes one session of the game from the server's answer to the claim. CreateGame stores the
 * session, shuffles its rewards and picks the popup, which calls back for each pair that the
 * player finds. The shuffled list and the counter _found are the shared state: rewards before
 * _found are won, the rest are still to win. ClaimSession sends the ids of the won part and closes
 * the session.
 */
#include "game/minigames/memory/memory_minigame.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/memory/memory_cell.h"
#include "game/minigames/memory/memory_pairs_popup.h"
#include "game/minigames/memory/memory_prime_popup.h"
#include "protocol/cmdDataAbstractMinigameClaim.pb.h"
#include "protocol/cmdDataAbstractMinigameStart.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace Engine {

std::shared_ptr<PopupControllerBase> MinigameMemoryController::CreateGame(const Answer& answer) {
    const auto& session = answer.abstractminigame();
    _sessionId = session.sessionid();
    // Cuts off part seconds: 45500 ms gives 45.
    _durationSeconds = session.timelimitinms() / 1000;
    _found = 0;
    _rewards.clear();
    for (const auto& reward : session.availablerewards())
        _rewards.push_back(
            {reward.id(), ToMinigameItem(reward.package().items(), BaseData().PlainRoles(), *GetFeatureResolver())});
    // This order decides what each pair wins, since MatchFound walks the list from the front. It
    // must not change during the game, or ClaimSession would send the wrong ids.
    Shuffle(_rewards);
    if (_sessionId.empty() || _rewards.empty()) return nullptr;
    const MemoryGame game{std::static_pointer_cast<MinigameMemoryController>(shared_from_this())};
    const auto factory = GetControllerFactory();
    std::shared_ptr<PopupControllerBase> popup;
    if (MinigameConfig()->MinigameSubType() == MinigameSubtype::MemoryPrime)
        popup = factory->Create<MinigameMemoryPrimePopupController>(game);
    else popup = factory->Create<MinigameMemoryPopupController>(game);
    popup->SetDefaultAssetName(MinigameConfig()->MinigamePopupAssetName());
    return popup;
}

void MinigameMemoryController::RequestStartGameplay(std::function<void()> onComplete) {
    pellavo::AbstractMinigameStartRequest request;
    request.set_sessionid(_sessionId);
    GetSocketService()->Emit<pellavo::AbstractMinigameStartResponse>(
        request, WhileAlive([onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Failed()) Debugger::LogError("[Controller][Minigame][Memory] RequestStartGameplay failed");
            onComplete();
        }));
}

const MinigameItemData& MinigameMemoryController::MatchFound() {
    // The index isn't checked here: both popups stop taking pairs once IsNoMoreRewards is true.
    // With 3 rewards, the third call returns index 2 and leaves _found at 3.
    const MinigameItemData& reward = _rewards[_found++].Item;
    Count(reward);
    SetTutorialComplete("match");
    return reward;
}

std::vector<MinigameItemData> MinigameMemoryController::RewardsLeft() const {
    std::vector<MinigameItemData> left;
    for (std::size_t i = _found; i < _rewards.size(); ++i) left.push_back(_rewards[i].Item);
    return left;
}

void MinigameMemoryController::Run(TimerPtr timer) {
    // Ignore a timer with a duration of 0. It has already ended, and its callback has started the next timer.
    if (!timer || !timer->IsActive()) return;
    _timer = std::move(timer);
    // Works out both conditions anew on each event, so closing the rules while offline leaves the
    // timer paused.
    const auto wait = [this] {
        const bool isOnline = GetSocketService()->ConnectionStatus() == SocketConnectionStatus::Connected;
        IsInfoPopupOpen() || !isOnline ? _timer->PauseTimer() : _timer->UnpauseTimer();
    };
    // The rules may already be open, or the connection lost, when a step starts.
    wait();
    _rules = OnInfoPopup.Subscribe(wait);
    _line = GetSocketService()->OnConnectionStatusChange.Subscribe([wait](const auto&) { wait(); });
}

void MinigameMemoryController::ClaimSession(RewardCallback onClaimed) {
    pellavo::AbstractMinigameClaimRequest request;
    // Empties the id at once, so HasOpenSession is false before the answer arrives.
    request.set_sessionid(std::exchange(_sessionId, {}));
    for (std::size_t i = 0; i < _found; ++i) request.add_rewardids(_rewards[i].Id);
    GetFeature<TradeFeature>()->Claim<pellavo::AbstractMinigameClaimResponse>(request,
        stage::InAnyCase([onClaimed = std::move(onClaimed)](const auto&, const auto& reward) { onClaimed(reward); }));
}

}  // namespace Engine
