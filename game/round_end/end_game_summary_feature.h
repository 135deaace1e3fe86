// What a round brought, as the server sums it up.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"

namespace pellavo {
class GameSummaryResponse;
}

namespace Engine {

class EndGameSummaryFeature final : public BaseFeature {
public:
    // The player has seen it.
    stage::Event<> OnRideFinished;

    // Of the last round. Nothing before the first one has ended.
    const std::shared_ptr<const pellavo::GameSummaryResponse>& Data() const { return _data; }

    // Ends the player's round: he gets what he won, and comes to the next cards.
    void GetGameSummary();

private:
    void OnGetGameSummary(const ApiResponse<pellavo::GameSummaryResponse>& answer);

    std::shared_ptr<const pellavo::GameSummaryResponse> _data;
};

}  // namespace Engine
