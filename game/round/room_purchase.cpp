// RoomFeature: cards are bought, and the round is built from the server's answer.

#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_model.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_tables.h"
#include "game/session/bingo_analytics.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// Compared with the room's CardPriceCurrencyId in IsCardPriceCoins. Balances are set through
// ItemType::Coins instead.
constexpr int Coins = 1;

}  // namespace

// Sends one purchase at a time: _isPurchasing stays set until the answer arrives, and calls made
// in between return without sending anything.
void RoomFeature::PurchaseCards(int count) {
    // Cards bought on the way out would be nobody's, and the answer would send him out a second time.
    if (_isPurchasing || _isLeavingRoom || !_isActiveRoom) return;
    pellavo::PurchaseCardsRequest request;
    request.set_catchup(GetFeature<BallsLineFeature>()->CanCatchUp());
    request.set_room_id(_data->RoomId);
    request.set_instance_id(_data->InstanceId);
    request.set_shadowtier(_data->ShadowTier);
    request.set_num_of_cards(count);
    GetService<IBingoAnalyticsService>()->Emit(EventName::purchase_cards, EventCategory::intent);
    // Saved now because a push may change ServerRoomState before the answer comes.
    // CanJoinRoomAfterPurchaseCards needs the state from the moment of purchase.
    _stateBeforeCardPurchasing = _data->ServerRoomState;
    _isPurchasing = true;
    // The callback holds `self`, so this feature outlives the request even if its other owners let
    // go of it.
    GetFeature<TradeFeature>()->Emit<pellavo::PurchaseCardsResponse>(
        request, [this, self = shared_from_this(), count](const auto& answer) {
            // If the player began to leave while the request was under way, no round is built and
            // OnCardsPurchaseCompleted isn't raised. The balances are settled, and the leave
            // request goes out from here, after the answer.
            if (!_isLeavingRoom) return OnCardPurchased(answer, count);
            // What the server took is gone all the same.
            if (answer.Success() && answer.Data().cards_size() > 0) SettleBalances(answer.Data());
            _isPurchasing = false;
            SendLeaveRequest();
        });
}

// Works in a fixed order: check the answer, settle the balances, build the round, report, raise
// events, and leave if the round couldn't be built. Balances are settled before BuildRound because
// the purchase went through on the server even if no round can be made from it.
void RoomFeature::OnCardPurchased(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) {
    _isPurchasing = false;
    const std::string fault = FindFault(answer, count);
    if (fault.empty()) SettleBalances(answer.Data());
    const bool isBuilt = fault.empty() && BuildRound(answer.SharedData(), count);
    const auto analytics = GetService<IBingoAnalyticsService>();
    if (isBuilt)
        analytics->Emit(EventName::purchase_cards, EventCategory::completed,
                        {{"game_id", std::to_string(_data->BoughtGameId)}});
    else analytics->Emit(EventName::purchase_cards, EventCategory::failed);

    // The answer is const, so a copy carries the fault. An answer that succeeded but has, say, 3
    // cards instead of 4 reaches the listeners as a failure.
    ApiResponse<pellavo::PurchaseCardsResponse> outcome = answer;
    if (!fault.empty() && answer.Success()) outcome.SetFailure(fault);
    // Listeners get null room data whenever no round was built. With a missing pattern the outcome
    // itself still says success, so the null pointer is what tells the two cases apart.
    OnCardsPurchaseCompleted.Raise(outcome, isBuilt ? _data.get() : nullptr);
    // OnInstanceStateChanged sets this flag when the game starts during a purchase. The state is
    // announced here, after the purchase event, and the exchange clears the flag so that it is
    // announced once.
    if (std::exchange(_hasStateToAnnounce, false)) OnChangeStateCompleted.Raise(*_data);
    if (fault.empty() && !isBuilt) LeaveBrokenRoom();
}

