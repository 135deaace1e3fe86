/*
 * Sends a purchase to the server, checks the answer, and builds the data of the round from it. An
 * answer passes through FindFault, SettleBalances and BuildRound in that order, and listeners are
 * told only after that. If the player is leaving when the answer arrives, the balances are still
 * updated but no round is built. The remaining methods read the current room to decide whether the
 * new cards can join a round, and to look up prices and prizes for its tier.
 */
#include "game/round/card_purchase_feature.h"

#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_state_feature.h"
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

constexpr int Coins = 1;

void Report(BingoAnalyticsService& analytics, bool isBought, int gameId) {
    if (!isBought) return analytics.Emit(EventName::purchase_cards, EventCategory::failed);
    analytics.Emit(EventName::purchase_cards, EventCategory::completed, {{"game_id", std::to_string(gameId)}});
}

}  // namespace

const std::shared_ptr<RoomData>& CardPurchaseFeature::Room() const { return GetFeature<RoomFeature>()->Data(); }

void CardPurchaseFeature::PurchaseCards(int count) {
    // Don't buy cards while the player is leaving the room: the cards would be lost.
    const auto stay = GetFeature<RoomFeature>();
    // One purchase runs at a time, because _lastCount and _stateBeforeCardPurchasing hold the
    // values of a single request.
    if (_isPurchasing || stay->IsLeavingRoom() || !stay->IsActiveRoom()) return;
    const RoomData& room = *stay->Data();
    pellavo::PurchaseCardsRequest request;
    request.set_catchup(GetFeature<BallsLineFeature>()->CanCatchUp());
    request.set_room_id(room.RoomId);
    request.set_instance_id(room.InstanceId);
    request.set_shadowtier(room.ShadowTier);
    request.set_num_of_cards(count);
    _lastCount = count;
    GetService<BingoAnalyticsService>()->Emit(EventName::purchase_cards, EventCategory::intent);
    // Kept from before the request, because the room's state can change while the answer is on its
    // way. CanJoinRoomAfterPurchaseCards needs the earlier one.
    _stateBeforeCardPurchasing = room.ServerRoomState;
    // Set before the request goes out, so a second call is refused from then on. Both paths of the
    // answer clear it.
    _isPurchasing = true;
    GetFeature<TradeFeature>()->Emit<pellavo::PurchaseCardsResponse>(
        request, InAnyCase([this, count](const auto& answer) {
            // Checked when the answer arrives, since the player may have started to leave after
            // the request was sent.
            if (!GetFeature<RoomFeature>()->IsLeavingRoom()) return OnCardPurchased(answer, count);
            // The player is leaving the room and won't get these cards, but the server has taken the price. Update the
            // player's balances.
            const bool isPaid = answer.Success() && answer.Data().cards_size() > 0;
            if (isPaid) SettleBalances(answer.Data());
            Report(*GetService<BingoAnalyticsService>(), isPaid, answer.Data().game_id());
            // Cleared before the event, so that a listener sees the purchase as finished and can
            // start another.
            _isPurchasing = false;
            OnAnswered.Raise();
        }));
}

// Tells two failures apart. With a fault, no balance is changed and no round is built. Without a
// fault but with no winning pattern, the price is settled, listeners get null instead of the room,
// and the player is taken out of it.
void CardPurchaseFeature::OnCardPurchased(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) {
    _isPurchasing = false;
    const std::string fault = FindFault(answer, count);
    // Comes before BuildRound, because the cards are paid for even when the room turns out to have
    // no pattern.
    if (fault.empty()) SettleBalances(answer.Data());
    const bool isBuilt = fault.empty() && BuildRound(answer.SharedData(), count);
    if (isBuilt) {
        const auto sounds = GetSoundService();
        sounds->Prepare("sounds/round");
        sounds->Prepare(sounds->GetAudioSwitchSettings().IsVoiceMale ? "voices/male" : "voices/female");
    }
    // A purchase that was paid for but gave no playable round is reported as failed too.
    Report(*GetService<BingoAnalyticsService>(), isBuilt, answer.Data().game_id());

    // The answer is const, so the fault goes into a copy. An answer that succeeded but holds, say,
    // 3 cards instead of 4 reaches listeners as a failure, while one that had already failed keeps
    // its own error.
    ApiResponse<pellavo::PurchaseCardsResponse> outcome = answer;
    if (!fault.empty() && answer.Success()) outcome.SetFailure(fault);
    OnCardsPurchaseCompleted.Raise(outcome, isBuilt ? Room().get() : nullptr);
    OnAnswered.Raise();
    // Leaving starts after both events, so listeners learn the outcome while the room is still the
    // current one.
    if (fault.empty() && !isBuilt) LeaveBrokenRoom();
}

// Needs a current room, whose id goes into the log. The checks run from the answer as a whole down
// to the single card, and the first one that fails is logged and returned.
std::string CardPurchaseFeature::FindFault(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) const {
    const std::string where = "RoomId " + std::to_string(Room()->RoomId) + ", cardsNumber " + std::to_string(count);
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
    // The CardData constructor reads the first column and divides by the number of rows without
    // checking, so a card of another shape has to be stopped here.
    if (!std::all_of(cards.begin(), cards.end(), CardData::IsGrid))
        return report("[Feature][Room] OnCardPurchased: response failed, cards has null object", "");
    return {};
}

