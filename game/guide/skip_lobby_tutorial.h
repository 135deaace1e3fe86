// Takes a new player into his first round at once: he meets the lobby when he has won something to show there.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class SkipLobbyTutorialFeature final : public BaseFeature {
public:
    bool IsDue() const;

    // Joins the room and buys his cards. Calls back when the next place stands: the room, or the lobby, when the room
    // can't be joined. Once in each run of the game.
    void GoToRoom(ResultCallback onComplete);

private:
    void BuyCards();
    void OnRoundBegun();

    bool _hasTried = false;
    stage::Subscription _arrival, _roomStates;
};

}  // namespace Engine
