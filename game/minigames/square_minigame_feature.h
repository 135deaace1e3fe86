// The games that rooms have beside bingo. Tokens from the squares of their cards pay for them.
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
    // Of the room that the player is in. Nothing when it has none, or nobody has drawn it.
    const std::shared_ptr<BaseMinigameController>& ActiveMinigame() const { return _activeMinigame; }
    // The player has all tokens that it takes.
    bool IsCompleteProgress() const { return _activeMinigame && _activeMinigame->IsCompleteProgress(); }
    // Nobody leaves the room meanwhile.
    bool IsMinigameWorking() const { return _activeMinigame && _activeMinigame->IsMinigameWorking(); }

    // When a room is joined. Rooms without a minigame, and those of sagas, have none.
    void InitializeRoomMinigame(int roomId);
    // Nothing for a room that has none.
    const pellavo::SquareMinigame* TryGetMinigameByRoomId(int roomId) const;

    // The room may have a configuration of its own.
    void LoadConfig(const std::string& bundle, ResultCallbackOf<MinigameConfig> onLoaded);
    // In flight and on the medal; and as it lies on its square.
    void GetTokenNormalSprite(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);
    void GetTokenAlphaSprite(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);

    // With those of the round that runs.
    std::int64_t GetTokenTotalAmount(const std::string& tokenId) const;
    // The tokens of the round are the player's.
    void HandleEndGameSummary(ResultCallback onComplete);

    // True for the first who asks, for each room.
    bool TakeTutorial(int roomId) { return _shownTutorialsInRooms.insert(roomId).second; }

private:
    using Picture = std::shared_ptr<const stage::Sprite>;

    void Initialize() override;
    void OnDispose() override { TryDisposeActiveMinigame(); }
    void TryDisposeActiveMinigame();
    void GetTokenSprite(const std::string& tokenId, Picture MinigameConfig::TokenData::*look,
        const ResultCallbackOf<stage::Sprite>& onLoaded);

    std::shared_ptr<BaseMinigameController> _activeMinigame;
    // By the names of their files.
    std::map<std::string, SharedAsset<MinigameConfig>> _configs;
    std::set<int> _shownTutorialsInRooms;
};

}  // namespace Engine
