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
    // Seconds for which a card rests after a wrong claim, and how often it may before it is locked.
    static constexpr int CooldownTimer = 3;
    static constexpr int CooldownLimit = 1000;

    explicit BoardData(std::shared_ptr<const pellavo::PurchaseCardsResponse> purchase);

    // By card position, from 1.
    const std::map<int, std::shared_ptr<CardData>>& Cards() const { return _cards; }
    // Nothing when there is no such card.
    std::shared_ptr<CardData> FindCard(int cardPosition) const;

    std::map<int, TimerPtr> CoolingCards;
    std::map<int, int> CooldownLimitsPerCard;
    std::set<int> LockedCards;

    // Bought with the cards, and played while the round begins.
    bool HasComplementaryBonuses() const;
    std::vector<const pellavo::SharedBonus*> ComplementaryBonuses;

    const std::map<std::string, int>& AmountByRoundSquareTokenId() const { return _amountByRoundSquareTokenId; }
    void AddRoundSquareTokens(const std::string& tokenId, int amount);
    void ClearTokens();

private:
    const std::shared_ptr<const pellavo::PurchaseCardsResponse> _purchase;
    std::map<int, std::shared_ptr<CardData>> _cards;
    std::map<std::string, int> _amountByRoundSquareTokenId;
};

// What the device's preferences and the round's report have always called the choice below.
inline constexpr const char* OneRowKey = "mongol_mode";

// The player's choice to have three or four cards in one row. Nobody has chosen by default: then the server says.
enum class OneRowSettings { Default = -1, Disable, Enable };

class BoardFeature final : public BaseFeature {
public:
    stage::Event<int /*card*/, float /*seconds left*/> OnCoolDownTick;
    stage::Event<int /*card*/> OnCoolDownFinished;
    stage::Event<int /*card*/, const CardData&> OnShuffle;
    stage::Event<int /*card*/, const SquareData&> OnLayerRemovedFromSquare;

    // Nothing before the first purchase; then until the next one.
    const std::shared_ptr<BoardData>& Data() const { return _data; }
    void CreateData(std::shared_ptr<const pellavo::PurchaseCardsResponse> purchase);
    // Nothing when there is no such card.
    std::shared_ptr<CardData> FindCard(int cardPosition) const {
        return _data ? _data->FindCard(cardPosition) : nullptr;
    }
    std::shared_ptr<SquareData> FindSquare(int cardPosition, int squarePosition) const {
        const auto card = FindCard(cardPosition);
        return card ? card->FindSquare(squarePosition) : nullptr;
    }

    // By column, as the server numbers them: from where they were dealt, not from where they are.
    void Shuffle(int cardPosition, const std::map<std::string, int>& shifts);
    void RemoveLayerFromSquare(SquareData& square, int cardPosition);

    void SetCoolDown(int cardPosition);
    bool CheckCooldown(int cardPosition) const { return _data && _data->CoolingCards.contains(cardPosition); }
    bool CheckCooldownLimit(int cardPosition) const;
    void LockCard(int cardPosition);
    bool CheckLock(int cardPosition) const { return _data && _data->LockedCards.contains(cardPosition); }
    // Neither locked nor cooling, and no bingo yet.
    bool CheckActive(int cardPosition) const;

    int GetCardMinigameTokensGuaranteed(int cardPosition) const;

    // The sides on which a neighbour is daubed.
    SquareSidesPerNeighbours GetSquareDaubedNeighbours(int cardPosition, int squarePosition) const;
    // The sides on which the daubed area ends. None for a square outside of it.
    SquareSidesPerNeighbours GetSquareDefaultNeighbours(int cardPosition, int squarePosition) const;

    Engine::OneRowSettings OneRowSettings() const;
    void SetOneRowSettings(Engine::OneRowSettings settings);
    // What he has chosen, or the server for him.
    bool WantsOneRow() const;
    // Whether three or four cards stand in one row.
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
