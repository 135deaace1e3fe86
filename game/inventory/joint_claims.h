// Whoever closes a screen and opens it again may claim once more what has not been answered yet. That is one claim, and
// both are paid by its answer.
//
//     if (!_claims.Begin(id, std::move(onComplete))) return;
//     GetFeature<TradeFeature>()->Claim<…>(request, [this, id](const auto&, const auto& reward) {
//         _claims.End(id, reward);
//     });
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "game/inventory/pending_reward.h"

namespace Engine {

class JointClaims {
public:
    // False when its answer is on the way.
    bool Begin(const std::string& id, RewardCallback onAnswer) {
        auto& askers = _askers[id];
        askers.push_back(std::move(onAnswer));
        return askers.size() == 1;
    }
    void End(const std::string& id, const std::shared_ptr<PendingReward>& reward) {
        const auto askers = _askers.extract(id);
        if (askers.empty()) return;
        for (const RewardCallback& onAnswer : askers.mapped()) onAnswer(reward);
    }

private:
    std::map<std::string, std::vector<RewardCallback>> _askers;
};

}  // namespace Engine
