// Journeys with a story and rooms of their own. So far nobody is on one.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "game/catalogue/saga.h"

namespace Engine {

struct CompletedSet;

enum class SagaType { nosaga = 0, weekendsaga = 1, christmassaga = 2, fairytalesaga = 3 };

class SagaFeature final : public BaseFeature {
public:
    // The player has come to another track.
    stage::Event<> OnTrackChanged;

    // The player is on one.
    bool IsSaga() const { return false; }
    int SagasCount() const { return 0; }
    const GameContentSaga* CurrentSaga() const { return nullptr; }
    const GameContentSagaTrack* CurrentTrack() const { return nullptr; }
    // The one that the player is at.
    bool IsEpisodeCompleted(int /*collectionId*/) const { return false; }
    void ShowSaga(int /*collectionId*/) {}
    // By its name, or "name^2" for the second of its tracks.
    void ShowSaga(const std::string& /*sagaName*/, const ResultCallback& onComplete = {}) {
        if (onComplete) onComplete(Result<>::Failure("there are no sagas yet"));
    }

    // Which saga a collection belongs to, and what its sets tell there. Nothing for one that belongs to none.
    const GameContentSaga* TryGetSagaByCollection(int /*collectionId*/) const { return nullptr; }
    const GameContentSagaTrack* GetSagaTrack(int /*collectionId*/) const { return nullptr; }
    const SagaTrackStory::SagaStoryLevel* GetEpisodeByTrackAndRollingGroupId(
        int /*rollingGroupId*/, const GameContentSagaTrack& /*track*/) const {
        return nullptr;
    }
    const SagaTrackStory* TryGetEpisodeStory(const GameContentSagaTrack& /*track*/,
                                             const SagaTrackStory::SagaStoryLevel& /*episode*/) const {
        return nullptr;
    }
    std::string GetStoryName(const std::string& /*achievementId*/) const { return {}; }
    bool IsSagaAchievement(const std::string& /*achievementId*/) const { return false; }
    // The prize waits at CollectionFeature.
    void HandleSagaCollectionComplete(const CompletedSet& /*completed*/) {}

    void GoToLobbyState(const ResultCallback& onComplete) {
        if (onComplete) onComplete({});
    }
};

}  // namespace Engine
