// Sends the player's daubs to the server: when the next ball appears, or immediately if a daub triggers something.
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
    // Daubed numbers by card, in the order in which they were daubed.
    using Daubs = stage::OrderedMap<int, std::vector<int>>;

    // Raised after each daub by the player or by auto daub, but not after free daubs. By then the square is marked as
    // daubed, unless the round is already over.
    stage::Event<int /*card*/, int /*square*/, int /*number*/> OnDaubed;
    // Raised when a bomb explodes, with the squares that it hits.
    stage::Event<int /*card*/, int /*square*/, const std::vector<int>&> OnBombExplosion;
    // Raised with the bonuses that a daub has triggered, once the server has confirmed the daub.
    stage::Event<int /*card*/, int /*square*/, const Bonuses&> OnBonusTriggered;
    stage::Event<int /*card*/, int /*square*/, const ChargedBurstPoints&> OnBurstPointsTriggered;

    // Whether a tap on the square daubs it or, if a layer with another number covers it, removes that layer.
    bool CanDaub(int cardPosition, int squarePosition) const;
    // Call this only if CanDaub is true.
    void DaubSquare(int cardPosition, int squarePosition, int number);
    void DaubBomb(int cardPosition, int squarePosition);
    // Tells the server about a square that was hit by a bomb.
    void DaubSharedBonusSquare(int cardPosition, int number);
    // Raises the events for everything that a confirmed daub has triggered.
    void TriggeredBonusesAndBurstPoint(const pellavo::SharedBonus& bonus);

    void RequestDaub();
    // All daubs that the server hasn't confirmed. They are sent again with the request for the round's summary.
    Daubs DaubsCache() const;
    void ClearDaubsCache();

private:
    // A square that a bomb has hit. If the square holds another bomb, `Children` are the squares hit by that bomb.
    // `Position` is where the square was dealt, so a shuffle doesn't change it.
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
    // The daubs that the server hasn't confirmed, by request id. Daubs of cancelled requests stay here until the
    // summary has been requested.
    std::map<int, Daubs> _unconfirmed;
    std::map<int, std::vector<std::shared_ptr<ExplodedNode>>> _explodedBombs;
};

}  // namespace Engine
