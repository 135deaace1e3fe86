/*
 * Keeps the player's current race, credits the lanterns won for it, exchanges them with the server
 * for progress and chooses the popup that shows the race. The user state comes first and supplies
 * the progress for the fetched race. A timer then follows the race's recurrence and leads to the
 * next fetch. Lanterns won in a room wait in `_won` until the round ends, the player leaves or a
 * claim burns them. A claim passes through ClaimMinigame, Burn and Settle, and Settle brings
 * inventory and progress in line with the server's answer.
 */
#include "game/race/card_minigame_feature.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/action_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/player/user_state_feature.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_leaderboard_feature.h"
#include "game/race/card_minigame_model.h"
#include "game/race/room_race_feature.h"
#include "game/race/screens/card_minigame_lb_progress_popup.h"
#include "game/race/screens/card_minigame_popup.h"
#include "game/race/screens/card_minigame_progress_popup.h"
#include "game/race/screens/card_minigame_tokens_won_popup.h"
#include "game/race/screens/finite_cmg_table.h"
#include "game/round/bingo_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataCardMinigameFetch.pb.h"
#include "protocol/cmdDataCardMinigameProgress.pb.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

constexpr double SecondsBetweenFetches = 60;

pellavo::Items TokensOf(const GameContentCardMinigame& minigame, std::int64_t amount) {
    pellavo::Items tokens;
    AddEntry(tokens, ItemType::MinigameToken, amount, minigame.CardMinigameToken);
    return tokens;
}

}  // namespace

void CardMinigameFeature::Initialize() {
    Keep(GetFeature<UserStateFeature>()->OnUserStateAfterFetched.Subscribe(
        [this](const pellavo::UserStateGetAfterResponse& state) {
            // Store the progress before fetching: OnCardMinigamesFetched looks up the race's
            // progress here.
            _progress = {state.cardminigames().begin(), state.cardminigames().end()};
            FetchCardMinigames();
        }));
    Keep(GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Subscribe(
        [this](int, int tokens) { OnTokensWon(tokens); }));
    // Destroying these rewards adds them to the inventory: players keep their lanterns even if they leave before the
    // round ends.
    Keep(GetFeature<RoomFeature>()->OnRoomLeft.Subscribe([this](const RoomData&) { _won.clear(); }));
    // Close the race's popup when a round begins, so that it doesn't cover the first balls.
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        // Setting `_popup` to 0 keeps a later change of state from closing the same popup again.
        // Open stores only popups that the player has opened, so those from the end of a round
        // stay.
        if (state == RoomSubState::Game && _popup) GetPopupService()->Close(std::exchange(_popup, 0));
    }));
    GetFeature<MinigameTokenFeature>()->SetRaceImages([this](const std::string& id, const SpriteCallback& onLoaded) {
        // Try the atlas first. Only if that fails, try the assets of the current race, which know
        // just that race's own token.
        TryLoadCmgTokenSpriteFromGC(id, WhileAlive([this, id, onLoaded](const Result<stage::Sprite>& icon) {
            icon.Success() ? onLoaded(icon) : TryLoadCmgTokenSpriteFromAssets(id, onLoaded);
        }));
    });
    // `done` doesn't wait for the popup to open, and is also called if no race is active.
    GetService<IActionService>()->BindAction(BingoActions::ShowCardMiniGamePopup, [this](const ResultCallback& done) {
        if (const Model minigame = TryGetActiveCardMinigame()) ShowPopup(minigame);
        if (done) done({});
    });
}

// The current race

void CardMinigameFeature::FetchCardMinigames(ResultCallback onComplete) {
    // Taken when the request is sent, so the minute in FetchAgainLater also counts from requests
    // that fail.
    _fetchedAt = stage::Get<stage::Clock>().RealTime();
    GetSocketService()->Emit<pellavo::CardMinigameFetchResponse>(
        pellavo::CardMinigameFetchRequest(), WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            // Update the race first, so that the caller already finds the new one when it is
            // called back.
            OnCardMinigamesFetched(answer);
            if (onComplete) onComplete({});
        }));
}

