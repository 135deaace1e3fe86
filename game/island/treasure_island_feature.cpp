/*
 * Holds the current island event and carries it from the server's answer to its settlement. An
 * answer becomes a read-only snapshot in _treasureIslandData, then the look is loaded, and only
 * then is the event announced and its end timer started. Later changes replace the snapshot with
 * an altered copy, so that whoever holds the old one is not disturbed. When the event has ended,
 * EndIfDue waits for a break in play, has the rewards claimed, drops the island and asks for the
 * next one. Keys, parts of keys and the boost live in the inventory, not in the snapshot. Sales
 * that belong to another event are taken out of the shop and out of deliveries.
 */
#include "game/island/treasure_island_feature.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/fetch_between_trades.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/island/island_popups.h"
#include "game/island/island_wave.h"
#include "game/island/treasure_island_assets.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/player/user_level_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga.h"
#include "game/sagas/saga_feature.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataTreasureIslandClaimBonusChest.pb.h"
#include "protocol/cmdDataTreasureIslandGet.pb.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"

namespace Engine {

STAGE_REGISTER(TreasureIslandAssetConfig);
STAGE_REGISTER(TreasureIslandAssetHookView);
STAGE_REGISTER(TreasureIslandGlobalConfig);

using pellavo::TreasureIsland;

namespace {

// Returns `delivered` without the items in `removed`. Items that are only in `removed` are ignored.
pellavo::Items Without(const pellavo::Items& delivered, const pellavo::Items& removed) {
    // The subtraction can leave entries for kinds that were not delivered. If 100 credits arrive
    // and 100 credits and 3 keys are removed, the entry for keys must go, which `drop` does by
    // comparing with the fields set in the original.
    pellavo::Items rest = delivered - removed;
    const auto drop = [](google::protobuf::Message& kinds, const google::protobuf::Message& before) {
        // The set fields are listed first, so clearing them doesn't disturb the loop.
        std::vector<const google::protobuf::FieldDescriptor*> all;
        kinds.GetReflection()->ListFields(kinds, &all);
        for (const auto* const kind : all)
            if (!before.GetReflection()->HasField(before, kind)) kinds.GetReflection()->ClearField(&kinds, kind);
    };
    drop(*rest.mutable_container()->mutable_currencies(), delivered.container().currencies());
    drop(*rest.mutable_container()->mutable_artifacts(), delivered.container().artifacts());
    return rest;
}

// How long the client waits after the end of the event, because its clock may be ahead of the server's. The server pays
// no rewards before the end.
constexpr std::chrono::milliseconds ClockTolerance{1000};

bool IsActiveIn(const TreasureIsland& island, int roomId) {
    return std::ranges::find(island.activeinroomids(), roomId) != island.activeinroomids().end();
}

}  // namespace

void TreasureIslandFeature::Initialize() {
    GetAssetBundlesService()->LoadAsset<TreasureIslandGlobalConfig>(
        "TreasureIslandGlobalConfig", WhileAlive([this](const Result<TreasureIslandGlobalConfig>& loaded) {
            if (loaded.Failed() || !loaded.SharedData())
                return Debugger::LogError(
                    "[Feature][TreasureIsland] ShopSaleAssetConfig file not found: TreasureIslandGlobalConfig");
            _globalConfig = loaded.SharedData();
            // Turns the list of sales per event into a lookup from sale to event. If two events
            // list the same sale, the later one wins.
            for (const auto& event : _globalConfig->_tiSaleDataList)
                for (const std::string& sale : event.SalesList) _tiSaleNameToFeatureId[sale] = event.FeatureId;
        }));
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState& state) { OnStateChanged(state); }));
    Keep(GetSocketService()->Register<pellavo::GameSummaryResponse>([this](const auto& summary) {
        if (summary.Success()) Collect(summary.Data());
    }));
    Keep(GetFeature<InboxFeature>()->OnGameSummaryReceive.Subscribe(
        [this](const pellavo::GameSummaryResponse& summary, int) { Collect(summary); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        // A player who stays in a room for several rounds causes no change of state, so the time
        // for buying cards is the other moment at which postponed work is tried again.
        if (state != RoomSubState::PurchaseCards) return;
        EndIfDue();
        FetchIfDue();
    }));
    const auto shop = GetFeature<ShopFeature>();
    // The record of removed sales describes one version of the shop, so it starts empty before the
    // new offers come in.
    Keep(shop->OnShopPreUpdated.Subscribe([this] { _removedShopSales.clear(); }));
    Keep(shop->OnOfferReceived.Subscribe(
        [this](auto& offer, const GameContentShopPack& pack) { ClearFeaturesSaleWhileFeaturesInactive(offer, pack); }));
    Keep(GetService<PaymentsService>()->OnDelivered.Subscribe(
        [this](pellavo::ShopPurchaseConsume& delivery) { ClearTiItemsWhileFeaturesInactive(delivery); }));
}

