/*
 * Holds the sagas that the server describes, remembers which saga and track the player is on, and
 * leads them there and back to the lobby. FetchSagas fills the list once, and Init then starts a
 * timer for each saga that hasn't expired, which reports changes of its state. ShowSaga finds the
 * saga and the track, refreshes the rotation if needed, and Open leaves the active room before it
 * changes track and state. Progress is worked out from the collected jigsaws, not stored here.
 * Finished stops wait in _latestCompletedEpisodeData until their celebration ends.
 */
#include "game/sagas/saga_feature.h"

#include <algorithm>
#include <cstdlib>

#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/friends/friends_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "game/sagas/weekend_race_popup.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataCollectionComplete.pb.h"
#include "protocol/cmdDataSagasFetch.pb.h"
#include "stage/core/enum.h"
#include "stage/system/dates.h"
#include "stage/system/numbers.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

using Days = std::chrono::days;

// A saga is announced this long before it begins, and shows a countdown this long before it ends.
constexpr Days Announced{1}, LastDays{14};

// The key of a preference that holds the midnight of the day on which the race was last offered,
// in ticks.
constexpr const char* WeekendRaceTimeStamp = "WeekendRaceTimeStamp";

// Logs first, because the reason is moved into the result afterwards. The callback may be empty.
void Refuse(const ResultCallback& onComplete, std::string reason) {
    Debugger::Log("[Feature][Saga] " + reason);
    if (onComplete) onComplete(Result<>::Failure(std::move(reason)));
}

// Compares addresses, not ids, so the stop must come from this track's own Stories. Null, a copy
// or a stop of another track gives no index.
std::optional<int> IndexOfStory(const GameContentSagaTrack& track, const SagaEpisode* episode) {
    for (std::size_t i = 0; i < track.Stories.size(); ++i)
        for (const SagaEpisode& level : track.Stories[i].Levels)
            if (&level == episode) return static_cast<int>(i);
    return std::nullopt;
}

}  // namespace

void SagaFeature::Initialize() {
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState& state) { OnStateChange(state); }));
    // Rooms, friends, the lobby and the collections need to know about sagas, but their code can't include this folder,
    // because this folder uses theirs. Give them the functions to call.
    const auto rooms = GetFeature<RoomFeature>();
    Keep(rooms->OnEnteringRoom.Subscribe([this](const GameContentRoom& room) { EnterRoom(room); }));
    rooms->SetSagaRooms({
        .IsKnown = [this](int collectionId) { return GetSagaTrack(collectionId) != nullptr; },
        .IsOver =
            [this](int collectionId) {
                const GameContentSaga* const saga = TryGetSagaByCollection(collectionId);
                // Any state but Active counts as over, also the pause between two periods. A
                // collection without a saga is not over.
                return saga && GetStatus(*saga).State != RecurrenceState::Active;
            },
        .ShowSaga = [this](int collectionId) { ShowSaga(collectionId); },
    });
    GetFeature<FriendsFeature>()->SagaRooms = {
        .IsOpen =
            [this](const GameContentRoom& room) {
                const GameContentSaga* const saga = TryGetSagaByCollection(room.CollectionId);
                return saga && IsOpen(*saga);
            },
        .Show = [this](const GameContentRoom& room,
                    const ResultCallback& onComplete) { ShowSaga(room.CollectionId, onComplete); },
    };
    GetFeature<LobbyRoomFeature>()->SagaOfPlayer = {
        .IsThere = [this] { return _isSaga; },
        .Background = [this] { return _currentTrack ? "ContinentBg_" + _currentTrack->AssetName : std::string(); },
        .Leave = [this](const ResultCallback& onComplete) { GoToLobbyState(onComplete); },
    };
    const auto collections = GetFeature<CollectionFeature>();
    Keep(collections->OnPrize.Subscribe([this](const pellavo::CollectionComplete& push, pellavo::Items& prize) {
        if (IsSagaAchievement(std::to_string(push.achievementid()))) HandleSagaCollectionComplete(push, prize);
    }));
    collections->StoryOf = [this](const GameContentCollection& collection,
                               const std::string& tier) -> std::optional<std::string> {
        // No value means that the collection belongs to no saga. A saga's collection whose tier
        // leads to no stop gives an empty string instead.
        if (!TryGetSagaByCollection(collection.Id)) return {};
        const std::string* const achievement = collection.RollingGroupsCompletionAchievementIds.Find(tier);
        return GetStoryName(achievement ? *achievement : "");
    };
}

