// Small games that are played on the squares of a card. So far there are none.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/screen/texture.h"

namespace Engine {

struct MinigameProgress {
    std::int64_t Amount = 0;
    std::int64_t Total = 0;
};

// The game of a room. Tokens from its cards lead there.
struct SquareMinigame {
    std::string ProgressTokenId;
    // Before the round.
    MinigameProgress InitialTokenProgress;
    // How much of each piece makes a token. Empty where they come whole.
    std::vector<std::pair<std::string, int>> CompositeTokensTemplate;
    // Of its tokens, and of their pieces.
    std::map<std::string, std::shared_ptr<const stage::Sprite>> TokenSprites;
};

class SquareMinigameFeature final : public BaseFeature {
public:
    // Of the room that the player is in. Nothing when it has none.
    const SquareMinigame* ActiveMinigame() const { return _activeMinigame ? &*_activeMinigame : nullptr; }
    // The player has all tokens that it takes.
    bool IsCompleteProgress() const;
    void StartMinigame(const ResultCallback& onComplete) {
        onComplete(Result<>::Failure("no minigame can be played yet"));
    }
    // The tokens of the round are the player's.
    void HandleEndGameSummary(ResultCallback onComplete);
    // Nobody leaves the room meanwhile.
    bool IsMinigameWorking() const { return false; }
    void GetTokenNormalSprite(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) const;

    // For tests.
    void Install(SquareMinigame minigame) { _activeMinigame = std::move(minigame); }

private:
    std::optional<SquareMinigame> _activeMinigame;
};

}  // namespace Engine