void TreasureIslandFeature::OnDispose() {
    for (const TimerPtr& timer : {_endTimer, _autoCallServerTimer})
        if (timer) timer->StopTimer();
}

// The state of the event

void TreasureIslandFeature::CallTreasureIslandGet() {
    if (!GetService<ABTestingService>()->FlagEnabled("treasure_island_feature")) return;
    FetchBetweenTrades<pellavo::TreasureIslandGetResponse>(GetFeature<TradeFeature>(), GetSocketService(),
        pellavo::TreasureIslandGetRequest(), WhileAlive([this](const auto& answer) {
            // _endOfLast is used up by the first answer that has data: the exchange resets it to
            // 0. If the last island ended at 5000, one answer with an end of 5000 is ignored.
            const auto data = answer.SharedData();
            // The server may still send the island that has just ended. Ignore it, and ask again later.
            const bool isNew = data && data->treasureisland().endsat() != std::exchange(_endOfLast, 0);
            // The pointer refers to the island inside the answer but shares ownership of the whole
            // answer, so nothing is copied and the island can't outlive its memory.
            if (answer.Success() && data->has_treasureisland() && isNew)
                return SetIsland(std::shared_ptr<const TreasureIsland>(data, &data->treasureisland()));
            // A successful answer without a new island means that the current one is gone. After a
            // failed request the client knows nothing new, so it keeps what it has.
            if (answer.Success() && _treasureIslandData) DropIsland();
            FetchAgainLater();
        }));
}

void TreasureIslandFeature::SetIsland(std::shared_ptr<const TreasureIsland> island) {
    // An island has arrived, so the pending request for one is cancelled, along with a request
    // that was due but waiting for a break.
    if (_autoCallServerTimer) _autoCallServerTimer->StopTimer();
    _autoCallTimerFin = false;
    // Update the current room: the player may have entered it before the island appeared.
    if (const auto& room = GetFeature<RoomFeature>()->Data(); room && !_treasureIslandData)
        room->TreasureIslandEnabled = IsActiveIn(*island, room->RoomId);
    // Comes after the room's update, which uses the empty _treasureIslandData to recognise the
    // first arrival, and which still reads `island` before it is moved away.
    _treasureIslandData = std::move(island);
    SetBalances(*_treasureIslandData);
    LoadLook();
}

// Replaces the balances with the server's numbers instead of adding to them. The boost is a yes or
// no that is stored as 1 or 0, and IsBoostedBonusChestEntitled reads it back as "more than 0".
// Without a bonus chest its balance stays as it was.
void TreasureIslandFeature::SetBalances(const TreasureIsland& island) const {
    const auto inventory = GetService<InventoryBingoService>();
    inventory->SetBalance(ItemType::TreasureIslandKeys, island.keycount());
    inventory->SetBalance(ItemType::TreasureIslandKeyFragments, island.keyprogress().currentkeyfragmentcount());
    if (island.has_bonuschest())
        inventory->SetBalance(ItemType::TreasureIslandBonusChestBoostToken, island.bonuschest().ispaidrewardentitled());
}

