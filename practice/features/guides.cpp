#include "practice/features/guides.h"

#include <algorithm>

#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

// In the order in which he hears of them.
constexpr struct {
    const char* id;
    int level;
    // Shown while he stands in the lobby.
    bool isForLobby = false;
} Guides[] = {
    {"newlobby_welcome", 1, true},
    {"newlobby_welcome_gift", 1, true},
    {"buy_card", 1},
    {"buy_two_cards", 1},
    {"daub", 1},
    {"daub_instantBingo", 1},
    {"bingo", 1},
    {"scroll_down", 1},
    {"tutorial_car", 1},
    {"gc_claim_end", 2},
    {"minigame_medal", 2},
    {"newlobby_weeklyrewardpopup", 2},
    {"newlobby_dailyrewardpopup", 2},
    {"newlobby_dailyspinpopup", 2},
    {"powerup", 3},
    {"powerup_joker", 3},
    {"powerup_shuffle", 3},
    {"newlobby_tutorial", 3, true},
    {"gc_chest_icon", 3, true},
    {"gc_album_icon", 3},
    {"gc_collection", 3},
    {"gc_mega_reward", 3},
    {"gc_trade_button", 3},
    {"gc_trade_chest", 3},
    {"gc_wildcard", 3},
    {"newlobby_tutorial4", 4, true},
    {"newlobby_tutorial5", 4, true},
    {"newlobby_passport1", 4},
    {"newlobby_passport2", 4},
    {"newlobby_passport5", 4},
    {"newlobby_tutorial3", 5, true},
    {"newlobby_shadowtier", 5},
    {"newlobby_shop", 5},
    {"newlobby_shop1", 5},
    {"newlobby_shop2", 5},
    {"gc_shop_chests", 5},
    {"tooltip_kin_1", 5},
    {"tooltip_kin_2", 5},
    {"tooltip_kin_3", 5},
    {"newlobby_tutorial2", 6, true},
    {"newlobby_passport3", 6},
    {"newlobby_passport6", 6},
    {"newlobby_passport7", 6},
    {"newlobby_passport8", 6},
    {"garage_lobby", 9, true},
    {"garage_carshop", 9},
    {"garage_carpack_small", 9},
    {"garage_carpack_purchase", 9},
    {"garage_mycars_tab", 9},
    {"garage_mycars", 9},
    {"garage_mycars_browse_more_cars", 9},
    {"garage_mycars_browse_collection", 9},
    {"tournaments_lobby_button", 11, true},
    {"highway_lobby_button", 13, true},
    {"highway_bottom_screen", 13},
    {"highway_claim_on_first_level", 13},
    {"saga_lobby_button", 14, true},
    {"highway_unlock_premium_lane_button", 15},
    {"loyalty_lobby_button", 16, true},
};
// The Messenger's own story. He tells it from the beginning or not at all, whatever else there is to hear.
constexpr int LevelForFriends = 8;
constexpr const char* Story[] = {"tooltip_lobby_quibb_request", "tooltip_quibb_request", "tooltip_quibb_joined",
    "tooltip_quibb_join_room", "tooltip_quibb_hide_location", "tooltip_quibb_invisible"};
// So that nobody is talked to for long.
constexpr int MostInTheLobby = 2;

int CountForLobby(const State& state) {
    return static_cast<int>(std::count_if(std::begin(Guides), std::end(Guides), [&](const auto& guide) {
        return guide.isForLobby && std::count(state.guides().begin(), state.guides().end(), guide.id) > 0;
    }));
}

// By name, so that a new line finds everybody who has not heard of it.
auto& GivenTo(Player& player) {
    auto& tutorial = player.Change<Tutorial>();
    for (int i = 0; i < std::min<int>(tutorial.guidesgiven(), std::size(Guides)); ++i)
        tutorial.add_guides(Guides[i].id);
    tutorial.clear_guidesgiven();
    return *tutorial.mutable_guides();
}

// All that is due, as far as he has read what came before. False when there was nothing.
bool Append(Player& player, int level) {
    auto& state = player.Change<State>();
    auto& given = GivenTo(player);
    const int before = given.size();
    if (level >= LevelForFriends && std::count(given.begin(), given.end(), Story[0]) == 0)
        for (const char* const guide : Story) {
            state.add_guides(guide);
            given.Add(guide);
        }
    for (const auto& guide : Guides) {
        if (guide.level > level || std::count(given.begin(), given.end(), guide.id) > 0) continue;
        if (guide.isForLobby && CountForLobby(state) == MostInTheLobby) break;
        state.add_guides(guide.id);
        given.Add(guide.id);
    }
    return given.size() > before;
}

const Handlers handlers{
    Command("PlayerGuidesSet",
        [](Player& player, const pellavo::PlayerGuidesSetRequest& request, pellavo::PlayerGuidesSetResponse&) {
            auto& guides = *player.Change<State>().mutable_guides();
            guides.erase(std::remove(guides.begin(), guides.end(), request.name()), guides.end());
        }),
};

}  // namespace

void BeginGuides(Player& player) { Append(player, 1); }

bool AddGuides(Player& player, int level, pellavo::PlayerStateChange& push) {
    if (!player.Recall<State>().has_tutorialv2() || !Append(player, level)) return false;
    *push.mutable_guides()->mutable_guides() = player.Recall<State>().guides();
    return true;
}

}  // namespace practice
