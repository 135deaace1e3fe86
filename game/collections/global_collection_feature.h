// The album of the whole world. So far it only leaves the way to the player's chests open.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace pellavo {
class Item;
class ItemActivatedWildcard;
}  // namespace pellavo

namespace Engine {

// What all players complete together.
struct GlobalCollectionMegaReward {
    std::int64_t CurrentTokenCount = 0;
};

class GlobalCollectionFeature final : public BaseFeature {
public:
    stage::Event<> OnTimedClaimUpdated, OnMegaRewardUpdated;

    bool IsLocked() const { return false; }
    // When the next mystery chest is due, in milliseconds since 1970. Nothing when there is none to come.
    std::optional<std::int64_t> TimedClaimCooldown() const { return {}; }

    // From the inventory, which keeps none of these.
    void Deposit(const pellavo::Item&) {}
    void DepositActivatedWildcards(const std::vector<pellavo::ItemActivatedWildcard>&) {}
    void DepositMegaRewardTokens(std::int64_t amount) {
        _megaReward.CurrentTokenCount += amount;
        OnMegaRewardUpdated.Raise();
    }
    const GlobalCollectionMegaReward& MegaReward() const { return _megaReward; }

private:
    GlobalCollectionMegaReward _megaReward;
};

}  // namespace Engine
