// Journeys with a story and rooms of their own. So far nobody is on one.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"

namespace Engine {

struct SagaTrack {
    std::string AssetName;
};

class SagaFeature final : public BaseFeature {
public:
    // The player is on one.
    bool IsSaga() const { return false; }
    int SagasCount() const { return 0; }
    const SagaTrack* CurrentTrack() const { return nullptr; }
    // The one that the player is at.
    bool IsEpisodeCompleted(int /*collectionId*/) const { return false; }
    void ShowSaga(int /*collectionId*/) {}
    void GoToLobbyState(const ResultCallback& onComplete) {
        if (onComplete) onComplete({});
    }
};

}  // namespace Engine
