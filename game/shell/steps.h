// The steps on the way from one main state of the game to the next. A feature that needs something done there adds a
// line to a list in steps.cpp:
//
//     AndOptional("FetchSagas", &SagaFeature::FetchSagas),
//     And("GetGiftCenter", Unawaited(&GiftCenterFeature::FetchGiftCenter)),
#pragma once

#include "game/session/step.h"

namespace Engine {

// Run between sign-in and lobby, in this order: the player's data needs the connection, the level needs that data, and
// most features need both.
extern const Steps LoadContent;
extern const Steps SocketInitialization;
extern const Steps InitializePreFeatures;
extern const Steps FetchFeatures;
// Runs each time the lobby opens, while its screens are loading.
extern const Steps OpenLobby;
// Runs when the lobby has been shown for the first time, one step after the other. Nothing in it is urgent.
extern const Steps FirstLobby;
// Runs after a round. Collects its minigame tokens and lanterns. In a saga, also shows the prizes for the saga's own
// tokens, which are called labels.
extern const Steps EndGame;

}  // namespace Engine