void SagaFeature::OnDispose() {
    // The timers refer to the sagas, so they stop before anything else is taken down.
    for (const auto& [saga, timer] : _stateTimers) timer->StopTimer();
    for (const auto& saga : _sagas)
        for (const auto& track : saga->Tracks) track->RoomRotationController()->Dispose();
}

void SagaFeature::OnStateChange(const FSMState& state) {
    // States other than Saga and Lobby leave the flag alone. For rooms, EnterRoom sets it.
    if (state.Is(StateId::Saga)) _isSaga = true;
    if (!state.Is(StateId::Lobby)) return;
    // Only the chests go. The entries stay, so the road still celebrates these stops on a later
    // visit.
    _isSaga = false;
    // Release the chests that no road has shown yet, which adds them to the inventory: the lobby doesn't show them.
    for (CompletedEpisodeData& completed : _latestCompletedEpisodeData) completed.Chests.reset();
}

// The sagas

void SagaFeature::FetchSagas(ResultCallback onComplete) {
    // The caller gets the answer at once, even a failure, and doesn't wait for the retry. After a
    // success the sagas are parsed before onComplete runs, so the caller can use them. onComplete
    // must not be empty.
    GetSocketService()->Emit<pellavo::SagasFetchResponse>(pellavo::SagasFetchRequest(),
        InAnyCase([this, requestNumber = _requestTracker.BeginRequest(), onComplete](const auto& answer) {
            if (answer.Success()) ParseSagas(answer.Data());
            else _requestTracker.RetryLater(*this, requestNumber, [this] { FetchAgain(); });
            onComplete(answer);
        }));
}

void SagaFeature::FetchAgain() {
    // Another request may have brought the sagas since this retry was planned.
    if (!_sagas.empty()) return;
    FetchSagas(WhileAlive([this](const Result<>&) { Init([this](const Result<>&) { OnSagasFetchedLate.Raise(); }); }));
}

void SagaFeature::ParseSagas(const pellavo::SagasFetchResponse& answer) {
    // Keep the sagas if the player signs in again while the game runs: screens and timers refer to them.
    if (!_sagas.empty()) return;
    for (const auto& message : answer.sagas()) {
        // Each track keeps a reference to the content model, which must therefore live as long as
        // the sagas.
        const auto& saga = _sagas.emplace_back(
            std::make_unique<GameContentSaga>(message, GetFeature<GameContentFeature>()->GetGameContentModel()));
        // Every track gets its own rotation here, which is why the other methods use
        // RoomRotationController() without a null check.
        for (const auto& track : saga->Tracks) track->SetRoomRotationManager(Create<SagaTrackRoomRotationController>());
    }
    if (_sagas.empty()) return;
    GetService<IActionService>()->BindAction(
        BingoActions::GoToSaga, [this](const std::string& saga, ResultCallback done) { ShowSaga(saga, done); });
}

void SagaFeature::Init(const ResultCallback& onComplete) {
    // The order of the two conditions matters. Without sagas the flag isn't touched, so a call
    // that comes too early doesn't stop a later one, after a retry, from starting the timers. Once
    // the flag is set, further calls only report back.
    if (!_sagas.empty() && !std::exchange(_isInitialized, true)) {
        for (const auto& saga : _sagas) FollowState(*saga);
        OfferWeekendRace();
    }
    onComplete({});
}

