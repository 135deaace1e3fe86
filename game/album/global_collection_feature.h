// The album of the whole world. So far it only knows from which level on players have chests, and gives a free one now
// and then.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace pellavo {
class GlobalCollectionsFetchResponse;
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

    // A step of every start.
    void FetchGlobalCollections(ResultCallback onComplete);

    bool IsLocked() const;
    // When the next mystery chest is due, in milliseconds since 1970. Nothing when there is none to come.
    std::optional<std::int64_t> TimedClaimCooldown() const { return _cooldownExpiresAt; }
    // The player has it at once. Answers with the chest that was in it; empty when something else was.
    void ClaimTimedClaim(ResultCallbackOf<std::string> onComplete);

    // From the inventory, which keeps none of these.
    void Deposit(const pellavo::Item&) {}
    void DepositActivatedWildcards(const std::vector<pellavo::ItemActivatedWildcard>&) {}
    void DepositMegaRewardTokens(std::int64_t amount) {
        _megaReward.CurrentTokenCount += amount;
        OnMegaRewardUpdated.Raise();
    }
    const GlobalCollectionMegaReward& MegaReward() const { return _megaReward; }

private:
    std::shared_ptr<const pellavo::GlobalCollectionsFetchResponse> _collections;
    std::optional<std::int64_t> _cooldownExpiresAt;
    GlobalCollectionMegaReward _megaReward;
};

}  // namespace Engine
