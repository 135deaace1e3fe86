// Sagas: railway journeys with their own stories and rooms. This feature knows which sagas are running and where the
// player is on them, and takes the player there and back.
//
// The player's progress isn't stored: a stop is done when the player has all pieces of its jigsaw.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "game/inventory/item_feature.h"
#include "game/sagas/saga.h"
#include "game/sagas/saga_data.h"

namespace Foundation {
class FSMState;
}
namespace pellavo {
class CollectionComplete;
class Items;
class SagasFetchResponse;
}  // namespace pellavo

namespace Engine {

class SagaFeature final : public BaseFeature {
public:
    // Raised when a track is selected, even if it is the current one already.
    stage::Event<> OnTrackChanged;
    // Raised when a saga, or one of its periods, has begun or ended.
    stage::Event<const GameContentSaga&> OnSagaStateChanged;
    // Raised after each later attempt to fetch the sagas, if they couldn't be fetched at the start of the game. The
    // later attempt may have failed, too.
    stage::Event<> OnSagasFetchedLate;

    // Whether the player is on a saga: on its road, in one of its rooms, or at the end of a round there.
    bool IsSaga() const { return _isSaga; }
    int SagasCount() const { return static_cast<int>(_sagas.size()); }
    const GameContentSaga* CurrentSaga() const { return _currentSaga; }
    const GameContentSagaTrack* CurrentTrack() const { return _currentTrack; }
    // Null if there is no saga of this name.
    const GameContentSaga* GetSagaByHri(const std::string& hri) const;

    // At the start of the game, FetchSagas is called before the lobby opens, and Init when it opens.
    void FetchSagas(ResultCallback onComplete);
    void Init(const ResultCallback& onComplete);

    // Opens a road, or the lobby if the saga isn't running. `sagaName` is the name of a saga, or "name^2" for its
    // second track; `collectionId` is the collection of a track. Calls back once, with a failure if there is no such
    // saga.
    void ShowSaga(const std::string& sagaName, const ResultCallback& onComplete = {});
    void ShowSaga(int collectionId, const ResultCallback& onComplete = {});
    void GoToLobbyState(const ResultCallback& onComplete);
    void ChangeTrack(const GameContentSagaTrack& track);

    // Returns whether the saga is running by the server's clock, and how long until that changes.
    Foundation::RecurrenceStatus GetStatus(const GameContentSaga& saga) const;
    SagaState GetSagaState(const GameContentSaga* saga) const;
    // Whether the saga is running, or the player is a system user, who can see it at any time.
    bool IsOpen(const GameContentSaga& saga) const;

    // The first stop of a track that isn't done, or the last stop if all are. Null if the track has no stops.
    const SagaEpisode* TryGetCurrentEpisode(const GameContentSagaTrack& track) const;
    const SagaEpisode* TryGetCurrentEpisode(int collectionId) const;
    bool IsEpisodeCompleted(const SagaEpisode& episode) const;
    // Whether the player has completed the jigsaw of the track's selected stop or, if no stop is selected, of its
    // current stop.
    bool IsEpisodeCompleted(int collectionId) const;
    int GetCurrentStoryIndex(const GameContentSagaTrack& track) const;
    // Returns the index of the story where the road opens: the one with the stop that the player last played or
    // selected. If there is no such stop on this track, returns the track's current story.
    int GetLastPlayedStory(const GameContentSagaTrack& track) const;

    const SagaEpisode* SelectedEpisode() const { return _selectedEpisode; }
    void SetSelectedEpisode(const SagaEpisode& episode) { _selectedEpisode = &episode; }
    // The stop from which the player last entered a room. Reset once the road has opened at this stop again.
    const std::optional<EpisodeData>& LastPlayedEpisodeData() const { return _lastPlayedEpisodeData; }
    void SetLastPlayedEpisode(std::optional<EpisodeData> episode) { _lastPlayedEpisodeData = episode; }
    // The id of the last room whose game was explained to the player.
    int LastSagaInfoRoomId = 0;

    // These return null if there is none. Each track has a collection. A stop (in code: episode) has the id of its tier
    // in that collection, the "rolling group".
    const GameContentSaga* TryGetSagaByCollection(int collectionId) const;
    const GameContentSagaTrack* GetSagaTrack(int collectionId) const;
    const SagaEpisode* GetEpisodeByTrackAndRollingGroupId(int rollingGroupId, const GameContentSagaTrack& track) const;
    const SagaTrackStory* TryGetEpisodeStory(const GameContentSagaTrack& track, const SagaEpisode& episode) const;
    // Return the name of a stop or of its story. `achievementId` is the achievement for completing the stop's jigsaw.
    // Empty if the achievement doesn't belong to a saga.
    std::string GetEpisodeName(const std::string& achievementId) const;
    std::string GetStoryName(const std::string& achievementId) const;
    bool IsSagaAchievement(const std::string& achievementId) const;
    void LoadTrackIcon(const GameContentSagaTrack& track, SpriteCallback onLoaded) const;

    // The finished stop of the current track that has to be celebrated next. Null if there is none.
    const CompletedEpisodeData* NextCelebration() const;
    bool IsCelebrationDue(const SagaEpisode& episode) const;
    void EndCelebration(const SagaEpisode& episode);
    // The stop where the road shows the player: the first one that isn't done or hasn't been celebrated yet, or the
    // last one if there is no such stop. Null if the track has no stops.
    const SagaEpisode* TryGetReachedEpisode(const GameContentSagaTrack& track) const;

private:
    void Initialize() override;
    void OnDispose() override;
    void OnStateChange(const FSMState& state);
    // If the room belongs to a track, that track becomes the current one.
    void EnterRoom(const GameContentRoom& room);
    // Invites the player to the weekend's saga while it is running, at most once a day.
    void OfferWeekendRace();
    // Fetches the sagas again if there are none.
    void FetchAgain();
    void ParseSagas(const pellavo::SagasFetchResponse& answer);
    // Takes the chests out of the prize for a jigsaw. The road shows the chests when the stop is celebrated.
    void HandleSagaCollectionComplete(const pellavo::CollectionComplete& push, pellavo::Items& prize);
    // Returns the stop whose jigsaw the player has to complete for this achievement. Null if the achievement doesn't
    // belong to a saga.
    const SagaEpisode* FindEpisode(const std::string& achievementId) const;
    template <class Filter>
    const SagaEpisode* FirstOrLast(const GameContentSagaTrack& track, const Filter& isWanted) const;
    void ShowSaga(const GameContentSaga& saga, int trackIndex, const ResultCallback& onComplete);
    void GoToSagaState(const ResultCallback& onComplete);

    void Open(const GameContentSaga& saga, GameContentSagaTrack& track, const ResultCallback& onComplete);
    void FollowState(const GameContentSaga& saga);

    RequestTracker _requestTracker;
    // All sagas. Never replaced, since screens keep pointers to the sagas.
    std::vector<std::unique_ptr<GameContentSaga>> _sagas;
    const GameContentSaga* _currentSaga = nullptr;
    const GameContentSagaTrack* _currentTrack = nullptr;
    const SagaEpisode* _selectedEpisode = nullptr;
    std::optional<EpisodeData> _lastPlayedEpisodeData;
    bool _isSaga = false;
    bool _isInitialized = false;
    // A timer for each saga that isn't over. It runs until the saga, or one of its periods, begins or ends.
    std::map<const GameContentSaga*, TimerPtr> _stateTimers;
    // Finished stops that haven't been celebrated yet, the oldest first.
    std::vector<CompletedEpisodeData> _latestCompletedEpisodeData;
};

}  // namespace Engine
