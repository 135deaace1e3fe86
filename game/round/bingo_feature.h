// Claims bingos: checks whether a card has a complete pattern, asks the server, and announces the place that was won.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "game/round/patterns/pattern.h"

namespace pellavo {
class BingoResponse;
class InstanceBingoChange;
class InstantBingoResponse;
class PurchaseCardsResponse;
}  // namespace pellavo

namespace Engine {

// The claims of one round.
struct BingoData {
    Engine::PatternType PatternType = Engine::PatternType::None;
    // The winning cards and their places: BingoCardPositions[i] has won place Ranks[i]. The server reports cards and
    // places separately, so one list may be longer for a moment.
    std::vector<int> BingoCardPositions;
    std::vector<int> Ranks;
    std::vector<int> DisqualifiedCardPositions;
    // Cards whose claims haven't been answered yet.
    std::vector<int> BingoRequests;
};

class BingoFeature final : public BaseFeature {
public:
    // Each claim ends in one of these three events.
    stage::Event<int /*card*/, int /*rank*/> OnBingoAchieved;
    stage::Event<int /*card*/> OnBingoCheckFailed;    // the server says that the card has no bingo
    stage::Event<int /*card*/> OnBingoRequestFailed;  // the claim was refused, or not answered

    stage::Event<int /*card*/> OnDisqualified;
    stage::Event<const BingoData&> OnAllCardsAchievedBingo;
    stage::Event<int /*card*/, int /*tokens*/> OnCardMinigameTokensWon;

    // Null before the first purchase of cards.
    const std::shared_ptr<BingoData>& Data() const { return _data; }
    // The kind of pattern that wins with these cards, or None if it is unknown.
    PatternType RevealPatternType(const pellavo::PurchaseCardsResponse& purchase) const;
    // Starts a new round with the cards on the board.
    void CreateData(PatternType type);

    // One object for each kind of pattern. The round uses the object for Data()->PatternType.
    const std::map<PatternType, std::shared_ptr<BasePattern>>& Patterns() const { return _patterns; }
    template <class T>
    std::shared_ptr<T> Pattern() const {
        for (const auto& [type, pattern] : _patterns)
            if (auto found = std::dynamic_pointer_cast<T>(pattern)) return found;
        return nullptr;
    }

    // Whether the card is closed: it has won, is disqualified, or its claim hasn't been answered yet.
    bool CheckBingo(int cardPosition) const;
    // Whether the card can still win. It can't if it has won or claimed a bingo, is disqualified, or is locked after
    // too many wrong claims.
    bool CanStillWin(int cardPosition) const;
    // Whether every card on the board has won.
    bool CheckAllBingo() const;
    PatternsGroupResult AvailablePatterns(int cardPosition) const;
    // The best square for a joker, or nullopt if there is none.
    std::optional<BasePattern::Hint> ClosestDaub() const;

    // Claims a bingo if the card has a complete pattern. If one of its complete patterns disqualifies the card, the
    // card is out of the game instead.
    PatternsGroupResult TryRequestBingo(int cardPosition);
    void RequestInstantBingo(int cardPosition, int squarePosition);
    void Disqualify(int cardPosition);

    // Handlers of the server's messages. Public so that tests can call them directly.
    void OnBingoResponse(const ApiResponse<pellavo::BingoResponse>& response, int cardPosition);
    void OnInstantBingoResponse(const ApiResponse<pellavo::InstantBingoResponse>& response, int cardPosition);
    void OnInstanceBingoChange(const ApiResponse<pellavo::InstanceBingoChange>& push);

private:
    void Initialize() override;
    void RequestBingo(int cardPosition);
    template <class TResponse, class TRequest>
    void Send(const TRequest& request, int cardPosition,
        void (BingoFeature::*onResponse)(const ApiResponse<TResponse>&, int), const char* wrongGame);
    // Returns false if the request has failed, after raising OnBingoRequestFailed.
    bool EndRequest(const Result<>& response, int cardPosition, const char* failure);
    template <class TResponse>
    void Accept(const TResponse& response, int cardPosition);
    void Announce(std::size_t place);

    std::map<PatternType, std::shared_ptr<BasePattern>> _patterns;
    std::shared_ptr<BingoData> _data;
};

}  // namespace Engine
