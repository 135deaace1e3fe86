// Buys cards for the joined room's next round, and builds the round from the server's answer.
//
// What the cards of a room cost and bring is asked here, too. It depends on the player's stake.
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

    // Without room data when the purchase failed. The answer may be a success even so: then nobody can win here, and
    // the player is led out and told.
    stage::Event<const ApiResponse<pellavo::PurchaseCardsResponse>&, RoomData*> OnCardsPurchaseCompleted;
    // After the former, and also when the player was on his way out.
    stage::Event<> OnAnswered;
    // Another race has come into the room, or none is left in it. Not during a round.
    stage::Event<> OnRaceChanged;

    // The outcome comes as OnCardsPurchaseCompleted.
    void PurchaseCards(int count);
    bool IsPurchasingCards() const { return _isPurchasing; }
    // How many cards he last asked for.
    int LastCount() const { return _lastCount; }
    // Whether the cards just bought play in the round that runs, or wait for the next one.
    bool CanJoinRoomAfterPurchaseCards() const;
    // Whether the round that has begun is the one they were bought for.
    bool CanJoinRoomAfterInstanceStateChange() const;
    bool IsCurrentUserPresentInGameIds() const;

    // At the current stake, for so many cards; nothing where the room says nothing.
    const CardPrice* GetCardsNumByIndex(std::optional<int> cardsNumber) const;
    bool IsCardPriceCoins() const;
    std::optional<int> TryGetCollectibles(int cardsNumber) const;
    std::optional<int> TryGetChests(int cardsNumber) const;
    const MiniGameTokens* TryGetMiniGameTokens(int cardsNumber) const;
    // The lanterns that so many cards can win in the race that runs. Nothing without a race.
    std::shared_ptr<const CardMinigameGameConfigModel> TryGetCardMinigameGameConfig(int cardsNumber) const;
    // Always succeeds.
    void TryLoadCardMinigameGameAssets(ResultCallback onComplete);

    // What the server says. Tests say it themselves.
    void OnCardPurchased(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count);

private:
    void Initialize() override;
    void FollowRace();
    const std::shared_ptr<RoomData>& Room() const;

    // Says what is wrong with the answer; empty when nothing is.
    std::string FindFault(const ApiResponse<pellavo::PurchaseCardsResponse>& answer, int count) const;
    void SettleBalances(const pellavo::PurchaseCardsResponse& answer) const;
    bool BuildRound(const std::shared_ptr<const pellavo::PurchaseCardsResponse>& answer, int count);
    void LeaveBrokenRoom();

    bool _isPurchasing = false;
    int _lastCount = 0;
    // When the last purchase was sent.
    ServerRoomState _stateBeforeCardPurchasing = ServerRoomState::Idle;
};

}  // namespace Engine