void TreasureIslandFeature::LoadLook() {
    // The name is copied, because the snapshot may be replaced or dropped before loading has
    // finished.
    const std::string name = _treasureIslandData->asset().name();
    GetAssetBundlesService()->LoadAsset<TreasureIslandAssetHookView>(name,
        WhileAlive([this, name](const Result<stage::Ref<TreasureIslandAssetHookView>>& hook) {
            // Compare the names, not the objects: the end of a round replaces _treasureIslandData, but the look stays
            // the same.
            if (!_treasureIslandData || _treasureIslandData->asset().name() != name) return;
            // Without a look the function stops here: the event is not announced and no end timer
            // starts.
            if (!hook.Data() || !hook.Data()->Config())
                return Debugger::LogError("[Feature][TreasureIsland] AssetConfig file not found: " + name);
            // Has to be set before the event is raised, because listeners such as the lobby tile
            // ask for the configuration to decide whether to appear.
            _config = hook.Data()->Config();
            for (const auto& entry : _treasureIslandData->asset().context())
                if (entry.key() == _config->FinalChestPrizeContextKeyId) _finalChestPrizeId = entry.value();
            OnTreasureIslandEnabled.Raise();
            // Fetch the shop again, because the event's sales are valid now.
            GetFeature<ShopFeature>()->RequestShopUpdate();
            // Comes last, because an event that is already over goes straight on to OnTimerEnded
            // and EndIfDue, and EndIfDue does nothing without the configuration.
            StartEndTimer();
        }),
        {.Instantiate = false});
}

// Called each time a look has loaded, so a fetched island replaces the timer of the one before it.
// The end is either the event's own or, once that has passed, the expiry of an unlocked bonus
// chest.
void TreasureIslandFeature::StartEndTimer() {
    if (_endTimer) _endTimer->StopTimer();
    if (_treasureIslandData->isended()) return OnTimerEnded();
    std::int64_t end = _treasureIslandData->endsat();
    if (IsOver()) {
        // The time is up, but the server hasn't ended the event yet. If the bonus chest is unlocked, the event ends
        // when the chest expires. Otherwise, ask the server again until it says that the event is over.
        if (!_treasureIslandData->bonuschest().isunlocked()) return FetchAgainLater();
        end = _treasureIslandData->bonuschest().expiresat();
    }
    // Rounding up keeps a remainder below one millisecond from counting as zero. With 10,000 ms
    // left, the timer runs for 11,000 ms, including the tolerance.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(GetService<ServerTimeService>()->TimeLeft(end));
    if (left.count() <= 0) return OnTimerEnded();
    _endTimer = GetTimerService()->StartTimerMs(
        (left + ClockTolerance).count(), WhileAlive([this] { OnTimerEnded(); }), TimeMode::RealTime);
}

void TreasureIslandFeature::OnTimerEnded() {
    if (!_treasureIslandData) return;
    // The snapshot is shared and read-only, so the end is marked on a copy. The copy is in place
    // before the event is raised, so that listeners already see IsOver() as true.
    const auto over = std::make_shared<TreasureIsland>(*_treasureIslandData);
    over->set_isended(true);
    _treasureIslandData = over;
    OnTreasureIslandTimerEnded.Raise();
    // Update the shop now, so that it stops offering keys. EndIfDue may have to wait until the player has finished a
    // round.
    GetFeature<ShopFeature>()->RequestShopUpdate();
    EndIfDue();
}

