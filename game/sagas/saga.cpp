/*
 * Builds sagas, their tracks and their stops from the server's answer, and keeps the room in which
 * a track is played. The constructors copy the texts and look up the collection in the catalogue.
 * The room comes later: SetRoomRotationManager hands the track to its rotation, and SetCurrentRoom
 * turns a room id into a catalogue entry.
 */
#include "game/sagas/saga.h"

#include "framework/engine.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/game_content_model.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "protocol/cmdDataSagasFetch.pb.h"

namespace Engine {

const GameContentRoom* SagaTrackStory::SagaStoryLevel::Room() const { return Track->Room; }

GameContentSagaTrack::GameContentSagaTrack(
    const pellavo::SagasFetchResponse_Track& track, const GameContentModel& content)
    : AssetName(track.asset().name()),
      UnlockLevel(track.unlocklevel()),
      RoomRotation(track.roomrotation()),
      Collection(content.CollectionsById.Find(track.collectionid())),
      _content(content) {
    for (const auto& story : track.stories()) {
        // Every story that is kept has at least one stop. Story indexes count only the kept ones.
        if (story.levels().empty()) continue;
        auto& levels = Stories.emplace_back(SagaTrackStory{.Name = story.name()}).Levels;
        // Each stop points back to this track, so the track must not move in memory.
        for (const auto& level : story.levels())
            levels.push_back({.Name = level.name(),
                .RollingGroup = level.rollinggroupid(),
                .ComingSoon = level.comingsoon(),
                .Track = this});
    }
}

void GameContentSagaTrack::SetRoomRotationManager(
    std::shared_ptr<SagaTrackRoomRotationController> roomRotationController) {
    _roomRotationController = std::move(roomRotationController);
    // Init comes after the pointer is stored, so RoomRotationController() already works while it
    // runs.
    _roomRotationController->Init(*this);
}

void GameContentSagaTrack::SetCurrentRoom(int currentCycleRoomId) {
    const GameContentRoom* const room = _content.Rooms.Find(currentCycleRoomId);
    if (!room)
        return Debugger::LogError("[Feature][GameContent] Error setting saga track room (new cycle)",
            "Room id: " + std::to_string(currentCycleRoomId));
    Room = room;
    // The inherited list holds just this one room, in step with Room.
    Rooms = {room};
}

GameContentSaga::GameContentSaga(const pellavo::SagasFetchResponse_Saga& saga, const GameContentModel& content)
    : Hri(saga.hri()),
      Title(saga.title()),
      AssetName(saga.assetname()),
      Recurrence(saga.recurrence().startsat(), saga.recurrence().endsat(), saga.recurrence().duration(),
          saga.recurrence().interval()) {
    for (const auto& track : saga.tracks()) Tracks.push_back(std::make_unique<GameContentSagaTrack>(track, content));
}

}  // namespace Engine
