// Buys cards for a round in the current room, and sets up the round from the server's answer.
//
// It also looks up what cards cost and what they can win in this room, at the player's current stake.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"
#include "game/round/room_data.h"

namespace pellavo {
class PurchaseCardsResponse;
class RoomInfoResponse_RoomData_CardPrice_CardNum;
class RoomInfoResponse_RoomData_MinigameToken_CardsNum;
}  // namespace pellavo

namespace Engine {

class CardPurchaseFeature final : public BaseFeature {
public:
    using CardPrice = pellavo::RoomInfoResponse_RoomData_CardPrice_CardNum;
    using MiniGameTokens = pellavo::RoomInfoResponse_RoomData_MinigameToken_CardsNum;

    // Raised with the server's answer to a purchase, and the data of the room. The data is null if the purchase has
    // failed, or if the room has no known winning pattern. Without a pattern, the player is taken to the lobby and sees
    // an explanation.
    stage::Event<const ApiResponse<pellavo::PurchaseCardsResponse>&, RoomData*> OnCardsPurchaseCompleted;
    // Raised after OnCardsPurchaseCompleted. If the player was leaving the room, only this event is raised.
    stage::Event<> OnAnswered;

    // Buys cards. OnCardsPurchaseCompleted reports the outcome, unless the player is leaving the room by then. Does
    // nothing while another purchase is under way.
    void PurchaseCards(int count);
    bool IsPurchasingCards() const { return _isPurchasing; }
    // The number of cards that the player last tried to buy.
    int LastCount() const { return _lastCount; }
    // Whether the player can use the new cards in the round that is already running. Otherwise, the cards are for the
    // next round.
    bool CanJoinRoomAfterPurchaseCards() const;
    // Whether the round that has just started is the one that the cards were bought for.
    bool CanJoinRoomAfterInstanceStateChange() const;
    bool IsCurrentUserPresentInGameIds() const;

    // What this number of cards costs and can win, at the current stake. Null or nullopt if the room has no such value.
    const CardPrice* GetCardsNumByIndex(std::optional<int> cardsNumber) const;
    bool IsCardPriceCoins() const;
    std::optional<int> TryGetCollectibles(int cardsNumber) const;
    std::optional<int> TryGetChests(int cardsNumber) const;
    const MiniGameTokens* TryGetMiniGameTokens(int cardsNumber) const;

    // Handles the server's answer. Public so that tests can call it directly.
    void OnCardPurchased(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count);

private:
    const std::shared_ptr<RoomData>& Room() const;

    // Returns what is wrong with the answer, or an empty string.
    std::string FindFault(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) const;
    void SettleBalances(const pellavo::PurchaseCardsResponse& answer) const;
    bool BuildRound(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& answer, int count);
    void LeaveBrokenRoom();

    bool _isPurchasing = false;
    int _lastCount = 0;
    // The room's state on the server when the last purchase was sent.
    ServerRoomState _stateBeforeCardPurchasing = ServerRoomState::Idle;
};

}  // namespace Engine
