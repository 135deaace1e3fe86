/*
 * Signs in five hundred players on the practice server, befriends them with the player, and
 * restarts the game before anything is measured. Each iteration then opens the list, pushes
 * changes of the friends' states, scrolls, opens a private chat and closes it all again. This
 * setup runs once, and the iterations share the game and its friends, so each must leave the game
 * as it found it.
 */
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/private_chat_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/features/friends.h"
#include "practice/player.h"
#include "protocol/cmdDataBuddyIsOnline.pb.h"
#include "stage/core/log.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// No frame may take more than 50 ms while the list of five hundred friends opens. The limit is 16 ms while twenty of
// them enter or leave a room each second, while the list scrolls, and while a chat opens.
void FiveHundredFriends(benchmark::State& state) {
    constexpr int Friends = 500, MovesASecond = 20;
    stage::SetConsoleLog(false);
    Game game(WithPictures);
    game.EnterLobby();
    stage::Get<stage::Surface>().Resize(2400, 1080);
    practice::Player& player = *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
    std::vector<int> ids;
    for (int i = 0; i < Friends; ++i) {
        ids.push_back(game.server.SignIn("", 0).Id());
        practice::Befriend(player, ids.back());
    }
    const auto buddies = Game::GetFeature<BuddyFeature>();
    // Friends are added in order, so the wait asks for the last one.
    game.WaitUntil([&] { return buddies->IsYourBuddy(ids.back()); }, "the friends");
    game.StartAgain();
    game.WaitFor("WorldTour");
    // The feature is fetched anew after the restart, and the player below is looked up again by
    // id, instead of using what was found before.
    game.WaitUntil([&] { return Game::GetFeature<BuddyFeature>()->IsYourBuddy(ids.back()); }, "the friends again");
    practice::Player& again = *game.server.FindPlayer(player.Id());
    Watch(2);

    double opening = 0, moving = 0, scrolling = 0, chatting = 0;
    for (auto _ : state) {
        game.Press("Friends");
        opening = std::max(opening, Watch(2));
        for (int move = 0; move < 3 * MovesASecond; ++move) {
            pellavo::BuddyIsOnline push;
            // 37 and 500 have no common divisor, so the 60 moves reach 60 different friends,
            // spread over the list: 0, 37, 74, and after 481 it wraps to 18.
            push.set_userid(ids[static_cast<std::size_t>(move * 37 % Friends)]);
            // The two remainders give a pattern that repeats after six moves. Move 0 is offline
            // and in no room, move 1 is online in room 1, and move 2 is online without a room.
            push.set_state(move % 3 != 0);
            push.mutable_buddyroom()->set_state(move % 2 != 0);
            push.mutable_buddyroom()->set_roomid(move % 2);
            again.Push(push);
            moving = std::max(moving, Watch(1.0 / MovesASecond));
        }
        auto& list = *stage::Get<stage::Scene>().Find("FriendRows")->Find<stage::ScrollView>();
        // About 50 steps of 0.03 s each, so the whole list passes by in roughly 1.5 s of play.
        for (float position = 1; position > 0; position -= 0.02f) {
            list.SetVerticalPosition(position);
            scrolling = std::max(scrolling, Watch(0.03));
        }
        Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(ids.front());
        chatting = std::max(chatting, Watch(1));
        // Closing isn't measured, but the next iteration needs it to open the list from the start.
        game.Press("Close");
        Watch(1);
    }
    state.counters["worst frame opening, ms"] = opening;
    state.counters["worst frame moving, ms"] = moving;
    state.counters["worst frame scrolling, ms"] = scrolling;
    state.counters["worst frame chat, ms"] = chatting;
}
BENCHMARK(FiveHundredFriends)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