// Takes over the totals from the server instead of subtracting a price, so applying the same
// answer twice does no harm.
void CardPurchaseFeature::SettleBalances(const pellavo::PurchaseCardsResponse& answer) const {
    const auto inventory = GetService<InventoryBingoService>();
    inventory->SetBalance(ItemType::Coins, answer.usercoins());
    inventory->SetBalance(ItemType::BingoCredits, answer.userbingocredits());
}

bool CardPurchaseFeature::BuildRound(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& answer, int count) {
    const auto bingo = GetFeature<BingoFeature>();
    // The pattern is determined first, so that without one the method returns before the room, the
    // daubs cache or the board is changed.
    const PatternType patternType = bingo->RevealPatternType(*answer);
    if (patternType == PatternType::None) return false;
    RoomData& room = *Room();
    room.Visit(*answer, count);
    GetFeature<DaubFeature>()->ClearDaubsCache();
    GetFeature<PowerUpsFeature>()->CreateData(*answer, room);
    // The board's data has to exist before its cards can be walked. Number 0 marks a free square,
    // but one under a layer stays undaubed, because SetFreeDaub ignores it.
    const auto board = GetFeature<BoardFeature>();
    board->CreateData(answer);
    for (const auto& [cardPosition, card] : board->Data()->Cards())
        for (const auto& [position, square] : card->Squares())
            if (square->Number == 0) square->SetFreeDaub();
    bingo->CreateData(patternType);
    GetFeature<AutoDaubFeature>()->CreateData();
    GetFeature<PregameShopFeature>()->CreateData(answer);
    return true;
}

// Leaves a room that has no known winning pattern.
void CardPurchaseFeature::LeaveBrokenRoom() {
    // The room's id is copied before leaving, as the message needs it when the player is no longer
    // in the room.
    GetFeature<RoomFeature>()->LeaveRoom(InAnyCase([this, roomId = Room()->RoomId](const auto& left) {
        // If leaving fails, there is neither an alert nor a move to the lobby.
        if (left.Failed()) return;
        GetService<ISystemAlertsService>()->ShowAlertMessage("Oops...",
            "There is no pattern group configuration in Backoffice for room id - " + std::to_string(roomId), "Ok");
        GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToLobby);
    }));
}

bool CardPurchaseFeature::CanJoinRoomAfterPurchaseCards() const {
    const RoomData& room = *Room();
    if (!room.CanCatchBall) return false;
    // A current id of 0 doesn't count as a mismatch. With 12 as the current game and 13 as the
    // bought one, the cards belong to another round, and joining is refused.
    if (room.CurrentGameId != 0 && room.CurrentGameId != room.BoughtGameId) {
        GetService<BingoAnalyticsService>()->Emit(EventName::purchase_cards, EventCategory::failed);
        Debugger::LogError("[Feature][Room] CanJoinRoomAfterPurchaseCards: There is discrepancy",
            "Data.GameId " + std::to_string(room.BoughtGameId) + " and response.Data.GameId " +
                std::to_string(room.CurrentGameId));
        return false;
    }
    // The user list decides only if it has entries and the room wasn't in a game when the request
    // was sent. Otherwise the player may join without being listed.
    const bool isListed = !room.InGameUserIds.empty() && _stateBeforeCardPurchasing != ServerRoomState::Game;
    return !isListed || IsCurrentUserPresentInGameIds();
}

// Stricter than the check after a purchase: an empty user list means no here, and the ids must be
// equal even when the current one is 0.
bool CardPurchaseFeature::CanJoinRoomAfterInstanceStateChange() const {
    const RoomData& room = *Room();
    return room.SelectedCardsNumber > 0 && room.CurrentGameId == room.BoughtGameId && IsCurrentUserPresentInGameIds();
}

// The list holds ids as text, so each is read as a number before it is compared. Without a room,
// the answer is false.
bool CardPurchaseFeature::IsCurrentUserPresentInGameIds() const {
    const int own = GetFeature<UserStateFeature>()->GetUserId();
    const auto& room = Room();
    return room && std::ranges::any_of(
                       room->InGameUserIds, [own](const std::string& id) { return stage::ReadNumber(id) == own; });
}

bool CardPurchaseFeature::IsCardPriceCoins() const {
    const auto& room = Room();
    return room && room->GcContinentRoom && room->GcContinentRoom->CardPriceCurrencyId == Coins;
}

// Looks up the row of the player's tier first, then the entry for the number of cards in it. A
// missing room, tier, number or entry gives null.
const CardPurchaseFeature::CardPrice* CardPurchaseFeature::GetCardsNumByIndex(std::optional<int> cardsNumber) const {
    const auto& room = Room();
    const auto* const row = room ? FindTier(room->ServerRoomData->cardprice(), room->ShadowTier) : nullptr;
    return row && cardsNumber ? FindCards(*row, *cardsNumber) : nullptr;
}

// Unlike GetCardsNumByIndex, this and the two lookups below need a current room with server data.
std::optional<int> CardPurchaseFeature::TryGetCollectibles(int cardsNumber) const {
    return ValueFor(Room()->ServerRoomData->shadowcardsmin(), Room()->ShadowTier, cardsNumber);
}

std::optional<int> CardPurchaseFeature::TryGetChests(int cardsNumber) const {
    return ValueFor(Room()->ServerRoomData->chestcardmin(), Room()->ShadowTier, cardsNumber);
}

const CardPurchaseFeature::MiniGameTokens* CardPurchaseFeature::TryGetMiniGameTokens(int cardsNumber) const {
    const auto* const row = FindTier(Room()->ServerRoomData->minigametokens(), Room()->ShadowTier);
    return row ? FindCards(*row, cardsNumber) : nullptr;
}

}  // namespace Engine
