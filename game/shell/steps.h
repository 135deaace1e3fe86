// What happens on the way from one large state of the game to the next, step by step. A feature that needs something
// done there adds its line to a list in steps.cpp:
//
//     AndOptional("FetchSagas", &SagaFeature::FetchSagas),
//     And("GetGiftCenter", Unawaited(&GiftCenterFeature::FetchGiftCenter)),
#pragma once

#include "game/session/step.h"

namespace Engine {

// Between sign-in and lobby. The player's state needs the connection, his level the state, and most features both.
extern const Steps LoadContent;
extern const Steps SocketInitialization;
extern const Steps InitializePreFeatures;
extern const Steps FetchFeatures;
// Beside the lobby's screens, each time that it opens.
extern const Steps OpenLobby;
// When it has been seen for the first time, one by one: what nobody misses at first.
extern const Steps FirstLobby;
// After a round: what it brought besides its rewards.
extern const Steps EndGame;

}  // namespace Engine