// Enters the result of a round. Received keys are added to the inventory, while the parts of a key
// are replaced by the server's new count, because full sets have already become keys. With 3 keys,
// 2 received and a new count of 4 parts, the player has 5 keys and 4 parts.
void TreasureIslandFeature::Collect(const pellavo::GameSummaryResponse& summary) {
    if (!_treasureIslandData || !summary.has_treasureislandprogress()) return;
    const auto& progress = summary.treasureislandprogress();
    pellavo::Items keys;
    AddEntry(keys, ItemType::TreasureIslandKeys, progress.receivedkeycount());
    const auto inventory = GetService<InventoryBingoService>();
    inventory->Deposit(keys);
    inventory->SetBalance(ItemType::TreasureIslandKeyFragments, progress.nextkeyprogress().currentkeyfragmentcount());
    // The progress in the snapshot has to move along with the balances. The name of the look stays
    // the same, so nothing is loaded again.
    const auto island = std::make_shared<TreasureIsland>(*_treasureIslandData);
    *island->mutable_keyprogress() = progress.nextkeyprogress();
    _treasureIslandData = island;
}

// A result other than null also guarantees that _treasureIslandData is set. Callers such as
// IsActiveInRoom and EndIfDue rely on this and use the data without another check.
const TreasureIslandAssetConfig* TreasureIslandFeature::TryGetTreasureIslandConfig() const {
    return _treasureIslandData ? _config.get() : nullptr;
}

std::shared_ptr<const TreasureIsland> TreasureIslandFeature::TryGetTreasureIslandData() const {
    return _treasureIslandData;
}

bool TreasureIslandFeature::IsActiveInRoom(int roomId) const {
    return TryGetTreasureIslandConfig() && IsActiveIn(*_treasureIslandData, roomId);
}

// Reaching the unlock level is enough: with a limit of 10, level 9 is locked and level 10 is not.
// Without an event nothing is locked.
bool TreasureIslandFeature::IsLockedByLevel() const {
    return _treasureIslandData && GetFeature<UserLevelFeature>()->Userlevel() < _treasureIslandData->unlocklevel();
}

// True as soon as the time is up, even if isended() is still false. The end sequence waits for
// isended(), so there can be a time when the island is closed but not yet settled. Having no event
// also counts as over.
bool TreasureIslandFeature::IsOver() const {
    return !_treasureIslandData || _treasureIslandData->isended() ||
           GetService<ServerTimeService>()->TimeLeft(_treasureIslandData->endsat()).count() <= 0;
}

bool TreasureIslandFeature::IsBoostedBonusChestEntitled() const {
    return _treasureIslandData && _treasureIslandData->has_bonuschest() &&
           GetService<InventoryBingoService>()->GetAmount(ItemType::TreasureIslandBonusChestBoostToken)->GetAmount() >
               0;
}

std::int64_t TreasureIslandFeature::GetTreasureIslandKeysAmount() const {
    return GetService<InventoryBingoService>()->GetAmount(ItemType::TreasureIslandKeys)->GetAmount();
}

std::int64_t TreasureIslandFeature::GetTreasureIslandKeyFragmentsAmount() const {
    return GetService<InventoryBingoService>()->GetAmount(ItemType::TreasureIslandKeyFragments)->GetAmount();
}

// Fetching the island again

void TreasureIslandFeature::OnStateChanged(const FSMState& state) {
    // Other states leave _lastState alone, so during a visit to the island it still names the
    // place that the player came from, and Return can lead back there.
    for (const StateId known : {StateId::Lobby, StateId::Room, StateId::Saga})
        if (state.Is(known)) _lastState = known;
    EndIfDue();
    FetchIfDue();
}

// Tells whether the player can be interrupted in one of the given states. A room counts only while
// cards are being bought: during a round the answer is false even if Room is in the list. It is
// also false during a transition.
bool TreasureIslandFeature::IsInBreak(const std::vector<StateId>& states) const {
    const auto fsm = GetService<ClientFSM>();
    const auto& state = fsm->CurrentState();
    if (!state || fsm->IsInTransition()) return false;
    const bool isPlaying =
        state->Is(StateId::Room) && GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::PurchaseCards;
    return !isPlaying && std::ranges::any_of(states, [&](StateId id) { return state->Is(id); });
}

