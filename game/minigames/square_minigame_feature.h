// The minigames that rooms offer in addition to bingo. They cost tokens, which are on the squares of bingo cards.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/shared_asset.h"
#include "game/minigames/base_minigame_controller.h"
#include "game/minigames/minigame_config.h"
#include "stage/screen/texture.h"

namespace Engine {

class SquareMinigameFeature final : public BaseFeature {
public:
    // The minigame of the player's current room or, outside of rooms, of the last round whose summary arrived as a
    // letter. Null if there is none, or if its configuration is missing.
    const std::shared_ptr<BaseMinigameController>& ActiveMinigame() const { return _activeMinigame; }
    // Whether the player has enough tokens to start the game.
    bool IsCompleteProgress() const { return _activeMinigame && _activeMinigame->IsCompleteProgress(); }
    // Whether a run is under way. The player can't leave the room until it has ended.
    bool IsMinigameWorking() const { return _activeMinigame && _activeMinigame->IsMinigameWorking(); }

    // Creates the minigame of this room, if it has one. Rooms of sagas have none.
    void InitializeRoomMinigame(int roomId);
    // Returns the minigame that the catalogue has for this room, or null if there is none.
    const pellavo::SquareMinigame* TryGetMinigameByRoomId(int roomId) const;

    // Loads the configuration with this name. If the current room has a configuration of its own, loads that instead.
    void LoadConfig(const std::string& bundle, ResultCallbackOf<MinigameConfig> onLoaded);
    // Load the image of a token. The normal one is for tokens in flight and on the medal, the pale one (Alpha) is for
    // the squares of bingo cards.
    void GetTokenNormalSprite(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);
    void GetTokenAlphaSprite(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);

    // Returns how many of these tokens the player has, including those of the current round.
    std::int64_t GetTokenTotalAmount(const std::string& tokenId) const;
    // Deposits the tokens of the round.
    void HandleEndGameSummary(ResultCallback onComplete);

    // Returns true only the first time for each room since the client started.
    bool TakeTutorial(int roomId) { return _shownTutorialsInRooms.insert(roomId).second; }

private:
    using Picture = std::shared_ptr<const stage::Sprite>;

    void Initialize() override;
    void OnDispose() override { TryDisposeActiveMinigame(); }
    void TryDisposeActiveMinigame();
    void GetTokenSprite(const std::string& tokenId, Picture MinigameConfig::TokenData::*look,
        const ResultCallbackOf<stage::Sprite>& onLoaded);

    std::shared_ptr<BaseMinigameController> _activeMinigame;
    // The configurations that have been requested, by file name.
    std::map<std::string, SharedAsset<MinigameConfig>> _configs;
    std::set<int> _shownTutorialsInRooms;
};

}  // namespace Engine