void SagaFeature::OfferWeekendRace() {
    const GameContentSaga* const race = GetSagaByHri(stage::EnumName(SagaType::weekendsaga));
    // The check for empty tracks must precede front(). The first track's level decides for the
    // whole race.
    if (!race || race->Tracks.empty() || GetStatus(*race).State != RecurrenceState::Active ||
        GetFeature<TutorialFeature>()->IsTutorialUILock() ||
        GetFeature<UserLevelFeature>()->Userlevel() < race->Tracks.front()->UnlockLevel)
        return;
    // TryGetCurrentEpisode returns a finished stop only when the whole track is finished. A track
    // without stops never counts as finished.
    const auto isAtItsEnd = [this](const auto& track) {
        const SagaEpisode* const last = TryGetCurrentEpisode(*track);
        return last && IsEpisodeCompleted(*last);
    };
    if (std::ranges::all_of(race->Tracks, isAtItsEnd)) return;
    // The day begins at midnight in the player's time zone.
    const auto today = std::chrono::floor<Days>(stage::ToLocalTime(GetService<ServerTimeService>()->GetUtcTime()));
    // Local midnight is converted as if it were UTC. That does no harm, since the number is
    // compared only with others made the same way.
    const std::int64_t midnight = stage::TicksSinceYearOne(stage::UtcTime(today.time_since_epoch()));
    auto& preferences = stage::Get<stage::Preferences>();
    const auto last = stage::ReadNumber<std::int64_t>(preferences.GetString(WeekendRaceTimeStamp));
    // Offered on Saturday at 10:00, the race stores Saturday's midnight. At 18:00 the midnight is
    // still equal, so nothing happens. On Sunday the stored number is smaller, and the race is
    // offered again.
    if (last && *last >= midnight) return;
    // Stored before the popup appears, so one that still waits for the lobby already counts as
    // today's offer.
    preferences.SetString(WeekendRaceTimeStamp, std::to_string(midnight));
    GetPopupService()->Show(
        Create<WeekendRacePopupController>(), PopupOptions{.AllowedStates = {StateId::Lobby}, .WaitsWhileBusy = true});
}

const GameContentSaga* SagaFeature::GetSagaByHri(const std::string& hri) const {
    const auto found = std::ranges::find(_sagas, hri, [](const auto& saga) -> const auto& { return saga->Hri; });
    // Points to the saga itself, not to its slot in the list, so the pointer survives when the
    // list grows.
    return found == _sagas.end() ? nullptr : found->get();
}

// Null is an ordinary answer, and callers use it to ask whether a collection belongs to a saga at
// all. Tracks without a collection can't be found this way.
const GameContentSaga* SagaFeature::TryGetSagaByCollection(int collectionId) const {
    for (const auto& saga : _sagas)
        for (const auto& track : saga->Tracks)
            if (track->Collection && track->Collection->Id == collectionId) return saga.get();
    return nullptr;
}

// Walks in the same order as TryGetSagaByCollection, so for one id the track found here belongs to
// the saga found there. ShowSaga relies on this.
const GameContentSagaTrack* SagaFeature::GetSagaTrack(int collectionId) const {
    for (const auto& saga : _sagas)
        for (const auto& track : saga->Tracks)
            if (track->Collection && track->Collection->Id == collectionId) return track.get();
    return nullptr;
}

// The state of sagas

RecurrenceStatus SagaFeature::GetStatus(const GameContentSaga& saga) const {
    return saga.Recurrence.GetRecurrenceStatus(GetService<ServerTimeService>()->GetUtcTime());
}