void TreasureIslandFeature::FetchAgainLater() {
    // A new wait replaces the old one, so at most one request is scheduled.
    if (_autoCallServerTimer) _autoCallServerTimer->StopTimer();
    _autoCallTimerFin = false;
    if (!_globalConfig || !_globalConfig->_useTimedCalls) return;
    _autoCallServerTimer = GetTimerService()->StartTimer(_globalConfig->_timeIntervalsToCall, WhileAlive([this] {
        // The flag outlasts the timer. If the player is in a round when the time is up, FetchIfDue
        // does nothing now, and the next change of state or card purchase phase tries again.
        _autoCallTimerFin = true;
        FetchIfDue();
    }),
        TimeMode::RealTime);
}

void TreasureIslandFeature::FetchIfDue() {
    // _globalConfig needs no check of its own: the flag is set only by a timer that
    // FetchAgainLater starts after it has found the configuration. The order of the two conditions
    // matters for that.
    if (!_autoCallTimerFin || !IsInBreak(_globalConfig->_statesToCallIn)) return;
    _autoCallTimerFin = false;
    CallTreasureIslandGet();
}

// The end of the event

void TreasureIslandFeature::EndIfDue() {
    // Stands in while the configuration hasn't loaded, with the default states Lobby, Room and
    // Saga.
    static const TreasureIslandGlobalConfig Usual;
    const auto& config = _globalConfig ? *_globalConfig : Usual;
    // Called on many occasions, so everything is checked each time. It can run again while a claim
    // or popup is still open, and the flag keeps it from claiming twice.
    if (_endSequenceRunning || !TryGetTreasureIslandConfig() || !_treasureIslandData->isended() ||
        !IsInBreak(config._statesToCheckIfFeatureEnded))
        return;
    _endSequenceRunning = true;
    if (!_treasureIslandData->bonuschest().isunlocked()) return ClaimWithoutPopup();

    const auto popup = Create<TreasureIslandEndFeaturePopupController>();
    popup->Init(_config->EndFeaturePopupPrefabName, _treasureIslandData);
    // The popup is captured as a plain pointer, because a shared one, stored in the popup's own
    // event, would keep the popup alive. The subscription comes before Show, so that an early
    // close isn't missed.
    Keep(popup->OnClose.Subscribe([this, popup = popup.get()](const PopupControllerBase&) {
        // If the popup was closed by a change of state before the player could claim anything, it opens again in the
        // new state.
        if (popup->IsClaimed()) OnEnded();
        else _endSequenceRunning = false;
    }));
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, WhileAlive([this](const Result<>& shown) {
        // If OnClose has already finished or reset the sequence, the flag is false and nothing is
        // claimed a second time.
        if (shown.Failed() && _endSequenceRunning) ClaimWithoutPopup();
    }),
        PopupOptions{.AllowedStates = {StateId::Lobby, StateId::Room, StateId::Saga},
            .AllowedClosingByHotkey = false,
            .CloseOnBlockerClick = false,
            .WaitsWhileBusy = true});
}

// Claims without a popup, because there is no bonus chest to open, or the popup could not be shown. The keys that are
// left still become credits.
void TreasureIslandFeature::ClaimWithoutPopup() {
    // The result is ignored on purpose: after a failed claim the sequence also has to finish, or
    // the flag would block later events.
    CallTreasureIslandClaimBonusChest([this](const auto&) { OnEnded(); });
}

void TreasureIslandFeature::OnEnded() {
    // The end time has to be saved before DropIsland clears the data, because the request below
    // compares the next answer with it.
    if (_treasureIslandData) _endOfLast = _treasureIslandData->endsat();
    DropIsland();
    _endSequenceRunning = false;
    // Sent after the island is dropped, so that the event's sales count as inactive when the new
    // offers are filtered.
    GetFeature<ShopFeature>()->RequestShopUpdate();
    CallTreasureIslandGet();
}

