// The player signs in, goes to a room, buys cards, plays the round, claims its rewards, and buys cards again.
#include "game/friends/friends_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

bool IsBuying() {
    // Each press may have restarted the game.
    return Client::BaseInstance() &&
           Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PurchaseCards;
}

// Scrolls past the rooms that are locked. The room in front may require a newer game, so sometimes begins with the next
// one.
bool FindOpenRoom(Evening& evening) {
    constexpr int MostRooms = 6;
    if (evening.Sometimes(0.2) && evening.game.TryPress("LeftArrow")) evening.game.Pass(0.6);
    for (int room = 0; room < MostRooms && !evening.game.Shows("Play"); ++room) {
        if (!evening.Press("LeftArrow")) return false;
        evening.game.Pass(0.6);
    }
    return evening.game.Shows("Play");
}

void GoToRoom(Evening& evening) {
    // Experienced players go straight to the room that they want.
    constexpr int Rooms = 15;
    if (Game::GetFeature<UserLevelFeature>()->Userlevel() > 10 && evening.Sometimes(0.5))
        return Game::GetFeature<FriendsFeature>()->JoinRoomInstance(evening.Between(1, Rooms), {});
    if (!FindOpenRoom(evening)) {
        // The first continent always has an open room.
        if (!evening.game.Shows("Continent1")) {
            if (evening.game.Shows("CloseCategory")) evening.Press("CloseCategory");
            evening.Press("WorldTour");
        }
        if (!evening.Press("Continent1") || !FindOpenRoom(evening)) return;
    }
    evening.Press("Play");
}

bool BuyCards(Evening& evening) {
    if (!IsBuying()) return false;
    std::vector<std::string> offered;
    for (const int count : {1, 2, 3, 4, 6})
        if (const std::string button = "Buy " + std::to_string(count); evening.game.Shows(button))
            offered.push_back(button);
    return !offered.empty() &&
           evening.Press(offered[static_cast<std::size_t>(evening.Between(0, static_cast<int>(offered.size()) - 1))]);
}

// Buys what the room sells before the round.
void BuyExtras(Evening& evening) {
    if (Game::GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::PreGame ||
        !Game::GetFeature<PregameShopFeature>()->IsShop())
        return;
    if (evening.game.Shows("PregameLuckyNumbers") && evening.Press("Choose"))
        for (int number = 0; number < 3; ++number) evening.Press("Lucky " + std::to_string(evening.Between(1, 75)));
    evening.Press("Buy");
}

const Activities activities{
    {"signs in", 30, StateId::ServerConnection, [](Evening& evening) { evening.Press("Guest"); }},
    // Only about twice a minute: most things can be done in the lobby, so the player should spend some time there.
    {"goes to a room", 2, StateId::Lobby, GoToRoom},
    {"has played enough", 3, StateId::Room, [](Evening& evening) { IsBuying() && evening.Press("Leave"); }},
    {"buys cards", 20, StateId::Room, BuyCards},
    {"buys extras for the round", 10, StateId::Room, BuyExtras},
    {"buys cards and leaves again", 0.7, StateId::Room,
        [](Evening& evening) { BuyCards(evening) && evening.Press("Leave"); }},
    {"leaves the room", 0.3, StateId::Room,
        [](Evening& evening) { evening.Press("Leave") && !IsBuying() && evening.Press("Leave"); }},
    {"claims", 20, StateId::EndGame,
        [](Evening& evening) { evening.game.Shows("ClaimButton") && evening.Press("ClaimButton"); }},
};

}  // namespace
}  // namespace Engine