void CardMinigameFeature::OnCardMinigamesFetched(const ApiResponse<pellavo::CardMinigameFetchResponse>& answer) {
    if (answer.Failed()) {
        Debugger::Log("[Feature][Cmg] An error occured fetching card minigames " + answer.ToString());
        // After a failure the old race stays. While it is active its timer keeps running and leads
        // to the next fetch, so a retry is needed only without an active race.
        if (!TryGetActiveCardMinigame()) FetchAgainLater();
        return;
    }
    const pellavo::CardMinigame& row = answer.Data().cardminigame();
    // The shared answer goes along with the pointer to the row, because the row lives inside the
    // answer.
    _cardMinigame = answer.Data().active() ? CardMinigameModel::Make({answer.SharedData(), &row}, _progress[row.id()],
                                                 GetFeature<GameContentFeature>()->GetGameContentModel().Packages)
                                           : nullptr;
    // Credit the lanterns that OnTokensWon could only count while no race was known. If there were
    // none, it gets 0 and does nothing.
    if (_cardMinigame) OnTokensWon(std::exchange(_wonBeforeFetch, 0));
    UpdateTimers();
}

void CardMinigameFeature::StopTimer() { GetTimerService()->StopTimer(std::exchange(_timer, nullptr)); }

// Runs again at each change of the recurrence's state, until the race has expired and the next one
// is fetched. Without a race it starts no timer.
void CardMinigameFeature::UpdateTimers() {
    StopTimer();
    if (_cardMinigame) {
        const RecurrenceStatus status =
            _cardMinigame->Config->Recurrence.GetRecurrenceStatus(GetService<ServerTimeService>()->GetUtcTime());
        if (status.State == RecurrenceState::Expired) FetchAgainLater();
        else {
            // The cast cuts off fractions: 1500.7 ms become 1500. The extra millisecond makes the
            // timer fire at 1501, after the change of state. Fired before it, the timer would find
            // the old state again.
            const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(status.Time).count();
            _timer =
                GetTimerService()->StartTimerMs(left + 1, WhileAlive([this] { UpdateTimers(); }), TimeMode::RealTime);
        }
    }
    // Raised without a race too, so that listeners learn that it is gone.
    OnCardMinigamesUpdated.Raise();
}

// Fetches the next race, because the server sends only one at a time. If the last fetch was less than a minute ago,
// waits until the minute is over.
void CardMinigameFeature::FetchAgainLater() {
    // If the last fetch was at second 100, a call at 130 waits 30 seconds, and a call at 170 gets
    // -10 and fetches at once.
    const double waits = _fetchedAt + SecondsBetweenFetches - stage::Get<stage::Clock>().RealTime();
    if (waits <= 0) return FetchCardMinigames();
    StopTimer();
    _timer = GetTimerService()->StartTimer(waits, WhileAlive([this] { FetchCardMinigames(); }), TimeMode::RealTime);
}

// Null if the player has finished the race or its recurrence isn't active by the server's time,
// even though `_cardMinigame` may still hold it.
CardMinigameFeature::Model CardMinigameFeature::TryGetActiveCardMinigame() const {
    if (!_cardMinigame || _cardMinigame->IsFinished()) return nullptr;
    const auto now = GetService<ServerTimeService>()->GetUtcTime();
    const bool isActive = _cardMinigame->Config->Recurrence.GetRecurrenceStatus(now).State == RecurrenceState::Active;
    return isActive ? _cardMinigame : nullptr;
}

// Prefers the fetched model of the same race. Settle updates the progress of that one, so a model
// that a room or popup has kept may be behind.
CardMinigameFeature::Model CardMinigameFeature::Newest(const Model& minigame) const {
    return _cardMinigame && _cardMinigame->Config->Id == minigame->Config->Id ? _cardMinigame : minigame;
}

// Lanterns

void CardMinigameFeature::OnTokensWon(int tokens) {
    const auto& room = GetFeature<RoomFeature>()->Data();
    // Use the race for which the player has bought the bingo cards, even if that race is over by now.
    const auto& inRoom = GetFeature<RoomRaceFeature>()->CardMinigameConfig();
    const Model race = inRoom ? inRoom->CardMinigame : Model(_cardMinigame);
    if (tokens <= 0) return;
    // Without a race it is unknown which token to grant. Keep the number until
    // OnCardMinigamesFetched passes it in again.
    if (!race) return void(_wonBeforeFetch += tokens);
    // The answer to a bingo may arrive after its lanterns have been burnt. Ignore it then: the player would get these
    // lanterns a second time.
    if (room && room->BoughtGameId == _burntGame) return;
    const auto reward = GetService<InventoryBingoService>()->Grant(TokensOf(*race->Config, tokens));
    // During a round, keep the reward so that its lanterns count as won in this round. Outside a
    // room it isn't kept here, so its lanterns needn't wait for a round to end.
    if (room) _won.push_back(reward);
}