void TreasureIslandFeature::DropIsland() {
    if (_endTimer) _endTimer->StopTimer();
    _treasureIslandData.reset();
    _config.reset();
    // Raised after both pointers are cleared, so that listeners find no island and hide what
    // belongs to it.
    OnTreasureIslandEnded.Raise();
}

void TreasureIslandFeature::CallTreasureIslandClaimBonusChest(
    std::function<void(const std::shared_ptr<SettledIsland>&)> onComplete) {
    GetFeature<TradeFeature>()->Emit<pellavo::TreasureIslandClaimBonusChestResponse>(
        pellavo::TreasureIslandClaimBonusChestRequest(),
        InAnyCase([this, onComplete = std::move(onComplete)](const auto& answer) {
            const auto& chest = answer.Data().receivedbonuschestitems();
            const auto& spare = answer.Data().receivedsparekeysitems();
            // An answer with no items at all is treated like a failure: the caller gets null, and
            // the balances of keys and boost stay untouched.
            if (answer.Failed() || (!pellavo::Any(chest) && !pellavo::Any(spare))) {
                Debugger::Log("[Feature][TreasureIsland] the server has sent no items of the bonus chest");
                return onComplete(nullptr);
            }
            const auto inventory = GetService<InventoryBingoService>();
            // The number of keys is recorded before the balance is cleared below. With 4 keys
            // left, the result says 4 while the inventory shows 0.
            const auto settled = std::make_shared<SettledIsland>(SettledIsland{.BonusChest = inventory->Grant(chest),
                .SpareKeys = inventory->Grant(spare),
                .Keys = GetTreasureIslandKeysAmount()});
            inventory->SetBalance(ItemType::TreasureIslandKeys, 0);
            inventory->SetBalance(ItemType::TreasureIslandBonusChestBoostToken, 0);
            onComplete(settled);
        }));
}

// Playing on the island

void TreasureIslandFeature::UnlockChest(
    int chestId, std::function<void(const std::shared_ptr<UnlockedIslandChest>&)> onComplete) {
    pellavo::TreasureIslandUnlockChestRequest request;
    request.set_chestid(chestId);
    GetFeature<TradeFeature>()->Emit<pellavo::TreasureIslandUnlockChestResponse>(
        request, InAnyCase([this, onComplete = std::move(onComplete)](const auto& answer) {
            // One of the three flags is enough, so an answer that only reports a completed level
            // or island still counts as an opened chest.
            const bool isOpen = answer.Data().ischestunlocked() || answer.Data().islevelcompleted() ||
                                answer.Data().istreasureislandcompleted();
            if (answer.Failed() || answer.Data().error() != pellavo::TREASURE_ISLAND_ERROR_UNSPECIFIED || !isOpen) {
                Debugger::Log("[Feature][TreasureIsland] a chest could not be opened; the island is fetched again",
                    pellavo::TreasureIslandError_Name(answer.Data().error()));
                // Fetch the island again: it may have changed on the server.
                CallTreasureIslandGet();
                return onComplete(nullptr);
            }
            const auto data = answer.SharedData();
            const auto inventory = GetService<InventoryBingoService>();
            // The result also holds the answer itself, so the caller can still read its details
            // after this callback.
            const auto chest = std::make_shared<UnlockedIslandChest>(UnlockedIslandChest{.Answer = data,
                .Content = inventory->Grant(data->receivedunlockchestitems()),
                .LevelReward = inventory->Grant(data->receivedlevelcompleteditems()),
                .IslandReward = inventory->Grant(data->receivedtreasureislandcompleteditems())});
            // Call this only after Grant: the server's balances include these rewards, and SetBalance subtracts the
            // rewards that are still pending.
            SetBalances(data->treasureisland());
            // If the island was dropped while the request was under way, the rewards are still
            // granted, but this answer doesn't bring the island back.
            if (_treasureIslandData) {
                const auto island = std::make_shared<TreasureIsland>(data->treasureisland());
                // If the event has ended in the meantime, this answer must not restart it.
                island->set_isended(_treasureIslandData->isended() || island->isended());
                _treasureIslandData = island;
            }
            // Called last, so that the caller already finds the new balances and the new snapshot.
            onComplete(chest);
        }));
}

