// The player makes and removes friends, writes to them, and follows them into their rooms.
#include "practice/features/friends.h"
#include "framework/core/ab_testing_service.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "practice/accounts.pb.h"
#include "practice/company.h"
#include "practice/features/mail.h"
#include "practice/friends.pb.h"
#include "practice/whereabouts.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"
#include "tests/game/evening.h"
#include "tests/game/guest.h"

namespace Engine {
namespace {

// Changes the player's friendships from three directions and checks that the game and the server
// still agree. Some activities press buttons, some call the BuddyFeature directly, and
// LoseNewFriend acts on the server so that the game has to learn of the change. The comparisons
// cover who the friends are, where they are and how many messages are unread. On the game's side
// they leave out the Messenger and report nothing until the list of friends is initialised.
std::shared_ptr<BuddyFeature> Friends() { return Game::GetFeature<BuddyFeature>(); }

// Returns a random friend, but never the Messenger, who must stay.
std::optional<int> AnyFriend(Evening& evening) {
    // This is a separate copy, so erasing the Messenger below doesn't touch the feature's own
    // list.
    auto friends = Friends()->Friends();
    std::erase_if(friends, [](const auto& buddy) { return buddy->UserId == practice::MessengerId; });
    if (friends.empty()) return {};
    return friends[static_cast<std::size_t>(evening.Between(0, static_cast<int>(friends.size()) - 1))]->UserId;
}

void Write(Evening& evening) {
    // Each press depends on the one before it, and the text below needs the field to have been
    // pressed first.
    if (!evening.Press("Friends") || !evening.Press("Chat") || !evening.Press("Field")) return;
    // The second text contains an open tag and a format placeholder, which should reach the friend
    // as plain characters.
    stage::Get<stage::Input>().FeedText(evening.Sometimes(0.5) ? "One more round?" : "<b>{0}");
    evening.game.Pass(0.1);
    evening.Press("Send");
    evening.Sometimes(0.5) && evening.Press("Back");
    evening.Press("Close");
}

// Makes a new friend, who then ends the friendship.
void LoseNewFriend(Evening& evening) {
    // Do nothing if the player has just deleted their account.
    if (evening.game.OnServer().GetAccount().serverkey().empty()) return;
    // The Guest is a temporary that is gone after this statement. Only the id is kept, and the
    // account is looked up by it from here on.
    const int other = Guest(evening.game.server, "Passing by").Id();
    // The social id keeps the new account from being counted among the player's own guest
    // accounts.
    evening.game.server.FindPlayer(other)->ChangeAccount().set_socialid("facebook:" + std::to_string(other));
    practice::Befriend(evening.game.OnServer(), other);
    // The server may restart during this wait, so look up the other player again.
    evening.game.Pass(evening.Between(0, 5));
    practice::LeaveFriends(*evening.game.server.FindPlayer(other));
}

// Marks or removes friends in the inbox, if it has a page for them.
void MarkFavouriteFriend(Evening& evening) {
    if (!evening.Press("Inbox")) return;
    if (evening.game.Shows("BuddiesTab") && evening.Press("BuddiesTab")) {
        evening.Press("Favorite");
        // Remove or Keep is pressed only once Cross has worked. Keep leaves the friendship as it
        // was.
        if (evening.Sometimes(0.3) && evening.Press("Cross")) evening.Press(evening.Sometimes(0.5) ? "Remove" : "Keep");
    }
    evening.Press("Close");
}

const Activities activities{
    {"is left by a friend", 0.2, StateId::Lobby, LoseNewFriend},
    {"has favourite friends", 0.3, StateId::Lobby, MarkFavouriteFriend},
    {"asks somebody to be a friend", 1.5, StateId::Lobby,
        [](Evening& evening) {
            // The draw ignores existing friendships, so the request may go to somebody who is
            // already a friend. The name is the same whichever id is drawn.
            Friends()->RequestAddBuddy({.UserId = practice::RegularId(evening.Between(0, 19)), .Name = "Somebody"});
        }},
    {"makes a friend by accepting a request", 1, StateId::Lobby,
        [](Evening& evening) { evening.Press("Friends") && evening.Press("Add") && evening.Press("Close"); }},
    {"turns a friend request down", 0.2, StateId::Lobby,
        [](Evening& evening) { evening.Press("Friends") && evening.Press("Remove") && evening.Press("Close"); }},
    {"loses a friend", 0.3, StateId::Lobby,
        [](Evening& evening) {
            // AnyFriend returns nothing if the Messenger is the only friend, and then no request
            // is made.
            if (const auto userId = AnyFriend(evening)) Friends()->RequestToRemoveBuddy(*userId);
        }},
    {"lifts the block on a player", 0.3, StateId::Lobby,
        [](Evening& evening) {
            evening.Press("Friends") && evening.Press("Blocked") && evening.Press("Unblock") && evening.Press("Close");
        }},
    {"writes to a friend", 1, StateId::Lobby, Write},
    {"hides from friends", 0.3, StateId::Lobby,
        [](Evening& evening) {
            evening.Press("Friends") && evening.Press(evening.Sometimes(0.5) ? "Invisible" : "HideRoom") &&
                evening.Press("Close");
        }},
    {"joins a friend", 0.5, StateId::Lobby,
        [](Evening& evening) { evening.Press("Friends") && (evening.Press("Join") || evening.Press("Close")); }},
};

// Returns a number for where a friend is: 0 if they are offline, otherwise 1 plus the id of their room.
std::int64_t ToNumber(bool isHere, int roomId) { return isHere ? 1 + roomId : 0; }

const Comparisons comparisons{
    {"friends",
        []() -> Amounts {
            // The list of friends may not have arrived yet: the game doesn't wait for it.
            if (!Friends()->IsInitialised()) return {};
            // The map is used as a set: each id gets the value 1, so a friend missing on one side
            // shows up as a missing key.
            std::map<std::string, std::int64_t> ids;
            for (const auto& buddy : Friends()->Friends())
                if (buddy->UserId != practice::MessengerId) ids[std::to_string(buddy->UserId)] = 1;
            return Amounts(ids);
        },
        [](practice::Player& player) {
            std::map<std::string, std::int64_t> ids;
            for (const int id : practice::FriendsOf(player)) ids[std::to_string(id)] = 1;
            // The return type is deduced from this line, so the map is converted to Amounts
            // explicitly.
            return Amounts(ids);
        }},
    {"places of friends",
        []() -> Amounts {
            if (!Friends()->IsInitialised()) return {};
            std::map<std::string, std::int64_t> places;
            for (const auto& buddy : Friends()->Friends())
                if (buddy->UserId != practice::MessengerId)
                    places[std::to_string(buddy->UserId)] = ToNumber(buddy->IsOnline, buddy->BuddyRoom.RoomId);
            return Amounts(places);
        },
        [](practice::Player& player) {
            std::map<std::string, std::int64_t> places;
            const auto& whereabouts = player.GetServer().Part<practice::Whereabouts>();
            for (const int id : practice::FriendsOf(player)) {
                // The lookup takes the player as well as the friend, so this is the friend's place
                // as it applies to this player.
                const practice::Place place = whereabouts.As(player, id);
                // For example, a friend in room 7 gives 8, one who is online with room id 0 gives
                // 1, and one who is offline gives 0. Adding 1 keeps the last two apart.
                places[std::to_string(id)] = ToNumber(place.isOnline, place.roomId);
            }
            return Amounts(places);
        }},
    {"unread messages",
        []() -> Amounts {
            // Without the popup for friends, the player can't read messages.
            if (!Friends()->IsInitialised() || !Game::GetService<ABTestingService>()->FlagEnabled("new_friends"))
                return {};
            std::map<std::string, std::int64_t> unread;
            // The key is the id of the chat session, not of the friend, so it must equal what
            // ChatSession builds from the two player ids on the server's side.
            for (const auto& buddy : Friends()->Friends())
                if (buddy->UserId != practice::MessengerId) unread[buddy->ChatSessionId] = buddy->UnreadCount;
            return Amounts(unread);
        },
        [](practice::Player& player) {
            std::map<std::string, std::int64_t> unread;
            const auto& chats = player.Recall<practice::PrivateChats>().chats();
            for (const int id : practice::FriendsOf(player)) {
                const std::string session = practice::ChatSession(player.Id(), id);
                // A friend may have no chat yet. Using find leaves such friends out, whereas at()
                // would fail on the missing key.
                if (const auto chat = chats.find(session); chat != chats.end()) unread[session] = chat->second.unread();
            }
            return Amounts(unread);
        }},
};

}  // namespace
}  // namespace Engine
