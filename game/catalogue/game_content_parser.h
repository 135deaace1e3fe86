// Builds the game's content model from the catalogue that the server sends.
#pragma once

#include "game/catalogue/game_content_model.h"
#include "stage/core/clock.h"

namespace pellavo {
class GameContent;
}

namespace Engine::GameContentParser {

// Can be called on any thread. The catalogue must outlive the model, whose texts refer to it. Leaves out card minigames
// that have ended before `now`. Throws std::runtime_error, which names the row, if a key exists twice or a row refers
// to a record that doesn't exist.
GameContentModel ParseGameContent(const pellavo::GameContent& gameContent, stage::UtcTime now);

}  // namespace Engine::GameContentParser