// Counts only rewards still in `_won`: two rewards of 2 and 3 lanterns give 5. Read it before
// clearing `_won`, as afterwards it gives 0.
std::int64_t CardMinigameFeature::TokensWonInRound() const {
    std::int64_t sum = 0;
    for (const auto& reward : _won)
        for (const auto& token : EntriesOf<pellavo::Item>(reward->Items(), ItemType::MinigameToken))
            sum += token.amount();
    return sum;
}

std::int64_t CardMinigameFeature::GetCardMinigameTokensAmount(const CardMinigameModel& minigame) const {
    return GetFeature<MinigameTokenFeature>()->GetAmount(minigame.Config->CardMinigameToken);
}

void CardMinigameFeature::ClaimMinigame(const Model& minigame, ClaimCallback onClaimed) {
    // Burn runs only if Begin says so, which keeps one claim per race under way. The End in Burn's
    // answer must use the same race id to complete the claim.
    if (_claims.Begin(minigame->Config->Id, std::move(onClaimed))) Burn(minigame);
}

void CardMinigameFeature::Burn(const Model& minigame) {
    // Wait until all claimed bingos have been answered. The server burns the lanterns of these bingos as well, and an
    // answer that arrives after the burning would add them again.
    constexpr float RetryDelay = 0.2f;
    const auto& round = GetFeature<BingoFeature>()->Data();
    // Each retry starts Burn from the top, so the requests are checked anew until none is open.
    if (round && !round->BingoRequests.empty())
        return void(GetTimerService()->StartTimer(RetryDelay, WhileAlive([this, minigame] { Burn(minigame); })));
    // Destroying these rewards adds the lanterns of this round to the inventory. The server burns these as well, so
    // they must be in the inventory when it answers.
    _won.clear();
    pellavo::CardMinigameProgressRequest request;
    request.set_cardminigame(minigame->Config->Id);
    // The answer is handled even after this feature has been disposed of, because rewards and
    // lantern count must still reach the inventory. Only the end of the claim is skipped then.
    GetFeature<TradeFeature>()->Emit<pellavo::CardMinigameProgressResponse>(
        request, InAnyCase([this, minigame](const auto& answer) {
            if (answer.Failed())
                Debugger::Log("[Feature][Cmg] Lanterns could not be exchanged for progress " + answer.ToString());
            // A null claim tells the callers that the exchange failed.
            const auto claim = answer.Success() ? Settle(*minigame, answer.Data()) : nullptr;
            if (!IsDisposed()) _claims.End(minigame->Config->Id, claim);
        }));
}

std::shared_ptr<CardMinigameClaim> CardMinigameFeature::Settle(
    const CardMinigameModel& minigame, const pellavo::CardMinigameProgressResponse& answer) {
    auto claim = std::make_shared<CardMinigameClaim>();
    const auto inventory = GetService<InventoryBingoService>();
    for (const auto& items : answer.items()) claim->Rewards.push_back(inventory->Grant(items));
    // Use a copy, because the tier must be the one in which the player stood before the burning.
    // The passed model may hold other progress and must not change here.
    CardMinigameModel before = minigame;
    before.Progress = static_cast<float>(answer.previousprogress());
    const auto end = static_cast<float>(before.GetCurrentTier().LastMilestone().ProgressRequired);
    // Progress begins anew after the last milestone of a tier. With a tier of 100, going from 80
    // to 95 gives a target of 95. Going from 80 to 10 fills the bar to 100 first, and
    // `NewProgress` is 10. Equal values can mean a full turn or no movement, and only `standstill`
    // tells these apart.
    const bool beginsAnew = answer.newprogress() < answer.previousprogress() ||
                            (answer.newprogress() == answer.previousprogress() && !answer.standstill());
    claim->NewProgress = static_cast<float>(answer.newprogress());
    claim->Target = beginsAnew ? end : claim->NewProgress;
    // Without movement no tier counts as complete, even if the target equals its end.
    claim->IsTierComplete = !answer.standstill() && claim->Target == end;

    // From now on OnTokensWon ignores lanterns for the round that HandleEndGameSummary noted last.
    _burntGame = _endedGame;
    // If the server paid out a bingo only after burning the lanterns, `newtokencount` lacks the lanterns of that bingo.
    // Add them.
    const std::int64_t burnt = static_cast<std::int64_t>(claim->Target) - answer.previousprogress();
    const bool cameLater = GetCardMinigameTokensAmount(minigame) == burnt + answer.newtokencount();
    const std::int64_t left = answer.newtokencount() + (cameLater ? TokensWonInRound() : 0);
    // Clear before reading `held`, because this adds the waiting lanterns to the inventory. In the
    // first example `held` is then 23, and the deposit is 8 - 23 = -15.
    _won.clear();
    const std::int64_t held = GetCardMinigameTokensAmount(minigame);
    if (held != left) inventory->Deposit(TokensOf(*minigame.Config, left - held));

    // Stored even if another race is current by now, so that a later fetch of this race starts
    // from here.
    _progress[minigame.Config->Id] = answer.newprogress();
    // The current race may have changed while the request was under way. Don't give it another
    // race's progress.
    if (_cardMinigame && _cardMinigame->Config->Id == minigame.Config->Id) {
        _cardMinigame->Progress = claim->NewProgress;
        // When the player has finished a race, the server sends another one.
        if (_cardMinigame->IsFinished()) {
            // Tell listeners now: TryGetActiveCardMinigame already returns null, and the next
            // fetch may have to wait up to a minute.
            OnCardMinigamesUpdated.Raise();
            FetchAgainLater();
        }
    }
    OnCardMinigameProgressUpdate.Raise();
    return claim;
}

