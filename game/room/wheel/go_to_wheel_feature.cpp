/*
 * Carries a request for a wheel of fortune from an action to the moment when the room can open it.
 * The request is kept in _destination while the player leaves a saga and joins a room, which can
 * take several callbacks. The room's readiness check uses it up, and each failure on the way
 * clears it. Without that, a room joined later for another reason would open a wheel.
 */
#include "game/room/wheel/go_to_wheel_feature.h"

#include "framework/core/action_service.h"
#include "framework/states/fsm.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/achievement_feature.h"
#include "game/lobby/lobby_room_configuration.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/room/hud/room_controller.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/bingo_actions.h"

namespace Engine {

void GoToWheelFeature::Initialize() {
    const auto actions = GetService<IActionService>();
    actions->BindAction(
        BingoActions::GoToWheelOfFortuneLow, [this](const ResultCallback& done) { GoToWheel(Destination::Low, done); });
    actions->BindAction(BingoActions::GoToWheelOfFortuneHigh,
        [this](const ResultCallback& done) { GoToWheel(Destination::High, done); });
}

void GoToWheelFeature::GoToWheel(Destination wheel, const ResultCallback& onComplete) {
    // Set this first, because the check below reads it.
    _destination = wheel;
    if (GetFeature<RoomFeature>()->IsActiveRoom()) {
        // Open the wheel now if the room is ready. Otherwise this call does nothing, and the room calls the function
        // again when it is ready.
        CheckIfActionButtonGoToWheelOfFortune();
        // Reports success even if the wheel isn't open yet: the request is then still waiting in
        // _destination.
        return onComplete({});
    }
    const Result<int> room = ChooseRoom();
    if (room.Failed()) {
        _destination = Destination::None;
        return onComplete(room);
    }
    const auto saga = GetFeature<SagaFeature>();
    if (!saga->IsSaga()) return JoinRoom(room.Data(), onComplete);
    // A player in a saga has to get back to the lobby before joining. The room was chosen before
    // that, so a failed choice leaves them where they are.
    saga->GoToLobbyState(WhileAlive([this, roomId = room.Data(), onComplete](const Result<>& left) {
        if (left.Success()) return JoinRoom(roomId, onComplete);
        _destination = Destination::None;
        onComplete(left);
    }));
}

void GoToWheelFeature::JoinRoom(int roomId, const ResultCallback& onComplete) {
    GetFeature<RoomFeature>()->JoinRoom(roomId, WhileAlive([this, onComplete](const Result<>& joined) {
        // On success the request stays, because the room that was joined still has to open the
        // wheel.
        if (joined.Failed()) _destination = Destination::None;
        onComplete(joined);
    }));
}

Result<int> GoToWheelFeature::ChooseRoom() const {
    const auto& last = GetFeature<RoomFeature>()->Data();
    // The last room wins without a look at its souvenirs or at whether it is playable.
    if (last && last->RoomId != LobbyRoomFeature::NoRoom && !last->IsSaga) return last->RoomId;

    const auto lobby = GetFeature<LobbyRoomFeature>();
    const auto& content = GetFeature<GameContentFeature>()->GetGameContentModel();
    const GameContentContinent* const continent =
        content.Continents.Find(lobby->Configuration().NewEventsContinentId());
    if (!continent) return Result<int>::Failure("no continent id Found!");
    const GameContentRoom* first = nullptr;
    for (const GameContentRoom* const room : lobby->FilterRooms(*continent)) {
        if (!lobby->IsRoomPlayable(*room, false)) continue;
        // Remember the first playable room as a fallback. If A is locked, B is complete and C
        // isn't, the result is C. If C is complete too, it is B.
        if (!first) first = room;
        const GameContentCollection* const collection = content.CollectionsById.Find(room->CollectionId);
        if (collection && !GetFeature<AchievementFeature>()->IsAllRoomAchievementsCompleted(*collection))
            return room->Id;
    }
    return first ? Result<int>(first->Id) : Result<int>::Failure("no room with a wheel is open to this player");
}

void GoToWheelFeature::CheckIfActionButtonGoToWheelOfFortune() {
    const auto state = GetService<ClientFSM>()->CurrentState();
    if (_destination == Destination::None || !state) return;
    // If the room's controller doesn't exist yet, the request is kept for the next call. Otherwise
    // it is cleared before the wheel opens, so it opens only once.
    if (const auto room = state->Container().GetChild<RoomController>())
        room->GotoWheelOfFortune(std::exchange(_destination, Destination::None) == Destination::High);
}

}  // namespace Engine
