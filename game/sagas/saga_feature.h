// Journeys with a story and rooms of their own. So far nobody is on one.
#pragma once

#include <optional>
#include <string>
#include <utility>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"

namespace Engine {

struct GameContentSagaTrack;

// Played on the squares of a track's room. It takes every token.
struct SagaSquareMiniGameData {
    std::string TokenId;
};

class SagaFeature final : public BaseFeature {
public:
    // The player is on one.
    bool IsSaga() const { return false; }
    int SagasCount() const { return 0; }
    const GameContentSagaTrack* CurrentTrack() const { return nullptr; }
    // Of the room that the player is in. Nothing when it has none.
    const SagaSquareMiniGameData* SquareMiniGame() const { return _squareMiniGame ? &*_squareMiniGame : nullptr; }
    // The one that the player is at.
    bool IsEpisodeCompleted(int /*collectionId*/) const { return false; }
    void ShowSaga(int /*collectionId*/) {}
    void GoToLobbyState(const ResultCallback& onComplete) {
        if (onComplete) onComplete({});
    }

    // For tests.
    void Install(SagaSquareMiniGameData minigame) { _squareMiniGame = std::move(minigame); }

private:
    std::optional<SagaSquareMiniGameData> _squareMiniGame;
};

}  // namespace Engine
