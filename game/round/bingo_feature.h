// Claims a bingo for a card: looks first whether it has one, asks the server, and announces the place it won.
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
    // Cards whose claim the server has accepted, and the places it told the player, each in the order of arrival. The
    // first belongs to the first, the second to the second.
    std::vector<int> BingoCardPositions;
    std::vector<int> Ranks;
    std::vector<int> DisqualifiedCardPositions;
    // Sent, and not answered yet.
    std::vector<int> BingoRequests;
};

class BingoFeature final : public BaseFeature {
public:
    // Each claim that was sent ends in one of these three.
    stage::Event<int /*card*/, int /*rank*/> OnBingoAchieved;
    stage::Event<int /*card*/> OnBingoCheckFailed;    // the server says that it is none
    stage::Event<int /*card*/> OnBingoRequestFailed;  // the server did not judge it

    stage::Event<int /*card*/> OnDisqualified;
    stage::Event<const BingoData&> OnAllCardsAchievedBingo;
    stage::Event<int /*card*/, int /*tokens*/> OnCardMinigameTokensWon;

    // Nothing before the first purchase.
    const std::shared_ptr<BingoData>& Data() const { return _data; }
    // What wins with these cards. None when nobody can say.
    PatternType RevealPatternType(const pellavo::PurchaseCardsResponse& purchase) const;
    // For the cards that the board has.
    void CreateData(PatternType type);

    // One for each kind; the round uses that of Data()->PatternType.
    const std::map<PatternType, std::shared_ptr<BasePattern>>& Patterns() const { return _patterns; }
    template <class T>
    std::shared_ptr<T> Pattern() const {
        for (const auto& [type, pattern] : _patterns)
            if (auto found = std::dynamic_pointer_cast<T>(pattern)) return found;
        return nullptr;
    }

    // Whether the card has its bingo, is disqualified, or waits for an answer: nothing may touch it.
    bool CheckBingo(int cardPosition) const;
    // Neither that, nor locked after wrong claims.
    bool IsOpen(int cardPosition) const;
    // Every card of the board has its bingo.
    bool CheckAllBingo() const;
    PatternsGroupResult AvailablePatterns(int cardPosition) const;
    // Which square a joker should take.
    std::optional<BasePattern::Hint> ClosestDaub() const;

    // Sends a claim if a pattern is complete and none of the complete ones disqualifies the card.
    PatternsGroupResult TryRequestBingo(int cardPosition);
    void RequestInstantBingo(int cardPosition, int squarePosition);
    void Disqualify(int cardPosition);

    // What the server says. Tests say it themselves.
    void OnBingoResponse(const ApiResponse<pellavo::BingoResponse>& response, int cardPosition);
    void OnInstantBingoResponse(const ApiResponse<pellavo::InstantBingoResponse>& response, int cardPosition);
    void OnInstanceBingoChange(const ApiResponse<pellavo::InstanceBingoChange>& push);

private:
    void Initialize() override;
    void RequestBingo(int cardPosition);
    template <class TResponse, class TRequest>
    void Send(const TRequest& request, int cardPosition,
        void (BingoFeature::*onResponse)(const ApiResponse<TResponse>&, int), const char* wrongGame);
    // False for one that the server did not accept.
    bool EndRequest(const Result<>& response, int cardPosition, const char* failure);
    template <class TResponse>
    void Accept(const TResponse& response, int cardPosition);
    void Announce(std::size_t place);

    std::map<PatternType, std::shared_ptr<BasePattern>> _patterns;
    std::shared_ptr<BingoData> _data;
};

}  // namespace Engine