SagaState SagaFeature::GetSagaState(const GameContentSaga* saga) const {
    // Accepts null, so the result of a search can be passed on unchecked.
    if (!saga || saga->Tracks.empty()) return SagaState::InActive;
    const RecurrenceStatus status = GetStatus(*saga);
    // Time is what remains until the state changes. 20 hours before the start give StartSoon, 30
    // hours InActive. With 13 days left the saga is EndSoon, with 20 Active, so a period shorter
    // than 14 days is EndSoon from its first moment.
    switch (status.State) {
        case RecurrenceState::NotStarted:
        case RecurrenceState::Pending: return status.Time < Announced ? SagaState::StartSoon : SagaState::InActive;
        case RecurrenceState::Active: return status.Time < LastDays ? SagaState::EndSoon : SagaState::Active;
        case RecurrenceState::Expired: break;
    }
    return SagaState::InActive;
}

// System users can enter at any time, whatever the schedule says.
bool SagaFeature::IsOpen(const GameContentSaga& saga) const {
    return GetStatus(saga).State == RecurrenceState::Active || GetFeature<LoginFeature>()->IsSystemUser();
}

void SagaFeature::FollowState(const GameContentSaga& saga) {
    const RecurrenceStatus status = GetStatus(saga);
    // Ends the chain of timers: an expired saga doesn't begin again.
    if (status.State == RecurrenceState::Expired) return;
    // Check again when the current period begins or ends, or when the whole saga ends if that is earlier.
    const stage::Ticks left =
        std::min(status.Time, saga.Recurrence.EndDate() - GetService<ServerTimeService>()->GetUtcTime());
    // Wait at least a moment, in case the clocks of client and server differ.
    const double seconds = std::max(std::chrono::duration<double>(left).count(), 0.1);
    // Each timer fires once and then starts its successor through FollowState. If it fires too
    // early, the state is still the former one: no event is raised, and the rest of the time is
    // waited for. The new timer replaces the old one in the map, so OnDispose finds the one that
    // is running.
    _stateTimers[&saga] = GetTimerService()->StartTimer(seconds, WhileAlive([this, &saga, former = status.State] {
        if (GetStatus(saga).State != former) OnSagaStateChanged.Raise(saga);
        FollowState(saga);
    }),
        TimeMode::RealTime);
}

// Going to a saga and back

void SagaFeature::ShowSaga(const std::string& sagaName, const ResultCallback& onComplete) {
    // In "christmassaga^2" the mark is at 13, which gives the name "christmassaga" and the track
    // number 2, index 1. Without a mark, the whole text is the name.
    const std::size_t mark = std::min(sagaName.find('^'), sagaName.size());
    const GameContentSaga* const saga = GetSagaByHri(sagaName.substr(0, mark));
    if (!saga) return Refuse(onComplete, "there is no saga " + sagaName);
    // Track numbers start at 1, which is also the default. Text that isn't a number gives 0 and
    // thus index -1, which the overload for a saga clamps to the first track.
    const int number = mark == sagaName.size() ? 1 : std::atoi(sagaName.c_str() + mark + 1);
    ShowSaga(*saga, number - 1, onComplete);
}

void SagaFeature::ShowSaga(int collectionId, const ResultCallback& onComplete) {
    const GameContentSaga* const saga = TryGetSagaByCollection(collectionId);
    if (!saga) {
        Debugger::LogError("[Feature][Saga] No saga contains track with collection id", std::to_string(collectionId));
        // Passes no callback, because Refuse reports the failure below. Otherwise the caller would
        // be answered twice.
        GoToLobbyState({});
        return Refuse(onComplete, "Cant Find Saga for collection " + std::to_string(collectionId));
    }
    // Finds the track's position, since the overload below takes an index. The search succeeds
    // because both lookups return the first match.
    const auto track =
        std::ranges::find(saga->Tracks, GetSagaTrack(collectionId), &std::unique_ptr<GameContentSagaTrack>::get);
    ShowSaga(*saga, static_cast<int>(track - saga->Tracks.begin()), onComplete);
}

