// Events in which bingo cards earn tokens. So far none runs.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "stage/assets/asset.h"
#include "stage/screen/texture.h"

namespace Engine {

struct GameContentCardMinigame;

class CardMinigameGameAssets final : public stage::Asset {};

// What the room's cards earn in it.
class CardMinigameGameConfigModel final {
public:
    const GameContentCardMinigame* CardMinigame = nullptr;
    int TokensPerCard = 0;
    float TokenAttritionPerBall = 0;
};

class CardMinigameFeature final : public BaseFeature {
public:
    // Nothing while none runs.
    const GameContentCardMinigame* TryGetActiveCardMinigame() const { return nullptr; }
    // The player has come to its end. Some never end.
    bool HasEnded() const { return false; }
    // Pictures of its tokens: of one that the catalogue names, and of the one that runs.
    void TryLoadCmgTokenSpriteFromGC(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) {
        onLoaded(
            Result<stage::Sprite>::Failure("Failed to get cmg Token from Game Content, MinigameTokenId: " + tokenId));
    }
    void TryLoadCmgTokenSpriteFromAssets(const std::string&, const ResultCallbackOf<stage::Sprite>& onLoaded) {
        onLoaded(
            Result<stage::Sprite>::Failure("Failed to get Cmg Token from CardMinigameAssets(no active card Minigame)"));
    }
    void LoadCardMinigameGameAssets(const std::function<void(const Result<CardMinigameGameAssets>&)>& onComplete) {
        onComplete(Result<CardMinigameGameAssets>::Failure("Card minigame AssetName is empty or null!"));
    }
};

}  // namespace Engine