// Returns an empty string if the answer can be used, otherwise the message that was logged. The
// checks run from general to specific, so the first one that fails names the fault: a failed
// response, no cards, a wrong number of cards, then a card that isn't a valid grid.
std::string RoomFeature::FindFault(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) const {
    const std::string where = "RoomId " + std::to_string(_data->RoomId) + ", cardsNumber " + std::to_string(count);
    const auto& cards = answer.Data().cards();
    const auto report = [](std::string message, const std::string& details) {
        Debugger::LogError(message, details);
        return message;
    };
    if (answer.Failed())
        return report("[Feature][Room] OnCardPurchased: response failed",
                      "ErrorCode " + std::to_string(answer.ErrorCode()) + ", " + where);
    if (cards.empty())
        return report("[Feature][Room] OnCardPurchased: response failed, response.Data.Cards == null", where);
    if (cards.size() != count)
        return report("[Feature][Room] OnCardPurchased: response failed, Cards.Count != cardsNumber",
                      "Cards.Count " + std::to_string(cards.size()) + ", cardsNumber " + std::to_string(count));
    if (!std::all_of(cards.begin(), cards.end(), CardData::IsGrid))
        return report("[Feature][Room] OnCardPurchased: response failed, cards has null object", "");
    return {};
}

void RoomFeature::SettleBalances(const pellavo::PurchaseCardsResponse& answer) const {
    const auto inventory = GetService<InventoryBingoService>();
    inventory->SetBalance(ItemType::Coins, answer.usercoins());
    inventory->SetBalance(ItemType::BingoCredits, answer.userbingocredits());
}

// Returns false if the answer gives no pattern type; the caller then leaves the room. The pattern
// is checked before the first write, so a false result leaves the previous data as it was.
bool RoomFeature::BuildRound(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& answer, int count) {
    const auto bingo = GetFeature<BingoFeature>();
    const PatternType patternType = bingo->RevealPatternType(*answer);
    // Nothing is touched when nobody could win.
    if (patternType == PatternType::None) return false;
    _data->Visit(*answer, count);
    GetFeature<DaubFeature>()->ClearDaubsCache();
    GetFeature<PowerUpsFeature>()->CreateData(*answer, *_data);
    const auto board = GetFeature<BoardFeature>();
    board->CreateData(answer);
    // Squares with number 0 are the free ones. This loop needs the cards that board->CreateData
    // has just made.
    for (const auto& [cardPosition, card] : board->Data()->Cards())
        for (const auto& [position, square] : card->Squares())
            if (square->Number == 0) square->SetFreeDaub();
    bingo->CreateData(patternType);
    GetFeature<AutoDaubFeature>()->CreateData();
    GetFeature<PregameShopFeature>()->CreateData(answer);
    return true;
}

// Nobody can say what wins here.
void RoomFeature::LeaveBrokenRoom() {
    // The room id is copied now, so the alert doesn't depend on _data once the room has been left.
    // If leaving fails, there is neither an alert nor a move to the lobby.
    LeaveRoom([this, self = shared_from_this(), roomId = _data->RoomId](const Result<>& left) {
        if (left.Failed()) return;
        GetService<ISystemAlertsService>()->ShowAlertMessage(
            "Oops...",
            "There is missed pattern group configuration in Backoffice of room id - " + std::to_string(roomId), "Ok");
        GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToLobby);
    });
}

// A CurrentGameId of 0 isn't treated as a mismatch. With CurrentGameId 7 and BoughtGameId 8 the
// cards belong to another game, so the failure is reported and the result is false.
bool RoomFeature::CanJoinRoomAfterPurchaseCards() const {
    if (!_data->CanCatchBall) return false;
    if (_data->CurrentGameId != 0 && _data->CurrentGameId != _data->BoughtGameId) {
        GetService<IBingoAnalyticsService>()->Emit(EventName::purchase_cards, EventCategory::failed);
        Debugger::LogError("[Feature][Room] CanJoinRoomAfterPurchaseCards: There is discrepancy",
                           "Data.GameId " + std::to_string(_data->BoughtGameId) + " and response.Data.GameId " +
                               std::to_string(_data->CurrentGameId));
        return false;
    }
    // The player must be in the user list only if that list has entries and the purchase began
    // outside the Game state. Someone who bought during a running game may join without being
    // listed.
    const bool isListed = !_data->InGameUserIds.empty() && _stateBeforeCardPurchasing != ServerRoomState::Game;
    return !isListed || IsCurrentUserPresentInGameIds();
}

