// Joins repeated claims of the same reward. A player can close a screen, open it again and claim once more before the
// server has answered. Then only one command is sent, and its answer goes to both callers.
//
//     if (!_claims.Begin(id, std::move(onComplete))) return;
//     GetFeature<TradeFeature>()->Claim<…>(request, [this, id](const auto&, const auto& reward) {
//         _claims.End(id, reward);
//     });
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "game/inventory/pending_reward.h"

namespace Engine {

template <class TAnswer = std::shared_ptr<PendingReward>>
class JointClaims {
public:
    using Callback = std::function<void(const TAnswer& answer)>;

    // Returns false if the same claim is already waiting for its answer: then send nothing. A serialized request can
    // serve as the id.
    bool Begin(const std::string& id, Callback onAnswer) {
        auto& askers = _askers[id];
        askers.push_back(std::move(onAnswer));
        return askers.size() == 1;
    }
    void End(const std::string& id, const TAnswer& answer) {
        const auto askers = _askers.extract(id);
        if (askers.empty()) return;
        for (const Callback& onAnswer : askers.mapped())
            if (onAnswer) onAnswer(answer);
    }

private:
    std::map<std::string, std::vector<Callback>> _askers;
};

}  // namespace Engine