void TreasureIslandFeature::ShowInfoPopup() {
    if (!TryGetTreasureIslandConfig()) return;
    _firstTimeEnterLobbyInSession = false;
    const auto popup = Create<TreasureIslandTutorialPopupController>();
    popup->SetDefaultAssetName(_config->TutorialPopupPrefabName);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void TreasureIslandFeature::ShowOutOfKeysSale() {
    if (!TryGetTreasureIslandConfig() || _treasureIslandData->keyshopoffers().empty()) return;
    const auto popup = Create<TreasureIslandSaleController>();
    popup->Init(_config->OutOfKeysSalePopupPrefabName, _treasureIslandData);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

// Going to the island and back

void TreasureIslandFeature::Travel(
    std::function<void(const std::shared_ptr<TreasureIslandTransitionAnimController>& wave)> start) {
    const auto wave = Create<TreasureIslandTransitionAnimController>();
    // The event may have been dropped while the player was on the island, so the way back has to
    // work without a configuration. The callback holds the wave weakly, because the wave stores
    // the callback and would otherwise keep itself alive.
    wave->Begin(_config ? _config->LobbyTransitionPrefabName : "",
        WhileAlive([start = std::move(start), held = std::weak_ptr(wave)] { start(held.lock()); }));
}

void TreasureIslandFeature::StartTreasureIslandLobbyTransitionIn() {
    const auto fsm = GetService<ClientFSM>();
    if (!TryGetTreasureIslandConfig() || IsOver() || IsLockedByLevel() || fsm->IsInTransition()) return;
    Travel([this](const auto& wave) { LeaveForIsland(wave); });
}

void TreasureIslandFeature::LeaveForIsland(const std::shared_ptr<TreasureIslandTransitionAnimController>& wave) {
    const auto fsm = GetService<ClientFSM>();
    const auto room = GetFeature<RoomFeature>();
    // Don't go to the island if the player has begun to enter a room before the wave covered the screen. The room would
    // open anyway, and couldn't be played.
    if (fsm->IsInTransition()) return wave->RollBack();
    // Leaving a room takes time, so `go` checks the island and the transition again when it
    // finally runs. On success it doesn't roll the wave back itself, because the change of state
    // does that.
    const auto go = [this, fsm, wave] {
        // By now, the player isn't in a room any more. If the island has ended in the meantime, go to the lobby.
        const bool isThere = TryGetTreasureIslandConfig() && !IsOver();
        if (fsm->IsInTransition()) return wave->RollBack();
        fsm->PerformTransition(isThere ? StateTransitionId::ToTreasureIsland : StateTransitionId::ToLobby);
    };
    if (!room->IsActiveRoom()) return go();
    // If the room can't be left, the player stays in it, and the wave has to uncover it again.
    room->LeaveRoom(WhileAlive([wave, go](const Result<>& left) { left.Success() ? go() : wave->RollBack(); }));
}

void TreasureIslandFeature::StartTreasureIslandLobbyTransitionOut() {
    if (GetService<ClientFSM>()->IsInTransition()) return;
    Travel([this](const auto&) { Return(); });
}

void TreasureIslandFeature::Return() {
    // The common fallback for all ways back. It does nothing after a successful arrival and goes
    // to the lobby after a failure, unless another transition is already running.
    const ResultCallback goToLobby = WhileAlive([this](const Result<>& arrived) {
        const auto fsm = GetService<ClientFSM>();
        if (arrived.Failed() && !fsm->IsInTransition()) fsm->PerformTransition(StateTransitionId::ToLobby);
    });
    const auto room = GetFeature<RoomFeature>();
    const auto sagas = GetFeature<SagaFeature>();
    const GameContentSagaTrack* const track = sagas->CurrentTrack();
    if (_lastState == StateId::Room && room->Data()) return room->ForceJoinRoom(room->Data()->RoomId, goToLobby);
    if (_lastState == StateId::Saga && sagas->CurrentSaga() && track) {
        const auto& tracks = sagas->CurrentSaga()->Tracks;
        // The tracks are held by unique pointers, so the search compares their plain pointers with
        // the current track. The number counts from 1: the third track has index 2 and gives "^3".
        // A track that isn't in the saga gives "^1".
        const auto found = std::ranges::find(tracks, track, &std::unique_ptr<GameContentSagaTrack>::get);
        const auto number = found == tracks.end() ? 1 : found - tracks.begin() + 1;
        return sagas->ShowSaga(sagas->CurrentSaga()->Hri + "^" + std::to_string(number), goToLobby);
    }
    goToLobby(Result<>::Failure("the player has come from the lobby"));
}

// Sales

bool TreasureIslandFeature::IsTiSaleWhileFeatureInactive(const std::string& saleAssetName) const {
    const auto sale = _tiSaleNameToFeatureId.find(saleAssetName);
    // A sale that no event lists is an ordinary one and remains in the shop.
    if (sale == _tiSaleNameToFeatureId.end()) return false;
    const auto* const config = TryGetTreasureIslandConfig();
    // While no look is loaded, all listed sales count as inactive. Otherwise a sale listed for
    // event A is inactive while event B runs.
    return !config || config->FeatureId != sale->second;
}

void TreasureIslandFeature::ClearFeaturesSaleWhileFeaturesInactive(
    pellavo::ShopGetResponse_Shop_Segment_SegmentItem& offer, const GameContentShopPack& pack) {
    auto& sales = *offer.mutable_sales();
    const auto isForeign = [this](const auto& sale) { return IsTiSaleWhileFeatureInactive(sale.assetname()); };
    // The bonus items are copied before the sales are erased, under the pack and the sale.
    // ClearTiItemsWhileFeaturesInactive needs them later, because a delivery of this pack can
    // still contain them.
    for (const auto& sale : sales)
        if (isForeign(sale) && pellavo::Any(sale.bonuspackage().items()))
            _removedShopSales[pack.Id()][sale.assetname()] =
                std::make_shared<const pellavo::Items>(sale.bonuspackage().items());
    sales.erase(std::remove_if(sales.begin(), sales.end(), isForeign), sales.end());
}

void TreasureIslandFeature::ClearTiItemsWhileFeaturesInactive(pellavo::ShopPurchaseConsume& delivery) {
    const auto removed = _removedShopSales.find(delivery.shoppackid());
    // Packs that lost no bonus, and deliveries without items, pass through unchanged.
    if (removed == _removedShopSales.end() || !delivery.receiveditems().has_container()) return;
    bool isHeldBack = false;
    // Remove the items only if their event still isn't running: it may have begun since the shop was fetched.
    for (const auto& [asset, items] : removed->second) {
        // If the delivery has 100 credits and 3 keys, and the removed bonus was 3 keys, 100
        // credits remain. If several sales of the pack were removed, their items are taken off one
        // after another.
        if (!IsTiSaleWhileFeatureInactive(asset)) continue;
        *delivery.mutable_receiveditems() = Without(delivery.receiveditems(), *items);
        isHeldBack = true;
    }
    // While the look of the current island is loading, its event doesn't count as running, so its keys may have been
    // removed too. Fetch the island again: its data includes them.
    if (isHeldBack && _treasureIslandData) CallTreasureIslandGet();
}

}  // namespace Engine
