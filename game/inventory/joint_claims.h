// Whoever closes a screen and opens it again may claim once more what has not been answered yet. That is one claim, and
// both are paid by its answer.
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

    // False when its answer is on the way. The id may be the request itself, as it is sent.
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
