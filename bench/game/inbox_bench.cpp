/*
 * Fills the player's mailbox with copies of one letter, each with a collectible attached, and
 * waits until the client has them. Each iteration then opens the inbox, scrolls through it and
 * closes it, so the letters are sent once and serve all iterations. The worst frame of opening and
 * of scrolling is kept across the iterations.
 */
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/features/mail.h"
#include "practice/wallet.h"
#include "stage/core/log.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// No frame may take more than 50 ms while the inbox opens, or more than 16 ms while its sixty letters scroll.
void SixtyLetters(benchmark::State& state) {
    constexpr int Letters = 60;
    stage::SetConsoleLog(false);
    Game game(WithPictures);
    game.EnterLobby();
    stage::Get<stage::Surface>().Resize(2400, 1080);
    practice::Player& player = *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
    pellavo::MailboxMessage letter;
    letter.set_type("collectible");
    practice::SetSender(game.server, practice::MessengerId, letter);
    *letter.mutable_package()->mutable_items() = practice::MakeItems({{"collectibles/101102", 1}});
    for (int i = 0; i < Letters; ++i) practice::SendMail(player, letter);
    // The count must be exactly 60, so this wait relies on an inbox that holds no other messages.
    // If the setup starts to send mail of its own, change the condition too.
    game.WaitUntil([] { return Game::GetFeature<InboxFeature>()->GetInboxMessagesCount() == Letters; }, "the letters");
    // Gives the game time to deal with the new letters, so that this work doesn't count as
    // opening.
    Watch(2);

    double opening = 0, scrolling = 0;
    for (auto _ : state) {
        game.Press("Inbox");
        opening = std::max(opening, Watch(2));
        // The scroll view is looked up after the inbox opens, in each iteration, and the reference
        // isn't used once the inbox is closed.
        auto& letters = *stage::Get<stage::Scene>().Find("Letters")->Find<stage::ScrollView>();
        for (float position = 1; position > 0; position -= 0.02f) {
            letters.SetVerticalPosition(position);
            scrolling = std::max(scrolling, Watch(0.03));
        }
        game.Press("Close");
        Watch(1);
    }
    state.counters["worst frame opening, ms"] = opening;
    state.counters["worst frame scrolling, ms"] = scrolling;
}
BENCHMARK(SixtyLetters)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