void CardMinigameFeature::ShowRefusal(const CardMinigameModel& minigame) const {
    // Without lanterns there was nothing to exchange, so no alert appears.
    if (GetCardMinigameTokensAmount(minigame) > 0) GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
}

// Screens

void CardMinigameFeature::HandleEndGameSummary(const ResultCallback& onComplete) {
    // Read the sum before clearing. The clearing moves the lanterns to the inventory, whether or
    // not a popup follows.
    const std::int64_t won = TokensWonInRound();
    _won.clear();
    const auto& room = GetFeature<RoomFeature>()->Data();
    // Remember the round for Settle, which marks it as burnt once a claim succeeds.
    if (room) _endedGame = room->BoughtGameId;
    const auto& config = GetFeature<RoomRaceFeature>()->CardMinigameConfig();
    const auto& assets = GetFeature<RoomRaceFeature>()->CardMinigameGameAssets();
    if (won > 0 && config && assets) {
        // Finite races and those with a bar show the race itself. Races on a road show only the
        // number of lanterns won.
        if (config->CardMinigame->Config->IsFinite || assets->GameType() == CardMinigameGameType::ProgressBar)
            ShowPopup(config->CardMinigame, OpenedBy::EndOfRound);
        else
            GetPopupService()->Show(Create<CardMinigameTokensWonPopupController>(
                                        CardMinigameTokensWon{config->CardMinigame->Config->AssetName, won}),
                {.WaitsWhileBusy = true});
    }
    // The summary goes on at once. The popups wait by themselves while the game is busy.
    onComplete({});
}

void CardMinigameFeature::ShowPopup(const Model& wanted, OpenedBy openedBy, ResultCallback onComplete) {
    // Drop requests that come while another popup is still being prepared, or the same race could
    // open twice.
    if (std::exchange(_isPopupShowing, true)) return;
    LoadAssets(
        wanted->Config->AssetName, WhileAlive([=, this, minigame = Newest(wanted), onComplete = std::move(onComplete)](
                                                  const Result<CardMinigameGameAssets>& assets) {
            if (assets.Success()) return ChoosePopup(minigame, assets.Data(), openedBy, onComplete);
            // Allow requests again, or no race popup could open after a failed load.
            _isPopupShowing = false;
            // A popup at the end of a round wasn't asked for, so its failure stays silent.
            if (openedBy == OpenedBy::Player) GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        }));
}