void SagaFeature::ShowSaga(const GameContentSaga& saga, int trackIndex, const ResultCallback& onComplete) {
    if (saga.Tracks.empty()) return Refuse(onComplete, saga.Hri + " has no tracks");
    const int last = static_cast<int>(saga.Tracks.size()) - 1;
    // An index outside the range picks the nearest track: with three tracks, 7 becomes 2.
    GameContentSagaTrack& track = *saga.Tracks[static_cast<std::size_t>(std::clamp(trackIndex, 0, last))];
    const std::function<void()> open = WhileAlive([this, &saga, &track, onComplete] { Open(saga, track, onComplete); });
    if (!track.RoomRotationController()->RotationFetchNeeded()) return open();
    const auto fsm = GetService<ClientFSM>();
    // Remembers the number of the current state, to notice when the player has moved on. The
    // result of the fetch is ignored on purpose: Open decides by whether the track has a room,
    // which may still be known from before.
    track.RoomRotationController()->Fetch([fsm, visit = fsm->StateNumber(), open, onComplete](const Result<>&) {
        // Don't open the saga while the player is entering a room: they would leave the room, but its screen would
        // still appear, and couldn't be played.
        const bool isStillThere = fsm->StateNumber() == visit && !fsm->IsInTransition();
        isStillThere
            ? open()
            : Refuse(onComplete, "the saga does not open: the player has gone to another screen in the meantime");
    });
}

void SagaFeature::Open(const GameContentSaga& saga, GameContentSagaTrack& track, const ResultCallback& onComplete) {
    const auto room = GetFeature<RoomFeature>();
    // After a successful leave, Open runs again from the top, now without an active room. The
    // current saga and track stay as they are until then, so a refused leave changes nothing.
    if (room->IsActiveRoom())
        return room->LeaveRoom(WhileAlive([this, &saga, &track, onComplete](const Result<>& left) {
            left.Success() ? Open(saga, track, onComplete)
                           : Refuse(onComplete, "the saga does not open: the player can't leave the current room now");
        }));
    if (!track.Room) {
        GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        GoToLobbyState({});
        return Refuse(
            onComplete, "the saga does not open: the room of the rotation " + track.RoomRotation + " is unknown");
    }
    // Saga and track must be set before the change of state: GoToSagaState reads _currentSaga
    // without a null check.
    _currentSaga = &saga;
    ChangeTrack(track);
    GoToSagaState(onComplete);
}

void SagaFeature::GoToSagaState(const ResultCallback& onComplete) {
    // If the saga has closed in the meantime, the player lands in the lobby, and onComplete
    // reports on that change instead.
    if (!IsOpen(*_currentSaga)) return GoToLobbyState(onComplete);
    GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToSaga, onComplete);
}

void SagaFeature::GoToLobbyState(const ResultCallback& onComplete) {
    // Cleared right away rather than when the lobby is reached, so that code running during the
    // change no longer counts the player as being in a saga.
    _isSaga = false;
    const auto fsm = GetService<ClientFSM>();
    if (!fsm->CurrentState()->Is(StateId::Lobby)) return fsm->PerformTransition(StateTransitionId::ToLobby, onComplete);
    if (onComplete) onComplete({});
}

void SagaFeature::ChangeTrack(const GameContentSagaTrack& track) {
    _currentTrack = &track;
    // A track without stops leaves the former selection, which may belong to another track.
    // IsEpisodeCompleted therefore compares the tracks before it uses the selection.
    if (const SagaEpisode* const current = TryGetCurrentEpisode(track)) _selectedEpisode = current;
    // Raised last, so that listeners see the new track together with its selected stop.
    OnTrackChanged.Raise();
}

void SagaFeature::EnterRoom(const GameContentRoom& room) {
    const GameContentSagaTrack* const track = room.IsSagaRoom ? GetSagaTrack(room.CollectionId) : nullptr;
    // Set before the early return, because the lobby clears the flag but keeps the track. A player
    // who comes back to the same track needs it set again.
    _isSaga = track != nullptr;
    // If the player stays on the same track, keep the selected stop.
    if (!track || track == _currentTrack) return;
    _currentSaga = TryGetSagaByCollection(room.CollectionId);
    ChangeTrack(*track);
}