// Stricter than the check after a purchase: the game ids must be equal, so a CurrentGameId of 0
// fails against a bought game 7, and an empty user list fails too.
bool RoomFeature::CanJoinRoomAfterInstanceStateChange() const {
    return _data->SelectedCardsNumber > 0 && _data->CurrentGameId == _data->BoughtGameId &&
           IsCurrentUserPresentInGameIds();
}

// The list holds ids as text, so each one is read as a number before it is compared.
bool RoomFeature::IsCurrentUserPresentInGameIds() const {
    const int own = GetFeature<UserStateFeature>()->GetUserId();
    return _data && std::ranges::any_of(_data->InGameUserIds,
                                        [own](const std::string& id) { return stage::ReadNumber(id) == own; });
}

bool RoomFeature::IsCardPriceCoins() const {
    return _data && _data->GcContinentRoom && _data->GcContinentRoom->CardPriceCurrencyId == Coins;
}

// The argument is a number of cards, not a position in the list: 4 finds the entry whose cardsnum
// is 4. The result points into _data->ServerRoomData, so don't keep it after that data is
// replaced. It is null without a room, a number, or a matching row and entry.
const RoomFeature::CardPrice* RoomFeature::GetCardsNumByIndex(std::optional<int> cardsNumber) const {
    const auto* const row = _data ? FindTier(_data->ServerRoomData->cardprice(), _data->ShadowTier) : nullptr;
    return row && cardsNumber ? FindCards(*row, *cardsNumber) : nullptr;
}

// Uses the stake selected now, so the result can differ after ShadowTierFeature changes the tier.
// Needs a current room.
std::optional<int> RoomFeature::TryGetCollectibles(int cardsNumber) const {
    return ValueFor(_data->ServerRoomData->shadowcardsmin(), _data->ShadowTier, cardsNumber);
}

std::optional<int> RoomFeature::TryGetChests(int cardsNumber) const {
    return ValueFor(_data->ServerRoomData->chestcardmin(), _data->ShadowTier, cardsNumber);
}

// Takes the first matching entry, unlike ValueFor, which takes the last.
const RoomFeature::MiniGameTokens* RoomFeature::TryGetMiniGameTokens(int cardsNumber) const {
    const auto* const row = FindTier(_data->ServerRoomData->minigametokens(), _data->ShadowTier);
    return row ? FindCards(*row, cardsNumber) : nullptr;
}

// Gives null unless a minigame is active, the player has reached its unlock level (level 9 is too
// low for 10), and the room's table has a value with that minigame's id for this stake and number
// of cards.
std::shared_ptr<const CardMinigameGameConfigModel> RoomFeature::TryGetCardMinigameGameConfig(int cardsNumber) const {
    const auto active = GetFeature<CardMinigameFeature>()->TryGetActiveCardMinigame();
    if (!active || GetFeature<UserLevelFeature>()->Userlevel() < active->Config->UnlockLevel) return nullptr;
    const auto* const row = FindTier(_data->ServerRoomData->cardminigames(), _data->ShadowTier);
    const auto* const entry = row ? FindCards(*row, cardsNumber) : nullptr;
    if (entry)
        for (const auto& value : entry->value())
            if (value.cardminigameid() == active->Config->Id)
                return std::make_shared<CardMinigameGameConfigModel>(
                    CardMinigameGameConfigModel{active, value.tokenspercard(), value.tokenattritionperball()});
    return nullptr;
}

// Before any cards are bought, so it looks at the usual four.
void RoomFeature::TryLoadCardMinigameGameAssets(ResultCallback onComplete) {
    const auto config = TryGetCardMinigameGameConfig(4);
    // The last one may be over.
    _data->CardMinigameConfig = nullptr;
    _data->CardMinigameGameAssets = nullptr;
    if (!config) return onComplete({});
    // The callback keeps the room data that was current at the request, so late assets go to that
    // room and not to one entered since. Config and assets are set together, and both stay null if
    // loading fails.
    GetFeature<CardMinigameFeature>()->LoadCardMinigameGameAssets(
        [data = _data, config,
         onComplete = std::move(onComplete)](const Result<Engine::CardMinigameGameAssets>& assets) {
            if (assets.Success()) {
                data->CardMinigameGameAssets = assets.SharedData();
                data->CardMinigameConfig = config;
            }
            onComplete({});
        });
}

}  // namespace Engine
