// The cards that the player has bought for the round, and which of them may be played now.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/timer_service.h"
#include "game/round/card_data.h"
#include "game/round/square_sides.h"

namespace pellavo {
class PurchaseCardsResponse;
}  // namespace pellavo

namespace Engine {

class BoardData final {
public:
    // How many seconds a card is blocked after a wrong claim. Once it has been blocked more often than CooldownLimit,
    // the next wrong claim locks it for the rest of the round.
    static constexpr int CooldownTimer = 3;
    static constexpr int CooldownLimit = 1000;

    explicit BoardData(std::shared_ptr<const pellavo::PurchaseCardsResponse> purchase);

    // The player's cards, by position from 1.
    const std::map<int, std::shared_ptr<CardData>>& Cards() const { return _cards; }
    // Null if there is no such card.
    std::shared_ptr<CardData> FindCard(int cardPosition) const;

    std::map<int, TimerPtr> CoolingCards;
    std::map<int, int> CooldownLimitsPerCard;
    std::set<int> LockedCards;

    // Whether any bonuses came with the cards.
    bool HasComplementaryBonuses() const;
    // Bonuses that came with the cards, except those on squares. They are shown when the round starts.
    std::vector<const pellavo::SharedBonus*> ComplementaryBonuses;

    const std::map<std::string, int>& AmountByRoundSquareTokenId() const { return _amountByRoundSquareTokenId; }
    void AddRoundSquareTokens(const std::string& tokenId, int amount);
    void ClearTokens();

private:
    const std::shared_ptr<const pellavo::PurchaseCardsResponse> _purchase;
    std::map<int, std::shared_ptr<CardData>> _cards;
    std::map<std::string, int> _amountByRoundSquareTokenId;
};

// The key of OneRowSettings in the device's preferences and in analytics. Don't change it, or saved choices are lost.
inline constexpr const char* OneRowKey = "mongol_mode";

// Whether the player wants three or four cards in a single row. Default means that they haven't chosen: then the server
// decides.
enum class OneRowSettings { Default = -1, Disable, Enable };

class BoardFeature final : public BaseFeature {
public:
    stage::Event<int /*card*/, float /*seconds left*/> OnCoolDownTick;
    stage::Event<int /*card*/> OnCoolDownFinished;
    stage::Event<int /*card*/, const CardData&> OnShuffle;
    stage::Event<int /*card*/, const SquareData&> OnLayerRemovedFromSquare;

    // Null before the first purchase of cards. It stays until the next purchase.
    const std::shared_ptr<BoardData>& Data() const { return _data; }
    void CreateData(std::shared_ptr<const pellavo::PurchaseCardsResponse> purchase);
    // Null if there is no such card.
    std::shared_ptr<CardData> FindCard(int cardPosition) const {
        return _data ? _data->FindCard(cardPosition) : nullptr;
    }
    std::shared_ptr<SquareData> FindSquare(int cardPosition, int squarePosition) const {
        const auto card = FindCard(cardPosition);
        return card ? card->FindSquare(squarePosition) : nullptr;
    }

    // Shifts columns of the card down. `shifts` contains the number of rows for each column. If a column has been
    // shifted before, it first returns to where it was dealt.
    void Shuffle(int cardPosition, const std::map<std::string, int>& shifts);
    void RemoveLayerFromSquare(SquareData& square, int cardPosition);

    void SetCoolDown(int cardPosition);
    bool CheckCooldown(int cardPosition) const { return _data && _data->CoolingCards.contains(cardPosition); }
    bool CheckCooldownLimit(int cardPosition) const;
    void LockCard(int cardPosition);
    bool CheckLock(int cardPosition) const { return _data && _data->LockedCards.contains(cardPosition); }
    // Whether the card can be played now: it isn't locked, cooling down or disqualified, and no bingo was won or
    // claimed with it.
    bool CheckActive(int cardPosition) const;

    int GetCardMinigameTokensGuaranteed(int cardPosition) const;

    // Returns the sides of this square on which the neighbouring square is daubed.
    SquareSidesPerNeighbours GetSquareDaubedNeighbours(int cardPosition, int squarePosition) const;
    // Returns the sides on which a daubed square has no daubed neighbour. None if the square itself isn't daubed.
    SquareSidesPerNeighbours GetSquareDefaultNeighbours(int cardPosition, int squarePosition) const;

    Engine::OneRowSettings OneRowSettings() const;
    void SetOneRowSettings(Engine::OneRowSettings settings);
    // Whether the cards should be in a single row: the player's choice or, if they haven't chosen, the server's.
    bool WantsOneRow() const;
    // Whether the cards are in a single row now. Only three or four cards can be, and not on a tablet or in a browser.
    bool IsOneRow() const;

private:
    void Initialize() override;
    void OnDispose() override { StopCoolDowns(); }
    void PlaceComplementaryBonuses(const pellavo::PurchaseCardsResponse& purchase);
    void FinishCoolDown(int cardPosition);
    void StopCoolDowns();
    SquareSidesPerNeighbours DaubedSides(const CardData& card, int squarePosition) const;

    std::shared_ptr<BoardData> _data;
};

}  // namespace Engine
