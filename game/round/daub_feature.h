// The one road on which the player's daubs reach the server: together with each new ball, or at once where the answer
// has something to show.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "game/round/card_data.h"
#include "stage/core/ordered_map.h"

namespace google::protobuf {
template <class T>
class RepeatedPtrField;
}
namespace pellavo {
class DaubBombResponse;
class DaubRequest;
class SharedBonus;
class SharedBonus_BurstPoint;
}  // namespace pellavo

namespace Engine {

class DaubFeature final : public BaseFeature {
public:
    using Bonuses = google::protobuf::RepeatedPtrField<pellavo::SharedBonus>;
    using ChargedBurstPoints = google::protobuf::RepeatedPtrField<pellavo::SharedBonus_BurstPoint>;
    // Numbers in the order in which they were daubed, by card.
    using Daubs = stage::OrderedMap<int, std::vector<int>>;

    // The square is marked already, unless the round is over.
    stage::Event<int /*card*/, int /*square*/, int /*number*/> OnDaubed;
    // With the squares that the bomb hits.
    stage::Event<int /*card*/, int /*square*/, const std::vector<int>&> OnBombExplosion;
    // What a confirmed daub has set off.
    stage::Event<int /*card*/, int /*square*/, const Bonuses&> OnBonusTriggered;
    stage::Event<int /*card*/, int /*square*/, const ChargedBurstPoints&> OnBurstPointsTriggered;

    // Whether a tap daubs the square, or takes off its layer.
    bool CanDaub(int cardPosition, int squarePosition) const;
    // For a square that may be daubed.
    void DaubSquare(int cardPosition, int squarePosition, int number);
    void DaubBomb(int cardPosition, int squarePosition);
    // Tells the server of a square that a bomb has hit.
    void DaubSharedBonusSquare(int cardPosition, int number);
    // Raises what a bonus on a daubed square has set off.
    void TriggeredBonusesAndBurstPoint(const pellavo::SharedBonus& bonus);

    void RequestDaub();
    // All that the server has not confirmed. The round's summary carries it.
    Daubs DaubsCache() const;
    void ClearDaubsCache();

private:
    // A bomb may hit others. They are remembered by where they were dealt, so that a shuffle does no harm.
    struct ExplodedNode {
        int Position = 0;
        std::vector<std::shared_ptr<ExplodedNode>> Children;
    };

    void Initialize() override;
    void Send(const pellavo::DaubRequest& request, Daubs daubs);
    void OnChangeStateCompleted();
    void OnBombDaubed(const pellavo::DaubBombResponse& response, const CardData& card, int dealtPosition);
    bool TryExplodeBomb(const CardData& card, int squarePosition);
    void RaiseExplosion(const CardData& card, const ExplodedNode& bomb);

    Daubs _daubsCache;
    // By request. Cancelled ones stay until the summary has taken them along.
    std::map<int, Daubs> _unconfirmed;
    std::map<int, std::vector<std::shared_ptr<ExplodedNode>>> _explodedBombs;
};

}  // namespace Engine