// The player's progress

template <class Filter>
const SagaEpisode* SagaFeature::FirstOrLast(const GameContentSagaTrack& track, const Filter& isWanted) const {
    // Follows the walk, so that it ends on the very last stop if the filter wants none. The result
    // is null only for a track without stops.
    const SagaEpisode* last = nullptr;
    for (const SagaTrackStory& story : track.Stories)
        for (const SagaEpisode& episode : story.Levels)
            if (isWanted(*(last = &episode))) return last;
    return last;
}

// With stops A, B and C, of which A is done, this gives B. When all are done it gives C, so
// callers must still ask whether the result is completed.
const SagaEpisode* SagaFeature::TryGetCurrentEpisode(const GameContentSagaTrack& track) const {
    return FirstOrLast(track, [this](const SagaEpisode& episode) { return !IsEpisodeCompleted(episode); });
}

// Lags behind the current stop while a celebration is due. If A and B are done and B isn't
// celebrated yet, the current stop is C but the reached one is B, until EndCelebration is called
// for B.
const SagaEpisode* SagaFeature::TryGetReachedEpisode(const GameContentSagaTrack& track) const {
    return FirstOrLast(track,
        [this](const SagaEpisode& episode) { return !IsEpisodeCompleted(episode) || IsCelebrationDue(episode); });
}

const SagaEpisode* SagaFeature::TryGetCurrentEpisode(int collectionId) const {
    const GameContentSagaTrack* const track = GetSagaTrack(collectionId);
    return track ? TryGetCurrentEpisode(*track) : nullptr;
}

// Without a collection no stop can be completed, so such a track stays at its first one.
bool SagaFeature::IsEpisodeCompleted(const SagaEpisode& episode) const {
    const GameContentCollection* const collection = episode.Track->Collection;
    return collection &&
           GetFeature<CollectibleItemFeature>()->IsCollectionTierComplete(*collection, episode.RollingGroup);
}

bool SagaFeature::IsEpisodeCompleted(int collectionId) const {
    // The selected stop counts only if it is on this collection's track. This matters when the
    // player replays a finished stop: the answer is then about that stop, not about the first
    // unfinished one.
    const bool isChosen = _selectedEpisode && _selectedEpisode->Track == GetSagaTrack(collectionId);
    const SagaEpisode* const episode = isChosen ? _selectedEpisode : TryGetCurrentEpisode(collectionId);
    return episode && IsEpisodeCompleted(*episode);
}

int SagaFeature::GetCurrentStoryIndex(const GameContentSagaTrack& track) const {
    return IndexOfStory(track, TryGetCurrentEpisode(track)).value_or(0);
}

// Prefers the stop played last, then the selected one. If that stop is on another track,
// IndexOfStory finds nothing and the story of the current stop is used.
int SagaFeature::GetLastPlayedStory(const GameContentSagaTrack& track) const {
    const SagaEpisode* const last = _lastPlayedEpisodeData ? _lastPlayedEpisodeData->Episode : _selectedEpisode;
    const auto story = IndexOfStory(track, last);
    return story ? *story : GetCurrentStoryIndex(track);
}

// The id is a tier of the track's own collection, so it identifies a stop only together with the
// track.
const SagaEpisode* SagaFeature::GetEpisodeByTrackAndRollingGroupId(
    int rollingGroupId, const GameContentSagaTrack& track) const {
    for (const SagaTrackStory& story : track.Stories)
        for (const SagaEpisode& episode : story.Levels)
            if (episode.RollingGroup == rollingGroupId) return &episode;
    return nullptr;
}

const SagaTrackStory* SagaFeature::TryGetEpisodeStory(
    const GameContentSagaTrack& track, const SagaEpisode& episode) const {
    const auto story = IndexOfStory(track, &episode);
    return story ? &track.Stories[static_cast<std::size_t>(*story)] : nullptr;
}

