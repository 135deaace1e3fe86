/*
 * Tracks where bots and players are and pushes changes to connected friends. Bots have a stored
 * place in _stays, while a player's place is worked out from the connection and the seat whenever
 * it is asked for. Bot moves go through GoTo, which calls Moved; Moved schedules SendPlace, which
 * compares the visible place with the one last sent and pushes only a difference. A repeating
 * timer moves bots while somebody is connected, and rooms fetch or exchange bots through Gather
 * and ReplaceRegular.
 */
#include "practice/whereabouts.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/company.h"
#include "practice/features/friends.h"
#include "practice/features/sagas.h"
#include "practice/friends.pb.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "protocol/cmdDataBuddyInRoom.pb.h"
#include "protocol/cmdDataBuddyIsOnline.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// In seconds. GoTo draws a whole number from 300 to 899.
constexpr unsigned ShortestStay = 5 * 60, LongestStay = 15 * 60;
constexpr double SecondsBetweenMoves = 10;
// Limits only the moves: ChooseNext sends nobody offline once this many bots are away.
constexpr int MostAway = 4;

// The state is false in the lobby as well as offline; only the room id tells whether there is a
// room to describe.
void DescribePlace(const Place& place, pellavo::SharedBuddyRoom& room) {
    room.set_state(place.roomId != 0);
    room.set_roomid(place.roomId);
    // A room has only one open instance at a time, so the room's id will do as the id of the instance.
    if (place.roomId != 0) room.set_instanceid(std::to_string(place.roomId));
}

}  // namespace

Whereabouts::Whereabouts(Server& server)
    : _server(server),
      _chance(static_cast<unsigned>(server.GetOptions().seed.value_or(std::random_device()()))),
      _stays(static_cast<std::size_t>(TheCompany().people_size())) {
    // The bots with index 4, 9, 14 and so on start offline, the others in the lobby.
    for (std::size_t i = 0; i < _stays.size(); ++i) _stays[i].place.isOnline = i % 5 != 4;
}

Place Whereabouts::Of(int userId) const {
    if (FindRegular(userId)) {
        // The code relies on consecutive ids: a bot's index in _stays is its distance from
        // RegularId(0).
        const auto person = static_cast<std::size_t>(userId - RegularId(0));
        // Newcomers, whom the Messenger brings after an invitation, are always in the lobby.
        return person < _stays.size() ? _stays[person].place : Place{.isOnline = true};
    }
    const Player* const player = _server.FindPlayer(userId);
    if (!player || !player->IsConnected()) return {};
    const Instance* const seat = _server.Part<Rooms>().FindSeat(*player);
    // Count the tutorial's room as the lobby: friends can't follow a new player there.
    return {.isOnline = true, .roomId = seat && !seat->Rules().isTutorial ? seat->Rules().id : 0};
}

// A block in either direction makes the other one look offline, and so does being invisible.
// Someone who hides playing seems to be in the lobby while online. Bots have no Player object, so
// only the viewer's own block applies to them.
Place Whereabouts::As(Player& viewer, int userId) const {
    if (HasBlocked(viewer, userId)) return {};
    const Place place = Of(userId);
    Player* const player = _server.FindPlayer(userId);
    if (!player) return place;
    const auto& info = player->Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    if (info.isinvisible() || HasBlocked(*player, viewer.Id())) return {};
    return info.hideplaying() ? Place{.isOnline = place.isOnline} : place;
}

// With room 0 this would return the bots in the lobby together with the offline ones, since both
// have that room id.
std::vector<int> Whereabouts::RegularsIn(int roomId) const {
    std::vector<int> ids;
    for (std::size_t i = 0; i < _stays.size(); ++i)
        if (_stays[i].place.roomId == roomId) ids.push_back(RegularId(static_cast<int>(i)));
    return ids;
}

void Whereabouts::Moved(int userId) {
    if (Player* const player = _server.FindPlayer(userId)) {
        // The last moment online is stored when the connection is gone, not at each move.
        if (!player->IsConnected()) player->Change<Friendships>().set_lastseenat(Now(_server));
        else if (!std::exchange(_isAwake, true)) _server.After(0, [this] { MoveRegulars(); });
    }
    // Captures ids instead of pointers and looks the players up again when it runs. The place is
    // read then too, so after several quick moves friends hear only of the latest one.
    _server.After(0, [this, userId] {
        if (Player* const player = _server.FindPlayer(userId)) {
            for (const int friendId : FriendsOf(*player))
                if (Player* const viewer = _server.FindPlayer(friendId); viewer && viewer->IsConnected())
                    SendPlace(*viewer, userId);
            return;
        }
        // A bot has no friend list of its own to go through, so ask each connected player instead.
        for (Player* const viewer : _server.Players())
            if (viewer->IsConnected() && AreFriends(*viewer, userId)) SendPlace(*viewer, userId);
    });
}

