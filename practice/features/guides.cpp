#include "practice/features/guides.h"

#include <algorithm>

#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using State = pellavo::UserStateGetBeforeResponse;

// In the lobby at most two for each level, so that nobody is talked to for long.
constexpr struct {
    const char* id;
    int level;
} Guides[] = {{"newlobby_welcome", 1},
              {"newlobby_welcome_gift", 1},
              {"buy_card", 1},
              {"daub", 1},
              {"daub_instantBingo", 1},
              {"bingo", 1},
              {"scroll_down", 1},
              {"tutorial_car", 1},
              {"powerup", 3},
              {"powerup_joker", 3},
              {"powerup_shuffle", 3},
              {"newlobby_tutorial", 3},
              {"newlobby_tutorial3", 3},
              {"newlobby_tutorial2", 4},
              {"newlobby_tutorial4", 4},
              {"gc_chest_icon", 5},
              {"newlobby_shadowtier", 5}};

void Append(State& state, int before, int now) {
    for (const auto& guide : Guides)
        if (guide.level > before && guide.level <= now) state.add_guides(guide.id);
}

const Handlers handlers{
    Command("PlayerGuidesSet",
            [](Player& player, const pellavo::PlayerGuidesSetRequest& request, pellavo::PlayerGuidesSetResponse&) {
                auto& guides = *player.Change<State>().mutable_guides();
                guides.erase(std::remove(guides.begin(), guides.end(), request.name()), guides.end());
            }),
};

}  // namespace

void BeginGuides(Player& player) { Append(player.Change<State>(), 0, 1); }

void AddGuides(Player& player, int before, int now, pellavo::PlayerStateChange& push) {
    if (!player.Recall<State>().has_tutorialv2()) return;
    auto& state = player.Change<State>();
    Append(state, before, now);
    *push.mutable_guides()->mutable_guides() = state.guides();
}

}  // namespace practice
