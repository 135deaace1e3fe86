// Takes new players straight into their first round, without showing them the lobby first.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class SkipLobbyTutorialFeature final : public BaseFeature {
public:
    bool IsDue() const;

    // Joins the tutorial's room and buys the first cards. Calls back in the next state: the room, or the lobby if the
    // room can't be joined. IsDue returns false from then on, at least until the game restarts.
    void GoToRoom(ResultCallback onComplete);

private:
    void BuyCards();
    void OnRoundBegun();

    bool _hasTried = false;
    stage::Subscription _arrival, _roomStates;
};

}  // namespace Engine