void Whereabouts::OnBlockChanged(int userId, int otherId) {
    _server.After(0, [this, userId, otherId] {
        // Both directions are needed: As hides each of the two from the other, whoever did the
        // blocking.
        for (const auto& [viewerId, friendId] : {std::pair(userId, otherId), std::pair(otherId, userId)}) {
            Player* const viewer = _server.FindPlayer(viewerId);
            if (viewer && viewer->IsConnected() && AreFriends(*viewer, friendId)) SendPlace(*viewer, friendId);
        }
    });
}

void Whereabouts::OnFriendAdded(int userId, int friendId) {
    // Records what the client assumes, so a later SendPlace pushes only if the friend is really
    // somewhere else.
    _server.After(0, [this, userId, friendId] { _sentPlaces[userId][friendId] = {.isOnline = true}; });
}

void Whereabouts::SendAllPlaces(Player& player) {
    Later(player, 0, [this](Player& viewer) {
        if (!viewer.IsConnected()) return;
        for (const int friendId : FriendsOf(viewer)) {
            // Make SendPlace send the state even if it seems unchanged: the last push may have been lost with its
            // connection, and _sentPlaces is lost when the server restarts.
            _sentPlaces[viewer.Id()][friendId].isOnline = !As(viewer, friendId).isOnline;
            SendPlace(viewer, friendId);
        }
    });
}

void Whereabouts::SendPlace(Player& viewer, int userId) {
    const Place place = As(viewer, userId);
    // An entry that doesn't exist yet counts as offline, so nothing is pushed for a friend who is
    // offline and was never mentioned.
    const Place told = std::exchange(_sentPlaces[viewer.Id()][userId], place);
    // This push carries the room too, so a friend who goes from offline straight into room 12
    // needs one message. Going from the lobby to room 12 sends only BuddyInRoom.
    if (place.isOnline != told.isOnline) {
        pellavo::BuddyIsOnline push;
        push.set_userid(userId);
        push.set_state(place.isOnline);
        DescribePlace(place, *push.mutable_buddyroom());
        viewer.PushAfterAnswer(push);
    } else if (place != told) {
        pellavo::BuddyInRoom push;
        push.set_userid(userId);
        DescribePlace(place, *push.mutable_buddyroom());
        viewer.PushAfterAnswer(push);
    }
}

std::vector<int> Whereabouts::Gather(int roomId, int wanted, Player& player) {
    std::vector<int> seated = RegularsIn(roomId);
    // Friends move to the front, and the loop below removes bots from the back, so friends are the
    // last to be sent away.
    std::ranges::stable_partition(seated, [&](int userId) { return AreFriends(player, userId); });
    // If more bots are in the room than wanted, send the rest to the lobby.
    for (; static_cast<int>(seated.size()) > wanted; seated.pop_back())
        GoTo(static_cast<std::size_t>(seated.back() - RegularId(0)), {.isOnline = true});
    // CallIn already moves the bot, so the next round can't pick the same one again.
    while (static_cast<int>(seated.size()) < wanted) {
        const auto person = CallIn(roomId);
        if (!person) break;
        seated.push_back(RegularId(static_cast<int>(*person)));
    }
    return seated;
}

std::optional<std::pair<int, int>> Whereabouts::ReplaceRegular(int roomId) {
    for (std::size_t i = 0; i < _stays.size(); ++i) {
        if (_stays[i].place.roomId != roomId || _stays[i].until > _server.Now()) continue;
        // Call the new bot before the old one leaves. CallIn skips bots that are in this room, so
        // the old one can't be chosen as its own replacement.
        const auto next = CallIn(roomId);
        if (!next) return std::nullopt;
        Place elsewhere = ChooseNext(i);
        // The bot must really leave, so if the same room comes up again, it goes to the lobby.
        if (elsewhere.roomId == roomId) elsewhere.roomId = 0;
        GoTo(i, elsewhere);
        return std::pair(RegularId(static_cast<int>(i)), RegularId(static_cast<int>(*next)));
    }
    return std::nullopt;
}

