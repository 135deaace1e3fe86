#include "practice/features/guides.h"

#include <algorithm>
#include <vector>

#include "practice/deeds.h"
#include "practice/features/album.h"
#include "practice/features/daily.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

// Where somebody meets the first guide of a subject. Pointers, and words on a screen that he has opened himself, keep
// nobody waiting.
enum class Opening { ByHimself, InTheLobby, InTheRoom };

struct Subject {
    int level;
    Opening opening;
    std::vector<const char*> guides;
    // Who has done it by himself needs no words about it.
    const char* deed = nullptr;
};

const std::vector<Subject>& Subjects() {
    using enum Opening;
    static const std::vector<Subject> all{
        {1, InTheLobby, {"newlobby_welcome", "newlobby_welcome_gift"}},
        {1, ByHimself,
            {"buy_card", "buy_two_cards", "daub", "daub_instantBingo", "bingo", "scroll_down", "tutorial_car"}},
        {2, ByHimself, {"powerup", "powerup_joker", "powerup_shuffle"}},
        {LevelForAlbum, InTheLobby, {"gc_chest_icon", "gc_claim_end"}, "chests"},
        {LevelForAlbum, InTheLobby, {"gc_album_icon", "gc_collection", "gc_mega_reward"}},
        {LevelForDailyCoins, InTheLobby, {"newlobby_tutorial5", "newlobby_dailyrewardpopup"}, "daily_coins"},
        {4, InTheRoom, {"minigame_medal"}},
        {4, InTheLobby, {"newlobby_tutorial4"}, "letters"},
        {5, InTheRoom, {"newlobby_shadowtier"}},
        {5, InTheLobby, {"newlobby_tutorial", "newlobby_tutorial3"}},
        {5, ByHimself,
            {"newlobby_weeklyrewardpopup", "newlobby_dailyspinpopup", "gc_trade_button", "gc_trade_chest",
                "gc_wildcard", "newlobby_shop", "newlobby_shop1", "newlobby_shop2", "gc_shop_chests", "tooltip_kin_1",
                "tooltip_kin_2", "tooltip_kin_3"}},
        {6, InTheLobby, {"newlobby_tutorial2"}},
        {6, ByHimself,
            {"newlobby_passport1", "newlobby_passport2", "newlobby_passport5", "newlobby_passport3",
                "newlobby_passport6", "newlobby_passport7", "newlobby_passport8"}},
        {9, InTheLobby,
            {"garage_lobby", "garage_carshop", "garage_carpack_small", "garage_carpack_purchase", "garage_mycars_tab",
                "garage_mycars", "garage_mycars_browse_more_cars", "garage_mycars_browse_collection"}},
        {11, InTheLobby, {"tournaments_lobby_button"}},
        {13, InTheLobby, {"highway_lobby_button", "highway_bottom_screen", "highway_claim_on_first_level"}},
        {14, InTheLobby, {"saga_lobby_button"}},
        {15, ByHimself, {"highway_unlock_premium_lane_button"}},
        {16, InTheLobby, {"loyalty_lobby_button"}},
    };
    return all;
}

// The Messenger's own story. He tells it from the beginning or not at all, whatever else there is to hear.
constexpr int LevelForFriends = 8;
constexpr const char* Story[] = {"tooltip_lobby_quibb_request", "tooltip_quibb_request", "tooltip_quibb_joined",
    "tooltip_quibb_join_room", "tooltip_quibb_hide_location", "tooltip_quibb_invisible"};
// A subject has the floor for so long. What nobody reads in this time, such as words about a button that is not there,
// holds up the others no longer.
constexpr int RoundsToRead = 5;

template <class TList>
bool HasGuide(const TList& guides, const std::string& id) {
    return std::ranges::find(guides, id) != guides.end();
}

// False when he knows it already.
bool TellGuide(Player& player, const char* id) {
    if (HasGuide(player.Recall<Tutorial>().guides(), id)) return false;
    player.Change<State>().add_guides(id);
    player.Change<Tutorial>().add_guides(id);
    return true;
}

bool IsBeingTold(Player& player) {
    const auto& unread = player.Recall<State>().guides();
    return player.Recall<Tutorial>().roundstoread() > 0 &&
           (HasGuide(unread, Story[0]) || std::ranges::any_of(Subjects(), [&](const Subject& subject) {
               return subject.opening != Opening::ByHimself && HasGuide(unread, subject.guides.front());
           }));
}

// One subject at a time: the next one comes after the next round. False when there is nothing new.
bool Append(Player& player, int level, bool isLevelNew) {
    auto& tutorial = player.Change<Tutorial>();
    const int before = tutorial.guides_size();
    tutorial.set_roundstoread(std::max(tutorial.roundstoread() - 1, 0));
    bool isTelling = IsBeingTold(player);
    const auto begin = [&] {
        isTelling = true;
        tutorial.set_roundstoread(RoundsToRead);
    };
    if (level >= LevelForFriends && TellGuide(player, Story[0])) {
        begin();
        for (const char* const guide : Story) TellGuide(player, guide);
    }
    for (const Subject& subject : Subjects()) {
        if (subject.level > level || (subject.deed && TimesDone(player, subject.deed) > 0)) continue;
        if (subject.opening != Opening::ByHimself && !HasGuide(tutorial.guides(), subject.guides.front())) {
            // A new level has a popup of its own before the next cards.
            if (isTelling || (subject.opening == Opening::InTheRoom && isLevelNew)) continue;
            begin();
        }
        for (const char* const guide : subject.guides) TellGuide(player, guide);
    }
    return tutorial.guides_size() > before;
}

// False when it was read already, or is not due yet.
bool StrikeOut(Player& player, const std::string& guide) {
    auto& guides = *player.Change<State>().mutable_guides();
    const auto unread = std::ranges::find(guides, guide);
    if (unread == guides.end()) return false;
    guides.erase(unread);
    return true;
}

const DeedListener doneByHimself([](Player& player, const std::string& deed, std::int64_t) {
    for (const Subject& subject : Subjects()) {
        if (!subject.deed || subject.deed != deed || !StrikeOut(player, subject.guides.front())) continue;
        pellavo::PlayerStateChange push;
        *push.mutable_guides()->mutable_guides() = player.Recall<State>().guides();
        player.PushAfterAnswer(push);
    }
});

const Handlers guideHandlers{
    Command("PlayerGuidesSet", [](Player& player, const pellavo::PlayerGuidesSetRequest& request,
                                   pellavo::PlayerGuidesSetResponse&) { StrikeOut(player, request.name()); }),
};

}  // namespace

void BeginGuides(Player& player) { Append(player, 1, false); }

bool AddGuides(Player& player, int level, bool isLevelNew, pellavo::PlayerStateChange& push) {
    if (!player.Recall<State>().has_tutorialv2() || !Append(player, level, isLevelNew)) return false;
    *push.mutable_guides()->mutable_guides() = player.Recall<State>().guides();
    return true;
}

bool HasRead(Player& player, const char* guide) {
    const auto& state = player.Recall<State>();
    return !state.has_tutorialv2() ||
           (HasGuide(player.Recall<Tutorial>().guides(), guide) && !HasGuide(state.guides(), guide));
}

}  // namespace practice
