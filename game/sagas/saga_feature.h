// Journeys with a story and rooms of their own: which run, where the player is on them, and the ways there and back.
//
// Nobody keeps how far he is: a stop is done when all pieces of its jigsaw are his.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "game/inventory/item_feature.h"
#include "game/sagas/saga.h"
#include "game/sagas/saga_data.h"

namespace Foundation {
class FSMState;
}
namespace pellavo {
class SagasFetchResponse;
}

namespace Engine {

class SagaFeature final : public BaseFeature {
public:
    // The player has come to another track.
    stage::Event<> OnTrackChanged;
    // A saga, or one of its rounds, has begun or ended.
    stage::Event<const GameContentSaga&> OnSagaStateChanged;
    // The server has told of them at last, while the game runs.
    stage::Event<> OnSagasCameLate;

    // The player is on one: on its road, in its rooms, and at the end of their rounds.
    bool IsSaga() const { return _isSaga; }
    int SagasCount() const { return static_cast<int>(_sagas.size()); }
    const GameContentSaga* CurrentSaga() const { return _currentSaga; }
    const GameContentSagaTrack* CurrentTrack() const { return _currentTrack; }
    // Nothing when there is none of this name.
    const GameContentSaga* GetSagaByHri(const std::string& hri) const;

    // Before the lobby opens, and when it does.
    void FetchSagas(ResultCallback onComplete);
    void Init(const ResultCallback& onComplete);

    // Opens a road: by the saga's name, or "name^2" for the second of its tracks; or by the collection of a track.
    // Calls back once, also when there is no such saga.
    void ShowSaga(const std::string& sagaName, const ResultCallback& onComplete = {});
    void ShowSaga(int collectionId, const ResultCallback& onComplete = {});
    void GoToLobbyState(const ResultCallback& onComplete);
    void ChangeTrack(const GameContentSagaTrack& track);
    // The player has joined this room, wherever he comes from: if a track plays there, that is the current one.
    void EnterRoom(const GameContentRoom& room);

    // When it runs, by the server's clock.
    Foundation::RecurrenceStatus GetStatus(const GameContentSaga& saga) const;
    SagaState GetSagaState(const GameContentSaga* saga) const;
    // It runs, or he may see it at any time.
    bool IsOpen(const GameContentSaga& saga) const;

    // The first stop of a track that is not done, or its last one. Nothing on a track without stops.
    const SagaEpisode* TryGetCurrentEpisode(const GameContentSagaTrack& track) const;
    const SagaEpisode* TryGetCurrentEpisode(int collectionId) const;
    bool IsEpisodeCompleted(const SagaEpisode& episode) const;
    // The one that the player has chosen on this track, or is at.
    bool IsEpisodeCompleted(int collectionId) const;
    int GetCurrentStoryIndex(const GameContentSagaTrack& track) const;
    // Of the stop that was played or chosen last.
    int GetLastPlayedStory(const GameContentSagaTrack& track) const;

    const SagaEpisode* SelectedEpisode() const { return _selectedEpisode; }
    void SetSelectedEpisode(const SagaEpisode& episode) { _selectedEpisode = &episode; }
    // Whose room he joined from the road. The road forgets it when it has led him there.
    const std::optional<EpisodeData>& LastPlayedEpisodeData() const { return _lastPlayedEpisodeData; }
    void SetLastPlayedEpisode(std::optional<EpisodeData> episode) { _lastPlayedEpisodeData = episode; }
    // The room whose game was explained last.
    int LastSagaInfoRoomId = 0;

    // Which saga a collection belongs to, and what its sets tell there. Nothing for one that belongs to none.
    const GameContentSaga* TryGetSagaByCollection(int collectionId) const;
    const GameContentSagaTrack* GetSagaTrack(int collectionId) const;
    const SagaEpisode* GetEpisodeByTrackAndRollingGroupId(int rollingGroupId, const GameContentSagaTrack& track) const;
    const SagaTrackStory* TryGetEpisodeStory(const GameContentSagaTrack& track, const SagaEpisode& episode) const;
    // By the achievement for completing a set. Empty when it belongs to no saga.
    std::string GetEpisodeName(const std::string& achievementId) const;
    std::string GetStoryName(const std::string& achievementId) const;
    bool IsSagaAchievement(const std::string& achievementId) const;
    void LoadTrackIcon(const GameContentSagaTrack& track, SpriteCallback onLoaded) const;

    // A stop is done. Its road celebrates it as soon as the player comes there, and gives its chests.
    void HandleSagaCollectionComplete(int collectionId, int tier, std::shared_ptr<PendingReward> chests);
    // The oldest one of the current track. It waits until it was seen.
    const CompletedEpisodeData* NextCelebration() const;
    bool IsCelebrationDue(const SagaEpisode& episode) const;
    void EndCelebration(const SagaEpisode& episode);
    // Where the road shows him: at the first stop that is not done, or not celebrated yet. Nothing on a track without
    // stops.
    const SagaEpisode* TryGetReachedEpisode(const GameContentSagaTrack& track) const;

private:
    void Initialize() override;
    void OnDispose() override;
    void OnStateChange(const FSMState& state);
    // Once a day, while the weekend's saga runs.
    void OfferWeekendRace();
    // While he knows of none.
    void FetchLate();
    void ParseSagas(const pellavo::SagasFetchResponse& answer);
    // The stop that this achievement completes.
    const SagaEpisode* FindEpisode(const std::string& achievementId) const;
    template <class Filter>
    const SagaEpisode* FirstOrLast(const GameContentSagaTrack& track, const Filter& isWanted) const;
    void ShowSaga(const GameContentSaga& saga, int trackIndex, const ResultCallback& onComplete);
    void GoToSagaState(const ResultCallback& onComplete);

    void Open(const GameContentSaga& saga, GameContentSagaTrack& track, const ResultCallback& onComplete);
    void FollowState(const GameContentSaga& saga);

    Questions _questions;
    // They stay where they are: screens keep pointers to them.
    std::vector<std::unique_ptr<GameContentSaga>> _sagas;
    const GameContentSaga* _currentSaga = nullptr;
    const GameContentSagaTrack* _currentTrack = nullptr;
    const SagaEpisode* _selectedEpisode = nullptr;
    std::optional<EpisodeData> _lastPlayedEpisodeData;
    bool _isSaga = false;
    bool _isInitialized = false;
    // Until each saga begins or ends.
    std::map<const GameContentSaga*, TimerPtr> _stateTimers;
    // Oldest first.
    std::vector<CompletedEpisodeData> _latestCompletedEpisodeData;
};

}  // namespace Engine
