// Builds the game's content model from the catalogue that the server sends.
#pragma once

#include "game/catalogue/game_content_model.h"
#include "stage/core/clock.h"

namespace pellavo {
class GameContent;
}

namespace Engine::GameContentParser {

// Can be called on any thread. The catalogue must outlive the model, whose texts refer to it. Leaves out card minigames
// that have ended before `now`, or have no rooms. Throws std::runtime_error if the catalogue can't be used, for example
// because two rooms have the same id.
GameContentModel ParseGameContent(const pellavo::GameContent& gameContent, stage::UtcTime now);

}  // namespace Engine::GameContentParser