// The order matters: a finite race gets its table whatever its game type, and a race on a road
// never asks for a tournament. Only a race with a bar and a tournament needs another request
// before its popup is known.
void CardMinigameFeature::ChoosePopup(
    const Model& minigame, const CardMinigameGameAssets& assets, OpenedBy openedBy, const ResultCallback& onComplete) {
    if (minigame->Config->IsFinite) return Open(Create<FiniteCmgTableController>(*minigame), openedBy, onComplete);
    if (assets.GameType() == CardMinigameGameType::RaceTrack)
        return Open(Create<CardMinigamePopupController>(*minigame), openedBy, onComplete);
    if (minigame->Config->Tournament.empty())
        return Open(Create<CardMinigameProgressPopupController>(*minigame), openedBy, onComplete);
    GetFeature<CardMinigameLeaderboardFeature>()->FetchCardMinigameTournament(
        minigame->Config->Tournament, WhileAlive([=, this](const auto& answer) {
            // If the tournament is over or can't be fetched, the player still gets the bar,
            // without the leaderboard.
            if (answer.Success() && answer.Data().isactive())
                Open(Create<CardMinigameLbProgressPopupController>(*minigame), openedBy, onComplete);
            else Open(Create<CardMinigameProgressPopupController>(*minigame), openedBy, onComplete);
        }));
}

void CardMinigameFeature::Open(
    const std::shared_ptr<PopupControllerBase>& popup, OpenedBy openedBy, ResultCallback onComplete) {
    // Remember the popup for the start of a round, which closes it. One that opens at the end of a
    // round isn't remembered.
    if (openedBy == OpenedBy::Player) _popup = popup->Id();
    GetPopupService()->Show(popup, PopupDisplayMode::Regular,
        WhileAlive([this, onComplete = std::move(onComplete)](const Result<>& shown) {
            // Accept further requests now: the popup covers the button that opened it, so players can't press that
            // button twice by accident.
            _isPopupShowing = false;
            if (onComplete) onComplete(shown);
        }),
        PopupOptions{.AllowedStates = {StateId::Lobby, StateId::Room, StateId::EndGame},
            .AllowedClosingByHotkey = false,
            .CloseOnBlockerClick = false,
            .WaitsWhileBusy = openedBy == OpenedBy::EndOfRound});
}

// Assets

void CardMinigameFeature::LoadAssets(
    const std::string& assetName, ResultCallbackOf<CardMinigameGameAssets> onComplete) {
    GetAssetBundlesService()->LoadAsset<CardMinigameGameAssets>(assetName + "_GameAssets", std::move(onComplete));
}

void CardMinigameFeature::LoadCardMinigameGameAssets(ResultCallbackOf<CardMinigameGameAssets> onComplete) {
    // With an empty name, LoadAssets would look for an asset called just `_GameAssets`.
    if (!_cardMinigame || _cardMinigame->Config->AssetName.empty())
        return onComplete(Result<CardMinigameGameAssets>::Failure("Card minigame AssetName is empty or null!"));
    LoadAssets(_cardMinigame->Config->AssetName, std::move(onComplete));
}

void CardMinigameFeature::TryLoadCmgTokenSpriteFromGC(
    const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) {
    const auto* const texture =
        GetFeature<GameContentFeature>()->GetGameContentModel().MinigameTokenTextures.Find(tokenId);
    // Fail if this atlas has no image of the token. This is normal for the tokens of minigames in rooms: the caller
    // then looks for their images elsewhere.
    const auto assets = GetAssetBundlesService();
    // The part before the colon is the atlas, the part after it the image. Without a texture the
    // name is incomplete, and the check below keeps it from being used.
    const std::string name = "CardMinigameTokensAtlas:" + (texture ? *texture : "");
    if (texture && assets->AssetExists(name)) return void(assets->LoadAsset<stage::Sprite>(name, onLoaded));
    onLoaded(Result<stage::Sprite>::Failure(
        "Failed to get cmg Token from Game Content, MinigameTokenId: " + tokenId + ", SpriteName is null"));
}

void CardMinigameFeature::TryLoadCmgTokenSpriteFromAssets(
    const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) {
    if (!_cardMinigame)
        return onLoaded(
            Result<stage::Sprite>::Failure("Failed to get Cmg Token from CardMinigameAssets(no active card Minigame)"));
    const std::string& ownToken = _cardMinigame->Config->CardMinigameToken;
    // The race's assets hold the image of its own token only. Fail for other tokens, or they would
    // be shown with the wrong image.
    if (tokenId != ownToken)
        return onLoaded(Result<stage::Sprite>::Failure(
            "Minigame Token is not the same as active Cmg Token, MinigameTokenId: " + tokenId +
            ", CardMinigameTokenId: " + ownToken));
    LoadCardMinigameGameAssets([onLoaded](const Result<CardMinigameGameAssets>& assets) {
        onLoaded(
            assets.Success() ? Result<stage::Sprite>(assets.Data().Token()) : Result<stage::Sprite>(assets, nullptr));
    });
}

}  // namespace Engine