// Every few seconds, moves the bots whose time in a place is up, except for those in a room with players: the room
// replaces them itself. Stops while no player is connected.
void Whereabouts::MoveRegulars() {
    const auto players = _server.Players();
    // When this turns false, no new timer is set. The next connected player for whom Moved is
    // called starts the chain again.
    _isAwake = std::ranges::any_of(players, &Player::IsConnected);
    if (!_isAwake) return;
    for (std::size_t i = 0; i < _stays.size(); ++i)
        if (_stays[i].until <= _server.Now() && !IsRoomInUse(_stays[i].place.roomId)) GoTo(i, ChooseNext(i));
    _server.After(SecondsBetweenMoves, [this] { MoveRegulars(); });
}

void Whereabouts::GoTo(std::size_t person, Place place) {
    Stay& stay = _stays[person];
    // The time is renewed even if the place stays the same; otherwise the bot would be due again
    // at each round.
    stay.until = _server.Now() + ShortestStay + _chance() % (LongestStay - ShortestStay);
    if (std::exchange(stay.place, place) != place) Moved(RegularId(static_cast<int>(person)));
}

// An online bot whose time is up goes offline if fewer than four are away. Otherwise, and for
// every bot that was offline, one draw in three leads to the lobby and the others to ChooseRoom,
// which may also answer 0 for the lobby.
Place Whereabouts::ChooseNext(std::size_t person) {
    const auto away = std::ranges::count_if(_stays, [](const Stay& stay) { return !stay.place.isOnline; });
    if (_stays[person].place.isOnline && away < MostAway) return {};
    return {.isOnline = true, .roomId = _chance() % 3 == 0 ? 0 : ChooseRoom(person)};
}

int Whereabouts::ChooseRoom(std::size_t person) {
    std::vector<Player*> players = _server.Players();
    std::erase_if(players, [](const Player* player) { return !player->IsConnected(); });
    if (players.empty() || _server.Part<Rooms>().bots == 0) return 0;
    Player& player = *players[_chance() % players.size()];
    // The lower level decides: with a player at level 12 and a bot at level 30, only rooms that
    // unlock up to level 12 qualify.
    const int level = std::min(LevelOf(player), TheCompany().people(static_cast<int>(person)).level());
    std::vector<int> open;
    for (const auto& room : Catalogue().c_continent_room())
        if (room.unlock_level_id() <= level && room.unlock_achievement_id() == 0 && HasTicket(player, room.id()))
            open.push_back(room.id());
    const int roomId = open.empty() ? 0 : open[_chance() % open.size()];
    const auto rules = FindRoom(roomId);
    // A room with players in it has enough bots already.
    return rules && !rules->isTutorial && !IsRoomInUse(roomId) ? roomId : 0;
}

std::optional<std::size_t> Whereabouts::CallIn(int roomId) {
    std::vector<std::size_t> free;
    // Appends to `free` and reports whether there is anybody in it. The conditions below stop at
    // the first success, so `free` holds candidates of one group only, and a later group is tried
    // only when the earlier ones are empty.
    const auto find = [&](auto&& isMeant) {
        for (std::size_t i = 0; i < _stays.size(); ++i)
            if (isMeant(_stays[i].place)) free.push_back(i);
        return !free.empty();
    };
    const auto isElsewhere = [&](const Place& place) { return place.isOnline && place.roomId != roomId; };
    if (!find([&](const Place& place) { return isElsewhere(place) && place.roomId == 0; }) &&
        !find([&](const Place& place) { return isElsewhere(place) && !IsRoomInUse(place.roomId); }) &&
        !find([](const Place& place) { return !place.isOnline; }))
        return std::nullopt;
    const std::size_t person = free[_chance() % free.size()];
    GoTo(person, {.isOnline = true, .roomId = roomId});
    return person;
}

bool Whereabouts::IsRoomInUse(int roomId) const {
    // Room 0 stands for the lobby or offline and is never in use, so bots there can always be
    // moved.
    const Instance* const room = roomId == 0 ? nullptr : _server.Part<Rooms>().FindOpen(roomId);
    return room && room->IsInUse();
}

}  // namespace practice