// Goes from the achievement to its collection, from there to the track, and by the tier to the
// stop. A miss on the way gives null, which the two methods below turn into an empty name.
const SagaEpisode* SagaFeature::FindEpisode(const std::string& achievementId) const {
    const auto collections = GetFeature<CollectionFeature>();
    const GameContentCollection* const collection = collections->TryGetCollection(achievementId);
    const GameContentSagaTrack* const track = collection ? GetSagaTrack(collection->Id) : nullptr;
    return track ? GetEpisodeByTrackAndRollingGroupId(collections->GetCollectionTier(achievementId), *track) : nullptr;
}

std::string SagaFeature::GetEpisodeName(const std::string& achievementId) const {
    const SagaEpisode* const episode = FindEpisode(achievementId);
    return episode ? episode->Name : "";
}

std::string SagaFeature::GetStoryName(const std::string& achievementId) const {
    const SagaEpisode* const episode = FindEpisode(achievementId);
    // The story needs no null check: FindEpisode returns a stop out of its own track's Stories, so
    // the search by address finds it.
    return episode ? TryGetEpisodeStory(*episode->Track, *episode)->Name : "";
}

bool SagaFeature::IsSagaAchievement(const std::string& achievementId) const {
    const GameContentCollection* const collection = GetFeature<CollectionFeature>()->TryGetCollection(achievementId);
    // Asks only for the track. The tier may still match no stop, which
    // HandleSagaCollectionComplete allows for.
    return collection && GetSagaTrack(collection->Id);
}

void SagaFeature::LoadTrackIcon(const GameContentSagaTrack& track, SpriteCallback onLoaded) const {
    // The callback is answered here too, so the caller isn't left waiting.
    if (!track.Collection) return onLoaded(Result<stage::Sprite>::Failure("the track has no collection"));
    GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*track.Collection, std::move(onLoaded));
}

// Finished stops

void SagaFeature::HandleSagaCollectionComplete(const pellavo::CollectionComplete& push, pellavo::Items& prize) {
    const GameContentSagaTrack* const track = GetSagaTrack(push.collectionid());
    const SagaEpisode* const episode =
        track ? GetEpisodeByTrackAndRollingGroupId(push.rollinggroupid(), *track) : nullptr;
    const pellavo::Items taken = TakeChests(prize);
    std::shared_ptr<PendingReward> chests;
    if (taken.container().artifacts().has_chests()) chests = GetService<InventoryBingoService>()->Grant(taken);
    // The player may have received the last piece of the jigsaw in a letter. If they aren't on this track, no road
    // shows the chests: release them, which adds them to the inventory.
    if (!_isSaga || track != _currentTrack) chests.reset();
    // Recorded even without chests, since the stop still has to be celebrated. If no stop matches,
    // the pointer ends with this method, which releases the chests as well.
    if (episode) _latestCompletedEpisodeData.push_back({.CompletedEpisode = episode, .Chests = std::move(chests)});
}

// Gives the oldest finished stop of the current track, while those of other tracks wait for their
// own road. The pointer leads into the list, so don't use it after EndCelebration has removed the
// entry.
const CompletedEpisodeData* SagaFeature::NextCelebration() const {
    const auto found = std::ranges::find_if(_latestCompletedEpisodeData,
        [this](const auto& completed) { return completed.CompletedEpisode->Track == _currentTrack; });
    return found == _latestCompletedEpisodeData.end() ? nullptr : &*found;
}

bool SagaFeature::IsCelebrationDue(const SagaEpisode& episode) const {
    return std::ranges::any_of(
        _latestCompletedEpisodeData, [&](const auto& completed) { return completed.CompletedEpisode == &episode; });
}

void SagaFeature::EndCelebration(const SagaEpisode& episode) {
    // Also drops the list's hold on the stop's chests. From here on, TryGetReachedEpisode moves
    // past this stop.
    std::erase_if(
        _latestCompletedEpisodeData, [&](const auto& completed) { return completed.CompletedEpisode == &episode; });
}

}  // namespace Engine
