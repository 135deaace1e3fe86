/*
 * Copies the catalogue's sagas into the answer to SagasFetch and works out which room a track is
 * played in at the moment. A track is sent with the name of its rotation, and RoomRotationFetch
 * finds the track again by building the same names and comparing them. The room depends on nothing
 * but the clock and the track's list of rooms, so no state is stored and players who ask in the
 * same turn get the same room. HasTicket decides on entry by the saga's schedule and the track's
 * level.
 */
#include "practice/features/sagas.h"

#include <algorithm>
#include <chrono>
#include <string>
#include <vector>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/collections.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataRoomRotationFetch.pb.h"
#include "protocol/cmdDataSagasFetch.pb.h"

namespace practice {

namespace {

using pellavo::Saga;

const Option comingSoon{"--coming-soon", "marks the last stop of the newest saga track as coming soon"};

constexpr int FirstSagaRoom = 60000;
// How long a track stays in one room, in milliseconds. A day isn't a multiple of this time, so even players who always
// play at the same hour have played all games of a track after five days.
constexpr std::int64_t Cycle = std::chrono::milliseconds(std::chrono::minutes(100)).count();

// The games in the sagas' rooms, and their icons. Rooms that aren't in this list have the classic game.
constexpr struct Game {
    int room;
    const char* name;
    const char* icon;
} Games[] = {
    {60004, "River", "river"},
    {60005, "Dice", "dice"},
    {60006, "Balloons", "balloons"},
    {60007, "Patches", "patches"},
    {60009, "Icicles", "icicles"},
    {0, "Classic", "classic"},
};

// The search stops before the last row and returns that row if nothing matches, so the result can
// be dereferenced for unlisted rooms too: 60008 gives "Classic". The classic row must therefore
// stay last.
const Game& GameOf(int room) {
    return *std::find_if(
        std::begin(Games), std::end(Games) - 1, [room](const Game& game) { return game.room == room; });
}

// All rooms of a track: those with the same collection as its first room.
std::vector<int> RoomsOf(const Saga::Track& track) {
    const int collection = CollectionOf(track.leadingroomid());
    std::vector<int> rooms;
    for (const auto& row : Catalogue().c_continent_room())
        if (row.id() >= FirstSagaRoom && row.collection_id() == collection) rooms.push_back(row.id());
    // The turn picks a room by its position, so a fixed order keeps the rotation independent of
    // the order of rows in the catalogue.
    std::ranges::sort(rooms);
    return rooms;
}

// The name of the rotation of rooms on a track, such as "fairytalesaga^2".
std::string RotationOf(const Saga& saga, int track) { return saga.hri() + "^" + std::to_string(track + 1); }

// The end is exclusive. Without an interval, the saga runs for the whole range. Otherwise it runs
// at the start of each interval: with a start of 0, an interval of 100 and a duration of 30, it
// runs at 129 but not at 130.
bool IsRunning(const pellavo::Recurrence& time, std::int64_t now) {
    if (now < time.startsat() || now >= time.endsat()) return false;
    return time.interval() <= 0 || (now - time.startsat()) % time.interval() < time.duration();
}

void FetchSagas(Player& player, const pellavo::SagasFetchRequest&, pellavo::SagasFetchResponse& answer) {
    for (const Saga& row : Catalogue().sagas()) {
        auto& saga = *answer.add_sagas();
        saga.set_hri(row.hri());
        saga.set_name(row.name());
        saga.set_title(row.title());
        saga.set_assetname(row.assetname());
        *saga.mutable_recurrence() = row.recurrence();
        for (const auto& told : row.tracks()) {
            auto& track = *saga.add_tracks();
            *track.mutable_asset() = told.asset();
            track.set_unlocklevel(told.unlocklevel());
            track.set_collectionid(CollectionOf(told.leadingroomid()));
            // The track has already been added, so its index is the size minus one. FetchRotation
            // counts the same way: index 0 becomes "^1" in both.
            track.set_roomrotation(RotationOf(row, saga.tracks_size() - 1));
            for (const auto& chapter : told.stories()) {
                auto& story = *track.add_stories();
                story.set_name(chapter.name());
                for (const auto& stop : chapter.levels()) {
                    auto& level = *story.add_levels();
                    level.set_rollinggroupid(stop.rollinggroupid());
                    level.set_name(stop.name());
                    level.set_comingsoon(stop.comingsoon());
                }
            }
        }
    }
    if (!comingSoon.Of(player.GetServer()) || answer.sagas().empty()) return;
    // The first saga in the catalogue counts as the newest. It needs at least one track, the last
    // track a story, and the last story a stop, as rbegin() has no element in an empty list.
    auto& newest = *answer.mutable_sagas(0)->mutable_tracks()->rbegin();
    newest.mutable_stories()->rbegin()->mutable_levels()->rbegin()->set_comingsoon(true);
}

pellavo::RoomRotationFetchResponse::Cycle MakeCycle(int room) {
    pellavo::RoomRotationFetchResponse::Cycle cycle;
    cycle.set_roomid(room);
    const Game& game = GameOf(room);
    for (const auto& [key, value] : {std::pair("Name", game.name), std::pair("Icon", game.icon)}) {
        auto& entry = *cycle.mutable_asset()->add_context();
        entry.set_key(key);
        entry.set_value(value);
    }
    if (HasTwinChests(room)) cycle.add_complementarytimedboosters("doubleChests");
    return cycle;
}

void FetchRotation(
    Player& player, const pellavo::RoomRotationFetchRequest& request, pellavo::RoomRotationFetchResponse& answer) {
    for (const Saga& saga : Catalogue().sagas())
        for (int i = 0; i < saga.tracks_size(); ++i) {
            if (RotationOf(saga, i) != request.roomrotation()) continue;
            const std::vector<int> rooms = RoomsOf(saga.tracks(i));
            // Refusing here also keeps the modulo in roomAt from dividing by zero.
            if (rooms.empty()) throw Refusal{};
            // Turns are counted from the clock's zero and last 6,000,000 ms. At 13,000,000, the
            // turn is 2: a track with three rooms is in rooms[2], goes on to rooms[0], and changes
            // at 18,000,000.
            const std::int64_t turn = Now(player.GetServer()) / Cycle;
            const auto roomAt = [&](std::int64_t turn) { return rooms[static_cast<std::size_t>(turn) % rooms.size()]; };
            answer.set_roomrotation(request.roomrotation());
            *answer.mutable_currentcycle() = MakeCycle(roomAt(turn));
            *answer.mutable_nextcycle() = MakeCycle(roomAt(turn + 1));
            answer.set_nextcycleat((turn + 1) * Cycle);
            return;
        }
    throw Refusal{};
}

const Handlers sagaHandlers{
    Command("SagasFetch", FetchSagas),
    Command("RoomRotationFetch", FetchRotation),
};

}  // namespace

bool HasTicket(Player& player, int roomId) {
    if (!IsSagaRoom(roomId)) return true;
    for (const Saga& saga : Catalogue().sagas())
        for (const auto& track : saga.tracks()) {
            // The first track with the room's collection decides, and later ones aren't looked at.
            // A saga room whose collection belongs to no track stays closed.
            if (CollectionOf(track.leadingroomid()) != CollectionOf(roomId)) continue;
            const Server& server = player.GetServer();
            const bool isOpen = IsRunning(saga.recurrence(), Now(server)) || server.GetOptions().isSystem;
            // isSystem replaces the schedule, not the level, which is checked for staff as well.
            return isOpen && LevelOf(player) >= track.unlocklevel();
        }
    return false;
}

bool IsSagaRoom(int roomId) { return roomId >= FirstSagaRoom; }

// IsSagaRoom must be asked too, because GameOf returns the classic row, with room 0, for ordinary
// rooms as well. So 60008 has twin chests, but 60004 and room 5 don't.
bool HasTwinChests(int roomId) { return IsSagaRoom(roomId) && GameOf(roomId).room == 0; }

}  // namespace practice
